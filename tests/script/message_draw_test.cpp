// What message windows look like, with the letters and pictures of the demo disc.

#include <random>

#include "build_paths.h"
#include "core/archive.h"
#include "disc/message_writer.h"
#include "graphics/drawing.h"
#include "graphics/framebuffer.h"
#include "platform/disc.h"
#include "platform/pad.h"
#include "script/formats.h"
#include "script/message_window.h"
#include "script/system_notices.h"

namespace {

// Red, green and blue are 70, 104 and 84, a mean of 86. That lies well below the 150 from which a
// pixel counts as paper.
constexpr uint32_t kMeadow = 0x466854;

class MessageDrawing : public Drawing {
protected:
    void SetUp() override {
        TakePictures();
        Drawing::SetUp();
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        InitCDFile();
        LoadMessageTextures(read_buffer);
        int size = 0;
        LoadFile("commenu/a_usa/stayframe.img", read_buffer, &size);
        TexManager.EnterFixTextureZ(read_buffer.first(static_cast<size_t>(size)));
        window.SetMesFukidashi(0);
        window.openStep = 0.1f;
        window.verticalCentring = false;
    }

    // The file is a member, so its bytes outlive this call while the window reads them. The speeds
    // are set to 0 after the message is made, so that the letters needn't be waited for one by
    // one.
    void Open(const std::string& text) {
        file = MakeMessageFile({{1, text, "test", 1}});
        window.SetBuff(file);
        window.MakeMesWin(-1);
        window.MakeMesWin(1);
        window.revealSpeed = window.baseRevealSpeed = 0;
    }

    void Run(int frames) {
        for (int i = 0; i < frames; i++) {
            Frame([&](sceVif1Packet*) {
                // The background is filled again in each frame, so nothing of an earlier frame
                // stays behind the window. The shifts bind before the &, so each part is cut out
                // after it has been moved down.
                MGFillBox(kWholeScreen, kMeadow >> 16, kMeadow >> 8 & 0xFF, kMeadow & 0xFF, 128);
                window.Step();
                window.DrawMesWin();
            });
        }
        // Only a view of the picture. A test that compares two pictures must copy the first before
        // it runs on.
        shown = ShownPicture();
    }

    int Brightness(int x, int y) const {
        const uint32_t pixel = shown[static_cast<size_t>(y * kFieldWidth + x)];
        return static_cast<int>((pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF)) / 3;
    }
    bool IsPaper(int x, int y) const { return Brightness(x, y) > 150; }
    bool IsMeadow(int x, int y) const {
        return IsColour(GsToRgb(shown[static_cast<size_t>(y * kFieldWidth + x)]), kMeadow);
    }

    // How many pixels of a letter's room differ much from what lies behind it.
    int Ink(const MES_GLYPH& letter, bool onPaper) const {
        // On paper the letters are dark and in a frame they are light, so the comparison turns
        // round. The two limits leave the soft edges of letters out of the count.
        int ink = 0;
        for (int y = 0; y < window.linePitch; y++) {
            for (int x = 0; x < window.charWidth; x++) {
                const int brightness = Brightness(window.text.x + letter.x + x, window.text.y + letter.y + y);
                ink += onPaper ? brightness < 170 : brightness > 130;
            }
        }
        return ink;
    }
    void ExpectAllLetters(bool onPaper) const {
        for (const MES_GLYPH& letter : std::span(window.glyph).first(static_cast<size_t>(window.glyphCount))) {
            // Only codes from kGaiji up to, but not including, kBlank have a picture. The others
            // would have no ink and are passed over.
            const bool isDrawn = letter.code >= MessageFile::kGaiji && letter.code < MessageFile::kBlank;
            if (!isDrawn) continue;
            EXPECT_GE(Ink(letter, onPaper), 6) << std::hex << letter.code << " at " << letter.x;
        }
    }

    ClsMes window;
    ByteVector file;
    std::span<const uint32_t> shown;

private:
    // In the framebuffer red is the lowest byte, in kMeadow the highest. So 0x546846 becomes
    // 0x466854, and the two can be compared.
    static uint32_t GsToRgb(uint32_t pixel) { return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF); }
};

TEST_F(MessageDrawing, BalloonsAreWhole) {
    const struct {
        const char* name;
        const char* text;
        MesPoint speaker;
    } cases[] = {
        {"balloon_bumps",
         "Good evening! Did you hear\nthe {violet}bell{plain} tonight? It's 12 o'clock,\nand nobody rang it...",
         {320, 300}},
        {"balloon_spikes", "{spikes}Who rang the {alarm}bell{plain}?", {100, 300}},
        {"balloon_thought", "{thought}Nobody, I think.\nNobody at all.", {500, 350}},
        {"balloon_shout", "{shout}Hello! Is anybody there?\nThen press {cross} or {start}!", {320, 100}},
        {"balloon_tall", "One\nTwo\nThree\nFour\nFive\nSix\nSeven\nEight\nNine\nTen", {560, 400}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open(c.text);
        window.AutoSet(c.speaker, {c.speaker.x + 40, c.speaker.y});
        Run(30);
        SaveShown(c.name);
        ExpectAllLetters(true);
        // The tail, up to a few pixels before its tip, and nothing beyond it.
        const MesPoint& tip = window.tailTip;
        // 0 is the tip and 1 the base; negative parts lie beyond the tip. With the tip at 300 and
        // the base at 320, a quarter is at 305.
        const auto along = [&](float part) -> MesPoint {
            return {tip.x + static_cast<int>(part * static_cast<float>(window.tailBase.x - tip.x)),
                    tip.y + static_cast<int>(part * static_cast<float>(window.tailBase.y - tip.y))};
        };
        const bool isThought = window.balloonShape == MessageFile::kThought;
        // A thought must be paper at the very tip, while the other tails are only checked a
        // quarter of the way in.
        EXPECT_TRUE(IsPaper(along(isThought ? 0 : 0.25f).x, along(isThought ? 0 : 0.25f).y));
        EXPECT_TRUE(IsMeadow(along(-0.3f).x, along(-0.3f).y));
        // The paper ends before the area that is copied from the mask does.
        int atEdge = 0;
        // Looks along a row 14 pixels above the text's frame. A balloon cut off flat there would
        // show a long run of paper, a whole one only a little or none.
        for (int x = window.frame.x; x < window.frame.x + window.frame.w; x++)
            atEdge += IsPaper(x, window.frame.y - 14);
        EXPECT_LT(atEdge, 40);
    }
}

TEST_F(MessageDrawing, FramesHoldTheirTextAndTheHandPoints) {
    window.SetMesFukidashi(3);
    window.anchor = 8;
    window.lineHighlight = true;
    // Lines count from 0, so this is the second line of the text, the first of the two answers.
    window.selectedLine = 1;
    Open("Shall we go on?\n* Yes, let's go\n* No, {gold}wait{plain} a little");
    Run(30);
    SaveShown("frame_choice");
    ExpectAllLetters(false);
    const RECT& frame = window.frame;
    EXPECT_EQ(frame.x + frame.w / 2, 320);
    // Two pixels outside the left edge the meadow shows, and eight inside it doesn't, so the edge
    // lies where the frame says.
    EXPECT_TRUE(IsMeadow(frame.x - 2, frame.y + 20));
    EXPECT_FALSE(IsMeadow(frame.x + 8, frame.y + 20));
    // The hand is in the room before the second line, and not before the third.
    EXPECT_GT(Brightness(window.text.x + 4, window.text.y + 29), 150);
    // 22 pixels below the other point, which is one line further on.
    EXPECT_LT(Brightness(window.text.x + 4, window.text.y + 51), 100);
}

TEST_F(MessageDrawing, PromptsNameKeysOrButtons) {
    Open(
        "{cross}{circle}{square}{triangle}{start}{select}\n"
        "{l1}{r1}{l2}{r2}{up}{down}{left}{right}{pad}{stick}");
    window.AutoSet({320, 400}, {320, 440});
    std::vector<uint32_t> pictures[2];
    for (const PadDevice device : {PadDevice::kController, PadDevice::kKeyboard}) {
        // The message isn't opened again. The same letters must change their pictures when the
        // device does.
        SetPadInUse(device);
        Run(30);
        SaveShown(device == PadDevice::kKeyboard ? "prompt_keys" : "prompt_buttons");
        ExpectAllLetters(true);
        // Copied, because the next round draws over the picture that is shown.
        pictures[static_cast<int>(device)].assign(shown.begin(), shown.end());
    }
    for (const MES_GLYPH& letter : std::span(window.glyph).first(static_cast<size_t>(window.glyphCount))) {
        if (letter.code < MessageFile::kGaiji || letter.code >= MessageFile::kBlank) continue;
        int differ = 0;
        // Goes through 20 rows of 20 pixels, with i % 20 as the column and i / 20 as the row. Of
        // these 400, more than a tenth must differ.
        for (int i = 0; i < 20 * 20; i++) {
            const int x = window.text.x + letter.x + i % 20, y = window.text.y + letter.y + i / 20;
            const auto pixel = static_cast<size_t>(y * kFieldWidth + x);
            differ += pictures[0][pixel] != pictures[1][pixel];
        }
        EXPECT_GT(differ, 40) << std::hex << letter.code;
    }
}

TEST_F(MessageDrawing, NoticesStandAtTheBottom) {
    LoadSystemMessage();
    MaxUpMes(50, 60);
    // Run would step the test's own window, so the notice gets a loop of its own, on the same
    // meadow colour.
    for (int i = 0; i < kFieldsUntilStill; i++) {
        Frame([](sceVif1Packet*) {
            MGFillBox(kWholeScreen, 70, 104, 84, 128);
            SystemMesStep();
            SystemMesDraw();
        });
    }
    SaveShown("notice");
    const RECT& frame = SystemMessage.frame;
    EXPECT_EQ(frame.x + frame.w / 2, 320);
    EXPECT_GT(frame.y, 300);
    // With its top below 300 and its bottom no lower than 432, the notice is low in the picture
    // and not cut off.
    EXPECT_LE(frame.y + frame.h, 432);
}

// The sanitizers watch.
TEST_F(MessageDrawing, AnythingCanBeDrawn) {
    // The seed is fixed, so a run that fails can be repeated.
    std::mt19937 random(7);
    for (int run = 0; run < 60; run++) {
        Writer out;
        for (const int word : {1, 0, 1, 2}) out.Put(static_cast<int16_t>(word));
        // The codes run from 0xF600 to 0xFFFF, since the remainder is at most 0x9FF. They come in
        // no sensible order.
        for (int i = 0; i < 400; i++) out.Put(static_cast<uint16_t>(0xF600 + random() % 0xA00));
        const ByteVector anything = out.Take();
        window.SetBuff(anything);
        // The style goes from 0 to 5 and the line from -1 to 3. As 6 and 5 have no common divisor,
        // 30 runs meet all 30 pairs, and 60 meet each twice.
        window.SetMesFukidashi(run % 6);
        window.selectedLine = run % 5 - 1;
        window.MakeMesWin(-1);
        window.MakeMesWin(1);
        window.AutoSet({320, 200}, {0, 0});
        window.openStep = 1;
        window.revealSpeed = 0;
        Run(2);
    }
}

TEST_F(MessageDrawing, TheAlarmColourBlinks) {
    window.SetMesFukidashi(2);
    Open("{alarm}MMMMMMMM");
    const auto reddest = [&] {
        int most = 0;
        for (int i = 0; i < 80 * 20; i++) {
            const uint32_t pixel =
                shown[static_cast<size_t>((window.text.y + i / 80) * kFieldWidth + window.text.x + i % 80)];
            // Red less green, so white and grey give about 0 and only a strong red gives much. The
            // largest value in 80 by 20 pixels is taken.
            most = std::max(most, static_cast<int>(pixel & 0xFF) - static_cast<int>(pixel >> 8 & 0xFF));
        }
        return most;
    };
    Run(20);
    const int bright = reddest();
    EXPECT_GT(bright, 150);
    Run(28);
    // The two limits lie apart, so a colour that stays the same can't pass both checks.
    EXPECT_LT(reddest(), 120);
}

}  // namespace

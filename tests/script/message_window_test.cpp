// How message windows behave over time, and where they stand.

#include "script/message_window.h"

#include <gtest/gtest.h>

#include "actors/character.h"
#include "core/dataset.h"
#include "disc/message_writer.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"

namespace {

// Gives each test a window without a balloon that writes half a letter per frame, so times can be
// counted by hand: two frames to a letter.
class MessageWindow : public testing::Test {
protected:
    void SetUp() override {
        DevInit();
        MGInit();
        SetMenuDataBuffer();
        TexManager.Initialize();
        window.SetMesFukidashi(2);  // text alone
        // Both speeds are set, because the window goes back to the base speed at the end of a
        // page.
        window.revealSpeed = window.baseRevealSpeed = 0.5f;
    }

    // Keeps the file in the fixture, so its bytes are still there in the frames that follow.
    // Message 2 is there for tests that change to another one.
    void Open(const std::string& text) {
        file = MakeMessageFile({{1, text, "test", 1}, {2, "Other", "test", 1}});
        window.SetBuff(file);
        window.MakeMesWin(1);
    }
    void Run(int frames) {
        for (int i = 0; i < frames; i++) {
            MGBeginFrame();
            window.Step();
            window.DrawMesWin();
        }
    }

    ClsMes window;
    ByteVector file;
};

// At half a letter per frame, "abcd" has 4.5 letters after nine frames, and after the tenth the
// end counts as a fifth entry and the text is shown. A pause adds its frames: 2 for the a, 10 of
// waiting and 2 for the b make 14.
TEST_F(MessageWindow, LettersAppearOneByOne) {
    const struct {
        const char* what;
        const char* text;
        int frames;
        int revealed;
        MES_STATE state;
    } cases[] = {
        {"half a letter", "abcd", 1, 0, kMesWriting},
        {"the first", "abcd", 2, 1, kMesWriting},
        {"the last", "abcd", 9, 4, kMesWriting},
        {"the end", "abcd", 10, 5, kMesShown},
        {"spaces and line breaks take no time", "a b\nc", 6, 5, kMesWriting},
        {"a pause", "a{wait 10}b", 13, 1, kMesWriting},
        {"after the pause", "a{wait 10}b", 14, 2, kMesWriting},
    };
    for (const auto& c : cases) {
        // Every case opens number 1, and the number that is already open would mean a turn of its
        // page.
        window.MakeMesWin(-1);
        Open(c.text);
        Run(c.frames);
        EXPECT_EQ(window.revealedCount, c.revealed) << c.what;
        EXPECT_EQ(window.State(), c.state) << c.what;
    }
}

TEST_F(MessageWindow, PagesWaitForThePlayer) {
    Open("one\n---\ntwo\n---\nthree");
    Run(3);
    window.revealSpeed = 0;  // the rest of this page at once
    Run(1);
    EXPECT_EQ(window.State(), kMesPageEnd);
    // Speed 0 holds for one page only; at its end the base speed is back.
    EXPECT_EQ(window.revealSpeed, 0.5f);
    Run(100);
    EXPECT_EQ(window.State(), kMesPageEnd);

    window.GoNextPage();
    Run(1);
    EXPECT_EQ(window.State(), kMesWriting);
    // The new page begins at entry 3, since the entries of both pages stand in one array and "one"
    // has three letters.
    EXPECT_EQ(window.pageFirst, 3) << "the first page is gone";
    Run(20);
    EXPECT_EQ(window.State(), kMesPageEnd);
    window.MakeMesWin(1);  // the same message turns its page
    Run(20);
    EXPECT_EQ(window.State(), kMesShown);

    // Another number starts from its first page, wherever the last message had got to.
    window.MakeMesWin(2);
    EXPECT_EQ(window.pageFirst, 0);
    EXPECT_EQ(window.revealedCount, 0);
}

// The limit counts from the opening, not from the last letter. Writing "one" takes six frames, so
// counting from there would turn the page after 46, but it has turned by 42.
TEST_F(MessageWindow, PagesCanTurnByThemselves) {
    window.autoPage = true;
    window.autoPageLimit = 40;
    Open("one\n---\ntwo");
    Run(39);
    EXPECT_EQ(window.pageFirst, 0);
    Run(3);
    EXPECT_EQ(window.pageFirst, 3);
    Run(30);
    EXPECT_EQ(window.State(), kMesShown);
}

TEST_F(MessageWindow, OpenedAfreshNothingIsLeftOfTheLastUser) {
    window.SetMesFukidashi(5);
    window.autoPage = window.signOn = true;
    window.selectedLine = 1;
    Open("one\n---\ntwo");
    Run(20);

    MesSetup setup{.charWidth = 20, .animated = false};
    window.OpenAfresh(1, setup);
    Run(20);
    EXPECT_EQ(window.State(), kMesPageEnd);
    EXPECT_EQ(window.colour, kMesDark);
    EXPECT_EQ(window.outlineStyle, kOutlineDeep);
    EXPECT_EQ(window.selectedLine, -1);
    EXPECT_FALSE(window.signOn);
    // Measured with the letter width of the setup, not with the usual 11.
    EXPECT_EQ(window.frame.w, 14 * 20);
}

TEST_F(MessageWindow, BalloonsGrowBeforeTheyWriteAndShrink) {
    window.SetMesFukidashi(0);
    // Growing takes about ten frames at this step, so after eight the balloon is still opening and
    // has no letters. Twenty more are enough to finish it and to write the text in ten.
    window.openStep = 0.1f;
    Open("abcd");
    Run(8);
    EXPECT_EQ(window.State(), kMesOpening);
    EXPECT_EQ(window.revealedCount, 0);
    Run(20);
    EXPECT_EQ(window.State(), kMesShown);
    window.opening = false;
    Run(4);
    EXPECT_EQ(window.State(), kMesClosing);
    Run(10);
    EXPECT_EQ(window.State(), kMesClosed);
}

TEST_F(MessageWindow, AClosedWindowCostsNothing) {
    Open("abcd");
    window.MakeMesWin(-1);
    MGBeginFrame();
    // Taken after the frame has begun, so that only what the window itself adds would move the
    // pointer.
    const uint32_t* before = GetVif1Packet()->pCurrent;
    window.Step();
    window.DrawMesWin();
    EXPECT_EQ(GetVif1Packet()->pCurrent, before);
    EXPECT_EQ(window.frameTimer, 0);
    EXPECT_EQ(window.State(), kMesClosed);
}

// The edges belong to the frame, so a balloon that merely touches a speaker fails too.
bool Covers(const RECT& frame, const MesPoint& point) {
    return point.x >= frame.x && point.x <= frame.x + frame.w && point.y >= frame.y && point.y <= frame.y + frame.h;
}

TEST_F(MessageWindow, BalloonsStayOnTheScreenAndOffTheSpeakers) {
    window.SetMesFukidashi(0);
    for (const char* text :
         {"Hm.", "A line of middling length", "Two lines, and the first\nof them is the longer one."}) {
        window.MakeMesWin(-1);
        Open(text);
        for (int i = 0; i < 400; i++) {
            // The speaker visits each point of a grid of 20 by 20, and the listener jumps about on
            // the same grid. At i = 25 they stand at 160,22 and 480,66; at i = 0 both are in the
            // corner.
            const MesPoint speaker{i % 20 * 32, i / 20 * 22}, listener{(i * 7) % 20 * 32, (i * 3) / 20 % 20 * 22};
            window.anchor = 0;
            window.AutoSet(speaker, listener);
            window.Step();
            const RECT& frame = window.frame;
            ASSERT_GE(frame.x, 16);
            ASSERT_GE(frame.y, 16);
            // The screen less its border of 16: 16 + 608 and 16 + 416.
            ASSERT_LE(frame.x + frame.w, 624);
            ASSERT_LE(frame.y + frame.h, 432);
            ASSERT_FALSE(Covers(frame, speaker)) << speaker.x << " " << speaker.y;
            ASSERT_FALSE(Covers(frame, listener)) << speaker.x << " " << speaker.y;
            ASSERT_TRUE(Covers(frame, window.tailBase));
        }
    }
}

TEST_F(MessageWindow, AnchorsPlaceWindows) {
    window.SetMesFukidashi(0);
    Open("Two lines of which the first\nis longer");  // 38 x 5 letters with its edge
    const struct {
        int anchor;
        int x, y;
    } cases[] = {{5, 111, 174}, {1, 16, 35}, {9, 206, 313}, {-1, 206, 313}, {10, 206, 313}};
    // The frame is 38 * 11 = 418 wide and 5 * 20 = 100 high. Anchor 5 centres it: 16 + (608 - 418)
    // / 2 = 111 and 16 + (416 - 100) / 2 = 174. Numbers outside the range, -1 and 10, end up where
    // 9 does.
    for (const auto& c : cases) {
        window.anchor = c.anchor;
        window.AutoSet({320, 224}, {330, 224});
        EXPECT_EQ(window.frame.x, c.x) << c.anchor;
        EXPECT_EQ(window.frame.y, c.y) << c.anchor;
        // The text begins five letters and one and a half lines inside the frame.
        EXPECT_EQ(window.text.x, c.x + 55) << c.anchor;
        EXPECT_EQ(window.text.y, c.y + 30) << c.anchor;
    }

    RECT box{0, 0, 300, 50};
    GetPos_AbsPosSet({16, 16, 608, 416}, 8, box);
    EXPECT_EQ(box.x, 170);
    EXPECT_EQ(box.y, 337);
}

TEST_F(MessageWindow, TheTailPointsAtTheSpeakersHead) {
    MGSetRenderInfo(800, 10, 65535);
    MGSetViewMatrix(kUnitMatrix);
    CCharacter speaker, listener;
    speaker.bodyHeight = 40;
    // At depth 400 with a projection of 800, 20 to the side becomes 40 on the screen, so the head
    // is at 320 + 40 = 360.
    speaker.SetPosition(20, -34, 400);
    const MesPoint head = GetScrPosFromChar(speaker);
    EXPECT_NEAR(head.x, 360, 1);
    EXPECT_NEAR(head.y, 224, 1);

    window.SetMesFukidashi(0);
    Open("Hello!");
    window.AutoSet(&speaker, &listener);
    window.Step();
    EXPECT_EQ(window.tailTarget.x, head.x);
    EXPECT_EQ(window.tailTarget.y, head.y);
    const RECT before = window.frame;
    window.AutoSet(nullptr, &listener);
    EXPECT_EQ(window.frame.x, before.x) << "nobody to talk: it stays";

    // Base and target are now one point, so the tail has no length and no direction; its tip must
    // still come out at the head.
    window.tailBase = window.tailTarget;
    window.Step();
    EXPECT_EQ(window.tailTip.x, head.x);
}

}  // namespace

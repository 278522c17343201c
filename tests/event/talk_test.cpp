// A talk in the demo disc's garden: an event with its script, window and characters.

#include <gtest/gtest.h>

#include "core/gamepad.h"
#include "event/event_mode.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "script/message_window.h"
#include "support/event_place.h"
#include "support/garden.h"
#include "support/pictures.h"

namespace {

class Talk : public testing::Test {
protected:
    // The textures go through the read buffer, and so does the script later, so they must be done
    // before the script is read.
    void SetUp() override {
        int size = 0;
        LoadMessageTextures(read_buffer);
        GamePad.Init();
        SaveData->Initialize();
        constexpr int kA = 0xA2, kSmall = 26;  // in the codes of names
        // Capitals begin at 0xA2 and small letters 26 codes later, so these three spell A, d, a.
        const int name[] = {kA, kA + kSmall + 3, kA + kSmall};
        std::ranges::copy(name, SaveData->GetCharaName(0));

        gardener.SetPosition(-20, 0.5f, 0);
        place.player.SetPosition(34, 0.5f, 0);
        gardener.bodyHeight = place.player.bodyHeight = 28;

        LoadFile("garden/talk.stb", read_buffer, &size);
        // The script is copied out of the read buffer because the event reads it as long as it
        // runs, and the buffer is used again. The length is rounded up to whole units: with units
        // of 16, a file of 100 bytes gets 7.
        const Bytes program = Bytes(MotionData.Alloc(size / kUnitSize + 1), static_cast<size_t>(size));
        std::ranges::copy(read_buffer.first(program.size()), program.begin());
        window.openStep = 0.1f;
        ASSERT_EQ(EdSetEventScript(program, {}, MotionData), 1);
        ASSERT_EQ(EdEventInit(1, MotionData, program), 1);
    }

    void Run(int frames, int buttons = 0) {
        for (int i = 0; i < frames; i++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(i == 0 ? buttons : 0)});
            WaitVBlank();
            GamePad.UpDate();
            // Once the event has given a result it isn't run again, so the result stays for the
            // test to read. The window is still stepped by Draw.
            if (result == 0) result = EdEventMode(nullptr);
            Draw([] {});
        }
    }

    // As a player who presses Cross again and again.
    template <typename Done>
    void ReadUntil(Done done) {
        // Asks before each press, so that no press too many makes a choice. It gives up after 50
        // presses, which are 1000 frames.
        for (int i = 0; i < 50 && !done(); i++) Run(20, kPadCross);
        EXPECT_TRUE(done());
    }

    template <typename Scene>
    void Draw(Scene scene) {
        // The window comes after the scene and so lies on top of it.
        MGBeginFrame();
        scene();
        window.Step();
        window.DrawMesWin();
        MGEndFrame();
    }

    // With the garden, which takes its time.
    void Save(const char* name) {
        // The event isn't run in these frames, so taking a picture doesn't move the talk on.
        GsWatch(true);
        for (int field = 0; field < 5; field++) {
            Draw([this] {
                garden.DrawGround();
                garden.DrawPlants();
                garden.DrawFigure(gardener.GetPosition(), 1.2f, 0);
                garden.DrawFigure(place.player.GetPosition(), -1.4f, 0.2f);
            });
        }
        SaveShown("talk_" + std::string(name));
        GsWatch(false);
    }

    Garden garden;
    EventPlace place;
    CNPCharacter& gardener = place.actors[0];
    ClsMes& window = place.window;
    int result = 0;  // of the event
};

TEST_F(Talk, TheScriptGoesWhereThePlayerChooses) {
    Run(40);
    EXPECT_EQ(window.State(), kMesWriting);
    Save("writing");
    // The text is still being written, so Cross shows the rest of it and doesn't turn the page.
    Run(20, kPadCross);  // the rest at once
    EXPECT_EQ(window.State(), kMesShown);
    Save("greeting");
    ReadUntil([this] { return window.selectedLine >= 0; });
    // The line that is marked first is left to the script; the test counts from it.
    const int first = window.selectedLine;
    Run(12, kPadDown);
    EXPECT_EQ(window.selectedLine, first + 1);
    Save("choice");
    Run(60, kPadCross);
    Save("answer");
    // The answer is still on show, so the event can't be over.
    EXPECT_EQ(result, 0);
    ReadUntil([this] { return result != 0; });
    EXPECT_EQ(result, 2);
    EXPECT_EQ(window.State(), kMesClosed);
}

}  // namespace

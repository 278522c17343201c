// A talk in the demo disc's garden: script, message window and characters together. The functions that the script calls
// are small stand-ins for those of events.

#include <gtest/gtest.h>

#include "actors/character.h"
#include "core/gamepad.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "script/message_window.h"
#include "script/run_script.h"
#include "support/garden.h"
#include "support/pictures.h"

namespace {

// Shared between the script's functions, which are plain functions without an object, and the
// fixture. They outlive each test, so SetUp() puts them back to a known state.
ClsMes window;
CCharacter gardener, player;
int returnCode = 0;

// A negative number means the player; 0 and above mean the gardener.
CCharacter* GetChara(int who) { return who < 0 ? &player : &gardener; }

// For scripts, Cross and Circle have changed places.
int _GET_PADDOWN(const CScriptArgs& args) {
    const int down = GamePad.GetPadDown();
    // The shifts rely on Circle's bit lying directly below Cross's: Cross moved right by one lands
    // on Circle, Circle moved left lands on Cross. Both are masked out first, so the other buttons
    // pass unchanged.
    args.Return(0, (down & ~(kPadCross | kPadCircle)) | (down & kPadCross) >> 1 | (down & kPadCircle) << 1);
    return 1;
}
int _SET_RETURN_CODE(const CScriptArgs& args) {
    returnCode = args.Int(0);
    return 1;
}
int _MES_MAKE(const CScriptArgs& args) {
    // If the script gives no second value, the window keeps the one it has.
    window.value = args.Int(2, window.value);
    // MakeMesWin() reports success as 0, the script's functions as 1, hence the comparison.
    return window.MakeMesWin(args.Int(1)) == 0;
}
int _MES_CLOSE(const CScriptArgs&) {
    window.MakeMesWin(-1);
    return 1;
}
int _MES_NEXTPAGE(const CScriptArgs&) {
    window.GoNextPage();
    return 1;
}
int _SET_MES_AUTOSET(const CScriptArgs& args) {
    window.AutoSet(GetChara(args.Int(1)), GetChara(args.Int(2)));
    return 1;
}
int _SET_MES_DRAWSPEED(const CScriptArgs& args) {
    window.revealSpeed = args.Float(1);
    return 1;
}
int _SET_MES_CURSOR(const CScriptArgs& args) {
    window.selectedLine = args.Int(1);
    return 1;
}
int _CHECK_MES_COMPLETE(const CScriptArgs& args) {
    // The answer goes into argument 1. The window's functions take their values from argument 1
    // on, unlike GET_PADDOWN and SET_RETURN_CODE, which use argument 0.
    args.Return(1, window.State() == kMesShown);
    return 1;
}
int _CHECK_MES_WAIT(const CScriptArgs& args) {
    args.Return(1, window.State() == kMesPageEnd);
    return 1;
}

// Scripts call by these numbers, not by the names. The largest, 201, has to fit into the table of
// 210 that SetUp() fills.
constexpr EXT_FUNC_INFO kFunctions[] = {
    {_GET_PADDOWN, 1, "GET_PADDOWN()"},
    {_SET_RETURN_CODE, 3, "SET_RETURN_CODE()"},
    {_MES_MAKE, 192, "MES_MAKE()"},
    {_MES_CLOSE, 193, "MES_CLOSE()"},
    {_MES_NEXTPAGE, 194, "MES_NEXTPAGE()"},
    {_SET_MES_AUTOSET, 195, "SET_MES_AUTOSET()"},
    {_SET_MES_DRAWSPEED, 198, "SET_MES_DRAWSPEED()"},
    {_SET_MES_CURSOR, 199, "SET_MES_CURSOR()"},
    {_CHECK_MES_COMPLETE, 200, "CHECK_MES_COMPLETE()"},
    {_CHECK_MES_WAIT, 201, "CHECK_MES_WAIT()"},
};

class Talk : public testing::Test {
protected:
    void SetUp() override {
        int size = 0;
        LoadMessageTextures(read_buffer);
        GamePad.Init();
        SaveData->Initialize();
        constexpr int kA = 0xA2, kSmall = 26;  // in the codes of names
        // Small letters follow the 26 capitals, so the three codes, 162, 191 and 188, spell "Ada".
        const int name[] = {kA, kA + kSmall + 3, kA + kSmall};
        std::ranges::copy(name, SaveData->GetCharaName(0));

        gardener.SetPosition(-20, 0.5f, 0);
        player.SetPosition(34, 0.5f, 0);
        gardener.bodyHeight = player.bodySpare = 28;

        LoadFile("garden/talk.stb", read_buffer, &size);
        // Alloc() counts in units, so the size is rounded up; an exact multiple gets one unit to
        // spare. The machine and the window both work on this copy, which leaves read_buffer free
        // for other loads.
        const Bytes program = Bytes(MotionData.Alloc(size / kUnitSize + 1), static_cast<size_t>(size));
        std::ranges::copy(read_buffer.first(program.size()), program.begin());
        // Static, because the machine still calls through the table after SetUp() has returned.
        static EXT_FUNC_INFO table[210];
        AddExtFuncs(table, kFunctions);
        machine.load(program, MotionData);
        machine.ext_func(table);
        window.SetBuff(ScriptMessages(program));
        window.SetMesFukidashi(0);
        window.openStep = 0.1f;
        returnCode = 0;
        // Starts entry 1 and runs it to its first pause. From there Run() carries on with
        // resume().
        ASSERT_EQ(machine.run(1), 1);
    }

    void Run(int frames, int buttons = 0) {
        for (int i = 0; i < frames; i++) {
            // The buttons are down on the first frame only, so that one call of Run() is one press
            // however many frames it lasts.
            SetPadInput(0, {.buttons = static_cast<uint16_t>(i == 0 ? buttons : 0)});
            WaitVBlank();
            // Before resume(), because the script asks for this frame's presses through
            // GET_PADDOWN.
            GamePad.UpDate();
            machine.resume();
            Draw([] {});
        }
    }

    template <typename Scene>
    void Draw(Scene scene) {
        MGBeginFrame();
        scene();
        window.Step();
        window.DrawMesWin();
        MGEndFrame();
    }

    // With the garden, which takes its time.
    void Save(const char* name) {
        // The script stands still during these fields, but Draw() steps the window in each, so a
        // picture moves the text on by five steps.
        for (int field = 0; field < 5; field++) {
            Draw([this] {
                garden.DrawGround();
                garden.DrawPlants();
                garden.DrawFigure(gardener.GetPosition(), 1.2f, 0);
                garden.DrawFigure(player.GetPosition(), -1.4f, 0.2f);
            });
        }
        SavePicture("talk_" + std::string(name), ShownPicture());
    }

    Garden garden;
    CRunScript machine;
};

TEST_F(Talk, TheScriptGoesWhereThePlayerChooses) {
    Run(40);
    EXPECT_EQ(window.State(), kMesWriting);
    Save("writing");
    Run(20, kPadCross);  // the rest at once
    EXPECT_EQ(window.State(), kMesShown);
    Save("greeting");
    Run(20, kPadCross);
    Run(10, kPadCross);
    Run(10, kPadCross);
    EXPECT_EQ(window.selectedLine, 1);
    Run(12, kPadDown);
    EXPECT_EQ(window.selectedLine, 2);
    Save("choice");
    EXPECT_EQ(returnCode, 0);
    Run(60, kPadCross);
    // The second choice comes back as code 2. The script has set it but still waits for one more
    // press before it closes the window and ends.
    EXPECT_EQ(returnCode, 2);
    Save("answer");
    EXPECT_FALSE(machine.finished);
    Run(2, kPadCross);
    EXPECT_TRUE(machine.finished);
    EXPECT_EQ(window.State(), kMesClosed);
}

}  // namespace

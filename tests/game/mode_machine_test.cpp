/*
 * Drives the mode machine one RunMode call at a time and checks which mode comes next and what
 * state it finds. The fixture opens the disc and starts the game afresh; a test then sets the
 * global mode, runs it, and reads back mode, MapNo and what else the change touches. Many tests
 * put a loop that ends at once in the place of a real mode, so that the step between modes is left
 * to look at. Where real menus run, a field task plays button presses to them while RunMode is
 * busy.
 */
#include "game/mode_machine.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>

#include "build_paths.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "core/scene_stop.h"
#include "game/mode_machine_local.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "party/save_data.h"
#include "party/trial_game.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "script/message_window.h"

// The address sanitizer's own function; its header isn't everywhere.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, size_t),
                                                         void (*onFree)(const volatile void*));

namespace {

// Buttons that are pressed one after another, each for two fields and with two between them.
struct Presses {
    std::vector<int> buttons;
    // The field in which the first press begins, on the scale of VBlankCount.
    int64_t start = 0;
};
Presses presses;

// Each button takes four fields: held in fields 0 and 1, released in 2 and 3, then the next one
// from field 4. Before the start the difference is negative and becomes a huge size_t, so step / 4
// lies past the end and nothing is held, just as after the last button.
void PlayPresses() {
    const auto step = static_cast<size_t>(VBlankCount() - presses.start);
    const bool held = step % 4 < 2 && step / 4 < presses.buttons.size();
    SetPadInput(0, {.buttons = static_cast<uint16_t>(held ? presses.buttons[step / 4] : 0)});
}

class ModeMachineTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        AddFieldTask(PlayPresses);
        StartGame();
    }

    // The first press comes eight fields from now, so RunMode has to follow soon. A 0 among the
    // buttons is a pause of four fields.
    static void Press(std::vector<int> buttons) { presses = {std::move(buttons), VBlankCount() + 8}; }

    // A mode that ends in its first frame.
    static void Replace(Mode number, int (*loop)()) {
        // This is a reference into the table of modes itself, so the change holds for the
        // following RunMode calls too. The loop is a plain function pointer: lambdas given to it
        // can't capture, and tests hand them their data in static variables.
        ModeEntry& entry = FindMode(number);
        entry.overlay = kNoOverlay;
        entry.isThere = nullptr;
        entry.init = [] {};
        entry.loop = loop;
    }
};

TEST_F(ModeMachineTest, EachModeLeadsToTheNext) {
    static struct Case {
        const char* what;
        Mode from;
        // What the mode's loop returns, and the map it asks for with MapJump before that; -1 asks
        // for none.
        int result, jump;
        Mode to;
        // What is expected afterwards. Each case starts with map 7 and dungeon 9, so these two
        // numbers mean that the value was left alone. A jump to map 204 gives dungeon 4, one to
        // 202 gives dungeon 2.
        int map, dungeon;
    } const cases[] = {
        {"new game: the opening first", kModeTitle, kTitleNewGame, -1, kModeOpening, kMapOpening, 9},
        {"saved game", kModeTitle, kTitleSavedGame, 3, kModeTown, 3, 9},
        {"title to the dungeon", kModeTitle, kTitleDungeon, -1, kModeDungeon, 7, 0},
        {"title to the movie", kModeTitle, kTitleAttractMovie, -1, kModeAttractMovie, kMapAttractMovie, 9},
        {"title to the opening", kModeTitle, kTitleOpening, -1, kModeOpening, 7, 9},
        {"after the movie", kModeAttractMovie, 1, -1, kModeTitle, kMapTitle, 9},
        {"after the opening", kModeOpening, 1, -1, kModeTown, 0, 9},
        {"out of a town", kModeTown, 1, -1, kModeDevMenu, 7, 9},
        {"town result 3", kModeTown, 3, -1, kModeDungeon, 7, 9},
        {"into a town's dungeon", kModeTown, 1, 204, kModeDungeon, 204, 4},
        {"back to the town", kModeDungeon, 1, 4, kModeTown, 4, 9},
        {"out of a dungeon", kModeDungeon, 1, -1, kModeDevMenu, 7, 9},
        {"the loader's dungeon", kModeDungeonLoader, 1, 202, kModeDungeon, 202, 2},
        {"the game is finished", kModeDungeon, 1, kMapSave, kModeSave, kMapNone, 9},
        {"the save screen", kModeSave, 1, -1, kModeDevMenu, 7, 9},
        {"the memory check", kModeMemoryCheck, 1, -1, kModeAttractMovie, kMapAttractMovie, 9},
        {"a number without a place", kModeTown, 1, 350, kModeDevMenu, 7, 9},
        {"another one", kModeTown, 1, 900, kModeDevMenu, 900, 9},
    };
    static const Case* running;
    for (const Case& c : cases) {
        running = &c;
        Replace(c.from, [] {
            if (running->jump >= 0) MapJump(running->jump, -1);
            return running->result;
        });
        mode = c.from;
        MapNo = 7;
        Journey.dungeon = 9;
        // Cleared for each case, or the 2 from the finished game would still be there in the cases
        // after it.
        mc_mode = 0;
        RunMode();
        EXPECT_EQ(mode, c.to) << c.what;
        EXPECT_EQ(Journey.dungeon, c.dungeon) << c.what;
        EXPECT_EQ(MapNo, c.map) << c.what;
        EXPECT_EQ(old_main_mode, c.from) << c.what;
        EXPECT_EQ(mc_mode, c.to == kModeSave ? 2 : 0) << c.what;
    }
}

// Whatever a mode leaves behind, the next one can walk, hear its buttons and show its texts.
TEST_F(ModeMachineTest, ModesStartAfresh) {
    Replace(kModeTown, [] {
        GamePad.KeyLock(1);
        GamePad.SetAutoRepeat(-1, 1, 1);
        SceneStop.StopCamera = SceneStop.stop_anime = MesAbsDrawOff = 1;
        // Static, so the pointer stays valid after the loop has returned and the test can see
        // whether the window lets go of it.
        static std::byte texts[8];  // in the mode's memory
        CommonMenuMes2.SetBuff(texts);
        return 1;
    });
    mode = kModeTown;
    RunMode();
    static int pressed = 0;
    Replace(kModeDevMenu, [] {
        static int frames = 0;
        // Cross is held through all 30 frames, and Down may report it once: no report would mean
        // that the lock is still on, several that the repeat is.
        pressed += GamePad.Down(kPadCross);
        return static_cast<int>(++frames == 30);
    });
    AddFieldTask([] { SetPadInput(0, {.buttons = kPadCross}); });
    RunMode();
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(SceneStop.StopCamera + SceneStop.stop_anime + MesAbsDrawOff, 0);
    EXPECT_TRUE(CommonMenuMes2.GetBuff().empty());
}

TEST_F(ModeMachineTest, ANewGameKeepsNamesAndOptions) {
    Replace(kModeTitle, [] { return int{kTitleNewGame}; });
    SaveData->GetCharaName(2)[0] = 77;
    SaveData->GetConfigData()[kMessageSpeed] = 1;
    // A flag stands for the progress of the story, which a new game has to forget while the name
    // and the option stay.
    SaveData->SetGameFlag(5, 1);
    mode = kModeTitle;
    RunMode();
    EXPECT_EQ(SaveData->GetCharaName(2)[0], 77);
    EXPECT_EQ(SaveData->GetConfigData()[kMessageSpeed], 1);
    EXPECT_EQ(SaveData->GetGameFlag(5), 0);
}

// What somebody carried melts only for him, not for who plays after him. Nor is the next one told that he was carried
// home.
TEST_F(ModeMachineTest, NothingHasHappenedYetInAnotherGame) {
    constexpr int kMinute = 60 * 60, kLasts = 50;
    for (const TitleResult next : {kTitleNewGame, kTitleSavedGame}) {
        static TitleResult result;
        result = next;
        Replace(kModeTitle, [] { return int{result}; });
        ItemVolumeStep.Initialize();
        // A minute of play before the title is reached; none of it may be charged to the ice block
        // that the next player gets.
        for (int i = 0; i < kMinute; i++) ItemVolumeStep.LoopStep(-1);
        Journey.lost = 50;
        mode = kModeTitle;
        RunMode();
        EXPECT_EQ(Journey.lost, -1);
        const int slot = Party().GetItem(Item::IceBlock, 0);
        Party().pack.value[slot] = kLasts;
        // The block has just been put into the pack, so the check must find no time to take off
        // and leave the value at 50.
        ItemVolumeStep.CheckItemVolume();  // as on arrival
        EXPECT_EQ(Party().pack.value[slot], kLasts);
    }
}

// Whoever switches the console off in the middle of a game finds its first menu again, and no game.
TEST_F(ModeMachineTest, AConsoleThatIsSwitchedOnKnowsNoGame) {
    Replace(kModeTown, [] { return 1; });
    mode = kModeDevMenu;
    Press({kPadDown, kPadRight, kPadTriangle});
    RunMode();
    ASSERT_EQ(MapNo, 1);
    ASSERT_EQ(mode, kModeTown);
    // Starting again without leaving the town first is what switching the console off and on
    // amounts to: mode and map must not survive it.
    StartGame();
    EXPECT_EQ(mode, kModeDevMenu);
    EXPECT_EQ(MapNo, kMapNone);
    Press({kPadStart});
    RunMode();
    EXPECT_EQ(mode, kModeAttractMovie) << "the menu points at a new game";
}

TEST_F(ModeMachineTest, MenusAndDungeonsKeepTheSavedPlace) {
    for (const Mode number : {kModeTown, kModeDungeon, kModeDevMenu}) {
        Replace(number, [] { return 1; });
        mode = number;
        // The town goes first, and after it the saved map is 3. The dungeon then runs with a map
        // of its own, which must not get into the save data.
        MapNo = number == kModeDungeon ? kMapDungeon + 1 : 3;
        RunMode();
        EXPECT_EQ(SaveData->map, 3);
    }
}

TEST_F(ModeMachineTest, APlaceShowsItsTitleUnlessAnEventStartsThere) {
    Replace(kModeTown, [] { return 1; });
    for (const int event : {-1, 128}) {
        mode = kModeTown;
        MapNo = 0;
        StartEventNo = event;
        // The replaced town ends in its first frame, so nearly all fields counted here belong to
        // the title of the place: about 400 without an event, fewer than 10 with one.
        const int64_t start = VBlankCount();
        RunMode();
        const int64_t blanks = VBlankCount() - start;
        EXPECT_TRUE(event < 0 ? blanks > 390 && blanks < 410 : blanks < 10) << blanks;
    }
}

TEST_F(ModeMachineTest, TheMenuStartsWhatIsChosen) {
    constexpr int U = kPadUp, D = kPadDown, L = kPadLeft, R = kPadRight, O = kPadCircle;
    struct {
        const char* what;
        // The rows build on each other, since the menu remembers its line and the choices in it.
        // The same Down and Circle starts the interior, then the dungeon, then the opening, so
        // rows can't be moved or dropped alone. In the row with nothing to save, the first Circle
        // does nothing on the save line; Up goes back to the event, which the second one starts.
        std::vector<int> buttons;
        int mode, map;
    } const cases[] = {
        {"the game from its start", {U, O}, kModeAttractMovie, kMapAttractMovie},
        {"the third town", {D, R, R, O}, kModeTown, 2},
        {"the first town at the left end", {L, L, L, O}, kModeTown, 0},
        {"sub-maps go round", {D, L, O}, kModeTown, 109},
        {"ten sub-maps on", {R, kPadR1, O}, kModeTown, 21},
        {"the interior", {D, O}, kModeTown, 99},
        {"the dungeon", {D, O}, kModeDungeonLoader, 200},
        {"the opening", {D, O}, kModeOpening, 400},
        {"the second event", {D, R, O}, kModeTown, 41},
        {"the save screen", {D, L, O}, kModeSave, kMapNone},
        {"not with nothing to save", {R, R, O, U, O}, kModeTown, 41},
        {"a language that the disc has", {D, D, L, R, kPadTriangle}, kModeTown, 0},
    };
    for (const auto& c : cases) {
        mode = kModeDevMenu;
        Press(c.buttons);
        RunMode();
        EXPECT_EQ(mode, c.mode) << c.what;
        EXPECT_EQ(MapNo, c.map) << c.what;
        // The last button starts the choice, and the flag has to tell whether that was Triangle.
        EXPECT_EQ(main_select_padrup, c.buttons.back() == kPadTriangle) << c.what;
    }
    // Left from the rows above: the event that was started last, and below it the mode in which
    // the save screen was opened.
    EXPECT_EQ(StartEventNo, 150);
    EXPECT_EQ(mc_mode, 1);

    EXPECT_EQ(LanguageCode, kBritishEnglish);
    Replace(kModeTown, [] { return 1; });
    RunMode();  // the disc has its messages, or common ones
}

// Whoever looks at a finished town in between finds the story again, and saves it, not the town.
TEST_F(ModeMachineTest, ATrialTownLeavesTheStoryAlone) {
    constexpr int kOfStory = 5, kOfTrial = 6;
    Replace(kModeTown, [] {
        // Set during the trial, to show below that what happens there doesn't reach the story's
        // flags.
        SaveData->SetGameFlag(kOfTrial, 1);
        return 1;
    });
    SaveData->VisitMap(0, 1);
    SaveData->SetGameFlag(kOfStory, 1);
    mode = kModeDevMenu;
    Press({kPadDown, kPadStart});
    RunMode();
    EXPECT_EQ(mode, kModeTown);
    EXPECT_TRUE(IsTrialGame());
    EXPECT_EQ(SaveData->GetGameFlag(kOfStory), 0);
    // Runs the trial town itself, which ends at once and leads back to the menu; the story is
    // looked at after the menu has run again.
    RunMode();

    EXPECT_EQ(mode, kModeDevMenu);
    Press({kPadCross});
    RunMode();
    EXPECT_EQ(mode, kModeSave) << "what comes first after a game";
    EXPECT_EQ(mc_mode, 1);
    EXPECT_FALSE(IsTrialGame());
    EXPECT_EQ(SaveData->GetGameFlag(kOfStory), 1);
    EXPECT_EQ(SaveData->GetGameFlag(kOfTrial), 0);
}

TEST_F(ModeMachineTest, TheTitleOffersANewGame) {
    mode = kModeTitle;
    // Twenty pauses of four fields, 80 in all, before the first real button. Down and Up then lead
    // back to the entry where the title began, and Cross takes it.
    std::vector<int> buttons(20);  // nothing, while it looks for games to go on with
    buttons.insert(buttons.end(), {kPadDown, kPadUp, kPadCross});
    Press(buttons);
    RunMode();
    EXPECT_EQ(mode, kModeOpening);
    // The second controller closes the opening book, the first one accepts the hero's name.
    AddFieldTask([] {
        // Four fields pressed, four released. Over 16 fields the first controller gives Start in 0
        // to 3 and Cross in 8 to 11, while the second gives Cross both times.
        const bool pressed = VBlankCount() % 8 < 4;
        SetPadInput(0, {.buttons = static_cast<uint16_t>(!pressed                 ? 0
                                                         : VBlankCount() % 16 < 8 ? kPadStart
                                                                                  : kPadCross)});
        SetPadInput(1, {.buttons = static_cast<uint16_t>(pressed ? kPadCross : 0)});
    });
    RunMode();
    EXPECT_EQ(mode, kModeTown);
    EXPECT_EQ(MapNo, 0);
}

TEST_F(ModeMachineTest, AModeWithoutItsModuleIsNotEntered) {
    namespace fs = std::filesystem;
    const fs::path disc = BUILD_DIR "/disc_with_bad_title";
    // Damage is done to a copy, as other tests use the disc itself. What an earlier run left is
    // removed first, or the copy would meet files that exist.
    fs::remove_all(disc);
    fs::copy(BUILD_DIR "/disc", disc);
    const fs::path module = disc / "TITLE.BIN";
    static std::string notice;
    Replace(kModeDevMenu, [] {
        notice = ModeNotice;
        return 1;
    });

    // Opened for reading and writing, the file keeps its length and the rest of its bytes; one
    // byte at 5000 is replaced. The stream is a temporary, so it is written and closed by the end
    // of the statement.
    std::fstream(module, std::ios::in | std::ios::out | std::ios::binary).seekp(5000).put('?');
    for (const char* fault : {"TITLE.BIN is damaged", "TITLE.BIN is missing"}) {
        ASSERT_TRUE(OpenDisc(disc));
        mode = kModeTitle;
        StartEventNo = 310;
        RunMode();
        // One call covers both: the title can't be entered, and the menu runs in its place, where
        // its loop copies the notice.
        EXPECT_EQ(old_main_mode, kModeDevMenu);
        EXPECT_EQ(StartEventNo, -1);
        EXPECT_TRUE(notice.starts_with(fault)) << notice;
        EXPECT_EQ(Title, nullptr);
        // Makes the second fault: the first pass meets the changed module, the next one none.
        // Removing it again after that does no harm.
        fs::remove(module);
    }
    // Without the development menu there is nothing to go back to.
    mode = kModeTitle;
    DebugMode = 0;
    // The exit happens in a child process, so the test itself goes on; the text is looked for in
    // what the child writes to stderr.
    EXPECT_EXIT(RunMode(), testing::ExitedWithCode(EXIT_FAILURE), "TITLE.BIN is missing");
}

TEST_F(ModeMachineTest, TheFinishedGameGoesToItsTitle) {
    DebugMode = 0;
    // Started again because SetUp did so before DebugMode was cleared.
    StartGame();
    SetPadInput(1, {.buttons = kPadSelect});
    for (const int next : {kModeAttractMovie, kModeTitle}) {
        RunMode();
        EXPECT_EQ(mode, next);
        EXPECT_FALSE(GamePad.On(kPadCircle)) << "the second controller is off";
    }
    // In the place of the development menu comes the movie.
    mode = kModeDevMenu;
    RunMode();
    EXPECT_EQ(mode, kModeTitle);
}

// Outside the test, because the hook is a plain function and can't capture a local variable.
int allocations = 0;

TEST_F(ModeMachineTest, AMenuFrameTakesNothingFromTheHeap) {
    // The real loop is kept before the table entry is overwritten, as the new one calls it in each
    // frame.
    static int (*menuLoop)() = FindMode(kModeDevMenu).loop;
    static int frames = 0;
    FindMode(kModeDevMenu).loop = [] {
        menuLoop();
        // The first six frames may allocate while the menu settles. The count is cleared at the
        // end of the sixth, so frames 7 to 65 are measured, with whatever RunMode does after the
        // last.
        if (frames == 5) allocations = 0;
        return static_cast<int>(++frames == 65);
    };
    __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { allocations++; },
                                              [](const volatile void*) {});
    RunMode();
    EXPECT_EQ(allocations, 0);
}

}  // namespace

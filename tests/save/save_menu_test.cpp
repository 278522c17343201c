/*
 * Plays the save menu with button presses and checks its state, its messages and the files it
 * leaves in a temporary card folder. Every frame goes through Step, which handles the keys, draws
 * the menu and keeps the last result in a static member. Press waits after each button until
 * McAccess is idle again, so that a check sees the answer of the card and not a job under way. The
 * tests open the menu several times in a row, and what one visit leaves on the card is the start
 * of the next.
 */
#include "save/save_menu.h"

#include <fstream>
#include <utility>

#include "core/development.h"
#include "party/journey.h"
#include "party/names.h"
#include "save/save_menu_local.h"
#include "screens/menu_scene.h"
#include "support/test_disc.h"

namespace fs = std::filesystem;

class SaveMenuScreen : public MenuScene {
protected:
    static constexpr int kBlock = 1;

    void SetUp() override {
        MenuScene::SetUp();
        SetCardFolder(folder / "cards");
        sceMcInit();
    }
    void TearDown() override {
        McAccess.DmySync();
        fs::remove_all(folder);
    }

    // Static, as is result, because it is handed to Run as a plain function. The menu is drawn
    // even in the frame in which it ends, and the value tells whether it is still open.
    static int Step() {
        result = MenuSaveKey();
        DrawMenuSave();
        return result == kSaveMenuStays;
    }
    void Wait(int frames) { Run(frames, 0, Step); }
    // One press after the other, each answered by the card.
    void Press(std::initializer_list<int> buttons) {
        for (const int button : buttons) {
            // The button is held for two frames. The wait that follows runs without any, so the
            // same button twice in a row counts as two presses.
            Run(2, button, Step);
            WaitForCard();
        }
    }
    void WaitForCard() {
        int frames = 0;
        // Three frames pass before the first look, which gives the menu time to start its job;
        // otherwise idle could mean not yet begun. It gives up after 200 rounds, which are 600
        // frames.
        do {
            Wait(3);
        } while (McAccess.GetFuncNo() != kCardIdle && (frames += 3) < 600);
        ASSERT_EQ(McAccess.GetFuncNo(), kCardIdle) << "the card never answers";
    }
    void Open(SaveMenuMode mode) {
        ASSERT_EQ(InitMenuSave(mode, kBlock, EdMenuBuffer.Rest()), 1);
        // Keys pressed before the menu is ready would be lost to the test, so up to 60 frames are
        // given to it.
        for (int i = 0; i < 60 && !SaveMenu.ready; i++) Wait(1);
        ASSERT_TRUE(SaveMenu.ready);
    }
    void Look(const std::string& name) {
        Wait(2 * kFieldsUntilStill);
        SaveShown("save_" + name);
    }

    fs::path folder = MakeTemporaryFolder();
    static inline int result = kSaveMenuStays;
};

TEST_F(SaveMenuScreen, SavesAndLoads) {
    TakePictures();
    SaveData->map = 2;
    SaveData->AddPlayTime(754321);
    Open(kSaveMenuSave);
    // Chooses the card, goes down to slot 2 and picks it. The card has no directory yet, so the
    // question about that comes before the save.
    Press({kPadCross, kPadDown, kPadDown, kPadCross});
    EXPECT_EQ(SaveMenu.state, kAskNewDirectory);
    Look("first");
    Press({kPadCross});
    EXPECT_EQ(SaveMenu.state, kSaved);
    for (const char* icon : kSaveIcons) {
        EXPECT_GT(fs::file_size(folder / "cards/1/BAXQUS-40101velmora" / icon), 0u);
    }
    Press({kPadCross});
    Look("list");
    Press({kPadCross});
    EXPECT_EQ(SaveMenu.state, kAskOverwrite);
    Press({kPadCircle, kPadCircle, kPadCircle});
    Wait(40);
    EXPECT_EQ(result, kSaveMenuLeft);

    save_data.Initialize();
    // The flag is wrong on purpose: choosing the card has to replace it with the 0 stored there.
    GameClearFlag = 1;  // who played before, with another card
    Open(kSaveMenuLoad);
    Press({kPadCross});
    EXPECT_EQ(GameClearFlag, 0);
    EXPECT_EQ(SaveMenu.cursor, 2) << "where the last one was saved";
    // Slot 1 is empty, so picking it leaves the menu in the choice of a file. Going down again
    // returns to slot 2.
    Press({kPadUp, kPadCross});
    EXPECT_EQ(SaveMenu.state, kChooseFile) << "nothing there to load";
    Press({kPadDown, kPadCross});
    Look("load");
    Press({kPadCross});
    Wait(40);
    EXPECT_EQ(result, kSaveMenuLoaded);
    EXPECT_EQ(SaveData->map, 2);
    EXPECT_EQ(SaveData->playTime, 754321);
}

// A card that has lost its options still tells by the game itself whether it was finished, not by who played before.
TEST_F(SaveMenuScreen, AFinishedGameStaysFinishedAndNoOtherIs) {
    for (const int isFinished : {1, 0}) {
        // Does nothing in the first round. In the second it takes the first game away, so that the
        // same three presses meet the question about a new directory again and not the one about
        // overwriting.
        fs::remove_all(folder / "cards/1/BAXQUS-40101velmora");
        SaveData->config[kGameClear] = isFinished;
        Open(kSaveMenuSave);
        Press({kPadCross, kPadCross, kPadCross});
        ASSERT_EQ(SaveMenu.state, kSaved);
        fs::remove(folder / "cards/1/BAXQUS-40101velmora/BAXQUS-40101velmora");
        save_data.Initialize();
        // Memory now says the opposite of what was saved and the options are gone, so the right
        // answer can come only from the game file.
        SaveData->config[kGameClear] = GameClearFlag = !isFinished;
        Open(kSaveMenuLoad);
        Press({kPadCross, kPadCross, kPadCross});
        Wait(40);
        EXPECT_EQ(result, kSaveMenuLoaded);
        // Reads the flag and sets it back to 0 in one go, since it is global and would reach the
        // next test.
        EXPECT_EQ(std::exchange(GameClearFlag, 0), isFinished);
    }
}

// It is kept that the story was told, and then nobody may think that the game is, too.
TEST_F(SaveMenuScreen, AfterTheEndTheGameItselfComesNext) {
    Open(kSaveMenuSave);
    // Card, slot, new directory, then on from the message that it is saved, and out again. The two
    // visits below need a game on the card.
    Press({kPadCross, kPadCross, kPadCross, kPadCross, kPadCircle, kPadCircle});
    constexpr struct {
        SaveMenuMode mode;
        int messages[3];
    } kEnds[] = {{kSaveMenuGameCleared, {kMesChooseCard, kMesClearedSaved, kMesGameComesNext}},
                 {kSaveMenuGameNotCleared, {kMesChooseCard, kMesSaved, kMesChooseCard}}};
    for (const auto& end : kEnds) {
        Open(end.mode);
        for (const int message : end.messages) {
            Press({kPadCross});
            EXPECT_EQ(CommonMenuMes2.openMessage, message) << end.mode;
        }
        Press({kPadCircle});
        Wait(40);
        EXPECT_EQ(result, kSaveMenuLeft);
        // The visit did write to the card, but only the end of the story. This has to stay false,
        // as the game itself was not kept.
        EXPECT_FALSE(SaveMenuHasSaved());
    }
}

// Whoever has never kept a game hears that it comes first, and then the story's end is kept with it.
TEST_F(SaveMenuScreen, AtTheEndWhoeverNeverKeptAGameIsToldTo) {
    TakePictures();
    Open(kSaveMenuGameCleared);
    for (const int message : {kMesChooseCard, kMesNoGames, kMesGameComesFirst}) {
        Press({kPadCross});
        EXPECT_EQ(CommonMenuMes2.openMessage, message);
    }
    Look("game_first");
    Press({kPadCircle});
    Wait(40);
    EXPECT_EQ(result, kSaveMenuLeft);

    // An ordinary save, yet it has to carry the end of the story from the visit before. The reset
    // of record and flag below makes sure that the 1 found at the end was read from the card.
    Open(kSaveMenuSave);
    Press({kPadCross, kPadCross, kPadCross});
    save_data.Initialize();
    GameClearFlag = 0;
    Open(kSaveMenuLoad);
    Press({kPadCross});
    EXPECT_EQ(std::exchange(GameClearFlag, 0), 1);
}

TEST_F(SaveMenuScreen, KeysForDevelopmentSayNoToAnEmptySlot) {
    DebugMode = 1;
    fs::remove_all(folder / "cards/1");
    // Each number is everything held on the second pad for two frames, not a press of its own:
    // Circle, then Circle with Cross, then 0 to let go makes one combination. The alert is then
    // closed, which leads back to the start for the next one.
    const auto press = [this](std::initializer_list<int> buttons) {
        for (const int held : buttons) {
            SetPadInput(1, {.buttons = static_cast<uint16_t>(held)});
            Wait(2);
        }
        WaitForCard();
        EXPECT_EQ(SaveMenu.state, kAlert);
        Press({kPadCross});
        EXPECT_EQ(SaveMenu.state, kChooseCard);
    };
    Open(kSaveMenuSave);
    press({kPadCircle, kPadCircle | kPadCross, 0});
    press({kPadCircle, kPadCircle | kPadR1, 0});
    press({kPadCircle, kPadCircle | kPadTriangle, 0});
    press({kPadL3, 0});
    // Global, so it has to be off again for the tests that follow.
    DebugMode = 0;
}

// Whatever is wrong with a card is said, and leads back to the choice of a card.
TEST_F(SaveMenuScreen, SaysWhatIsWrongWithACard) {
    TakePictures();
    const fs::path card = folder / "cards/1";
    const fs::path game = card / "BAXQUS-40101velmora/velmoraine0";
    // Leaves the given number of clusters free. For 70, the last byte lies at the start of cluster
    // kMcClusters - 71, counted from 0, so kMcClusters - 70 are taken. The gap before it need not
    // be written.
    const auto fill = [&](int freeClusters) {
        std::ofstream(card / "holidays").seekp(kMcClusterSize * (kMcClusters - freeClusters - 1L)).put('.');
    };
    Open(kSaveMenuSave);
    Press({kPadCross, kPadCross, kPadCross, kPadCross, kPadCircle, kPadCircle});

    // The order matters, as each case builds on the card that the one before has left. The file
    // that fills it up in "no_room" is still there in "full", which prepares nothing: by then the
    // directory is gone, and 70 clusters are too few for a new one. Only "not_formatted" clears
    // the card.
    const struct Case {
        const char* name;
        SaveMenuMode mode;
        std::function<void()> prepare;
        std::initializer_list<int> presses;
        SaveMenuState state;
        int message;
    } kCases[] = {
        {"damaged",
         kSaveMenuLoad,
         [&] { std::fstream(game, std::ios::in | std::ios::out | std::ios::binary).seekp(4000).put('!'); },
         {kPadCross, kPadCross, kPadCross},
         kAlert,
         kMesLoadingFailed},
        {"other_version",
         kSaveMenuLoad,
         [&] { std::fstream(game, std::ios::in | std::ios::out | std::ios::binary).seekp(78272 + 15).put('0'); },
         {kPadCross},
         kOtherVersion,
         kMesOtherVersion},
        {"no_room",
         kSaveMenuSave,
         [&] { fs::remove(game), fill(70); },
         {kPadCross, kPadDown, kPadCross},
         kAlert,
         kMesNoRoomForFile},
        {"no_games", kSaveMenuLoad, [&] { fs::remove_all(game.parent_path()); }, {kPadCross}, kAlert, kMesNoGames},
        {"full", kSaveMenuSave, [] {}, {kPadCross}, kAlert, kMesNoRoomForDirectory},
        {"not_formatted",
         kSaveMenuSave,
         [&] { fs::remove_all(card), fs::create_directories(card); },
         {kPadCross, kPadCross},
         kAskFormat,
         kMesAskFormat},
        {"no_card", kSaveMenuLoad, [&] { fs::remove_all(card); }, {kPadCross}, kAlert, kMesNoCard},
    };
    for (const Case& test : kCases) {
        SCOPED_TRACE(test.name);
        test.prepare();
        Open(test.mode);
        Press(test.presses);
        EXPECT_EQ(SaveMenu.state, test.state);
        EXPECT_EQ(CommonMenuMes2.openMessage, test.message);
        Look(test.name);
        // Enough steps back for the deepest of these cases. In "other_version" they also have to
        // count as a no, so the file must still exist afterwards.
        Press({kPadCircle, kPadCircle, kPadCircle});
        Wait(80);
        EXPECT_EQ(result, kSaveMenuLeft);
        EXPECT_TRUE(test.state != kOtherVersion || fs::exists(game)) << "it was to be kept";
    }
}

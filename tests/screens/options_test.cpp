#include "screens/options.h"

#include "screens/menu_scene.h"
#include "support/test_disc.h"

class OptionScreen : public MenuScene {
protected:
    static int Step() {
        const int closed = MenuOptionKey();
        DrawMenuOption();
        return !closed;
    }
    int Press(std::initializer_list<int> buttons) { return MenuScene::Press(buttons, Step); }
    void Open() {
        ASSERT_EQ(InitMenuOption(kOptionsOfTitle, 1, EdMenuBuffer.Rest()), 1);
        Run(40, 0, Step);
    }
    void Close() {
        Press({kPadCircle});
        EXPECT_EQ(Run(40, 0, Step), 0);
    }
};

TEST_F(OptionScreen, DoesntOpenWithoutItsFiles) {
    const TestDisc disc(std::vector<NamedFile>{{"letter.txt", ByteVector(8)}});
    EXPECT_EQ(InitMenuOption(kOptionsOfTitle, 1, EdMenuBuffer.Rest()), 0);
}

TEST_F(OptionScreen, KeepsWhatIsChosen) {
    TakePictures();
    const int32_t* config = SaveData->GetConfigData();
    Open();
    // The second choices of the first row, the fourth, and the first of the other page, to the left of the first row.
    Press({kPadRight, kPadCross, kPadDown, kPadDown, kPadDown, kPadCross, kPadUp, kPadUp, kPadUp, kPadLeft, kPadLeft});
    Press({kPadCross});
    SaveShown("options");
    Close();
    EXPECT_EQ(SaveData->GetMenuCursor()->forget, 1);
    EXPECT_EQ(config[kMonoSound], 1);
    EXPECT_EQ(SaveData->GetDngStatus()->miniMapMode, 3);
    EXPECT_EQ(config[kVibrationOff], 0);

    Open();
    // From the first row up to the line below, which sets all back, as it was, and as in a new game.
    Press({kPadUp, kPadSquare, kPadTriangle});
    Close();
    EXPECT_EQ(config[kMonoSound], 1);
    Open();
    Press({kPadUp, kPadSquare});
    Close();
    EXPECT_EQ(config[kMonoSound], 0);
    EXPECT_EQ(SaveData->GetDngStatus()->miniMapMode, 1);
}

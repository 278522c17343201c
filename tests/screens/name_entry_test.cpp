#include "screens/name_entry.h"

#include <algorithm>

#include "screens/menu_scene.h"

class NameEntry : public MenuScene {
protected:
    static int Step() {
        const int closed = NameEnterKey();
        if (!closed) NameEnterDraw();
        return !closed;
    }
    int Press(std::initializer_list<int> buttons) { return MenuScene::Press(buttons, Step); }
    // The button writes when it has been let alone for a while.
    void Open(int member, int frames = 120) {
        InitNameRegist(member, 16, EdMenuBuffer.Rest());
        Run(frames, 0, Step);
    }
    static std::string Name(int member) {
        std::string text;
        for (int i = 0; i < GetMsgLengthCharaName(member); i++) {
            const int glyph = SaveData->GetCharaName(member)[i];
            text += static_cast<char>(glyph == kBlankGlyph ? '_' : glyph < 188 ? glyph - 162 + 'A' : glyph - 188 + 'a');
        }
        return text;
    }
};

TEST_F(NameEntry, WritesAName) {
    TakePictures();
    Open(0);
    SaveShown("name_entry");
    // A over the P, on to the second row, N; the rest is taken back from the end.
    Press({kPadCross, kPadDown, kPadCross, kPadR1, kPadCircle, kPadCircle});
    EXPECT_EQ(Name(0), "AN__");
    Run(40, 0, Step);
    SaveShown("name_entry_written");
    Press({kPadR2});
    Run(40, 0, Step);
    SaveShown("name_entry_signs");
    Press({kPadStart});
    Run(20, 0, Step);
    EXPECT_EQ(Name(0), "AN");
    SaveShown("name_entry_asks");
    Press({kPadCross});
    EXPECT_EQ(Run(90, 0, Step), 0);
    EXPECT_EQ(Name(0), "AN");
}

TEST_F(NameEntry, WritesNothingForWhoStillTurnsPages) {
    Open(0, 30);
    for (int i = 0; i < 5; i++) {
        Press({kPadCross});
        Run(60, 0, Step);
    }
    EXPECT_EQ(Name(0), "Pell");
    Press({kPadRight, kPadCross});
    EXPECT_EQ(Name(0), "Bell");
}

TEST_F(NameEntry, RefusesWhatIsNoName) {
    // Nothing at all: the old name comes back.
    Open(1);
    for (int i = 0; i < 4; i++) Press({kPadR1});
    Press({kPadCircle, kPadCircle, kPadCircle, kPadCircle, kPadCircle, kPadStart});
    EXPECT_EQ(Name(1), "Ruda");
    Press({kPadCircle, kPadCross});
    EXPECT_EQ(Name(1), "RudaA") << "one writes on behind it";
    // Somebody else's, behind which a letter was deleted.
    std::copy_n(SaveData->GetCharaName(0), kNameLength, SaveData->GetCharaName(1));
    SaveData->GetCharaName(1)[4] = kBlankGlyph;
    Press({kPadStart});
    EXPECT_EQ(Name(1), "");
    // An eleventh letter takes the place of the tenth.
    for (int i = 0; i < 10; i++) Press({kPadCross});
    Press({kPadRight, kPadCross});
    EXPECT_EQ(Name(1), "AAAAAAAAAB");
}

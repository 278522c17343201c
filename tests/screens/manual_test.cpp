/*
 * Leads the manual from its chapters to the last text of a page and back out until it closes, with
 * pictures on the way. GetNowManualMenuMode shows the depth: 1 after the way back, 2 among the
 * pages, more while one is read.
 */
#include "screens/manual.h"

#include "menu/menu_draw.h"
#include "screens/menu_scene.h"

class Manual : public MenuScene {
protected:
    static int Step() {
        const int closed = MenuManualKey();
        FrameImageDraw(64, 128);
        MenuManualDraw();
        return !closed;
    }
    int Press(std::initializer_list<int> buttons) { return MenuScene::Press(buttons, Step); }
};

TEST_F(Manual, IsReadFromPageToPage) {
    TakePictures();
    EXPECT_EQ(GetGameFlagForManualMenu(), 0);
    party->GetItem(Item::GardenersNotes, 0);
    EXPECT_EQ(GetGameFlagForManualMenu(), 1);
    const int blocks[] = {17, 18, 25};
    InitMenuManual(blocks, EdMenuBuffer.Rest());
    Run(10, 0, Step);
    SaveShown("notes_chapters");
    // Below: floors. Six texts for five pictures.
    Press({kPadDown, kPadCross, kPadDown});
    SaveShown("notes_pages");
    Press({kPadCross});
    Run(80, 0, Step);
    SaveShown("notes_page");
    // Six to the right and one to the left make five steps, from the first of six texts to the
    // last. One more leaves the page.
    Press({kPadRight, kPadRight, kPadLeft, kPadRight, kPadRight, kPadRight, kPadRight});
    Run(20, 0, Step);
    SaveShown("notes_last_text");
    EXPECT_GT(GetNowManualMenuMode(), 2) << "it is still read";
    Press({kPadRight});
    EXPECT_EQ(GetNowManualMenuMode(), 2);
    Press({kPadCircle, kPadCircle});
    EXPECT_EQ(GetNowManualMenuMode(), 1);
    EXPECT_EQ(Run(40, 0, Step), 0);
}

/*
 * Plays two tales, one to its end and one broken off with Circle, and checks that both count as
 * told.
 */
#include "screens/stories.h"

#include "screens/menu_scene.h"

class Stories : public MenuScene {
protected:
    // Turned round, because Run goes on while the step gives 1.
    static int Step() {
        const int over = DawnLordEventKey();
        DawnLordEventDraw();
        return !over;
    }
};

TEST_F(Stories, ATaleIsTold) {
    TakePictures();
    const int blocks[] = {17};
    GetPrevDawnLordSndVol();
    InitDawnLordEvent(2, blocks, EdMenuBuffer.Rest());
    // The flag is 230 plus the tale's number, 232 for tale 2 and 237 for tale 7. It is set as the
    // tale begins.
    EXPECT_EQ(SaveData->GetGameFlag(232), 1);
    Run(120, 0, Step);
    SaveShown("story_first");
    for (int page = 0; page < 3; page++) {
        Run(1, kPadCross, Step);
        Run(140, 0, Step);
    }
    SaveShown("story_last");
    Run(1, kPadCross, Step);
    EXPECT_EQ(Run(90, 0, Step), 0);
}

TEST_F(Stories, ATaleThatIsBrokenOffCounts) {
    const int blocks[] = {17};
    InitDawnLordEvent(7, blocks, EdMenuBuffer.Rest());
    EXPECT_EQ(Run(120, 0, Step), 1);
    Run(1, kPadCircle, Step);
    EXPECT_EQ(Run(90, 0, Step), 0);
    EXPECT_EQ(SaveData->GetGameFlag(237), 1);
}

// What happens in the Cellars: who is found on the floor of rest, and the Oven at their end.

#include <gtest/gtest.h>

#include "battle/hit_volumes.h"
#include "battle/monster_record.h"
#include "monster/monster_frame.h"
#include "platform/gs.h"
#include "support/dungeon_run.h"
#include "support/picture_strip.h"

namespace {

class Cellars : public testing::Test {
protected:
    DungeonRun run;

    // The scenes that other tests have seen.
    Cellars() {
        for (int scene = 951; scene <= 952; scene++) SaveData->SetGameFlag(scene, 0);
    }

    // Cross now and then, until the scene is over. A picture of every so manyth frame.
    int WatchScene(PictureStrip& strip, int every) {
        int frames = 0;
        for (; Session.BtEventMode && frames < 3000; frames++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(frames % 60 == 59 ? kPadCross : 0)});
            GsWatch(frames % every >= every - 4);
            run.Frame();
            if (frames % every == every - 1) strip.Add();
        }
        SetPadInput(0, {});
        return frames;
    }

    static void StrikeIt() {
        const MONSTOR_BODY_COL& body = MainMonstorUnit.bodyCol[0];
        for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
            if (!body.used[i]) continue;
            CColData.Set(
                {.pos = body.pos[i], .damage = 2000, .radius = 1, .time = 2, .mask = kHitsMonsters, .user = 0});
        }
    }
};

// Its own script tells the dungeon's that it has fallen; the town's farewell waits for that.
TEST_F(Cellars, TheOvenEndsTheChapter) {
    PictureStrip strip(480, 336, 4);
    run.GoTo(14);
    WatchScene(strip, 60);
    ASSERT_EQ(SaveData->GetGameFlag(900), 0);

    CharaMain.SetPosition(480, 0, 1100);
    run.Frames(60);
    MONSTOR_STATUS& oven = MainMonstorUnit.slot[0];
    for (int frames = 0; frames < 3000 && !Session.BtEventMode; frames++) {
        std::ranges::fill(UserStatus->life, UserStatus->maxLife[0]);
        if (oven.life > 0) StrikeIt();
        run.Frame();
    }
    WatchScene(strip, 60);
    EXPECT_EQ(SaveData->GetGameFlag(900), 1);
    EXPECT_FALSE(IsGateKeyMissing());
    strip.Save("cellars_oven");
}

TEST_F(Cellars, TobitIsFoundOnTheFloorOfRest) {
    PictureStrip strip(480, 336, 4);
    run.GoTo(7);
    EXPECT_GT(WatchScene(strip, 60), 300);
    strip.Save("cellars_rest");
}

}  // namespace

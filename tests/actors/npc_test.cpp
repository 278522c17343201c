/*
 * Steps villagers through a queue of walk and wait commands and through their fading, and looks at
 * position, motion, rotation and alpha after each step. SetSeq and SetWait only add to the queue,
 * and Step works it off, one command after the other. The villager here is set up by hand as
 * active and shown, since Step does nothing without the first.
 */
#include "actors/npc.h"

#include <gtest/gtest.h>

#include "graphics/vecmath.h"

namespace {

// A villager with a model of one frame and no motions.
struct Villager : CNPCharacter {
    Villager() {
        model = &frame;
        active = shown = 1;
        fadeSpeed = 16;
    }
    void StepN(int frames) {
        for (int i = 0; i < frames; i++) Step();
    }
    CFrameVu1 frame;
};

}  // namespace

TEST(Villagers, WalkFromPointToPointAndWait) {
    Villager villager;
    villager.SetPosition(0, 3, 0);
    villager.SetSeq({5, 8, 0, 1}, 2);
    villager.SetWait(3);
    // Speed 2 leads to x = 2, 4 and then exactly 5. The height jumps from 3 to 8 on arrival. A
    // wait of 3 lasts four steps.
    const struct {
        float x, y;
        int motion;
    } frames[] = {{2, 3, 1}, {4, 3, 1}, {5, 8, 1}, {5, 8, 0}, {5, 8, 0}, {5, 8, 0}, {5, 8, 0}};
    for (const auto& frame : frames) {
        SCOPED_TRACE(&frame - frames);
        EXPECT_TRUE(villager.CheckSeq());
        villager.Step();
        EXPECT_EQ(villager.GetPosition(), Vector(frame.x, frame.y, 0, 1));
        EXPECT_EQ(villager.motionNo, frame.motion);
    }
    EXPECT_FALSE(villager.CheckSeq());
    // Three steps of walking have turned it by 0.1 each.
    EXPECT_NEAR(villager.GetRotation().y, 0.3f, 1e-5f) << "turning toward +X while it walked";

    villager.SetSeq(villager.GetPosition(), 2);
    villager.Step();
    EXPECT_EQ(villager.GetPosition(), Vector(5, 8, 0, 1)) << "a point it stands on";
    EXPECT_NEAR(villager.GetRotation().y, 0.3f, 1e-5f);
}

TEST(Villagers, TakeSevenCommands) {
    Villager villager;
    for (int i = 0; i < 7; i++) EXPECT_EQ(villager.SetWait(0), 1);
    // The queue is full, so the eighth is refused.
    EXPECT_EQ(villager.SetWait(0), 0);
    villager.seqOn = 0;
    villager.StepN(20);
    EXPECT_TRUE(villager.CheckSeq()) << "the queue stands still";
    villager.seqOn = 1;
    villager.StepN(7);
    EXPECT_FALSE(villager.CheckSeq());
}

TEST(Villagers, FadeInAndOut) {
    Villager villager;
    // Seven steps of 16 make 112, and the next one reaches the limit of 128.
    villager.StepN(7);
    EXPECT_EQ(villager.alpha, 112);
    villager.StepN(4);
    EXPECT_EQ(villager.alpha, 128);
    villager.shown = 0;
    // 128 - 7 * 16 leaves 16, which is still drawn. One more step ends it.
    villager.StepN(7);
    EXPECT_TRUE(villager.CheckDraw());
    villager.Step();
    EXPECT_FALSE(villager.CheckDraw());
    villager.shown = 1;
    // Stands in for fadeSpeed, so that one step goes all the way.
    villager.fadeSpeedOnce = 128;
    villager.Step();
    EXPECT_EQ(villager.alpha, 128);

    villager.Initialize();
    villager.model = &villager.frame;
    villager.shown = 1;
    villager.SetWait(0);
    villager.Step();
    EXPECT_TRUE(villager.CheckSeq()) << "one that isn't active does nothing";
    CCPoly wall[2];
    EXPECT_EQ(villager.PickUpPoly({14, 0, 0, 1}, wall), 0);
}

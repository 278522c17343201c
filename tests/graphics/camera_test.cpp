/*
 * Checks how a camera nears the place it is sent to, how a following camera keeps its angle, and
 * how the matrix maps the world to the screen. Step moves pos and ref toward their goals, and a
 * step of -1 goes there at once.
 */
#include "graphics/camera.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/scene_stop.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"

TEST(Camera, NearsItsTargetByItsSpeed) {
    CCamera camera(4);
    camera.SetPos(0, 0, 0);
    camera.SetRef(0, 0, -10);
    camera.SetNextPos(8, 0, 100);
    camera.SetNextRef(4, 0, -10);
    // With speed 4 a step covers a quarter of the way left: 8 / 4 = 2 and 100 / 4 = 25.
    camera.Step(1);
    EXPECT_EQ(camera.pos, Vector(2, 0, 25, 1));
    EXPECT_EQ(camera.ref, Vector(1, 0, -10, 1));
    camera.moveLimit = 1;
    camera.Step(1);
    // x still takes its quarter, 6 / 4 = 1.5, while z would take 75 / 4 = 18.75 and is held to 2.
    EXPECT_EQ(camera.pos, Vector(3.5f, 0, 27, 1));

    SceneStop.StopCamera = 1;
    camera.Step(-1);
    EXPECT_EQ(camera.pos.z, 27);
    SceneStop.StopCamera = 0;
    camera.Step(-1);
    EXPECT_EQ(camera.pos, camera.nextPos);
}

TEST(Camera, FollowsAtAnAngle) {
    CCameraFollow camera(10, 5, 0, 8);
    camera.SetFollow(1, 2, 3);
    camera.Step(-1);
    EXPECT_EQ(camera.pos, Vector(1, 7, 13, 1));
    EXPECT_EQ(camera.GetAngleH(), 0);

    camera.SetAngle(-1);  // a quarter of the way each step
    camera.Step(1);
    EXPECT_NEAR(camera.GetAngle(), -0.25f, 1e-5f);
    camera.SetAngleSoon(2);
    camera.Step(-1);
    EXPECT_NEAR(camera.GetAngleH(), 2, 1e-5f);

    // Off, it remembers where it looks.
    camera.FollowOff();
    camera.SetPos(21, 2, 3);
    camera.SetRef(1, 2, 3);
    camera.Step(1);
    // The camera stands 20 along x from its target. Angle 0 is along z, so this is a quarter turn.
    EXPECT_NEAR(camera.GetAngle(), kPi / 2, 1e-5f);
    // Straight down there is no heading to take.
    camera.SetPos(1, 50, 3);
    camera.Step(1);
    EXPECT_NEAR(camera.GetAngle(), kPi / 2, 1e-5f);
}

TEST(Camera, ItsMatrixPutsPointsWhereItSeesThem) {
    CCamera camera(1);
    camera.SetPos(0, 3, 10);
    camera.SetRef(0, 3, 0);
    Matrix view;
    auto see = [&](const Vector& point) {
        // The matrix stays in view, and the screen checks below use what this call left there.
        camera.GetCameraMatrix(view);
        Vector seen;
        sceVu0ApplyMatrix(seen, view, point);
        return seen;
    };
    EXPECT_EQ(see({2, 4, 0, 1}), Vector(2, -1, 10, 1));  // right, up (y points down on the screen), ahead

    // On a screen of 640 by 448.
    ScreenPoint screen;
    MGSetRenderInfo(800, 10, 65535);
    MGSetViewMatrix(view);
    EXPECT_EQ(MGRotTransPers2D(screen, {0, 3, 0, 1}, 0), 1);
    EXPECT_EQ(screen.x, 320);
    EXPECT_EQ(screen.y, 224);
    MGRotTransPers2D(screen, {1, 4, 0, 1}, 0);
    // One unit to the right at depth 10 is 800 * 1 / 10 = 80 columns from the centre at 320.
    EXPECT_EQ(screen.x, 400);
    EXPECT_NEAR(screen.y, 149, 1);  // lines are wider apart than columns

    camera.SetRoll(kPi / 2);
    const Vector rolled = see({2, 4, 0, 1});
    EXPECT_NEAR(rolled.x, -1, 1e-5f);
    EXPECT_NEAR(rolled.y, -2, 1e-5f);
    EXPECT_NEAR(rolled.z, 10, 1e-5f);
}

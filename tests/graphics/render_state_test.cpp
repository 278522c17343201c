/*
 * Checks the arithmetic behind the render state: projecting points and sprites, the camera's
 * angles, clipping, lighting and the background colour. Most tests first set the projection and
 * the view, then call one function and compare with values worked out by hand. The settings live
 * in globals such as mgRenderInfo and outlast a test, so each test makes the settings it depends
 * on itself.
 */
#include "graphics/render_state.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "graphics/collision_types.h"

// With the unit matrix the world's coordinates are the camera's, looking along +Z with y pointing
// down. The projection distance is 800, the near plane 10 and the far plane 65535. Fog goes from
// 250 at depth 100 to 50 at depth 1000.
static void LookAhead() {
    MGSetRenderInfo(800, 10, 65535);
    MGSetViewMatrix(kUnitMatrix);
    MGSetFogParm(100, 1000, 1, 2, 3, 50, 250);
}

TEST(RenderState, ProjectsPointsToTheScreen) {
    LookAhead();
    constexpr float kHuge = std::numeric_limits<float>::max();
    // Pixels from the screen's centre in a field, whose lines are 7/15 as many.
    const struct {
        Vector point;
        int visible;
        double x, y, z, fog;
    } cases[] = {
        {{0, 0, 10, 1}, 1, 0, 0, 16700000, 250},
        {{0, 0, 65535, 1}, 1, 0, 0, 1, 50},
        {{100, 150, 1000, 1}, 1, 80, 56, 164478, 50},
        {{-100, -150, 200, 1}, 1, -400, -280, 832580, 138.9},
        {{0, 0, 0.5f, 1}, 0, 0, 0, 167022929, 250},    // as if at depth 1
        {{0, 0, -700, 1}, 0, 0, 0, 167022929, 250},    // behind
        {{3000, 0, 1000, 1}, 0, 2400, 0, 164478, 50},  // beyond the range of coordinates
        {{kHuge, 0, -1, 1}, 0, 134215680, 0, 167022929, 250},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.point.x << " " << c.point.y << " " << c.point.z);
        ScreenPoint p;
        EXPECT_EQ(MGRotTransPers(p, c.point, 1), c.visible);
        // Coordinates come in sixteenths of a pixel around a centre of 2048. The huge x is limited
        // to the range of an int: 2^31 / 16 - 2048 = 134215680.
        EXPECT_NEAR(p.x / 16.0, 2048 + c.x, 0.1);
        EXPECT_NEAR(p.y / 16.0, 2048 + c.y, 0.1);
        // The relative part of the tolerance allows for the rounding of a float at large depths.
        EXPECT_NEAR(p.z, c.z, 1 + c.z * 1e-6);
        EXPECT_NEAR(p.fog, c.fog, 1);

        if (!c.visible) continue;
        EXPECT_EQ(MGRotTransPers2D(p, c.point, 0), 1);
        EXPECT_NEAR(p.x, 320 + c.x, 1);
        // These are pixels of the whole screen, 640 x 448, so the lines of a field count twice: 56
        // becomes 224 + 112 = 336.
        EXPECT_NEAR(p.y, 224 + 2 * c.y, 1);
    }
}

TEST(RenderState, ASpriteStandsAroundItsPoint) {
    MGSetRenderInfo(640, 20, 8000);
    const Vector camera{30, 40, -50, 1};
    Matrix view;
    sceVu0CameraMatrix(view, camera, {0.2f, -0.1f, 1, 0}, {0, 1, 0, 0});
    MGSetViewMatrix(view, camera);
    EXPECT_EQ(mgRenderInfo.cameraPos, camera);

    for (const Vector& point : {Vector{60, 10, 300, 1}, Vector{-400, 90, 2000, 1}, Vector{900, -700, 7000, 1}}) {
        ScreenPoint direct;
        ASSERT_EQ(MGRotTransPers(direct, point, 0), 1);
        ScreenPoint a, b;
        EXPECT_EQ(MGRotTransPers3DSprite(a, b, point, 10, 5, 0), 1);
        // The two corners lie opposite each other, so their mean must be the projected point. The
        // tolerance is 2 sixteenths of a pixel.
        EXPECT_NEAR((a.x + b.x) / 2, direct.x, 2);
        EXPECT_NEAR((a.y + b.y) / 2, direct.y, 2);
        EXPECT_NEAR(a.z, direct.z, 20);
        // The height isn't shortened to a field's lines as a point's y is: 10 by 5 comes out twice
        // as wide as it is high.
        EXPECT_NEAR(b.x - a.x, 2.0 * (b.y - a.y), 3);
    }
}

TEST(RenderState, SpritesAtTheEyeAreOutside) {
    LookAhead();
    ScreenPoint a, b;
    EXPECT_EQ(MGRotTransPers3DSprite(a, b, {0, 0, 0, 1}, 10, 10, 1), 0);
    EXPECT_EQ(MGRotTransPers3DSprite(a, b, {0, 0, -50, 1}, 10, 10, 1), 0);
    // The middle would pass, at 2500 * 800 / 1000 = 2000 from the centre. Half the width adds 80,
    // and 2080 is beyond the 2048 that are left on that side.
    EXPECT_EQ(MGRotTransPers3DSprite(a, b, {2500, 0, 1000, 1}, 200, 10, 1), 0);
}

TEST(RenderState, TellsTheCamerasAngles) {
    // The camera looks along +Z turned by 0.5 about the vertical and lifted by 0.25.
    const Vector direction{std::sin(0.5f) * std::cos(0.25f), std::sin(0.25f), std::cos(0.5f) * std::cos(0.25f), 0};
    Matrix view;
    sceVu0CameraMatrix(view, {1, 2, 3, 1}, direction, {0, 1, 0, 0});
    MGSetViewMatrix(view);
    // The yaw is half a turn away from the angle measured from +Z; acos(-1) is pi. Here that gives
    // 0.5 - 3.1416 = -2.6416.
    EXPECT_NEAR(mgRenderInfo.yaw, 0.5f - std::acos(-1.0f), 1e-5f);
    EXPECT_NEAR(mgRenderInfo.pitch, 0.25f, 1e-5f);
}

TEST(RenderState, TellsOnWhichSideAPointIsOutside) {
    LookAhead();
    // At depth 100 the view reaches 320 * 100 / 800 = 40 to each side and 30 up and down, so 50 is
    // outside either way. Behind the eye these limits turn negative: 0 is then beyond both
    // opposite sides at once, while 50 is beyond the right and lower ones only.
    const struct {
        Vector point;
        int code;
    } cases[] = {
        {{0, 0, 100, 1}, 0},
        {{50, 0, 100, 1}, kClipRight},
        {{-50, 0, 100, 1}, kClipLeft},
        {{0, 50, 100, 1}, kClipBelow},
        {{0, -50, 100, 1}, kClipAbove},
        {{0, 0, 5, 1}, kClipNear},
        {{0, 0, 70000, 1}, kClipFar},
        {{0, 0, -100, 1}, kClipNear | kClipRight | kClipLeft | kClipAbove | kClipBelow},
        {{50, 50, -100, 1}, kClipNear | kClipRight | kClipBelow},
    };
    for (const auto& c : cases) EXPECT_EQ(MGClipVertex(c.point), c.code) << c.point.x << " " << c.point.z;

    // A box is outside when its corners share a side they are beyond. Here x starts at 100, and
    // the view ends at 80 even at the far depth of 200.
    EXPECT_EQ(MGClipBox({.max = {300, 20, 200, 0}, .min = {100, -20, 100, 0}}), 1);   // to the right
    EXPECT_EQ(MGClipBox({.max = {300, 20, 200, 0}, .min = {-300, -20, 100, 0}}), 0);  // across, no corner inside
    EXPECT_EQ(MGClipBox({.max = {9, 9, 200, 0}, .min = {-9, -9, -200, 0}}), 0);       // around the eye
}

TEST(RenderState, LightsANormal) {
    // The first light shines on +Y, the second on -Y only.
    MGSetPLight({{{0, 0, 0, 9}, {1, -1, 0, 9}, {0, 0, 0, 9}, {5, 5, 5, 5}}},
                {{{100, 50, 10, 7}, {1, 2, 3, 7}, {0, 0, 0, 7}, {0, 0, 0, 7}}});
    MGSetAmbient({30, 30, 250, 128});
    Vector colour;
    MGCalcColor(colour, {0, 1, 0, 3});
    // The first light gives 100, 50, 10, and the ambient colour is added: 130, 80 and 260, limited
    // to 255. The second light meets the normal at -1 and must count as 0, or red would be 129.
    // The fourth component is the ambient colour's; the 3, 5, 7 and 9 must not show.
    EXPECT_EQ(colour, (Vector{130, 80, 255, 128}));
}

TEST(RenderState, BackgroundColourIsLimitedAndCanBeOff) {
    // A single -1 is just limited to 0, as 300 is to 255. With -1 in all four the background is
    // switched off.
    MGSetBGColor(-1, 10, 300, 0);
    EXPECT_EQ(mgClearBackFlag, 1);
    EXPECT_EQ(mgBackColor, (Vector{0, 10, 255, 0}));
    MGSetBGColor({-1, -1, -1, -1});
    EXPECT_EQ(mgClearBackFlag, 0);
    EXPECT_EQ(mgBackColor, mgZeroVector);
}

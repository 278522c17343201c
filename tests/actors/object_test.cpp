/*
 * Checks map objects that choose among several models by distance, the switching of named parts,
 * the limited turning of scene models, and the walls a character puts up around itself. An object
 * carries its own position and hands it to a model when it draws that one or gives it out for
 * collisions, so the tests read the position back from the frames.
 */
#include "actors/object.h"

#include <gtest/gtest.h>

#include "actors/character.h"
#include "actors/scene_map.h"
#include "graphics/drawing.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"

class Objects : public Drawing {};

// An object 150 in front of the eye.
TEST_F(Objects, ShowTheLevelForTheirDistance) {
    MGSetRenderInfo(560, 4, 8000);
    MGSetViewMatrix(kUnitMatrix);
    // With the limits below, 150 lies between 100 and 200 and gives level 1, and 1000 gives 3. The
    // result is then held between minLevel and maxLevel and cut to the last model there is: at
    // 1000 with two models it is 1, and a minimum of 7 with three models gives 2.
    const struct {
        float z;
        int minLevel, maxLevel, models, expected;
    } cases[] = {
        {150, 0, 3, 4, 1}, {50, 0, 3, 4, 0},    {1000, 0, 3, 4, 3}, {1000, 0, 3, 2, 1},
        {50, 2, 2, 4, 2},  {1000, -5, 9, 4, 3}, {1000, 0, 1, 4, 1}, {50, 7, 9, 3, 2},
    };
    CFrameVu1 models[4];
    const float limits[4] = {0, 100, 200, 400};
    Frame([&](sceVif1Packet*) {
        for (const auto& test : cases) {
            SCOPED_TRACE(&test - cases);
            CMapObject object;
            for (int i = 0; i < test.models; i++) object.SetFrame(&models[i], i);
            object.SetPosition(0, 0, test.z);
            EXPECT_EQ(object.DrawLOD(limits, test.minLevel, test.maxLevel), -1) << "without a number it isn't there";
            object.number = 0;
            EXPECT_EQ(object.DrawLOD(limits, test.minLevel, test.maxLevel), test.expected);
            EXPECT_EQ(models[test.expected].position.z, test.z);
        }
    });
}

TEST(MapObjects, SwitchPartsOfAllTheirModels) {
    CFrameVu1 root[3], part[3];
    CMapObject object;
    for (int i = 0; i < 3; i++) {
        // The name asked for is only "door"; what follows the two underscores doesn't count.
        std::snprintf(part[i].name, sizeof part[i].name, "door__V");
        root[i].SetChild(&part[i]);
    }
    object.SetFrame(&root[0], 0);
    // Shadow and collision have models of their own, and a door that opens has to vanish from them
    // as well.
    object.shadowFrame = &root[1];
    object.collisionFrame = &root[2];
    object.SetPosition(1, 2, 3);
    object.FrameObjectOnOff("door", 0);
    EXPECT_EQ(part[0].attr.drawState, 0);
    EXPECT_EQ(part[1].attr.drawState, 0);
    EXPECT_EQ(part[2].collisionState, 0);
    EXPECT_EQ(object.GetCollisionFrame()->position.y, 2);
    object.shown = 0;
    EXPECT_EQ(object.GetCollisionFrame(), nullptr);
}

TEST(Scenes, TurnModelsByFifteenDegrees) {
    constexpr float kDegree = kPi / 180;
    // The shorter way round counts: from 170 to -170 is 20 degrees up, so a step leads to 185,
    // which is -175. A rest of less than 15 is covered at once, as from 10 to 20.
    const struct {
        float from, to, expected;
    } cases[] = {{0, 90, 15}, {0, -90, -15}, {170, -170, -175}, {10, 20, 20}, {-175, 178, 178}};
    for (const auto& test : cases) {
        CFrameVu1 frame;
        frame.SetRotation(0, test.from * kDegree, 0);
        EXPECT_NEAR(unitRotation(frame, test.to * kDegree), test.expected * kDegree, 1e-5f);
    }
}

TEST(CharacterWalls, StandInTheWay) {
    CCharacter chara;
    chara.SetPosition(10, 0, 0);
    CCPoly wall[2];
    // Filled with rubbish, so that the last check sees whether event and flags are really written.
    std::memset(static_cast<void*>(wall), 0x55, sizeof wall);
    EXPECT_EQ(chara.PickUpPoly({15, 0, 0, 1}, wall), 0) << "inside";
    EXPECT_EQ(chara.PickUpPoly({50, 0, 0, 1}, wall), 0) << "far away";
    EXPECT_EQ(chara.PickUpPoly({30, 18, 0, 1}, wall), 0) << "above";
    // A wall takes two triangles, and with room for one nothing is entered.
    EXPECT_EQ(chara.PickUpPoly({30, 0, 0, 1}, std::span(wall).first(1)), 0) << "no room";
    ASSERT_EQ(chara.PickUpPoly({30, 0, 0, 1}, wall), 2);
    Vector hit;
    EXPECT_GE(CheckHit(hit, wall, {30, 1, 3, 1}, {10, 1, 3, 1}, 1, 0), 0);
    // The wall stands 7 from the character's middle at x = 10, on the side of the one who asks.
    EXPECT_NEAR(hit.x, 17, 1e-4f) << "by its radius in front of it";
    EXPECT_EQ(wall[1].event | wall[1].flags, 0);
}

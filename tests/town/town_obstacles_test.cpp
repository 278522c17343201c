// What stands in the way of the hero and of his camera in Brellin.

#include <gtest/gtest.h>

#include <array>
#include <cmath>

#include "actors/poly_query.h"
#include "core/gamepad.h"
#include "graphics/vecmath.h"
#include "support/town_ground.h"
#include "town/hero/player_control.h"
#include "town/town_services.h"

// He stands close to a house, on each side of it, and the camera begins behind the house.
TEST(TownCamera, ComesRoundTheHouseThatHidesTheHero) {
    TownGround town;
    BuildWholeTown();
    GamePad.Init();
    EdMoveCharaInit();
    const CMapParts* const house = town.Ground().GetPartsObject(1);
    ASSERT_TRUE(house);
    CMainChara hero;
    CCameraFollow camera{70, 5, 0, 7};
    CCamera eyes{4};
    for (int side = 0; side < 16; side++) {
        const float angle = static_cast<float>(side) * kPi / 8;
        const Vector away{std::sin(angle), 0, std::cos(angle), 0};
        const Vector& middle = house->GetPosition();
        float distance = 200;  // up to the wall
        std::array<CCPoly, 400> polys;
        const auto inTheWay = [&](const Vector& from, const Vector& to) {
            const CBoxVu0 box{{middle.x + 300, 200, middle.z + 300, 1}, {middle.x - 300, -200, middle.z - 300, 1}};
            const int count = town.Ground().PickUpCameraPoly(polys, box, 0xFFFF);
            Vector hit;
            return CheckHit(hit, std::span(polys).first(static_cast<size_t>(count)), from, to, 1, 0) >= 0;
        };
        const auto placeAt = [&](float d, float y) {
            return Vector{middle.x + d * away.x, y, middle.z + d * away.z, 1};
        };
        while (!inTheWay(placeAt(200, 14), placeAt(distance - 15, 14))) distance -= 5;
        hero.SetPosition(placeAt(distance, 0));
        camera.SetFollow(hero.GetPosition().x, 14, hero.GetPosition().z);
        camera.FollowOn();
        camera.SetDistance(70);
        camera.SetHeight(5);
        camera.SetAngleSoon(AngleLimit(angle + kPi));
        camera.Step(-1);
        ASSERT_TRUE(inTheWay(camera.ref, camera.pos)) << side;
        for (int frame = 0; frame < 90; frame++) {
            ED_MOVE_CHARA_INFO walk;
            walk.chara = &hero;
            walk.camera = &camera;
            walk.view_camera = &eyes;
            walk.ground = &town.Ground();
            EdMoveChara(walk);
            camera.Step(1);
        }
        EXPECT_FALSE(inTheWay(camera.ref, camera.pos)) << side;
    }
}

// Ilse's annex and the bench at the watch house stand in the way, but not before somebody has brought them.
TEST(TownThings, StopNobodyBeforeTheyHaveCome) {
    static constexpr struct {
        int kind;
        float x, z;  // before it, seen from the middle of its house
    } kThings[] = {{1, 117, 36}, {4, 34, 26}};
    TownGround town;
    BuildWholeTown();
    for (const auto& thing : kThings) {
        EDITPARTS_INFO& house = *EditPartsInfo.GetPartsInfo(thing.kind);
        const Vector& middle = town.Ground().GetPartsObject(thing.kind)->GetPosition();
        const auto isInTheWay = [&] {
            EdPartsObjectOnOff(TownWorld.ObjParts[thing.kind], house, 0);
            std::array<CCPoly, 400> polys;
            const Vector from{middle.x + thing.x, 20, middle.z + thing.z, 1}, to{from.x, 20, middle.z, 1};
            const int count = town.Ground().PickUpPoly(polys, {from.x, 0, from.z, 1});
            Vector hit;
            return CheckHit(hit, std::span(polys).first(static_cast<size_t>(count)), from, to, 1, 0) >= 0;
        };
        EXPECT_TRUE(isInTheWay()) << thing.kind;
        for (EDITPARTS_INFO::Element& element : house.elem) element.done = 0;
        EXPECT_FALSE(isInTheWay()) << thing.kind;
    }
}

// A path that has a ladder has it where a path is built.
TEST(TownThings, OfPiecesOfRoadBelongToWhatIsBuilt) {
    static constexpr int kMast = 9, kPath = 14;
    const TownGround town;
    MakeTown();
    EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    map.road[1] = map.parts[kMast];
    map.road[1].ground_type = kGroundRoad;
    LoadTexture();
    LoadGroundData();
    std::vector<int> owners;
    for (const ED_EVENT_POINT& point : map.event) {
        if (point.kind == ED_EVENT_POINT::kLadderFoot) owners.push_back(point.parts_no);
    }
    EXPECT_EQ(owners, (std::vector<int>{kMast, kPath}));
}

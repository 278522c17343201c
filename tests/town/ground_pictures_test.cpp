/*
 * Draws the town and judges it by the pixels shown, by the frames of its models or by the colour
 * of the building cursor. Brellin's tour runs the real game loop, while the other tests set up a
 * bare town ground and call only what they need. Brightness turns a picture into one number, so
 * that light and shadow can be compared without a stored reference picture.
 */
#include <gtest/gtest.h>

#include "build_paths.h"
#include "core/gamepad.h"
#include "game/mode_machine_local.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "platform/disc.h"
#include "support/pictures.h"
#include "support/town_ground.h"
#include "support/town_wishes.h"
#include "town/town_debug.h"
#include "town/town_local.h"

// Plays whole frames of the town: the pad is read first, as the loop acts on it, and the loop runs
// between the begin and the end of a frame because it also draws.
static void RunTown(int frames) {
    while (frames-- > 0) {
        GamePad.UpDate();
        MGBeginFrame();
        EditLoop();
        MGEndFrame();
    }
}

// Mean over the pixels of their three low bytes added up, from 0 for black to 765 for white; the
// top byte is ignored. The picture must have at least one pixel, since the sum is divided by their
// number.
static int Brightness(std::span<const uint32_t> picture) {
    uint64_t sum = 0;
    for (const uint32_t pixel : picture) sum += (pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF);
    return static_cast<int>(sum / picture.size());
}

// For people: build/pictures/brellin_*.png.
TEST(TownPictures, BrellinByDayAndNight) {
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    StartGame();
    EdDebugEventEnable = 0;
    ArriveAt(0, kMapNone);  // as from the development menu: everything is built
    EditInit();
    const struct {
        const char* name;
        float hour;
        Vector hero;
        float turn;  // degrees; 180 looks north
    } views[] = {
        {"noon", 12, {650, 0, 1160, 1}, 170},       {"street", 15, {470, 0, 500, 1}, 40},
        {"evening", 18.5f, {1000, 0, 760, 1}, 250}, {"lantern", 20, {1010, 0, 700, 1}, 190},
        {"night", 23, {640, 0, 450, 1}, 215},       {"morning", 7, {420, 0, 760, 1}, 60},
    };
    RunTown(140);  // until the town has faded in
    GsWatch(true);
    int noon = 0, night = 0;
    for (const auto& view : views) {
        EdSetClock(view.hour);
        TownWorld.MainChara.SetPosition(view.hero);
        TownWorld.MainChara.SetRotation(0, view.turn * 0.0174533f, 0);
        // Degrees become radians, and the camera's angle is half a turn from the hero's.
        TownWorld.MainCamera.SetAngleSoon(view.turn * 0.0174533f + 3.14159f);
        // Some frames must pass before the picture, as the new hour, place and angle only show
        // once the loop has run.
        RunTown(24);
        const auto picture = ShownPicture();
        SavePicture(std::string("brellin_") + view.name, picture);
        if (view.hour == 12) noon = Brightness(picture);
        // Another view follows the one at 23, so the value found there has to be carried along.
        night = view.hour == 23 ? Brightness(picture) : night;
    }
    // The two pictures show different places, hence the wide margin: with 400 at noon, the night
    // must stay below 300.
    EXPECT_LT(night, noon * 3 / 4);
}

class Towns : public testing::TestWithParam<int> {};

// A thing that somebody brings back must be seen.
TEST_P(Towns, HousesHaveAFrameForEachThing) {
    const TownGround town(GetParam());
    for (const EDITPARTS_INFO& kind : EditPartsInfo.parts) {
        for (int element = 0; element < kPartsElements; element++) {
            ElementObjNames names;
            GetElementObjName(&kind, names, element, 0);
            // The names lie one after another in rows of equal size, so a step is one row, and an
            // empty row ends the list.
            for (const char* name = names.name[0]; *name; name += sizeof names.name[0]) {
                // A leading - or * is a mark and no part of the frame's name: "-door" is looked up
                // as "door".
                const char* const frame = *name == '-' || *name == '*' ? name + 1 : name;
                CFrameVu1* const model = TownWorld.ObjParts[kind.kind].frames[0];
                EXPECT_TRUE(model && model->SearchFrame(frame)) << "kind " << kind.kind << " has no " << frame;
            }
        }
    }
}

// As the development menu has it.
TEST_P(Towns, TheLayoutOnTheDiscMeetsAllWishes) {
    const TownGround town(GetParam());
    SaveData->SetGameIntFlag(0, 100);
    BuildWholeTown();
    for (EDITPARTS_INFO& kind : EditPartsInfo.parts) kind.flags = 1;  // all feasts are over
    EXPECT_EQ(OpenWishes(town.Ground()), "");
}

// Runs each Towns test once per story town; the end of the range is left out.
INSTANTIATE_TEST_SUITE_P(Town, Towns, testing::Range(0, kStoryTowns));

// It belongs to a part that is as wide as the map.
TEST(TownPictures, AFirFarFromTheMapsMiddleThrowsAShadow) {
    TownGround town;
    GsWatch(true);
    const Vector foot{1757, 3, 161, 1}, eye{1850, 60, 161, 1};
    // Draws the same view until the picture is still, so that the two calls differ by nothing but
    // the strength of the shadows.
    const auto look = [&](float shadows) {
        for (int field = 0; field < kFieldsUntilStill; field++) {
            MGBeginFrame();
            town.Look(eye, foot);
            town.Draw(ConvertTime(12), false, shadows);
            MGEndFrame();
        }
        SavePicture(shadows > 0 ? "fir_shadow" : "fir", ShownPicture());
        return Brightness(ShownPicture());
    };
    const int lit = look(0);
    // The shadow covers only some of the picture, so the mean drops by little. It must still be
    // more than 3 of 765.
    EXPECT_LT(look(320), lit - 3);
}

// Rorezo's rooms: without the linen that one came in from, the west porch has a wall there again.
TEST(TownPictures, RoomsThatFitShowALitDoorway) {
    constexpr int kRorezo = 4, kWestPorch = 1, kEastPorch = 2, kLinen = 5;
    const TownGround town(kRorezo);
    BuildWholeTown();
    // A model without such a frame counts as closed too.
    const auto isOpen = [](int room) {
        const CFrame* const doorway = TownWorld.ObjParts[room].frames[0]->SearchFrame("setuzoku");
        return doorway && doorway->attr.drawState == kFrameOn;
    };
    EXPECT_TRUE(isOpen(kWestPorch));
    // A copy, since the part it is read from is about to be taken away.
    const Vector linen = town.Ground().GetPartsObject(kLinen)->GetPosition();
    int kind, turns;
    town.Ground().DeleteMapParts(&kind, &turns, linen);
    // The doorways are looked at only after the check has gone over the changed layout.
    town.Ground().RequestCheck();
    EXPECT_FALSE(isOpen(kWestPorch));
    // The other porch must stay as it was: only the lost neighbour closes a doorway.
    EXPECT_TRUE(isOpen(kEastPorch));
}

TEST(TownPictures, TheFrameOfTheBuildingCursorShinesWhereThePartCanStand) {
    const TownGround town;
    BuildWholeTown();
    CEditGround& ground = town.Ground();
    constexpr int kTree = 13, kFootbridge = 16;
    const struct {
        const char* where;
        int kind;
        float x, z;
        bool fits;
    } cases[] = {
        {"a tree on a meadow", kTree, 350, 650, true},
        {"a tree in a house", kTree, 850, 250, false},
        {"a bridge over the brook", kFootbridge, 650, 1050, true},
        {"a bridge where the brook ends", kFootbridge, 50, 1050, false},
        {"a bridge on a meadow", kFootbridge, 350, 650, false},
    };
    MGBeginFrame();
    for (const auto& place : cases) {
        Vector cursor{place.x, 0, place.z, 1}, shown{}, turn{};
        ground.DrawPartsCursor(place.kind, cursor, shown, 0, turn, kPartsBuilding);
        // The cursor's model is shared by all cases, so its colour is read right after each
        // drawing, before the next one sets it again.
        EXPECT_EQ(ground.cursor.corner->attr.constColor != 0, place.fits) << place.where;
    }
    MGEndFrame();
}

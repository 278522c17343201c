// What a scene's script does to the picture and asks of the player on a floor, as in towns.

#include <gtest/gtest.h>

#include <algorithm>

#include "dungeon/event_script.h"
#include "event/event_scene.h"
#include "party/item_tables.h"
#include "support/dungeon_run.h"
#include "support/event_place.h"
#include "support/picture_strip.h"

namespace {

// Backs programArena. It is static, so the bytes outlast each fixture, and it is aligned because
// the programs are handed out in units of kUnitSize.
alignas(kUnitSize) std::byte programs[1 << 18];

struct Colour {
    int r = 0, g = 0, b = 0;
};

class FloorScenes : public testing::Test {
protected:
    FloorScenes() {
        ClearMonsters();
        run.Frames(60);
        TakePictures();
    }
    // Detaches the script while programArena still exists: members are destroyed only after this
    // body has run.
    ~FloorScenes() override { EdSetEventScript({}, {}, programArena); }

    // Starts a script that looks at the hero.
    void Play(const std::string& source) {
        // The source becomes the body of entry 1, the one EdEventInit starts below. It may use x,
        // y and z, the hero's position, but must not declare them again. The camera stands 16
        // above that point and 30 along z, and looks at a point 12 above it.
        const auto compiled = CompileEvent(
            "entry 1 {\nfloat x, y, z\nGET_CHARA_POS(&x, &y, &z)\nSET_CHARA_ROT(0)\n"
            "SET_CAMERA(x, y + 16, z + 30, x, y + 12, z, 0)\n" +
            source + "\n}\n");
        // Each call reuses the same memory, so a test can play several scenes in turn, each
        // replacing the one before.
        programArena.Clear();
        // Alloc counts units, not bytes. The division rounds down, so one more unit covers the
        // rest; an exact multiple just gets a spare one.
        std::byte* const copy = programArena.Alloc(static_cast<int>(compiled.size()) / kUnitSize + 1);
        std::ranges::copy(compiled, copy);
        const ConstBytes program{copy, compiled.size()};
        BtSystemScriptInit();
        EdSetEventScript(program, {}, programArena);
        // A fatal check leaves only this function, which must return void for it; the calling test
        // goes on.
        ASSERT_EQ(EdEventInit(1, MonstorModelBuffer, program), 1);
        run.Frames(80);
        pictures.Add();
    }

    // The button is held for two frames and then let go for ten, so two calls in a row are two
    // presses and not one long one.
    void Press(int button) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
        run.Frames(2);
        SetPadInput(0, {});
        run.Frames(10);
    }

    // Of a square of the picture shown.
    static Colour Mean(int left, int top, int size = 16) {
        // Averages each colour over size * size pixels, with left and top as the corner. With size
        // 16, i = 35 is row 2, column 3. Red is the lowest byte, then green, then blue.
        Colour sum;
        for (int i = 0; i < size * size; i++) {
            const uint32_t pixel =
                ShownPicture()[static_cast<size_t>((top + i / size) * kFieldWidth + left + i % size)];
            sum.r += static_cast<int>(pixel & 255);
            sum.g += static_cast<int>(pixel >> 8 & 255);
            sum.b += static_cast<int>(pixel >> 16 & 255);
        }
        return {sum.r / (size * size), sum.g / (size * size), sum.b / (size * size)};
    }

    DungeonRun run;
    CDataAlloc2 programArena{Bytes(programs)};
    PictureStrip pictures{640, 448, 3};
};

TEST_F(FloorScenes, SomebodyHoldsUpAThing) {
    Play(R"(
        USER_WEAPON_DRAW(0)
        LOAD_ITEM_FILE(133)
        wait until !LOAD_SYNC()
        LOAD_ITEM(0)
        SYNC_CHARA_ITEM(-1, "hand_r", 0)
        wait 1000)");
    ASSERT_NE(GetItemFrame(0), nullptr);
    pictures.Save("floor_scene_item");
}

TEST_F(FloorScenes, LightsCoversAndButtonsAreSeen) {
    Play("wait 1000");
    // The hero's square runs from 312 to 327, around the middle of a picture 640 wide. Both
    // colours are kept as the measure for the scenes that follow.
    const Colour plain = Mean(40, 40), hero = Mean(312, 200);
    Play("SCREEN_FILTER(255, 0, 0, 64)\nwait 1000");
    EXPECT_GT(Mean(40, 40).r, plain.r + 60);
    Play("DRAW_BACK(0, 0, 0, 200)\nDRAW_SHADOW(0)\nwait 1000");
    EXPECT_GT(Mean(40, 40).b, 190);
    Play("SET_AMBIENT(250, 0, 0)\nwait 1000");
    EXPECT_GT(Mean(312, 200).r, hero.r + 20);
    // The ambient light is black here, so the colour must come from the light itself. Green is
    // compared with red in the same picture, not with an earlier one.
    Play("SET_AMBIENT(0, 0, 0)\nSET_LIGHT(0, 0, 0, 1, 0, 250, 0)\nwait 1000");
    EXPECT_GT(Mean(312, 200).g, Mean(312, 200).r + 20);
    // The same check with the colour given by a command of its own, in blue.
    Play("SET_AMBIENT(0, 0, 0)\nSET_LIGHT(0, 0, 0, 1)\nSET_LIGHT_COLOR(0, 0, 0, 250)\nwait 1000");
    EXPECT_GT(Mean(312, 200).b, Mean(312, 200).r + 20);
    Play(R"(
        LOAD_CHR_FILE("/gedit/system/buttons.pak")
        wait until !LOAD_SYNC()
        LOAD_SPRITE_TEXTURE("ebat.img")
        EB_INIT(1)
        EB_FINISH_SOUND(0, 0)
        EB_SET_MOTION(-1, 7)
        EB_SET_KEY(20, 0x40)
        while 1 {
            EB_LOOP()
            wait
        })");
    // Mean takes the left edge, so 200 - 8 centres the square on 200.
    EXPECT_GT(Mean(200 - 8, 330).b, 100);
    pictures.Save("floor_scene_picture");
}

TEST_F(FloorScenes, WindMovesCloth) {
    ASSERT_TRUE(CharaMain.cloths[0]);
    const CCloth& cape = *CharaMain.cloths[0];
    // Follows the middle row's point in the last column, measured from the hero's x, so that a
    // step of the hero does not count as wind.
    const auto hem = [&cape] { return cape.GetPoint(cape.rows / 2, cape.columns - 1).x - CharaMain.GetPosition().x; };
    Play("wait 1000");
    const float still = hem();
    Play("SET_WIND(1, 0, 0, 2)\nwait 1000");
    EXPECT_GT(hem(), still + 5);
    pictures.Save("floor_scene_wind");
}

TEST_F(FloorScenes, MenusOpenAndTheirAnswerCounts) {
    UserStatus->GetItem(Item::Bread, 0);
    LookByHand();
    GsWatch(true);  // menus open over a picture of the floor
    // Work flag 0 receives the answer of the item menu, which the test reads from outside the
    // script.
    Play("int chosen = -1\nwait 20\nGOTO_USE_ITEM(&chosen, " + std::to_string(Item::Bread) + R"()
        wait
        SET_WORK_FLAG(0, chosen)
        GOTO_FISH_RANKING()
        wait
        WORLD_MAP(&chosen)
        wait
        NAME_REGISTRY(0)
        wait
        SET_WORK_FLAG(1, 1)
        wait 1000)");
    // One press for each place in the pack before the bread: if it lies in number[3], three
    // presses.
    for (int i = 0; i < 10 && UserStatus->pack.number[i] != Item::Bread; i++) Press(kPadRight);
    // Flag 0 stays 0 until the script has stored the answer, so this stops as soon as the choice
    // is made, or after four presses.
    for (int i = 0; i < 4 && GetWorkFlag(0) == 0; i++) Press(kPadCross);
    EXPECT_EQ(GetWorkFlag(0), Item::Bread);
    for (const int closes : {kPadCircle, kPadCross, kPadCross, kPadCross, kPadStart}) {
        // Leaves each menu time to open before its picture is taken and its button pressed.
        run.Frames(100);
        pictures.Add();
        Press(closes);
    }
    run.Frames(100);
    pictures.Add();
    pictures.Save("floor_scene_menus");
}

// For makers: the second controller's R3, and the first one's sticks.
TEST_F(FloorScenes, AStoppedSceneCanBeMovedByHand) {
    Play("wait 1000");
    SetPadInput(1, {.buttons = kPadR3});
    run.Frame();
    SetPadInput(1, {});
    const Vector before = SubCamera.pos;
    SetPadInput(0, {.lx = 255});
    run.Frames(20);
    SetPadInput(0, {});
    // The camera is measured only after the stick is released and the movement has had time to run
    // out.
    run.Frames(kFieldsUntilStill);
    EXPECT_GT(DistVector(SubCamera.pos, before), 10);
    pictures.Add();
    pictures.Save("floor_scene_by_hand");
}

}  // namespace

// What a scene's script does to the picture and asks of the player on a floor, as in towns.

#include <gtest/gtest.h>

#include <algorithm>

#include "dungeon/event_script.h"
#include "event/event_info.h"
#include "event/event_mode.h"
#include "support/dungeon_run.h"
#include "support/event_place.h"
#include "support/picture_strip.h"

namespace {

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
    ~FloorScenes() override { EdSetEventScript({}, {}, programArena); }

    // Starts a script that looks at the hero.
    void Play(const std::string& source) {
        const auto compiled = CompileEvent(
            "entry 1 {\nfloat x, y, z\nGET_CHARA_POS(&x, &y, &z)\nSET_CHARA_ROT(0)\n"
            "SET_CAMERA(x, y + 16, z + 30, x, y + 12, z, 0)\n" +
            source + "\n}\n");
        programArena.Clear();
        std::byte* const copy = programArena.Alloc(static_cast<int>(compiled.size()) / kUnitSize + 1);
        std::ranges::copy(compiled, copy);
        const ConstBytes program{copy, compiled.size()};
        BtSystemScriptInit();
        EdSetEventScript(program, {}, programArena);
        ASSERT_EQ(EdEventInit(1, MonstorModelBuffer, program), 1);
        run.Frames(80);
        pictures.Add();
    }

    // Of a square of the picture shown.
    static Colour Mean(int left, int top, int size = 16) {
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
    ASSERT_NE(EdEventInfo.item_frame, nullptr);
    pictures.Save("floor_scene_item");
}

TEST_F(FloorScenes, LightsCoversAndButtonsAreSeen) {
    Play("wait 1000");
    const Colour plain = Mean(40, 40), hero = Mean(312, 200);
    Play("SCREEN_FILTER(255, 0, 0, 64)\nwait 1000");
    EXPECT_GT(Mean(40, 40).r, plain.r + 60);
    Play("DRAW_BACK(0, 0, 0, 200)\nDRAW_SHADOW(0)\nwait 1000");
    EXPECT_GT(Mean(40, 40).b, 190);
    Play("SET_AMBIENT(250, 0, 0)\nwait 1000");
    EXPECT_GT(Mean(312, 200).r, hero.r + 20);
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
    EXPECT_GT(Mean(200 - 8, 330).b, 100);
    pictures.Save("floor_scene_picture");
}

}  // namespace

// What scripts can do, as scripts see it.

#include <gtest/gtest.h>

#include "core/gamepad.h"
#include "event/event_mode.h"
#include "event/event_picture.h"
#include "event/talk.h"
#include "graphics/frame.h"
#include "graphics/render_state.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "support/event_place.h"

namespace {

// The printed text is compared whole, with complaints about wrong calls and their line breaks.
// Values printed one after the other have nothing between them.
struct Case {
    const char* script;
    const char* printed;
};

class ScriptFunctions : public testing::Test {
protected:
    // Flags and times are kept in the save data, which outlives a test, so each test begins with a
    // fresh one. Map 0 is the one whose town is filled in by hand further down.
    void SetUp() override {
        SaveData->Initialize();
        MapNo = 0;
    }

    // The cases run in order in the same place and on the same save data. A failure names its
    // script and the rest still run.
    void Check(std::initializer_list<Case> cases) {
        for (const Case& c : cases) EXPECT_EQ(place.Output(c.script), c.printed) << c.script;
    }

    EventPlace place;
};

// Positions and turns go through the script's own place. With it at (100, 0, 50) and a quarter
// turn, (0, 0, 10) comes out as (110, 0, 50); the 0.1 keeps int() from cutting a 109.99 to 109. A
// turn of 3 in a place turned by 0.5 is 3.5, which wraps round to 3.5 - 6.283185 = -2.783185.
TEST_F(ScriptFunctions, CharactersStandWhereTheScriptCountsFrom) {
    // Further down, one scale stands for all three axes, and a count of 99 goes no further than
    // the characters there are. TURN_CHARA turns by its last argument at most: the way to +X is a
    // quarter turn, about 1.57, but one call gets 0.25 of it. Character 9 doesn't exist, so the
    // call is refused and printed.
    Check({
        {"float x, y, z  SET_CHARA_POS(1, 2, 3)  GET_CHARA_POS(&x, &y, &z)  print(x, \" \", y, \" \", z)",
         "1.000000 2.000000 3.000000"},
        // The script's own place, a quarter turn to the left: its +Z is the map's +X.
        {"float x, y, z  SET_WORLD_COORD(100, 0, 50, 0, 1.5707963, 0)  SET_NPC_POS(1, 0, 0, 10)  SET_WORLD_COORD()"
         "  GET_NPC_POS(1, &x, &y, &z)  print(int(x + 0.1), \" \", int(z + 0.1))",
         "110 50"},
        {"float x, y, z  SET_WORLD_COORD(0, 0, 0, 0, 0.5, 0)  SET_NPC_ROT(0, 3)  SET_WORLD_COORD()"
         "  GET_NPC_ROT(0, &x, &y, &z)  print(y)",
         "-2.783185"},
        {"float x, y, z  SET_NPC_SCALE(0, 2)  GET_NPC_SCALE(0, &x, &y, &z)  print(x, y, z)",
         "2.0000002.0000002.000000"},
        {"float x, y, z  SET_NPC_POS(0, 7, 0, 0)  NPC_POS_INIT(0, 99)  GET_NPC_POS(0, &x, &y, &z)  print(x)",
         "0.000000"},
        {"float a, b, c  SET_NPC_BODY_SIZE(0, 3, 20)  GET_NPC_BODY_SIZE(0, &a, &b, &c)  print(a, \" \", b, \" \", c)",
         "3.000000 20.000000 60.000000"},
        {"float x, y, z  SET_CHARA_POS(0, 0, 0)  SET_CHARA_ROT(0)  TURN_CHARA(10, 0, 0, 0.25)  GET_CHARA_ROT(&x, &y, "
         "&z)"
         "  print(y)",
         "0.250000"},
        {"SET_NPC_POS(9, 1, 2, 3)",
         "illegal function call ext 137\nSET_NPC_POS(9, 1, 2, 3) for SET_NPC_POS(who, x, y, z)\n"},
        {"print(GET_FLOOR_LEVEL())", "not found ext 1010\n0"},  // no floor, no function
    });
}

TEST_F(ScriptFunctions, WhoHangsOnAFrameCountsFromThereButForThePlayersOwnFunctions) {
    static CFrameVu1 models[2];
    // The player is hung on the first actor's frame, so both need a model.
    place.actors[0].model = &models[0];
    place.player.model = &models[1];
    // SET_CHARA_POS counts from the script's place although the player hangs on a frame, so 1 is
    // kept as 101, and GET_CHARA_POS takes the 100 off again. GET_NPC_POS with -1 means the player
    // too, but it sees the frame and gives the 101 as it is.
    Check(
        {{"float x, y, z  SYNC_CHARA_CHARA(0, \"\", -1)  SET_WORLD_COORD(100, 0, 0, 0, 0, 0)  SET_CHARA_POS(1, 0, 0)"
          "  GET_CHARA_POS(&x, &y, &z)  print(x, \" \")  GET_NPC_POS(-1, &x, &y, &z)  print(x)",
          "1.000000 101.000000"}});
}

TEST_F(ScriptFunctions, CharactersAreSwitchedByTheList) {
    // The value comes first, then the characters it is for: -1 is the player, and 99, which
    // doesn't exist, is passed over without spoiling the rest.
    place.Output(
        "NPC_DRAW(0, -1, 0, 99)  NPC_COL(1, 2)  NPC_STOP(1, 1)  NPC_DRAW_SHADOW(0, 1)  NPC_DRAW_BEFORE(1, 2)"
        "  SET_NPC_FOOT_SOUND(0, 0)  SET_NPC_MOTION(-1, 5, 0.0)  SET_NPC_MOTION(1, 2, 0.5, 4)  wait 5");
    EXPECT_EQ(EventCast.main_switches.draw, 0);
    EXPECT_EQ(EventCast.npc_switches[0].draw, 0);
    // Not in the list of NPC_DRAW, so still drawn.
    EXPECT_EQ(EventCast.npc_switches[1].draw, 1);
    EXPECT_EQ(EventCast.npc_switches[2].collision, 1);
    EXPECT_EQ(EventCast.npc_switches[1].stop, 1);
    EXPECT_EQ(EventCast.npc_switches[1].shadow, 0);
    EXPECT_EQ(EventCast.npc_switches[2].draw_before, 1);
    EXPECT_EQ(EventCast.npc_switches[0].foot_sound, 0);
    EXPECT_EQ(place.player.motionNo, 5);
    // A speed of 0.0 in the script is kept as -1; the 0.5 of the other actor stays as it is.
    EXPECT_EQ(place.player.motionSpeed, -1);
    EXPECT_EQ(place.actors[1].motionSpeed, 0.5f);
}

// Reading a flag that is out of range gives 0. Writing work flag 32, one past the last, is refused
// aloud. A party of 99 is cut to 6, which with the 2 after it prints as 62. The time 9.000000 and
// the day 1 run together in the same way, and a dungeon without progress has 0 quests and floor
// -1.
TEST_F(ScriptFunctions, StoryIsNoted) {
    Check({
        {"SSET_GAME_FLAG(8191, 1)  print(SGET_GAME_FLAG(8191), SGET_GAME_FLAG(8190), SGET_GAME_FLAG(9000))", "100"},
        {"SSET_GAME_INT_FLAG(31, 77)  print(SGET_GAME_INT_FLAG(31))", "77"},
        {"SSET_MAP_FLAG(3, 1)  print(SGET_MAP_FLAG(3))  SSET_MAP_FLAG(3, 0)  print(SGET_MAP_FLAG(3))", "10"},
        {"SET_WORK_FLAG(31, 4)  print(GET_WORK_FLAG(31), GET_WORK_FLAG(32))", "40"},
        {"SET_WORK_FLAG(32, 1)",
         "illegal function call ext 705\nSET_WORK_FLAG(32, 1) for SET_WORK_FLAG(flag, value)\n"},
        {"int n  SADD_VISIT_MAP(1, 1, &n)  SADD_VISIT_MAP(1, 2, &n)  print(n)", "3"},
        {"int quests, floor  SGET_DUNGEON_STATUS(2, &quests, &floor)  print(quests, floor)", "0-1"},
        {"SSET_PARTY_NUM(99)  print(SGET_PARTY_NUM())  SSET_PARTY_NUM(2)  print(SGET_PARTY_NUM())", "62"},
        {"SSET_TIME(8)  SADD_TIME(1)  print(SGET_TIME(), SGET_DAY())", "9.0000001"},
        {"SSET_NPC_TALK_MES(4, 1)  print(SGET_NPC_TALK_MES(4), SGET_NPC_TALK_MES(5))", "10"},
        {"print(SGET_REQUEST(1))", "0"},
    });
    SaveData->town[0].requests = 4;
    SaveData->town[0].request[7] = 1;
    Check({{"print(SGET_REQUEST(1))", "25"}});
    // House 3 stands, with element 10 done and 15 not. So house 2 gives 0, house 3 gives 1, and
    // its two elements give 1 and 0.
    EditPartsInfo.parts[3].placed = 1;
    EditPartsInfo.parts[3].elem[1] = {.id = 10, .done = 1};
    EditPartsInfo.parts[3].elem[2] = {.id = 15};
    Check({{"print(CHECK_PARTS(2), CHECK_PARTS(3), CHECK_PARTS(3, 10), CHECK_PARTS(3, 15))", "0110"}});
}

// There is no camera before the first frame, so the cases wait before they use it; the last one
// doesn't, and must still get to its print. A move takes as many frames as its last argument says:
// from 0 to 10 in two frames, it is at 5 after one. The balloon is asked for while a move of 20
// frames is on its way, and after three frames it isn't open yet.
TEST_F(ScriptFunctions, TheCameraGoesWhereItIsSent) {
    Check({
        {"float x, y, z  wait\nSET_CAMERA(1, 2, 3, 4, 5, 6, 1)  GET_CAMERA_POS(&x, &y, &z)  print(x, y, z)"
         "  GET_CAMERA_REF(&x, &y, &z)  print(x, y, z)",
         "1.0000002.0000003.0000004.0000005.0000006.000000"},
        // A slow one is on its way.
        {"float x, y, z  wait\nSET_CAMERA(0, 0, 0, 0, 0, 9, 1)  SET_CAMERA(10, 0, 0, 0, 0, 9, 2)  wait\n"
         "  GET_CAMERA_POS(&x, &y, &z)  print(x)",
         "5.000000"},
        {"float yaw, pitch  wait\nSET_CAMERA(0, 0, 0, 0, 0, 10, 1)  SET_CAMERA_ANGLE(0.5, 0.25)"
         "  GET_CAMERA_ANGLE(&yaw, &pitch)  print(yaw, \" \", pitch)",
         "0.500000 0.250000"},
        {"wait\nSET_CAMERA(0, 0, 10, 0, 0, 0, 1)  SET_CAMERA_ROTATE(1)  print(GET_CAMERA_ROTATE())", "1.000000"},
        {"wait\nSET_CAMERA_ROLL(0.5)  print(GET_CAMERA_ROLL())", "0.500000"},
        // It looks at the head of the one that it is tied to.
        {"float x, y, z  wait\nSET_NPC_POS(0, 30, 0, 0)  SYNC_CAMERA_REF_CHARA(0, 0, 1, 0)  wait\n"
         "  GET_CAMERA_REF(&x, &y, &z)  print(x, \" \", y)",
         "30.000000 14.600000"},
        // Whoever asks where it is leaves it at what it does.
        {"float x, y, z  wait\nSET_CHARA_POS(0, 0, 0)  SET_FOLLOW_CAMERA(-1, 20, 60, 0, 1)  GET_CAMERA_POS(&x, &y, &z)"
         "  SET_CHARA_POS(50, 0, 0)  wait 2\nGET_CAMERA_POS(&x, &y, &z)  print(x)",
         "50.000000"},
        // A balloon waits until it has arrived, and isn't closed meanwhile.
        {"wait\nSET_CAMERA(0, 50, 900, 0, 0, 0, 1)  SET_CAMERA(0, 50, 100, 0, 0, 0, 20)  MES_MAKE(1, \"Good evening\")"
         "  SET_MES_AUTOSET(1, 0, -1)  wait 3\nprint(CHECK_MES(1))",
         "0"},
        {"SET_CAMERA(1, 2, 3, 4, 5, 6, 1)  print(1)",  // before the first frame there is none
         "1"},
    });
}

// The first case prints 1 while the sequence runs and then the 10 where it ends, together
// 110.000000. Sequences go up to 9 and handles up to 31, so 10 and 32 are refused. A turn of 7
// wraps round to 7 - 6.283185 = 0.716815. OBJ_DRAW passes over the 40 in its list, and the script
// goes on.
TEST_F(ScriptFunctions, SequencesAndThingsMoveByThemselves) {
    Check({
        {"float x, y, z  ASQ_SYNC_CHARA(0, 1)  ASQ_SET_POS(0, 0, 0, 0)  ASQ_MOVE(0, 10, 0, 0, 5)  print(ASQ_CHECK(0))"
         "  wait until !ASQ_CHECK(0)  GET_NPC_POS(1, &x, &y, &z)  print(x)",
         "110.000000"},
        {"ASQ_INIT(10)", "illegal function call ext 600\nASQ_INIT(10) for ASQ_INIT(sequence)\n"},
        {"HOBJ_CHARA(3, 1, \"\")  SET_OBJ_ROT(3, 7, 0, 0)  float x, y, z  GET_OBJ_ROT(3, &x, &y, &z)  print(x)",
         "0.716815"},
        {"OBJ_DRAW(0, 3, 40, 5)  print(2)", "2"},
        {"HOBJ_CHARA(32, 1, \"\")",
         "illegal function call ext 330\nHOBJ_CHARA(32, 1, \"\") for HOBJ_CHARA(handle, who, text frame)\n"},
    });
}

TEST_F(ScriptFunctions, ThePictureIsPutBackAfterwards) {
    // The long wait keeps the event running, because its end would put back what is looked at
    // below.
    place.Output(
        "DRAW_BACK(0, 64)  SCREEN_FILTER(0, 0, 0, 128)  SET_LIGHT(1, 0, -2, 0, 9, 8, 7)  SET_WIND(1, 0, 0, 2)"
        "  DRAW_SHADOW(0)  wait 200");
    EXPECT_EQ(EventPicture.back_on, 1);
    EXPECT_EQ(EventPicture.back_color[2], 64);
    EXPECT_EQ(EventPicture.filter, (Vector{0, 0, 0, 128}));
    // The direction (0, -2, 0) was brought to length 1.
    EXPECT_EQ(EventPicture.lights.directions[1][1], -1);
    EXPECT_EQ(EventPicture.lights.colours[1].y, 8);
    EXPECT_EQ(EventPicture.wind.w, 2);
    EXPECT_EQ(EventPicture.shadow_off, 1);

    // An event can end by running out or by a return code, positive or negative. The picture has
    // to be put back in all three cases, or the filter and the lights would stay on in the game.
    for (const std::string end : {"", "  SET_RETURN_CODE(6)  wait", "  SET_RETURN_CODE(-1)  wait"}) {
        place.Output("DRAW_BACK(0)  SCREEN_FILTER(1, 1, 1, 1)  SET_AMBIENT(1, 2, 3)  SET_WIND(1, 0, 0, 2)  wait 2" +
                     end);
        EXPECT_EQ(EventPicture.back_on + EventPicture.filter_on + EventPicture.light_on, 0) << end;
        // Below zero means that the script sets no wind.
        EXPECT_EQ(EventPicture.wind.w, -1) << end;
    }
}

TEST_F(ScriptFunctions, TalksAreLists) {
    // Two messages fill the first two places of the list, and the -1 after them marks its end. The
    // message over the choice is kept apart from the list.
    place.Output("SET_TALK_MES(12, 13)  SET_TALK_SELECT_MES(0, 9)");
    EXPECT_EQ(TalkTopics.mes[1], 13);
    EXPECT_EQ(TalkTopics.mes[2], -1);
    EXPECT_EQ(TalkTopics.select_mes, 9);
    // The event is noted on the character itself, so it is looked for there and not in the topics.
    place.actors[1].infoIndex = 3;
    place.Output("EVERY_TALK_EVENT(3)");
    EXPECT_EQ(place.actors[1].talkEvent, 263);
}

}  // namespace

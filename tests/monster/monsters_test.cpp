// The monsters of the demo disc, as they live on its floors.

#include <gtest/gtest.h>

#include <cmath>

#include "battle/battle_frame.h"
#include "battle/battle_messages.h"
#include "battle/hit_volumes.h"
#include "battle/shot_effect.h"
#include "battle/weapon_wear.h"
#include "graphics/texture_blocks.h"
#include "monster/monster_frame.h"
#include "monster/monster_table.h"
#include "monster/monster_unit.h"
#include "support/dungeon_run.h"
#include "support/picture_strip.h"

namespace {

CMonstorUnit& unit = MainMonstorUnit;

// Monsters and battle go on, without the floor's picture: that takes long.
void Fight(int frames) {
    for (int i = 0; i < frames; i++) {
        // Everybody's life is filled up before each frame, so that long fights don't end with the
        // hero's death.
        std::ranges::fill(UserStatus->life, UserStatus->maxLife[0]);
        MGBeginFrame();
        SetEnv(GetVif1Packet());
        sceVif1PkCall(GetVif1Packet(), Vu_prog0f, 0);
        StepMonsters();
        StepBattle();
        DrawMonsters();
        MGEndFrame();
    }
}

// Looks for an active volume that can hit the hero, so it tells of a strike under way and not
// whether it lands.
bool Attacks() {
    for (int i = 0; i < CCollisionData::kVolumes; i++) {
        if (CColData.active[i] && (CColData.volume[i].mask & kHitsHero)) return true;
    }
    return false;
}

// At each place where it can be hit.
void StrikeIt(int damage) {
    // Lays one blow on each sphere in use, where it was after the last frame. They take effect in
    // the next Fight, so callers lay them anew before each frame.
    const MONSTOR_BODY_COL& body = unit.bodyCol[0];
    for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
        if (!body.used[i]) continue;
        CColData.Set({.pos = body.pos[i], .damage = damage, .radius = 1, .time = 2, .mask = kHitsMonsters, .user = 0});
    }
}

TEST(Monsters, EachKindNoticesStrikesIsHurtAndFallsApart) {
    // Each kind goes through four stages: it notices the hero and strikes, is hurt by light blows,
    // is killed by heavy ones, and frees its slot. A stage may take kPatience frames, and a
    // picture is taken between them. The larger kinds stand further off than 40.
    static constexpr struct {
        const char* name;
        int row;
        float distance = 40;
    } kKinds[] = {{"coat", 0},         {"pail", 1},   {"umbrella", 2},   {"chair", 3},     {"clock", 4},
                  {"doorstep", 5, 30}, {"mirror", 6}, {"kettle", 7},     {"drum", 9},      {"cupboard", 29},
                  {"hatbox", 30},      {"vine", 52},  {"elder", 77, 70}, {"oven", 78, 110}};
    static constexpr int kPatience = 900;
    DungeonRun run;
    // A copy, because the hero may be moved in the fight; each picture and each new monster is
    // placed from here.
    const Vector hero = CharaMain.GetPosition();
    PictureStrip strip(320, 300, 4);
    LookByHand();
    // Beside the hero, wherever it was.
    const auto show = [&](float distance) {
        GsWatch(true);
        CharaMain.SetPosition(hero);
        unit.slotModel[0][0].SetPosition(hero.x - 18, hero.y, hero.z + distance);
        run.Frames(3);
        strip.Add();
        GsWatch(false);
    };
    run.Frames(30);
    for (const auto& [name, row, distance] : kKinds) {
        // Monsters, blows and models of the kind before have to go first: each kind uses slot 0
        // and the same model buffer.
        ClearMonsters();
        CColData.Clear();
        MonstorModelBuffer.Clear();
        ASSERT_EQ(SetupBaseModel(0, row, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1) << name;
        ASSERT_EQ(SetupViewMonstor(0, {hero.x - 22, hero.y, hero.z + distance, 1}, -1), 1) << name;
        ReleaseMimic(0);
        NowFloor->RsetMimicEvent();
        Fight(20);
        show(distance);

        int frames = 0;
        // Stops at the first frame with a strike under way, so the picture after it shows the
        // strike. Reaching kPatience means that there was none.
        for (; frames < kPatience && !Attacks(); frames++) Fight(1);
        EXPECT_LT(frames, kPatience) << name << " never strikes";
        show(distance);

        MONSTOR_STATUS& monster = unit.slot[0];
        monster.dropItem = -1;
        // Blows of 5 go on until one of them takes something, since a monster may be out of reach
        // or on its guard for a while.
        for (frames = 0; frames < kPatience && monster.life == monster.maxLife; frames++) {
            StrikeIt(5);
            Fight(1);
        }
        EXPECT_LT(monster.life, monster.maxLife) << name << " can't be hurt";
        Fight(5);
        show(distance);

        for (frames = 0; frames < kPatience && monster.life > 0; frames++) {
            StrikeIt(2000);
            Fight(1);
        }
        Fight(30);
        show(distance);
        // A dead monster keeps its slot until it has fallen apart; only then does its state become
        // kFree.
        for (frames = 0; frames < kPatience && monster.state != MONSTOR_STATUS::kFree; frames++) Fight(1);
        EXPECT_EQ(monster.state, MONSTOR_STATUS::kFree) << name << " doesn't go";
        EXPECT_EQ(unit.liveCount, 0) << name;
    }
    strip.Save("monsters");
}

// By whoever can hurt it there, and now.
void StrikeAll(int damage, int attr = 0) {
    for (int slot = 0; slot < kMonsters; slot++) {
        const MONSTOR_BODY_COL& body = unit.bodyCol[slot];
        const bool isThere = unit.slotModel[slot][0].GetPosition().y > -100;  // others wait below
        if (unit.slot[slot].state != MONSTOR_STATUS::kAwake || unit.slot[slot].life <= 0 || !isThere) continue;
        const float now = unit.slotModel[slot][0].GetNowTime();
        for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
            // A sphere with a start can be hit only after that time of the motion and up to its
            // end: with 10 and 20, at 20 but not at 10. A start of 0 sets no limit.
            if (body.frameFrom[i] != 0 && (now <= body.frameFrom[i] || now > body.frameTo[i])) continue;
            // Takes the first member with a rate above 0 for this sphere. The array's iterators
            // are pointers, so the distance from its beginning is the member's number, which goes
            // into the blow as `user`.
            const auto* member = std::ranges::find_if(body.charaRate[i], [](int rate) { return rate > 0; });
            if (!body.used[i] || member == std::end(body.charaRate[i])) continue;
            CColData.Set({.pos = body.pos[i],
                          .damage = damage,
                          .radius = 1,
                          .time = 2,
                          .mask = kHitsMonsters,
                          .attr = attr,
                          .user = static_cast<int>(member - body.charaRate[i])});
        }
    }
}

// Floors count from 1 here, and the test takes 1 off for UserStatus; dungeons count from 0.
struct GreatFloor {
    int dungeon, floor;
    int event;  // that its end asks for
};
class GreatOnes : public testing::TestWithParam<GreatFloor> {};
INSTANTIATE_TEST_SUITE_P(Dungeons, GreatOnes,
                         testing::Values(GreatFloor{0, 15, 7}, GreatFloor{1, 17, 7}, GreatFloor{2, 18, 7},
                                         GreatFloor{3, 18, 7}, GreatFloor{4, 15, 7}, GreatFloor{5, 25, 7},
                                         GreatFloor{5, 26, 8}, GreatFloor{6, 50, 7}, GreatFloor{6, 100, 7}),
                         [](const auto& info) {
                             // Names have to be unique and made of letters, digits or underscores.
                             // The floor is needed in them because dungeons 5 and 6 come twice.
                             return "Dungeon" + std::to_string(info.param.dungeon) + "Floor" +
                                    std::to_string(info.param.floor);
                         });

// With helpers, further forms, and whatever it does before it can be hurt. Nobody is left to bar the stair.
TEST_P(GreatOnes, StrikeAndCanBeBeaten) {
    static constexpr int kPatience = 7000, kPause = 25;
    const auto [dungeon, floor, event] = GetParam();
    DungeonRun run(dungeon);
    // The floor has to be set before LoadMonsters, which loads for it, and ArrangeMonsters can
    // place only what has been loaded.
    UserStatus->floor = static_cast<int8_t>(floor - 1);
    LoadMonsters();
    ArrangeMonsters();
    ASSERT_GT(unit.GetMonstorNum(), 0);
    const Vector place = unit.slotModel[0][0].GetPosition();
    bool attacks = false;
    for (int frame = 0; frame < kPatience && unit.GetMonstorNum() > 0; frame++) {
        // The hero is put back beside the starting place in each frame, so neither pushes nor
        // blows carry him out of the fight.
        CharaMain.SetPosition(place.x + 50, 0, place.z);
        attacks |= Attacks();
        // Defence is added so that about a twelfth of full life gets through: with 1200 and a
        // defence of 20, a blow of 120 takes 100. One round every 25 frames leaves it time to act
        // and to change its form.
        if (frame % kPause == 0) StrikeAll(unit.slot[0].maxLife / 12 + unit.slot[0].defence);
        Fight(1);
    }
    EXPECT_TRUE(attacks);
    EXPECT_EQ(unit.GetMonstorNum(), 0);
    EXPECT_EQ(unit.eventRequest, event);
}

// Its hands break only at a bell, and not at one of ice.
TEST(Monsters, TheWinterClockTellsWhoStrikesInVain) {
    // Floor 17 counts from 0, so this is floor 18 of dungeon 2 in the list above.
    static constexpr int kStoppedHours = 2, kPatience = 2000, kPause = 25;
    DungeonRun run(kStoppedHours);
    UserStatus->floor = 17;
    LoadMonsters();
    ArrangeMonsters();
    const Vector place = unit.slotModel[0][0].GetPosition();
    for (const int member : {kPell, kOsane}) {
        UserStatus->member = static_cast<int8_t>(member);
        // A negative number means that no message is up, so the loop ends as soon as the monster's
        // script says something to this member.
        DngMessMan.mes = -1;
        for (int frame = 0; frame < kPatience && DngMessMan.mes < 0; frame++) {
            CharaMain.SetPosition(place.x + 50, 0, place.z);
            if (frame % kPause == 0) StrikeAll(50, GetWeaponElementAttr(kIce));
            Fight(1);
        }
        // The glyphs are counted after Draw, to make sure that the message has a text and not just
        // a number.
        DngMessMan.Draw();
        EXPECT_GT(DngMesStb.glyphCount, 0) << "nothing is said to member " << member;
    }
}

// It keeps people off, but not out of its own reach.
TEST(Monsters, TheDrownedBellRollsOverWhoStandsBeforeIt) {
    static constexpr int kMurkwell = 6, kPatience = 1500, kGoes = 1;
    DungeonRun run(kMurkwell);
    UserStatus->floor = 99;
    LoadMonsters();
    ArrangeMonsters();
    const Vector place = unit.slotModel[0][0].GetPosition();
    // Set to 0 first, so that a value above 0 can only come from the hero being hit during the
    // loop.
    BtActStatus.unhurtable = 0;
    for (int frame = 0; frame < kPatience && BtActStatus.unhurtable == 0; frame++) {
        CharaMain.SetPosition(place.x, 0, place.z - 60);
        Fight(1);
    }
    EXPECT_GT(BtActStatus.unhurtable, 0);
    // The loop ended in the frame of the hit, so the motion is still the one that caused it:
    // moving along, not a strike of its own.
    EXPECT_EQ(unit.slotModel[0][0].motionNo, kGoes);
}

// A list's `heroes` is nothing without a script that cares.
TEST(Monsters, MindHeroesAsTheirListsSay) {
    DungeonRun run;
    // `times` is what the script makes of the listed rates: for row 166 a listed 50 has to be 150
    // on the body, while the other two keep their lists as they are.
    static constexpr struct { int row, times = 1; } kWhoMind[] = {{9}, {76}, {166, 3}};
    for (const auto& [row, times] : kWhoMind) {
        ClearMonsters();
        MonstorModelBuffer.Clear();
        ASSERT_EQ(SetupBaseModel(0, row, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1);
        ASSERT_EQ(SetupViewMonstor(0, CharaMain.GetPosition(), -1), 1);
        const MONSTOR_BODY_COL& body = unit.bodyCol[0];
        // Without a sphere in use the loop below would compare nothing and pass.
        ASSERT_TRUE(body.used[0]);
        const auto isAsListed = [times](int rate, int listed) { return rate == times * listed; };
        for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
            EXPECT_TRUE(!body.used[i] || std::ranges::equal(body.charaRate[i], unit.kindData[0].charaRate, isAsListed))
                << row;
        }
    }
}

// A vine, which never walks by itself, in the middle of a room; the hero stands far off.
struct OnItsOwn {
    OnItsOwn() {
        static constexpr int kVine = 52;
        const MAP_ROOM& room = NowDngMap->layout.rooms[0];
        place = CellCentre(room.x + 1, room.y + 1);
        ClearMonsters();
        MonstorModelBuffer.Clear();
        NowDngMap->ClearContents();
        SetupBaseModel(0, kVine, DungeonBlock::kMonsterShots, MonstorModelBuffer);
        SetupViewMonstor(0, place, -1);
        // The hero's distance of 180 lies within this, so the vine stays awake. The test of the
        // pause takes him to 400, beyond it, to make it fall asleep.
        monster.clipLevel = 300;
        CharaMain.SetPosition(place.x + kAway, place.y, place.z);
        Fight(2);
    }
    // Lasts for little more than a frame's movement, as speed runs down by itself; whoever wants a
    // steady pace calls this before each frame.
    void Send(const Vector& direction, float speed) {
        monster.moveDir = direction;
        monster.moveSpeed = speed;
    }
    const Vector& Pos() const { return unit.slotModel[0][0].GetPosition(); }

    static constexpr float kAway = 180;
    // Declared first, so that the dungeon is running before the constructor's body uses its map.
    DungeonRun run;
    Vector place;
    MONSTOR_STATUS& monster = unit.slot[0];
};

TEST(Monsters, FallAndBounce) {
    OnItsOwn vine;
    vine.monster.gravity = 1;
    unit.slotModel[0][0].SetPosition(vine.place.x, vine.place.y + 40, vine.place.z);
    bool hasLanded = false, bounces = false;
    for (int frame = 0; frame < 200; frame++) {
        Fight(1);
        // A height above 1 counts as a bounce only once the vine has touched the ground, so the
        // fall from 40 isn't taken for one.
        bounces |= hasLanded && vine.monster.height > 1;
        hasLanded |= vine.monster.height == 0;
    }
    EXPECT_TRUE(bounces);
    EXPECT_EQ(vine.monster.height, 0);
    EXPECT_EQ(vine.monster.moveSpeed, 0);
}

// A screen stands across the room.
TEST(Monsters, PassScreensAsTheyMay) {
    static constexpr struct {
        const char* what;
        int fall, colOff;
        bool passes;
    } kCases[] = {{"walks", 1, 0, false},
                  {"flies", 0, 0, false},
                  {"walks through walls", 1, 1000, true},
                  {"flies through walls", 0, 1000, true}};
    static constexpr float kBefore = 60;
    OnItsOwn vine;
    NowDngMap->CellAt(vine.place)->part = kScreen;
    for (const auto& [what, fall, colOff, passes] : kCases) {
        unit.slotModel[0][0].SetPosition(vine.place.x - kBefore, vine.place.y, vine.place.z);
        vine.monster.fall = fall;
        vine.monster.colOffTimer = colOff;
        // 50 frames at 2 make 100, enough to get from 60 before the middle of the screen to 40
        // behind it if nothing stops the vine. The 1000 of `colOffTimer` outlasts them.
        for (int frame = 0; frame < 50; frame++) {
            vine.Send({1, 0, 0, 0}, 2);
            Fight(1);
        }
        EXPECT_EQ(vine.Pos().x > vine.place.x, passes) << what;
    }
}

// Below the floor's edge there is nothing. Who flies stays above it, unless it could get behind a wall there.
TEST(Monsters, OnlyFliersLeaveTheGround) {
    static constexpr struct {
        const char* what;
        int fall, colOff;
        bool leaves;
    } kCases[] = {{"walks", 1, 0, false}, {"flies", 0, 0, true}, {"flies through walls", 0, 1000, false}};
    OnItsOwn vine;
    MAPPARTS* const beyond = NowDngMap->CellAt(vine.place);
    beyond->part = -1;
    for (const auto& [what, fall, colOff, leaves] : kCases) {
        // Starts 10 before the edge of the empty cell. Unhindered it would go 60 in 30 frames, so
        // being more than 5 past the edge means that it left the floor.
        unit.slotModel[0][0].SetPosition(vine.place.x - kCellSize / 2 - 10, vine.place.y, vine.place.z);
        vine.monster.fall = fall;
        vine.monster.colOffTimer = colOff;
        for (int frame = 0; frame < 30; frame++) {
            vine.Send({1, 0, 0, 0}, 2);
            Fight(1);
        }
        EXPECT_EQ(vine.Pos().x > vine.place.x - kCellSize / 2 + 5, leaves) << what;
    }
}

// Its ramp lies on him: he may go on the way that he was thrown, but not into its hull.
TEST(Monsters, WhomALargeOneRunsOverGetsOut) {
    DungeonRun run;
    // No model is needed here: the check works on these spheres alone, so the slot and its body
    // are filled in by hand.
    unit = {};
    unit.slot[0].state = MONSTOR_STATUS::kAwake;
    unit.slot[0].appear = MONSTOR_STATUS::kPresent;
    MONSTOR_MOV_COL& body = unit.movCol[0];
    body.count = 2;
    body.radius[0] = 22;
    body.pos[1] = {0, 0, 30, 1};
    body.radius[1] = 14;
    // At z = 25 he is outside the hull, which has a radius of 22 about 0, but inside the ramp, 5
    // from its middle with a radius of 14. The check changes the direction in place: away from the
    // hull it stays 1, towards it becomes 0.
    const Vector hero = {0, 0, 25, 1};
    Vector out = {0, 0, 1, 0}, in = {0, 0, -1, 0};
    MonsterMoveCheck(hero, out, 0);
    MonsterMoveCheck(hero, in, 0);
    EXPECT_EQ(out.z, 1);
    EXPECT_EQ(in.z, 0);
}

TEST(Monsters, AreFaintWhereTheyHideTheHero) {
    static constexpr int kOven = 78;
    DungeonRun run;
    ClearMonsters();
    MonstorModelBuffer.Clear();
    // `hero` is a copy and `eye` a reference, so the places below follow the camera while the hero
    // is kept still.
    const Vector hero = CharaMain.GetPosition(), &eye = MainCamera.pos;
    ASSERT_EQ(SetupBaseModel(0, kOven, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1);
    ASSERT_EQ(SetupViewMonstor(0, hero, -1), 1);
    // 0.5 is halfway from the hero to the camera, where the oven covers him; -0.5 is as far behind
    // him, where it must be shown in full.
    for (const auto& [toEye, shown] : {std::pair{0.5f, 0.4f}, {-0.5f, 1.0f}}) {
        // State and places are set again in each frame, so the oven can't walk off, and 30 frames
        // give its fading time to finish.
        for (int frame = 0; frame < 30; frame++) {
            unit.slot[0].state = MONSTOR_STATUS::kAwake;
            unit.slotModel[0][0].SetPosition(hero.x + toEye * (eye.x - hero.x), 0, hero.z + toEye * (eye.z - hero.z));
            CharaMain.SetPosition(hero);
            run.Frame();
        }
        EXPECT_FLOAT_EQ(unit.slot[0].shown, shown);
    }
}

TEST(Monsters, WhoFallsAsleepInAPauseMovesAgain) {
    OnItsOwn vine;
    // Monsters are held while the hero goes away, so the vine falls asleep only around the end of
    // the pause. Its motion has to run again once he is back.
    Session.CMonUnitHold = 1;
    Fight(3);
    CharaMain.SetPosition(vine.place.x + 400, vine.place.y, vine.place.z);
    Fight(3);
    Session.CMonUnitHold = 0;
    Fight(3);
    ASSERT_EQ(vine.monster.state, MONSTOR_STATUS::kAsleep);
    CharaMain.SetPosition(vine.place.x + OnItsOwn::kAway, vine.place.y, vine.place.z);
    Fight(3);
    const float before = unit.slotModel[0][0].GetNowTime();
    Fight(3);
    // Only a difference is asked for, since a motion that repeats may have gone back to an earlier
    // time.
    EXPECT_NE(unit.slotModel[0][0].GetNowTime(), before);
}

TEST(Monsters, StayOnTheirFloorWhateverHappens) {
    DungeonRun run;
    for (const int floor : {0, 1, 4, 8, 11}) {
        UserStatus->floor = static_cast<int8_t>(floor);
        ClearBattle();
        DungeonModule->BtCleatRandomMap();
        LoadMonsters();
        ArrangeMonsters();
        // Each place in the floor's list stands for two monsters, and exactly one of them all
        // carries item 195.
        ASSERT_EQ(unit.GetMonstorNum(), 2 * GetFloorMonsters(0, floor, 0).count);
        EXPECT_EQ(std::ranges::count(unit.slot, 195, &MONSTOR_STATUS::keyItem), 1);
        for (int i = 0; i < kMonsters; i++) {
            if (unit.slot[i].state == MONSTOR_STATUS::kFree) continue;
            const Vector place = unit.slotModel[i][0].GetPosition();
            // The hero visits each monster in turn, which wakes it and gives it 60 frames to chase
            // him. After each visit all the others are checked too.
            CharaMain.SetPosition(place.x + 20, 0, place.z + 20);
            ReleaseMimic(i);
            Fight(60);
            for (int other = 0; other < kMonsters; other++) {
                if (unit.slot[other].state == MONSTOR_STATUS::kFree) continue;
                const Vector& pos = unit.slotModel[other][0].GetPosition();
                // Comes before CellAt, because no cell can be worked out from a position that
                // isn't a number.
                ASSERT_TRUE(std::isfinite(pos.x + pos.y + pos.z));
                const MAPPARTS* cell = NowDngMap->CellAt(pos);
                EXPECT_TRUE(cell && cell->part >= 0 && cell->part != kEdge)
                    << unit.kindData[unit.slot[other].kind].model << " left floor " << floor;
            }
        }
    }
}

TEST(Monsters, CarryTheGateKeysWhereEverybodyGets) {
    static constexpr int kDryWells = 1, kFloors = 60;
    DungeonRun run(kDryWells);
    UserStatus->partySize = kMembers;
    UserStatus->floor = 10;
    ClearBattle();
    // The kinds are loaded once; the loop then makes a new map and arranges them afresh 60 times,
    // as sealed parts differ from map to map.
    LoadMonsters();
    int beyond = 0;
    for (int i = 0; i < kFloors; i++) {
        DungeonModule->BtCleatRandomMap();
        ArrangeMonsters();
        int within = 0, keys = 0, keysWithin = 0, falseBoxes = 0;
        for (int slot = 0; slot < kMonsters; slot++) {
            const MONSTOR_STATUS& monster = unit.slot[slot];
            if (monster.state == MONSTOR_STATUS::kFree) continue;
            const Vector& pos = unit.slotModel[slot][0].GetPosition();
            // Cells are numbered row by row: x counts within a row and z picks the row of
            // kFloorSide cells.
            const auto cell = static_cast<size_t>(FloorCell(pos.x) + kFloorSide * FloorCell(pos.z));
            const bool isWithin = !NowFloor->sealed[cell];
            within += isWithin;
            beyond += !isWithin;
            keys += monster.keyItem != -1;
            keysWithin += monster.keyItem != -1 && isWithin;
            falseBoxes += monster.type == MONSTOR_DATA::kLargeMimic;
        }
        ASSERT_EQ(keys, 3);
        // Keys go to monsters in the open part first. With five there all three keys are within
        // reach; with two there, both carry one and the third key lies beyond. The map's code is
        // printed so that a failing floor can be found again.
        ASSERT_EQ(keysWithin, std::min(within, keys)) << "code " << NowDngMap->mapCode;
        ASSERT_LE(falseBoxes, 1);
    }
    // More than one monster per floor on average stood in a sealed part; without such monsters the
    // check of the keys would prove nothing.
    EXPECT_GT(beyond, kFloors);
}

}  // namespace

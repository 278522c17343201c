/*
 * Plays the dungeon without a person: a DungeonRun carries the game on frame by frame while the
 * tests set the pad, move the hero and look at the game's global state. Most of them clear away
 * monsters and contents first, so that nothing but the thing under test can happen. Drawing is
 * often switched off to save time. Scenes stop play until a button is pressed, and the helpers
 * near the top walk, press and get through them. The last test checks that a visit leaves nothing
 * behind for the next.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "battle/battle_messages.h"
#include "battle/battle_music.h"
#include "battle/floor_items.h"
#include "battle/heal_effect.h"
#include "battle/hero_status.h"
#include "battle/monster_record.h"
#include "dungeon/floor_loading.h"
#include "dungeon/member_change.h"
#include "dungeon/pickup_scenes.h"
#include "graphics/texture.h"
#include "monster/monster_frame.h"
#include "monster/monster_table.h"
#include "party/dungeon_finds.h"
#include "party/item_tables.h"
#include "party/melting_items.h"
#include "party/new_items.h"
#include "party/possessions.h"
#include "sound/music.h"
#include "support/dungeon_run.h"
#include "support/event_place.h"
#include "support/listening.h"
#include "support/picture_strip.h"

namespace {

// The first cell with this part. If there is none, the result is the number of cells and no valid
// index.
int FindPart(int part) {
    const auto* cell = std::ranges::find(NowDngMap->cells, part, &MAPPARTS::part);
    return static_cast<int>(cell - NowDngMap->cells);
}

// To a cell's middle, or in front of what stands there. False: he doesn't get there.
bool WalkTo(DungeonRun& run, int cell) {
    Vector goal = CellCentre(cell % kFloorSide, cell / kFloorSide);
    if (NowDngMap->layout.cells[cell].flags & kCellObject) goal.z += 50;
    for (int frame = 0; frame < 600; frame++) {
        // StepTo moves him for a frame and returns how far is left. Within 16 he counts as there.
        if (run.StepTo(goal) < 16) return true;
    }
    return false;
}

TEST(DungeonMode, ThreeFloorsDownAndHomeAgain) {
    DungeonRun run;
    PictureStrip pictures(640, 448, 3);
    Session.BtAllDrawFlag = 0;
    for (int floor = 0; floor < 3; floor++) {
        ASSERT_EQ(UserStatus->floor, floor);
        ClearMonsters();
        NowDngMap->ClearContents();
        MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
        // Turns the locked door into an ordinary one, as the way may lead through it and no key is
        // at hand.
        if (door.active) NowDngMap->CellAt(door.doorX, door.doorY)->part += kRoomDoor - kLockedDoor;
        const int from = FindPart(kDownStair);
        const std::vector<int> way = DungeonRun::FindWay(NowDngMap->layout, from, FindPart(kUpStair));
        ASSERT_FALSE(way.empty());
        // Starts at 1 because he already stands in the first cell.
        for (size_t i = 1; i < way.size(); i++) {
            ASSERT_TRUE(WalkTo(run, way[i]))
                << "floor " << floor << ", code " << NowDngMap->mapCode << ", cell " << way[i];
            // One picture for each floor, taken halfway.
            if (i != way.size() / 2) continue;
            Session.BtAllDrawFlag = 1;
            run.Frames(kFieldsUntilStill);
            pictures.Add();
            Session.BtAllDrawFlag = 0;  // it takes long
        }
        EXPECT_FALSE(Session.BtEquipMap) << "the plan of another floor";
        // Switched on so that the next round can see it go off again with the new floor.
        Session.BtEquipMap = 1;
        UserStatus->GetItem(NowDngMap->gateKeyNo, 0);  // a monster had it
        const Vector stairs = CharaMain.GetPosition();
        // Ends as soon as the floor changes. The limit keeps a gate that won't open from hanging
        // the test.
        for (int i = 0; i < 200 && UserStatus->floor == floor; i++) run.StepTo({stairs.x, 0, stairs.z + 60, 1});
    }
    pictures.Save("cellars");
    EXPECT_EQ(UserStatus->floor, 3);

    const Vector arrival = CharaMain.GetPosition();
    const auto asks = [] { return Session.BtGameModeFlag == DungeonSession::kWayOut; };
    // Goes the other way from where he arrived, until the game asks whether he wants to leave.
    for (int i = 0; i < 300 && !asks(); i++) run.StepTo({arrival.x, 0, arrival.z - 80, 1});
    run.Frames(60);  // until it can be read
    SetPadInput(0, {.buttons = kPadCross});
    for (int i = 0; i < 300 && run.result == 0; i++) run.Frame();
    EXPECT_NE(run.result, 0);
    EXPECT_EQ(NextMapNo, 0);
    EXPECT_EQ(DungeonModule, nullptr) << "no dungeon runs any more";
}

// The last frame without buttons matters: a button that stays held isn't a new press the next
// time.
void Press(DungeonRun& run, int button) {
    SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
    run.Frames(2);
    SetPadInput(0, {});
    run.Frame();
}

// Through a scene in which something is held up.
void PressUntilPlay(DungeonRun& run) {
    Press(run, kPadCross);
    // Presses again as long as the scene lasts, since it may have several steps. It gives up after
    // 200.
    for (int i = 0; i < 200 && BtActStatus.inScene; i++) Press(run, kPadCross);
}

TEST(DungeonMode, FiresAreHeardBesideThem) {
    DungeonRun run;
    NowDngMap->ClearContents();
    ClearMonsters();
    // With music, monsters and contents gone, the fire is what is left to hear.
    SndBgmStop();
    const auto* lit = std::ranges::find_if(NowDngMap->cells, [](const MAPPARTS& cell) {
        // A negative part means there is none and can't be used as an index, so it is tested
        // first.
        return cell.part >= 0 && NowDngMap->parts[cell.part].lightNum > 0;
    });
    ASSERT_NE(lit, std::end(NowDngMap->cells));
    const auto cell = static_cast<int>(lit - NowDngMap->cells);
    CharaMain.SetPosition(CellCentre(cell % kFloorSide, cell / kFloorSide));
    run.Frames(60);
    EXPECT_GT(Listen(0.5).Loudness(), 0.005);
}

TEST(DungeonMode, IceMeltsOnTheWay) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    ItemVolumeStep.Initialize();
    const int slot = UserStatus->GetItem(Item::IceBlock, 0), before = UserStatus->pack.value[slot];
    run.Frames(130);
    // The loss shows in the pack only after this call. The 130 frames come to two units.
    ItemVolumeStep.CheckItemVolume();  // as the menu does
    EXPECT_EQ(UserStatus->pack.value[slot], before - 2);
}

// Twenty floors each of five places, and each place says something else.
TEST(DungeonMode, TheMurkwellSpeaksOfWhatItIsMadeOf) {
    static constexpr int kMurkwell = 6, kRemark = 30;
    DungeonRun run(kMurkwell);
    std::string before;
    // The first floor of each group of twenty, counted from 0.
    for (const int floor : {0, 20, 40, 60, 80}) {
        UserStatus->floor = static_cast<int8_t>(floor);
        BtMapJumpLoad("d07a");
        const MessageText remark = DngMesStb.GetTextLineDataTop(kRemark);
        std::string now;
        // The first twenty codes are enough to tell the remarks apart. Each is compared with the
        // one before it, the first with an empty text.
        for (size_t i = 0; i < 20; i++) now += std::to_string(remark[i]) + ' ';
        EXPECT_NE(now, before) << "floor " << floor + 1;
        before = now;
    }
}

TEST(DungeonMode, NoticesWaitUntilTheyCanBeRead) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    // Starts the scene of finding the key, which holds the notice below back.
    BtGetGateKey_Init(NowDngMap->gateKeyNo);
    DngMessMan.Show(CDngMessageMan::kZoneOfThirst, 60);
    run.Frames(120);
    // 120 frames would have used up the notice twice over, but its time hasn't begun to run.
    EXPECT_EQ(DngMessMan.time, 60);
    for (int i = 0; i < 20 && BtActStatus.inScene; i++) {
        // Alternates pressing and letting go, four frames each, so that every second round is a
        // new press.
        SetPadInput(0, {.buttons = static_cast<uint16_t>(i % 2 ? 0 : kPadCross)});
        run.Frames(4);
    }
    run.Frames(60);
    EXPECT_EQ(DngMessMan.mes, -1);

    // An empty bottle is spoken of until it is filled, and no longer.
    DngMessMan.SetStatus_Dry(30, 1, 0);
    EXPECT_EQ(DngMessMan.mes, CDngMessageMan::kWaterEmpty);
    // The water goes from 0 to 20, which takes the notice back and lets another one in.
    DngMessMan.SetStatus_Dry(30, 0, 20);
    DngMessMan.SetTobelMes(500);
    EXPECT_GE(DngMessMan.mes, 500);
}

// A blow can wear a tool out and fell what it learns from.
TEST(DungeonMode, WarningsAreReadFirst) {
    enum { kLearned = CDngMessageMan::kWeaponLearned, kWorn = CDngMessageMan::kWeaponWorn };
    static constexpr int kFrames = 240;
    DungeonRun run;
    // Lets exactly the time of one notice pass and returns what is shown next.
    const auto readOn = [] {
        for (int i = 0; i < kFrames; i++) DngMessMan.Step();
        return DngMessMan.mes;
    };
    DngMessMan.Show(kWorn, kFrames);
    DngMessMan.Show(kLearned, kFrames);
    EXPECT_EQ(DngMessMan.mes, kWorn);
    // The lesson was kept waiting behind the warning and follows it.
    EXPECT_EQ(readOn(), kLearned);
    DngMessMan.Show(kWorn, kFrames);
    EXPECT_EQ(DngMessMan.mes, kWorn);
    // The second warning cut the lesson short, so it is shown again.
    EXPECT_EQ(readOn(), kLearned) << "nobody has read it yet";
    // From 3 to 2.9 of 30: the water has just fallen below a tenth.
    DngMessMan.SetStatus_Dry(30, 3, 2.9f);
    EXPECT_EQ(DngMessMan.mes, CDngMessageMan::kWaterLow);
    DngMessMan.Show(CDngMessageMan::kWeaponBroke, kFrames);
    EXPECT_EQ(readOn(), -1) << "what that tool had learned is gone";
}

void StandAt(const Vector& pos) { CharaMain.SetPosition(pos.x, pos.y, pos.z); }

// Most of it nobody would see otherwise.
TEST(DungeonMode, RingsOfChalkSayWhatTheyHaveDone) {
    static constexpr int kPoisons = 7, kOnlyChalk = 58;
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    run.Frames(20);
    const Vector hero = CharaMain.GetPosition();
    WEAPON_HAVE& tool = UserStatus->weapon[0][0];
    // Puts an armed ring of this kind under the hero and returns what is said within one frame.
    // The notice is cleared first, so an old one can't pass for the answer.
    const auto stepOn = [&](int kind) {
        DngMessMan.mes = -1;
        NowDngMap->traps[0] = {.pos = hero, .state = MAP_TRAP_CIRCLE::kArmed, .trapKind = kind};
        StandAt(hero);
        run.Frame();
        return DngMessMan.mes;
    };
    for (int kind = 0; kind < 10; kind++) {
        // A ring may change the tool, so each one gets a fresh knife.
        WepDataListToHaveCopy(Item::VineKnife, &tool);
        tool.durability = 20;
        const int said = stepOn(kind);
        if (kind == kPoisons) {
            EXPECT_TRUE(StatusErrCheck(kErrorPoison));
        } else {
            EXPECT_TRUE(said > 0 && said != kOnlyChalk) << kind;
        }
    }
    // The tool he starts with is left alone by the ring, and the notice says so.
    WepDataListToHaveCopy(GetDefaultWeaponNo(0), &tool);
    EXPECT_EQ(stepOn(0), kOnlyChalk);
}

TEST(DungeonMode, ThingsAreTakenWhereTheyLie) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    const MAP_ROOM& room = NowDngMap->layout.rooms[0];
    const Vector middle = CellCentre(room.x + 1, room.y + 1);
    NowDngMap->ClearContents();
    NowDngMap->SetTreasureBox(middle, Item::QuinceBalm, MAP_ITEM_BOX::kSmall);
    // Stands 12 in front of the box, near enough for it to be offered.
    StandAt({middle.x, 0, middle.z + 12, 1});
    run.Frame();
    EXPECT_EQ(Session.iventInfo, MAP_EVENT::kBox);
    EXPECT_LT(UserStatus->SearchItemIndexNo(Item::QuinceBalm), 0);
    PressUntilPlay(run);
    EXPECT_GE(UserStatus->SearchItemIndexNo(Item::QuinceBalm), 0);
    // The emptied box no longer offers anything at this place.
    EXPECT_EQ(NowDngMap->GetActiveIvent(CharaMain.GetPosition()), -1);

    // A trap that no script knows is none.
    EventPlace script;
    // The box below has trap 1, while the script has an entry for 2 alone. It must open as if it
    // had no trap.
    script.Load("entry 2 { }");
    NowDngMap->SetTreasureBox(middle, Item::MintWater, MAP_ITEM_BOX::kSmall, 1);
    StandAt({middle.x, 0, middle.z + 12, 1});
    run.Frame();
    PressUntilPlay(run);
    EXPECT_GE(UserStatus->SearchItemIndexNo(Item::MintWater), 0);

    // A piece is taken in passing, and never lies there again.
    const int before = UserStatus->GetAtraNum(0, 0);
    int32_t pieces[CDngStatusData::kPieceSlots];
    // Picks pieces that belong to this floor. Without at least one, pieces[0] would mean nothing.
    ASSERT_GT(BtAtraFloorCyoice(0, 0, pieces), 0);
    NowDngMap->SetAtraBoll({middle.x, 0, middle.z + 60, 1}, pieces[0]);
    StandAt({middle.x, 0, middle.z + 52, 1});
    run.Frame();
    PressUntilPlay(run);
    EXPECT_FALSE(NowDngMap->atraBalls[0].active);
    EXPECT_EQ(UserStatus->GetAtraNum(0, 0), before + 1);
}

TEST(DungeonMode, TheMirrorLeadsToTheOtherSideAndBack) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    const int code = NowDngMap->mapCode;
    // Monsters are cleared on each call because the other side has its own.
    const auto toMirror = [&run] {
        ClearMonsters();
        StandAt(NowEventMan->FindSwitch(kEventMirror)->pos);
        Press(run, kPadCross);
        run.Frames(120);
    };
    toMirror();
    EXPECT_FALSE(Session.BtUraDongeon) << "nothing to show it";
    UserStatus->GetItem(Item::CleanPlate, 0);
    toMirror();
    EXPECT_TRUE(Session.BtUraDongeon);
    EXPECT_EQ(NowDngMap, &UraDungeonMap);
    toMirror();
    // He arrives at the mirror itself, so the same press would otherwise send him straight back.
    EXPECT_TRUE(Session.BtUraDongeon) << "a blow of who has just arrived takes him back";
    const Vector mirror = NowEventMan->FindSwitch(kEventMirror)->pos;
    // Stepping away for two frames makes the mirror work again.
    StandAt({mirror.x, 0, mirror.z + 30, 1});
    run.Frames(2);
    toMirror();
    EXPECT_EQ(NowDngMap, &MainDungeonMap);
    // The same code shows that the first side is the floor he left and not a newly made one.
    EXPECT_EQ(NowDngMap->mapCode, code);
}

// In a fight the eye steps back. Behind the mirror it knows nothing of that.
TEST(DungeonMode, ThePictureComesBackFromAFight) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    UserStatus->GetItem(Item::CleanPlate, 0);
    const float usual = MainCamera.GetDistance();
    const Vector mirror = NowEventMan->FindSwitch(kEventMirror)->pos;
    // The first monster there is. If none is found, this is the number of slots, which the next
    // line rules out.
    const auto slot = std::ranges::find_if(MainMonstorUnit.slot, &MONSTOR_STATUS::IsThere) - MainMonstorUnit.slot;
    ASSERT_LT(slot, kMonsters);
    StandAt(mirror);
    for (int frame = 0; frame < 60; frame++) {
        const float angle = MainCamera.GetAngle();  // beside him, as one sees it
        // Set again in every frame, so that the monster neither calms down nor walks off.
        MainMonstorUnit.slot[slot].state = MONSTOR_STATUS::kAwake;
        MainMonstorUnit.slotModel[slot][0].SetPosition(mirror.x + 70 * std::cos(angle), 0,
                                                       mirror.z - 70 * std::sin(angle));
        run.Frame();
    }
    EXPECT_GT(MainCamera.GetDistance(), usual + 5);
    // Goes through the mirror while the camera is still drawn back.
    Press(run, kPadCross);
    run.Frames(60);
    EXPECT_TRUE(Session.BtUraDongeon);
    ClearMonsters();
    run.Frames(120);
    // Once nobody fights, the camera must find its usual distance by itself.
    EXPECT_NEAR(MainCamera.GetDistance(), usual, 0.5f);
}

class FixedFloors : public testing::TestWithParam<int> {};

// Visits each fixed floor of one dungeon; the parameter is the dungeon's number. Floors in the
// table count from 1, those in the game from 0.
TEST_P(FixedFloors, HaveTheirStairsAndPieces) {
    DungeonRun run(GetParam());
    Session.BtAllDrawFlag = 0;
    for (const DungeonRow::Fixed& fixed : ThisDungeon().fixed) {
        SCOPED_TRACE(fixed.text);
        const int floor = fixed.floor - 1;
        run.GoTo(floor);
        ASSERT_EQ(UserStatus->floor, floor);
        EXPECT_NE(NowDngMap->randomFloor, 1);
        EXPECT_EQ(NowDngMap->atraCount, UserStatus->GetMaxAtraNum(GetParam(), floor));
        EXPECT_TRUE(CharaMain.ground.onGround);
        ASSERT_TRUE(NowEventMan->FindSwitch(kEventOnward));
        EXPECT_TRUE(ThisDungeon().gateKeys.Has(static_cast<int16_t>(NowDngMap->gateKeyNo)));
        const FloorMonsters monsters = GetFloorMonsters(GetParam(), floor, 0);
        if (monsters.share[0].number == 0 && fixed.kind == DungeonRow::Fixed::kOrdinary) {
            // Ordinary floors whose first share is 0 hold twice the listed number of monsters.
            EXPECT_EQ(MainMonstorUnit.GetMonstorNum(), 2 * monsters.count);
        }
        if (fixed.kind != DungeonRow::Fixed::kRest) continue;
        EXPECT_EQ(MainMonstorUnit.GetMonstorNum(), 0);
        // A floor for resting has a part that heals. Standing on it must bring a life of 10 back
        // to full.
        const CDungeonParts* pump = std::ranges::find(NowDngMap->parts, 1, &CDungeonParts::healOn);
        UserStatus->life[0] = 10;
        StandAt(pump->offset[0]);
        run.Frames(60);
        EXPECT_EQ(UserStatus->life[0], UserStatus->maxLife[0]);
    }
}
// Whoever stands inside fights unseen and unhurt. Where it has fallen once, it still has its tune.
TEST_P(FixedFloors, KeepTheirGreatOnesAtArmsLength) {
    constexpr int kTuneOfGreatOnes = 170, kFirstHasFallen = 900;
    constexpr float kInside = 12;
    DungeonRun run(GetParam());
    Session.BtAllDrawFlag = 0;
    // With the flag set the great one counts as beaten before, and its tune must play all the
    // same.
    SaveData->SetGameFlag(kFirstHasFallen + GetParam(), 1);
    for (const DungeonRow::Fixed& fixed : ThisDungeon().fixed) {
        if (fixed.kind != DungeonRow::Fixed::kGreat) continue;
        SCOPED_TRACE(fixed.text);
        run.GoTo(fixed.floor - 1);
        EXPECT_EQ(SndGetBgmNo(), kTuneOfGreatOnes);
        const Vector place = MainMonstorUnit.slotModel[0][0].GetPosition();
        StandAt({place.x, 0, place.z - 100, 1});
        Session.BtAllDrawFlag = 1;  // where its body is shows when it is drawn
        float nearest = 100;
        for (int frame = 0; frame < 120; frame++) {
            // Held still for the whole walk, so the distance changes only through the hero. His
            // life is refilled so that he lasts.
            MainMonstorUnit.slot[0].stopTimer = 100;
            UserStatus->life[0] = UserStatus->maxLife[0];
            nearest = std::min(nearest, run.StepTo(place));
        }
        Session.BtAllDrawFlag = 0;
        EXPECT_LT(nearest, 90) << "he stands still";
        // Its body has to stop him outside this radius, however long he walks at it.
        EXPECT_GT(nearest, kInside);
    }
}

INSTANTIATE_TEST_SUITE_P(Dungeons, FixedFloors, testing::Range(0, kDungeons));

TEST(DungeonMode, AFloorForOneIsSoUntilItHasBeenCrossed) {
    constexpr int kForRuda = 13, kZoneOfMember = 11;
    DungeonRun run(1);
    Session.BtAllDrawFlag = 0;
    // Sets the dungeon's zones to -1, so that none is in force before he goes there.
    std::ranges::fill(UserStatus->limitZone[1], -1);
    UserStatus->partySize = 2;
    UserStatus->GetItem(Item::TackBellows, 0);
    run.GoTo(kForRuda);
    EXPECT_EQ(UserStatus->zone, 1);
    // The game has changed to the second member by itself, which is why the party was given two
    // above.
    EXPECT_EQ(UserStatus->member, 1);
    EXPECT_EQ(DngMessMan.mes, kZoneOfMember);
    EXPECT_EQ(std::ranges::count(NowDngMap->cells, kBlind, &MAPPARTS::part), 1) << "her way";
    constexpr int kHowToOpenBlinds = 61;
    ClearMonsters();
    StandAt(NowEventMan->FindSwitch(kEventSeal)->pos);
    run.Frames(2);
    EXPECT_EQ(DngMessMan.mes, kHowToOpenBlinds);

    run.GoTo(kForRuda + 1);
    // Moving on to the next floor ends the restriction, and coming back doesn't renew it.
    EXPECT_EQ(UserStatus->zone, -1);
    run.GoTo(kForRuda);
    EXPECT_EQ(UserStatus->zone, -1) << "now the pieces there can be taken";
}

// The tune of a fight stays on its floor, also where no fight has one.
TEST(DungeonMode, FightsAreNotHeardOnTheNextFloor) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    SaveData->SetGameFlag(900, 1);  // the great one has fallen
    // Repeats the change from quiet music to fight music until the quiet tune has faded below
    // half.
    for (int i = 0; i < 30; i++) {
        float music = 1, battle = 0;
        BtBattleMusic_Excg(10, &music, &battle);
        SndSetBgmVolf(music);
    }
    EXPECT_LT(SndGetBgmVol(), SndGetDefaultBgmVol() / 2);
    run.GoTo(ThisDungeon().floors - 1);
    EXPECT_EQ(SndGetBgmVol(), SndGetDefaultBgmVol());
}

// Each brings pictures along, and takes them away again.
TEST(DungeonMode, MembersCanChangeAsOftenAsTheyLike) {
    DungeonRun run(2);
    Session.BtAllDrawFlag = 0;
    UserStatus->partySize = 3;
    const auto countPictures = [&run] {
        // Ends with member 0 each time, so both counts are taken in the same state.
        for (const int member : {1, 2, 0}) selectChrUnit(member, 0);
        run.Frames(2);
        int count = 0;
        for (int i = 1; i < kTextureRecords; i++) count += !TexManager.GetTexture(i)->IsFree();
        return count;
    };
    // The first round loads what may stay. From then on a further round must not add a picture.
    const int before = countPictures();
    EXPECT_EQ(countPictures(), before);
}

// Where Osane joins, one of a door's bells glows for fire.
TEST(DungeonMode, ADoorWithBellsOpensForItsElement) {
    constexpr int kStoppedHours = 2, kRestFloor = 8;
    const Vector behind{800, 0, 320, 1};
    DungeonRun run(kStoppedHours);
    Session.BtAllDrawFlag = 0;
    UserStatus->partySize = kOsane + 1;
    UserStatus->GetItem(Item::HandBell, 0);
    EquipDefaultWeapon(kOsane);
    run.GoTo(kRestFloor);
    selectChrUnit(kOsane, 0);
    // Strikes the door with a weapon of this element and reports whether she gets to the other
    // side.
    const auto passesWith = [&](int element) {
        UserStatus->weapon[kOsane][0].mainElement = static_cast<int8_t>(element);
        // The element was changed in the record, and the weapon in use is made anew from it.
        ReloadWeapons();
        StandAt({660, 0, 320, 1});
        for (int i = 0; i < 200; i++) run.StepTo({668, 0, 320, 1});  // until she has breath for a blow
        // A few steps toward the door, so that she faces it when she strikes.
        for (int i = 0; i < 10; i++) run.StepTo(behind);
        Press(run, kPadCross);
        run.Frames(90);
        for (int i = 0; i < 200; i++) run.StepTo(behind);
        return CharaMain.GetPosition().x > behind.x - 20;
    };
    // The wrong element goes first: a door that is already open would let her through with either.
    EXPECT_FALSE(passesWith(kHoly));
    EXPECT_TRUE(passesWith(kFire));
}

TEST(DungeonMode, ABoxSaysWhereItOpens) {
    constexpr int kOpensAtItsLock = 45;
    DungeonRun run(0);
    Session.BtAllDrawFlag = 0;
    ClearMonsters();
    const Vector& hero = CharaMain.GetPosition();
    // The box lies 16 further along z, so he is on the side opposite to the one from which boxes
    // open in the test above.
    NowDngMap->SetTreasureBox({hero.x, hero.y, hero.z + 16, 1}, Item::Bread, MAP_ITEM_BOX::kSmall, 0);
    Press(run, kPadCross);
    EXPECT_EQ(DngMessMan.mes, kOpensAtItsLock) << "he stands behind it";
}

TEST(DungeonMode, AGateSaysWhatItWaitsFor) {
    constexpr int kElder = 3, kLacksKey = 40, kIsGuarded = 43;
    DungeonRun run(1);
    Session.BtAllDrawFlag = 0;
    // Stands at the way on for ten frames, checks that he is still on the same floor, and returns
    // what he is told.
    const auto stand = [&run] {
        const int floor = UserStatus->floor;
        StandAt(NowEventMan->FindSwitch(kEventOnward)->pos);
        run.Frames(10);
        EXPECT_EQ(UserStatus->floor, floor);
        return DngMessMan.mes;
    };
    EXPECT_EQ(stand(), kLacksKey);
    run.GoTo(kElder);
    UserStatus->GetItem(NowDngMap->gateKeyNo, 0);  // left over from another floor
    // The key alone doesn't open this gate while its guard is there.
    EXPECT_EQ(stand(), kIsGuarded);
}

// Who finds the key on the steps looks at it first, for as long as he likes.
TEST(DungeonMode, AStairWaitsUntilAFindHasBeenSeen) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    ClearMonsters();
    const Vector stair = NowEventMan->FindSwitch(kEventOnward)->pos;
    // Lays the key on the stair itself, so that finding it and leaving could fall into the same
    // moment.
    RandomItem.Set(stair, -1, NowDngMap->gateKeyNo);
    run.Frames(40);
    // Poison shows whether time really stands still: his life must not drop during the 400 frames.
    BtSetStatusErr(kErrorPoison);
    StandAt(stair);
    run.Frames(400);
    EXPECT_TRUE(BtActStatus.inScene);
    EXPECT_EQ(UserStatus->floor, 0);
    EXPECT_EQ(UserStatus->life[0], UserStatus->maxLife[0]);
    PressUntilPlay(run);
    run.Frames(60);
    EXPECT_EQ(UserStatus->floor, 1);
}

// Strikes about on the first floor, with the same luck each time. What is seen then.
std::vector<uint32_t> Visit(DungeonRun& run) {
    // Seed and pad start from the same state, without which two visits could never give equal
    // pictures.
    GameSrand(7);
    GamePad.Init();
    run.Enter();
    std::vector<uint32_t> seen;
    for (int frame = 0; frame < 150; frame++) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(frame % 20 < 2 ? kPadCross : 0), .ly = 60});
        // Tells how many frames are left until the next picture is taken: 1 at frame 15, then 30
        // at frame 16, counting down again.
        LookAtLast((45 - frame % 30) % 30 + 1);
        run.Frame();
        // Frames 15, 45, 75, 105 and 135, so five pictures in a row.
        if (frame % 30 == 15) seen.insert(seen.end(), ShownPicture().begin(), ShownPicture().end());
    }
    SetPadInput(0, {});
    return seen;
}

TEST(DungeonMode, NothingOfAVisitIsLeftInTheNext) {
    TakePictures();
    DungeonRun run;
    // Kept from before the first visit and put back before the second, so that both begin with the
    // same record.
    const CSaveData record = *SaveData;
    const std::vector<uint32_t> first = Visit(run);

    // From here on as much as possible is left unfinished: another floor, blows, poison, a pulsing
    // light, healing and an escape.
    run.GoTo(2);
    for (int frame = 0; frame < 50; frame++) Press(run, frame % 2 ? kPadCross : kPadSquare);
    BtSetStatusErr(kErrorPoison);
    PulseHeroLight(600, 1, 100, 0, 0);
    HealEffect.Set(CharaMain.GetPosition());
    BtEscape_Init();
    run.Frames(31);

    *SaveData = record;
    // Compared as one truth value, since EXPECT_EQ would try to print the pixels on a failure.
    EXPECT_TRUE(Visit(run) == first) << "another picture";
}

}  // namespace

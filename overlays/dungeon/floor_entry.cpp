#include <cstdio>

#include "battle/battle_frame.h"
#include "battle/battle_messages.h"
#include "battle/battle_music.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/floor_loading.h"
#include "dungeon/floor_view.h"
#include "dungeon/free_areas.h"
#include "dungeon/map_events.h"
#include "dungeon/member_change.h"
#include "dungeon_module.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "party/dungeon_finds.h"
#include "screens/name_tags.h"
#include "script/system_notices.h"
#include "sound/voices.h"

void DungeonMode::BtCleatRandomMap() {
    CDungeonMap& map = *NowDngMap;
    map.randomFloor = 1;
    map.freeAreas = GetFreeAreas(ThisDungeon());
    map.buildRandomMap(ThisDungeon().rooms, !Session.BtUraDongeon);
    map.buildEventData(UserStatus->floor, 1, !Session.BtUraDongeon);
    map.DrawMapCalc(1);
    NowEventMan->ClearPlaced();
    NowEventMan->SetupEvent(map, 1);
    map.FlushCheckMask();
}

void DungeonMode::BtCleatFreeMap() {
    CDungeonMap& map = *NowDngMap;
    map.randomFloor = 0;
    map.ClearContents();
    map.layout = {};
    map.lockDoor = {};
    map.FillCells();
    map.DrawGateKey();
    map.DrawMapCalc(0);
    NowEventMan->ClearPlaced();
    NowEventMan->SetupEvent(map, 0);
    map.FlushCheckMask();
}

void DungeonMode::BtLoadMonstor(int) { LoadMonsters(); }
void DungeonMode::BtArrengeMonstor() { ArrangeMonsters(); }

// Pieces that belong to a fixed floor lie in a row before its middle.
static void LayPieces(CDungeonMap& map) {
    int32_t list[CDngStatusData::kPieceSlots];
    const int count = BtAtraFloorCyoice(Session.selectMapNo, UserStatus->floor, list);
    const CDungeonEventData* arrival = NowEventMan->FindSwitch(kEventArrival);
    if (!arrival) return;
    for (int i = 0; i < count; i++) {
        const float aside = 30.0f * static_cast<float>(i) - 15.0f * static_cast<float>(count - 1);
        map.SetAtraBoll({arrival->pos.x + aside, 0, arrival->pos.z + 200, 1}, list[i]);
    }
}

// On some floors one thirsts, or tools forget. Others are for one member, who goes ahead.
static void SetZone() {
    UserStatus->zone = UserStatus->WhoWalksAlone();
    if (UserStatus->zone >= 0) return selectChrUnit(UserStatus->zone, 0);
    UserStatus->SetResLimmitZone();
}

// What is different on this floor, or one of the dungeon's remarks.
static void Greet() {
    static constexpr int kFirstRemark = 30;  // of ten, in each dungeon's messages
    static constexpr int kZoneSounds = 27;
    if (UserStatus->zone < 0) return DngMessMan.SetTobelMes(kFirstRemark);
    SndSPSeLoad(kZoneSounds);
    SndSPSePlay(kZoneSounds, -1);
    DngMessMan.LimmitZone();
}

void DungeonMode::EnterFloor(int floor) {
    const DungeonRow::Fixed* fixed = ThisDungeon().FindFixed(floor);

    Session.BtEquipMap = Session.BtEquipMasuisyou = 0;  // each floor has its own
    UserStatus->SetNowFloor(floor);
    UserStatus->ClearEventFlag();
    SetZone();
    ClearBattle();
    BtBattleMusic_Stop();  // floors of great ones never share the volume again
    ClearSystemMes();
    BtMapJumpLoad(fixed ? fixed->text : ThisDungeon().LookOf(floor).text);
    if (fixed) {
        BtCleatFreeMap();
        LayPieces(*NowDngMap);
    } else {
        BtCleatRandomMap();
    }
    if (!ThisDungeon().IsFixed(floor, DungeonRow::Fixed::kRest)) {
        LoadMonsters();
        ArrangeMonsters();
    }
    PlaceHero(kEventArrival);
    FloorTitleOn();
    Greet();
    MonsterNameInit(&nameTag, SystemMes);
    Appear();
    StartEvent(kOnArrival);
}

// Out of the dark.
void DungeonMode::Appear() {
    StartFloorSounds();
    phase = kPlays;
    fade.FadeInit(128);
    fade.FadeInStart(4);
}

// Through the mirror: other rooms of the same kind, in another light. The floor itself stays as it is.
void DungeonMode::ChangeSide() {
    ClearBattle();
    ClearMonsters();
    if (Session.BtUraDongeon) {
        Session.BtUraDongeon = 0;
        SetNowDungeonMap(MainDungeonMap);
        NowEventMan = &DngEventMan;
    } else {
        Session.BtUraDongeon = 1;
        UraDungeonMap = MainDungeonMap;
        UraEventMan = DngEventMan;
        SetNowDungeonMap(UraDungeonMap);
        NowEventMan = &UraEventMan;
        BtCleatRandomMap();
    }
    LoadMonsters();
    ArrangeMonsters();
    PlaceHero(kEventMirror);
    comesFromMirror = true;
    Appear();
}

void DungeonMode::PlaceHero(int event) {
    const CDungeonEventData* place = NowEventMan->FindSwitch(event);
    if (!place) return;
    walk.Place(place->pos, place->yaw);
    camera.Place();
}

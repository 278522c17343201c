#include <algorithm>
#include <cstdio>
#include <iterator>

#include "battle/battle_frame.h"
#include "battle/battle_messages.h"
#include "core/archive.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/floor_loading.h"
#include "dungeon/free_areas.h"
#include "dungeon/map_events.h"
#include "dungeon_module.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "party/dungeon_finds.h"
#include "screens/name_tags.h"
#include "script/system_notices.h"
#include "sound/voices.h"

static constexpr int kRooms[kDungeons] = {5, 5, 6, 6, 6, 7, 7};

void DungeonMode::BtCleatRandomMap() {
    const int dungeon = Session.selectMapNo;
    CDungeonMap& map = *NowDngMap;
    map.randomFloor = 1;
    map.freeAreas = GetFreeAreas(dungeon);
    map.buildRandomMap(kRooms[dungeon], !Session.BtUraDongeon);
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
    map.DrawMapCalc(0);
    NowEventMan->ClearPlaced();
    NowEventMan->SetupEvent(map, 0);
    map.FlushCheckMask();
}

void DungeonMode::BtLoadMonstor(int) { LoadMonsters(); }
void DungeonMode::BtArrengeMonstor() { ArrangeMonsters(); }

namespace {

// Floors that are always the same; all others of a dungeon are made of its kit.
struct FixedFloor {
    int dungeon, floor;  // from 0
    const char* name;
    bool hasMonsters;
};
constexpr FixedFloor kFixedFloors[] = {
    {0, 3, "d01wash", true}, {0, 7, "d01rest", false}, {0, 10, "d01hall", true}, {0, 14, "d01oven", true}};

}  // namespace

static const FixedFloor* FindFixedFloor(int dungeon, int floor) {
    const auto* found = std::ranges::find_if(
        kFixedFloors, [=](const FixedFloor& each) { return each.dungeon == dungeon && each.floor == floor; });
    return found == std::end(kFixedFloors) ? nullptr : found;
}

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

// What a dungeon's floors are made of: its own kit, or while it has none, that of the first.
static const char* FindKit(int dungeon) {
    static char kit[16];
    char path[32];
    std::snprintf(kit, sizeof kit, "d0%d", dungeon + 1);
    std::snprintf(path, sizeof path, "dun/%s.cfg", kit);
    return SearchFile(path) ? kit : "d01";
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
    const int dungeon = Session.selectMapNo;
    const FixedFloor* fixed = FindFixedFloor(dungeon, floor);

    Session.BtUraDongeon = 0;
    UserStatus->SetNowFloor(floor);
    UserStatus->zone = -1;
    UserStatus->SetResLimmitZone();
    ClearBattle();
    ClearSystemMes();
    BtMapJumpLoad(fixed ? fixed->name : FindKit(dungeon));
    if (fixed) {
        BtCleatFreeMap();
        LayPieces(*NowDngMap);
    } else {
        BtCleatRandomMap();
    }
    if (!fixed || fixed->hasMonsters) {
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
    Appear();
}

void DungeonMode::PlaceHero(int event) {
    const CDungeonEventData* place = NowEventMan->FindSwitch(event);
    if (place) walk.Place(place->pos, place->yaw);
}

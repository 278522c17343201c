#include <cstdio>

#include "battle/battle_frame.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/floor_loading.h"
#include "dungeon/free_areas.h"
#include "dungeon/map_events.h"
#include "dungeon_module.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"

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
    map.DrawMapCalc(0);
    NowEventMan->ClearPlaced();
    NowEventMan->SetupEvent(map, 0);
    map.FlushCheckMask();
}

void DungeonMode::BtLoadMonstor(int) { LoadMonsters(); }
void DungeonMode::BtArrengeMonstor() { ArrangeMonsters(); }

void DungeonMode::EnterFloor(int floor) {
    char name[16];
    std::snprintf(name, sizeof name, "d0%d", Session.selectMapNo + 1);
    UserStatus->SetNowFloor(floor);
    ClearBattle();
    UserStatus->zone = -1;
    BtMapJumpLoad(name);
    BtCleatRandomMap();
    LoadMonsters();
    ArrangeMonsters();
    PlaceHero(kDownStair);
    FloorTitleOn();
    phase = kPlays;
    fade.FadeInit(128);
    fade.FadeInStart(4);
}

// In front of a part, looking away from it.
void DungeonMode::PlaceHero(int part) {
    static constexpr float kInFront = 30;
    for (int i = 0; i < kFloorCells; i++) {
        if (NowDngMap->cells[i].part != part) continue;
        Vector place = CellCentre(i % kFloorSide, i / kFloorSide);
        place.z += kInFront;
        walk.Place(place, 0);
        return;
    }
}

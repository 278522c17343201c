/*
 * Keeps the party's place and its next trip. MapJump only notes a wish; ArriveAt makes a place
 * current and clears the wish, while the event stays set. Town names are built from the map number
 * and tried as files on the disc.
 */
#include "party/journey.h"

#include <cstdio>

#include "core/archive.h"
#include "party/save_data.h"

constinit JOURNEY Journey;
constinit int GameClearFlag = 0;
constinit int main_select_padrup = 0;

static bool countsPlayTime = true;

TownName NameOfTown(int map) {
    constexpr int kLastTown = 8, kBeforePlaces = 10;
    TownName name;
    const bool isTown = map <= kLastTown;
    // Map 0 gives "e01", 8 gives "e09" and 11 gives "s01".
    std::snprintf(name.text, sizeof name.text, "%c%02d", isTown ? 'e' : 's',
                  (isTown ? map + 1 : map - kBeforePlaces) % 100);
    return name;
}

bool IsTownOnDisc(int map) {
    for (const char* ending : {"cfb", "cfg"}) {
        char path[32];
        std::snprintf(path, sizeof path, "gedit/%s/mapinfo.%s", NameOfTown(map).text, ending);
        if (SearchFile(path)) return true;
    }
    return false;
}

void MapJump(int map, int event) {
    Journey.nextMap = map;
    Journey.event = event;
}

void ArriveAt(int map, int from) {
    Journey.map = map;
    Journey.oldMap = from;
    Journey.nextMap = kMapNone;
    // Outside the dungeons the last number stays.
    if (map >= kMapDungeon && map < kMapDungeonEnd) Journey.dungeon = map - kMapDungeon;
}

void PlayTimeCountFlag(int on) { countsPlayTime = on != 0; }

void CountPlayTime() {
    if (countsPlayTime) SaveData->AddPlayTime(1);
}

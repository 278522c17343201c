// The record of a game in progress.
//
// There is one, and the memory card stores it as it lies here: offsets, sizes and meanings are a file format. Numbers
// out of range are ignored: getters answer null or 0.
//
// Something new takes the place of reserved bytes, which are 0 in all games that have been kept: so these go on. Any
// other change needs a new kSaveVersion (save/formats.h), and refuses all older games.

#pragma once

#include <cstddef>
#include <cstdint>

#include "core/map_numbers.h"
#include "party/options.h"
#include "party/party_status.h"
#include "party/stock_item.h"

// The options as the memory card keeps them beside the games: three copies that must agree.
struct SV_CONFIG_SYS {
    int8_t option[3][kConfigOptions];
    int8_t unused[10];
};
static_assert(sizeof(SV_CONFIG_SYS) == 64);

// Where the menus were left.
struct CMenuCursor {
    int16_t forget;        // 0: the menus open where they were left
    int16_t position[10];  // by screen, like the next
    int16_t region[10];    // which part of the screen the cursor was in
    int16_t itemPage;

    void InitPos();
};

struct SV_FISHING_RANK {
    int32_t kind;
    float size;  // 0: no entry
    int32_t reserved[2];
};

struct SV_VILLAGER {
    int32_t flags;  // 2: has been talked to about the pieces
    int32_t reserved;
    int32_t talk;  // how far the talks have come
};

// One kind of part that a town can be built of.
struct SV_EDITPARTS_INFO {
    int32_t flags;    // 1: the completion event has been seen
    int16_t enabled;  // the player has it
    int16_t placed;
    int16_t count;    // how many the player has
    int16_t done[6];  // by element
    int16_t reserved;
};

// A part that stands in a town.
struct SV_PLACED_PARTS {
    int16_t kind;      // -1: the end of the list
    int16_t rotation;  // quarter turns
    float x, y, z;
};

struct SV_TOWN {
    int32_t requests;     // how many layout requests the town has
    int32_t request[24];  // met, by kind of part
    int32_t requestEvent;
    SV_EDITPARTS_INFO parts[24];
    SV_PLACED_PARTS placed[130];
    SV_VILLAGER villager[20];
};
static_assert(sizeof(SV_TOWN) == 3000);

class CSaveData {
public:
    static constexpr int kGameFlags = 8192;
    static constexpr int kMapFlags = 512;
    static constexpr int kChips = 128;

    int32_t config[kConfigOptions];
    int16_t charaName[kMembers][32];  // codes of the game's font; 0 ends a name
    int32_t map;                      // where the game goes on
    int32_t reserved0;                // -1
    float nowTime;                    // the clock: 0 up to 12, two hours each, from 10 o'clock
    int32_t playTime;                 // vertical blanks
    int32_t day;
    int32_t fishingPoint;
    SV_FISHING_RANK fishingRank[64];  // the largest first
    uint8_t reserved1[112];
    CMenuCursor menuCursor;
    SV_TOWN town[kTowns];
    int16_t chip[kTowns][kChips];  // found pieces of town parts; negative: none
    SV_VILLAGER subMapVillager[6];
    uint8_t reserved2[248];
    CDngStatusData dngStatus;
    CStockItem stockItem;
    uint32_t gameFlag[kGameFlags / 32];
    int32_t gameInt[32];
    uint32_t mapFlag[kMaps][kMapFlags / 32];
    uint32_t mapInitFlag[kMaps][kMapFlags / 32];
    int16_t visits[kMaps];
    int16_t quests[6];
    int32_t specialFish;
    int32_t allQuests;
    uint8_t reserved3[548];

    // The state of a new game, without the members' names.
    void Initialize();

    int32_t* GetConfigData() { return config; }
    CMenuCursor* GetMenuCursor() { return &menuCursor; }
    int16_t* GetCharaName(int member);
    CDngStatusData* GetDngStatus() { return &dngStatus; }
    CStockItem* GetStockItem() { return &stockItem; }

    void SetPlayTime(int time) { playTime = time; }
    void AddPlayTime(int time);  // up to what the record can hold
    int GetPlayTime() const { return playTime; }
    void SetNowTime(float time) { nowTime = time; }
    // Counts a day when the clock passes 8.5.
    void AddNowTime(float time);
    float GetNowTime() const { return nowTime; }
    void SetDay(int number);
    void AddDay(int days) { SetDay(day + days); }
    int GetDay() const { return day; }

    void SetFishingPoint(int points);
    void AddFishingPoint(int points) { SetFishingPoint(fishingPoint + points); }
    // A catch: takes the place of the smallest when the list is full.
    void SetFishingRank(int kind, float size);
    SV_FISHING_RANK* GetFishingRank(int index);

    SV_TOWN* GetGrdData(int townNumber);
    SV_EDITPARTS_INFO* GetEditPartsInfo(int townNumber, int kind);
    // The parts that stand in the town; `count` without the end of the list.
    SV_PLACED_PARTS* GetParts(int townNumber, int* count);
    // Towns have 20 villagers, some smaller maps one.
    SV_VILLAGER* GetGrdNPCData(int mapNumber, int villager);
    int16_t* GetElemData(int townNumber);
    // The player found a part, or a piece of one. 1 when that changed anything.
    int AtraPartsGet(int townNumber, int kind);
    int AtraChipGet(int townNumber, int chipNumber);

    int GetGameFlag(int flag) const;
    int SetGameFlag(int flag, int value);
    int GetGameIntFlag(int index) const;
    int SetGameIntFlag(int index, int value);
    int GetMapFlag(int mapNumber, int flag) const;
    int SetMapFlag(int mapNumber, int flag, int value);
    int GetMapInitFlag(int mapNumber, int flag) const;
    int SetMapInitFlag(int mapNumber, int flag, int value);

    // Count and answer the new number; adding 0 only reads. Dungeon 6 stands for all.
    int VisitMap(int mapNumber, int visitsMore);
    int QuestDungeon(int dungeon, int questsMore);

    void ConvertConfig(SV_CONFIG_SYS* out);
    // 0 and no change when the copies disagree.
    int InvertConfig(const SV_CONFIG_SYS* in);
};
static_assert(sizeof(CSaveData) == 78272);
static_assert(offsetof(CSaveData, map) == 456);
static_assert(offsetof(CSaveData, menuCursor) == 1616);
static_assert(offsetof(CSaveData, town) == 1660);
static_assert(offsetof(CSaveData, chip) == 19660);
static_assert(offsetof(CSaveData, subMapVillager) == 21196);
static_assert(offsetof(CSaveData, dngStatus) == 21516);
static_assert(offsetof(CSaveData, stockItem) == 57512);
static_assert(offsetof(CSaveData, gameFlag) == 66152);
static_assert(offsetof(CSaveData, mapFlag) == 67304);
static_assert(offsetof(CSaveData, visits) == 77544);
static_assert(offsetof(CSaveData, specialFish) == 77716);

// The one record. It starts as zeros: main initialises it.
extern CSaveData save_data;
extern CSaveData* SaveData;

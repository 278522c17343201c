/*
 * Holds the one save record and the methods that read and change it. Towns, parts, villagers and
 * flags are reached by number, and the range is checked before an array is touched. Lists in the
 * record have no stored length: a negative number or a size of 0 marks a free place, so Initialize
 * has to set the marks before anything is added. Options travel to and from the memory card
 * through ConvertConfig and InvertConfig.
 */
#include "party/save_data.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "core/numbers.h"
#include "party/town_tables.h"

constinit CSaveData save_data{};
// Both are set before any constructor of a static object runs, so such a constructor can already
// reach the record.
constinit CSaveData* SaveData = &save_data;

CDngStatusData& Party() { return SaveData->dngStatus; }
int Config(ConfigOption option) { return SaveData->config[option]; }
float SpeechSpeed() { return Config(kMessageSpeed) ? 0.6f : 0.3f; }

static constexpr int kMaxDay = 9998;
static constexpr int kMaxCount = 9999;
static constexpr float kClockEnd = 12;
// With two hours to a unit from 10 o'clock, 8.5 is 17 hours later: 3 at night.
static constexpr float kNewDay = 8.5f;

void CSaveData::AddPlayTime(int time) {
    playTime = static_cast<int32_t>(std::min<int64_t>(int64_t{playTime} + time, INT32_MAX));
}

// Flag 202 is bit 10 of word 6, as 202 = 6 * 32 + 10. The callers have checked the range.
static int GetBit(const uint32_t* words, int bit) { return words[bit / 32] >> (bit % 32) & 1; }
static void SetBit(uint32_t* words, int bit, int value) {
    const uint32_t mask = 1u << (bit % 32);
    words[bit / 32] = value != 0 ? words[bit / 32] | mask : words[bit / 32] & ~mask;
}

void CMenuCursor::InitPos() {
    std::ranges::fill(position, 0);
    std::ranges::fill(region, -1);
    region[0] = 4;
    region[2] = 6;
    region[3] = 0;
    itemPage = 0;
}

void CSaveData::Initialize() {
    std::memset(static_cast<void*>(this), 0, sizeof *this);
    reserved0 = -1;
    // Zero is a valid chip number and a valid kind of part, so empty places need -1 instead.
    for (auto& chips : chip) std::ranges::fill(chips, -1);
    for (SV_TOWN& block : town) {
        for (SV_PLACED_PARTS& parts : block.placed) parts.kind = -1;
    }
    dngStatus.Initialize();
    stockItem.Initialize();
}

int16_t* CSaveData::GetCharaName(int member) { return Within(member, kMembers) ? charaName[member] : nullptr; }

void CSaveData::AddNowTime(float time) {
    const float before = nowTime;
    nowTime += time;
    // Tested before the clock wraps: from 8 a step of 4.5 gives 12.5, which counts a day and then
    // becomes 0.5. From 11.9 a step of 0.2 counts none, as 8.5 was passed before.
    if (before < kNewDay && nowTime >= kNewDay) AddDay(1);
    // One turn at most is taken off or added, so a step has to be shorter than 12.
    if (nowTime >= kClockEnd) {
        nowTime -= kClockEnd;
    } else if (nowTime < 0) {
        nowTime += kClockEnd;
    }
}

void CSaveData::SetDay(int number) { day = std::clamp(number, 0, kMaxDay); }

void CSaveData::SetFishingPoint(int points) { fishingPoint = std::clamp(points, 0, kMaxCount); }

void CSaveData::SetFishingRank(int kind, float size) {
    auto place = std::ranges::find_if(fishingRank, [](const SV_FISHING_RANK& entry) { return entry.size <= 0; });
    // With no empty entry the smallest catch gives way, even to a smaller one.
    if (place == std::end(fishingRank)) place = std::ranges::min_element(fishingRank, {}, &SV_FISHING_RANK::size);
    place->kind = kind;
    place->size = size;
    // Sorted anew because the new entry went in wherever there was room; empty ones, with size 0,
    // end up last.
    for (auto* a = std::begin(fishingRank); a != std::end(fishingRank); a++) {
        for (auto* b = a + 1; b != std::end(fishingRank); b++) {
            if (b->size > a->size) std::swap(*a, *b);
        }
    }
}

SV_FISHING_RANK* CSaveData::GetFishingRank(int index) {
    if (!Within(index, std::size(fishingRank))) return nullptr;
    SV_FISHING_RANK* entry = &fishingRank[index];
    return entry->size > 0 && entry->kind >= 0 ? entry : nullptr;
}

SV_TOWN* CSaveData::GetGrdData(int townNumber) { return Within(townNumber, kTowns) ? &town[townNumber] : nullptr; }

SV_EDITPARTS_INFO* CSaveData::GetEditPartsInfo(int townNumber, int kind) {
    SV_TOWN* block = GetGrdData(townNumber);
    return block != nullptr && Within(kind, std::size(block->parts)) ? &block->parts[kind] : nullptr;
}

SV_PLACED_PARTS* CSaveData::GetParts(int townNumber, int* count) {
    SV_TOWN* block = GetGrdData(townNumber);
    if (block == nullptr) return nullptr;
    // A full list has no end mark: then the search stops at the end of the array and the count is
    // 130. For an unknown town `count` isn't written at all.
    auto end = std::ranges::find_if(block->placed, [](const SV_PLACED_PARTS& parts) { return parts.kind < 0; });
    *count = static_cast<int>(end - block->placed);
    return block->placed;
}

SV_VILLAGER* CSaveData::GetGrdNPCData(int mapNumber, int villager) {
    static constexpr int kSubMaps[] = {14, 23, 11, 19, 42, 38};
    static constexpr int kFirstSubMap = 11;
    if (mapNumber >= kFirstSubMap) {
        // The place in this list is the index of the entry: map 19 has entry 3. `villager` isn't
        // looked at here.
        const auto* found = std::ranges::find(kSubMaps, mapNumber);
        return found != std::end(kSubMaps) ? &subMapVillager[found - kSubMaps] : nullptr;
    }
    SV_TOWN* block = GetGrdData(mapNumber);
    return block != nullptr && Within(villager, std::size(block->villager)) ? &block->villager[villager] : nullptr;
}

int16_t* CSaveData::GetElemData(int townNumber) { return Within(townNumber, kTowns) ? chip[townNumber] : nullptr; }

int CSaveData::AtraPartsGet(int townNumber, int kind) {
    static constexpr int kLot = 5;
    SV_EDITPARTS_INFO* info = GetEditPartsInfo(townNumber, kind);
    const EDITPARTS_DATA* data = GetEditAtraPartsData(townNumber, kind);
    if (info == nullptr || data == nullptr) return 0;
    const bool owned = info->enabled != 0;
    if (data->lot > 0) {
        // The first find gives a lot of 5, later ones 5 more up to the kind's limit: with a limit
        // of 12 that makes 5, 10, 12.
        info->count = static_cast<int16_t>(owned ? std::min(info->count + kLot, data->count) : kLot);
    } else if (owned) {
        return 0;
    }
    info->enabled = 1;
    return 1;
}

int CSaveData::AtraChipGet(int townNumber, int chipNumber) {
    if (!Within(townNumber, kTowns) || chipNumber < 0) return 0;
    auto* place = std::ranges::find_if(chip[townNumber], [](int16_t number) { return number < 0; });
    if (place == std::end(chip[townNumber])) return 0;
    *place = static_cast<int16_t>(chipNumber);
    return 1;
}

int CSaveData::GetGameFlag(int flag) const { return Within(flag, kGameFlags) ? GetBit(gameFlag, flag) : 0; }

int CSaveData::SetGameFlag(int flag, int value) {
    if (Within(flag, kGameFlags)) SetBit(gameFlag, flag, value);
    // The answer is the value asked for, even where an unknown flag stored nothing.
    return value;
}

int CSaveData::GetGameIntFlag(int index) const { return Within(index, std::size(gameInt)) ? gameInt[index] : 0; }

int CSaveData::SetGameIntFlag(int index, int value) {
    if (Within(index, std::size(gameInt))) gameInt[index] = value;
    return value;
}

int CSaveData::GetMapFlag(int mapNumber, int flag) const {
    return Within(mapNumber, kMaps) && Within(flag, kMapFlags) ? GetBit(mapFlag[mapNumber], flag) : 0;
}

int CSaveData::SetMapFlag(int mapNumber, int flag, int value) {
    if (Within(mapNumber, kMaps) && Within(flag, kMapFlags)) SetBit(mapFlag[mapNumber], flag, value);
    return value;
}

int CSaveData::GetMapInitFlag(int mapNumber, int flag) const {
    return Within(mapNumber, kMaps) && Within(flag, kMapFlags) ? GetBit(mapInitFlag[mapNumber], flag) : 0;
}

int CSaveData::SetMapInitFlag(int mapNumber, int flag, int value) {
    if (Within(mapNumber, kMaps) && Within(flag, kMapFlags)) SetBit(mapInitFlag[mapNumber], flag, value);
    return value;
}

template <typename Counter>
static int Count(Counter& counter, int more) {
    // The limit fits an int16_t too, so the cast loses nothing there: 9998 and 5 more give 9999.
    counter = static_cast<Counter>(std::min(counter + more, kMaxCount));
    return counter;
}

int CSaveData::VisitMap(int mapNumber, int visitsMore) {
    return Within(mapNumber, kMaps) ? Count(visits[mapNumber], visitsMore) : 0;
}

int CSaveData::QuestDungeon(int dungeon, int questsMore) {
    // The total is a counter of its own; counting for one dungeon doesn't raise it.
    if (dungeon == static_cast<int>(std::size(quests))) return Count(allQuests, questsMore);
    return Within(dungeon, std::size(quests)) ? Count(quests[dungeon], questsMore) : 0;
}

void CSaveData::ConvertConfig(SV_CONFIG_SYS* out) {
    // These two options are in use elsewhere in the record and have to be fetched before the
    // copies are made.
    config[kMiniMapMode] = dngStatus.miniMapMode;
    config[kForgetMenuCursor] = menuCursor.forget;
    *out = {};
    for (auto& copy : out->option) {
        for (int i = 0; i < kConfigOptions; i++) copy[i] = static_cast<int8_t>(config[i]);
    }
}

int CSaveData::InvertConfig(const SV_CONFIG_SYS* in) {
    if (!std::ranges::equal(in->option[0], in->option[1]) || !std::ranges::equal(in->option[0], in->option[2]))
        return 0;
    std::ranges::copy(in->option[0], config);
    // These two choose an entry of a table.
    if (!Within(config[kMiniMapMode], 4)) config[kMiniMapMode] = 1;
    if (!Within(config[kLastSaveFile], 12)) config[kLastSaveFile] = 0;
    menuCursor.forget = static_cast<int16_t>(config[kForgetMenuCursor]);
    if (menuCursor.forget != 0) menuCursor.InitPos();
    // Comes after the range check, so the party gets the corrected mode.
    dngStatus.miniMapMode = config[kMiniMapMode];
    return 1;
}

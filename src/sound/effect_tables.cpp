/*
 * Holds the tables that turn the game's sound numbers into port, program and index, and fills in
 * each sound's line in the driver's effect table. The tables are built at compile time from runs
 * of consecutive sounds; SndInitSeTable() then looks up the lines through CSnd, so the effect
 * table must be loaded before it. The access functions hand out views of these same tables, and
 * EffectVolume() relies on the numbers found.
 */
#include "sound/effect_tables.h"

#include <algorithm>
#include <array>

#include "core/numbers.h"
#include "sound/driver.h"
#include "sound/effects.h"

// Sounds whose numbers and indices follow one another.
struct Run {
    int first;  // its place in the table
    int count;
    int port;
    int program;
    int index = 0;  // of the first sound
};

static consteval void AddRun(std::span<SND_SE_INFO> table, const Run& run) {
    for (int i = 0; i < run.count; i++) {
        // Number and index rise together: the run {26, 6, kStepPort, 38, 10} gives places 26 to 31
        // the indices 10 to 15. A run that goes past the end of its table doesn't compile.
        table[static_cast<size_t>(run.first + i)] = {.program = static_cast<int8_t>(run.program),
                                                     .index = static_cast<int8_t>(run.index + i),
                                                     .port = static_cast<int8_t>(run.port)};
    }
}

template <size_t Size>
static consteval std::array<SND_SE_INFO, Size> MakeTable(std::initializer_list<Run> runs) {
    std::array<SND_SE_INFO, Size> table;
    table.fill({});  // or GCC 12 leaves some of them zeros, which is a sound
    for (const Run& run : runs) AddRun(table, run);
    return table;
}

static consteval std::array<SND_SE_INFO, kEffectIds> MakeGeneralTable() {
    // Menus and notices; fire, water and weather.
    auto table = MakeTable<kEffectIds>({{0, 25, kMenuPort, 122}, {50, 27, kElementPort, 16}});
    // Footsteps.
    for (int kind = 0; kind < 16; kind++)
        AddRun(table, {kFootsteps + kFootstepNumbers * kind, 2, kStepPort, 21, 20 + 4 * kind});
    AddRun(table, {547, 1, kStepPort, 21, 67});  // into the water
    // Monsters, the larger ones first.
    for (int i = 0; i < 36; i++) AddRun(table, {601 + 38 * i, 38, kPlacePort, 53 + i});
    // The runs before end at 601 + 38 * 36 - 1 = 1968, so place 1969 stays empty. These reach 2596
    // and use programs 89 to 121, next to 53 to 88 above.
    for (int i = 0; i < 33; i++) AddRun(table, {1970 + 19 * i, 19, kPlacePort, 89 + i});
    return table;
}

// Not constexpr, because FindNumbers() writes into it at run time.
static constinit auto se_info = MakeGeneralTable();

static constinit std::array<SND_SE_INFO, 200> basic_se_info[] = {
    // Towns: doors; boxes, money and journeys.
    MakeTable<200>(
        {{8, 10, kStepPort, 38}, {26, 6, kStepPort, 38, 10}, {50, 1, kStepPort, 38, 16}, {53, 3, kStepPort, 38, 17}}),
    // Dungeons: doors, traps and bombs; fights; smiths; treasure.
    MakeTable<200>({{1, 17, kStepPort, 30},
                    {50, 13, kStepPort, 36},
                    {106, 2, kStepPort, 38, 20},
                    {121, 4, kStepPort, 44},
                    {164, 1, kStepPort, 44, 4},
                    {196, 1, kStepPort, 44, 5}}),
};

// Each set brings sounds of its own under the same program.
static constinit auto cap_se_info = MakeTable<100>({{0, 100, kPlacePort, 52}});
// Both ends belong to a range. Numbers in the gaps, such as 5 or 18, have no set, and SetEffects()
// gives an empty span for them.
static constexpr struct {
    int first, last;
} kSetTables[] = {{0, 4}, {10, 17}, {20, 22}, {25, 27}, {30, 32}, {35, 37}, {40, 42}, {45, 47}, {50, 65}};

static constinit std::array<SND_SE_INFO, 100> voice_info[] = {
    MakeTable<100>({{0, 53, kVoicePort, 23}}), MakeTable<100>({{0, 53, kVoicePort, 24}}),
    MakeTable<100>({{0, 53, kVoicePort, 25}}), MakeTable<100>({{0, 53, kVoicePort, 26}}),
    MakeTable<100>({{0, 53, kVoicePort, 27}}), MakeTable<100>({{0, 63, kVoicePort, 28}}),
    MakeTable<100>({{0, 6, kVoicePort, 29}}),
};

static constinit auto special_se_info = MakeTable<kSpecialSounds>({{0, kSpecialSounds, kSpecialPort, 124}});

std::span<SND_SE_INFO> GeneralEffects() { return se_info; }

std::span<SND_SE_INFO> BasicEffects(int table) {
    if (!Within(table, std::size(basic_se_info))) return {};
    return basic_se_info[table];
}

std::span<SND_SE_INFO> SetEffects(int table) {
    for (const auto& range : kSetTables) {
        // All sets share one table, so a change made through one span shows in the others.
        if (table >= range.first && table <= range.last) return cap_se_info;
    }
    return {};
}

std::span<SND_SE_INFO> VoiceEffects(int table) {
    if (!Within(table, std::size(voice_info))) return {};
    return voice_info[table];
}

std::span<SND_SE_INFO> SpecialEffects() { return special_se_info; }

static void FindNumbers(std::span<SND_SE_INFO> table) {
    for (SND_SE_INFO& info : table) {
        // Places that no run has filled have a negative program and are skipped. For a sound that
        // the effect table lacks, GetSeNo() gives -1, which EffectVolume() tests for.
        if (info.program >= 0) info.number = static_cast<int16_t>(CSnd.GetSeNo(info.program, info.index));
    }
}

void SndInitSeTable() {
    FindNumbers(se_info);
    for (auto& table : basic_se_info) FindNumbers(table);
    FindNumbers(cap_se_info);
    for (auto& table : voice_info) FindNumbers(table);
    FindNumbers(special_se_info);
}

int EffectVolume(const SND_SE_INFO& info, float factor) {
    // Without a line in the effect table the volume counts as 64. A factor of 0.5 then gives 32,
    // and a factor of 3 gives 192, which is cut to 127.
    const int own = info.number >= 0 ? CSnd.GetSeInfTbl()[info.number].volume : 64;
    return std::clamp(ToInt(static_cast<float>(own) * factor), 0, 127);
}

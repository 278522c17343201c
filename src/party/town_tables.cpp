#include "party/town_tables.h"

#include "core/numbers.h"
#include "party/save_data.h"

static constexpr int kEntries = 100;

static constexpr EDITPARTS_DATA EditPartsData[kTowns][kPartKinds] = {{
    {.count = 1,
     .group = 0,
     .msgNo = 0,
     .eventType = 1,
     .element = {{.id = 18, .names = {"taru"}},
                 {.id = 19, .names = {"entotu"}, .value = 12},
                 {.id = 20, .names = {"koya", "door2 -door1"}, .value = 12},
                 {.id = 52},
                 {.id = 40},
                 {.id = 54}}},
    {.count = 1,
     .group = 1,
     .msgNo = 1,
     .element = {{.id = 0, .names = {"saku"}},
                 {.id = 1, .names = {"light"}},
                 {.id = 4, .names = {"bessitu -e01h02_c", "door2 -door1"}},
                 {.id = 5, .names = {"vabel"}},
                 {.id = 43},
                 {.id = 42}}},
    {.group = 2, .msgNo = 2},
    {.group = 3, .msgNo = 3},
    {.group = 4, .msgNo = 4},
    {.group = 5, .msgNo = 5},
    {.group = 6, .msgNo = 6},
    {.group = 7, .msgNo = 7},
    {.group = 8, .msgNo = 8},
    {.count = 1, .group = 9, .msgNo = 9, .element = {{.id = 16, .names = {"hane"}}, {.id = 17, .names = {"hashigo"}}}},
    {.count = 1, .group = 9, .msgNo = 10, .element = {{.id = 16, .names = {"hane"}}, {.id = 17, .names = {"hashigo"}}}},
    {.count = 1, .group = 9, .msgNo = 11, .element = {{.id = 16, .names = {"hane"}}, {.id = 17, .names = {"hashigo"}}}},
    {.group = 12, .msgNo = 12},
    {.count = 10, .lot = 5, .group = 13, .msgNo = 13},
    {.count = 25, .lot = 10, .group = 14, .msgNo = 14},
    {.count = 20, .lot = 5, .group = 15, .msgNo = 15},
    {.count = 5, .group = 16, .msgNo = 16},
}};

static constexpr EDITATRA_DATA EditElementData[kTowns][kEntries] = {{{.picture = 0, .message = 0, .count = 1}}};

template <typename T, int Rows>
static const T* Find(const T (&table)[kTowns][Rows], int town, int row) {
    return Within(town, kTowns) && Within(row, Rows) ? &table[town][row] : nullptr;
}

const EDITPARTS_DATA* GetEditAtraPartsData(int town, int kind) { return Find(EditPartsData, town, kind); }
const EDITATRA_DATA* GetEditAtraData(int town, int entry) { return Find(EditElementData, town, entry); }
const EDITATRA_DATA* GetEditAtraChipData(int town, int chip) { return GetEditAtraData(town, chip + kFirstChip); }

/*
 * Looks up a town's parts, pieces and people in its row, after checking both numbers, so that
 * wrong ones end in null or nobody.
 */
#include "party/town_tables.h"

#include "core/map_numbers.h"
#include "core/numbers.h"
#include "party/town_rows.h"

const EDITPARTS_DATA* GetEditAtraPartsData(int town, int kind) {
    return Within(town, kTowns) && Within(kind, kPartKinds) ? &GetTownRow(town).part[kind] : nullptr;
}

const EDITATRA_DATA* GetEditAtraData(int town, int entry) {
    return Within(town, kTowns) && Within(entry, TownRow::kPieces) ? &GetTownRow(town).piece[entry] : nullptr;
}

// Chips count from 0 here: chip 5 is entry 45.
const EDITATRA_DATA* GetEditAtraChipData(int town, int chip) { return GetEditAtraData(town, chip + kFirstChip); }

const TOWN_PERSON& GetEditCharaData(int town, int person) {
    // Static, since a reference to it goes out.
    static constexpr TOWN_PERSON kNobody;
    return Within(town, kTowns) && Within(person, TownRow::kPeople) ? GetTownRow(town).person[person] : kNobody;
}

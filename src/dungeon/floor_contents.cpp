// What lies on a random floor: boxes, chalk rings, pieces of the town above.

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "party/dungeon_finds.h"

// A place on the floor. False: there is none, or something lies too near.
static bool TrySpot(CDungeonMap& map, Vector& spot) {
    static constexpr float kApart = 20;
    return map.SearchiDoPutArea(0, 0, kFloorSide, kFloorSide, spot) && map.IsSpotFree(spot, kApart);
}

// False: the floor is full.
static bool FindSpot(CDungeonMap& map, Vector& spot) {
    static constexpr int kTries = 1000;
    for (int tries = 0; tries < kTries; tries++) {
        if (TrySpot(map, spot)) return true;
    }
    return false;
}

static void PlaceBoxes(CDungeonMap& map, int floor, int pieces) {
    static constexpr float kSmallChance = 88;
    static constexpr int kTraps = 6;  // the first is none
    const int set = pieces == 0;
    const int boxes = RandomBelow(4) + 4;
    // Ends with 4 to 7 boxes, or after 100 refusals in all, so that a list without fitting things
    // can't hold it up for ever.
    for (int placed = 0, refused = 0; placed < boxes && refused < 100;) {
        Vector spot;
        if (!FindSpot(map, spot)) return;
        // The first two are small whatever the lot, because on a floor with pieces they hold the
        // plan and the lens instead of the thing that was drawn for them.
        const bool small = GameRandom.Percentage() < kSmallChance || placed < 2;
        int item = PresetSmallItemNo_Get(Session.selectMapNo, floor, set, small);
        if (small && pieces && placed < 2) item = placed == 0 ? Item::FloorPlan : Item::FloorLens;
        if (item == -1) {
            refused++;
            continue;
        }
        // Only large boxes get a trap number, from 0 to 5.
        map.SetTreasureBox(spot, item, small ? MAP_ITEM_BOX::kSmall : MAP_ITEM_BOX::kLarge,
                           small ? 0 : RandomBelow(kTraps));
        placed++;
    }
}

void CDungeonMap::buildEventData(int floor, int random, int pieces) {
    if (random != 1) return;
    PlaceBoxes(*this, floor, pieces);

    static constexpr int kTrapChance = 21;
    Vector spot;
    initTrapCircle();
    for (int i = 0; i < kTraps; i++) {
        // Unlike boxes and pieces, a ring gets a single try for its spot, so a crowded floor may
        // have fewer.
        if (RandomBelow(100) < kTrapChance && TrySpot(*this, spot)) SetupTrapCircle(spot);
    }

    if (!pieces) return;
    int32_t list[CDngStatusData::kPieceSlots];
    const int count = BtAtraFloorCyoice(Session.selectMapNo, floor, list);
    // The first piece that finds no spot ends the loop, and the rest of the list isn't placed.
    for (int i = 0; i < count && FindSpot(*this, spot); i++) SetAtraBoll(spot, list[i]);
}

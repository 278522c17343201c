/*
 * Holds two constant tables, of fish and of baits, and hands out their rows by number. A bait's
 * index joins them: FindBait turns an item number into it, GetBait gives the radius of that bait,
 * and a fish's appetite is read at the same place. So the rows of kBaitTable must keep the order
 * of the appetite columns, and those of kFishInfo the order of FishKind.
 */
#include "party/fish_table.h"

#include <algorithm>
#include <iterator>

#include "core/numbers.h"
#include "party/item_numbers.h"

// Length of the model, usual and largest size, points for them, and how much it likes each bait.
static constexpr FISH_INFO kFishInfo[kFishKinds] = {
    {17.0f, 10, 20, 20, 50, {1, 0, 0, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0, 0, 0}},                // Lantern Eel
    {19.5f, 8, 16, 10, 30, {0, 0.5f, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0.5f, 0.5f, 1}},     // Mill Dace
    {25.5f, 8, 19, 8, 25, {0, 0.5f, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 1, 0.5f, 0.5f, 0}},      // Flour Carp
    {35.4f, 12, 24, 30, 60, {0.5f, 0, 0, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0, 0, 1}},             // Ferry Pike
    {28.0f, 8, 16, 10, 40, {0, 0.5f, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0.5f, 0.5f, 1}},     // Slate Perch
    {21.0f, 10, 16, 200, 400, {0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0}, true},                    // Bell Trout
    {20.0f, 6, 12, 15, 40, {0, 1, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0.5f, 0.5f, 0.5f, 0}},     // Wick Loach
    {20.0f, 6, 10, 20, 50, {0, 0.5f, 1, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0.5f, 0.5f, 0.5f, 0}},     // Thimble Ruffe
    {1.0f, 1, 2, 1, 2, {}},                                                                      // Tadpole
    {21.0f, 8, 16, 100, 200, {0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0}},                           // Root Barbel
    {20.0f, 8, 16, 40, 80, {0, 0.5f, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0.5f, 1, 0.5f, 0.5f}},  // Spoon Bream
    {20.0f, 6, 12, 20, 40, {1, 0.5f, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0.5f, 0.5f, 0}},     // Rope Goby
    {15.0f, 6, 12, 10, 30, {1, 0.5f, 0.5f, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0.5f, 0.5f, 0}},     // Button Flounder
    {21.0f, 10, 20, 35, 70, {0, 0, 0, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0, 0, 0, 1}},                // Anchor Cod
    {21.0f, 8, 16, 15, 40, {0, 0, 0, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 1, 0.5f, 0.5f, 0}},           // Soot Tench
    {20.0f, 8, 20, 20, 40, {0, 0, 0, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0.5f, 1, 0.5f, 0}},           // Ash Grayling
    {20.0f, 8, 14, 20, 40, {0, 0, 0, 0.2f, 0.2f, 0.2f, 0, 0.2f, 0, 0.5f, 0.5f, 1, 1}},           // Ember Char
    {21.0f, 10, 30, 600, 1000, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0.5f, 0, 0, 0}, true},                // Old Forgetful
};

// A kind outside the table gets the first row, the Lantern Eel's, so the reference is good for any
// number.
const FISH_INFO& GetFishInfo(int kind) { return kFishInfo[Within(kind, kFishKinds) ? kind : 0]; }

// Column 6 of the appetites belongs to the Bitter Medlar, which only the Bell Trout takes: moving
// a row here would give that taste to another bait.
static constexpr Bait kBaitTable[kBaits] = {{Item::RiverShrimp, 50},  {Item::WickWorm, 25},    {Item::BurrBeetle, 25},
                                            {Item::SleepyPlum, 25},   {Item::GluePear, 25},    {Item::CrackQuince, 25},
                                            {Item::BitterMedlar, 25}, {Item::SaltSausage, 25}, {Item::CarrotEnd, 25},
                                            {Item::DoughBall, 25},    {Item::Mayfly, 25},      {Item::Cricket, 25},
                                            {Item::GlowGrub, 40}};

// The -1 that FindBait gives for other items would come back as the River Shrimp, so it has to be
// tested before.
const Bait& GetBait(int index) { return kBaitTable[Within(index, kBaits) ? index : 0]; }

int FindBait(int item) {
    const auto* row = std::ranges::find(kBaitTable, item, &Bait::item);
    // The distance from the table's start is the index: the Salt Sausage is found at 7, and
    // appetite[7] is how much a fish likes it.
    return row == std::end(kBaitTable) ? -1 : static_cast<int>(row - kBaitTable);
}

// What the rules know of each thing besides its values: demo/things.rows, as the build has turned it into a table.
//
// Rules ask the row what a thing is for; none compares a thing's number. A rule that needs a thing asks who has that
// role. Enumerators are the words of the text.

#pragma once

#include <cstdint>

#include "party/held_item.h"

// What a thing does that no other kind of thing does.
enum class ThingRole : int8_t {
    none,
    // On weapons
    mends,
    raises_level,
    saves_tool,  // at hand, it mends the one that would break
    // On members
    revives,
    larger_bag,
    more_life,
    more_water,
    quickens,   // for a few minutes
    wards_off,  // a few times
    // In a dungeon
    calls_next,  // who follows the fallen
    leads_home,
    shows_floor,
    shows_things,
    shows_road,
    gate_key,
    room_key,
    // In the bag
    melts,    // into the thing with the next number, and the last one into nothing
    withers,  // into the thing with the next number, where there is no ice beside it
    never_stored,
    notes,
};

// How something thrown comes down.
enum class Landing : int8_t { explodes, bursts, shines, hits };

// What only some weapons do or are: bits.
enum class WeaponTrait : uint8_t {
    sleeps = 0x1,            // until it is woken, it neither grows nor leaves
    only_one = 0x2,          // in the world: no shop has a second one
    shines_when_worn = 0x4,  // and is stronger then
    burns = 0x8,             // its fire needs an element
    twin = 0x10,             // who has one finds the next instead
    not_in_boxes = 0x20,
    last = 0x40,  // of its line
};

struct ThingRow {
    static constexpr int8_t kTreasure = -1;

    const char* model = "";  // in dun/item/main_data/; empty: none. Weapons have theirs elsewhere
    int16_t price = 2;
    int16_t sells = 1;
    // Of a hundred times that it could be found, so often it isn't. kTreasure: the dungeon says.
    int8_t rarity = 0;
    ThingRole role = ThingRole::none;
    int8_t look = 7;     // as it lies on the floor: a cell of the picture of drops
    int8_t member = -1;  // who alone can eat it
    int8_t raises = -1;  // the weapon's value that this fitting raises by its level
    Landing landing = Landing::explodes;
    int8_t strength = 0;  // of the landing: the element that bursts out, or how hard it hits
    uint8_t traits = 0;   // WeaponTrait
    int16_t name = 0;     // its message, for a weapon that the game leaves without one
    int8_t fish = 0;      // so many rare fish make it the next weapon; 0: it grows like others
};

// Numbers that nothing has give an empty row.
const ThingRow& GetThingRow(int thing);
inline bool HasRole(int thing, ThingRole role) { return GetThingRow(thing).role == role; }
inline bool HasTrait(int weapon, WeaponTrait trait) {
    return (GetThingRow(weapon).traits & static_cast<uint8_t>(trait)) != 0;
}
// The first thing that has it.
int16_t ThingFor(ThingRole role);

/*
 * Builds the table of dungeon rows and the shared box contents while compiling, from a text whose
 * words are calls to RowReader. Each "dungeon" word moves on to the next row, and the words after
 * it fill that row, so their order matters. A throw during the reading stops the build instead of
 * failing in play. At run time the finished table is only read, through GetDungeonRow and the
 * lookups of DungeonRow, which take floors from 0 while the rows hold them from 1.
 */
#include "party/dungeon_rows.h"

#include <algorithm>
#include <array>

#include "core/numbers.h"
#include "party/item_numbers.h"
#include "party/place_rows.h"

namespace {

using Fixed = DungeonRow::Fixed;

// A method for each word of the text.
class RowReader {
public:
    std::array<DungeonRow, kDungeons> rows{};
    BoxRow boxes;

    // The words from here to deep_coat_gives fill the boxes shared by all dungeons, so they don't
    // depend on the current row.
    constexpr void care(auto... things) { AddAll(boxes.care, things...); }
    constexpr void fittings(auto... things) { AddAll(boxes.fittings, things...); }
    constexpr void baits(auto... things) { AddAll(boxes.baits, things...); }
    constexpr void deeper(auto... things) { AddAll(boxes.deeper, things...); }
    constexpr void coat_wants(auto... things) { AddAll(boxes.coat.wants, things...); }
    constexpr void coat_gives(auto... things) { AddAll(boxes.coat.gives, things...); }
    constexpr void deep_coat_wants(auto... things) { AddAll(boxes.deepCoat.wants, things...); }
    constexpr void deep_coat_gives(auto... things) { AddAll(boxes.deepCoat.gives, things...); }

    // The right side of an assignment is evaluated first, so number has already moved on when
    // row() picks the row: the first call turns -1 into 0 and names row 0.
    constexpr void dungeon(const char* name) { row().name = (number++, name); }
    constexpr void home(int map) { row().home = map; }
    constexpr void floors(int count) { row().floors = count; }
    constexpr void rooms(int count) { row().rooms = count; }
    constexpr void look(int floor, const char* text) { row().looks.Add({OneOfItsOwn(floor), text}); }
    constexpr void fixed(int floor, const char* text) { Fix(floor, text, Fixed::kOrdinary); }
    constexpr void rest(int floor, const char* text) { Fix(floor, text, Fixed::kRest); }
    constexpr void great(int floor, const char* text) { Fix(floor, text, Fixed::kGreat); }
    constexpr void alone(int floor, int member) { row().alone.Add({OneOfItsOwn(floor), member}); }
    constexpr void zones(int draws, int amongFloors) {
        row().zoneDraws = draws;
        row().zoneFloors = amongFloors;
    }
    constexpr void house_numbers(auto... numbers) { AddAll(row().houseNumbers, numbers...); }

    constexpr void middle(int floor) { row().middle = floor; }
    constexpr void early(auto... kinds) { AddAll(row().early, kinds...); }
    constexpr void early_lots(int kind, int count) { row().earlyLots.Add({kind, count}); }
    constexpr void waits(int piece, int floor) { row().waiting.Add({piece, floor}); }
    // Adds one entry for each piece, all with the same floor: no_deeper(6, 3, 4) adds {3, 6} and
    // {4, 6}.
    constexpr void no_deeper(int floor, auto... pieces) { (row().soon.Add({pieces, floor}), ...); }
    constexpr void in_order(int onEachFloor) { row().inOrder = onEachFloor; }

    constexpr void gate_key(auto... things) { AddAll(row().gateKeys, things...); }
    constexpr void open_stair(int floor) { row().openStair = floor; }
    constexpr void room_key(int16_t thing) { row().roomKey = thing; }
    constexpr void mirror(int16_t thing) { row().mirror = thing; }
    constexpr void blinds(int firstFloor) { row().blindsFrom = firstFloor; }
    constexpr void bars(int member, int firstFloor, int from, int below) {
        row().bars.Add({member, firstFloor, from, below});
    }
    constexpr void fire_bell(int floor) { row().fireBell = floor; }

    constexpr void deep(int floor) { row().deep = floor; }
    constexpr void food(auto... things) { AddAll(row().food, things...); }
    constexpr void remedies(auto... things) { AddAll(row().remedies, things...); }
    constexpr void at_first(auto... things) { AddAll(row().atFirst, things...); }
    // The order counts: on this floor the first thing is the whole choice for a weapon box, and
    // those behind it are the choice for small boxes.
    constexpr void help(int floor, auto... things) {
        row().helpFloor = floor;
        AddAll(row().help, things...);
    }
    constexpr void tools(int firstTier, int lastTier, int lastOwner) {
        row().firstTier = firstTier;
        row().lastTier = lastTier;
        row().lastOwner = lastOwner;
    }
    constexpr void last(auto... things) { AddAll(row().last, things...); }
    constexpr void treasures(int rarity) { row().treasures = rarity; }
    constexpr void thirst(double speed) { row().thirst = static_cast<float>(speed); }
    constexpr void blasts(int strength) { row().blasts = strength; }

    constexpr void hears_shots(int floor) { row().hearsShots = floor; }
    constexpr void swarm(int floor) { row().swarm = floor; }
    constexpr void bare_doors() { row().bareDoors = true; }
    constexpr void finds_at_pumps() { row().findsAtPumps = true; }
    constexpr void loose_things() { row().looseThings = true; }
    constexpr void mist() { row().mist = true; }
    constexpr void house_fronts() { row().houseFronts = true; }
    constexpr void humming_blinds() { row().hummingBlinds = true; }
    constexpr void no_battle_music() { row().noBattleMusic = true; }

private:
    // Used for looks, fixed floors and lone members. Other words that take a floor, such as middle
    // or blinds, store it unchecked.
    constexpr int OneOfItsOwn(int floor) {
        if (floor > row().floors) throw "the dungeon has fewer floors: \"floors\" comes first, and says how many";
        return floor;
    }
    constexpr void Fix(int floor, const char* text, Fixed::Kind kind) {
        row().fixed.Add({OneOfItsOwn(floor), text, kind});
    }
    constexpr DungeonRow& row() { return rows[static_cast<size_t>(number)]; }
    // Adds the items in the order written. The cast lets item names and plain numbers share a
    // list, but it would also narrow a number too large for T without a word.
    template <typename T, int Most>
    static constexpr void AddAll(RowList<T, Most>& list, auto... items) {
        (list.Add(static_cast<T>(items)), ...);
    }

    // Stays -1 until the first "dungeon". A word for a row before that would index outside the
    // array, which can't be evaluated while compiling and so breaks the build.
    int number = -1;
};

consteval RowReader ReadRows() {
    using enum Item::Number;
    // The included text runs as statements of this function, with the item names in reach through
    // the using line above.
    RowReader in;
#include "party/dungeons.rows.inc"
    // Also catches a text with fewer dungeons than kDungeons, whose last rows would stay empty.
    for (const DungeonRow& row : in.rows) {
        if (row.floors == 0) throw "a dungeon without floors";
    }
    return in;
}
constexpr RowReader kText = ReadRows();
constexpr const std::array<DungeonRow, kDungeons>& kRows = kText.rows;

}  // namespace

// Bound while compiling, so other files can use it even in the set-up of their own globals.
constinit const BoxRow& Boxes = kText.boxes;

const DungeonRow& GetDungeonRow(int dungeon) {
    // An unknown number gives the nearest row, -1 the first one, so callers that must refuse such
    // numbers check them beforehand.
    return kRows[static_cast<size_t>(std::clamp(dungeon, 0, kDungeons - 1))];
}

int DungeonOfMap(int map) {
    const auto* row = std::ranges::find(kRows, map, &DungeonRow::home);
    // A dungeon's home map wins; any other map is looked up among the places. DungeonBelow turns a
    // negative answer into dungeon 0.
    return row != kRows.end() ? static_cast<int>(row - kRows.begin()) : GetPlaceRow(map).dungeon;
}
int DungeonBelow(int map) { return std::max(DungeonOfMap(map), 0); }

const Fixed* DungeonRow::FindFixed(int floor) const {
    // Asking for floor 4 finds the entry written as 5.
    const auto* found = std::ranges::find(fixed, floor + 1, &Fixed::floor);
    return found == fixed.end() ? nullptr : found;
}

bool DungeonRow::IsFixed(int floor, Fixed::Kind kind) const {
    const Fixed* found = FindFixed(floor);
    return found && found->kind == kind;
}

bool DungeonRow::MayHaveZone(int floor) const {
    // Ordinary fixed floors may still have a zone. The test is for below 0 because member 0 is a
    // valid answer of WhoAlone.
    return !IsFixed(floor, Fixed::kRest) && !IsFixed(floor, Fixed::kGreat) && WhoAlone(floor) < 0;
}

int DungeonRow::WhoAlone(int floor) const {
    const auto* found = std::ranges::find(alone, floor + 1, &Alone::floor);
    return found == alone.end() ? -1 : found->member;
}

// A look holds from its floor until the next one begins. With looks at 1, 6 and 11, floor 4 gets
// the first and floor 5 the second. The search stops at the first look that begins later, so looks
// must be written in rising order, and each dungeon needs at least one, as the first is returned
// without a check.
const DungeonRow::Look& DungeonRow::LookOf(int floor, int* number) const {
    int found = 0;
    while (found + 1 < looks.count && looks.item[found + 1].floor <= floor + 1) found++;
    if (number) *number = found;
    return looks.item[found];
}

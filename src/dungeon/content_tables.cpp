/*
 * Answers what a floor may hold, from constant tables looked up by dungeon number: where things
 * may lie, which items go into boxes and trades, and which pieces of towns can be found. The
 * functions keep no state; they return views of static tables or fill a list the caller owns.
 * GetBoxItems and GetItemRarity use the same item tables, so moving a number between them changes
 * both what boxes offer and how it is rated.
 */
#include <algorithm>
#include <array>
#include <initializer_list>
#include <iterator>

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "dungeon/floor_contents.h"
#include "party/item_tables.h"
#include "party/town_tables.h"

// Where things may lie.

using Rect = FREE_AREA::Rect;

static constexpr Rect kWayArea = {-2, -2, 2, 2};
static constexpr Rect kScreenSides[] = {{-8, -6, -4, 6}, {4, -6, 8, 6}};  // of one that runs north and south
static constexpr Rect kScreenEndSides[] = {{-8, 4, -4, 8}, {4, 4, 8, 8}};
static constexpr Rect kDoorSides[] = {{-8, 2, -4, 8}, {4, 2, 8, 8}};

// The second number says how many rectangles follow; the third runs from 0 to 3 through the
// variants of a wall or corner. The variants repeat one rectangle, so change all four together.
static constexpr FREE_AREA kRoomAndWays[] = {
    {kWay, 1, 0, {{-2, -4, 2, 4}}},
    {kWayBend, 1, 0, {kWayArea}},
    {kWayCross, 1, 0, {kWayArea}},
    {kWayJunction, 1, 0, {kWayArea}},
    {kWayEnd, 1, 0, {kWayArea}},
    {kRoomWall, 1, 0, {{-8, 0, 8, 8}}},
    {kRoomWall + 1, 1, 1, {{-8, 0, 8, 8}}},
    {kRoomWall + 2, 1, 2, {{-8, 0, 8, 8}}},
    {kRoomWall + 3, 1, 3, {{-8, 0, 8, 8}}},
    {kRoomCorner, 1, 0, {{3, 3, 8, 8}}},
    {kRoomCorner + 1, 1, 1, {{3, 3, 8, 8}}},
    {kRoomCorner + 2, 1, 2, {{3, 3, 8, 8}}},
    {kRoomCorner + 3, 1, 3, {{3, 3, 8, 8}}},
    {kRoomFloor, 1, 0, {{-8, -8, 8, 8}}},
};
static constexpr FREE_AREA kDoorsAndScreens[] = {
    {kRoomDoor, 2, 0, {kDoorSides[0], kDoorSides[1]}},
    {kRoomDoor + 1, 2, 1, {kDoorSides[0], kDoorSides[1]}},
    {kRoomDoor + 2, 2, 2, {kDoorSides[0], kDoorSides[1]}},
    {kRoomDoor + 3, 2, 3, {kDoorSides[0], kDoorSides[1]}},
    {kScreenEnd, 2, 0, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenEnd + 1, 2, 1, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenEnd + 2, 2, 2, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenEnd + 3, 2, 3, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenDoor, 2, 0, {kScreenSides[0], kScreenSides[1]}},
    {kScreenDoor + 1, 2, 1, {kScreenSides[0], kScreenSides[1]}},
    {kScreen, 2, 0, {kScreenSides[0], kScreenSides[1]}},
    {kScreen + 1, 2, 1, {kScreenSides[0], kScreenSides[1]}},
};
static constexpr FREE_AREA kPumpSide[] = {{kPump, 1, 0, {{-8, 4, 8, 8}}}};

// Joins tables while compiling. The result is as long as all of them together, and each copy
// starts where the one before ended, in the order of the arguments.
template <size_t... Sizes>
static constexpr auto Join(const FREE_AREA (&... tables)[Sizes]) {
    std::array<FREE_AREA, (Sizes + ...)> all{};
    auto end = all.begin();
    ((end = std::ranges::copy(tables, end).out), ...);
    return all;
}
static constexpr auto kAllAreas = Join(kRoomAndWays, kDoorsAndScreens);
static constexpr auto kMurkwellAreas = Join(kRoomAndWays, kDoorsAndScreens, kPumpSide);

// The spans view static tables and stay valid for the whole run. A number without a case of its
// own, even one out of range, gets the list with doors and screens.
std::span<const FREE_AREA> GetFreeAreas(int dungeon) {
    if (dungeon == 1 || dungeon == 5) return kRoomAndWays;
    if (dungeon == 6) return kMurkwellAreas;
    return kAllAreas;
}

// What lies in boxes.

int GetDeepFloor(int dungeon) {
    static constexpr int floorNum[kDungeons] = {8, 9, 9, 9, 8, 12, 50};
    return Within(dungeon, kDungeons) ? floorNum[dungeon] : 0;
}

namespace {

using Numbers = std::initializer_list<int16_t>;

// Each twice.
constexpr Numbers kFood[kDungeons] = {{145, 148},      {145, 146, 148, 155}, {146, 155, 174}, {146, 147, 149, 155},
                                      {147, 149, 170}, {147, 149, 170},      {147, 149, 170}};
constexpr Numbers kCures = {151, 153, 175, 176, 177, 177, 183};
constexpr Numbers kStrongCures = {150, 152, 154, 172};  // from dungeon 2 on
constexpr Numbers kFittings = {81,  82,  83,  84,  85,  91,  91,  91,  92,  93,  94,  94,  111, 112, 113, 114, 115,
                               116, 117, 118, 119, 120, 159, 160, 161, 162, 163, 164, 165, 166, 167, 168, 169};
constexpr int16_t kForMirror[kDungeons] = {224, 225, 226, 228, 229, 230, 231};
constexpr Numbers kBait = {186, 187, 188, 189, 190, 193, 197, 199};
constexpr Numbers kDeep = {95,  96,  97,  98,  99,  100, 101, 102, 103, 104, 105, 106, 132, 133, 134,
                           135, 136, 137, 138, 139, 140, 141, 178, 179, 180, 180, 181, 182, 182, 235};

// Tools by their tier, from 2 on.
constexpr Numbers kTools[] = {
    {262, 259, 260, 265, 301, 302, 304, 321},
    {283, 284, 290, 264, 270, 286, 291, 305, 310, 315, 316, 319, 328, 333, 344},
    {263, 266, 282, 269, 288, 287, 293, 306, 307, 311, 317, 318, 320,
     326, 327, 332, 334, 335, 342, 343, 349, 350, 358, 359, 374},
    {271, 274, 285, 267, 294, 272, 289, 292, 303, 308, 322, 323, 325,
     336, 337, 348, 351, 352, 353, 364, 365, 366, 367, 375, 368},
    {273, 275, 276, 309, 312, 324, 329, 338, 339, 340, 354, 355, 360, 370, 369, 371},
};
constexpr int kFirstTier = 2;
constexpr int kLastTier = 6;
constexpr int kGraftedFlame = 298;

void Add(ItemList& list, const Numbers& numbers, int times = 1) {
    for (; times > 0; times--) {
        for (const int16_t number : numbers) list.Add(number);
    }
}

bool Holds(const Numbers& numbers, int item) { return std::ranges::find(numbers, item) != numbers.end(); }

// Finds a tool's owner as the last entry of defWeapon that is not above the item, so that table
// must be sorted upwards and start no higher than the lowest tool. Dungeon 0 lets through owners 0
// and 1, dungeon 1 also owner 2.
void AddTools(ItemList& list, int dungeon, int tier) {
    if (tier < kFirstTier || tier > kLastTier) return;
    for (const int16_t item : kTools[tier - kFirstTier]) {
        const auto* owner = std::ranges::upper_bound(defWeapon, item) - 1;
        if (owner - defWeapon <= dungeon + 1) list.Add(item);
    }
}

}  // namespace

// A set other than 0 is filled like the deep part of the next dungeon; the last dungeon stands in
// for its own next. An unknown dungeon adds nothing.
void GetBoxItems(int dungeon, int floor, int set, ItemList& out) {
    if (!Within(dungeon, kDungeons)) return;
    static constexpr int kBeforeGoat = 10;  // the floor before the first great one's watch
    if (dungeon == 0 && floor == kBeforeGoat && set == 0) return Add(out, {148, 154, 176, 177, 262});

    bool deep = floor >= GetDeepFloor(dungeon);
    if (set != 0) {
        dungeon = std::min(dungeon + 1, kDungeons - 1);
        deep = true;
    }
    Add(out, kFood[dungeon], 2);
    Add(out, kCures);
    if (dungeon >= 2) Add(out, kStrongCures);
    Add(out, kFittings);
    out.Add(kForMirror[dungeon]);
    Add(out, kBait);
    if (deep) Add(out, kDeep);

    // Tier 6 is kept for the last dungeon, which gives nothing else. Dungeon 0 gives tier 2, and
    // when deep 2 and 3. Dungeon 3 gives 4 and 5 whether deep or not, because 6 is cut to 5.
    const int mostTier = dungeon == kDungeons - 1 ? kLastTier : kLastTier - 1;
    const int first = std::min(std::max(dungeon + 1, kFirstTier), mostTier);
    const int last = std::min(std::max(dungeon + 2, first) + deep, mostTier);
    for (int tier = first; tier <= last; tier++) AddTools(out, dungeon, tier);
    if (deep && dungeon == kDungeons - 1) out.Add(kGraftedFlame);
}

// The first match wins, so the order of the tests matters. Item 150 rates 20 from dungeon 2 on,
// but in dungeons 0 and 1 it falls through to 50.
int GetItemRarity(int dungeon, int item) {
    if (!Within(dungeon, kDungeons)) return 0;
    if (item == kGraftedFlame) return 98;
    if (item >= kFirstWeapon) return 40;
    if (Holds(kFood[dungeon], item)) return 0;
    if (Holds(kCures, item) || (dungeon >= 2 && Holds(kStrongCures, item))) return 20;
    if (Holds(kFittings, item) || item == kForMirror[dungeon]) return 70;
    if (Holds(kBait, item)) return 90;
    // Goes down from 90 in dungeon 0 to 72 in dungeon 6.
    if (Holds(kDeep, item)) return 90 - 3 * dungeon;
    return 50;
}

void GetTradeItems(int, bool deep, ItemList& wanted, ItemList& given) {
    if (deep) {
        Add(wanted, {147, 149, 154, 161, 162, 163, 164, 165});
        Add(given, {95, 96, 97, 98, 99, 100, 101, 102, 103, 104, 105, 106, 178, 180, 182});
    } else {
        Add(wanted, {148, 151, 159, 177});
        Add(given, {91, 92, 93, 94, 150, 235});
    }
}

// Pieces of towns.

namespace {

constexpr int kTip = 40;  // a thing's or a person's piece is its number and this
constexpr int kPerson = 40;

struct PiecePlace {
    int early;  // bits: kinds of parts that lie above the floor of rest, with all that belongs into them
    int split;  // a kind of which only the first lots do
    int lots;
};
constexpr int Bits(const Numbers& kinds) {
    int bits = 0;
    for (const int16_t kind : kinds) bits |= 1 << kind;
    return bits;
}
// Kinds are bit positions and have to stay below 31. A split of -1 matches no kind, since kinds
// count from 0. A split kind is left out of the early bits, so that its remaining lots count as
// late.
constexpr PiecePlace kPlaces[] = {
    {Bits({0, 1, 2, 3, 9, 10, 11, 12, 13}), 14, 4}, {Bits({0, 1, 2, 3, 8, 10, 11, 15, 16, 17}), -1, 0},
    {Bits({0, 1, 2, 3, 10, 12, 13}), -1, 0},        {Bits({0, 1, 2, 3, 8, 9, 10, 11}), 13, 1},
    {Bits({0, 3, 4, 5, 6, 7, 8, 13}), -1, 0},
};

// Those who are met on a floor of their own.
struct SetPiece {
    int dungeon, number, floor;
};
constexpr SetPiece kSetPieces[] = {{0, 94, 8}, {2, 86, 9}, {2, 90, 9}, {3, 88, 9}, {3, 89, 9}};

// Collects pieces in the caller's memory. The same number on the same floor only raises left; once
// the span is full, a new pair is dropped silently, while known pairs still grow.
class PieceList {
public:
    explicit PieceList(std::span<CDngStatusData::Piece> out) : out(out) {}

    void Add(int number, int floor, int pieces) {
        if (pieces <= 0) return;
        const auto known = std::ranges::find_if(
            out.first(count), [=](const auto& piece) { return piece.number == number && piece.floor == floor; });
        if (known != out.begin() + static_cast<std::ptrdiff_t>(count)) {
            known->left += pieces;
        } else if (count < out.size()) {
            out[count++] = {number, floor, pieces};
        }
    }

    std::span<CDngStatusData::Piece> out;
    size_t count = 0;
};

}  // namespace

// Turns a town's parts into pieces with the floor each is found on. Where only the side of the
// floor of rest is settled, -1 or -2 stands in for the floor. Returns how many entries were
// written, and 0 for a dungeon without a row in kPlaces.
int GetPieces(int dungeon, std::span<CDngStatusData::Piece> out) {
    static constexpr int kEarly = -1;
    static constexpr int kLate = -2;
    PieceList list(out);
    if (!Within(dungeon, static_cast<int>(std::size(kPlaces)))) return 0;
    const PiecePlace& place = kPlaces[dungeon];

    for (int kind = 0; const EDITPARTS_DATA* part = GetEditAtraPartsData(dungeon, kind); kind++) {
        if (part->count == 0) continue;
        const int depth = place.early >> kind & 1 ? kEarly : kLate;
        // Parts that come in lots count once per lot, rounded down: 6 parts in lots of 2 make 3
        // finds. In dungeon 0, 6 finds of kind 14 would become 4 early and 2 late.
        const int finds = part->lot > 0 ? part->count / part->lot : 1;
        const int early = kind == place.split ? std::min(place.lots, finds) : 0;
        list.Add(kind, kEarly, early);
        list.Add(kind, depth, finds - early);
        for (const EDITPARTS_ELEMENT& element : part->element) {
            if (element.id < 0) continue;
            const int number = element.id + kTip;
            // In dungeon 0 an element with id 54 is piece 94, which is tied to floor 8; one
            // without a floor of its own shares the depth of its part.
            const auto* own = std::ranges::find_if(
                kSetPieces, [=](const SetPiece& set) { return set.dungeon == dungeon && set.number == number; });
            list.Add(number, own == std::end(kSetPieces) ? depth : own->floor, 1);
        }
    }
    return static_cast<int>(list.count);
}

#include "dungeon/floor_contents.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "graphics/vecmath.h"

// The first floor with late pieces, from 1.
static constexpr int CenterFloorTbl[CDngStatusData::kPieceDungeons] = {8, 9, 9, 9, 8, 13};

static constexpr float kApart = 20;  // things lie so far from each other

static int CountWeapons(int item) {
    const int owner = UserStatus->CheckWeaponUser(item);
    if (!Within(owner, kMembers)) return 0;
    return static_cast<int>(std::ranges::count(UserStatus->weapon[owner], item, &WEAPON_HAVE::number));
}

// Weapons that the party has come more easily again: 303 needs a second one.
static int RarityNow(int dungeon, int item) {
    const int rarity = GetItemRarity(dungeon, item);
    const int held = item >= kFirstWeapon ? CountWeapons(item) : 0;
    return std::max(0, rarity - (held == 0 ? 0 : held == 1 ? 10 : 20));
}

int PresetSmallItemNo_Get(int dungeon, int floor, int set, int small) {
    static constexpr int kTries = 65535;
    ItemList all;
    GetBoxItems(dungeon, floor, set, all);
    ItemList list;
    for (int i = 0; i < all.count; i++) {
        if ((all.item[i] < kFirstWeapon) == (small != 0)) list.Add(all.item[i]);
    }
    if (list.count == 0) {
        std::printf("err itembox list \n");
        return -1;
    }
    for (int tries = 0; tries < kTries; tries++) {
        const int drawn = static_cast<int>(std::ceil(rnd() * static_cast<float>(list.count)));
        const int item = list.item[drawn >= list.count ? 0 : drawn];
        if (RandomBelow(100) > RarityNow(dungeon, item)) return item;
    }
    return -1;
}

void GetPieroItem(int dungeon, int, int* first, int* second) {
    static constexpr int kTries = 65535;
    ItemList lists[2];
    GetTradeItems(dungeon, UserStatus->floor >= GetDeepFloor(dungeon), lists[0], lists[1]);
    int* const out[2] = {first, second};
    for (int i = 0; i < 2; i++) {
        const ItemList& list = lists[i];
        *out[i] = list.item[0];
        for (int tries = 0; tries < kTries; tries++) {
            const int item = list.item[RandomBelow(list.count)];
            if (RandomBelow(100) <= GetItemRarity(dungeon, item)) continue;
            *out[i] = item;
            break;
        }
    }
}

int chkAtraFloor(int dungeon, int floor) {
    static constexpr int noEntryTbl[CDngStatusData::kPieceDungeons][5] = {{4, 8, 11}, {4, 9, 12}, {5, 9, 12},
                                                                          {5, 9, 13}, {4, 8, 11}, {19, 20, 21, 22, 23}};
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return 0;
    return std::ranges::find(noEntryTbl[dungeon], floor) == std::end(noEntryTbl[dungeon]);
}

// Marks a place on one of the floors from `first` on for a piece that is chosen there. Pieces beyond the room on these
// floors stay out.
static void DealPieces(int dungeon, int pieces, int first, int floors) {
    const auto hasRoom = [dungeon](int floor) {
        return UserStatus->GetMaxAtraNum(dungeon, floor) < CDngStatusData::kPieceSlots &&
               chkAtraFloor(dungeon, floor + 1);
    };
    for (; pieces > 0; pieces--) {
        bool any = false;
        for (int i = 0; i < floors; i++) any |= hasRoom(first + i);
        if (!any) return;
        int floor = first + RandomBelow(floors);
        while (!hasRoom(floor)) floor = first + RandomBelow(floors);
        UserStatus->SetGetAtra(dungeon, floor, CDngStatusData::kPieceToChoose);
    }
}

void BtAtraListMake(int dungeon) {
    static constexpr int kEarly = -1;
    static constexpr int kLate = -2;
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return;
    CDngStatusData::Piece(&list)[100] = UserStatus->piece[dungeon];
    // Pieces that were taken lose their number: only floors tell whether they have been dealt.
    const auto& slots = UserStatus->pieceSlot[dungeon];
    const bool dealt = std::ranges::any_of(
        slots, [](const auto& floor) { return std::ranges::any_of(floor, [](int slot) { return slot != -1; }); });
    if (dealt) return;

    for (CDngStatusData::Piece& piece : list) piece = {-1, 0, 0};
    const int count = GetPieces(dungeon, list);
    int early = 0;
    int late = 0;
    for (int i = 0; i < count; i++) {
        if (list[i].floor == kEarly) early += list[i].left;
        if (list[i].floor == kLate) late += list[i].left;
        if (list[i].floor > 0) UserStatus->SetGetAtra(dungeon, list[i].floor - 1, i);
    }
    const int centre = CenterFloorTbl[dungeon];
    DealPieces(dungeon, early, 0, centre - 1);
    DealPieces(dungeon, late, centre, maxFloorTbl[dungeon] - centre - 1);
}

int BtAtraFloorCyoice(int dungeon, int floor, int32_t (&list)[CDngStatusData::kPieceSlots]) {
    std::ranges::fill(list, -1);
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return 0;
    int32_t slots[CDngStatusData::kPieceSlots];
    std::ranges::fill(slots, -1);
    UserStatus->SetCopyAtraList(dungeon, floor, slots);
    CDngStatusData::Piece left[100];
    std::ranges::copy(UserStatus->piece[dungeon], left);
    const int depth = floor > CenterFloorTbl[dungeon] - 1 ? -2 : -1;
    const auto fits = [depth](const CDngStatusData::Piece& piece) {
        return piece.number >= 0 && piece.left > 0 && piece.floor == depth;
    };

    int count = 0;
    for (const int slot : slots) {
        if (slot >= 0) list[count++] = slot;
        if (slot != CDngStatusData::kPieceToChoose || std::ranges::none_of(left, fits)) continue;
        int record = RandomBelow(100);
        while (!fits(left[record])) record = RandomBelow(100);
        left[record].left--;
        list[count++] = record;
    }
    return count;
}

// A place on the floor where nothing lies yet. False: there is none.
static bool FindSpot(CDungeonMap& map, Vector& spot) {
    static constexpr int kTries = 1000;
    for (int tries = 0; tries < kTries; tries++) {
        if (map.SearchiDoPutArea(0, 0, kFloorSide, kFloorSide, spot) == 0) return false;
        if (map.IsSpotFree(spot, kApart)) return true;
    }
    return false;
}

static void PlaceBoxes(CDungeonMap& map, int floor, int pieces) {
    static constexpr int kFloorPlan = 233;
    static constexpr int kFloorLens = 234;
    static constexpr float kSmallChance = 88;
    static constexpr int kTraps = 6;  // the first is none
    const int set = pieces == 0;
    const int boxes = RandomBelow(4) + 4;
    for (int placed = 0, refused = 0; placed < boxes && refused < 100;) {
        Vector spot;
        if (!FindSpot(map, spot)) return;
        const bool small = GameRandom.Percentage() < kSmallChance || placed < 2;
        int item = PresetSmallItemNo_Get(Session.selectMapNo, floor, set, small);
        if (small && pieces && placed < 2) item = placed == 0 ? kFloorPlan : kFloorLens;
        if (item == -1) {
            refused++;
            continue;
        }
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
        if (RandomBelow(100) < kTrapChance && FindSpot(*this, spot)) SetupTrapCircle(spot);
    }

    if (!pieces) return;
    int32_t list[CDngStatusData::kPieceSlots];
    const int count = BtAtraFloorCyoice(Session.selectMapNo, floor, list);
    for (int i = 0; i < count && FindSpot(*this, spot); i++) SetAtraBoll(spot, list[i]);
}

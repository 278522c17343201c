// What the party receives, holds and loses.

#include <algorithm>
#include <cstdio>
#include <iterator>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/party_status.h"
#include "party/thing_rows.h"

static constexpr int kOrdinaryAttachments = CDngStatusData::kOrdinaryAttachments;
static constexpr int kOrdinaryWeapons = CDngStatusData::kOrdinaryWeapons;

// Things in the active slots count by the piece: one active slot with 5 of a kind adds 5, while a
// slot of the bag adds 1.
static int CountItems(const ITEM_PACK& pack, int slots) {
    int count = static_cast<int>(std::count_if(pack.number, pack.number + slots, IsItemNumber));
    for (int i = 0; i < ITEM_PACK::kActive; i++) {
        if (IsItemNumber(pack.active[i])) count += pack.activeCount[i];
    }
    return count;
}

static int ReceiveItem(CDngStatusData& party, int number) {
    if (HasRole(number, ThingRole::shows_road)) {  // noted, never carried
        party.worldMap = 1;
        // 0 means success here, not slot 0.
        return 0;
    }
    if (!GetItemData(number)) return -1;
    ITEM_PACK& pack = party.pack;
    // Anything below kFirstItem marks a free slot, both the -1 and the Item::Nothing that the
    // losing functions leave.
    const auto* free = std::ranges::find_if(pack.number, [](int held) { return held < kFirstItem; });
    if (free == std::end(pack.number)) return -1;

    int slot = static_cast<int>(free - pack.number);
    // Active pieces take up room too. With a capacity of 20, 17 things in the bag and 3 active
    // pieces, the next thing goes beyond the bag although three slots in it are free.
    if (CountItems(pack, ITEM_PACK::kSlots) + 1 > pack.capacity) {
        party.bagFull = 1;
        // One of the slots beyond the bag; what doesn't fit there either is lost.
        const int end = std::min(pack.capacity + ITEM_PACK::kBeyond, ITEM_PACK::kSlots);
        slot = pack.capacity;
        while (slot < end && pack.number[slot] >= kFirstItem) slot++;
        if (slot >= end) return -1;
    }
    pack.number[slot] = static_cast<int16_t>(number);
    pack.value[slot] = static_cast<int16_t>(ItemDataToHaveCopy(number));
    return slot;
}

static int ReceiveAttachment(CDngStatusData& party, int number, int level) {
    auto* free = std::ranges::find_if(party.attach, [](const auto& slot) { return slot.number < kFirstAttachment; });
    if (free == std::end(party.attach)) return -1;
    const int slot = static_cast<int>(free - party.attach);
    *free = NewAttachment(number, level);
    // Counted after the new one was stored, so it is included.
    const auto held = std::ranges::count_if(party.attach, IsAttachmentNumber, &ATTACH_LIST::number);
    if (held > kOrdinaryAttachments) party.bagFull++;
    return slot;
}

static int ReceiveWeapon(CDngStatusData& party, int number) {
    std::printf("get weapon!! %d\n", number);
    const int owner = party.CheckWeaponUser(number);
    if (owner < 0) return -1;
    // A weapon goes to the member who can use it, whoever found it.
    WEAPON_HAVE(&slots)[CDngStatusData::kWeaponSlots] = party.weapon[owner];
    auto* free = std::ranges::find_if(slots, [](const auto& slot) { return slot.number < kFirstWeapon; });
    if (free == std::end(slots)) return -1;
    WepDataListToHaveCopy(number, free);
    // The copy leaves the slot as it was when the table has no such weapon; the number then
    // doesn't match.
    if (free->number != number) return -1;
    const int slot = static_cast<int>(free - slots);
    // The lowest free slot was taken, so reaching this far means that all the ordinary ones are
    // full.
    if (slot >= kOrdinaryWeapons) party.bagFull = 1;
    return slot;
}

// The kind of thing is told by the range of its number, and the result is a slot in the array of
// that kind, or -1 when nothing was received. The level matters for attachments only.
int CDngStatusData::GetItem(int number, int level) {
    std::printf("GetITEM No === %d\n", number);
    if (IsItemNumber(number)) return ReceiveItem(*this, number);
    if (IsAttachmentNumber(number)) return ReceiveAttachment(*this, number, level);
    return number >= kFirstWeapon ? ReceiveWeapon(*this, number) : -1;
}

// 0: nothing stands in the way, 1: the bag is full, 2: the ordinary attachment slots are full.
// Weapons aren't checked and give 0.
int CDngStatusData::CheckItemGet(int number) const {
    const ThingRole role = GetThingRow(number).role;
    const bool usedAtOnce =
        role == ThingRole::shows_floor || role == ThingRole::shows_things || role == ThingRole::shows_road;
    if (usedAtOnce) return 0;
    if (IsItemNumber(number)) return CountItems(pack, ITEM_PACK::kMostCapacity) >= pack.capacity ? 1 : 0;
    if (!IsAttachmentNumber(number)) return 0;
    return std::all_of(attach, attach + kOrdinaryAttachments,
                       [](const auto& slot) { return IsAttachmentNumber(slot.number); })
               ? 2
               : 0;
}

// Clears the first slot with that number and no other. The active slots aren't searched.
int CDngStatusData::LostItem(int number) {
    auto* held = std::ranges::find(pack.number, number);
    if (held == std::end(pack.number)) return -1;
    const auto slot = held - pack.number;
    pack.number[slot] = -1;
    pack.value[slot] = 0;
    return static_cast<int>(slot);
}

// Takes the keys out of the whole pack at once, however many there are.
void CDngStatusData::LostGateKey() {
    for (int16_t& number : pack.number) {
        if (HasRole(number, ThingRole::gate_key) || HasRole(number, ThingRole::room_key)) number = Item::Nothing;
    }
}

// The index alone doesn't say where it belongs: for an item it can be an active slot or one of the
// bag, and CheckActItemSlot tells which. For a weapon it is a slot in a member's row.
int CDngStatusData::SearchItemIndexNo(int number) const {
    // The index of the first that holds the number.
    auto search = [number](const auto* slots, int count) {
        for (int i = 0; i < count; i++) {
            if (slots[i].number == number) return i;
        }
        return -1;
    };
    if (IsAttachmentNumber(number)) return search(attach, kOrdinaryAttachments);
    if (IsItemNumber(number)) {
        const int active = CheckActItemSlot(number);
        if (active >= 0) return active;
        // Things lying beyond the bag's capacity aren't found.
        const int16_t* end = pack.number + std::min<int>(pack.capacity, ITEM_PACK::kSlots);
        const int16_t* held = std::find(pack.number, end, number);
        return held != end ? static_cast<int>(held - pack.number) : -1;
    }
    if (number < kFirstWeapon) return -1;
    for (int who = 0; who < std::min<int>(partySize, kMembers); who++) {
        const int slot = search(weapon[who], kOrdinaryWeapons);
        if (slot >= 0) return slot;
    }
    return -1;
}

int CDngStatusData::CheckActItemSlot(int number) const {
    const auto* held = std::ranges::find(pack.active, number);
    return held != std::end(pack.active) ? static_cast<int>(held - pack.active) : -1;
}

int CDngStatusData::CheckWeaponUser(int number) const {
    if (number < kFirstWeapon || number >= kWeaponEnd) return -1;
    // Goes down from the last member to the first one whose weapons begin at or below the number.
    // A number between Tesk's first weapon and Osane's passes three rows and stops at 2, Tesk. The
    // first weapons must rise from row to row, and the first row's must not lie above
    // kFirstWeapon, or the loop would run below 0.
    int who = kMembers - 1;
    while (number < kMemberRows[who].firstWeapon) who--;
    return who;
}

// How many ordinary slots are filled for the member who uses this weapon, whatever weapons they
// hold; -1 when the number is no weapon.
int CDngStatusData::CheckWeaponRot(int number) const {
    const int who = CheckWeaponUser(number);
    if (who < 0) return -1;
    return static_cast<int>(std::count_if(weapon[who], weapon[who] + kOrdinaryWeapons,
                                          [](const auto& slot) { return slot.number >= kFirstWeapon; }));
}

// Points into the party's own record, so changes through it are kept. Null when the member or the
// equipped slot is out of range.
WEAPON_HAVE* CDngStatusData::EquippedWeapon(int who) {
    if (!Within(who, kMembers) || !Within(equipped[who], kWeaponSlots)) return nullptr;
    return &weapon[who][equipped[who]];
}

// 0 means that the member holds the weapon they came with; 1 stands for another one, and also for
// a member or slot out of range.
int CDngStatusData::CheckDefaultWeapon(int who) const {
    if (!Within(who, kMembers) || !Within(equipped[who], kWeaponSlots)) return 1;
    return weapon[who][equipped[who]].number == kMemberRows[who].firstWeapon ? 0 : 1;
}

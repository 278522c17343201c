// What the party receives, holds and loses.

#include <algorithm>
#include <cstdio>
#include <iterator>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/party_status.h"

static constexpr int kWorldMap = 238;  // noted, never carried
static constexpr int kOrdinaryAttachments = 40;
static constexpr int kOrdinaryWeapons = 10;

static bool IsItem(int number) { return number >= kFirstItem && number < kFirstWeapon; }
static bool IsAttachment(int number) { return number >= kFirstAttachment && number < kFirstItem; }

static int CountItems(const ITEM_PACK& pack, int slots) {
    int count = static_cast<int>(std::count_if(pack.number, pack.number + slots, IsItem));
    for (int i = 0; i < 3; i++) {
        if (IsItem(pack.active[i])) count += pack.activeCount[i];
    }
    return count;
}

static int ReceiveItem(CDngStatusData& party, int number) {
    ITEM_PACK& pack = party.pack;
    const auto* free = std::ranges::find_if(pack.number, [](int held) { return held < kFirstItem; });
    if (free == std::end(pack.number)) return -1;
    if (number == kWorldMap) {
        party.worldMap = 1;
        return 0;
    }

    const int found = static_cast<int>(free - pack.number);
    if (CountItems(pack, ITEM_PACK::kSlots) + 1 > pack.capacity) party.bagFull = 1;
    int slot = found;
    if (party.bagFull != 0) {
        // One of the slots beyond the bag; what doesn't fit there either is lost.
        const int end = std::min(pack.capacity + ITEM_PACK::kBeyond, ITEM_PACK::kSlots);
        slot = pack.capacity;
        while (slot < end && pack.number[slot] != -1) slot++;
        if (slot >= end) return found;
    }
    pack.number[slot] = static_cast<int16_t>(number);
    pack.value[slot] = static_cast<int16_t>(ItemDataToHaveCopy(number));
    return found;
}

static int ReceiveAttachment(CDngStatusData& party, int number, int level) {
    auto* free = std::ranges::find_if(party.attach, [](const auto& slot) { return slot.number < kFirstAttachment; });
    if (free == std::end(party.attach)) return -1;
    const int slot = static_cast<int>(free - party.attach);
    free->number = static_cast<int16_t>(number);
    SetAttachMentValue(number, slot, level);
    const auto held = std::ranges::count_if(party.attach, IsAttachment, &ATTACH_LIST::number);
    if (held > kOrdinaryAttachments) party.bagFull++;
    return slot;
}

static int ReceiveWeapon(CDngStatusData& party, int number) {
    std::printf("get weapon!! %d\n", number);
    const int owner = party.CheckWeaponUser(number);
    if (owner < 0) return -1;
    WEAPON_HAVE(&slots)[CDngStatusData::kWeaponSlots] = party.weapon[owner];
    auto* free = std::ranges::find_if(slots, [](const auto& slot) { return slot.number < kFirstWeapon; });
    if (free == std::end(slots)) return -1;
    WepDataListToHaveCopy(number, free);
    if (free->number != number) return -1;
    if (party.CheckWeaponRot(number) == kOrdinaryWeapons) party.bagFull = 1;
    return static_cast<int>(free - slots);
}

int CDngStatusData::GetItem(int number, int level) {
    std::printf("GetITEM No === %d\n", number);
    if (IsItem(number)) return ReceiveItem(*this, number);
    if (IsAttachment(number)) return ReceiveAttachment(*this, number, level);
    return number >= kFirstWeapon ? ReceiveWeapon(*this, number) : -1;
}

int CDngStatusData::CheckItemGet(int number) const {
    static constexpr int kMap = 233, kCrystal = 234;  // of the floor: used at once
    if (number == kMap || number == kCrystal || number == kWorldMap) return 0;
    if (IsItem(number)) return CountItems(pack, ITEM_PACK::kMostCapacity) >= pack.capacity ? 1 : 0;
    if (!IsAttachment(number)) return 0;
    return std::all_of(attach, attach + kOrdinaryAttachments,
                       [](const auto& slot) { return IsAttachment(slot.number); })
               ? 2
               : 0;
}

int CDngStatusData::LostItem(int number) {
    auto* held = std::ranges::find(pack.number, number);
    if (held == std::end(pack.number)) return -1;
    const auto slot = held - pack.number;
    pack.number[slot] = -1;
    pack.value[slot] = 0;
    return static_cast<int>(slot);
}

void CDngStatusData::LostGateKey() {
    static constexpr int kGateKeys[] = {195, 196, 198, 201, 202, 203, 204, 205, 206, 216, 217, 218, 219, 220, 221, 222};
    for (int16_t& number : pack.number) {
        if (std::ranges::count(kGateKeys, number) > 0) number = -1;
    }
}

int CDngStatusData::SearchItemIndexNo(int number) const {
    // The index of the first that holds the number.
    auto search = [number](const auto* slots, int count) {
        for (int i = 0; i < count; i++) {
            if (slots[i].number == number) return i;
        }
        return -1;
    };
    if (IsAttachment(number)) return search(attach, kOrdinaryAttachments);
    if (IsItem(number)) {
        const int active = CheckActItemSlot(number);
        if (active >= 0) return active;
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
    int who = kMembers - 1;
    while (number < defWeapon[who]) who--;
    return who;
}

int CDngStatusData::CheckWeaponRot(int number) const {
    const int who = CheckWeaponUser(number);
    if (who < 0) return -1;
    return static_cast<int>(std::count_if(weapon[who], weapon[who] + kOrdinaryWeapons,
                                          [](const auto& slot) { return slot.number >= kFirstWeapon; }));
}

int CDngStatusData::CheckDefaultWeapon(int who) const {
    if (!Within(who, kMembers) || !Within(equipped[who], kWeaponSlots)) return 1;
    return weapon[who][equipped[who]].number == defWeapon[who] ? 0 : 1;
}

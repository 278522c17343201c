/*
 * Sorts the bag and the attachments by group and number, and moves the members' weapons up over
 * gaps. Sort in the header compares slots through LiesBehind, which asks RankOf, and exchanges
 * them through the caller's function. When a pass moves nothing, TurnGroups puts another group
 * first and Sort tries again. The group that leads is kept between calls.
 */
#include "party/tidy_up.h"

#include <algorithm>
#include <utility>

#include "party/item_tables.h"
#include "party/party_status.h"

int GetAttachKind(int item) {
    static constexpr struct { int first, last; } kGroups[] = {{81, 90}, {91, 95}, {96, 109}, {111, 121}};
    const auto* group =
        std::ranges::find_if(kGroups, [item](const auto& run) { return item >= run.first && item <= run.last; });
    // Without a match the search ends behind the last run: 85 gives 1, 100 gives 3, and 110, which
    // is in no run, gives 4 + 1 = 5.
    return static_cast<int>(group - kGroups) + 1;
}

int CTidyUp::Groups() const { return what == kItems ? kItemClasses : 5; }

// Where its group comes; gaps are last, and spare items lie behind them.
int CTidyUp::RankOf(int item) const {
    const int groups = Groups();
    int group = 0;
    if (what == kItems) {
        if (item < kFirstItem) return groups;
        const ITEM_LIST* data = GetItemData(item);
        if (data == nullptr) return 0;
        group = data->itemClass;
        if (group == kSpare) return groups;
    } else {
        if (item < kFirstAttachment) return groups;
        group = GetAttachKind(item);
        // Kind 5 shares rank 0 with the leading group and is mixed with it by number. Only while
        // first is 0 does it stand alone in front.
        if (group >= groups) return 0;
    }
    // Counts round from the leading group: of 5 groups with first = 2, group 2 gets 0 and group 1
    // gets 4.
    return (group - first + groups) % groups;
}

// Equal things aren't behind each other. If they were, Sort would always report a move and the
// groups would never turn. Gaps and spare items have the same rank, and the lower number puts gaps
// ahead.
bool CTidyUp::LiesBehind(int a, int b) const { return std::pair(RankOf(a), a) > std::pair(RankOf(b), b); }

void CTidyUp::TurnGroups() {
    first = (first + 1) % Groups();
    if (first == 0 && what == kItems) first = 1;
}

int SeitonItemBoard(ITEM_PACK* pack) {
    static constinit CTidyUp tidyUp(CTidyUp::kItems);
    if (pack == nullptr) return 0;
    return tidyUp.Sort(
        std::min<int>(pack->capacity, ITEM_PACK::kMostCapacity), [pack](int slot) { return pack->number[slot]; },
        [pack](int a, int b) {
            std::swap(pack->number[a], pack->number[b]);
            std::swap(pack->value[a], pack->value[b]);
        });
}

int SeitonAttachBoard(ATTACH_LIST* list) {
    static constinit CTidyUp tidyUp(CTidyUp::kAttachments);
    if (list == nullptr) return 0;
    return tidyUp.Sort(
        CDngStatusData::kOrdinaryAttachments, [list](int slot) { return list[slot].number; },
        [list](int a, int b) { std::swap(list[a], list[b]); });
}

void CloseGapsBetweenTools(CDngStatusData& party) {
    for (int who = 0; who < kMembers; who++) {
        int next = 0;
        for (int slot = 0; slot < CDngStatusData::kOrdinaryWeapons; slot++) {
            if (!IsWeaponNumber(party.weapon[who][slot].number)) continue;
            // All slots from next up to this one are empty here, so the swap moves the gap back
            // and keeps the order. Weapons in 0 and 2 end in 0 and 1, and equipped goes from 2 to
            // 1.
            if (slot != next) {
                std::swap(party.weapon[who][slot], party.weapon[who][next]);
                if (party.equipped[who] == slot) party.equipped[who] = static_cast<int8_t>(next);
            }
            next++;
        }
    }
}

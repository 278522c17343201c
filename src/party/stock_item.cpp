/*
 * Looks up, finds room in and sorts the pages of the storage. The numbers of things tell their
 * kind, attachments lowest and weapons highest, and SearchSpace treats a number below its page's
 * first one as an empty slot, which the search for room builds on.
 */
#include "party/stock_item.h"

#include <algorithm>
#include <utility>

#include "party/tidy_up.h"

static constexpr int kItemEnd = 256;  // the last ordinary item can't be stored

void CStockItem::Initialize() { *this = {}; }

int CStockItem::SearchSpace(int slot, int page) const {
    int held = 0;
    if (page == kItemPage && number[slot] >= kFirstItem && number[slot] < kItemEnd) held = number[slot];
    if (page == kWeaponPage && weapon[slot].number >= kFirstWeapon) held = weapon[slot].number;
    if (page == kAttachmentPage && attach[slot].number >= kFirstAttachment) held = attach[slot].number;
    return held;
}

int CStockItem::GetNowModeSpace(int page) const {
    const int slots = page == kItemPage ? kItems : page == kWeaponPage ? kWeapons : kAttachments;
    for (int slot = 0; slot < slots; slot++) {
        if (SearchSpace(slot, page) == 0) return slot;
    }
    return -1;
}

int CStockItem::SearchItem(int item) const {
    auto holds = [item](const auto& entry) { return entry.number == item; };
    // The ranges are tested from the top, so a number that reaches a line is below the ranges
    // before it.
    if (item >= kFirstWeapon) return std::ranges::any_of(weapon, holds);
    if (item >= kFirstItem) return item < kItemEnd && std::ranges::count(number, item) > 0;
    return item >= kFirstAttachment && std::ranges::any_of(attach, holds);
}

void CStockItem::SeitonItem() {
    static constinit CTidyUp tidyUp(CTidyUp::kItems);
    tidyUp.Sort(
        kItems, [this](int slot) { return number[slot]; },
        [this](int a, int b) {
            // Number and value lie in separate arrays and have to move together, or an item would
            // take over another's value.
            std::swap(number[a], number[b]);
            std::swap(value[a], value[b]);
        });
}

void CStockItem::SeitonAttach() {
    static constinit CTidyUp tidyUp(CTidyUp::kAttachments);
    tidyUp.Sort(
        kAttachments, [this](int slot) { return attach[slot].number; },
        [this](int a, int b) { std::swap(attach[a], attach[b]); });
}

/*
 * Tells from a thing's number what kind it is, how it looks and is called, and which row holds its
 * data. CommonItems has an entry for each number from 81 to 376, and GetCommonItemInfo looks there
 * after turning old weapon numbers into new ones. Find takes kind and index from that entry to
 * pick a row of ThingTables, and the questions about weapons build on GetWeaponData. A number out
 * of range ends as null in GetCommonItemInfo, which its callers turn into their own answer for
 * nothing.
 */
#include "party/item_tables.h"

#include <algorithm>
#include <cstdio>

#include "core/numbers.h"
#include "party/item_tables_local.h"
#include "party/thing_rows.h"

namespace {

constexpr int kNoItem = 256;  // between items and weapons

// Names of weapons lie in the order in which they were made up.
constexpr struct {
    // Runs must stay in rising order, since the search takes the first whose last number isn't
    // below the item. 300 falls into 299 to 309 and gets 21 + 300 - 299 = 22; 330 lies between two
    // runs and gets 0.
    int16_t first, last, message;
} kWeaponNames[] = {
    {257, 276, 1},  {277, 294, 256}, {295, 298, 284}, {299, 309, 21},  {310, 311, 274}, {312, 313, 288},
    {314, 326, 33}, {327, 328, 276}, {329, 329, 290}, {331, 342, 46},  {343, 344, 278}, {345, 345, 291},
    {347, 358, 58}, {359, 360, 280}, {363, 373, 70},  {374, 375, 282},
};

constexpr ComItemInfo Describe(int item) {
    constexpr int kFirstIconOfItems = 3;
    constexpr int kFirstIconOfAttachments = 120;
    constexpr int kIconsBeforeTheTurn = 48;  // attachments fill the sheet's end, the last three its start

    if (item >= kFirstWeapon) {
        const int index = item - kFirstWeapon;
        const auto* names = std::ranges::find_if(kWeaponNames, [item](const auto& run) { return item <= run.last; });
        const bool named = names != std::end(kWeaponNames) && item >= names->first;
        const int message = named ? names->message + item - names->first : 0;
        return {ComItemInfo::kWeapon, static_cast<int16_t>(index), static_cast<int16_t>(index),
                static_cast<int16_t>(message)};
    }
    const int index = item - kFirstAttachment;
    const auto message = static_cast<int16_t>(item == kNoItem ? -1 : item);
    if (item >= kFirstItem) {
        return {ComItemInfo::kItem, static_cast<int16_t>(index),
                static_cast<int16_t>(item - kFirstItem + kFirstIconOfItems), message};
    }
    // Attachment 128 has index 47 and icon 167; 129 has index 48 and begins again at icon 0, so
    // that 131 ends at 2.
    const int icon = index < kIconsBeforeTheTurn ? index + kFirstIconOfAttachments : index - kIconsBeforeTheTurn;
    return {ComItemInfo::kAttachment, static_cast<int16_t>(index), static_cast<int16_t>(icon), message};
}

constexpr auto CommonItems = [] {
    std::array<ComItemInfo, kWeaponEnd - kFirstAttachment> list{};
    for (size_t i = 0; i < list.size(); i++) list[i] = Describe(static_cast<int>(i) + kFirstAttachment);
    return list;
}();

// The row of something of that kind, in a table that begins with that index.
template <typename T, size_t Rows>
const T* Find(const std::array<T, Rows>& table, int item, ComItemInfo::Kind kind, int first = 0) {
    const ComItemInfo* info = GetCommonItemInfo(item);
    // The kind must be tested too, because attachments and items share one count. Some numbers
    // have an entry but no row: 131 has index 50 in a table of 50, and 256 has 175 - 51 = 124 in
    // one of 124, so both give null.
    if (info == nullptr || info->kind != kind || !Within(info->index - first, Rows)) return nullptr;
    return &table[static_cast<size_t>(info->index - first)];
}

// Old weapon numbers, in runs.
constexpr struct {
    int first, last, now;
} kOldWeapons[] = {{1, 20, 257}, {21, 32, 299}, {33, 45, 314}, {46, 57, 331}, {58, 69, 347}, {70, 80, 363}};

}  // namespace

const ComItemInfo* GetCommonItemInfo(int item) {
    const int index = TransWepNo(item) - kFirstAttachment;
    return Within(index, CommonItems.size()) ? &CommonItems[static_cast<size_t>(index)] : nullptr;
}

int GetCommonItemDataMsg(int item) {
    const ComItemInfo* info = GetCommonItemInfo(item);
    // A message of 0 marks a weapon between the runs of names; its own row has the number then.
    return !info ? 0 : info->message ? info->message : GetThingRow(item).name;
}

int GetCommonItemDataSystemMsg(int item) { return GetCommonItemDataMsg(item) + 100; }
int GetWeaponMsgNo2(int item) { return GetCommonItemDataMsg(item); }

const ITEM_LIST* GetItemData(int item) {
    return Find(ThingTables.items, item, ComItemInfo::kItem, kFirstItem - kFirstAttachment);
}
const ATTACH_LIST* GetAttachData(int item) { return Find(ThingTables.attachments, item, ComItemInfo::kAttachment); }
const WEAPON_LIST* GetWeaponData(int item) { return Find(ThingTables.weapons, item, ComItemInfo::kWeapon); }

int GetAddAttachItem(int item) { return GetThingRow(item).raises >= 0 ? 1 : 0; }

int TransWepNo(int number) {
    for (const auto& run : kOldWeapons) {
        if (number >= run.first && number <= run.last) return number - run.first + run.now;
    }
    return number;
}

int TransWepNoNewToOld(int number) {
    std::printf("newitemno is %d\n", number);
    // A run is as wide in new numbers as in old ones: 310 is the twelfth from 299 and goes back to
    // 32, while 311 is in no run and stays as it is.
    const auto* const run = std::ranges::find_if(
        kOldWeapons, [=](const auto& each) { return Within(number - each.now, each.last - each.first + 1); });
    if (run != std::end(kOldWeapons)) number += run->first - run->now;
    std::printf("olditemno is %d\n", number);
    return number;
}

int GetDefaultWeaponNo(int member) { return Within(member, kMembers) ? kMemberRows[member].firstWeapon : -1; }

// Compares the number as it stands: an old weapon number isn't turned into a new one here.
int IsDefaultWeapon(int item) {
    for (int member = 0; member < kMembers; member++) {
        if (item == kMemberRows[member].firstWeapon || item == kMemberRows[member].firstWeapon + 1) return member;
    }
    return -1;
}

int WhatIsKindofItem(int item) {
    // In the order of ComItemInfo::Kind, which is the index; ItemKind has another order.
    static constexpr ItemKind kKinds[] = {kAttachmentItem, kOrdinaryItem, kWeaponItem};
    const ComItemInfo* info = GetCommonItemInfo(item);
    return info ? kKinds[info->kind] : kNoKind;
}

int WhoIsWeaponEquip(int item) {
    const WEAPON_LIST* data = GetWeaponData(item);
    return data ? data->owner : -1;
}

int GetWeaponHoleNum(int item) {
    const WEAPON_LIST* data = GetWeaponData(item);
    return data ? data->slots : 0;
}

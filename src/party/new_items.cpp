/*
 * Turns table entries into what the party carries: weapons and attachments become whole records,
 * an item only gets its starting value. The two copying functions leave the caller's record
 * untouched when the table has no entry.
 */
#include "party/new_items.h"

#include <algorithm>
#include <cstdio>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/thing_rows.h"

void WepDataListToHaveCopy(int item, WEAPON_HAVE* weapon) {
    item = TransWepNo(item);
    const WEAPON_LIST* data = GetWeaponData(item);
    if (weapon == nullptr || data == nullptr) return;

    *weapon = {};
    weapon->number = static_cast<int16_t>(item);
    std::ranges::copy(data->value, weapon->value);
    weapon->maxDurability = data->maxDurability;
    weapon->durability = data->maxDurability;
    std::ranges::copy(data->element, weapon->element);
    std::ranges::copy(data->monster, weapon->monster);
    const auto* highest = std::ranges::max_element(data->element);
    // Of equal elements the first wins; when none is above 0, the weapon has no main element.
    weapon->mainElement = *highest > 0 ? static_cast<int8_t>(highest - data->element) : int8_t{kNoElement};
    weapon->options = data->options;

    // One in a hundred is better, another one worse.
    if (IsDefaultWeapon(item) >= 0) return;
    // 0 to 9 wears slowly, 990 to 999 fast. Default weapons have returned before the throw and get
    // neither.
    const int luck = GameRand() % 1000;
    if (luck < 10) weapon->options |= kWearsSlowly;
    if (luck >= 990) weapon->options |= kWearsFast;
}

void AttachDataListToHaveCopy(int item, ATTACH_LIST* attachment) {
    const ATTACH_LIST* data = GetAttachData(item);
    if (attachment != nullptr && data != nullptr) *attachment = *data;
}

int ItemDataToHaveCopy(int item) {
    if (!IsItemNumber(item)) return 0;
    const ITEM_LIST* data = GetItemData(item);
    if (data == nullptr) return -1;
    int value = data->value[0];
    // Quick steps for three to six minutes; charms that keep something off three to seven times.
    if (HasRole(item, ThingRole::quickens)) {
        const int seconds = GameRand() % 360;
        // Throws below 180 are lifted by 180: 20 becomes 200 seconds, stored as 12000. The
        // highest, 359, gives 21540, which still fits the bag's 16-bit values.
        value = 60 * (seconds < 180 ? seconds + 180 : seconds);
    } else if (HasRole(item, ThingRole::wards_off)) {
        value += GameRand() % 5;
    }
    std::printf("vol = %d\n", value);
    return value;
}

ATTACH_LIST NewAttachment(int item, int level) {
    ATTACH_LIST made{};
    made.number = static_cast<int16_t>(item);
    AttachDataListToHaveCopy(item, &made);
    const int raised = GetThingRow(item).raises;
    // Level 0 counts as 1, level 7 as 3.
    if (raised >= 0) made.value[raised] += static_cast<int16_t>(std::clamp(level, 1, 3));
    return made;
}

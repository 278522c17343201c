#include "party/new_items.h"

#include <algorithm>

#include "core/not_built.h"
#include "core/numbers.h"
#include "party/item_tables.h"

void WepDataListToHaveCopy(int item, WEAPON_HAVE* weapon) {
    static constexpr int kNoElement = 5;
    item = WeaponNumber(item);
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
    weapon->mainElement = static_cast<int8_t>(*highest > 0 ? highest - data->element : kNoElement);
    weapon->options = data->options;

    // One in a hundred is better, another one worse.
    if (IsDefaultWeapon(item) >= 0) return;
    const int luck = GameRand() % 1000;
    if (luck < 10) weapon->options |= kWearsSlowly;
    if (luck >= 990) weapon->options |= kWearsFast;
}

int ItemDataToHaveCopy(int) { return NotBuilt("ItemDataToHaveCopy", 0); }
int SetAttachMentValue(int, int, int) { return NotBuilt("SetAttachMentValue", 0); }

// Weapons made better or worse by hand, to see what becomes of them.

#include <algorithm>
#include <cstdio>

#include "core/gamepad.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/weapon_growth.h"
#include "screens/weapons/weapon_screen_local.h"

static constexpr int kMost = kMostOfWeapons;
// The first sets bits 1 to 13 and leaves bit 0 out. The second is a subset of it, without bits 2,
// 4, 8 and 11.
static constexpr uint16_t kAllOptions = 0x3FFE, kGoodOptions = 0x36EA;

static void SetElementsAndFamilies(WEAPON_HAVE& weapon, int value) {
    std::ranges::fill(weapon.element, static_cast<int8_t>(value));
    std::ranges::fill(weapon.monster, static_cast<int8_t>(value));
}

// Acts on the weapon in place. The buttons are tested one after another, so several can work in
// the same call, and a later one overwrites what an earlier one set.
void ImproveWeapon(WEAPON_HAVE& weapon) {
    constexpr int kMostStars = 49;
    const WEAPON_LIST* data = GetWeaponData(weapon.number);
    // A number without an entry in the table has no caps to go by, so nothing is changed.
    if (!data) return;
    if (GamePad.Down2(kPadCross)) weapon.level = static_cast<int16_t>(std::min(weapon.level + 1, kMostLevel));
    if (GamePad.Down2(kPadR1 | kPadR2)) weapon.options |= kAllOptions;
    if (GamePad.Down2(kPadTriangle)) {
        weapon.level = kMostLevel;
        weapon.value[kPower] = data->powerCap;
        weapon.value[kToughness] = weapon.value[kSpeed] = weapon.maxDurability = kMost;
        weapon.value[kMagic] = data->magicCap;
        weapon.durability = kMost;
        SetElementsAndFamilies(weapon, kMost);
        weapon.starPoints = kMostStars;
        weapon.options |= kAllOptions;
    }
    // Assigned, not added as above: options outside the good set are lost.
    if (GamePad.Down2(kPadCircle)) weapon.options = kGoodOptions;
    if (GamePad.Down2(kPadSquare)) {
        static constexpr int kShares[] = {0, 20, 50, 100};
        static int step = 0;
        // The step is static, so it carries on from one weapon to the next. The first press gives
        // 20, then 50, 100 and back to 0.
        step = (step + 1) % static_cast<int>(std::size(kShares));
        SetElementsAndFamilies(weapon, kShares[step]);
        std::printf("now %d%%\n", kShares[step]);
        // The step can be heard: one sound for 20, two for 50, three for 100, silence for 0.
        for (int i = 0; i < step; i++) ComMenuSePlay(kSoundDecide);
    }
}

template <typename T>
static void Change(T& value, int most, int least = 0) {
    // A value already at or over the bound is left alone, not pulled back to it.
    if (GamePad.On2(kPadRight) && value < static_cast<T>(most)) value++;
    if (GamePad.On2(kPadLeft) && value > static_cast<T>(least)) value--;
}

void ChangeWeaponValue(WEAPON_HAVE& weapon, int tab, int row) {
    const WEAPON_LIST* data = GetWeaponData(weapon.number);
    if (!data) return;
    if (tab == WEP_MENU::kElementTab) return Change(weapon.element[row], kMost);
    if (tab == WEP_MENU::kAgainst) return Change(weapon.monster[row], kMost);
    // The two tabs above have returned by now, so this fills only the weapon's own values.
    if (GamePad.Down2(kPadTriangle)) std::ranges::fill(weapon.value, int16_t{kMost});
    switch (row) {
        case 0:
            Change(weapon.durability, weapon.maxDurability, 1);
            if (GamePad.On2(kPadCross) && weapon.maxDurability < kMost) weapon.maxDurability++;
            // The maximum sinks only while the durability is below it: at 50 of 50 it stays.
            if (GamePad.On2(kPadCircle) && weapon.durability < static_cast<float>(weapon.maxDurability))
                weapon.maxDurability--;
            return;
        case 1: return Change(weapon.experience, GetWeaponMaxExp(&weapon));
        default: {
            // In the order of weapon.value, two rows further down: row 2 is value[0] with the
            // power cap, row 5 is value[3] with the magic cap.
            const int caps[kWeaponValues] = {data->powerCap, kMost, kMost, data->magicCap};
            Change(weapon.value[row - 2], caps[row - 2]);
        }
    }
}

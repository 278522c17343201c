// To see that screens neither lose nor double anything.

#pragma once

#include <algorithm>
#include <map>

#include "party/save_data.h"
#include "screens/items/personal_board.h"

using Things = std::map<int, int>;

// All that the party has, by number, wherever it lies: in the bag, at hand, fitted, stored, or in the player's hand.
inline Things CountThings() {
    Things count;
    const auto add = [&count](int number, int howMany = 1) {
        if (number >= kFirstAttachment && howMany > 0) count[number] += howMany;
    };
    const auto addWeapon = [&add](const WEAPON_HAVE& weapon) {
        if (!IsWeaponNumber(weapon.number)) return;
        add(weapon.number);
        for (const ATTACH_LIST& fitted : weapon.attach) add(fitted.number);
    };
    const CDngStatusData& party = SaveData->dngStatus;
    const CStockItem& stock = SaveData->stockItem;
    for (const int number : party.pack.number) add(number);
    for (int i = 0; i < ITEM_PACK::kActive; i++) add(party.pack.active[i], party.pack.activeCount[i]);
    for (const auto& belt : party.weapon) std::ranges::for_each(belt, addWeapon);
    for (const ATTACH_LIST& attachment : party.attach) add(attachment.number);
    for (const int number : stock.number) add(number);
    std::ranges::for_each(stock.weapon, addWeapon);
    for (const ATTACH_LIST& attachment : stock.attach) add(attachment.number);
    if (PerBoardPt && PerBoardPt->kind != PERSONAL_BOARD::kTownPieces) {
        IsWeaponNumber(PerBoardPt->hand.number) ? addWeapon(PerBoardPt->hand.weapon) : add(PerBoardPt->hand.number);
    }
    return count;
}

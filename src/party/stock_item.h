// The party's storage: what isn't carried. Part of the save record, stored byte for byte.

#pragma once

#include <cstdint>

#include "party/held_item.h"

class CStockItem {
public:
    static constexpr int kItems = 60;
    static constexpr int kWeapons = 30;
    static constexpr int kAttachments = 30;
    enum Page { kItemPage = 0, kWeaponPage = 1, kAttachmentPage = 2 };

    int16_t number[kItems];
    int16_t value[kItems];
    WEAPON_HAVE weapon[kWeapons];
    ATTACH_LIST attach[kAttachments];

    void Initialize();

    // What a slot holds; 0: nothing.
    int SearchSpace(int slot, int page) const;
    // The first empty slot; -1: the page is full.
    int GetNowModeSpace(int page) const;
    // Whether something is stored at all.
    int SearchItem(int item) const;

    // Tidying up, as in tidy_up.h. Weapons stay where they are.
    void SeitonItem();
    void SeitonAttach();
};
static_assert(sizeof(CStockItem) == 8640);

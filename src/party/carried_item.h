// What the player's hand carries from place to place in menus and shops.
//
// A weapon or an attachment travels with its whole record beside this one.

#pragma once

#include "party/held_item.h"

struct IHAVEITEM {
    int32_t area = -1;  // where it was taken from: the screen's own numbers
    int32_t page = -1;  // 0 items, 1 weapons, 2 attachments
    int32_t plate = -1;
    int32_t slot = -1;
    int16_t number = -1;  // below 81: nothing
    int16_t volume = -1;  // an item's value in the bag
};

inline void InitHaveData(IHAVEITEM* item) { *item = {}; }
inline void InitHaveWep(WEAPON_HAVE* weapon) {
    *weapon = {};
    weapon->number = Item::Nothing;
}
inline void InitHaveAttach(ATTACH_LIST* attachment) { *attachment = {}; }

// What the monsters' script functions share.

#pragma once

#include "battle/monster_record.h"
#include "core/numbers.h"

// The monster of a slot; null: there is no such slot, or nobody in it.
inline CCharacter* MonsterModel(int slot) {
    if (!Within(slot, kMonsters) || MainMonstorUnit.slot[slot].state == MONSTOR_STATUS::kFree) return nullptr;
    return &MainMonstorUnit.slotModel[slot][0];
}

// A named part of its model; null: there is none.
inline CFrame* FindPart(int slot, const char* name) {
    CFrame* model = MainMonstorUnit.slotModel[slot][0].model;
    return model && name && *name ? model->SearchFrame(name) : nullptr;
}

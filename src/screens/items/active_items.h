// The three items at hand in the dungeon have models for throwing.

#pragma once

#include "party/held_item.h"
#include "platform/reader.h"

int DngActItemModelReadStart(Bytes buffer);  // 1: there is no party
int DngActItemModelBuild(int wait);          // 1: built, 0: still reading

// Where the models go: whoever throws them keeps them.
class ItemModelCache {
public:
    virtual int SetCashModel(int item, Bytes model, Bytes picture) = 0;  // the model's number; -1: no room
    virtual void DeleteModel(int number) = 0;

protected:
    ~ItemModelCache() = default;
};
extern ItemModelCache* ItemModels;

// What a weapon is fitted with, in its holes.
void DrawWepAttach(int x, int y, const WEAPON_HAVE* weapon, int alpha);

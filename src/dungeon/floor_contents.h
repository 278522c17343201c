// What lies on random floors: which things are in boxes, which pieces of towns on which floor.

#pragma once

#include <cstdint>
#include <span>

#include "battle/floor.h"
#include "party/party_status.h"

// A box's thing, or -1. `floor` counts from 0; set 1: on a floor's other side; small: 0 for weapons.
int PresetSmallItemNo_Get(int dungeon, int floor, int set, int small);
// What somebody down there wants, and what he gives for it.
void GetPieroItem(int dungeon, int set, int* first, int* second);

// 1: pieces may lie on that floor, counted from 1.
int chkAtraFloor(int dungeon, int floor);
// Deals a town's pieces out to the floors of its dungeon, once in a game.
void BtAtraListMake(int dungeon);
// The pieces of a floor, counted from 0, as indices into the dungeon's list; how many.
int BtAtraFloorCyoice(int dungeon, int floor, int32_t (&list)[CDngStatusData::kPieceSlots]);

// Tables: data of the game (content_tables.cpp).

// Where things may lie on each part.
std::span<const FREE_AREA> GetFreeAreas(int dungeon);
// The first floor, from 0, with the things of the deep.
int GetDeepFloor(int dungeon);

struct ItemList {
    static constexpr int kMost = 256;
    int16_t item[kMost];
    int count = 0;

    void Add(int number) {
        if (count < kMost) item[count++] = static_cast<int16_t>(number);
    }
};
// Things that stand several times come more often.
void GetBoxItems(int dungeon, int floor, int set, ItemList& out);
// 0 to 99: of a hundred boxes that could hold it, so many don't.
int GetItemRarity(int dungeon, int item);
// The two lists of GetPieroItem.
void GetTradeItems(int dungeon, bool deep, ItemList& wanted, ItemList& given);
// The pieces of a dungeon's town, each with its floor or depth; how many records.
int GetPieces(int dungeon, std::span<CDngStatusData::Piece> out);

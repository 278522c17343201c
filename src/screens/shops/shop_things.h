// Things that change hands between the party's board and a shop, with all that belongs to them.

#pragma once

#include "screens/items/personal_board.h"

struct SHOP_THING {
    int16_t number = -1;  // below 81: nothing
    int16_t value = 0;    // an item's, in the bag
    WEAPON_HAVE weapon = {};
    ATTACH_LIST attach = {};

    bool IsThere() const { return number >= kFirstAttachment; }
};

// As shops sell it.
SHOP_THING NewThing(int item);
// With what it is fitted with. `sell`: what the party gets.
int PriceOf(const SHOP_THING& thing, int sell);
// The board's page for it; -1: none.
int PageOf(int item);

// What lies on a place of the board, and taking it away from there or putting it down. The place must be empty then.
SHOP_THING ThingAt(int page, int position);
SHOP_THING TakeFromBoard(int page, int position);
void PutOnBoard(int position, const SHOP_THING& thing);
// Where something of that kind can lie; -1 only when the page is full. Others may be under way: GetBoardSpace() keeps
// their places free.
int AnyFreePlace(int item);
// Whether the party can hold one more of that kind, besides as many as `expected`.
bool HasRoomOnBoard(int item, int expected = 0);

SHOP_THING InHand(const PERSONAL_BOARD& board);
void PutInHand(PERSONAL_BOARD& board, const SHOP_THING& thing);

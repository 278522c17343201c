// What is stored, for the storage's keys and its pictures.

#pragma once

#include "screens/shops/shop_things.h"

int StoragePlaces(int page);
SHOP_THING StoredAt(int page, int position);
// Puts something there, or nothing, and returns what lay there.
SHOP_THING ExchangeStored(int page, int position, SHOP_THING thing);

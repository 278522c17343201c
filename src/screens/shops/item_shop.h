// The trade of the item shop that is open, for its keys and its pictures.

#pragma once

#include "screens/shops/shop_trade.h"

extern CShopTrade ShopTrade;

// Shops: those that buy and sell, and cellars that store what the bag can't hold.
//
// The town opens one by its number and calls CommonShopLoop() once a frame until it has closed. 0 to 17 are item shops,
// 100 to 105 storages; other numbers open the first of their kind.

#pragma once

#include <span>

// Texture blocks: the first for the shop's pictures, the second for the keeper's. `host` as in menu_files.h.
void ShopNoInput(std::span<const int> blocks, int number, int host);
int CommonShopLoop();  // 1: it has closed

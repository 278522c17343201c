#include "party/stock_item.h"

#include <gtest/gtest.h>

TEST(StockItem, HoldsWhatBelongsOnItsPages) {
    CStockItem stock;
    stock.Initialize();
    for (int i = 0; i < CStockItem::kItems; i++) {
        EXPECT_EQ(stock.GetNowModeSpace(CStockItem::kItemPage), i);
        int16_t number = 255, value = 7;
        stock.SetItemToPos(i, &number, &value);
        EXPECT_EQ(number, 0);
    }
    EXPECT_EQ(stock.GetNowModeSpace(CStockItem::kItemPage), -1);
    stock.number[3] = 256;  // no item
    stock.weapon[29].number = 300;
    stock.attach[2].number = 81;
    EXPECT_EQ(stock.GetNowModeSpace(CStockItem::kItemPage), 3);
    for (const int stored : {255, 300, 81}) EXPECT_EQ(stock.SearchItem(stored), 1) << stored;
    for (const int missing : {0, 82, 132, 256, 257}) EXPECT_EQ(stock.SearchItem(missing), 0) << missing;
}

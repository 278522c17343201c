/*
 * Fills the item page of the storage from the front and checks that the first free slot is found
 * and that a search covers items, weapons and attachments.
 */
#include "party/stock_item.h"

#include <gtest/gtest.h>

TEST(StockItem, HoldsWhatBelongsOnItsPages) {
    CStockItem stock;
    stock.Initialize();
    for (int i = 0; i < CStockItem::kItems; i++) {
        EXPECT_EQ(stock.GetNowModeSpace(CStockItem::kItemPage), i);
        stock.number[i] = 255;
    }
    EXPECT_EQ(stock.GetNowModeSpace(CStockItem::kItemPage), -1);
    // A number outside the range of items leaves the slot free, so 3 is offered again.
    stock.number[3] = 256;  // no item
    stock.weapon[29].number = 300;
    stock.attach[2].number = 81;
    EXPECT_EQ(stock.GetNowModeSpace(CStockItem::kItemPage), 3);
    for (const int stored : {255, 300, 81}) EXPECT_EQ(stock.SearchItem(stored), 1) << stored;
    for (const int missing : {0, 82, 132, 256, 257}) EXPECT_EQ(stock.SearchItem(missing), 0) << missing;
}

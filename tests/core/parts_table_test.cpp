/*
 * Builds a table of three parts in memory and looks them up by path and by index. A part that
 * isn't found gives empty data.
 */
#include "core/parts_table.h"

#include <gtest/gtest.h>

#include "core/formats.h"
#include "disc/writer.h"

TEST(PartsTable, FindsPartsByNameAndPlace) {
    Writer writer;
    writer.Zeros(PartsTable::kEntries);
    writer.Set<int32_t>(PartsTable::kCount, 3);
    const uint32_t offsets[] = {160, 164, 5000};
    const char* const names[] = {"house.mds", "well.mds", "lost.mds"};
    for (int i = 0; i < 3; i++) {
        writer.PutText(names[i], PartsTable::kNameSize);
        writer.Put(offsets[i]);
        // Fills the entry up to its full size after the name and the four bytes of the offset.
        writer.Zeros(PartsTable::kEntrySize - PartsTable::kNameSize - 4);
    }
    writer.Put<uint32_t>(11);
    writer.Put<uint32_t>(22);
    const ByteVector table = writer.Take();

    const auto value = [](ConstBytes data) { return Reader(data).U32(0); };
    EXPECT_EQ(value(SearchPTS(table, "gedit/e01/well.mds")), 22u);
    EXPECT_EQ(value(SearchPTS(table, "house.mds")), 11u);
    EXPECT_EQ(value(SearchPTS(table, 1)), 22u);
    // Only what follows the last slash is compared, with capitals counting, so a path that ends in
    // a slash names nothing.
    for (const char* path : {"Well.mds", "well.mds/", "lost.mds"}) EXPECT_TRUE(SearchPTS(table, path).empty()) << path;
    for (const int index : {-1, 2, 3}) EXPECT_TRUE(SearchPTS(table, index).empty()) << index;
    EXPECT_TRUE(SearchPTS({}, 0).empty());
}

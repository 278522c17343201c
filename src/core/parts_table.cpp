/*
 * Looks up a part in a table that starts with a count and fixed-size entries. The search by name
 * compares exactly, letter case included, and passes the index it finds to the other overload,
 * which turns it into the part's data.
 */
#include "core/parts_table.h"

#include "core/formats.h"
#include "core/numbers.h"

static size_t Entry(int index) { return PartsTable::kEntries + static_cast<size_t>(index) * PartsTable::kEntrySize; }

ConstBytes SearchPTS(ConstBytes table, const char* path) {
    const std::string_view wholePath(path);
    const std::string_view name = wholePath.substr(wholePath.rfind('/') + 1);
    const Reader reader(table);
    const int count = reader.S32(PartsTable::kCount);
    // Also stops where the table is too short for the next entry, whatever the count says.
    for (int i = 0; i < count && reader.Has(Entry(i), PartsTable::kEntrySize); i++) {
        if (reader.Text(Entry(i), PartsTable::kNameSize) == name) return SearchPTS(table, i);
    }
    return {};
}

ConstBytes SearchPTS(ConstBytes table, int index) {
    const Reader reader(table);
    const bool exists = Within(index, reader.S32(PartsTable::kCount));
    if (!exists || !reader.Has(Entry(index), PartsTable::kEntrySize)) return {};
    return reader.From(reader.U32(Entry(index) + PartsTable::kData));
}

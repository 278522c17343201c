/*
 * Builds the table of places at compile time and looks rows up in it. The included rows run inside
 * ReadRows, where `maps` chooses a range of maps and the calls after it change each row of that
 * range, so their order matters. Lookups accept any number.
 */
#include "party/place_rows.h"

#include <algorithm>
#include <array>

#include "core/map_numbers.h"
#include "core/numbers.h"

namespace {

class PlaceReader {
    // Before its callers: clang computes the rows only with what it has seen.
    constexpr void ForEach(auto&& change) {
        for (int map = first; map <= last; map++) change(rows[static_cast<size_t>(map)]);
    }

public:
    std::array<PlaceRow, kMaps> rows{};
    RowList<WorldMark, kWorldMarks> marks;

    constexpr void mark(const char* frame, int map, int name, int question) { marks.Add({frame, map, name, question}); }
    // Both ends belong to the range, which stays chosen until the next call. Before the first one
    // it is map 0 alone.
    constexpr void maps(int from, int to, int board, int mark, int known, int label) {
        first = from;
        last = to;
        ForEach([&](PlaceRow& row) {
            row.board = board;
            row.mark = mark;
            row.known = static_cast<int8_t>(known);
            row.label = label;
        });
    }

    constexpr void dungeon(int number) {
        ForEach([&](PlaceRow& row) { row.dungeon = number; });
    }
    constexpr void known_from_the_first() {
        ForEach([](PlaceRow& row) { row.knownFromTheFirst = true; });
    }
    // Adds to the row's list, which has room for two maps, instead of replacing it.
    constexpr void found_after(auto... maps) {
        ForEach([&](PlaceRow& row) { (row.foundAfter.Add(maps), ...); });
    }
    constexpr void storms() {
        ForEach([](PlaceRow& row) { row.storms = true; });
    }
    constexpr void rooms() {
        ForEach([](PlaceRow& row) { row.rooms = true; });
    }
    constexpr void wall(int z) {
        ForEach([&](PlaceRow& row) { row.wall = static_cast<float>(z); });
    }

private:
    int first = 0, last = 0;
};

consteval PlaceReader ReadRows() {
    PlaceReader in;
#include "party/places.rows.inc"
    return in;
}
constexpr PlaceReader kPlaces = ReadRows();
// GetWorldMark clamps to the full table, so every mark must be filled.
static_assert(kPlaces.marks.count == kWorldMarks);
constexpr PlaceRow kNowhere;

}  // namespace

const PlaceRow& GetPlaceRow(int map) { return Within(map, kMaps) ? kPlaces.rows[static_cast<size_t>(map)] : kNowhere; }

// Out of range gives the nearest mark: -1 reads 0, and 99 reads 15.
const WorldMark& GetWorldMark(int mark) { return kPlaces.marks.item[std::clamp(mark, 0, kWorldMarks - 1)]; }

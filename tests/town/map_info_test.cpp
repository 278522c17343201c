/*
 * Puts small map descriptions on a test disc, lets LoadEditMapData read them into an EDIT_MAP_INFO
 * and checks the fields. A description is either text (mapinfo.cfg) or numbers (mapinfo.cfb), but
 * the loader is asked for the .cfb name in both cases. The result lives in one static object, so a
 * later read changes what an earlier reference shows.
 */
#include "town/map/map_info.h"

#include <gtest/gtest.h>

#include "disc/writer.h"
#include "graphics/memory_layout.h"
#include "support/test_disc.h"

static const EDIT_MAP_INFO& Read(const ByteVector& file, const char* name, int town = -1) {
    const TestDisc disc(std::vector<NamedFile>{{name, file}});
    BufferAllClear();
    static EDIT_MAP_INFO info;
    LoadEditMapData(&info, "mapinfo.cfb", town);
    return info;
}
static const EDIT_MAP_INFO& ReadText(std::string_view text, int town = -1) {
    return Read(TextBytes(text), "mapinfo.cfg", town);
}

TEST(MapInfo, TextsAndNumbersSayTheSame) {
    // Copied, not referenced: the second read below fills the same static object, and the two
    // would otherwise be compared with themselves.
    const EDIT_MAP_INFO fromText = ReadText(R"(
CD "gedit/e01/"
LIGHT_NO 20
AMBIENT 10, 20, 30
BLD_PARTS 3, "house.pts", 7, 0.5
)");
    Writer out;
    // Writes the command's number, then each argument behind a tag (1 for an int, 2 for a float, 0
    // for text), and -1 as the end.
    const auto command = [&](int number, auto... arguments) {
        const auto put = [&](const auto& value) {
            if constexpr (std::is_same_v<std::decay_t<decltype(value)>, int>) {
                out.Put(1);
                out.Put(value);
            } else if constexpr (std::is_same_v<std::decay_t<decltype(value)>, float>) {
                out.Put(2);
                out.Put(value);
            } else {
                const std::string_view text = value;
                out.Put(0);
                // The next multiple of four above the text's size, which leaves at least one spare
                // byte: 10 characters take 12, and so would 8.
                out.PutText(text, (text.size() + 4) & ~size_t{3});
            }
        };
        out.Put(number);
        (put(arguments), ...);
        out.Put(-1);
    };
    command(8, "gedit/e01/");
    command(1, 20);
    command(2, 10.0f, 20.0f, 30.0f);
    command(25, 3, "house.pts", 7, 0.5f);
    const ByteVector numbers = out.Take();
    const EDIT_MAP_INFO& fromNumbers = Read(numbers, "mapinfo.cfb");
    for (const EDIT_MAP_INFO* info : {&fromText, &fromNumbers}) {
        // Slot 11 is where LIGHT_NO 20 is expected to end up, and 128 is filled in although
        // AMBIENT gives three numbers.
        EXPECT_EQ(info->ambient[11], (Vector{10, 20, 30, 128}));
        EXPECT_STREQ(info->parts[3].model[0], "gedit/e01/house");
        EXPECT_EQ(info->parts[3].value, 7);
        EXPECT_EQ(info->parts[3].lift, 0.5f);
        EXPECT_EQ(info->se_ambient_off, 1);  // without a sound set
    }

    // Cut off anywhere, it ends there.
    for (size_t size = 0; size < numbers.size(); size += 3)
        Read({numbers.begin(), numbers.begin() + static_cast<std::ptrdiff_t>(size)}, "mapinfo.cfb");
}

TEST(MapInfo, WhatFollowsBelongsToThePartBefore) {
    const EDIT_MAP_INFO& info = ReadText(R"(
OBJ_ANIME 0, 0, "nothing", 0, 0, 0, 0, 0, 0, 0, 0, 0
MAPJUMP 1, "nowhere"
WATER_SHAKE 1, 1, 1, 1
BLD_PARTS 5, "a.pts", 0, 0
PARTS_INFO 2, 2, "1x9d5", 4, 0, "", 0, "", 0, "", 0, "", 0, "", 0, ""
MAPJUMP 2, "i01h05"
ENTRANCE "L", 1, 2, 3, 0, 1, 0, 9, 9, 9
WATER_SURFACE "", 4, 4, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0
WATER_SHAKE 1, 2, 3, 4
BLD_PARTS 24, "b.pts", 0, 0
LIGHT_C 0, -1, 0, 1, 2, 3, 5
)");
    EXPECT_EQ(info.objanime_num, 1);
    EXPECT_EQ(info.event_num, 2);
    // The first MAPJUMP comes before any BLD_PARTS and takes event 0; the second follows part 5
    // and is event 1.
    EXPECT_EQ(info.parts[5].event[0], 1);
    const ED_EVENT_POINT& door = info.event[1];
    EXPECT_STREQ(door.name, "i01h05");
    EXPECT_EQ(door.param[ED_EVENT_POINT::kDoorOpening], -1);
    EXPECT_EQ(door.pos, (Vector{1, 2, 3, 1}));
    EXPECT_EQ(info.parts_info[5].cells[0], 1);
    EXPECT_EQ(info.parts_info[5].cells[1], kCellOccupied);
    EXPECT_EQ(info.parts_info[5].cells[3], kCellDug);
    // Two by two makes four cells, so the fifth character, 5, is dropped.
    EXPECT_EQ(info.parts_info[5].cells[4], 0);
    EXPECT_EQ(info.water_surface[0].part_kind, 5);
    // The last two numbers are stored the other way round. The earlier WATER_SHAKE had no surface
    // yet and leaves no trace here.
    EXPECT_EQ(info.water_surface[0].shake[0], (Vector{1, 2, 4, 3}));
}

TEST(MapInfo, TownsHaveTheirPeopleAndTheirSun) {
    const char* const text = "LIGHT_C 0, 1, 0, 1, 1, 1, 1\nTIME_TABLE 0, 3, 16, -1, -1, -1, -1\n";
    const EDIT_MAP_INFO& town = ReadText(text, 0);
    EXPECT_STREQ(town.villager[3].name, "p01a");
    EXPECT_EQ(town.villager[3].home, 1);
    EXPECT_EQ(town.time_table[0][0][0], 3);
    EXPECT_EQ(town.time_table[0][0][1], -1);  // nobody has the number 16
    EXPECT_FLOAT_EQ(town.light_dir[0][1][0], 0.79f);
    // This differs from the first read in two ways, no town number and a stopped clock. It also
    // overwrites what `town` refers to, so those checks come first.
    const EDIT_MAP_INFO& still = ReadText(std::string(text) + "TIME_STOP\n");
    EXPECT_EQ(still.light_dir[0][1][0], 1);
    EXPECT_STREQ(still.villager[3].name, "");
}

/*
 * Sets up a small language of rows in rows.words, writes two row files in it and reads the folder
 * with ReadRows. One test looks at the calls and names that come out, the other at the messages
 * for faulty rows. WriteRows writes the whole folder for each case, so only the two texts differ.
 */
#include "disc/row_source.h"

#include <gtest/gtest.h>

#include "support/source_file.h"

namespace fs = std::filesystem;

static fs::path WriteRows(const std::string& things, const std::string& towns) {
    // Only the file's name counts here: it lets a food have the dish "soup".
    WriteSource("dishes/soup.model", "");
    // A type with "!" gives a new name or number, which must not be there already; without it, a
    // THING or a NUMBER after near must exist. "...3" sets how many there may be, and "and again"
    // lets near take several numbers.
    WriteSource(
        "rows.words",
        "type NUMBER 1 to 9\ntype PRICE 1 to 9\ntype THING name\ntype DISH file dishes/*\ntype SIDE south east\n"
        "text things.rows\nfood NUMBER! THING! DISH {food}\noffers THING...3\n"
        "group {food}\nprice PRICE\nto_eat\n"
        "text towns.rows\ntown...2! THING!\npart...2 NUMBER!\nwish {wish}\n"
        "group {wish}\nnear NUMBER and again\nfaces SIDE\n");
    WriteSource("things.rows", things);
    return WriteSource("towns.rows", towns).parent_path();
}

TEST(RowSource, RowsBecomeCallsAndThingsHaveNames) {
    // East's wish names part 2 before its line comes, so numbers are looked up only once the town
    // is read. Both towns have a part 1: they count separately.
    const RowTables tables =
        ReadRows(WriteRows("food 3 Soup \"soup\"  price 5 to_eat  # warm\noffers Soup Soup\n",
                           "town East\npart 1\nwish near 1 2 faces east\npart 2\ntown West\npart 1\n"));
    EXPECT_NE(tables.calls.at("things.rows").find("in.food(3, Soup, \"soup\", price, 5, to_eat);"), std::string::npos);
    EXPECT_NE(tables.calls.at("towns.rows").find("in.wish(near, 1, 2, faces, east);"), std::string::npos);
    // The ten characters include the line break; other names may follow.
    EXPECT_EQ(tables.thingNames.substr(0, 10), "Soup = 3,\n");
}

TEST(RowSource, EveryMistakeIsNamedWithItsLine) {
    const struct {
        // In the case with two offers, each row has 2 things. The limit of 3 holds for the food's
        // rows together, so the second row breaks it.
        const char *things, *towns, *message;
    } cases[] = {
        {"fod 3 Soup \"soup\"\n", "", "things.rows:1: unknown word \"fod\""},
        {"food 3 Soup \"soup\" price\n", "", "things.rows:1: price PRICE: the PRICE is missing"},
        {"food 3 Soup \"soup\" price 40\n", "", "things.rows:1: price PRICE: PRICE is 1 to 9, not 40"},
        {"food 3 Soup \"soup\" price 4 4\n", "", "things.rows:1: \"4\" can't stand there: food has no such word"},
        {"food 3 Soup \"stew\"\n", "", "things.rows:1: there is no dishes/stew"},
        {"food 3 Soup \"\"\nfood 3 Stew \"\"\n", "", "things.rows:2: line 1 has the NUMBER 3, too"},
        {"offers Bread\n", "", "things.rows:1: there is no THING Bread"},
        {"food 3 Soup \"\"\noffers Soup Soup\noffers Soup Soup\n", "",
         "things.rows:3: offers THING...3: Soup is one too many"},
        {"food 3 Soup \"\"\n", "town East\npart 1\nwish near 2\n", "towns.rows:3: there is no NUMBER 2"},
        {"food 3 Soup \"\"\n", "town East\npart 1\nwish faces up\n",
         "towns.rows:3: faces SIDE: SIDE is south east, not up"},
        {"food 3 Soup \"\"\n", "town East\npart 1\ntown West\ntown North\n",
         "towns.rows:4: there is room for 2 rows with town"},
    };
    for (const auto& [things, towns, message] : cases) {
        // A case without towns gets a single plain one, so that its mistake is the one in
        // things.rows.
        const fs::path folder = WriteRows(things, *towns ? towns : "town East\n");
        const std::string mistake = MistakeIn([&] { ReadRows(folder); });
        EXPECT_TRUE(mistake.ends_with(message)) << mistake;
    }
}

/*
 * Writes a list of monsters together with the kinds and things it refers to, reads it with
 * ReadMonsterList and checks values, floors and messages. WriteList lays down the same
 * surroundings for each test: one thing, three kinds and a place that strengthens them. A test
 * adds only the lines it is about.
 */
#include "disc/monster_source.h"

#include <gtest/gtest.h>

#include "disc/monster_list.h"
#include "support/source_file.h"

namespace fs = std::filesystem;

static fs::path WriteList(const std::string& text) {
    WriteSource("things.rows", "food 9 Herring\n");
    WriteSource("_kit/kinds.txt",
                "kind cat\n  life 10  defence 1  hits 3  exp 2  gold 5 50  steal Herring  radius 4\n"
                "kind clock\n  life 20  hits 8  exp 3  gold 1 1  radius 4\n"
                "kind whale\n  great  life 900\n");
    return WriteSource("sea.monsters", "dungeon 2\nstronger  life 2.5  defence 4  hits 2  exp 1.5  gold 3\n" + text);
}

TEST(MonsterList, APlaceMakesItsKindsStrongerAndARowHasTheLastWord) {
    const MonsterList list =
        ReadMonsterList(WriteList("monster 7 e01a cat\n"
                                  "monster 8 e02a cat  life 77  size 2\n"
                                  "monster 9 e03a cat  elder\n"
                                  "monster 10 c01a whale"));
    // The cat shows what the place does: life 10 * 2.5 = 25 and hits 3 * 2 = 6, but defence is
    // added, 1 + 4 = 5. A value in the row itself, like 77, isn't multiplied. Elder widens the
    // radius from 4 to 7.2. The great whale keeps its 900, and its 16 hits are the clock's 8 * 2.
    const struct {
        // Index in the order of the lines, not the row: 0 is row 7.
        size_t monster;
        const char* word;
        float value;
    } cases[] = {
        {0, "life", 25}, {0, "defence", 5}, {0, "hits", 6},   {0, "exp", 3},   {0, "gold", 15},
        {0, "keys", 1},  {1, "life", 77},   {1, "hits", 6},   {2, "type", 2},  {2, "radius", 7.2f},
        {2, "steal", 0}, {2, "keys", 0},    {3, "life", 900}, {3, "hits", 16},  // like the clocks around
    };
    for (const auto& [monster, word, value] : cases) {
        EXPECT_FLOAT_EQ(list.monsters[monster].Value(word), value) << monster << " " << word;
    }
}

TEST(MonsterList, VisitorsTakeTurnsAndTheLastLineOfAFloorCounts) {
    const MonsterList list =
        ReadMonsterList(WriteList("monster 7 e01a cat\nmonster 8 e02a clock\nmonster 9 c01a whale\n"
                                  "floors 1 3 4  cat 70  visitor 0 30\n"
                                  "floor 2  9 7x3\nfloors 4 4 1  9 100"));
    // The lines name 3 + 1 + 1 floors, but floor 2 twice, and it is kept once.
    ASSERT_EQ(list.floors.size(), 4u);
    EXPECT_EQ(list.floors[3].shares[0].row, 9);  // by its row, where a kind has several
    EXPECT_EQ(list.floors[0].shares[1].row, 8);  // the cat is there already
    const ListedFloor& great = list.floors[2];
    EXPECT_EQ(great.number, 2);
    EXPECT_EQ(great.shares[0].row, 9);
    // From 7x3, which asks for a number of row 7 and not for a percentage.
    EXPECT_EQ(great.shares[1].number, 3);
}

TEST(MonsterList, MistakesAreReportedWithTheirLine) {
    // A row or model used twice is reported on the later line, which names the earlier one.
    const struct {
        const char *text, *message;
    } cases[] = {
        {"monster 7 e01a dog", "sea.monsters:3: there is no kind dog"},
        {"monster 7 e01a cat\nlives 7", "sea.monsters:4: unknown word \"lives\""},
        {"monster 7 e01a cat\nfloors 1 3 4  cat 70", "sea.monsters:4: that makes 70 percent"},
        {"floors 1 3 4  cat 100", "sea.monsters:3: no cat lives there"},
        {"elder", "sea.monsters:3: elder belongs to a monster"},
        {"monster 7 e01a cat\nmonster 7 e02a cat", "sea.monsters:4: line 3 has this row, too"},
        {"monster 7 e01a cat\nmonster 8 e01a cat",
         "sea.monsters:4: line 3 has this model, too: e01a:NAME shares it, with a script of its own"},
        {"monster 7 e01a cat  drop Herrings", "sea.monsters:3: things.rows has no Herrings"},
        {"monster 999 e01a cat", "sea.monsters:3: rows go from 0 to 223"},
    };
    for (const auto& [text, message] : cases) {
        const std::string mistake = MistakeIn([&] { ReadMonsterList(WriteList(text)); });
        EXPECT_TRUE(mistake.ends_with(message)) << mistake;
    }
}

/*
 * Feeds short texts to the reader of map definitions and checks which lines it keeps and with what
 * numbers. A faulty line is left out while the right ones around it stay.
 */
#include "dungeon/map_definition.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// Shared by all tests; each read starts its count afresh.
MapDefinition definition;

// Turns each newline into the pair \r\n, so the cases can be written with \n alone.
std::string WithLineEnds(const std::string& text) {
    std::string out;
    for (const char c : text) out += c == '\n' ? "\r\n" : std::string(1, c);
    return out;
}

TEST(MapDefinition, TakesWhatIsRightAndLeavesOutTheRest) {
    // The faulty cases hold a right line as well, since the check looks at the last line kept. ON
    // reads as 1.
    static const struct Case {
        const char* what;
        std::string text;
        int lines;
        float last;  // the last number of the last line
    } cases[] = {
        {"several on a line", "RUN_SPEED 2 VIEWLEVEL 5.5\n", 2, 5.5f},
        {"over several lines", "AMBIENT\n 1,\n\t2 , 3\n", 1, 3},
        {"longer words first", "GRD_IMG \"a.img\", ON\n", 1, 1},
        {"comments and wide blanks", "// RUN_SPEED 1\nRUN_SPEED \x81\x40 -7 // 8\n", 1, -7},
        {"text of 31 letters", "PT_COLS \"" + std::string(31, 'a') + "\", 3\n", 1, 3},
        {"text of 32 letters", "RUN_SPEED 4\nPT_COLS \"" + std::string(32, 'a') + "\", 3\n", 1, 4},
        {"unknown word", "RUN_SPEED 4\nRUN_FAST 5\nVIEWLEVEL 6\n", 2, 6},
        {"missing comma", "VIEWLEVEL 6\nAMBIENT 1 2, 3\n", 1, 6},
        {"missing number", "VIEWLEVEL 6\nAMBIENT 1, , 3\n", 1, 6},
        {"text cut off", "VIEWLEVEL 6\nPT_COLS \"abc", 1, 6},
        {"ends within a number", "VIEWLEVEL 12", 1, 12},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        ReadMapDefinition(WithLineEnds(c.text), definition);
        ASSERT_EQ(definition.count, c.lines);
        const MapLine& line = definition.line[c.lines - 1];
        float last = 0;
        // Keeps the last value that is not 0, so 1, 2, 3 gives 3. A case whose last number is 0
        // could not be checked this way.
        for (const float value : line.value) last = value != 0 ? value : last;
        EXPECT_EQ(last, c.last);
    }
}

TEST(MapDefinition, OneCharacterAloneEndsNoLine) {
    ReadMapDefinition("RUN_SPEED 1\nVIEWLEVEL 2\r\nVIEWLEVEL 3\r\n", definition);
    // Three words are given but two lines remain, the second being the last VIEWLEVEL.
    ASSERT_EQ(definition.count, 2);
    EXPECT_EQ(definition.line[1].value[0], 3);
}

TEST(MapDefinition, KeepsAsManyLinesAsThereIsRoomFor) {
    std::string text;
    // Five lines too many: the surplus is dropped and the count stops at kLines.
    for (int i = 0; i < MapDefinition::kLines + 5; i++) text += "DEF_PATS\r\n";
    ReadMapDefinition(text, definition);
    EXPECT_EQ(definition.count, MapDefinition::kLines);
}

}  // namespace

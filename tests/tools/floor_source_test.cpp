/*
 * Converts floor texts and reads the result with the game's ReadMapDefinition, so that the checks
 * are on the lines a game would get. The fixture lays out a folder with models and a kit of parts;
 * a test passes its own text to Convert, which writes it beside them, and then looks at the
 * definition or at the short form that Models makes of it. Mistakes are checked by their message.
 */
#include "disc/floor_source.h"

#include <gtest/gtest.h>

#include <memory>

#include "dungeon/map_definition.h"
#include "support/source_file.h"
#include "support/test_disc.h"

namespace fs = std::filesystem;

namespace {

// Folder and definition belong to the fixture. Convert hands out a reference to that one
// definition, so a further call changes what an earlier one returned.
class FloorSource : public testing::Test {
protected:
    FloorSource() {
        // The floor d09rest takes its models from d09.mpd. They must be there, as a part with an
        // unknown model is a mistake. Each model has one object, way.
        fs::create_directories(folder / "mpd_pack/d09.mpd");
        for (const char* model : {"way", "wall", "door", "corner", "floor", "down", "up", "pump"})
            Put("mpd_pack/d09.mpd/" + std::string(model) + ".model", "o way\n");
        // A range such as 5-8 defines four parts at once, the same one in its four turns. The
        // marks v and ^ are what a plan calls parts 30 and 31.
        Put("_kit.floor",
            "AMBIENT 1, 2, 3\n"
            "LIGHT_C 0, 1, 0, 9, 9, 9, 1\n"
            "LIGHT_C 0, 1, 0, 8, 8, 8, 2\n"
            "DEF_PATS 0 PT_BASE \"way.mds\", 0, 0, 0, 0, 0 DEF_ENDS\n"
            "DEF_PATS 5-8\nPT_BASE \"wall.mds\", 16, 0, 0, 0, 0\nPT_LIGHT 1, 2, -3\nDEF_ENDS\n"
            "DEF_PATS 9-12 PT_BASE \"door.mds\", 20, 0, 0, 0, 0 DEF_ENDS\n"
            "DEF_PATS 13-16 PT_BASE \"corner.mds\", 24, 0, 0, 0, 0 DEF_ENDS\n"
            "DEF_PATS 17 PT_BASE \"floor.mds\", 28, 0, 0, 0, 0 DEF_ENDS\n"
            "DEF_PATS 30 v PT_BASE \"down.mds\", 44, 0, 0, 0, 0 DEF_ENDS\n"
            "DEF_PATS 31 ^ PT_BASE \"up.mds\", 43, 0, 0, 0, 0 DEF_ENDS\n");
    }
    ~FloorSource() override { fs::remove_all(folder); }

    void Put(const std::string& name, std::string_view text) { WriteResult(folder / name, TextBytes(text)); }
    const MapDefinition& Convert(std::string_view text) {
        Put("d09rest.floor", text);
        const ByteVector made = ConvertFloor(folder / "d09rest.floor");
        ReadMapDefinition({reinterpret_cast<const char*>(made.data()), made.size()}, *definition);
        return *definition;
    }
    // Models as the game will have them: the first letters, place and turns.
    std::vector<std::string> Models() const {
        std::vector<std::string> models;
        for (const MapLine& line : definition->Lines()) {
            if (line.keyword != MapKeyword::kModel) continue;
            const int x = static_cast<int>(line.value[1]), z = static_cast<int>(line.value[3]);
            // Four letters are enough to tell the models apart; up.mds gives "up.m".
            models.push_back(std::string(line.text).substr(0, 4) + " " + std::to_string(x) + " " + std::to_string(z) +
                             " " + std::to_string(static_cast<int>(line.value[4])));
        }
        return models;
    }

    fs::path folder = MakeTemporaryFolder();
    std::unique_ptr<MapDefinition> definition = std::make_unique<MapDefinition>();
};

TEST_F(FloorSource, ATextChangesWhatItIncludes) {
    Convert(
        "include _kit.floor\n"
        "LIGHT_C 0, 1, 0, 5, 5, 5, 2\n"
        "DEF_PATS 17 PT_BASE \"pump.mds\", 30, 0, 0, 0, 0 DEF_ENDS\n");
    std::vector<float> lights;
    std::vector<const MapLine*> parts, lamps;
    for (const MapLine& line : definition->Lines()) {
        if (line.keyword == MapKeyword::kLight) lights.push_back(line.value[3]);
        if (line.keyword == MapKeyword::kModel) parts.push_back(&line);
        if (line.keyword == MapKeyword::kLamp) lamps.push_back(&line);
    }
    // The text's light has the number 2 at its end, like the kit's second one, and takes its
    // place: 8 becomes 5 and the first light stays 9.
    EXPECT_EQ(lights, (std::vector<float>{9, 5}));
    // The highest number is 31, so there are parts 0 to 31. This must hold before the parts are
    // looked up by number.
    ASSERT_EQ(parts.size(), 32u) << "the numbers that nobody gave are there, too";
    EXPECT_STREQ(parts[17]->text, "pump.mds");
    EXPECT_STREQ(parts[2]->text, "pump.mds") << "like the floor";
    EXPECT_STREQ(parts[30]->text, "down.mds");

    // The east wall: a tile further, and its lamp goes along.
    EXPECT_EQ(parts[6]->value[0], 17);
    // Part 6 is the second of 5-8 and so turned once. Its tile is 16 + 1, and the lamp at 1, -3
    // goes to 3, 1.
    EXPECT_EQ(parts[6]->value[4], 1);
    ASSERT_EQ(lamps.size(), 4u);
    EXPECT_EQ(lamps[1]->value[0], 3);
    EXPECT_EQ(lamps[1]->value[2], 1);
}

// Cells are 16 apart, so column 2 of row 1 is at 32, 16. The neighbours of a # choose its part:
// none missing gives floor, one gives a wall, two at a corner give a corner, and stairs beside it
// give a door. The turn is the side it faces: 0 up, 1 right, 2 down, 3 left. The pump at 16, 48
// has its wall below and gets 2.
TEST_F(FloorSource, APlanFindsTheParts) {
    Convert(
        "include _kit.floor\n"
        "DEF_PATS p PT_BASE \"pump.mds\", 30, 0, 0, 0, 0 DEF_ENDS\n"
        "PLAN\n"
        ".v..\n"
        "####\n"
        "##p#\n"
        "#p##\n"
        "..^.\n"
        "PLAN_ENDS\n");
    EXPECT_EQ(Models(),
              (std::vector<std::string>{"down 16 0 0", "corn 0 16 0", "door 16 16 0", "wall 32 16 0", "corn 48 16 1",
                                        "wall 0 32 3", "floo 16 32 0", "pump 32 32 0", "wall 48 32 1", "corn 0 48 3",
                                        "pump 16 48 2", "door 32 48 2", "corn 48 48 2", "up.m 32 64 2"}))
        << "a thing at a wall has it behind itself";
}

TEST_F(FloorSource, NamesTheLineOfAMistake) {
    // Expected is a part of the message. Lines are counted in the text itself, so the line after
    // an include is 2 however long the kit is.
    static const struct Case {
        const char *text, *expected;
    } cases[] = {
        {"include _kit.floor\nAMBIENT 1, 2\n", "d09rest.floor:2"},
        {"VIEW 3\n", "there is no word VIEW"},
        {"RUN_SPEED 1.x\n", "isn't a number"},
        {"PT_LIGHT 1, 2, 3\n", "between DEF_PATS"},
        {"DEF_PATS 80\nDEF_ENDS\n", "parts 0 to 70"},
        {"DEF_PATS 1\nPT_BASE \"wal.mds\", 1, 0, 0, 0, 0\nDEF_ENDS\n",
         "d09rest.floor:2: there is no wal.mds in d09.mpd"},
        {"DEF_PATS 1\nPT_COLS \"way.mds\", 0\nPT_MARKER \"seal\", 1, 1, 0, 0, 1, 0\nDEF_ENDS\n",
         "d09rest.floor:3: there is no object seal in way.model"},
        {"DEF_PATS 1\n\n", "DEF_ENDS is missing"},
        {"include _kit.floor\nPLAN\nv\n#\nPLAN_ENDS\n", "d09rest.floor:4: cell 1"},
        {"include _kit.floor\nPLAN\n.?\nPLAN_ENDS\n", "d09rest.floor:3: cell 2 of the plan (?)"},
        {"include _kit.floor\nPLAN\n##\n##\nPLAN_ENDS\n", "d09rest.floor:2: nobody gets in"},
        {"include nowhere.floor\n", "no file nowhere.floor"},
    };
    for (const Case& c : cases) {
        // Adds the text of the case to the failures in this round, as the message alone wouldn't
        // tell which one it was.
        SCOPED_TRACE(c.text);
        const std::string mistake = MistakeIn([&] { Convert(c.text); });
        EXPECT_NE(mistake.find(c.expected), std::string::npos) << mistake;
    }
}

}  // namespace

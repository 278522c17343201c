// People and rooms, made of the demo disc's kit.

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

#include "build_paths.h"
#include "disc/person_source.h"
#include "disc/room_source.h"
#include "support/source_file.h"
#include "support/test_disc.h"

namespace fs = std::filesystem;

using Files = std::vector<NamedFile>;

// Gives each test a folder with the demo's kit in it, as sources of people and rooms refer to the
// kit's models.
class KitSources : public testing::Test {
protected:
    KitSources() {
        // The path is made absolute because a link's relative target would be looked up from the
        // link's own folder.
        fs::create_directory_symlink(fs::absolute(fs::path(PICTURE_DIR) / "../../demo/gedit/_kit"), folder / "_kit");
        // The stream lives until the end of the statement, so the file is written and closed
        // before a source is converted.
        std::ofstream(folder / "event.functions")
            << "game { 37 LOAD_IN_VILLAGER(a, b, text c, x?, y?, z?, yaw?) 58 CHECK_IN_VILLAGER(a) -> int }";
        std::ofstream(folder / "_people.script") << "";
    }
    // Removes the link to the kit but not the kit, since remove_all doesn't follow links.
    ~KitSources() override { fs::remove_all(folder); }

    // What is wrong with a source of that name.
    std::string Mistake(Files (*convert)(const fs::path&), const char* name, const char* text) {
        std::ofstream(folder / name) << text;
        const std::string mistake = MistakeIn([&] { convert(folder / name); });
        // Keeps the message from the last place that has the name, as the folder before it differs
        // from run to run. Without the name, rfind gives npos; min turns that into the length, and
        // the result is empty.
        return mistake.substr(std::min(mistake.rfind(name), mistake.size()));
    }

    fs::path folder = MakeTemporaryFolder();
};

// The first case of each table has no mistake and expects an empty message. A missing part of the
// whole, such as the shell, is named without a line.
TEST_F(KitSources, MistakesAreNamedWithTheirLine) {
    const struct {
        const char *text, *message;
    } people[] = {
        {"body slim 1\nskirt 1 1 1\nhat knit 0.5 0.5 0.6\ncarries jug\n", ""},
        {"body slim 1\n", "a.person: has neither trousers nor a skirt"},
        {"body wide 1\n", "a.person:1: there is no body \"wide\""},
        {"body slim 1\nhat nothing 1 1 1\n", "a.person:2: there is no file people/hat/nothing.model"},
        {"body slim 1\nhat 1 1 1\n", "a.person:2: what hat?"},
        {"body slim 1\nskirt 1 1\n", "a.person:2: something is missing at the end of the line"},
    };
    for (const auto& c : people) EXPECT_EQ(Mistake(ConvertPerson, "a.person", c.text), c.message) << c.text;

    const struct {
        const char *text, *message;
    } rooms[] = {
        {"shell small\nlighting lamps\nput bed 0 0 0\nperson 3 p01a 1 0 1\nglow at 0 20 0 size 1\n", ""},
        {"lighting lamps\n", "a.room: has no shell"},
        {"shell small\nput bad 0 0 0\n", "a.room:2: there is no file rooms/bad.model"},
        {"shell small\nlighting lamps\n\nglow at 0 x 0\n", "a.room:4: \"x\" isn't a number"},
        {"shell small\nlighting lamps\nchange r_gold tint 1 1 1\n",
         "a.room:3: there is no picture r_gold before this line"},
        {"shell small\nlighting lamps\nBG_COL 1, 2\n", "a.room:3"},
    };
    for (const auto& c : rooms) {
        const std::string mistake = Mistake(ConvertRoom, "a.room", c.text);
        // Compares as many letters as the case gives, so "a.room:3" checks just the place. An
        // empty expectation compares the whole message, or it would fit any mistake.
        EXPECT_EQ(mistake.substr(0, c.message[0] ? std::string(c.message).size() : mistake.npos), c.message) << mistake;
    }
}

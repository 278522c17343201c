/*
 * Loads built overlay modules from a folder that plays the disc and checks the reasons given for
 * refusals. The fixture seals a module; Load writes the bytes it is given as TITLE.BIN, opens the
 * folder as the disc and asks for the entry. An empty message means that the module was loaded, so
 * most checks compare messages alone.
 */
#include "platform/overlay.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "build_paths.h"
#include "disc/overlay_writer.h"
#include "disc/source.h"
#include "game/overlays.h"
#include "platform/disc.h"

namespace fs = std::filesystem;

class OverlayModule : public testing::Test {
protected:
    OverlayModule() { fs::create_directories(folder); }
    ~OverlayModule() override { fs::remove_all(folder); }

    // The reason why a module with this content isn't loaded; empty: it is.
    std::string Load(const ByteVector& file, const char* entry = "MakeTitleOverlay") {
        WriteResult(folder / "TITLE.BIN", file);
        EXPECT_TRUE(OpenDisc(folder));
        std::string message;
        const void* object = LoadOverlayModule("TITLE.BIN", entry, kOverlayInterface, &message);
        EXPECT_EQ(object == nullptr, !message.empty());
        return message;
    }

    // Members are made in this order, before the constructor's body runs: the path is there for
    // create_directories, and module for sealed. The process id keeps test programs that run side
    // by side apart.
    const fs::path folder = fs::path(testing::TempDir()) / ("overlay_test" + std::to_string(getpid()));
    const ByteVector module = ReadSource(BUILD_DIR "/title.so");
    const ByteVector sealed = SealModule(module, kOverlayInterface);
};

TEST_F(OverlayModule, LoadsAndLoadsAgain) {
    EXPECT_EQ(Load(sealed), "");
    EXPECT_EQ(Load(sealed), "");
}

// The next one gets the same place in memory's list of files: the last one must be gone by then.
TEST_F(OverlayModule, TakesTheOthersPlace) {
    const ByteVector dungeon = SealModule(ReadSource(BUILD_DIR "/dungeon.so"), kOverlayInterface);
    EXPECT_EQ(Load(dungeon, "MakeDungeonOverlay"), "");
    EXPECT_EQ(Load(sealed), "");
    EXPECT_EQ(Load(dungeon, "MakeDungeonOverlay"), "");
}

TEST_F(OverlayModule, SaysWhyItIsRefused) {
    ByteVector changed = sealed;
    // One changed bit leaves the length and the ending as they were, so only the content can give
    // it away.
    changed[changed.size() / 2] ^= std::byte{1};
    EXPECT_EQ(Load(changed), "TITLE.BIN is damaged");
    EXPECT_EQ(Load({sealed.begin() + 1, sealed.end()}), "TITLE.BIN is damaged");
    EXPECT_EQ(Load({sealed.begin(), sealed.end() - 1}), "TITLE.BIN isn't a whole module");
    EXPECT_EQ(Load(module), "TITLE.BIN isn't a whole module");
    EXPECT_EQ(Load({}), "TITLE.BIN isn't a whole module");
    EXPECT_EQ(Load(SealModule(module, kOverlayInterface + 1)), "TITLE.BIN was made for another version of the game");
    // A sealed text has a good seal and fails only when it is loaded; what follows the colon is
    // left open.
    EXPECT_NE(Load(SealModule(TextBytes("a text"), kOverlayInterface)).find("TITLE.BIN can't be loaded: "),
              std::string::npos);
    EXPECT_NE(Load(sealed, "MakeNothing").find("TITLE.BIN can't be loaded: "), std::string::npos);

    // Load would write the file again, so this case calls LoadOverlayModule itself.
    fs::remove(folder / "TITLE.BIN");
    EXPECT_TRUE(OpenDisc(folder));
    std::string message;
    EXPECT_EQ(LoadOverlayModule("TITLE.BIN", "MakeTitleOverlay", kOverlayInterface, &message), nullptr);
    EXPECT_EQ(message, "TITLE.BIN is missing from the disc");
}

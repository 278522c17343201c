/*
 * Checks what ReadCommandLine makes of arguments and environment: the defaults, the values read,
 * and the exit with a usage text.
 */
#include "platform/host.h"
#include "build_paths.h"

#include <gtest/gtest.h>

// Puts the program's name in front, as argv[0]. No null pointer ends the list, so only the count
// tells where it stops.
static HostOptions Read(std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "game");
    return ReadCommandLine(static_cast<int>(arguments.size()), const_cast<char**>(arguments.data()));
}

TEST(CommandLine, DefaultsFollowTheProgramAndTheUser) {
    setenv("XDG_DATA_HOME", "/data", 1);
    EXPECT_EQ(Read({}).disc, BUILD_DIR "/disc");
    EXPECT_EQ(Read({}).cards, "/data/velmoraine/cards");
    // A relative XDG_DATA_HOME doesn't count, so the directory under HOME is used.
    setenv("XDG_DATA_HOME", "relative", 1);
    setenv("HOME", "/home/player", 1);
    EXPECT_EQ(Read({}).cards, "/home/player/.local/share/velmoraine/cards");
    EXPECT_EQ(Read({"--frames", "12", "--disc", "d"}).frames, 12);
}

TEST(CommandLine, WrongArgumentsGiveTheUsage) {
    for (const std::vector<const char*>& arguments : std::vector<std::vector<const char*>>{{"--frames"},
                                                                                           {"--frames", "0"},
                                                                                           {"--frames", "1x"},
                                                                                           {"--frames", "99999999999"},
                                                                                           {"--disc", ""},
                                                                                           {"disc"}}) {
        // ReadCommandLine ends the process here, so each case runs in a child process.
        EXPECT_EXIT(Read(arguments), testing::ExitedWithCode(2), "usage: game");
    }
}

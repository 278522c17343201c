/*
 * Plays written button scripts into the pad ports and checks the bytes that scePadRead gives,
 * blank by blank. Load writes a script to a file and reads it in; WaitVBlank then moves the replay
 * on. Refused scripts have to name the line at fault.
 */
#include "platform/pad.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/clock.h"

class PadReplay : public testing::Test {
protected:
    ~PadReplay() override { std::filesystem::remove(path); }

    bool Load(const std::string& text) {
        std::ofstream(path) << text;
        return LoadPadReplay(path, &message);
    }

    const std::string path = testing::TempDir() + "pad_test" + std::to_string(getpid());
    std::string message;
};

TEST_F(PadReplay, ReachesThePortsAtItsBlanks) {
    ASSERT_TRUE(
        Load("# the menu\n"
             "1 0 Cross+up   # first choice\n"
             "\n"
             "2 0 - 0 255 128 1\n"
             "2 1 L2\n"))
        << message;
    unsigned char data[32];
    EXPECT_EQ(scePadRead(0, 0, data), 0) << "not opened yet";
    scePadPortOpen(0, 0, nullptr);
    scePadPortOpen(1, 0, nullptr);

    // A button that is down has its bit cleared: up makes 0xEF, Cross 0xBF. The script gives the
    // left stick first, the data the right one, so 0 255 128 1 comes out as 128, 1, 0, 255.
    const unsigned char expected[][8] = {
        {0, 0x73, 0xFF, 0xFF, 128, 128, 128, 128},
        {0, 0x73, 0xEF, 0xBF, 128, 128, 128, 128},
        {0, 0x73, 0xFF, 0xFF, 128, 1, 0, 255},
    };
    for (const auto& bytes : expected) {
        ASSERT_NE(scePadRead(0, 0, data), 0);
        EXPECT_EQ(std::vector(data, data + 8), std::vector(bytes, bytes + 8)) << "blank " << VBlankCount();
        WaitVBlank();
    }
    // Three blanks have been waited for by now, and the L2 of blank 2 is still down.
    ASSERT_NE(scePadRead(1, 0, data), 0);
    EXPECT_EQ(data[3], 0xFE);
}

TEST_F(PadReplay, MalformedLinesAreNamed) {
    for (const char* line : {"x 0 up", "-1 0 up", "9", "9 2 up", "9 0", "9 0 jump", "9 0 up+", "9 0 up 1 2 3",
                             "9 0 up 1 2 3 256", "9 0 up 1 2 3 4 5", "3 0 up"}) {
        EXPECT_FALSE(Load(std::string("4 0 up\n") + line + "\n")) << line;
        EXPECT_NE(message.find(":2: "), std::string::npos) << message;
    }
    EXPECT_FALSE(LoadPadReplay("/nowhere", &message));
}

/*
 * Tests files being read in the background while the program goes on. LoadFileBG queues a file and
 * gives it a number, ReadBG and ReadBGSync move the work on, and ReadBGSync returns 0 once nothing
 * is left. Work advances with the vertical blank, so a loop that waits for files has to call
 * WaitVBlank.
 */
#include "core/read_queue.h"

#include <gtest/gtest.h>

#include "core/archive.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "support/test_disc.h"

class ReadQueue : public testing::Test {
protected:
    // Empties the queue, which outlives a single test.
    void SetUp() override { StartReadBG(); }

    Bytes Room(int file) { return Bytes(rooms[file]); }

    TestDisc disc{{{"a.txt", TextBytes("first")}, {"b.txt", TextBytes("second")}, {"c.txt", TextBytes("third")}}};
    alignas(64) std::byte rooms[3][64] = {};
};

TEST_F(ReadQueue, FilesArriveInOrderOneStepABlank) {
    int size = -1;
    EXPECT_NE(LoadFileBG("a.txt", Room(0), &size), 0);
    // The size is known as soon as the file is queued, before anything is read.
    EXPECT_EQ(size, 5);
    EXPECT_EQ(LoadFileBG("none.txt", Room(1), &size), 0);
    EXPECT_EQ(size, 0);
    EXPECT_EQ(LoadFileBG("b.txt", Room(1).first(5)), 0);  // no room
    const int second = LoadFileBG("b.txt", Room(1));

    std::string order;
    for (int blank = 0; ReadBGSync(); blank++) {
        // Ends the test instead of hanging if the queue never finishes.
        ASSERT_LT(blank, 10);
        ReadBG();  // nothing more within the same blank
        order += GetReadBGFile(0)->done ? 'a' : '-';
        order += GetReadBGFile(1)->done ? 'b' : '-';
        order += ' ';
        WaitVBlank();
    }
    // One pair for each blank. The second file finishes in the step that ends the loop, so no pair
    // shows it.
    EXPECT_EQ(order, "-- a- a- ");
    // Seven bytes, to include the zero after the word.
    EXPECT_EQ(std::memcmp(GetReadBGFile(1)->buffer.data(), "second", 7), 0);
    EXPECT_EQ(ReadBGFile(second), GetReadBGFile(1));
    EXPECT_EQ(ReadBGFile(0), nullptr);
    EXPECT_EQ(GetReadBGFile(2), nullptr);
    EXPECT_EQ(GetReadBGFile(32), nullptr);
}

TEST_F(ReadQueue, TakesThirtyTwoFilesAndNamesThatFit) {
    EXPECT_EQ(LoadFileBG("", Room(0)), 0);
    EXPECT_EQ(LoadFileBG(std::string(200, 'a').c_str(), Room(0)), 0);
    // The same file may wait many times, even for the same room.
    for (int i = 0; i < 32; i++) EXPECT_NE(LoadFileBG("a.txt", Room(0)), 0);
    EXPECT_EQ(LoadFileBG("a.txt", Room(0)), 0);
    StartReadBG();
    EXPECT_EQ(ReadBGSync(), 0);
}

TEST_F(ReadQueue, ResetWhileAReadRunsWritesNothingMore) {
    const int abandoned = LoadFileBG("a.txt", Room(0));
    // Starts the read, so that the reset falls in the middle of it.
    ReadBG();
    StartReadBG();
    EXPECT_NE(LoadFileBG("b.txt", Room(1)), 0);
    EXPECT_EQ(ReadBGFile(abandoned), nullptr);
    while (ReadBGSync()) WaitVBlank();
    EXPECT_EQ(rooms[0][0], std::byte{0});
    EXPECT_EQ(rooms[1][0], std::byte{'s'});
}

TEST_F(ReadQueue, ABlockingReadBetweenLeavesTheQueueWhole) {
    LoadFileBG("a.txt", Room(0));
    ReadBG();
    EXPECT_EQ(LoadFile2("c.txt", Room(2)), 1);
    EXPECT_EQ(rooms[2][0], std::byte{'t'});
    WaitVBlank();
    EXPECT_EQ(ReadBGSync(), 0);
    // The interrupted file still arrives in its own room.
    EXPECT_EQ(rooms[0][0], std::byte{'f'});
}

TEST_F(ReadQueue, AnUnreadableDiscStopsTheProgram) {
    std::filesystem::resize_file(disc.folder / "DATA.DAT", 0);
    LoadFileBG("a.txt", Room(0));
    EXPECT_DEATH(
        {
            while (ReadBGSync()) WaitVBlank();
        },
        "error at a.txt: the disc can't be read");
    // The first death happened in a child process, so a.txt is still queued here, and either file
    // may fail first.
    EXPECT_DEATH(LoadFile2("c.txt", Room(2)), "error at a.txt|error at c.txt");
}

/*
 * Checks the arenas that hand out memory in units, and the layouts that divide the big buffer
 * among them. Space is taken from front to back and given back by clearing the whole arena; a
 * request that doesn't fit stops the program with the arena's name and fill. The last test needs a
 * build with AddressSanitizer, whose reports it expects.
 */
#include "core/dataset.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "graphics/memory_layout.h"
#include "platform/address.h"

TEST(DataSet, ArenaCountsUnitsAndStopsWhenItIsFull) {
    alignas(64) static std::byte storage[10 * kUnitSize];
    CDataAlloc2 arena{Bytes(storage)};
    EXPECT_EQ(arena.Alloc(1), storage);
    // A unit is 16 bytes. After one unit the next 64-byte boundary is unit 4; two units from there
    // end at byte 96, and four more fill all ten.
    EXPECT_EQ(arena.Alloc64(2), storage + 64);
    EXPECT_EQ(arena.Alloc(4), storage + 96);
    EXPECT_EQ(arena.Free(), 0);
    EXPECT_DEATH(arena.Alloc(1), "Alocation Error! 10/10 in an object without a name");
    // Rounding unit 10 up to a multiple of four gives 12, more than the arena has.
    EXPECT_DEATH(arena.Align64(), "Alocation Error! 12/10");

    arena.Clear();
    arena.Alloc(6);
    EXPECT_DEATH(arena.Alloc(5), "Alocation Error! 6/10");
    // From 6 the start moves up to 8, and three more make 11. The failed requests ran in child
    // processes, so the arena here still stands at 6.
    EXPECT_DEATH(arena.Alloc64(3), "Alocation Error! 11/10");
    EXPECT_DEATH(arena.Alloc(-1), "Alocation Error! 6/10");
}

TEST(DataSet, LayoutsTakeThePlannedUnitsAndClearedMemory) {
    BufferAllClear();
    EXPECT_EQ(GlobalDataBuffer.Used(), 1444096);
    EXPECT_EQ(read_buffer.size(), 1600000u);
    // Nonzero bytes before the switch: whatever of them ends up in the rest must have been cleared
    // to pass the last check.
    std::ranges::fill(read_buffer, std::byte{0xFF});
    VisualData.Alloc(1);

    testing::internal::CaptureStdout();
    SetMenuDataBuffer();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "272060/1690000\n");
    EXPECT_DEATH(VisualData.Alloc(1), "Alocation Error! 0/0 in VisualData");  // not in this layout
    const Bytes rest = GlobalDataBuffer.Rest();
    EXPECT_TRUE(std::ranges::all_of(rest, [](std::byte b) { return b == std::byte{0}; }));
}

struct Part {
    int number = 7;
    char name[1000] = {};
};

TEST(DataSet, ObjectsOfArenasClearedInAnyOrderKeepApart) {
    // No storage is set for these arenas, yet Make has to work.
    CDataAlloc2 arenas[3];
    std::span<Part> parts[3];
    for (int round = 0; round < 1000; round++) {
        // Gives 0 to 2 in the pattern 0, 2, 1, 1, 1, 2, so the arenas are refilled unevenly.
        const int refilled = round * round % 3 + round % 2;
        arenas[refilled].Clear();
        const int count = 1 + round % 23;
        parts[refilled] = {arenas[refilled].Make<Part>(count), static_cast<size_t>(count)};
        for (Part& part : parts[refilled]) {
            ASSERT_EQ(part.number, 7);
            // The mark shows later whether another arena's objects were laid over these.
            part.number = refilled;
        }
        for (int i = 0; i < 3; i++) {
            for (const Part& part : parts[i]) ASSERT_EQ(part.number, i) << "round " << round;
        }
    }
    EXPECT_EQ(BusPointer(BusAddress(parts[0].data())), parts[0].data());
}

TEST(DataSet, WritingBehindABlockIsReported) {
    InitializeDataBuffer();
    SetDataBuffer(&MotionData, 100);
    std::byte* block = MotionData.Alloc(2);
    EXPECT_DEATH(block[2 * kUnitSize] = std::byte{1}, "use-after-poison");
    Part* part = MotionData.Make<Part>();
    MotionData.Clear();
    // Clearing makes old pointers unusable at once, before the memory is handed out again.
    EXPECT_DEATH(part->number = 1, "use-after-poison");
}

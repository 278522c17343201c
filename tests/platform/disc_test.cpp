/*
 * Reads files from a folder as if they were on a disc, and writes host files into another folder.
 * A read is only accepted at first: the data arrives with a later blank, and until then the drive
 * is busy and the buffer unchanged. Errors in the sectors therefore show in sceCdGetError and not
 * in the result of sceCdRead.
 */
#include "platform/disc.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/clock.h"

namespace fs = std::filesystem;

class Disc : public testing::Test {
protected:
    Disc() {
        fs::create_directories(folder / "disc");
        // Two bytes more than a sector, so a read of two sectors has to fill up the second one.
        Write("data.dat", std::string(kSectorSize, 'a') + "bc");
        Write("Title.bin", std::string(kSectorSize, 't'));
        EXPECT_TRUE(OpenDisc((folder / "disc").string()));
    }
    ~Disc() override { fs::remove_all(folder); }

    void Write(const char* name, const std::string& contents) { std::ofstream(folder / "disc" / name) << contents; }

    // The process number keeps test runs at the same time out of each other's folder.
    const fs::path folder = fs::path(testing::TempDir()) / ("disc_test" + std::to_string(getpid()));
    // The question marks show whether a read has touched the buffer.
    std::vector<std::byte> buffer = std::vector<std::byte>(2 * kSectorSize, std::byte{'?'});
};

TEST_F(Disc, ReadTakesABlankAndFillsTheLastSectorWithZeros) {
    sceCdlFILE file;
    // Capitals find the file in small letters, but the name must match in full.
    ASSERT_TRUE(sceCdSearchFile(&file, "\\DATA.DAT;1"));
    EXPECT_EQ(file.size, kSectorSize + 2u);
    EXPECT_FALSE(sceCdSearchFile(&file, "\\DATA.DA;1"));

    ASSERT_TRUE(sceCdRead(file.lsn, buffer));
    EXPECT_FALSE(sceCdRead(file.lsn, buffer)) << "accepted while busy";
    EXPECT_EQ(sceCdSync(1), 1);
    EXPECT_EQ(buffer[0], std::byte{'?'});
    WaitVBlank();
    EXPECT_EQ(sceCdSync(1), 0);
    EXPECT_EQ(sceCdGetError(), 0);
    EXPECT_EQ(buffer[0], std::byte{'a'});
    EXPECT_EQ(buffer[kSectorSize + 1], std::byte{'c'});
    EXPECT_EQ(buffer[kSectorSize + 2], std::byte{0});
}

TEST_F(Disc, BrokenOffReadWritesNothing) {
    sceCdlFILE file;
    ASSERT_TRUE(sceCdSearchFile(&file, "\\DATA.DAT;1"));
    ASSERT_TRUE(sceCdRead(file.lsn, buffer));
    sceCdBreak();
    EXPECT_EQ(sceCdSync(0), 0);
    EXPECT_EQ(buffer[0], std::byte{'?'});
}

TEST_F(Disc, SectorsBeyondAFileAreAnError) {
    sceCdlFILE file;
    ASSERT_TRUE(sceCdSearchFile(&file, "cdrom0:\\TITLE.BIN;1"));
    // Sector 0 belongs to no file, the second read starts in a file of one sector and runs past
    // its end, and the last would overflow when sectors are added.
    for (const uint32_t sector : {0u, file.lsn, 0xFFFFFFFFu}) {
        ASSERT_TRUE(sceCdRead(sector, buffer));
        EXPECT_EQ(sceCdSync(0), 0);
        EXPECT_NE(sceCdGetError(), 0) << "sector " << sector;
        EXPECT_EQ(buffer[0], std::byte{'?'});
    }
}

TEST_F(Disc, HostFilesStayInTheirFolder) {
    const std::string text = "picture";
    const auto contents = std::as_bytes(std::span(text));
    EXPECT_FALSE(WriteHostFile("host0:a.tga", contents)) << "no folder yet";
    SetHostFolder((folder / "host").string());
    // The drive letter becomes a folder, and missing folders are created on the way.
    EXPECT_TRUE(WriteHostFile("host0:y:/capture/a.tga", contents));
    EXPECT_EQ(fs::file_size(folder / "host/y/capture/a.tga"), text.size());
    EXPECT_FALSE(WriteHostFile("host0:../a.tga", contents));
    EXPECT_FALSE(fs::exists(folder / "a.tga"));
}

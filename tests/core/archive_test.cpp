/*
 * Builds small discs from named files and reads them back through the game's loaders, first whole
 * and then damaged. LoadFile2 and LoadPackFile report a failure by returning 0, while LoadFile and
 * InitCDFile end the program with a message, which the death tests look for. A pack is itself one
 * file on the disc, and GetPackFile then finds the files inside it.
 */
#include "core/archive.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/formats.h"
#include "core/pack.h"
#include "disc/pack_writer.h"
#include "platform/disc.h"
#include "support/test_disc.h"

static std::string Text(ConstBytes bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

// The names mix case, slashes and a subfolder on purpose. The long file has one byte more than a
// disc sector of 2048, so its end lies in a second one.
static const std::vector<NamedFile> kFiles{
    {"CHARA\\C01D.CHR", TextBytes("hero")},
    {"img/long.img", TextBytes(std::string(2049, 'x'))},
    {"img/a_usa/menu.img", TextBytes("menu")},
};

TEST(Archive, FindsFilesAsTheGameNamesThem) {
    const TestDisc disc(kFiles);
    alignas(64) std::byte buffer[4096];
    // Size 0 stands for a file that isn't found. img/menu.img is found although it's stored in
    // img/a_usa, but a folder alone or the wrong folder finds nothing.
    const struct {
        const char* path;
        int size;
    } cases[] = {
        {"chara/c01d.chr", 4},
        {"cdrom0:chara/c01d.chr", 4},
        {"img/long.img", 2049},
        {"img/menu.img", 4},
        {"img", 0},
        {"chara/menu.img", 0},
        {"", 0},
    };
    for (const auto& c : cases) {
        // Starts at -1 to show that a failed load sets the size to 0.
        int size = -1;
        EXPECT_EQ(LoadFile2(c.path, buffer, &size), c.size > 0) << c.path;
        EXPECT_EQ(size, c.size) << c.path;
    }
    EXPECT_DEATH(LoadFile("img/none.img", buffer), "File open error \"img/none.img\"");
}

TEST(Archive, WritesOnlyWhatTheFileHolds) {
    const TestDisc disc(kFiles);
    std::byte buffer[2050]{};
    // One byte too little room: the load must fail before it writes anything.
    EXPECT_EQ(LoadFile2("img/long.img", Bytes(buffer).first(2048)), 0);
    EXPECT_EQ(buffer[0], std::byte{0});
    EXPECT_EQ(LoadFile2("img/long.img", buffer), 1);
    EXPECT_EQ(buffer[2048], std::byte{'x'});
    // The byte after the file stays untouched, so the second sector isn't copied whole.
    EXPECT_EQ(buffer[2049], std::byte{0});
}

TEST(Archive, LeavesOutDamagedFilesAndStopsForADamagedIndex) {
    const DiscArchive whole = MakeArchive(kFiles);
    std::byte buffer[4096];

    DiscArchive shortData = whole;
    // Fewer bytes than long.img alone needs, yet the file before it still loads.
    shortData.data.resize(2048);
    {
        const TestDisc disc(shortData);
        EXPECT_EQ(LoadFile2("chara/c01d.chr", buffer), 1);
        EXPECT_EQ(LoadFile2("img/long.img", buffer), 0);
    }
    DiscArchive shortIndex = whole;
    // One lost byte costs only the last file. Its name cut by a letter must not find it either.
    shortIndex.index.pop_back();
    {
        const TestDisc disc(shortIndex);
        EXPECT_EQ(LoadFile2("img/long.img", buffer), 1);
        EXPECT_EQ(LoadFile2("img/a_usa/menu.img", buffer), 0);
        EXPECT_EQ(LoadFile2("img/a_usa/menu.im", buffer), 0);
    }
    const TestDisc disc(whole);
    for (const size_t size : {0u, 3u, 95u}) {
        WriteResult(disc.folder / "DATA.HD2", ByteVector(whole.index.begin(), whole.index.begin() + size));
        OpenDisc(disc.folder);
        // The death happens in a child process, so the loop goes on here with the next size.
        EXPECT_DEATH(InitCDFile(), "The disc's index is damaged") << size;
    }
    std::filesystem::remove(disc.folder / "DATA.DAT");
    OpenDisc(disc.folder);
    // The index on the disc is still the 95 bytes of the last round, yet the message names
    // DATA.DAT: the data file is missed before the index is judged.
    EXPECT_DEATH(InitCDFile(), "File open error \"DATA.DAT\"");
}

TEST(Archive, BuilderRefusesNamesThatTheGameWouldMixUp) {
    EXPECT_THROW(MakeArchive({{"a/x", {}}, {"A\\X", {}}}), std::runtime_error);
    // Order matters. With the longer name first, a search for img/x could stop at menu/img/x; the
    // other way round, below, is allowed.
    EXPECT_THROW(MakeArchive({{"menu/img/x", {}}, {"img/x", {}}}), std::runtime_error);
    EXPECT_THROW(MakeArchive({{"a//x", {}}}), std::runtime_error);
    EXPECT_NO_THROW(MakeArchive({{"img/x", {}}, {"menu/img/x", {}}}));
}

static ByteVector SomePack() {
    return MakePack({{"info.cfg", TextBytes("text")}, {"Body.x.mds", TextBytes("b")}, {"arm.mds", TextBytes("arms")}});
}

TEST(PackFile, GivesFilesByNamePlaceAndExtension) {
    const TestDisc disc({{"chara/hero.pak", SomePack()}, {"empty.pak", MakePack({})}});
    alignas(64) std::byte buffer[4096];
    ASSERT_EQ(LoadPackFile("chara/hero.pak", buffer), 1);
    // Without a pack as argument, the last one loaded is searched. Folder and case don't count,
    // but the name must be complete.
    EXPECT_EQ(Text(GetPackFile("some/folder/INFO.CFG")), "text");
    EXPECT_EQ(GetPackFile("inf").data(), nullptr);

    // A view, not a copy: once empty.pak is loaded into the buffer, this shows that pack.
    const Bytes pack = buffer;
    std::string_view name;
    EXPECT_EQ(Text(GetPackFile(pack, 1, &name)), "b");
    EXPECT_EQ(name, "Body.x.mds");
    EXPECT_EQ(GetPackFile(pack, 3).data(), nullptr);

    PackEntry entries[4];
    // The extension begins at the first dot, so Body.x.mds has x.mds and only arm.mds matches
    // here.
    EXPECT_EQ(GetPackFileExt(pack, "MDS", entries), 1);
    EXPECT_EQ(entries[0].name, "arm.mds");
    EXPECT_EQ(GetPackFileExt(pack, "x.mds", entries), 1);

    ASSERT_EQ(LoadPackFile("empty.pak", buffer), 1);
    EXPECT_EQ(GetPackFile(pack, 0).data(), nullptr);
    EXPECT_EQ(LoadPackFile("none.pak", buffer), 0);
    EXPECT_EQ(GetPackFile("arm.mds").data(), nullptr);
}

TEST(PackFile, EndsWhereADamagedChainLeavesIt) {
    const ByteVector whole = SomePack();
    // Each value overwrites one field of the first entry. A broken chain hides the files after it,
    // while a bad size or place costs only that file.
    const struct {
        const char* what;
        size_t offset;
        uint32_t value;
        bool firstFileIsThere;
    } cases[] = {
        {"chain stands still", Pack::kNext, 0, true},
        {"chain leaves the pack", Pack::kNext, 0xFFFFFFF0, true},
        {"file is larger than the pack", Pack::kSize, 0x7FFFFFFF, false},
        {"file lies outside", Pack::kData, 0xFFFFFFFF, false},
    };
    for (const auto& c : cases) {
        ByteVector pack = whole;
        std::memcpy(pack.data() + c.offset, &c.value, sizeof c.value);
        EXPECT_EQ(GetPackFile(pack, "info.cfg").data() != nullptr, c.firstFileIsThere) << c.what;
        EXPECT_EQ(GetPackFile(pack, "arm.mds").data() != nullptr, c.offset != Pack::kNext) << c.what;
    }
    // Cuts the pack at every length. Whether arm.mds is still found depends on the cut, but there
    // is never more than the one.
    for (size_t size = 0; size < whole.size(); size++) {
        ByteVector pack(whole.begin(), whole.begin() + static_cast<ptrdiff_t>(size));
        PackEntry entries[4];
        EXPECT_LE(GetPackFileExt(pack, "mds", entries), 1);
    }
}

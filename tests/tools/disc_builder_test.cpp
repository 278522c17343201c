/*
 * Puts small source trees in a temporary folder, has ConvertSources turn them into the files of a
 * disc, and checks the outcome in one of three ways. Some tests hand the files to a TestDisc and
 * read them with the game's own loaders, some look into the returned list, and some compare
 * messages. A mistake ends the conversion and comes back through MistakeIn, while notes go to
 * stderr and the conversion goes on. The ImageWriter tests need no folder, as they build their
 * pictures in memory.
 */
#include "disc/disc_builder.h"

#include <gtest/gtest.h>
#include <png.h>

#include <algorithm>

#include "core/archive.h"
#include "core/command_text.h"
#include "core/pack.h"
#include "disc/image_writer.h"
#include "disc/picture.h"
#include "graphics/texture.h"
#include "support/source_file.h"
#include "support/test_disc.h"
#include "town/map/formats.h"

namespace fs = std::filesystem;

// The test framework makes a new fixture for each test, so each has a folder of its own and finds
// nothing that another one left. Sources must be put there before the test calls ConvertSources.
class DiscBuilder : public testing::Test {
protected:
    // Runs after a failed ASSERT, too. A folder that the test has already removed does no harm,
    // since remove_all takes a missing path for nothing to do.
    ~DiscBuilder() override { fs::remove_all(sources); }

    // The folders above the file are made on the way, so a name may lead through several, as
    // town/people.pak/a.txt does.
    void Put(const fs::path& name, std::string_view text) {
        fs::create_directories((sources / name).parent_path());
        WriteResult(sources / name, TextBytes(text));
    }
    // Two pixels: red, and blue that is half transparent where the format can say so. Wider ones go on with nothing.
    void PutPng(const fs::path& name, uint32_t format, uint32_t width = 2) {
        fs::create_directories((sources / name).parent_path());
        // The braces set the other fields to zero; libpng wants its opaque pointer null before a
        // write.
        png_image png{};
        png.version = PNG_IMAGE_VERSION;
        png.width = width;
        png.height = 1;
        png.format = format;
        png.colormap_entries = 2;
        // Serves twice: as the pixels of an RGBA picture, and as the palette of one with indices.
        // Two colours take 8 of the 12 bytes and the rest is zero, so a third pixel is black and
        // wholly transparent. The two arrays below end after two pixels, so a width of 3 needs
        // PNG_FORMAT_RGBA.
        const uint8_t colours[12] = {255, 0, 0, 255, 0, 0, 255, 128};
        const uint8_t plain[] = {255, 0, 0, 0, 0, 255};
        const uint8_t indices[] = {0, 1};
        const void* pixels = format & PNG_FORMAT_FLAG_COLORMAP ? indices : format == PNG_FORMAT_RGB ? plain : colours;
        // The zero before the palette is the length of a row, which libpng then takes from the
        // width. A failed ASSERT leaves this function but not the test that called it.
        ASSERT_TRUE(png_image_write_to_file(&png, (sources / name).c_str(), 0, pixels, 0, colours)) << png.message;
    }

    fs::path sources = MakeTemporaryFolder();
};

// Folders may lie in each other: the pictures of faces.img become one file, which then is a file
// in people.pak. The script finds all.functions one folder further up.
TEST_F(DiscBuilder, FoldersWithAnExtensionBecomeOneFile) {
    Put("README.md", "for people");
    Put("town/info.cfg", "MODEL");
    Put("town/event.script", "include \"all.functions\" entry 1 { WAVE() }");
    Put("all.functions", "game { 1 WAVE() }");
    Put("town/people.pak/a.txt", "a");  // gets a line break
    PutPng("town/people.pak/faces.img/old.png", PNG_FORMAT_RGB);
    const TestDisc disc(ConvertSources(sources));

    alignas(64) std::byte buffer[4096];
    // 0 means that the disc has no such file. What is for people and what scripts merely include
    // leave none, while the script itself is there as event.stb.
    EXPECT_EQ(LoadFile2("readme.md", buffer), 0);
    EXPECT_EQ(LoadFile2("all.functions", buffer), 0);
    EXPECT_EQ(LoadFile2("town/event.stb", buffer), 1);
    EXPECT_EQ(LoadFile2("town/info.cfg", buffer), 1);
    // All loads share the buffer, so the pack comes last and nothing is loaded over it while its
    // files are looked up.
    ASSERT_EQ(LoadPackFile("town/people.pak", buffer), 1);
    EXPECT_EQ(GetPackFile("a.txt").size(), 2u);
    CTexture texture;
    SetTextureInfo(&texture, GetPackFile("faces.img"), 0);
    // The picture's name is that of its file without the extension.
    EXPECT_STREQ(texture.name, "old");
    EXPECT_EQ(texture.width, 2);
}

// A palette gives one byte a pixel and a list of colours, the other two formats give four bytes a
// pixel.
TEST_F(DiscBuilder, ThePictureFileDecidesThePixelFormat) {
    PutPng("palette.png", PNG_FORMAT_RGBA_COLORMAP);
    PutPng("alpha.png", PNG_FORMAT_RGBA);
    PutPng("plain.png", PNG_FORMAT_RGB);
    const DiscPicture palette = ReadPng(sources / "palette.png");
    EXPECT_EQ(palette.pixels, (std::vector<uint8_t>{0, 1}));
    // Red is in the lowest byte and alpha in the highest. Alpha goes to 128 instead of 255: 255
    // becomes 0x80, and the half transparent 128 becomes 0x40.
    EXPECT_EQ(palette.colours, (std::vector<uint32_t>{0x800000FF, 0x40FF0000}));
    EXPECT_EQ(ReadPng(sources / "alpha.png").pixels, (std::vector<uint8_t>{255, 0, 0, 128, 0, 0, 255, 64}));
    // A file without alpha counts as solid, so both pixels get 128.
    EXPECT_EQ(ReadPng(sources / "plain.png").pixels, (std::vector<uint8_t>{255, 0, 0, 128, 0, 0, 255, 128}));
}

TEST_F(DiscBuilder, LanguagesHaveFromEnglishWhatTheyLack) {
    Put("town/a_1.mes", "[1]\nGood morning");
    // Longer than the English text, so that the sizes tell a file that was kept from a copy of
    // a_1.
    Put("town/a_4.mes", "[1]\nGuten Morgen, alle miteinander");
    Put("commenu/a_usa/b.txt", "b");
    const std::vector<NamedFile> files = ConvertSources(sources);
    // A file that isn't in the list has size 0, so a language that got nothing fails the
    // comparisons below.
    const auto size = [&](const char* name) {
        const auto file = std::ranges::find(files, name, &NamedFile::name);
        return file == files.end() ? 0 : file->data.size();
    };
    EXPECT_GT(size("town/a_4.mes"), size("town/a_1.mes"));
    for (const char* name : {"town/a_0.mes", "town/a_6.mes"}) EXPECT_EQ(size(name), size("town/a_1.mes")) << name;
    // Folders of a language are filled as well: b.txt comes from a_usa, with its one letter and a
    // line break.
    EXPECT_EQ(size("commenu/a_spa/b.txt"), 2u);
}

// A town's pictures: those of all towns, some in a colour of its own.
TEST_F(DiscBuilder, AnArchiveOfPicturesIsATextThatChangesAnother) {
    PutPng("_kit/old.png", PNG_FORMAT_RGBA_COLORMAP);
    Put("_kit/all.pictures", "default roof tint 1 1 1\npicture wall old.png\npicture roof old.png $roof\n");
    // The town's let wins over the kit's default for roof, though the include comes after it.
    // Without takes out a picture that the include brought, so the archive has two left.
    Put("e02/bld.pictures",
        "let roof tint 0.5 1 1\ninclude all.pictures\nwithout wall\n"
        "picture flag old.png stripes 1 0 100 0\n");
    const TestDisc disc(ConvertSources(sources));
    alignas(64) std::byte archive[8192];
    ASSERT_EQ(LoadFile2("e02/bld.img", archive), 1);
    CTexture flag, roof;
    // The flag is at 0 and the roof at 1, although the line of the flag is the last.
    SetTextureInfo(&flag, archive, 0);
    SetTextureInfo(&roof, archive, 1);
    EXPECT_STREQ(flag.name, "flag");
    EXPECT_STREQ(roof.name, "roof");
    // Half of red's 255 is 127.5, which is rounded up to 128, or 0x80. Alpha isn't tinted and
    // stays 0x80.
    EXPECT_EQ(Reader(roof.clutData).U32(0), 0x8000007Fu + 1);
    // A pixel is an index into the palette, where a colour takes 4 bytes.
    const auto colourAt = [&](size_t x) {
        return Reader(flag.clutData).U32(4 * std::to_integer<size_t>(flag.levelData[0][x]));
    };
    // The stripes leave the first pixel red and change the second one. The mask below drops green
    // and blue, so what is checked there is that no red is left and that alpha is still 0x40.
    EXPECT_EQ(colourAt(0), 0x800000FFu);
    EXPECT_EQ(colourAt(1) & 0xFF0000FF, 0x40000000u);  // green, and as transparent as it was
}

TEST_F(DiscBuilder, ALayoutsAreasAreThoseOfTheMapByNumber) {
    // Area 1 stands before area 0 here. Were areas taken in the order of their lines, the two
    // parts would be at 505 and 15.
    Put("e02/mapinfo.cfg",
        "EDITAREA 1, \"\", 2, 1, 10, 1, 500, 0, 0\nEDITAREA 0, \"\", 2, 1, 10, 1, 0, 0, 0\n"
        "BLD_PARTS 0, \"tree\", 0, 0\n"
        "PARTS_INFO 1, 1, \"x\", 0, 0, \"\", 0, \"\", 0, \"\", 0, \"\", 0, \"\", 0, \"\"\n");
    // Two areas of two cells each, with a space between them: part 0 is in the first cell of area
    // 0 and in the second cell of area 1.
    Put("e02/gdata0.layout", "0. .0\n");
    const TestDisc disc(ConvertSources(sources));
    alignas(64) std::byte file[4096];
    ASSERT_EQ(LoadFile2("e02/gdata0.edt", file), 1);
    // Parts stand in the middle of their cells, which are 10 wide: 0 + 5 for the first, and 500 +
    // 10 + 5 for the second, whose record lies one kPartSize further.
    EXPECT_EQ(Reader(file).F32(LayoutFile::kHeaderSize + LayoutFile::kPlace), 5);
    EXPECT_EQ(Reader(file).F32(LayoutFile::kHeaderSize + LayoutFile::kPartSize + LayoutFile::kPlace), 515);
}

// What is transparent stays so, whatever colour it has.
TEST(ImageWriter, SmallerCopiesKeepTheirEdges) {
    DiscPicture picture{.width = 4, .height = 2, .bytesPerPixel = 1, .colours = {0x00FFFFFF, 0x80203040, 0x80102030}};
    // Each block of two by two pixels has a single index, 0 on the left and 1 on the right, so the
    // copy must be one row of exactly these two.
    picture.pixels = {0, 0, 1, 1, 0, 0, 1, 1};
    const DiscPicture half = HalfSize(picture);
    EXPECT_EQ(half.width, 2);
    EXPECT_EQ(half.pixels, (std::vector<uint8_t>{0, 1}));
}

// Three levels of 32, 16 and 8 pixels a side go through MakeTim2 and the archive and are read back
// as the game does it. Each is filled with its own size, so a level that is cut at the wrong place
// shows at its first or last byte.
TEST(ImageWriter, TheGameFindsSmallerLevelsAndColours) {
    std::vector<DiscPicture> levels;
    for (int size = 32; size >= 8; size /= 2) {
        levels.push_back({.width = size, .height = size, .bytesPerPixel = 1, .colours = {0x80112233}});
        levels.back().pixels.assign(static_cast<size_t>(size * size), static_cast<uint8_t>(size));
    }
    const ByteVector archive = MakeImageArchive({{{"leaf", MakeTim2(levels)}}});
    CTexture texture;
    SetTextureInfo(&texture, archive, 0);
    for (int i = 0; i < 3; i++) {
        const int size = 32 >> i;
        ASSERT_EQ(texture.levelData[i].size(), static_cast<size_t>(size * size));
        EXPECT_EQ(texture.levelData[i].front(), std::byte(size));
        EXPECT_EQ(texture.levelData[i].back(), std::byte(size));
    }
    // There were three levels, so the fourth must be empty instead of showing what lies behind the
    // third.
    EXPECT_TRUE(texture.levelData[3].empty());
    EXPECT_EQ(Reader(texture.clutData).U32(0), 0x80112233u);
}

TEST_F(DiscBuilder, ErrorsNameTheFileAndTheLine) {
    // Each case is one file, its text, and a part of the message that must come. Messages start
    // with the slash of the path, as the folder before it differs from run to run. Comments and
    // empty lines count as lines; what is wrong with a file as a whole, such as a missing font,
    // has no line number.
    const struct {
        const char* file;
        const char* text;
        const char* message;
    } cases[] = {
        {"a.png", "no picture", "/a.png: "},
        {"a.font", "size 8\nsise 9\n", "/a.font:2: there is no setting \"sise\""},
        {"a.font", "size 8\n", "/a.font: has no line for font"},
        {"a.mes", "# comment\nHello\n", "/a.mes:2: "},
        {"a.img/b.txt", "text", "/a.img: b.txt isn't a picture"},
        {"a.pictures", "let b 1\nchange $c tint 1 1 1\n", "/a.pictures:2: nothing is called $c"},
        {"a.pictures", "\nchange roof tint 1 1 1\n", "/a.pictures:2: there is no picture roof before this line"},
        {"a.zip/b.txt", "text", "/a.zip: "},
        {"a.chr/info.cfg", "// Nobody\nMODEL \"a.mds\"", "/a.chr/info.cfg:2: there is no file a.mds"},
        {"a.chr/info.cfg", "MOTOIN 0", "/a.chr/info.cfg:1: unknown word \"MOTOIN\""},
        {"a.chr/info.cfg", "KEY 0 , 96 , 0.5\n", "/a.chr/info.cfg:1: "},  // the game reads two numbers
        {"a.chr/info.cfg", "\nKEY 0 60\nMOTION_END", "/a.chr/info.cfg:2: KEY takes a whole number, a whole number"},
        {"a.chr/info.cfg", "\ninclude hero.cfg\n", "/a.chr/info.cfg:2: there is no file hero.cfg"},
        {"e01/mapinfo.cfg", "// Map\nBMG_NO 1\n", "/e01/mapinfo.cfg:2: unknown word \"BMG_NO\""},
        {"e01/mapinfo.cfg", "LIGHT_NO 13\n", "/e01/mapinfo.cfg:1: LIGHT_NO has numbers from 1 to 12, not 13"},
        {"e01/mapinfo.cfg", "\nROAD 0, \"p.pts\", 0, 0\n", "/e01/mapinfo.cfg:2: the scene has no part p"},
        {"e01/mapinfo.cfg", "\nMAPJUMP 0, \"i01h00\"\n", "/e01/mapinfo.cfg:2: there is no room in/i01h00"},
        {"e01/mapinfo.cfg", "GRD_IMG \"grd.img\", 1\n", "/e01/mapinfo.cfg:1: img.pak has no grd.img"},
        {"e01/mapinfo.cfg", "SKY 1, \"sky.mds\", 0\n", "/e01/mapinfo.cfg:1: mds.pak has no sky.model"},
        {"e01/mapinfo.cfg", "include hours.cfg\n", "/e01/mapinfo.cfg:1: there is no file hours.cfg"},
        {"e01/mapinfo.cfg", "include ..\n", "/e01/mapinfo.cfg:1: there is no file .."},
        {"a.pictures", "include ..\n", "/a.pictures:1: .. is a folder"},
        {"a.script", "include \"/\"", "a.script:1: there is no / here or in a folder above"},
        {"in/i01h00/i01h00.cfg", "AMBIENT 1, 2\n", "/i01h00.cfg:1: AMBIENT takes a number, a number, a number"},
        {"a.scn/b.part", "cells 2 2 xxx\n", "/a.scn/b.part:1: there should be a letter for each of 4 cells"},
        {"a.scn/b.part", "\npeople 3 at 1 2 3 trun 4\n", "/a.scn/b.part:2: unknown word \"trun\""},
        {"a.scn/b.part", "timer frame win1 hours 7 18\n", "/a.scn/b.part:1: win1 and win2 change by themselves"},
        {"a.scn/b.part", "model b.model\n", "/a.scn/b.part:1: there is no file b.model"},
        {"a.scn/b.txt", "text", "/a.scn: b.txt isn't a part"},
        {"a.scn/b.part", "people 40 at 0 0 0\n", "/a.scn/b.part:1: there is nobody with the number 40"},
        {"a.scn/b.part", "door 1 at 0 0 0\ndoor 1 at 9 0 0\n", "/a.scn/b.part:2: there is another one"},
        {"a.scn/b.part", "fire at 0 0 0 hours 18 27\n", "/a.scn/b.part:1: hours go from 0 to 24"},
        {"a.scn/b.part", "", "/a.scn/b.part: has nothing in it"},
        {"a.script", "# later\n", "/a.script: has nothing in it"},
        {"e01/mapinfo.cfg", "", "/e01/mapinfo.cfg: has nothing in it"},
        {"a.bank", "program 1 a\ninclude a.bank\n", "/a.bank:2: files include each other"},
        {"a.pictures", "\ninclude a.pictures\n", "/a.pictures:2: files include each other"},
        {"d01.floor", "\ninclude d01.floor\n", "/d01.floor:2: files include each other"},
        {"p01a.persn", "body slim 1\n", "/p01a.persn: nothing is made of such a file"},
    };
    for (const auto& c : cases) {
        Put(c.file, c.text);
        const std::string mistake = MistakeIn([&] { ConvertSources(sources); });
        EXPECT_NE(mistake.find(c.message), mistake.npos) << mistake;
        // Takes the whole folder away, so that the next case is converted alone and not stopped by
        // this one's mistake. Put makes the folder again.
        fs::remove_all(sources);
    }
}

TEST_F(DiscBuilder, ErrorsBehindALinkNameTheFileItself) {
    Put("_shared/words.mes", "Hello\n");
    // The target is relative to the folder of the link, so german leads to the _shared beside it.
    // The text lacks a number above it, which is the mistake to be found.
    fs::create_symlink("_shared", sources / "german");
    const std::string mistake = MistakeIn([&] { ConvertSources(sources); });
    EXPECT_NE(mistake.find("/_shared/words.mes:1: "), mistake.npos) << mistake;
}

// What a place takes from a kit, and how it differs.
TEST_F(DiscBuilder, MapsIncludeOthersAndChangeTheirLight) {
    Put("_kit/hours.cfg", "LIGHT_NO 1\nBG_COL 100, 200, 250\nFOG 900, 9000, 100, 200, 250, 110, 255\n");
    Put("_kit/people.cfg", "BGM_NO 1\n");
    // Tint and mist change what the lines after them include. The tint multiplies the sky's three
    // colours, and the mist replaces the fog's two distances and the number behind its colours.
    Put("e02/mapinfo.cfg", "tint sky 0.5, 1, 1.2\nmist 300, 700, 0\ninclude hours.cfg\ninclude people.cfg\nBGM_NO 2\n");
    const std::vector<NamedFile> files = ConvertSources(sources);
    // The files in _kit are there to be included and don't get onto the disc themselves.
    ASSERT_EQ(files.size(), 1u);
    CCommandText text({reinterpret_cast<const char*>(files[0].data.data()), files[0].data.size()});
    // Goes on from where the last call stopped, so words must be asked for in the order of the
    // file. That is how the two calls for BGM_NO below get the first and then the second.
    const auto read = [&](const char* word, const char* signature) {
        std::vector<CommandArgument> arguments(kMaxCommandArguments);
        for (std::string_view found; text.ReadWord(&found);) {
            if (found == word && text.ReadArguments(signature, arguments) == ArgumentResult::Read) break;
        }
        return arguments;
    };
    EXPECT_EQ(read("BG_COL", "fff")[0].real, 50);
    const auto fog = read("FOG", "ffiiiff");
    // 900 became the mist's 300. Red is 100 * 0.5 = 50, and blue would be 250 * 1.2 = 300 but ends
    // at 255.
    EXPECT_EQ(fog[0].real, 300);
    EXPECT_EQ(fog[2].integer, 50);
    EXPECT_EQ(fog[4].integer, 255);
    EXPECT_EQ(fog[5].real, 0);
    EXPECT_EQ(read("BGM_NO", "i")[0].integer, 1);
    EXPECT_EQ(read("BGM_NO", "i")[0].integer, 2);  // what is said last counts
}

// Parts, pictures, rooms and texts of a place are made one by one, and must fit.
TEST_F(DiscBuilder, WhatDoesNotFitInAPlaceIsNoted) {
    Put("e02/mapinfo.cfg",
        "BLD_IMG \"bld.img\", 1\nBUILD \"h\", \"\", \"\", \"\", \"\", \"\", \"\", \"\", 0, 0, 0, 0, 0, 0\n");
    Put("e02/scene.scn/h.part", "model _h.model\ndoor 0 at 0 0 0\n");
    // Of its two pictures, bld.img has just flat. There is a water.png in water.img, but that
    // isn't the archive this building is drawn with.
    Put("e02/scene.scn/_h.model", "usemtl water\nbox 0 0 0 1 1 1\nusemtl flat\nbox 0 0 0 1 1 1\n");
    PutPng("e02/img.pak/bld.img/flat.png", PNG_FORMAT_RGBA, 3);
    PutPng("e02/img.pak/water.img/water.png", PNG_FORMAT_RGBA);
    PutPng("commenu/icons.img/icon.png", PNG_FORMAT_RGBA);
    // Calls are checked through the message parameter of say, and constants are followed: 100 is
    // in e02_1.mes, while 101 and Later, which is 102, are not.
    Put("e02/event.script",
        "const Town = 2 function say(message words) { }\nconst Later = 102 entry 1 { say(100) say(101) say(Later) }\n");
    Put("e02/e02_1.mes", "[100] Good evening\n");
    Put("e02/fconv.bin.mes", "[1] Good day\n");
    // Must begin before the conversion, whose notes would otherwise go past the test.
    testing::internal::CaptureStderr();
    ConvertSources(sources);
    const std::string notes = testing::internal::GetCapturedStderr();
    for (const char* note :
         {"/e02/mapinfo.cfg:2: _h.model is drawn with the pictures of bld.img, which has no water",
          "/bld.img: flat has 3 x 1 pixels", "/icons.img: icon has no palette",
          "/event.script:2: no text of e02 has the number 101", "/event.script:2: no text of e02 has the number 102",
          "/event.script:1: Town is another place's number", "/e02/mapinfo.cfg:2: door 0 of h.part doesn't open"}) {
        EXPECT_NE(notes.find(note), notes.npos) << notes;
    }
    // One line for each note above, so the count shows that nothing else was noted, such as text
    // 100 or the flat picture's name.
    EXPECT_EQ(std::ranges::count(notes, '\n'), 7) << notes;
}

TEST_F(DiscBuilder, WhatLooksLikeASlipIsNoted) {
    const std::string line(41, 'a');
    Put("box.model", "usemtl grass\nbox 0 0 0 1 1 1\n");
    Put("talk.mes", "[1]\n" + line + "\n[2]\na\nb\nc\nd\ne\n[window 9 60]\n[3]\n" + line + "\n");
    Put("hall.snd/hall0a.bank", "program 1 bell\nsound 0 bell length=0.1\ntone 440\n");
    // The bank has program 1 alone, so part 7 has nothing to play with.
    Put("hall.snd/hall0a.score", "part 7\nc\n");
    Put("_kit/house.pictures", "default roof tint 1 1 1\n");
    // Roof isn't noted, as the included file has a default of that name; nothing uses wall.
    Put("town.pictures", "let wall 1\nlet roof tint 1 1 1\ninclude house.pictures\n");
    Put("town/mapinfo.cfg", "BGM_NO 7\nPEOPLE \"hesk\", -1, -1, 0, 0, 0, 0, 0, 0, 0\n");
    Put("town/event.script", "game { 1 BRING(text person, text name) }\nentry 1 { BRING(\"p01a\", \"boat.cfg\") }\n");
    testing::internal::CaptureStderr();
    ConvertSources(sources);
    const std::string notes = testing::internal::GetCapturedStderr();
    for (const char* note :
         {"/box.model: no picture is named grass", "/talk.mes:2: a line of 41 letters", "/talk.mes:8: a page",
          "/hall.snd: hall0a.sq asks for program 7", "/hall.snd: hall0a.sq has no line in sound/tbl/sqtbl.txt",
          "/town.pictures:1: nothing asks for $wall", "/mapinfo.cfg:1: there is no bgm7.snd",
          "/mapinfo.cfg:2: there is no hesk.chr", "/event.script:2: there is no p01a.chr",
          "/event.script:2: there is no boat.cfg"}) {
        EXPECT_NE(notes.find(note), notes.npos) << notes;
    }
    // Ten notes are looked for, and there must be no others.
    EXPECT_EQ(std::ranges::count(notes, '\n'), 10) << notes;
}

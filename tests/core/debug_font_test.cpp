/*
 * Prints to an on-screen console and reads back the pixels it drew. The font is replaced by one in
 * which each letter is a block of its own colour, so a single pixel tells which letter stands in a
 * cell. Text is collected by Print, and Draw turns it into a picture in a work texture, puts that
 * on the screen and empties the text. A last test looks up entries in a parts table built by hand.
 */
#include "core/debug_font.h"

#include "core/drawing.h"
#include "core/formats.h"
#include "disc/writer.h"

namespace {

// The colour of a letter's whole cell.
uint32_t LetterColour(char letter) { return 0x101010u + static_cast<uint32_t>(letter - '!') * 0x010203u; }

// Sets up the two textures the console looks for by name: the font and the panel it draws into.
class DebugFont : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        alignas(16) static std::array<uint32_t, 128 * 96> texels;
        for (size_t i = 0; i < texels.size(); i++) {
            texels[i] = LetterColour(static_cast<char>('!' + i / 128 / 16 * 16 + i % 128 / 8));
        }
        TexManager.EnterFixTexture(
            "ankfnt24", {.width = 128, .height = 96, .bytesPerPixel = 4, .level = {std::as_bytes(std::span(texels))}});
        static constexpr LOADTEXTURE_INFO kTarget[] = {{"#panel#256#64#4", 0, 0}};
        TexManager.LoadTextureBlock(0, kTarget, {});
    }

    // Draws the console, and leaves the work texture to look at.
    void DrawPanel() {
        Frame([&](sceVif1Packet*) { console.Draw(); });
        // The screen has to be kept first, as Read puts the work texture into picture.
        screen = picture;
        const sceGsTex0 panel = TexManager.GetTexture("panel", -1)->tex0;
        Read(static_cast<int>(panel.TBP0), 256, 64);
    }

    // In the work texture: 0 for the panel's own colour.
    uint32_t CellColour(int column, int row) const {
        const uint32_t pixel = picture[static_cast<size_t>((row * 16 + 7) * 256 + column * 8 + 3)] & 0xFFFFFF;
        return pixel == 0x010101 ? 0 : pixel;
    }

    // Room for 8 letters in a row and for 2 rows.
    CDebugFont console{.x = 16, .y = 16, .width = 64, .height = 32, .textureName = "panel", .alpha = 0x40};
    std::vector<uint32_t> screen;
};

TEST_F(DebugFont, LettersStandInRows) {
    console.Print("A%c\n z~", 'b');
    DrawPanel();
    EXPECT_EQ(CellColour(0, 0), LetterColour('A'));
    EXPECT_EQ(CellColour(1, 0), LetterColour('b'));
    EXPECT_EQ(CellColour(2, 0), 0u);
    EXPECT_EQ(CellColour(0, 1), 0u);
    EXPECT_EQ(CellColour(1, 1), LetterColour('z'));
    EXPECT_EQ(CellColour(2, 1), LetterColour('~'));
    // Both points are at x 20, right of the panel's left edge at 16. They differ only if the panel
    // covers one line and not the other.
    EXPECT_NE(screen[12 * 640 + 20], screen[4 * 640 + 20]);  // the panel lies on the screen

    DrawPanel();  // the text is gone
    EXPECT_EQ(CellColour(0, 0), 0u);
}

TEST_F(DebugFont, TooMuchTextIsCut) {
    // Every eight calls add 61 characters, so 610 are offered and 511 kept.
    for (int i = 0; i < 80; i++) console.Print("%s", i % 8 == 7 ? "MMMM\n" : "MMMMMMMM");
    EXPECT_EQ(console.length, 511);
    DrawPanel();
    EXPECT_EQ(CellColour(7, 0), LetterColour('M'));
    // Column 8 and row 2 are the first ones outside the console.
    EXPECT_NE(CellColour(8, 0), LetterColour('M'));
    EXPECT_NE(CellColour(0, 2), LetterColour('M'));
}

TEST_F(DebugFont, WithoutItsTexturesItDrawsNothing) {
    for (const char* missing : {"ankfnt24", "panel"}) {
        // An empty name hides the texture from the search. The font isn't put back, so in the
        // second round both are missing.
        TexManager.GetTexture(missing, -1)->name[0] = 0;
        Frame([&](sceVif1Packet* packet) {
            const uint32_t* before = packet->pCurrent;
            console.Print("text");
            console.Draw();
            EXPECT_EQ(packet->pCurrent, before);
            // Text is dropped even when it can't be drawn, or it would pile up.
            EXPECT_EQ(console.length, 0);
        });
    }
}

TEST(PartsTable, FindsPartsByNameAndPlace) {
    Writer writer;
    writer.Zeros(PartsTable::kEntries);
    writer.Set<int32_t>(PartsTable::kCount, 3);
    // The two values written after the entries lie at 160 and 164. Nothing lies at 5000, so that
    // part must count as not found.
    const uint32_t offsets[] = {160, 164, 5000};
    const char* const names[] = {"house.mds", "well.mds", "lost.mds"};
    for (int i = 0; i < 3; i++) {
        writer.PutText(names[i], PartsTable::kNameSize);
        writer.Put(offsets[i]);
        writer.Zeros(PartsTable::kEntrySize - PartsTable::kNameSize - 4);
    }
    writer.Put<uint32_t>(11);
    writer.Put<uint32_t>(22);
    const ByteVector table = writer.Take();

    const auto value = [](ConstBytes data) { return Reader(data).U32(0); };
    EXPECT_EQ(value(SearchPTS(table, "gedit/e01/well.mds")), 22u);
    EXPECT_EQ(value(SearchPTS(table, "house.mds")), 11u);
    EXPECT_EQ(value(SearchPTS(table, 1)), 22u);
    for (const char* path : {"Well.mds", "well.mds/", "lost.mds"}) EXPECT_TRUE(SearchPTS(table, path).empty()) << path;
    for (const int index : {-1, 2, 3}) EXPECT_TRUE(SearchPTS(table, index).empty()) << index;
    EXPECT_TRUE(SearchPTS({}, 0).empty());
}

}  // namespace

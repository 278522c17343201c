/*
 * Prints to the debug console and reads the result back from graphics memory. The font is replaced
 * by one whose letters are cells of a single colour, so one pixel tells which letter stands in a
 * cell. Print collects text, and Draw puts it on the work texture, lays that on the screen and
 * empties the text.
 */
#include "graphics/debug_font.h"

#include "graphics/drawing.h"

namespace {

// The colour of a letter's whole cell.
uint32_t LetterColour(char letter) { return 0x101010u + static_cast<uint32_t>(letter - '!') * 0x010203u; }

class DebugFont : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        alignas(16) static std::array<uint32_t, 128 * 96> texels;
        for (size_t i = 0; i < texels.size(); i++) {
            // Cells are 8 x 16 texels, 16 to a row. Texel 128 * 16 + 8 is in the second row and
            // column: '!' + 16 + 1 is '2'.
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
        // Frame left the screen in picture, and the Read below replaces it with the panel, so the
        // screen is kept first.
        screen = picture;
        const sceGsTex0 panel = TexManager.GetTexture("panel", -1)->tex0;
        Read(static_cast<int>(panel.TBP0), 256, 64);
    }

    // In the work texture: 0 for the panel's own colour.
    uint32_t CellColour(int column, int row) const {
        // Samples near the middle of the 8 x 16 cell, away from its neighbours.
        const uint32_t pixel = picture[static_cast<size_t>((row * 16 + 7) * 256 + column * 8 + 3)] & 0xFFFFFF;
        // Letter colours start at 0x101010, so neither 0 nor the panel's 0x010101 can be mistaken
        // for a letter.
        return pixel == 0x010101 ? 0 : pixel;
    }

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
    EXPECT_NE(screen[12 * 640 + 20], screen[4 * 640 + 20]);  // the panel lies on the screen

    DrawPanel();  // the text is gone
    EXPECT_EQ(CellColour(0, 0), 0u);
}

TEST_F(DebugFont, TooMuchTextIsCut) {
    // Eight prints make a row of 60 letters and a line break, so 80 prints are 610 characters,
    // more than the 511 that are kept.
    for (int i = 0; i < 80; i++) console.Print("%s", i % 8 == 7 ? "MMMM\n" : "MMMMMMMM");
    EXPECT_EQ(console.length, 511);
    DrawPanel();
    EXPECT_EQ(CellColour(7, 0), LetterColour('M'));
    // The console is 64 x 32, which is 8 columns and 2 rows. The work texture is larger, so
    // letters beyond them would show here.
    EXPECT_NE(CellColour(8, 0), LetterColour('M'));
    EXPECT_NE(CellColour(0, 2), LetterColour('M'));
}

TEST_F(DebugFont, WithoutItsTexturesItDrawsNothing) {
    for (const char* missing : {"ankfnt24", "panel"}) {
        // Without its name the texture can't be looked up any more.
        TexManager.GetTexture(missing, -1)->name[0] = 0;
        Frame([&](sceVif1Packet* packet) {
            const uint32_t* before = packet->pCurrent;
            console.Print("text");
            console.Draw();
            // An unmoved write pointer means that nothing was added to the packet.
            EXPECT_EQ(packet->pCurrent, before);
            EXPECT_EQ(console.length, 0);
        });
    }
}

}  // namespace

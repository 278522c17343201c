/*
 * Draws flat sprites, sprites in the scene and a sprite table into real frames and compares single
 * pixels. The texture `quarters` is 64 x 64 with a red, green, blue and white quarter in reading
 * order, so a wrong part, turn or mirroring shows as a wrong colour. Frame runs the drawing calls,
 * after which At reads the picture, whose lines are those of a field; heights on the screen are
 * therefore halved. Blending and filtering are states that last from one sprite to the next, so
 * the order of the calls matters.
 */
#include "graphics/sprite.h"

#include <algorithm>

#include "graphics/drawing.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite_table.h"

static constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF, kWhite = 0xFFFFFF, kBack = 0x404040;

// Sprites stand in cells of 80 x 80 screen pixels, 64 x 64 large.
static CRect<int> Cell(int column, int row) { return {column * 80 + 8, row * 80 + 8, 64, 64}; }

class Sprites : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        // A grey of 0x40 rather than black, so that blended and added colours differ from plain
        // ones.
        MGSetBGColor(64, 64, 64, 128);
    }

    // The colours of a cell's quarters, in reading order, and the background around it.
    void ExpectCell(int column, int row, const char* name, uint32_t c0, uint32_t c1, uint32_t c2, uint32_t c3) {
        SCOPED_TRACE(name);
        const auto [x, y, w, h] = Cell(column, row);
        // 12 and 52 lie well inside the two halves of 64, away from edges where filtering mixes
        // colours.
        EXPECT_TRUE(IsColour(At(x + 12, (y + 12) / 2), c0)) << "top left";
        EXPECT_TRUE(IsColour(At(x + 52, (y + 12) / 2), c1)) << "top right";
        EXPECT_TRUE(IsColour(At(x + 12, (y + 52) / 2), c2)) << "bottom left";
        EXPECT_TRUE(IsColour(At(x + 52, (y + 52) / 2), c3)) << "bottom right";
        // Just outside the four edges nothing may be drawn. The sprite covers 32 lines of the
        // picture, so 34 is below it.
        EXPECT_EQ(At(x - 3, y / 2 + 16), kBack);
        EXPECT_EQ(At(x + 67, y / 2 + 16), kBack);
        EXPECT_EQ(At(x + 32, y / 2 - 2), kBack);
        EXPECT_EQ(At(x + 32, y / 2 + 34), kBack);
    }
};

TEST_F(Sprites, AllFormsOfFlatSprites) {
    // The two parts keep 4 texels away from the next quarter, so that filtering can't bring in its
    // colour.
    constexpr CRect<int> kWhole{0, 0, 64, 64}, kRedPart{4, 4, 24, 24}, kWhitePart{36, 36, 24, 24};
    constexpr spRGBA kDark{0, 0, 0, 128}, kLight{128, 128, 128, 128};
    constexpr spRGBA kCornerRed{255, 0, 0, 128}, kCornerGreen{0, 255, 0, 128}, kCornerBlue{0, 0, 255, 128};
    constexpr float kQuarterTurn = 1.5707964f;
    // A turned sprite's corner names its pivot: here the middle.
    const auto middle = [](int column, int row) {
        const auto [x, y, w, h] = Cell(column, row);
        return CRect<int>{x + 32, y + 32, 64, 64};
    };

    Frame([&](sceVif1Packet* packet) {
        // Adds instead of blending for one sprite. The usual mode has to be put back before the
        // next one, whose expected colours rely on it.
        GsRegisterWriter(packet).Add(kGsALPHA_1, kAlphaAdd);
        set2DSprite(packet, quarters, Cell(7, 1), kRedPart, 64);
        GsRegisterWriter(packet).Add(kGsALPHA_1, mgAlpha);

        set2DSprite(packet, quarters, Cell(0, 0), 0, 0);
        set2DSprite(packet, quarters, Cell(1, 0), kRedPart);
        set2DSprite(packet, quarters, Cell(2, 0), kWhole, 64);
        set2DSprite(packet, quarters, Cell(3, 0), kWhole, 64, 64, 128, 128);
        // The last argument chooses the diagonal along which the two triangles meet. Two opposite
        // corners are light and two dark, so the middle takes the colour of the shared diagonal:
        // white with 1, almost black with 0.
        set2DSprite(packet, quarters, Cell(4, 0), kWhitePart, &kDark, &kLight, &kLight, &kDark, 1);
        set2DSprite(packet, quarters, Cell(5, 0), kWhitePart, &kDark, &kLight, &kLight, &kDark, 0);
        set2DSpriteC4(packet, Cell(6, 0), &kCornerRed, &kCornerGreen, &kCornerBlue, &kDark);
        // Without a texture nothing is drawn, and the cell keeps the background.
        set2DSprite(packet, static_cast<CTexture*>(nullptr), Cell(7, 0), kWhole);

        set2DSprite(packet, quarters, middle(0, 1), kWhole, 32, 32, 0.0f);
        set2DSprite(packet, quarters, middle(1, 1), kWhole, 32, 32, kQuarterTurn);
        set2DSpriteRot(packet, quarters, middle(2, 1), kWhole, 32, 32, 0.0f, 128, 128, 128, 128);
        set2DSpriteRot(packet, quarters, middle(3, 1), kWhole, 32, 32, kQuarterTurn, 128, 128, 128, 64);
        set2DSpriteRot(packet, quarters, middle(1, 3), kWhole, 32, 32, kQuarterTurn / 2, 128, 128, 128, 128);

        // Two texels, magnified.
        setbilinear(0);
        set2DSprite(packet, quarters, Cell(5, 1), {31, 8, 2, 2});
        setbilinear(1);
        set2DSprite(packet, quarters, Cell(6, 1), {31, 8, 2, 2});
    });
    Save("sprites");

    ExpectCell(0, 0, "unscaled", kRed, kGreen, kBlue, kWhite);
    ExpectCell(1, 0, "scaled part", kRed, kRed, kRed, kRed);
    // An alpha of 64 is one half: (255 + 64) / 2 gives 0x9F and 64 / 2 gives 0x20.
    ExpectCell(2, 0, "half transparent", 0x9F2020, 0x209F20, 0x20209F, 0x9F9F9F);
    // 128 leaves a channel as it is and 64 halves it, so red and green become 0x7F while blue
    // stays.
    ExpectCell(3, 0, "tinted", 0x7F0000, 0x007F00, 0x0000FF, 0x7F7FFF);
    EXPECT_TRUE(IsColour(At(4 * 80 + 40, 20), kWhite));  // the triangles share the light diagonal
    EXPECT_TRUE(At(5 * 80 + 40, 20) < 0x101010);         // the dark one
    EXPECT_GT(At(6 * 80 + 10, 5), 0xE00000u);
    EXPECT_EQ(At(7 * 80 + 40, 20), kBack);

    // At an angle of 0 this form swaps the texture's rows and columns, which puts blue at the top
    // right. A quarter turn then goes anticlockwise.
    ExpectCell(0, 1, "turned by 0", kRed, kBlue, kGreen, kWhite);
    ExpectCell(1, 1, "turned by a quarter", kBlue, kWhite, kRed, kGreen);
    // This form mirrors left and right at an angle of 0 and turns clockwise, the opposite way to
    // the one above.
    ExpectCell(2, 1, "rotated by 0", kGreen, kRed, kWhite, kBlue);
    ExpectCell(3, 1, "rotated by a quarter", 0x9F9F9F, 0x209F20, 0x20209F, 0x9F2020);
    // Turned by an eighth, the sprite reaches 45 pixels up from its middle but no longer fills the
    // cell's corners.
    EXPECT_EQ(At(1 * 80 + 40, (3 * 80 + 10) / 2), kGreen);  // stands on a corner
    EXPECT_EQ(At(1 * 80 + 12, (3 * 80 + 12) / 2), kBack);
    ExpectCell(5, 1, "texel by texel", kRed, kGreen, kRed, kGreen);
    // 28 pixels into the sprite is still the red texel, which covers 32.
    EXPECT_EQ(At(5 * 80 + 36, 60), kRed);
    // Exactly between the two texels, where filtering must show a good share of both red and
    // green.
    const uint32_t smooth = At(6 * 80 + 40, 60);
    EXPECT_TRUE((smooth >> 16) > 0x60 && (smooth >> 8 & 0xFF) > 0x60) << std::hex << smooth;
    // Half of 255 is added to the background: 0x7F + 0x40 = 0xBF, and the empty channels stay at
    // 0x40.
    ExpectCell(7, 1, "added", 0xBF4040, 0xBF4040, 0xBF4040, 0xBF4040);
}

TEST_F(Sprites, SceneSpritesAreHiddenByWhatIsNearer) {
    MGSetRenderInfo(800, 10, 10000);
    MGSetViewMatrix(kUnitMatrix);
    MGSetFogParm(100, 1000, 0, 0, 0, 0, 255);
    constexpr CRect<int> kWhole{0, 0, 64, 64};
    constexpr spRGBA kNeutral{128, 128, 128, 128};

    // A camera-facing sprite of 64 screen pixels in the middle of a cell.
    struct Corners {
        ScreenPoint p0, p1;
        // The other two corners borrow depth and fog from p0, which holds because the sprite faces
        // the camera and has one depth.
        ScreenPoint TopRight() const { return {p1.x, p0.y, p0.z, p0.fog}; }
        ScreenPoint BottomLeft() const { return {p0.x, p1.y, p0.z, p0.fog}; }
    };
    const auto place = [](int column, float depth) {
        // Undoes the projection, so that the sprite lands in the middle of its cell at any depth.
        // The factor 480 / 448 makes up for the flatter pixels, and the size of 64 * depth / 800
        // comes out as 64 pixels.
        const float x = static_cast<float>(column * 80 + 40 - 320) * depth / 800;
        const float y = static_cast<float>(40 - 224) * depth / 800 * 480 / 448;
        Corners c;
        EXPECT_EQ(MGRotTransPers3DSprite(c.p0, c.p1, {x, y, depth, 1}, 64 * depth / 800, 32 * depth / 800, 1), 1);
        return c;
    };

    // Drawn from near to far on purpose. If the depth test failed, the grey squares, which come
    // last, would cover everything.
    Frame([&](sceVif1Packet* packet) {
        const auto quad = [&](const Corners& c, uint8_t r, uint8_t g, uint8_t b) {
            setColSprite(packet, c.p0, c.TopRight(), c.BottomLeft(), c.p1, r, g, b, 128);
        };
        // Orange squares of half the width stand nearer, grey ones farther away.
        for (int column = 0; column < 5; column++) {
            const Corners half = place(column, 300);
            Corners left = half;
            // Moves the right edge to the middle, so that the left quarters show orange and the
            // right ones the sprite behind it.
            left.p1.x = (half.p0.x + half.p1.x) / 2;
            quad(left, 255, 128, 0);
        }
        const Corners c[] = {place(0, 550), place(1, 550), place(2, 550), place(3, 550), place(4, 550)};
        set3DSprite(packet, quarters, kWhole, c[0].p0, c[0].p1, &kNeutral);
        set3DSprite(packet, quarters, kWhole, c[1].p0, c[1].TopRight(), c[1].BottomLeft(), c[1].p1, 64);
        set3DSpriteFog(packet, quarters, kWhole, c[2].p0, c[2].p1, &kNeutral);
        set3DSpriteFog(packet, quarters, kWhole, c[3].p0, c[3].TopRight(), c[3].BottomLeft(), c[3].p1, 128);
        constexpr spRGBA kBlueCorner{0, 0, 255, 128};
        set3DColSprite(packet, c[4].p0, c[4].TopRight(), c[4].BottomLeft(), c[4].p1, &kBlueCorner, &kBlueCorner,
                       &kBlueCorner, &kBlueCorner);
        for (int column = 0; column < 5; column++) quad(place(column, 900), 128, 128, 128);
    });
    Save("scene_sprites");

    constexpr uint32_t kOrange = 0xFF8000;
    // Fog at depth 550, between 255 at 100 and 0 at 1000, follows 1 / depth: 23 of 255 are left.
    ExpectCell(0, 0, "two corners", kOrange, kGreen, kOrange, kWhite);
    // The half transparent sprite has mixed with the background of 0x40, not with the grey square:
    // that one comes later and is hidden by the depth already written.
    ExpectCell(1, 0, "four corners", kOrange, 0x209F20, kOrange, 0x9F9F9F);
    ExpectCell(2, 0, "two corners in fog", kOrange, 0x001700, kOrange, 0x171717);
    ExpectCell(3, 0, "four corners in fog", kOrange, 0x001700, kOrange, 0x171717);
    ExpectCell(4, 0, "coloured", kOrange, kBlue, kOrange, kBlue);
}

TEST_F(Sprites, TableDrawsLayersAndDropsWhatDoesNotFit) {
    // The table works in memory that the caller provides, so the pool must outlive it.
    static SPRITE_TABLE pool[32];
    CSpriteTable table;
    table.Initialize(pool, 4);
    const sceGsTex0 tex0 = quarters->tex0;
    constexpr RECT kRedPart{0, 0, 32, 16}, kGreenPart{32, 0, 32, 16}, kBluePart{0, 32, 32, 16};
    const MG_SPRITE faint{tex0, kRedPart, 128, 128, 128, 64};

    // Layers are limited to 0 to 3, so -1 becomes 0 and 20 becomes 3. Lower layers are drawn over
    // higher ones: the red sprite covers the green one although it was added first.
    table.AddTable(20, 20, &tex0, &kRedPart, -1, 0);   // layer 0 covers
    table.AddTable(30, 24, &tex0, &kGreenPart, 1, 0);  // layer 1
    table.AddTable(40, 28, &tex0, &kBluePart, 20, 0);  // layer 3, below all
    // The point is the sprite's middle here, so 32 x 16 pixels reach from 184 to 215 and from 92
    // to 107. In the next call it is the lower right corner, and the sprite ends just before 300
    // and 100.
    table.AddTable(200, 100, &tex0, &kRedPart, 2, kAlignCentre | kAlignMiddle);
    table.AddTable(300, 100, &tex0, &kGreenPart, 2, kAlignRight | kAlignBottom);
    table.AddTable(400, 100, &faint, 2, 0);
    Frame([&](sceVif1Packet*) { table.DrawTable(); });
    Save("sprite_table");
    EXPECT_EQ(At(48, 13), kRed);
    EXPECT_EQ(At(58, 13), kGreen);
    EXPECT_EQ(At(68, 18), kBlue);
    EXPECT_EQ(At(185, 47), kRed);
    EXPECT_EQ(At(214, 52), kRed);
    EXPECT_EQ(At(218, 50), kBack);
    EXPECT_EQ(At(270, 43), kGreen);
    EXPECT_EQ(At(298, 48), kGreen);
    EXPECT_EQ(At(302, 52), kBack);
    EXPECT_TRUE(IsColour(At(410, 54), 0x9F2020));

    // 4 entries stay behind as the layers' ends, until the pool runs out and layer 0 fills its own.
    table.ClearPointer();
    // Of 32 entries 28 are free. Sprites 0 to 27 take them, 28 goes into layer 0's own end entry,
    // and 29 finds no place. Sprite 28 stands in column 13 of the second row, 29 in column 14.
    for (int i = 0; i < 30; i++) table.AddTable(i % 15 * 40, i / 15 * 40, &tex0, &kRedPart, 0, 0);
    // Layer 1 still has its own end entry, which takes this sprite. The next one is dropped.
    table.AddTable(0, 200, &tex0, &kGreenPart, 1, 0);
    table.AddTable(40, 200, &tex0, &kGreenPart, 1, 0);
    Frame([&](sceVif1Packet*) { table.DrawTable(); });
    EXPECT_EQ(At(13 * 40 + 8, 24), kRed);
    EXPECT_EQ(At(14 * 40 + 8, 24), kBack);
    EXPECT_EQ(At(8, 104), kGreen);
    EXPECT_EQ(At(48, 104), kBack);
}

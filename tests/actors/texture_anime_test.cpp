/*
 * Checks animations that copy rectangles from one texture onto another in video memory. Each texel
 * of the sheet holds its own coordinates, so reading a single texel of the screen tells which part
 * was copied there. Tests describe groups of steps as text, load them into a pool of eight, and
 * call Step once for each frame, which reloads the textures and then lets the animation draw.
 * Group times and the pool's contents carry over from frame to frame.
 */
#include "actors/texture_anime.h"

#include <algorithm>

#include "core/scene_stop.h"
#include "graphics/drawing.h"
#include "platform/gs_memory.h"

// A sheet whose texels name their place, counted from the lower left corner: 100 * y + x. And a screen, 0 at first.
class TextureAnimations : public Drawing {
protected:
    static constexpr int kSize = 64;

    void SetUp() override {
        Drawing::SetUp();
        alignas(16) static uint32_t sheet[kSize * kSize], screen[kSize * kSize];
        for (int i = 0; i < kSize * kSize; i++) {
            // The data starts with the top row while y counts from below, so the index is turned
            // round: the first texel is 6300, the last one 63.
            sheet[i] = static_cast<uint32_t>(100 * (kSize - 1 - i / kSize) + i % kSize);
        }
        const auto enter = [](const char* name, std::span<const uint32_t> texels) {
            TexManager.EnterTexture(
                1, name, {.width = kSize, .height = kSize, .bytesPerPixel = 4, .level = {std::as_bytes(texels)}});
        };
        TexManager.BeginEnterTextureBlock(1);
        enter("sheet", sheet);
        enter("screen", screen);
        TexManager.EndEnterTextureBlock(1);
        anime.Initialize(pool);
    }

    void Step(int block = 1) {
        Frame([&](sceVif1Packet* packet) {
            TexManager.ReloadTexture(packet, 1);
            anime.TexAnime(block);
        });
    }
    int Shown(int x = 0, int y = 0) const {
        const CTexture& screen = *TexManager.GetTexture("screen", 1);
        uint32_t texel = 0;
        // Turned round in the same way as the sheet. The buffer width is given in units of 64
        // pixels.
        GsReadPixels({static_cast<int>(screen.tex0.TBP0), kSize / 64, kPSMCT32}, x, kSize - 1 - y, {&texel, 1});
        return static_cast<int>(texel);
    }
    std::vector<int> ShownInTurn(int frames, int x = 0, int y = 0) {
        std::vector<int> shown;
        for (int i = 0; i < frames; i++) {
            Step();
            shown.push_back(Shown(x, y));
        }
        return shown;
    }

    CTexAnimeData pool[8];
    CTextureAnime anime;
};

TEST_F(TextureAnimations, ShowTheirStepsInTurn) {
    // TEX_ANIME opens a group with its number and whether it runs. A step has its source corner,
    // size, target corner and time; the three numbers more in TEX_ANIME_DATA2 switch on group 5
    // here. A time of 2 lasts three frames and one of 1 two, and the step with the missing texture
    // takes none.
    anime.LoadCFGFile(R"(
        TEX_ANIME 3, 1
        TEX_ANIME_DATA "sheet", 1, 0, 8, 8, "screen", 0, 0, 2, 0
        TEX_ANIME_DATA "missing", 2, 0, 8, 8, "screen", 0, 0, 2, 0
        TEX_ANIME_DATA2 "sheet", 3, 0, 8, 8, "screen", 0, 0, 1, 0, 5, 0, 0
        TEX_ANIME 5, 0
        TEX_ANIME_DATA "sheet", 0, 4, 80, 80, "screen", 32, 16, 0, 0   // together with the next one, cut at the edges
        TEX_ANIME_DATA "sheet", 9, 0, 8, 8, "screen", 16, 0, 0, 1      // stays
        TEX_ANIME 99, 1
        TEX_ANIME_DATA "sheet", 0, 0, 8, 8, "screen", 0, 0, 0, 0
        )");
    Step(2);
    EXPECT_EQ(Shown(), 0) << "another block's turn";
    EXPECT_EQ(ShownInTurn(3), (std::vector{1, 1, 1}));
    EXPECT_EQ(Shown(16), 0);
    EXPECT_EQ(ShownInTurn(4), (std::vector{3, 3, 1, 1}));
    EXPECT_EQ(Shown(16), 9) << "switched on by a step of the other group";
    // The step copies from (0, 4), so its corner shows 400. The top right texel is 31 and 47
    // further on, at (31, 51).
    EXPECT_EQ(Shown(32, 16), 400);
    EXPECT_EQ(Shown(63, 63), 100 * 51 + 31);

    SceneStop.stop_anime = 1;
    // Two of the three frames of this step have passed, and while all stands still it goes on
    // showing without using up the third.
    EXPECT_EQ(ShownInTurn(3), (std::vector{1, 1, 1}));
    SceneStop.stop_anime = 0;
    EXPECT_EQ(ShownInTurn(2), (std::vector{1, 3}));
    anime.Disable(3);
    anime.Enable(3);
    // One of the two frames of the second step was still to come, so a 1 shows that the group has
    // begun anew.
    EXPECT_EQ(ShownInTurn(1), (std::vector{1}));
}

TEST_F(TextureAnimations, Scroll) {
    // Each frame adds 1.5 to the column and 1 to the row within the rectangle, with fractions
    // dropped: columns 4, 5, 7, 8. The top row 23 goes over into the lowest, 8, at once.
    anime.LoadCFGFile(R"(
        TEX_ANIME 0, 1
        TEX_SCROLL_DATA "sheet", 4, 8, 32, 16, "screen", 8, 4, 1.5, -1, 0, 1
        )");
    // The first row shown is the topmost one of the rectangle, 8 + 15.
    EXPECT_EQ(ShownInTurn(4, 8, 4 + 15), (std::vector{2304, 805, 907, 1008}));
    ShownInTurn(18);
    // Now 22 steps on: the rectangle has gone round once and is 33 - 32 texels along.
    EXPECT_EQ(ShownInTurn(1, 8, 4 + 15), (std::vector{100 * (8 + (15 + 22) % 16) + 5}));
    for (int x = 0; x < 32; x++) {
        for (int y = 0; y < 16; y++) {
            EXPECT_EQ(Shown(8 + x, 4 + y), 100 * (8 + (y + 22) % 16) + 4 + (x + 1) % 32) << x << " " << y;
        }
    }
    // One texel outside each of the four edges; none can be negative, so a sum of 0 means all are.
    EXPECT_EQ(Shown(7, 4) + Shown(40, 4) + Shown(8, 3) + Shown(8, 20), 0) << "beside it";
}

TEST_F(TextureAnimations, GiveTheirStepsBack) {
    const char* text = "TEX_ANIME 0, 1\nTEX_ANIME_DATA \"sheet\", 7, 0, 8, 8, \"screen\", 0, 0, 0, 0\n";
    // Twenty rounds of two steps would need forty places, so Clear has to give them back for the
    // pool of eight to last.
    for (int i = 0; i < 20; i++) {
        anime.Clear();
        anime.LoadCFGFile(text);
        anime.LoadCFGFile(text);
    }
    // Loading the same group twice adds a second step to it instead of replacing the first: two of
    // eight are taken.
    EXPECT_EQ(std::ranges::count(pool, CTexAnimeData::kFree, &CTexAnimeData::kind), 6);
    Step();
    EXPECT_EQ(Shown(), 7);
    CTexAnimeData step = pool[0];
    int entered = 0;
    while (anime.EnterTexAnime(step)) entered++;
    EXPECT_EQ(entered, 6);
}

/*
 * Runs the loading screen field by field on a made-up disc and reads back the pixels it shows.
 * MakePanel draws the pictures, TestDisc offers them under the names the screen looks for, and
 * RunToEnd polls check_now_loading until the screen has ended. The disc has to exist before
 * init_now_loading is called, since a missing picture means that there is no screen at all.
 */
#include "graphics/now_loading.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/language.h"
#include "core/map_numbers.h"
#include "disc/image_writer.h"
#include "graphics/mglib.h"
#include "platform/clock.h"
#include "support/pictures.h"
#include "support/test_disc.h"

namespace {

// Lets a screen that never ends fail the test instead of hanging it. The longest one here takes
// about 816 fields.
constexpr int kFieldsAtMost = 2000;

// A frame around a gradient, with the colour in its middle.
ByteVector MakePanel(int width, int height, uint32_t colour) {
    DiscPicture picture{.width = width, .height = height, .bytesPerPixel = 1};
    // Entry i is a grey of at most 0x7F with the bits of the colour set on top. Entry 127, the
    // frame's, is 0x7F7F7F whatever the colour.
    for (uint32_t i = 0; i < 256; i++) picture.colours.push_back(0x80000000 | (i * 0x010101 & 0x7F7F7F) | colour);
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            // The smallest distance to an edge decides, which gives a frame 4 pixels wide. Inside,
            // the entry grows from 0 at the top to just below 127 at the bottom.
            const bool isFrame = std::min({x, y, width - 1 - x, height - 1 - y}) < 4;
            picture.pixels.push_back(static_cast<uint8_t>(isFrame ? 127 : y * 127 / height));
        }
    }
    return MakeTim2(picture);
}

class LoadingScreenTest : public testing::Test {
protected:
    void SetUp() override {
        MGInit();
        // Pictures are looked for in img/ with this language. It is set again before each test
        // because one of them changes it.
        LanguageCode = kJapanese;
    }

    // Drops the top byte; the rest has the byte order of MakePanel's colours.
    static uint32_t Shown(int x, int y) { return ShownPicture()[static_cast<size_t>(y * kFieldWidth + x)] & 0xFFFFFF; }

    // Fields until the screen has ended. Calls `look` with the number of each.
    template <typename Look>
    static int RunToEnd(Look look) {
        int field = 0;
        // Asks first and waits afterwards, so a screen that is over at once gives 0 and never
        // calls `look`.
        while (!check_now_loading() && field < kFieldsAtMost) {
            WaitVBlank();
            look(++field);
        }
        return field;
    }
};

}  // namespace

TEST_F(LoadingScreenTest, ATitleFadesInStaysAndFadesOut) {
    const TestDisc disc({{"img/mt04.tm2", MakePanel(384, 128, 0x4000)}});
    init_now_loading(3);
    // The leading 0 makes the index equal to the field's number, which RunToEnd counts from 1.
    std::vector<int> green{0};
    const int fields = RunToEnd([&](int field) {
        green.push_back(static_cast<int>(Shown(320, 162) >> 8 & 0xFF));  // the frame
        if (field == 80) SaveShown("loading_fading");
        if (field == 200) SaveShown("loading_title");
    });
    // 20 dark fields, 128 to fade in, 120 to stay and 128 to fade out make 396.
    EXPECT_NEAR(fields, 20 + 128 + 120 + 128, 4);
    EXPECT_EQ(*std::max_element(green.begin(), green.begin() + 20), 0);
    EXPECT_TRUE(std::is_sorted(green.begin(), green.begin() + 200));
    // Field 85 is 65 steps into a fade of 128, about half way. Field 200 lies in the time when the
    // title stays.
    EXPECT_NEAR(green[85], green[200] / 2, 2);
    EXPECT_NEAR(green[200], 0x7F, 1);
    // Read backwards, the last 150 values must rise: the whole fade out and a little of the time
    // before it.
    EXPECT_TRUE(std::is_sorted(green.rbegin(), green.rbegin() + 150));
    EXPECT_LT(green.back(), 4);
}

TEST_F(LoadingScreenTest, BothLogosComeBeforeTheAttractMovie) {
    const ArchivePicture logos[] = {{"Q7logo", MakePanel(128, 128, 0x40)}, {"maker", MakePanel(448, 64, 0x400000)}};
    const TestDisc disc({{"img/title.img", MakeImageArchive(logos)}});
    init_now_loading(kMapAttractMovie);
    const int fields = RunToEnd([](int field) {
        if (field == 200) {
            SaveShown("loading_logo1");
            // The wide picture comes first, although it is second in the archive. With 448 pixels
            // it starts at (640 - 448) / 2 = 96, so 94 is black and 100 is just inside its frame.
            // The other one, 128 wide, starts at 256, which puts 258 in its frame.
            EXPECT_GT(Shown(100, 224), 0x400000u);
            EXPECT_EQ(Shown(94, 224), 0u);
        }
        if (field == 640) {
            SaveShown("loading_logo2");
            EXPECT_EQ(Shown(100, 224), 0u);
            EXPECT_NE(Shown(258, 224) & 0x40, 0u);
        }
    });
    // Two logos, each with 64 fields to fade in, 220 to stay and 64 to fade out, and 120 fields
    // besides: 816.
    EXPECT_NEAR(fields, 20 + 2 * (64 + 220 + 64) + 100, 8);
}

TEST_F(LoadingScreenTest, EachMapHasItsPicture) {
    // The number in the file's name isn't always the map's: map 3 uses mt04 and map 205 uses
    // mt106. The language chooses the directory.
    const struct {
        int map, language;
        const char* file;
    } cases[] = {
        {-1, 1, "img_1/mt00.tm2"}, {3, 0, "img/mt04.tm2"}, {11, 0, "img/mt11.tm2"}, {205, 2, "img_2/mt106.tm2"}};
    for (const auto& c : cases) {
        const TestDisc disc({{c.file, MakePanel(384, 128, 0)}});
        LanguageCode = c.language;
        // Holds for the next init_now_loading only: the last one below shows its screen again.
        now_loading_off();
        init_now_loading(c.map);
        EXPECT_TRUE(check_now_loading()) << "switched off";
        // The disc has just the one file, so the neighbouring map finds no picture and the screen
        // is over at once.
        init_now_loading(c.map + 1);
        EXPECT_TRUE(check_now_loading()) << "no picture";
        init_now_loading(c.map);
        EXPECT_FALSE(check_now_loading()) << c.file;
        const int64_t before = VBlankCount();
        wait_now_loading_vsync();
        EXPECT_EQ(VBlankCount(), before + 1);
    }
}

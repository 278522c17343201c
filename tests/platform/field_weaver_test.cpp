/*
 * Feeds single fields of made-up scenes to the weaver and compares the pictures it builds with the
 * whole scene. Show takes the even or odd lines of a scene, adds them and returns the woven
 * picture, and Settle repeats this until older fields no longer matter. Still scenes must come out
 * exact, while moving or fading ones must not mix lines of different moments, which would show as
 * combs.
 */
#include "platform/field_weaver.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <vector>

#include "support/pictures.h"

// The colour of a scene at a pixel of the 640 x 448 picture.
using Scene = std::function<uint32_t(int x, int line)>;

static uint32_t Grey(int level) { return 0xFF000000 | static_cast<uint32_t>(level) * 0x010101; }

// Fine detail in every line, as text has.
static uint32_t Text(int x, int line) { return Grey((x * 7 + line * 13) % 5 == 0 ? 255 : 16); }

static std::vector<uint32_t> WholePicture(const Scene& scene) {
    std::vector<uint32_t> picture;
    for (int line = 0; line < kPictureHeight; line++) {
        for (int x = 0; x < kFieldWidth; x++) picture.push_back(scene(x, line));
    }
    return picture;
}

class FieldWeaver : public testing::Test {
protected:
    std::vector<uint32_t> Show(const Scene& scene, bool oddLines) {
        std::vector<uint32_t> field;
        for (int y = 0; y < kFieldHeight; y++) {
            for (int x = 0; x < kFieldWidth; x++) field.push_back(scene(x, 2 * y + oddLines));
        }
        weaver->Add(field, oddLines);
        std::vector<uint32_t> picture(kFieldWidth * kPictureHeight);
        weaver->Weave(picture);
        return picture;
    }

    // Until what was there before is forgotten.
    void Settle(const Scene& scene) {
        for (int field = 0; field < kFieldsUntilStill; field++) Show(scene, field & 1);
    }

    std::unique_ptr<CFieldWeaver> weaver = std::make_unique<CFieldWeaver>();
};

TEST_F(FieldWeaver, StillPictureIsExactAndSteadyWhateverTheFields) {
    const std::vector<uint32_t> whole = WholePicture(Text);
    Settle(Text);
    // Frames that took too long hold the even lines out of turn.
    for (const bool oddLines : {false, true, false, false, true, false, false, false, true}) {
        EXPECT_EQ(Show(Text, oddLines), whole);
    }
}

TEST_F(FieldWeaver, MovingThingHasNoCombsAndLeavesTheRestSharp) {
    constexpr int kTop = 200, kSize = 100;
    int left = 50;
    // The scene holds left by reference, so it moves on with the loop, and the comparison uses the
    // position that was just shown.
    const Scene scene = [&](int x, int line) {
        const bool inside = x >= left && x < left + kSize && line >= kTop && line < kTop + kSize;
        return inside ? Grey(200) : line < 150 ? Text(x, line) : Grey(40);
    };
    Settle(scene);
    for (int field = 0; field < 8; field++, left += 9) {
        const std::vector<uint32_t> picture = Show(scene, field & 1);
        int wrong = 0;
        for (int line = 0; line < kPictureHeight; line++) {
            // The box may begin and end half a line early or late, but nothing of where it was may be left.
            const bool edge = line >= kTop - 1 && line <= kTop + kSize;
            for (int x = 0; x < kFieldWidth; x++) {
                const uint32_t pixel = picture[line * kFieldWidth + x];
                // The allowance compares within one column, so it only matters at the top and
                // bottom of the box. A wrong pixel at its sides still counts.
                if (pixel != scene(x, line) &&
                    !(edge && (pixel == scene(x, line - 1) || pixel == scene(x, line + 1)))) {
                    wrong++;
                }
            }
        }
        EXPECT_EQ(wrong, 0) << "field " << field;
    }
}

TEST_F(FieldWeaver, LegsThatPassEachOtherHaveNoCombs) {
    bool isLeg = false;
    const Scene scene = [&](int x, int) { return Grey(isLeg && x >= 100 && x < 110 ? 50 : 150); };
    Settle(scene);
    for (int field = 0; field < 3; field++) {
        // Fields 0 and 2 are of the same kind and look alike. Comparing only those two would find
        // no movement and keep the lines of the gap between them.
        isLeg = field != 1;  // one leg, the gap between them, the other leg
        const std::vector<uint32_t> picture = Show(scene, field & 1);
        EXPECT_TRUE(picture == WholePicture(scene)) << "field " << field;
    }
}

TEST_F(FieldWeaver, FadesHaveNoCombs) {
    int level = 200;
    const Scene scene = [&](int x, int) { return Grey(level + x / 64); };
    Settle(scene);
    // One field differs from the next by only 6 levels, which is easily taken for stillness, but
    // would leave stripes if the fields were joined.
    for (int field = 0; field < 16; field++, level -= 6) {
        const std::vector<uint32_t> picture = Show(scene, field & 1);
        EXPECT_TRUE(picture == WholePicture(scene)) << "field " << field;
    }
}

TEST_F(FieldWeaver, OneKindOfLinesForLongIsSteady) {
    for (int field = 0; field < 10; field++) Show(Text, false);
    const std::vector<uint32_t> before = Show(Text, false);
    EXPECT_EQ(Show(Text, false), before);
    const int mean = (static_cast<int>(Text(0, 10) & 0xFF) + static_cast<int>(Text(0, 12) & 0xFF)) / 2;
    EXPECT_EQ(before[11 * kFieldWidth], Grey(mean));
}

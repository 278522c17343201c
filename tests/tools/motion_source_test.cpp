/*
 * Checks how motion sources become files and how the curves behind them run. The first two tests
 * need the body from WriteBody on disk, because each motion source names it in its first line. One
 * of them compares messages, the other walks through the packed weights record by record. The
 * curve tests work on MotionCurve alone, without files.
 */
#include "disc/motion_source.h"

#include <gtest/gtest.h>

#include <map>

#include "actors/formats.h"
#include "disc/motion_curve.h"
#include "platform/reader.h"
#include "support/source_file.h"

// A leg and a skin over it.
static void WriteBody() {
    // The skin has the same pivot as the root, as a skin must share its parent's. Its three rings
    // of 6 corners lie at the heights of foot, shin and leg.
    WriteSource("body.model",
                "o root\npivot 0 0 0\n"
                "o leg_l\npivot 1 10 0\no shin_l\nparent leg_l\npivot 1 5 0\no foot_l\nparent shin_l\npivot 1 0 0\n"
                "o skin\npivot 0 0 0\nrings 6  1 0 0 1 1  1 5 0 1 1  1 10 0 1 1\n");
}

TEST(MotionSource, MistakesAreReportedWithTheirLine) {
    WriteBody();
    const struct {
        const char *text, *message;
    } cases[] = {
        {"turn root 1 2 3", "wrong.motion:2: this belongs into a clip or loop"},
        {"loop 0 10\nturn head 1 2 3", "wrong.motion:3: the model has no part head"},
        {"loop 0 10\nat 11", "wrong.motion:3: the clip has no such frame"},
        {"loop 0 10\nclip 10 20", "wrong.motion:3: clips follow one another"},
        {"loop 0 10\nstep leg_l 0 0 0", "wrong.motion:3: there is no leg above that part"},
        {"clip 0 10\nturn root 1 2 3\nat 10\nas 5", "wrong.motion:5: nothing above stands at frame 5"},
        {"skin foot_l leg_l", "wrong.motion:2: a skin has the pivot of its parent"},
    };
    for (const auto& c : cases) {
        const std::string text = std::string("model body.model\n") + c.text;
        const std::string mistake = MistakeIn([&] { ConvertMotion(WriteSource("wrong.motion", text)); });
        EXPECT_TRUE(mistake.ends_with(c.message)) << mistake;
    }
}

TEST(MotionSource, EachVertexHangsOnItsBonesWhole) {
    WriteBody();
    const auto files = ConvertMotion(WriteSource("skin.motion", "model body.model\nskin skin leg_l shin_l\n"));
    ASSERT_EQ(files.back().name, "skin.wgt");
    const Reader file(files.back().data);
    std::map<int, float> sums;
    std::vector<int> bones;
    using namespace MotionFile;
    // Records follow one another without a table: each has a header, then its keys, and kMore
    // tells whether another comes. Starting with more = 1 gets the first one read.
    for (size_t record = 0, more = 1; more;) {
        bones.push_back(file.S32(record + kSub));
        const size_t keys = file.U32(record + kKeyCount);
        for (size_t key = record + kHeaderSize; key < record + kHeaderSize + keys * kKeySize; key += kKeySize) {
            // In a weight file the key's frame holds the vertex and its value the percentage, so
            // the sum over all bones must be 100.
            sums[file.S32(key + kKeyFrame)] += file.F32(key + kKeyValue);
        }
        more = file.U32(record + kMore);
        record += kHeaderSize + keys * kKeySize;
    }
    EXPECT_EQ(bones, (std::vector{0, 1, 2})) << "from the skin's parent down";
    // Three rings of 6 corners, each of them with a weight.
    EXPECT_EQ(sums.size(), 18u);
    for (const auto& [vertex, sum] : sums) EXPECT_NEAR(sum, 100, 0.01f) << vertex;
}

TEST(MotionCurve, RestsWhereItsKeysDo) {
    MotionCurve curve;
    const struct {
        int frame;
        float value;
    } keys[] = {{0, 0}, {10, 0}, {20, 4}, {30, 1}};
    for (const auto& key : keys) curve.Set({key.frame, {key.value}});
    // Frame 40 becomes frame 0 again, so the curve runs from the last key's 1 back to 0.
    curve.Repeat(40);
    for (const auto& key : keys) EXPECT_EQ(curve.At(key.frame)[0], key.value);
    for (int frame = 0; frame <= 10; frame++) EXPECT_EQ(curve.At(frame)[0], 0);
    for (int frame = 0; frame < 40; frame++) {
        EXPECT_GE(curve.At(frame)[0], 0);
        EXPECT_LE(curve.At(frame)[0], 4);
        // Going evenly from 0 to 4 in 10 frames takes 0.4 a frame; the rest up to 0.7 is room for
        // easing in and out. Frame 39 is compared with 40, across the seam.
        EXPECT_LT(std::abs(curve.At(frame + 1)[0] - curve.At(frame)[0]), 0.7f) << "no jump, not where it closes either";
        EXPECT_NEAR(curve.At(frame)[0], curve.At(frame + 40)[0], 1e-5f);
    }
}

TEST(MotionCurve, AWheelGoesOnTheSameWay) {
    MotionCurve curve;
    curve.Set({0, {0, 5}});
    curve.Set({20, {180, -5}});
    curve.Set({30, {270, 0}});
    // Each round adds 360 to the first value only. From 270 at frame 30 it goes on to 360 at frame
    // 40, 9 a frame as before, while the second value returns to 5.
    curve.Repeat(40, 360);
    for (int frame = 0; frame <= 40; frame++) EXPECT_NEAR(curve.At(frame)[0], static_cast<float>(frame) * 9, 1e-3f);
    EXPECT_EQ(curve.At(40)[1], 5);
}

/*
 * Hangs a cloth from a small tree of named frames, steps it and checks where its points end up.
 * The text given to PutOnCape names the frames the cloth hangs from and collides with; the tests
 * then move those frames and call Step, which carries the points along. Points are read by row and
 * column, and column 0 is the edge that stays fixed to the wearer. The last test takes the same
 * path on a walking figure and saves pictures of it.
 */
#include "actors/cloth.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "core/numbers.h"
#include "graphics/memory_layout.h"
#include "graphics/vecmath.h"
#include "support/cape.h"
#include "support/garden.h"
#include "support/picture_strip.h"

namespace {

// The cape on a figure without a body.
class Cloths : public testing::Test {
protected:
    // The names matter as much as the tree, since cloth sections look up "figure" and "torso" by
    // them. The torso stands 10 above the figure, so the cape's upper edge, 4.7 above the torso,
    // comes to the height of 14.7 that a test below expects.
    Cloths() {
        BufferAllClear();
        TexManager.Initialize();
        torso.SetParent(&figure);
        std::strcpy(figure.name, "figure");
        std::strcpy(torso.name, "torso");
        torso.SetTransMatrix({{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 10, 0, 1}}});
    }

    static void Step(CCloth& cloth, int steps) {
        for (int i = 0; i < steps; i++) cloth.Step(0);
    }
    // Hands over the point, its row and its column. A `return` or a failed ASSERT inside `act`
    // leaves only that one call, so callers have to look for failures after the walk.
    template <typename Act>
    static void ForEachPoint(const CCloth& cloth, Act act) {
        for (int i = 0; i < cloth.rows; i++) {
            for (int j = 0; j < cloth.columns; j++) act(cloth.GetPoint(i, j), i, j);
        }
    }

    CFrameVu1 figure, torso;
};

// Measured along the cloth. As made, the hem hangs 9.5 below the upper edge, a little less than
// this length.
constexpr float kCapeLength = 9.7f;

}  // namespace

TEST_F(Cloths, HangStill) {
    CCloth& cape = *PutOnCape(&figure, "SIZE 12, 10\nFRAME \"cape\"\nK 0, 0, 0\n");
    // 600 steps let the swinging die down. The ten that follow may then move the hem by less than
    // 0.01, which tells rest from a slow drift.
    Step(cape, 600);
    const Vector hem = cape.GetPoint(6, 9);
    Step(cape, 10);
    EXPECT_LT(DistVector(hem, cape.GetPoint(6, 9)), 0.01f);
    for (int i = 0; i < cape.rows; i++) {
        const Vector top = cape.GetPoint(i, 0), bottom = cape.GetPoint(i, 9);
        EXPECT_NEAR(top.y, 14.7f, 1e-4f);
        // With a length of 9.7, the hem must hang at least 9.02 below the edge, while the straight
        // distance between them may reach 10.19 at most.
        EXPECT_GT(top.y - bottom.y, 0.93f * kCapeLength);
        EXPECT_LT(DistVector(top, bottom), 1.05f * kCapeLength) << "it doesn't stretch";
    }
}

TEST_F(Cloths, StayOutsideBoundsAndAboveTheFloor) {
    CCloth& cape = *PutOnCape(&figure, R"(
        SIZE 12, 10
        FRAME "cape"
        K 0, 0, 0
        BOUND "torso" 0 0 1  0 3 -2  0 -1 -2  3 4 3  0.5
        BOUND "nobody" 0 0 1  0 3 -2  0 -1 -2  9 9 9  0.5
        )");
    // Of the two BOUND lines only the one for "torso" makes a bound. No frame is called "nobody",
    // so that line is dropped and the list ends after one entry.
    ASSERT_TRUE(cape.firstBound);
    EXPECT_FALSE(cape.firstBound->next);
    // Hanging freely, the hem would reach down to about 14.7 - 9.7 = 5, so a floor at 7 really has
    // to hold it up.
    cape.floorY = 7;
    for (int step = 0; step < 400; step++) {
        // Turns up to one radian to either side. A full swing takes about 126 steps, so 400 steps
        // make three of them.
        figure.SetRotation(0, std::sin(static_cast<float>(step) * 0.05f), 0);
        cape.Step(0);
        Vector outside;
        ForEachPoint(cape, [&](const Vector& point, int, int column) {
            // The fixed edge goes where the frame takes it, even into a bound, so it is left out.
            if (column == 0) return;
            // Beside the mean of several bounds, rounding leaves a little.
            const bool isInside = cape.firstBound->InCheck(point, outside) && DistVector(point, outside) > 1e-3f;
            // The floor goes before the bounds: a point lying at exactly 7 may still be inside
            // one.
            EXPECT_FALSE(isInside && point.y > 7) << "step " << step;
            EXPECT_GE(point.y, 7);
        });
        if (HasFailure()) break;
    }
}

// Gales, jolts, whirls and jumps: points stay numbers, and near their wearer.
TEST_F(Cloths, BearAThousandFramesOfStorm) {
    CCloth& cape = *PutOnCape(&figure);
    CWind wind;
    cape.wind = &wind;
    Vector place{};
    for (int step = 0; step < 1000; step++) {
        if (step % 50 == 0) wind.SetDir({rnd() - 0.5f, rnd() - 0.5f, rnd() - 0.5f, 0});
        if (step % 300 == 299) place = {};
        // Each hundred frames begin with fifty calm ones and end with fifty of full wind. The
        // direction changes at both switches.
        wind.SetVelocity(step % 100 < 50 ? 0.0f : 1.0f);
        wind.Step();
        place.x += 4 * (rnd() - 0.3f);
        figure.SetPosition(place);
        // The angle grows with the square of the step, so the turn per frame grows too, to about
        // one radian near step 1000.
        figure.SetRotation(0, static_cast<float>(step * step) * 0.0005f, 0);
        cape.Step(0);
        ForEachPoint(cape, [&](const Vector& point, int, int) {
            // One comparison covers both promises, because a point that is no longer a number
            // fails every "less than". The limit is 29.1.
            ASSERT_LT(DistVector(point, cape.GetPoint(0, 0)), 3 * kCapeLength) << "step " << step;
        });
        if (HasFatalFailure()) return;
    }
}

// The shape goes along with the frame, whatever the cloth was doing.
TEST_F(Cloths, JumpAndStiffenWithTheirWearer) {
    CCloth& cape = *PutOnCape(&figure);
    CWind wind;
    wind.SetDir({0, 0, -1, 0});
    wind.SetVelocity(0.3f);
    cape.wind = &wind;
    Step(cape, 50);
    // Takes a point back into the figure's own space, so shapes can be compared wherever the
    // figure stands and whichever way it faces.
    const auto local = [&](int row, int column) {
        Vector point;
        sceVu0ApplyMatrix(point, figure.GetInverseMatrix(), cape.GetPoint(row, column));
        return point;
    };
    const Vector before = local(3, 9);
    // A leap of 500 in a single step has to carry the whole shape along instead of dragging it
    // behind by its upper edge.
    figure.SetPosition(500, 20, -30);
    figure.SetRotation(0, 3, 0);
    cape.Step(0);
    EXPECT_LT(DistVector(local(3, 9), before), 1e-3f);
    // While `stopped` is set the shape is rigid: a hundred turns of 0.1 leave the point where it
    // was in the figure's space.
    cape.stopped = 1;
    for (int i = 0; i < 100; i++) {
        figure.SetRotation(0, 3 + 0.1f * static_cast<float>(i), 0);
        cape.Step(0);
    }
    EXPECT_LT(DistVector(local(3, 9), before), 1e-2f);
    // A step of -1 puts the cloth back into its first shape, even while it is stopped: 10 + 4.7 -
    // 9.5 = 5.2.
    cape.Step(-1);
    EXPECT_NEAR(local(3, 9).y, 10 + 4.7f - 9.5f, 1e-3f) << "as it was made";
}

// A stroke turns the chest by a quarter turn in a few frames, and back.
TEST_F(Cloths, StayOnTheBackOfWhoStrikes) {
    CCloth& cape = *PutOnCape(&figure);
    Step(cape, 60);
    // Only the torso turns, the figure stays. 1.6 radians are about 92 degrees, reached in four
    // steps, and after each one the cape must still hang at least 8.73 down.
    for (const float angle : {0.4f, 0.8f, 1.2f, 1.6f, 1.2f, 0.8f, 0.4f, 0.0f}) {
        torso.SetRotation(0, angle, 0);
        cape.Step(0);
        EXPECT_GT(cape.GetPoint(6, 0).y - cape.GetPoint(6, 9).y, 0.9f * kCapeLength) << angle;
    }
    Step(cape, 10);
    EXPECT_GT(cape.GetPoint(6, 0).y - cape.GetPoint(6, 9).y, 0.9f * kCapeLength);
}

TEST_F(Cloths, ComeFromTheirSections) {
    // Commas between numbers are optional and the order of lines is free. 99 rows are cut to 12,
    // while 0 rows give no cloth. In the last case, values that aren't numbers don't spoil the
    // lines beside them.
    const struct {
        const char* text;
        int rows, columns;  // 0: no cloth
    } cases[] = {
        {"SIZE 12, 10\nFRAME \"cape\"\n", 12, 10},
        {"FRAME \"cape\"\nSIZE 6 , 9 SIZE 6 9 ", 6, 9},
        {"SIZE 12 10 FRAME \"cape\"", 0, 0},  // the text ends within the name
        {"SIZE 99, 10\nFRAME \"cape\"\n", 12, 10},
        {"SIZE 0, 20\nFRAME \"cape\"\n", 0, 0},
        {"SIZE 12, 10\nFRAME \"nobody\"\n", 0, 0},
        {"SIZE 12, 10\nFRAME \"figure\"\n", 0, 0},  // without a mesh
        {"WIDTH 3\nSIZE 12, 10\nFRAME \"cape\"\nNORMAL high\nGRAVITY 0, -0.2, x\n", 12, 10},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text);
        CFrameVu1 wearer, back;
        std::strcpy(wearer.name, "figure");
        std::strcpy(back.name, "torso");
        back.SetParent(&wearer);
        const CCloth* cloth = PutOnCape(&wearer, test.text);
        ASSERT_EQ(cloth != nullptr, test.rows > 0);
        // The frame's draw state changes only when a cloth was made from it. After a failure it
        // stays on, so the plain mesh is still seen.
        EXPECT_EQ(wearer.SearchFrame("cape")->attr.drawState, cloth ? kFrameNoChildren : kFrameOn);
        if (!cloth) continue;
        EXPECT_EQ(cloth->rows, test.rows);
        EXPECT_EQ(cloth->columns, test.columns);
    }
    EXPECT_FALSE(InitCloth(nullptr, kCapeText, VisualData));
}

TEST_F(Cloths, HangOnTheirOwnCopyOfAModel) {
    CCloth& cape = *PutOnCape(&figure);
    CFrameVu1* other = CopyFrameVu1(&figure, VisualData);
    // The copy must be tied to the frames of `other`. If it still followed the first figure, the x
    // values below would be equal instead of 100 apart.
    CCloth& copy = *CopyCloth(cape, other, VisualData);
    other->SetPosition(100, 0, 0);
    Step(cape, 30);
    Step(copy, 30);
    ForEachPoint(copy, [&](const Vector& point, int row, int column) {
        EXPECT_NEAR(point.x, cape.GetPoint(row, column).x + 100, 0.1f);
    });
}

TEST_F(Cloths, GrowWithTheirWearer) {
    CCloth& cape = *PutOnCape(&figure);
    CFrameVu1* giant = CopyFrameVu1(&figure, VisualData);
    CCloth& large = *CopyCloth(cape, giant, VisualData);
    giant->SetRotation(0, 0, 0);
    giant->SetScale(3, 3, 3);
    // Lengths are three times as large but the number of steps is the same, so the fall per step
    // must triple as well for both cloths to pass through matching shapes.
    Lanes(large.gravity) *= 3;
    Step(cape, 60);
    Step(large, 60);
    ForEachPoint(large, [&](const Vector& point, int row, int column) {
        Vector expected;
        Lanes(expected) = Lanes(cape.GetPoint(row, column)) * 3;
        EXPECT_LT(DistVector(point, expected), 0.1f);
    });
}

// For people: build/pictures/cape_*.png, a picture every tenth of a second.
TEST(CapePictures, HangSwingAndBlow) {
    Garden garden;
    CCloth* cape = PutOnCape(garden.gardener);
    ASSERT_TRUE(cape);
    CWind wind;
    wind.SetDir({0.3f, 0.05f, 1, 0});
    cape->wind = &wind;

    Vector place{0, 0.5f, 0, 1};
    float angle = 0, time = 0;
    // Place, angle and time run on from part to part, so "stop" shows the cape settling after the
    // run. "turn" makes 108 frames of 0.06 radians, a little more than a full circle.
    const struct {
        const char* name;
        int pictures;
        float speed, turn, wind;
        Vector eye;
    } parts[] = {
        {"run", 12, 0.8f, 0, 0, {24, 14, -14, 1}},
        {"stop", 6, 0, 0, 0, {24, 14, -14, 1}},
        {"turn", 18, 0.3f, 0.06f, 0, {14, 16, -28, 1}},
        {"wind", 12, 0, 0, 0.25f, {24, 14, -17, 1}},
    };
    for (const auto& part : parts) {
        PictureStrip strip(260, 440, 6);
        wind.SetVelocity(part.wind);
        for (int frame = 0; frame < part.pictures * 6; frame++) {
            angle += part.turn;
            time += part.speed * 0.11f;
            place.x += std::sin(angle) * part.speed;
            place.z += std::cos(angle) * part.speed;
            garden.gardener->SetPosition(place);
            garden.gardener->SetRotation(0, angle, 0);
            // The body is placed and posed before the cloth steps, so that the cape hangs from
            // this frame's back and not from the last one's.
            garden.Pose(garden.gardener, time);
            wind.Step();
            cape->floorY = place.y;
            cape->Step(0);
            // Every frame is stepped, but only the last three of each six are drawn, and the sixth
            // adds the picture.
            if (frame % 6 < 3) continue;

            // A picture is woven from three fields.
            garden.Look({place.x + part.eye.x, place.y + part.eye.y, place.z + part.eye.z, 1},
                        {place.x, place.y + 10, place.z, 1});
            MGBeginFrame();
            garden.DrawGround();
            garden.DrawFigure(place, angle, time);
            cape->Draw();
            MGEndFrame();
            if (frame % 6 == 5) strip.Add();
        }
        strip.Save("cape_" + std::string(part.name));
    }
}

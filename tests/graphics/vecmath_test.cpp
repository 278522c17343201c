/*
 * Checks the angle, triangle, random number and sine helpers against values worked out by hand or
 * by the standard library, mostly where they wrap round, touch a border or reach a limit.
 */
#include "graphics/vecmath.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/numbers.h"

TEST(Angles, TurnTheShorterWay) {
    // From 3.0 to -3.0 the way up through pi is only 2 * pi - 6, about 0.28, so a step of 0.1
    // gives 3.1. From 3.1 it gives 3.2, which is beyond pi and wraps to about -3.08. By fraction,
    // `step` divides the difference: 2 / 4 is 0.5, and 0 leaves the angle alone.
    const struct {
        float current, target, step;
        int mode;
        float result;
    } cases[] = {
        {0, 1, 0.25f, kBySteps, 0.25f},
        {3.0f, -3.0f, 0.1f, kBySteps, 3.1f},
        {3.1f, -3.0f, 0.1f, kBySteps, 3.2f - 2 * kPi},
        {0.5f, 7.0f, 3.0f, kBySteps, 7.0f},  // within reach: as passed
        {0, 2, 4, kByFraction, 0.5f},
        {0, 2, 0, kByFraction, 0},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(AngleInterpolate(c.current, c.target, c.step, c.mode), c.result, 1e-5f)
            << c.current << " to " << c.target;
    }
    EXPECT_EQ(AngleCmp(3.1f, -3.1f, 0.01f), -1);
    EXPECT_EQ(AngleCmp(-3.1f, 3.1f, 0.01f), 1);
    EXPECT_EQ(AngleCmp(1, 1.05f, 0.1f), 0);
    EXPECT_NEAR(AngleLimit(7), 7 - 2 * kPi, 1e-5f);
    EXPECT_NEAR(AngleLimit(-100), -100 + 32 * kPi, 1e-4f);
}

TEST(Triangles, AreMetInsideAndOnTheirBorder) {
    // The triangle covers x + z <= 4 on the plane y = 0: (2, 2) lies on its long edge, (3, 2)
    // outside.
    const Vector p0{0, 0, 0, 1}, p1{4, 0, 0, 1}, p2{0, 0, 4, 1};
    Vector normal;
    PlaneNormal(normal, p0, p1, p2);
    auto meets = [&](const Vector& a, const Vector& b, Vector& out) {
        // Either winding.
        const Vector back{-normal.x, -normal.y, -normal.z, 0};
        const bool found = IntersectionPoint_line_poly3(out, a, b, p0, p1, p2, normal);
        EXPECT_EQ(IntersectionPoint_line_poly3(out, a, b, p0, p2, p1, back), found);
        return found;
    };
    Vector out{};
    EXPECT_TRUE(meets({1, 5, 1, 1}, {1, 4, 1, 1}, out));  // beyond the two points
    EXPECT_EQ(out, Vector(1, 0, 1, 1));
    EXPECT_TRUE(meets({2, 1, 2, 1}, {2, -1, 2, 1}, out));  // on an edge
    EXPECT_FALSE(meets({3, 1, 2, 1}, {3, -1, 2, 1}, out));
    EXPECT_FALSE(meets({1, 1, 1, 1}, {2, 1, 1, 1}, out));  // along the plane
}

TEST(Random, StaysBelowOne) {
    float most = 0;
    for (int i = 0; i < 100000; i++) most = std::max(most, rnd());
    EXPECT_LT(most, 1);
    EXPECT_GT(most, 0.999f);
    // The state that makes the generator answer its largest number next.
    GameSrand(static_cast<uint32_t>(uint64_t{0x7FFFFFFFu - 12345u} * 4005161829u));
    EXPECT_LT(rnd(), 1);
}

TEST(SinTable, IsOddAndCloseToTheSine) {
    CreateSinTable();
    for (float angle = -20; angle < 20; angle += 0.37f) {
        EXPECT_NEAR(Sinf(angle), std::sin(angle), 0.0065f);
        EXPECT_EQ(Sinf(-angle), -Sinf(angle));
    }
}

/*
 * Checks walking, keeping a distance from walls, and ray queries against lists of triangles. The
 * helpers build ground, steps and walls from pairs of triangles, whose normals follow from the
 * order of their corners. MoveCheck reports where a move ends and what ground is below, the width
 * checks push a point away from walls, and the query functions return indices into the list, or
 * below zero for nothing. Those indices make the order in which triangles are added part of the
 * expectations.
 */
#include "actors/poly_query.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "core/numbers.h"
#include "graphics/vecmath.h"

namespace {

using Polys = std::vector<CCPoly>;

void AddTriangle(Polys& polys, const Vector& a, const Vector& b, const Vector& c) {
    CCPoly& poly = polys.emplace_back(CCPoly{{a, b, c}, {}, 0, 0, 0, 0, {}});
    // The order of the corners decides which side is the front, so a swap of two of them turns the
    // triangle round.
    PlaneNormal(poly.normal, a, b, c);
}

// A level floor between two x, 200 wide.
void AddFloor(Polys& polys, float x0, float x1, float y) {
    AddTriangle(polys, {x0, y, -100, 1}, {x0, y, 100, 1}, {x1, y, 100, 1});
    AddTriangle(polys, {x0, y, -100, 1}, {x1, y, 100, 1}, {x1, y, -100, 1});
}

// An upright wall across the way, seen from the -X side.
void AddWall(Polys& polys, float x, float y0, float y1) {
    AddTriangle(polys, {x, y0, -100, 1}, {x, y0, 100, 1}, {x, y1, 100, 1});
    AddTriangle(polys, {x, y0, -100, 1}, {x, y1, 100, 1}, {x, y1, -100, 1});
}

// Ground at 0 that changes its height at x = 10.
Polys Step(float height) {
    Polys polys;
    AddFloor(polys, -100, 10, 0);
    // Sorted by height, since swapped ends would turn the wall to face +X when the ground goes
    // down.
    AddWall(polys, 10, std::min(height, 0.0f), std::max(height, 0.0f));
    AddFloor(polys, 10, 100, height);
    return polys;
}

Polys Flat() {
    Polys polys;
    AddFloor(polys, -100, 100, 0);
    return polys;
}

// Takes a copy to add to, so Flat() can be used again. A plain function pointer allows only
// lambdas that capture nothing.
Polys With(Polys polys, void (*add)(Polys&)) {
    add(polys);
    return polys;
}

}  // namespace

TEST(MoveCheck, WalksAsTheGroundAllows) {
    const Polys wall = With(Flat(), [](Polys& polys) { AddWall(polys, 10, 0, 50); });
    const Polys ceiling = With(Flat(), [](Polys& polys) { AddFloor(polys, 1, 100, 12); });
    const Polys slope = With(Flat(), [](Polys& polys) {
        // Along z = 0 it rises by 0.8 for each unit of x, so x = 14 is at 11.2.
        AddTriangle(polys, {0, 0, -100, 1}, {0, 0, 100, 1}, {100, 80, 0, 1});
    });
    // A rise of 3 is climbed and one of 5 refused; an edge of 1.5 is stepped down, while at one of
    // 10 the height stays and onGround goes to 0. Along a wall at 10 the x ends at 5 and the z of
    // the move is kept. In groundY is the ground below, which is found in the air, too.
    const struct {
        const char* name;
        Polys polys;
        Vector pos, move, out;
        int onGround, barrier;
        float groundY;
    } cases[] = {
        {"flat ground", Flat(), {0, 0, 3, 1}, {1, 0, 0, 0}, {1, 0, 3, 1}, 1, 0, 0},
        {"a low step is climbed", Step(3), {9.5f, 0, 0, 1}, {1, 0, 0, 0}, {10.5f, 3, 0, 1}, 1, 0, 3},
        {"a high step is refused", Step(5), {5, 0, 0, 1}, {6, 0, 0, 0}, {5, 0, 0, 1}, 1, 0, 0},
        {"a low edge is stepped down", Step(-1.5f), {9.5f, 0, 0, 1}, {1, 0, 0, 0}, {10.5f, -1.5f, 0, 1}, 1, 0, -1.5f},
        {"a ledge is walked off", Step(-10), {9.5f, 0, 0, 1}, {1, 0, 0, 0}, {10.5f, 0, 0, 1}, 0, 0, -10},
        {"a wall is slid along", wall, {4, 0, 0, 1}, {2, 0, 2, 0}, {5, 0, 2, 1}, 1, 0, 0},
        {"a wall isn't run through", wall, {5, 0, 0, 1}, {8, 0, 0, 0}, {5, 0, 0, 1}, 1, 1, 0},
        {"a low ceiling bars the way", ceiling, {0, 0, 0, 1}, {2, 0, 0, 0}, {0, 0, 0, 1}, 1, 0, 0},
        {"a slope is climbed", slope, {10, 8, 0, 1}, {4, 0, 0, 0}, {14, 11.2f, 0, 1}, 1, 0, 11.2f},
        {"rising leaves the ground", Flat(), {0, 0, 0, 1}, {0, 0.5f, 0, 0}, {0, 0.5f, 0, 1}, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Vector out{}, move = c.move;
        MoveCheckInfo info{};
        EXPECT_EQ(MoveCheck(out, info, move, c.polys, c.pos, 0), c.barrier);
        for (int i = 0; i < 3; i++) EXPECT_NEAR(out[i], c.out[i], 1e-4f) << "component " << i;
        EXPECT_EQ(info.onGround, c.onGround);
        EXPECT_EQ(info.footFound, 1);
        EXPECT_NEAR(info.footPos.y, c.groundY, 1e-4f);
    }
}

TEST(CheckWidth, KeepsAwayFromWallsAndACameraOnlyFromTheirFront) {
    Polys polys;
    AddWall(polys, 4, -50, 50);  // behind the next one, which counts
    AddWall(polys, 3, -50, 50);
    Vector out{};
    EXPECT_EQ(CheckWidth(out, polys, {0, 0, 0, 1}, 5, 0), 1);
    // The nearer wall at 3 decides, and 5 away from it is -2.
    EXPECT_NEAR(out.x, -2, 1e-4f);
    // A diagonal from the origin meets that wall at x = 3, z = 3, and 5 back along it leads to z =
    // 3 - 3.54, about -0.54.
    EXPECT_NEAR(out.z, 3 - 5 / std::sqrt(2.0f), 1e-4f);
    // The wall looks toward -X.
    EXPECT_EQ(CheckCameraWidth(out, polys, {0, 0, 0, 1}, 5, 0), 1);
    // From 6 both walls show their backs, so the camera stays where it is.
    EXPECT_EQ(CheckCameraWidth(out, polys, {6, 0, 0, 1}, 5, 0), 0);
    EXPECT_EQ(out.x, 6);
    // Halfway between two walls.
    AddWall(polys, -1, -50, 50);
    CheckWidth(out, polys, {0, 0, 0, 1}, 5, 0);
    // There is no room for 5 on both sides, so the middle between -1 and 3 is taken.
    EXPECT_NEAR(out.x, 1, 1e-4f);
}

TEST(PolyQuery, FindsLayersInTheOrderAskedFor) {
    Polys polys;
    // Index 0 is at height 0, index 1 at 8 and index 2 at 4, so that the order in the list differs
    // from that of the heights.
    for (const float y : {0.0f, 8.0f, 4.0f}) AddTriangle(polys, {-10, y, -10, 1}, {0, y, 20, 1}, {10, y, -10, 1});
    polys[1].event = 7;      // the top one
    polys[2].footSound = 3;  // below it
    polys[0].footSound = 5;
    polys[0].flags = 2;
    const Vector top{0, 10, 0, 1}, bottom{0, -10, 0, 1};

    Vector hit{};
    // Order 0 takes the first in the list that is hit, wherever it lies. The last argument names
    // flags to pass over, which leaves out index 0 in the next line.
    EXPECT_EQ(CheckHit(hit, polys, top, bottom, 0, 0), 0);
    EXPECT_EQ(CheckHit(hit, polys, top, bottom, 0, 2), 1);
    // Order 1 takes the nearest to the start. From below that would be index 0, but it is passed
    // over, so the one at 4 comes first.
    EXPECT_EQ(CheckHit(hit, polys, bottom, top, 1, 2), 2);
    EXPECT_EQ(CheckHit(hit, polys, top, {0, 9, 0, 1}, 1, 0), -1);
    EXPECT_EQ(CheckHitVertical(hit, polys, {0, 4, 0, 1}, -1, 0), 0);  // not the one at its own height
    EXPECT_EQ(CheckHitVertical(hit, polys, {0, 4, 0, 1}, 1, 0), 1);
    EXPECT_EQ(hit.y, 8);

    PolyHit hits[3];
    EXPECT_EQ(CheckHits(hits, polys, top, bottom, 1, 0), 3);
    EXPECT_EQ(hits[0].index, 1);
    EXPECT_EQ(hits[2].index, 0);
    // The distance from the start is kept in w, here from 10 down to 0.
    EXPECT_EQ(hits[2].pos.w, 10);
    EXPECT_EQ(CheckHits(std::span(hits).first(2), polys, top, bottom, -1, 0), 2);  // no room for the third
    // With -1 the farthest comes first, also when there isn't room for all.
    EXPECT_EQ(hits[0].index, 0);

    CCPoly foot{};
    ASSERT_EQ(GetFootPoly(foot, hit, polys, top, 15, 0), 1);
    EXPECT_EQ(hit.y, 8);
    EXPECT_EQ(foot.event, 7);
    // The top layer has no foot sound, so the next one below that has one lends it: 3, not the 5
    // at the bottom.
    EXPECT_EQ(foot.footSound, 3);
}

// A fish has swum out of its pond that way.
TEST(PolyQuery, NothingPassesBetweenTwoTriangles) {
    constexpr int kTries = 20000;
    const auto within = [](float size) { return size * (rnd() - 0.5f); };
    int missed = 0;
    for (int i = 0; i < kTries; i++) {
        const Vector a{-20, within(20), within(10), 1}, b{20, within(20), within(10), 1};
        Polys slope;
        // Both triangles have the edge from a to b in common, in opposite directions, so that they
        // face the same side.
        AddTriangle(slope, a, b, {within(20), within(20), 30, 1});
        AddTriangle(slope, b, a, {within(20), within(20), -30, 1});
        // Stays a tenth away from the ends of the edge, where a ray could rightly pass beside
        // both.
        const float part = 0.1f + 0.8f * rnd();
        const Vector seam{a.x + part * (b.x - a.x), a.y + part * (b.y - a.y), a.z + part * (b.z - a.z), 1};
        const Vector way{within(2), 5, within(2), 0};
        Vector hit;
        // The ray goes right through the edge, where rounding in either triangle could put the
        // point just outside of both.
        missed += CheckHit(hit, slope, {seam.x + way.x, seam.y + way.y, seam.z + way.z, 1},
                           {seam.x - way.x, seam.y - way.y, seam.z - way.z, 1}, 0, 0) < 0;
    }
    EXPECT_EQ(missed, 0);
}

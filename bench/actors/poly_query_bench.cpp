/*
 * Measures collision checks for many walkers at once. A grid of hills is built as triangles with
 * their normals, walkers are spread over it, and in each round every walker makes one random move
 * against the whole list. Places carry over from round to round, so the walkers wander.
 */
#include "actors/poly_query.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "field_share.h"
#include "graphics/vecmath.h"

// Sixteen walkers on hilly ground, each among 400 triangles, one step each: what a crowded place costs a frame.
static void MoveCheckCrowd(benchmark::State& state) {
    constexpr int kWalkers = 16, kCells = 14;
    std::vector<CCPoly> ground;
    auto height = [](int x, int z) { return 3 * std::sin(0.7f * static_cast<float>(x) + static_cast<float>(z)); };
    auto corner = [&](int x, int z) {
        return Vector{static_cast<float>(x) * 20, height(x, z), static_cast<float>(z) * 20, 1};
    };
    auto add = [&](const Vector& a, const Vector& b, const Vector& c) {
        CCPoly& poly = ground.emplace_back(CCPoly{{a, b, c}, {}, 0, 0, 0, 0, {}});
        PlaneNormal(poly.normal, a, b, c);
    };
    // 14 * 14 cells of two triangles make 392. Both of a cell go round in the same direction, so
    // their normals point to the same side, and neighbours take their corners from the same
    // function, so there are no gaps between them.
    for (int x = 0; x < kCells; x++) {
        for (int z = 0; z < kCells; z++) {
            add(corner(x, z), corner(x, z + 1), corner(x + 1, z + 1));
            add(corner(x, z), corner(x + 1, z + 1), corner(x + 1, z));
        }
    }
    Vector pos[kWalkers];
    // The ground's height stays between -3 and 3, so a start at 5 is above it. The downward part
    // of each move then brings the walker to the ground.
    for (Vector& p : pos) p = {40 + 200 * rnd(), 5, 40 + 200 * rnd(), 1};
    const FieldShare share;
    for (auto _ : state) {
        for (Vector& p : pos) {
            Vector move{rnd() - 0.5f, -0.5f, rnd() - 0.5f, 0};
            MoveCheckInfo info;
            MoveCheck(p, info, move, ground, p, 0);
        }
    }
    share.Report(state);
}
BENCHMARK(MoveCheckCrowd);

/*
 * Finds the hero's way over a dungeon floor by a best-first search on a square grid, whose places
 * are tested against the collision polygons when the search comes to them. FindPath readies the
 * grid and runs a Search, which follows the least sum of length walked and straight distance left,
 * then thins the places out to corners. What was learnt about the places stays in one grid shared
 * by all searches. It is dropped when the floor's hash or the step changes, and once more when no
 * way was found.
 */
#include "runs/way_finder.h"

#include <algorithm>
#include <cmath>
#include <queue>
#include <unordered_map>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "dungeon/dungeon_map.h"
#include "runs/dungeon_player.h"

namespace {

constexpr float kSteepest = 14;  // up or down on that way
constexpr float kKnee = 4.5f;    // he steps over what is lower
// Bounds a search for something out of reach; past it the answer is the same as for no way.
constexpr size_t kMostPlaces = 40000;
constexpr int kAround[][2] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

float DistanceBetween(const Vector& a, const Vector& b) { return std::hypot(a.x - b.x, a.z - b.z); }

// A box has a top, but nobody steps onto it. What one climbs has no wall higher than a step.
bool RisesAbruptly(std::span<const CCPoly> polys, const Vector& from, const Vector& to) {
    // Looks level, at knee height above the start. An upright face 8 high stops him, while a
    // stair's face of 4 doesn't count.
    PolyHit hits[16];
    const int count =
        CheckHits(hits, polys, {from.x, from.y + kKnee, from.z, 1}, {to.x, from.y + kKnee, to.z, 1}, 0, 0);
    return std::any_of(hits, hits + count, [&](const PolyHit& hit) {
        const CCPoly& poly = polys[static_cast<size_t>(hit.index)];
        const auto [low, high] = std::minmax({poly.vertex[0].y, poly.vertex[1].y, poly.vertex[2].y});
        return poly.normal.y == 0 && high - low > kKnee;
    });
}

// Puts `to` on the ground. False: a body as wide as that share of his doesn't get there from `from`.
bool IsClear(const Vector& from, Vector& to, float width = 1) {
    // One buffer serves all calls, so what it holds is good only until the next one.
    static CCPoly around[2000];
    const float length = DistanceBetween(from, to);
    const Vector middle = {(from.x + to.x) / 2, from.y, (from.z + to.z) / 2, 1};
    // The circle reaches 16 beyond both ends: for a step of 20 its radius is 26.
    const int count = NowFloor->setCollisionData(around, middle, length / 2 + 16, 40);
    const std::span<const CCPoly> polys(around, static_cast<size_t>(count));
    CCPoly foot;
    Vector ground, hit;
    // Searches from 14 above his height down to 14 below it. No ground there means a drop or a
    // rise too steep for him.
    if (!GetFootPoly(foot, ground, polys, {to.x, from.y + kSteepest, to.z, 1}, 2 * kSteepest, 0)) return false;
    // From here on `to` is changed even if the answer becomes false, so callers hand over a copy.
    to.y = ground.y;
    // Turns the step into a sideways vector as long as half his width. A step of no length would
    // divide by zero.
    const float scale = length > 0 ? width * CharaMain.bodyRadius / length : 0;
    const float sideX = (to.z - from.z) * scale, sideZ = (from.x - to.x) * scale;
    // Five lines side by side, from one edge of the body to the other. They run at knee height
    // over the ground of both ends and so follow a slope.
    for (const float side : {-1.0f, -0.45f, 0.1f, 0.55f, 1.0f}) {
        const Vector first = {from.x + side * sideX, from.y + kKnee, from.z + side * sideZ, 1};
        const Vector last = {to.x + side * sideX, to.y + kKnee, to.z + side * sideZ, 1};
        if (CheckHit(hit, polys, first, last, 0, 0) >= 0) return false;
    }
    // Only a climb of more than a knee's height needs the second look; going down doesn't.
    return to.y - from.y <= kKnee || !RisesAbruptly(polys, from, to);
}

// A place of the grid, and which of its neighbours one gets to: looked at once, until a door opens.
struct Place {
    Vector at{};
    // A bit in `open` means something only once the same bit in `known` is set. Each direction is
    // kept at its starting place, so the way back is tested by itself.
    uint8_t known = 0, open = 0;  // bits, by kAround
};
struct Grid {
    size_t floor = 0;
    float step = kWideStep;
    std::unordered_map<int, Place> places;
};
Grid grid;

size_t HashOfFloor() {
    size_t hash = static_cast<size_t>(UserStatus->floor + 100 * Session.selectMapNo + 1000 * Session.BtUraDongeon);
    // Multiplying makes the order of the cells count. A door that becomes another part changes the
    // hash, and with it all that was learnt is dropped.
    for (const MAPPARTS& cell : NowDngMap->cells) hash = hash * 31 + static_cast<size_t>(cell.part + 4 * cell.rot + 1);
    return hash;
}

constexpr int kRow = 4096, kMargin = 64;
// The margin keeps places down to -64 from becoming negative. z + 64 has to stay below 4096, or it
// would run over into the next x.
int KeyOf(int x, int z) { return (x + kMargin) * kRow + z + kMargin; }

struct Found {
    float length;
    int before;  // a key; -1: where he stands
    bool done;
};

class Search {
public:
    Search(const Vector& hero, const Vector& goal, float near) : from(hero), to(goal), near(near) {
        // Measures from the ground under him, even if he is in the air.
        from.y -= BtActStatus.heightAboveFloor;
        if (const size_t floor = HashOfFloor(); floor != grid.floor)
            grid = {.floor = floor, .step = grid.step, .places = {}};
    }

    std::vector<Vector> Run() {
        const auto numberOf = [](float at) { return static_cast<int>(std::lround(at / grid.step)); };
        const int x = numberOf(from.x), z = numberOf(from.z);
        // He may stand between two places, with something beside him.
        for (int dx = -1; dx <= 1; dx++) {
            // Tries the nine places around him, each with a narrower body, so that touching a wall
            // doesn't shut him in.
            for (int dz = -1; dz <= 1; dz++) ReachFromHero(x + dx, z + dz);
        }
        while (!open.empty() && found.size() < kMostPlaces) {
            const int key = open.top().second;
            open.pop();
            Found& here = found[key];
            // Reach puts a place in again when it finds a shorter way, so older entries for it are
            // still waiting here.
            if (here.done) continue;
            here.done = true;
            const float length = here.length;
            const Vector at = grid.places[key].at;
            const float left = DistanceBetween(at, to);
            Vector end = to;
            // Up to 40 away, a clear straight line to the goal also ends the search, so the goal
            // needn't lie on the grid.
            if (left <= near || (left <= 2 * kWideStep && IsClear(at, end))) return WayTo(key);
            for (int side = 0; side < 8; side++) {
                const int next = key + kAround[side][0] * kRow + kAround[side][1];
                // Leads has to come first: it stores the neighbour's position, which Reach and the
                // distance read.
                if (Leads(key, next, side)) Reach(next, length + DistanceBetween(at, grid.places[next].at), key);
            }
        }
        return {};
    }

private:
    static Vector AtKey(int key, float height) {
        // The reverse of KeyOf. With step 20, place (3, -2) has the key 67 * 4096 + 62, which
        // gives x = 60 and z = -40.
        return {grid.step * static_cast<float>(key / kRow - kMargin), height,
                grid.step * static_cast<float>(key % kRow - kMargin), 1};
    }

    void ReachFromHero(int x, int z) {
        const int key = KeyOf(x, z);
        Vector at = AtKey(key, from.y);
        constexpr float kEdgeways = 0.3f;  // he may touch what stands beside him
        if (!IsClear(from, at, kEdgeways)) return;
        grid.places[key].at = at;
        Reach(key, DistanceBetween(from, at), -1);
    }

    static bool Leads(int key, int next, int side) {
        Place& here = grid.places[key];
        const auto bit = static_cast<uint8_t>(1 << side);
        if (!(here.known & bit)) {
            here.known |= bit;
            const Vector from = here.at;
            Vector at = AtKey(next, from.y);
            if (IsClear(from, at)) {
                here.open |= bit;
                // Keeps the height at which the ground was found, from which the next steps are
                // then judged.
                grid.places[next].at = at;
            }
        }
        return grid.places[key].open & bit;
    }

    void Reach(int key, float length, int before) {
        const auto known = found.find(key);
        // A finished place keeps its length, and an equal one isn't worth another entry.
        if (known != found.end() && (known->second.done || known->second.length <= length)) return;
        found[key] = {length, before, false};
        // The queue hands out the greatest number first, hence the minus: 40 walked and 60 left
        // gives -100, which comes before -120.
        open.push({-(length + DistanceBetween(grid.places[key].at, to)), key});
    }

    // Without the places that he can pass straight by.
    std::vector<Vector> WayTo(int key) {
        std::vector<Vector> way = {to};
        // Follows the places back from the goal until the -1 that marks the hero's own position.
        for (; key >= 0; key = found[key].before) way.push_back(grid.places[key].at);
        way.push_back(from);
        std::ranges::reverse(way);
        std::vector<Vector> corners;
        for (size_t here = 0; here + 1 < way.size();) {
            constexpr size_t kFarthest = 10;
            size_t next = here + 1;
            // Tries the farthest of the next ten points first and ends at the first clear one. If
            // none is, the next point stays, which the search has already found open.
            for (size_t i = std::min(here + kFarthest, way.size() - 1); i > next; i--) {
                Vector at = way[i];
                if (IsClear(way[here], at)) next = i;
            }
            corners.push_back(way[next]);
            here = next;
        }
        return corners;
    }

    Vector from, to;
    float near;
    std::unordered_map<int, Found> found;
    std::priority_queue<std::pair<float, int>> open;
};

}  // namespace

std::vector<Vector> FindPath(const Vector& to, float near, float step) {
    if (!WalksOnFloor()) return {};
    if (grid.step != step) grid = {.step = step, .places = {}};
    std::vector<Vector> way = Search(CharaMain.GetPosition(), to, near).Run();
    // An empty grid held nothing that could have misled the search, so looking again is worth it
    // only if something had been stored.
    if (!way.empty() || grid.places.empty()) return way;
    // He may have looked when something stood there, or while he was in the air.
    grid = {.step = step, .places = {}};
    return Search(CharaMain.GetPosition(), to, near).Run();
}

size_t NumberOfWays() { return HashOfFloor(); }

/*
 * Searches the ground from the hero outward, in paces of 20 and eight headings, with WalkStraight
 * deciding which paces can be walked. The open place with the least sum of way gone and straight
 * distance to the goal comes first. Each place remembers the one it was reached from, and the way
 * is read back along these links.
 */
#include "runs/town_ways.h"

#include <algorithm>
#include <cmath>
#include <queue>
#include <set>
#include <tuple>

#include "graphics/vecmath.h"
#include "town/hero/way_out.h"
#include "town/town_world.h"

std::vector<Vector> FindWayInTown(const Vector& about, const Spot& isThere, const std::vector<Vector>& without) {
    constexpr int kHeadings = 8;
    constexpr float kPace = 20, kAround = 30;
    struct Place {
        Vector at;
        int from;
        float gone;
    };
    const auto far = [](const Vector& a, const Vector& b) { return std::hypot(a.x - b.x, a.z - b.z); };
    // Somebody beside him leaves a way on his other sides.
    const Vector& hero = TownWorld.MainChara.GetPosition();
    // With the hero 20 from such a place only 14 around it are barred, so he can still step away;
    // from 43 on it is the full 30.
    const auto isBarred = [&](const Vector& at) {
        return std::ranges::any_of(
            without, [&](const Vector& other) { return far(at, other) < std::min(kAround, 0.7f * far(hero, other)); });
    };
    const auto cell = [](float value) { return static_cast<int>(std::floor(value / kPace)); };
    std::vector<Place> places{{hero, -1, 0}};
    std::set<std::tuple<int, int, int>> seen;
    std::priority_queue<std::pair<float, int>, std::vector<std::pair<float, int>>, std::greater<>> open;
    open.emplace(0, 0);
    while (!open.empty()) {
        const int index = open.top().second;
        // A copy, because push_back below may move the places.
        const Place here = places[static_cast<size_t>(index)];
        open.pop();
        if (isThere(here.at)) {
            std::vector<Vector> way;
            for (int i = index; i >= 0; i = places[static_cast<size_t>(i)].from)
                way.push_back(places[static_cast<size_t>(i)].at);
            std::ranges::reverse(way);
            return way;
        }
        for (int heading = 0; heading < kHeadings; heading++) {
            Vector at = here.at;
            if (!WalkStraight(at, static_cast<float>(heading) * 2 * kPi / kHeadings, kPace) || isBarred(at)) continue;
            // Height belongs to the cell, which keeps a bridge apart from the ground under it.
            if (!seen.emplace(cell(at.x), cell(at.y), cell(at.z)).second) continue;
            const float gone = here.gone + far(here.at, at);
            open.emplace(gone + far(at, about), static_cast<int>(places.size()));
            places.push_back({at, index, gone});
        }
    }
    return {};
}

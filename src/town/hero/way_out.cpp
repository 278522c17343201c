/*
 * Finds out whether the hero could get away from a place by moving a body there in thought, step
 * by step, with StepBody. FallToGround and WalkStraight make these moves on the caller's vector
 * and change it even when they fail. WayOut joins them into a search over a grid of cells:
 * `places` holds the spots reached, `next` is the stack of those still to look on from.
 * LeadsOnBelow runs a fresh search for the ground under an edge.
 */
#include "town/hero/way_out.h"

#include <cmath>
#include <span>

#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/hero/player_control_local.h"
#include "town/map/map_info.h"
#include "town/town_mode.h"
#include "town/town_world.h"

static constexpr int kWays = 8;

static float Heading(int way) { return AngleLimit(static_cast<float>(way) * 2 * kPi / kWays); }

static void PickUp(const Vector& at, CNearPolys& polys) {
    polys.Add([&](std::span<CCPoly> room) { return TownWorld.pEditGround->PickUpPoly(room, at); });
}

bool FallToGround(Vector& at) {
    static constexpr float kDeep = 200;
    MoveCheckInfo ground{};
    const float from = at.y;
    for (float fall = 0; at.y > from - kDeep;) {
        CNearPolys polys;
        PickUp(at, polys);
        StepBody(TownWorld.pEditGround, at, fall, ground, {}, polys.All());
        if (ground.onGround) return true;
    }
    return false;
}

bool WalkStraight(Vector& at, float heading, float pace) {
    static constexpr float kStep = 1.6f;
    const Vector step{std::sin(heading) * kStep, 0, std::cos(heading) * kStep, 0};
    MoveCheckInfo ground{};
    float fall = 0;
    CNearPolys polys;
    PickUp(at, polys);
    // With a pace of 10 this makes seven steps of 1.6, so a free walk covers 11.2, a little more
    // than a cell is wide.
    for (float way = 0; way < pace; way += kStep) {
        StepBody(TownWorld.pEditGround, at, fall, ground, step, polys.All());
        if (ground.onGround) fall = 0;
    }
    return ground.onGround || FallToGround(at);
}

bool LeadsOnBelow(const Vector& from, const Vector& to) {
    static constexpr float kClimbs = 4;
    Vector ground = to;
    // No ground within 200 counts as leading on. With `from` at 20, ground at 16 or higher can be
    // climbed; lower ground needs the search.
    return !FallToGround(ground) || ground.y >= from.y - kClimbs || WayOut(ground).Leads(ground);
}

int WayOut::CellOf(const Vector& at) const {
    // floor keeps the two sides of the middle apart: 25 beyond it gives 2 + 128 = 130, 5 short of
    // it gives -1 + 128 = 127.
    const int x = ToInt(std::floor((at.x - middle.x) / kPace)) + kSide / 2;
    const int z = ToInt(std::floor((at.z - middle.z) / kPace)) + kSide / 2;
    return Within(x, kSide) && Within(z, kSide) ? x * kSide + z : -1;
}

bool WayOut::IsShut(const Vector& at) const {
    const int cell = CellOf(at);
    // Outside the grid counts as shut, so Reach never uses -1 as an index.
    return cell < 0 || seen[static_cast<size_t>(cell)];
}

void WayOut::Reach(const Vector& at) {
    if (IsShut(at) || count == kMostPlaces) return;
    seen.set(static_cast<size_t>(CellOf(at)));
    next[untried++] = count;
    places[count++] = at;
}

// Straight on as long as possible: where nothing stands in the way, that is soon known.
bool WayOut::Leads(const Vector& from) {
    static constexpr float kFar = 150;  // more than a cell of any town
    static constexpr float kPushed = 1;
    // `seen` is kept: a later start in a cell already seen adds no place, and the answer is false.
    count = untried = 0;
    Vector start = from;
    if (!FallToGround(start) || std::hypot(start.x - from.x, start.z - from.z) > kPushed) return false;
    Reach(start);
    while (untried > 0) {
        const Vector at = places[next[--untried]];
        for (int way = 0; way < kWays; way++) {
            Vector to = at;
            if (!WalkStraight(to, Heading(way), kPace)) continue;
            if (std::hypot(to.x - start.x, to.z - start.z) > kFar) return true;
            Reach(to);
        }
    }
    return LeadsToLadder();
}

bool WayOut::LeadsToLadder() const {
    for (const Vector& at : std::span(places).first(count)) {
        for (int way = 0; way < kWays; way++) {
            ED_EVENT_PARAM met;
            if (!EdGetEvent(TownWorld.EditMapInfo->event, &met, at, {0, Heading(way), 0, 0}, TownMode.NowTime))
                continue;
            if (met.kind == ED_EVENT_POINT::kLadderFoot || met.kind == ED_EVENT_POINT::kLadderHead) return true;
        }
    }
    return false;
}

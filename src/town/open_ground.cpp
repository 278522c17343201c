// Where the hero can be set down: whatever the player has built, he gets away from there.

#include <cmath>

#include "actors/poly_query.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/hero/way_out.h"
#include "town/town_local.h"

// With nothing under or over him but open ground or a road.
static bool CanStand(const Vector& at, Vector& pos) {
    // Each probe runs from 500 above the level to 500 below it.
    static constexpr float kFrom = 500, kDeep = 1000, kFar = 20000, kBody = 12;
    // The middle has to come first: only its hit sets the height of `pos`.
    static constexpr Vector kProbes[] = {
        {0, 0, 0, 0}, {kBody, 0, 0, 0}, {-kBody, 0, 0, 0}, {0, 0, kBody, 0}, {0, 0, -kBody, 0}};
    CEditGround& ground = *TownWorld.pEditGround;
    const CMapParts* const part = ground.GetParts(at);
    const bool onRoad = part && part->ground_type == kGroundRoad;
    if (part && !onRoad) return false;

    // 24 to each side, twice the reach of the outer probes, so that the polygons under all five
    // are picked up.
    const CBoxVu0 box{{at.x + 2 * kBody, kFar, at.z + 2 * kBody, 1}, {at.x - 2 * kBody, -kFar, at.z - 2 * kBody, 1}};
    CNearPolys polys;
    polys.Add([&](std::span<CCPoly> room) { return ground.PickUpPoly(room, box, 0); });
    // Outside of what can be built on, the ground isn't as even.
    const bool inArea = ground.GetAreaCode(at) >= 0;
    const float level = inArea ? ground.GetAlt(at) : at.y, uneven = inArea ? 0.1f : 4;
    pos = at;
    for (const Vector& probe : kProbes) {
        const Vector from{at.x + probe.x, level + kFrom, at.z + probe.z, 1};
        Vector hit;
        // A probe without a hit means a hole or an edge within the body's width. `pos` has been
        // written by then, so it counts only when the result is true.
        if (CheckHit(hit, polys.All(), from, {from.x, from.y - kDeep, from.z, 1}, 1, 0) < 0) return false;
        // Roads may slope or rise above the level. Elsewhere a hit that is too high or too low
        // means that something else is there.
        if (!onRoad && std::abs(hit.y - level) > uneven) return false;
        if (&probe == kProbes) pos.y = hit.y + 1;
    }
    return true;
}

// The nearest place to a wish.
static bool FindOpenGround(const Vector& wish, WayOut& way, bool outside, Vector& pos) {
    // Rings around the wish, 20 apart, the last at 1180.
    static constexpr float kFarthest = 1200, kApart = 20;
    for (float distance = 0; distance < kFarthest; distance += kApart) {
        // Keeps neighbours on a ring within about 20 of each other: one try at distance 0, 7 at
        // 20, 32 at 100.
        const int count = 1 + ToInt(2 * kPi * distance / kApart);
        for (int i = 0; i < count; i++) {
            const float angle = static_cast<float>(i) * 2 * kPi / static_cast<float>(count);
            const Vector at{wish.x + distance * std::sin(angle), wish.y, wish.z + distance * std::cos(angle), 1};
            if (!outside && TownWorld.pEditGround->GetAreaCode(at) < 0) continue;
            // Leads() has to come after CanStand(), which fills in `pos`.
            if (!way.IsShut(at) && CanStand(at, pos) && way.Leads(pos)) return true;
        }
    }
    return false;
}

// Before the door of what stands there.
static Vector BeforeParts(const Vector& at) {
    const CMapParts* const part = TownWorld.pEditGround->GetParts(at);
    // Without a part, or with one that has no cell size, the search begins at the wish itself.
    if (!part || part->unit_size <= 0) return at;
    const float angle = part->GetRotation().y;
    const bool sideways = part->GetRotY() % 2 != 0;
    const auto cells = static_cast<float>((sideways ? part->GetWidth() : part->GetHeight()) + 1);
    // Half a cell beyond the edge: a side of 3 cells gives (3 + 1) / 2 = 2 cells from the middle.
    const float distance = cells / 2 * part->unit_size;
    const Vector& middle = part->GetPosition();
    return {middle.x + std::sin(angle) * distance, at.y, middle.z + std::cos(angle) * distance, 1};
}

// Tries three places in turn: where building began, if he is still there and the same part is too;
// then `at` itself; then the nearest open ground inside the area. 0: none of them leads out, and
// `pos` is of no use.
int CheckEditToWalk(const Vector& at, Vector& pos) {
    const Vector& start = Building.start;
    WayOut way(at);
    if (at.x == start.x && at.z == start.z && TownWorld.pEditGround->GetParts(at) == Building.startParts) {
        pos = start;
        if (way.Leads(start)) return 1;
    }
    if (CanStand(at, pos) && way.Leads(pos)) return 1;
    return FindOpenGround(BeforeParts(at), way, false, pos);
}

// False both when he can already get away from where he is and when no better place was found; in
// either case he isn't moved. The search may leave the area that can be built on, unlike that of
// CheckEditToWalk().
bool StandOnOpenGround() {
    CMainChara& hero = TownWorld.MainChara;
    const Vector at = hero.GetPosition();
    WayOut way(at);
    Vector place;
    if (way.Leads(at) || !FindOpenGround(at, way, true, place)) return false;
    hero.SetPosition(place.x, place.y, place.z);
    // What stands there lies before him, and whoever follows him has open ground.
    if (place.x != at.x || place.z != at.z) hero.SetRotation(0, std::atan2(at.x - place.x, at.z - place.z), 0);
    return true;
}

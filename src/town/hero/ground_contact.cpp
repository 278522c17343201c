/*
 * Finds the floor under somebody's feet and lets it act on them: its foot sound, its tint or
 * shadow, and the height they stand at. FindFloor() picks the triangle, SetFloorLight() turns its
 * kind into light, and the event pass at the end does both for the hero and the villagers that are
 * drawn.
 */
#include "town/hero/ground_contact.h"

#include <cmath>

#include "actors/character.h"
#include "event/event_scene.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_world.h"

// Null counts as kind 0, which clears tint and shadow. Kind 3 gives tint 0, kind 4 tint 1, the
// rest -1.
void SetFloorLight(CCharacter& chara, const CCPoly* floor) {
    for (int i = 0; i < 2; i++) chara.tints[i] = TownWorld.EditMapInfo->chara_ambient[i];
    const int kind = floor ? floor->groundKind : 0;
    chara.tintIndex = kind == kFloorTint0 || kind == kFloorTint1 ? kind - kFloorTint0 : -1;
    chara.dimmed = kind == kFloorDims;
}

bool FindFloor(CCPoly& floor, Vector& foot, std::span<const CCPoly> polys, const Vector& at) {
    static constexpr float kReach = 1000, kStep = 40, kAbove[] = {20, 60, 110};
    // The hit closest in height wins. With a ledge 50 above the feet and a cellar 200 below, the
    // probe from 60 can replace 200 by 50. Without a hit the outputs stay untouched.
    float nearest = 2 * kReach;
    for (const float above : kAbove) {
        if (nearest < kStep) break;
        CCPoly found;
        Vector place;
        if (!GetFootPoly(found, place, polys, {at.x, at.y + above, at.z, 1}, kReach, 0)) continue;
        const float distance = std::abs(place.y - at.y);
        if (distance >= nearest) continue;
        nearest = distance;
        floor = found;
        foot = place;
    }
    return nearest < 2 * kReach;
}

static void PutOnFloor(CCharacter& chara, std::span<const CCPoly> polys, const EVENT_SWITCHES& switches) {
    if (IsAttached(&chara)) return;
    Vector at = chara.GetPosition();
    CCPoly floor;
    Vector foot{};
    const bool found = FindFloor(floor, foot, polys, at);
    chara.FootSoundEnable(found && switches.foot_sound);
    if (found) {
        if (switches.foot_sound != kOwnFootSound) chara.SetFootSoundID(floor.footSound);
        SetFloorLight(chara, &floor);
    }
    if (!found || !switches.collision) return;
    at.y = foot.y;
    chara.SetPosition(at);
}

void PutEverybodyOnFloor(void (*gather)(const Vector& at, CNearPolys& polys)) {
    const auto put = [&](CCharacter& chara, const EVENT_SWITCHES& switches) {
        // Each one's triangles must be used up before the next are gathered, since this empties
        // the scratch arena.
        CNearPolys polys;
        gather(chara.GetPosition(), polys);
        PutOnFloor(chara, polys.All(), switches);
    };
    put(TownWorld.MainChara, EventCast.main_switches);
    for (int i = 0; i < kVillagerSlots; i++) {
        if (EdVillager[i].CheckDraw()) put(EdVillager[i], EventCast.npc_switches[i]);
    }
}

#include "town/hero/ground_contact.h"

#include "actors/character.h"
#include "event/event_info.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_world.h"

void SetFloorLight(CCharacter& chara, const CCPoly* floor) {
    for (int i = 0; i < 2; i++) chara.tints[i] = TownWorld.EditMapInfo->chara_ambient[i];
    const int kind = floor ? floor->groundKind : 0;
    chara.tintIndex = kind == kFloorTint0 || kind == kFloorTint1 ? kind - kFloorTint0 : -1;
    chara.dimmed = kind == kFloorDims;
}

static void PutOnFloor(CCharacter& chara, std::span<const CCPoly> polys, const EVENT_SWITCHES& switches) {
    static constexpr float kAbove = 20, kReach = 1000;
    Vector at = chara.GetPosition();
    const Vector probe{at.x, at.y + kAbove, at.z, 1};
    CCPoly floor;
    Vector foot;
    const bool found = GetFootPoly(floor, foot, polys, probe, kReach, 0) != 0;
    chara.FootSoundEnable(found && switches.foot_sound);
    if (found) {
        chara.SetFootSoundID(floor.footSound);
        SetFloorLight(chara, &floor);
    }
    at.y = found ? foot.y : 0;
    if (switches.collision) chara.SetPosition(at);
}

void PutEverybodyOnFloor(void (*gather)(const Vector& at, CNearPolys& polys)) {
    const auto put = [&](CCharacter& chara, const EVENT_SWITCHES& switches) {
        CNearPolys polys;
        gather(chara.GetPosition(), polys);
        PutOnFloor(chara, polys.All(), switches);
    };
    put(TownWorld.MainChara, EdEventInfo.main_switches);
    for (int i = 0; i < kVillagerSlots; i++) {
        if (EdVillager[i].CheckDraw()) put(EdVillager[i], EdEventInfo.npc_switches[i]);
    }
}

// Scripts and the people of the town.

#include "core/archive.h"
#include "event/event_scene.h"
#include "graphics/texture_blocks.h"
#include "script/event_functions.h"
#include "town/map/map_loading.h"
#include "town/people/villagers.h"
#include "town/town_local.h"
#include "town/town_mode.h"

// Handed on with each change of who appears, so that all the calls of scripts below have the same
// rank.
static constexpr int kScriptPriority = 1;

// actor, villager, name, x?, y?, z?, yaw?
static CNPCharacter* LoadVillager(const CScriptArgs& args, CDataAlloc2& arena) {
    const int slot = args.Int(0, -1);
    CNPCharacter* actor = GetNPC(slot);
    const char* name = args.Text(2);
    if (!actor || !name) return nullptr;
    // Set before the loading. Each slot has a block of its own: slot 3 takes kActors + 3.
    actor->textureBlock = TownBlock::kActors + slot;
    EdLoadVillager(name, *actor, arena);
    // Belongs to the scene for now, which is how FindCrowd() in scene_view.cpp knows the actor.
    // _LOAD_IN_VILLAGER() replaces it.
    actor->infoIndex = -1;
    actor->shown = actor->active = actor->appears = 1;
    actor->alpha = 128;
    // Only x is asked for; whoever gives it should give y, z and yaw as well. Without it the actor
    // stands at the world's origin, not at the script's, and isn't turned.
    const bool hasPlace = args.Has(3);
    actor->SetPosition(hasPlace ? GetPosition(args, 3) : Vector{0, 0, 0, 1});
    actor->SetRotation(0, hasPlace ? GetWorldRotY(args.Float(6)) : 0, 0);
    ResetMotion(*actor);
    return actor;
}

// 37 LOAD_IN_VILLAGER(actor, villager, text person, x?, y?, z?, yaw?)
int EventFunctions::_LOAD_IN_VILLAGER(const CScriptArgs& args) {
    CNPCharacter* actor = LoadVillager(args, GetVillagerBuffer());
    if (!actor) return 0;
    actor->walks = 0;
    actor->turnsToTalk = 1;
    const VILLAGER_INFO* info = GetVillagerInfo(args.Int(1, -1));
    // Still a success: the actor has been loaded, but stays without an entry, with infoIndex -1.
    if (!info) return 1;
    // A copy for the slot. The table ends at kVillagerSlots, so an actor in a higher slot gets
    // none.
    if (args.Int(0) < kVillagerSlots) EdVillagerInfo[args.Int(0)] = *info;
    actor->infoIndex = info->index;
    return 1;
}

// 71 LOAD_OUT_VILLAGER(actor, villager, text person, x?, y?, z?, yaw?)
int EventFunctions::_LOAD_OUT_VILLAGER(const CScriptArgs& args) {
    // A room keeps who lives there. Guests take the places that are free, and go when the event ends.
    const int isGuest = TownMode.EdInteriorFlag;
    const CNPCharacter* there = GetNPC(args.Int(0, -1));
    // Has to come before the loading, which would overwrite the one who lives there. An earlier
    // guest may be replaced.
    if (isGuest && there && there->model && !there->guest) return 0;
    CNPCharacter* actor = LoadVillager(args, isGuest ? GetEventBuffer() : GetVillagerBuffer());
    if (!actor) return 0;
    actor->walks = actor->turnsToTalk = 0;
    actor->guest = isGuest;
    // The villager's entry loses its index, and the actor keeps the -1 from LoadVillager():
    // neither leads to the other.
    if (VILLAGER_INFO* info = GetVillagerInfo(args.Int(1, -1))) info->index = -1;
    if (!isGuest && EdEventInfo.ground) VillagerCollision();  // the script asks at once where they stand
    return 1;
}

// 999 LOAD_MAIN_CHARA(text file, text info, arena)
int EventFunctions::_LOAD_MAIN_CHARA(const CScriptArgs& args) {
    // Checked before anything is loaded, so that a wrong name leaves the hero as he is. Only the
    // first file is looked for.
    if (!args.Text(0) || !args.Text(1) || !SearchFile(args.Text(0))) return 0;
    // Only 1 chooses the villagers' buffer. With any other number no arena is named, as when
    // TownHost loads the hero again.
    EdLoadMainChara(args.Text(0), args.Text(1), args.Int(2) == 1 ? &GetVillagerBuffer() : nullptr);
    return 1;
}

// 10 DRAW_EXCLAMATION_MARK()
int EventFunctions::_DRAW_EXCLAMATION_MARK(const CScriptArgs&) {
    EdDrawExclamationMark();
    return 1;
}

// 58 CHECK_IN_VILLAGER(villager) -> int
int EventFunctions::_CHECK_IN_VILLAGER(const CScriptArgs& args) {
    const VILLAGER_INFO* info = GetVillagerInfo(args.Int(0, -1));
    // An unknown villager is no failure of the call: the script gets 0 as its answer.
    args.Return(1, info ? EdCheckVillagerIn(args.Int(0), *info) : 0);
    return 1;
}

// 267 CHECK_VILLAGER(villager) -> int
int EventFunctions::_CHECK_VILLAGER(const CScriptArgs& args) {
    const VILLAGER_INFO* info = GetVillagerInfo(args.Int(0, -1));
    // The same answer for an unknown villager, but here the ground is handed on too.
    args.Return(1, info ? EdCheckVillager(args.Int(0), *info, EdEventInfo.ground) : 0);
    return 1;
}

// 59 APPEAR_VILLAGER_ON(villager)
int EventFunctions::_APPEAR_VILLAGER_ON(const CScriptArgs& args) {
    EdVillagerAppearOn(args.Int(0), kScriptPriority);
    return 1;
}

// 60 APPEAR_VILLAGER_OFF(villager)
int EventFunctions::_APPEAR_VILLAGER_OFF(const CScriptArgs& args) {
    EdVillagerAppearOff(args.Int(0), kScriptPriority);
    return 1;
}

// 61 APPEAR_VILLAGER_OUT(villager)
int EventFunctions::_APPEAR_VILLAGER_OUT(const CScriptArgs& args) {
    // Like the other calls of this group, it only passes the villager on with the scripts'
    // priority.
    EdVillagerAppearOut(args.Int(0), kScriptPriority);
    return 1;
}

// 62 APPEAR_VILLAGER_IN(villager)
int EventFunctions::_APPEAR_VILLAGER_IN(const CScriptArgs& args) {
    EdVillagerAppearIn(args.Int(0), kScriptPriority);
    return 1;
}

// 70 APPEAR_VILLAGER_MOVE(villager, value)
int EventFunctions::_APPEAR_VILLAGER_MOVE(const CScriptArgs& args) {
    EdVillagerAppearMove(args.Int(0), args.Int(1), kScriptPriority);
    return 1;
}

// Villagers: who is out in town now, and what they do there.
//
// A map knows up to 16 people. Up to six of them are out at a time: those that scripts ask for, then those whose hour
// it is. EdSelectVillager() chooses them, EdInitVilager() loads them, EdInitVilagerPosition() gives each a place:
// about half stand at the places of their houses, the others walk the roads. EdMoveVillager() is their frame. Who
// isn't near the hero fades out; who hasn't a home yet isn't there at all.

#pragma once

#include <span>

#include "actors/npc.h"
#include "event/villager_info.h"

class CCamera;
class CDataAlloc2;
class CEditGround;
struct EDIT_MAP_INFO;

inline constexpr int kVillagerSlots = 10;  // characters
inline constexpr int kVillagersOut = 6;    // of them in a town at a time
// What one of them may take of an arena. The largest on the road takes 29,600 units, and in some scenes all ten are
// there.
inline constexpr int kPersonUnits = 32000;

// Who is out, by character.
extern CNPCharacter EdVillager[kVillagerSlots];
extern VILLAGER_INFO EdVillagerInfo[kVillagerSlots];

// On arrival in a town.
void EdCreateVillagerTable(EDIT_MAP_INFO& map);  // for people who come and go by lot
void EdInitVillagerControl();                    // forgets what scripts asked for
void EdInitVillagerTable(float time, const EDIT_MAP_INFO& map);

// What scripts ask for; a request gives way to one of the same or a higher priority.
void EdVillagerAppearIn(int no, int priority);   // at home
void EdVillagerAppearOut(int no, int priority);  // out, whatever the hour
void EdVillagerAppearOff(int no, int priority);  // not there
void EdVillagerAppearOn(int no, int priority);   // out
void EdVillagerAppearMove(int no, int move, int priority);

// Who is out at this time: fills EdVillagerInfo.
void EdSelectVillager(float time, const EDIT_MAP_INFO& map);
// Loads them, into EdVillagerBuffer.
void EdInitVilager();
// One character: by its file's name, or from a pack that is in memory already. 0: there is none, or no room for a
// person.
int EdLoadVillager(const char* name, CNPCharacter& villager, CDataAlloc2& arena);
int EdLoadVillager(Bytes pack, const char* name, CNPCharacter& villager, CDataAlloc2& arena);
// Gives them places; walkers keep away from a point, if there is one.
void EdInitVilagerPosition(CEditGround& ground, const Vector* keepAway = nullptr);
// No motion but standing, from its start.
void EdStandStill(CCharacter& chara);
// Who can be seen, after something about the houses has changed.
void EdInitVillagerOnOff(CEditGround& ground);

// 1: the person is at home now; has a home, if it needs one.
int EdCheckVillagerIn(int no, const VILLAGER_INFO& definition);
int EdCheckVillager(int no, const VILLAGER_INFO& definition, CEditGround* ground);

// One step of them all: motions, fading, cloth.
void EdStepVillagers();
// Their frame, in towns and on other maps.
void EdMoveVillager();
void EdMoveVillagerSubMap();

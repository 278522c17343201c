// What runs in the dungeon, as battle, monsters and floors see it.
//
// The dungeon's loop sets these switches and reads them back each frame; scenes and scripts change them in between. The
// hero, and the functions that the dungeon's module fills in, stand in actors/dungeon_hero.h.

#pragma once

#include "actors/dungeon_hero.h"
#include "actors/npc.h"
#include "core/dataset.h"
#include "core/gamepad.h"
#include "graphics/camera.h"
#include "party/dungeon_rows.h"
#include "party/party_status.h"
#include "script/message_window.h"

struct DungeonSession {
    int selectMapNo = 0;      // the dungeon, 0 to 6
    int BtUraDongeon = 0;     // 1: on the floor's other side
    int BtMapJumpFloor = -1;  // where the party goes next; -1: nowhere

    // Scenes stop and hide what fights.
    int CMonUnitHold = 0;
    int CMonUnitHyde = 0;
    int CEffectHold = 0;
    int CEffectHyde = 0;
    int BtAllDrawFlag = 1;  // 0: nothing of the floor is drawn

    enum GameMode { kPlay = 0, kMenu = 1, kItemChooser = 3, kMemberChooser = 5, kFloorBoard, kWayOut, kSceneMenu };
    GameMode BtGameModeFlag = kPlay;
    int BtEventMode = 0;   // 1: an event runs
    int BtEventPause = 0;  // 1: it stands still
    int iventInfo = -1;    // kind of what the hero stands at (MAP_EVENT::Kind), for the hint; -1: nothing

    // The hero's attacks.
    int lockOnTargetFlag = 0;     // keeps a monster in view
    int driveNoInterpolate = 0;   // the next motion begins without a blend
    int PadInput_OK = kPadCross;  // the attack button

    // Items that work on the whole party.
    int BtEquipMap = 0;        // the whole floor is on the mini map
    int BtEquipMasuisyou = 0;  // and everything that lies on it
    int BtBySpeedFlag = 0;     // the hero runs faster
};
extern DungeonSession Session;
inline const DungeonRow& ThisDungeon() { return GetDungeonRow(Session.selectMapNo); }

// The cameras of play and of events, and the one that shows the picture.
extern CCameraFollow MainCamera;
extern CCameraFollow SubCamera;
extern CCamera* NowCamera;

// Speaks the floors' messages.
extern ClsMes DngMesStb;

// The actors of events.
inline constexpr int kEventActors = 6;
extern CNPCharacter NPCUnit[kEventActors];

// The dungeon's memory. Monsters begin where the floor ends.
extern CDataAlloc2 MapModelBuffer;
extern CDataAlloc2 MonstorModelBuffer;
extern CDataAlloc2 CommonModelBuffer;         // of things that all floors have
extern CDataAlloc2 BtSystemScriptFileBuffer;  // the dungeon's script
extern CDataAlloc2 BtTobelMesBuffer;          // the floors' messages
extern CDataAlloc2 BtCashBuffer;              // of pick-up scenes; lies over the read buffer
extern CDataAlloc2 BtWeaponBuffer;            // the hero's weapons and what they shoot
extern CDataAlloc2 BtJarBuffer;               // what bursts out of jars
inline constexpr int kItemCaches = 6;
extern CDataAlloc2 BtItemCashArea[kItemCaches];  // models of items in hand

// All of this, and the hero, as a new dungeon finds them. Arenas have their memory from SetDungeonDataBuffer().
void ResetDungeonSession();

// The dungeon's memory layout.
void SetDungeonDataBuffer();

// The monsters, as the dungeon's loop runs them. battle/battle_frame.h tells the order of a frame.

#pragma once

#include "platform/vu0.h"

void InitMonsters();     // a dungeon starts
void ClearMonsters();    // the floor's monsters go
void LoadMonsters();     // the kinds of the current floor, into MonstorModelBuffer
void ArrangeMonsters();  // puts them on the floor
void StepMonsters();
void DrawMonsters();
void DrawFaintMonsters();         // those that would hide the hero: over all else
void DrawMonsterMarks(bool all);  // on the mini map; with `all`, also those who sleep

// Monsters bar the hero's way: he can't make all of the move that he is about to make.
void MonsterMoveCheck(const Vector& pos, Vector& move, int flat);
// The box before the hero was none.
void ReleaseMimic(int slot);

// From the hero to the nearest one that is awake, or to any; 10000: there is none.
float NearestMonster(bool alsoAsleep = false);

// Whether somebody bars the stair that leads on: an elder, or a great one.
bool IsGateGuarded();
// Whether a monster still has the gate key of this floor, or it lies where one fell.
bool IsGateKeyMissing();

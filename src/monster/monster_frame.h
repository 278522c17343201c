// The monsters, as the dungeon's loop runs them. battle/battle_frame.h tells the order of a frame.

#pragma once

void InitMonsters();     // a dungeon starts
void ClearMonsters();    // the floor's monsters go
void LoadMonsters();     // the kinds of the current floor, into MonstorModelBuffer
void ArrangeMonsters();  // puts them on the floor
void StepMonsters();
void DrawMonsters();
void DrawMonsterMarks();  // on the mini map

// From the hero to the nearest one that is awake; 10000: there is none.
float NearestMonster();

// Whether a monster still has the gate key of this floor, or it lies where one fell.
bool IsGateKeyMissing();

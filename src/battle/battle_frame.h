// The battle, as the dungeon's loop runs it.
//
// A frame in the dungeon (overlays/dungeon/):
//     HeroControlStep()   hero_control.h: the pad, for attacks, guard, what is thrown; asks for motions in BtActStatus
//     the loop            moves the hero, plays the motion, looks what the hero stands at
//     StepMonsters()      monster/monster_frame.h
//     StepBattle()        the hero takes damage; then whatever flies, burns, falls or counts
//     the loop            draws sky and floor, the hero
//     DrawMonsters()
//     DrawBattleScene()   solid things: items, shots, bombs
//     the loop            water, fire
//     DrawBattleEffects() what is blended over them: trails, marks
//     DrawFaintMonsters() those behind which one sees the hero
//     DrawBattleScreen()  flat on the screen: status, numbers
//
// Each part of the battle has its own file; these functions call them in order.

#pragma once

void InitBattle();   // a dungeon starts
void ClearBattle();  // the party comes to another floor
void StepBattle();
// What the hero has walked over or got back from thieves, once; -1: nothing. Money is the party's at once.
int TakeFind();
// A ring of chalk that the hero has stepped on: 0 to 6 change weapons, 7 is poison.
void ChalkRing(int kind);
void DrawBattleScene();
void DrawBattleEffects();
void DrawBattleScreen();

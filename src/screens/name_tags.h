// Names beside whatever the player looks at, and the question at a dungeon's door.

#pragma once

#include "platform/reader.h"

class ClsMes;

// --- names: messages 3000 on. The window belongs to the caller.

void MonsterNameInit(ClsMes* window, ConstBytes messages);
void MonsterNameMake(int number);  // 0: none
void MonsterNamePosSet(int x, int y);
void SetMonsterNameDrawFlag(int on);
int GetMonsterNameDrawFlag();
void MonsterNameDraw();

// --- leaving the dungeon: a picture and two answers

void DngEscapeMsgInit(ClsMes* question, ClsMes* help, int number);
int DngEscapeMsgLoop();  // 0: open; else the answer, 1 or 2

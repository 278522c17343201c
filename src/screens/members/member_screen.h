// The party on a wheel of faces. In the dungeon the member in front can take over.

#pragma once

#include "platform/reader.h"

// As screen of the in-game menu.
void InitMenuChara(Bytes buffer);
int BattleMenuCharaKey();  // 1: the member has changed, and the menu is closed
void DrawCharaSelect();
// A member who fires out of his stove can't leave.
bool StoveIsOpen(int member);
// 1: somebody else's models are being loaded.
int MemberIsChanging();

// Life and the weapon's durability.
void DngComStatus(int x, int y, int member, int alpha);

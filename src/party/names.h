// The names of the party's members.

#pragma once

#include "platform/reader.h"

// Gives all six their names in the current language.
void GlobalNameInit();

// The screen on which the player enters a member's name. Its pictures go into the texture block, by way of the buffer.
void InitNameRegist(int member, int textureBlock, Bytes buffer);
int NameEnterKey();  // not 0: the name is there
void NameEnterDraw();

// The screen on which the player enters a member's name. Its pictures go into the texture block, by way of the buffer.

#pragma once

#include "platform/reader.h"

void InitNameRegist(int member, int textureBlock, Bytes buffer);
int NameEnterKey();  // 1: the name is there
void NameEnterDraw();

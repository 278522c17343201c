// Picture stories, which a whole town piece tells.

#pragma once

#include <span>

#include "platform/reader.h"

void GetPrevDawnLordSndVol();  // remembers the music's volume, before it sinks
void InitDawnLordEvent(int story, std::span<const int> blocks, Bytes buffer);
int DawnLordEventKey();  // 1: it has ended
void DawnLordEventDraw();

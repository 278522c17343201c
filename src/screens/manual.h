// The gardener's notes: chapters, their pages, and on each page a row of pictures with a text below each.

#pragma once

#include <span>

#include "platform/reader.h"

int GetGameFlagForManualMenu();  // 1: the party has them
// Three texture blocks.
void InitMenuManual(std::span<const int> blocks, Bytes buffer);
int MenuManualKey();  // 1: closed
void MenuManualDraw();
int GetNowManualMenuMode();  // 1: it is closing

// The gardener's notes: pages that explain the game.

#pragma once

#include <span>

#include "platform/reader.h"

int GetGameFlagForManualMenu();  // 1: the party has them
// Three texture blocks.
void InitMenuManual(std::span<const int> blocks, Bytes buffer);
int MenuManualKey();  // 1: closed
void MenuManualDraw();
int GetNowManualMenuMode();  // 1: it is closing
void ExitManualMenu();

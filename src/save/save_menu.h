// The menu that saves games to memory cards and loads them.

#pragma once

#include "platform/reader.h"

enum SaveMenuMode {
    kSaveMenuLoad = 0,
    kSaveMenuSave = 1,
    kSaveMenuGameCleared = 2,     // remembers that the game was finished
    kSaveMenuGameNotCleared = 3,  // takes that back
};

enum SaveMenuResult {
    kSaveMenuStays = 0,
    kSaveMenuLoaded = 1,  // SaveData is the loaded game's
    kSaveMenuLeft = 2,
};

// Its pictures go into the texture block, by way of the buffer. 0: no memory cards; the menu isn't open.
int InitMenuSave(int menuMode, int textureBlock, Bytes buffer);
int MenuSaveKey();
void DrawMenuSave();
// Whether a game has been saved since the menu was opened last.
bool SaveMenuHasSaved();

// Files of the menus: each language has its own folder.
//
// A screen queues its files when it opens, each behind the one before, and asks ReadBGSync() once a frame until they
// are there. A file that the language's folder lacks is missing; there is no other language in its place.

#pragma once

#include "platform/reader.h"

// Loads a file of the current language's folder, without which the program can't go on. Returns its size.
int LoadFileMenuData(const char* name, Bytes buffer);
// Queues one as a background read. Returns its size; 0: it can't be queued. `ticket` is for ReadBGFile().
int LoadFileBGMenuData(const char* name, Bytes buffer, int* ticket = nullptr);

// The buffer from the next multiple of 64 bytes on.
Bytes MenuCalcBufAlignment(Bytes buffer);

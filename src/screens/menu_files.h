// Files of the menus: each language has its own folder.

#pragma once

#include "core/reader.h"

// Loads a file of the current language's folder, without which the program can't go on. Returns its size.
int LoadFileMenuData(const char* name, Bytes buffer);

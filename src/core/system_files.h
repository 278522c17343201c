// Files that the whole program uses: the system messages, and the tables of sounds.

#pragma once

#include "core/reader.h"

// Names of items, places and the like, which all message windows insert by number.
extern ConstBytes SystemMes;

// In the current language, or the common ones if it has none.
void LoadSystemMessage();
void LoadSndTxt();

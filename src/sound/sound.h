// Sound, as the game's modes start it.

#pragma once

#include "core/reader.h"

class CSound {
public:
    // Tables of sound effects and of sequences. Each reads a text file by way of the buffer, and gives its size.
    int LoadSeInf(const char* path, Bytes buffer);
    int LoadSqInf(const char* path, Bytes buffer);
};
extern CSound CSnd;

// Starts the sound; only the first call does.
void SndInit();
// Silence, and nothing loaded.
void SndInitialize();
// After both tables: looks up the effects that the game knows by number.
void SndInitSeTable();

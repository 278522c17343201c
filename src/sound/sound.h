// The sound layer as a whole: what modes and frames call. Music, ambient loops, effects, voices and special sounds have
// headers of their own.

#pragma once

#include "core/reader.h"

// Starts the sound; only the first call does.
void SndInit();
// At the start of a mode: nothing counts as loaded or playing, the shared read buffer is used. The driver isn't told.
void SndInitialize();
// Silence at the end of a mode. What is loaded stays.
void SndExit();

// Once a frame: fades, timed effects, and the frame's effects on their way to the driver.
void SndStep();

// Where packs are read that load at once.
void SndSetReadBuffer(Bytes buffer);
// Where a pack of any kind is on its way: 1 while files are read, else it is taken over and the answer is 0.
int SndSyncBG();

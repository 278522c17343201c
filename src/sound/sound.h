// The sound layer as a whole: what modes and frames call. Music, ambient loops, effects, voices and special sounds have
// headers of their own.

#pragma once

#include "platform/reader.h"

// The tables of sounds. Once, before any sound.
void LoadSndTxt();

// Starts the sound; only the first call does.
void SndInit();
// At the start of a mode: nothing counts as loaded or playing, the shared read buffer is used. The driver isn't told.
void SndInitialize();
// Silence at the end of a mode. What is loaded stays.
void SndExit();

// Once a frame: fades, timed effects, and the frame's effects on their way to the driver.
void SndStep();

// For packs that load at once.
void SndSetReadBuffer(Bytes buffer);
// 1 while a pack that loads in the background is being read. Once it is there, this takes it over and gives 0.
int SndSyncBG();

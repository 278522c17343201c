// Voices of the party's members, packs "sound/voice/voice%d.snd", and special sounds of single scenes, packs
// "sound/special/sp%d.snd". Results as for music.

#pragma once

#include "platform/reader.h"

int SndVoiceLoad(int number);
int SndVoiceLoadBG(int number, Bytes buffer, int* size = nullptr);
int SndVoiceSyncBG();

int SndSPSeLoad(int number);
int SndSPSeLoadBG(int number, Bytes buffer, int* size = nullptr);
int SndSPSeSyncBG();

// Sound 0 to 63 of the pack.
void SndSPSePlay(int number, int volume);  // negative: its own
void SndSPSeStop(int number);
void SndSetSPSeVolf(int number, float fraction);
void SndSetSPSePanf(int number, float pan);

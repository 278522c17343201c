// Background music: one tune at a time, from a pack "sound/bgm/bgm%d.snd".
//
// Loading stops the tune that plays. Volumes are 0 to 127; each tune has one of its own, its default.

#pragma once

#include "platform/reader.h"

enum BgmState { kBgmStopped, kBgmPlaying, kBgmPaused };

// Forgets the tune. The driver isn't told.
int SndBgmInit();
void SndBgmDisable(int off);
int SndGetBgmDisableFlag();

// 1: loaded. 0: it was already, or it can't be read.
int SndBgmLoad(int number);
// 1: on its way into the buffer. SndBgmSyncBG() takes it over once it has arrived, and is 1 until then.
int SndBgmLoadBG(int number, Bytes buffer, int* size = nullptr);
int SndBgmSyncBG();

// A paused tune starts anew; SndBgmRePlay() goes on where it paused.
void SndBgmPlay(int sequence);
void SndBgmStop();
void SndBgmPause();
void SndBgmRePlay();
// Takes ten frames, and waits for them.
void SndBgmFadeOutStop();

int SndBgmCheck();  // BgmState
int SndGetBgmNo();  // -1: none loaded
int SndGetBgmVol();
int SndGetDefaultBgmVol();
// Only while a tune plays or is paused.
void SndSetBgmVol(int volume);
void SndSetBgmVolf(float fraction);  // of the default

// Negative: to the default volume, from the present one.
void SndBgmFadeIn(int frames, int target, int start);
void SndBgmFadeOut(int frames, int target);
void SndBgmFadeInOut();  // a step: SndStep() does it
int SndCheckFade();      // 1: no fade runs

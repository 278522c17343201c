// Sound effects by number, 0 to 2799.
//
// Some numbers mean different sounds in different places: 100 to 299 depend on the kind of place, 300 to 399 on the
// sound set, 400 to 499 on whose voices are loaded (voices.h). A number without a sound does nothing.
// Effects start with the next SndStep(). The tag tells copies of one effect apart: to stop or change an effect, repeat
// its number and tag. Effects at a point and footsteps have tag 0.

#pragma once

#include "platform/reader.h"
#include "platform/vu0.h"

class CCamera;

// What all menus share.
enum MenuSound { kSoundCursor = 0, kSoundDecide = 1, kSoundCancel = 2 };

// A volume of 0 to 127; negative is the effect's own.
void SndSePlay(int id, int volume, int tag);
// A fraction of its own volume, and a side from -1 to 1.
void SndSePlay(int id, float volume, float pan, int tag);
// At a point: full up to the near radius, silent from the far one on. Negative radii are 20 and 500.
void SndSePlay(int id, const Vector& pos, float nearRadius, float farRadius);
void SndSeStop(int id, int tag);
void SndSetSeVol(int id, int volume, int tag);
void SndSetSeVolf(int id, float volume, int tag);
void SndSetSePanf(int id, float pan, int tag);
// `foot` above 0 is the other foot.
void SndPlayFootSound(int kind, int foot, const Vector& pos);
void SndStopAllSe();

// The listener: where it is, and which way it looks.
void SndSetCamera(const CCamera& camera);
void SndSetCamera(const Vector& pos, const Vector& dir);
void SndGetVolPan(float* volume, float* pan, const Vector& pos, float nearRadius, float farRadius);
int SndGetVolf(int id, float fraction);
int SndGetPanf(float pan);

// Plays an effect with the next update and stops it so many updates later. 0: all 32 places are taken.
int SndSeSeqPlayStop(int id, int frames, int tag);
void SndSeSeqInit();
void SndSeSeqStep();

// Sound sets, packs "sound/set/snd%d.snd": the effects and ambient loops of a place. Results as for music.
int SndSoundLoad(int number);
int SndSoundLoadBG(int number, Bytes buffer, int* size = nullptr);
int SndSoundSyncBG();
int SndGetNowSetNo();

// After both tables of the driver: finds the line of every effect there.
void SndInitSeTable();

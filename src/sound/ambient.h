// The ambient loop: wind, water, crickets. The sequences come with the sound set (effects.h).

#pragma once

int SndAmbientInit();
void SndAmbientPlay(int number);
void SndAmbientStop();
void SndAmbientSetVol(int volume);
void SndAmbientSetVolf(float fraction);  // of the loop's own volume
int SndGetAmbientDefaultVol();

#include "sound/sound.h"

#include "core/not_built.h"
#include "sound/driver.h"
#include "sound/effects.h"

CSound CSnd;

int CSound::LoadSeInf(const char*, Bytes) { return NotBuilt("CSound::LoadSeInf", 0); }
int CSound::LoadSqInf(const char*, Bytes) { return NotBuilt("CSound::LoadSqInf", 0); }

void SndInit() { NotBuilt("SndInit"); }
void SndInitialize() { NotBuilt("SndInitialize"); }
void SndInitSeTable() { NotBuilt("SndInitSeTable"); }
void SndStep() { NotBuilt("SndStep"); }
void SndSePlay(int, int, int) { NotBuilt("SndSePlay"); }
int SndSeSeqPlayStop(int, int, int) { return NotBuilt("SndSeSeqPlayStop", 0); }
void SndPlayFootSound(int, int, const Vector&) { NotBuilt("SndPlayFootSound"); }

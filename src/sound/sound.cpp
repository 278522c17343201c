#include "sound/sound.h"

#include "core/not_built.h"

CSound CSnd;

int CSound::LoadSeInf(const char*, Bytes) { return NotBuilt("CSound::LoadSeInf", 0); }
int CSound::LoadSqInf(const char*, Bytes) { return NotBuilt("CSound::LoadSqInf", 0); }

void SndInit() { NotBuilt("SndInit"); }
void SndInitialize() { NotBuilt("SndInitialize"); }
void SndInitSeTable() { NotBuilt("SndInitSeTable"); }

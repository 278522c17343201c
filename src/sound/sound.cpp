/*
 * Drives the sound layer for a mode by calling the music, ambient, effect and voice modules and
 * the driver CSnd in a fixed order. SndInit starts the driver once and then resets through
 * SndInitialize, which can also be called alone; SndStep runs every frame.
 */
#include "sound/sound.h"

#include "core/dataset.h"
#include "core/read_queue.h"
#include "sound/ambient.h"
#include "sound/driver.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/pack_loader.h"
#include "sound/voices.h"

static constinit bool init_snd = false;

void SndInit() {
    if (init_snd) return;
    CSnd.Init(0, 0, 0, 0);
    init_snd = true;
    SndInitialize();
}

void SndInitialize() {
    SndSetReadBuffer(read_buffer);
    SndBgmInit();
    SndAmbientInit();
    SndSeSeqInit();
    SetSoundTables(-1, -1);
    for (CSoundPackLoader* packs : {&musicPacks, &soundSetPacks, &voicePacks, &specialPacks}) {
        packs->Unload();
        packs->ForgetRead();
    }
}

void SndExit() {
    CSnd.Stop(kMusicPort);
    CSnd.StopVoice(0);
    SndStopAllSe();
    SndSeSeqInit();
    SndBgmInit();
}

void SndStep() {
    SndBgmFadeInOut();
    SndSeSeqStep();
    CSnd.Step();
}

void SndSetReadBuffer(Bytes buffer) { snd_read_buf = AlignReadBuffer(buffer); }

// The || stops at the first kind still being read, so the later ones aren't asked until a call
// finds the earlier ones done.
int SndSyncBG() { return SndBgmSyncBG() || SndSoundSyncBG() || SndSPSeSyncBG() || SndVoiceSyncBG(); }

void LoadSndTxt() {
    CSnd.LoadSeInf("sound/tbl/setbl.txt", read_buffer);
    // Both tables go through the same read_buffer, one after the other.
    CSnd.LoadSqInf("sound/tbl/sqtbl.txt", read_buffer);
    SndInitSeTable();
}

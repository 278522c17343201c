/*
 * Loads voices and special sounds, each through a CSoundPackLoader of its own that is given a
 * function to hand the pack to CSnd and set its port to full volume. Special sounds are then
 * played, stopped and changed by looking up their number in the table of SpecialEffects.
 */
#include "sound/voices.h"

#include "core/numbers.h"
#include "sound/driver.h"
#include "sound/effect_tables.h"
#include "sound/effects.h"
#include "sound/pack_loader.h"

static void SetVoiceFile(Bytes pack, const char* listName) {
    CSnd.LoadSoundFileFromPack(listName, pack);
    CSnd.SetVol(kVoicePort, kFullEffectVolume);
}

static void SetSPSeFile(Bytes pack, const char* listName) {
    CSnd.LoadSoundFileFromPack(listName, pack);
    CSnd.SetVol(kSpecialPort, kFullEffectVolume);
}

constinit CSoundPackLoader voicePacks("voice", "voice", SetVoiceFile);
constinit CSoundPackLoader specialPacks("special", "sp", SetSPSeFile);

int SndVoiceLoad(int number) { return voicePacks.Load(number); }
int SndVoiceLoadBG(int number, Bytes buffer, int* size) { return voicePacks.LoadBG(number, buffer, size); }
int SndVoiceSyncBG() { return voicePacks.SyncBG(); }

int SndSPSeLoad(int number) { return specialPacks.Load(number); }
int SndSPSeLoadBG(int number, Bytes buffer, int* size) { return specialPacks.ReloadBG(number, buffer, size); }
int SndSPSeSyncBG() { return specialPacks.SyncBG(); }

static const SND_SE_INFO* GetSPInfo(int number) {
    // Numbers outside 0 to kSpecialSounds - 1 give null, and the four functions below then do
    // nothing.
    return Within(number, kSpecialSounds) ? &SpecialEffects()[static_cast<size_t>(number)] : nullptr;
}

void SndSPSePlay(int number, int volume) {
    const SND_SE_INFO* const info = GetSPInfo(number);
    if (!info) return;
    // A record with a negative number can't be played by that number, so the volume becomes 64
    // whatever was asked for, which leads to the call by program and index.
    if (info->number < 0) volume = 64;
    if (volume < 0) {
        CSnd.SE_Play(kSpecialPort, info->number, 0);
    } else {
        CSnd.SE_Play(kSpecialPort, info->program, info->index, volume, 0);
    }
}

void SndSPSeStop(int number) {
    if (const SND_SE_INFO* const info = GetSPInfo(number)) CSnd.SE_Stop(kSpecialPort, info->program, info->index, 0);
}

void SndSetSPSeVolf(int number, float fraction) {
    const SND_SE_INFO* const info = GetSPInfo(number);
    if (info) CSnd.SE_SetVol(kSpecialPort, info->program, info->index, EffectVolume(*info, fraction), 0);
}

void SndSetSPSePanf(int number, float pan) {
    const SND_SE_INFO* const info = GetSPInfo(number);
    if (info) CSnd.SE_SetPan(kSpecialPort, info->program, info->index, SndGetPanf(pan), 0);
}

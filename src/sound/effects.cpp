/*
 * Turns effect numbers into entries of the sound tables and passes what they say to the driver.
 * Playing, stopping and changing an effect all look its number up anew with GetSeInfo(), so the
 * number must still lead to the same table when the effect is to be stopped. Sounds at a point
 * also go through SndGetVolPan(), which uses the position and direction last given to
 * SndSetCamera(). Timed effects wait in a fixed set of places that SndSeSeqStep() advances.
 * Loading a sound set replaces banks, resets volumes and, if the pack has settings, chooses other
 * tables.
 */
#include "sound/effects.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "sound/ambient.h"
#include "sound/driver.h"
#include "sound/effect_tables.h"
#include "sound/pack_loader.h"

// At -1 no table is chosen, and numbers 100 to 299 are looked up in the general table.
static constinit int basic_se_table_no = -1;
static constinit int se_table_no = -1;

static constinit Vector camera_pos{};
static constinit Vector camera_dir{};

// Null: the number has no sound.
static const SND_SE_INFO* GetSeInfo(int id) {
    if (!Within(id, kEffectIds)) return nullptr;
    std::span<SND_SE_INFO> table;
    int first = 0;
    if (id >= kBasicRange && id < kSetRange) {
        table = BasicEffects(basic_se_table_no);
        first = kBasicRange;
    } else if (id >= kSetRange && id < kVoiceRange) {
        table = SetEffects(se_table_no);
        first = kSetRange;
    } else if (id >= kVoiceRange && id < kVoiceRangeEnd) {
        table = VoiceEffects(voicePacks.Loaded());
        first = kVoiceRange;
    }
    // With a set table chosen, number 305 is its entry 5. Without one, `first` has to go back to 0
    // as well, so that 305 is entry 305 of the general table.
    if (table.empty()) {
        table = GeneralEffects();
        first = 0;
    }
    const SND_SE_INFO& info = table[static_cast<size_t>(id - first)];
    return info.program >= 0 ? &info : nullptr;
}

// A sound that the driver's table lacks plays at full volume.
static constexpr int kVolumeWithoutLine = 127;

void SndSePlay(int id, int volume, int tag) {
    const SND_SE_INFO* const info = GetSeInfo(id);
    if (!info) return;
    // This also replaces a negative volume, so an entry without a line never reaches the call that
    // plays by line number.
    if (info->number < 0) volume = kVolumeWithoutLine;
    if (volume < 0) {
        CSnd.SE_Play(info->port, info->number, tag);
    } else {
        CSnd.SE_Play(info->port, info->program, info->index, volume, tag);
    }
}

void SndSePlay(int id, float volume, float pan, int tag) {
    const SND_SE_INFO* const info = GetSeInfo(id);
    if (!info) return;
    // For an entry without a line the fraction counts for nothing, so distance doesn't make it
    // quieter.
    const int driverVolume = info->number < 0 ? kVolumeWithoutLine : EffectVolume(*info, volume);
    CSnd.SE_Play(info->port, info->program, info->index, SndGetPanf(pan), 127, driverVolume, tag);
}

void SndSePlay(int id, const Vector& pos, float nearRadius, float farRadius) {
    float volume, pan;
    // Volume and side are worked out once, at the start: a later SndSetCamera() doesn't change a
    // sound that already plays.
    SndGetVolPan(&volume, &pan, pos, nearRadius < 0 ? 20 : nearRadius, farRadius < 0 ? 500 : farRadius);
    SndSePlay(id, volume, pan, 0);
}

void SndSeStop(int id, int tag) {
    if (const SND_SE_INFO* const info = GetSeInfo(id)) CSnd.SE_Stop(info->port, info->program, info->index, tag);
}

void SndSetSeVol(int id, int volume, int tag) {
    const SND_SE_INFO* const info = GetSeInfo(id);
    // Volumes outside 0 to 127 are ignored, not clamped. A negative one doesn't mean the effect's
    // own volume here.
    if (!info || volume < 0 || volume > 127) return;
    CSnd.SE_SetVol(info->port, info->program, info->index, volume, tag);
}

void SndSetSeVolf(int id, float volume, int tag) { SndSetSeVol(id, SndGetVolf(id, volume), tag); }

void SndSetSePanf(int id, float pan, int tag) {
    const SND_SE_INFO* const info = GetSeInfo(id);
    if (info) CSnd.SE_SetPan(info->port, info->program, info->index, SndGetPanf(pan), tag);
}

void SndPlayFootSound(int kind, int foot, const Vector& pos) {
    // Ground of kind 3 with the other foot is 500 + 4 * 3 + 1 = 513.
    SndSePlay(kFootsteps + kFootstepNumbers * kind + (foot > 0 ? 1 : 0), pos, 50, 300);
}

void SndStopAllSe() {
    for (int port = kPlacePort; port <= kElementPort; port++) CSnd.Stop(port);
    CSnd.Stop(kAmbientPort);
    SndAmbientInit();
    CSnd.StopVoice(1);
}

// Where sounds come from.

void SndSetCamera(const CCamera& camera) {
    camera.GetPos(camera_pos);
    camera.GetDir(camera_dir);
}

void SndSetCamera(const Vector& pos, const Vector& dir) {
    camera_pos = pos;
    camera_dir = dir;
}

void SndGetVolPan(float* volume, float* pan, const Vector& pos, float nearRadius, float farRadius) {
    const float distance = DistVector(camera_pos, pos);
    // With radii 20 and 500, a distance of 260 gives 1 - 240 / 480 = 0.5. The two tests below set
    // the ends, where the line would run past 0 or 1.
    float nearness = 1 - SafeDivide(distance - nearRadius, farRadius - nearRadius);
    if (distance > farRadius) nearness = 0;
    if (distance < nearRadius) nearness = 1;

    Vector forward{camera_dir.x, 0, camera_dir.z, 0};
    sceVu0Normalize(forward, forward);
    const Vector side{forward.z, 0, -forward.x, 0};
    Vector direction{pos.x - camera_pos.x, 0, pos.z - camera_pos.z, 0};
    sceVu0Normalize(direction, direction);
    // Only what is well to one side leaves the middle.
    const float sideways = -sceVu0InnerProduct(direction, side);
    // The fourth power keeps this small for a long way: 0.5 sideways gives 0.04, and 1 gives 0.7.
    // It also loses the sign, which copysign() puts back. The volume factor grows with it, from
    // 0.98 in the middle to 1.27 at the side.
    const float amount = 0.7f * sideways * sideways * sideways * sideways;
    *pan = std::copysign(amount, sideways);
    *volume = nearness * (0.7f + 0.3f * amount) * 1.4f;
}

int SndGetVolf(int id, float fraction) {
    const SND_SE_INFO* const info = GetSeInfo(id);
    return info ? EffectVolume(*info, fraction) : 0;
}

// Gives 1 to 127 with 64 as the middle: a pan of -1 is 64 - 63 = 1.
int SndGetPanf(float pan) { return 64 + ToInt(63 * std::clamp(pan, -1.0f, 1.0f)); }

// Effects that end by themselves after some frames.

struct SND_SE_SEQ {
    int id = -1;  // -1: free
    int frames = 0;
    int counter = 0;
    int tag = 0;
};
static constinit SND_SE_SEQ se_seq[32];

static SND_SE_SEQ* GetSeSeq(int id, int tag) {
    for (SND_SE_SEQ& sequence : se_seq) {
        // A search for -1 accepts a place whatever its tag, because an effect that has ended
        // resets only its id.
        if (sequence.id == id && (id < 0 || sequence.tag == tag)) return &sequence;
    }
    return nullptr;
}

int SndSeSeqPlayStop(int id, int frames, int tag) {
    // One that plays only gets new time.
    SND_SE_SEQ* const playing = GetSeSeq(id, tag);
    SND_SE_SEQ* const sequence = playing ? playing : GetSeSeq(-1, 0);
    if (!sequence) return 0;
    *sequence = {id, frames, playing ? 1 : 0, tag};
    return 1;
}

void SndSeSeqInit() { std::ranges::fill(se_seq, SND_SE_SEQ()); }

void SndSeSeqStep() {
    for (SND_SE_SEQ& sequence : se_seq) {
        if (sequence.id < 0) continue;
        if (sequence.counter == 0) SndSePlay(sequence.id, -1, sequence.tag);
        // With 3 frames, the effect starts in one update, is left alone in the next two, and stops
        // in the fourth. With 0 it starts and stops in the same update.
        if (sequence.counter++ < sequence.frames) continue;
        SndSeStop(sequence.id, sequence.tag);
        sequence.id = -1;
    }
}

// Sound sets.

void SetSoundTables(int basicTable, int setTable) {
    basic_se_table_no = basicTable;
    se_table_no = setTable;
}

static void SetSoundFile(Bytes pack, const char* listName) {
    CSnd.LoadSoundFileFromPack(listName, pack);
    // Attaching a bank sets the volume of its ports to 0, so this has to come after the load.
    for (int port = kPlacePort; port <= kElementPort; port++) CSnd.SetVol(port, kFullEffectVolume);
    SndStopAllSe();
    SND_INFO info;
    // Without settings, reverb and tables stay as the set before left them.
    if (!LoadSoundInfo(&info, pack, listName)) return;
    CSnd.SetReverb(1, info.reverbMode, info.reverbDepth);
    SetSoundTables(info.basicTable, info.setTable);
}

constinit CSoundPackLoader soundSetPacks("set", "snd", SetSoundFile);

int SndSoundLoad(int number) { return soundSetPacks.Load(number); }
int SndSoundLoadBG(int number, Bytes buffer, int* size) { return soundSetPacks.LoadBG(number, buffer, size); }
int SndSoundSyncBG() { return soundSetPacks.SyncBG(); }
int SndGetNowSetNo() { return soundSetPacks.Loaded(); }

/*
 * Sets the loudness of a town's music by the time of day, mixes the looping sounds of the map
 * parts, and looks up door sounds and motions by door kind. EdSetSoundSrcVol builds a fresh mix on
 * each call: AddEffect and AddSource merge what sounds alike, then PlaySources compares the mix
 * with `playing`, the list of loops left running by earlier calls. EdStopSoundSrc ends those loops
 * and empties the list.
 */
#include "town/town_sounds.h"

#include <algorithm>
#include <array>

#include "actors/npc.h"
#include "actors/part_effects.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "sound/ambient.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "town/map/map_parts.h"

enum PlaceSound { kRiverSound = 52, kFireSound = 54 };

// --- Music and the air

void EdSetBgmVol(float time) {
    // Going by the hours in the header, one unit is two hours counted from 10 o'clock: 3 is 16, 4
    // is 18, and 11 is 8 the next morning. At 3.25 the volume is 4 - 3.25 = 0.75 of the default.
    static constexpr float kFades = 3, kSilent = 4, kComesBack = 11;
    static constexpr int kInaudible = 2;
    float volume = EdCheckTime(time, kSilent, kComesBack) ? 0 : 1;
    if (EdCheckTime(time, kFades, kSilent)) volume = kSilent - time;
    const int level = ToInt(volume * static_cast<float>(SndGetDefaultBgmVol()));
    if (SndBgmCheck() == kBgmPlaying) {
        if (level < 1) return SndBgmStop();
    } else {
        // Starting needs level 2 while stopping needs less than 1, so at level 1 a playing tune
        // goes on but a stopped one stays silent.
        if (level < kInaudible) return;
        SndBgmPlay(0);
    }
    SndSetBgmVol(level);
}

void EdAmbientPlay(float time) { SndAmbientPlay((EdGetTime(time) + 1) % kDayPeriods); }
void EdSetAmbientVol(float fraction) { SndAmbientSetVolf(fraction); }

// --- Things that sound

namespace {

// One looping effect, mixed of all that sounds alike.
struct SoundSource {
    // -1 marks a free slot; AddSource searches for it.
    int id = -1;
    float volume = 0;
    float side = 0;  // weighted by the volumes
};
using SoundSources = std::array<SoundSource, 4>;

}  // namespace

// Ids of the loops PlaySources has started, -1 for none. It outlives the call, so a loop is
// started once and then only adjusted.
static constinit std::array<int, 4> playing{-1, -1, -1, -1};

// Adds to the slot that already has this id, or else takes the first free one. A fifth different
// id is dropped.
static void AddSource(SoundSources& sources, int id, const Vector& at, float nearRadius, float farRadius) {
    auto source = std::ranges::find(sources, id, &SoundSource::id);
    if (source == sources.end()) source = std::ranges::find(sources, -1, &SoundSource::id);
    if (source == sources.end()) return;
    float volume = 0, pan = 0;
    SndGetVolPan(&volume, &pan, at, nearRadius, farRadius);
    source->id = id;
    source->volume += volume;
    // Volume 0.5 at pan -1 and 0.25 at pan 1 add up to side -0.25 and volume 0.75; PlaySources
    // divides them to pan -0.33, nearer the louder one.
    source->side += pan * volume;
}

static void AddEffect(SoundSources& sources, const EDIT_EFFECT_INFO& effect, const Vector& eye) {
    struct {
        int id;
        float nearRadius, farRadius;
    } sound{kFireSound, 20, 150};
    if (effect.kind == EDIT_EFFECT_INFO::kSound) {
        sound = {ToInt(effect.vec3.x), effect.vec3.y, effect.vec3.z};
    } else if (effect.kind != EDIT_EFFECT_INFO::kFire && effect.kind != EDIT_EFFECT_INFO::kFlame) {
        return;
    }
    Vector at{};
    effect.frame->GetWorldPosition(at, effect.offset);
    // With w at 1, offset and color are the two ends of a segment, and the sound comes from its
    // point nearest the eye. GetDistLine finishes reading `at` as an end before it writes the
    // result there.
    if (effect.color.w == 1) {  // from there to here
        Vector end{};
        effect.frame->GetWorldPosition(end, effect.color);
        GetDistLine(eye, at, end, at);
    }
    // A negative id makes no sound, and one out of range must not use up one of the four slots.
    if (sound.id >= 0 && DistVector(eye, at) <= sound.farRadius) {
        AddSource(sources, sound.id, at, sound.nearRadius, sound.farRadius);
    }
}

static void PlaySources(const SoundSources& sources) {
    std::array<bool, playing.size()> wanted{};
    for (const SoundSource& source : sources) {
        if (source.id < 0) continue;
        auto place = std::ranges::find(playing, source.id);
        if (place == playing.end()) {
            place = std::ranges::find(playing, -1);
            // No place is free until the loop below stops something, so a new sound can have to
            // wait for the next call.
            if (place == playing.end()) continue;
            *place = source.id;
            SndSePlay(source.id, 0, 0);
        }
        wanted[static_cast<size_t>(place - playing.begin())] = true;
        SndSetSeVolf(source.id, std::min(source.volume, 1.0f), 0);
        // Divided by the uncapped sum, so the pan stays a weighted mean even where the volume was
        // cut to 1.
        SndSetSePanf(source.id, std::clamp(SafeDivide(source.side, source.volume), -1.0f, 1.0f), 0);
    }
    for (size_t i = 0; i < playing.size(); i++) {
        if (playing[i] < 0 || wanted[i]) continue;
        SndSeStop(playing[i], 0);
        playing[i] = -1;
    }
}

// Forgets the loops without stopping them; EdStopSoundSrc stops them first.
void EdInitSoundSrc() { playing.fill(-1); }

void EdSetSoundSrcVol(float time, std::span<CMapParts* const> parts, const Vector& eye, const Vector& direction) {
    static constexpr float kRiverNear = 100, kRiverFar = 300;
    SndSetCamera(eye, direction);
    SoundSources sources;
    for (const CMapParts* const part : parts) {
        if (!part || !part->frames[0]) continue;
        // Placed first, because the effects' world positions are read from frames right after.
        part->Place(part->frames[0]);
        for (const EDIT_EFFECT_INFO* const effect : part->effect) {
            if (effect && effect->frame && CheckEditEffect(effect, time)) AddEffect(sources, *effect, eye);
        }
        if (part->ground_type == kGroundRiver && DistVector(eye, part->GetPosition()) < kRiverFar) {
            AddSource(sources, kRiverSound, part->GetPosition(), kRiverNear, kRiverFar);
        }
    }
    PlaySources(sources);
}

void EdStopSoundSrc() {
    for (const int id : playing) {
        if (id >= 0) SndSeStop(id, 0);
    }
    EdInitSoundSrc();
    // Stopped by id as well, whether or not the list still knows of them.
    SndSeStop(kFireSound, 0);
    SndSeStop(kRiverSound, 0);
}

float GetDistLine(const Vector& point, const Vector& a, const Vector& b, Vector& out) {
    const Vector line{b.x - a.x, b.y - a.y, b.z - a.z, 0};
    const Vector way{point.x - a.x, point.y - a.y, point.z - a.z, 0};
    // How far along a b the nearest point lies. For a (0,0,0), b (10,0,0) and point (4,3,0) it is
    // 40 / 100 = 0.4, giving (4,0,0) and distance 3. Clamping keeps the point between the ends; if
    // a equals b, the line is zero and `out` is a.
    const float t = std::clamp(SafeDivide(sceVu0InnerProduct(way, line), sceVu0InnerProduct(line, line)), 0.0f, 1.0f);
    out = {a.x + t * line.x, a.y + t * line.y, a.z + t * line.z, 1};
    return DistVector(point, out);
}

// --- Doors

namespace {

struct Door {
    int opens, closes;            // sounds
    int heroMotion, otherMotion;  // by the way in which it opens
};

}  // namespace

// Indexed by door kind. The hero's motion depends on the way it opens for kinds 0, 2 and 4 alone.
static constexpr Door kDoors[kDoorKinds] = {{108, 109, 3, 4},   {126, 127, 10, 10}, {110, 111, 3, 4},
                                            {128, 129, 10, 10}, {116, 117, 3, 4},   {130, 131, 10, 10},
                                            {112, 113, 10, 10}, {114, 115, 10, 10}};

void EdDoorOpenSe(int kind) {
    if (Within(kind, kDoorKinds)) SndSePlay(kDoors[kind].opens, -1, 0);
}
void EdDoorCloseSe(int kind) {
    if (Within(kind, kDoorKinds)) SndSePlay(kDoors[kind].closes, -1, 0);
}
int EdGetDoorMotion(int kind, int other) {
    if (!Within(kind, kDoorKinds)) return 0;
    return other ? kDoors[kind].otherMotion : kDoors[kind].heroMotion;
}

/*
 * Keeps the state and volume of one tune and tells the driver what changes. A pack goes from the
 * loader to SetBGMFile(), and SndBgmPlay() then starts a sequence of it. Calls that play, stop,
 * pause or set the volume do nothing while no pack is loaded. Starting a fade only records its
 * course: SndBgmFadeInOut() has to run once a frame to move the volume, and does so through
 * SndSetBgmVol(), which keeps now_bgm_vol in step.
 */
#include "sound/music.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/numbers.h"
#include "platform/clock.h"
#include "sound/driver.h"
#include "sound/pack_loader.h"
#include "sound/sound.h"

static void SetBGMFile(Bytes pack, const char* listName) {
    // The old tune stops before its bank is replaced. The loader still holds the old number here,
    // and without one SndBgmStop() would do nothing.
    SndBgmStop();
    CSnd.LoadSoundFileFromPack(listName, pack);
    SND_INFO info;
    if (!LoadSoundInfo(&info, pack, listName)) return;
    CSnd.SetReverb(0, info.reverbMode, info.reverbDepth);
    std::printf("core 0 rev = %d %d\n", info.reverbMode, info.reverbDepth);
}

constinit CSoundPackLoader musicPacks("bgm", "bgm", SetBGMFile);
static constinit int now_bgm_play = kBgmStopped;
static constinit int now_bgm_vol = 0;
static constinit int bgm_off = 0;

enum FadeDirection { kFadeOut = -1, kNoFade = 0, kFadeIn = 1 };
static constinit struct {
    FadeDirection direction = kNoFade;
    float volume = 0;
    float step = 0;  // a frame
    int target = 0;
} fade;

int SndBgmInit() {
    // With no number loaded, SndBgmLoad() reads even the same pack again.
    musicPacks.Unload();
    now_bgm_play = kBgmStopped;
    now_bgm_vol = 0;
    fade.direction = kNoFade;
    return 1;
}

void SndBgmDisable(int off) {
    bgm_off = off;
    // Allowing music again doesn't bring the tune back: SndBgmPlay() has to be called.
    if (off) SndBgmStop();
}

int SndGetBgmDisableFlag() { return bgm_off; }

int SndBgmLoad(int number) { return musicPacks.Load(number); }

int SndBgmLoadBG(int number, Bytes buffer, int* size) {
    std::printf("%d\n", number);
    return musicPacks.LoadBG(number, buffer, size);
}

int SndBgmSyncBG() { return musicPacks.SyncBG(); }

void SndBgmPlay(int sequence) {
    if (bgm_off || musicPacks.Loaded() < 0 || now_bgm_play == kBgmPlaying) return;
    CSnd.SQ_Play(kMusicPort, sequence);
    now_bgm_vol = SndGetDefaultBgmVol();
    now_bgm_play = kBgmPlaying;
}

void SndBgmStop() {
    if (musicPacks.Loaded() < 0 || now_bgm_play == kBgmStopped) return;
    CSnd.Stop(kMusicPort);
    CSnd.StopVoice(0);
    now_bgm_vol = 0;
    now_bgm_play = kBgmStopped;
}

void SndBgmPause() {
    if (musicPacks.Loaded() < 0 || now_bgm_play == kBgmStopped) return;
    CSnd.Stop(kMusicPort);
    // Unlike SndBgmStop(), this keeps now_bgm_vol, so the tune goes on with the volume it had.
    now_bgm_play = kBgmPaused;
}

void SndBgmRePlay() {
    if (musicPacks.Loaded() < 0 || now_bgm_play != kBgmPaused) return;
    CSnd.SQ_RePlay(kMusicPort);
    now_bgm_play = kBgmPlaying;
}

void SndBgmFadeOutStop() {
    constexpr int kFrames = 10;
    float volume = static_cast<float>(now_bgm_vol);
    const float step = volume / kFrames;
    for (int i = 0; i < kFrames; i++) {
        // The caller waits in this loop, so each round waits for a frame and runs SndStep()
        // itself. From volume 100 the rounds set 90, 80 and so on down to 0.
        WaitVBlank();
        volume -= step;
        SndSetBgmVol(ToInt(volume));
        SndStep();
    }
    SndBgmStop();
}

int SndBgmCheck() { return now_bgm_play; }
int SndGetBgmNo() { return musicPacks.Loaded(); }
int SndGetBgmVol() { return now_bgm_vol; }

int SndGetDefaultBgmVol() {
    // The default is the volume of the pack's first sequence, or 0 if there is no such sequence.
    const SND_SQ_INF* const tune = CSnd.GetSequenceInfo(kMusicPort, 0);
    return musicPacks.Loaded() >= 0 && tune ? tune->volume : 0;
}

void SndSetBgmVol(int volume) {
    if (musicPacks.Loaded() < 0 || now_bgm_play == kBgmStopped) return;
    if (volume == now_bgm_vol || volume < 0 || volume > 127) return;
    now_bgm_vol = volume;
    CSnd.SetVol(kMusicPort, volume);
}

void SndSetBgmVolf(float fraction) { SndSetBgmVol(ToInt(static_cast<float>(SndGetDefaultBgmVol()) * fraction)); }

static void StartFade(FadeDirection direction, int frames, int from, int to) {
    const float start = static_cast<float>(from);
    // From 100 to 40 in 30 frames the step is -2. Both callers make sure that `frames` is above 0,
    // as it divides here.
    fade = {direction, start, (static_cast<float>(to) - start) / static_cast<float>(frames), to};
}

void SndBgmFadeIn(int frames, int target, int start) {
    if (frames <= 0) return;
    const int defaultVolume = SndGetDefaultBgmVol();
    fade.target = target < 0 ? defaultVolume : target;
    if (start < 0) start = now_bgm_vol;
    if (start != defaultVolume) StartFade(kFadeIn, frames, start, fade.target);
}

void SndBgmFadeOut(int frames, int target) {
    if (frames > 0) StartFade(kFadeOut, frames, now_bgm_vol, target);
}

void SndBgmFadeInOut() {
    if (fade.direction == kNoFade) return;
    const float target = static_cast<float>(fade.target);
    // The sum is kept as a float: with steps below 1, a whole number would lose the fractions.
    fade.volume += fade.step;
    if (std::abs(fade.step) < 0.0001f) fade.direction = kNoFade;
    // The direction tells on which side of the target the fade is over. The volume is then set to
    // the target itself, so rounding in the steps leaves no trace.
    if (fade.direction == kFadeIn ? fade.volume >= target : fade.volume <= target) {
        fade.volume = target;
        fade.direction = kNoFade;
    }
    SndSetBgmVol(ToInt(fade.volume));
}

int SndCheckFade() { return fade.direction == kNoFade; }

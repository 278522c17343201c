// What scripts can make heard: music, the ambient loop, effects, and the sounds of a single scene.

#include "core/dataset.h"
#include "core/read_queue.h"
#include "event/event_local.h"
#include "script/event_functions.h"
#include "sound/ambient.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"
#include "sound/voices.h"

// Packs arrive in the background; whatever else was on its way is given up.
static int Load(const CScriptArgs& args, int (*load)(int, Bytes, int*)) {
    StartReadBG();
    return load(args.Int(0), read_buffer, nullptr);
}

// 800 LOAD_SND_SYNC() -> int
int EventFunctions::_LOAD_SND_SYNC(const CScriptArgs& args) {
    args.Return(0, SndSyncBG());
    return 1;
}

// 801 LOAD_BGM(pack)
int EventFunctions::_LOAD_BGM(const CScriptArgs& args) { return Load(args, SndBgmLoadBG); }

// 816 LOAD_SOUND_SET(pack)
int EventFunctions::_LOAD_SOUND_SET(const CScriptArgs& args) { return Load(args, SndSoundLoadBG); }

// 822 LOAD_VOICE_SET(pack)
int EventFunctions::_LOAD_VOICE_SET(const CScriptArgs& args) { return Load(args, SndVoiceLoadBG); }

// 810 LOAD_SPECIAL_SE(pack)
int EventFunctions::_LOAD_SPECIAL_SE(const CScriptArgs& args) {
    Load(args, SndSPSeLoadBG);
    return 1;
}

// --- Music

// 815 DELETE_BGM()
int EventFunctions::_DELETE_BGM(const CScriptArgs&) {
    SndBgmStop();
    SndBgmInit();
    return 1;
}

// 802 PLAY_BGM(sequence)
int EventFunctions::_PLAY_BGM(const CScriptArgs& args) {
    SndBgmPlay(args.Int(0));
    return 1;
}

// 803 STOP_BGM()
int EventFunctions::_STOP_BGM(const CScriptArgs&) {
    SndBgmStop();
    return 1;
}

// 804 SET_BGM_VOL(volume)
int EventFunctions::_SET_BGM_VOL(const CScriptArgs& args) {
    SndSetBgmVol(args.Int(0));
    return 1;
}

// 825 SET_BGM_VOLF(fraction)
int EventFunctions::_SET_BGM_VOLF(const CScriptArgs& args) {
    SndSetBgmVolf(args.Float(0));
    return 1;
}

// 805 GET_BGM_VOL() -> int
int EventFunctions::_GET_BGM_VOL(const CScriptArgs& args) {
    args.Return(0, SndGetBgmVol());
    return 1;
}

// 806 GET_BGM_NO() -> int
int EventFunctions::_GET_BGM_NO(const CScriptArgs& args) {
    args.Return(0, SndGetBgmNo());
    return 1;
}

// 817 BGM_FADE_IN(frames, to?, from?)
int EventFunctions::_BGM_FADE_IN(const CScriptArgs& args) {
    SndBgmFadeIn(args.Int(0), args.Int(1, -1), args.Int(2, 0));
    return 1;
}

// 818 BGM_FADE_OUT(frames, to?)
int EventFunctions::_BGM_FADE_OUT(const CScriptArgs& args) {
    SndBgmFadeOut(args.Int(0), args.Int(1, 0));
    return 1;
}

// 819 CHECK_BGM_FADE() -> int
int EventFunctions::_CHECK_BGM_FADE(const CScriptArgs& args) {
    args.Return(0, SndCheckFade());
    return 1;
}

// --- The ambient loop

// 820 PLAY_AMB_BGM(loop)
int EventFunctions::_PLAY_AMB_BGM(const CScriptArgs& args) {
    SndAmbientPlay(args.Int(0));
    return 1;
}

// 821 STOP_AMB_BGM()
int EventFunctions::_STOP_AMB_BGM(const CScriptArgs&) {
    SndAmbientStop();
    return 1;
}

// 824 SET_AMB_VOLF(fraction)
int EventFunctions::_SET_AMB_VOLF(const CScriptArgs& args) {
    SndAmbientSetVolf(args.Float(0));
    return 1;
}

// --- Effects

// 807 PLAY_SE(effect, volumeOrX?, y?, z?, near?, far?)
int EventFunctions::_PLAY_SE(const CScriptArgs& args) {
    if (args.Count() < 4) {
        SndSePlay(args.Int(0), args.Count() == 2 ? args.Int(1) : -1, 0);
    } else {
        SndSePlay(args.Int(0), GetPosition(args, 1), args.Float(4, -1), args.Float(5, -1));
    }
    return 1;
}

// 808 STOP_SE(effect)
int EventFunctions::_STOP_SE(const CScriptArgs& args) {
    SndSeStop(args.Int(0), 0);
    return 1;
}

// 809 SET_SE_VOL(effect, volume)
int EventFunctions::_SET_SE_VOL(const CScriptArgs& args) {
    SndSetSeVol(args.Int(0), args.Int(1), 0);
    return 1;
}

// 811 PLAY_SPECIAL_SE(effect, volume?)
int EventFunctions::_PLAY_SPECIAL_SE(const CScriptArgs& args) {
    SndSPSePlay(args.Int(0), args.Int(1, -1));
    return 1;
}

// 812 STOP_SPECIAL_SE(effect)
int EventFunctions::_STOP_SPECIAL_SE(const CScriptArgs& args) {
    SndSPSeStop(args.Int(0));
    return 1;
}

// 823 SET_SPECIAL_SE_VOL(effect, x, y, z, near?, far?)
int EventFunctions::_SET_SPECIAL_SE_VOL(const CScriptArgs& args) {
    float volume = 0, pan = 0;
    SndGetVolPan(&volume, &pan, GetPosition(args, 1), args.Float(4, 10), args.Float(5, 500));
    SndSetSPSeVolf(args.Int(0), volume);
    SndSetSPSePanf(args.Int(0), pan);
    return 1;
}

/*
 * Keeps one loop on the ambient port and remembers its number, its volume and whether it plays, so
 * that a repeated request sends nothing to the driver.
 */
#include "sound/ambient.h"

#include <algorithm>

#include "core/numbers.h"
#include "sound/driver.h"

static constinit int now_amb_no = -1;
static constinit int now_amb_vol = 0;
static constinit bool now_amb_play = false;

int SndAmbientInit() {
    now_amb_no = -1;
    now_amb_vol = 0;
    now_amb_play = false;
    return 1;
}

void SndAmbientPlay(int number) {
    if (now_amb_play && number == now_amb_no) return;
    SndAmbientStop();
    CSnd.SQ_Play(kAmbientPort, number);
    // The number must be set before the next line, which looks up the volume by it.
    now_amb_no = number;
    now_amb_vol = SndGetAmbientDefaultVol();
    now_amb_play = true;
}

void SndAmbientStop() {
    if (now_amb_no < 0 || !now_amb_play) return;
    CSnd.Stop(kAmbientPort);
    now_amb_play = false;
}

void SndAmbientSetVol(int volume) {
    volume = std::min(volume, 127);
    if (now_amb_no < 0 || volume == now_amb_vol || volume < 0) return;
    now_amb_vol = volume;
    CSnd.SetVol(kAmbientPort, volume);
}

void SndAmbientSetVolf(float fraction) {
    // A loop volume of 100 and a fraction of 0.5 give 50; SndAmbientSetVol() cuts results above
    // 127 and ignores negative ones.
    if (now_amb_no >= 0) SndAmbientSetVol(ToInt(static_cast<float>(SndGetAmbientDefaultVol()) * fraction));
}

int SndGetAmbientDefaultVol() {
    const SND_SQ_INF* const loop = CSnd.GetSequenceInfo(kAmbientPort, now_amb_no);
    return loop ? loop->volume : 64;
}

// Playing: sequences by commands, effects by messages that Step() hands over.

#include "sound/driver.h"

#include <cstdio>
#include <cstring>
#include <iterator>

#include "core/numbers.h"
#include "platform/sound.h"

CSound CSnd;

static constinit SND_STREAM msinBf[kEffectPorts];  // the frame's messages to the effect ports
// Init() gets it from the driver, so Init() must run before the first stream is sent.
static int iopMSINBuffAddr = 0;                    // where the driver wants them

// A volume on its way, a step a frame.
struct SND_FADE {
    bool active = false;
    int target = 0;
    // A float, so that rates below 1 add up over the frames instead of being lost.
    float volume = 0;
    float rate = 0;
};
static constinit SND_FADE fades[kFirstEffectPort + kEffectPorts];

void CSound::Init(int mode0, int mode1, int depth0, int depth1) {
    std::printf("EzMIDI initialize...\n");
    SetReverb(0, mode0, depth0);
    SetReverb(1, mode1, depth1);
    iopMSINBuffAddr = ezMidi(kSoundStreams, 0);
    std::printf("iopMSINBuffAddr %d\n", iopMSINBuffAddr);
}

// The depth is scaled up for the library: 127 becomes 32512.
void CSound::SetReverb(int core, int mode, int depth) { sceSdSetReverb(core, mode, depth * 256); }
void CSound::SetStereoMode(int stereo) { ezMidi(kSoundOutput, stereo); }

void CSound::StopVoice(int core) {
    sceSdKeyOff(core);
    std::printf("voice completed Core=%d\n", core);
}

// Sequences.

void CSound::SQ_Play(int port, int sequence) {
    const SND_SQ_INF* const info = GetSequenceInfo(port, sequence);
    SQ_Play(port, sequence, info ? info->volume : 0);
}

void CSound::SQ_Play(int port, int sequence, int volume) {
    // Also guards the slot's array below against a number that the port doesn't have.
    if (!GetSequenceInfo(port, sequence)) {
        std::printf("###############NOT FOUND SEQ_NO=%d #####################\n", sequence);
        return;
    }
    std::printf("MIDI start! port=%d \n", port);
    // Ports 0, 1 and 2 have slots 0, 2 and 4. Sequence, volume and position are set before the
    // play command, so that the first note already sounds as it should.
    ezMidi(kSoundSelect + port, GetMidiState()[2 * port].sequence[sequence]);
    ezMidi(kSoundVolume + port, volume);
    ezMidi(kSoundRewind + port, 0);
    ezMidi(kSoundPlay + port, 0);
}

void CSound::SQ_RePlay(int port) {
    std::printf("MIDI restart! port=%d \n", port);
    ezMidi(kSoundPlay + port, 0);
}

void CSound::Stop(int port) {
    ezMidi(kSoundStop + port, 0);
    std::printf("MIDI stop! %d\n", port);
}

void CSound::SetVol(int port, int volume) { ezMidi(kSoundVolume + port, volume); }

void CSound::Fade(int port, float rate, int target) {
    if (!Within(port, std::size(fades))) return;
    // Starts from the volume that the driver reports and replaces a fade still running on this
    // port. The sign of the rate must lead to the target: from 100 to 50 with rate 1, the first
    // step gives 101, which counts as past the target, and the volume jumps to 50.
    fades[port] = {true, target, static_cast<float>(ezMidi(kSoundGetVolume + port, 0)), rate};
}

static void StepFade(int port) {
    SND_FADE& fade = fades[port];
    if (!fade.active) return;
    const float target = static_cast<float>(fade.target);
    fade.volume += fade.rate;
    // Only a volume beyond the target ends the fade. From 100 to 98 with rate -1 it goes 99, 98,
    // then 97, which is set back to 98; so the last step sends the target a second time.
    if ((fade.rate > 0 && fade.volume > target) || (fade.rate < 0 && fade.volume < target)) {
        fade.volume = target;
        fade.active = false;
    }
    CSnd.SetVol(port, ToInt(fade.volume));
}

// Effects.

static void SendStream(int port) {
    // The port must be an effect port, as it is used as an index without a check.
    SND_STREAM& stream = msinBf[port - kFirstEffectPort];
    if (stream.used == 0) return;
    // The driver's streams lie one behind the other in the order of the ports, as in msinBf.
    const int address = iopMSINBuffAddr + (port - kFirstEffectPort) * static_cast<int>(sizeof stream);
    // The whole struct goes over, so the driver gets the number of used bytes together with the
    // messages.
    if (!ezTransToIOP(address, std::as_bytes(std::span(&stream, 1)))) {
        std::printf("EX MIDI SEND ERR!! SIZE= %d\n", stream.used);
    }
    // Emptied after a failed transfer, too: those messages are dropped and not sent again, and
    // Queue() can rely on having room.
    stream.used = 0;
}

// A full stream goes ahead at once.
template <typename... Values>
static void Queue(int port, Values... values) {
    // Each value is cut to its low byte, so 300 would arrive as 44.
    const std::byte message[] = {static_cast<std::byte>(values)...};
    SND_STREAM& stream = msinBf[port - kFirstEffectPort];
    if (stream.used + sizeof message > sizeof stream.messages) SendStream(port);
    std::memcpy(stream.messages + stream.used, message, sizeof message);
    stream.used += static_cast<int>(sizeof message);
}

// The messages that follow on the port carry an index but no program, so this one has to go ahead
// of them.
static void QueueProgram(int port, int program) { Queue(port, kMessageProgram, program & 0x7F); }

void CSound::SE_Play(int port, int program, int index, int pan, int velocity, int volume, int tag) {
    QueueProgram(port, program);
    // Volume and pan are queued before the start, so that the driver has them when the effect
    // begins.
    Queue(port, kMessageNext, kEffectVolume, 0, volume, 0);
    Queue(port, kMessageNext, kEffectPan, 0, pan, 0);
    Queue(port, kMessageEffect, kEffectStart, 0, index, tag, velocity, 0);
}

void CSound::SE_Play(int port, int program, int index, int volume, int tag) {
    SE_Play(port, program, index, 64, 127, volume, tag);
}

void CSound::SE_Play(int port, int program, int index, int tag) { SE_Play(port, program, index, 127, tag); }

void CSound::SE_Play(int port, int number, int tag) {
    // The number is not checked: -1, which GetSeNo() gives for a missing effect, must be sorted
    // out by the caller.
    const SND_SE_INF& info = GetSeInfTbl()[number];
    SE_Play(port, info.program, info.index, info.volume, tag);
}

static void QueueChange(int port, int program, EffectChange change, int index, int tag, int value) {
    QueueProgram(port, program);
    Queue(port, kMessageEffect, change, 0, index, tag, value, 0);
}

void CSound::SE_SetVol(int port, int program, int index, int volume, int tag) {
    QueueChange(port, program, kEffectVolume, index, tag, volume);
}

void CSound::SE_SetPan(int port, int program, int index, int pan, int tag) {
    QueueChange(port, program, kEffectPan, index, tag, pan);
}

void CSound::SE_SetPan(int port, int number, int pan, int tag) {
    const SND_SE_INF& info = GetSeInfTbl()[number];
    SE_SetPan(port, info.program, info.index, pan, tag);
}

void CSound::SE_Stop(int port, int program, int index, int tag) {
    // A stop is a start message with 0 in the place where SE_Play() puts the velocity.
    QueueChange(port, program, kEffectStart, index, tag, 0);
}

void CSound::Step() {
    for (int port = 0; port < static_cast<int>(std::size(fades)); port++) StepFade(port);
    for (int port = kFirstEffectPort; port < kFirstEffectPort + kEffectPorts; port++) SendStream(port);
}

// The game's link to the sound driver: banks and sequences from sound packs, and playing them.
//
// A sequence is named by its port and its place among those that its pack brought, an effect by its port, program and
// index, and by a tag that tells copies of it apart: stopping or changing one takes the tag that started it.
// Sequence commands act at once. Effects are only noted; Step() hands them to the driver in their order.

#pragma once

#include "platform/reader.h"

// Where sounds play, each port with a bank of its own.
enum SoundPort {
    kMusicPort = 0,
    kAmbientPort = 1,
    kPlacePort = 10,  // what only one place has: its things, its monsters
    kVoicePort = 11,
    kSpecialPort = 12,
    kMenuPort = 13,
    kStepPort = 14,     // steps, doors, boxes
    kElementPort = 15,  // fire, water and weather
};

inline constexpr int kMaxSequences = 10;  // of a slot
inline constexpr int kFullEffectVolume = 256;

// A line of the sequence table.
struct SND_SQ_INF {
    char name[12];  // 9 characters, filled up with zeros
    int volume;     // 0 to 127
};

// A line of the sound effect table; its place is the effect's number in the driver.
struct SND_SE_INF {
    int8_t program;
    int8_t index;
    int16_t volume;
};

// What a letter of bank names stands for: a bank, and the sequences that came with it. Addresses are the driver's.
struct SND_BANK_SLOT {
    int header = 0;  // 0: no bank
    int sequence[kMaxSequences] = {};
    const SND_SQ_INF* sequenceInfo[kMaxSequences] = {};
    int sequences = 0;
};

class CSound {
public:
    // Reverb modes and depths of both cores.
    void Init(int mode0, int mode1, int depth0, int depth1);
    // Music sounds on core 0, all else on core 1. Mode 0 is no reverb; the depth goes to 127.
    void SetReverb(int core, int mode, int depth);
    void SetStereoMode(int stereo);
    void StopVoice(int core);

    // Loads all banks and sequences that the pack's list names; what can't be loaded is reported and stays silent.
    int LoadSoundFileFromPack(const char* listName, Bytes pack);
    // The tables. Each reads a text file by way of the buffer, and gives its size.
    int LoadSeInf(const char* path, Bytes buffer);
    int LoadSqInf(const char* path, Bytes buffer);
    // The first line of the effect table with both; -1: none.
    int GetSeNo(int program, int index) const;
    const SND_SE_INF* GetSeInfTbl() const;
    // Eight, in the order of their letters. The sequences of ports 0, 1 and 2 are in slots 0, 2 and 4.
    SND_BANK_SLOT* GetMidiState() const;
    // The line of a port's sequence; null: there is no such sequence.
    const SND_SQ_INF* GetSequenceInfo(int port, int sequence) const;

    // From the beginning, at the sequence's own volume or the given one.
    void SQ_Play(int port, int sequence);
    void SQ_Play(int port, int sequence, int volume);
    // On from where it stopped.
    void SQ_RePlay(int port);
    // Both for any port.
    void Stop(int port);
    void SetVol(int port, int volume);
    // Lets the port's volume run to the target, a rate a frame. Rate 0 never ends.
    void Fade(int port, float rate, int target);

    // Volumes, pans (64: the middle) and velocities are 0 to 127.
    void SE_Play(int port, int program, int index, int pan, int velocity, int volume, int tag);
    void SE_Play(int port, int program, int index, int volume, int tag);
    void SE_Play(int port, int program, int index, int tag);
    void SE_Play(int port, int number, int tag);  // by its line in the effect table
    void SE_SetVol(int port, int program, int index, int volume, int tag);
    void SE_SetPan(int port, int program, int index, int pan, int tag);
    void SE_SetPan(int port, int number, int pan, int tag);
    void SE_Stop(int port, int program, int index, int tag);

    // Once a frame.
    void Step();
};
extern CSound CSnd;

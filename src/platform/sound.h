// The sound driver, as the game sees it: memory of its own, commands, and streams of effect messages.
//
// Addresses are offsets into the driver's memory; 0 is none. Banks keep their wave data in areas of a sound memory that
// are as large as the data is. Everything here belongs to the game's thread and is complete on return; whoever renders
// (sound_mixer.h) is never waited for. Port 0 sounds on core 0, all others on core 1.

#pragma once

#include "platform/reader.h"

inline constexpr int kSequencePorts = 3;  // ports 0, 1 and 2
inline constexpr int kFirstEffectPort = 10;
inline constexpr int kEffectPorts = 6;
inline constexpr int kSoundAreas = 8;

// Room in the driver's memory. 0: there is none.
int sceSifAllocIopHeap(int size);
void sceSifFreeIopHeap(int address);
// Copies into the driver's memory; a stream of effect messages is played at once. False: it doesn't fit there.
bool ezTransToIOP(int address, ConstBytes data);

// Most are meant for a port, whose number is added to the code.
enum SoundCommand {
    kSoundPlay = 0x00,  // a sequence: from its beginning after kSoundRewind, else on from where it stopped
    kSoundStop = 0x20,  // a sequence, or all effects of the port
    kSoundRewind = 0x30,
    kSoundSelect = 0x40,       // the sequence at an address
    kSoundVolume = 0xB0,       // of the port; full are 127 for sequences and 256 for effects
    kSoundOutput = 0xC0,       // 1: stereo, 0: mono; without a port
    kSoundPlays = 0x8090,      // answers: not 0 while the port's sequence plays
    kSoundGetVolume = 0x80E0,  // answers
    kSoundStreams = 0x8010,    // answers: the address of the effect ports' streams; without a port
};
// Returns the answer, or the argument where a command has none.
int ezMidi(int command, int argument);

// The port's bank from now on. Ports whose bank is damaged stay silent.
struct SND_BANK_REQ {
    int header = 0;  // address; 0: no bank
    int waves = 0;   // address, while they are stored
    int waveSize = 0;
    int area = 0;  // of sound memory
};
enum SoundBankCommand {
    kSoundAttachBank = 0x9050,  // plus the port: it plays with this bank from now on
    kSoundStoreWaves = 0x9070,  // takes the wave data into sound memory
};
void ezMidi(int command, const SND_BANK_REQ& bank);

// A stream, one for each effect port: its messages take effect in their order.
struct SND_STREAM {
    int capacity = sizeof(SND_STREAM);
    int used = 0;  // bytes of messages
    std::byte messages[504] = {};
};
enum SoundMessage {
    kMessageProgram = 0xC0,  // program: of all messages behind it
    kMessageNext = 0xF9,     // kEffectVolume or kEffectPan, 0, value, 0: for the next start
    kMessageEffect = 0xFD,   // a change, 0, index, tag, value, 0
};
enum EffectChange {
    kEffectVolume = 0x00,
    kEffectPan = 0x01,
    kEffectStart = 0x10,  // with a velocity; 0 stops the effect
};

// Reverb of a core: mode 0 is none; of the depth, 16 bits with a sign count.
void sceSdSetReverb(int core, int mode, int depth);
// Lets go of all keys of a core.
void sceSdKeyOff(int core);

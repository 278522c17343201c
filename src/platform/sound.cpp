/*
 * Takes commands, bank requests and effect messages for a sound driver and turns them into tasks
 * for the thread that renders. One array serves as the driver's memory: heap addresses are offsets
 * into it, and ezTransToIOP() copies data there. For a bank, the waves must be stored in a sound
 * area before the header is attached to a port. A sequence port then needs select, rewind and
 * play, while effect ports get messages, which are played as soon as they are copied into the
 * stream area. `ports` holds the callers' view; the mixer has its own, which follows when the
 * tasks run.
 */
#include "platform/sound.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <map>
#include <memory>
#include <vector>

#include "platform/sound_mixer.h"

static constexpr int kMemorySize = 16 << 20;
// Not 0, since address 0 means failure to those who allocate.
static constexpr int kStreamArea = 0x100;  // where the streams lie; the heap begins behind them
static constexpr int kHeapStart = kStreamArea + kEffectPorts * static_cast<int>(sizeof(SND_STREAM));
alignas(16) static std::byte driverMemory[kMemorySize];
// The allocator relies on the map being sorted by address.
static std::map<int, int> heapBlocks;  // sizes by address

static std::vector<std::byte> soundMemory[kSoundAreas];

struct DriverPort {
    std::shared_ptr<const SoundBank> bank;
    int volume = 0;
    // Of a sequence port.
    int selected = 0;  // address
    // Set by Rewind() and used up by Play(), which builds a new synth only then.
    bool rewound = false;
    bool runs = false;
    std::shared_ptr<CSynth> sequence;  // null: none, or a damaged one
    // Of an effect port, as its messages have set them.
    int program = 0;
    int nextVolume = 127;
    int nextPan = 64;
};
static DriverPort ports[kSoundPorts];
static SoundReverb reverbs[2];

static bool IsEffectPort(int port) { return port >= kFirstEffectPort; }
static int CoreOf(int port) { return port == 0 ? 0 : 1; }

int sceSifAllocIopHeap(int size) {
    // This also keeps kMemorySize - size below from turning negative.
    if (size <= 0 || size > kMemorySize) return 0;
    int address = kHeapStart;
    for (const auto& [start, blockSize] : heapBlocks) {
        // First fit: the first gap that is large enough is taken, otherwise the search goes on
        // behind the block, at the next multiple of 16. A block of 100 bytes at 4096 leads to
        // 4208.
        if (start - address >= size) break;
        address = (start + blockSize + 15) / 16 * 16;
    }
    if (address > kMemorySize - size) return 0;
    heapBlocks[address] = size;
    return address;
}

void sceSifFreeIopHeap(int address) { heapBlocks.erase(address); }

static ConstBytes HeapBlock(int address) {
    const auto block = heapBlocks.find(address);
    // Only the exact start of a block finds it; an address inside one, or one that was freed,
    // gives empty data.
    if (block == heapBlocks.end()) return {};
    return ConstBytes(driverMemory).subspan(static_cast<size_t>(address), static_cast<size_t>(block->second));
}

// What the thread that renders has to do.

static void SetSynth(int port, std::shared_ptr<CSynth> synth) {
    // The task holds a share of the synth, so the synth stays alive even if the port lets go of it
    // before the task runs.
    PostSoundTask([port, synth](Mixer& mixer) mutable { mixer.ports[port].SetSynth(synth); });
}

static void SetRunning(int port, bool runs) {
    // Set here at once, so that Plays() can answer without waiting for the mixer.
    ports[port].runs = runs;
    PostSoundTask([port, runs](Mixer& mixer) { mixer.ports[port].runs = runs; });
}

template <typename Action>
static void ForSynth(int port, Action action) {
    PostSoundTask([port, action](Mixer& mixer) {
        // Looked up when the task runs. A port without a synth ignores the action.
        if (CSynth* synth = mixer.ports[port].Synth()) action(*synth);
    });
}

template <typename Action>
static void ForEffects(int port, Action action) {
    // The cast is unchecked: this is for effect ports only, to which AttachBank() gives no other
    // kind of synth.
    ForSynth(port, [action](CSynth& synth) { action(static_cast<CEffectSynth&>(synth)); });
}

// Commands. They get the port's number.

static int Play(int port, int argument) {
    DriverPort& state = ports[port];
    // Without a rewind the old synth stays, so a stopped sequence goes on where it was. A newly
    // selected address has no effect until then either.
    if (state.rewound) {
        const auto synth =
            std::make_shared<CSequenceSynth>(state.bank.get(), reverbs[CoreOf(port)], HeapBlock(state.selected));
        state.sequence = synth->Plays() ? synth : nullptr;
        state.rewound = false;
        SetSynth(port, state.sequence);
    }
    SetRunning(port, true);
    return argument;
}

static int StopPort(int port, int argument) {
    if (IsEffectPort(port)) {
        ForSynth(port, [](CSynth& synth) { synth.ReleaseKeys(); });
    } else {
        SetRunning(port, false);
    }
    return argument;
}

static int Rewind(int port, int argument) {
    ports[port].rewound = true;
    return argument;
}

static int Select(int port, int address) {
    ports[port].selected = address;
    return address;
}

static int SetVolume(int port, int volume) {
    ports[port].volume = volume;
    // Full volume is 256 for effects and 127 for sequences: 64 means 0.25 on an effect port.
    // Negative values are silent, though GetVolume() returns them as they were set.
    const float factor = static_cast<float>(std::max(volume, 0)) / (IsEffectPort(port) ? 256.0f : 127.0f);
    PostSoundTask([port, factor](Mixer& mixer) { mixer.ports[port].volume = factor; });
    return volume;
}

static int SetOutput(int, int stereo) {
    PostSoundTask([stereo](Mixer& mixer) { mixer.stereo = stereo != 0; });
    return stereo;
}

static int Plays(int port, int) { return ports[port].runs && ports[port].sequence ? 1 : 0; }
static int GetVolume(int port, int) { return ports[port].volume; }
static int GetStreams(int, int) { return kStreamArea; }

int ezMidi(int command, int argument) {
    static constexpr struct {
        int code;
        int lastPort;
        int (*run)(int port, int argument);
    } kCommands[] = {
        {kSoundPlay, kSequencePorts - 1, Play},
        {kSoundStop, kSoundPorts - 1, StopPort},
        {kSoundRewind, kSequencePorts - 1, Rewind},
        {kSoundSelect, kSequencePorts - 1, Select},
        {kSoundVolume, kSoundPorts - 1, SetVolume},
        {kSoundOutput, 0, SetOutput},
        {kSoundPlays, kSequencePorts - 1, Plays},
        {kSoundGetVolume, kSoundPorts - 1, GetVolume},
        {kSoundStreams, 0, GetStreams},
    };
    for (const auto& entry : kCommands) {
        // A command is its code plus the port, so kSoundVolume + 2 sets the volume of port 2. The
        // first entry whose range fits wins; the ranges must not overlap.
        const int port = command - entry.code;
        if (port >= 0 && port <= entry.lastPort) return entry.run(port, argument);
    }
    std::printf("The sound driver has no command %#x\n", command);
    return argument;
}

static void StoreWaves(const SND_BANK_REQ& request) {
    // If the block is missing or shorter than `waveSize`, this is empty and the area is left
    // without waves.
    const ConstBytes waves = Reader(HeapBlock(request.waves)).Sub(0, static_cast<size_t>(request.waveSize));
    soundMemory[request.area].assign(waves.begin(), waves.end());
}

static void AttachBank(int port, const SND_BANK_REQ& request) {
    DriverPort& state = ports[port];
    const ConstBytes header = HeapBlock(request.header);
    state.bank = JoinBank(header, soundMemory[request.area]);
    // An empty header isn't reported: it simply leaves the port without a bank.
    if (!header.empty() && !state.bank) std::printf("Damaged sound bank: port %d stays silent\n", port);
    // Plays() returns 0 from here on, until a rewind and a play build a synth with the new bank.
    state.sequence = nullptr;
    const bool hasEffects = IsEffectPort(port) && state.bank;
    SetSynth(port, hasEffects ? std::make_shared<CEffectSynth>(*state.bank, reverbs[CoreOf(port)]) : nullptr);
}

void ezMidi(int command, const SND_BANK_REQ& request) {
    // Checked for both kinds of request, as both use the area as an index.
    if (request.area < 0 || request.area >= kSoundAreas) return;
    const int port = command - kSoundAttachBank;
    if (command == kSoundStoreWaves) {
        StoreWaves(request);
    } else if (port >= 0 && port < kSoundPorts) {
        AttachBank(port, request);
    }
}

// Effects.

static void StartOrStop(int port, const SoundEffect& effect, int velocity) {
    const DriverPort& state = ports[port];
    // Volume and pan are copied now, because later messages may change them before the task runs.
    // A velocity of 0 stops the effect.
    ForEffects(port, [=, volume = state.nextVolume, pan = state.nextPan](CEffectSynth& synth) {
        if (velocity > 0) {
            synth.Start(effect, velocity, volume, pan);
        } else {
            synth.Stop(effect);
        }
    });
}

static void ChangeEffect(int port, const Reader& message) {
    // The program comes from an earlier message, so the order of messages matters.
    const SoundEffect effect{ports[port].program, message.U8(3), message.U8(4)};
    const int value = message.U8(5);
    switch (message.U8(1)) {
        case kEffectVolume: return ForEffects(port, [=](CEffectSynth& synth) { synth.SetVolume(effect, value); });
        case kEffectPan: return ForEffects(port, [=](CEffectSynth& synth) { synth.SetPan(effect, value); });
        case kEffectStart: return StartOrStop(port, effect, value);
    }
}

// Returns the message's size; 0: unknown.
static size_t PlayMessage(int port, const Reader& message) {
    switch (message.U8(0)) {
        case kMessageProgram: ports[port].program = message.U8(1); return 2;
        case kMessageNext:
            (message.U8(1) == kEffectVolume ? ports[port].nextVolume : ports[port].nextPan) = message.U8(3);
            return 5;
        case kMessageEffect: ChangeEffect(port, message); return 7;
    }
    // Without a known size the next message can't be found, so PlayStream() gives up on the rest.
    return 0;
}

static void PlayStream(int port, ConstBytes stream) {
    const size_t used = Reader(stream).U32(offsetof(SND_STREAM, used));
    // If `used` is more than was sent, this is empty and nothing is played. A message cut off at
    // the end reads its missing bytes as 0.
    const Reader messages(Reader(stream).Sub(offsetof(SND_STREAM, messages), used));
    for (size_t offset = 0; offset < messages.Size();) {
        const size_t size = PlayMessage(port, Reader(messages.From(offset)));
        if (size == 0) return;
        offset += size;
    }
}

bool ezTransToIOP(int address, ConstBytes data) {
    if (address <= 0 || address > kMemorySize || data.size() > static_cast<size_t>(kMemorySize - address)) return false;
    std::ranges::copy(data, driverMemory + address);
    const int stream = (address - kStreamArea) / static_cast<int>(sizeof(SND_STREAM));
    // `data` is read as one whole stream, so it has to begin where the stream begins. Only that
    // stream is played, even if the data reaches into the next.
    if (address >= kStreamArea && address < kHeapStart) PlayStream(kFirstEffectPort + stream, data);
    return true;
}

void sceSdSetReverb(int core, int mode, int depth) {
    constexpr float kFull = 0x7FFF;
    // The sign of the depth is dropped: 0x4000 and -0x4000 both give about 0.5. The value is kept
    // for synths built later; the loop tells those that exist.
    reverbs[core] = {mode, static_cast<float>(std::abs(static_cast<int16_t>(depth))) / kFull};
    for (int port = 0; port < kSoundPorts; port++) {
        if (CoreOf(port) != core) continue;
        ForSynth(port, [reverb = reverbs[core]](CSynth& synth) { synth.SetReverb(reverb); });
    }
}

void sceSdKeyOff(int core) {
    for (int port = 0; port < kSoundPorts; port++) {
        // Only keys are released; the ports keep running, and so do their sequences.
        if (CoreOf(port) == core) ForSynth(port, [](CSynth& synth) { synth.ReleaseKeys(); });
    }
}

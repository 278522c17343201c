// Instruments that sound: synthesizers over FluidSynth, each with one bank, for a sequence or for effects.
//
// Synthesizers are made and destroyed by the game's thread, and otherwise belong to the thread that renders. They share
// nothing: playing on one takes no lock and reads no file.

#pragma once

#include <fluidsynth.h>

#include <memory>
#include <vector>

#include "platform/reader.h"

inline constexpr int kSoundRate = 48000;

// A bank, joined from its two halves (soundfont.h).
struct SoundBank {
    std::vector<std::byte> font;
    int number;  // no two have the same
};
// Null: these aren't the halves of one SoundFont. The header may be followed by other data.
std::shared_ptr<const SoundBank> JoinBank(ConstBytes header, ConstBytes body);

struct SoundReverb {
    int mode = 0;     // 0: none
    float level = 0;  // 0 to 1
};

struct SynthDeleter {
    void operator()(fluid_settings_t* settings) const { delete_fluid_settings(settings); }
    void operator()(fluid_synth_t* synth) const { delete_fluid_synth(synth); }
    void operator()(fluid_player_t* player) const { delete_fluid_player(player); }
};

class CSynth {
public:
    // Stays silent without a bank, and with a damaged one, which is reported.
    CSynth(const SoundBank* bank, int channels, const SoundReverb& reverb);
    virtual ~CSynth() = default;
    CSynth(const CSynth&) = delete;
    CSynth& operator=(const CSynth&) = delete;

    virtual void Render(float* left, float* right, int frames);
    void SetReverb(const SoundReverb& reverb);
    // As if all keys were let go: sounds end as their instruments want it.
    void ReleaseKeys();

protected:
    std::unique_ptr<fluid_settings_t, SynthDeleter> settings;
    std::unique_ptr<fluid_synth_t, SynthDeleter> synth;
    int font = -1;
};

// Plays a Standard MIDI File over and over.
class CSequenceSynth final : public CSynth {
public:
    // A damaged or empty file is reported and over at once.
    CSequenceSynth(const SoundBank* bank, const SoundReverb& reverb, ConstBytes sequence);

    void Render(float* left, float* right, int frames) override;
    bool Plays() const { return plays; }

private:
    static constexpr int kBlock = 64;  // what the synthesizer renders at once

    std::unique_ptr<fluid_player_t, SynthDeleter> player;
    bool plays = false;
    float firstBlock[2][kBlock] = {};
    int firstBlockUsed = 0;
};

struct SoundEffect {
    int program = 0;
    int index = 0;
    int tag = 0;
    bool operator==(const SoundEffect&) const = default;
};

// Plays effects, each on a channel of its own, so that its volume, side and end reach it alone.
class CEffectSynth final : public CSynth {
public:
    CEffectSynth(const SoundBank& bank, const SoundReverb& reverb);

    // Volume, pan and velocity are 0 to 127. While all channels sound, the oldest effect gives way.
    void Start(const SoundEffect& effect, int velocity, int volume, int pan);
    // These reach every copy that was started with the same tag.
    void Stop(const SoundEffect& effect);
    void SetVolume(const SoundEffect& effect, int volume);
    void SetPan(const SoundEffect& effect, int pan);

    void Render(float* left, float* right, int frames) override;

private:
    static constexpr int kChannels = 64;

    struct Channel {
        SoundEffect effect;
        uint64_t start = 0;  // counts up; 0: never used
    };

    int TakeChannel();
    template <typename Action>
    void ForCopies(const SoundEffect& effect, Action action);

    Channel channels[kChannels];
    uint64_t starts = 0;
    bool sounds = false;  // else there is nothing to render
};

/*
 * Turns banks, sequences and effects into samples with FluidSynth. JoinBank() puts the two parts
 * of a bank together in memory, and the constructor of CSynth loads the result through callbacks
 * that read from `openFont` instead of a file. On top of that, CSequenceSynth runs a MIDI player
 * that loops, and CEffectSynth gives each started effect a channel, so that volume and pan can be
 * set for it alone.
 */
#include "platform/synth.h"

#include <dlfcn.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string>

#include "platform/soundfont.h"

// FluidSynth opens fonts by name. Fonts are loaded on the game's thread alone, one at a time.
static struct {
    ConstBytes font;
    size_t position;
} openFont;

// The name is ignored: what gets opened is the font that the constructor of CSynth has put into
// `openFont`. The handle only has to be other than null.
static void* OpenFont(const char*) {
    openFont.position = 0;
    return &openFont;
}

// All or nothing: a read past the end fails and leaves the position where it was.
static int ReadFont(void* target, fluid_long_long_t size, void*) {
    const ConstBytes data = Reader(openFont.font).Sub(openFont.position, static_cast<size_t>(size));
    if (size < 0 || data.size() != static_cast<size_t>(size)) return FLUID_FAILED;
    std::memcpy(target, data.data(), data.size());
    openFont.position += data.size();
    return FLUID_OK;
}

// The end itself is a valid position. In a font of 1000 bytes, -8 from SEEK_END leads to 992;
// SEEK_SET takes the offset as it is.
static int SeekFont(void*, fluid_long_long_t offset, int origin) {
    const fluid_long_long_t size = static_cast<fluid_long_long_t>(openFont.font.size());
    if (origin == SEEK_CUR) offset += static_cast<fluid_long_long_t>(openFont.position);
    if (origin == SEEK_END) offset += size;
    if (offset < 0 || offset > size) return FLUID_FAILED;
    openFont.position = static_cast<size_t>(offset);
    return FLUID_OK;
}

static fluid_long_long_t TellFont(void*) { return static_cast<fluid_long_long_t>(openFont.position); }

// Nothing to let go of: the bytes belong to the bank.
static int CloseFont(void*) { return FLUID_OK; }

std::shared_ptr<const SoundBank> JoinBank(ConstBytes header, ConstBytes body) {
    static int banks = 0;
    const SoundFont::SampleData samples = SoundFont::FindSampleData(header);
    const size_t fileSize = Reader(header).U32(SoundFont::kRiffSize) + SoundFont::kChunkHeader;
    // Together with the next check this keeps the cuts below in range: samples.offset <=
    // headerSize <= header.size(). For example, a RIFF size of 1292 means a file of 1300 bytes;
    // with a body of 1000, the header must have at least 300. With the samples at 100, the font
    // becomes header bytes 0 to 99, the body, then header bytes 100 to 299. What the header has
    // beyond 300 is left out.
    if (samples.offset == 0 || samples.size != body.size() || fileSize < samples.offset + body.size()) return nullptr;
    const size_t headerSize = fileSize - body.size();
    if (headerSize > header.size()) return nullptr;

    auto bank = std::make_shared<SoundBank>();
    bank->number = ++banks;
    bank->font.reserve(fileSize);
    const auto append = [&](ConstBytes part) { bank->font.insert(bank->font.end(), part.begin(), part.end()); };
    append(header.first(samples.offset));
    append(body);
    append(header.first(headerSize).subspan(samples.offset));
    return bank;
}

// FluidSynth loads samples on as many threads as there are cores, if it was built with OpenMP. Waiting for them takes a
// hundred times as long as loading a bank.
static void LoadOnThisThreadAlone() {
    // Looked up at run time, so that the program also links and runs without OpenMP.
    void* const setThreads = dlsym(RTLD_DEFAULT, "omp_set_num_threads");
    if (setThreads) reinterpret_cast<void (*)(int)>(setThreads)(1);
}

static fluid_settings_t* MakeSettings(int channels) {
    // What it has to say about damaged files, this file says in one line.
    for (int level = FLUID_PANIC; level < LAST_LOG_LEVEL; level++) fluid_set_log_function(level, nullptr, nullptr);
    fluid_settings_t* settings = new_fluid_settings();
    fluid_settings_setnum(settings, "synth.sample-rate", kSoundRate);
    fluid_settings_setnum(settings, "synth.gain", 0.8);
    fluid_settings_setint(settings, "synth.midi-channels", channels);
    fluid_settings_setint(settings, "synth.polyphony", 64);
    fluid_settings_setint(settings, "synth.chorus.active", 0);
    // Without its locks, FluidSynth relies on calls to one synthesizer never overlapping.
    fluid_settings_setint(settings, "synth.threadsafe-api", 0);
    // Otherwise the player would reset the synthesizer between songs and lose the controllers that
    // CSequenceSynth sets.
    fluid_settings_setint(settings, "player.reset-synth", 0);
    return settings;
}

CSynth::CSynth(const SoundBank* bank, int channels, const SoundReverb& reverb)
    : settings(MakeSettings(channels)), synth(new_fluid_synth(settings.get())) {
    SetReverb(reverb);
    if (!bank) return;
    fluid_sfloader_t* loader = new_fluid_defsfloader(settings.get());
    fluid_sfloader_set_callbacks(loader, OpenFont, ReadFont, SeekFont, TellFont, CloseFont);
    // The synthesizer owns the loader from here on and asks it before its default one, which would
    // look for a real file.
    fluid_synth_add_sfloader(synth.get(), loader);
    LoadOnThisThreadAlone();
    // A view, not a copy. It is emptied after loading, so that none is left of a bank that may be
    // gone by then.
    openFont.font = bank->font;
    // The name also finds the samples that another synthesizer with the same bank has loaded.
    font = fluid_synth_sfload(synth.get(), ("bank " + std::to_string(bank->number)).c_str(), 1);
    openFont.font = {};
    if (font == FLUID_FAILED) std::printf("Damaged sound bank: its port stays silent\n");
}

void CSynth::Render(float* left, float* right, int frames) {
    fluid_synth_write_float(synth.get(), frames, left, 0, 1, right, 0, 1);
}

void CSynth::SetReverb(const SoundReverb& reverb) {
    // Rooms from small to large, then two with long echoes.
    static constexpr struct {
        double size, damping, width;
    } kRooms[] = {{0.2, 0.3, 0.5},  {0.35, 0.2, 0.6}, {0.5, 0.2, 0.7}, {0.6, 0.2, 0.8},
                  {0.75, 0.1, 0.9}, {0.9, 0.1, 1.0},  {0.8, 0.0, 1.0}, {0.85, 0.0, 1.0}};
    const bool on = reverb.mode > 0 && reverb.level > 0;
    fluid_synth_reverb_on(synth.get(), -1, on);
    if (!on) return;
    // Modes count from 1 and those beyond the table get its last room: mode 3 takes entry 2, mode
    // 12 entry 7. The check above rules out 0 and negative modes, which would index out of bounds.
    const auto& room = kRooms[std::min<size_t>(static_cast<size_t>(reverb.mode), std::size(kRooms)) - 1];
    fluid_synth_set_reverb_group_roomsize(synth.get(), -1, room.size);
    fluid_synth_set_reverb_group_damp(synth.get(), -1, room.damping);
    fluid_synth_set_reverb_group_width(synth.get(), -1, room.width);
    fluid_synth_set_reverb_group_level(synth.get(), -1, reverb.level);
}

// Notes go into their release and fade as the bank says; they aren't cut off.
void CSynth::ReleaseKeys() { fluid_synth_all_notes_off(synth.get(), -1); }

static constexpr int kSequenceChannels = 16;  // the player writes out of bounds with more
static constexpr int kReverbSend = 91;

CSequenceSynth::CSequenceSynth(const SoundBank* bank, const SoundReverb& reverb, ConstBytes sequence)
    : CSynth(bank, kSequenceChannels, reverb), player(new_fluid_player(synth.get())) {
    for (int channel = 0; channel < kSequenceChannels; channel++) {
        fluid_synth_cc(synth.get(), channel, kReverbSend, 127);
        // All channels have the bank's programs; none is for drums.
        fluid_synth_set_channel_type(synth.get(), channel, CHANNEL_TYPE_MELODIC);
    }
    // The player copies the data, so `sequence` needn't outlive this call. The base class has
    // loaded the bank by now, before the first note can ask for it.
    fluid_player_add_mem(player.get(), sequence.data(), sequence.size());
    fluid_player_play(player.get());
    // Only what plays for a block may loop: a file without events would hang the player.
    CSynth::Render(firstBlock[0], firstBlock[1], kBlock);
    // The player reads the file only once it renders, so its status tells nothing before the block
    // above. That block is kept for Render(), or the sequence would lack its beginning.
    plays =
        fluid_player_get_status(player.get()) == FLUID_PLAYER_PLAYING && fluid_player_get_total_ticks(player.get()) > 0;
    if (plays) {
        fluid_player_set_loop(player.get(), -1);
    } else {
        fluid_player_stop(player.get());
        std::printf("Damaged or empty sequence: it stays silent\n");
    }
}

void CSequenceSynth::Render(float* left, float* right, int frames) {
    // What is left of the first block goes out before anything new: with 20 frames left and 512
    // wanted, 20 are copied and 492 rendered. Once it is used up, `first` is 0.
    const int first = std::min(kBlock - firstBlockUsed, frames);
    std::copy_n(firstBlock[0] + firstBlockUsed, first, left);
    std::copy_n(firstBlock[1] + firstBlockUsed, first, right);
    firstBlockUsed += first;
    CSynth::Render(left + first, right + first, frames - first);
}

CEffectSynth::CEffectSynth(const SoundBank& bank, const SoundReverb& reverb) : CSynth(&bank, kChannels, reverb) {
    for (int channel = 0; channel < kChannels; channel++) fluid_synth_cc(synth.get(), channel, kReverbSend, 127);
}

// The controller's loudness is its square; volumes of effects are plain factors. An attenuation in its place would not
// do: the synthesizer ends voices that can't be heard, unless a controller may raise them again.
static void SetChannelVolume(fluid_synth_t* synth, int channel, int volume) {
    constexpr int kVolumeController = 7;
    const float factor = static_cast<float>(std::clamp(volume, 0, 127)) / 127;
    // The root cancels the controller's square: volume 32 is a factor of 0.25, its root 0.5, and
    // the controller becomes 64.
    fluid_synth_cc(synth, channel, kVolumeController, static_cast<int>(std::lround(127 * std::sqrt(factor))));
}

// From -500 to 500.
static float PanOffset(int pan) { return static_cast<float>(std::clamp(pan - 64, -63, 63)) * (500.0f / 63.0f); }

int CEffectSynth::TakeChannel() {
    fluid_voice_t* voices[256] = {};
    fluid_synth_get_voicelist(synth.get(), voices, static_cast<int>(std::size(voices)), -1);
    bool inUse[kChannels] = {};
    for (fluid_voice_t* voice : voices) {
        if (voice) inUse[fluid_voice_get_channel(voice)] = true;
    }
    // Free channels come first, then the earliest start; channels never used have 0 and win among
    // the free ones. With start 5 in use and 7 and 9 free, 7 is taken. The arguments must be
    // references into `channels`, since their addresses give the index.
    const auto older = [&](const Channel& a, const Channel& b) {
        const bool aInUse = inUse[&a - channels], bInUse = inUse[&b - channels];
        return aInUse != bInUse ? bInUse : a.start < b.start;
    };
    return static_cast<int>(std::ranges::min_element(channels, older) - channels);
}

void CEffectSynth::Start(const SoundEffect& effect, int velocity, int volume, int pan) {
    if (font == FLUID_FAILED) return;
    const int channel = TakeChannel();
    // Cuts off what the channel still plays; otherwise the old sound would take on the new
    // effect's volume and pan.
    fluid_synth_all_sounds_off(synth.get(), channel);
    // The record by which Stop(), SetVolume() and SetPan() find the effect. It stays after the
    // sound has ended, until the channel is taken again.
    channels[channel] = {effect, ++starts};
    if (fluid_synth_program_select(synth.get(), channel, font, 0, effect.program) != FLUID_OK) return;
    SetChannelVolume(synth.get(), channel, volume);
    // Volume and pan stay with a channel, so both are set anew before the note starts.
    fluid_synth_set_gen(synth.get(), channel, GEN_PAN, PanOffset(pan));
    fluid_synth_noteon(synth.get(), channel, effect.index, velocity);
    sounds = true;
}

// One effect may sound on several channels at once, and a change reaches all of them. A start of 0
// marks a channel without a record, whose empty effect could otherwise match.
template <typename Action>
void CEffectSynth::ForCopies(const SoundEffect& effect, Action action) {
    for (int i = 0; i < kChannels; i++) {
        if (channels[i].start > 0 && channels[i].effect == effect) action(i);
    }
}

void CEffectSynth::Stop(const SoundEffect& effect) {
    ForCopies(effect, [&](int channel) { fluid_synth_noteoff(synth.get(), channel, effect.index); });
}

void CEffectSynth::SetVolume(const SoundEffect& effect, int volume) {
    ForCopies(effect, [&](int channel) { SetChannelVolume(synth.get(), channel, volume); });
}

// The offset also moves voices that already sound.
void CEffectSynth::SetPan(const SoundEffect& effect, int pan) {
    ForCopies(effect, [&](int channel) { fluid_synth_set_gen(synth.get(), channel, GEN_PAN, PanOffset(pan)); });
}

void CEffectSynth::Render(float* left, float* right, int frames) {
    // Saves the synthesizer's work while nothing can be heard; Start() ends this state.
    if (!sounds) {
        std::fill_n(left, frames, 0.0f);
        std::fill_n(right, frames, 0.0f);
        return;
    }
    CSynth::Render(left, right, frames);
    // An echo goes on when no voice does.
    const auto isQuiet = [](float sample) { return std::abs(sample) < 1e-5f; };
    // Rendering stops only after a whole block without voices in which both sides stay below
    // 0.00001; a single louder sample keeps it going.
    sounds = fluid_synth_get_active_voice_count(synth.get()) > 0 || !std::all_of(left, left + frames, isQuiet) ||
             !std::all_of(right, right + frames, isQuiet);
}

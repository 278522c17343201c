/*
 * Brings what RenderSound() mixes to the audio device, a WAV file or both. Either the device's
 * thread pulls samples through FillDevice(), or a task of the clock renders one field at a time;
 * both paths also hand their samples to WriteWav(). The file's state is shared with the device's
 * thread without a lock, so StartSound() sets it up before the device plays, and EndSound() closes
 * the device before it touches that state.
 */
#include "platform/sound_output.h"

#include <SDL.h>
#include <dlfcn.h>

#include <cmath>
#include <cstdio>
#include <span>
#include <utility>
#include <vector>

#include "platform/clock.h"
#include "platform/sound_mixer.h"
#include "platform/stop.h"

static SDL_AudioDeviceID device = 0;
static std::FILE* wavFile = nullptr;
static uint32_t wavFrames = 0;

static constexpr int kWavFrameSize = 4;  // two channels of 16 bits

// Written twice: at the start with 0 frames, to take up the 44 bytes, and at the end with the true
// sizes. The RIFF size counts the 36 header bytes behind it and the data: 100 frames make 400 and
// 436.
static void WriteWavHeader() {
    struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        uint32_t riffSize = 36 + wavFrames * kWavFrameSize;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        uint32_t formatSize = 16;
        uint16_t format = 1;  // whole numbers
        uint16_t channels = 2;
        uint32_t rate = kSoundRate;
        uint32_t bytesPerSecond = kSoundRate * kWavFrameSize;
        uint16_t frameSize = kWavFrameSize;
        uint16_t bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        uint32_t dataSize = wavFrames * kWavFrameSize;
    } header;
    static_assert(sizeof header == 44);
    std::fseek(wavFile, 0, SEEK_SET);
    std::fwrite(&header, sizeof header, 1, wavFile);
}

static void WriteWav(std::span<const float> samples) {
    if (!wavFile) return;
    std::vector<int16_t> values(samples.size());
    for (size_t i = 0; i < samples.size(); i++) values[i] = static_cast<int16_t>(std::lround(samples[i] * 32767));
    std::fwrite(values.data(), sizeof(int16_t), values.size(), wavFile);
    wavFrames += static_cast<uint32_t>(samples.size() / 2);
}

static void RenderField() {
    const auto framesUntil = [](int64_t blanks) { return blanks * 4004 / 5; };  // 800.8 a field
    // Rounding the running totals, not each field, keeps the sound from drifting off the clock:
    // blanks 1 to 5 give 800, 801, 801, 801 and 801 frames, 4004 in all.
    const int64_t frames = framesUntil(VBlankCount()) - framesUntil(VBlankCount() - 1);
    float samples[2 * 1024];
    const std::span<float> field(samples, static_cast<size_t>(2 * frames));
    RenderSound(field);
    WriteWav(field);
}

static void FillDevice(void*, Uint8* buffer, int size) {
    const std::span<float> samples(reinterpret_cast<float*>(buffer), static_cast<size_t>(size) / sizeof(float));
    RenderSound(samples);
    WriteWav(samples);
}

static void IgnoreAlsaError(const char*, int, const char*, int, const char*, ...) {}

// ALSA writes a page about a missing sound card. What matters of it, SDL_GetError() says.
static void SilenceAlsa() {
    void* const setHandler = dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler");
    if (setHandler) reinterpret_cast<int (*)(decltype(&IgnoreAlsaError))>(setHandler)(IgnoreAlsaError);
}

static bool OpenDevice() {
    SilenceAlsa();
    SDL_AudioSpec wanted{};
    wanted.freq = kSoundRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;  // 11 ms
    wanted.callback = FillDevice;
    // As no changes are allowed, SDL converts for the hardware itself, and FillDevice() can count
    // on stereo floats.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device == 0) std::printf("No sound: %s\n", SDL_GetError());
    return device != 0;
}

void StartSound(bool live, const std::string& wav) {
    if (!wav.empty()) {
        wavFile = std::fopen(wav.c_str(), "wb");
        if (!wavFile) Stop("%s can't be written.\n", wav.c_str());
        WriteWavHeader();
    }
    if (live && OpenDevice()) {
        SDL_PauseAudioDevice(device, 0);
    } else {
        AddFieldTask(RenderField);
    }
}

void EndSound() {
    if (device != 0) SDL_CloseAudioDevice(device);
    device = 0;
    if (!wavFile) return;
    WriteWavHeader();
    // Asked before fclose() ends the stream; fclose() in turn reports what fails while the last
    // bytes are flushed.
    const bool failed = std::ferror(wavFile) != 0;
    if (std::fclose(std::exchange(wavFile, nullptr)) != 0 || failed) Stop("The sound file can't be written.\n");
}

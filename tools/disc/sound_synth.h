// Sounds made from descriptions: a few layers of tones, noise and strings, each with its own course of volume.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

enum class Waveform { Sine, Triangle, Saw, Square, Noise, String, Recording };

// Frequencies are in hertz, or in multiples of a key's; times are in seconds.
struct SoundLayer {
    Waveform waveform = Waveform::Sine;
    std::vector<float> recording;  // at the sound's rate

    float pitch = 0;
    float to = 0;     // where the pitch glides; 0: nowhere
    float glide = 0;  // for how long; 0: to the end
    float level = 1;

    float at = 0;
    float attack = 0.002f;
    float hold = 0;   // at full volume
    float decay = 0;  // then down by 60 dB; 0: it stays

    float low = 0;  // passes what is lower, softened by 12 dB an octave; 0: all
    float high = 0;
    float band = 0;   // passes what is near
    float width = 1;  // of the band, as a share of it

    float vibrato = 0;  // in semitones
    float tremolo = 0;  // 0 to 1
    float rate = 5;     // of both
    float wander = 0;   // lets volume, band and pitch drift: 0 to 1
    float drift = 1;    // seconds from one turn to the next

    float ratio = 0;  // a second sine of so many times the pitch that bends the first
    float bend = 1;   // how far; it follows the volume

    float times = 1;  // repeats
    float every = 0;
    float spread = 0;  // makes repeats irregular: 0 to 1
};

// Adds the layer to what is there. Frequencies are multiplied by `unit`. The same seed gives the same sound.
void RenderLayer(std::vector<float>& sound, const SoundLayer& layer, int rate, float unit, uint32_t seed);

// Makes the end run into `start` without a seam.
void CloseLoop(std::vector<float>& sound, size_t start);

// 16-bit sound from a WAV file, both sides mixed, at another rate. Throws SourceError.
std::vector<float> ReadWav(const std::filesystem::path& file, int rate);

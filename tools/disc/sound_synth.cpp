/*
 * Adds layers of sound to a buffer, frame by frame. RenderLayer spreads a layer's repeats over the
 * buffer, and RenderOnce makes one of them: a wave, noise, string or recording runs through up to
 * three filters and is scaled by volume. Generators and filters keep state between frames, so each
 * repeat gets its own, and the seed decides what is random. CloseLoop and ReadWav stand apart: one
 * blends a finished sound into a loop, the other reads recordings at the rate wanted.
 */
#include "disc/sound_synth.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "disc/source.h"
#include "platform/reader.h"

static constexpr float kTurn = 2 * std::numbers::pi_v<float>;

namespace {

class CNoise {
public:
    explicit CNoise(uint32_t seed) : state(seed * 2654435761u + 1) {}
    // -1 to 1.
    float Next() {
        state = state * 1664525 + 1013904223;
        return static_cast<float>(static_cast<int32_t>(state)) / 2147483648.0f;
    }

private:
    uint32_t state;
};

// Runs smoothly from one random value to the next.
class CDrift {
public:
    CDrift(uint32_t seed, float framesPerTurn) : noise(seed), step(1 / std::max(framesPerTurn, 1.0f)) {}
    float Next() {
        position += step;
        // Position starts at 1, so the first call picks a target at once and the drift sets out
        // from 0.
        if (position >= 1) {
            position -= 1;
            from = to;
            to = noise.Next();
        }
        return from + (to - from) * (0.5f - 0.5f * std::cos(position * kTurn / 2));
    }

private:
    CNoise noise;
    float step;
    float position = 1;
    float from = 0;
    float to = 0;
};

// Two poles. Damping below kEven lets the frequency itself ring.
constexpr float kEven = 1.4f;
class CFilter {
public:
    struct Parts {
        float low, band, high;
    };
    Parts Run(float input, float frequency, float damping, int rate) {
        // The tangent grows without bound towards half the rate, so higher frequencies are held at
        // 0.49 of it.
        const float g = std::tan(kTurn / 2 * std::min(frequency / static_cast<float>(rate), 0.49f));
        const float high = (input - (damping + g) * state1 - state2) / (1 + g * (damping + g));
        const float band = g * high + state1;
        const float low = g * band + state2;
        state1 = g * high + band;
        state2 = g * band + low;
        return {low, band, high};
    }

private:
    float state1 = 0, state2 = 0;
};

// A plucked string: a burst of noise that runs round and loses its high part.
class CString {
public:
    CString(float frequency, float decay, int rate, CNoise& noise) {
        constexpr float kSoftening = 0.5f;
        const float period = static_cast<float>(rate) / frequency;
        // A round takes the line, half a frame of softening and an allpass for the rest. At a rate
        // of 44100 and 440 Hz the period is 100.23: 99 frames in the line and 0.73 for the
        // allpass. Taking off 0.1 more keeps that fraction between 0.1 and 1.1, away from 0, where
        // the allpass would have a coefficient of 1.
        const float whole = std::floor(period - kSoftening - 0.1f);
        const float fraction = period - kSoftening - whole;
        allpass = (1 - fraction) / (1 + fraction);
        // Loses 60 dB after frequency * decay rounds: at 100 Hz and 2 seconds, each of 200 rounds
        // multiplies by 10^(-3/200).
        feedback = std::pow(10.0f, -3 / (frequency * std::max(decay, 0.01f)));
        line.resize(static_cast<size_t>(std::max(whole, 1.0f)));
        float smooth = 0, sum = 0;
        for (float& value : line) sum += value = smooth += (noise.Next() - smooth) * 0.5f;
        for (float& value : line) value -= sum / static_cast<float>(line.size());  // or it would hang to one side
    }
    float Next() {
        float& place = line[position];
        position = (position + 1) % line.size();
        const float output = place;
        const float softened = feedback * 0.5f * (output + lastOutput);
        lastOutput = output;
        const float delayed = allpass * (softened - lastDelayed) + lastSoftened;
        lastSoftened = softened;
        lastDelayed = delayed;
        place = delayed;
        return output;
    }

private:
    std::vector<float> line;
    size_t position = 0;
    float allpass, feedback;
    float lastOutput = 0, lastSoftened = 0, lastDelayed = 0;
};

}  // namespace

// Rounds the corner of a saw or square wave at phase 0, so that it has no tones above the sound's rate.
static float Corner(float phase, float step) {
    if (phase < step) {
        const float x = phase / step;
        // Runs from -1 to 0, and the other side from 0 to 1, so that the saw meets itself at 0
        // instead of jumping from 1 to -1.
        return x + x - x * x - 1;
    }
    if (phase > 1 - step) {
        const float x = (phase - 1) / step;
        return x * x + x + x + 1;
    }
    return 0;
}

static float Wave(Waveform waveform, float phase, float step, float bend) {
    phase -= std::floor(phase);
    const auto saw = [=](float p) { return 2 * p - 1 - Corner(p, step); };
    switch (waveform) {
        case Waveform::Triangle: return 4 * std::abs(phase - 0.5f) - 1;
        case Waveform::Saw: return saw(phase);
        // Two saws half a turn apart: at phase 0.25 they are -0.5 and 0.5, which gives -0.7, and
        // at 0.75 it is 0.7.
        case Waveform::Square: return (saw(phase) - saw(phase < 0.5f ? phase + 0.5f : phase - 0.5f)) * 0.7f;
        default: return std::sin(kTurn * phase + bend);
    }
}

static float Volume(const SoundLayer& layer, float time) {
    if (time < layer.attack) return time / layer.attack;
    const float falling = time - layer.attack - layer.hold;
    return layer.decay <= 0 || falling <= 0 ? 1 : std::pow(10.0f, -3 * falling / layer.decay);
}

static void RenderOnce(std::span<float> sound, const SoundLayer& layer, int rate, float unit, uint32_t seed) {
    const float second = static_cast<float>(rate);
    const float pitch = layer.pitch * unit;
    const float glideTime = layer.glide > 0 ? layer.glide : static_cast<float>(sound.size()) / second;
    CNoise noise(seed);
    CDrift drift(seed + 1, layer.drift * second);
    // Built for other waveforms too, and its burst comes from `noise`: leaving it out would change
    // what a noise layer draws. The floor of 20 Hz bounds the line for layers without a pitch.
    CString string(std::max(pitch, 20.0f), layer.decay, rate, noise);
    CFilter low, high, band;
    float phase = 0, bendPhase = 0;
    for (size_t i = 0; i < sound.size(); i++) {
        const float time = static_cast<float>(i) / second;
        float volume = layer.waveform == Waveform::String ? std::min(1.0f, time / layer.attack) : Volume(layer, time);
        // Past the attack this volume doesn't rise again, so the rest would be next to silent:
        // with a decay of 1.5 it ends 2 seconds into the fall.
        if (volume < 1e-4f && time > layer.attack) return;
        const float wandering = layer.wander > 0 ? layer.wander * drift.Next() : 0;
        const float swing = std::sin(kTurn * layer.rate * time);

        float frequency = pitch * std::exp2(layer.vibrato * swing / 12 + 0.1f * wandering);
        // Glides by equal ratios: from 100 to 400 Hz it passes 200 halfway. `unit` is in `pitch`
        // already, so the ratio leaves it out.
        if (layer.to > 0) frequency *= std::pow(layer.to / layer.pitch, std::min(time / glideTime, 1.0f));
        const float step = frequency / second;
        phase += step;
        bendPhase += step * layer.ratio;

        float value = 0;
        switch (layer.waveform) {
            case Waveform::Noise: value = noise.Next(); break;
            // Tuned when it was built, so glide, vibrato and the drift of pitch don't reach it.
            case Waveform::String: value = string.Next(); break;
            case Waveform::Recording: value = i < layer.recording.size() ? layer.recording[i] : 0; break;
            default: {
                const float bend = layer.ratio > 0 ? layer.bend * volume * std::sin(kTurn * bendPhase) : 0;
                value = Wave(layer.waveform, phase, step, bend);
            }
        }
        if (layer.low > 0) value = low.Run(value, layer.low * unit, kEven, rate).low;
        if (layer.high > 0) value = high.Run(value, layer.high * unit, kEven, rate).high;
        if (layer.band > 0) {
            const float middle = layer.band * unit * std::exp2(wandering);
            // The band output peaks at 1 / damping, so multiplying by the width keeps narrow bands
            // from being louder at their middle.
            value = layer.width * band.Run(value, middle, layer.width, rate).band;
        }
        volume *= (1 + 0.8f * wandering) * (1 - layer.tremolo * (0.5f + 0.5f * swing));
        sound[i] += value * volume * layer.level;
    }
}

void RenderLayer(std::vector<float>& sound, const SoundLayer& layer, int rate, float unit, uint32_t seed) {
    CNoise spread(seed + 7);
    for (int i = 0; i < static_cast<int>(layer.times); i++) {
        const float shift = i == 0 ? 0 : layer.spread * layer.every * 0.5f * spread.Next();
        const float start = (layer.at + layer.every * static_cast<float>(i) + shift) * static_cast<float>(rate);
        if (start < 0 || start >= static_cast<float>(sound.size())) continue;
        SoundLayer once = layer;
        once.level *= 1 + 0.5f * layer.spread * spread.Next();
        once.pitch *= 1 + 0.1f * layer.spread * spread.Next();
        // RenderOnce uses its seed and the next one, so steps of 16 keep the repeats apart.
        RenderOnce(std::span(sound).subspan(static_cast<size_t>(start)), once, rate, unit,
                   seed + 16 * static_cast<uint32_t>(i));
    }
}

void CloseLoop(std::vector<float>& sound, size_t start) {
    // What leads up to the start takes over while the end fades.
    const size_t length = std::min(start, (sound.size() - start) / 2);
    // Of 1000 frames with the start at 800, length is 100: frames 900 to 999 blend with 700 to
    // 799. Taking at most half the loop keeps the fade clear of its beginning, and a start of 0
    // changes nothing.
    const std::span<float> end = std::span(sound).last(length);
    const std::span<const float> lead = std::span(sound).subspan(start - length, length);
    // Tones in step add up, noises don't: the loudness stays for both.
    double product = 0, endPower = 1e-9, leadPower = 1e-9;
    for (size_t i = 0; i < length; i++) {
        product += end[i] * lead[i];
        endPower += end[i] * end[i];
        leadPower += lead[i] * lead[i];
    }
    const float likeness = std::max(0.0f, static_cast<float>(product / std::sqrt(endPower * leadPower)));
    for (size_t i = 0; i < length; i++) {
        const float in = (static_cast<float>(i) + 0.5f) / static_cast<float>(length);
        const float out = 1 - in;
        // With a likeness of 1 the divisor is 1; with 0 it is 0.71 in the middle, which makes up
        // for the loss of power.
        end[i] = (end[i] * out + lead[i] * in) / std::sqrt(in * in + out * out + 2 * in * out * likeness);
    }
}

std::vector<float> ReadWav(const std::filesystem::path& file, int rate) {
    const ByteVector contents = ReadSource(file);
    const Reader wav(contents);
    size_t channels = 0, wavRate = 0;
    // Chunks begin behind the 12 bytes of the file's head and are padded to an even size: after
    // one of 5 bytes the next begins 8 + 6 further on.
    for (size_t chunk = 12; wav.Text(0, 4) == "RIFF" && wav.Has(chunk, 8);
         chunk += 8 + (wav.U32(chunk + 4) + 1) / 2 * 2) {
        if (wav.Text(chunk, 4) == "fmt " && wav.U16(chunk + 8) == 1 && wav.U16(chunk + 22) == 16) {
            channels = wav.U16(chunk + 10);
            wavRate = wav.U32(chunk + 12);
        }
        if (wav.Text(chunk, 4) != "data" || channels == 0 || wavRate == 0) continue;
        const size_t frames = std::min<size_t>(wav.U32(chunk + 4), contents.size() - chunk - 8) / (2 * channels);
        const auto frame = [&](size_t index) {
            float sum = 0;
            for (size_t c = 0; c < channels; c++)
                sum += wav.S16(chunk + 8 + 2 * (std::min(index, frames - 1) * channels + c));
            return sum / (32768.0f * static_cast<float>(channels));
        };
        std::vector<float> sound(frames * static_cast<size_t>(rate) / wavRate);
        for (size_t i = 0; i < sound.size(); i++) {
            // From 22050 to 44100, frame 3 lies at 1.5: half of frame 1 and half of frame 2. Past
            // the end `frame` repeats the last one.
            const double place = static_cast<double>(i) * static_cast<double>(wavRate) / rate;
            const size_t index = static_cast<size_t>(place);
            const float share = static_cast<float>(place - static_cast<double>(index));
            sound[i] = frame(index) * (1 - share) + frame(index + 1) * share;
        }
        return sound;
    }
    throw SourceError(file, "isn't a WAV file with 16 bits a sample");
}

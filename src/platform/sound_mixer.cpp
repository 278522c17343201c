#include "platform/sound_mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

static constexpr int kMostFrames = 1024;  // rendered at once

void CMixerPort::SetSynth(std::shared_ptr<CSynth>& newSynth) {
    if (current.synth) std::swap(leaving, current);  // or what is leaving already goes on doing so
    std::swap(current.synth, newSynth);
    current.gain = volume;
    runs = true;
}

void CMixerPort::Part::Mix(float target, float* left, float* right, int frames) {
    constexpr float kStep = 1.0f / 256;  // a sample
    if (!synth) return;
    float synthLeft[kMostFrames], synthRight[kMostFrames];
    synth->Render(synthLeft, synthRight, frames);
    for (int i = 0; i < frames; i++) {
        gain += std::clamp(target - gain, -kStep, kStep);
        left[i] += synthLeft[i] * gain;
        right[i] += synthRight[i] * gain;
    }
}

void CMixerPort::Mix(float* left, float* right, int frames) {
    if (runs || current.gain > 0) current.Mix(runs ? volume : 0, left, right, frames);
    if (leaving.gain > 0) leaving.Mix(0, left, right, frames);
}

// Tasks are a list. The thread that renders goes along it and only moves `lastDone`; the game's thread adds at the end,
// destroys what finished tasks keep, and takes them from the start for new ones.
static constinit CSoundTask firstTask;
static constinit CSoundTask* oldestTask = &firstTask;
static constinit CSoundTask* lastCleared = &firstTask;
static constinit CSoundTask* newestTask = &firstTask;
static constinit std::atomic<CSoundTask*> lastDone = &firstTask;

CSoundTask* NewSoundTask() {
    CSoundTask* const last = lastDone.load(std::memory_order_acquire);
    while (lastCleared != last) {
        lastCleared = lastCleared->next.load(std::memory_order_relaxed);
        lastCleared->Clear();
    }
    if (oldestTask == last) return new CSoundTask;
    return std::exchange(oldestTask, oldestTask->next.load(std::memory_order_relaxed));
}

void SendSoundTask(CSoundTask* task) {
    task->next.store(nullptr, std::memory_order_relaxed);
    newestTask->next.store(task, std::memory_order_release);
    newestTask = task;
}

static void RunSoundTasks(Mixer& mixer) {
    CSoundTask* last = lastDone.load(std::memory_order_relaxed);
    while (CSoundTask* const task = last->next.load(std::memory_order_acquire)) {
        task->Run(mixer);
        lastDone.store(task, std::memory_order_release);
        last = task;
    }
}

// Straight up to 0.8 and bent above, so that many loud sounds at once don't crackle.
static float Limit(float sample) {
    constexpr float kStraight = 0.8f;
    const float over = std::abs(sample) - kStraight;
    if (over <= 0) return sample;
    return std::copysign(kStraight + (1 - kStraight) * std::tanh(over / (1 - kStraight)), sample);
}

void RenderSound(std::span<float> samples) {
    static Mixer& mixer = *new Mixer;  // for good: the audio device may still ask while the program ends
    RunSoundTasks(mixer);
    while (samples.size() >= 2) {
        float left[kMostFrames] = {}, right[kMostFrames] = {};
        const int frames = static_cast<int>(std::min<size_t>(samples.size() / 2, kMostFrames));
        for (CMixerPort& port : mixer.ports) port.Mix(left, right, frames);
        for (int i = 0; i < frames; i++) {
            const float middle = (left[i] + right[i]) / 2;
            samples[2 * i] = Limit(mixer.stereo ? left[i] : middle);
            samples[2 * i + 1] = Limit(mixer.stereo ? right[i] : middle);
        }
        samples = samples.subspan(2 * static_cast<size_t>(frames));
    }
}

#include "platform/sound_mixer.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <utility>

static constexpr int kMostFrames = 1024;  // rendered at once

void CMixerPort::SetSynth(std::shared_ptr<CSynth>& newSynth) {
    std::swap(leaving.synth, newSynth);
    std::swap(leaving.synth, current.synth);
    leaving.gain = std::exchange(current.gain, volume);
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

// The posted tasks are a list. The game's thread adds at its end and destroys what has been carried out; the other
// thread only moves `lastDone` along.
struct SoundTask {
    std::function<void(Mixer&)> run;
    std::atomic<SoundTask*> next = nullptr;
};
static constinit SoundTask* newestTask = nullptr;
static constinit SoundTask* oldestTask = nullptr;
static constinit std::atomic<SoundTask*> lastDone = nullptr;

static void DestroyDoneTasks() {
    SoundTask* const last = lastDone.load(std::memory_order_acquire);
    while (oldestTask != last) delete std::exchange(oldestTask, oldestTask->next.load(std::memory_order_relaxed));
    last->run = nullptr;
}

void PostSoundTask(std::function<void(Mixer&)> task) {
    if (!newestTask) {
        newestTask = oldestTask = new SoundTask;
        lastDone.store(newestTask, std::memory_order_release);
    }
    DestroyDoneTasks();
    auto* const added = new SoundTask{std::move(task)};
    newestTask->next.store(added, std::memory_order_release);
    newestTask = added;
}

static void RunSoundTasks(Mixer& mixer) {
    SoundTask* last = lastDone.load(std::memory_order_acquire);
    if (!last) return;
    while (SoundTask* task = last->next.load(std::memory_order_acquire)) {
        task->run(mixer);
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

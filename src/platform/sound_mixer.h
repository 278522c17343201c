// Mixes what the driver's ports play.
//
// Two threads meet here. The game's thread posts tasks; whoever renders carries them out in their order before the next
// samples. Neither ever waits for the other. What a task keeps is destroyed on the game's thread. Tasks are used again:
// after the first few, posting takes nothing from the heap.

#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <new>
#include <span>

#include "platform/synth.h"

inline constexpr int kSoundPorts = 16;

// A port and what sounds on it.
class CMixerPort {
public:
    // Plays on it from now on. What played before fades out within some milliseconds. `newSynth` gets what the port no
    // longer needs.
    void SetSynth(std::shared_ptr<CSynth>& newSynth);
    CSynth* Synth() const { return current.synth.get(); }

    // Adds its sound.
    void Mix(float* left, float* right, int frames);

    float volume = 0;  // a factor
    bool runs = true;  // a port that doesn't run goes on later from where it stopped

private:
    struct Part {
        std::shared_ptr<CSynth> synth;
        float gain = 0;  // follows the volume without clicks
        void Mix(float target, float* left, float* right, int frames);
    };
    Part current;
    Part leaving;
};

struct Mixer {
    CMixerPort ports[kSoundPorts];
    bool stereo = true;
};

class CSoundTask {
public:
    constexpr CSoundTask() = default;

    template <typename Action>
    void Set(const Action& action) {
        static_assert(sizeof(Action) <= sizeof storage && alignof(Action) <= alignof(void*));
        new (storage) Action(action);
        run = [](void* place, Mixer& mixer) { (*static_cast<Action*>(place))(mixer); };
        destroy = [](void* place) { static_cast<Action*>(place)->~Action(); };
    }
    void Run(Mixer& mixer) { run(storage, mixer); }
    void Clear() { destroy(storage); }

    std::atomic<CSoundTask*> next = nullptr;

private:
    void (*run)(void* place, Mixer& mixer) = nullptr;
    void (*destroy)(void* place) = nullptr;
    alignas(void*) std::byte storage[48] = {};
};
CSoundTask* NewSoundTask();
void SendSoundTask(CSoundTask* task);

// For the game's thread. An action is called with the mixer.
template <typename Action>
void PostSoundTask(const Action& action) {
    CSoundTask* const task = NewSoundTask();
    task->Set(action);
    SendSoundTask(task);
}

// Left and right samples in turn, within -1 to 1. One thread renders.
void RenderSound(std::span<float> samples);

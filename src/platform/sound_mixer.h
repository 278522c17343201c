// Mixes what the driver's ports play.
//
// Two threads meet here. The game's thread posts tasks; whoever renders carries them out in their order before the next
// samples. Neither ever waits for the other. What a task refers to is destroyed on the game's thread.

#pragma once

#include <functional>
#include <memory>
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

// For the game's thread.
void PostSoundTask(std::function<void(Mixer&)> task);

// Left and right samples in turn, within -1 to 1. One thread renders.
void RenderSound(std::span<float> samples);

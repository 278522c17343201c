// A disc with a few plain sounds, and ways to measure what the game plays.

#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "support/test_disc.h"

// Made from sources, as the demo disc is. `changes` replaces files by their paths, or adds some; an empty one goes.
//   Music 0: "bgm00a.sq" at volume 100: A4 for half a second, A5 for a quarter, a quarter of silence.
//   Set 0: on port 13, effect 0 is a steady tone of 440 Hz, 1 one of 660 Hz, both until stopped; 2 clicks once.
//   Ambient loops 0 and 1 are steady tones at volumes 50 and 100.
class SoundDisc {
public:
    explicit SoundDisc(const std::map<std::string, std::string>& changes = {});
    ~SoundDisc();  // in silence, and with nothing loaded

private:
    std::optional<TestDisc> disc;
};

struct Sound {
    std::vector<float> left;
    std::vector<float> right;

    double Loudness() const;                   // of both sides: the root of the mean square
    double Pitch() const;                      // in hertz, of a plain tone
    Sound Part(double from, double to) const;  // in seconds
    void Append(const Sound& rest);
};

// What plays in the next frames of the game, each with its SndStep().
Sound ListenFrames(int frames);
Sound Listen(double seconds);

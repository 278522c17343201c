// A value over time, through keys.
//
// The curve has no corners and never swings past its keys: where the value turns back or rests, it is level.

#pragma once

#include <array>
#include <cstddef>
#include <vector>

struct MotionCurve {
    using Value = std::array<float, 3>;
    struct Key {
        int frame = 0;
        Value value{};
        bool isEven = false;  // at an even pace until the next key
    };

    // Replaces what was there at that frame.
    void Set(const Key& key);
    // From here on all comes again every `length` frames. To be called last. What turns by half of `round` or more
    // meanwhile goes on the same way: a wheel doesn't roll back.
    void Repeat(int length, float round = 0);
    Value At(int frame) const;

    std::vector<Key> keys;  // by frame

private:
    float Slope(size_t key, size_t part) const;
    float Pace(size_t key, size_t part) const;
};

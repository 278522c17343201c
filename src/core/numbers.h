// Numbers as the whole game uses them: its own random generator, and arithmetic without not-a-number or infinity.

#pragma once

#include <cmath>
#include <cstdint>

// Random numbers that follow from their seed alone. Draws are made in single precision, rounded toward zero.
class CRandom {
public:
    constexpr explicit CRandom(uint32_t seed) : state(seed) {}

    int Draw();          // 0 to 2,147,483,647
    float DrawFloat();   // the same, as far as a float holds it
    int Below(int n);    // 0 to n - 1, never n
    float Percentage();  // 0 up to, never, 100

    uint32_t state;  // as a seed, it goes on from here
};

// One of them serves floors, monsters, items and effects alike.
extern CRandom GameRandom;
int GameRand();
void GameSrand(uint32_t seed);
int RandomBelow(int n);

// Truncates toward zero and saturates; not-a-number is 0.
constexpr int ToInt(float value) {
    if (!(value == value)) return 0;
    if (value >= 2147483648.0f) return INT32_MAX;
    if (value < -2147483648.0f) return INT32_MIN;
    return static_cast<int>(value);
}

// Whether a table of `count` entries has this index.
constexpr bool Within(int index, int count) { return index >= 0 && index < count; }
// The index of what scripts and texts count from 1. 0 and below: none, which is -1.
constexpr int FromOne(int number) { return number > 0 ? number - 1 : -1; }

// 0 when the divisor is 0.
constexpr float SafeDivide(float dividend, float divisor) { return divisor == 0.0f ? 0.0f : dividend / divisor; }

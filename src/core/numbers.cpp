/*
 * Steps one 32-bit state and scales its low 31 bits with whole-number arithmetic that cuts results
 * as single precision would.
 */
#include "core/numbers.h"

#include <algorithm>
#include <bit>

constinit CRandom GameRandom{1};

// What a float keeps of a whole number when it is rounded toward zero.
static uint64_t FloatBits(uint64_t number) {
    // A float keeps 24 bits: 0x7FFFFFFF has 33 leading zeros here, so 7 low bits go and 0x7FFFFF80
    // remains.
    const int lost = std::max(0, 40 - std::countl_zero(number));
    return number >> lost << lost;
}

int CRandom::Draw() {
    state = state * 1103515245u + 12345u;
    return static_cast<int>(state & 0x7FFFFFFF);
}

float CRandom::DrawFloat() { return static_cast<float>(FloatBits(static_cast<uint64_t>(Draw()))); }

int CRandom::Below(int n) {
    // The largest draw is below 2^31 even after cutting, so n = 10 gives at most 9; n of 0 or less
    // gives 0.
    return static_cast<int>(FloatBits(static_cast<uint64_t>(Draw())) * static_cast<uint64_t>(std::max(n, 0)) >> 31);
}

float CRandom::Percentage() {
    return static_cast<float>(FloatBits(FloatBits(static_cast<uint64_t>(Draw())) * 100)) / 2147483648.0f;
}

int GameRand() { return GameRandom.Draw(); }
void GameSrand(uint32_t seed) { GameRandom.state = seed; }
int RandomBelow(int n) { return GameRandom.Below(n); }

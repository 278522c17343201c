#include "core/numbers.h"

static uint32_t randomState = 1;

int GameRand() {
    randomState = randomState * 1103515245u + 12345u;
    return static_cast<int>(randomState & 0x7FFFFFFF);
}

void GameSrand(uint32_t seed) { randomState = seed; }

int RandomBelow(int n) { return static_cast<int>(static_cast<int64_t>(GameRand()) * n >> 31); }

/*
 * Turns the nearest monster's distance into two volumes that add up to 1, moving share a thirtieth
 * per frame so that the tunes fade into each other.
 */
#include "battle/battle_music.h"

#include <algorithm>

#include "sound/ambient.h"
#include "sound/music.h"

static bool isNear = false;
static float share = 0;  // of the battle's tune

void BtBattleMusic_Init() {
    isNear = false;
    share = 0;
}

void BtBattleMusic_Stop() {
    // Without a fight near, the volumes are left as they are.
    if (!isNear) return;
    SndSetBgmVolf(1);
    SndAmbientSetVolf(0);
    BtBattleMusic_Init();
}

void BtBattleMusic_Excg(float distance, float* floorVolume, float* battleVolume) {
    static constexpr float kComes = 100;
    static constexpr float kGoes = 110;
    static constexpr float kMost = 0.9f;
    static constexpr float kStep = 1.0f / 30;
    // Starting at 100 but fading out only from 110 keeps a monster at the border from switching
    // the tunes back and forth. The full share of 0.9 takes 27 frames.
    if (isNear) {
        share += distance < kGoes ? kStep : -kStep;
        // Without the test of distance, the first steps of fading in, also below 0.1, would end it
        // at once.
        if (distance >= kGoes && share < 0.1f) BtBattleMusic_Init();
    } else if (distance <= kComes) {
        isNear = true;
    }
    share = std::clamp(share, 0.0f, kMost);
    *floorVolume = 1 - share;
    *battleVolume = share;
}

// Which sound a number means: the tables behind effects, voices and special sounds.
//
// The general table has all numbers, 0 to 2799. The others take the place of a range of it while they are chosen.

#pragma once

#include <cstdint>
#include <span>

struct SND_SE_INFO {
    int8_t program = -1;  // of the bank on the port; negative: no sound
    int8_t index = -1;
    int8_t port = -1;
    int16_t number = -1;  // its line in the driver's table; -1: none
};

inline constexpr int kEffectIds = 2800;
inline constexpr int kSpecialSounds = 64;

enum EffectRange { kBasicRange = 100, kSetRange = 300, kVoiceRange = 400, kVoiceRangeEnd = 500 };

inline constexpr int kFootsteps = 500;      // one for each foot, then two free numbers
inline constexpr int kFootstepNumbers = 4;  // for each of 16 kinds of ground

// Empty: there is no such table.
std::span<SND_SE_INFO> GeneralEffects();
std::span<SND_SE_INFO> BasicEffects(int table);  // 0: towns, 1: dungeons
std::span<SND_SE_INFO> SetEffects(int table);    // 0 to 99
std::span<SND_SE_INFO> VoiceEffects(int table);  // 0 to 9
std::span<SND_SE_INFO> SpecialEffects();

// Its own volume times a factor, as 0 to 127.
int EffectVolume(const SND_SE_INFO& info, float factor);

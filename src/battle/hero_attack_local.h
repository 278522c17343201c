// What the heroes' attacks have in common.

#pragma once

#include <span>

#include "actors/dungeon_hero.h"
#include "battle/dungeon_services.h"

enum HeroMotion { kOnGuard = 18 };

// Frames of the hero's timeline in which a blow can hit.
struct HitWindow {
    float from, to;
    float rate;  // of the weapon's power
    float radius;
    int attack;
    float push, lift;
};
struct SoundWindow {
    float at;
    int sound;
};
struct TrailWindow {
    float at, width;
    int hold;
    float segFade, fadeRate;
};

inline bool IsWithin(float time, float from, float to) { return from <= time && time <= to; }
// The last frames of a motion.
bool IsAtEnd(int motion, float time, float width = 1);

inline constexpr float kSoundWidth = 0.3f;
// Once for each time that the hero's motion passes there.
void PlaySounds(std::span<const SoundWindow> sounds, float time, float width = kSoundWidth);
void LeaveTrails(std::span<const TrailWindow> trails, float time);

inline int WeaponPower() { return NowWeaponHave.value[kPower]; }
// A place on the weapon; false: it has no such frame.
bool WeaponPoint(const char* frame, Vector& out);
// Hits of this frame, at a place on the weapon.
void PutHits(std::span<const HitWindow> windows, float time, const char* frame, int member);

inline constexpr float kFullGauge = 100;
bool CanTeskStrike();

// Starts an attack, and goes over to another state of it.
void StartAttack(int state);
void EnterState(int state);
// The hero turns toward where the player points.
void TurnInCombo();
// The next blow of a combo.
void NextAttack(int state, float cost, bool turns);
void EndAttack();
void EndChargedAttack();
void EndAttackShortly();

inline bool IsButtonUp() { return !GamePad.On(Session.PadInput_OK); }
inline void WatchButton() {
    if (IsButtonUp()) BtActStatus.released = 1;
}
void ChargeSignal();

// A shot of the hero's weapon, with all that the weapon gives it. False: it has none, or all are in the air.
bool LaunchShot(const Vector& from, const Vector& to, int member, int attack, float rate, int wait);

// Scenes in which the player presses buttons in time: symbols slide along a band, and each is to be pressed while it
// crosses the bright zone.
//
// A script runs the intro, then EBInit(), EBSetMotion(), an EBSetKey() for each symbol, and EBLoop() once a frame until
// it says how it went. Their times are those of the character's motions. EBDraw() shows whatever runs.

#pragma once

#include <span>

class CCharacter;

enum TimedButtonsResult { kButtonsRunning = 0, kButtonsPassed = 1, kButtonsPerfect = 2, kButtonsMissed = -1 };

// As an event starts: nothing runs.
void EBInitialize();

// How fast the symbols slide.
void EBInit(float speed);
// How it ends: with the music fading out, with a fanfare.
void EBFinishSound(int fade, int fanfare);
// The motions that the character plays, one after the other.
void EBSetMotion(CCharacter* chara, std::span<const int> motions);
// At a time of those motions, these buttons. They show only `reveal` (1 far, 5 near) steps ahead; 0: at once.
void EBSetKey(float time, int mask, int reveal);
void EBDebug(int on);  // nothing fails

void EBInitIntro();
int EBIntroLoop();  // 1: it is over
int EBLoop();       // TimedButtonsResult; also 1 when nothing runs
void EBExit();
void EBDraw();

// What ails the hero, and the light that he stands in because of it.

#pragma once

#include "platform/vu0.h"

// 1: the current member has one of these (StatusError, party_status.h).
int StatusErrCheck(int mask);
// Adds one, as far as the others allow.
void BtSetStatusErr(int bit);
// Gives a member life. A number shows how much, over whom one sees.
void HealMember(int member, int amount, float rate);
// Once a frame: poison.
void BtStatusErrStep();
// The colour that the ailments give him; 0: none.
int BtStatusErrColorSet();
extern Vector StatusColor;

// A pulse of light on the hero, for so many frames.
void PulseHeroLight(float frames, float strength, float r, float g, float b);
// Once a frame: pulse and ailments, into CharaMain's own light.
void StepHeroLight();

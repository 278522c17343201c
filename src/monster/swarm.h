// A swarm that clings to the bones of a model: moths on the ferry's sail.

#pragma once

#include "graphics/texture_blocks.h"

class CFrame;

inline constexpr int kBeesOfSwarm = 15;  // a bone
// Whether the monster in that slot is the one with the swarm.
bool HasSwarm(int slot);

void InitBee(CFrame* frame, int count);
void DrawBee(CFrame* frame, int count, float alpha = 128);  // 128: opaque

// A swarm that clings to the bones of a model: moths on the ferry's sail.

#pragma once

class CFrame;

inline constexpr int kSwarmBlock = 70;   // the texture block of its picture
inline constexpr int kBeesOfSwarm = 15;  // a bone
// Whether the monster in that slot is the one with the swarm.
bool HasSwarm(int slot);

void InitBee(CFrame* frame, int count);
void DrawBee(CFrame* frame, int count);

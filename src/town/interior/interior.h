// Inside a house: a small world with its own frame, cameras, people and script.
//
// The town enters it with EditInInit(), once the background reads have brought its files (the scene in slot 0, its
// description in 1, its pictures in 2), and then calls EditInLoop() in place of its own frame. TownMode says through
// which door the hero came, and after leaving through which he went (EdInteriorJumpID).

#pragma once

#include <span>

class CMapParts;

enum InteriorResult { kStaysInside = 0, kLeftHouse = 1, kLeavesTown = 99 };

// The path is that of its files, without an extension.
void EditInInit(float time, const char* path);
int EditInLoop();

// What the room is made of. Nothing while the hero is outside.
std::span<CMapParts> GetInteriorParts();

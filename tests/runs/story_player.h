// What a player does who follows a town's story. Flags tell which scenes have been seen, and which great ones have
// fallen.

#pragma once

#include "runs/player.h"

constexpr int SceneFlag(int map, int scene) { return 1000 + 100 * map + scene; }
constexpr int GreatOneFlag(int dungeon) { return 900 + dungeon; }
bool IsTold(int flag);

// A picture every other second, called each frame. Nobody looks in between.
void GlanceAt(int frame, const std::string& name);

// A scene with its pictures, read without hurry.
Play Watch(std::string name);
// Corvin climbs while the buttons come in time; only then Cross doesn't turn pages.
bool CorvinClimbs();
Play ClimbInOneBreath();

// What is told on a floor, until he has walked there for a moment.
Play ReadBelow(std::string name);
// The great one of the floor to which he goes, with what is told before and after it.
Play FightForIt(std::string name);

// By the map that the menu has, until one may walk there.
Play TravelTo(int map);

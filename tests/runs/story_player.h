// What a player does who follows a town's story. Scenes are told by their flags: 1000, 100 for each town, and their
// number.

#pragma once

#include "platform/vu0.h"
#include "runs/player.h"

bool IsTold(int flag);

// A picture every other second, called each frame. Nobody looks in between.
void GlanceAt(int frame, const std::string& name);

// A scene with its pictures, read without hurry.
Play Watch(std::string name);
// Corvin climbs while the buttons come in time; only then Cross doesn't turn pages.
bool CorvinClimbs();
Play ClimbInOneBreath(const char* picture = nullptr);
// The clock runs fast until the scene comes: it waits for its time of day.
Play PassTimeUntil(int flag, std::string name);

// Up to a house, until its people come out.
Play StepUpTo(int kind, std::string name);
Play Celebrate(int kind, std::string name);

// All that lies below the town, and a town of it. Keys of development: other runs find and build.
Play BuildTheTown();

// Down the town's hole to the board, on which a floor is chosen that the party knows from now on.
struct WayDown {
    float x, z;
    int dungeon, floor;  // from 0
};
Play GoDownTo(WayDown way);
// The same, and on to that floor until a scene there has been told.
Play MeetBelow(WayDown way, int flag, std::string name);

// What waits at the bottom falls by itself in the short runs. With GAME_GREAT_ONES=1, and on the whole journey, the
// party goes down to it by the hole, from a place before that, fights it with what one has by then, and comes home by
// what follows.
extern bool FightsGreatOnes;
Play BeatGreatOne(int dungeon, Vector before, Vector hole);

// By the map that the menu has, until one may walk there.
Play TravelTo(int map);

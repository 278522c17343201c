// Finishes a town as a player must: what lies below comes up, things go into the houses that miss them, houses stand
// where their people wish, who is out is asked, and whole houses have their feast. It takes the days that it takes.

#pragma once

#include "platform/vu0.h"
#include "runs/player.h"

// Onto the ground of a whole house, or up to its edge, until its people come out.
Play ComeBy(int house);

struct Town {
    int map;                               // and its dungeon
    Vector before, hole;                   // the way down, and from where one walks straight into it
    int met = 0;                           // says that somebody on the floor of rest was met. 0: nobody waits there
    Play (*celebrate)(int kind) = ComeBy;  // the feast of a whole house
    Play (*comeBack)() = nullptr;          // from where one may stray
};

// Until all is found, whole, celebrated and where people wish it.
Play FinishTown(const Town& town);

// By the board to a floor, from 0. He has been there before.
Play GoDownTo(const Town& town, int floor);
// Down, what lies on so many floors, and home by the stair.
Play FetchFinds(const Town& town, int floors, bool passesSomeBy = false);
// Whoever is out and wasn't asked yet what they miss.
Play AskEverybody();
// Wherever people live, somebody can look in.
Play LookIntoHouses();
// With what one has by then. Who loses is carried home, and tries again.
Play BeatGreatOne(const Town& town);
// The scene comes by itself, some hour.
Play WaitForScene(int flag);

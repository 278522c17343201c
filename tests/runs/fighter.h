// How somebody fights on the floors of a dungeon: like most people, neither well nor badly.

#pragma once

#include "runs/player.h"

struct Habits {
    bool eats = true;       // and drinks, when he has to
    bool stepsBack = true;  // from whoever is too near to strike well
    bool guards = true;     // when he sees a blow coming: two of three
    int rhythm = 10;        // frames from one of Pell's blows to the next
};
extern Habits PlayerHabits;
// What he sees to between two finds or bouts, while the menu stops time: for runs that do it at once.
extern std::function<void()> LookAfterThings;

// A blow of the member in hand reaches as far.
float ArmOfMember();
// The nearest that is awake and doesn't leave him alone; -1: nobody.
int Menace();

// Whether he sees a blow coming, and what he does then. Some he doesn't see.
bool SeesBlow();
Play Guard();

// Everything that is awake and near, until nothing is.
Play Fight();
// One of them alone, whoever else is about, until it falls or he does.
Play FightOne(int slot);
// The great one of this floor, until one of the two has fallen. What its signs mean stands in great_ones.cpp.
Play FightGreatOne();

// Another member takes over, if he can.
Play ChangeMember(int who);
// Whoever is nearly down lets the one who is best off go on.
Play Relieve();

// What the hero comes to.

#pragma once

struct Vector;

// A door, a mirror or something else that he could open or strike away.
bool StandsAtDoor(const Vector& hero);

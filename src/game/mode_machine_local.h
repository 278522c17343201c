// What the mode machine is made of.

#pragma once

#include "game/mode_machine.h"
#include "game/overlays.h"

struct ModeEntry {
    Mode number;
    OverlayKind overlay;  // the module that holds its code
    void (*init)();
    int (*loop)();                // once a frame; not 0: the mode has ended
    void (*end)(int result);      // chooses the next mode; a map that somebody asked for goes before it
    bool (*isThere)() = nullptr;  // whether the disc has what it needs; null: always
};

// Stops the program for a mode that doesn't exist.
ModeEntry& FindMode(int number);

// Everything before the first mode.
void StartGame();
// The current mode from its start to its end; afterwards `mode` is the next one.
void RunMode();

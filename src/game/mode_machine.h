// The mode machine: what the program is doing as a whole.
//
// One mode runs at a time: a screen or a part of the game. Its initialiser runs once, then its function once a frame
// until that returns something other than 0. The next mode follows from that result, or from the map that somebody
// asked for with MapJump() meanwhile.

#pragma once

enum Mode {
    kModeTitle = 0,
    kModeAttractMovie = 1,
    kModeTown = 2,
    kModeDungeon = 3,
    kModeOpening = 5,
    kModeDevMenu = 7,
    kModeDungeonLoader = 9,
    kModeMemoryCheck = 10,
    kModeSave = 13,
    kModeLanguage = 14,
};

extern int mode;
extern int old_main_mode;  // of the frame before: in an initialiser, the mode that has just ended
extern int mc_mode;        // how the save screen starts: 0 to 3

// Runs the game. Never returns.
[[noreturn]] void GameMain();

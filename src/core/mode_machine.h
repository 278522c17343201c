// The mode machine: what the program is doing as a whole.
//
// One mode runs at a time: a screen or a part of the game. Its initialiser runs once, then its function once a frame
// until that returns something other than 0. The next mode follows from that result, or from the map that somebody
// asked for with MapJump() meanwhile.

#pragma once

#include <string>

struct sceVif1Packet;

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

// One number names every place. Below kMapDungeon: town maps and their interiors.
enum MapNumber {
    kMapNone = -1,
    kMapDungeon = 200,  // and the number of the dungeon
    kMapDungeonEnd = 300,
    kMapOpening = 400,
    kMapTitle = 800,
    kMapAttractMovie = 801,
    kMapSave = 1000,
};

extern int mode;
extern int old_main_mode;        // of the frame before: in an initialiser, the mode that has just ended
extern int MapNo;                // where we are
extern int NextMapNo;            // where somebody wants to go; negative: nowhere
extern int OldMapNo;             // where we came from
extern int StartEventNo;         // what happens on arrival; negative: nothing. The town sets it back
extern int main_select_menu_no;  // for the next mode: a dungeon's number, or for towns 0 a new and 1 a saved game
extern int main_select_padrup;   // 1: chosen with Triangle in the development menu. The town then loads its state
extern int mc_mode;              // how the save screen starts: 0 to 3
extern int DebugMode;            // 1: development menu and keys are there
extern int GameClearFlag;        // 1: the game has been finished once
extern int PolyCount;            // polygons drawn in this frame
extern std::string ModeNotice;   // why the mode chosen last wasn't entered; shown in the development menu

// Appends the drawing registers with which every frame starts.
void SetEnv(sceVif1Packet* packet);

// Runs the game. Never returns.
[[noreturn]] void GameMain();

// Asks for a change of place, which happens when the running mode ends. The event may be -1.
void MapJump(int map, int event);

// Whether play time goes on. It counts vertical blanks, in whatever mode.
void PlayTimeCountFlag(int on);

// The modules on the disc, and what they offer to the game.
//
// A module holds the code of some modes. One at a time is loaded, while its modes run and until another is needed. All
// its state lies in one object, fresh with each load; the pointers below are null while their module isn't loaded.
// Modules call the game's functions by name, like any other code.

#pragma once

#include <string>

// Raise it whenever a class below changes: modules made before are refused.
inline constexpr unsigned kOverlayInterface = 1;

// What TitleLoop() asks for.
enum TitleResult {
    kTitleStays = 0,
    kTitleNewGame = 1,
    kTitleSavedGame = 2,  // SaveData is that game's, and MapJump() was told its place
    kTitleDungeon = 3,
    kTitleAttractMovie = 4,
    kTitleOpening = 5,  // without a new game
};

// "TITLE.BIN". The ...Loop functions run once a frame and end their mode with a result other than 0.
class TitleOverlay {
public:
    virtual void TitleInit() = 0;
    virtual int TitleLoop() = 0;
    virtual void RushInit() = 0;  // the attract movie
    virtual int RushLoop() = 0;
    virtual void OpeningInit() = 0;
    virtual int OpeningLoop() = 0;

protected:
    ~TitleOverlay() = default;
};
extern TitleOverlay* Title;

// "DUN.BIN".
class DungeonOverlay {
public:
    virtual void GameInit() = 0;
    virtual int GameLoop() = 0;
    virtual void LoaderInit() = 0;
    virtual int LoaderLoop() = 0;  // tells MapJump() which dungeon

protected:
    ~DungeonOverlay() = default;
};
extern DungeonOverlay* Dungeon;

// The functions that modules export. Each makes the module's object.
extern "C" TitleOverlay* MakeTitleOverlay();
extern "C" DungeonOverlay* MakeDungeonOverlay();

enum OverlayKind { kNoOverlay, kTitleOverlay, kDungeonOverlay };

// Makes sure that a module is loaded; kNoOverlay keeps whatever is. False: it can't be; the message says why.
bool LoadOverlay(OverlayKind kind, std::string* message);

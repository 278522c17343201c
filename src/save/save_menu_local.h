// What the parts of the save menu share.

#pragma once

#include "menu/drawn_names.h"
#include "menu/menu_files.h"
#include "save/card_access.h"
#include "save/save_menu.h"

enum SaveMenuState {
    kSaveLeaves = 1,
    kChooseCard = 3,
    kCheckCardType = 4,
    kCheckCard = 5,
    kReadOptions = 6,
    kChooseFile = 7,
    kSaveCheck = 8,
    kAskOverwrite = 9,
    kStartSaving = 10,
    kSaved = 11,
    kAskLoad = 12,
    kStartLoading = 13,
    kAlert = 14,
    kNewDirectory = 15,
    kAskNewDirectory = 16,
    kAskFormat = 17,
    kFormatChanged = 18,
    kOtherVersion = 19,
    kAskGameCleared = 22,
    kSaveCleared = 23,
    kClearedSaved = 25,
};

// Messages of the menu's file.
enum SaveMessage {
    kMesChooseCard = 251,
    kMesGameComesNext = 252,
    kMesNoCard = 253,
    kMesGameComesFirst = 254,
    kMesReading = 255,
    kMesNoRoomForFile = 256,
    kMesCardFailed = 257,
    kMesSaved = 262,
    kMesClearedSaved = 263,
    kMesAskOverwrite = 264,
    kMesAskOverwriteByTrial = 265,
    kMesSavingFailed = 266,
    kMesAskFormat = 267,
    kMesAskLoad = 270,
    kMesNoGames = 273,
    kMesLoadingFailed = 274,
    kMesNoRoomForDirectory = 279,
    kMesAskNewDirectory = 280,
    kMesFormattingFailed = 282,
    kMesCardFull = 283,
    kMesAskGameCleared = 298,
    kMesOtherVersion = 299,
};

struct SAVE_MENU {
    SaveMenuMode mode = kSaveMenuLoad;
    SaveMenuState state = kChooseCard;
    int interrupted = -1;  // the state to return to from kOtherVersion
    int cursor = 0;        // a slot while a card is chosen, then a file
    int scrollY = 0;       // of the first file's board
    SaveMenuResult result = kSaveMenuStays;
    bool loaded = false;
    bool saved = false;                       // a game
    SaveMessage cardChoice = kMesChooseCard;  // with what comes next, once the story is told
    SaveMessage alert = kMesCardFailed;
    int frame = 0;  // of the choice of a card, and of the fade at the end
    int textureBlock = 0;
    bool ready = false;  // the pictures have arrived
    CMenuPack pack;
    CTexture* board = nullptr;
    NameGlyphs glyphs;

    bool Loads() const { return mode == kSaveMenuLoad; }
    bool SavesGames() const { return mode == kSaveMenuSave; }
    bool ShowsFiles() const;
};
extern SAVE_MENU SaveMenu;

inline constexpr int kSaveFadeFrames = 33;

// What the item screen's files share: item_screen.cpp (keys and cursor), item_screen_at_hand.cpp, item_screen_use.cpp
// and item_screen_draw.cpp.

#pragma once

#include "menu/menu_files.h"
#include "party/possessions.h"
#include "screens/in_game_menu.h"
#include "screens/items/personal_board.h"

struct ITEM_SCREEN {
    enum Place { kAtHand, kMember, kWeapon, kThirdButton, kBoard, kBeyond, kPlaces };
    enum Phase { kRunning, kEntering, kLeaving, kEffect, kItemList, kQuestion };
    enum Model { kModelLoads, kModelBuilt, kModelShown };

    int place = kBoard;
    int member = 0;
    Phase phase = kEntering;
    int frame = 0;   // since the phase began
    int index = 0;   // at hand, and of what is beyond the bag; on the board its own cursor counts
    int answer = 1;  // of the question: 0 yes
    Model model = kModelLoads;
    int modelFrame = 0;
    int effect = -1;  // the cure that runs
    int effectMessage = 0;
    bool effectOnCell = false;  // the question is about a weapon on the board
    WEAPON_HAVE* target = nullptr;

    // The party holds too much: how many of items, weapons and attachments have to go.
    bool mustThrowAway = false;
    int tooMany[3] = {};

    PERSONAL_BOARD board;
    Bytes modelBuffer;
    float handX = 0, handY = 0;
};
extern ITEM_SCREEN ItemScreen;

WEAPON_HAVE* EquippedWeapon(int member);  // null: none
// What lies where the cursor stands; below 81: nothing.
int ItemUnderCursor();
inline int BeyondPlaces(int page) { return kThrowEntriesOf[page].count; }
inline ITEM_PACK& Bag() { return InGameMenu.status->pack; }

// --- item_screen_at_hand.cpp: between the bag, the hand that carries and the three places at hand. Those that return
// an int return their sound.

bool PutOrTakeAtHand(int place);
bool PutBackAtHand();       // false: there is no place left
void ClearSlot(int place);  // into the bag, as far as there is room
int OneMoreIntoSlot(int place);
int CellToSlot();

// --- item_screen_use.cpp: things are used on members and tools

bool UseOnMember();
int UseOnWeaponInHand();  // the sound
void StartCellCure();
// A tool became another one, or shows another blade: so does the hero's.
void ShowOnHero(int member, int oldNumber, const WEAPON_HAVE& weapon);
// A level melts in what the tool is fitted with: the player is asked first.
void AskForLevel(WEAPON_HAVE* weapon, bool onCell);
void AnswerQuestion();

// The weapon screen's own record: weapon_screen.cpp has its keys, weapon_fitting.cpp those of fittings,
// weapon_screen_draw.cpp its picture.

#pragma once

#include "party/weapon_growth.h"
#include "screens/items/personal_board.h"

struct WEP_MENU {
    static constexpr int kSlots = 10;

    // What the keys work on.
    enum Page {
        kList,
        kCommands,
        kElementPage,
        kAsksLevel,
        kAsksKeepsake,
        kTargets,
        kAsksBecome,
        kTargetValues,
        // Fitting:
        kWeapon,
        kHoles,
        kBoard,
        kValues,
    };
    enum Phase { kRuns, kEnters, kLeaves, kSwings, kScene, kRefuses, kCanLetGo, kAsksLetGo, kCannotLetGo };
    enum Command { kUse, kFit, kChooseElement, kMend, kLevelUp, kBreak, kBecome, kCommandCount };
    enum Models { kLoading, kSettling, kReady };
    enum Tab { kWorth, kElementTab, kAgainst, kTabs };

    Page page = kList;
    Phase phase = kEnters;
    int counter = 0;  // frames of the phase
    int slot = 0;     // the selected weapon
    int member = 0;
    int index = 0;  // on the page: a command, an answer (0 yes, 1 no), a target, a hole
    int element = 0;
    int message = -1;  // of a refusal
    int tab = kWorth, tabRow = 0;
    Command command = kUse;  // whose scene runs
    int target = -1;         // what the weapon becomes
    PERSONAL_BOARD board;

    Models models = kLoading;
    int settled = 0;  // frames
    static constexpr int kRowMiddle = 232, kRowPitch = 214, kModelPitch = 16;
    float rowX = 0;     // of the row of weapons on the screen
    float markerX = 0;  // and of their models in the world
    float swing = 0;    // angle of the weapon that was taken in hand
    float faceX = 0;    // of the current member's portrait, from its place
    float handX = 235, handY = 165;

    bool Fits() const { return page >= kWeapon; }
    WEAPON_HAVE& Weapon() const;
    int TabRows() const { return tab == kWorth ? 6 : tab == kElementTab ? 5 : 10; }
};
extern WEP_MENU WepMenu;

// Commands that the selected weapon allows, as bits.
int NowWeaponStatusValue(const WEAPON_HAVE& weapon);
bool CanBecomeNow(const WEAPON_HAVE& weapon);
// The selected weapon burns with it from now on, or with none if it did before. Or it says why not.
void ChooseWeaponElement(int element);

// --- fitting

void OpenFitting();
void WeaponMenuAttachModeKey();
int FittingHelp(int& name, int& value);  // the message for what is under the cursor

// --- for development, on the second controller

// On the list of weapons. Cross: a level. R1, R2: all that a weapon can do besides; circle: what is good of it.
// Triangle: the best weapon. Square: elements and families of 20, 50, 100, 0.
void ImproveWeapon(WEAPON_HAVE& weapon);
// On the tabs of values, held: right and left change the one under the cursor. Triangle: all that strike are 99. On the
// first line, cross and circle change how much the weapon can take.
void ChangeWeaponValue(WEAPON_HAVE& weapon, int tab, int row);

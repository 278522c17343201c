// The message windows that all menus share.
//
// A screen binds them to its message file when that has arrived, in one of the layouts below. ShowMenuMes() and
// DrawMenuClsMes() are then called once a frame.

#pragma once

#include "script/message_window.h"

// CommonMenuMes2 (message_window.h) is the window of help texts.
extern ClsMes CommonMenuMes1;  // short texts
extern ClsMes CommonMenuMes3;  // long texts
extern ClsMes AtoraNameMes;    // names, in one line

enum MenuMesLayout {
    kMesMainMenu = 0,
    kMesItemChoice = 1,
    kMesShop = 2,
    kMesNameEntry = 3,
    kMesWorldMap = 5,
    kMesDungeonEntrance = 7,
};
void InitMenuMesSet(int layout, ConstBytes messages);

// Opens a message unless the window shows it already; negative: none.
void ShowMenuMes(ClsMes& window, int message);
// The same for a message that inserts system messages or numbers: it opens anew when they change.
void ShowMenuMes(ClsMes& window, int message, std::initializer_list<int> names, int value = 0, int number = 0);
void DrawMenuClsMes(ClsMes* window, int x, int y);
// The help text in its window, at the lower right of most screens.
void DrawMenuHelp(int alpha);

// Puts the text of a window in the middle around x.
void GetMenuCommonPutXY(ClsMes* window, int x);
int GetMenuCommonFontW(int language);

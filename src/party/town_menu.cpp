/*
 * Defines the state shared by towns and menus, initialized before any code runs.
 */
#include "party/town_menu.h"

constinit EDIT_MENU_STATUS EditMenuStatus;
constinit int NowEditMap = 0;
constinit int MenuMapJumpMode = -1;
constinit CDataAlloc2 EdMenuBuffer;

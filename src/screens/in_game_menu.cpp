#include "screens/in_game_menu.h"

#include "core/not_built.h"

constinit IN_GAME_MENU InGameMenu;

void BattleMenuInit(std::span<const int>, int) { NotBuilt("BattleMenuInit"); }
int BattleMenuCursor() { return NotBuilt("BattleMenuCursor", 0); }
void BattleMenuDraw() { NotBuilt("BattleMenuDraw"); }
void ExitBattleMenu() { NotBuilt("ExitBattleMenu"); }
int ToFromSelect(int) { return NotBuilt("ToFromSelect", 1); }
void BackToIcons() { NotBuilt("BackToIcons"); }

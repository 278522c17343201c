// Menus in town, what the party gets there, and the town's notices.
//
// A menu is asked for with EdInitMenu(). EdInitModeFinish() then takes three frames, so that a finished picture lies
// behind it, opens the screen and says which state the town goes to; EdMenuMode() runs it until it is closed, and
// EdExitMenu() gives the controller back.

#pragma once

class CFrameVu1;
class ClsMes;
struct CTexture;
struct PlaceCheck;
struct Vector;

enum TownMenu {
    kNoTownMenu = -1,
    kBuildingMenu = 1,
    kCampMenu = 2,
    kShopMenu = 3,
    kShopMenu2 = 4,
    // Those that scenes open follow: EVENT_MENU.
};

// 1: accepted.
int EdInitMenu(int menu);
// 0: not yet. Else the town's next state (TownState). The picture behind the menu goes into the texture.
int EdInitModeFinish(const CTexture* image);
// Not 0: the menu has been closed.
int EdMenuMode();
void EdExitMenu();
// A message that the player reads page by page. 1: it has been read.
int EdMenuLoop(ClsMes* window);

void EdSetShopNo(int shop);  // before its menu

// Items. Old weapon numbers (1 to 80) are taken, too.
void EdGetItem(int item, int times, int value);  // negative times: once
int EdAddMaxItem(int more);                      // room in the bag: how much there is now
int EdCheckItemOver();                           // 1: more was received than the bag holds
void EdClearItemOverFlag();
int EdCheckItem(int item);     // where the party has it; -1: it hasn't
int EdCheckGetItem(int item);  // 0: there is room for it. Else the kind of refusal (DontGetItemMes)
void EdItemGetMes(int item, int value, int frames);

// The town's own notices, beside those of the whole game (system_notices.h).
void EdClearSystemMes();
int EdSystemMesCheck();
void EdSystemMesStep();
void EdSystemMesDraw();
// Which button does what. They are asked for each frame.
void EdEditMainHelpMes(int walk);
void EdWalkToEditMes(int wait);
void EdPausedMes();
void EdCarriedHomeMes(int lostMoney);
void EdEditBuildHelpMes(int kind);
void EdEditMoveHelpMes();
void EdEditRefusalMes(const PlaceCheck& check);
void EdFishingWalkHelpMes(int bait);
void EdLockedDoorMes(int kind);  // who is away
void EdFishingLostEsaMes();
void EdFishingEmptyHookMes();
void EdFishingEmptyWaterMes();

// An item box opens, and fades away.
void EdInitOpenItemBox(CFrameVu1* openBox);
void EdSetOpenItemBox(const Vector& pos, const Vector& rot);
void EdStepOpenItemBox();
void EdDrawOpenItemBox();

// The picture of this frame, both fields, for what opens over it.
void EdSaveFrameImageInit();
void EdSaveFrameImage(const CTexture& target);
void EdSaveFrameImageTask();

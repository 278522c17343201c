// Icons of items, and those of the main menu.
//
// Item icons are 32 x 32, eight in a row of their sheet; which one an item has is said by the items' tables.

#pragma once

#include "graphics/mglib.h"
#include "party/held_item.h"

struct CTexture;

// An item's sheet and the place of its icon there. Null: it has none.
CTexture* RetCTex(int item, int& u, int& v);
void ReloadIconsOf(int item);  // before they are drawn

// An icon with its shadow, cut to the rows from `top` to before `bottom`. `number` is the level of the attachments 91
// to 94, and the weapon that attachment 90 was made from; 0: none.
void DrawIconParts(int item, int x, int y, int top, int bottom, int alpha, int number);
void DrawAttachNumberOrWeapon(int x, int y, int top, int bottom, int item, int number, int alpha, int shake);
void DrawDontSetItemMark(int x, int y, int top, int bottom, int alpha);
// An item in the shaking hand, (dx, dy) away from it.
void DrawMenuVibeItem(int item, int number, int x, int y, int dx, int dy);

// The holes of a weapon for attachments.
void DrawWepHole(int x, int y, const WEAPON_HAVE* weapon, int alpha);

// --- Small signs, 20 x 20

// An element, 0 to 4, and what a weapon does besides: option 1 to 13.
void DrawElementSign(int element, int x, int y, int alpha);
void DrawOptionSign(int option, int x, int y, int alpha);
// One of the six, or a shape without a name for who hasn't come yet. 106 x 106.
void DrawMemberFace(int member, int x, int y, bool known, int alpha);

// --- The main menu

enum MainMenuIcon {
    kIconItems,
    kIconWeapons,
    kIconMembers,
    kIconPieces,
    kIconOptions,
    kIconSave,
    kIconManual,
    kIconLeaveDungeon,
    kIconWorldMap,
    kIconToDungeon,
    kIconMovePieces,
    kIconWishes,
    kIconLeaveHouse,
    kIconTownPieces,
    kMainMenuIcons
};
struct MENU_ICON {
    int selectedX, selectedY;  // 56 x 40
    int normalX, normalY;      // 48 x 32
    RECT label;
    int help;  // message
};
// In the current language.
const MENU_ICON& GetMenuIconInfo(int icon);
void DrawMainMenuIcon(int x, int y, int icon, int selected, int bright, int alpha);

// --- Icons that fly

// Up to three items on their way from the bag to the slots of the active items. Each is entered in its slot when it
// arrives.
class CMenuIconAutoGet {
public:
    void Initialize();
    int IsMoveIcon() const;
    int IsSameItem(int item) const;                 // how many of them are under way
    int GetMoveIconGole(int goal, int item) const;  // how many to that slot
    int GetSpace() const;                           // a free entry, or -1
    void IconMoveTarSet(int entry, int goal, int item, int volume, float x, float y);
    int IconAutoMove();  // once a frame. 1 while any was under way
    void IconAutoMoveDraw() const;

private:
    struct Flight {
        float x = 0, y = 0;
        int16_t item = -1;
        int16_t goal = -1;
        int16_t volume = -1;
    };
    Flight flight[3];
};
extern CMenuIconAutoGet IconAutoGet;

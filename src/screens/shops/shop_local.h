// What item shops and storages share: two boards beside each other, a keeper, one hand.

#pragma once

#include <span>

#include "menu/menu_files.h"
#include "screens/items/personal_board.h"
#include "screens/shops/shop_things.h"

// Most of them are something that the keeper says.
enum ShopState {
    kShopBrowses = 0,
    kShopOpens = 1,
    kShopCloses = 2,
    kShopGreets = 3,
    kShopCantBuyThat = 4,
    kShopInHand = 5,       // the weapon is somebody's, at this moment
    kShopTradeIsOpen = 6,  // and the player wants to go
    kShopCantStoreThat = 7,
    kShopStorageFull = 8,
    kShopNotTheirRows = 9,  // a tool lies only in its owner's
    kShopBagTooSmall = 10,
    kShopNoRoom = 11,
    kShopAsksTrade = 12,
    kShopAsksBuy = 13,
    kShopAsksSell = 14,
    kShopAsksStore = 17,
    kShopAsksWithdraw = 18,
    kShopTraded = 20,
    kShopNoMoney = 21,
    kShopTooMuchMoney = 22,
    kShopNothingToTrade = 23,
    kShopAsksIfDone = 24,
    kShopSaysGoodbye = 25,
};

struct SHOP_MENU {
    enum Side { kShelf, kBoard, kPanel };  // the shop's grid, the party's, and below it what the trade comes to
    static constexpr int kColumns = PERSONAL_BOARD::kColumns, kRowsShown = PERSONAL_BOARD::kRowsShown;
    static constexpr int kCell = PERSONAL_BOARD::kCell;

    bool sells = true;  // else it stores
    int number = 0;
    Side side = kBoard;
    ShopState state = kShopOpens;
    int frame = 0;  // since it browsed last
    int fade = 0;   // 128: open
    bool ready = false;
    int block = 0;
    CMenuPack pack;

    PERSONAL_BOARD board;  // with the hand, for both sides
    int cursor = 0;        // on the shelf, like the next
    int top = 0;
    float gridY = 0, scrollY = 143;
    float handX = 340, handY = 120;
};
extern SHOP_MENU ShopMenu;

// --- Steps of a frame

// A frame of a shop: whoever is there browses or answers. 1: it has closed.
int RunShop(void (*browse)(), void (*answer)());
// A state in which the keeper speaks; or 0 to browse, silently.
void SetShopState(ShopState state);
void PlayShopSound(bool done);  // or refused
// The hand has tried a place of the party's board.
void AnswerBoardMove(BoardMove move);

// The shelf's cursor, and where the player pushed on beyond its edge.
enum ShelfEdge { kShelfInside, kShelfRight, kShelfBelow };
ShelfEdge ShelfKeys(int rows);
void KeepShelfInside(int rows);
// The cursor changes sides at the same height.
void GoToBoard();
void GoToShelf(int rows);
// Browses, and is heard when that moves the cursor or turns the page. True from `browse`: something else was heard.
void BrowseAloud(bool (*browse)());

// --- Something flies from one side to the other. Its new owner has it already: this is only seen.

void StartShopFlight(const THING_PLACE& to, int from);
void DrawShopFlight();

// --- Drawing

void BeginShopDraw();  // the world behind it
void EndShopDraw();
void DrawShelfGrid(int places, int x, int y);
void DrawShelfFrame(int places, int x, int y);
void DrawShelfIcon(const THING& thing, int position, int x, int y);
void DrawShopPageArrows();
void DrawShopHand(bool overThing);
void DrawShopSign();
// What lies under the cursor, or in the hand. `otherwise`: nothing can lie there, and this message tells why; 0: it
// can.
void DrawShopHelp(const THING& underCursor, int otherwise);
// A short text at the bottom that tells the buttons.
void DrawShopCaption(int message, int y);
// A question beside the thing it is about; 0: none.
void DrawShopQuestion(int message, int x);

extern const struct CTexture* ShopBoard;  // "shopbrd"

// --- The keeper (shop_keeper.cpp)

void OpenKeeper(Bytes buffer, int block);
void StepKeeper();  // while the shop browses: once they stand there, they greet
void KeeperTalks(bool talks);
void DrawKeeper();
void DrawKeeperTalk();
void CloseKeeper();

// --- The two kinds

int WhatIsTraded();  // 70 only sales, 71 only purchases, 72 both
void InitItemShop2();
int ItemShopKey2();
void ItemShopDraw2();
void ExitItemShop2();

void InitChargeShop();
int ChargeShopKey();
void DrawChargeShop();

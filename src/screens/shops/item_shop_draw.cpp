/*
 * Draws one frame of an item shop and marks on it what the open trade has moved. ItemShopDraw2()
 * paints from back to front: keeper, board and shelf, then the balance, the flying thing, tickets,
 * hand and texts. It works from ShopMenu, which has the cursors and the state, and from ShopTrade,
 * which has the owners and the balance, and keeps no result of its own between frames.
 * WhatIsTraded() also picks the keeper's words while the shop asks about the trade.
 */
#include <algorithm>
#include <cstdlib>

#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "party/party_status.h"
#include "screens/shops/item_shop.h"
#include "screens/shops/shop_local.h"

static constexpr int kShelfX = 50, kBoardX = 340, kTop = 120;
static constexpr int kLeftIcons = kShelfX + kIconsInFrame, kRightIcons = kBoardX + kIconsInFrame;

// 70 sales, 71 purchases, 72 both: what the keeper says.
int WhatIsTraded() { return !ShopTrade.IsBuying() ? 70 : ShopTrade.IsSelling() ? 72 : 71; }

// --- price tickets

static constexpr RECT kBigTicket{0, 160, 72, 28}, kSoldMark{304, 176, 20, 20}, kTakenMark{324, 176, 20, 20};

static void DrawTicket(int price, int x, int y) {
    DrawMenu2DSprite(ShopBoard, {x, y, kBigTicket.w, kBigTicket.h}, kBigTicket, 128);
    // A price below 1 is shown as 1, so a ticket never reads 0.
    DrawMenuNumber(std::max(price, 1), x + 62, y + 8, ShopBoard, {0, 220, 12, 12}, 0, 128);
}

// Turns a place in the list into pixels, with top as the first row in view: place top * kColumns
// lands at x = icons, y = 132. False means that the row is scrolled out of view. x and y are
// written even then, so use them only after a true result.
static bool PlaceOnScreen(int position, int top, int icons, int& x, int& y) {
    const int row = position / SHOP_MENU::kColumns - top;
    x = icons + SHOP_MENU::kCell * (position % SHOP_MENU::kColumns);
    y = kTop + 12 + SHOP_MENU::kCell * row;
    return row >= 0 && row < SHOP_MENU::kRowsShown;
}

static void DrawTickets() {
    const SHOP_MENU& shop = ShopMenu;
    const int page = shop.board.page;
    const bool onBoard = shop.side == SHOP_MENU::kBoard && shop.board.zone == PERSONAL_BOARD::kGrid;
    int x = 0, y = 0;
    for (int i = 0; i < CShopTrade::kPlaces; i++) {
        if (ShopTrade.shelf[i].owner != kOfTheParty || !PlaceOnScreen(i, shop.top, kLeftIcons, x, y)) continue;
        DrawMenu2DSprite(ShopBoard, {x + 18, y - 4, kSoldMark.w, kSoldMark.h}, kSoldMark, 128);
    }
    for (int i = 0; i < PersonalRetMax(page); i++) {
        if (onBoard && i == shop.board.cursor) continue;  // it has a ticket
        if (ShopTrade.OwnerOf(page, i) != kOfTheShop || !PlaceOnScreen(i, shop.board.top, kRightIcons, x, y)) continue;
        DrawMenu2DSprite(ShopBoard, {x + 18, y - 4, kTakenMark.w, kTakenMark.h}, kTakenMark, 128);
    }
    if (shop.side == SHOP_MENU::kShelf && PlaceOnScreen(shop.cursor, shop.top, kLeftIcons, x, y)) {
        const CShopTrade::PLACE& place = ShopTrade.shelf[shop.cursor];
        // The second argument tells whose thing it is: 1 for the party's, 0 for the shop's, here
        // as on the board.
        if (place.owner != kNobodys) DrawTicket(PriceOf(place.thing, place.owner == kOfTheParty), x - 10, y - 30);
    }
    if (onBoard && PlaceOnScreen(shop.board.cursor, shop.board.top, kRightIcons, x, y)) {
        const bool taken = ShopTrade.OwnerOf(page, shop.board.cursor) == kOfTheShop;
        const THING thing = ThingAt(OnBoard(page, shop.board.cursor));
        // The party's own thing gets a ticket only while the shop asks whether to sell it.
        if (taken || shop.state == kShopAsksSell) DrawTicket(PriceOf(thing, taken ? 0 : 1), x - 10, y - 30);
    }
}

// --- what the trade comes to

static void DrawPanel(int x, int y) {
    const int balance = ShopTrade.Balance();
    // The colour row follows the sign, which is a sprite of its own, hence abs(): -350 takes row
    // 232, draws 350 and puts the sign from column 132 before it.
    const int row = balance == 0 ? 220 : balance < 0 ? 232 : 244;
    DrawMenu2DSprite(ShopBoard, {x, y + 1, 96, 28}, {208, 192, 96, 28}, 128);
    const int left = DrawMenuNumber(std::abs(balance), x + 84, y + 7, ShopBoard, {0, row, 12, 12}, 0, 128);
    if (balance != 0)
        DrawMenu2DSprite(ShopBoard, {left - 12, y + 7, 12, 12}, {balance < 0 ? 132 : 120, row, 12, 12}, 128);
}

static THING UnderCursor() {
    const SHOP_MENU& shop = ShopMenu;
    if (shop.side == SHOP_MENU::kShelf) return ShopTrade.shelf[shop.cursor].thing;
    const bool onGrid = shop.side == SHOP_MENU::kBoard && shop.board.zone == PERSONAL_BOARD::kGrid;
    return onGrid ? ThingAt(OnBoard(shop.board.page, shop.board.cursor)) : THING();
}

void ItemShopDraw2() {
    enum {
        kPanelHelp = 1203,
        kAskBuy = 1204,
        kAskSell = 1205,
        kShelfKeys = 1206,
        kBoardKeys = 1207,
        kPanelKeys = 1208
    };
    const SHOP_MENU& shop = ShopMenu;
    DrawKeeper();  // behind the shelf, or a hat would hide things
    DrawPersonalBoard(kBoardX, kTop, shop.board.page, 128);
    CommonTrushDraw(562, 268, 128);
    CommonMoneyBoardDraw(355, 288, Party().money, 128);

    DrawShelfGrid(CShopTrade::kPlaces, kShelfX, kTop);
    // One pass for each icon sheet, so that the texture isn't switched for every thing. What
    // IsItemNumber() denies goes to the WepIcon pass, and DrawShelfIcon() drops empty places.
    for (const CTexture* sheet : {ItemIcon, WepIcon}) {
        if (sheet == nullptr) continue;
        MenuTextureReload(sheet->block);
        for (int i = 0; i < CShopTrade::kPlaces; i++) {
            const THING& thing = ShopTrade.shelf[i].thing;
            if (IsItemNumber(thing.number) == (sheet == ItemIcon)) DrawShelfIcon(thing, i, kShelfX, kTop);
        }
    }
    DrawShelfFrame(CShopTrade::kPlaces, kShelfX, kTop);
    MenuTextureReload(ShopBoard);
    DrawMenu2DSprite(ShopBoard, {kShelfX + 168, kTop + 170, 96, 32}, {304, 144, 96, 32}, 128);
    DrawPanel(456, 288);
    DrawShopSign();
    DrawShopPageArrows();
    DrawShopFlight();
    // The flight may have loaded an icon sheet, and the tickets need ShopBoard again.
    MenuTextureReload(ShopBoard);
    DrawTickets();
    const THING thing = UnderCursor();
    DrawShopHand(thing.IsThere());

    DrawShopHelp(thing, shop.side == SHOP_MENU::kPanel ? kPanelHelp : 0);
    DrawShopCaption(shop.side == SHOP_MENU::kShelf   ? kShelfKeys
                    : shop.side == SHOP_MENU::kBoard ? kBoardKeys
                                                     : kPanelKeys,
                    360);
    // 0 asks nothing. The tinted box of the sale's question ends at x = 306, left of the board at
    // 340, so the ticket there stays in view.
    DrawShopQuestion(shop.state == kShopAsksBuy    ? kAskBuy
                     : shop.state == kShopAsksSell ? kAskSell
                                                   : 0,
                     shop.state == kShopAsksBuy ? 324 : 150);
    DrawKeeperTalk();
}

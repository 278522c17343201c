/*
 * Draws the storage's screen from what the keys have left in ShopMenu: the storage's shelf on the
 * left, the party's board on the right, and over them the hand, a thing in flight and the
 * messages. Later calls cover earlier ones, so their order is the order of depth. A texture has to
 * be loaded again before the sprites that are cut from it.
 */
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "party/party_status.h"
#include "screens/shops/shop_local.h"

static constexpr int kShelfX = 50, kBoardX = 340, kTop = 132;

static void DrawShelf() {
    const int page = ShopMenu.board.page, places = CountPlaces(THING_PLACE::kStored, page);
    DrawShelfGrid(places, kShelfX, kTop);
    // Weapons and attachments share one sheet of icons.
    const CTexture* icons = page == PERSONAL_BOARD::kItems ? ItemIcon : WepIcon;
    MenuTextureReload(icons);
    int stored = 0;
    for (int i = 0; i < places; i++) {
        const THING_PLACE place{THING_PLACE::kStored, page, i};
        const THING thing = ThingAt(place);
        // Counted before the test for the flight: a thing under way already belongs to the
        // storage, though its icon is left out here and DrawShopFlight() shows it.
        stored += thing.IsThere();
        if (place != ShopMenu.board.underWay) DrawShelfIcon(thing, i, kShelfX, kTop);
    }
    DrawShelfFrame(places, kShelfX, kTop);
    PersonalBoardTagDraw(page, kShelfX, kTop, 1, 128);

    static constexpr RECT kDigit{144, 220, 12, 12};
    DrawMenu2DSprite(PerBoardTex, {kShelfX + 210, kTop - 39, 48, 48}, {256, 144, 48, 48}, 128);
    DrawMenuNumber(places, kShelfX + 247, kTop - 14, PerBoardTex, kDigit, 1, 128);
    // How many are stored stands 20 above the number of places.
    DrawMenuNumber(stored, kShelfX + 244, kTop - 34, PerBoardTex, kDigit, 1, 128);
}

static THING UnderCursor() {
    const SHOP_MENU& shop = ShopMenu;
    if (shop.side == SHOP_MENU::kShelf) return ThingAt({THING_PLACE::kStored, shop.board.page, shop.cursor});
    // Away from the grid, as in the bin, the cursor has no thing under it.
    return shop.board.zone == PERSONAL_BOARD::kGrid ? ThingAt(OnBoard(shop.board.page, shop.board.cursor)) : THING();
}

void DrawChargeShop() {
    enum { kBinHelp = 1000, kAskStore = 1302, kAskWithdraw = 1303, kBoardKeys = 1304, kShelfKeys = 1305 };
    const SHOP_MENU& shop = ShopMenu;
    DrawKeeper();  // behind the shelf, or a hat would hide things
    DrawPersonalBoard(kBoardX, kTop, shop.board.page, 128);
    DrawShelf();
    CommonTrushDraw(562, 280, 128);
    DrawShopPageArrows();
    const THING thing = UnderCursor();
    const bool leaves = shop.state == kShopAsksIfDone || shop.state == kShopSaysGoodbye;
    // The hand disappears as soon as the player is asked about leaving.
    if (!leaves) DrawShopHand(thing.IsThere());
    MenuTextureReload(ShopBoard);
    DrawShopSign();
    DrawShopFlight();

    const bool inBin = shop.side == SHOP_MENU::kBoard && shop.board.zone == PERSONAL_BOARD::kBin;
    DrawShopHelp(thing, inBin ? kBinHelp : 0);
    MenuTextureReload(PerBoardTex);
    CommonMoneyBoardDraw(355, 300, Party().money, 128);
    DrawShopCaption(shop.side == SHOP_MENU::kShelf ? kShelfKeys : kBoardKeys, 364);
    DrawShopQuestion(shop.state == kShopAsksStore      ? kAskStore
                     : shop.state == kShopAsksWithdraw ? kAskWithdraw
                                                       : 0,
                     shop.state == kShopAsksStore ? 150 : 330);
    DrawKeeperTalk();
}

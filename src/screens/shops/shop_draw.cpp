// What item shops and storages draw alike.

#include <algorithm>
#include <cstdio>

#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/weapon_values.h"
#include "screens/shops/shop_local.h"

// Set by Enter() once the pictures are in, and null again after Exit().
constinit const CTexture* ShopBoard = nullptr;

// --- the world behind, and both fades

void BeginShopDraw() {
    const SHOP_MENU& shop = ShopMenu;
    // The world behind darkens from 128 to 64 while the shop opens and brightens again while it
    // closes, by 3 a frame: at frame 10 it is 98 on the way in and 94 on the way out.
    const int dim = shop.state == kShopCloses  ? 64 + 3 * shop.frame
                    : shop.state == kShopOpens ? 128 - 3 * shop.frame
                                               : 64;
    setbilinear(0);
    FrameImageDraw(std::clamp(dim, 64, 128), 128);
}

void EndShopDraw() {
    const SHOP_MENU& shop = ShopMenu;
    if (shop.state == kShopOpens || shop.state == kShopCloses) {
        const bool opens = shop.state == kShopOpens;
        const int dim = std::clamp(opens ? 128 - 3 * shop.frame : 64 + 3 * shop.frame, 64, 128);
        // The same picture is laid over the finished shop, as bright as the one behind, so the
        // shop seems to melt into the world. When opening, the cover is down to 68 at frame 10 and
        // gone by 22; when closing, it is full from frame 26, just before the 27 that
        // StepShopFade() waits for.
        FrameImageDraw(dim, std::clamp(opens ? 128 - 6 * shop.frame : 5 * shop.frame, 0, 128));
    }
    // Undoes the setbilinear(0) of BeginShopDraw() and of DrawKeeperTalk() for whatever is drawn
    // after the shop.
    setbilinear(1);
}

// --- the shelf

void DrawShelfGrid(int places, int x, int y) {
    SHOP_MENU& shop = ShopMenu;
    if (PerBoardTex == nullptr) return;
    // 0 stands for a grid not yet placed. It starts at its unscrolled height, or it would glide in
    // from the top of the screen.
    if (shop.gridY == 0) shop.gridY = static_cast<float>(y + 6);
    Glide(shop.gridY, static_cast<float>(y + 6 - SHOP_MENU::kCell * shop.top));
    MenuTextureReload(PerBoardTex->block);
    DrawPerBoardDraw(kRowPairs, places, x + kCellsInFrame, static_cast<int>(shop.gridY) + 2, y + 9, y + 169, 128);
}

// Call it after DrawShelfGrid() and with the right icon sheet loaded. gridY already contains the
// scrolling, so the row is counted from the start of the list, and the icons glide along with the
// grid.
void DrawShelfIcon(const THING& thing, int position, int x, int y) {
    if (!thing.IsThere()) return;
    const int atX = x + kIconsInFrame + SHOP_MENU::kCell * (position % SHOP_MENU::kColumns);
    const int atY = static_cast<int>(ShopMenu.gridY) + 6 + SHOP_MENU::kCell * (position / SHOP_MENU::kColumns);
    // The same limits as the grid's, y + 9 to y + 169, cut off icons that are half scrolled out.
    DrawIconParts(thing.number, atX, atY, y + 9, y + 169, 128, GetAttachIconNumber(thing.attach));
}

void DrawShelfFrame(int places, int x, int y) {
    MenuTextureReload(PerBoardTex);
    PersonalBoardDrawWaku(x, y, 128);
    PersonalBoardScrlBarDraw(places, x, y, ShopMenu.scrollY, ShopMenu.top, 128);
}

void DrawShopSign() {
    const RECT source = ShopMenu.sells ? RECT{20, 80, 162, 40} : RECT{20, 120, 200, 40};
    DrawMenu2DSprite(ShopBoard, {76, 42, source.w, source.h}, source, 128);
}

// Above the board that the keys turn.
void DrawShopPageArrows() {
    const SHOP_MENU& shop = ShopMenu;
    // The panel has no pages to turn, and a storage shows no arrows while the hand carries
    // something.
    if (shop.side == SHOP_MENU::kPanel || (!shop.sells && shop.board.hand.IsThere())) return;
    const bool onShelf = shop.side == SHOP_MENU::kShelf;
    onShelf ? DrawPageArrows(56, 272) : DrawPageArrows(326, 556);
}

// --- the hand

void DrawShopHand(bool overThing) {
    // First finds where the hand belongs, by side and zone, then lets it glide there. The frame
    // round the target jumps at once, so the hand trails behind it.
    SHOP_MENU& shop = ShopMenu;
    const PERSONAL_BOARD& board = shop.board;
    const bool carries = board.hand.number >= kFirstAttachment, onShelf = shop.side == SHOP_MENU::kShelf;
    const int baseY = shop.sells ? 132 : 144;
    int x = onShelf ? 34 : 324, y = baseY, width = 38;
    if (shop.side == SHOP_MENU::kPanel) {
        x = 34 + 144;
        y += 158;
        width = 100;
    } else if (!onShelf && board.zone == PERSONAL_BOARD::kBin) {
        x += 210;
        y += 140;
    } else {
        const int cursor = onShelf ? shop.cursor : board.cursor, top = onShelf ? shop.top : board.top;
        x += SHOP_MENU::kCell * (cursor % SHOP_MENU::kColumns);
        // Clamped to the rows in view, so the hand doesn't leave the board or shelf when the
        // cursor's row is outside.
        y += SHOP_MENU::kCell * std::clamp(cursor / SHOP_MENU::kColumns - top, 0, SHOP_MENU::kRowsShown - 1);
    }
    // With something held or something below it, the hand moves 34 right and 20 down, onto the
    // cell: from 34, 132 at the shelf's first place to 68, 152.
    const bool touches = carries || overThing;
    Glide(shop.handX, static_cast<float>(touches ? x + 34 : x));
    Glide(shop.handY, static_cast<float>(touches ? y + 20 : y));
    DrawMenuWaku(static_cast<float>(x + 30), static_cast<float>(y - 10), width, 38, 0, StayTex, 128);
    const int handX = static_cast<int>(shop.handX), handY = static_cast<int>(shop.handY);
    // The carried thing is drawn before the hand, which then lies over it.
    if (carries) {
        const THING& thing = board.hand;
        ReloadIconsOf(thing.number);
        DrawMenuVibeItem(thing.number, GetAttachIconNumber(thing.attach), handX, handY, 0, -14);
    }
    DrawMenuObjectVibe(handX, handY, 1, carries ? kHandHolds : overThing ? kHandOverThing : kHandPoints);
}

// --- what flies

// To board.underWay, where it isn't drawn before it has arrived.
static constinit int flyingItem = Item::Nothing;
static constinit float flightX = 0, flightY = 0;

static bool FliesToBoard() { return ShopMenu.board.underWay.side == THING_PLACE::kBoard; }

static void EndShopFlight() { ShopMenu.board.underWay = {}; }

// The thing must already lie at its target, as its number is read from there. from is its old
// place on the opposite side.
void StartShopFlight(const THING_PLACE& to, int from) {
    SHOP_MENU& shop = ShopMenu;
    // Has to come first: FliesToBoard() reads underWay, and the start below depends on it.
    shop.board.underWay = to;
    flyingItem = ThingAt(to).number;
    const int row = from / SHOP_MENU::kColumns - (FliesToBoard() ? shop.top : shop.board.top);
    flightX = static_cast<float>((FliesToBoard() ? 52 : 342) + SHOP_MENU::kCell * (from % SHOP_MENU::kColumns));
    flightY = static_cast<float>(148 + SHOP_MENU::kCell * row);
}

void DrawShopFlight() {
    static constexpr int kArrived = 4;
    const SHOP_MENU& shop = ShopMenu;
    const THING_PLACE& target = shop.board.underWay;
    if (target.side == THING_PLACE::kNowhere) return;
    const THING thing = ThingAt(target);
    // Worked out anew each frame, so the flight follows if the target's side scrolls on the way.
    const int row = target.slot / SHOP_MENU::kColumns - (FliesToBoard() ? shop.board.top : shop.top);
    const int x = (FliesToBoard() ? 364 : 74) + SHOP_MENU::kCell * (target.slot % SHOP_MENU::kColumns);
    const int y = (shop.sells ? 134 : 146) + SHOP_MENU::kCell * row;
    const bool seen = Within(row, SHOP_MENU::kRowsShown) && target.kind == shop.board.page;
    // Both glides are called before the results are joined; inside one && the second could be
    // skipped and y would stand still.
    const bool xArrived = Glide(flightX, static_cast<float>(x), kArrived);
    const bool yArrived = Glide(flightY, static_cast<float>(y), kArrived);
    // Somebody may have taken it already.
    if (!seen || (xArrived && yArrived) || thing.number != flyingItem) return EndShopFlight();
    ReloadIconsOf(thing.number);
    DrawIconParts(thing.number, static_cast<int>(flightX), static_cast<int>(flightY), 0, MenuDispRc.h, 128,
                  GetAttachIconNumber(thing.attach));
}

// --- texts

void DrawShopHelp(const THING& underCursor, int otherwise) {
    const int before = CommonMenuMes2.openMessage;
    // The thing under the cursor comes first, then the message in otherwise, and last what the
    // hand carries. On the panel the 1203 thus wins even with full hands, while an empty cell
    // explains the thing held.
    const THING thing = underCursor.IsThere() || otherwise != 0 ? underCursor : ShopMenu.board.hand;
    if (thing.IsThere()) {
        // A keepsake also names the weapon it was made from; -1 fills that slot for other things.
        const int made = IsKeepsake(thing.number) ? GetWeaponMsgNo2(thing.attach.weapon) + 100 : -1;
        const int value = IsWeaponNumber(thing.number) ? thing.weapon.level : GetAttachVolumeForMsg(&thing.attach);
        ShowMenuMes(CommonMenuMes2, GetCommonItemDataMsg(thing.number) + kThingExplains, {made}, value,
                    GetWeaponPower(thing.number, &thing.weapon));
    } else {
        ShowMenuMes(CommonMenuMes2, otherwise, {-1});
    }
    const int now = CommonMenuMes2.openMessage;
    if (!ShopMenu.sells && now != before) std::printf("msgno = %d\n", now);
    DrawMenuHelp(128);
}

void DrawShopCaption(int message, int y) {
    static constexpr int kMiddle = 234;  // between the keeper and the explanations
    // The caption tells the keys for browsing with an empty hand, so it gives way to anything
    // carried and to every other state.
    if (ShopMenu.board.hand.number >= kFirstAttachment || ShopMenu.state != kShopBrowses) return;
    ShowMenuMes(AtoraNameMes, message);
    // Comes after ShowMenuMes(), as the place depends on the text that is centred.
    GetMenuCommonPutXY(&AtoraNameMes, kMiddle);
    DrawMenuClsMes(&AtoraNameMes, AtoraNameMes.text.x, y);
}

void DrawShopQuestion(int message, int x) {
    if (message == 0) return;
    static constexpr int kY = 190;
    static constexpr spRGBA kInk{30, 26, 44, 120};
    // Tint, window and text go on top of each other in this order, all placed from the text's x:
    // at 150 the tint runs from 136 to 306.
    DrawMenuColorGradation({x - 14, kY - 8, 170, 56}, kInk, kInk, kInk, kInk);
    MenuHelpWinDraw(static_cast<float>(x - 20), kY - 14, 8.5f, 1.1f, 128);
    ShowMenuMes(CommonMenuMes1, message);
    DrawMenuClsMes(&CommonMenuMes1, x, kY);
}

// What item shops and storages draw alike.

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/save_data.h"
#include "party/weapon_values.h"
#include "screens/shops/shop_local.h"
#include "screens/shops/storage_shop.h"

constinit const CTexture* ShopBoard = nullptr;

// --- the world behind, and both fades

void BeginShopDraw() {
    const SHOP_MENU& shop = ShopMenu;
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
        FrameImageDraw(dim, std::clamp(opens ? 128 - 6 * shop.frame : 5 * shop.frame, 0, 128));
    }
    setbilinear(1);
}

// --- the shelf

void DrawShelfGrid(int places, int x, int y) {
    SHOP_MENU& shop = ShopMenu;
    if (PerBoardTex == nullptr) return;
    if (shop.gridY == 0) shop.gridY = static_cast<float>(y + 6);
    Glide(shop.gridY, static_cast<float>(y + 6 - SHOP_MENU::kCell * shop.top));
    MenuTextureReload(PerBoardTex->block);
    DrawPerBoardDraw(kRowPairs, places, x + 17, static_cast<int>(shop.gridY) + 2, y + 9, y + 169, 128);
}

void DrawShelfIcon(const SHOP_THING& thing, int position, int x, int y) {
    if (!thing.IsThere()) return;
    const int atX = x + 21 + SHOP_MENU::kCell * (position % SHOP_MENU::kColumns);
    const int atY = static_cast<int>(ShopMenu.gridY) + 6 + SHOP_MENU::kCell * (position / SHOP_MENU::kColumns);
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
    if (shop.side == SHOP_MENU::kPanel || shop.board.hand.number >= kFirstAttachment) return;
    const bool onShelf = shop.side == SHOP_MENU::kShelf;
    onShelf ? DrawPageArrows(56, 272) : DrawPageArrows(326, 556);
}

// --- the hand

void DrawShopHand(bool overThing) {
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
        y += SHOP_MENU::kCell * std::clamp(cursor / SHOP_MENU::kColumns - top, 0, SHOP_MENU::kRowsShown - 1);
    }
    if (shop.handX == 0) {
        shop.handX = static_cast<float>(x);
        shop.handY = static_cast<float>(y);
    }
    Glide(shop.handX, static_cast<float>(x));
    Glide(shop.handY, static_cast<float>(y));
    DrawMenuWaku(static_cast<float>(x + 30), static_cast<float>(y - 10), width, 38, 0, StayTex, 128);
    const int handX = static_cast<int>(shop.handX), handY = static_cast<int>(shop.handY);
    if (carries) {
        const SHOP_THING thing = InHand(board);
        ReloadIconsOf(thing.number);
        DrawMenuVibeItem(thing.number, GetAttachIconNumber(thing.attach), handX, handY, 28, -14);
    }
    DrawMenuObjectVibe(handX, handY, 1, carries ? kHandHolds : overThing ? kHandOverThing : kHandPoints);
}

// --- what flies

namespace {

struct SHOP_FLIGHT {
    SHOP_THING thing;  // nothing: none flies
    bool toBoard = false;
    int target = 0;
    float x = 0, y = 0;

    int Page() const { return PageOf(thing.number); }
    SHOP_THING AtTarget() const { return toBoard ? ThingAt(Page(), target) : StoredAt(Page(), target); }
    // Where the target's place is drawn.
    float TargetX() const {
        return static_cast<float>((toBoard ? 362 : 72) + SHOP_MENU::kCell * (target % SHOP_MENU::kColumns));
    }
    float TargetY() const {
        const int row = target / SHOP_MENU::kColumns - (toBoard ? ShopMenu.board.top : ShopMenu.top);
        return static_cast<float>((ShopMenu.sells ? 134 : 146) + SHOP_MENU::kCell * row);
    }
};
constinit SHOP_FLIGHT flight;

}  // namespace

void StartShopFlight(const SHOP_THING& thing, bool toBoard, int from, int to) {
    const SHOP_MENU& shop = ShopMenu;
    const int row = from / SHOP_MENU::kColumns - (toBoard ? shop.top : shop.board.top);
    flight = {thing, toBoard, to,
              static_cast<float>((toBoard ? 52 : 342) + SHOP_MENU::kCell * (from % SHOP_MENU::kColumns)),
              static_cast<float>(148 + SHOP_MENU::kCell * row)};
}

CShopFlightHidden::CShopFlightHidden() {
    if (!flight.thing.IsThere()) return;
    // Somebody has taken it already.
    if (flight.AtTarget().number != flight.thing.number) {
        flight = {};
    } else if (flight.toBoard) {
        hidden = TakeFromBoard(flight.Page(), flight.target);
    } else {
        hidden = ExchangeStored(flight.Page(), flight.target, {});
    }
}

CShopFlightHidden::~CShopFlightHidden() {
    if (!hidden.IsThere()) return;
    if (flight.toBoard) {
        PutOnBoard(flight.target, hidden);
    } else {
        ExchangeStored(flight.Page(), flight.target, hidden);
    }
}

void DrawShopFlight() {
    static constexpr float kArrived = 4;
    if (!flight.thing.IsThere()) return;
    Glide(flight.x, flight.TargetX());
    Glide(flight.y, flight.TargetY());
    const int row = flight.target / SHOP_MENU::kColumns - (flight.toBoard ? ShopMenu.board.top : ShopMenu.top);
    const bool close =
        std::abs(flight.x - flight.TargetX()) < kArrived && std::abs(flight.y - flight.TargetY()) < kArrived;
    if (close || !Within(row, SHOP_MENU::kRowsShown) || flight.Page() != ShopMenu.board.page) {
        flight = {};
        return;
    }
    ReloadIconsOf(flight.thing.number);
    DrawIconParts(flight.thing.number, static_cast<int>(flight.x), static_cast<int>(flight.y), 0, MenuDispRc.h, 128,
                  GetAttachIconNumber(flight.thing.attach));
}

// --- texts

void DrawShopHelp(const SHOP_THING& underCursor, int otherwise) {
    static constexpr int kExplains = 500;
    const SHOP_THING thing = underCursor.IsThere() ? underCursor : InHand(ShopMenu.board);
    if (thing.IsThere()) {
        const int made = thing.number == Item::Keepsake ? GetWeaponMsgNo2(thing.attach.weapon) + 100 : -1;
        const int value = IsWeaponNumber(thing.number) ? thing.weapon.level : GetAttachVolumeForMsg(&thing.attach);
        ShowMenuMes(CommonMenuMes2, GetCommonItemDataMsg(thing.number) + kExplains, {made}, value);
    } else {
        ShowMenuMes(CommonMenuMes2, otherwise, {-1});
    }
    DrawMenuHelp(128);
}

void DrawShopCaption(int message, int y) {
    static constexpr int kMiddle = 234;  // between the keeper and the explanations
    if (ShopMenu.board.hand.number >= kFirstAttachment || ShopMenu.state != kShopBrowses) return;
    ShowMenuMes(AtoraNameMes, message);
    GetMenuCommonPutXY(&AtoraNameMes, kMiddle);
    DrawMenuClsMes(&AtoraNameMes, AtoraNameMes.text.x, y);
}

void DrawShopQuestion(int message, int x) {
    if (message == 0) return;
    static constexpr int kY = 190;
    static constexpr spRGBA kInk{30, 26, 44, 120};
    DrawMenuColorGradation({x - 14, kY - 8, 170, 56}, kInk, kInk, kInk, kInk);
    MenuHelpWinDraw(static_cast<float>(x - 20), kY - 14, 8.5f, 1.1f, 128);
    ShowMenuMes(CommonMenuMes1, message);
    DrawMenuClsMes(&CommonMenuMes1, x, kY);
}

/*
 * Runs a shop of either kind from opening to closing, with ShopMenu as the state that all parts
 * share. ShopNoInput() resets it and starts the reading; CommonShopLoop() then waits for the pack,
 * enters the shop once, and from there on handles keys before it draws. RunShop() sends each frame
 * to browsing or to answering, by the state that SetShopState() last set, and steps the fades. The
 * cursor functions at the end move between shelf and board.
 */
#include "screens/shops/shop.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "party/melting_items.h"
#include "party/party_status.h"
#include "party/prices.h"
#include "screens/shops/shop_local.h"

constinit SHOP_MENU ShopMenu;

static constexpr int kOpen = 128;  // of the fade
static constinit int keeperBlock = 0;

// --- opening and closing

void ShopNoInput(std::span<const int> blocks, int number, int host) {
    static constexpr int kFirstStorage = 100, kLastStorageNumber = 200;
    SHOP_MENU& shop = ShopMenu;
    shop = SHOP_MENU();
    // 100 to 200 are storages, counted from 100: 103 becomes storage 3, while 150 becomes 50,
    // which is out of range and so 0.
    shop.sells = number < kFirstStorage || number > kLastStorageNumber;
    const int among = shop.sells ? number : number - kFirstStorage;
    shop.number = Within(among, shop.sells ? kItemShops : kStorages) ? among : 0;
    shop.block = blocks.empty() ? 0 : blocks[0];
    // With a single block given, the keeper's pictures share the shop's.
    keeperBlock = blocks.size() > 1 ? blocks[1] : shop.block;

    ItemVolumeStep.CheckItemVolume();
    CDngStatusData& party = Party();
    InitPersonalBoardMode(&shop.board, PERSONAL_BOARD::kPages, PERSONAL_BOARD::kItems);
    SetMenuTrushMark(&party.pack);
    CursorVibeCnt = 0;
    MenuPadOn();
    shop.pack.Open("itemshop.pak", BtlMenuBufferSet(host));
    if (shop.sells) {
        InitItemShop2();
    } else {
        InitChargeShop();
    }
}

static void Enter() {
    SHOP_MENU& shop = ShopMenu;
    EnterMenuTextures(shop.block, {shop.pack.File("itemshop.img")});
    ShopBoard = TexManager.GetTexture("shopbrd", shop.block);
    InitMenuMesSet(kMesShop, shop.pack.File("itemshop.bin"));
    CommonMenuMes3.SetBuff(shop.pack.File("shopman.bin"));
    if (!shop.sells) std::printf("Model Read Start\n");
    // The keeper's pack is read into what the shop's pack leaves of the buffer, so this has to
    // wait until that one has arrived.
    OpenKeeper(shop.pack.Rest(), keeperBlock);
    shop.ready = true;
}

static void Exit() {
    CDngStatusData& party = Party();
    party.pack.count = static_cast<uint8_t>(GetNowModeMaxNum(PERSONAL_BOARD::kItems));
    DeleteMenuTrushMark();
    CloseKeeper();
    // Cleared before its block goes, as it points to a texture there.
    ShopBoard = nullptr;
    MenuTextureDelete({ShopMenu.block, keeperBlock});
    MenuPadOff();
}

int CommonShopLoop() {
    SHOP_MENU& shop = ShopMenu;
    ReadBG();
    if (!shop.ready && shop.pack.Arrived()) Enter();
    const int closed = !shop.ready ? 0 : shop.sells ? ItemShopKey2() : ChargeShopKey();
    BeginShopDraw();
    if (shop.ready) {
        if (shop.sells) {
            ItemShopDraw2();
        } else {
            DrawChargeShop();
        }
        StepCursorVibe();
    }
    EndShopDraw();
    // Closing comes after the drawing, as Exit() deletes the textures that the frame still uses.
    if (closed) {
        if (shop.sells) ExitItemShop2();
        Exit();
    }
    return closed;
}

// 1: it has closed.
static int StepShopFade() {
    static constexpr int kStep = 8, kOpeningFrames = 21, kClosingFrames = 27;
    SHOP_MENU& shop = ShopMenu;
    // Browsing and saying goodbye hold the count at 0, so a closing that follows them starts at 1.
    // BeginShopDraw() and EndShopDraw() take their brightness from this count.
    shop.frame = shop.state == kShopBrowses || shop.state == kShopSaysGoodbye ? 0 : shop.frame + 1;
    if (shop.state == kShopOpens) {
        shop.fade = std::min(shop.fade + kStep, kOpen);
        // From 0 the fade is full after 16 steps of 8, so the 21 frames decide when keys begin to
        // count.
        if (shop.frame >= kOpeningFrames && shop.fade == kOpen) shop.state = kShopBrowses;
    }
    if (shop.state != kShopCloses) return 0;
    shop.fade = std::max(shop.fade - kStep, 0);
    return shop.frame >= kClosingFrames && shop.fade == 0 ? 1 : 0;
}

int RunShop(void (*browse)(), void (*answer)()) {
    switch (ShopMenu.state) {
        case kShopOpens:
        case kShopCloses: break;
        case kShopBrowses:
            StepKeeper();
            // StepKeeper() may just have begun the greeting, and then this frame's keys must not
            // reach the shelf.
            if (ShopMenu.state == kShopBrowses) browse();
            break;
        default: answer();
    }
    return StepShopFade();
}

void SetShopState(ShopState state) {
    // The range test relies on the order of ShopState: a state put between these two makes the
    // keeper silent as well.
    const bool silent =
        state == kShopBrowses || state == kShopCloses || (state >= kShopAsksBuy && state <= kShopAsksWithdraw);
    ShopMenu.state = state;
    KeeperTalks(!silent);
}

void PlayShopSound(bool done) { ComMenuSePlay(done ? kSoundDecide : kSoundCancel); }

void AnswerBoardMove(BoardMove move) {
    if (move == kBoardRefused && IsWeaponNumber(ShopMenu.board.hand.number)) SetShopState(kShopNotTheirRows);
    PlayShopSound(move != kBoardRefused);
}

// --- the shelf's cursor

ShelfEdge ShelfKeys(int rows) {
    SHOP_MENU& shop = ShopMenu;
    const int column = shop.cursor % SHOP_MENU::kColumns, row = shop.cursor / SHOP_MENU::kColumns;
    ShelfEdge edge = kShelfInside;
    // One direction counts per frame, up first and right last. At an edge the cursor stays put;
    // below and right are reported, so that the caller can go over to another side.
    if (GamePad.Down(kPadUp)) {
        if (row > 0) shop.cursor -= SHOP_MENU::kColumns;
    } else if (GamePad.Down(kPadDown)) {
        if (row < rows - 1) {
            shop.cursor += SHOP_MENU::kColumns;
        } else {
            edge = kShelfBelow;
        }
    } else if (GamePad.Down(kPadLeft)) {
        if (column > 0) shop.cursor--;
    } else if (GamePad.Down(kPadRight)) {
        if (column < SHOP_MENU::kColumns - 1) {
            shop.cursor++;
        } else {
            edge = kShelfRight;
        }
    }
    KeepShelfInside(rows);
    return edge;
}

// Takes off whole rows, so the cursor keeps its column. rows must be at least 1, or the cursor
// would fall below 0.
void KeepShelfInside(int rows) {
    SHOP_MENU& shop = ShopMenu;
    while (shop.cursor >= rows * SHOP_MENU::kColumns) shop.cursor -= SHOP_MENU::kColumns;
    const int row = shop.cursor / SHOP_MENU::kColumns;
    // This brings the cursor's row into view; the next line keeps the view from running past the
    // last row, and at 0 for a shelf that fits whole.
    shop.top = std::clamp(shop.top, row - (SHOP_MENU::kRowsShown - 1), row);
    shop.top = std::clamp(shop.top, 0, std::max(rows - SHOP_MENU::kRowsShown, 0));
}

void GoToBoard() {
    SHOP_MENU& shop = ShopMenu;
    // Keeps the hand at its height on the screen: row 5 of a shelf scrolled by 3 is 2 below the
    // top, which on a board scrolled by 1 is row 3.
    const int row = shop.cursor / SHOP_MENU::kColumns - shop.top + shop.board.top;
    shop.side = SHOP_MENU::kBoard;
    shop.board.zone = PERSONAL_BOARD::kGrid;
    shop.board.cursor = row * SHOP_MENU::kColumns;
    PersonalBoardLimmitCheck();
}

void GoToShelf(int rows) {
    SHOP_MENU& shop = ShopMenu;
    const int row = shop.board.cursor / SHOP_MENU::kColumns - shop.board.top + shop.top;
    shop.side = SHOP_MENU::kShelf;
    // The last column, next to the board, just as GoToBoard() enters at the first.
    shop.cursor = row * SHOP_MENU::kColumns + SHOP_MENU::kColumns - 1;
    KeepShelfInside(rows);
}

void BrowseAloud(bool (*browse)()) {
    // One cursor for all sides: it has moved when it goes over to the other one, too.
    const auto place = [] {
        const SHOP_MENU& shop = ShopMenu;
        return std::pair(shop.side == SHOP_MENU::kBoard ? shop.board.cursor : shop.cursor, shop.board.page);
    };
    const auto before = place();
    // A true result from browse() suppresses the cursor's sound, even if the cursor has moved.
    if (!browse() && place() != before) ComMenuSePlay(kSoundCursor);
}

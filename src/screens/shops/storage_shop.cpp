// The storage's keys. What is moved lies at its new place at once.

#include <algorithm>

#include "core/development.h"
#include "core/gamepad.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/tidy_up.h"
#include "screens/shops/shop_local.h"
#include "screens/shops/storage_shop.h"

enum HandFrom { kFromStorage = 0, kFromBoard = 1 };

void InitChargeShop() { ShopMenu.side = SHOP_MENU::kBoard; }

// --- the shelves

int StoragePlaces(int page) {
    static constexpr int kPlaces[] = {CStockItem::kItems, CStockItem::kWeapons, CStockItem::kAttachments};
    return kPlaces[page];
}

SHOP_THING ExchangeStored(int page, int position, SHOP_THING thing) {
    CStockItem& stock = SaveData->stockItem;
    if (page == PERSONAL_BOARD::kItems) stock.SetItemToPos(position, &thing.number, &thing.value);
    if (page == PERSONAL_BOARD::kWeapons) {
        stock.SetWepToPos(position, &thing.weapon);
        thing.number = thing.weapon.number;
    }
    if (page == PERSONAL_BOARD::kAttachments) {
        stock.SetAttachToPos(position, &thing.attach);
        thing.number = thing.attach.number;
    }
    return thing;
}

SHOP_THING StoredAt(int page, int position) {
    CStockItem& stock = SaveData->stockItem;
    SHOP_THING thing;
    if (stock.SearchSpace(position, page) == 0) return thing;
    thing.number = static_cast<int16_t>(stock.SearchSpace(position, page));
    if (page == PERSONAL_BOARD::kItems) stock.GetItemInfo(position, &thing.number, &thing.value);
    if (page == PERSONAL_BOARD::kWeapons) stock.GetWeaponInfo(position, &thing.weapon);
    if (page == PERSONAL_BOARD::kAttachments) stock.GetAttachInfo(position, &thing.attach);
    return thing;
}

static int Rows() { return StoragePlaces(ShopMenu.board.page) / SHOP_MENU::kColumns; }

// --- browsing

static bool Carries() { return ShopMenu.board.hand.number >= kFirstAttachment; }

static void TurnPages() {
    if (Carries() || !BoardModeChangeKey()) return;
    PersonalBoardLimmitCheck();
    KeepShelfInside(Rows());
}

static void LayInStorage(int position) {
    PERSONAL_BOARD& board = ShopMenu.board;
    if (Carries() && !IsEnableCharge(board.hand.number, board.equippedMemo >= 0)) {
        SetShopState(kShopCantStoreThat);
        return PlayShopSound(false);
    }
    const bool carried = Carries();
    const SHOP_THING taken = ExchangeStored(board.page, position, InHand(board));
    PutInHand(board, taken);
    if (taken.IsThere()) {
        board.hand.area = kFromStorage;
        board.hand.page = board.page;
        board.hand.slot = position;
    }
    PlayShopSound(carried || taken.IsThere());
}

static void AskToWithdraw(int position) {
    const SHOP_THING thing = StoredAt(ShopMenu.board.page, position);
    if (Carries() || !thing.IsThere()) return PlayShopSound(false);
    const bool room = GetBoardSpace(thing.number) >= 0 && HasRoomOnBoard(thing.number);
    SetShopState(room ? kShopAsksWithdraw : kShopBagTooSmall);
    PlayShopSound(room);
}

static void TidyUpStorage() {
    const int page = ShopMenu.board.page;
    if (page == PERSONAL_BOARD::kItems) SaveData->stockItem.SeitonItem();
    if (page == PERSONAL_BOARD::kAttachments) SaveData->stockItem.SeitonAttach();
    PlayShopSound(true);
}

static void StorageSide() {
    TurnPages();
    if (ShelfKeys(Rows()) == kShelfRight) return GoToBoard();
    if (GamePad.Down(kPadCross)) {
        LayInStorage(ShopMenu.cursor);
    } else if (GamePad.Down(kPadTriangle)) {
        AskToWithdraw(ShopMenu.cursor);
    } else if (GamePad.Down(kPadSquare)) {
        TidyUpStorage();
    }
}

static void ThrowAway() {
    PERSONAL_BOARD& board = ShopMenu.board;
    if (Carries() && IsEnableTrushThrow(board.hand.number)) {
        board.binFrame = 0;
        EmptyBoardHand(board);
    }
    PlayShopSound(false);
}

static void MoveOnBoard(int position) {
    PERSONAL_BOARD& board = ShopMenu.board;
    const bool moved = PersonalBoardItemGetorSwap(position) != kBoardRefused;
    if (Carries()) {
        if (moved) board.hand.area = kFromBoard;
    } else {
        EmptyBoardHand(board);
    }
    PlayShopSound(moved);
}

static void AskToStore(int position) {
    const int page = ShopMenu.board.page;
    const SHOP_THING thing = ThingAt(page, position);
    if (Carries() || !thing.IsThere()) return PlayShopSound(false);
    const bool needed = IsDefaultWeapon(thing.number) >= 0 || IsInUse(page, position);
    const bool room = SaveData->stockItem.GetNowModeSpace(page) >= 0;
    const bool allowed = !needed && IsEnableCharge(thing.number);
    SetShopState(!room ? kShopStorageFull : allowed ? kShopAsksStore : kShopCantStoreThat);
    PlayShopSound(room && allowed);
}

static void TidyUpBoard() {
    CDngStatusData& party = SaveData->dngStatus;
    if (ShopMenu.board.page == PERSONAL_BOARD::kItems) {
        SeitonItemBoard(&party.pack);
        SetMenuTrushMark(&party.pack);
    } else if (ShopMenu.board.page == PERSONAL_BOARD::kAttachments) {
        SeitonAttachBoard(party.attach);
    }
    PlayShopSound(true);
}

static void BoardSide() {
    PERSONAL_BOARD& board = ShopMenu.board;
    TurnPages();
    if (PersonalBoardKeySub()) return GoToShelf(Rows());
    const bool inBin = board.zone == PERSONAL_BOARD::kBin;
    if (GamePad.Down(kPadCross)) {
        if (inBin) return ThrowAway();
        MoveOnBoard(board.cursor);
    } else if (GamePad.Down(kPadSquare)) {
        TidyUpBoard();
    } else if (GamePad.Down(kPadTriangle)) {
        if (inBin) return PlayShopSound(false);
        AskToStore(board.cursor);
    }
}

// Circle puts back what is in the hand, or asks whether to leave.
static void Retreat() {
    PERSONAL_BOARD& board = ShopMenu.board;
    PlayShopSound(false);
    if (!Carries()) return SetShopState(kShopAsksIfDone);
    if (board.hand.area == kFromBoard) return PersonalBoardItemCancel();
    const IHAVEITEM from = board.hand;
    PutInHand(board, ExchangeStored(from.page, from.slot, InHand(board)));
    if (!Carries()) return;
    board.hand.area = kFromStorage;
    board.hand.page = from.page;
    board.hand.slot = from.slot;
}

// Money for trying things out.
static void DevelopmentKeys() {
    uint16_t& money = SaveData->dngStatus.money;
    if (GamePad.On2(kPadUp) && money < 9999) money++;
    if (GamePad.On2(kPadDown) && money > 0) money--;
}

static void Browse() {
    if (DebugMode) DevelopmentKeys();
    SHOP_MENU& shop = ShopMenu;
    const int cursor = shop.cursor, place = shop.board.cursor, page = shop.board.page;
    if (shop.side == SHOP_MENU::kShelf) {
        StorageSide();
    } else {
        BoardSide();
    }
    if (shop.state == kShopBrowses && GamePad.Down(kPadCircle)) return Retreat();
    if (cursor != shop.cursor || place != shop.board.cursor || page != shop.board.page) ComMenuSePlay(kSoundCursor);
}

// --- questions and answers

static void StoreNow() {
    PERSONAL_BOARD& board = ShopMenu.board;
    const int place = SaveData->stockItem.GetNowModeSpace(board.page);
    if (place < 0) return;
    const SHOP_THING thing = TakeFromBoard(board.page, board.cursor);
    ExchangeStored(board.page, place, thing);
    StartShopFlight(thing, false, board.cursor, place);
}

static void WithdrawNow() {
    SHOP_MENU& shop = ShopMenu;
    const int page = shop.board.page;
    const int place = GetBoardSpace(StoredAt(page, shop.cursor).number);
    if (place < 0) return;
    const SHOP_THING thing = ExchangeStored(page, shop.cursor, {});
    PutOnBoard(place, thing);
    StartShopFlight(thing, true, shop.cursor, place);
}

static void Answer() {
    static constexpr int kAnswers = kPadCross | kPadCircle;
    const int state = ShopMenu.state;
    const bool yes = GamePad.Down(kPadCross);
    if (state == kShopAsksStore || state == kShopAsksWithdraw) {
        const bool agreed = yes || GamePad.Down(kPadTriangle);
        if (!agreed && !GamePad.Down(kPadCircle)) return;
        if (agreed) state == kShopAsksStore ? StoreNow() : WithdrawNow();
        PlayShopSound(agreed);
        return SetShopState(kShopBrowses);
    }
    const bool anyKey = state == kShopGreets || state == kShopStorageFull;
    if (!GamePad.Down(anyKey ? kAnswers | kPadDirections : kAnswers)) return;
    PlayShopSound(state == kShopSaysGoodbye || (state == kShopAsksIfDone && yes));
    SetShopState(state == kShopSaysGoodbye          ? kShopCloses
                 : state == kShopAsksIfDone && !yes ? kShopSaysGoodbye
                                                    : kShopBrowses);
}

int ChargeShopKey() { return RunShop(Browse, Answer); }

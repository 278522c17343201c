// The storage's keys. What is moved lies at its new place at once.

#include <algorithm>
#include <cstdio>

#include "core/development.h"
#include "core/gamepad.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/tidy_up.h"
#include "screens/shops/shop_local.h"

void InitChargeShop() { ShopMenu.side = SHOP_MENU::kBoard; }

// Both sides show the same page, so the board's page also picks the storage's, and a position
// counts within that page.
static THING_PLACE OnShelf(int position) { return {THING_PLACE::kStored, ShopMenu.board.page, position}; }

static int Rows() { return CountPlaces(THING_PLACE::kStored, ShopMenu.board.page) / SHOP_MENU::kColumns; }

// --- browsing

static bool Carries() { return ShopMenu.board.hand.IsThere(); }

static void TurnPages() {
    // With something in the hand the page stays, or the thing would face places of another kind.
    // The page key isn't even asked then.
    if (Carries() || !BoardModeChangeKey()) return;
    PersonalBoardLimmitCheck();
    // The new page may have fewer rows than the old one, so the shelf's cursor has to be checked
    // against it.
    KeepShelfInside(Rows());
}

static void LayInStorage(int position) {
    // An empty hand skips this test, for it only picks up. A refused thing stays in the hand,
    // since nothing has been exchanged yet.
    if (Carries() && !MayLie(ShopMenu.board.hand, OnShelf(position))) {
        SetShopState(kShopCantStoreThat);
        return PlayShopSound(false);
    }
    PlayShopSound(ExchangeWithHand(OnShelf(position)));
}

static void AskToWithdraw(int position) {
    const THING thing = ThingAt(OnShelf(position));
    if (Carries() || !thing.IsThere()) return PlayShopSound(false);
    // Takes both a free place and a count below the limit. For items the count includes the stacks
    // in the active slots, so a free place alone doesn't settle it.
    const bool room = GetBoardSpace(thing.number) >= 0 && HasRoomOnBoard(thing.number);
    // Nothing moves yet: this only puts the question, and WithdrawNow() acts once Answer() hears a
    // yes.
    SetShopState(room ? kShopAsksWithdraw : kShopBagTooSmall);
    PlayShopSound(room);
}

static void TidyUpStorage() {
    const int page = ShopMenu.board.page;
    // Items and attachments are put in order; weapons keep their places.
    if (page == PERSONAL_BOARD::kItems) SaveData->stockItem.SeitonItem();
    if (page == PERSONAL_BOARD::kAttachments) SaveData->stockItem.SeitonAttach();
    PlayShopSound(true);
}

static void StorageSide() {
    TurnPages();
    // Once the cursor has gone over to the board, the buttons of this frame are left alone, or
    // they would still act on the shelf.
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

static void AskToStore(int position) {
    const int page = ShopMenu.board.page;
    const THING thing = ThingAt(OnBoard(page, position));
    if (Carries() || !thing.IsThere()) return PlayShopSound(false);
    // A default weapon or a thing in use is never stored, whatever IsEnableCharge() says about its
    // number.
    const bool needed = IsDefaultWeapon(thing.number) >= 0 || thing.inUse;
    const bool room = SaveData->stockItem.GetNowModeSpace(page) >= 0;
    const bool allowed = !needed && IsEnableCharge(thing.number);
    // A full storage is told first, even if the thing couldn't be stored anyway.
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
    // Read after the direction keys, which may just have moved the cursor into the bin or out of
    // it.
    const bool inBin = board.zone == PERSONAL_BOARD::kBin;
    if (GamePad.Down(kPadCross)) {
        if (inBin) return ThrowAway();
        AnswerBoardMove(PersonalBoardItemGetorSwap(board.cursor));
    } else if (GamePad.Down(kPadSquare)) {
        TidyUpBoard();
    } else if (GamePad.Down(kPadTriangle)) {
        if (inBin) return PlayShopSound(false);
        AskToStore(board.cursor);
    }
}

// Circle puts back what is in the hand, or asks whether to leave.
static void Retreat() {
    PlayShopSound(false);
    if (!Carries()) return SetShopState(kShopAsksIfDone);
    PersonalBoardItemCancel(THING_PLACE::kStored);
}

// Money for trying things out.
static void DevelopmentKeys() {
    uint16_t& money = SaveData->dngStatus.money;
    // The limits keep the 16 bits from wrapping: one less than 0 would be 65535.
    if (GamePad.On2(kPadUp) && money < 9999) money++;
    if (GamePad.On2(kPadDown) && money > 0) money--;
}

static bool Act() {
    ShopMenu.side == SHOP_MENU::kShelf ? StorageSide() : BoardSide();
    // If the side's keys have just put a question, Circle in the same frame is ignored, or asking
    // whether to leave would replace that question.
    if (ShopMenu.state != kShopBrowses || !GamePad.Down(kPadCircle)) return false;
    Retreat();
    return true;
}

static void Browse() {
    if (DebugMode) DevelopmentKeys();
    BrowseAloud(Act);
}

// --- questions and answers

static void StoreNow() {
    const PERSONAL_BOARD& board = ShopMenu.board;
    const int place = SaveData->stockItem.GetNowModeSpace(board.page);
    // The place is looked up anew and checked before anything is taken, so without one the thing
    // stays where it is.
    if (place < 0) return;
    const THING thing = ExchangeThing(OnBoard(board.page, board.cursor), {});
    if (board.page == PERSONAL_BOARD::kItems) std::printf("charge vol = %d\n", thing.value);
    SetThing(OnShelf(place), thing);
    // The thing already lies in the storage; the flight only needs to know the place it left.
    StartShopFlight(OnShelf(place), board.cursor);
}

static void WithdrawNow() {
    const int cursor = ShopMenu.cursor, place = GetBoardSpace(ThingAt(OnShelf(cursor)).number);
    if (place < 0) return;
    const THING_PLACE target = OnBoard(ShopMenu.board.page, place);
    // The inner exchange empties the shelf's place before the thing is laid on the board, so it
    // never lies in both.
    SetThing(target, ExchangeThing(OnShelf(cursor), {}));
    StartShopFlight(target, cursor);
}

static void Answer() {
    static constexpr int kAnswers = kPadCross | kPadCircle, kAnyKey = ~0;
    const int state = ShopMenu.state;
    const bool yes = GamePad.Down(kPadCross);
    if (state == kShopAsksStore || state == kShopAsksWithdraw) {
        // Triangle, which put the question, also says yes to it. If a yes and Circle come in the
        // same frame, the yes wins.
        const bool agreed = yes || GamePad.Down(kPadTriangle);
        // Without an answer the state stays, and the question is asked again next frame.
        if (!agreed && !GamePad.Down(kPadCircle)) return;
        if (agreed) state == kShopAsksStore ? StoreNow() : WithdrawNow();
        PlayShopSound(agreed);
        return SetShopState(kShopBrowses);
    }
    // A greeting gives way to any key, and the message about a full storage also to the
    // directions; the others wait for Cross or Circle.
    const int keys = state == kShopGreets ? kAnyKey : state == kShopStorageFull ? kAnswers | kPadDirections : kAnswers;
    if (!GamePad.Down(keys)) return;
    PlayShopSound(state == kShopSaysGoodbye || (state == kShopAsksIfDone && yes));
    // Asked whether they are done, Cross goes back to browsing and Circle goes on to the goodbye;
    // the next Cross or Circle then closes the shop. Every other message ends in browsing.
    SetShopState(state == kShopSaysGoodbye          ? kShopCloses
                 : state == kShopAsksIfDone && !yes ? kShopSaysGoodbye
                                                    : kShopBrowses);
}

int ChargeShopKey() { return RunShop(Browse, Answer); }

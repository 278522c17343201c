// The item shop's keys. What may be sold, and what it costs, is the trade's business.

#include <algorithm>
#include <cstdio>

#include "core/development.h"
#include "core/gamepad.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/thing_rows.h"
#include "party/tidy_up.h"
#include "screens/shops/item_shop.h"
#include "screens/shops/shop_local.h"

// Keeps the owner of each thing on the shelf, on the board and in the hand. Code here that moves a
// thing has to move its owner too, or it would be priced for the wrong side.
constinit CShopTrade ShopTrade;

static constexpr int kRows = CShopTrade::kPlaces / SHOP_MENU::kColumns;
static constexpr int kSoundMoney = 154;
static constexpr int kAnswers = kPadCross | kPadCircle;

// ShopMenu.number has to be set before, as it picks the goods.
void InitItemShop2() {
    ShopMenu.side = SHOP_MENU::kShelf;
    ShopTrade.Open(ShopMenu.number);
}

void ExitItemShop2() {
    static constexpr int kOnlyOneTaken = 200;
    const auto isTaken = [](int good) {
        // It only asks whether the party has one now, so one that it owned before this visit sets
        // the flag as well.
        return HasTrait(good, WeaponTrait::only_one) && GetNumHowManyItemsHave(good) > 0;
    };
    if (std::ranges::any_of(GetItemShopList(ShopMenu.number), isTaken)) SaveData->SetGameFlag(kOnlyOneTaken, 1);
}

// --- what may leave

// kShopBrowses: it may. The weapon in somebody's hand has to be changed first.
static ShopState WhyNotSold(const THING& thing) {
    if (thing.inUse) return kShopInHand;
    if (IsAsleep(thing.number)) return kShopCantBuyThat;
    const ITEM_LIST* data = GetItemData(thing.number);
    if (data != nullptr && (data->uses & kKept)) return kShopCantBuyThat;
    return IsEnableCharge(thing.number) ? kShopBrowses : kShopCantBuyThat;
}

// For a sale at once, which is stricter than laying a thing on the shelf: the money has to fit
// now, and starting weapons are refused.
static ShopState WhyNotSoldNow(int page, int position) {
    const THING thing = ThingAt(OnBoard(page, position));
    // The price counts as at least 1, so with the purse exactly at kMostMoney even a thing worth 0
    // is turned away.
    if (std::max(PriceOf(thing, 1), 1) + SaveData->dngStatus.money > kMostMoney) return kShopTooMuchMoney;
    // Whose it is counts: a spare one of the same kind can go while the starting weapon stays.
    if (IsDefaultWeapon(thing.number) >= 0) return thing.inUse ? kShopInHand : kShopCantBuyThat;
    return WhyNotSold(thing);
}

// --- the hand

static void TakeInHand(const CShopTrade::PLACE& taken) {
    PERSONAL_BOARD& board = ShopMenu.board;
    // The thing comes from the shelf, so it has no place on the board to go back to and from stays
    // empty.
    board.hand = {taken.thing, {}};
    ShopTrade.inHand = taken.owner;
    // An empty hand leaves the board on the page it shows; otherwise it turns to the page where
    // the thing belongs.
    if (!taken.thing.IsThere()) return;
    board.page = WhatIsKindofItem(taken.thing.number);
    PersonalBoardLimmitCheck();
}

static void PutHandBack() {
    // The hand is emptied only when PutBack found a place. If not, the thing stays in it and
    // nothing is lost.
    if (ShopTrade.PutBack(ShopMenu.board.hand, ShopTrade.inHand)) TakeInHand({});
}

// --- browsing

static void LayOnShelf(int position) {
    const IHAVEITEM& hand = ShopMenu.board.hand;
    CShopTrade::PLACE& place = ShopTrade.shelf[position];
    if (!hand.IsThere() && place.owner == kNobodys) return PlayShopSound(false);
    // Only the party's own things are tested. What came from the shop may always go back to the
    // shelf.
    if (ShopTrade.inHand == kOfTheParty) {
        if (const ShopState why = WhyNotSold(hand); why != kShopBrowses) {
            SetShopState(why);
            return PlayShopSound(false);
        }
    }
    // A copy, because the next line overwrites the place. The hand is a reference, so it has to be
    // laid down before TakeInHand fills it anew.
    const CShopTrade::PLACE taken = place;
    place = {hand, ShopTrade.inHand};
    TakeInHand(taken);
    PlayShopSound(true);
}

static void AskToBuy(int position) {
    const CShopTrade::PLACE& place = ShopTrade.shelf[position];
    // Asking needs an empty hand and a thing that still belongs to the shop; what the party has
    // laid on the shelf can't be bought.
    if (ShopMenu.board.hand.number >= kFirstAttachment || place.owner != kOfTheShop) return PlayShopSound(false);
    const bool affordable = PriceOf(place.thing, 0) <= SaveData->dngStatus.money;
    const bool room = ShopTrade.HasRoomFor(place.thing.number);
    // Room comes before money: when both are lacking, kShopNoRoom is shown.
    SetShopState(!room ? kShopNoRoom : affordable ? kShopAsksBuy : kShopNoMoney);
    PlayShopSound(room && affordable);
}

// 1: the key step is done.
static bool ShelfSide() {
    switch (ShelfKeys(kRows)) {
        // Changing sides returns false, so Act can still read Circle or Square in the same frame.
        case kShelfRight: GoToBoard(); return false;
        case kShelfBelow: ShopMenu.side = SHOP_MENU::kPanel; return false;
        default: break;
    }
    if (GamePad.Down(kPadCross)) {
        LayOnShelf(ShopMenu.cursor);
        return true;
    }
    if (GamePad.Down(kPadTriangle)) {
        AskToBuy(ShopMenu.cursor);
        return true;
    }
    if (BoardModeChangeKey()) PersonalBoardLimmitCheck();
    return false;
}

static void MoveOnBoard(int position) {
    const PERSONAL_BOARD& board = ShopMenu.board;
    // Read before the move: if the two things change places, this owner goes into the hand with
    // the other thing.
    const ShopOwner there = ShopTrade.OwnerOf(board.page, position);
    // Things are used on weapons at home, where one sees what happens; wax that is paid for works at once.
    const bool usesItem = IsItemNumber(board.hand.number) && board.page == PERSONAL_BOARD::kWeapons;
    // Refuses goods that aren't paid for yet, and things of the party that don't mend.
    if (usesItem && (ShopTrade.inHand == kOfTheShop || !HasRole(board.hand.number, ThingRole::mends)))
        return PlayShopSound(false);
    const BoardMove move = PersonalBoardItemGetorSwap(position);
    if (move == kBoardMoved) {
        // The owners change places just as the things did. When the board place was empty, the
        // hand gets that place's owner.
        ShopTrade.SetOwner(board.page, position, ShopTrade.inHand);
        ShopTrade.inHand = there;
    } else if (move == kBoardItemUsed) {
        // The thing is used up and leaves no owner behind.
        ShopTrade.inHand = kNobodys;
    }
    AnswerBoardMove(move);
}

static void ThrowAway() {
    PERSONAL_BOARD& board = ShopMenu.board;
    // Only the party's own things can be thrown away; goods still owned by the shop stay in the
    // hand.
    if (ShopTrade.inHand == kOfTheParty && IsEnableTrushThrow(board.hand.number)) {
        board.binFrame = 0;
        TakeInHand({});
    }
    PlayShopSound(false);
}

static void AskToSell(int position) {
    PERSONAL_BOARD& board = ShopMenu.board;
    // False for goods of the shop that were put on the board and not paid for.
    const bool mine = ShopTrade.OwnerOf(board.page, position) == kOfTheParty;
    if (board.hand.number >= kFirstAttachment || !mine) return PlayShopSound(false);
    const ShopState why = WhyNotSoldNow(board.page, position);
    SetShopState(why == kShopBrowses ? kShopAsksSell : why);
    PlayShopSound(why == kShopBrowses);
}

static bool BoardSide() {
    PERSONAL_BOARD& board = ShopMenu.board;
    if (PersonalBoardKey()) {
        GoToShelf(kRows);
        return false;
    }
    if (!GamePad.Down(kPadCross | kPadTriangle)) return false;
    // Over the bin Triangle does nothing, but the key step still counts as done.
    if (board.zone == PERSONAL_BOARD::kBin) {
        if (GamePad.Down(kPadCross)) ThrowAway();
    } else if (GamePad.Down(kPadCross)) {
        MoveOnBoard(board.cursor);
    } else {
        AskToSell(board.cursor);
    }
    return true;
}

// Only finds the answer and leaves the state alone, since PanelSide shows it as it is and Retreat
// turns it into another question. The order matters: a bag that is too small is reported before
// any question of money.
static ShopState LookAtTrade() {
    if (ShopTrade.IsBagTooSmall()) return kShopBagTooSmall;
    if (!ShopTrade.IsBuying() && !ShopTrade.IsSelling()) return kShopNothingToTrade;
    // The balance is negative when the party has to pay: 300 in the purse and a balance of -350
    // give -50, which is kShopNoMoney.
    const int money = SaveData->dngStatus.money + ShopTrade.Balance();
    return money < 0 ? kShopNoMoney : money > kMostMoney ? kShopTooMuchMoney : kShopAsksTrade;
}

static bool PanelSide() {
    SHOP_MENU& shop = ShopMenu;
    if (GamePad.Down(kPadUp | kPadLeft)) {
        shop.side = SHOP_MENU::kShelf;
        // Goes up to the lowest row shown, into its fourth column.
        shop.cursor = (shop.top + SHOP_MENU::kRowsShown - 1) * SHOP_MENU::kColumns + 3;
    } else if (GamePad.Down(kPadRight)) {
        shop.cursor = (shop.top + SHOP_MENU::kRowsShown - 1) * SHOP_MENU::kColumns;
        GoToBoard();
    } else if (GamePad.Down(kPadCross)) {
        const bool carries = shop.board.hand.number >= kFirstAttachment;
        if (!carries) SetShopState(LookAtTrade());
        // Of all the answers only the question to trade gets the agreeing sound. While something
        // is carried the state isn't touched, and the press is refused.
        PlayShopSound(!carries && shop.state == kShopAsksTrade);
        return true;
    }
    return false;
}

// Circle puts back what is in the hand, then goes to the panel, then asks whether to leave.
static void Retreat() {
    SHOP_MENU& shop = ShopMenu;
    PlayShopSound(false);
    if (shop.board.hand.number >= kFirstAttachment) {
        PutHandBack();
    } else if (shop.side != SHOP_MENU::kPanel) {
        shop.side = SHOP_MENU::kPanel;
    } else {
        const ShopState trade = LookAtTrade();
        // One can leave only with nothing open. Lack of money, too much money and a trade that
        // could be closed all end in kShopTradeIsOpen, where Circle undoes the trade.
        SetShopState(trade == kShopNothingToTrade ? kShopAsksIfDone
                     : trade == kShopBagTooSmall  ? kShopBagTooSmall
                                                  : kShopTradeIsOpen);
    }
}

// What belongs to whom is sorted along.
static void TidyUp() {
    // Static, so each of the two pages keeps its own sorter from one press to the next.
    static constinit CTidyUp items(CTidyUp::kItems), attachments(CTidyUp::kAttachments);
    const int page = ShopMenu.board.page;
    if (page == PERSONAL_BOARD::kWeapons) return PlayShopSound(true);  // they lie by their owners
    CTidyUp& tidyUp = page == PERSONAL_BOARD::kItems ? items : attachments;
    tidyUp.Sort(
        PersonalRetMax(page), [page](int position) -> int { return ThingAt(OnBoard(page, position)).number; },
        [page](int a, int b) {
            // ExchangeThing lays the thing from a at b and gives back what was there, which
            // SetThing then puts at a. Both places are written in one step, with no empty place in
            // between.
            SetThing(OnBoard(page, a), ExchangeThing(OnBoard(page, b), ThingAt(OnBoard(page, a))));
            const ShopOwner owner = ShopTrade.OwnerOf(page, a);
            // Without this swap a sorted page would leave the owners at the old positions, and
            // goods of the shop could pass as the party's.
            ShopTrade.SetOwner(page, a, ShopTrade.OwnerOf(page, b));
            ShopTrade.SetOwner(page, b, owner);
        });
    if (page == PERSONAL_BOARD::kItems) SetMenuTrushMark(&SaveData->dngStatus.pack);
    PlayShopSound(true);
}

static void PrintHand() {
    const IHAVEITEM& hand = ShopMenu.board.hand;
    std::printf("------nowHaveData---------\nflag   = %d\nmode = %d\nlistno = %d\nselect = %d\npos = %d\nlistno = %d\n",
                ShopTrade.inHand, hand.from.kind, hand.number, hand.from.slot, ShopMenu.cursor, hand.number);
}

// Money for trying things out, what is in the hand, and whose each thing on the shelf is.
static void DevelopmentKeys() {
    static constexpr int kStep = 1000;
    uint16_t& money = SaveData->dngStatus.money;
    if (GamePad.On2(kPadTriangle)) money = static_cast<uint16_t>(std::min(money + kStep, kMostMoney));
    // The sum is an int, so it is limited before it is narrowed: 500 - 1000 gives -500 and becomes
    // 0, where the cast alone would make it 65036.
    if (GamePad.On2(kPadCross)) money = static_cast<uint16_t>(std::max(money - kStep, 0));
    if (DebugMode && ShopMenu.side == SHOP_MENU::kShelf && GamePad.Down2(kPadUp)) PrintHand();
    for (int place = 0; place < CShopTrade::kPlaces && GamePad.Down2(kPadR1); place++) {
        std::printf(" %d \tis \t\t%d\n", place, ShopTrade.shelf[place].owner);
    }
}

// The side under the hand reads its keys first. Circle and Square are looked at only if it reports
// nothing done, so one press never does two things.
static bool Act() {
    bool acted = false;
    switch (ShopMenu.side) {
        case SHOP_MENU::kShelf: acted = ShelfSide(); break;
        case SHOP_MENU::kBoard: acted = BoardSide(); break;
        case SHOP_MENU::kPanel: acted = PanelSide(); break;
    }
    if (acted) return true;
    if (GamePad.Down(kPadCircle)) {
        Retreat();
    } else if (GamePad.Down(kPadSquare)) {
        TidyUp();
    } else {
        return false;
    }
    return true;
}

static void Browse() {
    BrowseAloud(Act);
    DevelopmentKeys();
}

// --- questions and answers

static void BuyNow() {
    SHOP_MENU& shop = ShopMenu;
    // Read before Buy, so that the page chosen below doesn't depend on what Buy leaves on the
    // shelf.
    const THING thing = ShopTrade.shelf[shop.cursor].thing;
    const int position = ShopTrade.Buy(shop.cursor);
    // Below 0 nothing was bought, so neither the board nor the picture may change.
    if (position < 0) return PlayShopSound(false);
    shop.board.page = WhatIsKindofItem(thing.number);
    PersonalBoardLimmitCheck();
    // The board has to show the right page first, because the flight ends at a position on it.
    StartShopFlight(OnBoard(shop.board.page, position), shop.cursor);
    ComMenuSePlay(kSoundMoney);
}

static void Answer() {
    SHOP_MENU& shop = ShopMenu;
    // With both keys down in one frame, Cross wins.
    const bool yes = GamePad.Down(kPadCross), no = !yes && GamePad.Down(kPadCircle);
    switch (shop.state) {
        case kShopGreets:
            // The greeting also goes away with a direction key, while the other messages wait for
            // a real answer.
            if (GamePad.Down(kAnswers | kPadDirections)) SetShopState(kShopBrowses);
            return;
        case kShopAsksBuy:
        case kShopAsksSell: {
            // Triangle, the key that asked the question, also agrees to it, so pressing it twice
            // buys or sells.
            const bool agreed = yes || GamePad.Down(kPadTriangle);
            if (!agreed && !no) return;
            if (!agreed) {
                PlayShopSound(false);
            } else if (shop.state == kShopAsksBuy) {
                BuyNow();
            } else {
                ShopTrade.Sell(shop.board.page, shop.board.cursor);
                ComMenuSePlay(kSoundMoney);
            }
            return SetShopState(kShopBrowses);
        }
        default: break;
    }
    if (!yes && !no) return;
    switch (shop.state) {
        case kShopCantBuyThat:
        case kShopInHand:
            // The refused thing may still be in the hand from LayOnShelf and goes back where it
            // came from; after AskToSell the hand is empty.
            if (shop.board.hand.IsThere()) PutHandBack();
            PlayShopSound(false);
            return SetShopState(kShopBrowses);
        case kShopTradeIsOpen:
        case kShopBagTooSmall:
            PlayShopSound(yes);
            // Cross keeps the open trade and goes on browsing; Circle undoes it. If not everything
            // can go back, kShopNoRoom says so, and its answer leads back to browsing.
            if (no && !ShopTrade.Undo()) return SetShopState(kShopNoRoom);
            return SetShopState(kShopBrowses);
        case kShopAsksTrade:
            if (no) {
                PlayShopSound(false);
                return SetShopState(kShopBrowses);
            }
            // Nothing of an open trade is settled before this agreement; LookAtTrade has found the
            // money within its limits before the question was put.
            ShopTrade.Close();
            ComMenuSePlay(kSoundMoney);
            return SetShopState(kShopTraded);
        // Cross goes on browsing here, and Circle is what leaves, by way of the goodbye.
        case kShopAsksIfDone: PlayShopSound(true); return SetShopState(yes ? kShopBrowses : kShopSaysGoodbye);
        case kShopSaysGoodbye: PlayShopSound(false); return SetShopState(kShopCloses);
        // Plain notices such as kShopNoMoney or kShopTraded: either key takes them away.
        default: PlayShopSound(false); return SetShopState(kShopBrowses);
    }
}

int ItemShopKey2() { return RunShop(Browse, Answer); }

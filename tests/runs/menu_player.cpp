/*
 * Plays the menu, the bag, the development menu and the title with button presses and waits, and
 * reads the game's own globals to know how far it has come. The steps build on one another:
 * OpenCampMenu and CloseCampMenu enclose OpenScreen and CloseScreen, and the keys meant for a
 * screen go in between. Fixed waits give the screen time, while Until and PressUntil watch for a
 * state. A bag that is too full can interrupt the opening, so OpenCampMenu clears it through
 * ThrowAwayTooMuch before it looks for the icons again.
 */
#include "runs/menu_player.h"

#include <map>
#include <sstream>

#include "game/mode_machine_local.h"
#include "party/item_tables.h"
#include "party/prices.h"
#include "party/save_data.h"
#include "runs/town_player.h"
#include "save/save_menu.h"
#include "screens/in_game_menu.h"
#include "screens/items/item_screen_local.h"
#include "town/town_mode.h"

// The names are taken by value, so the coroutine keeps its own copy while the presses go on over
// many frames.
Play Keys(std::string names) {
    static const std::map<std::string, int> kButtons = {
        {"up", kPadUp},       {"down", kPadDown},         {"left", kPadLeft},     {"right", kPadRight},
        {"cross", kPadCross}, {"circle", kPadCircle},     {"square", kPadSquare}, {"l1", kPadL1},
        {"r1", kPadR1},       {"triangle", kPadTriangle}, {"r2", kPadR2},         {"select", kPadSelect}};
    std::istringstream words(names);
    // A misspelt name makes at() throw instead of being passed over.
    for (std::string name; words >> name;) co_await Press(kButtons.at(name));
    co_await Wait(20);
}

Play OpenCampMenu() {
    constexpr int kSoon = 120;
    const auto isOpen = [] { return InGameMenu.loaded && InGameMenu.state == kMenuIcons; };
    for (int tries = 0; !isOpen(); tries++) {  // the hour may turn in that moment
        // The count starts at 0, so eight rounds are played in full before it gives up.
        if (tries == 8) GiveUp("the menu doesn't open");
        if (WalksInTown()) co_await Press(kPadTriangle);
        // Waits for either outcome: the icons, or a bag that is too full, which has to be dealt
        // with first.
        for (int i = 0; i < kSoon && !isOpen() && !HoldsTooMuch(); i++) co_await NextFrame();
        co_await ThrowAwayTooMuch();
        if (TownMode.GameMode == kTownEvent) co_await SeeScene();
    }
    co_await Wait(30);
}

Play CloseCampMenu() {
    co_await Press(kPadCircle);
    co_await Until(WalksInTown, "the town behind the menu");
    co_await Wait(30);
}

// Down is the one key used, so a slot above the present one is reached by going round past the
// last icon.
Play OpenScreen(int slot) {
    while (InGameMenu.slot != slot) co_await Press(kPadDown);
    co_await Press(kPadCross);
    co_await Wait(70);
}

Play CloseScreen() {
    co_await PressUntil(
        kPadCircle, [] { return InGameMenu.state == kMenuIcons; }, "the icons");
    co_await Wait(20);
}

Play MendTool() {
    // The number of the tool in hand is also the number of steps to the right that lead to it.
    const int equipped = SaveData->GetDngStatus()->equipped[0];
    co_await OpenCampMenu();
    co_await OpenScreen(1);
    co_await Press(kPadRight, equipped);
    co_await Keys("cross down down down cross");
    co_await Wait(120);  // it is seen being done
    co_await Keys("cross");
    co_await CloseScreen();
    co_await CloseCampMenu();
}

Play PointAtPlace(int place) {
    constexpr int kColumns = PERSONAL_BOARD::kColumns;
    // A reference and not a copy, so the loops below see where the last press has brought the
    // cursor.
    const PERSONAL_BOARD& board = ItemScreen.board;
    while (ItemScreen.place != ITEM_SCREEN::kBoard) co_await Press(kPadRight);
    if (board.zone == PERSONAL_BOARD::kBin) co_await Press(kPadLeft);
    // The hand lies where it lay last time.
    while (board.cursor / kColumns > place / kColumns) co_await Press(kPadUp);
    while (board.cursor % kColumns > place % kColumns) co_await Press(kPadLeft);
    while (board.cursor / kColumns < place / kColumns) co_await Press(kPadDown);
    while (board.cursor % kColumns < place % kColumns) co_await Press(kPadRight);
}

// Of the page that shows, where the hand can put down what it carries; -1: all of it has to stay.
static int PlaceOfLeastNeeded() {
    const PERSONAL_BOARD& board = ItemScreen.board;
    const int page = board.page, places = PersonalRetMax(page);
    const auto thingAt = [page](int place) { return SearchBoardNowPosItemExist(page, place); };
    int best = -1;
    float least = 0;
    for (int place = 0; place < places; place++) {
        const int thing = thingAt(place);
        // Leaves out empty places and whatever has a number below the attachments, what is in use,
        // and what the game forbids to throw away.
        if (thing < kFirstAttachment || IsInUse(page, place) || !IsEnableTrushThrow(thing)) continue;
        // With something in hand the two change places, so what is carried must be allowed to lie
        // there.
        if (board.hand.IsThere() && !MayLie(board.hand, OnBoard(page, place))) continue;
        int alike = 0;
        // The place itself is counted too, so alike is at least 1 and the division below is never
        // by zero.
        for (int other = 0; other < places; other++) alike += thingAt(other) == thing;
        // The last one of a default weapon stays; of two, one may go.
        if (alike == 1 && IsDefaultWeapon(thing) >= 0) continue;
        // Three things at a price of 60 come to 20 each, and so go before a single one at 30. On a
        // tie the earlier place wins.
        const float need = static_cast<float>(CalItemMoney(thing, 0)) / static_cast<float>(alike);
        if (best >= 0 && need >= least) continue;
        best = place;
        least = need;
    }
    return best;
}

// Where no place will do, the exchange is left out, and what the hand already carries goes into
// the bin itself.
Play ThrowOneAway() {
    if (const int place = PlaceOfLeastNeeded(); place >= 0) {
        co_await PointAtPlace(place);
        co_await Press(kPadCross);
    }
    while (ItemScreen.board.zone != PERSONAL_BOARD::kBin) co_await Press(kPadRight);
    co_await Press(kPadCross);
}

bool HoldsTooMuch() {
    return InGameMenu.loaded && InGameMenu.state == kCommandItems && ItemScreen.phase == ITEM_SCREEN::kRunning &&
           ItemScreen.mustThrowAway;
}

Play ThrowAwayTooMuch() {
    constexpr int kPatience = 20, kMostPresses = 12;
    const ITEM_SCREEN& screen = ItemScreen;
    const PERSONAL_BOARD& board = screen.board;
    if (!HoldsTooMuch()) co_return;
    co_await Wait(60);
    // The new thing is kept, and another one goes. It may be in his hand already.
    const auto isPage = [&] {
        return board.hand.IsThere() ? WhatIsKindofItem(board.hand.number) == board.page
                                    : screen.tooMany[board.page] > 0;
    };
    // The given key works on the board; from anywhere else Right is pressed instead, which leads
    // back to it.
    const auto go = [&](int onBoard) { return Press(screen.place == ITEM_SCREEN::kBoard ? onBoard : kPadRight); };
    for (int tries = 0; screen.mustThrowAway; tries++) {
        if (tries == kPatience) GiveUp("nothing of what is too much can go");
        for (int i = 0; i < kMostPresses && !isPage(); i++) co_await go(kPadR1);
        if (!board.hand.IsThere()) {
            for (int i = 0; i < kMostPresses && screen.place != ITEM_SCREEN::kBeyond; i++) co_await go(kPadLeft);
            // As many presses up as there are places bring the cursor to the top from wherever it
            // lay; the search then goes down from there.
            co_await Press(kPadUp, BeyondPlaces(board.page));
            for (int i = 1; i < BeyondPlaces(board.page) && ItemUnderCursor() < kFirstAttachment; i++)
                co_await Press(kPadDown);
            co_await Press(kPadCross);
        }
        co_await ThrowOneAway();
        co_await Wait(20);
    }
    co_await CloseScreen();
}

Play SaveGame() {
    co_await Press(kPadSelect | kPadStart);
    co_await Until([] { return mode == kModeDevMenu; }, "the development menu");
    co_await KeepGame();
}

Play KeepGame() {
    co_await Wait(60);
    co_await Press(kPadStart);  // who comes from a game is to save it
    // The card, the book, the question, the answer; then out again.
    for (int i = 0; i < 4; i++) {
        // The wait comes before the press, so that each of the four steps has appeared when Cross
        // answers it.
        co_await Wait(80);
        co_await Press(kPadCross);
    }
    co_await Wait(120);
    co_await PressUntil(
        kPadCircle, [] { return mode == kModeDevMenu; }, "the way out of the books");
    co_await Wait(60);
}

Play ContinueGame() {
    co_await Press(kPadStart);
    co_await Wait(300);
    // Both are asked, since the town's mode alone doesn't yet mean that he can walk.
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown && WalksInTown(); }, "the loaded game");
    co_await Wait(60);
}

// Down into the Cellars five times in a row, and up again each way that there is.

#include <gtest/gtest.h>

#include <cmath>

#include "actors/dungeon_hero.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/town_player.h"
#include "screens/in_game_menu.h"

// Whoever comes down can walk, strike and look into his bag.
static Play GoDownAndAbout() {
    constexpr int kThings = 0;
    co_await GoBelow();
    // A copy of where he stands, to be compared with the live position after the push.
    const Vector from = CharaMain.GetPosition();
    co_await Hold({.ly = 0}, 30);
    // Thirty frames of stick must carry him at least 10 units, or the visit ends here.
    const Vector& hero = CharaMain.GetPosition();
    if (std::hypot(hero.x - from.x, hero.z - from.z) < 10) GiveUp("the hero can't move");
    co_await OpenMenuBelow();
    co_await OpenScreen(kThings);
    co_await CloseScreen();
    co_await PressUntil(kPadCircle, WalksOnFloor, "the floor behind the menu");
}

// "Up" in the menu: by string, for nothing when nobody is left on the floor, or for half of the money.
static Play GoUpByMenu() {
    constexpr int kUp = 4;
    co_await OpenMenuBelow();
    while (InGameMenu.slot != kUp) co_await Press(kPadDown);
    co_await Press(kPadCross);
    co_await Wait(60);
    co_await Press(kPadUp);
    co_await Press(kPadCross);
}

// Takes the name by value, since it is needed again after many frames, when the caller's text may
// be gone.
static Play ComeHome(std::string how) {
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown && WalksInTown(); }, how.c_str());
    LookAway(false);
    co_await Wait(150);
    Show(how);
    LookAway(true);
}

static int CountStrings() { return GetNowItemNum(Item::BallOfString, &SaveData->GetDngStatus()->pack); }

static Play VisitFiveTimes() {
    CDngStatusData& party = *SaveData->GetDngStatus();
    co_await BeginNewGame();
    LookAway(true);

    co_await GoDownAndAbout();
    // Counted below, before going up: the way home by string should cost exactly one. The same
    // number is expected again after the empty floor, as neither the stair nor being carried home
    // uses any.
    const int strings = CountStrings() - 1;
    co_await GoUpByMenu();
    co_await ComeHome("by-string");
    EXPECT_EQ(CountStrings(), strings);

    co_await GoDownAndAbout();
    co_await GoHome();
    co_await ComeHome("by-the-stair");

    co_await GoDownAndAbout();
    // One point of life and no water, so that thirst ends him soon without a fight.
    party.life[0] = 1;
    party.water[0] = 0;
    co_await Until([&party] { return party.life[0] <= 0; }, "the end of somebody who thirsts");
    co_await Wait(300);
    EXPECT_EQ(mode, kModeDungeon) << "the last words stay until a key is pressed";
    co_await ComeHome("carried");
    EXPECT_EQ(party.life[0], party.maxLife[0]);

    co_await GoDownAndAbout();
    // With nobody left on the floor "Up" takes neither string nor money, though he still has
    // strings.
    ClearMonsters();
    co_await GoUpByMenu();
    co_await ComeHome("from-an-empty-floor");
    EXPECT_EQ(CountStrings(), strings);

    while (CountStrings() > 0) party.LostItem(Item::BallOfString);
    // With the strings gone, only money can pay for the way up: of 100, 50 must remain.
    party.money = 100;
    co_await GoDownAndAbout();
    co_await GoUpByMenu();
    co_await ComeHome("for-half-of-the-money");
    EXPECT_EQ(party.money, 50);
}

TEST(Run, FiveVisits) { PlayGame("visits", VisitFiveTimes); }

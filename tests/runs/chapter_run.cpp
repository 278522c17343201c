// The first chapter as a player meets it.

#include <gtest/gtest.h>

#include "game/mode_machine_local.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/town_player.h"
#include "screens/shop.h"
#include "screens/shop_local.h"
#include "town/town_mode.h"

// The hole by the well.
static Play GoDown() {
    co_await WalkTo(700, -60);
    for (int i = 0; mode != kModeDungeon; i++) {
        if (i == 2400) GiveUp("the hole doesn't lead down");
        PadInput input = WalksInTown() ? TowardInTown(700, -150) : PadInput{};
        if (i % 24 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
}

// Where the houses and trees of Brellin can stand, by kind: as in its demo layout.
static constexpr float kPlaces[][2] = {{900, 200}, {1250, 200}, {1300, 800}, {400, 250}, {250, 850},
                                       {800, 800}, {150, 700},  {1050, 550}, {800, 550}, {350, 50},
                                       {650, 50},  {950, 50},   {200, 200},  {250, 450}};
static constexpr int kShop = 1;

// All that has been found and doesn't stand yet.
static Play Build() {
    co_await Press(kPadSelect);
    co_await Until([] { return TownMode.GameMode == kTownBuilding; }, "building");
    co_await Wait(60);
    for (int kind = 0; kind < static_cast<int>(std::size(kPlaces)); kind++) {
        const EDITPARTS_INFO* piece = EditPartsInfo.GetPartsInfo(kind);
        if (!piece->enabled || piece->placed > 0) continue;
        co_await SetDown(kind, kPlaces[kind][0], kPlaces[kind][1]);
        Show("placed-" + std::to_string(kind));
    }
    co_await Press(kPadSelect);
    co_await Until([] { return TownMode.GameMode != kTownBuilding; }, "the town again");
    co_await Wait(60);
    co_await SeeScene();
}

// Down as far as he can, and back with what he has found.
static Play VisitCellars() {
    co_await GoDown();
    co_await ChooseFloor();
    for (int floor = 0; floor < 3 && mode == kModeDungeon; floor++) {
        co_await CollectAll();
        if (mode != kModeDungeon || IsWeary()) break;
        co_await GoDeeper();
    }
    if (mode == kModeDungeon) co_await GoHome();
    co_await Until(WalksInTown, "Brellin");
    co_await Wait(150);
    co_await SeeScene();
    co_await MendTool();
}

// Ilse's shop: something to eat for the way.
static Play Shop() {
    const CDngStatusData& party = *SaveData->GetDngStatus();
    co_await EnterHouse("i01h01");
    co_await WalkTo(24, 10);
    co_await Hold({.ly = 0}, 60);
    co_await PressUntil(
        kPadCross, [] { return ShopMenu.state == kShopGreets; }, "a customer's welcome");
    co_await Wait(90);
    const int money = party.money;
    co_await Keys("cross triangle cross");
    Show("shop");
    EXPECT_LT(party.money, money);
    co_await PressUntil(kPadCircle, WalksInTown, "the room behind the counter");
    co_await Wait(60);
    co_await LeaveHouse();
}

static Play PlayChapter() {
    co_await BeginNewGame();
    Show("arrival");
    for (int visit = 1; visit <= 2; visit++) {
        co_await VisitCellars();
        Show("home-" + std::to_string(visit));
        co_await Build();
        Show("built-" + std::to_string(visit));
    }
    // Whoever develops the game has the rest of the town at once.
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await PressForDevelopment(kPadTriangle);
    co_await Wait(60);
    co_await Press(kPadSelect);
    co_await PressUntil(kPadCross, WalksInTown, "the way back from building");
    co_await Shop();

    const int money = SaveData->GetDngStatus()->money;
    co_await SaveGame();
    SaveData->Initialize();
    co_await ContinueGame();
    Show("loaded");
    EXPECT_EQ(SaveData->GetDngStatus()->money, money);
    EXPECT_GT(EditPartsInfo.GetPartsInfo(kShop)->placed, 0);
}

TEST(Run, Chapter) { PlayGame("chapter", PlayChapter); }

// The first chapter as a player meets it: the Cellars on foot, what came up from there, and a saved game. Only for the
// shop developers' keys build the rest of the town.

#include <gtest/gtest.h>

#include <algorithm>

#include "game/mode_machine_local.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/town_player.h"
#include "screens/shops/shop.h"
#include "screens/shops/shop_local.h"
#include "town/town_mode.h"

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

// Through the first floor, and back with what he has found.
static Play VisitCellars() {
    co_await GoBelow();
    Show("cellars");
    LookAway(true);
    co_await CollectAll();
    if (mode == kModeDungeon) co_await GoHome();
    co_await Until(WalksInTown, "Brellin");
    LookAway(false);
    co_await Wait(150);
    co_await SeeScene();
    co_await MendTool();
}

// To Ilse's counter and back.
static Play Shop() {
    co_await EnterHouse("i01h01");
    co_await WalkTo(24, 10);
    co_await Hold({.ly = 0}, 60);
    co_await PressUntil(
        kPadCross, [] { return ShopMenu.state == kShopGreets; }, "a customer's welcome");
    co_await Wait(90);
    Show("shop");
    co_await PressUntil(kPadCircle, WalksInTown, "the room behind the counter");
    co_await Wait(60);
    co_await LeaveHouse();
}

static Play PlayChapter() {
    co_await BeginNewGame();
    Show("arrival");
    // Some visits end early. He goes again until something stands.
    const auto stands = [](const EDITPARTS_INFO& piece) { return piece.placed > 0; };
    const CDngStatusData& party = *SaveData->GetDngStatus();
    for (int visit = 1; std::ranges::none_of(EditPartsInfo.parts, stands); visit++) {
        if (visit == 5) GiveUp("the Cellars give nothing");
        co_await VisitCellars();
        co_await Build();
        Show("built-" + std::to_string(visit));
    }
    // Whoever develops the game has the rest of the town at once.
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await PressForDevelopment(kPadL1 | kPadTriangle);
    co_await Wait(60);
    co_await Press(kPadSelect);
    co_await PressUntil(kPadCross, WalksInTown, "the way back from building");
    co_await Shop();

    const int money = party.money;
    co_await SaveGame();
    SaveData->Initialize();
    co_await ContinueGame();
    Show("loaded");
    EXPECT_EQ(party.money, money);
    EXPECT_GT(EditPartsInfo.GetPartsInfo(kShop)->placed, 0);
}

TEST(Run, Chapter) { PlayGame("chapter", PlayChapter); }

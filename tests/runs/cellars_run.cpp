// Two ways down into the Cellars: one that ends badly, and one that comes home with something to build.

#include <gtest/gtest.h>

#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "game/mode_machine_local.h"
#include "party/item_tables.h"
#include "party/parts_catalogue.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/weapon_values.h"
#include "runs/dungeon_player.h"
#include "runs/town_player.h"
#include "town/town_mode.h"

// Somebody who has been playing for a while: stronger, with Ruda and something to eat.
static void Prepare() {
    constexpr int kLife = 250;
    constexpr float kWater = 90;
    CDngStatusData& party = *SaveData->GetDngStatus();
    for (int who = 0; who < 2; who++) {
        party.life[who] = party.maxLife[who] = kLife;
        party.water[who] = party.maxWater[who] = kWater;
    }
    if (party.partySize == 1) {
        party.partySize = 2;
        party.GetItem(Item::TackBellows, 0);
        EquipDefaultWeapon(1);
        party.GetItem(Item::ThornHook, 0);
        party.equipped[0] = 1;
    }
    for (const int provision : {Item::HalfAGoose, Item::SnowWater}) {
        for (int i = GetNowItemNum(provision, &party.pack); i < 9; i++) party.GetItem(provision, 0);
    }
    party.pack.active[0] = Item::SpareRivet;
    party.pack.activeCount[0] = 9;
}

static Play BuildWithFinds() {
    const int kind = EditPartsInfo.GetNextParts(-1);
    if (kind < 0) GiveUp("nothing to build with");
    const int before = EditPartsInfo.parts[kind].placed;
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await SetDown(kind, 450, 250);
    co_await Wait(30);
    Show("built");
    EXPECT_GT(EditPartsInfo.parts[kind].placed, before);
}

static Play VisitCellars() {
    co_await BeginNewGame();

    // Alone and too far: until nobody stands any more.
    co_await GoBelow();
    Show("first-floor");
    co_await Collect(2);
    Show("collected");
    LookAway(true);
    for (int i = 0; i < 6 && mode == kModeDungeon; i++) {
        co_await GoDeeper();
        if (mode == kModeDungeon) co_await Collect(CFloor::kEvents);
    }
    // Of thirst, at last.
    co_await PressUntil(
        kPadCircle, [] { return mode != kModeDungeon; }, "somebody who falls", 60000);
    LookAway(false);
    co_await PressUntil(kPadCross, WalksInTown, "the town again");
    co_await Wait(60);
    Show("carried-home");

    // Better provided, and as often as it takes.
    for (int way = 0; way < 4; way++) {
        Prepare();
        co_await GoBelow();
        if (way == 0) {
            co_await ChangeMember(1);
            Show("ruda");
            co_await ChangeMember(0);
        }
        int floor = 0;
        while (floor < 3 && mode == kModeDungeon && UserStatus->floor == floor) {
            LookAway(true);
            if (floor == 0) co_await Collect(2);
            if (mode == kModeDungeon) co_await GoDeeper();
            LookAway(false);
            co_await Wait(30);
            floor++;
            Show("floor" + std::to_string(floor));
        }
        if (floor == 3 && mode == kModeDungeon && UserStatus->floor == floor) break;
        if (mode == kModeDungeon) co_await FollowThreadHome();
        co_await PressUntil(kPadCross, WalksInTown, "the town once more");
    }
    if (mode != kModeDungeon) GiveUp("they never get three floors down");
    co_await FollowThreadHome();
    co_await PressUntil(kPadCross, WalksInTown, "the town");
    co_await Wait(60);
    co_await BuildWithFinds();
}

// The gate's key wants a place in the bag: something has to go.
static Play GoDownWithFullBag() {
    co_await BeginNewGame();
    Prepare();
    CDngStatusData& party = Party();
    while (party.CheckItemGet(Item::Pebble) == 0) party.GetItem(Item::Pebble, 0);
    LookAway(true);
    co_await GoBelow();
    const int pebbles = GetNowItemNum(Item::Pebble, &party.pack);
    co_await GoDeeper();
    EXPECT_EQ(UserStatus->floor, 1);
    EXPECT_LT(GetNowItemNum(Item::Pebble, &party.pack), pebbles);
    EXPECT_FALSE(party.bagFull);
}
TEST(Run, FullBag) { PlayGame("full-bag", GoDownWithFullBag); }

// Takes minutes, and luck with the floors. Run.Chapter goes below for a minute; this one is played by hand, with
// --gtest_also_run_disabled_tests.
TEST(Run, DISABLED_Cellars) { PlayGame("cellars", VisitCellars); }

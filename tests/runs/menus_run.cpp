// Every screen that opens in town, with whatever it offers: developers' keys fill the purse, the town and the party.

#include <gtest/gtest.h>

#include <span>
#include <string>

#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/parts_catalogue.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "party/weapon_values.h"
#include "runs/developer.h"
#include "runs/menu_player.h"
#include "runs/town_player.h"
#include "screens/in_game_menu.h"
#include "screens/shops/shop_local.h"
#include "town/town_mode.h"

// The development list of all things, which opens on the item screen.
static Play GetThings(std::span<const int> items) {
    // Entries lie in rows of eight, and the cursor is taken to start on entry 106. From there to
    // entry 120 it is 14 on: one row down to 114, then six to the right, the last of which runs
    // over the end of the row.
    constexpr int kInRow = 8;
    int cursor = 106;
    co_await PressForDevelopment(kPadR3);
    for (const int item : items) {
        // The list's order isn't that of the numbers: what lies below kFirstItem comes after an
        // offset of 167, and the items themselves are moved back by 129.
        const int target = item < kFirstItem ? item + 167 : item - 129;
        // Division and remainder both round towards zero, so for a target further back both are
        // negative or zero: 14 back is one row up and six to the left.
        const int left = target - cursor, down = left / kInRow, right = left % kInRow;
        co_await Press(down > 0 ? kPadDown : kPadUp, std::abs(down));
        co_await Press(right > 0 ? kPadRight : kPadLeft, std::abs(right));
        co_await Press(kPadCross);
        cursor = target;
    }
    Show("all-things");
    co_await Press(kPadCircle);
}

// UseItems finds these by counted key presses, so another order or number of things changes what
// its keys reach. The pebble stands here twice because two are expected at hand, and later one in
// the bag after Store.
constexpr int kThings[] = {Item::Bread,       Item::HillCheese, Item::Pebble,     Item::Pebble, Item::MendingWax,
                           Item::MastersMark, Item::RoadMap,    Item::LeadWeight, Item::Ember,  Item::HopKnife};

static Play UseItems() {
    // A reference into the save data, so the checks below see what the screen has just done.
    const ITEM_PACK& bag = SaveData->GetDngStatus()->pack;
    co_await OpenScreen(0);
    co_await GetThings(kThings);
    Show("items");

    // Eats the bread.
    SaveData->GetDngStatus()->life[0] -= 20;
    co_await Keys("right right right right cross left left down");
    Show("items-carries");
    co_await Keys("cross");
    Show("items-eats");
    co_await Wait(90);
    EXPECT_EQ(GetNowItemNum(Item::Bread, &bag), 0);
    co_await Keys("left");
    co_await PressForDevelopment(kPadTriangle);  // money
    co_await Keys("right");

    // Two pebbles at hand, and both back.
    co_await Keys("right up right right right triangle");
    co_await Keys("right triangle");
    // The second pebble joins the first in the same place at hand, which therefore counts two.
    EXPECT_EQ(bag.active[0], Item::Pebble);
    EXPECT_EQ(bag.activeCount[0], 2);
    co_await Keys("left left left left left left left");
    Show("items-at-hand");
    co_await Keys("square");
    EXPECT_EQ(bag.activeCount[0], 0);

    // The cheese goes into the bin.
    co_await Keys("right right right right right cross right right right");
    Show("items-bin");
    co_await Keys("cross");
    // One cheese was fetched, so none may be left once the bin has taken it.
    EXPECT_EQ(GetNowItemNum(Item::HillCheese, &bag), 0);
    co_await Keys("r1");
    Show("items-tools");
    co_await Keys("r1");
    Show("items-fittings");
    co_await Keys("r1 left square");
    Show("items-tidy");
    co_await CloseScreen();
}

static Play UseTools() {
    CDngStatusData& party = *SaveData->GetDngStatus();
    // The first hero's second tool. The reference stays on this place in the save data, so the
    // checks follow the same tool through fitting, mending and its new level.
    WEAPON_HAVE& knife = party.weapon[0][1];
    co_await OpenScreen(1);
    co_await Keys("right");
    Show("tools");
    co_await Keys("cross right");
    Show("tools-let-go");
    co_await Keys("left cross");
    co_await Wait(40);
    // The number in equipped counts within the hero's own tools: 1 is the knife above.
    EXPECT_EQ(party.equipped[0], 1);
    Show("tools-in-hand");

    co_await Keys("down cross");
    Show("tools-fitting");
    co_await Keys("cross left cross");
    EXPECT_GT(GetNowWeaponAttachNum(&knife), 0);
    Show("tools-fitted");
    co_await Keys("r1");
    Show("tools-elements");
    co_await Keys("r1");
    Show("tools-families");
    co_await Keys("circle down cross");
    Show("tools-burns");
    co_await Keys("circle");

    // Worn down by hand, so that the mending has something to fill and the check against the
    // maximum means something.
    knife.durability = 12;
    co_await Keys("down cross");
    // The picture is taken halfway through the 120 frames that MendTool also waits before its last
    // Cross.
    co_await Wait(60);
    Show("tools-mends");
    co_await Wait(60);
    co_await Keys("cross");
    EXPECT_EQ(knife.durability, knife.maxDurability);

    co_await Keys("down cross");
    Show("tools-asks-level");
    co_await Keys("up cross");
    // The wait is split in two so that the picture falls within the change, and the closing Cross
    // comes after it.
    co_await Wait(200);
    Show("tools-level");
    co_await Wait(200);
    co_await Keys("cross");
    EXPECT_EQ(knife.level, 1);

    co_await Keys("cross up cross");
    Show("tools-becomes");
    co_await Keys("cross");
    Show("tools-needs");
    co_await CloseScreen();
}

static Play LookAtPeople() {
    co_await OpenScreen(2);
    co_await PressForDevelopment(kPadCross);  // two more join
    co_await PressForDevelopment(kPadCross);
    co_await Wait(10);
    Show("people");
    co_await Keys("down");
    co_await Wait(20);
    Show("people-turned");
    co_await CloseScreen();
}

static Play LookAtPieces() {
    co_await OpenScreen(3);
    Show("pieces");
    co_await Keys("cross");
    Show("pieces-warns");  // they are set down elsewhere
    co_await Keys("cross");
    co_await CloseScreen();
}

static Play LookAtMap() {
    co_await OpenScreen(4);
    co_await Wait(60);
    Show("map");
    co_await Keys("right cross");
    // The question alone must not choose a destination yet. CloseScreen then backs out with
    // Circle, so the party stays in this town for the steps that follow.
    EXPECT_EQ(MenuMapJumpMode, -1) << "it asks first";
    Show("map-asks");
    co_await CloseScreen();
}

// One saves elsewhere, and the menu says so.
static Play TryToSave() {
    co_await OpenScreen(5);
    // The icons are still in charge after Cross, so there is no screen to close here.
    EXPECT_EQ(InGameMenu.state, kMenuIcons);
    Show("save");
}

static Play ChangeOptions() {
    // Points into the live settings. The option is switched on the screen first and must reach
    // them when the screen closes, hence one check before and one after.
    const int32_t* config = SaveData->GetConfigData();
    co_await OpenScreen(6);
    co_await Keys("down right cross");
    EXPECT_EQ(config[kVibrationOff], 0) << "not before the screen closes";
    Show("options");
    co_await Keys("r1");
    Show("options-more");
    co_await CloseScreen();
    EXPECT_EQ(config[kVibrationOff], 1);
}

static Play ReadNotes() {
    co_await OpenScreen(7);
    Show("notes");
    co_await Keys("cross");
    Show("notes-pages");
    co_await Keys("cross");
    co_await Wait(60);
    Show("notes-page");
    co_await CloseScreen();
}

// The building mode, with all pieces of the town found and whole.
static Play Build() {
    constexpr int kLodging = 0, kShop = 1, kWatchHouse = 4, kCountingHouse = 5;
    // Asks anew at each call, so it can be used before and after a piece is set down.
    const auto placed = [](int kind) { return EditPartsInfo.GetPartsInfo(kind)->placed; };
    co_await Press(kPadSelect);
    co_await Wait(60);
    Show("building");
    co_await Press(kPadTriangle);
    co_await Wait(60);
    Show("building-menu");
    co_await Keys("cross");
    co_await Wait(40);
    for (int i = 0; i < 8; i++) {  // a key of development
        // Four frames with Circle alone, then four with Cross added while Circle stays down. The
        // first set of input is left empty and the buttons go into the second.
        co_await NextFrame{{}, {.buttons = static_cast<uint16_t>(i < 4 ? kPadCircle : kPadCircle | kPadCross)}};
    }
    co_await Wait(20);
    Show("building-pieces");
    co_await Keys("circle");
    co_await Wait(40);
    co_await Keys("circle");
    co_await Wait(60);

    co_await SetDown(kLodging, 750, 250, 1);
    EXPECT_EQ(placed(kLodging), 1);
    EXPECT_EQ(EditPartsInfo.GetRequest(kLodging), 1) << "the door to the east";
    Show("building-lodging");
    co_await SetDown(kShop, 450, 250);
    EXPECT_EQ(placed(kShop), 1);
    co_await SetDown(kCountingHouse, 650, 550);
    EXPECT_EQ(placed(kCountingHouse), 1);
    // The same spot as the lodging's, so this piece has to be refused and its count must stay at
    // 0.
    co_await SetDown(kWatchHouse, 750, 250);
    EXPECT_EQ(placed(kWatchHouse), 0) << "there stands the lodging";
    Show("building-taken");

    co_await Press(kPadTriangle);
    co_await Wait(100);
    co_await Press(kPadCircle);
    co_await Wait(40);
    co_await Keys("down down cross");
    co_await Wait(200);
    Show("wishes");
    co_await Keys("circle");
    co_await Wait(40);
    co_await Keys("circle");
    co_await Wait(60);
    co_await PressUntil(kPadSelect, WalksInTown, "the town to walk in", 600);
}

// Ilse's shop, and by the menu out of it again.
static Play Shop() {
    // The party is a reference and shows the purse as it is now; the sum before buying is
    // therefore copied into money further down.
    const CDngStatusData& party = *SaveData->GetDngStatus();
    LookAway(true);
    co_await EnterHouse("i01h01");
    co_await WalkTo(24, 10);
    LookAway(false);
    co_await Hold({.ly = 0}, 60);
    co_await PressUntil(
        kPadCross, [] { return ShopMenu.state == kShopGreets; }, "a customer's welcome");
    co_await Wait(90);
    Show("shop");
    const int money = party.money;
    co_await Keys("cross triangle");
    Show("shop-asks");
    co_await Keys("cross");
    EXPECT_LT(party.money, money);
    co_await Wait(60);
    Show("shop-bought");
    co_await PressUntil(kPadCircle, WalksInTown, "the room behind the counter");
    co_await Wait(60);

    co_await OpenCampMenu();
    // The slot that shows the map in the street; in a house it asks whether to leave, and Up then
    // Cross agrees.
    co_await OpenScreen(4);
    Show("house-asks");
    co_await Keys("up cross");
    co_await Until([] { return TownMode.GameMode == kTownWalking; }, "the street");
    co_await Wait(90);
    Show("house-left");
}

// Odda keeps a pebble.
static Play Store() {
    const ITEM_PACK& bag = SaveData->GetDngStatus()->pack;
    LookAway(true);
    co_await WalkTo(650, 690, 20);  // before her house, whose feast begins
    co_await TalkTo("p13a");
    LookAway(false);
    // The shop and the cellar share one ShopMenu and the same greeting state; that it doesn't sell
    // is what tells the cellar apart.
    co_await PressUntil(
        kPadCross, [] { return ShopMenu.state == kShopGreets && !ShopMenu.sells; }, "Odda's cellar");
    co_await Wait(90);
    Show("storage");
    co_await Keys("cross triangle cross");
    co_await Wait(60);
    // Two pebbles were fetched and both came back from his hand in UseItems, so with one stored a
    // single one remains.
    EXPECT_EQ(GetNowItemNum(Item::Pebble, &bag), 1);
    Show("storage-keeps");
    co_await PressUntil(kPadCircle, WalksInTown, "the street before Odda's house");
}

// The order matters, as all steps share one game. Build starts and ends in the street, before the
// menu is opened. UseItems comes before UseTools and the two shops, since it fetches the things
// and the money. Everything from the icons to the last CloseScreen happens within one opening of
// the menu, and Shop and Store need the town again.
static Play OpenEveryScreen() {
    LookAway(true);
    co_await BeginNewGame();
    LookAway(false);
    co_await Build();
    co_await OpenCampMenu();
    Show("icons");
    co_await UseItems();
    co_await UseTools();
    co_await LookAtPeople();
    co_await LookAtPieces();
    co_await LookAtMap();
    co_await TryToSave();
    co_await ChangeOptions();
    co_await ReadNotes();
    co_await LookAtPieces();
    co_await OpenScreen(0);
    // Asked after all the other screens have been opened and closed, with the item screen open a
    // second time: a fading that one of them left in this shared message would show here.
    EXPECT_EQ(AtoraNameMes.alpha, 128) << "no screen leaves anything behind";
    co_await CloseScreen();
    co_await CloseCampMenu();
    co_await Shop();
    co_await Store();
}

// The expectations stand within the steps themselves, so a failure names the screen where it
// happened.
TEST(Run, Menus) { PlayGame("menus", OpenEveryScreen); }

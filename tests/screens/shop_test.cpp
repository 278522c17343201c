/*
 * Drives the item shop and the storage through their key handling and checks that neither things
 * nor money get lost or doubled. One fixture runs the whole shop loop frame by frame, from
 * greeting to closing. The other sets the menu up by hand, calls the key handlers directly with
 * random buttons, and compares the party's wealth before and after. While a trade is open, goods
 * lie on the wrong side of the counter, so the count goes by the owner that ShopTrade keeps for
 * each place.
 */
#include "screens/shops/shop.h"

#include <gtest/gtest.h>

#include <map>

#include "core/numbers.h"
#include "party/prices.h"
#include "screens/menu_scene.h"
#include "screens/shops/item_shop.h"
#include "screens/shops/shop_local.h"
#include "screens/things.h"

// Runs a shop on the demo disc and looks at it.
class Shops : public MenuScene {
protected:
    // CommonShopLoop gives 0 while the shop is open, and the step turns that round. So a result of
    // 0 from Wait means that the shop has closed.
    int Wait(int frames) {
        return Run(frames, 0, [] { return CommonShopLoop() == 0 ? 1 : 0; });
    }
    // One frame with the button and one without, so that pressing the same button again counts as
    // a new press. If the first frame closes the shop, the second isn't run.
    int Press(int button) {
        const int open = Run(1, button, [] { return CommonShopLoop() == 0 ? 1 : 0; });
        return open ? Wait(1) : 0;
    }
    void Open(int number) {
        ShopNoInput(kBlocks, number, kMenuInTown);
        // The limit of 300 frames ends the wait even if the keeper never greets; the checks after
        // it then fail instead of the test hanging.
        for (int i = 0; i < 300 && ShopMenu.state != kShopGreets; i++) Wait(1);
    }
    void Look(const std::string& name) {
        Wait(kFieldsUntilStill);
        SaveShown("shop_" + name);
    }
};

// All that there is in the world, counted: what the party has, what is stored, and what it was paid for.
struct Wealth {
    Things things;
    int money = 0;

    // Numbers below kFirstAttachment are empty places and don't count. howMany may be negative to
    // take something away; that can leave an entry at 0, which makes the map differ from one
    // without the entry.
    void Count(int number, int howMany = 1) {
        if (number >= kFirstAttachment) things[number] += howMany;
    }
    bool operator==(const Wealth&) const = default;
};

static Wealth CountWealth() { return {CountThings(), SaveData->dngStatus.money}; }

// Both kinds of shop without pictures, under a player who presses whatever comes to hand.
class ShopRules : public testing::Test {
protected:
    static constexpr int kSteps = 1'000'000;

    ShopRules() {
        SaveData->Initialize();
        CDngStatusData& party = SaveData->dngStatus;
        party.partySize = 4;
        party.money = 30000;
        party.pack.active[0] = Item::Bread;
        party.pack.activeCount[0] = 3;
        for (int member = 1; member < 4; member++) party.GetItem(GetDefaultWeaponNo(member) + 1, 0);
        // 17 and 123 have no common divisor, so the 44 numbers are all different though they jump
        // about: 0, 17, 34 and so on to 119, then 136 % 123 = 13.
        for (int i = 0; i < 44; i++) party.GetItem(kFirstItem + i * 17 % 123, 0);
        for (int i = 0; i < 36; i++) party.GetItem(kFirstAttachment + i, 0);
        for (const int weapon : {Item::HopKnife, Item::TurfSpade, Item::Sprigger, Item::TentMallet, Item::SheepBell})
            party.GetItem(weapon, 0);
    }

    // Numbers below 100 are item shops, and 100 is the storage with number 0. The whole menu is
    // made anew and starts at browsing, so no loading or greeting has to run first.
    static void Open(int number) {
        ShopMenu = SHOP_MENU();
        ShopMenu.sells = number < 100;
        ShopMenu.number = number % 100;
        ShopMenu.ready = true;
        ShopMenu.state = kShopBrowses;
        InitPersonalBoardMode(&ShopMenu.board, PERSONAL_BOARD::kPages, PERSONAL_BOARD::kItems);
        ShopMenu.sells ? InitItemShop2() : InitChargeShop();
    }
    static int PressSomething() {
        // Cross, Right and Down stand here twice, so each of them comes up two times in twelve and
        // the others once.
        static constexpr int kButtons[] = {kPadUp, kPadDown,   kPadLeft,     kPadRight,  kPadCross, kPadCross,
                                           kPadR1, kPadCircle, kPadTriangle, kPadSquare, kPadRight, kPadDown};
        // The pad is first updated with nothing pressed. Without that, the same button drawn twice
        // running would look held and not pressed again.
        SetPadInput(0, {.buttons = 0});
        GamePad.UpDate();
        const int button = kButtons[RandomBelow(std::size(kButtons))];
        SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
        GamePad.UpDate();
        return button;
    }
};

TEST_F(ShopRules, AStorageLosesNothing) {
    GamePad.Init();
    Wealth before = CountWealth();
    // The steps are counted by the inner loop, across visits; a visit ends when the key handler
    // says so or when the steps run out.
    for (int i = 0; i < kSteps;) {
        Open(100);
        for (int closed = 0; !closed && i < kSteps; i++) {
            PressSomething();
            // To be read before the key is handled, since the key may move the cursor out of the
            // bin or into it.
            const bool inBin = ShopMenu.board.zone == PERSONAL_BOARD::kBin && ShopMenu.side == SHOP_MENU::kBoard;
            closed = ChargeShopKey();
            // Only the bin swallows anything.
            if (inBin) {
                before = CountWealth();
            } else if (i % 16 == 0 || closed) {
                // Outside the bin, the count is made at every 16th step and at closing, so the
                // step in the message can be up to 15 later than the loss.
                ASSERT_EQ(CountWealth(), before) << "step " << i;
            }
            ASSERT_FALSE(closed && ShopMenu.board.hand.number >= kFirstAttachment);
        }
    }
}

// Who gives something and takes the same in one trade has what he had, and has paid for it.
static int CostOfExchangingTheSame() {
    // First the shop's goods that lie on the party's board are counted by number. Then each thing
    // of the party's on the shelf is paired with one of the same number, and each pair costs the
    // buying price less the selling price. With prices of 10 and 5, say, one pair costs 5.
    std::map<int, int> taken;
    for (int page = 0; page < 3; page++) {
        for (int i = 0; i < PersonalRetMax(page); i++) {
            if (ShopTrade.OwnerOf(page, i) == kOfTheShop) taken[ThingAt(OnBoard(page, i)).number]++;
        }
    }
    int cost = 0;
    for (const auto& [thing, owner] : ShopTrade.shelf) {
        // The count is looked at before it goes down, so with one taken and two given only the
        // first finds a partner. Numbers that were never taken start at 0 and find none.
        if (owner != kOfTheParty || taken[thing.number]-- <= 0) continue;
        cost += CalItemMoney(thing.number, 0) - CalItemMoney(thing.number, 1);
    }
    return cost;
}

// Money only changes for what changes hands, at its price; and nothing changes hands without it.
TEST_F(ShopRules, AnItemShopIsPaidForWhatItGives) {
    // Wealth as if the open trade were undone: the shop's goods on the board or in the hand are
    // taken off, and the party's goods on the shelf are added. So merely carrying things across
    // the counter changes nothing.
    auto owned = [] {
        Wealth wealth = CountWealth();
        for (int page = 0; page < 3; page++) {
            for (int i = 0; i < PersonalRetMax(page); i++) {
                if (ShopTrade.OwnerOf(page, i) == kOfTheShop) wealth.Count(ThingAt(OnBoard(page, i)).number, -1);
            }
        }
        if (ShopTrade.inHand == kOfTheShop) wealth.Count(ShopMenu.board.hand.number, -1);
        for (const CShopTrade::PLACE& place : ShopTrade.shelf) {
            if (place.owner == kOfTheParty) wealth.Count(place.thing.number);
        }
        // A thing borrowed from the shop and taken off again leaves an entry of 0, which would not
        // equal a count that has no such entry.
        std::erase_if(wealth.things, [](const auto& entry) { return entry.second == 0; });
        return wealth;
    };
    GamePad.Init();
    for (int i = 0, visit = 0; i < kSteps; visit++) {
        Open(visit % kItemShops);
        Wealth before = owned();
        for (int closed = 0; !closed && i < kSteps; i++) {
            PressSomething();
            const bool inBin = ShopMenu.board.zone == PERSONAL_BOARD::kBin && ShopMenu.side == SHOP_MENU::kBoard;
            const int state = ShopMenu.state;
            // The state and the cost must be taken before the key, because the key may settle the
            // trade, and then the owners no longer tell what was exchanged.
            const int exchanged = CostOfExchangingTheSame();
            closed = ItemShopKey2();
            const bool pays = state == kShopAsksTrade || state == kShopAsksBuy || state == kShopAsksSell;
            if (!inBin && !pays && !closed && i % 16 != 0) continue;
            const Wealth now = owned();
            if (pays) {
                // The price is what the money should change by. Things exchanged for their like
                // don't show in the difference of the counts, so their cost is put in first; a
                // plain sale has none.
                int price = ShopTrade.IsSelling() ? 0 : -exchanged;
                std::map<int, int> changes = now.things;
                for (const auto& [number, count] : before.things) changes[number] -= count;
                // More of a thing is paid for at the buying price, less of it brings the selling
                // price. Two fewer at a selling price of 5 give 0 - (-2 * 5) = +10.
                for (const auto& [number, more] : changes) price -= more * CalItemMoney(number, more < 0);
                ASSERT_EQ(now.money - before.money, price) << "step " << i;
            } else if (!inBin) {
                ASSERT_EQ(now, before) << "step " << i;
            }
            before = now;
        }
        // The next visit starts with anything from no money to the most there can be, so that both
        // refusals and purchases come up. The count is taken after this, so it isn't seen as a
        // change.
        SaveData->dngStatus.money = static_cast<uint16_t>(RandomBelow(kMostMoney + 1));
    }
}

TEST_F(ShopRules, ASawThatIsStoredIsTheOnlyOne) {
    // The shop is opened again for each question, because the shelf is filled on opening from what
    // the party has at that time.
    const auto sellsSaw = [] {
        Open(1);
        return std::ranges::any_of(ShopTrade.shelf, [](const auto& p) { return p.thing.number == Item::FoldingSaw; });
    };
    EXPECT_TRUE(sellsSaw());
    SetThing({THING_PLACE::kStored, kWeaponItem, 4}, NewThing(Item::FoldingSaw));
    EXPECT_FALSE(sellsSaw());
}

TEST_F(Shops, IlseBuysAndSells) {
    TakePictures();
    Open(0);
    Wait(90);
    Look("greeting");
    Press(kPadCross);
    Press(kPadTriangle);
    Look("asks");
    Press(kPadCross);
    Wait(4);
    Look("bought");

    // A trade: fresh bread for yesterday's.
    const auto press = [this](int times, int button) {
        for (int i = 0; i < times; i++) Press(button);
    };
    // Taken after the first purchase, so that only the trade counts below.
    const int money = party->money;
    Press(kPadCross);
    press(5, kPadRight);
    press(3, kPadDown);
    Press(kPadCross);
    press(3, kPadUp);
    Press(kPadCross);
    press(5, kPadLeft);
    Look("carries");
    Press(kPadCross);
    Press(kPadCircle);
    Press(kPadCross);
    Wait(90);
    Look("trade");
    Press(kPadCross);
    EXPECT_EQ(party->money, money - 10);
    Wait(90);
    Press(kPadCross);

    // What was taken and offered goes back when the player leaves it there.
    const Wealth wealth = CountWealth();
    Press(kPadUp);
    Press(kPadCross);
    press(2, kPadRight);
    press(3, kPadDown);
    Press(kPadCross);
    Press(kPadCircle);
    Press(kPadCircle);
    // The second Circle doesn't close the shop while goods lie on the wrong side; it stops at this
    // state, and one more Circle gives them back.
    EXPECT_EQ(ShopMenu.state, kShopTradeIsOpen);
    Press(kPadCircle);
    EXPECT_EQ(CountWealth(), wealth);
    Press(kPadCircle);
    Press(kPadCircle);
    Press(kPadCircle);
    EXPECT_EQ(ShopMenu.state, kShopCloses);
    EXPECT_EQ(Wait(60), 0);
}

// The keeper's pictures take the place of what another menu has left there, and the shop's own move up.
TEST_F(Shops, FindsItsPicturesAgain) {
    // A picture is put into the second block beforehand, so the shop finds it in use when it
    // loads.
    const LOADTEXTURE_INFO2 left{"#left#64#64#4", kBlocks[1]};
    TexManager.LoadTextureBlockEX(kBlocks[1], std::span(&left, 1));
    Open(0);
    EXPECT_EQ(ShopBoard, TexManager.GetTexture("shopbrd", kBlocks[0]));
}

// A tool lies in its owner's rows alone. Whoever tries others is told so, and still has it in his hand.
TEST_F(Shops, SayWhereAToolCanLie) {
    TakePictures();
    party->partySize = 2;
    for (const int number : {0, 100}) {
        Open(number);
        Press(kPadCross);
        // Side and page are set directly, so the presses below start from the weapons whatever the
        // shop had open.
        ShopMenu.side = SHOP_MENU::kBoard;
        ShopMenu.board.page = PERSONAL_BOARD::kWeapons;
        // Cross takes the tool up, two steps down lead to the other member's rows, and the second
        // Cross tries to lay it there. Two steps up bring it back to where it may lie.
        for (const int button : {kPadCross, kPadDown, kPadDown, kPadCross}) Press(button);
        EXPECT_EQ(ShopMenu.state, kShopNotTheirRows);
        Wait(60);
        Look("rows_" + std::to_string(number));
        Press(kPadCross);
        EXPECT_EQ(ShopMenu.state, kShopBrowses);
        EXPECT_TRUE(ShopMenu.board.hand.IsThere());
        for (const int button : {kPadUp, kPadUp, kPadCross}) Press(button);
        EXPECT_FALSE(ShopMenu.board.hand.IsThere());
    }
}

// For makers: the second controller's R1 says whose each of the goods is.
TEST_F(Shops, TellWhoseTheirGoodsAre) {
    Open(0);
    Press(kPadCross);
    SetPadInput(1, {.buttons = kPadR1});
    // Capturing has to start before the frame that reads the second pad, or the line would be
    // printed unseen.
    testing::internal::CaptureStdout();
    Wait(1);
    EXPECT_NE(testing::internal::GetCapturedStdout().find(" 29 \tis \t\t0\n"), std::string::npos);
}

TEST_F(Shops, AreOpenWithoutAKeeper) {
    TakePictures();
    testing::internal::CaptureStdout();
    ShopNoInput(kBlocks, 0, kMenuInTown);
    // One past the last shop. It is set after the shop was asked for and before the first frame
    // runs, so loading the keeper fails, and the shop must still open for browsing.
    ShopMenu.number = kItemShops;  // nobody's
    Wait(200);
    EXPECT_NE(testing::internal::GetCapturedStdout().find("load is failed\n"), std::string::npos);
    Press(kPadCross);
    Look("without_keeper");
    EXPECT_EQ(ShopMenu.state, kShopBrowses);
}

TEST_F(Shops, OddaKeepsThings) {
    TakePictures();
    Open(100);
    Wait(90);
    Look("storage_greeting");
    Press(kPadCross);
    Press(kPadTriangle);
    Look("storage_asks");
    Press(kPadCross);
    EXPECT_EQ(SaveData->stockItem.number[0], Item::Bread);
    Wait(3);
    Press(kPadR1);
    Look("storage_tools");
    Press(kPadL1);
    Press(kPadLeft);
    // Back on the first page, the cursor goes left to the bread, and the same Triangle and Cross
    // that stored it now fetch it.
    for (int i = 0; i < 4; i++) Press(kPadLeft);
    Press(kPadTriangle);
    Press(kPadCross);
    EXPECT_EQ(party->pack.number[0], Item::Bread);
    EXPECT_EQ(SaveData->stockItem.SearchItem(Item::Bread), 0);
    Press(kPadCircle);
    Wait(90);
    Look("storage_leaving");
}

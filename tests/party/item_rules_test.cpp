/*
 * Tries the item rules on the global save: using, pricing, giving away, tidying, melting, looking
 * up and naming. Each test starts from a freshly initialized save, writes the fields it needs
 * straight into party, calls the free functions and reads the same fields back. Some uses take
 * effect over several frames, so Now steps the party before it reads. Slots hold an item number
 * beside its value, and the two have to move and change together.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "party/names.h"
#include "party/new_items.h"
#include "party/possessions.h"
#include "party/prices.h"
#include "party/save_data.h"
#include "party/tidy_up.h"

using enum Item::Number;

class Items : public testing::Test {
protected:
    Items() { SaveData->Initialize(); }

    // What a use changes in a member.
    struct Member {
        // The defaults are the usual state before a use, so a row in the table names only what
        // differs, and {} means untouched.
        int life = 50;
        int water = 10;
        uint32_t errors = 0;
        bool operator==(const Member&) const = default;
    };
    Member Now(int who) {
        party.Step(1);  // ends what runs over several frames
        for (int i = 0; i < 200; i++) party.Step(1);
        // Water is a float and loses its fraction here, so the comparison is in whole units.
        return {party.life[who], static_cast<int>(party.water[who]), party.statusError[who]};
    }

    CDngStatusData& party = SaveData->dngStatus;
};

TEST_F(Items, DoWhatTheySayToWhoeverNeedsIt) {
    // kErrorStrong, kErrorStone and kErrorDown are left out, since the cures treat them
    // differently: QuinceBalm clears these three and leaves kErrorStrong.
    static constexpr uint32_t kIll = kErrorPoison | kErrorCurse | kErrorGlue;
    // A row with equal before and after also expects the use to be refused. Bread adds 20 life at
    // 50, is refused at 70 and does not wake a member at 0, which SmellingSalts do, but only from
    // kErrorDown. SaltSausage heals and takes 20 water, from 29 to 9.
    static constexpr struct {
        int item;
        Member before, after;
        // Set for uses tried in the dungeon; HotCider, for one, is refused elsewhere.
        bool below = false;
    } kUses[] = {
        {Bread, {50}, {70}},  // at most as much as there is room for
        {Bread, {70}, {70}},
        {Bread, {0}, {0}},
        {WellWater, {}, {50, 30}},
        {WellWater, {50, 29}, {50, 29}},
        {SaltSausage, {1, 29}, {70, 9}},
        {SorrelTea, {50, 10, kIll}, {50, 10, kErrorCurse | kErrorGlue}},
        {WashSoap, {50, 10, kErrorPoison}, {50, 10, kErrorPoison}},
        {QuinceBalm, {50, 10, kIll | kErrorStrong}, {50, 10, kErrorStrong}},
        {SmellingSalts, {0, 10, kErrorDown}, {35}},
        {SmellingSalts, {50}, {50}},
        {QuinceBalm, {0, 10, kIll}, {0, 10, kIll}},
        // Some only work where they are needed, or do harm there.
        {HotCider, {}, {}},
        {HotCider, {}, {50, 10, kErrorStrong}, true},
        {SleepyPlum, {}, {}},
        {SleepyPlum, {50, 10, kErrorPoison}, {50, 10, kErrorStone}, true},
        {SleepyPlum, {50, 10, kErrorStone}, {}, true},
        {BitterMedlar, {50, 10, kErrorStrong}, {50, 10, kErrorStrong}, true},
        {GluePear, {}, {50, 10, kErrorGlue}, true},
        // Nothing to eat, or nothing at all.
        {Pebble, {}, {}, true},
        {Ember, {}, {}},
        {400, {}, {}},
        {-1, {}, {}},
    };
    for (const auto& use : kUses) {
        SCOPED_TRACE(use.item);
        // Set for each row, so that a row from below does not affect the next.
        MapNo = use.below ? kMapDungeon : 0;
        party.life[0] = static_cast<int16_t>(use.before.life);
        party.water[0] = static_cast<float>(use.before.water);
        party.statusError[0] = use.before.errors;
        EXPECT_EQ(ItemUseFunc(&party, use.item, 0, kUseOnMember, nullptr),
                  use.before == use.after ? kNotUsable : kItemUsed);
        EXPECT_EQ(Now(0), use.after);
    }
}

TEST_F(Items, RaiseWhatTheyRaiseUpToALimit) {
    auto use = [this](int item, int member) { return ItemUseFunc(&party, item, member, kUseOnMember, nullptr); };
    party.pack.capacity = 95;
    EXPECT_EQ(use(InnerPocket, 0), kItemUsed);
    // The bag grows by 5 up to 100, and the use after that is refused rather than wasted.
    EXPECT_EQ(party.pack.capacity, 100);
    EXPECT_EQ(GetMenuItemUseVolume(), 100);
    EXPECT_EQ(use(InnerPocket, 0), kNotUsable);

    party.maxLife[1] = 135;
    EXPECT_EQ(use(GardenersPear, 1), kItemUsed);
    // Life is filled up to the new maximum, not just raised by the gain.
    EXPECT_EQ(party.life[1], 140);
    EXPECT_EQ(use(GardenersPear, 1), kNotUsable);
    // All seven have to be accepted, and the eighth is refused at 100.
    for (int i = 0; i < 7; i++) EXPECT_EQ(use(WideFlask, 2), kItemUsed);
    EXPECT_EQ(party.water[2], 100);
    EXPECT_EQ(use(WideFlask, 2), kNotUsable);

    EXPECT_EQ(use(BellCake, 2), kNotUsable);  // somebody else's
    EXPECT_EQ(use(BellCake, 3), kItemUsed);
    // The sum depends on the size of the bag: with the 100 reached above it is 123.
    EXPECT_EQ(party.memberValue[3], 23 + GetMenuItemUseVolume());
}

TEST_F(Items, HavePricesInBothDirections) {
    static constexpr struct {
        // There is no single ratio between the two. 172 sells for half of 43, rounded up to 22,
        // 287 for a quarter of 990, rounded up to 248, and 95 for a fifth, while 192 brings its
        // full price.
        int item, buy, sell;
    } kPrices[] = {{-1, 0, 0},        {80, 0, 0},        {81, 300, 150},   {95, 3000, 600},
                   {107, 5000, 1000}, {110, 2, 1},       {147, 60, 30},    {172, 43, 22},
                   {192, 1000, 1000}, {256, 2, 1},       {261, 2500, 625}, {279, 2, 0},
                   {287, 990, 248},   {371, 6500, 1625}, {376, 1000, 250}, {377, 0, 0}};
    for (const auto& price : kPrices) {
        EXPECT_EQ(CalItemMoney(price.item, 0), price.buy) << price.item;
        EXPECT_EQ(CalItemMoney(price.item, 1), price.sell) << price.item;
    }
    for (int shop = 0; shop < kItemShops; shop++) {
        for (const int item : GetItemShopList(shop)) {
            // Even 256, which none of the item tables know, costs 2. A price above that shows that
            // the shop's item has one of its own.
            EXPECT_TRUE(item < kFirstAttachment || CalItemMoney(item, 0) > 2) << item;
        }
    }
}

TEST_F(Items, LeaveThePartyUnlessSomebodyWouldStandThereWithoutWeapon) {
    party.partySize = 2;
    EXPECT_EQ(IsEnableCharge(GrassKnife), 1);
    // The answer does not depend on the item alone: the same knife is held back once the second
    // argument is true.
    EXPECT_EQ(IsEnableCharge(GrassKnife, true), 0);
    EXPECT_EQ(IsEnableCharge(Sprigger), 0);  // its owner has nothing else
    EXPECT_EQ(IsEnableCharge(BungMallet), 1);
    EXPECT_EQ(IsEnableCharge(GardenersBook), 0);
    EXPECT_EQ(IsEnableCharge(Bread), 1);
}

TEST_F(Items, LieInOrderAfterTidyingUpAndTurnWhenTheyDo) {
    // Both -1 and 0 are empty slots, so six items remain to be sorted.
    constexpr int16_t kMess[] = {MendingWax, -1, WashSoap, Pebble, 0, Doorknob, WellWater, Bread};
    std::ranges::copy(kMess, party.pack.number);
    // Each value copies its number, which shows later whether the two moved together.
    for (int i = 0; i < 8; i++) party.pack.value[i] = party.pack.number[i];
    party.pack.capacity = 8;
    party.pack.number[8] = WellWater;  // beyond the bag

    // There are three groups: WellWater and Bread, WashSoap alone, and the rest. Each further call
    // moves the front group to the back and keeps the order inside it.
    static constexpr int16_t kOrders[][6] = {{WellWater, Bread, WashSoap, Pebble, MendingWax, Doorknob},
                                             {WashSoap, Pebble, MendingWax, Doorknob, WellWater, Bread},
                                             {Pebble, MendingWax, Doorknob, WellWater, Bread, WashSoap}};
    for (const auto& order : kOrders) {
        EXPECT_EQ(SeitonItemBoard(&party.pack), 1);
        EXPECT_TRUE(std::equal(std::begin(order), std::end(order), party.pack.number));
        // Compares all eight slots, so the emptied ones must match as well.
        EXPECT_TRUE(std::equal(party.pack.number, party.pack.number + 8, party.pack.value));
    }
    // Tidying stops at the capacity of 8 and neither moves nor pulls in what lies behind it.
    EXPECT_EQ(party.pack.number[8], WellWater);

    constexpr int16_t kFitted[] = {HairlineCrack, 0, GooseFeather, Rime};
    for (int i = 0; i < 4; i++) party.attach[i].number = kFitted[i];
    EXPECT_EQ(SeitonAttachBoard(party.attach), 1);
    EXPECT_EQ(party.attach[0].number, Rime);
    // Three pieces in the first three slots mean that the gap at slot 1 has been closed.
    EXPECT_EQ(party.attach[2].number, HairlineCrack);
}

TEST_F(Items, MeltUnlessIceLiesBeside) {
    CMenuItemStep clock;
    // Time that passed before Initialize must not count towards melting.
    for (int i = 0; i < 100; i++) clock.LoopStep(60);
    clock.Initialize();
    auto put = [this](int slot, int item, int value) {
        party.pack.number[slot] = static_cast<int16_t>(item);
        party.pack.value[slot] = static_cast<int16_t>(value);
    };
    // Rows are five slots wide. Slot 7 lies right under slot 2, whereas 9 ends one row and 10
    // begins the next, so these two are no neighbours despite their numbers.
    put(2, IceChip, 1);
    put(7, FrostFlower, 1);  // below the ice
    put(9, IceBlock, 1);
    put(10, FrostFlower, 1);  // in the next row
    for (int i = 0; i < 60; i++) clock.LoopStep(60);
    clock.CheckItemVolume();
    EXPECT_EQ(party.pack.number[2], -1);
    // The flower keeps although the chip that cooled it is gone after the same check.
    EXPECT_EQ(party.pack.number[7], FrostFlower);
    EXPECT_EQ(party.pack.number[9], IceLump);
    // A block turns into a lump with a new value of its own instead of vanishing like the chip.
    EXPECT_EQ(party.pack.value[9], 200);
    EXPECT_EQ(party.pack.number[10], WetStalk);
}

TEST_F(Items, AreKnownWhereverTheyAre) {
    EXPECT_EQ(WhatIsKindofItem(Ember), kAttachmentItem);
    EXPECT_EQ(WhatIsKindofItem(ChalkCharm), kOrdinaryItem);
    EXPECT_EQ(WhatIsKindofItem(Pruner), kWeaponItem);
    // Numbers below, between and beyond the tables must give nullptr or -1 rather than reach
    // outside them.
    for (const int nothing : {-100000, 0, 256, 377, 100000}) {
        EXPECT_EQ(GetItemData(nothing), nullptr);
        EXPECT_EQ(GetAttachData(nothing), nullptr);
        EXPECT_EQ(GetWeaponData(nothing), nullptr);
        EXPECT_EQ(WhoIsWeaponEquip(nothing), -1);
    }
    // Old weapon numbers run from 1 to 80 and survive the way there and back. Numbers without a
    // counterpart, such as 81 or BreadKnife, come back unchanged.
    for (int old = 1; old <= 80; old++) EXPECT_EQ(TransWepNoNewToOld(TransWepNo(old)), old);
    EXPECT_EQ(TransWepNo(21), TornBellows);
    EXPECT_EQ(TransWepNo(81), 81);
    EXPECT_EQ(TransWepNoNewToOld(BreadKnife), BreadKnife);

    EXPECT_EQ(PlayerAllItemCheck(Bread), 0);
    // The stock counts for PlayerAllItemCheck but not for GetNowItemNum, which finds three below,
    // not four.
    SaveData->stockItem.number[59] = Bread;
    EXPECT_EQ(PlayerAllItemCheck(Bread), 1);

    // One in the bag and two in the active slot make three.
    party.pack.number[3] = party.pack.active[1] = Bread;
    party.pack.activeCount[1] = 2;
    for (int left = 3; left > 0; left--) {
        EXPECT_EQ(GetNowItemNum(Bread, &party.pack), left);
        DeleteItemAfterUseItem(Bread, &party.pack);
    }
    // Using up the last one clears the slot's number too, not just its count.
    EXPECT_EQ(party.pack.active[1], -1);

    int items[kThrowEntries], values[kThrowEntries];
    EXPECT_EQ(CheckItemThrow(items, values), 0);
    party.pack.number[51] = Bread;
    party.weapon[2][10].number = TentMallet;
    party.attach[42] = NewAttachment(GooseFeather, 7);
    // The result only says that something has to go: it is 1 although three things do.
    EXPECT_EQ(CheckItemThrow(items, values), 1);
    // Each kind of thing has its fixed entry, and -1 marks the entries with nothing to throw.
    EXPECT_TRUE(std::ranges::equal(items, std::initializer_list<int>{-1, Bread, -1, TentMallet, -1, -1, GooseFeather}));
    EXPECT_EQ(values[6], 3);
}

TEST_F(Items, ANewGameHasNamesAndWeapons) {
    GlobalNameInit();
    EXPECT_EQ(GetMsgLengthCharaName(0), 4);
    EXPECT_EQ(GetMsgLengthCharaName(5), 8);
    for (int member = 0; member < kMembers; member++) {
        EXPECT_EQ(CheckName(member), kNameFree);
        // Only member 0 gets 1 back, yet each member must have a usable weapon in the first slot
        // afterwards.
        EXPECT_EQ(party.GetItem(GetDefaultWeaponNo(member) + 1, 0), member == 0 ? 1 : 0);
        const WEAPON_HAVE& weapon = party.weapon[member][0];
        EXPECT_GT(weapon.value[kPower], 5);
        EXPECT_EQ(weapon.durability, weapon.maxDurability);
        EXPECT_GT(weapon.durability, 40);
        EXPECT_LT(weapon.mainElement, kNoElement);
    }
    // A name is taken when another member bears it; the loop above shows that one's own does not
    // count.
    std::ranges::copy(SaveData->charaName[0], SaveData->charaName[3]);
    EXPECT_EQ(CheckName(3), kNameTaken);
    std::ranges::fill(SaveData->charaName[3], 230);
    EXPECT_EQ(CheckName(3), kNameBlank);
}

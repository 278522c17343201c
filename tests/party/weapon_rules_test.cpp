/*
 * Follows weapons through their life: fitting attachments, levelling up, turning into better ones,
 * wearing out, breaking and being changed by rings. A weapon is made from its table entry and then
 * changed in place by the rules, while WeaponAllValueSet works out the effective values,
 * attachments included, into a separate record. That record has to be worked out anew after a
 * change of the weapon. Some rules also read or write flags in the global save record, which the
 * fixture therefore initializes for every test.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/new_items.h"
#include "party/save_data.h"
#include "party/weapon_growth.h"
#include "party/weapon_values.h"

using enum Item::Number;

class Weapons : public testing::Test {
protected:
    Weapons() { SaveData->Initialize(); }

    static WEAPON_HAVE Make(int number) {
        WEAPON_HAVE weapon;
        WepDataListToHaveCopy(number, &weapon);
        return weapon;
    }
    // Writes straight into the slot without asking how many holes the weapon has, which lets a
    // test fill a slot that should not count.
    static void Fit(WEAPON_HAVE& weapon, int slot, int attachment, int level = 1) {
        weapon.attach[slot] = NewAttachment(attachment, level);
    }
    static UseResult Use(int item, WEAPON_HAVE& weapon) {
        return ItemUseFunc(&SaveData->dngStatus, item, WhoIsWeaponEquip(weapon.number), kUseOnWeapon, &weapon);
    }
};

TEST_F(Weapons, CountWhatTheyAreFittedWith) {
    WEAPON_HAVE weapon = Make(TurfSpade), now{};
    ASSERT_EQ(GetWeaponHoleNum(TurfSpade), 3);
    Fit(weapon, 0, LeadWeight, 3);
    Fit(weapon, 1, Rime);
    Fit(weapon, 2, FirstHour);
    Fit(weapon, 3, WholeDay);  // there is no such slot
    // Rime gives 3 ice, and its doubled slot makes 6 of them.
    weapon.slotState[1] = kDoubled;
    WeaponAllValueSet(&weapon, &now, 0);
    EXPECT_EQ(now.value[kPower], weapon.value[kPower] + 3 + 5);
    // With a weapon given, its attachments count. Without one the answer is the plain table value.
    EXPECT_EQ(GetWeaponPower(TurfSpade, &weapon), now.value[kPower]);
    EXPECT_EQ(GetWeaponPower(TurfSpade), GetWeaponData(TurfSpade)->value[kPower]);
    EXPECT_EQ(now.element[kIce], weapon.element[kIce] + 6);
    EXPECT_EQ(now.element[kFire], 10);
    EXPECT_EQ(now.monster[kTimber], 5);
    EXPECT_EQ(GetNowWeaponAttachNum(&weapon), 3);
    weapon.attach[3] = {};
    EXPECT_EQ(GetAttachVolumeForMsg(&weapon.attach[0]), 3);

    // The cap applies to the effective value, so the weapon may hold more than it can use.
    weapon.value[kPower] = 300;
    WeaponAllValueSet(&weapon, &now, 0);
    EXPECT_EQ(now.value[kPower], GetWeaponData(TurfSpade)->powerCap);

    // The rust falls off.
    WEAPON_HAVE rusty = Make(Rustback);
    // Rustback's power depends on its wear: at 12 the rate has changed, while at 12.5 it is still
    // 1.
    rusty.durability = 12;
    WeaponAllValueSet(&rusty, &now, 0);
    EXPECT_EQ(now.value[kPower], 84);
    rusty.durability = 12.5f;
    EXPECT_EQ(GetNowWeaponRate(&rusty), 1);
}

TEST_F(Weapons, GrowWithTheirAttachments) {
    WEAPON_HAVE weapon = Make(GrassKnife);
    // Experience beyond the needed 8 is not carried over: levelling up sets it to 0, and the next
    // level needs 9.
    weapon.experience = 15;
    EXPECT_EQ(GetWeaponMaxExp(&weapon), 8);
    EXPECT_EQ(Use(MastersMark, weapon), kNotUsable);  // it has earned the level already
    Fit(weapon, 1, Ember);
    const WEAPON_HAVE before = weapon;
    // The attachment's fire becomes the weapon's own and the slot is emptied, so the same Ember
    // cannot count twice.
    LevelUpWeapon(&weapon);
    EXPECT_EQ(weapon.level, 1);
    EXPECT_EQ(weapon.experience, 0);
    EXPECT_EQ(GetWeaponMaxExp(&weapon), 9);
    EXPECT_EQ(weapon.value[kPower], before.value[kPower] + 1);
    EXPECT_EQ(weapon.element[kFire], before.element[kFire] + 3);
    EXPECT_EQ(weapon.attach[1].number, 0);
    EXPECT_GT(weapon.maxDurability, before.maxDurability);
    EXPECT_EQ(Use(MastersMark, weapon), kItemUsed);
    EXPECT_EQ(weapon.level, 2);

    weapon.level = kMostLevel;
    EXPECT_EQ(Use(MastersMark, weapon), kNotUsable);
    WEAPON_HAVE sleeping = Make(SleepingHook);
    EXPECT_EQ(Use(MastersMark, sleeping), kNotUsable);
    // This flag wakes the hook. Until it is set, the hook refuses the mark whatever its level.
    SaveData->SetGameFlag(48, 1);
    EXPECT_EQ(Use(MastersMark, sleeping), kItemUsed);
}

// Every weapon that can become another one gets there by its own strength, up to the last of its line.
TEST_F(Weapons, CanBeBuiltUpAlongTheirLines) {
    for (int number = kFirstWeapon; number < kWeaponEnd; number++) {
        WEP_BUILDUP_INFO list[kBuildUps];
        WEAPON_HAVE weapon = Make(number);
        ASSERT_EQ(EnableBuildUpModel(list, &weapon), 1);
        // These two grow by a count kept in the save record and not by their values, so the
        // strength check below would say nothing about them.
        const bool byFish = number == ScalingKnife || number == GuttingKnife;
        EXPECT_EQ(list[0].target < 0, IsNotBuildUpWeapon(number)) << number;
        EXPECT_FALSE(IsLastWeapon(number) && list[0].target >= 0) << number;
        // A negative target ends the list, and one in the first place means that the weapon
        // becomes nothing else.
        for (int i = 0; list[i].target >= 0 && !byFish; i++) {
            SCOPED_TRACE(testing::Message() << number << " to " << list[i].target);
            const WEAPON_LIST& target = *GetWeaponData(list[i].target);
            EXPECT_EQ(target.owner, WhoIsWeaponEquip(number));
            WEAPON_HAVE grown = weapon;
            // Far more than is needed, so that only the weapon's own caps can hold it back.
            // Elements and monster values are set to just what the target has.
            for (int value = 0; value < kWeaponValues; value++) grown.value[value] = 999;
            std::ranges::copy(target.element, grown.element);
            std::ranges::copy(target.monster, grown.monster);
            EXPECT_EQ(CompareBuildUpModelData2(list[i].target, &grown), 1);  // its limits allow it
        }
    }

    WEAPON_HAVE weapon = Make(WeedKnife);
    for (const int next : {Billhook, HedgeBill, LimbSaw, CrownSaw, YearRing}) {
        int ready = 0;
        // Attachments are used up by levelling, so new ones are fitted on every round. The two
        // pairs alternate to raise different values, and the limit of 80 turns a goal that is out
        // of reach into a failure instead of an endless loop.
        for (int steps = 0; CompareBuildUpModelData2(next, &weapon) == 0; steps++) {
            ASSERT_LT(steps, 80);
            Fit(weapon, 0, steps % 2 ? Ember : LeadWeight, 3);
            Fit(weapon, 1, steps % 2 ? Woodworm : WickEnd, 3);
            LevelUpWeapon(&weapon);
        }
        EXPECT_GT(WeaponStatusBuildUp(&weapon, ready), 0);
        EXPECT_GT(ready, 0);
        const WEAPON_HAVE before = weapon;
        // Becoming the next weapon resets the level but keeps the power that was built up, and
        // toughness is at least what the new weapon starts with.
        BuildUpWeapon(&weapon, next);
        EXPECT_EQ(weapon.number, next);
        EXPECT_EQ(weapon.level, 0);
        EXPECT_EQ(weapon.value[kPower], before.value[kPower]);
        EXPECT_GE(weapon.value[kToughness], GetWeaponData(next)->value[kToughness]);
    }
    EXPECT_EQ(IsLastWeapon(weapon.number), 1);

    // Fish decide for the knives that smell of them.
    WEAPON_HAVE knife = Make(ScalingKnife);
    int ready = 0;
    // The result says that there is a next knife, and ready says whether it can be had now. Four
    // are one too few, and the change at five sets the count back to 0.
    SaveData->SetGameIntFlag(20, 4);
    EXPECT_EQ(WeaponStatusBuildUp(&knife, ready), 1);
    EXPECT_EQ(ready, 0);
    SaveData->SetGameIntFlag(20, 5);
    WeaponStatusBuildUp(&knife, ready);
    EXPECT_EQ(ready, 1);
    BuildUpWeapon(&knife, GuttingKnife);
    EXPECT_EQ(SaveData->GetGameIntFlag(20), 0);
}

TEST_F(Weapons, WearOutAreMendedAndLeaveAKeepsake) {
    WEAPON_HAVE first = Make(CrackedBell);
    // Wax is refused at full durability, so it cannot be wasted. Once it is used, it also turns
    // the cracked bell into a whole one.
    EXPECT_EQ(Use(MendingWax, first), kNotUsable);
    first.durability = 1;
    EXPECT_EQ(Use(MendingWax, first), kWeaponMended);
    EXPECT_EQ(first.number, HandBell);
    EXPECT_EQ(first.durability, first.maxDurability);

    WEAPON_HAVE weapon = Make(MarketBell);
    weapon.level = 4;
    EXPECT_EQ(WeaponStatusBreakEnable(&weapon), 0);
    weapon.level = 5;
    weapon.options = kSteals;
    Fit(weapon, 0, WholeDay);
    ASSERT_EQ(WeaponStatusBreakEnable(&weapon), 1);
    // The keepsake has to be made before the weapon breaks, since breaking clears the number it is
    // made from.
    const ATTACH_LIST keepsake = MakeKeepsake(weapon);
    EXPECT_EQ(keepsake.number, Keepsake);
    EXPECT_EQ(GetAttachVolumeForMsg(&keepsake), 5);
    EXPECT_EQ(keepsake.value[kPower], 33 + 6);  // six tenths
    EXPECT_EQ(BreakWeapon(&weapon), 0);
    EXPECT_EQ(weapon.number, -1);
    // This bell outlives its breaking: the result is 1 and the number stays, where the other
    // weapon was lost with 0.
    EXPECT_EQ(BreakWeapon(&first), 1);
    EXPECT_EQ(first.number, HandBell);

    // It hands on what it could, and a star.
    WEAPON_HAVE heir = Make(GoatBell);
    heir.attach[0] = keepsake;
    // A fitted keepsake only lends its options. After levelling up they are in the weapon's own
    // field and stay there.
    EXPECT_EQ(GetWeaponOptions(heir), kSteals | heir.options);
    LevelUpWeapon(&heir);
    EXPECT_EQ(heir.starPoints, 1);
    EXPECT_NE(heir.options & kSteals, 0);
}

TEST_F(Weapons, KeepAnElementThatTheyHave) {
    WEAPON_HAVE bell = Make(DoorBell), blade = Make(HopKnife), now{};
    WeaponAllValueSet(&bell, &now, 0);
    // The element in use cannot be switched off by choosing it again, only exchanged for another
    // one that the bell has.
    EXPECT_EQ(WeaponMenuCheckEnableSetElem(&bell, &now, kHoly), kElementMustStay);
    EXPECT_EQ(WeaponMenuCheckEnableSetElem(&bell, &now, kIce), kElementChosen);
    EXPECT_EQ(bell.mainElement, kIce);

    Fit(blade, 0, Ember);
    WeaponAllValueSet(&blade, &now, 0);
    EXPECT_EQ(WeaponMenuCheckEnableSetElem(&blade, &now, kIce), kElementNotThere);
    EXPECT_EQ(WeaponMenuCheckEnableSetElem(&blade, &now, kFire), kElementChosen);
    // The knife's fire came from the Ember alone. The values must be worked out again before the
    // check, or it would still see the fire and keep it.
    blade.attach[0] = {};
    WeaponAllValueSet(&blade, &now, 0);
    WeaponMenuCheckElemValue(&blade, &now);
    EXPECT_EQ(blade.mainElement, kNoElement);
    // With both bits of 0x6 and both bits of 0x300 set, neither pair is left and only 0x80
    // remains.
    EXPECT_EQ(CheckWeaponOptionStatus(0x6 | 0x300 | 0x80), 0x80);
}

TEST_F(Weapons, ChangeInChalkRings) {
    WEAPON_HAVE weapon = Make(GrassKnife), first = Make(Pruner);
    weapon.maxDurability = 4;
    weapon.durability = 4;
    // Maximum durability stops at 1, and the current durability is brought down with it so that it
    // never exceeds the maximum.
    EXPECT_EQ(WeaponDataChangeByRGate(&weapon, kRingSoftens), 1);
    EXPECT_EQ(weapon.maxDurability, 1);
    EXPECT_EQ(weapon.durability, 1);
    WeaponDataChangeByRGate(&weapon, kRingLearns);
    EXPECT_EQ(weapon.experience, GetWeaponMaxExp(&weapon));
    // Far more rings than needed to reach the bottom, which is 1 for power but 0 for an element.
    for (int i = 0; i < 50; i++) WeaponDataChangeByRGate(&weapon, kRingWeakens);
    EXPECT_EQ(weapon.value[kPower], 1);
    EXPECT_EQ(weapon.element[kFire], 0);
    for (const int kind : {kRingWeakens, kRingSoftens}) WeaponDataChangeByRGate(&first, kind);
    EXPECT_EQ(first.value[kPower], 6);
    EXPECT_EQ(first.maxDurability, 48);
    EXPECT_EQ(WeaponDataChangeByRGate(nullptr, kRingMends), -1);
}

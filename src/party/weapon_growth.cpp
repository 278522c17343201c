/*
 * Changes the values of weapons, mostly in place. Raise, Lower and AttachMentValuePlus do the sums
 * and keep the limits; the rest decides what is added or taken. A level folds the fittings into
 * the weapon and empties its slots, while a keepsake packs a share of both into one attachment.
 * Building up compares the weapon's totals with the row of a successor before BuildUpWeapon
 * changes the number; that function doesn't compare again, so the check has to come first.
 */
#include "party/weapon_growth.h"

#include <algorithm>
#include <cstdio>
#include <span>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/rare_fish.h"
#include "party/thing_rows.h"
#include "party/weapon_values.h"

static constexpr int kMost = kMostOfWeapons;
static constexpr int kKeepsakeLevel = 5;
static constexpr float kKeepsakeShare = 0.6f;

// Adds to a value that has a limit above, none below.
template <typename T>
static void Raise(T& value, int by, int cap = kMost) {
    // The sum is made as an int and cut before the cast, so a narrow field can't wrap on its way
    // to the cap. A value already above the cap comes down to it.
    value = static_cast<T>(std::min(value + by, cap));
}

static bool IsFirstWeapon(int weapon) {
    return std::ranges::find(kMemberRows, weapon, &MemberRow::firstWeapon) != std::end(kMemberRows);
}

int GetWeaponMaxExp(const WEAPON_HAVE* weapon) {
    static constexpr int kMostExperience = 999;
    if (weapon == nullptr) return 0;
    const WEAPON_LIST* data = GetWeaponData(weapon->number);
    if (data == nullptr) return 1;
    // With a base of 102 and a step of 30, level 29 takes 972; level 30 would take 1002 and is cut
    // to 999.
    const int needed = data->experience + data->experienceStep * weapon->level;
    return needed <= 0 ? kMost : std::min(needed, kMostExperience);
}

// The number in `target->weapon` picks the caps for power and magic, so it must be set before the
// call. Each gain is scaled and made whole by itself, then added.
void AttachMentValuePlus(ATTACH_LIST* target, const ATTACH_LIST* source, float rate) {
    static constexpr int kNoCap = 999;
    const WEAPON_LIST* data = GetWeaponData(target->weapon);
    const int caps[kWeaponValues] = {data ? data->powerCap : kNoCap, kMost, kMost, data ? data->magicCap : kNoCap};
    auto gain = [rate](int value) { return ToInt(static_cast<float>(value) * rate); };
    for (int i = 0; i < kWeaponValues; i++) Raise(target->value[i], gain(source->value[i]), caps[i]);
    for (int i = 0; i < kElements; i++) Raise(target->element[i], gain(source->element[i]));
    for (int i = 0; i < kFamilies; i++) Raise(target->monster[i], gain(source->monster[i]));
}

// All that the weapon is fitted with, added to `sum`.
static void AddAttachments(const WEAPON_HAVE& weapon, ATTACH_LIST* sum, float share = 1) {
    // Gathered in full first, so that the share is taken once from the total and not from each
    // small value. The list carries the same weapon number as `sum`, and so the same caps.
    ATTACH_LIST all{};
    all.weapon = sum->weapon;
    for (int slot = 0; slot < GetWeaponHoleNum(weapon.number); slot++) {
        if (weapon.attach[slot].number < kFirstAttachment) continue;
        AttachMentValuePlus(&all, &weapon.attach[slot], weapon.slotState[slot] == kDoubled ? 2 : 1);
    }
    AttachMentValuePlus(sum, &all, share);
}

// At most one slot counts double from now on.
static void DrawDoubledSlot(WEAPON_HAVE* weapon, const WEAPON_LIST& data) {
    // Each slot of kind 1 has one chance in 50 until one is drawn. The remaining ones are set back
    // to 0 without another roll, and slots of other kinds keep their state.
    static constexpr int kChances = 50, kLucky = 5;
    bool drawn = false;
    for (int slot = 0; slot < kAttachSlots; slot++) {
        if (data.SlotKind(slot) != 1) continue;
        const bool lucky = !drawn && GameRand() % kChances == kLucky;
        weapon->slotState[slot] = lucky ? kDoubled : 0;
        drawn |= lucky;
    }
}

// For a missing or unknown weapon `result` stays untouched. Otherwise it starts as a copy of the
// source, with level, experience and fittings unchanged.
void WeaponLevelUpValueCalc(const WEAPON_HAVE* source, WEAPON_HAVE* result) {
    const WEAPON_LIST* data = source ? GetWeaponData(source->number) : nullptr;
    if (data == nullptr) return;
    ATTACH_LIST sum{};
    AddAttachments(*source, &sum);

    *result = *source;
    const int caps[kWeaponValues] = {data->powerCap, kMost, kMost, data->magicCap};
    // The 1 comes with every level, even with empty slots. Power 14 with fittings worth 5 becomes
    // 20; with a cap of 37, fittings worth 30 would make it 37 and not 45. Elements and families
    // get nothing extra.
    for (int i = 0; i < kWeaponValues; i++) Raise(result->value[i], sum.value[i] + 1, caps[i]);
    for (int i = 0; i < kElements; i++) Raise(result->element[i], sum.element[i]);
    for (int i = 0; i < kFamilies; i++) Raise(result->monster[i], sum.monster[i]);
    Raise(result->maxDurability, 1 + GameRand() % 3);

    result->options |= kHasLearned;
    for (int slot = 0; slot < data->slots; slot++) {
        // Each keepsake gives a star point and hands on its options. They are stored signed there,
        // so the cast keeps the top bit from spreading.
        if (!IsKeepsake(source->attach[slot].number)) continue;
        result->starPoints++;
        result->options |= static_cast<uint16_t>(source->attach[slot].options);
    }
    // Drawn into the result after the fittings were summed up from the source: a newly doubled
    // slot counts for what is fitted next, not for this level.
    DrawDoubledSlot(result, *data);
}

void LevelUpWeapon(WEAPON_HAVE* weapon) {
    // An unknown weapon has to stop here, since the calculation would leave `result` unfilled and
    // the last line would copy that over the weapon.
    if (weapon == nullptr || !GetWeaponData(weapon->number)) return;
    WEAPON_HAVE result;
    WeaponLevelUpValueCalc(weapon, &result);
    // New options that contradict what is there aren't learned.
    result.options = static_cast<uint16_t>(weapon->options | CheckWeaponOptionStatus(result.options));
    // At level 99 the number stays, though the values have still grown.
    Raise(result.level, 1, kMostLevel);
    result.experience = 0;
    // What was fitted is part of the weapon's own values now; left in the slots it would count
    // twice.
    std::ranges::fill(result.attach, ATTACH_LIST{});
    *weapon = result;
}

int WeaponStatusBreakEnable(const WEAPON_HAVE* weapon) { return weapon && weapon->level >= kKeepsakeLevel ? 1 : 0; }

// Takes 0.6 of the weapon's own values and 0.6 of its fittings: power 50 with fittings worth 20
// gives 30 + 12 = 42, within the weapon's caps. The weapon itself isn't changed, so this has to
// come before BreakWeapon, which wipes the values.
ATTACH_LIST MakeKeepsake(const WEAPON_HAVE& weapon) {
    ATTACH_LIST keepsake{};
    keepsake.number = Item::Keepsake;
    keepsake.weapon = weapon.number;
    keepsake.message = weapon.level;
    keepsake.options = static_cast<int16_t>(GetWeaponOptions(weapon));

    // The weapon's own values in the shape of an attachment, so that the same sum serves for both.
    ATTACH_LIST own{};
    std::ranges::copy(weapon.value, own.value);
    std::ranges::copy(weapon.element, own.element);
    std::ranges::copy(weapon.monster, own.monster);
    AttachMentValuePlus(&keepsake, &own, kKeepsakeShare);
    AddAttachments(weapon, &keepsake, kKeepsakeShare);
    return keepsake;
}

int BreakWeapon(WEAPON_HAVE* weapon) {
    if (IsDefaultWeapon(weapon->number) >= 0) {
        WepDataListToHaveCopy(weapon->number, weapon);
        return 1;
    }
    *weapon = {};
    weapon->number = Item::Nothing;
    return 0;
}

// --- building up

int CompareBuildUpModelData2(int target, const WEAPON_HAVE* weapon) {
    const WEAPON_LIST* needed = GetWeaponData(target);
    WEAPON_HAVE now{};
    WeaponAllValueSet(weapon, &now, 1);
    if (needed == nullptr || now.number == 0) return 0;
    // A negative requirement is an upper limit: 20 asks for at least 20, -20 for at most 20.
    auto meets = [](int requirement, int value) {
        return requirement >= 0 ? value >= requirement : value <= -requirement;
    };
    // Toughness and speed aren't asked for; SetWeaponBuildValue lifts them to the successor's if
    // they are lower.
    const bool strong =
        meets(needed->value[kPower], now.value[kPower]) && meets(needed->value[kMagic], now.value[kMagic]);
    return strong && std::ranges::equal(needed->element, now.element, meets) &&
                   std::ranges::equal(needed->monster, now.monster, meets)
               ? 1
               : 0;
}

int EnableBuildUpModel(WEP_BUILDUP_INFO (&list)[kBuildUps], const WEAPON_HAVE* weapon) {
    if (weapon == nullptr) return 0;
    std::ranges::fill(list, WEP_BUILDUP_INFO{});
    // Such a weapon has one successor, the next number, and the count of fish decides instead of
    // its values.
    if (const int fish = GetThingRow(weapon->number).fish; fish > 0) {
        list[0].target = static_cast<int16_t>(weapon->number + 1);
        list[0].possible = GetFishVostelTirevunNum() >= fish ? 1 : 0;
        return 1;
    }
    const WEAPON_LIST* data = GetWeaponData(weapon->number);
    int count = 0;
    for (size_t i = 0; data && i < std::size(data->becomes); i++) {
        const int16_t target = data->becomes[i];
        // Zeros are skipped, so the targets stand together at the front and the first -1 behind
        // them ends the list.
        if (target != 0) list[count++] = {target, static_cast<int16_t>(CompareBuildUpModelData2(target, weapon))};
    }
    return 1;
}

int WeaponStatusBuildUp(const WEAPON_HAVE* weapon, int& ready) {
    WEP_BUILDUP_INFO list[kBuildUps];
    if (!EnableBuildUpModel(list, weapon)) return 0;
    int count = 0;
    // Adds to `ready` without clearing it, so the caller has to set it first. A full list has no
    // -1, hence the check against kBuildUps.
    for (; count < kBuildUps && list[count].target >= 0; count++) ready += list[count].possible;
    return count;
}

int IsLastWeapon(int weapon) { return HasTrait(TransWepNo(weapon), WeaponTrait::last) ? 1 : 0; }

int IsNotBuildUpWeapon(int item) {
    if (GetThingRow(item).fish > 0) return 0;
    const WEAPON_LIST* data = item < kFirstWeapon ? nullptr : GetWeaponData(item);
    // Looks at the first entry alone: a row with a single successor must have it there.
    return data == nullptr || data->becomes[0] == 0 ? 1 : 0;
}

void SetWeaponBuildValue(WEAPON_HAVE* weapon, int target) {
    const WEAPON_LIST* data = GetWeaponData(target);
    if (weapon == nullptr || data == nullptr) return;
    // Lifts and never lowers: toughness 36 becomes 38 if the new shape starts with 38, but 45
    // stays 45.
    for (const int value : {kToughness, kSpeed})
        weapon->value[value] = std::max(weapon->value[value], data->value[value]);
    weapon->maxDurability = std::max(weapon->maxDurability, data->maxDurability);
}

void BuildUpWeapon(WEAPON_HAVE* weapon, int target) {
    if (weapon == nullptr || !GetWeaponData(target)) return;
    // Asked before the number changes, because it is the old weapon that used up the count.
    if (GetThingRow(weapon->number).fish > 0) {
        ClearFishVostelTirevunNum();
        std::printf("vostel num clear!!\n");
    }
    SetWeaponBuildValue(weapon, target);
    weapon->number = static_cast<int16_t>(target);
    weapon->level = 0;
    weapon->experience = 0;
    // Options already learned stay; those of the new shape join them. Power, magic and fittings
    // are carried over as they are.
    weapon->options |= static_cast<uint16_t>(CheckWeaponOptionStatus(DefaultWeaponOptionSet(target)));
}

// --- chalk rings

// One of the values gets less.
template <size_t Count>
static void Lower(std::span<int8_t, Count> values, int range) {
    // Takes 2 to `range` + 1 off, but stops at 0: with a range of 3, a value of 3 may lose 4 and
    // ends at 0.
    int8_t& value = values[static_cast<size_t>(GameRand()) % values.size()];
    value = static_cast<int8_t>(std::max(value - 2 - GameRand() % range, 0));
}

static void Weaken(WEAPON_HAVE* weapon) {
    const int which = GameRand() % kWeaponValues;
    const int left = weapon->value[which] - 2 - GameRand() % 3;
    // Power keeps at least 1; the other values may fall to 0.
    weapon->value[which] = static_cast<int16_t>(std::max(left, which == kPower ? 1 : 0));
    const std::span families(weapon->monster);
    Lower(std::span(weapon->element), 3);
    // The ten families are weakened in groups of 3, 3 and 4, one out of each.
    Lower(families.subspan<0, 3>(), 2);
    Lower(families.subspan<3, 3>(), 2);
    Lower(families.subspan<6, 4>(), 2);
}

// A weapon spared by kRingSoftens gets no line here.
static void PrintSpared(int weapon, int kind) {
    if (kind == kRingLearns) std::printf("this weapon default\n");
    if (kind == kRingWeakens) std::printf("default Weapon\n");
    if (kind == kRingHardens) std::printf("this weapon No.%d is default\n", weapon);
    if (kind == kRingMends) std::printf("equip default Weapon\n");
}

static void PrintDurability(const char* change, int before, int now) {
    std::printf("WHp %s is %d\nnow MaxWHp is %d\n", change, std::abs(now - before), now);
}

int WeaponDataChangeByRGate(WEAPON_HAVE* weapon, int kind) {
    if (weapon == nullptr) return -1;
    if (kind == kRingLearns) std::printf("abs full\n");
    if (kind == kRingMends) std::printf("whp cure\n");
    // Learning and mending pass over only the members' first weapons, breaking passes over none,
    // and the other kinds pass over whatever IsDefaultWeapon knows.
    const bool spared = kind == kRingLearns || kind == kRingMends
                            ? IsFirstWeapon(weapon->number)
                            : kind != kRingBreaks && IsDefaultWeapon(weapon->number) >= 0;
    if (spared) {
        PrintSpared(weapon->number, kind);
        // The same answer as after a change, so the caller can't tell the two apart by it.
        return 1;
    }
    const int before = weapon->maxDurability;
    switch (kind) {
        // Fills the experience up to what the next level takes; the level itself isn't raised
        // here.
        case kRingLearns: weapon->experience = static_cast<int16_t>(GetWeaponMaxExp(weapon)); break;
        case kRingWeakens: Weaken(weapon); break;
        case kRingHardens:
            Raise(weapon->maxDurability, 3 + GameRand() % 3);
            PrintDurability("up", before, weapon->maxDurability);
            break;
        case kRingSoftens:
            weapon->maxDurability = static_cast<int16_t>(std::max(weapon->maxDurability - 3 - GameRand() % 3, 1));
            // What is left can't exceed the lowered maximum, so it is cut along with it.
            weapon->durability = std::min(weapon->durability, static_cast<float>(weapon->maxDurability));
            PrintDurability("down", before, weapon->maxDurability);
            break;
        case kRingMends: weapon->durability = weapon->maxDurability; break;
        // A quarter remains, but at least 1: 48 becomes 12, and 3 becomes 1.
        case kRingBreaks: weapon->durability = std::max(weapon->durability / 4, 1.0f); break;
        default: std::printf("now %d  ??? \n", kind); break;
    }
    return 1;
}

// The weapons. One is its line and its tier, and what it can be built up into; the rest follows.

#include <algorithm>

#include "party/item_tables_local.h"

using enum Item::Number;

namespace {

// What the weapons of one kind share: where the tier's effect goes, and how hard they hit.
struct Line {
    Element element;
    Family family;
    bool allElements = false;  // the others count half
    // Multiplies the tier's power, and the fraction is dropped: 14 * 1.25 = 17.5 gives 17.
    float weight = 1;          // of its blows
};
constexpr Line kSickle{kWind, kHide}, kSpade{kIce, kStone}, kSaw{kFire, kTimber}, kFishKnife{kIce, kWater};
constexpr Line kBellows{kWind, kAir};
constexpr Line kMallet{kThunder, kStone, false, 1.25f};
constexpr Line kBell{kHoly, kCloth, true};
constexpr Line kHook{kIce, kGarden};
// Equal in value, but two names, so that one can be changed without the other.
constexpr Line kStove{kFire, kMetal}, kOven{kFire, kMetal};

// The numbers that a weapon starts with, before its line and owner are applied.
struct Tier {
    int16_t power, toughness, magic, durability;
    int8_t slots;
    int16_t experience, experienceStep;
    int8_t effect;  // on its element and family
};
// Tier 1 is the first row, so a tier is looked up at its number less 1. No column falls from one
// tier to the next, so a later tier never asks for less than an earlier one.
constexpr Tier kTiers[] = {
    {6, 30, 2, 48, 2, 32, 8, 4},       {14, 34, 6, 50, 2, 36, 10, 6},   {24, 38, 12, 52, 3, 44, 13, 9},
    {38, 43, 20, 55, 3, 54, 16, 12},   {56, 49, 32, 60, 4, 68, 20, 16}, {80, 56, 48, 67, 4, 84, 25, 20},
    {112, 64, 70, 76, 5, 102, 30, 25},
};
// One for each member, in the order of defWeapon, because OwnerOf gives the index for both.
constexpr int kSpeedOfTier1[kMembers] = {70, 40, 30, 55, 60, 66};

struct Weapon {
    int16_t number;
    Line line;
    // From 1 to 7. The table is worked out while compiling, so any other tier stops the build.
    int tier;
    // 0 means none. A single successor goes first, as IsNotBuildUpWeapon looks no further than the
    // first entry.
    int16_t becomes[2] = {};  // by ascending number
    uint16_t options = 0;
};

// The order of the rows is free, since each is stored under its number. The names between them
// only group them: the owner follows from the number. If a number came twice, the later row would
// win.
constexpr Weapon kWeaponRows[] = {
    // Pell
    {Pruner, kSickle, 1},
    {GrassKnife, kSaw, 2, {ReedBill, ThistleBill}},
    {VineKnife, kSaw, 2, {ThornHook, Billhook}},
    {FoldingSaw, kSaw, 4, {Rustback}},
    {HopKnife, kSickle, 2, {ThornHook, BarleyHook}, kSavesWater},
    {HedgeSickle, kSickle, 4, {OrchardScythe}, kSteals},
    {TurfSpade, kSpade, 3, {DrainSpade}},
    {WeedKnife, kSaw, 2, {Billhook, ThistleBill}},
    {RyeSickle, kSickle, 4, {HarvestScythe}},
    {PeatSpade, kSpade, 5, {BorderSpade}},
    {SleepingHook, kSickle, 3, {RyeSickle, MossSickle}},
    {SodSpade, kSpade, 4, {BowSaw, DitchSpade}},
    {ReedBill, kSaw, 3, {CopseBill}},
    {HarvestScythe, kSickle, 5, {LongScythe}},
    {Rustback, kSaw, 5, {CrownSaw}},
    {LongScythe, kSickle, 6, {LastMowing}},
    {OrchardScythe, kSickle, 5, {LongScythe}, kSavesWater},
    {BorderSpade, kSpade, 6, {FirstSpadeful}},
    {CrownSaw, kSaw, 6, {YearRing}},
    {BreadKnife, kSaw, 2},
    {ScalingKnife, kFishKnife, 4},
    {GuttingKnife, kFishKnife, 5},
    {DeepKnife, kFishKnife, 7, {}, kMoreMoney | kLearnsFaster},
    {BowSaw, kSaw, 5, {CrownSaw}},
    {MossSickle, kSickle, 4, {Aftermath}},
    {ThornHook, kSickle, 3, {RyeSickle}},
    {BarleyHook, kSickle, 3, {HedgeSickle}},
    {Aftermath, kSickle, 5, {LongScythe}, kGivesLife},
    {Billhook, kSaw, 3, {HedgeBill, CopseBill}},
    {HedgeBill, kSaw, 4, {HarvestScythe, LimbSaw}},
    {DrainSpade, kSpade, 4, {DitchSpade}},
    {LimbSaw, kSaw, 5, {CrownSaw}, kStopsMonsters},
    {StrawHook, kSickle, 3, {MossSickle}},
    {ThistleBill, kSaw, 3, {CopseBill}},
    {GateSaw, kSaw, 5, {CrownSaw}},
    {CopseBill, kSaw, 4, {OrchardScythe, GateSaw}},
    {DitchSpade, kSpade, 5, {BorderSpade}, kMoreMoney},
    {LastMowing, kSickle, 7, {}, kLearnsFaster},
    {FirstSpadeful, kSpade, 7, {}, kLearnsFaster},
    {YearRing, kSaw, 7, {}, kLearnsFaster},
    // Ruda
    {TackBellows, kBellows, 1},
    {Sprigger, kBellows, 2, {Slater}},
    {Shingler, kBellows, 2, {Slater, Ridger}},
    {TwinSlater, kBellows, 5, {DoubleGale}},
    {Riveter, kBellows, 2, {Clouter}},
    {Slater, kBellows, 3, {Ridger, BradBellows}},
    {Ridger, kBellows, 4, {Spiker}},
    {Gutterer, kBellows, 4, {Spiker}},
    {Spiker, kBellows, 5, {Steepler}},
    {Steepler, kBellows, 6, {Weathercock}, kPoisonsMonsters},
    {Clouter, kBellows, 3, {Gutterer}},
    {BradBellows, kBellows, 4, {Spiker}},
    {DoubleGale, kBellows, 6},
    {Weathercock, kBellows, 7, {}, kLearnsFaster},
    // Tesk
    {WellMallet, kMallet, 3},
    {BungMallet, kMallet, 3, {CaskMaul}},
    {PavingBeetle, kMallet, 4, {KerbMaul, QuayMaul}},
    {PostMaul, kMallet, 4, {GateRammer}, kStopsMonsters},
    {StakeMaul, kMallet, 3, {PavingBeetle, PostMaul}},
    {CoopersMaul, kMallet, 4, {PavingBeetle, KerbMaul}},
    {TentMallet, kMallet, 2, {StakeMaul}},
    {KerbMaul, kMallet, 5, {Keystone}},
    {QuayMaul, kMallet, 5, {Keystone}},
    {Keystone, kMallet, 6},
    {GateRammer, kMallet, 5, {Groundwork}, kWearsSlowly},
    {DoughMallet, kMallet, 4},
    {CaskMaul, kMallet, 4, {PavingBeetle}},
    {PegMallet, kMallet, 3, {KerbMaul}},
    {Groundwork, kMallet, 6},
    // Osane
    {HandBell, kBell, 4},
    {DoorBell, kBell, 3, {SchoolBell, SleighBell}},
    {SchoolBell, kBell, 4, {FerryBell, StormBell}},
    {GoatBell, kBell, 4, {SchoolBell, MarketBell}},
    {FerryBell, kBell, 5, {EveningBell}, kPoisonsMonsters},
    {MarketBell, kBell, 5, {FogBell}},
    {FogBell, kBell, 6, {Noon}},
    {StormBell, kBell, 6, {Noon}},
    {EveningBell, kBell, 6, {Midnight}, kGivesLife},
    {Noon, kBell, 7, {}, kLearnsFaster},
    {TableBell, kBell, 4},
    {SleighBell, kBell, 4, {MarketBell}},
    {SheepBell, kBell, 3, {GoatBell}},
    {Midnight, kBell, 7, {}, kLearnsFaster},
    // Morvik
    {Boathook, kHook, 5},
    {PuntPole, kHook, 4, {RaftPole, FerryPole}},
    {EelHook, kHook, 4, {LockHook}},
    {RaftPole, kHook, 5, {WeirHook}},
    {LockHook, kHook, 5, {BargeHook, WeirHook}, kSavesWater},
    {FerryPole, kHook, 5, {WeirHook}},
    {BargeHook, kHook, 6, {HarbourHook, FarBank}, kSteals},
    {HarbourHook, kHook, 6, {HighTide}, kWearsSlowly},
    {FarBank, kHook, 7, {}, kLearnsFaster},
    {HighTide, kHook, 7, {}, kLearnsFaster},
    {SpareOar, kHook, 4},
    {ReedPole, kHook, 4, {LockHook, FerryPole}},
    {WeirHook, kHook, 6, {HarbourHook}},
    // Varnholt
    {SmallStove, kStove, 5},
    {CabinStove, kStove, 5, {BreadOven, ChestnutStove}},
    {TileStove, kStove, 5},
    {ShipsStove, kStove, 5},
    {BreadOven, kOven, 5, {BrickKiln}},
    {BrickKiln, kOven, 6, {GlassFurnace}},
    {NailForge, kStove, 6, {Foundry}},
    {GlassFurnace, kOven, 6, {TownHearth}},
    {Foundry, kStove, 7, {}, kLearnsFaster},
    {TownHearth, kOven, 7, {}, kLearnsFaster},
    {PotStove, kStove, 4, {BreadOven, GlassFurnace}},
    {ChestnutStove, kStove, 5, {NailForge}},
};

// The nameless ones are never handed out, but old games may hold them.
constexpr Weapon kNameless[] = {{330, kMallet, 4}, {346, kBell, 4}, {361, kHook, 4}, {362, kHook, 4}};

// These follow no line.
// clang-format off
constexpr struct {
    // Here the number stands beside a finished record, whose values follow the order of
    // WEAPON_LIST and end with the two caps. Nothing is worked out for it: 376 is held at a power
    // of 72, where SetCaps would allow 55 * 3 / 2 + 16 = 98.
    int16_t number;
    WEAPON_LIST data;
} kSingular[] = {
    {GraftedFlame, {99, {199, 99, 89, 110}, 0, 7, 5, {50, 50, 50, 50, 50}, {50, 50, 50, 50, 50, 50, 50, 50, 50, 50},
                    125, 30, 0, {}, 350, 200}},
    {376, {55, {48, 55, 66, 20}, 5, 4, 4, {15, 15, 15, 15, 15}, {}, 58, 18, 0, {}, 72, 30}},
};
// clang-format on

constexpr int OwnerOf(int weapon) {
    // Goes down from the last member to the first whose starting number isn't above the weapon's.
    // This needs defWeapon in ascending order and no weapon below its first entry; otherwise the
    // index would leave the array, which stops the build.
    int owner = kMembers - 1;
    while (weapon < defWeapon[owner]) owner--;
    return owner;
}

// Turns a row into a full record, except for the caps. They stay 0 until SetCaps, because they
// depend on the successors, which may not be stored yet.
constexpr WEAPON_LIST MakeWeapon(const Weapon& weapon) {
    const Tier& tier = kTiers[weapon.tier - 1];
    const int owner = OwnerOf(weapon.number);
    // Each tier adds 2: a member who starts at 70 has 74 at tier 3.
    const int speed = kSpeedOfTier1[owner] + 2 * (weapon.tier - 1);
    WEAPON_LIST data{
        .maxDurability = tier.durability,
        .value = {static_cast<int16_t>(static_cast<float>(tier.power) * weapon.line.weight), tier.toughness,
                  static_cast<int16_t>(speed), tier.magic},
        .owner = static_cast<int8_t>(owner),
        .tier = static_cast<int8_t>(weapon.tier),
        .slots = tier.slots,
        .element = {},
        .monster = {},
        .experience = tier.experience,
        .experienceStep = tier.experienceStep,
        .options = weapon.options,
        .becomes = {weapon.becomes[0], weapon.becomes[1]},
        .powerCap = 0,
        .magicCap = 0,
    };
    // Half for all comes first, and the line's own element is then overwritten with the full
    // effect. A bell of tier 3 has an effect of 9: 4 on the other elements, 9 on kHoly. The other
    // way round, its own would be halved as well.
    if (weapon.line.allElements) std::ranges::fill(data.element, static_cast<int8_t>(tier.effect / 2));
    data.element[weapon.line.element] = tier.effect;
    data.monster[weapon.line.family] = tier.effect;
    return data;
}

using Weapons = std::array<WEAPON_LIST, kWeapons>;

// Numbers start at kFirstWeapon, the array at 0. The check in `at` turns a number outside the
// table, be it a row's own or a successor's, into an error while compiling.
constexpr WEAPON_LIST& At(Weapons& weapons, int number) {
    return weapons.at(static_cast<size_t>(number - kFirstWeapon));
}

// How far a weapon can grow: always far enough for what it can become.
constexpr void SetCaps(Weapons& weapons) {
    // Needs the rows of all successors in place. It reads their starting values and not their
    // caps, so the order in which weapons are visited doesn't matter.
    for (WEAPON_LIST& weapon : weapons) {
        // Whole numbers, rounded down: a power of 14 gives 21 + 16 = 37.
        weapon.powerCap = static_cast<int16_t>(weapon.value[kPower] * 3 / 2 + 16);
        weapon.magicCap = static_cast<int16_t>(weapon.value[kMagic] * 3 / 2 + 21);
        for (const int16_t next : weapon.becomes) {
            if (next == 0) continue;
            const WEAPON_LIST& target = At(weapons, next);
            // Matters where a successor is far ahead. PotStove with a power of 38 would stop at
            // 73, but GlassFurnace asks for 80, so the cap becomes 84. Its magic cap likewise goes
            // from 51 to 52. Without this the weapon might never meet what
            // CompareBuildUpModelData2 asks for.
            weapon.powerCap = std::max(weapon.powerCap, static_cast<int16_t>(target.value[kPower] + 4));
            weapon.magicCap = std::max(weapon.magicCap, static_cast<int16_t>(target.value[kMagic] + 4));
        }
    }
}

// A worn-out weapon is what is left of the one after it, until it is mended.
constexpr void WearOut(Weapons& weapons, int number) {
    // The whole weapon must stand right behind the worn-out one and be finished, since everything
    // is copied from there. Speed, durability, owner, tier, experience and caps stay as copied;
    // what follows takes away the rest.
    WEAPON_LIST& weapon = At(weapons, number);
    weapon = At(weapons, number + 1);
    weapon.value[kPower] = 1;
    weapon.value[kToughness] = weapon.value[kMagic] = 0;
    weapon.slots = 0;
    std::ranges::fill(weapon.element, int8_t{0});
    std::ranges::fill(weapon.monster, int8_t{0});
    // Without successors it can't be built up by its values.
    std::ranges::fill(weapon.becomes, int16_t{0});
}

}  // namespace

// Built once while compiling, and the steps depend on their order: rows, then caps, then the
// exceptions, then the worn-out copies, and last the finished records.
constexpr std::array<WEAPON_LIST, kWeapons> WeaponList = [] {
    Weapons weapons{};
    for (const Weapon& weapon : kWeaponRows) At(weapons, weapon.number) = MakeWeapon(weapon);
    // They have no successors, so their caps come from their own values alone: 330 has a power of
    // 47 and may reach 86.
    for (const Weapon& weapon : kNameless) At(weapons, weapon.number) = MakeWeapon(weapon);
    SetCaps(weapons);

    // Changed after SetCaps, which would overwrite the caps, and before WearOut, so that a copy of
    // this row has the same numbers. By its tier it would have a power of 6, an experience of 32,
    // and caps of 25 and 24.
    WEAPON_LIST& bellows = At(weapons, TackBellows);
    bellows.value[kPower] = 8;
    bellows.experience = 40;
    bellows.powerCap = 28;
    bellows.magicCap = 10;
    for (const int first : defWeapon) WearOut(weapons, first);

    // Last, so that these records stay exactly as written.
    for (const auto& row : kSingular) At(weapons, row.number) = row.data;
    return weapons;
}();

#include "party/prices.h"

#include <array>

#include "party/item_tables.h"

using enum Item::Number;

// What isn't named here is in no shop. Weapons without a name stand by their number.
// clang-format off
static constexpr struct {
    int16_t item, price;
} kPrices[] = {
    // Fittings
    {Ember, 300}, {Rime, 300}, {Spark, 300}, {Draught, 300}, {Glow, 300}, {LeadWeight, 300}, {WaxedThread, 260},
    {GooseFeather, 260}, {WickEnd, 300}, {FirstHour, 3000}, {SecondHour, 3000}, {ThirdHour, 3000}, {FourthHour, 3000},
    {FifthHour, 3000}, {SixthHour, 3000}, {SeventhHour, 3000}, {EighthHour, 3000}, {NinthHour, 3000},
    {TenthHour, 3000}, {EleventhHour, 3000}, {TwelfthHour, 3000}, {WholeDay, 5000}, {Woodworm, 300}, {Moth, 300},
    {DryDay, 300}, {ChiselTip, 300}, {Slug, 300}, {Awl, 300}, {CutString, 300}, {Rust, 300}, {HingeOil, 300},
    {HairlineCrack, 300},
    // Things
    {ChalkCharm, 400}, {NameCharm, 440}, {SoapCharm, 380}, {SorrelCharm, 400}, {PearBread, 1000}, {TarToffee, 1000},
    {WellRadish, 1000}, {BellCake, 1000}, {SmokedRoach, 1000}, {AshPotato, 1000}, {WellWater, 10}, {MintWater, 30},
    {SnowWater, 60}, {Bread, 20}, {HalfAGoose, 130}, {HotCider, 300}, {SorrelTea, 80}, {BottledLight, 120},
    {WashSoap, 100}, {QuinceBalm, 300}, {HillCheese, 60}, {JarOfPowder, 80}, {Pebble, 4}, {JarOfEmbers, 100},
    {JarOfFrost, 100}, {JarOfThunder, 100}, {JarOfGale, 100}, {JarOfDawn, 100}, {SleepyPlum, 100}, {GluePear, 80},
    {CrackQuince, 90}, {BitterMedlar, 120}, {SaltSausage, 80}, {ThawSalt, 43}, {DewPowder, 50}, {BallOfString, 20},
    {SmellingSalts, 100}, {MendingWax, 20}, {MastersMark, 1000}, {InnerPocket, 100}, {GardenersPear, 800},
    {SilverThimble, 800}, {WideFlask, 500}, {SpareRivet, 200}, {FishingRod, 500}, {CarrotEnd, 300}, {DoughBall, 450},
    {Mayfly, 400}, {Cricket, 420}, {GlowGrub, 380}, {SealedPurse, 1000}, {RiverShrimp, 300}, {WickWorm, 400},
    {RedLatch, 400}, {BurrBeetle, 400}, {CleanPlate, 300}, {WetRope, 300}, {FrostFlower, 180}, {ToyBoat, 500},
    {WarmBrick, 800}, {HouseNumber, 800}, {OldPortrait, 1000}, {SwiftFeather, 50}, {IceBlock, 20},
    // Pell's weapons
    {GrassKnife, 300}, {VineKnife, 500}, {FoldingSaw, 2500}, {HopKnife, 700}, {HedgeSickle, 800}, {TurfSpade, 1000},
    {WeedKnife, 400}, {RyeSickle, 2000}, {PeatSpade, 3000}, {SleepingHook, 2000}, {SodSpade, 2400}, {ReedBill, 500},
    {HarvestScythe, 3000}, {Rustback, 3000}, {OrchardScythe, 3000}, {ThornHook, 800}, {BarleyHook, 920},
    {Billhook, 900}, {HedgeBill, 990}, {DrainSpade, 2500}, {LimbSaw, 1500}, {ThistleBill, 1000}, {GateSaw, 2000},
    {CopseBill, 940}, {DitchSpade, 1500},
    // Ruda's
    {Sprigger, 360}, {Shingler, 600}, {TwinSlater, 1000}, {Riveter, 400}, {Slater, 900}, {Ridger, 1000},
    {Gutterer, 1200}, {Clouter, 500}, {BradBellows, 600}, {Weathercock, 900},
    // Tesk's
    {BungMallet, 500}, {PavingBeetle, 700}, {PostMaul, 800}, {StakeMaul, 850}, {CoopersMaul, 1000}, {TentMallet, 400},
    {KerbMaul, 900}, {QuayMaul, 1500}, {CaskMaul, 850}, {PegMallet, 200}, {330, 1000},
    // Osane's
    {DoorBell, 400}, {SchoolBell, 700}, {GoatBell, 600}, {FerryBell, 720}, {MarketBell, 800}, {FogBell, 1200},
    {StormBell, 1400}, {SleighBell, 400}, {SheepBell, 300}, {346, 720},
    // Morvik's
    {PuntPole, 800}, {EelHook, 1000}, {RaftPole, 1200}, {LockHook, 1500}, {FerryPole, 1700}, {BargeHook, 2000},
    {ReedPole, 300}, {WeirHook, 1800}, {361, 800}, {362, 1000},
    // Varnholt's
    {CabinStove, 3000}, {TileStove, 3200}, {ShipsStove, 3300}, {BreadOven, 3400}, {BrickKiln, 4000},
    {NailForge, 5500}, {GlassFurnace, 6500}, {PotStove, 1500}, {ChestnutStove, 3400}, {376, 1000},
};
// clang-format on

// Ilse 0, and 13 before her shop is whole, the ironmonger 1 and 14, Yrsa 2, the water cart 3 to 6, Salla 7, Hanke 8,
// Nelke 9, the stove stall 10, Hesk the pedlar 11, 16 and 17, Juno 12, Road's End 15.
static constexpr int16_t ItemShopList2[kItemShops][kGoods] = {
    {Bread,     WellWater, MendingWax,  SpareRivet,   BallOfString, DewPowder,   SmellingSalts,
     SorrelTea, WashSoap,  JarOfPowder, SwiftFeather, LeadWeight,   WaxedThread, Ember,
     Rime,      Spark,     Draught,     Glow,         Woodworm,     SealedPurse},
    {Bread, HillCheese, MintWater, SmellingSalts, MendingWax, SpareRivet, DewPowder, BallOfString, Slug, SorrelTea,
     WashSoap, SwiftFeather, SealedPurse, FoldingSaw, WickWorm, BurrBeetle},
    {FrostFlower, FrostFlower, FrostFlower, RiverShrimp, RiverShrimp, GlowGrub, GlowGrub, IceBlock, IceBlock, IceBlock,
     WellWater, MintWater, SnowWater, DewPowder},
    {WellWater, MintWater, SnowWater, HotCider, SorrelTea, BottledLight},
    {WellWater, MintWater, SnowWater, Bread, HotCider, LeadWeight, WaxedThread, GooseFeather, WickEnd},
    {WellWater, MintWater, SnowWater, HotCider, HillCheese, Ember, Rime, Spark, Draught, Glow},
    {WellWater, MintWater, SnowWater, HotCider, HalfAGoose, JarOfPowder, DryDay, HairlineCrack, Moth},
    {SleepyPlum, GluePear, CrackQuince, BitterMedlar, SaltSausage, MendingWax, SmellingSalts, DewPowder},
    {WeedKnife, VineKnife, Riveter, CoopersMaul, GoatBell, MendingWax, SpareRivet, DewPowder, SmellingSalts,
     BallOfString, SwiftFeather, SealedPurse},
    {SnowWater, HillCheese, HalfAGoose, QuinceBalm, JarOfPowder, MendingWax, SpareRivet, DewPowder, SmellingSalts,
     BallOfString, Draught, ChiselTip, CutString, SwiftFeather, SealedPurse, DoughBall},
    {WellWater, MintWater, SnowWater, HalfAGoose, JarOfPowder, Awl, DewPowder, SmellingSalts, BallOfString, MendingWax,
     SpareRivet, SwiftFeather, CabinStove, PotStove, SealedPurse},
    {SnowWater, HalfAGoose, QuinceBalm, DewPowder, SmellingSalts, BallOfString, MendingWax, SpareRivet, SwiftFeather,
     SealedPurse},
    {JarOfEmbers, JarOfFrost, JarOfThunder, JarOfGale, JarOfDawn, Ember, Rime, Spark, Draught, Glow, DryDay,
     HairlineCrack, SealedPurse},
    {Bread, WellWater, MendingWax, SpareRivet, SmellingSalts, DewPowder, BallOfString, SorrelTea, SealedPurse},
    {Bread, HillCheese, MintWater, SmellingSalts, MendingWax, SpareRivet, DewPowder, BallOfString, Slug, SorrelTea,
     WashSoap, SwiftFeather, SealedPurse},
    {SnowWater, HillCheese, BottledLight, WashSoap, QuinceBalm, JarOfPowder, DewPowder, SmellingSalts, BallOfString,
     MendingWax, SpareRivet, SwiftFeather, SealedPurse},
    {FirstHour, SecondHour, ThirdHour, FourthHour, FifthHour, SixthHour, SeventhHour, EighthHour, NinthHour, TenthHour,
     EleventhHour, TwelfthHour},
    {LeadWeight, WaxedThread, GooseFeather, WickEnd, Woodworm, Moth, DryDay, ChiselTip, Slug, Awl, CutString,
     HairlineCrack},
};

namespace {

struct ITEM_PRICE {
    int16_t buy, sell;
};

constexpr int SellPrice(int item, int price) {
    if (item >= FirstHour && item <= WholeDay) return price / 5;
    return item >= kFirstWeapon ? price / 4 : price / 2;
}

constexpr std::array<ITEM_PRICE, kWeaponEnd - kFirstAttachment> PriceList = [] {
    std::array<ITEM_PRICE, kWeaponEnd - kFirstAttachment> list{};
    auto at = [&list](int item) -> ITEM_PRICE& { return list.at(static_cast<size_t>(item - kFirstAttachment)); };
    list.fill({2, 1});
    for (const auto& row : kPrices) at(row.item) = {row.price, static_cast<int16_t>(SellPrice(row.item, row.price))};
    // These have prices of their own.
    at(ThawSalt).sell = 22;
    at(SealedPurse).sell = at(SealedPurse).buy;
    at(GuttingKnife).sell = 0;
    at(HedgeBill).sell = 248;
    return list;
}();

}  // namespace

std::span<const int16_t> GetItemShopList(int shop) {
    if (shop < 0 || shop >= kItemShops) return {};
    return ItemShopList2[shop];
}

int CalItemMoney(int item, int sell) {
    if (item < kFirstAttachment || item >= kWeaponEnd) return 0;
    const ITEM_PRICE& price = PriceList[static_cast<size_t>(item - kFirstAttachment)];
    return sell != 0 ? price.sell : price.buy;
}

int WeaponCalMoney(const WEAPON_HAVE* weapon, int sell) {
    int money = 0;
    if (weapon == nullptr) return money;
    for (const ATTACH_LIST& slot : weapon->attach) money += CalItemMoney(slot.number, sell);
    return money;
}

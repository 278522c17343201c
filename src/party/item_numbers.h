// Every thing by its name.
//
// 81 to 131 attachments, 132 to 255 items, 257 to 376 weapons. Missing numbers are spare: they have no name and are
// never handed out. What players read stands in demo/meswin/systeme.bin.mes. Scripts, saved games and files hold these
// numbers.

#pragma once

#include <cstdint>

// clang-format off
namespace Item {
enum Number : int16_t {
    Nothing = -1,

    // Fittings: an element.
    Ember = 81, Rime, Spark, Draught, Glow,
    // What a weapon had learned. One of the four values, by the level of the find. The rest.
    Keepsake = 90, LeadWeight, WaxedThread, GooseFeather, WickEnd, FirstHour, SecondHour, ThirdHour, FourthHour,
    FifthHour, SixthHour, SeventhHour, EighthHour, NinthHour, TenthHour, EleventhHour, TwelfthHour, WholeDay,
    // Against the ten families.
    Woodworm = 111, Moth, DryDay, ChiselTip, Slug, Awl, CutString, Rust, HingeOil, HairlineCrack,
    // Things.
    ChalkCharm = 132, NameCharm, SoapCharm, SorrelCharm, PearBread, TarToffee, WellRadish, BellCake, SmokedRoach,
    AshPotato, WellWater = 145, MintWater, SnowWater, Bread, HalfAGoose, HotCider, SorrelTea, BottledLight, WashSoap,
    QuinceBalm, HillCheese, JarOfPowder = 159, Pebble, JarOfEmbers, JarOfFrost, JarOfThunder, JarOfGale, JarOfDawn,
    SleepyPlum, GluePear, CrackQuince, BitterMedlar, SaltSausage, ThawSalt = 172, DewPowder = 174, BallOfString,
    SmellingSalts, MendingWax, MastersMark, InnerPocket, GardenersPear, SilverThimble, WideFlask, SpareRivet,
    FishingRod = 185, CarrotEnd, DoughBall, Mayfly, Cricket, GlowGrub, SealedPurse = 192, RiverShrimp, Doorknob = 195,
    BlueLatch, WickWorm, RedLatch, BurrBeetle, TobitsJar, Bolt, Hinge, LetterFlap, BellPull, BrassLatch, Threshold,
    MillTag, DebtNote, MusicDrum, SunPenny, MoonPenny, FerryTicket, FirstRoomKey = 216, LastRoomKey = 222,
    CleanPlate = 224, WetRope, FrostFlower, WetStalk, ToyBoat, WarmBrick, HouseNumber, OldPortrait, FloorPlan = 233,
    FloorLens, SwiftFeather, FlueKey, FirstWater, RoadMap, BoneButton, ReedPipe, LampGlass, GardenersBook, ShellRing,
    ClothesPeg, IceBlock, IceLump, IceChip, FireTongs, CupboardTooth, Plaster, Linseed, ClayMan, GardenersNotes,
    Marble,
    // Pell's weapons.
    SnappedPruner = 257, Pruner, GrassKnife, VineKnife, FoldingSaw, HopKnife, HedgeSickle, TurfSpade, WeedKnife,
    RyeSickle, PeatSpade, SleepingHook, SodSpade, ReedBill, HarvestScythe, Rustback, LongScythe, OrchardScythe,
    BorderSpade, CrownSaw, BreadKnife, ScalingKnife, GuttingKnife, DeepKnife, BowSaw, MossSickle, ThornHook,
    BarleyHook, Aftermath, Billhook, HedgeBill, DrainSpade, LimbSaw, StrawHook, ThistleBill, GateSaw, CopseBill,
    DitchSpade, LastMowing, FirstSpadeful, YearRing, GraftedFlame,
    // Ruda's weapons.
    TornBellows = 299, TackBellows, Sprigger, Shingler, TwinSlater, Riveter, Slater, Ridger, Gutterer, Spiker,
    Steepler, Clouter, BradBellows, DoubleGale, Weathercock,
    // Tesk's weapons.
    SplitMallet = 314, WellMallet, BungMallet, PavingBeetle, PostMaul, StakeMaul, CoopersMaul, TentMallet, KerbMaul,
    QuayMaul, Keystone, GateRammer, DoughMallet, CaskMaul, PegMallet, Groundwork,
    // Osane's weapons.
    CrackedBell = 331, HandBell, DoorBell, SchoolBell, GoatBell, FerryBell, MarketBell, FogBell, StormBell,
    EveningBell, Noon, TableBell, SleighBell, SheepBell, Midnight,
    // Morvik's weapons.
    BentBoathook = 347, Boathook, PuntPole, EelHook, RaftPole, LockHook, FerryPole, BargeHook, HarbourHook, FarBank,
    HighTide, SpareOar, ReedPole, WeirHook,
    // Varnholt's weapons.
    ColdStove = 363, SmallStove, CabinStove, TileStove, ShipsStove, BreadOven, BrickKiln, NailForge, GlassFurnace,
    Foundry, TownHearth, PotStove, ChestnutStove,
};
}  // namespace Item
// clang-format on

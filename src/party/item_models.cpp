// The files of item models in dun/item/main_data/. Things that look alike could share one, but each may look its own
// way.

#include <algorithm>
#include <iterator>

#include "party/item_tables.h"

using enum Item::Number;

static constexpr struct {
    int16_t item;
    const char* name;
} ITEM_NAME_TBL_NEW[] = {
    {Ember, "atfire"},
    {Rime, "atice"},
    {Spark, "atthunde"},
    {Draught, "atwind"},
    {Glow, "atholy"},
    {LeadWeight, "atpower"},
    {WaxedThread, "atdamage"},
    {GooseFeather, "atspeed"},
    {WickEnd, "atmagic"},
    {FirstHour, "juelgnet"},
    {SecondHour, "juelamst"},
    {ThirdHour, "juelaqua"},
    {FourthHour, "jueldaia"},
    {FifthHour, "juelemrd"},
    {SixthHour, "juelparl"},
    {SeventhHour, "juelravia"},
    {EighthHour, "juelprdt"},
    {NinthHour, "juelsphr"},
    {TenthHour, "juelopal"},
    {EleventhHour, "jueltpaz"},
    {TwelfthHour, "jueltrqu"},
    {WholeDay, "taiyou"},
    {Woodworm, "zatdino"},
    {Moth, "zatunded"},
    {DryDay, "zatsea"},
    {ChiselTip, "zatstorn"},
    {Slug, "zatplant"},
    {Awl, "zatbeast"},
    {CutString, "zatsky"},
    {Rust, "zatmetal"},
    {HingeOil, "zatmimic"},
    {HairlineCrack, "zatmaji"},
    {ChalkCharm, "mayokest"},
    {NameCharm, "mayokenr"},
    {SoapCharm, "mayokenb"},
    {SorrelCharm, "mayokedk"},
    {PearBread, "dounut"},
    {TarToffee, "skanacnd"},
    {WellRadish, "kusamoti"},
    {BellCake, "majopafe"},
    {SmokedRoach, "sasorijk"},
    {AshPotato, "ninjncki"},
    {WellWater, "mizufutu"},
    {MintWater, "mizuoisi"},
    {SnowWater, "mizugoku"},
    {Bread, "pan"},
    {HalfAGoose, "chicken"},
    {HotCider, "bin2drnk"},
    {SorrelTea, "dokukesi"},
    {BottledLight, "seisui"},
    {WashSoap, "sekken"},
    {QuinceBalm, "mityheal"},
    {HillCheese, "cheese"},
    {JarOfPowder, "bakudan"},
    {Pebble, "ishi"},
    {JarOfEmbers, "masekifi"},
    {JarOfFrost, "masekiic"},
    {JarOfThunder, "masekitd"},
    {JarOfGale, "masekiwd"},
    {JarOfDawn, "masekiho"},
    {SleepyPlum, "isiranbo"},
    {GluePear, "nebapeac"},
    {CrackQuince, "bomnuts"},
    {BitterMedlar, "dokuring"},
    {SaltSausage, "banana"},
    {171, "konamedu"},
    {ThawSalt, "konakata"},
    {173, "konawarp"},
    {DewPowder, "konakawa"},
    {BallOfString, "konaexit"},
    {SmellingSalts, "konafuka"},
    {MendingWax, "konarepe"},
    {MastersMark, "konalvup"},
    {InnerPocket, "pocket"},
    {GardenersPear, "edenfurt"},
    {SilverThimble, "takaraky"},
    {WideFlask, "hyoutan"},
    {SpareRivet, "konarepe_at"},
    {FishingRod, "turisao"},
    {CarrotEnd, "ninzin"},
    {DoughBall, "imodango"},
    {Mayfly, "minon"},
    {Cricket, "battan"},
    {GlowGrub, "puti"},
    {191, "savesyo"},
    {RiverShrimp, "ebi"},
    {Doorknob, "gkeysarvok"},
    {BlueLatch, "hikaruis"},
    {WickWorm, "gkeymimi"},
    {RedLatch, "akaikimi"},
    {BurrBeetle, "togecchi"},
    {TobitsJar, "candy"},
    {Bolt, "hook"},
    {Hinge, "oukenost"},
    {LetterFlap, "kayaku"},
    {BellPull, "tokeisin"},
    {BrassLatch, "tongrmrn"},
    {Threshold, "gkey_ds"},
    {MillTag, "keytuno"},
    {DebtNote, "mikazuki"},
    {MusicDrum, "orgelnej"},
    {SunPenny, "taiysirs"},
    {MoonPenny, "tukisirs"},
    {FerryTicket, "ticket"},
    {FirstRoomKey, "keyhone"},
    {FirstRoomKey + 1, "keyhige"},
    {FirstRoomKey + 2, "keysenst"},
    {FirstRoomKey + 3, "keyishi"},
    {FirstRoomKey + 4, "handol"},
    {FirstRoomKey + 5, "keysikok"},
    {LastRoomKey, "fkey_ds"},
    {CleanPlate, "torokoil"},
    {WetRope, "taiysizk"},
    {FrostFlower, "pitisakn"},
    {WetStalk, "kusasakn"},
    {ToyBoat, "keyhitug"},
    {WarmBrick, "yuukiita"},
    {HouseNumber, "patapata"},
    {OldPortrait, "key_eye"},
    {FloorPlan, "map"},
    {FloorLens, "masuisyo"},
    {SwiftFeather, "dorahane"},
    {FlueKey, "keydokut"},
    {FirstWater, "hengemiz"},
    {RoadMap, "worldmap"},
    {BoneButton, "honepend"},
    {ReedPipe, "tukifue"},
    {LampGlass, "mahoranp"},
    {GardenersBook, "tukinoob"},
    {ShellRing, "kairing"},
    {ClothesPeg, "sosareij"},
    {IceBlock, "icebig"},
    {IceLump, "icemid"},
    {IceChip, "icesml"},
    {FireTongs, "keyhonoo"},
    {CupboardTooth, "hantmimi"},
    {Plaster, "kouyaku"},
    {Linseed, "fundtion"},
    {ClayMan, "haniwa"},
    {GardenersNotes, "manual"},
    {Marble, "pezutama"},
};

const char* GetItemModelName(int item) {
    const auto* found = std::ranges::find_if(ITEM_NAME_TBL_NEW, [item](const auto& row) { return row.item == item; });
    return found != std::end(ITEM_NAME_TBL_NEW) ? found->name : nullptr;
}

std::string WeaponModelName(int owner, int index) {
    static constexpr const char* kPrefixes[kMembers] = {"c01w", "c04w", "c06w", "c05w", "c10w", "c18w"};
    return std::string(kPrefixes[owner]) + (index < 10 ? "0" : "") + std::to_string(index);
}

std::string GetWeaponModelName(int weapon) {
    const int owner = WhoIsWeaponEquip(weapon);
    return owner < 0 ? std::string() : WeaponModelName(owner, weapon - defWeapon[owner]);
}

std::string GetItemModelPath(int item) {
    constexpr int kStandIn = WellWater;
    item = TransWepNo(item);
    const std::string weapon = GetWeaponModelName(item);
    if (!weapon.empty()) return "dun/item/main_wep/" + weapon;
    const char* name = GetItemModelName(item);
    return std::string("dun/item/main_data/") + (name ? name : GetItemModelName(kStandIn));
}

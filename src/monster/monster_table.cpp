#include "monster/monster_table.h"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "battle/dungeon_services.h"

// --- kinds and places

namespace {

enum Kind {
    kCoat,
    kPail,
    kUmbrella,
    kChair,
    kClock,
    kDrum,
    kVine,
    kDoorstep,
    kMirror,
    kKettle,
    kHatbox,
    kCupboard,
    kKinds,
    kFreeKinds = kHatbox,  // those that pretend nothing
};

// As they are in the Cellars.
constexpr MONSTOR_DATA kKind[kKinds] = {
    {.life = 75,
     .race = kCloth,
     .elem = {110, 80, 100, 80, 130},
     .radius = 6,
     .defence = 3,
     .absExp = 5,
     .gold = 7,
     .goldRate = 50,
     .stealItem = 177,
     .dropItem = 150},
    {.life = 30,
     .race = kWater,
     .elem = {100, 120, 130, 100, 80},
     .radius = 5,
     .defence = 1,
     .shot = 2,
     .absExp = 3,
     .gold = 5,
     .goldRate = 40,
     .stealItem = 145,
     .dropItem = 145},
    {.life = 45,
     .race = kAir,
     .elem = {130, 100, 110, 40, 100},
     .radius = 5,
     .defence = 2,
     .shot = 28,
     .absExp = 4,
     .gold = 6,
     .goldRate = 40,
     .stealItem = 172,
     .dropItem = 148},
    {.life = 28,
     .race = kTimber,
     .elem = {140, 90, 80, 100, 100},
     .radius = 6,
     .defence = 1,
     .absExp = 3,
     .gold = 5,
     .goldRate = 40,
     .stealItem = 148,
     .dropItem = 148},
    {.life = 70,
     .race = kMetal,
     .elem = {90, 100, 140, 100, 100},
     .radius = 7,
     .defence = 4,
     .shot = 7,
     .absExp = 5,
     .gold = 9,
     .goldRate = 50,
     .stealItem = 177,
     .dropItem = 176},
    {.life = 120,
     .race = kHide,
     .elem = {100, 100, 80, 80, 100},
     .radius = 6.5f,
     .defence = 2,
     .shot = 11,
     .absExp = 3,
     .gold = 7,
     .goldRate = 30,
     .stealItem = 188,
     .ailmentRate = 70,
     .dropItem = 197,
     .charaRate = {50, 50, 120, 50, 50, 50}},
    {.life = 24,
     .race = kGarden,
     .elem = {150, 110, 100, 80, 70},
     .radius = 5,
     .shot = 14,
     .absExp = 3,
     .gold = 4,
     .goldRate = 40,
     .stealItem = 155,
     .dropItem = 155,
     .knockRate = 0},
    {.life = 90,
     .race = kStone,
     .elem = {80, 120, 60, 100, 110},
     .radius = 9,
     .defence = 6,
     .hardness = 20,
     .shot = 8,
     .absExp = 6,
     .gold = 8,
     .goldRate = 50,
     .stealItem = 160,
     .ailmentRate = 20,
     .dropItem = 159,
     .knockRate = 0.3f},
    {.life = 50,
     .race = kGlass,
     .elem = {100, 130, 100, 100, 60},
     .radius = 6,
     .defence = 2,
     .shot = 9,
     .absExp = 6,
     .gold = 12,
     .goldRate = 60,
     .stealItem = 154,
     .dropItem = 152},
    {.life = 55,
     .race = kMetal,
     .elem = {30, 150, 120, 100, 100},
     .radius = 5,
     .defence = 3,
     .shot = 0,
     .absExp = 4,
     .gold = 7,
     .goldRate = 50,
     .stealItem = 151,
     .dropItem = 146},
    {.life = 68,
     .race = kBoxes,
     .radius = 5,
     .defence = 1,
     .hardness = 10,
     .absExp = 3,
     .gold = 10,
     .goldRate = 80,
     .type = MONSTOR_DATA::kSmallMimic,
     .stealItem = 177,
     .dmgRate = 90,
     .ailmentRate = 50,
     .dropItem = 235},
    {.life = 90,
     .race = kBoxes,
     .radius = 12,
     .defence = 3,
     .hardness = 10,
     .absExp = 4,
     .gold = 20,
     .goldRate = 80,
     .type = MONSTOR_DATA::kLargeMimic,
     .stealItem = 175,
     .dmgRate = 90,
     .ailmentRate = 50,
     .dropItem = 181},
};

// How much stronger the kinds are there, and where they stand in the table.
struct Place {
    float life, hits, exp, gold;
    int defence;
    std::array<int, kKinds> row;  // -1: doesn't live there
};
constexpr std::array<int, kKinds> Rows(int first, int second, int hatbox, int cupboard, int kinds = kFreeKinds) {
    std::array<int, kKinds> rows{};
    for (int kind = 0; kind < kFreeKinds; kind++)
        rows[kind] = kind == 0 ? first : kind < kinds ? second + kind - 1 : -1;
    rows[kHatbox] = hatbox;
    rows[kCupboard] = cupboard;
    return rows;
}
enum { kMurkwell = 6, kMurkwellPart = 20 };  // floors
// clang-format off
constexpr Place kPlace[] = {
    {1, 1, 1, 1, 0, {0, 1, 2, 3, 4, 9, 52, 5, 6, 7, 30, 29}},
    {2.2f, 1.5f, 1.3f, 1.3f, 2, Rows(8, 10, 32, 31)},
    {3.4f, 2, 1.6f, 1.6f, 4, Rows(19, 20, 34, 33)},
    {4.8f, 2.6f, 2, 1.9f, 7, Rows(41, 42, 36, 35)},
    {6.4f, 3.2f, 2.4f, 2.2f, 10, Rows(51, 53, 38, 37)},
    {8.2f, 4, 2.8f, 2.5f, 14, Rows(62, 63, 40, 39)},
    {25, 5, 3.3f, 2.6f, 16, Rows(111, 112, -1, -1)},
    {45, 6, 3.3f, 2.6f, 17, Rows(121, 122, 130, 131, 9)},
    {73.5f, 7, 3.3f, 2.6f, 19, Rows(132, 133, 141, 142, 9)},
    {105, 8, 3.3f, 2.6f, 22, Rows(143, 144, 152, 153, 9)},
    {140, 9, 3.3f, 2.6f, 25, Rows(154, 155, 163, 164, 9)},
};
// clang-format on

// --- the table

// Models, with their script behind a colon where it has another name.
// clang-format off
constexpr const char* kModels[] = {
    "e01a", "e03a", "e05a", "e06a", "e07a", "e08a", "e09a", "e10a", "e11a", "e12a", "e14a", "e15a", "e16a", "e17a",
    "e18a", "e19a", "e20a", "e21a", "e22a", "e23a", "e24a", "e25a", "e26a", "e27a", "e28a", "e30a", "e31a", "e32a",
    "e33a", "e34a", "e35a", "e36a", "e37a", "e38a", "e39a", "e40a", "e42a", "e43a", "e44a", "e45a", "e46a", "e47a",
    "e48a", "e49a", "e50a", "e51a", "e52a", "e55a", "e56a", "e57a", "e58a", "e59a", "e60a", "e61a", "e62a", "e63a",
    "e64a", "e65a", "e66a", "e67a", "e68a", "e69a", "e70a", "e71a", "e72a", "e73a", "e74a", "e75a", "e76a", "e77a",
    "e78a", "e79a", "e80a", "e81a", "e82a", "e83a", "korinoya:c13_korinoya", "e86a", "c12a", "c14a", "c13a", "c15a",
    "c15b", "c16a", "c17a", "c17b", "c17c", "c17_hikari", "c17_kaze", "c17_beem", "c17_beem_s", "e85a",
    "b3_reiki:c13_reiki", "c17_syougeki", "e90a", "e91a", "e101a", "e103a", "e104a", "e105a", "e106a",
    "baria:c13_baria", "kori:c13_kori", "i_meteo:c13_i_meteo", "i_tatumaki:c13_i_tatumaki", "e124a", "c23a",
    "last_mc:c23_hasira", "last_gw1:c23_syougeki", "c23_beem", "c23_beem_s", "e111a", "e108a", "e125a", "e126a",
    "e127a", "e128a", "e129a", "e130a", "e131a", "e132a", "e112a", "e119a", "e133a", "e134a", "e135a", "e136a",
    "e137a", "e138a", "e139a", "e109a", "e110a", "e113a", "e116a", "e140a", "e141a", "e142a", "e143a", "e144a",
    "e145a", "e146a", "e109a:e147a", "e110a:e148a", "e114a", "e118a", "e149a", "e150a", "e151a", "e152a", "e153a",
    "e154a", "e155a", "e109a:e156a", "e110a:e157a", "e115a", "e117a", "e158a", "e159a", "e160a", "e161a", "e162a",
    "e163a", "e164a", "e109a:e165a", "e110a:e166a", "c21a", "c22a",
};
// clang-format on
static_assert(std::size(kModels) == kMonsterRows);

constexpr int Round(float value) { return static_cast<int>(value + 0.5f); }
// Long numbers end with a zero.
constexpr int RoundLife(float life) { return life < 1000 ? Round(life) : 10 * Round(life / 10); }

constexpr MONSTOR_DATA In(const Place& place, int kind) {
    MONSTOR_DATA row = kKind[kind];
    row.life = RoundLife(place.life * static_cast<float>(row.life));
    row.defence = static_cast<int16_t>(row.defence + place.defence);
    row.absExp = static_cast<int16_t>(Round(place.exp * static_cast<float>(row.absExp)));
    row.gold = Round(place.gold * static_cast<float>(row.gold));
    row.keyOk = 1;
    return row;
}

// Large, alone on its floor, and without things of its own: what it guards is the stair.
constexpr MONSTOR_DATA Elder(int place, int kind) {
    constexpr float kLeastLife = 70;  // in the Cellars: small kinds grow tougher than large ones
    MONSTOR_DATA row = In(kPlace[place], kind);
    row.life = 4 * std::max(row.life, RoundLife(kLeastLife * kPlace[place].life));
    row.radius *= 1.8f;
    row.type = MONSTOR_DATA::kBoss;
    row.keyOk = 0;
    row.stealItem = row.dropItem = -1;
    return row;
}

struct ElderRow {
    int row, place;
    Kind kind;
};
constexpr ElderRow kElders[] = {
    {77, 0, kChair}, {91, 1, kVine},     {94, 1, kDrum},   {95, 2, kClock},     {96, 2, kMirror},
    {97, 3, kPail},  {98, 3, kUmbrella}, {99, 4, kKettle}, {100, 4, kDoorstep},
};

// Runs away with what it has.
constexpr MONSTOR_DATA Candle(int place) {
    static_assert(kFirstAttachment + 14 == 95);
    MONSTOR_DATA row = In(kPlace[place], kPail);
    row.gold *= 6;
    row.shot = -1;
    row.dropItem = static_cast<int16_t>(95 + place);
    return row;
}

// What makes one of the great ones.
struct Great {
    int life = 100;
    int16_t race = kTimber;
    int16_t defence = 5;
    float radius = 2;
    int16_t shot = -1, shot2 = -1;
};
constexpr MONSTOR_DATA Make(const Great& great) {
    return {.life = great.life,
            .race = great.race,
            .radius = great.radius,
            .defence = great.defence,
            .shot = great.shot,
            .shot2 = great.shot2,
            .absExp = 20,
            .type = MONSTOR_DATA::kBoss,
            .dmgRate = 50,
            .ailmentRate = 0,
            .knockRate = 0};
}

constexpr void SetText(char (&out)[16], std::string_view text) { std::ranges::copy(text, out); }

constexpr int NameNumber(int row, std::string_view model) {
    if (row >= 165) return row + 55;
    if (row >= 111) return row + 168;
    if (row == 76) return 84;
    if (row > 77 && row != 91 && (row < 94 || row > 100)) return row + 35;
    int number = 0;
    for (const char c : model.substr(1)) {
        if (c < '0' || c > '9') break;
        number = 10 * number + c - '0';
    }
    return number;
}

consteval std::array<MONSTOR_DATA, kMonsterRows> MakeTable() {
    std::array<MONSTOR_DATA, kMonsterRows> rows{};
    const auto at = [&](int row) -> MONSTOR_DATA& { return rows[static_cast<size_t>(row)]; };
    for (const Place& place : kPlace) {
        for (int kind = 0; kind < kKinds; kind++) {
            if (place.row[kind] >= 0) at(place.row[kind]) = In(place, kind);
        }
    }
    for (int place = 2; place <= 5; place++) at(70 + place) = Candle(place);
    for (const ElderRow& elder : kElders) at(elder.row) = Elder(elder.place, elder.kind);

    at(78) = Make({420, kStone, 5, 20, 5});          // the Oven
    at(79) = Make({700, kHide, 12, 35, 14});         // the Coach,
    for (int harness = 0; harness < 3; harness++) {  // drawn by empty harnesses
        SetText(at(79).subModel[harness], std::array{"c14b", "c14c", "c14d"}[static_cast<size_t>(harness)]);
    }
    std::ranges::fill(at(79).charaRate, int16_t{0});
    at(80) = Make({1400, kMetal, 12, 24, 20});  // the Winter Clock,
    at(76) = Make({100, kGlass});               // and a hand of it,
    at(76).absExp = 17;                         // which one hero alone can break
    at(76).dmgRate = 70;
    std::ranges::copy(std::array<int16_t, kElements>{200, 0, 100, 100, 100}, at(76).elem);
    std::ranges::copy(std::array<int16_t, kMembers>{0, 0, 0, 100, 0, 0}, at(76).charaRate);
    at(81) = Make({1500, kTimber, 14, 26, 28});                                                // the Ferry
    at(82) = Make({1200, kCloth, 8, 12, 28});                                                  // and its sail
    at(83) = Make({3000, kAir, 18, 16, 24, 30});                                               // the Weathercock
    for (int form = 84; form <= 86; form++) at(form) = Make({2000, kTimber, 20, 30, 12, 23});  // the Toll House
    at(106) = Make({6000, kGlass, 20, 8, 13, 26});                                             // the Stranger
    at(165) = Make({20000, kMetal, 12, 22, 15});                                               // the Winch
    at(166) = Make({50000, kMetal, 8, 14, 31, 32});                                            // the Drowned Bell
    at(166).hardness = 100;
    at(166).absExp = 5;
    at(166).charaRate[5] = 50;
    // Their helpers: lights, winds, ice, lanterns.
    for (const int helper : {87, 88, 89, 90, 92, 93, 101, 102, 103, 104, 105, 107, 108, 109, 110}) {
        at(helper) = Make({});
    }

    for (int row = 0; row < kMonsterRows; row++) {
        const std::string_view text = kModels[row];
        const size_t colon = text.find(':');
        const std::string_view model = text.substr(0, colon);
        SetText(at(row).model, model);
        SetText(at(row).script, colon == text.npos ? model : text.substr(colon + 1));
        at(row).nameNo = static_cast<int16_t>(NameNumber(row, model));
    }
    return rows;
}
constexpr std::array<MONSTOR_DATA, kMonsterRows> kTable = MakeTable();
static_assert(kTable[9].life == 120 && kTable[141].life == 5000 && kTable[141].gold == 26);

}  // namespace

constinit const std::array<MONSTOR_DATA, kMonsterRows> MonstorTable = kTable;

MonsterStandIn FindStandIn(int row) {
    static constexpr float kElderSize = 1.8f;
    static constexpr int kFirstCandle = 72;
    static constexpr Vector kLight[] = {
        {}, {14, 8, -14, 0}, {-10, 0, 22, 0}, {-14, 14, 6, 0}, {10, 8, 16, 0}, {-8, -12, -2, 0}, {-14, -10, 4, 0}};
    const auto make = [](int place, int kind, float size) {
        return MonsterStandIn{kPlace[0].row[static_cast<size_t>(kind)], kPlace[place].hits, size,
                              kLight[std::min<int>(place, kMurkwell)]};
    };
    for (int place = 1; place < static_cast<int>(std::size(kPlace)); place++) {
        const auto* kind = std::ranges::find(kPlace[place].row, row);
        if (kind != kPlace[place].row.end()) return make(place, static_cast<int>(kind - kPlace[place].row.begin()), 1);
    }
    for (const ElderRow& elder : kElders) {
        if (elder.row == row && elder.place > 0) return make(elder.place, elder.kind, kElderSize);
    }
    if (row >= kFirstCandle && row < kFirstCandle + 4) return make(2 + row - kFirstCandle, kPail, 1);
    return {};
}

// --- shots

// clang-format off
constinit const BT_SHOT_EFFECT MonsterShots[kMonsterShots] = {
    {.name = "gas_h", .face = 1, .speed = {0.1f, 0.4f, 0.1f, 0}, .radius = {2.3f, 7, 4.3f, 0}, .flight = 220, .damage = 26, .attr = 0x200, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "gas_d", .speed = {0.3f, 0.9f, 0.1f, 0}, .radius = {2.3f, 7, 4.3f, 0}, .flight = 190, .damage = 26, .attr = 0x200, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "nebaneba", .face = 1, .speed = {0.8f, 1.4f, 0.1f, 0}, .radius = {2.6f, 5, 4.3f, 0}, .flight = 180, .damage = 5, .attr = 0x800, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "pump_bom", .face = 1, .speed = {0.1f, 1.4f, 0, 0}, .radius = {1.3f, 2, 1.3f, 0}, .flight = 150, .damage = 60, .reaction = 2, .mask = 1, .motion = {-1, 0, -1, -1}, .endAction = 100, .bombScale = 0.4f, .bombDamage = 8},
    {.name = "ringo_ex", .face = 1, .speed = {0.2f, 1.5f, 0, 0}, .radius = {1.6f, 3, 4.3f, 0}, .flight = 160, .damage = 30, .attr = 0x200, .reaction = 2, .mask = 1, .motion = {-1, 0, 1, -1}, .bombDamage = 6},
    {.name = "f_boll_3", .face = 1, .speed = {0.1f, 1.5f, 0, 0}, .radius = {1.7f, 3.8f, 15, 0}, .flight = 120, .damage = 17, .attr = 0x1, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}, .bombScale = 0.5f, .bombDamage = 16, .sound = {-1, -1, 108, -1}},
    {.name = "awabres", .face = 1, .speed = {0.1f, 0.8f, 0.1f, 0}, .radius = {4, 6, 6, 0}, .flight = 160, .damage = 45, .attr = 0x200, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "g_wave1", .face = 1, .speed = {0.1f, 1.4f, 0, 0}, .radius = {4.3f, 9, 6.3f, 0}, .flight = 90, .damage = 34, .reaction = 3, .mask = 1, .motion = {0, -1, -1, -1}, .bombScale = 1.2f},
    {.name = "g_wave2", .face = 1, .speed = {2.1f, 3.4f, 1, 0}, .radius = {6.3f, 9, 8.3f, 0}, .flight = 100, .damage = 66, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}, .bombScale = 5},
    {.name = "magic_noroi", .face = 1, .speed = {1.1f, 1.8f, 0, 0}, .radius = {1.9f, 2.3f, 5.3f, 0}, .flight = 160, .damage = 16, .attr = 0x400, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "magic_bin", .face = 1, .speed = {0.8f, 1.5f, 0, 0}, .radius = {2.9f, 2.9f, 5.3f, 0}, .flight = 180, .damage = 0, .attr = 0x1000, .reaction = 2, .mask = 3, .motion = {0, 1, 2, 2}, .sound = {-1, -1, 111, -1}},
    {.name = "magic_isi", .face = 1, .speed = {1.1f, 1.9f, 0, 0}, .radius = {1.8f, 2, 5.3f, 0}, .flight = 160, .damage = 5, .attr = 0x100, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}, .bombScale = 5},
    {.name = "magic_s", .face = 1, .speed = {1.8f, 2.8f, 0, 0}, .radius = {4.5f, 5.2f, 5.3f, 0}, .flight = 140, .damage = 50, .reaction = 3, .mask = 1, .motion = {0, 1, 2, 2}, .bombDamage = 10},
    {.name = "f_boll_2", .face = 1, .speed = {0.1f, 2.5f, 0, 0}, .radius = {0.5f, 4, 20, 0}, .flight = 180, .damage = 35, .attr = 0x1, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}, .bombScale = 1.5f, .bombDamage = 20, .sound = {-1, -1, 1729, -1}},
    {.name = "seedshot", .face = 1, .speed = {0.1f, 5.5f, 0.3f, 0}, .radius = {0.3f, 3.5f, 0.3f, 0}, .flight = 180, .damage = 37, .reaction = 4, .mask = 1, .motion = {-1, 0, -1, -1}},
    {.name = "g_canon", .face = 1, .speed = {3.5f, 5, 0, 0}, .radius = {1.9f, 5.2f, 6.3f, 0}, .flight = 120, .damage = 42, .reaction = 3, .mask = 1, .motion = {1, 2, 4, -1}, .bombScale = 0.8f},
    {.name = "zibaku_f2", .face = 1, .speed = {0, 0, 0, 0}, .radius = {14, 14.5f, 10.3f, 0}, .flight = 110, .damage = 59, .attr = 0x1, .reaction = 3, .mask = 1, .motion = {0, -1, -1, -1}, .bombScale = 1, .bombDamage = 40},
    {.name = "zibaku_r2", .face = 1, .speed = {0, 0, 0, 0}, .radius = {14, 14.5f, 14.3f, 4}, .flight = 110, .damage = 60, .attr = 0x2, .reaction = 3, .mask = 1, .motion = {0, -1, -1, -1}, .bombScale = 1, .bombDamage = 40},
    {.name = "zibaku_t2", .face = 1, .speed = {0, 0, 0, 0}, .radius = {14, 14.5f, 10.3f, 4}, .flight = 20, .damage = 100, .attr = 0x4, .reaction = 3, .mask = 1, .motion = {0, -1, -1, -1}, .bombScale = 1, .bombDamage = 50},
    {.name = "fuki_ex", .face = 1, .speed = {4, 4.5f, 0, 0}, .radius = {7.6f, 5.5f, 5.5f, 0}, .flight = 180, .damage = 31, .attr = 0x200, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "i_boll", .face = 1, .speed = {0.1f, 1.7f, 0, 0}, .radius = {1.9f, 6, 9, 0}, .flight = 120, .damage = 58, .attr = 0x2, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}},
    {.name = "mikazuki_ex", .face = 1, .speed = {0.8f, 1.7f, 0, 0}, .radius = {1.6f, 6, 6, 0}, .flight = 120, .damage = 70, .attr = 0x4, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}},
    {.name = "b_boll", .face = 1, .speed = {1.2f, 1.8f, 0, 0}, .radius = {1.6f, 8, 8, 0}, .flight = 120, .damage = 70, .attr = 0x100, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}},
    {.name = "t_boll", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 0x4, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}},
    {.name = "e114a_ex", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 0x8, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}},
    {.name = "e115a_ex", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 0x10, .reaction = 3, .mask = 1, .motion = {-1, 0, 1, -1}},
    {.name = "last_gw2", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 130, .attr = 0x1, .reaction = 3, .mask = 1, .motion = {-1, 0, -1, -1}, .bombScale = 1.5f, .bombDamage = 20, .sound = {-1, -1, 1729, -1}},
    {.name = "f_boll_3", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 0x401, .reaction = 3, .mask = 1, .motion = {-1, 0, -1, -1}, .bombScale = 1.5f, .bombDamage = 20},
    {.name = "e118a_Ex", .face = 1, .speed = {4, 4.5f, 0, 0}, .radius = {7.6f, 5.5f, 5.5f, 0}, .flight = 180, .damage = 51, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "nebaneba_b", .face = 1, .speed = {0.4f, 0.4f, 0.1f, 0}, .radius = {2.6f, 5, 4.3f, 0}, .flight = 180, .damage = 15, .attr = 0x800, .reaction = 2, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "engetu", .face = 1, .speed = {3.4f, 3.7f, 0, 0}, .radius = {2.6f, 13, 4.3f, 0}, .flight = 120, .damage = 150, .reaction = 2, .mask = 1, .motion = {-1, 0, -1, -1}},
    {.name = "dash", .face = 1, .speed = {2.6f, 2.4f, 0, 0}, .radius = {2.6f, 5, 4.3f, 0}, .flight = 240, .damage = 170, .reaction = 3, .mask = 1, .motion = {0, 1, 2, 2}},
    {.name = "kamai", .type = 2, .face = 1, .speed = {0, 0, 0, 0}, .radius = {30, 0, 0, 0}, .flight = 120, .damage = 130, .reaction = 3, .mask = 1, .motion = {0, -1, -1, -1}},
    {.name = "terepo", .type = 2, .face = 1, .speed = {0, 0, 0, 0}, .radius = {10, 0, 0, 0}, .flight = 120, .damage = 90, .reaction = 3, .mask = 1, .motion = {0, -1, -1, -1}},
};
// clang-format on

// --- who lives where

void FloorMonsters::Add(int row, int percent) {
    for (Share& entry : share) {
        if (entry.row >= 0) continue;
        entry = {row, percent};
        return;
    }
}

namespace {

// Who stands alone on a floor, from 1. Row -1: nobody does.
struct Lone {
    int dungeon, floor, row;
};
constexpr Lone kLone[] = {
    {0, 8, -1}, {0, 11, 77},  {0, 15, 78}, {1, 4, 91},  {1, 9, -1},   {1, 12, 94},   {1, 17, 79}, {2, 5, 95},
    {2, 9, -1}, {2, 12, 96},  {2, 18, 80}, {3, 5, 97},  {3, 9, -1},   {3, 13, 98},   {3, 18, 81}, {4, 4, 99},
    {4, 8, -1}, {4, 11, 100}, {4, 15, 83}, {5, 25, 84}, {6, 50, 165}, {6, 100, 166},
};

struct Homes {
    Kind early[2], late[2];
};
constexpr Homes kHomes[] = {
    {},
    {{kVine, kDoorstep}, {kPail, kDrum}},
    {{kClock, kMirror}, {kKettle, kCoat}},
    {{kPail, kUmbrella}, {kCoat, kMirror}},
    {{kKettle, kUmbrella}, {kChair, kClock}},
    {{kCoat, kChair}, {kClock, kMirror}},
};

FloorMonsters Cellars(int number) {
    static constexpr int kWashHouse = 4;
    const auto& row = kPlace[0].row;
    FloorMonsters floor{.count = number > 8 ? 4 : 3};
    if (number == 1) {
        floor.Add(row[kVine], 20);
        floor.Add(row[kPail], 50);
        floor.Add(row[kChair], 30);
    } else if (number == kWashHouse) {
        floor.Add(row[kPail], 100);
    } else if (number <= 7) {
        for (const Kind kind : {kChair, kPail, kUmbrella}) floor.Add(row[kind], 25);
        floor.Add(row[kCoat], 15);
        floor.Add(row[kHatbox], 10);
    } else {
        for (const Kind kind : {kCoat, kClock, kKettle}) floor.Add(row[kind], 20);
        for (const Kind kind : {kDrum, kDoorstep, kMirror}) floor.Add(row[kind], 10);
        for (const Kind kind : {kHatbox, kCupboard}) floor.Add(row[kind], 5);
    }
    return floor;
}

// Two kinds are at home; two others come by.
FloorMonsters WellsToStreet(int dungeon, int number) {
    static constexpr int kCount[] = {3, 4, 4, 5, 5, 6};
    static constexpr int kRestFloor[] = {8, 9, 9, 9, 8, 12};
    static constexpr int kFirstCandle = 70;
    const auto& row = kPlace[dungeon].row;
    const bool isLate = number > kRestFloor[dungeon];
    const std::span<const Kind> home = isLate ? kHomes[dungeon].late : kHomes[dungeon].early;
    const bool hasCandle = dungeon >= 2 && number % 3 == 0;

    FloorMonsters floor{.count = kCount[dungeon] + isLate};
    floor.Add(row[home[0]], hasCandle ? 25 : 30);
    floor.Add(row[home[1]], 30);
    if (hasCandle) floor.Add(kFirstCandle + dungeon, 5);
    int last = -1;
    for (const int guest : {number % kFreeKinds, (number + 5) % kFreeKinds}) {
        int kind = guest;
        while (kind == home[0] || kind == home[1] || kind == last) kind = (kind + 1) % kFreeKinds;
        floor.Add(row[kind], 15);
        last = kind;
    }
    floor.Add(row[kHatbox], isLate ? 5 : 10);
    if (isLate) floor.Add(row[kCupboard], 5);
    return floor;
}

FloorMonsters Murkwell(int number) {
    const int part = std::min((number - 1) / kMurkwellPart, 4);
    const auto& row = kPlace[kMurkwell + part].row;
    const int kinds = part == 0 ? 10 : 9;
    FloorMonsters floor{.count = 4 + part};
    for (const int step : {0, 1, 4}) floor.Add(row[(step + number - 1) % kinds], 25);
    floor.Add(part == 0 ? row[(8 + number - 1) % kinds] : row[kHatbox], 25);
    return floor;
}

// Behind the last house of the last street.
FloorMonsters StrangersPlace() {
    FloorMonsters floor{.count = 1};
    floor.Add(106, 50);
    for (const int helper : {105, 107, 108, 109, 110}) floor.Add(helper, 10);
    return floor;
}

}  // namespace

FloorMonsters GetFloorMonsters(int dungeon, int floor, int back) {
    static constexpr int kFurtherDown = 3;
    if (dungeon < 0 || dungeon >= kDungeons || floor < 0) return {};
    int number = floor + 1;
    if (back) {
        number = std::min(number + kFurtherDown, maxFloorTbl[dungeon] - 1);
    } else {
        for (const Lone& lone : kLone) {
            if (lone.dungeon != dungeon || lone.floor != number) continue;
            FloorMonsters alone;
            if (lone.row >= 0) {
                alone.count = 1;
                alone.Add(lone.row, 100);
            }
            return alone;
        }
    }
    if (dungeon == 5 && number > maxFloorTbl[dungeon]) return StrangersPlace();
    if (dungeon == 0) return Cellars(number);
    return dungeon == kMurkwell ? Murkwell(number) : WellsToStreet(dungeon, number);
}

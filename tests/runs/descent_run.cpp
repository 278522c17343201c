// A dungeon from its first floor to its great one, as an average person plays it: for whoever balances it.
//
//     build/release/game_runs --gtest_also_run_disabled_tests --gtest_filter=Run.DISABLED_Descent
//
// GAME_DESCENT="1" chooses the dungeon, from 0 for the Cellars to 6 for the Murkwell, and "1 5 9" its floors 5 to 9.
// GAME_DESCENT_SEED=2 plays another game, at the same time if one likes, GAME_DESCENT_LOOK=1 takes a picture of every
// floor, and GAME_DESCENT_CARELESS=1 is somebody who guards against nothing and minds no signs. The tables are printed
// at the end and stand in build/pictures/descent-1.txt, or descent-1-2.txt for that other game: a line a floor and
// visit, then one for each kind of monster.
//
// The party comes as it would by then: who has joined, with tools of the tier that belongs to the dungeon's beginning,
// life and water as the finds so far would have made them, and some food, wax, tea and string. The Cellars begin with
// what Brellin gives at the hole. Fights, ways and meals go through the controllers, and to each floor the development
// menu leads. What takes many menus is done at once, by the game's own functions: mending, fitting, levels, building
// up, and shopping between two visits, for what money was found.
//
// Who falls or is weary goes home, and down again to the floor that he has reached. On a floor that he can't manage in
// four visits he is let through, and the table says so. How the great ones are fought stands in great_ones.cpp.
//
// "bare" is the part of the time, in percent, in which nothing that strikes was in the hand.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <string>
#include <vector>

#include "battle/dungeon_services.h"
#include "battle/monster_record.h"
#include "build_paths.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/map_events.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/possessions.h"
#include "party/prices.h"
#include "party/save_data.h"
#include "party/thing_rows.h"
#include "party/weapon_growth.h"
#include "party/weapon_values.h"
#include "platform/clock.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/outfit.h"
#include "runs/story_player.h"

namespace {

// --- what happens to him

bool IsFood(int item) {
    const ITEM_LIST* data = IsItemNumber(item) ? GetItemData(item) : nullptr;
    return data && data->itemClass == kFood;
}

// Of all that he has with him.
int Sum(int (*value)(int item)) {
    const ITEM_PACK& pack = Party().pack;
    int sum = 0;
    for (const int item : pack.number) sum += value(item);
    for (int i = 0; i < ITEM_PACK::kActive; i++) sum += value(pack.active[i]) * pack.activeCount[i];
    return sum;
}

int CountFood() {
    return Sum([](int item) { return int{IsFood(item)}; });
}

int PriceOfStock() {
    return Sum([](int item) { return IsFood(item) || item == Item::MendingWax ? CalItemMoney(item, 0) : 0; });
}

struct Account {
    int visit = 0, floor = 0;  // from 1
    int64_t frames = 0;
    int killed = 0, blows = 0, hits = 0, guarded = 0, lifeLost = 0, meals = 0, falls = 0, boxes = 0, pieces = 0;
    float waterLost = 0, wear = 0;
    int64_t bare = 0;                                // frames
    int stuck = 0, power = 0, level = 0, money = 0;  // at its end
    int earned = 0, used = 0;                        // coins found, and what food, drinks and wax would cost again
    std::string end;
};

struct Meeting {
    int killed = 0, blows = 0, life = 0, hits = 0, lifeLost = 0;
};

class Witness {
public:
    std::string file;  // in which the report grows
    std::vector<Account> floors;
    std::map<std::string, Meeting> kinds;

    void Begin(int visit, int floor) {
        money = Party().money;
        stock = PriceOfStock();
        floors.emplace_back();
        floors.back().visit = visit;
        floors.back().floor = floor;
    }
    void End(const std::string& how) {
        if (floors.empty() || !floors.back().end.empty()) return;
        floors.back().end = how.empty() ? "down" : how;
        floors.back().stuck = static_cast<int>(Hurdles.size());
        floors.back().money = Party().money;
        if (const WEAPON_HAVE* weapon = Party().EquippedWeapon(0)) {
            WEAPON_HAVE now{};
            WeaponAllValueSet(weapon, &now, 0);
            floors.back().power = now.value[kPower];
            floors.back().level = now.level;
        }
        constexpr size_t kMostNotes = 3;
        for (size_t i = 0; i < std::min(Hurdles.size(), kMostNotes); i++) notes.push_back(Where() + Hurdles[i]);
        Hurdles.clear();
        std::ofstream(file) << Report();
    }
    void Look() {
        if (mode != kModeDungeon || floors.empty() || !floors.back().end.empty()) return;
        floors.back().frames++;
        LookAtMonsters();
        LookAtHero();
        LookAtFinds();
    }
    void Note(const std::string& text) { notes.push_back(Where() + text); }
    std::string Report() const;

private:
    std::string Where() const { return "floor " + std::to_string(floors.back().floor) + ": "; }
    static std::string KindOf(int slot) { return MainMonstorUnit.kindData[MainMonstorUnit.slot[slot].kind].script; }
    void LookAtMonsters();
    void LookAtHero();
    void NoteFall(int who);
    void LookAtFinds();

    std::vector<std::string> notes;
    int life[kMonsters] = {};
    int heroLife[kMembers] = {}, unhurtable = 0, food = 0, closed = 0, pieces = 0;
    int money = 0, stock = 0;
    float water[kMembers] = {}, durability = 0;
    const WEAPON_HAVE* tool = nullptr;
};

void Witness::LookAtMonsters() {
    for (int slot = 0; slot < kMonsters; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        const int now = monster.IsThere() ? std::max(monster.life, 0) : 0;
        if (now < life[slot] && now < monster.maxLife && MainMonstorUnit.kindCount > 0) {
            Meeting& kind = kinds[KindOf(slot)];
            kind.blows++;
            floors.back().blows++;
            if (now == 0) {
                kind.killed++;
                kind.life = monster.maxLife;
                floors.back().killed++;
            }
        }
        life[slot] = now;
    }
}

void Witness::NoteFall(int who) {
    floors.back().falls++;
    const int near = Menace();
    const uint32_t ailments = UserStatus->statusError[who];
    std::string why = near >= 0 ? " beside " + KindOf(near) : "";
    if (UserStatus->water[who] <= 0) why += ", thirsty";
    if (ailments & kErrorPoison) why += ", poisoned";
    Note("member " + std::to_string(who) + " fell" + why);
}

void Witness::LookAtHero() {
    constexpr int kHurt = 50;
    const CUserStatus& party = *UserStatus;
    Account& floor = floors.back();
    for (int who = 0; who < kMembers; who++) {
        const int lost = heroLife[who] - party.life[who];
        if (lost > 0) {
            floor.lifeLost += lost;
            if (party.life[who] == 0) NoteFall(who);
        }
        heroLife[who] = party.life[who];
        floor.waterLost += std::max(water[who] - party.water[who], 0.0f);
        water[who] = party.water[who];
    }
    if (BtActStatus.unhurtable > unhurtable) {
        const bool isHurt = BtActStatus.unhurtable >= kHurt;
        (isHurt ? floor.hits : floor.guarded)++;
        if (const int near = Menace(); isHurt && near >= 0) kinds[KindOf(near)].hits++;
    }
    unhurtable = BtActStatus.unhurtable;

    const WEAPON_HAVE* now = UserStatus->EquippedWeapon(party.member);
    if (now && now == tool) floor.wear += std::max(durability - now->durability, 0.0f);
    tool = now;
    durability = now ? now->durability : 0;
    if (!now || now->number == GetDefaultWeaponNo(party.member)) floor.bare++;
}

void Witness::LookAtFinds() {
    Account& floor = floors.back();
    const int foodNow = CountFood();
    if (foodNow < food) floor.meals += food - foodNow;
    food = foodNow;

    const int stockNow = PriceOfStock();
    floor.used += std::max(stock - stockNow, 0);
    stock = stockNow;
    floor.earned += std::max(Party().money - money, 0);
    money = Party().money;

    const auto isClosed = [](const MAP_ITEM_BOX& box) { return box.active && box.closed; };
    const int closedNow = static_cast<int>(std::ranges::count_if(NowDngMap->boxes, isClosed));
    if (closedNow == closed - 1) floor.boxes++;
    closed = closedNow;

    const int piecesNow = UserStatus->GetAtraNum(UserStatus->dungeon, UserStatus->floor);
    if (piecesNow == pieces + 1) floor.pieces++;
    pieces = piecesNow;
}

std::string Witness::Report() const {
    std::string text =
        "visit floor min. killed blows/m hits guard  life water  wear bare meals boxes pieces falls stuck power found "
        "used money  end\n";
    char line[200];
    Account sum;
    for (const Account& each : floors) {
        const float minutes = static_cast<float>(each.frames) / 3600;
        const float blows = static_cast<float>(each.blows) / static_cast<float>(std::max(each.killed, 1));
        std::snprintf(
            line, sizeof line,
            "%5d %5d %4.1f %6d %7.1f %4d %5d %5d %5.0f %5.1f %4d %5d %5d %6d %5d %5d %2d+%-2d %5d %4d %5d  %s\n",
            each.visit, each.floor, minutes, each.killed, blows, each.hits, each.guarded, each.lifeLost, each.waterLost,
            each.wear, static_cast<int>(100 * each.bare / std::max<int64_t>(each.frames, 1)), each.meals, each.boxes,
            each.pieces, each.falls, each.stuck, each.power, each.level, each.earned, each.used, each.money,
            each.end.c_str());
        text += line;
        sum.frames += each.frames;
        sum.killed += each.killed;
        sum.falls += each.falls;
        sum.pieces += each.pieces;
    }
    std::snprintf(line, sizeof line, "%d visits, %.0f minutes, %d monsters, %d falls, %d pieces, %d coins left\n\n",
                  floors.empty() ? 0 : floors.back().visit, static_cast<float>(sum.frames) / 3600, sum.killed,
                  sum.falls, sum.pieces, Party().money);
    text += line;
    text += "kind          life fell blows/m  hits by it\n";
    for (const auto& [name, kind] : kinds) {
        const float blows = static_cast<float>(kind.blows) / static_cast<float>(std::max(kind.killed, 1));
        std::snprintf(line, sizeof line, "%-12s %5d %4d %7.1f %5d\n", name.c_str(), kind.life, kind.killed, blows,
                      kind.hits);
        text += line;
    }
    for (const std::string& note : notes) text += note + "\n";
    return text;
}

Witness witness;

// --- between two visits

// For what money he has. What a town's shops sell follows what lies in its dungeon.
void Shop(int dungeon) {
    CDngStatusData& party = Party();
    const auto buy = [&party](int item, int upTo) {
        while (GetNowItemNum(item, &party.pack) < upTo && party.money >= CalItemMoney(item, 0)) {
            if (party.CheckItemGet(item) || party.GetItem(item, 0) < 0) return;
            party.money = static_cast<uint16_t>(party.money - CalItemMoney(item, 0));
        }
    };
    buy(Item::MendingWax, 4 + party.partySize);
    buy(Item::BallOfString, 1);
    buy(Item::SorrelTea, 2);  // poison doesn't pass by itself
    const auto& food = GetDungeonRow(dungeon).food;
    if (food.Has(Item::SaltSausage)) buy(Item::SaltSausage, 8);  // nothing feeds better for its price
    for (const int item : food) buy(item, 4);
    buy(Item::SmellingSalts, 1 + party.partySize / 3);
    buy(Item::SpareRivet, 1);
}

// What a fitting gives, before it is bought: the plain ones raise a value by 1 to 3.
ATTACH_LIST GiftOf(int item) {
    constexpr int kUsually = 2;
    const ATTACH_LIST* data = item > 0 ? GetAttachData(item) : nullptr;
    ATTACH_LIST fitting = data ? *data : ATTACH_LIST{};
    if (const int value = data ? GetThingRow(item).raises : -1; value >= 0) fitting.value[value] = kUsually;
    return fitting;
}

// Whoever cares for a tool buys what it still lacks, where one has been so far: as much as fits it, and enough is left
// for food. What becomes nothing else gets stronger.
void BuyFittings(const WEAPON_HAVE& tool, int dungeon) {
    static constexpr int kTownOfShop[kItemShops] = {0, 1, 2, 2, 2, 2, 2, 2, 2, 3, 4, 1, 2, 0, 1, 5, 3, 4};
    const int reserve = 60 + 140 * dungeon;
    CDngStatusData& party = Party();
    WEP_BUILDUP_INFO list[kBuildUps];
    if (!EnableBuildUpModel(list, &tool) || (list[0].target >= 0 && list[0].possible)) return;
    const WEAPON_LIST* next = GetWeaponData(list[0].target);
    WEAPON_HAVE now{};
    WeaponAllValueSet(&tool, &now, 1);
    int room = GetWeaponHoleNum(tool.number) - GetNowWeaponAttachNum(&tool);
    for (int shop = 0; shop < kItemShops; shop++) {
        if (kTownOfShop[shop] > dungeon) continue;
        for (const int item : GetItemShopList(shop)) {
            const ATTACH_LIST fitting = GiftOf(item);
            const auto helps = [&] {
                bool does = false;
                const auto add = [&does](int gives, int has, int needs) { does |= gives > 0 && has < needs; };
                if (!next) {
                    add(fitting.value[kPower], now.value[kPower], GetWeaponData(tool.number)->powerCap);
                    return does;
                }
                for (const int value : {kPower, kMagic})
                    add(fitting.value[value], now.value[value], next->value[value]);
                for (int i = 0; i < kElements; i++) add(fitting.element[i], now.element[i], next->element[i]);
                for (int i = 0; i < kFamilies; i++) add(fitting.monster[i], now.monster[i], next->monster[i]);
                return does;
            };
            while (room > 0 && helps() && party.money >= CalItemMoney(item, 0) + reserve) {
                if (party.CheckItemGet(item) || party.GetItem(item, 0) < 0) return;
                party.money = static_cast<uint16_t>(party.money - CalItemMoney(item, 0));
                witness.Note("bought fitting " + std::to_string(item));
                room--;
                for (int i = 0; i < kWeaponValues; i++)
                    now.value[i] = static_cast<int16_t>(now.value[i] + fitting.value[i]);
                for (int i = 0; i < kElements; i++)
                    now.element[i] = static_cast<int8_t>(now.element[i] + fitting.element[i]);
                for (int i = 0; i < kFamilies; i++)
                    now.monster[i] = static_cast<int8_t>(now.monster[i] + fitting.monster[i]);
            }
        }
    }
}

// What nobody needs: baits, charms, jars, and fittings for which there is no place.
void Sell() {
    using enum Item::Number;
    constexpr int kSpareFittings = 6;
    CDngStatusData& party = Party();
    int earned = 0;
    const auto sell = [&earned](int16_t& number) {
        earned += CalItemMoney(number, 1);
        number = Nothing;
    };
    for (int slot = 0; slot < party.pack.capacity; slot++) {
        int16_t& item = party.pack.number[slot];
        const ITEM_LIST* data = IsItemNumber(item) ? GetItemData(item) : nullptr;
        const bool isSpare =
            data && (data->itemClass == kMissiles || item == SilverThimble || (item >= CarrotEnd && item <= GlowGrub) ||
                     item == RiverShrimp || item == WickWorm || item == BurrBeetle || item == GardenersPear ||
                     item == WideFlask ||  // whoever could use them has
                     (item >= ChalkCharm && item <= SorrelCharm));
        if (isSpare && IsEnableCharge(item)) sell(item);
    }
    int fittings = 0;
    for (ATTACH_LIST& fitting : party.attach) {
        if (fitting.number >= kFirstAttachment && ++fittings > kSpareFittings) sell(fitting.number);
    }
    for (int who = 0; who < party.partySize; who++) {
        for (int slot = 0; slot < CDngStatusData::kOrdinaryWeapons; slot++) {
            int16_t& tool = party.weapon[who][slot].number;
            const bool isSpare = IsWeaponNumber(tool) && slot != party.equipped[who] && IsDefaultWeapon(tool) < 0;
            if (isSpare && IsEnableCharge(tool)) sell(tool);
        }
    }
    party.money = static_cast<uint16_t>(std::min(party.money + earned, kMostMoney));
}

// What a tool is worth to him who wants to keep one: more if it can still become something.
int WorthOf(const WEAPON_HAVE* tool) {
    constexpr int kCanGrow = 12;
    if (!tool || !IsWeaponNumber(tool->number)) return -1;
    return tool->value[kPower] + (IsNotBuildUpWeapon(tool->number) ? 0 : kCanGrow);
}

// What a tool lacks for the first thing that it can become.
std::string LacksOf(const WEAPON_HAVE& tool, int target) {
    const WEAPON_LIST& next = *GetWeaponData(target);
    WEAPON_HAVE now{};
    WeaponAllValueSet(&tool, &now, 1);
    std::string text = std::to_string(tool.number) + " lacks for " + std::to_string(target) + ":";
    const auto add = [&text](const char* what, int has, int needs) {
        if (has < needs) text += std::string(" ") + what + " " + std::to_string(needs - has);
    };
    add("power", now.value[kPower], next.value[kPower]);
    add("magic", now.value[kMagic], next.value[kMagic]);
    for (int i = 0; i < kElements; i++) add("element", now.element[i], next.element[i]);
    for (int i = 0; i < kFamilies; i++) add("family", now.monster[i], next.monster[i]);
    return text;
}

// At home: better tools are taken in hand, what the first one lacks is bought, and those that have learned enough are
// built up.
void Rearm(int dungeon) {
    CDngStatusData& party = Party();
    for (int who = 0; who < party.partySize; who++) {
        for (int slot = 0; slot < CDngStatusData::kOrdinaryWeapons; slot++) {
            if (WorthOf(&party.weapon[who][slot]) > WorthOf(party.EquippedWeapon(who)))
                party.equipped[who] = static_cast<int8_t>(slot);
        }
    }
    Sell();
    if (const WEAPON_HAVE* tool = party.EquippedWeapon(0)) BuyFittings(*tool, dungeon);
    TendAll();
    for (int who = 0; who < party.partySize; who++) {
        WEAPON_HAVE* weapon = party.EquippedWeapon(who);
        WEP_BUILDUP_INFO list[kBuildUps];
        if (!weapon || !EnableBuildUpModel(list, weapon)) continue;
        const bool isReady = std::ranges::any_of(list, [](const auto& next) { return next.possible != 0; });
        if (!isReady && list[0].target >= 0 && who == 0) witness.Note(LacksOf(*weapon, list[0].target));
        for (const WEP_BUILDUP_INFO& next : list) {
            if (next.target < 0 || !next.possible) continue;
            witness.Note(std::string("built up into ") + std::to_string(next.target));
            BuildUpWeapon(weapon, next.target);
            break;
        }
    }
    Shop(dungeon);
    TendAll();
}

// Broken, or nearly.
bool IsWorn(const WEAPON_HAVE* tool, int who) {
    constexpr float kAlmostBroken = 0.15f;
    return !tool || !IsWeaponNumber(tool->number) || tool->number == GetDefaultWeaponNo(who) ||
           tool->durability < kAlmostBroken * static_cast<float>(tool->maxDurability);
}

bool HasNothingToStrikeWith() {
    const int who = Party().member;
    return std::ranges::all_of(Party().weapon[who], [who](const WEAPON_HAVE& tool) { return IsWorn(&tool, who); });
}

// Below, too: who has no wax left puts a tool away before it breaks, and takes what else is in his belt.
void ReachForTheBelt() {
    TendAll();
    if (mode != kModeDungeon) return;
    CDngStatusData& party = Party();
    const int who = party.member;
    if (!IsWorn(party.EquippedWeapon(who), who)) return;
    int best = -1;
    for (int slot = 0; slot < CDngStatusData::kOrdinaryWeapons; slot++) {
        const WEAPON_HAVE& other = party.weapon[who][slot];
        if (!IsWorn(&other, who) && (best < 0 || WorthOf(&other) > WorthOf(&party.weapon[who][best]))) best = slot;
    }
    if (best >= 0) party.equipped[who] = static_cast<int8_t>(best);
}

// --- the way down

// Through the menu: up to two thirds of what he can have.
void Feed(int who) {
    CDngStatusData& party = Party();
    int life = party.life[who];
    for (int item = kFirstItem; item < kFirstWeapon; item++) {
        if (!IsFood(item) || !(GetItemData(item)->effects & kRestoresLife)) continue;
        while (3 * life < 2 * party.maxLife[who] && GetNowItemNum(item, &party.pack) > 0) {
            if (ItemUseFunc(&party, item, who, kUseOnMember, nullptr) == kNotUsable) return;
            DeleteItemAfterUseItem(item, &party.pack);
            life += GetItemData(item)->value[0];
        }
    }
}

// He has a tool that he cares for, and goes on with it as soon as its owner has eaten.
Play TakeUpHisTool() {
    constexpr int kOwner = 0, kEats = 60;
    const CUserStatus& party = *UserStatus;
    if (party.member == kOwner || party.life[kOwner] <= 0 || ThisDungeon().WhoAlone(party.floor) >= 0) co_return;
    Feed(kOwner);
    co_await Wait(kEats);
    if (WalksOnFloor() && 3 * party.life[kOwner] > party.maxLife[kOwner]) co_await ChangeMember(kOwner);
}

bool hallIsOpen = false;  // the floor's last great one has fallen: the Murkwell's leaves no other mark

Play Cross(bool looks) {
    const int floor = UserStatus->floor;
    hallIsOpen = false;
    if (looks) {
        LookAway(false);
        co_await Wait(20);
        Show("floor" + std::to_string(floor + 1));
        LookAway(true);
    }
    if (GetDungeonRow(UserStatus->dungeon).IsFixed(floor, DungeonRow::Fixed::kGreat)) {
        constexpr int kFallsApart = 900;
        co_await SeeItThrough();
        co_await FightGreatOne();
        const MONSTOR_STATUS& great = MainMonstorUnit.slot[0];
        if (great.life > 0)
            witness.Note("it kept " + std::to_string(100 * great.life / great.maxLife) + " % of its life");
        for (int i = 0; i < kFallsApart && WalksOnFloor() && IsGateGuarded(); i++) co_await NextFrame();
        co_await Wait(30);
        co_await SeeItThrough();
        hallIsOpen = WalksOnFloor() && !IsGateGuarded() && ThisDungeon().IsLast(floor);
    }
    if (mode != kModeDungeon) co_return;
    co_await TakeUpHisTool();
    co_await CollectAll();
    if (mode != kModeDungeon) co_return;
    if (IsWeary() || HasNothingToStrikeWith()) {
        witness.End("weary");
        co_await FollowThreadHome();
        co_return;
    }
    for (int tries = 0; tries < 4 && mode == kModeDungeon && UserStatus->floor == floor; tries++) {
        // Beside the sacks of a corner he sees no way before he has gone some steps.
        const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventOnward);
        if (tries > 0 && stair) co_await StepAside(Vector(stair->pos), tries % 2 ? 1 : -1, 60);
        co_await GoDeeper();
    }
}

Play Descend(int dungeon, int first, int last) {
    constexpr int kMostVisits = 60, kPatience = 4, kEnoughFood = 12, kFloorsAgain = 3;
    const bool looks = Asked("GAME_DESCENT_LOOK") != 0;
    WatchFrames([] { witness.Look(); });
    PlayerHabits.guards = !Asked("GAME_DESCENT_CARELESS");
    LookAfterThings = ReachForTheBelt;
    LookAway(true);
    co_await Wait(60);
    if (const int seed = Asked("GAME_DESCENT_SEED")) GameSrand(static_cast<uint32_t>(seed));
    DressFor(dungeon, first);
    for (int who = 1; who < Party().partySize; who++)  // what one came with is never lost, and others can be sold
        Party().GetItem(kMemberRows[who].firstWeapon + 1, 0);
    const auto isGreat = [&](int floor) { return GetDungeonRow(dungeon).IsFixed(floor, DungeonRow::Fixed::kGreat); };
    int failures = 0, reached = first - 1;
    bool hasEarned = false;
    for (int visit = 1; visit <= kMostVisits && reached < last; visit++) {
        // Whoever fell to a great one and can't fill his bag any more walks the floors above it once again, for money.
        const bool earns = !hasEarned && failures > 0 && isGreat(reached) && CountFood() < kEnoughFood;
        hasEarned = earns;
        co_await BeginOnFloor(dungeon, std::max(earns ? reached + 1 - kFloorsAgain : reached + 1, 1));
        while (mode == kModeDungeon && reached < last) {
            const int floor = UserStatus->floor;
            if (earns && isGreat(floor)) {
                co_await FollowThreadHome();
                break;
            }
            witness.Begin(visit, floor + 1);
            co_await Cross(looks);
            const bool isBelow = mode == kModeDungeon && UserStatus->floor > floor;
            if (isBelow || hallIsOpen || IsTold(GreatOneFlag(dungeon))) {
                witness.End("");
                if (floor < reached) continue;
                reached++;
                failures = 0;
                continue;
            }
            witness.End(mode == kModeDungeon ? "no way on" : "fell");
            if (mode == kModeDungeon) co_await FollowThreadHome();
        }
        if (reached == last) {  // home again, he sees to his tools
            Rearm(dungeon);
            break;
        }
        if (!earns && ++failures > kPatience) {
            witness.Note("let through");
            reached++;
            failures = 0;
        }
        constexpr int kRudaComes = 3;  // a scene in Brellin, when a few hours have gone by
        if (dungeon == 0 && visit == kRudaComes && Party().partySize == kRuda) LetJoin(kRuda, 1, 0);
        Rearm(dungeon);
    }
}

}  // namespace

TEST(Run, DISABLED_Descent) {
    const std::vector<int> chosen = AskedList("GAME_DESCENT", "0");
    const int dungeon = chosen.at(0), first = chosen.size() > 1 ? chosen[1] : 1;
    const int last = chosen.size() > 2 ? chosen[2] : GetDungeonRow(dungeon).floors;
    std::string name = "descent-" + std::to_string(dungeon);
    if (const char* seed = std::getenv("GAME_DESCENT_SEED")) name.append("-").append(seed);
    witness.file = PICTURE_DIR "/" + name + ".txt";
    PlayGame(name, [=] { return Descend(dungeon, std::max(first, 1), last); });
    WatchFrames(nullptr);
    std::printf("%s", witness.Report().c_str());
}

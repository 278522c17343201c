/*
 * Builds the tables of attachments, items, weapons and shops while the program is compiled.
 * ReadRows runs the included rows on a ThingReader: a method for a thing claims its number and
 * sets defaults, then passes the words that follow to Say, in order. The type of a word picks the
 * overload, and a word may set what the next number means, so state lives on from one word to the
 * next. Finish then completes the weapons, and the result is the constant that GetThingRow and
 * ThingFor read.
 */
#include "party/thing_rows.h"

#include <algorithm>
#include <span>
#include <utility>

#include "core/numbers.h"
#include "party/item_tables_local.h"
#include "party/weapon_making.h"

namespace {

// --- The words behind a row's name, but for those of thing_rows.h

// What the next number means.
enum class Number {
    price,
    sells,
    rarity,
    value,
    becomes,
    fish,
    member,
    look,
    strength,
    raises,  // no number: the value that follows
    ofValue,
    ofElement,
    ofFamily,
    experience,
    caps,  // of power and magic
    named,
};
enum class Sign { treasure, from_home };
// Each set of words has its own type, so that Say can tell a word from a bare number, which comes
// as an int.
enum ItemEffectWord : uint32_t {
    life = kRestoresLife,
    drink = kRestoresWater,
    for_good = kForGood,
    cures_stone = kCuresStone,
    cures_poison = kCuresPoison,
    cures_curse = kCuresCurse,
    cures_glue = kCuresGlue,
    cures_all = kCuresAll,
    causes_stone = kCausesStone,
    causes_poison = kCausesPoison,
    causes_curse = kCausesCurse,
    causes_glue = kCausesGlue,
    strengthens = kStrengthens,
};
enum WeaponOptionWord : uint16_t {
    more_money = kMoreMoney,
    saves_water = kSavesWater,
    poisons = kPoisonsMonsters,
    stops = kStopsMonsters,
    steals = kSteals,
    wears_slowly = kWearsSlowly,
    gives_life = kGivesLife,
    learns_faster = kLearnsFaster,
};
enum ValueWord { power, toughness, speed, magic };
enum ElementWord { fire, ice, thunder, wind, holy };
enum FamilyWord { timber, cloth, water, stone, garden, hide, air, metal, boxes, glass };

struct AtHand {
    ActiveKind kind;
    ItemPurpose purpose = kNoPurpose;
};
constexpr AtHand at_hand{kStacks}, single{kSingle};
constexpr AtHand to_throw{kStacks, kToThrow}, to_drink{kStacks, kToDrink}, to_wear{kStacks, kToWear},
    to_eat{kStacks, kToEat};

constexpr WeaponLine sickle{kWind, kHide}, spade{kIce, kStone}, saw{kFire, kTimber}, fish_knife{kIce, kWater};
constexpr WeaponLine bellows{kWind, kAir};
constexpr WeaponLine mallet{.element = kThunder, .family = kStone, .weight = 1.25f};
constexpr WeaponLine bell{.element = kHoly, .family = kCloth, .allElements = true};
constexpr WeaponLine hook{kIce, kGarden};
// Both have the same element and family; only `burns` sets them apart, which the method for
// weapons turns into a trait.
constexpr WeaponLine stove{kFire, kMetal}, oven{.element = kFire, .family = kMetal, .burns = true};

// Of no line.
constexpr struct {
    int16_t number;
    WEAPON_LIST data;
} kSingular[] = {
    {Item::GraftedFlame,
     {99,
      {199, 99, 89, 110},
      0,
      7,
      5,
      {50, 50, 50, 50, 50},
      {50, 50, 50, 50, 50, 50, 50, 50, 50, 50},
      125,
      30,
      0,
      {},
      350,
      200}},
    {Item::Unnamed376, {55, {48, 55, 66, 20}, 5, 4, 4, {15, 15, 15, 15, 15}, {}, 58, 18, 0, {}, 72, 30}},
};

// --- The rows

// A method for each kind of row.
class ThingReader {
public:
    THING_TABLES tables;

    constexpr ThingReader() {
        for (size_t i = 0; i < kAttachments; i++) {
            tables.attachments[i].number = static_cast<int16_t>(i + kFirstAttachment);
        }
        tables.items.fill({kSpare, 0, 0, {}, kNotAtHand});
        tables.rows.fill(ThingRow());
        // Marks the numbers that no row has claimed; those keep the mark in the finished table.
        for (ThingRow& free : tables.rows) free.rarity = kFree;
    }

    constexpr void fitting(int number, int, const char* model, auto... words) {
        Begin(number, model, 50);
        made = &tables.attachments.at(static_cast<size_t>(number - kFirstAttachment));
        (Say(words), ...);
    }
    constexpr void food(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 0, kFood, kEaten);
        (Say(words), ...);
    }
    constexpr void cure(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 50, kCures, kUsed);
        (Say(words), ...);
    }
    constexpr void missile(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 50, kMissiles, kUsed);
        (Say(words), ...);
    }
    constexpr void aid(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 50, kTools, kUsed);
        (Say(words), ...);
    }
    constexpr void keep(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 50, kKeeps, kCarried);
        (Say(words), ...);
    }
    constexpr void paper(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 50, kPapers, kCarried | kKept);
        (Say(words), ...);
    }
    constexpr void errand(int number, int, const char* model, auto... words) {
        MakeItem(number, model, 50, kErrands, kCarried | kKept);
        (Say(words), ...);
    }

    constexpr void weapon(int number, int, const WeaponLine& line, int tier, auto... words) {
        // Claims the number and points weaponMade at its entry. The row's words come after the
        // entry is filled, so they change what MakeWeapon gave instead of being overwritten.
        singular(number, number);
        *weaponMade = MakeWeapon(number, line, tier);
        if (line.burns) Say(WeaponTrait::burns);
        (Say(words), ...);
    }
    // What it is stands elsewhere: in kSingular, or in the weapon that it was.
    constexpr void singular(int number, int, auto... words) {
        Begin(number, "", 40);
        weaponMade = &At(tables.weapons, number);
        (Say(words), ...);
    }
    constexpr void worn(int number, int) { singular(number, number); }

    constexpr void storage(int number, const char* keeper) { tables.storageKeepers[number] = keeper; }
    constexpr void shop(int number, const char* keeper) {
        tables.shopKeepers[number] = keeper;
        shopNumber = number;
        // Each shop starts with no goods, so `offers` has to follow its own shop; several of them
        // in a row go on filling it.
        goods = 0;
    }
    constexpr void offers(auto... things) { (Offer(things), ...); }

    constexpr const THING_TABLES& Finish() {
        SetCaps(tables.weapons);
        for (const MemberRow& member : kMemberRows) WearOut(tables.weapons, member.firstWeapon);
        // Last, so that these entries stand exactly as written, whatever SetCaps, WearOut or a
        // row's words did to them before.
        for (const auto& [number, data] : kSingular) At(tables.weapons, number) = data;
        return tables;
    }

private:
    static constexpr int8_t kFree = -2;

    constexpr void Offer(int thing) {
        if (goods == kGoods) throw "a shop has room for twenty things";
        tables.goods[shopNumber][goods++] = static_cast<int16_t>(thing);
    }
    constexpr void Begin(int number, const char* model, int rarity) {
        row = &tables.rows.at(static_cast<size_t>(number - kFirstAttachment));
        // The mark is gone once a row has claimed the number, so a second row with it throws, and
        // a throw while compiling stops the build.
        if (row->rarity != kFree) throw "something else has this number";
        row->model = model;
        row->rarity = static_cast<int8_t>(rarity);
        // Later words ask these two which kind of thing the row is about: both null means an item.
        made = nullptr;
        weaponMade = nullptr;
        values = targets = 0;
        said = 0;
    }
    constexpr void MakeItem(int number, const char* model, int rarity, ItemClass kind, int uses) {
        Begin(number, model, rarity);
        item = &tables.items.at(static_cast<size_t>(number - kFirstItem));
        item->itemClass = kind;
        item->uses = static_cast<uint16_t>(uses);
    }

    constexpr void Say(Number meaning) { expected = meaning; }
    constexpr void Say(Sign sign) {
        if (sign == Sign::treasure) row->rarity = ThingRow::kTreasure;
        if (sign != Sign::from_home) return;
        // Assigned, not added: this drops the uses that the row's method gave, so it has to come
        // before words that add some. The next number is the member, and the one after it a value.
        item->effects = kForGood;
        item->uses = kFromHome | kKept;
        expected = Number::member;
    }
    // What a thing does adds to what it can be used for.
    constexpr void Say(ItemEffectWord effect) {
        constexpr uint32_t kFeeds = kRestoresLife | kRestoresWater;
        constexpr uint32_t kHarms = kCausesStone | kCausesPoison | kCausesCurse | kCausesGlue;
        item->effects |= effect;
        // A ward keeps its plain kCarried. For the others food and drink add kEaten, harm adds
        // kThrown and the rest kUsed, so an item can gather several.
        if (row->role != ThingRole::wards_off)
            item->uses |= effect & kFeeds ? kEaten : effect & kHarms ? kThrown : kUsed;
        expected = Number::value;
        said = effect;
    }
    constexpr void Say(const AtHand& how) {
        item->activeKind = how.kind;
        item->purpose = how.purpose;
        if (how.purpose == kToThrow) item->uses |= kThrown;
    }
    constexpr void Say(Landing landing) {
        row->landing = landing;
        expected = Number::strength;
    }
    constexpr void Say(ThingRole role) {
        row->role = role;
        // Assigned, while the effects' Say tests the role, so `wards_off` may stand before or
        // after the effects.
        if (role == ThingRole::wards_off) item->uses = kCarried;
        if (role == ThingRole::revives) item->uses |= kUsed;
    }
    constexpr void Say(WeaponOptionWord option) { weaponMade->options |= option; }
    constexpr void Say(WeaponTrait trait) { row->traits |= static_cast<uint8_t>(trait); }

    constexpr void Say(ValueWord value) {
        // After `raises` the word itself is the answer. Otherwise it only chooses where the next
        // number goes: `power, 20` stores 20 in value[0].
        if (expected == Number::raises) row->raises = static_cast<int8_t>(value);
        Give(Number::ofValue, value);
    }
    constexpr void Say(ElementWord element) {
        // Only a fitting has a number for each element; for other things the element itself is
        // kept, as the strength.
        if (!made) row->strength = static_cast<int8_t>(element);
        Give(Number::ofElement, element);
    }
    constexpr void Say(FamilyWord family) { Give(Number::ofFamily, family); }
    constexpr void Give(Number meaning, int index) {
        expected = meaning;
        which = index;
    }

    constexpr void Say(int number) {
        const auto small = static_cast<int8_t>(number);
        const auto whole = static_cast<int16_t>(number);
        switch (expected) {
            case Number::price:
                row->price = whole;
                // A weapon sells for a quarter, other things for half, rounded down: 75 gives 18
                // or 37. `sells` overrides this only when it follows the price.
                row->sells = static_cast<int16_t>(number / (weaponMade ? 4 : 2));
                break;
            case Number::sells: row->sells = whole; break;
            case Number::rarity: row->rarity = small; break;
            case Number::value: AddValue(whole); break;
            case Number::member:
                row->member = small;
                expected = Number::value;
                break;
            case Number::look: row->look = small; break;
            case Number::strength: row->strength = small; break;
            // The meaning stays, so several numbers may follow one word and are stored in turn.
            case Number::becomes: weaponMade->becomes[targets++] = whole; break;
            case Number::fish: row->fish = small; break;
            case Number::raises: break;
            case Number::ofValue: (made ? made->value : weaponMade->value)[which] = whole; break;
            case Number::ofElement: made->element[which] = small; break;
            case Number::ofFamily: made->monster[which] = small; break;
            case Number::experience: weaponMade->experience = whole; break;
            case Number::named: row->name = whole; break;
            // The first number goes to power as long as that is 0, the next to magic: `caps, 60,
            // 40` gives power 60 and magic 40.
            case Number::caps: (weaponMade->powerCap == 0 ? weaponMade->powerCap : weaponMade->magicCap) = whole; break;
        }
    }

    // Life comes first and water next, in whatever order the row has them.
    constexpr void AddValue(int16_t value) {
        const int behindLife = item->effects & kRestoresLife ? 1 : 0;
        // Water goes behind life if life has been said, and to the front if not; other effects go
        // behind the values so far.
        const int place = said == kRestoresLife ? 0 : said == kRestoresWater ? behindLife : values;
        values++;
        // Inserts by swapping along the rest of the array: `drink, 30, life, 50` first gives 30 in
        // front, then 50, 30. What is pushed off the end is dropped.
        for (int16_t& next : std::span(item->value).subspan(static_cast<size_t>(place))) std::swap(next, value);
        // A further number after the same effect is simply appended.
        said = 0;
    }

    // What the row makes.
    ThingRow* row = nullptr;
    ITEM_LIST* item = nullptr;
    ATTACH_LIST* made = nullptr;
    WEAPON_LIST* weaponMade = nullptr;
    Number expected = Number::price;
    int which = 0;                // value, element or family
    uint32_t said = 0;            // the effect whose value follows
    int values = 0, targets = 0;  // that have been said
    int shopNumber = 0, goods = 0;
};

consteval THING_TABLES ReadRows() {
    using enum Item::Number;
    using enum Number;
    using enum Sign;
    using enum Landing;
    using enum ThingRole;
    using enum WeaponTrait;
    ThingReader in;
#include "party/things.rows.inc"
    return in.Finish();
}

}  // namespace

// The compiler works all of it out, so nothing needs to run before the tables can be read, even by
// constructors of static objects.
constexpr THING_TABLES ThingTables = ReadRows();

const ThingRow& GetThingRow(int thing) {
    static constexpr ThingRow kNothing;
    // The rows run on from kFirstAttachment through attachments, items and weapons. Unknown
    // numbers get a default row instead of null, so callers may read it at once.
    return Within(thing - kFirstAttachment, kThings) ? ThingTables.rows[static_cast<size_t>(thing - kFirstAttachment)]
                                                     : kNothing;
}

int16_t ThingFor(ThingRole role) {
    // The first row in order of number wins. With no such row the answer is the number just behind
    // the table, for which GetThingRow gives its default row.
    const auto row = std::ranges::find(ThingTables.rows, role, &ThingRow::role);
    return static_cast<int16_t>(row - ThingTables.rows.begin() + kFirstAttachment);
}

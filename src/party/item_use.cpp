/*
 * Applies one item to a member of the party or to a weapon, and tells whether it did anything.
 * ItemUseFunc picks the way: Mend or RaiseLevel for weapons, and for members a Use, which notes
 * life and ailments as they were and then runs the steps that the item's uses ask for. These
 * change the party at once, but partly judge by the noted state, so their order matters. useVolume
 * and useHarmed tell about the last call and are cleared by the next, even if it refuses.
 */
#include "party/item_use.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/journey.h"
#include "party/new_items.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_growth.h"

static int useVolume = 0;
static bool useHarmed = false;

int GetMenuItemUseVolume() { return useVolume; }
int MenuItemUseHarmed() { return useHarmed ? 1 : 0; }

uint32_t ErrorsCuredBy(const ITEM_LIST& data) {
    static constexpr struct {
        uint32_t effect, error;
    } kCures[] = {
        {kCuresStone, kErrorStone}, {kCuresPoison, kErrorPoison}, {kCuresCurse, kErrorCurse}, {kCuresGlue, kErrorGlue}};
    uint32_t errors = 0;
    for (const auto& cure : kCures) {
        if (data.effects & cure.effect) errors |= cure.error;
    }
    return errors;
}

namespace {

struct Use {
    CUserStatus& party;
    int item;
    int who;
    const ITEM_LIST& data;
    // As they were before.
    int life, maxLife;
    uint32_t errors;

    Use(CUserStatus& status, int itemNumber, int member, const ITEM_LIST& itemData)
        : party(status),
          item(itemNumber),
          who(member),
          data(itemData),
          life(status.life[member]),
          maxLife(status.maxLife[member]),
          errors(status.statusError[member]) {}

    // Judges by the noted state, so the answer stays the same for the whole use, even after Cure
    // has revived the member.
    bool IsDown() const { return life <= 0 || (errors & kErrorDown) != 0; }
    bool Does(uint32_t effect) const { return (data.effects & effect) != 0; }

    bool Eat();
    bool EatFromHome();
    bool RaiseForGood();
    bool Cure();
    bool Harm();
};

bool Use::Eat() {
    const bool feeds = Does(kRestoresLife) && life > 0 && life < maxLife;
    if (feeds) party.SetNextLife(who, life + data.ValueOf(kRestoresLife), 5);
    if (!Does(kRestoresWater)) return feeds;
    const int water = data.ValueOf(kRestoresWater);
    if (water < 0) {  // what is salty is eaten by the hungry alone
        if (feeds) party.AddDrink(who, water, 1);
        return feeds;
    }
    // Enough must be missing: with a limit of 90, a member at 87 drinks, since 89 is below it, and
    // one at 88 doesn't.
    const bool drinks = static_cast<float>(2 + ToInt(party.water[who])) < party.maxWater[who];
    if (drinks) party.AddDrink(who, water, 0);
    return feeds || drinks;
}

bool Use::EatFromHome() {
    static constexpr int kMost = 99;
    if (who != GetThingRow(item).member) return false;
    // With values 5 and 3, a GameRand of 10 gives 5 + 10 % 3 = 6. std::max keeps the divisor from
    // being 0. The volume is what was rolled, even where the limit of 99 lets less be added.
    useVolume = data.value[0] + GameRand() % std::max<int>(data.value[1], 1);
    party.memberValue[who] = std::min(party.memberValue[who] + useVolume, kMost);
    return true;
}

// Each role has its own ceiling; once that is reached, nothing changes and the answer is false.
// More life is cut to the member's mostLife: 95 and 10 more under a mostLife of 100 make 100.
bool Use::RaiseForGood() {
    const ThingRole role = GetThingRow(item).role;
    const int more = data.ValueOf(kForGood);
    if (role == ThingRole::larger_bag && party.pack.capacity < 96) {
        useVolume = party.GrowBag(more);
        return true;
    }
    if (role == ThingRole::more_life && !IsDown() && maxLife < kMemberRows[who].mostLife) {
        party.maxLife[who] = static_cast<int16_t>(std::min(maxLife + more, int{kMemberRows[who].mostLife}));
        party.SetNextLife(who, party.maxLife[who], 0);
        return true;
    }
    if (role == ThingRole::more_water && party.maxWater[who] <= 90) {
        party.maxWater[who] += more;
        party.AddDrink(who, ToInt(party.maxWater[who]), 0);
        return true;
    }
    return false;
}

bool Use::Cure() {
    uint32_t& now = party.statusError[who];
    std::printf("prev status = %u\n", now);
    if (IsDown()) {
        // Whoever is down is helped only by what revives: it clears all ailments and sets life to
        // half the limit, 37 of 75.
        if (!HasRole(item, ThingRole::revives)) return false;
        now = 0;
        party.SetNextLife(who, maxLife / 2, 0);
        return true;
    }
    now &= ~ErrorsCuredBy(data);
    const bool cured = now != errors;
    // Asks for the ailments from before the cure, so the item that frees someone from stone
    // doesn't strengthen them as well.
    if (!InDungeon() || !Does(kStrengthens) || (errors & kErrorStone)) return cured;
    party.Suffer(who, *std::ranges::find(kAilmentRules, kErrorStrong, &AilmentRule::error));
    return true;
}

// What turns to stone wakes whoever is stone. No charm keeps off what one eats.
bool Use::Harm() {
    static constexpr std::pair<uint32_t, StatusError> kHarms[] = {{kCausesStone, kErrorStone},
                                                                  {kCausesPoison, kErrorPoison},
                                                                  {kCausesCurse, kErrorCurse},
                                                                  {kCausesGlue, kErrorGlue}};
    uint32_t& now = party.statusError[who];
    // Taken here and not from errors, so that what Cure has just removed doesn't count as harm.
    const uint32_t before = now;
    for (const auto& [effect, error] : kHarms) {
        const AilmentRule& rule = *std::ranges::find(kAilmentRules, error, &AilmentRule::error);
        // Tests the live state, so what an earlier harm did can keep off a later one. The rule for
        // stone must not have stone itself in unless, or the waking below would never be reached.
        if (!Does(effect) || (now & rule.unless)) continue;
        if (error == kErrorStone && (now & kErrorStone)) {
            now &= ~kErrorStone;
        } else {
            party.Suffer(who, rule);
        }
    }
    useHarmed = now != before;
    return useHarmed;
}

UseResult Mend(WEAPON_HAVE* weapon, int member) {
    if (weapon->durability >= weapon->maxDurability) return kNotUsable;
    weapon->durability = weapon->maxDurability;
    // A worn-out starting weapon becomes what it once was.
    if (weapon->number == GetDefaultWeaponNo(member)) WepDataListToHaveCopy(weapon->number + 1, weapon);
    return kWeaponMended;
}

UseResult RaiseLevel(WEAPON_HAVE* weapon, int member) {
    if (!CanRaiseLevel(*weapon, member)) return kNotUsable;
    // The old record stays whole while the new values are worked out, and is replaced only at the
    // end. The raised weapon comes back with its attachment slots empty.
    WEAPON_HAVE result = *weapon;
    WeaponLevelUpValueCalc(weapon, &result);
    result.level++;
    std::ranges::fill(result.attach, ATTACH_LIST{});
    *weapon = result;
    return kItemUsed;
}

}  // namespace

bool IsForWeapons(int item) { return HasRole(item, ThingRole::mends) || HasRole(item, ThingRole::raises_level); }

bool IsForMembers(int item) {
    const ITEM_LIST* data = GetItemData(item);
    if (data == nullptr) return false;
    if (HasRole(item, ThingRole::revives) || (data->uses & (kEaten | kFromHome))) return true;
    uint32_t used = kForGood | kCuresAll, thrown = 0;
    // The same condition as in Cure and before Harm: what does nothing but poison is for members
    // in the dungeon, and not outside it.
    if (InDungeon()) {
        used |= kStrengthens;
        thrown = kCausesStone | kCausesPoison | kCausesCurse | kCausesGlue;
    }
    return ((data->uses & kUsed) && (data->effects & used)) || ((data->uses & kThrown) && (data->effects & thrown));
}

bool CanRaiseLevel(const WEAPON_HAVE& weapon, int member) {
    if (IsAsleep(weapon.number)) return false;
    if (weapon.level >= kMostLevel || weapon.number == GetDefaultWeaponNo(member)) return false;
    // With all its experience it has earned the level by itself.
    return weapon.experience < GetWeaponMaxExp(&weapon);
}

UseResult ItemUseFunc(CUserStatus* status, int item, int member, int mode, WEAPON_HAVE* weapon) {
    useVolume = 0;
    useHarmed = false;
    std::printf("trueNo = %d\n", item);
    const ITEM_LIST* data = GetItemData(item);
    // The member must be a real one for weapons too, since Mend and CanRaiseLevel ask for that
    // member's starting weapon.
    if (data == nullptr || !Within(member, kMembers)) return kNotUsable;

    if (mode != kUseOnMember) {
        if (weapon == nullptr || !GetWeaponData(weapon->number)) return kNotUsable;
        if (HasRole(item, ThingRole::mends)) return Mend(weapon, member);
        return HasRole(item, ThingRole::raises_level) ? RaiseLevel(weapon, member) : kNotUsable;
    }
    Use use(*status, item, member, *data);
    bool used = false;
    // Joined by |= and not by ||, so that each step runs even if an earlier one has already
    // worked.
    if (data->uses & kEaten) used |= use.Eat();
    if (data->uses & kFromHome) used |= use.EatFromHome();
    if (data->uses & kUsed) {
        if (use.Does(kForGood)) used |= use.RaiseForGood();
        used |= use.Cure();
    }
    if ((data->uses & kThrown) && InDungeon() && !use.IsDown()) used |= use.Harm();
    return used ? kItemUsed : kNotUsable;
}

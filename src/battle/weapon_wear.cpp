/*
 * Keeps the weapon in the member's hand in step with its use: what it lends to hit volumes, and
 * how it wears, is mended, breaks and is replaced. Durability is changed in the member's own
 * record, which EquippedWeapon returns, while toughness, element and options for a hit come from
 * NowWeaponHave. StepWeaponValues must therefore run before BattleSubWeaponDmg and FillFromWeapon.
 * A blow that breaks the weapon ends in GoOnWithout, whose result tells the caller what is held
 * next.
 */
#include "battle/weapon_wear.h"

#include <algorithm>

#include "actors/dungeon_hero.h"
#include "battle/battle_messages.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_values.h"
#include "sound/effects.h"

// Element 2 gives the bit 4; one out of range gives 0 and is never used as a shift count.
int GetWeaponElementAttr(int element) { return Within(element, kElements) ? 1 << element : 0; }

WEAPON_HAVE* EquippedWeapon() { return UserStatus->EquippedWeapon(UserStatus->member); }

void StepWeaponValues() {
    SetWeaponAttachStatus(&NowWeaponHave);
    if (StatusErrCheck(kErrorStrong)) NowWeaponHave.value[kPower] *= 2;
}

static int NameOf(const WEAPON_HAVE& weapon) { return GetCommonItemDataSystemMsg(weapon.number); }

// The starting weapon takes over, broken as it is always; or what the member has of the two simplest ones.
static int GoOnWithout(WEAPON_HAVE& broken) {
    static constexpr int kBreakSound = 224;
    static constexpr int kTime = 480;
    const int member = UserStatus->member;
    const int start = GetDefaultWeaponNo(member);
    SndSePlay(kBreakSound, -1, 0);

    if (broken.number == start + 1) {
        // Name and level are read first, because the same record is then overwritten with the
        // starting weapon.
        const int name = NameOf(broken);
        const int level = broken.level;
        WepDataListToHaveCopy(start, &broken);
        broken.durability = 0;
        DngMessMan.Show(CDngMessageMan::kStartingWeaponBroke, kTime, name, -1, level);
        return 1;
    }
    // The broken weapon can't find itself here: the caller turns the starting weapon away, and the
    // one after it was dealt with above. The first match in slot order wins, whichever of the two
    // it is.
    const auto held = std::span(UserStatus->weapon[member]).first(CDngStatusData::kOrdinaryWeapons);
    const auto next = std::ranges::find_if(
        held, [&](const WEAPON_HAVE& weapon) { return weapon.number == start || weapon.number == start + 1; });
    // The caller gets 0 and the member keeps the broken weapon, at durability 0.
    if (next == held.end()) return 0;
    if (next->number == start + 1 && member == kOsane) next->mainElement = 0;
    UserStatus->equipped[member] = static_cast<int8_t>(next - held.begin());
    DngMessMan.Show(CDngMessageMan::kWeaponBroke, kTime, NameOf(broken), NameOf(*next), broken.level, next->level);
    // This must follow the message, which still needs the number for the name.
    broken.number = -1;
    return next->number == start ? 1 : 2;
}

int BattleSubWeaponDmg(float damage, int extra) {
    static constexpr int kMendSound = 24;
    static constexpr int kTime = 240;
    WEAPON_HAVE* const weapon = EquippedWeapon();
    if (!weapon || weapon->number == GetDefaultWeaponNo(UserStatus->member)) return 0;
    if (IsAsleep(weapon->number)) return 0;

    // What a keepsake in it has learned counts, too.
    const int options = GetWeaponOptions(*weapon);
    if (options & kWearsSlowly) damage *= 0.5f;
    if (options & kWearsFast) damage *= 2;
    const float before = weapon->durability;
    const float toughness = static_cast<float>(NowWeaponHave.value[kToughness]);
    // At toughness 50, a damage of 10 and an extra of 5 cost 1.0 * 10 + 0.5 = 10.5. Above
    // toughness 150 the first factor turns negative, and the floor of 0 keeps a blow from mending
    // the weapon.
    weapon->durability -= std::max((1.5f - 0.01f * toughness) * damage + 0.1f * static_cast<float>(extra), 0.0f);

    if (weapon->durability <= 0) {
        const int slot = UserStatus->CheckActItemSlot(ThingFor(ThingRole::saves_tool));
        if (slot >= 0) {
            DelActiveItem(slot + 1);
            weapon->durability = weapon->maxDurability;
            DngMessMan.Show(CDngMessageMan::kWeaponMended, kTime, NameOf(*weapon));
            SndSePlay(kMendSound, -1, 0);
        }
    }
    // Asked again, since the item may just have restored the durability.
    if (weapon->durability <= 0) {
        weapon->durability = 0;
        if (const int result = GoOnWithout(*weapon)) return result;
    }
    const auto passes = [&](float share) {
        const float limit = share * static_cast<float>(weapon->maxDurability);
        // True just for the blow that crosses the limit. With a maximum of 200 the first limit is
        // 20: going from 21 to 19 warns, from 19 to 17 doesn't.
        return before >= limit && weapon->durability < limit;
    };
    if (passes(0.1f)) DngMessMan.Show(CDngMessageMan::kWeaponWorn, kTime, NameOf(*weapon), -1, weapon->level);
    if (passes(0.05f)) DngMessMan.Show(CDngMessageMan::kWeaponAlmostBroken, kTime, NameOf(*weapon), -1, weapon->level);
    return 0;
}

void FillFromWeapon(HIT_VOLUME& hit, int member, int attack) {
    hit.user = member;
    hit.user2 = attack;
    // Added to the bits already in the volume, while the other fields are replaced.
    hit.attr |= GetWeaponElementAttr(NowWeaponHave.mainElement);
    hit.vsMonster = NowWeaponHave.monster;
    hit.wepStatus = NowWeaponHave.options;
}

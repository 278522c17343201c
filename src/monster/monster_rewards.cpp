// What a dead monster leaves: money, things, the key of the gate, and what the tool that felled it has learned.

#include <algorithm>
#include <cstdio>

#include "battle/battle_messages.h"
#include "battle/dungeon_services.h"
#include "battle/floor_items.h"
#include "battle/weapon_wear.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "monster/monster_unit.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/weapon_growth.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

// Only the tool of the member now in play learns, and only when killer names that same member. The
// sum is clamped as an int before it is narrowed, so it cannot wrap.
static void TeachWeapon(const MONSTOR_STATUS& monster, int options) {
    static constexpr int kNoticeTime = 480;
    const int member = UserStatus->member;
    WEAPON_HAVE* const weapon = EquippedWeapon();
    if (!weapon || UserStatus->CheckDefaultWeapon(member) == 0 || monster.killer != member) return;
    if (IsAsleep(weapon->number)) return;

    int lesson = unit.bin2Mode ? 2 * monster.absExp : monster.absExp;
    // The two bonuses multiply: absExp 10 becomes 20 in bin2Mode, and 24 with the faster option.
    if (options & kLearnsFaster) lesson = ToInt(static_cast<float>(lesson) * 1.2f);
    if (UserStatus->zone == kOblivion) {
        weapon->experience = static_cast<int16_t>(std::max(weapon->experience - lesson, 0));
        return;
    }
    const int most = GetWeaponMaxExp(weapon);
    // A full weapon leaves here, so the message below comes only with the kill that fills it.
    if (weapon->experience >= most) return;
    weapon->experience = static_cast<int16_t>(std::min(weapon->experience + lesson, most));
    if (weapon->experience < most) return;
    DngMessMan.Show(CDngMessageMan::kWeaponLearned, kNoticeTime, GetCommonItemDataSystemMsg(weapon->number), -1,
                    weapon->level);
}

static int DrawMoney(const MONSTOR_STATUS& monster, int options) {
    // Gold 100 and a draw of 0.5 give 125; kMoreMoney makes that 250, and with kLessMoney as well
    // it is 125 again.
    int money = monster.gold + ToInt(static_cast<float>(monster.gold) * rnd() / 2);
    if (options & kMoreMoney) money *= 2;
    // A sum of 1 is not halved, as integer division would leave nothing.
    if ((options & kLessMoney) && money >= 2) money /= 2;
    return money;
}

// The attachment that it leaves; -1: none.
static int SelectAttachi(const MONSTOR_STATUS& monster) {
    static constexpr int kChance = 71, kElementChance = 30;
    static constexpr int kFirstElement = kFirstAttachment, kFirstFamily = 111;
    if (RandomBelow(100) >= kChance) return -1;
    const int draw = RandomBelow(100);
    // Of equal values max_element takes the first, so a monster whose elements are all alike ends
    // at elem[0], which counts as having none, and its family decides. With the highest at index 2
    // the result is kFirstElement + 2; race 3 gives 114.
    const auto* best = std::ranges::max_element(monster.elem);
    if (draw < kElementChance && best != monster.elem) return kFirstElement + static_cast<int>(best - monster.elem);
    return Within(monster.race, kFamilies) ? kFirstFamily + monster.race : -1;
}

void Reward(int slot) {
    static constexpr int kDrink = 10, kAtOnce = 255;
    static constexpr float kSpecialDrop = 10;
    MONSTOR_STATUS& monster = unit.slot[slot];
    const int options = unit.bodyCol[slot].lastOption;
    const Vector& feet = unit.slotModel[slot][0].GetPosition();
    // Height is the distance to the floor, so what a flyer leaves lies on the ground: feet at 12
    // and height 10 give 2.
    const Vector place = {feet.x, feet.y - monster.height, feet.z, 1};
    TeachWeapon(monster, options);
    if (options & kThirstsForFights) UserStatus->AddDrink(UserStatus->member, kDrink, kAtOnce);
    if (monster.fixedGold > 0) {
        RandomItem.Set({place.x + 3, place.y, place.z, 1}, monster.fixedGold, -1);
        // No draw is below 0, so the roll at the end can't add a second sum.
        monster.goldRate = 0;
    }
    if (monster.type == MONSTOR_DATA::kBoss || !monster.keyOk) return;
    std::printf("************ item = %d ************ \n", monster.keyItem);

    if (monster.keyItem == -1 && monster.dropItem != -1 && GameRandom.Percentage() < kSpecialDrop) {
        monster.keyItem = monster.dropItem;
    }
    // A carried item rules out attachment and money, even when SetGateKeyStack refuses to have it
    // laid down.
    if (monster.keyItem != -1) {
        if (SetGateKeyStack(monster.keyItem)) RandomItem.Set(place, -1, monster.keyItem);
        return;
    }
    const int attachment = SelectAttachi(monster);
    // The attachment is drawn before killer is looked at; one that isn't granted leaves the roll
    // for money open.
    if (monster.killer == -1 && attachment != -1) return RandomItem.Set(place, -1, attachment);
    if (RandomBelow(100) < monster.goldRate) RandomItem.Set(place, DrawMoney(monster, options), -1);
}

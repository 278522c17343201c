// How much a blow takes from a monster, and what else it does.

#include <gtest/gtest.h>

#include "battle/dungeon_services.h"
#include "battle/hit_volumes.h"
#include "monster/monster_unit.h"
#include "party/new_items.h"
#include "party/party_status.h"
#include "party/save_data.h"

namespace {

constexpr int kLife = 1000;

class MonsterDamage : public testing::Test {
protected:
    // What a blow depends on is global, so it is put back here, and the table test calls this
    // itself before each case. UserStatus has to point into `save_data` before it is initialized.
    // Rates are percentages, and 100 changes nothing.
    void SetUp() override {
        SaveData = &save_data;
        UserStatus = save_data.GetDngStatus();
        UserStatus->Initialize();
        ResetDungeonSession();
        unit.CleanViewMonstor(0);
        unit.current = 0;
        unit.liveCount = 1;
        CColData.Clear();
        monster = {};
        monster.state = MONSTOR_STATUS::kAwake;
        monster.life = monster.maxLife = kLife;
        std::ranges::fill(monster.elem, int16_t{100});
        unit.slotModel[0][0].SetPosition(0, 0, 0);
        MONSTOR_BODY_COL& body = unit.bodyCol[0];
        body.used[0] = 1;
        body.radius[0] = 5;
        std::ranges::fill(body.charaRate[0], 100);
        CharaMain.SetPosition(0, 0, 30);
    }
    // Lays a blow where the monster stands. The caller may still change the volume through the
    // reference, as long as it does so before CheckDmg looks at it.
    HIT_VOLUME& Strike(int damage, int user) {
        CColData.Set(
            {.pos = {0, 0, 0, 1}, .damage = damage, .radius = 3, .time = 2, .mask = kHitsMonsters, .user = user});
        return *CColData.Last();
    }

    CMonstorUnit& unit = MainMonstorUnit;
    MONSTOR_STATUS& monster = MainMonstorUnit.slot[0];
};

TEST_F(MonsterDamage, IsReckonedFromWeaponAndTarget) {
    static constexpr int8_t kGoodAgainstStone[kFamilies] = {0, 0, 0, 20};
    static constexpr int kNobody = -1;
    // The defaults describe a blow that nothing alters, so each case names only what makes its
    // loss differ from its damage.
    struct Case {
        const char* what;
        int loss;
        int damage, user;
        int defence = 0;
        int element = kNoElement, rate = 100;
        float distance = 30;
        int strong = 0;
        int charaRate = 100;
        int dmgRate = 100;
        int onlyKind = -1;
        const int8_t* families = nullptr;
    };
    // Defence is subtracted, 40 - 10, but a bell meets only half of it, 40 - 5. A nail's damage
    // changes with the hero's distance: one and a half times at 20, three quarters at 75, half at
    // 150. An element at 101 percent makes 40.4, which is rounded up to 41. The least loss of 1
    // holds against defence, but not against an element rate of 0 or a weapon meant for another
    // kind.
    const Case cases[] = {
        {.what = "a plain blow", .loss = 40, .damage = 40, .user = 0},
        {.what = "less its defence", .loss = 30, .damage = 40, .user = 0, .defence = 10},
        {.what = "never nothing", .loss = 1, .damage = 5, .user = 0, .defence = 10},
        {.what = "bells halve defence", .loss = 35, .damage = 40, .user = 3, .defence = 10},
        {.what = "a nail from near", .loss = 60, .damage = 40, .user = 1, .distance = 20},
        {.what = "from 75", .loss = 30, .damage = 40, .user = 1, .distance = 75},
        {.what = "from far away", .loss = 20, .damage = 40, .user = 1, .distance = 150},
        {.what = "an element it fears", .loss = 52, .damage = 40, .user = kNobody, .element = kFire, .rate = 130},
        {.what = "fractions count", .loss = 41, .damage = 40, .user = kNobody, .element = kFire, .rate = 101},
        {.what = "an element that it is proof against",
         .loss = 0,
         .damage = 40,
         .user = kNobody,
         .element = kIce,
         .rate = 0},
        {.what = "a weapon against its kind", .loss = 52, .damage = 40, .user = 0, .families = kGoodAgainstStone},
        {.what = "a member that it doesn't mind", .loss = 20, .damage = 40, .user = 0, .charaRate = 50},
        {.what = "a thrown thing", .loss = 36, .damage = 40, .user = kNobody, .dmgRate = 90},
        {.what = "a weapon for others only", .loss = 0, .damage = 40, .user = 0, .onlyKind = kWater},
        {.what = "a strong monster", .loss = 20, .damage = 40, .user = 0, .strong = 100},
    };
    for (const Case& c : cases) {
        SetUp();
        monster.race = kStone;
        monster.defence = static_cast<int16_t>(c.defence);
        monster.dmgRate = static_cast<int16_t>(c.dmgRate);
        monster.bin2Timer = c.strong;
        if (c.element != kNoElement) monster.elem[c.element] = static_cast<int16_t>(c.rate);
        std::ranges::fill(unit.bodyCol[0].charaRate[0], c.charaRate);
        // The hero moves but the blow stays on the monster, so distance changes the reckoning and
        // not whether it hits.
        CharaMain.SetPosition(0, 0, c.distance);
        HIT_VOLUME& hit = Strike(c.damage, c.user);
        hit.attr = c.element == kNoElement ? 0 : 1 << c.element;
        hit.onlyKind = c.onlyKind;
        hit.vsMonster = c.families;
        CheckDmg(0);
        EXPECT_EQ(kLife - monster.life, c.loss) << c.what;
    }
}

TEST_F(MonsterDamage, GrowsWithWhatAToolIsFittedWith) {
    // Clears old volumes and restores the monster's life first, so that each call measures a
    // single blow with whatever is fitted at the moment.
    const auto burn = [this] {
        CColData.Clear();
        monster.life = kLife;
        Strike(100, 0).attr = 1 << kFire;
        CheckDmg(0);
        return kLife - monster.life;
    };
    const int plain = burn();
    ATTACH_LIST& fitting = UserStatus->EquippedWeapon(0)->attach[0];
    fitting = NewAttachment(Item::FirstHour, 0);  // fire
    EXPECT_EQ(burn(), plain + 4);
    // This takes the place of the fire attachment in the same slot, so its gain is compared with
    // the plain blow too.
    fitting = NewAttachment(Item::FourthHour, 0);  // magic
    EXPECT_GT(burn(), plain);
}

TEST_F(MonsterDamage, KillsOnce) {
    UserStatus->floor = 2;
    monster.eventNo = 7;
    // Twice its life, and yet life stops at 0. The second blow finds the monster dead: it must not
    // count as a hit, nor take `liveCount` from 0 to -1.
    Strike(2 * kLife, 0);
    EXPECT_EQ(CheckDmg(0), kKilled);
    EXPECT_EQ(monster.life, 0);
    EXPECT_EQ(monster.killer, 0);
    EXPECT_EQ(unit.liveCount, 0);
    EXPECT_EQ(unit.CheckEventFlag2(), 7);
    Strike(2 * kLife, 0);
    EXPECT_EQ(CheckDmg(0), kUnharmed);
    EXPECT_EQ(unit.liveCount, 0);
}

TEST_F(MonsterDamage, OneBlowHurtsOneMonsterUnlessItIsForAll) {
    Strike(10, 0);
    EXPECT_EQ(CheckDmg(0), kHurt);
    // The second check stands for another monster in the same place. A blow that hits only
    // monsters is spent on the first; one that hits the hero as well stays and hurts again.
    EXPECT_EQ(CheckDmg(0), kUnharmed);
    Strike(10, 0).mask = kHitsHero | kHitsMonsters;
    EXPECT_EQ(CheckDmg(0), kHurt);
    EXPECT_EQ(CheckDmg(0), kHurt);
}

TEST_F(MonsterDamage, GuardsPushesAndAilments) {
    monster.ailmentRate = 80;
    unit.guard[0] = {.on = {1}, .from = {0}, .to = {10}};
    Strike(10, 1);
    // The guard stops the damage but not the push. The push comes from z = 10 and the monster is
    // at 0, so it is thrown towards -z.
    CColData.SetKickBack({0, 0, 10, 1}, 2, 0.5f);
    EXPECT_EQ(CheckDmg(0), kUnharmed);
    EXPECT_EQ(monster.life, kLife);
    EXPECT_FLOAT_EQ(monster.knockSpeed, 3);
    EXPECT_FLOAT_EQ(monster.knockDir.z, -1);

    unit.guard[0] = {};
    CColData.Clear();
    Strike(1, -1).attr = kHitPoisons;
    CheckDmg(0);
    // Taken after the blow itself, so that only the poison is measured: 180 further checks cost a
    // tenth of its full life, 100 of 1000.
    const int before = monster.life;
    for (int i = 0; i < 180; i++) CheckDmg(0);
    EXPECT_EQ(before - monster.life, kLife / 10);  // poison

    Strike(1, -1).attr = kHitStops;
    CheckDmg(0);
    EXPECT_EQ(monster.stopTimer, 300);
    EXPECT_EQ(monster.poisonTimer, 0);
    // Being stopped has ended the poison, and a second such blow releases the monster instead of
    // starting its 300 again.
    Strike(1, -1).attr = kHitStops;
    CheckDmg(0);
    EXPECT_EQ(monster.stopTimer, 0);

    // Other monsters' shots do nothing but make it strong.
    CColData.Clear();
    const int life = monster.life;
    Strike(50, -1).exclude = 3;
    CheckDmg(0);
    EXPECT_EQ(monster.life, life);
}

}  // namespace

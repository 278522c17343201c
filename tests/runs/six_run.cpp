// What each of the six does to whoever stands still: for whoever balances them.
//
// All have tools of the tier that belongs to the dungeon, and tap or hold as fast as it helps, for ten seconds, at each
// kind of monster that lives on the floor. The table has the least, mean and most damage a second, and what of the tool
// a minute costs. GAME_SIX="4 9" chooses the dungeon, from 0, and the floor.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>

#include "battle/battle_frame.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "battle/monster_record.h"
#include "battle/shot_effect.h"
#include "dungeon/member_change.h"
#include "monster/monster_unit.h"
#include "platform/gs.h"
#include "runs/outfit.h"
#include "runs/player.h"
#include "support/dungeon_run.h"

namespace {

// How somebody plays a member who wants to do as much as he can.
struct Way {
    const char* name;
    int member;
    float distance;   // of the monster's skin
    int hold, pause;  // frames
};
constexpr Way kWays[] = {
    {"Pell", 0, 12, 2, 8},
    {"Pell leaps", 0, 12, 100, 40},
    {"Pell's whirl", 0, 12, 160, 40},
    {"Ruda", 1, 40, 2, 8},
    {"Ruda's fan", 1, 15, 90, 6},
    {"Tesk", 2, 12, 2, 8},
    {"Tesk's heavy", 2, 12, 100, 30},
    {"Osane", 3, 40, 2, 8},
    {"Osane near", 3, 12, 2, 8},
    {"Osane's ring", 3, 15, 110, 6},
    {"Morvik", 4, 12, 2, 8},
    {"Morvik's waves", 4, 30, 600, 0},
    {"Varnholt", 5, 12, 2, 8},
    {"Varnholt's sparks", 5, 30, 600, 0},
};

struct Result {
    float least = 1e9f, most = 0, sum = 0, wear = 0;
    int kinds = 0;
    float Mean() const { return sum / static_cast<float>(std::max(kinds, 1)); }
};

class Yard : public DungeonRun {
public:
    Yard(int dungeon, int floor) : DungeonRun(dungeon) {
        DressFor(dungeon, floor);
        for (int who = UserStatus->partySize; who < kMembers; who++) LetJoin(who, std::max(dungeon + 1, 2), 0.5f);
        UserStatus->specialSkill[0] = 1;
        if (floor > 1) GoTo(floor - 1);
        LoadMonsters();
    }

    Result Measure(const Way& way) {
        selectChrUnit(way.member, 1);
        Result result;
        for (int kind = 0; kind < MainMonstorUnit.kindCount; kind++) {
            if (MainMonstorUnit.kindData[kind].type != MONSTOR_DATA::kOrdinary) continue;
            const float damage = MeasureOne(way, kind, result.wear);
            result.least = std::min(result.least, damage);
            result.most = std::max(result.most, damage);
            result.sum += damage;
            result.kinds++;
        }
        return result;
    }

private:
    static constexpr int kSeconds = 10;

    float MeasureOne(const Way& way, int kind, float& wear) {
        MainMonstorUnit.CleanViewMonstor(0);
        CColData = {};
        CharaMainEffect.OffEffect(-1);
        const Vector hero = NowEventMan->FindSwitch(kEventArrival)->pos;
        const float heading = NowEventMan->FindSwitch(kEventArrival)->yaw;
        const float distance = way.distance + MainMonstorUnit.kindData[kind].radius;
        const Vector place = {hero.x + distance * std::sin(heading), hero.y, hero.z + distance * std::cos(heading), 1};
        SetPadInput(0, {});
        Frames(60);
        SetupViewMonstor(kind, place, -1);
        MONSTOR_STATUS& monster = MainMonstorUnit.slot[0];
        constexpr int kMuch = 1000000;
        WEAPON_HAVE& tool = *UserStatus->EquippedWeapon(way.member);
        int lost = 0;
        for (int frame = 0; frame < kSeconds * 60; frame++) {
            monster.life = kMuch;
            monster.maxLife = 1;  // poison takes a share of it
            monster.stopTimer = 100;
            MainMonstorUnit.slotModel[0][0].SetPosition(place);
            CharaMain.SetPosition(hero);
            CharaMain.SetRotation(0, heading, 0);
            tool.durability = static_cast<float>(tool.maxDurability);
            const bool isDown = frame % (way.hold + way.pause) < way.hold;
            SetPadInput(0, {.buttons = static_cast<uint16_t>(isDown ? kPadCross : 0)});
            Frame();
            if (monster.life > 0) lost += kMuch - monster.life;  // some tools fell at once, now and then
            wear += static_cast<float>(tool.maxDurability) - tool.durability;
        }
        return static_cast<float>(lost) / kSeconds;
    }
};

TEST(Six, AreAllWorthChoosing) {
    const std::vector<int> where = AskedList("GAME_SIX", "4 9");
    ASSERT_EQ(where.size(), 2u) << "a dungeon and a floor";
    GsWatch(false);
    Yard yard(where[0], where[1]);
    float best[kMembers] = {};
    std::printf("                   least  mean  most   wear a minute, of\n");
    for (const Way& way : kWays) {
        const Result result = yard.Measure(way);
        const WEAPON_HAVE& tool = *UserStatus->EquippedWeapon(way.member);
        const float wear = 6 * result.wear / static_cast<float>(std::max(result.kinds, 1));
        std::printf("%-18s %5.0f %5.0f %5.0f   %5.0f %4d  (%d, power %d, speed %d)\n", way.name, result.least,
                    result.Mean(), result.most, wear, tool.maxDurability, tool.number, tool.value[kPower],
                    tool.value[kSpeed]);
        best[way.member] = std::max(best[way.member], result.Mean());
    }
    const float most = *std::ranges::max_element(best);
    for (int who = 0; who < kMembers; who++) EXPECT_GE(best[who], most / 3) << "member " << who;
}

}  // namespace

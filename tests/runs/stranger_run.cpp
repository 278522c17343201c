// How far somebody comes who has never played this: he walks up to whatever he sees and presses one button. He neither
// steps back nor eats. Where the stair is and who has its key he is told: only fights count.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <vector>

#include "actors/dungeon_hero.h"
#include "battle/monster_record.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/map_events.h"
#include "game/mode_machine_local.h"
#include "party/save_data.h"
#include "runs/dungeon_player.h"
#include "runs/town_player.h"

// On a floor: everybody whom he gets to.
static Play MeetEverybody() {
    constexpr float kArm = 22;
    for (int slot = 0; slot < kMonsters && WalksOnFloor(); slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        if (!monster.IsThere() || monster.life <= 0) continue;
        co_await WalkOnFloor(MainMonstorUnit.slotModel[slot][0].GetPosition(), kArm);
        co_await Fight();
    }
}

static Play TakeStair() {
    const int floor = UserStatus->floor;
    UserStatus->GetItem(NowDngMap->gateKeyNo, 0);
    CharaMain.SetPosition(NowEventMan->FindSwitch(kEventOnward)->pos);
    co_await Until([floor] { return mode != kModeDungeon || UserStatus->floor != floor; }, "the next floor");
    co_await Wait(60);
}

static Play StrangerVisits() {
    constexpr int kVisits = 20;
    constexpr int kRhythms[] = {15, 20, 30, 40};  // frames from one press to the next
    co_await BeginNewGame();
    LookAway(true);
    co_await GoBelow();
    const CSaveData record = *SaveData;
    std::vector<int> lastFloors;
    for (int visit = 0; visit < kVisits; visit++) {
        const int rhythm = kRhythms[visit % std::size(kRhythms)];
        PlayerHabits = {.eats = false, .stepsBack = false, .guards = false, .rhythm = rhythm};
        if (visit > 0) {
            *SaveData = record;
            co_await GoBelow();
        }
        int floor = 0;
        while (mode == kModeDungeon) {
            floor = UserStatus->floor + 1;
            std::printf("floor %d: life %d, water %.0f\n", floor, UserStatus->life[0], UserStatus->water[0]);
            co_await MeetEverybody();
            co_await SeeItThrough();
            if (mode == kModeDungeon) co_await TakeStair();
        }
        std::printf("A press in %d frames: until floor %d\n", rhythm, floor);
        lastFloors.push_back(floor);
        co_await PressUntil(kPadCross, WalksInTown, "the town again");
        co_await Wait(60);
    }
    std::ranges::sort(lastFloors);
    EXPECT_GE(lastFloors[kVisits / 2], 3);
}

// Minutes: for whoever changes what lives on the first floors, or how it fights.
TEST(Run, DISABLED_Stranger) { PlayGame("stranger", StrangerVisits); }

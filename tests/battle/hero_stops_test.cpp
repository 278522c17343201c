// Whatever the hero is doing, and whatever comes between: afterwards he stands, walks and can be hurt.

#include <gtest/gtest.h>

#include "battle/battle_frame.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "battle/item_models.h"
#include "dungeon/event_script.h"
#include "dungeon/member_change.h"
#include "dungeon/pickup_scenes.h"
#include "monster/monster_unit.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "support/dungeon_run.h"

namespace {

// One run serves every pair of deed and interruption, so whatever a pair changes stays for the
// next one. Begin puts back position, member and gauge, and the test's loop refills the life.
class Busy : public DungeonRun {
public:
    Busy() {
        Session.BtAllDrawFlag = 0;
        Frames(40);
        ClearMonsters();
        NowDngMap->ClearContents();
        UserStatus->partySize = kMembers;
        for (int member = 0; member < kMembers; member++) {
            UserStatus->maxLife[member] = UserStatus->life[member] = 80;
            WepDataListToHaveCopy(GetDefaultWeaponNo(member) + 1, &UserStatus->weapon[member][0]);
            UserStatus->equipped[member] = 0;
        }
        activeItem.model[0] = mainItemModel.SetCashModel(Item::JarOfEmbers, {}, {});
        activeItem.selected = 1;
        UserStatus->pack.active[0] = Item::JarOfEmbers;
        // Never refilled between pairs. ExpectFree wants both jars still there, so a throw that is
        // broken off must not use one up.
        UserStatus->pack.activeCount[0] = 2;
        // Taken after the first 40 frames. It's where each deed starts and the height that later
        // checks measure against.
        place = CharaMain.GetPosition();
    }

    // The button stays down after the last frame, and the caller has to let go with another
    // SetPadInput.
    void Hold(int button, int frames) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
        Frames(frames);
    }
    void Press(int button, int frames) {
        Hold(button, 2);
        SetPadInput(0, {});
        Frames(frames);
    }
    // In the middle of it.
    void Begin(int member) {
        CharaMain.SetPosition(place);
        selectChrUnit(member, 1);
        Frames(2);
        BtActStatus.attackGauge = 100;
    }

    Vector place;
};

// The lambdas capture nothing, so they turn into plain function pointers and the table can be
// constexpr. An ASSERT inside one leaves only that lambda: the interruption and ExpectFree still
// run after a deed that failed to start.
struct Deed {
    const char* name;
    void (*begin)(Busy& run);
};
constexpr Deed kDeeds[] = {
    {"cuts",
     [](Busy& run) {
         run.Begin(kPell);
         run.Press(kPadCross, 8);
         ASSERT_TRUE(BtActStatus.attacking);
     }},
    {"leaps",
     [](Busy& run) {
         run.Begin(kPell);
         run.Hold(kPadCross, 140);
         SetPadInput(0, {});
         // Waits at most 90 frames for him to be 5 above the floor, so that the interruption
         // catches him in the air.
         for (int i = 0; i < 90 && BtActStatus.heightAboveFloor < 5; i++) run.Frame();
         ASSERT_TRUE(BtActStatus.leaping);
     }},
    {"strikes the ground",
     [](Busy& run) {
         run.Begin(kTesk);
         run.Hold(kPadCross, 120);
         // Button 0 is no button at all: this lets go of the cross and runs 2 + 20 frames.
         run.Press(0, 20);
         ASSERT_TRUE(BtActStatus.specialMove);
     }},
    {"fires",
     [](Busy& run) {
         run.Begin(kVarnholt);
         run.Hold(kPadCross, 150);
         SetPadInput(0, {});
         ASSERT_TRUE(BtActStatus.attacking);
     }},
    {"throws",
     [](Busy& run) {
         run.Begin(kPell);
         run.Press(kPadSquare, 4);
         ASSERT_EQ(BtActStatus.actionMode, HERO_ACTION::kThrows);
     }},
    {"is thrown down",
     [](Busy& run) {
         run.Begin(kPell);
         const Vector& hero = CharaMain.GetPosition();
         // The middle lies 4 in front of him along z, within the radius of 5. Four frames later he
         // has to be on the ground.
         CColData.Set({.pos = {hero.x, hero.y + 8, hero.z + 4, 1},
                       .damage = 10,
                       .radius = 5,
                       .time = 2,
                       .mask = kHitsHero,
                       .reaction = kThrowsDown});
         run.Frames(4);
         ASSERT_EQ(BtActStatus.actionMode, HERO_ACTION::kLies);
     }},
};

// Each one also ends what it began, by BtSystemScriptAfter, by key presses or by clearing the
// status, because ExpectFree follows at once.
struct Interruption {
    const char* name;
    void (*happen)(Busy& run);
};
constexpr Interruption kInterruptions[] = {
    {"another takes over", [](Busy&) { selectChrUnit((UserStatus->member + 1) % kMembers, 0); }},
    {"an event",
     [](Busy& run) {
         BtSystemScriptInit();
         // Looked at between Init and After, while the event has control. After a leap this means
         // that BtSystemScriptInit itself must bring him down and end his motion.
         EXPECT_LT(std::abs(CharaMain.GetPosition().y - run.place.y), 1) << "he hangs in the air";
         EXPECT_EQ(CharaMain.motionNo, 0);
         BtSystemScriptAfter();
     }},
    {"a fitting is found",
     [](Busy& run) {
         BtGetAttach_Init(kFirstAttachment);
         run.Frames(10);
         // The scene gets up to 20 presses of 4 frames each. The bound keeps a scene that never
         // ends from hanging the test.
         for (int i = 0; i < 20 && BtActStatus.inScene; i++) run.Press(kPadCross, 2);
         EXPECT_FALSE(BtActStatus.inScene);
     }},
    {"he turns to stone",
     [](Busy& run) {
         BtSetStatusErr(kErrorStone);
         run.Frames(10);
         EXPECT_TRUE(IsHeroBusy());
         UserStatus->statusError[UserStatus->member] = 0;
         run.Frames(1);
     }},
    {"he falls",
     [](Busy& run) {
         UserStatus->life[UserStatus->member] = 0;
         run.Frames(2);
     }},
};

// Works on whoever UserStatus->member names now, who need not be the one that began the deed.
// Standing still is checked before the blow and the walk, since both may move him.
void ExpectFree(Busy& run) {
    EXPECT_FALSE(IsHeroBusy());
    EXPECT_EQ(UserStatus->pack.activeCount[0], 2) << "what he had in his hand is gone";
    const Vector before = CharaMain.GetPosition();
    run.Frames(20);
    EXPECT_LT(DistVector(before, CharaMain.GetPosition()), 0.5f) << "he slides";
    // Only the height is compared with the start, as a deed may carry him along the ground.
    EXPECT_LT(std::abs(before.y - run.place.y), 1) << "he hangs in the air";

    // Cleared by hand, so that the blow below doesn't depend on what an earlier one left here.
    BtActStatus.unhurtable = 0;
    const int life = UserStatus->life[UserStatus->member];
    CColData.Set(
        {.pos = {before.x, before.y + 8, before.z + 4, 1}, .damage = 10, .radius = 5, .time = 2, .mask = kHitsHero});
    // Long enough for the blow to land and for him to recover before he's asked to walk.
    run.Frames(60);
    EXPECT_LT(UserStatus->life[UserStatus->member], life) << "nothing hurts him";

    SetPadInput(0, {.ly = 255});
    run.Frames(30);
    SetPadInput(0, {});
    EXPECT_GT(DistVector(before, CharaMain.GetPosition()), 5) << "he can't walk";
}

TEST(Hero, IsFreeAfterWhateverComesBetween) {
    Busy run;
    for (const Deed& deed : kDeeds) {
        for (const Interruption& interruption : kInterruptions) {
            SCOPED_TRACE(std::string(deed.name) + "; " + interruption.name);
            // Needed for every pair: one interruption sets a life to 0, and ExpectFree takes some
            // each time.
            for (int member = 0; member < kMembers; member++) UserStatus->life[member] = 80;
            deed.begin(run);
            interruption.happen(run);
            ExpectFree(run);
        }
    }
}

}  // namespace

// Random keys below, while everything comes between: others take over, scenes, finds, stone, falls. After each bout the
// hero must be free. GAME_RUN_ROUNDS=100 plays so many rounds instead of a few.

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "battle/battle_frame.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "dungeon/event_script.h"
#include "dungeon/member_change.h"
#include "dungeon/pickup_scenes.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "runs/player.h"
#include "support/dungeon_run.h"

namespace {

class Scuffle : public DungeonRun {
public:
    // The seed chooses the dungeon as its remainder by kDungeons, and starts the dice too, so a
    // round can be repeated by its number. Every member gets a weapon in slot 0 before Refresh,
    // which reads its greatest durability.
    explicit Scuffle(unsigned seed) : DungeonRun(static_cast<int>(seed % kDungeons)), random(seed) {
        Session.BtAllDrawFlag = 0;
        UserStatus->partySize = kMembers;
        for (int member = 0; member < kMembers; member++) {
            UserStatus->maxLife[member] = 120;
            WepDataListToHaveCopy(GetDefaultWeaponNo(member) + 1, &UserStatus->weapon[member][0]);
            UserStatus->equipped[member] = 0;
        }
        Refresh();
        selectChrUnit(Draw(kMembers), 1);
    }

    // Until the way leads home.
    void Frames(int count) {
        // A result other than 0 means that the run is over, and no further frame is played.
        for (int i = 0; i < count && result == 0; i++) Frame();
    }

    // Everything that a hero can need again.
    void Refresh() {
        for (int member = 0; member < kMembers; member++) {
            UserStatus->life[member] = 120;
            UserStatus->water[member] = UserStatus->maxWater[member];
            UserStatus->statusError[member] = 0;
            UserStatus->weapon[member][0].durability = UserStatus->weapon[member][0].maxDurability;
        }
        for (int slot = 0; slot < ITEM_PACK::kActive; slot++) {
            // One thing for each active slot: the list must be as long as kActive.
            static constexpr int kThings[] = {Item::JarOfEmbers, Item::Bread, Item::GluePear};
            UserStatus->pack.active[slot] = static_cast<int16_t>(kThings[slot]);
            UserStatus->pack.activeCount[slot] = 9;
        }
        // After the slots are filled, since the model belongs to what is in them.
        BtSetActiveItemModel();
    }

    // Holds one random button and stick position for 1 to 60 frames, then throws again. Cross is
    // three of the eleven choices and no button two. The last hold isn't cut short, so it can run
    // up to 59 frames over.
    void Fumble(int frames) {
        static constexpr int kButtons[] = {kPadCross, kPadCross, kPadCross,  kPadCircle, kPadSquare, kPadR1,
                                           kPadLeft,  kPadRight, kPadSelect, 0,          0};
        while (frames > 0 && result == 0) {
            const int held = 1 + Draw(60);
            const auto stick = [this] { return static_cast<uint8_t>(Draw(256)); };
            SetPadInput(
                0,
                {.buttons = static_cast<uint16_t>(kButtons[Draw(std::size(kButtons))]), .lx = stick(), .ly = stick()});
            Frames(held);
            frames -= held;
            // After one hold in four something else comes between.
            if (Draw(4) == 0) Interrupt();
        }
    }

    // Does nothing unless the game is plainly being played: a scene that starts within another
    // would be a state that the game itself doesn't bring about.
    void Interrupt() {
        if (Session.BtGameModeFlag != DungeonSession::kPlay || Session.BtEventMode || BtActStatus.inScene) return;
        switch (Draw(6)) {
            case 0: selectChrUnit(Draw(kMembers), 0); break;
            case 1:
                BtSystemScriptInit();
                BtSystemScriptAfter();
                break;
            case 2: BtGetAttach_Init(kFirstAttachment + Draw(5)); break;
            case 3: BtGetGateKey_Init(NowDngMap->gateKeyNo); break;
            case 4: BtSetStatusErr(kErrorStone); break;
            // The active member falls, as if he had been beaten.
            default: UserStatus->life[UserStatus->member] = 0; break;
        }
    }

    // Out of menus and scenes, with nobody about.
    void Settle() {
        for (int i = 0; i < 900 && result == 0; i++) {
            const bool plays =
                Session.BtGameModeFlag == DungeonSession::kPlay && !BtActStatus.inScene && !Session.BtEventMode;
            // He must be free in the quiet end of a hundred frames, from 61 to 99, when no button
            // is pressed that could have started something.
            if (plays && i % 100 > 60 && !IsHeroBusy()) break;
            // In the first part of a hundred, Circle goes down for frames 0 and 1 of each twenty
            // and Cross for 11 and 12, so both leaving and confirming are tried.
            const int button = i % 100 > 60 ? 0 : i % 20 < 2 ? kPadCircle : i % 20 > 10 && i % 20 < 13 ? kPadCross : 0;
            SetPadInput(0, {.buttons = static_cast<uint16_t>(plays ? 0 : button)});
            Frame();
        }
        SetPadInput(0, {});
        ClearMonsters();
        CColData = {};
        Refresh();
        // Time for what is still moving to come to rest.
        Frames(90);
    }

    // Asks three things of a hero who was left alone: that he stands still and isn't busy, that a
    // blow costs him life, and that he can walk.
    void ExpectFree() {
        const Vector before = CharaMain.GetPosition();
        Frames(20);
        if (result) return;
        EXPECT_LT(DistVector(before, CharaMain.GetPosition()), 0.5f) << "he slides";
        EXPECT_FALSE(IsHeroBusy()) << "he never ends " << BtActStatus.actionMode << ", " << BtActStatus.attackState;

        // Time without harm may be left from the bout, and the blow below would pass through him.
        BtActStatus.unhurtable = 0;
        const int life = UserStatus->life[UserStatus->member];
        // A ball of radius 5 at the height of his chest, for two frames. 10 of his 120 life can't
        // kill him.
        CColData.Set({.pos = {before.x, before.y + 8, before.z + 4, 1},
                      .damage = 10,
                      .radius = 5,
                      .time = 2,
                      .mask = kHitsHero});
        Frames(60);
        EXPECT_LT(UserStatus->life[UserStatus->member], life) << "nothing hurts him";

        float farthest = 0;  // there may be a wall
        // Four straight ways for 15 frames each, with 128 as the middle of the stick. One way that
        // is open is enough.
        for (const uint8_t way : {uint8_t{0}, uint8_t{255}}) {
            for (const bool aside : {false, true}) {
                const Vector from = CharaMain.GetPosition();
                SetPadInput(0, {.lx = aside ? way : uint8_t{128}, .ly = aside ? uint8_t{128} : way});
                Frames(15);
                farthest = std::max(farthest, DistVector(from, CharaMain.GetPosition()));
            }
        }
        SetPadInput(0, {});
        EXPECT_GT(farthest, 3) << "he can't walk";
    }

    // From 0 to below - 1, so `below` must not be 0.
    int Draw(size_t below) { return static_cast<int>(random() % below); }

private:
    std::minstd_rand random;
};

TEST(Scuffles, LeaveTheHeroFree) {
    static constexpr int kBouts = 4;
    int checked = 0;
    const int rounds = Asked("GAME_RUN_ROUNDS", 7);
    // The round is the seed and `rounds` is where it stops: GAME_RUN_FIRST=5 with
    // GAME_RUN_ROUNDS=6 plays round 5 alone.
    for (int round = Asked("GAME_RUN_FIRST"); round < rounds; round++) {
        SCOPED_TRACE("round " + std::to_string(round));
        Scuffle run(static_cast<unsigned>(round));
        for (int bout = 0; bout < kBouts && run.result == 0; bout++) {
            SCOPED_TRACE("bout " + std::to_string(bout));
            run.Fumble(400);
            if (run.result) break;
            run.Settle();
            if (run.result) break;
            run.ExpectFree();
            checked++;
            // Settle took the monsters away, and the next bout needs them again.
            LoadMonsters();
            ArrangeMonsters();
        }
    }
    std::printf("%d bouts\n", checked);
    // If each run ended before its first check, nothing would have been tested.
    EXPECT_GT(checked, 0);
}

}  // namespace

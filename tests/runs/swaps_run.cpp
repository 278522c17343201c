// Tools change in the middle of fights, while shots and effects are in the air: in the menu, by Select, or because one
// breaks or its owner falls. Nothing that a frame still shows may be gone by then. GAME_RUN_ROUNDS=100 plays so many
// rounds on each floor instead of a few, GAME_RUN_FIRST=1 to 3 other floors, and GAME_RUN_EVERY=60 takes pictures.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <random>
#include <string>

#include "battle/dungeon_services.h"
#include "battle/hit_volumes.h"
#include "battle/monster_record.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/dungeon_rows.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/save_data.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "screens/in_game_menu.h"
#include "screens/weapons/weapon_screen_local.h"

namespace {

constexpr int kTools = 5;  // in each belt

// One generator serves a whole run and is passed by reference, so a seed plays the same choices
// again; a copy would repeat numbers already drawn. The result lies from 0 to below - 1, and below
// must not be 0.
struct Dice {
    std::minstd_rand random;
    int operator()(size_t below) { return static_cast<int>(random() % below); }
};

// Counts rounds, not shots: inTheAir goes up by one at most for each round, however many volumes
// are active.
struct Tally {
    int rounds = 0, swaps = 0, changes = 0, inTheAir = 0;
};

// All six, with several tools each and something to throw.
void FillBelts(Dice& dice) {
    CDngStatusData& party = Party();
    party.partySize = kMembers;
    for (int who = 0; who < kMembers; who++) {
        int slot = 0;
        const int first = kMemberRows[who].firstWeapon;
        // Starts one to three rows behind the member's first weapon and then moves on by one or
        // two, so belts differ from seed to seed. If the rows run out before five tools fit, the
        // remaining slots keep what they had.
        for (int item = first + 1 + dice(3); slot < kTools && item < kWeaponEnd; item += 1 + dice(2)) {
            const WEAPON_LIST* data = GetWeaponData(item);
            if (data && data->owner == who && IsDefaultWeapon(item) < 0 && GetCommonItemDataMsg(item))
                WepDataListToHaveCopy(item, &party.weapon[who][slot++]);
        }
        party.equipped[who] = 0;
    }
    party.member = static_cast<int8_t>(dice(kMembers));
    static constexpr int kThrown[] = {Item::JarOfEmbers, Item::Pebble, Item::GluePear};
    std::ranges::copy(kThrown, party.pack.active);
}

// Nothing runs out. But now and then it is the last blow of what is in the hand, or the last one that its owner stands.
void Restore(Dice& dice) {
    CDngStatusData& party = Party();
    for (int who = 0; who < kMembers; who++) {
        party.life[who] = party.maxLife[who] = 200;
        party.water[who] = party.maxWater[who];
        party.statusError[who] = 0;
        for (WEAPON_HAVE& tool : party.weapon[who]) tool.durability = static_cast<float>(tool.maxDurability);
    }
    // Has to follow the refilling above, which would undo it. In one round of five the tool in
    // hand is left with 0.1.
    if (WEAPON_HAVE* tool = party.EquippedWeapon(party.member); tool && dice(5) == 0) tool->durability = 0.1f;
    // One round in eight, and not while the zone is one of the member numbers.
    if (dice(8) == 0 && !Within(party.zone, kMembers)) party.life[party.member] = 1;
    for (int i = 0; i < ITEM_PACK::kActive; i++) {
        if (party.pack.active[i] >= kFirstItem) party.pack.activeCount[i] = 9;
    }
    for (MONSTOR_STATUS& monster : MainMonstorUnit.slot) {
        // Only the living are healed. Whoever has fallen stays down, so a floor can run out of
        // foes and Foe() then returns -1.
        if (monster.IsThere() && monster.life > 0) monster.life = std::max(monster.life, monster.maxLife);
    }
}

int Foe(Dice& dice) {
    // Begins at a random slot and wraps around, so that the fight isn't always with the lowest
    // living slot.
    const int first = dice(kMonsters);
    for (int i = 0; i < kMonsters; i++) {
        const int slot = (first + i) % kMonsters;
        if (MainMonstorUnit.slot[slot].IsThere() && MainMonstorUnit.slot[slot].life > 0) return slot;
    }
    return -1;
}

bool IsSomethingInTheAir() {
    return std::ranges::any_of(CColData.active, [](int active) { return active != 0; });
}

// Blows, charged ones and things thrown, until something is in the air.
Play Strike(Dice& dice) {
    const int foe = Foe(dice);
    const Vector& at = foe < 0 ? CharaMain.GetPosition() : MainMonstorUnit.slotModel[foe][0].GetPosition();
    // Where randomFloor is 1 he is put 20 beside the foe; on other floors he has to walk there.
    if (foe >= 0 && NowDngMap->randomFloor == 1) CharaMain.SetPosition({at.x + 20, at.y, at.z, 1});
    for (int blows = 1 + dice(4); blows > 0 && WalksOnFloor(); blows--) {
        const int button = dice(4) == 0 ? kPadSquare : kPadCross;
        // No press, one or two, since FillBelts laid out three kinds to throw.
        if (button == kPadSquare) co_await Press(kPadRight, dice(3));
        // One blow in three is held for 60 to 139 frames, the others for 2.
        const int held = dice(3) == 0 ? 60 + dice(80) : 2;
        // With held at 2 the button stays up here: i is 0 and 1, so both frames only turn him to
        // the foe, and the press follows below. With held at 90 the button is down from the first
        // frame.
        for (int i = 0; i < held && WalksOnFloor(); i++) co_await NextFrame{Toward(at, i > 1 || held > 2 ? button : 0)};
        if (held == 2) co_await Hold({.buttons = static_cast<uint16_t>(button)}, 2);
        // Up to 39 frames between blows. Only after the last one does a shot in the air end the
        // pause early, so that the change of tools comes while it still flies.
        for (int i = dice(40); i > 0 && !(blows == 1 && IsSomethingInTheAir()); i--) co_await NextFrame();
    }
    // If nothing flies yet, he taps for two frames in every twenty, six times at most. After 120
    // frames the round goes on without a shot.
    for (int i = 0; i < 120 && WalksOnFloor() && !IsSomethingInTheAir(); i++) {
        co_await NextFrame{Toward(at, i % 20 < 2 ? kPadCross : 0)};
    }
}

// One's own, or somebody else's.
Play SwapTool(Dice& dice) {
    bool isOpen = false;
    co_await OpenMenuBelow(isOpen);
    // The menu may not open, and then the round simply ends without a change.
    if (!isOpen) co_return;
    co_await OpenScreen(1);
    for (int turns = dice(3) == 0 ? dice(kMembers) : 0; turns > 0; turns--) {
        co_await Press(kPadR1);
        co_await Wait(dice(60));
    }
    co_await Until([] { return WepMenu.models == WEP_MENU::kReady; }, "the tools");
    // Never the slot already in hand: with slot 3 equipped and a 2 thrown, (3 + 1 + 2) % 5 gives
    // 1.
    const int slot = (Party().equipped[WepMenu.member] + 1 + dice(kTools - 1)) % kTools;
    // Bounded, so that a press which doesn't move the cursor can't hold up the run.
    for (int i = 0; i < WEP_MENU::kSlots && WepMenu.slot != slot; i++) {
        co_await Press(WepMenu.slot < slot ? kPadRight : kPadLeft);
    }
    co_await Press(kPadCross, 2);
    co_await Wait(dice(40));
}

// Whoever doesn't know the screens of things, tools and members presses something.
Play Rummage(Dice& dice) {
    // Cross and Right stand here twice and so come up twice as often as the others, 2 times in 11.
    static constexpr int kKeys[] = {kPadCross, kPadCross, kPadUp, kPadDown,     kPadLeft,  kPadRight,
                                    kPadRight, kPadR1,    kPadL1, kPadTriangle, kPadSquare};
    bool isOpen = false;
    co_await OpenMenuBelow(isOpen);
    if (!isOpen) co_return;
    co_await OpenScreen(dice(3));
    for (int i = dice(30); i > 0; i--) co_await Press(kKeys[dice(std::size(kKeys))]);
}

Play Round(Dice& dice, Tally& tally) {
    Restore(dice);
    co_await Strike(dice);
    if (!WalksOnFloor()) co_return;
    // Read after the blows, so that only what happens from here on counts as a change.
    const int member = Party().member, tool = Party().equipped[member];
    tally.rounds++;
    tally.inTheAir += IsSomethingInTheAir();
    // Of eight throws two change the member, two rummage, and four swap a tool.
    switch (dice(8)) {
        case 0:
        case 1: co_await ChangeMember(dice(kMembers)); break;
        case 2:
        case 3: co_await Rummage(dice); break;
        default: co_await SwapTool(dice); break;
    }
    // He may also have fallen and left the dungeon; waiting for the floor alone would then never
    // end.
    const auto isBack = [] { return WalksOnFloor() || mode != kModeDungeon; };
    co_await PressUntil(kPadCircle, isBack, "the floor behind the menu");
    tally.changes += Party().member != member;
    // Counts only if the member stayed the same, so a round adds to changes or to swaps, never to
    // both.
    tally.swaps += Party().member == member && Party().equipped[member] != tool;
}

// Through the menu for makers.
Play GoTo(int dungeon, int floor) {
    constexpr int kDungeonLine = 4, kPages = 21;
    // The floor enters only here. The presses below count lines and dungeons and are told no
    // floor.
    Party().deepestFloor[dungeon] = static_cast<int8_t>(floor);
    co_await Wait(60);
    co_await Press(kPadDown, kDungeonLine);
    co_await Press(kPadCircle);
    co_await Wait(60);
    co_await Press(kPadRight, dungeon);
    co_await Press(kPadCircle);
    co_await Wait(150);
    co_await Press(kPadRight, kPages);
    co_await ChooseFloor();
    co_await SeeItThrough();
}

Play Swap(unsigned seed, int rounds) {
    // The standard turns a seed of 0 into 1 for this generator, so without the + 1 seeds 0 and 1
    // would play alike.
    Dice dice{std::minstd_rand(seed + 1)};
    Tally tally;
    LookAway(!Asked("GAME_RUN_EVERY"));
    const int dungeon = static_cast<int>(seed % kDungeons);
    const int last = GetDungeonRow(dungeon).floors - 1;  // the great one's
    co_await Wait(60);
    FillBelts(dice);
    Restore(dice);
    // The seed's remainder picks the dungeon and its quotient the floor: an odd quotient means the
    // last floor, an even one a random floor above it. Seed kDungeons + 2 thus goes to dungeon 2,
    // last floor.
    co_await GoTo(dungeon, seed / kDungeons % 2 ? last : dice(static_cast<size_t>(last)));
    // Kept for the report, since he may be elsewhere by the end.
    const int floor = Party().floor;
    for (int i = 0; i < rounds && mode == kModeDungeon; i++) {
        co_await Round(dice, tally);
        co_await SeeItThrough();
    }
    std::printf("dungeon %d, floor %d: %d rounds, %d with shots in the air, %d tools, %d members\n", dungeon, floor + 1,
                tally.rounds, tally.inTheAir, tally.swaps, tally.changes);
    // A run that never got as far as changing anything would otherwise pass.
    EXPECT_GT(tally.rounds, 0);
}

class Swaps : public testing::TestWithParam<unsigned> {};

TEST_P(Swaps, InTheMiddleOfFights) {
    const unsigned seed = GetParam() + static_cast<unsigned>(Asked("GAME_RUN_FIRST"));
    const int rounds = Asked("GAME_RUN_ROUNDS", 4);
    PlayGame("swaps-" + std::to_string(seed), [=] { return Swap(seed, rounds); });
}

// Gives 0, 4, 8 and 12. GAME_RUN_FIRST is added to each, so 1 plays 1, 5, 9 and 13, and 0 to 3
// together cover 0 to 15 without repeats.
INSTANTIATE_TEST_SUITE_P(Run, Swaps, testing::Range(0u, 14u, 4u));

}  // namespace

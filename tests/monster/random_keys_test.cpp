// Floors as they fare when somebody presses everything at once.

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <string>

#include "battle/dungeon_services.h"
#include "dungeon/member_change.h"
#include "monster/monster_frame.h"
#include "monster/monster_unit.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "platform/gs.h"
#include "support/dungeon_run.h"

namespace {

// Runs about, strikes, throws, guards and opens, but never finds the menu.
class Bungler {
public:
    // Every draw comes from this one engine, so a seed repeats its run as long as the draws are
    // made in the same order.
    explicit Bungler(unsigned seed) : random(seed) {}

    void Press(DungeonRun& run) {
        // One input is held for 1 to 45 frames. If Draw(45) gives 3, this frame and the next three
        // use it, and the frame after that draws anew.
        if (left-- <= 0) {
            // A button listed more often is likelier, and 0 stands for none. Two draws are joined,
            // so one press can hold two buttons, one or nothing.
            static constexpr int kButtons[] = {kPadCross, kPadCross, kPadCross, kPadCircle, kPadSquare,
                                               kPadR1,    kPadL1,    kPadLeft,  kPadRight,  0};
            left = Draw(45);
            input.buttons =
                static_cast<uint16_t>(kButtons[Draw(std::size(kButtons))] | kButtons[Draw(std::size(kButtons))]);
            input.lx = static_cast<uint8_t>(Draw(256));
            input.ly = static_cast<uint8_t>(Draw(256));
            // Three times in four this axis stays at 128, otherwise it may take any value.
            input.rx = static_cast<uint8_t>(Draw(4) ? 128 : Draw(256));
        }
        SetPadInput(0, input);
        run.Frame();
    }
    // Gives 0 to below - 1, and below must not be 0.
    int Draw(size_t below) { return static_cast<int>(random() % below); }

private:
    std::minstd_rand random;
    PadInput input;
    int left = 0;
};

bool IsOnFloor(const Vector& pos) {
    const MAPPARTS* cell = NowDngMap->CellAt(pos);
    // The sum is only finite if all three coordinates are, so one test catches a NaN or an
    // infinity in any of them.
    return std::isfinite(pos.x + pos.y + pos.z) && std::abs(pos.y) < 200 && cell && cell->part >= 0 &&
           cell->part != kEdge;
}

void ExpectAllOnFloor() {
    EXPECT_TRUE(IsOnFloor(CharaMain.GetPosition())) << "the hero left the floor";
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[i];
        // A free slot has no monster whose place could be wrong.
        if (monster.state == MONSTOR_STATUS::kFree) continue;
        EXPECT_TRUE(IsOnFloor(MainMonstorUnit.slotModel[i][0].GetPosition()))
            << MainMonstorUnit.kindData[monster.kind].model << " left the floor";
    }
}

// The next hero, with a tool for that place.
void TakeTurn(int member) {
    UserStatus->partySize = kMembers;
    for (int i = 0; i < kMembers; i++) UserStatus->maxLife[i] = UserStatus->life[i] = 80;
    WepDataListToHaveCopy(GetDefaultWeaponNo(member) + 1, &UserStatus->weapon[member][0]);
    UserStatus->equipped[member] = 0;
    selectChrUnit(member, 1);
    for (int slot = 0; slot < ITEM_PACK::kActive; slot++) {
        // Each member starts three items further along a run of eleven, so member 1 begins at the
        // fourth, and the remainder wraps round at the end.
        UserStatus->pack.active[slot] = static_cast<int16_t>(Item::JarOfPowder + (member * 3 + slot) % 11);
        UserStatus->pack.activeCount[slot] = 9;
    }
    BtSetActiveItemModel();
}

// Where the monsters are, and never up the stair that leads home.
void LookForTrouble(Bungler& bungler) {
    const int slot = bungler.Draw(kMonsters);
    // With an empty slot or during a leap the hero stays put. Near the way home PlayFloor then
    // tries again on the next frame.
    if (MainMonstorUnit.slot[slot].state == MONSTOR_STATUS::kFree || BtActStatus.leaping) return;
    CharaMain.SetPosition(MainMonstorUnit.slotModel[slot][0].GetPosition());
    ReleaseMimic(slot);
}

void PlayFloor(DungeonRun& run, Bungler& bungler, int frames) {
    const CDungeonEventData* home = NowEventMan->FindSwitch(kEventHome);
    for (int frame = 0; frame < frames && run.result == 0; frame++) {
        const bool isLeaving = home && DistVector(home->pos, CharaMain.GetPosition()) < 70;
        if (isLeaving || frame % 150 == 0) LookForTrouble(bungler);
        // Refilled before each frame, so that harm cannot add up and end the run early.
        UserStatus->life[UserStatus->member] = 80;
        bungler.Press(run);
        if (frame % 10 == 0) ExpectAllOnFloor();
    }
}

void ExpectNoComplaint(const std::string& said) {
    for (const char* complaint : {"illegal function", "not found", "NotFound", "null !!", "Null", "Error", "col ->"}) {
        // Only the first hit of each complaint is reported. Without a newline before it rfind
        // gives npos, and adding 1 wraps to 0, the start of the text.
        const size_t at = said.find(complaint);
        if (at == std::string::npos) continue;
        const size_t line = said.rfind('\n', at) + 1;
        ADD_FAILURE() << said.substr(line, said.find('\n', at) - line);
    }
}

class RandomFights : public testing::TestWithParam<int> {};

TEST_P(RandomFights, HarmNothing) {
    static constexpr int kFloors = 3, kStride = 2, kFrames = 300;
    // Capturing starts before the run is built, so what is printed while it loads is searched too.
    testing::internal::CaptureStdout();
    DungeonRun run(GetParam());
    Bungler bungler(static_cast<unsigned>(GetParam()));
    GsWatch(false);  // that would take three times as long
    for (int i = 0; i < kFloors; i++) {
        SCOPED_TRACE("floor " + std::to_string(UserStatus->floor));
        TakeTurn((GetParam() + i) % kMembers);
        PlayFloor(run, bungler, kFrames);
        // GoTo is also called after the last round, so one more floor is entered but not played,
        // and its output still counts.
        if (run.result || UserStatus->floor + kStride >= GetDungeonRow(GetParam()).floors) break;
        run.GoTo(UserStatus->floor + kStride);
    }
    ExpectNoComplaint(testing::internal::GetCapturedStdout());
}
// The value is the dungeon, the seed and the offset of the first member at once.
INSTANTIATE_TEST_SUITE_P(Dungeons, RandomFights, testing::Values(0, 4));

}  // namespace

// What bars the way gives way to whom it waits for: blinds, bricks, bells, a gap, ice. Each of the six has a floor of
// the Last Street for themselves, with one of these.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "dungeon/member_change.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "platform/gs.h"
#include "support/dungeon_run.h"

namespace {

constexpr int kLastStreet = 5;

// Finds the switch of the seal kind that belongs to this member, or for kMorvik one of the gap
// kind, where the owner isn't compared. Gives null if the floor has none. The pointer goes into
// NowEventMan's own list, so it is looked up anew on each floor.
const CDungeonEventData* FindSeal(int member) {
    const int kind = member == kMorvik ? kEventGap : kEventSeal;
    const auto* seal = std::ranges::find_if(NowEventMan->placed, [&](const CDungeonEventData& each) {
        return each.CheckSwitch() && each.event->switchNo == kind &&
               (kind == kEventGap || each.event->hitOwner == member);
    });
    return seal == std::end(NowEventMan->placed) ? nullptr : seal;
}

// From all sides, since there are walls on some.
bool Opens(DungeonRun& run, const CDungeonEventData& seal, int member) {
    const float far = member == kMorvik ? 30 : 18;
    // The button is down for the first so many of up to 260 frames and then let go. The member
    // with 90 has up to 170 frames left for the release to take effect.
    constexpr int kHeld[kMembers] = {110, 3, 90, 3, 3, 110};  // frames
    const MAPPARTS& part = *NowDngMap->CellAt(seal.pos);
    // This is a reference, so part.part changes when the cell opens, while closed keeps the value
    // from before.
    const int closed = part.part;
    const Vector at = seal.pos;
    for (int side = 0; side < 4 && part.part == closed; side++) {
        const float angle = kPi / 2 * static_cast<float>(side);
        CharaMain.SetPosition({at.x + far * std::sin(angle), 0, at.z + far * std::cos(angle), 1});
        run.Frames(30);
        // He may not stand where he was put, for instance beside a wall, so the facing is reckoned
        // from where he is after 30 frames.
        const Vector& hero = CharaMain.GetPosition();
        CharaMain.SetRotation(0, std::atan2(at.x - hero.x, at.z - hero.z), 0);
        for (int frame = 0; frame < 260 && part.part == closed; frame++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(frame < kHeld[member] ? kPadCross : 0)});
            run.Frame();
        }
        SetPadInput(0, {});
        run.Frames(30);
    }
    return part.part != closed;
}

TEST(Run, Bars) {
    GsWatch(false);
    DungeonRun run(kLastStreet);
    UserStatus->partySize = kMembers;
    for (const auto& [floor, member] : GetDungeonRow(kLastStreet).alone) {
        SCOPED_TRACE("floor " + std::to_string(floor));
        run.GoTo(floor - 1);
        ClearMonsters();
        ASSERT_EQ(UserStatus->member, member);
        const CDungeonEventData* seal = FindSeal(member);
        ASSERT_NE(seal, nullptr);
        WEAPON_HAVE& tool = UserStatus->weapon[member][0];
        WepDataListToHaveCopy(GetDefaultWeaponNo(member) + 1, &tool);
        UserStatus->equipped[member] = 0;
        // The tool gets the element that the event asks for; a negative hitKind leaves it as it
        // is.
        if (seal->event->hitKind >= 0) tool.mainElement = static_cast<int8_t>(seal->event->hitKind);  // a bell's
        selectChrUnit(member, 1);
        run.Frames(40);
        EXPECT_TRUE(Opens(run, *seal, member)) << "member " << member;
    }
}

}  // namespace

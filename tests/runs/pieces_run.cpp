// Whether each town can be built to its last piece, by somebody who takes whatever lies in its dungeon. Nothing is
// drawn or fought: floors are dealt out as in the game, and walked from the stair.

#include <gtest/gtest.h>

#include <algorithm>

#include "battle/dungeon_services.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/free_areas.h"
#include "party/dungeon_finds.h"
#include "party/save_data.h"
#include "party/town_tables.h"

namespace {

class Pieces : public testing::TestWithParam<int> {
protected:
    static constexpr int kDeals = 100;

    // A new game, in which so many have joined as the road has it.
    void Begin() {
        SaveData->Initialize();
        UserStatus = SaveData->GetDngStatus();
        UserStatus->Init();
        UserStatus->partySize = static_cast<int8_t>(std::min(GetParam() + 2, kMembers));
        UserStatus->dungeon = static_cast<int8_t>(GetParam());
        Session.selectMapNo = GetParam();
        SetNowDungeonMap(map);
        map.initalize();
        map.freeAreas = GetFreeAreas(ThisDungeon());
        BtAtraListMake(GetParam());
    }

    static void Take(int index) {
        const int piece = UserStatus->piece[GetParam()][index].number;
        if (piece >= kFirstChip) {
            SaveData->AtraChipGet(GetParam(), piece - kFirstChip);
        } else {
            SaveData->AtraPartsGet(GetParam(), piece);
        }
        UserStatus->GetAtraData(GetParam(), UserStatus->floor, index);
    }

    // Down to a floor. Only the child with the book can take pieces.
    static void Visit(int floor) {
        UserStatus->SetNowFloor(floor);
        if (UserStatus->WhoWalksAlone() > 0) return;
        if (ThisDungeon().FindFixed(floor)) {  // there they lie in a row behind the stair
            int32_t list[CDngStatusData::kPieceSlots];
            const int count = BtAtraFloorCyoice(GetParam(), floor, list);
            for (int i = 0; i < count; i++) Take(list[i]);
            return;
        }
        map.randomFloor = 1;
        map.buildRandomMap(ThisDungeon().rooms, 1);
        map.buildEventData(floor, 1, 1);
        const auto* stair = std::ranges::find(map.cells, kDownStair, &MAPPARTS::part);
        const FloorReach reached = ReachableCells(map.layout, static_cast<int>(stair - map.cells));
        for (const MAP_ATRA_BALL& ball : map.atraBalls) {
            const auto cell = static_cast<size_t>(FloorCell(ball.pos.x) + kFloorSide * FloorCell(ball.pos.z));
            if (ball.active && reached[cell]) Take(ball.atraNo);
        }
    }

    static void ExpectWholeTown() {
        const auto& chips = SaveData->chip[GetParam()];
        std::vector<int> found(std::begin(chips), std::end(chips));
        for (int kind = 0; kind < kPartKinds; kind++) {
            const EDITPARTS_DATA& part = *GetEditAtraPartsData(GetParam(), kind);
            if (part.count == 0) continue;
            const SV_EDITPARTS_INFO* held = SaveData->GetEditPartsInfo(GetParam(), kind);
            ASSERT_TRUE(held->enabled) << "kind " << kind;
            if (part.lot > 0) {
                ASSERT_EQ(held->count, part.count) << "kind " << kind;
            }
            for (const EDITPARTS_ELEMENT& element : part.element) {
                if (element.id < 0) continue;
                const auto chip = std::ranges::find(found, element.id);
                ASSERT_NE(chip, found.end()) << "kind " << kind << " lacks " << element.id;
                found.erase(chip);
            }
        }
    }

    static constinit CDungeonMap map;
};
constinit CDungeonMap Pieces::map;

TEST_P(Pieces, MakeTheWholeTown) {
    constexpr int kVisits = 2;  // the second one for what lay where another walked
    for (int deal = 0; deal < kDeals; deal++) {
        SCOPED_TRACE(deal);
        Begin();
        for (int visit = 0; visit < kVisits; visit++) {
            for (int floor = 0; floor < ThisDungeon().floors; floor++) Visit(floor);
        }
        ExpectWholeTown();
        if (HasFatalFailure()) return;
    }
}
INSTANTIATE_TEST_SUITE_P(Run, Pieces, testing::Range(0, CDngStatusData::kPieceDungeons));

}  // namespace

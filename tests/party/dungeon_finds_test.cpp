/*
 * Deals the pieces of each dungeon out over its floors and checks their number, order and depth,
 * then samples what boxes hold and what the coat swaps. BtAtraListMake deals, and
 * BtAtraFloorCyoice then lists one floor as indices into party.piece, so the tests look up the
 * piece number behind each index. Floors are counted from 0 in these calls. The save data is
 * global, and the fixture resets it before each test.
 */
#include "party/dungeon_finds.h"

#include <gtest/gtest.h>

#include <map>

#include "party/dungeon_rows.h"
#include "party/item_tables.h"
#include "party/prices.h"
#include "party/save_data.h"
#include "party/town_tables.h"

class DungeonFinds : public testing::Test {
protected:
    DungeonFinds() { SaveData->Initialize(); }

    // Refers into the global save, so a further Initialize within a test shows here as well.
    CDngStatusData& party = SaveData->dngStatus;
};

// The pages of the road's end lie along the way, in their order.
TEST_F(DungeonFinds, PagesLieInTheirOrder) {
    static constexpr int kLastStreet = 5;
    BtAtraListMake(kLastStreet);
    int before = -1;
    for (int floor = 1; floor <= GetDungeonRow(kLastStreet).floors; floor++) {
        int list[CDngStatusData::kPieceSlots];
        const int count = BtAtraFloorCyoice(kLastStreet, floor - 1, list);
        // Eighteen floors with three, five with one, floor 24 with three and floor 25 with none
        // make 62, the total the town test expects for this dungeon.
        EXPECT_EQ(count, floor == 25 ? 0 : floor >= 19 && floor <= 23 ? 1 : 3) << "floor " << floor;
        for (int i = 0; i < count; i++) {
            const int piece = party.piece[kLastStreet][list[i]].number;
            // Equal numbers may follow each other, and numbers may be left out.
            EXPECT_GE(piece, before) << "floor " << floor;
            before = piece;
        }
    }
    EXPECT_EQ(party.piece[kLastStreet][0].number, 0);
    EXPECT_EQ(before, 68);
}

TEST_F(DungeonFinds, SomeLieNoDeeperThanTheirRowSays) {
    constexpr int kDeals = 50, kCellars = 0;
    const auto& soon = GetDungeonRow(kCellars).soon;
    for (int deal = 0; deal < kDeals; deal++) {
        SaveData->Initialize();
        BtAtraListMake(kCellars);
        std::map<int, int> first;
        for (int floor = 0; floor < GetDungeonRow(kCellars).floors; floor++) {
            int list[CDngStatusData::kPieceSlots];
            const int count = BtAtraFloorCyoice(kCellars, floor, list);
            // emplace keeps an existing entry, and floors are visited downwards, so the shallowest
            // floor of each piece remains.
            for (int i = 0; i < count; i++) first.emplace(party.piece[kCellars][list[i]].number, floor);
        }
        // The found floor counts from 0 and the row's from 1: a limit of 3 allows 0, 1 and 2. A
        // piece that was never dealt makes at() throw, which fails the test.
        for (const auto& [piece, floor] : soon) EXPECT_LT(first.at(piece), floor) << piece;
    }
}

// Whoever takes all that lies in a dungeon can build its town, and has nothing twice.
TEST_F(DungeonFinds, ATownCanBeBuiltOfWhatLiesBelowIt) {
    static constexpr int kPieces[] = {78, 87, 71, 65, 56, 62};
    for (int town = 0; town < kTowns; town++) {
        SCOPED_TRACE(town);
        BtAtraListMake(town);
        // Dealing again must add nothing, or the total below would exceed kPieces.
        BtAtraListMake(town);  // the next visit
        std::map<int, int> found;
        int taken = 0;
        for (int floor = 0; floor < GetDungeonRow(town).floors; floor++) {
            int list[CDngStatusData::kPieceSlots];
            const int count = BtAtraFloorCyoice(town, floor, list);
            EXPECT_EQ(count, party.GetMaxAtraNum(town, floor));
            for (int i = 0; i < count; i++) {
                found[party.piece[town][list[i]].number]++;
                party.GetAtraData(town, floor, list[i]);
            }
            EXPECT_EQ(party.GetAtraNum(town, floor), count);
            taken += count;
        }
        EXPECT_EQ(taken, kPieces[town]);
        for (int kind = 0; kind < kPartKinds; kind++) {
            const EDITPARTS_DATA& part = *GetEditAtraPartsData(town, kind);
            // Parts with a lot lie in bundles of five, so a count of 20 means four pieces. Others
            // lie there once if they are needed at all.
            EXPECT_EQ(found[kind], part.lot > 0 ? part.count / 5 : part.count > 0 ? 1 : 0);
            for (const EDITPARTS_ELEMENT& element : part.element) {
                if (element.id < 0) continue;
                // Each element uses up one found chip, so two parts that need the same chip need
                // two of them.
                EXPECT_GT(found[kFirstChip + element.id]--, 0) << "part " << kind;
            }
        }
    }
    EXPECT_EQ(party.piece[0][5].floor, 8);  // the boy who hides
}

TEST_F(DungeonFinds, BoxesHoldWhatTheyAreMadeFor) {
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) {
        for (int i = 0; i < 400; i++) {
            const int floor = i % GetDungeonRow(dungeon).floors;
            const int small = PresetSmallItemNo_Get(dungeon, floor, i & 1, 1);
            EXPECT_TRUE(IsAttachmentNumber(small) || GetItemModelName(small)) << small;
            EXPECT_NE(GetAttachData(small) || GetItemData(small), false);
            const int large = PresetSmallItemNo_Get(dungeon, floor, i & 1, 0);
            // Stops here on an unknown number, before its message is looked up.
            ASSERT_NE(GetWeaponData(large), nullptr) << large;
            EXPECT_GT(GetWeaponMsgNo2(large), 0);
        }
    }
    EXPECT_EQ(PresetSmallItemNo_Get(0, 10, 0, 0), Item::HopKnife);
    EXPECT_EQ(PresetSmallItemNo_Get(7, 0, 0, 1), -1);
}

// The coat swaps as often as one comes by.
TEST_F(DungeonFinds, TheCoatMakesNobodyRich) {
    for (int i = 0; i < 400; i++) {
        party.floor = i & 1 ? 12 : 7;
        int wanted = 0, given = 0;
        GetPieroItem(i % kDungeons, 0, &wanted, &given);
        ASSERT_TRUE(IsItemNumber(wanted));
        // What the swap brings when sold must not exceed what the wanted item costs to buy.
        EXPECT_LE(CalItemMoney(given, 1), CalItemMoney(wanted, 0)) << given << " for " << wanted;
    }
}

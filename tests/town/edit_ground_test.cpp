#include "town/ground/edit_ground.h"

#include <gtest/gtest.h>

#include "core/map_numbers.h"
#include "core/numbers.h"
#include "support/layouts.h"
#include "support/town_wishes.h"

// Each town's layout is such that nobody has a wish left.
TEST(EditGround, LayoutsMeetAllWishesOfTheirTown) {
    for (int town = 0; town < kStoryTowns; town++) {
        SCOPED_TRACE(town);
        PlannedTown planned(town);
        planned.ground->Load(planned.Layout());
        EXPECT_EQ(OpenWishes(*planned.ground), "");

        // A house that isn't whole has no wish, however it stands.
        EditPartsInfo.parts[0].elem[0].done = 0;
        planned.ground->RequestCheck();
        EXPECT_EQ(EditPartsInfo.GetRequest(0), 0);
    }
}

// The wish of a house that is carried to another place, or turned, is open again.
TEST(EditGround, WishesArePickyAboutPlaces) {
    // clang-format off
    static constexpr struct { int town, kind, area, x, z, turns; } kElsewhere[] = {
        {0, 0, 0, 9, 2, -1}, {0, 1, 0, 12, 6, 0}, {0, 2, 0, 11, 8, 0}, {0, 3, 0, 5, 2, -1}, {0, 4, 0, 7, 9, 0},
        {0, 5, 0, 6, 8, 0}, {0, 6, 0, 6, 4, 0}, {0, 7, 0, 7, 9, 0},
        {1, 0, 0, 1, 1, 0}, {1, 1, 2, 1, 2, 0}, {1, 2, 0, 7, 6, 0}, {1, 3, 0, 2, 2, 0}, {1, 4, 2, 6, 4, 0},
        {1, 5, 1, 2, 1, 0}, {1, 6, 1, 7, 5, 0}, {1, 7, 0, 4, 2, 0}, {1, 14, 1, 10, 1, 0},
        {2, 0, 2, 2, 7, 0}, {2, 1, 1, 4, 5, 0}, {2, 2, 2, 5, 0, 0}, {2, 3, 1, 8, 4, 0}, {2, 4, 2, 5, 2, 0},
        {2, 5, 2, 8, 1, -1}, {2, 6, 2, 6, 5, 0}, {2, 7, 1, 1, 4, 0}, {2, 8, 2, 1, 2, 0}, {2, 9, 2, 4, 3, 0},
        {3, 0, 0, 6, 1, -1}, {3, 1, 0, 12, 7, -1}, {3, 2, 0, 8, 1, -1}, {3, 3, 0, 8, 10, 2}, {3, 4, 0, 12, 5, 0},
        {3, 5, 0, 3, 4, 0}, {3, 6, 0, 1, 1, 1}, {3, 7, 0, 14, 1, -1}, {3, 10, 0, 4, 9, -1},
        {4, 0, 0, 4, 1, 2}, {4, 1, 0, 1, 5, 2}, {4, 2, 0, 7, 5, 2}, {4, 3, 0, 1, 1, 0}, {4, 4, 0, 7, 1, 0},
        {4, 5, 0, 1, 4, -1}, {4, 6, 0, 7, 4, -1}, {4, 8, 0, 4, 5, 2}, {4, 9, 0, 1, 6, 0}, {4, 10, 0, 4, 6, 2},
        {4, 11, 0, 1, 7, 0}, {4, 12, 0, 4, 7, 2},
    };
    // clang-format on
    for (const auto& [town, kind, area, x, z, turns] : kElsewhere) {
        SCOPED_TRACE(testing::Message() << "town " << town << ", kind " << kind);
        PlannedTown planned(town);
        CEditGround& ground = *planned.ground;
        ground.Load(planned.Layout());
        const auto* house = std::ranges::find(ground.parts, kind, &CMapParts::catalogue_kind);
        int removed, rot;
        ASSERT_GE(ground.DeleteMapParts(&removed, &rot, house->GetPosition()), 0);
        Vector place = planned.areas[area].GetPos(x, 0, z);
        place.x++, place.z++;
        ASSERT_GE(ground.SetMapParts(kind, place, turns), 0);
        ground.RequestCheck();
        EXPECT_EQ(EditPartsInfo.GetRequest(kind), 0);
    }
}

// Where the river comes in and goes out, it takes bridges, but no rafts, and can't be taken away.
TEST(EditGround, TheRiverStaysWhereItCrossesTheBorder) {
    enum Kind { kRaft = 11, kBridge = 17 };
    struct Crossing {
        int area, x, z;
    };
    PlannedTown town(1);
    CEditGround& ground = *town.ground;
    ground.Load(town.Layout());
    EditPartsInfo.parts[kRaft].placed = EditPartsInfo.parts[kBridge].placed = 0;
    for (const auto& [area, x, z] : {Crossing{0, 5, 0}, {0, 2, 7}, {1, 3, 5}, {1, 11, 3}, {2, 4, 0}, {2, 3, 7}}) {
        SCOPED_TRACE(testing::Message() << area << ": " << x << ' ' << z);
        Vector place = town.areas[area].GetPos(x, 0, z);
        place.x++, place.z++;
        int kind, rot;
        EXPECT_EQ(ground.SetMapParts(kRaft, place, 0), -1);
        ASSERT_GE(ground.SetMapParts(kBridge, place, 0), 0);
        ASSERT_GE(ground.DeleteMapParts(&kind, &rot, place), 0);
        EXPECT_EQ(kind, kBridge);
        EXPECT_EQ(ground.DeleteMapParts(&kind, &rot, place), -1);
    }
}

namespace {

// Nothing stands on Tavoraki's middle terrace yet.
struct EmptyTerrace {
    enum Kind { kPottery = 2, kYard = 8 };

    EmptyTerrace() { ground.Clear(); }
    Vector Cell(int x, int z) const {
        const Vector corner = town.areas[1].GetPos(x, 0, z);
        return {corner.x + 1, corner.y, corner.z + 1, 1};
    }

    PlannedTown town{1};
    CEditGround& ground = *town.ground;
};

}  // namespace

// Half on a raised yard it would hang in the air, and who lives there would stand where nobody gets to.
TEST(EditGround, EverythingStandsOnLevelGround) {
    using enum EmptyTerrace::Kind;
    const EmptyTerrace terrace;
    CEditGround& ground = terrace.ground;
    ASSERT_GE(ground.SetMapParts(kYard, terrace.Cell(3, 2), 0), 0);
    static constexpr struct {
        int kind, x, z;
        PlaceObstacle obstacle;
    } kPlaces[] = {
        {kPottery, 3, 2, kNoObstacle},  // on it
        {kPottery, 6, 2, kNoObstacle},  // beside it
        {kPottery, 4, 2, kUnevenGround}, {kPottery, 3, 1, kUnevenGround}, {kYard, 4, 2, kUnevenGround},
    };
    for (const auto& [kind, x, z, obstacle] : kPlaces)
        EXPECT_EQ(ground.CheckPlace(kind, terrace.Cell(x, z), 0).obstacle, obstacle) << kind << ": " << x << ' ' << z;
    EXPECT_GE(ground.SetMapParts(kPottery, terrace.Cell(4, 2), 0), 0) << "a kept town stays as it was built";
}

// Whoever lives across two raised yards keeps both. Alone on one, the house sinks with it.
TEST(EditGround, AYardStaysUnderHalfAHouse) {
    using enum EmptyTerrace::Kind;
    const EmptyTerrace terrace;
    CEditGround& ground = terrace.ground;
    const Vector stairs[] = {terrace.Cell(2, 3), terrace.Cell(4, 3)};
    for (const int x : {3, 5}) ASSERT_GE(ground.SetMapParts(kYard, terrace.Cell(x, 2), 0), 0);
    int kind, rot;
    for (const bool isAcross : {true, false}) {
        const Vector place = terrace.Cell(isAcross ? 4 : 3, 2);
        ASSERT_EQ(ground.CheckPlace(kPottery, place, 0).obstacle, kNoObstacle);
        const int house = ground.SetMapParts(kPottery, place, 0);
        for (const Vector& yard : stairs) EXPECT_EQ(ground.CheckRemoval(yard).slot, isAcross ? house : -1);
        EXPECT_EQ(ground.DeleteMapParts(&kind, &rot, stairs[0]) < 0, isAcross);
        ASSERT_GE(ground.DeleteMapParts(&kind, &rot, place), 0);
        EXPECT_EQ(kind, kPottery);
    }
}

namespace {

// A point in a cell that the part covers. Its middle may be ground that it has raised. 0: it covers none.
int FindCell(const PlannedTown& town, int slot, Vector& out) {
    for (const CEditArea& area : town.areas) {
        for (int cell = 0; cell < area.GetWidth() * area.GetHeight(); cell++) {
            const int x = cell % area.GetWidth();
            const int z = cell / area.GetWidth();
            if (area.GetPartsID(x, z) != slot) continue;
            out = area.GetPos(x, 0, z);
            out.x += 1;
            out.z += 1;
            return 1;
        }
    }
    return 0;
}

// What is counted as placed stands there, and the cells know it.
void CheckTown(PlannedTown& town) {
    int placed[kPartKinds] = {};
    CEditGround& ground = *town.ground;
    for (int slot = 0; slot < CEditGround::kParts; slot++) {
        const CMapParts& part = ground.parts[slot];
        if (part.number < 0) continue;
        placed[part.catalogue_kind]++;
        // Under a bridge there still is the river.
        const auto river = std::ranges::find(town.plan.kinds, static_cast<int>(kGroundRiver), &KindShape::groundType);
        if (part.ground_type == kGroundBridge || part.ground_type == kGroundOnRiver) placed[river->kind]++;
        Vector cell;
        ASSERT_TRUE(FindCell(town, slot, cell)) << "kind " << part.catalogue_kind;
    }
    for (const KindShape& kind : town.plan.kinds) {
        const EDITPARTS_INFO& info = *EditPartsInfo.GetPartsInfo(kind.kind);
        const bool isFixedRiver = ground.mapNo == 1 && kind.groundType == kGroundRiver;  // those cost nothing
        ASSERT_EQ(info.placed + (isFixedRiver ? 6 : 0), placed[kind.kind]) << "kind " << kind.kind;
        ASSERT_LE(info.placed, info.count);
    }
}

}  // namespace

TEST(EditGround, RandomBuildingAndRemovingAddsUp) {
    for (int town = 0; town < kStoryTowns; town++) {
        SCOPED_TRACE(town);
        PlannedTown planned(town);
        CEditGround& ground = *planned.ground;
        GameSrand(static_cast<uint32_t>(town + 1));
        const auto somewhere = [&] {
            const int area = RandomBelow(static_cast<int>(planned.plan.areas.size()));
            const auto [w, h] = planned.plan.sizes[static_cast<size_t>(area)];
            Vector point = planned.areas[area].GetPos(RandomBelow(w), 0, RandomBelow(h));
            point.x += 1;
            point.z += 1;
            return point;
        };
        for (int layout = 0; layout < 200; layout++) {
            for (int i = 0; i < 80; i++) {
                const KindShape& kind =
                    planned.plan.kinds[static_cast<size_t>(RandomBelow(static_cast<int>(planned.plan.kinds.size())))];
                ground.SetMapParts(kind.kind, somewhere(), RandomBelow(4) - 1);
                int removedKind, rot;
                if (i % 3 == 0) ground.DeleteMapParts(&removedKind, &rot, somewhere());
            }
            CheckTown(planned);
            if (testing::Test::HasFatalFailure()) return;

            // Saved and built again, it is the same town.
            int count;
            const int before =
                static_cast<int>(std::ranges::count_if(ground.parts, [](auto& p) { return p.number >= 0; }));
            ground.Save(town, SaveData);
            SaveData->GetParts(town, &count);
            EXPECT_EQ(count, before);
            ground.Load(town, SaveData);
            CheckTown(planned);
            EXPECT_EQ(std::ranges::count_if(ground.parts, [](auto& p) { return p.number >= 0; }), before);

            // Taken away part by part, nothing of it is left. Yards that held half of something go in the second round.
            for (int i = 0; i < 2 * CEditGround::kParts; i++) {
                const int slot = i % CEditGround::kParts;
                int kind, rot;
                Vector cell;
                // Under a bridge there is a river.
                for (int times = 0; times < 2 && FindCell(planned, slot, cell); times++)
                    ground.DeleteMapParts(&kind, &rot, cell);
            }
            for (const EDITPARTS_INFO& info : EditPartsInfo.parts) EXPECT_EQ(info.placed, 0) << info.kind;
            for (size_t i = 0; i < planned.plan.areas.size(); i++) {
                const auto [w, h] = planned.plan.sizes[i];
                for (int cell = 0; cell < w * h; cell++) {
                    EXPECT_EQ(planned.areas[i].GetAlt_i(cell % w, cell / w), 0);
                    const bool isFree = planned.areas[i].GetPartsID(cell % w, cell / w) < 0;
                    EXPECT_TRUE(isFree || town == 1);  // there some of the river always stays
                }
            }
            if (testing::Test::HasFailure()) return;
        }
    }
}

TEST(EditGround, BridgesTakeTheWayOfTheirRiver) {
    PlannedTown town(0);
    CEditGround& ground = *town.ground;
    const auto at = [](int x, int z) {
        return Vector{static_cast<float>(x) * 100 + 1, 0, static_cast<float>(z) * 100 + 1, 1};
    };
    EXPECT_EQ(ground.SetMapParts(16, at(4, 4), 0), -1);  // no river there
    for (int x = 3; x < 7; x++) ASSERT_GE(ground.SetMapParts(15, at(x, 4), 0), 0);
    EXPECT_EQ(ground.SetMapParts(16, at(3, 4), 0), -1);  // not at its end
    const int slot = ground.SetMapParts(16, at(4, 4), 0);
    ASSERT_GE(slot, 0);
    EXPECT_EQ(ground.parts[slot].number, kRiverBridge);
    EXPECT_EQ(ground.parts[slot].GetRotY(), 1);
    EXPECT_EQ(EditPartsInfo.parts[15].placed, 4);
    EXPECT_EQ(EditPartsInfo.parts[16].placed, 1);

    // A river that joins it takes the bridge away.
    EXPECT_EQ(ground.SetMapParts(15, at(4, 5), 0), -1);
    int kind, rot;
    EXPECT_EQ(ground.DeleteMapParts(&kind, &rot, at(4, 4)), slot);
    EXPECT_EQ(kind, 16);
    EXPECT_EQ(ground.parts[slot].number, kRiverStraight);
    ASSERT_GE(ground.SetMapParts(15, at(4, 5), 0), 0);
    EXPECT_EQ(ground.parts[slot].number, 2);  // three ways

    // Houses push roads aside, and nothing else.
    ASSERT_GE(ground.SetMapParts(14, at(10, 2), 0), 0);
    ASSERT_GE(ground.SetMapParts(0, at(10, 2), 0), 0);
    EXPECT_EQ(EditPartsInfo.parts[14].placed, 0);
    EXPECT_EQ(ground.SetMapParts(2, at(11, 3), 0), -1);
    EXPECT_EQ(ground.SetMapParts(0, at(2, 9), 0), -1);  // there is only one
}

TEST(EditGround, DamagedLayoutsEndWhereTheyAreDamaged) {
    PlannedTown town(0);
    ByteVector layout = town.Layout();
    const auto count = [&] {
        return std::ranges::count_if(town.ground->parts, [](const CMapParts& part) { return part.number >= 0; });
    };
    town.ground->Load(layout);
    const auto all = count();
    EXPECT_GT(all, 50);
    layout.resize(8 + 16 * 5 + 7);
    town.ground->Load(layout);
    EXPECT_EQ(count(), 5);
    layout[8 + 16 * 2] = std::byte{99};  // no such kind
    town.ground->Load(layout);
    EXPECT_EQ(count(), 2);
}

// However often a record says that a house was turned, it can be taken away.
TEST(EditGround, OddTurnsAreQuarterTurns) {
    PlannedTown town(0);
    for (const int16_t turns : {3, 7, -1000}) {
        int places, kind, rot;
        SV_PLACED_PARTS* const saved = SaveData->GetParts(0, &places);
        saved[0] = {0, turns, 500, 0, 500};
        saved[1].kind = -1;
        town.ground->Load(0, SaveData);
        EXPECT_GE(town.ground->DeleteMapParts(&kind, &rot, {501, 0, 501, 1}), 0) << turns;
    }
}

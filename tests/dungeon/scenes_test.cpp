// The scenes of finds, as a player sees them.

#include <gtest/gtest.h>

#include <algorithm>

#include "dungeon/pickup_scenes.h"
#include "party/dungeon_finds.h"
#include "party/item_tables.h"
#include "support/dungeon_run.h"
#include "support/picture_strip.h"

namespace {

// Held for two frames and let go for one: a second Press right after the first then counts as a
// new push and not as the same one held on.
void Press(DungeonRun& run, int button) {
    SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
    run.Frames(2);
    SetPadInput(0, {});
    run.Frame();
}

class Finds : public testing::Test {
protected:
    // The place lies one cell in from the corner of the first room. The floor is cleared, so that
    // what a test sets down is all there is to find, and the forty frames go by undrawn.
    Finds() {
        const MAP_ROOM& room = NowDngMap->layout.rooms[0];
        place = CellCentre(room.x + 1, room.y + 1);
        NowDngMap->ClearContents();
        Session.BtAllDrawFlag = 0;
        run.Frames(40);
    }

    // A picture each so many frames. Drawing takes long: what lies between isn't drawn.
    void Take(PictureStrip& pictures, int every, int count) {
        // The last two frames before a picture are drawn: with every = 12 that is ten undrawn and
        // two drawn, and a count of 8 takes 96 frames. So every must be at least 2. Drawing stays
        // on when the loop ends.
        for (int i = 0; i < count; i++) {
            Session.BtAllDrawFlag = 0;
            run.Frames(every - 2);
            Session.BtAllDrawFlag = 1;
            run.Frames(2);
            pictures.Add();
        }
    }
    // Until the scene waits; then Cross.
    void Watch(const char* name, int every, int count) {
        // The scene must have been started before. For 12 and 8 it has 96 frames until Cross,
        // three for the press and 36 more to end in; if it still runs then, the check of inScene
        // fails.
        PictureStrip pictures(640, 448, 4);
        Take(pictures, every, count);
        Press(run, kPadCross);
        Take(pictures, 9, 4);
        pictures.Save(name);
        EXPECT_EQ(BtActStatus.inScene, 0);
    }

    DungeonRun run;
    Vector place;
};

TEST_F(Finds, BoxesOpen) {
    NowDngMap->SetTreasureBox(place, Item::HopKnife, MAP_ITEM_BOX::kLarge);
    CharaMain.SetPosition(place.x, 0, place.z + 12);
    run.Frame();
    Press(run, kPadCross);
    Watch("scene_large_box", 12, 8);
    EXPECT_EQ(UserStatus->weapon[0][1].number, Item::HopKnife);

    // The opened box goes first, since the second one is set down in the same place.
    NowDngMap->ClearContents();
    NowDngMap->SetTreasureBox(place, Item::MintWater, MAP_ITEM_BOX::kSmall);
    CharaMain.SetPosition(place.x, 0, place.z + 10);
    run.Frame();
    Press(run, kPadCross);
    Watch("scene_small_box", 12, 8);
    // The search gives an index, and 0 is a valid one.
    EXPECT_GE(UserStatus->SearchItemIndexNo(Item::MintWater), 0);
}

TEST_F(Finds, NoSceneBeginsWhereTheLastOneEnded) {
    constexpr Vector kFarAway{-4000, 20, -4000, 1};
    NowDngMap->SetTreasureBox(place, Item::MintWater, MAP_ITEM_BOX::kSmall);
    CharaMain.SetPosition(place.x, 0, place.z + 10);
    run.Frames(60);
    // The scene's camera is left far off on purpose. If the scene took over that position, the
    // distance at the end would be far above 200.
    SubCamera.SetPos(kFarAway);
    Press(run, kPadCross);
    for (int i = 0; NowCamera != &SubCamera && i < 60; i++) run.Frame();
    ASSERT_EQ(NowCamera, &SubCamera);
    EXPECT_LT(DistVector(SubCamera.pos, place), 200);
}

TEST_F(Finds, APieceRisesOutOfItsBall) {
    int32_t pieces[CDngStatusData::kPieceSlots];
    // At least one piece must be left for this floor, or pieces[0] would hold nothing that was
    // written.
    ASSERT_GT(BtAtraFloorCyoice(0, 0, pieces), 0);
    NowDngMap->SetAtraBoll(place, pieces[0]);
    CharaMain.SetPosition(place.x, 0, place.z + 8);
    run.Frame();
    // Nothing is pressed to begin this one: it is enough to stand by the ball. Cross comes after
    // 20 * 10 = 200 frames.
    Watch("scene_piece", 20, 10);  // its name can be read for a moment
}

TEST_F(Finds, WaterSplashes) {
    // A cell without a part has a negative number, which must not be used as an index.
    const auto isPump = [](const MAPPARTS& cell) { return cell.part >= 0 && NowDngMap->parts[cell.part].water; };
    auto* pump = std::ranges::find_if(NowDngMap->cells, isPump);
    if (pump == std::end(NowDngMap->cells)) {  // this floor has none yet
        pump = NowDngMap->CellAt(place);
        *pump = {.part = kPump};
    }
    // The cells lie row after row: index kFloorSide + 2 is column 2 of row 1.
    const auto index = static_cast<int>(pump - NowDngMap->cells);
    const Vector centre = CellCentre(index % kFloorSide, index / kFloorSide);
    CharaMain.SetPosition(centre.x, 14, centre.z + 10);
    MainCamera.SetAngleSoon(0);
    run.Frames(8);
    PictureStrip pictures(640, 448, 4);
    Take(pictures, 6, 8);
    pictures.Save("splash");
}

TEST_F(Finds, KeysAreHeldUpAndAThreadLeadsOut) {
    CharaMain.SetPosition(place);
    run.Frame();
    BtGetGateKey_Init(NowDngMap->gateKeyNo);
    Watch("scene_key", 12, 8);

    BtEscape_Init();
    PictureStrip pictures(640, 448, 4);
    Take(pictures, 15, 8);
    pictures.Save("scene_escape");
    // With the 120 frames of the pictures this makes 140, by which time the run must have ended
    // with a result. Watch doesn't fit here, as no Cross is needed.
    run.Frames(20);
    EXPECT_NE(run.result, 0);
}

}  // namespace

// An evening at the pond, in a town that the development menu has built: Old Brannock lends his rod, one fish gets
// away, another doesn't, and its points buy something.

#include <gtest/gtest.h>

#include <algorithm>

#include "fishing/fishing.h"
#include "party/day_time.h"
#include "party/item_tables.h"
#include "party/save_data.h"
#include "runs/developer.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/town_mode.h"
#include "town/town_world.h"

// The values are how often AnswerBrannock presses down before it confirms, so they have to follow
// the order of his list.
enum Answer { kCasts = 0, kHasPoints = 1, kAsksForRecords = 2 };

// People come out once their house has been celebrated.
static Play VisitHouse(int kind) {
    const Vector at = TownWorld.pEditGround->GetPartsObject(kind)->GetPosition();
    co_await WalkTo(at.x, at.z, 55);
    co_await Wait(60);
    // Without the feast Brannock wouldn't be out. Better to end here than to look for him in vain.
    if (!EditPartsInfo.GetCompEvent(kind)) GiveUp("nobody celebrates");
}

static Play AskBrannock() {
    co_await TalkTo("p06a");
    co_await Wait(60);
    co_await Press(kPadCross);  // do they bite?
    co_await Wait(30);
}

static Play AnswerBrannock(int answer) {
    co_await AskBrannock();
    co_await Press(kPadCross);  // all of his questions at once
    co_await Wait(60);
    Show("question");
    co_await Press(kPadDown, answer);
    co_await Press(kPadCross);
}

static Play PutOnWorm() {
    co_await Press(kPadSquare);
    co_await Wait(90);
    const auto& bag = Party().pack.number;
    const auto worm = std::ranges::find(bag, Item::WickWorm);
    // The cursor passes over empty places, so only real items before the worm are counted: tea,
    // nothing, bread, worm makes two steps. Without a worm it runs through the whole bag, and the
    // look at the hook below ends the run.
    co_await Press(kPadRight, static_cast<int>(std::count_if(std::begin(bag), worm, IsItemNumber)));
    co_await Wait(20);
    Show("bait");
    co_await Press(kPadCross);
    co_await Until([] { return TownMode.GameMode == kTownFishing; }, "the pond");
    if (FishingGetEsaItemNo() != Item::WickWorm) GiveUp("no worm on the hook");
    co_await Wait(60);
}

static Play WaitFor(FishStatus status) {
    // Waits for exactly this status: a nibble doesn't end the wait for a bite.
    co_await Until([status] { return FishingFishStatus(nullptr) == status; }, "a fish", 36000);
}

static Play CatchFish() {
    // Called once for each fish, and the hook may be bare after the last one.
    if (FishingGetEsaItemNo() < 0) co_await PutOnWorm();
    co_await Press(kPadCross);
    co_await WaitFor(kFishBites);
    co_await Wait(8);
    Show("bite");
    co_await Press(kPadCross);
    co_await Wait(60);
    Show("fight");
    // Points add up over the evening, so a catch shows only as a rise above what was there before.
    const int before = SaveData->fishingPoint;
    co_await Until([before] { return SaveData->fishingPoint > before; }, "a catch");
    co_await Wait(200);
    Show("catch");
    co_await Press(kPadCross);
    co_await Wait(240);
    Show("puts-away");
}

static Play GoFishing() {
    constexpr int kCheapest = 5;  // points
    constexpr int kBoatHut = 3;
    co_await BeginInBuiltTown();
    LookAway(true);
    co_await SeeScene();
    co_await StayUntil(kPeriodEvening);
    // Harl has kept him at the bakery. Between the houses, or each would have its feast now.
    co_await WalkTo(1150, 650);
    co_await WalkTo(550, 650);
    co_await WalkTo(480, 400);
    co_await VisitHouse(kBoatHut);

    LookAway(false);
    co_await Wait(10);
    co_await AskBrannock();
    Show("brannock");
    co_await SeeScene();
    co_await AnswerBrannock(kCasts);
    co_await Until([] { return TownMode.GameMode == kTownFishing; }, "the pond");
    co_await Wait(120);
    Show("pond");
    // The first cast goes out before any worm is put on; the bait follows once the line is back.
    co_await Press(kPadCross);
    co_await Wait(620);
    Show("empty-hook");
    co_await Press(kPadCross);
    co_await Wait(150);
    co_await PutOnWorm();

    // Too early.
    co_await Press(kPadCross);
    co_await Wait(105);
    Show("cast");
    co_await Wait(200);
    Show("waits");
    co_await WaitFor(kFishNibbles);
    co_await Wait(4);
    Show("nibble");
    co_await Press(kPadCross);
    co_await Wait(50);
    Show("lost");
    co_await Wait(200);
    // Pulling at the nibble has to cost him the fish, where CatchFish waits for the bite. Still
    // having 0 points also makes sure that the loop below catches at least one.
    EXPECT_EQ(SaveData->fishingPoint, 0);

    while (SaveData->fishingPoint < kCheapest) co_await CatchFish();
    // May be more than the price, as a fish can bring several points: two of 3 make 6, and 1 must
    // be left after the purchase.
    const int points = SaveData->fishingPoint;
    co_await PressUntil(kPadCircle, WalksInTown, "the way home");
    co_await Wait(60);
    Show("home");

    co_await AnswerBrannock(kHasPoints);
    co_await Wait(120);
    Show("counter");
    co_await Press(kPadCross);
    co_await Press(kPadUp);
    co_await Wait(20);
    Show("trade");
    co_await Press(kPadCross);
    co_await Press(kPadCircle);
    co_await SeeScene();
    EXPECT_EQ(SaveData->fishingPoint, points - kCheapest);
    // An index into the bag, negative if the tea isn't there. Together with the points this shows
    // that he paid and also got it.
    EXPECT_GE(SaveData->GetDngStatus()->SearchItemIndexNo(Item::SorrelTea), 0);

    co_await AnswerBrannock(kAsksForRecords);
    co_await Wait(120);
    Show("records");
    co_await Press(kPadCircle);
    co_await SeeScene();
}

TEST(Run, Fishing) { PlayGame("fishing", GoFishing); }

// Outside the towns a rod leans by the water. Fish reach the bait there, too, and whoever has enough can walk away.
struct Water {
    int map;  // its place in the development menu
    float x, z;
    // Where he stops first. From there he heads for x, z until the game takes the walking from
    // him.
    float beforeX, beforeZ;
    int bait;
};

static Play FishAt(Water water) {
    constexpr int kSmallPlaces = 2;
    LookAway(true);
    co_await Wait(60);
    co_await Press(kPadDown, kSmallPlaces);
    co_await Press(kPadRight, water.map);
    co_await Press(kPadCircle);
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "the place");
    co_await SeeScene();
    SaveData->GetDngStatus()->GetItem(water.bait, 0);
    co_await WalkTo(water.beforeX, water.beforeZ);
    while (WalksInTown()) co_await NextFrame{TowardInTown(water.x, water.z)};
    co_await PressUntil(
        kPadCross, [] { return TownMode.GameMode == kTownFishing; }, "a rod");
    co_await Wait(60);
    co_await Press(kPadSquare);
    co_await Wait(90);
    // Tries one item after another: cross on this one, then a step to the right. It takes both
    // signs to end, since bait on the hook isn't enough while the bag is still open.
    while (TownMode.GameMode != kTownFishing || FishingGetEsaItemNo() < 0) {  // behind the rod
        co_await Press(kPadCross);
        co_await Press(kPadRight);
        co_await Wait(30);
    }
    co_await Press(kPadCross);
    // A nibble is enough to show that fish find the bait here; no catch is needed, so he pulls at
    // once.
    co_await WaitFor(kFishNibbles);
    co_await Press(kPadCross);
    co_await Wait(300);
    co_await PressUntil(kPadCircle, WalksInTown, "the way from the water");
    co_await Wait(60);
    // Asked a second after he got free: if the water took hold of him again where he stands, he
    // could never leave.
    EXPECT_TRUE(WalksInTown()) << "the water asks again";
}

TEST(Run, FishingInTheClayPit) {
    // From z = 400 he walks straight to the water at z = 200, with x unchanged.
    PlayGame("clay-pit", [] { return FishAt({12, -292, 200, -292, 400, Item::Cricket}); });
}
TEST(Run, FishingAboveTheLock) {
    // Here the approach runs along x, from 100 to -60, with z unchanged.
    PlayGame("lock", [] { return FishAt({31, -60, -280, 100, -280, Item::RiverShrimp}); });
}

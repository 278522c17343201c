// Quessa's story, from the way there to the roads that its farewell opens. What lies below is found at once, as
// developers do it; all scenes come by themselves.

#include <gtest/gtest.h>

#include <cmath>
#include <iterator>

#include "event/event_local.h"
#include "graphics/vecmath.h"
#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/save_data.h"
#include "runs/chapters.h"
#include "runs/dungeon_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/town_menus.h"

namespace {

enum Map { kQuessa = 3, kRorezo = 4, kBrickfield = 23, kLockHouse = 42 };
enum Scene { kArrival = 1310, kTurn = 1311, kMorvikNamed = 1312, kRing = 1313, kOneWord = 1314, kFarewell = 1316 };
constexpr int kMorvikFound = 981, kRestFloor = 8;
constexpr int kWidowsHouse = 2, kBackHouse = 6, kLetterHouse = 7;

// Waits for the night, and takes the helm.
Play SailToTheSea() {
    constexpr float kLights[][2] = {{330, 2180}, {60, 2500}, {420, 2780}, {880, 2960}, {640, 3400}, {250, 3560}};
    // Right is held on the second controller, the one for development, while he can walk. Any
    // scene that interrupts is watched, and the waiting goes on until the turn has been told.
    while (!IsTold(kTurn)) {
        while (WalksInTown()) co_await NextFrame{{}, {.buttons = kPadRight}};
        if (!IsTold(kTurn)) co_await Watch("hour");
    }
    for (int frame = 1; !WalksInTown(); frame++) {
        if (frame == 6000) GiveUp("the ferry doesn't arrive");
        GlanceAt(frame, "turn");
        const CNPCharacter& ferry = EdEventInfo.npc[0];
        // Map flags 2 to 6 belong to the first five lights, and the first flag that is set chooses
        // the goal. With 2 and 3 clear and 4 set, next is 2, at 420, 2780; with all five clear it
        // is the last light.
        int next = 0;  // the last one that burns
        while (next < static_cast<int>(std::size(kLights)) - 1 && !EdGetMapFlag(next + 2)) next++;
        PadInput input{.buttons = static_cast<uint16_t>(frame % 70 < 4 ? kPadCross : 0)};
        const Vector& at = ferry.GetPosition();
        // The x distance comes first, so that 0 points along z as a rotation about y does: a light
        // straight along x lies at a quarter turn.
        const float aside =
            AngleLimit(std::atan2(kLights[next][0] - at.x, kLights[next][1] - at.z) - ferry.GetRotation().y);
        // The stick goes fully to one side, or stays in the middle within 0.1 radians, about 6
        // degrees, so that the ferry doesn't swing to and fro.
        input.lx = aside > 0.1f ? 0 : aside < -0.1f ? 255 : 128;
        co_await NextFrame{input};
    }
    LookAway(true);
}

}  // namespace

// Expects what PlayChapter prepares: the road map, the way to Quessa, and a party that lacks
// Morvik as its next member.
Play TellOfQuessa() {
    co_await TravelTo(kQuessa);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));

    co_await WalkTo(350, 1400);
    co_await MeetBelow({.x = 350, .z = 1530, .dungeon = kQuessa, .floor = kRestFloor}, kMorvikFound, "below");
    // Members are numbered from 0 in the order they join, so with Morvik the size is his number
    // plus one.
    EXPECT_EQ(SaveData->GetDngStatus()->partySize, kMorvik + 1);
    co_await GoHome();
    co_await PressUntil(
        kPadCross, [] { return IsTold(kMorvikNamed); }, "a word with Morvik");
    co_await Watch("morvik");
    co_await BuildTheTown();
    EdGetItem(Item::ShellRing, 1, 0);
    co_await Celebrate(kWidowsHouse, "widow");
    co_await PassTimeUntil(kRing, "ring");
    co_await WalkTo(800, 420);  // round the boats
    co_await WalkTo(300, 350);
    co_await Celebrate(kBackHouse, "back");
    co_await WalkTo(300, 350);
    co_await WalkTo(1000, 350);
    co_await Celebrate(kLetterHouse, "letters");
    co_await PassTimeUntil(kOneWord, "word");
    co_await SailToTheSea();
    // The same two spots as for the meeting below: 1400 is where he stood, 1530 the entrance.
    co_await BeatGreatOne(kQuessa, {350, 0, 1400, 1}, {350, 0, 1530, 1});
    co_await PassTimeUntil(kFarewell, "farewell");
    // EXPECT goes on after a failure and so names each closed road. ASSERT wouldn't compile here,
    // as it contains a plain return.
    for (const int map : {kRorezo, kBrickfield, kLockHouse}) EXPECT_GT(SaveData->VisitMap(map, 0), 0) << map;
}

// Vovazi has said farewell.
static Play PlayChapter() {
    co_await BeginNewGame();
    EdGetItem(Item::RoadMap, 1, 0);
    SaveData->VisitMap(kQuessa, 1);
    SaveData->GetDngStatus()->partySize = kMorvik;
    co_await TellOfQuessa();
}

TEST(Run, Quessa) { PlayGame("quessa-story", PlayChapter); }

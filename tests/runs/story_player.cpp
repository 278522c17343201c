/*
 * Plays through scenes, climbs, battles and journeys as coroutines that hand over one frame of
 * buttons at a time. Watch and ReadBelow count frames from 1 and pass the count to GlanceAt, which
 * switches drawing on shortly before each picture and off after it. Both switch it off once more
 * at their end, since they may stop between the two. Waits for a scene or for the way on the map
 * give up after a fixed number of tries.
 */
#include "runs/story_player.h"

#include <cstdio>
#include <random>
#include <string_view>

#include "battle/dungeon_services.h"
#include "game/mode_machine_local.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/town_player.h"
#include "screens/towns/world_map.h"
#include "town/people/villagers.h"
#include "town/town_mode.h"

bool IsTold(int flag) { return SaveData->GetGameFlag(flag) != 0; }

void GlanceAt(int frame, const std::string& name) {
    constexpr int kPicture = 120, kUntilWhole = 12;
    // Drawing begins 12 frames ahead: on at frame 108, picture 1 at frame 120, then off again.
    if (frame % kPicture == kPicture - kUntilWhole) LookAway(false);
    if (frame % kPicture != 0) return;
    Show(name + std::to_string(frame / kPicture));
    LookAway(true);
}

Play Watch(std::string name) {
    constexpr int kRead = 70;
    if (WalksInTown()) co_return;  // nothing happens
    for (int frame = 1; !WalksInTown(); frame++) {
        if (frame == 12000) GiveUp("the scene doesn't end: " + name);
        if (CorvinClimbs() && !PlayerManner.misses) co_await ClimbInOneBreath();
        co_await ThrowAwayTooMuch();
        GlanceAt(frame, name);
        // Cross or whatever the scene asks for is held for 4 frames of 70 and then let go, so each
        // press is a new one. The frames of a climb aren't counted.
        co_await NextFrame{{.buttons = static_cast<uint16_t>(frame % kRead < 4 ? ButtonInScene(frame / kRead) : 0)}};
    }
    LookAway(true);
    co_await Wait(30);
}

bool CorvinClimbs() {
    constexpr int kClimbing = 6;
    const CNPCharacter& first = EdVillager[0];
    return mode == kModeTown && std::string_view(first.name) == "p02a" && first.motionNo == kClimbing;
}

Play ClimbInOneBreath() {
    constexpr struct {
        int frame, button;
    } kRungs[] = {{106, kPadCross}, {193, kPadCross},    {268, kPadSquare}, {337, kPadCircle},
                  {400, kPadCross}, {443, kPadTriangle}, {487, kPadCross}};
    // Counts from the call, so it has to begin together with the climb. Each button is down for
    // one frame, 3 after its rung: the first at frame 109.
    for (int frame = 0; CorvinClimbs(); frame++) {
        int buttons = 0;
        for (const auto& rung : kRungs) {
            if (frame == rung.frame + 3) buttons = rung.button;
        }
        co_await NextFrame{{.buttons = static_cast<uint16_t>(buttons)}};
    }
}

// Each text is in a picture before the next one comes.
Play ReadBelow(std::string name) {
    constexpr int kRead = 120, kOver = 90;  // another may follow
    int frame = 1;
    for (int quiet = 0; mode == kModeDungeon && quiet < kOver; frame++) {
        GlanceAt(frame, name);
        // Any frame in which he can't walk sets the count back to 0; only 90 free frames in a row
        // end the reading. Cross is pressed only while the count is 0, so he doesn't act on the
        // floor.
        quiet = WalksOnFloor() ? quiet + 1 : 0;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(!quiet && frame % kRead < 4 ? kPadCross : 0)}};
    }
    LookAway(true);
}

Play FightForIt(std::string name) {
    co_await ReadBelow(name + "-before");
    const int64_t start = VBlankCount();
    co_await FightGreatOne();
    std::printf("GREAT ONE of %d: %.1f minutes\n", MapNo, static_cast<double>(VBlankCount() - start) / 3600);
    // The battle may have led out of the dungeon, and then there is no fall to look at.
    if (mode == kModeDungeon) co_await Look(name + "-falls");
    co_await ReadBelow(name + "-after");
}

Play TravelTo(int map) {
    constexpr int kWayEast = 6;  // the road leads there, past all towns
    constexpr int kMap = 4, kPatience = 300, kWays[] = {kPadRight, kPadDown, kPadUp, kPadLeft};
    // Seeded the same way each time, so the search takes the same steps in every run.
    std::minstd_rand random;
    co_await OpenCampMenu();
    co_await OpenScreen(kMap);
    co_await Wait(60);
    for (int tries = 0; MapUnderCursor() != map; tries++) {
        if (tries == kPatience) GiveUp("the map doesn't show the way");
        // Six steps to the right first, then random ones until the cursor is on the map.
        co_await Press(tries < kWayEast ? kPadRight : kWays[random() % std::size(kWays)]);
    }
    co_await Look("map");
    co_await PressUntil(
        kPadCross, [map] { return MapNo == map; }, "the end of the road");
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "a town");
}

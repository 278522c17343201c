#include "runs/story_player.h"

#include <cmath>
#include <cstdio>
#include <random>
#include <string_view>

#include "battle/dungeon_services.h"
#include "event/event_local.h"
#include "game/mode_machine_local.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/outfit.h"
#include "runs/town_player.h"
#include "screens/towns/world_map.h"
#include "town/ground/edit_ground.h"
#include "town/people/villagers.h"
#include "town/town_mode.h"
#include "town/town_world.h"

bool IsTold(int flag) { return SaveData->GetGameFlag(flag) != 0; }

void GlanceAt(int frame, const std::string& name) {
    constexpr int kPicture = 120, kUntilWhole = 12;
    if (frame % kPicture == kPicture - kUntilWhole) LookAway(false);
    if (frame % kPicture != 0) return;
    Show(name + std::to_string(frame / kPicture));
    LookAway(true);
}

Play Watch(std::string name) {
    constexpr int kRead = 70;
    for (int frame = 1; !WalksInTown(); frame++) {
        if (frame == 12000) GiveUp("the scene doesn't end: " + name);
        GlanceAt(frame, name);
        // Start says that a name is written. Outside of menus it would skip the scene.
        const int button = EventState.menu_mode != kEventMenuNone && frame / kRead % 2 ? kPadStart : kPadCross;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(frame % kRead < 4 ? button : 0)}};
    }
    LookAway(true);
    co_await Wait(30);
}

bool CorvinClimbs() {
    constexpr int kClimbing = 6;
    const CNPCharacter& first = EdVillager[0];
    return mode == kModeTown && std::string_view(first.name) == "p02a" && first.motionNo == kClimbing;
}

Play ClimbInOneBreath(const char* picture) {
    constexpr struct {
        int frame, button;
    } kRungs[] = {{106, kPadCross}, {193, kPadCross},    {268, kPadSquare}, {337, kPadCircle},
                  {400, kPadCross}, {443, kPadTriangle}, {487, kPadCross}};
    for (int frame = 0; CorvinClimbs(); frame++) {
        int buttons = 0;
        for (const auto& rung : kRungs) {
            if (frame == rung.frame + 3) buttons = rung.button;
        }
        if (frame == 300 && picture) Show(picture);
        co_await NextFrame{{.buttons = static_cast<uint16_t>(buttons)}};
    }
}

Play PassTimeUntil(int flag, std::string name) {
    for (int hours = 0; !IsTold(flag); hours++) {
        if (hours == 12) GiveUp("this never happens: " + name);
        for (int i = 0; WalksInTown(); i++) {
            if (i == 1200) GiveUp("the hour doesn't turn");
            co_await NextFrame{{}, {.buttons = kPadRight}};
        }
        co_await Watch(name);
    }
    co_await Watch(name);  // it may have come right after another
}

Play StepUpTo(int kind, std::string name) {
    const CMapParts* house = TownWorld.pEditGround->GetPartsObject(kind);
    if (!house) GiveUp("it doesn't stand: " + name);
    const Vector& at = house->GetPosition();
    const float facing = house->GetRotation().y;
    co_await WalkTo(at.x + 150 * std::sin(facing), at.z + 150 * std::cos(facing));
    // They may have come out on his way.
    for (int i = 0; WalksInTown() && !EditPartsInfo.GetCompEvent(kind); i++) {
        if (i == 600) GiveUp("nobody comes out: " + name);
        co_await NextFrame{TowardInTown(at.x, at.z)};
    }
}

Play Celebrate(int kind, std::string name) {
    if (EditPartsInfo.GetCompEvent(kind)) co_return;  // it lay on the way to another
    // Another scene may come first, when the hour turns.
    for (int tries = 0; tries < 3 && !EditPartsInfo.GetCompEvent(kind); tries++) {
        co_await StepUpTo(kind, name);
        co_await Watch(name);
    }
    if (!EditPartsInfo.GetCompEvent(kind)) GiveUp("nobody celebrates: " + name);
}

Play BuildTheTown() {
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await Press(kPadTriangle);
    co_await Wait(60);
    co_await Press(kPadCross);
    co_await Wait(60);
    co_await NextFrame{{}, {.buttons = kPadCircle}};
    co_await NextFrame{{}, {.buttons = kPadCircle | kPadCross}};
    co_await Wait(20);
    for (int menus = 0; menus < 2; menus++) {
        co_await Press(kPadCircle);
        co_await Wait(60);
    }
    co_await PressForDevelopment(kPadL1 | kPadTriangle);
    co_await Wait(60);
    LookAway(false);
    co_await Wait(20);
    Show("town");
    LookAway(true);
    co_await Press(kPadSelect);
    co_await Wait(60);
}

Play GoDownTo(WayDown way) {
    constexpr int kPage = 5, kPages = 20;
    SaveData->GetDngStatus()->deepestFloor[way.dungeon] = static_cast<int8_t>(way.floor);
    for (int i = 0; mode != kModeDungeon; i++) {
        if (i == 2400) GiveUp("the hole doesn't lead down");
        PadInput input = WalksInTown() ? TowardInTown(way.x, way.z) : PadInput{};
        if (i % 24 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    co_await Wait(120);
    co_await Press(kPadLeft, kPages);
    co_await Press(kPadUp, kPage);
    co_await Press(kPadDown, way.floor);
}

Play MeetBelow(WayDown way, int flag, std::string name) {
    constexpr int kPicture = 120, kRead = 70;
    co_await GoDownTo(way);
    LookAway(false);
    for (int frame = 0; !IsTold(flag) || !WalksOnFloor(); frame++) {
        if (frame == 6000) GiveUp("nobody is there: " + name);
        if (frame % kPicture == 0) Show(name + std::to_string(frame / kPicture));
        co_await NextFrame{{.buttons = static_cast<uint16_t>(frame % kRead < 4 ? kPadCross : 0)}};
    }
    LookAway(true);
}

bool FightsGreatOnes = Asked("GAME_GREAT_ONES") != 0;

static int FlagOfGreatOne(int dungeon) { return 900 + dungeon; }

// A scene below, each text of which is in a picture before the next one comes.
static Play ReadBelow(std::string name) {
    constexpr int kRead = 120, kOver = 90;  // another may follow
    int frame = 1;
    for (int quiet = 0; mode == kModeDungeon && quiet < kOver; frame++) {
        GlanceAt(frame, name);
        quiet = WalksOnFloor() ? quiet + 1 : 0;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(!quiet && frame % kRead < 4 ? kPadCross : 0)}};
    }
    LookAway(true);
}

static Play FightForIt(int dungeon, std::string name) {
    const auto isThere = [] { return mode == kModeDungeon && (Session.BtEventMode || WalksOnFloor()); };
    co_await PressUntil(kPadCross, isThere, "the floor of the great one");
    co_await ReadBelow(name + "-before");
    const int64_t start = VBlankCount();
    co_await FightGreatOne();
    const double minutes = static_cast<double>(VBlankCount() - start) / 3600;
    LookAway(false);
    co_await Wait(12);
    Show(name + "-falls");
    co_await ReadBelow(name + "-after");
    std::printf("GREAT ONE %d: %s after %.1f minutes\n", dungeon, IsTold(FlagOfGreatOne(dungeon)) ? "beaten" : "lost",
                minutes);
}

// Who loses is carried home, and tries again. The journey goes on all the same, and says so.
Play BeatGreatOne(int dungeon, Vector before, Vector hole) {
    if (!FightsGreatOnes) {
        SaveData->SetGameFlag(FlagOfGreatOne(dungeon), 1);
        co_return;
    }
    constexpr int kMostTries = 2;
    const std::string name = "great" + std::to_string(dungeon);
    const int floors = GetDungeonRow(dungeon).floors;
    DressFor(dungeon, floors);
    LookAfterThings = TendAll;
    for (int tries = 1; !IsTold(FlagOfGreatOne(dungeon)); tries++) {
        if (tries > kMostTries) {
            std::printf("GREAT ONE %d: let through\n", dungeon);
            SaveData->SetGameFlag(FlagOfGreatOne(dungeon), 1);
            co_return;
        }
        co_await WalkTo(before.x, before.z);
        co_await GoDownTo({.x = hole.x, .z = hole.z, .dungeon = dungeon, .floor = floors - 1});
        co_await FightForIt(dungeon, name + "-" + std::to_string(tries));
        if (mode == kModeDungeon) {
            co_await CollectAll();
            co_await GoDeeper();
        }
        if (mode == kModeDungeon) GiveUp("no way home from the great one");
        co_await Watch(name + "-home");
        TendAll();
    }
}

Play TravelTo(int map) {
    constexpr int kWayEast = 6;  // the road leads there, past all towns
    constexpr int kMap = 4, kPatience = 300, kWays[] = {kPadRight, kPadDown, kPadUp, kPadLeft};
    std::minstd_rand random;
    co_await OpenCampMenu();
    co_await OpenScreen(kMap);
    co_await Wait(60);
    for (int tries = 0; MapUnderCursor() != map; tries++) {
        if (tries == kPatience) GiveUp("the map doesn't show the way");
        co_await Press(tries < kWayEast ? kPadRight : kWays[random() % std::size(kWays)]);
    }
    LookAway(false);
    co_await Wait(20);
    Show("map");
    LookAway(true);
    co_await PressUntil(
        kPadCross, [map] { return MapNo == map; }, "the end of the road");
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "a town");
}

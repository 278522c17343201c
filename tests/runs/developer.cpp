/*
 * Plays controller input frame by frame, as coroutines, to jump to a town or a floor and to speed
 * up the clock. The routines that start from the development menu or the dungeon board count
 * presses from a known corner, so the waits before them matter: the menu has to stand before the
 * first press. The clock is turned by the second controller while the first one rests. Loops that
 * wait for the game have a limit and end in GiveUp.
 */
#include "runs/developer.h"

#include "game/mode_machine_local.h"
#include "party/save_data.h"
#include "runs/dungeon_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/town_mode.h"

Play PressForDevelopment(int buttons) {
    // The empty first pad leaves the hero alone. Four frames held and four of rest keep two calls
    // in a row apart.
    for (int i = 0; i < 4; i++) co_await NextFrame{{}, {.buttons = static_cast<uint16_t>(buttons)}};
    co_await Wait(4);
}

// Its second line has the towns, its third one all other places.
Play BeginInBuiltTown(int map, int button) {
    constexpr int kTowns = 5, kFirstOther = 11;
    co_await Wait(60);
    // map is 0 to 4, or 11 and up: 3 goes one down and three right, 13 goes two down and two
    // right.
    co_await Press(kPadDown, map < kTowns ? 1 : 2);
    co_await Press(kPadRight, map < kTowns ? map : map - kFirstOther);
    co_await Press(button);
    co_await Until([] { return mode == kModeTown && TownMode.GameMode != kTownSetUp; }, "the place");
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

Play PassHour() {
    for (int i = 0; WalksInTown(); i++) {
        if (i == 1200) GiveUp("the hour doesn't turn");
        co_await NextFrame{{}, {.buttons = kPadRight}};
    }
}

Play PassTimeUntil(int flag, std::string name) {
    // The flag is asked before each hour, so it gives up after twelve full ones. If it is set
    // already, no time passes.
    for (int hours = 0; !IsTold(flag); hours++) {
        if (hours == 12) GiveUp("this never happens: " + name);
        co_await PassHour();
        co_await Watch(name);
    }
    co_await Watch(name);  // it may have come right after another
}

Play BeginOnFloor(int dungeon, int floor) {
    constexpr int kDungeonLine = 4, kLines = 9, kDungeonsAndMore = 8, kPages = 21;
    // The board offers one floor more than the deepest one reached, so floor 1 needs 0 here.
    Party().deepestFloor[dungeon] = static_cast<int8_t>(floor - 1);
    for (int i = 0; mode != kModeDevMenu; i++) {
        if (i == 3600) GiveUp("no way to the first menu");
        // Out of a scene they don't lead: Start pauses it, and Cross then skips it.
        const int buttons = i % 30 < 4 ? kPadSelect | kPadStart : i % 30 / 4 == 4 ? kPadCross : 0;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(buttons)}};
    }
    co_await Wait(60);
    co_await Press(kPadUp, kLines);
    co_await Press(kPadDown, kDungeonLine);
    co_await Press(kPadCircle);
    co_await Wait(30);
    co_await Press(kPadLeft, kDungeonsAndMore);
    co_await Press(kPadRight, dungeon);
    co_await Press(kPadCircle);
    co_await Wait(150);
    co_await Press(kPadRight, kPages);  // the deepest one that the board offers
    co_await ChooseFloor();
}

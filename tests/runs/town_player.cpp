/*
 * Plays the town through the pad alone: coroutines read the game's state, turn it into sticks or
 * buttons, and wait for the next frame. GoWhere asks FindWayInTown for a way and hands its places
 * to WalkTo, which steers straight and sidesteps what blocks it; SeeScene takes over whenever the
 * hero is not free to walk. A walk that fails ends in GiveUp, which GoWhere and TalkTo catch in
 * order to try again. The building part expects building to have begun, and moves a cursor instead
 * of the hero.
 */
#include "runs/town_player.h"

#include <cmath>
#include <cstdio>
#include <cstring>
#include <stdexcept>

#include "event/event_local.h"
#include "event/talk.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "runs/menu_player.h"
#include "screens/towns/town_pieces_local.h"
#include "town/ground/edit_ground.h"
#include "town/interior/interior_local.h"
#include "town/map/event_points.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_local.h"
#include "town/town_mode.h"
#include "town/town_world.h"

Play BeginNewGame() {
    co_await Wait(60);
    co_await Press(kPadCircle);
    co_await PressUntil(
        kPadCross, [] { return mode == kModeOpening; }, "a new game");
    // The book, and a name. Start says that it is written; a moment later it would skip the arrival.
    while (mode == kModeOpening) {
        co_await Press(kPadStart);
        co_await Press(kPadCross);
        co_await Wait(70);
    }
    co_await PressUntil(kPadCross, WalksInTown, "the end of the arrival");
    co_await Wait(60);
}

// Free to move, outdoors or in a house. Doors, menus, scenes and building count as not walking,
// and SeeScene keeps pressing buttons until this holds.
bool WalksInTown() {
    return TownMode.GameMode == kTownWalking || (TownMode.GameMode == kTownInterior && Interior.mode == kInWalking);
}

// Turns a heading in the world into a stick as seen on the screen. The camera's own angle points
// toward the viewer, so a turn of 0 pulls the stick fully down (lx 128, ly 255), and a quarter
// turn pushes it right (255, 128).
static PadInput Push(float angle) {
    const CCamera& camera = TownMode.GameMode == kTownInterior ? Interior.MainCamera : TownWorld.MainCamera;
    const float turn = angle - camera.GetAngleH();
    const auto axis = [](float value) { return static_cast<uint8_t>(128 + std::lround(127 * value)); };
    return {.lx = axis(std::sin(turn)), .ly = axis(std::cos(turn))};
}

// Heading 0 runs along z and a quarter turn along x, hence x comes first in atan2 and goes with
// the sine elsewhere.
static float DirectionTo(float x, float z) {
    const Vector& at = TownWorld.MainChara.GetPosition();
    return std::atan2(x - at.x, z - at.z);
}

PadInput TowardInTown(float x, float z) { return Push(DirectionTo(x, z)); }

bool IsAskedWhetherDown() { return TownMode.GameMode == kTownEvent && EventAfter.event_no == kWayDownEvent; }

int ButtonInScene(int beat) {
    // Whoever only passes by doesn't stay to fish, or to buy, nor goes below.
    if (TownMode.GameMode == kTownFishing || TownMode.GameMode == kTownMenu) return kPadCircle;
    if (IsAskedWhetherDown()) {
        constexpr int kQuestion = 1, kStay = 2;  // the scene's window, and its line
        const int line = EdEventInfo.mes[kQuestion]->selectedLine;
        // A negative line means that nothing is being asked yet, so Cross moves the talk on. After
        // that Down is pressed until the selection reads kStay, and only then does Cross confirm.
        return line < 0 || line == kStay ? kPadCross : kPadDown;  // before it asks, people may talk
    }
    // Start stops a scene, and Cross then skips it. In menus it says that a name is written.
    if (TownMode.GameMode == kTownPause) return kPadStart;
    if (beat % 2 == 0) return kPadCross;
    // The roll lies between 0 and 99, so skips is a percentage: 0 never turns Cross into Start
    // here, 100 always does.
    const bool skips = static_cast<int>(PlayerDice() % 100) < PlayerManner.skips;
    return skips || EventState.menu_mode != kEventMenuNone ? kPadStart : kPadCross;
}

Play SeeScene() {
    constexpr int kRhythm = 24;
    // Each beat holds a button for 4 frames and lets go for 20, so that the next beat is a new
    // press. The limit of 7200 frames makes 300 beats.
    for (int i = 0; !WalksInTown(); i++) {
        if (i == 7200) GiveUp("in vain: the end of a scene");
        co_await ThrowAwayTooMuch();
        co_await NextFrame{{.buttons = static_cast<uint16_t>(i % kRhythm < 4 ? ButtonInScene(i / kRhythm) : 0)}};
    }
    co_await Wait(1);
}

static std::string Tell(const Vector& at) {
    char text[60];
    std::snprintf(text, sizeof text, "%.0f, %.0f, %.0f", at.x, at.y, at.z);
    return text;
}

// Height is left out: a place on a bridge is near one right below it. EnterHouse therefore
// compares y itself.
static float FarInTown(const Vector& a, const Vector& b) { return std::hypot(a.x - b.x, a.z - b.z); }

// Aims anew each frame, and returns before any push if he is near enough already. Failing means
// GiveUp, so callers that have another plan must catch it.
Play WalkTo(float x, float z, float near) {
    constexpr int kLook = 20;  // frames between two looks at how far one has come
    const auto distance = [x, z] {
        const Vector& at = TownWorld.MainChara.GetPosition();
        return std::hypot(x - at.x, z - at.z);
    };
    float before = distance();
    // Each obstacle is passed on the other side than the last one, farther round, and from farther back.
    int detour = 0;
    for (int looks = 0; looks < 200 && detour < 12; looks++) {
        for (int i = 0; i < kLook; i++) {
            if (distance() < near) co_return;
            if (!WalksInTown()) co_await SeeScene();
            co_await NextFrame{TowardInTown(x, z)};
        }
        const float now = distance();
        // Fewer than 4 units gained in 20 frames counts as blocked, and so does having been moved
        // away from the goal.
        if (before - now < 4) {
            detour++;
            // The first detour goes 1.45 radians (83 degrees) to one side for 40 frames, the
            // second 1.6 radians to the other for 60. The twelfth, at 3.1 radians, leads almost
            // straight back.
            const float aside = 1.3f + 0.15f * static_cast<float>(detour);
            // Taken once for the whole detour: aiming anew each frame would bend his path around
            // the goal instead of leading past the obstacle.
            const float angle = DirectionTo(x, z) + (detour % 2 ? aside : -aside);
            for (int i = 0; i < kLook * (1 + detour); i++) co_await NextFrame{Push(angle)};
        }
        // Measured after the detour, so that the ground lost on it isn't taken for another
        // obstacle.
        before = distance();
    }
    GiveUp("stuck at " + Tell(TownWorld.MainChara.GetPosition()) + " on the way to " + Tell({x, 0, z, 1}));
}

Play GoWhere(Vector about, Spot isThere) {
    constexpr int kMostWays = 8;
    constexpr float kOffTheWay = 60, kPassing = 8, kThere = 2;  // nearer with each way
    // A reference, since the tests below must see where he is after each walk, not where he began.
    const Vector& hero = TownWorld.MainChara.GetPosition();
    std::vector<Vector> without;  // where somebody stood, or something carried him off
    for (int ways = 0; !isThere(hero); ways++) {
        const std::vector<Vector> way = FindWayInTown(about, isThere, without);
        // Eight ways may be walked; the ninth round gives up unless he has arrived by then.
        if (way.empty() || ways == kMostWays) {
            GiveUp((way.empty() ? "no way from " : "too many ways from ") + Tell(hero) + " to " + Tell(about));
        }
        for (const Vector& at : way) {
            // Places of a way lie about 20 apart, so 60 means that a scene or a detour took him
            // off it. The rest of the way is dropped and a new one sought from where he stands.
            if (FarInTown(hero, at) > kOffTheWay) break;
            try {
                // Places on the way need only be passed within 8. The last is approached within 2,
                // then 1, then 0.67 on later ways, because stopping short of it may leave isThere
                // unfulfilled.
                co_await WalkTo(at.x, at.z, &at == &way.back() ? kThere / static_cast<float>(ways + 1) : kPassing);
            } catch (const std::runtime_error&) {
                // The next search keeps clear of this place, or it would return the same blocked
                // way.
                without.push_back(at);
                break;
            }
        }
    }
}

Play GoTo(Vector at, float near) {
    // The test holds copies of both values, because it is still called after GoTo itself has
    // returned.
    return GoWhere(at, [at, near](const Vector& place) { return FarInTown(place, at) < near; });
}

Play EnterHouse(const char* name) {
    constexpr float kNear = 40, kHigh = 10;
    ED_EVENT_PARAM door;
    if (!EdSearchEvent(&door, name, 0, TownMode.NowTime)) GiveUp(std::string("no door ") + name);
    const Vector at = door.pos;  // it may stand on a yard
    co_await GoWhere(
        at, [at](const Vector& place) { return std::abs(place.y - at.y) < kHigh && FarInTown(place, at) < kNear; });
    // Straight up to it, from some way before it. The hour may turn meanwhile.
    const auto isInside = [] { return TownMode.GameMode == kTownInterior; };
    for (int tries = 0; !isInside(); tries++) {
        if (tries == 5) GiveUp(std::string("the door doesn't open: ") + name);
        // Begins 60 units before the door, against its heading: for a heading of 0 that is at z -
        // 60, from where he walks along z up to it.
        co_await WalkTo(at.x - 60 * std::sin(door.rot.y), at.z - 60 * std::cos(door.rot.y), 5);
        co_await WalkTo(at.x, at.z, 9);
        // A short push along the door's heading makes him face it before Cross.
        co_await Hold(Push(door.rot.y), 4);
        co_await Press(kPadCross);
        // A press that opened nothing leaves the mode other than kTownDoor, so this ends without
        // delay and the next try begins.
        co_await Until([isInside] { return isInside() || TownMode.GameMode != kTownDoor; }, "what is behind the door");
        if (!isInside()) co_await SeeScene();
    }
    co_await Wait(60);
}

Play LeaveHouse() {
    const EPARTS_FUNC_DATA* exit = nullptr;
    for (const CMapParts& part : Interior.Parts()) {
        for (const EPARTS_FUNC_DATA& point : part.func) {
            // A house may have several doors; the one wanted bears the id by which he came in.
            if (point.kind == kFuncDoor && point.id == TownMode.EdInteriorJumpID) exit = &point;
        }
    }
    if (!exit) GiveUp("a house without a way out");
    co_await WalkTo(exit->pos.x, exit->pos.z, 6);
    for (int i = 0; i < 16; i++) co_await NextFrame{Push(exit->rot.y)};  // the camera may change meanwhile
    co_await PressUntil(
        kPadCross, [] { return TownMode.GameMode == kTownWalking; }, "the way out", 600);
    co_await Wait(60);
}

// The pointer tells who is in that place of the list now. Another person may take it over later,
// which is why TalkTo compares the name again.
static const CNPCharacter* FindOutside(const char* name) {
    for (const CNPCharacter& villager : EdVillager) {
        if (villager.appears && std::strcmp(villager.name, name) == 0) return &villager;
    }
    return nullptr;
}

// A period of the day, not an hour of the clock; StayUntil compares it with its argument.
static int Hour() { return EdGetTime(SaveData->GetNowTime()); }

Play WaitForHour() {
    constexpr int kLongest = 36000;
    const int now = Hour();
    // Also ends when a scene begins, so the hour may still be the same afterwards.
    co_await Until([now] { return !WalksInTown() || Hour() != now; }, "another hour", kLongest);
    co_await Wait(60);
}

static Play WaitUntilOutside(const char* name) {
    for (int hours = 0; !FindOutside(name); hours++) {
        if (hours == 2 * kDayPeriods) GiveUp(std::string("nobody called ") + name + " comes outside");
        co_await WaitForHour();
        co_await SeeScene();
    }
}

Play TalkTo(const char* name) {
    // Who walks has to be followed, and after a scene everybody may be elsewhere.
    for (int i = 0; i < 60; i++) {
        co_await WaitUntilOutside(name);
        const CNPCharacter* const villager = FindOutside(name);
        co_await GoTo(villager->GetPosition(), 40);
        // Read again after the walk, during which the villager may have moved. The goal is then 12
        // units in front of his face.
        const Vector at = villager->GetPosition();
        const float heading = villager->GetRotation().y;
        try {
            co_await WalkTo(at.x + 12 * std::sin(heading), at.z + 12 * std::cos(heading), 6);
        } catch (const std::runtime_error&) {  // he has walked on
            continue;
        }
        for (int step = 0; step < 4; step++) co_await NextFrame{TowardInTown(at.x, at.z)};
        co_await Press(kPadCross);
        co_await Wait(10);
        // Still walking means that Cross reached nobody.
        if (TownMode.GameMode == kTownWalking) continue;
        // On his way the hour may have put somebody else there.
        if (EdNowTalkChara() == villager && std::strcmp(villager->name, name) == 0) co_return;
        co_await SeeScene();
    }
    GiveUp(std::string("no talk with ") + name);
}

Play StayUntil(int period) {
    // Both must hold, so that he can walk when this returns; a scene that runs into the period is
    // seen through first.
    const auto comes = [period] { return WalksInTown() && Hour() == period; };
    while (!comes()) {
        co_await Until([&comes] { return comes() || !WalksInTown(); }, "another hour", 36000);
        if (!WalksInTown()) co_await SeeScene();
    }
}

Play PointAt(float x, float z) {
    for (int i = 0; i < 600; i++) {
        const Vector& at = Building.cursor;
        const float dx = x - at.x, dz = z - at.z;
        const int areaNo = TownWorld.pEditGround->GetAreaCode(at);
        // On a grid half a cell each way puts the cursor in the right cell; off it, 50 units will
        // do.
        const float near = areaNo < 0 ? 50 : TownWorld.pEditGround->area[areaNo]->GetUnitSize() / 2;
        if (std::abs(dx) <= near && std::abs(dz) <= near) co_return;
        // As far as the screen is concerned. On a grid the cursor keeps to its rows.
        const float angle = TownWorld.EditCamera.GetAngleH();
        // Buttons move along rows, so on a grid the view is rounded to a quarter turn: a camera at
        // 100 degrees counts as 90.
        const float turn = areaNo < 0 ? angle : std::round(angle / (kPi / 2)) * (kPi / 2);
        const float right = dx * std::cos(turn) - dz * std::sin(turn);
        const float down = dx * std::sin(turn) + dz * std::cos(turn);
        if (areaNo < 0) {
            // Never zero here, as at least one of the two distances is above 50.
            const float length = std::hypot(right, down);
            const auto axis = [length](float way) {
                return static_cast<uint8_t>(128 + std::lround(127 * way / length));
            };
            co_await NextFrame{{.lx = axis(right), .ly = axis(down)}};
        } else if (std::abs(right) > std::abs(down)) {
            co_await Press(right > 0 ? kPadRight : kPadLeft);
        } else {
            co_await Press(down > 0 ? kPadDown : kPadUp);
        }
    }
    GiveUp("the building cursor doesn't get to " + std::to_string(x) + ", " + std::to_string(z));
}

Play SetDown(int kind, float x, float z, int turns) {
    // Has to be read before Triangle opens the menu.
    const bool opensAtOnce = EditMenuStatus.cursor == EDIT_MENU_STATUS::kPlace;
    co_await Press(kPadTriangle);
    co_await Until([] { return TownMode.GameMode == kTownBuildingMenu; }, "the building menu");
    co_await Wait(60);
    if (!opensAtOnce) co_await Press(kPadCross);
    co_await Wait(60);
    // The plate is the number of kinds listed before this one: if the list runs 1, 4, 7, kind 7 is
    // on plate 2.
    int plate = 0;
    for (int next = EditPartsInfo.GetNextParts(-1); next >= 0 && next != kind;
         next = EditPartsInfo.GetNextParts(next)) {
        plate++;
    }
    while (TownPieces.plate != plate) co_await Press(TownPieces.plate < plate ? kPadDown : kPadUp);
    co_await Press(kPadCross);
    co_await Until([] { return TownMode.GameMode == kTownBuilding; }, "the town to build in");
    if (Building.NowSelectParts != kind) GiveUp("this piece can't be set down: " + std::to_string(kind));
    co_await Wait(20);
    for (int i = 0; i < turns; i++) {
        co_await Press(kPadL2);
        co_await Wait(30);
    }
    co_await PointAt(x, z);
    co_await Press(kPadCross);
    co_await Wait(60);  // it drops into its place
}

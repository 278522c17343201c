#include "runs/dungeon_player.h"

#include <algorithm>
#include <cmath>

#include "battle/monster_record.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "support/dungeon_run.h"

static constexpr float kMenacing = 130;  // whoever is awake and as near is fought
static constexpr float kArm = 22;        // a blow reaches as far

bool WalksOnFloor() {
    if (mode != kModeDungeon || !DungeonModule || !NowDngMap) return false;
    // At the board in front of the entrance there is no floor yet.
    const MAPPARTS* underfoot = NowDngMap->CellAt(CharaMain.GetPosition());
    return underfoot && underfoot->part >= 0 && Session.BtGameModeFlag == DungeonSession::kPlay &&
           !Session.BtEventMode && !BtActStatus.inScene && UserStatus->life[UserStatus->member] > 0;
}

static float DistanceTo(const Vector& goal) {
    const Vector& hero = CharaMain.GetPosition();
    return std::hypot(goal.x - hero.x, goal.z - hero.z);
}

static PadInput Toward(const Vector& goal, int buttons = 0) {
    const Vector& hero = CharaMain.GetPosition();
    const float turn = std::atan2(goal.x - hero.x, goal.z - hero.z) - MainCamera.GetAngleH();
    const auto axis = [](float value) { return static_cast<uint8_t>(128 + std::lround(127 * value)); };
    return {.buttons = static_cast<uint16_t>(buttons), .lx = axis(std::sin(turn)), .ly = axis(std::cos(turn))};
}

// The nearest monster for which fits(slot) is true; -1: none.
template <typename Fits>
static int NearestMonster(Fits&& fits) {
    int nearest = -1;
    float least = 1e9f;
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[i];
        if (!monster.IsThere() || monster.life <= 0 || !fits(monster)) continue;
        const float distance = DistanceTo(MainMonstorUnit.slotModel[i][0].GetPosition());
        if (distance >= least) continue;
        nearest = i;
        least = distance;
    }
    return nearest;
}

static int Menace() {
    const int nearest =
        NearestMonster([](const MONSTOR_STATUS& monster) { return monster.state == MONSTOR_STATUS::kAwake; });
    const bool isNear = nearest >= 0 && DistanceTo(MainMonstorUnit.slotModel[nearest][0].GetPosition()) < kMenacing;
    return isNear ? nearest : -1;
}

Play ChooseFloor() {
    co_await PressUntil(kPadCross, WalksOnFloor, "the first floor");
    co_await Wait(30);
}

Play Fight() {
    const Vector* fallen = nullptr;
    for (int round = 0; round < 400 && WalksOnFloor(); round++) {
        const int foe = Menace();
        if (foe < 0) break;
        const Vector& at = MainMonstorUnit.slotModel[foe][0].GetPosition();
        for (int i = 0; i < 30 && DistanceTo(at) > kArm; i++) co_await NextFrame{Toward(at)};
        if (DistanceTo(at) > kArm) continue;
        for (int i = 0; i < 4; i++) co_await NextFrame{Toward(at, i < 2 ? kPadCross : 0)};
        co_await Wait(12);
        fallen = &at;
    }
    if (!fallen) co_return;
    // What it left lies where it came to rest.
    for (int i = 0; i < 40 && DistanceTo(*fallen) > 3 && WalksOnFloor(); i++) co_await NextFrame{Toward(*fallen)};
    co_await Wait(40);
}

// Straight ahead, and round what stands in the way. Who comes near meanwhile is fought.
static Play Approach(const Vector& goal, float near, int frames) {
    constexpr int kLook = 16;  // frames between two looks at how far he has come
    constexpr float kDoorReach = 60;
    float before = DistanceTo(goal);
    int detours = 0;
    while (frames > 0 && DistanceTo(goal) > near && WalksOnFloor()) {
        if (Menace() >= 0) co_await Fight();
        const MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
        const bool atDoor = door.active && DistanceTo(CellCentre(door.doorX, door.doorY)) < kDoorReach;
        for (int i = 0; i < kLook; i++) co_await NextFrame{Toward(goal, atDoor && i < 2 ? kPadCross : 0)};
        frames -= kLook;
        const float now = DistanceTo(goal);
        if (before - now < 4 && now > near) {
            const Vector& hero = CharaMain.GetPosition();
            const float side = detours++ % 2 ? 1.0f : -1.0f;
            const Vector aside = {hero.x + side * (goal.z - hero.z), 0, hero.z - side * (goal.x - hero.x), 1};
            for (int i = 0; i < kLook * detours && WalksOnFloor(); i++) co_await NextFrame{Toward(aside)};
        }
        before = DistanceTo(goal);
    }
}

// The cell of the door that is locked to him; -1: none.
static int ClosedDoor() {
    constexpr int kFirstRoomKey = 216;
    const MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
    const bool hasKey = UserStatus->SearchItemIndexNo(kFirstRoomKey + Session.selectMapNo) >= 0;
    return door.active && !hasKey ? door.doorX + kFloorSide * door.doorY : -1;
}

static int CellOf(const Vector& at) { return FloorCell(at.x) + kFloorSide * FloorCell(at.z); }

// From cell to cell, without the last step. Only as far as he can.
static Play FollowWay(int to) {
    const std::vector<int> way = DungeonRun::FindWay(NowDngMap->layout, CellOf(CharaMain.GetPosition()), to);
    if (std::ranges::find(way, ClosedDoor()) != way.end()) co_return;
    for (size_t i = 1; i + 1 < way.size(); i++) {
        Vector corner = CellCentre(way[i] % kFloorSide, way[i] / kFloorSide);
        if (NowDngMap->layout.cells[way[i]].flags & kCellObject) corner.z += 50;
        co_await Approach(corner, 20, 300);
    }
}

Play WalkOnFloor(const Vector& target, float near) {
    const Vector goal = target;  // who asked may forget it meanwhile
    // A screen can stand across the cell itself: then he comes from the next one, or from the one after that.
    const CellNeighbours sides = OpenNeighbours(NowDngMap->layout, CellOf(goal));
    for (int tries = 0; tries <= sides.count && WalksOnFloor() && DistanceTo(goal) > near; tries++) {
        if (tries > 0) {
            const int side = sides.cell[tries - 1];
            co_await FollowWay(side);
            co_await Approach(CellCentre(side % kFloorSide, side / kFloorSide), 30, 200);
        }
        co_await FollowWay(CellOf(goal));
        co_await Approach(goal, near, 300);
    }
}

// Through a scene in which something is held up, or the way home of those who fell.
static Play SeeItThrough() {
    do {
        co_await PressUntil(
            kPadCross, [] { return WalksOnFloor() || mode != kModeDungeon; }, "the end of a scene");
        co_await Wait(20);  // another one may follow
    } while (mode == kModeDungeon && !WalksOnFloor());
}

Play Drink() {
    constexpr float kThirsty = 12;
    if (!WalksOnFloor() || UserStatus->water[UserStatus->member] > kThirsty) co_return;
    for (int cell = 0; cell < kFloorCells; cell++) {
        const int part = NowDngMap->cells[cell].part;
        if (part < 0 || !(NowDngMap->parts[part].water || NowDngMap->parts[part].healOn)) continue;
        co_await WalkOnFloor(CellCentre(cell % kFloorSide, cell / kFloorSide), 30);
        co_await Wait(60);
        if (!WalksOnFloor() || UserStatus->water[UserStatus->member] > kThirsty) co_return;
    }
}

bool IsWeary() {
    const int member = UserStatus->member;
    return UserStatus->water[member] < 4 || UserStatus->life[member] * 3 < UserStatus->maxLife[member];
}

Play CollectAll() {
    // The town's pieces first. What lies behind the locked door waits until its key has been found.
    for (const int kind : {MAP_EVENT::kPiece, MAP_EVENT::kBox, MAP_EVENT::kPiece}) {
        for (const MAP_EVENT& event : NowDngMap->events) {
            if (event.kind != kind) continue;
            co_await Drink();
            if (IsWeary()) co_return;
            const float near = event.radius * 0.7f;
            co_await WalkOnFloor(event.pos, near);
            if (WalksOnFloor() && DistanceTo(event.pos) <= near) co_await Press(kPadCross);
            co_await SeeItThrough();
            if (mode != kModeDungeon) co_return;
        }
    }
}

Play GoDeeper() {
    const int floor = UserStatus->floor;
    for (int tries = 0; tries < 5 && IsGateKeyMissing() && WalksOnFloor(); tries++) {
        const int keeper = NearestMonster([](const MONSTOR_STATUS& monster) { return monster.keyItem >= 0; });
        if (keeper >= 0) {
            co_await WalkOnFloor(MainMonstorUnit.slotModel[keeper][0].GetPosition(), 40);
            co_await Fight();
        }
        co_await Wait(60);
    }
    if (!WalksOnFloor()) co_return;
    const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventOnward);
    if (!stair) GiveUp("a floor without a stair");
    co_await WalkOnFloor(stair->pos, 4);
    co_await PressUntil(
        kPadCross, [floor] { return UserStatus->floor != floor && WalksOnFloor(); }, "the next floor");
    co_await Wait(30);
}

Play GoHome() {
    const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventHome);
    if (!stair) GiveUp("a floor without a way home");
    co_await WalkOnFloor(stair->pos, 4);
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown; }, "the way home");
}

#include "runs/dungeon_player.h"

#include <algorithm>
#include <cmath>

#include "battle/monster_record.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "platform/clock.h"
#include "runs/town_player.h"
#include "screens/in_game_menu.h"
#include "screens/items/item_screen_local.h"
#include "support/dungeon_run.h"

static constexpr float kMenacing = 130;  // whoever is awake and as near is fought
static constexpr float kArm = 22;        // a blow reaches as far
static constexpr float kTooNear = 13;    // and goes past whoever is nearer
static constexpr int kBoardColumns = 5;  // of the bag

Habits PlayerHabits;

bool WalksOnFloor() {
    // At the board in front of the entrance there is no floor yet.
    return mode == kModeDungeon && DungeonModule && NowEventMan->FindSwitch(kEventOnward) &&
           Session.BtGameModeFlag == DungeonSession::kPlay && !Session.BtEventMode && !BtActStatus.inScene &&
           UserStatus->life[UserStatus->member] > 0;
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

static int CellOf(const Vector& at) { return FloorCell(at.x) + kFloorSide * FloorCell(at.z); }

// By cells, not through walls.
static bool IsNextTo(const Vector& at) {
    constexpr size_t kCellsBetween = 3;
    const int from = CellOf(CharaMain.GetPosition()), to = CellOf(at);
    if (from == to || NowDngMap->randomFloor != 1) return true;
    const std::vector<int> way = DungeonRun::FindWay(NowDngMap->layout, from, to);
    return !way.empty() && way.size() <= kCellsBetween;
}

// Who can't be reached is left alone for a while.
static struct {
    int monster = -1;
    int64_t until = 0;  // a vertical blank
} outOfReach;

static int Menace() {
    const int nearest = NearestMonster([](const MONSTOR_STATUS& monster) {
        const auto slot = static_cast<int>(&monster - MainMonstorUnit.slot);
        const bool isIgnored = slot == outOfReach.monster && VBlankCount() < outOfReach.until;
        return monster.state == MONSTOR_STATUS::kAwake && !isIgnored;
    });
    if (nearest < 0) return -1;
    const Vector& at = MainMonstorUnit.slotModel[nearest][0].GetPosition();
    return DistanceTo(at) < kMenacing && IsNextTo(at) ? nearest : -1;
}

// A few steps to the left or the right of the straight way.
static Play StepAside(const Vector& goal, int side, int frames) {
    const Vector& hero = CharaMain.GetPosition();
    const auto way = static_cast<float>(side);
    const Vector aside = {hero.x + way * (goal.z - hero.z), 0, hero.z - way * (goal.x - hero.x), 1};
    for (int i = 0; i < frames && WalksOnFloor(); i++) co_await NextFrame{Toward(aside)};
}

Play GoBelow() {
    co_await WalkTo(700, -60);
    for (int i = 0; mode != kModeDungeon; i++) {
        if (i == 2400) GiveUp("the hole doesn't lead down");
        PadInput input = WalksInTown() ? TowardInTown(700, -150) : PadInput{};
        if (i % 24 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    co_await ChooseFloor();
}

Play ChooseFloor() {
    co_await PressUntil(kPadCross, WalksOnFloor, "the first floor");
    co_await Wait(30);
}

static bool AsksWhetherHome() { return Session.BtGameModeFlag == DungeonSession::kWayOut; }

Play SeeItThrough() {
    do {
        co_await PressUntil(
            kPadCross, [] { return WalksOnFloor() || mode != kModeDungeon || AsksWhetherHome(); },
            "the end of a scene");
        if (AsksWhetherHome()) {
            co_await Press(kPadDown);
            co_await PressUntil(kPadCross, WalksOnFloor, "the way back down");
        }
        co_await Wait(20);  // another one may follow
    } while (mode == kModeDungeon && !WalksOnFloor());
}

static Play GoStraight(const Vector& place, int frames) {
    const Vector goal = place;
    for (int i = 0; i < frames && WalksOnFloor() && DistanceTo(goal) > 3; i++) co_await NextFrame{Toward(goal)};
}

// What it left lies there a moment later; behind a screen the way leads through its door.
static Play PickUpAt(const Vector& place) {
    const Vector there = place;
    co_await Wait(40);
    co_await GoStraight(there, 40);
    const Vector door = CellCentre(FloorCell(there.x), FloorCell(there.z));
    for (const Vector& behind : {Vector{door.x, 0, there.z, 1}, Vector{there.x, 0, door.z, 1}}) {
        if (DistanceTo(there) < 5) break;
        co_await GoStraight(door, 100);
        co_await GoStraight(behind, 60);
        co_await GoStraight(there, 60);
    }
    co_await SeeItThrough();
}

Play Fight() {
    int detours = 0, last = -1;
    for (int round = 0; round < 60 && WalksOnFloor(); round++) {
        if (last >= 0 && MainMonstorUnit.slot[last].life <= 0) {
            co_await PickUpAt(MainMonstorUnit.slotModel[last][0].GetPosition());
            last = -1;
        }
        const int foe = Menace();
        if (foe < 0) co_return;
        const Vector& at = MainMonstorUnit.slotModel[foe][0].GetPosition();
        const float before = DistanceTo(at);
        for (int i = 0; i < 30 && DistanceTo(at) > kArm; i++) co_await NextFrame{Toward(at)};
        if (DistanceTo(at) > kArm) {
            if (before - DistanceTo(at) > 4) continue;
            if (++detours == 6) outOfReach = {foe, VBlankCount() + 1200};
            co_await StepAside(at, detours % 2 ? 1 : -1, 16 * detours);
            continue;
        }
        if (PlayerHabits.stepsBack && DistanceTo(at) < kTooNear) {
            const Vector& hero = CharaMain.GetPosition();
            const Vector back = {2 * hero.x - at.x, 0, 2 * hero.z - at.z, 1};
            for (int i = 0; i < 12; i++) co_await NextFrame{Toward(back)};
            for (int i = 0; i < 2; i++) co_await NextFrame{Toward(at)};
        }
        // One cut after the other.
        for (int i = 0; i < 5 && WalksOnFloor() && DistanceTo(at) <= kArm; i++) {
            for (int k = 0; k < PlayerHabits.rhythm; k++) co_await NextFrame{Toward(at, k < 2 ? kPadCross : 0)};
        }
        last = foe;
    }
}

Play FightOne(int slot) {
    const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    const Vector& at = MainMonstorUnit.slotModel[slot][0].GetPosition();
    const float reach = kArm + MainMonstorUnit.kindData[monster.kind].radius;
    for (int frame = 0; WalksOnFloor() && monster.life > 0; frame++) {
        const bool strikes = DistanceTo(at) <= reach && frame % PlayerHabits.rhythm < 2;
        co_await NextFrame{Toward(at, strikes ? kPadCross : 0)};
    }
}

// Out of the bag, by the menu.
static Play TakeAtHand(int item) {
    co_await Press(kPadTriangle);
    co_await Until([] { return InGameMenu.loaded && InGameMenu.state == kMenuIcons; }, "the menu");
    co_await Wait(30);
    while (InGameMenu.slot != 0) co_await Press(kPadUp);
    co_await Press(kPadCross);
    co_await Wait(70);
    const PERSONAL_BOARD& board = ItemScreen.board;
    const int place = UserStatus->SearchItemIndexNo(item);
    while (ItemScreen.place != ITEM_SCREEN::kBoard) co_await Press(kPadRight);
    while (board.cursor / kBoardColumns < place / kBoardColumns) co_await Press(kPadDown);
    while (board.cursor % kBoardColumns < place % kBoardColumns) co_await Press(kPadRight);
    co_await Press(kPadTriangle);
    // Thirst goes on meanwhile.
    co_await PressUntil(
        kPadCircle, [] { return WalksOnFloor() || mode != kModeDungeon; }, "the floor behind the menu");
    co_await Wait(20);
}

// Eats or drinks one of these, as long as `needs` and there is one.
static Play Use(std::vector<int> things, Condition needs) {
    const ITEM_PACK& pack = UserStatus->pack;
    for (const int thing : things) {
        while (WalksOnFloor() && needs()) {
            const auto slot = [&] { return std::ranges::find(pack.active, thing) - std::begin(pack.active); };
            if (slot() == ITEM_PACK::kActive && UserStatus->SearchItemIndexNo(thing) >= 0) co_await TakeAtHand(thing);
            if (slot() == ITEM_PACK::kActive) break;
            for (int i = 0; i < 3 && activeItem.selected != slot() + 1; i++) co_await Press(kPadRight);
            co_await Press(kPadSquare);
            co_await Wait(80);
        }
    }
}

static const std::vector<int> kMeals = {Item::Bread, Item::HillCheese, Item::HalfAGoose};
static const std::vector<int> kBeverages = {Item::WellWater, Item::MintWater, Item::SnowWater};

// Whoever has lost half of his life eats, and who is thirsty drinks, while there is something.
static Play Refresh() {
    if (!PlayerHabits.eats) co_return;
    const CUserStatus& party = *UserStatus;
    co_await Use(kMeals, [&] { return 2 * party.life[party.member] <= party.maxLife[party.member]; });
    co_await Use(kBeverages, [&] { return 4 * party.water[party.member] <= party.maxWater[party.member]; });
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
            detours++;
            co_await StepAside(goal, detours % 2 ? -1 : 1, kLook * detours);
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

Play Drink() {
    constexpr float kThirsty = 12;
    if (!PlayerHabits.eats || !WalksOnFloor() || UserStatus->water[UserStatus->member] > kThirsty) co_return;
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

// The nearest box or ball that hasn't been tried; null: none is left. Nobody can tell a monster in its box from a box.
static const MAP_EVENT* NearestFind(const std::vector<const MAP_EVENT*>& tried) {
    const MAP_EVENT* nearest = nullptr;
    for (const MAP_EVENT& event : NowDngMap->events) {
        const bool isFind =
            event.kind == MAP_EVENT::kBox || event.kind == MAP_EVENT::kPiece || event.kind == MAP_EVENT::kMimic;
        if (!isFind) continue;
        if (std::ranges::find(tried, &event) != tried.end()) continue;
        if (!nearest || DistanceTo(event.pos) < DistanceTo(nearest->pos)) nearest = &event;
    }
    return nearest;
}

Play Collect(int count) {
    std::vector<const MAP_EVENT*> tried;
    for (int i = 0; i < count; i++) {
        const MAP_EVENT* find = NearestFind(tried);
        if (!find) co_return;
        tried.push_back(find);
        const float near = find->radius * 0.7f;
        co_await Refresh();
        co_await WalkOnFloor(find->pos, near);
        if (WalksOnFloor() && DistanceTo(find->pos) <= near) co_await Press(kPadCross);
        co_await SeeItThrough();
        if (mode != kModeDungeon) co_return;
        co_await Fight();
    }
}

Play CollectAll() {
    // What lies behind the locked door waits until its key has been found.
    for (int i = 0; i < CFloor::kEvents && mode == kModeDungeon; i++) {
        co_await Drink();
        if (IsWeary() || !NearestFind({})) co_return;
        co_await Collect(1 + i / 8);
    }
}

// From the monster that has it.
static Play FetchGateKey() {
    for (int tries = 0; tries < 8 && IsGateKeyMissing() && WalksOnFloor(); tries++) {
        const int keeper = NearestMonster([](const MONSTOR_STATUS& monster) { return monster.keyItem >= 0; });
        if (keeper < 0) {  // then it sits in one of the boxes
            co_await Collect(CFloor::kEvents);
            continue;
        }
        co_await Refresh();
        const Vector& at = MainMonstorUnit.slotModel[keeper][0].GetPosition();
        co_await WalkOnFloor(at, kArm);
        if (WalksOnFloor() && DistanceTo(at) > kMenacing)
            co_await Collect(CFloor::kEvents);  // a door's key is among it
        co_await Wait(30);
        co_await Fight();
    }
}

Play GoDeeper() {
    const int floor = UserStatus->floor;
    const auto isThere = [floor] { return mode != kModeDungeon || UserStatus->floor != floor; };
    for (int tries = 0; tries < 8 && !isThere(); tries++) {
        co_await SeeItThrough();  // somebody may have fallen on the way
        if (isThere()) break;
        co_await FetchGateKey();
        co_await Refresh();
        const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventOnward);
        if (!stair) GiveUp("a floor without a stair");
        const Vector there = stair->pos;
        co_await WalkOnFloor(there, 4);
        if (!isThere() && WalksOnFloor() && DistanceTo(there) > kMenacing) co_await Collect(CFloor::kEvents);
        co_await Wait(60);
    }
    co_await SeeItThrough();
}

Play GoHome() {
    const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventHome);
    if (!stair) GiveUp("a floor without a way home");
    co_await WalkOnFloor(stair->pos, 4);
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown; }, "the way home");
}

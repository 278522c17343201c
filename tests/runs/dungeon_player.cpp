/*
 * Plays a dungeon as a player would, with stick and buttons, from the hole in town down the floors
 * and home again. WalksOnFloor is the guard for nearly all of it: any wait can end in a scene, a
 * menu, a death or another floor, so the routines ask it again after each step. SeeItThrough
 * brings the hero back to walking whenever it is false. WalkThere does the walking, and fights,
 * eats and opens the way as it goes. Collect, FetchGateKey and GoDeeper build on it, and loops
 * have limits so that a run can't hang.
 */
#include "runs/dungeon_player.h"

#include <algorithm>
#include <cmath>

#include "battle/floor_items.h"
#include "battle/monster_record.h"
#include "dungeon/map_events.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/menu_player.h"
#include "runs/town_player.h"
#include "runs/way_finder.h"
#include "screens/in_game_menu.h"
#include "support/dungeon_run.h"

static constexpr float kFar = 130;  // who is farther away hasn't arrived

// The mode and DungeonModule come first, since NowEventMan is used right after them. A fallen
// member counts as not walking, which sends the callers to SeeItThrough to choose another.
bool WalksOnFloor() {
    // At the board in front of the entrance there is no floor yet.
    return mode == kModeDungeon && DungeonModule && NowEventMan->FindSwitch(kEventOnward) &&
           Session.BtGameModeFlag == DungeonSession::kPlay && !Session.BtEventMode && !BtActStatus.inScene &&
           UserStatus->life[UserStatus->member] > 0;
}

float DistanceTo(const Vector& goal) {
    const Vector& hero = CharaMain.GetPosition();
    return std::hypot(goal.x - hero.x, goal.z - hero.z);
}

// The stick is always pushed fully, by an angle relative to the camera. Straight ahead gives lx
// 128 and ly 255, a quarter turn gives 255 and 128, and no value leaves 1 to 255. Camera and hero
// both move, so this has to be asked anew for every frame.
PadInput Toward(const Vector& goal, int buttons) {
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
        // Empty slots and the dead are passed over, so -1 also means that nobody who fits is still
        // alive. FetchGateKey relies on this.
        if (!monster.IsThere() || monster.life <= 0 || !fits(monster)) continue;
        const float distance = DistanceTo(MainMonstorUnit.slotModel[i][0].GetPosition());
        if (distance >= least) continue;
        nearest = i;
        least = distance;
    }
    return nearest;
}

// Row by row. The way back is cell % kFloorSide for x and cell / kFloorSide for z, as the calls of
// CellCentre do it.
static int CellOf(const Vector& at) { return FloorCell(at.x) + kFloorSide * FloorCell(at.z); }

Play StepAside(const Vector& goal, int side, int frames) {
    const Vector& hero = CharaMain.GetPosition();
    const auto way = static_cast<float>(side);
    // A point at a right angle to the way, as far off as the goal. From 0, 0 with the goal at 0,
    // 100, side 1 leads to 100, 0 and side -1 to -100, 0. It is worked out once, so he walks
    // straight and doesn't circle around the goal.
    const Vector aside = {hero.x + way * (goal.z - hero.z), 0, hero.z - way * (goal.x - hero.x), 1};
    for (int i = 0; i < frames && WalksOnFloor(); i++) co_await NextFrame{Toward(aside)};
}

Play GoDownHole(float x, float z) {
    constexpr int kBeat = 24, kLongest = 2400;
    for (int i = 0; mode != kModeDungeon; i++) {
        if (i == kLongest) GiveUp("the hole doesn't lead down");
        co_await ThrowAwayTooMuch();  // somebody gave him things for the way
        PadInput input = WalksInTown() ? TowardInTown(x, z) : PadInput{};
        const bool goesOn = WalksInTown() || IsAskedWhetherDown();
        // A button is down for the first four frames of each beat of 24 and up for the rest, so
        // that each beat is a new press. Walking goes on meanwhile. In a scene the button depends
        // on the number of the beat.
        if (i % kBeat < 4) input.buttons = static_cast<uint16_t>(goesOn ? kPadCross : ButtonInScene(i / kBeat));
        co_await NextFrame{input};
    }
}

Play GoBelow() {
    co_await WalkTo(700, -60);
    co_await GoDownHole(700, -150);
    co_await ChooseFloor();
}

// Takes the floor that the board points at, so PointAtFloor has to come before it if another one
// is wanted.
Play ChooseFloor() {
    co_await PressUntil(kPadCross, WalksOnFloor, "the first floor");
    co_await Wait(30);
}

// Goes back to the first page and its first line, then down from there. floor counts from 0: with
// 3 it ends on the fourth line.
Play PointAtFloor(int floor) {
    constexpr int kOnPage = 5, kPages = 20;
    co_await Press(kPadLeft, kPages);
    co_await Press(kPadUp, kOnPage);
    co_await Press(kPadDown, floor);
}

static bool AsksWhetherHome() { return Session.BtGameModeFlag == DungeonSession::kWayOut; }

// With dew powder one may choose. The wheel turns past who has fallen.
bool AsksWhoFollows() {
    // The chooser also opens when a living member is to be changed. It is the fallen one at its
    // front that tells the two apart.
    return Session.BtGameModeFlag == DungeonSession::kMemberChooser && UserStatus->life[UserStatus->member] <= 0;
}

// Returns when he walks again or has left the dungeon. It answers the question about going home
// with no, so whoever wants to go home must stop before calling it.
Play SeeItThrough() {
    do {
        co_await PressUntil(
            kPadCross, [] { return WalksOnFloor() || mode != kModeDungeon || AsksWhetherHome() || AsksWhoFollows(); },
            "the end of a scene");
        if (AsksWhoFollows()) {  // the first who can
            co_await Press(kPadRight);
            co_await Wait(30);
            co_await Press(kPadCross);
            co_await Wait(60);
        }
        if (AsksWhetherHome()) {
            // Cross alone would accept and end the dungeon, as GoHome does on purpose.
            co_await Press(kPadDown);
            co_await PressUntil(kPadCross, WalksOnFloor, "the way back down");
        }
        co_await Wait(20);  // another one may follow
    } while (mode == kModeDungeon && !WalksOnFloor());
}

Play PickUpAt(const Vector& place) {
    constexpr float kAtHisFeet = 4;
    // A copy, because place may belong to a monster's model, and its slot can change during the
    // waits.
    const Vector there = place;
    co_await Wait(40);
    co_await WalkOnFloor(there, kAtHisFeet);
    co_await SeeItThrough();
}

Play OpenMenuBelow(bool& isOpen) {
    isOpen = false;
    // isOpen stays false without an error if the dungeon ends meanwhile. If he is still below
    // after eight tries of 90 frames, the run gives up.
    for (int tries = 0; tries < 8 && !isOpen; tries++) {
        if (!WalksOnFloor()) co_await SeeItThrough();
        if (mode != kModeDungeon) co_return;
        co_await Press(kPadTriangle);
        for (int i = 0; i < 90 && !isOpen; i++) {
            co_await NextFrame();
            co_await ThrowAwayTooMuch();
            isOpen =
                Session.BtGameModeFlag == DungeonSession::kMenu && InGameMenu.loaded && InGameMenu.state == kMenuIcons;
        }
    }
    if (!isOpen) GiveUp("the menu doesn't open");
    co_await Wait(30);
}

// For callers that can't do without the menu: here the end of the dungeon is a failure, too.
Play OpenMenuBelow() {
    bool isOpen = false;
    co_await OpenMenuBelow(isOpen);
    if (!isOpen) GiveUp("no menu below");
}

// Does something in the bag, and goes on. Thirst does so meanwhile.
static Play InBag(const std::function<Play()>& doIt) {
    bool isOpen = false;
    co_await OpenMenuBelow(isOpen);
    if (!isOpen) co_return;
    while (InGameMenu.slot != 0) co_await Press(kPadUp);
    co_await Press(kPadCross);
    co_await Wait(70);
    // The bag is open from here until doIt ends, and the presses after it close everything again.
    // If the dungeon ended before the menu came, doIt is never called.
    co_await doIt();
    co_await PressUntil(
        kPadCircle, [] { return WalksOnFloor() || mode != kModeDungeon; }, "the floor behind the menu");
    co_await Wait(20);
}

static Play TakeAtHand(int item) {
    // The caller must know that the item is in the bag, as there would be no place to point at
    // otherwise.
    co_await PointAtPlace(UserStatus->SearchItemIndexNo(item));
    co_await Press(kPadTriangle);
}

// Eats or drinks one of these, as long as `needs` and there is one.
static Play Use(std::vector<int> things, Condition needs) {
    const ITEM_PACK& pack = UserStatus->pack;
    for (const int thing : things) {
        while (WalksOnFloor() && needs()) {
            // Asked anew each time, since the bag and each use change what is at hand. It equals
            // kActive when the thing isn't there.
            const auto slot = [&] { return std::ranges::find(pack.active, thing) - std::begin(pack.active); };
            if (slot() == ITEM_PACK::kActive && UserStatus->SearchItemIndexNo(thing) >= 0)
                co_await InBag([thing] { return TakeAtHand(thing); });
            // Neither at hand nor brought there from the bag: on to the next kind.
            if (slot() == ITEM_PACK::kActive) break;
            // selected counts from 1 and slot() from 0. Three presses at most, then Square is
            // pressed anyway.
            for (int i = 0; i < 3 && activeItem.selected != slot() + 1; i++) co_await Press(kPadRight);
            co_await Press(kPadSquare);
            // The effect has to arrive before needs() is asked again, or he would take a second
            // one for nothing.
            co_await Wait(80);
        }
    }
}

// Tried in this order, here and below: a later kind is touched when the earlier ones have run out
// and the need is still there.
static const std::vector<int> kMeals = {Item::Bread, Item::HillCheese, Item::HalfAGoose, Item::SaltSausage};
static const std::vector<int> kBeverages = {Item::WellWater, Item::MintWater, Item::SnowWater};

Play Refresh() {
    if (LookAfterThings && WalksOnFloor()) LookAfterThings();
    if (!PlayerHabits.eats) co_return;
    const CUserStatus& party = *UserStatus;
    // He eats at half of his life or less and drinks at a quarter of his water or less: with 100
    // as the most, at 50 and at 25, but not yet at 51 and 26.
    co_await Use(kMeals, [&] { return 2 * party.life[party.member] <= party.maxLife[party.member]; });
    co_await Use(kBeverages, [&] { return 4 * party.water[party.member] <= party.maxWater[party.member]; });
}

// Straight ahead. False: he didn't get there, or somebody came.
static Play Approach(const Vector& goal, float near, bool& arrives) {
    constexpr int kLook = 16;  // frames between two looks at how far he has come
    constexpr float kLeast = 4;
    arrives = false;
    // Each look must find him at least 4 nearer than the last one, or he is taken to be stuck:
    // from 100 to 97 ends it. The huge first value lets the first look pass.
    for (float before = 1e9f, now; WalksOnFloor(); before = now) {
        now = DistanceTo(goal);
        if (now <= near) {
            arrives = true;
            co_return;
        }
        if (before - now < kLeast || Menace() >= 0) co_return;
        for (int i = 0; i < kLook && DistanceTo(goal) > near; i++) co_await NextFrame{Toward(goal)};
    }
}

// What bars a cell until the right member has struck it; null: nothing that somebody of the party could open.
static const CDungeonEventData* SealOf(int cell) {
    const CUserStatus& party = *UserStatus;
    for (const CDungeonEventData& seal : NowEventMan->placed) {
        if (!seal.CheckSwitch() || CellOf(seal.pos) != cell) continue;
        if (seal.event->switchNo != kEventSeal && seal.event->switchNo != kEventGap) continue;
        // A gap always needs kMorvik, while a seal names its member. That member must belong to
        // the party and be alive, and where zone is within kMembers he must be the one who is
        // walking now.
        const int who = seal.event->switchNo == kEventGap ? kMorvik : seal.event->hitOwner;
        const bool isAlone = Within(party.zone, kMembers) && who != party.member;
        if (who < party.partySize && party.life[who] > 0 && !isAlone) return &seal;
    }
    return nullptr;
}

// With the blow that it wants, from where the way ends.
static Play OpenSeal(int cell) {
    constexpr int kTries = 6;
    constexpr int kHeld[kMembers] = {120, 2, 90, 2, 2, 100};  // frames
    for (int tries = 0; tries < kTries && WalksOnFloor(); tries++) {
        // Looked up again for each try. Null means that the seal is open, or that its member can
        // no longer strike, and both end the work here.
        const CDungeonEventData* seal = SealOf(cell);
        if (!seal) co_return;
        const Vector at = seal->pos;
        const int who = seal->event->switchNo == kEventGap ? kMorvik : seal->event->hitOwner;
        if (who == kOsane) {  // the menu of tools chooses which bell rings
            if (WEAPON_HAVE* bell = UserStatus->EquippedWeapon(kOsane); bell && seal->event->hitKind >= 0)
                bell->mainElement = static_cast<int8_t>(seal->event->hitKind);
        }
        co_await ChangeMember(who);
        float before = 1e9f;
        // Pushes on until four frames bring him no more than 0.1 nearer, so he touches what bars
        // the way before he strikes.
        for (int i = 0; i < 120 && WalksOnFloor() && before - DistanceTo(at) > 0.1f; i++) {
            before = DistanceTo(at);
            for (int k = 0; k < 4; k++) co_await NextFrame{Toward(at)};
        }
        // By member: some tap for two frames, others have to hold Cross for 90 frames or more
        // before the blow comes.
        const int held = kHeld[who];
        for (int i = 0; i < held; i++) co_await NextFrame{{.buttons = kPadCross}};
        co_await Wait(90);
        if (Menace() >= 0) co_await Fight();
    }
}

// Declared early because the calls form a ring: WalkThere calls OpenWay, this calls StandBefore,
// and that walks again. StandBefore passes false for mayOpen, which keeps the ring from going
// round forever.
static Play WalkThere(const Vector& target, float near, bool mayOpen);

// In front of a cell of the way, with his face to it.
static Play StandBefore(const std::vector<int>& way, size_t number) {
    constexpr float kFrom = 50;
    const Vector cell = CellCentre(way[number] % kFloorSide, way[number] / kFloorSide);
    const int last = way[number > 0 ? number - 1 : 0];
    const Vector before = CellCentre(last % kFloorSide, last / kFloorSide);
    const float length = std::max(std::hypot(before.x - cell.x, before.z - cell.z), 1.0f);
    // Half a cell back from the barred centre. With neighbours one kCellSize apart the share is
    // 0.5, which is the border between them. For the first cell of the way both points are the
    // same, and the least length of 1 avoids a division by zero.
    const float share = (kCellSize / 2) / length;
    const Vector there = {cell.x + (before.x - cell.x) * share, 0, cell.z + (before.z - cell.z) * share, 1};
    co_await WalkThere(there, kFrom, false);
    constexpr float kAtDoor = 50;
    for (int i = 0; i < 100 && WalksOnFloor() && DistanceTo(cell) > kAtDoor; i++) co_await NextFrame{Toward(cell)};
}

// What stands in the way there and can be opened: a door whose key he has, and what wants a certain blow.
static Play OpenWay(int to) {
    const std::vector<int> way = DungeonRun::FindWay(NowDngMap->layout, CellOf(CharaMain.GetPosition()), to);
    // In the order of the way, so that he never has to walk through something that is still shut.
    for (size_t i = 0; i < way.size() && WalksOnFloor(); i++) {
        const MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
        if (door.active && door.doorX + kFloorSide * door.doorY == way[i]) {
            // Without the key nothing behind this door can be reached, so the rest of the way
            // isn't tried.
            if (UserStatus->SearchItemIndexNo(ThisDungeon().roomKey) < 0) co_return;
            co_await StandBefore(way, i);
            co_await Press(kPadCross);
            co_await Wait(10);
        }
        if (!SealOf(way[i])) continue;
        co_await StandBefore(way, i);
        co_await OpenSeal(way[i]);
    }
}

// One line for each walk that ended too far from its goal while he was still walking on the same
// floor. Walks cut short by a scene or a new floor add nothing.
std::vector<std::string> Hurdles;

// By cells, with the parts that they hold.
static void NoteHurdle(const Vector& goal) {
    const Vector& hero = CharaMain.GetPosition();
    const auto cell = [](const Vector& at) {
        const MAPPARTS* part = NowDngMap->CellAt(at);
        return std::to_string(FloorCell(at.x)) + " " + std::to_string(FloorCell(at.z)) + " (part " +
               std::to_string(part ? part->part : -1) + ")";
    };
    Hurdles.push_back("floor code " + std::to_string(NowDngMap->mapCode) + ": from " + cell(hero) + " no way to " +
                      cell(goal) + ", " + std::to_string(std::lround(DistanceTo(goal))) + " away");
}

Play WalkOnFloor(const Vector& target, float near) { co_await WalkThere(target, near, true); }

// Away from walls and posts, to the middle of where he is.
static Play StepOut() {
    const int cell = CellOf(CharaMain.GetPosition());
    const Vector middle = CellCentre(cell % kFloorSide, cell / kFloorSide);
    for (int i = 0; i < 40 && WalksOnFloor() && DistanceTo(middle) > 8; i++) co_await NextFrame{Toward(middle)};
}

static Play WalkThere(const Vector& target, float near, bool mayOpen) {
    constexpr float kCorner = 5;
    constexpr int kTries = 12;
    constexpr float kAlmostThere = 20;
    const Vector goal = target;  // who asked may forget it meanwhile
    int detours = 0, inVain = 0;
    float least = 1e9f;
    // On another floor the goal means nothing, so a change of floor ends the walk just as a scene
    // does.
    const int floor = UserStatus->floor;
    const auto isOnFloor = [floor] { return WalksOnFloor() && UserStatus->floor == floor; };
    for (int tries = 0; tries < kTries && isOnFloor() && DistanceTo(goal) > near; tries++) {
        // A try counts as progress if he is more than 5 nearer than ever before. With 200 as the
        // best, 194 sets inVain back to 0 and 196 adds one. The fifth try in vain in a row ends
        // the walk.
        inVain = DistanceTo(goal) < least - kCorner ? 0 : inVain + 1;
        least = std::min(least, DistanceTo(goal));
        if (inVain > kTries / 3) break;
        if (Menace() >= 0) co_await Fight();
        co_await Refresh();
        // A fight or a meal takes time, and he may have fallen or left the floor by now.
        if (!isOnFloor()) break;
        std::vector<Vector> path = FindPath(goal, near);
        if (path.empty()) path = FindPath(goal, kAlmostThere);  // between a box and a wall he feels his way
        // Who touches two boxes sees no way, either.
        for (const int side : {0, -1, 1}) {
            // First to the middle of the cell, then to one side and the other, until a path turns
            // up. After a try in vain this is left out, as it has already failed to help.
            if (!path.empty() || inVain > 0) break;
            side ? co_await StepAside(goal, side, 20) : co_await StepOut();
            path = FindPath(goal, near);
        }
        if (path.empty()) path = FindPath(goal, near, kShortStep);  // boxes side by side leave only gaps
        if (path.empty()) {
            if (!mayOpen || NowDngMap->randomFloor != 1) break;
            // Once for each walk. Whatever is still shut afterwards stays shut for this goal, and
            // the next try without a path ends the loop.
            mayOpen = false;
            co_await OpenWay(CellOf(goal));
            continue;
        }
        for (const Vector& corner : path) {
            bool arrives = false;
            // Corners are passed within 5, and the caller's distance counts for the last one
            // alone.
            co_await Approach(corner, corner == path.back() ? near : kCorner, arrives);
            if (arrives) continue;
            detours++;
            if (Menace() >= 0) break;
            // Each failure tries something else, and for longer: the first goes to one side for 14
            // frames, the second to the other for 18, the third to the middle of the cell, the
            // fourth to the first side again for 26. The path is then sought anew from there.
            if (detours % 3 == 0)
                co_await StepOut();
            else
                co_await StepAside(corner, detours % 3 == 1 ? 1 : -1, 10 + 4 * detours);
            break;
        }
    }
    if (isOnFloor() && DistanceTo(goal) > near) NoteHurdle(goal);
}

Play Drink() {
    constexpr float kThirsty = 12;
    if (!PlayerHabits.eats || !WalksOnFloor() || UserStatus->water[UserStatus->member] > kThirsty) co_return;
    // By the number of the cell and not by distance, until one has brought his water above 12.
    // Cells without a part are skipped, since -1 is no index into parts.
    for (int cell = 0; cell < kFloorCells; cell++) {
        const int part = NowDngMap->cells[cell].part;
        if (part < 0 || !(NowDngMap->parts[part].water || NowDngMap->parts[part].healOn)) continue;
        co_await WalkOnFloor(CellCentre(cell % kFloorSide, cell / kFloorSide), 30);
        co_await Wait(60);
        if (!WalksOnFloor() || UserStatus->water[UserStatus->member] > kThirsty) co_return;
    }
}

bool IsWeary() {
    const CUserStatus& party = *UserStatus;
    // Water below 4, or life below a third: 33 of 100 is weary, 34 isn't. The fallen have no life
    // and so count as weary, and in a party one member who is still fit is enough to go on.
    const auto isWeary = [&party](int who) { return party.water[who] < 4 || party.life[who] * 3 < party.maxLife[who]; };
    if (Within(party.zone, kMembers)) return isWeary(party.member);
    for (int who = 0; who < party.partySize; who++) {
        if (!isWeary(who)) return false;
    }
    return true;
}

// A full bag takes no key, and any box may hold one.
static bool HasNoRoomForKey() {
    if (!WalksOnFloor()) return false;
    const int key = ThisDungeon().roomKey;
    const bool isLocked = NowDngMap->lockDoor.active && UserStatus->SearchItemIndexNo(key) < 0;
    return (isLocked || IsGateKeyMissing()) && UserStatus->CheckItemGet(key) != 0;
}

// What he couldn't get to, until a door opens or he has its key. Where there is a way he tries twice.
static struct {
    // missed holds what he failed at once though a way was there, finds what he leaves alone from
    // now on. Both point into the events of the current map.
    size_t ways = 0;
    std::vector<const MAP_EVENT*> finds, missed;
} shutAway;

static bool IsShutAway(const MAP_EVENT* find) {
    const bool hasKey = UserStatus->SearchItemIndexNo(ThisDungeon().roomKey) >= 0;
    // The key counts as one more way: 3 ways become 4 when he finds it. Any change of the sum
    // empties both lists, because what was shut away may now be within reach.
    if (const size_t ways = NumberOfWays() + hasKey; ways != shutAway.ways) shutAway = {ways, {}, {}};
    return std::ranges::find(shutAway.finds, find) != shutAway.finds.end();
}

// The nearest box or ball that hasn't been tried; null: none is left. Nobody can tell a monster in its box from a box.
static const MAP_EVENT* NearestFind(const std::vector<const MAP_EVENT*>& tried) {
    const MAP_EVENT* nearest = nullptr;
    for (const MAP_EVENT& event : NowDngMap->events) {
        const bool isFind =
            event.kind == MAP_EVENT::kBox || event.kind == MAP_EVENT::kPiece || event.kind == MAP_EVENT::kMimic;
        if (!isFind) continue;
        if (std::ranges::find(tried, &event) != tried.end() || IsShutAway(&event)) continue;
        if (!nearest || DistanceTo(event.pos) < DistanceTo(nearest->pos)) nearest = &event;
    }
    return nearest;
}

Play Collect(int count) {
    std::vector<const MAP_EVENT*> tried;
    for (int i = 0; i < count; i++) {
        const MAP_EVENT* find = NearestFind(tried);
        if (!find) co_return;
        // Noted before he walks, so that one call tries each find once at most, even if he never
        // gets there.
        tried.push_back(find);
        // A little less than the radius within which Cross works, so that he doesn't stop right on
        // its edge.
        const float near = find->radius * 0.9f;
        co_await Refresh();
        co_await WalkOnFloor(find->pos, near);
        // A find that has been taken changes its kind. If it is still the same afterwards, he
        // didn't get it.
        const int kind = find->kind;
        const auto isThere = [find] { return WalksOnFloor() && DistanceTo(find->pos) <= find->radius; };
        // The second try is for a full bag: he throws one thing away and opens the same find
        // again.
        for (int tries = 0; tries < 2; tries++) {
            if (isThere()) co_await Press(kPadCross);
            co_await SeeItThrough();
            if (!isThere() || find->kind != kind || !HasNoRoomForKey()) break;
            co_await InBag(ThrowOneAway);
        }
        if (WalksOnFloor() && find->kind == kind) {
            // With a path the first failure goes to missed, and the second one to finds. Without a
            // path it goes to finds at once.
            const bool isSecond = std::ranges::count(shutAway.missed, find) > 0;
            (isSecond || FindPath(find->pos, near).empty() ? shutAway.finds : shutAway.missed).push_back(find);
        }
        if (mode != kModeDungeon) co_return;
        co_await Fight();
    }
}

Play CollectAll() {
    // What lies behind the locked door waits until its key has been found.
    for (int i = 0; i < CFloor::kEvents && mode == kModeDungeon; i++) {
        co_await Drink();
        co_await Refresh();  // nobody goes home thirsty with a full bottle in the bag
        if (IsWeary() || !NearestFind({})) co_return;
        // Single finds at first, so that thirst and weariness are looked at in between; from the
        // ninth round two at a time, then three. The limit of the loop ends it even if something
        // can never be taken.
        co_await Collect(1 + i / 8);
    }
}

// A key is still missing: he tries again what he was kept from.
static Play SearchAgain() {
    // Forgets both lists, so that even finds given up for good are tried once more.
    shutAway = {};
    co_await Collect(CFloor::kEvents);
}

// Whoever bars the stair falls first.
static Play ClearStair() {
    for (int tries = 0; tries < 8 && IsGateGuarded() && WalksOnFloor(); tries++) {
        const int guard = NearestMonster([](const MONSTOR_STATUS&) { return true; });
        if (guard < 0) co_return;
        co_await Refresh();
        // The monster may walk off meanwhile, since the walk aims at where it stood at the start.
        // The next round then looks for the nearest one again.
        co_await WalkOnFloor(MainMonstorUnit.slotModel[guard][0].GetPosition(), ArmOfMember());
        co_await Fight();
    }
}

static const Vector& WhereKeeperFell() {
    int keeper = 0;
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[i];
        // The dead keep their keyItem, and that is how the slot is found. If none matches, the
        // place of slot 0 is returned.
        if (monster.keyItem == NowDngMap->gateKeyNo && monster.life <= 0) keeper = i;
    }
    return MainMonstorUnit.slotModel[keeper][0].GetPosition();
}

// From the monster that has it, or had it.
static Play FetchGateKey() {
    for (int tries = 0; tries < 8 && IsGateKeyMissing() && WalksOnFloor(); tries++) {
        // Three cases follow from this: a living monster has a key and must be fought, the key
        // lies where its keeper fell, or it has to be in a box.
        const int keeper = NearestMonster([](const MONSTOR_STATUS& monster) { return monster.keyItem >= 0; });
        if (keeper < 0 && RandomItem.CheckItemNo(NowDngMap->gateKeyNo)) {
            const Vector& there = WhereKeeperFell();
            if (HasNoRoomForKey()) {
                co_await InBag(ThrowOneAway);
                co_await StepAside(there, 1, 20);  // whoever stands on it has been refused
            }
            co_await PickUpAt(there);
            continue;
        }
        if (keeper < 0) {  // then it sits in one of the boxes
            co_await SearchAgain();
            continue;
        }
        co_await Refresh();
        // A reference on purpose: after the walk it tells where the monster is now, not where it
        // was.
        const Vector& at = MainMonstorUnit.slotModel[keeper][0].GetPosition();
        co_await WalkOnFloor(at, ArmOfMember());
        if (WalksOnFloor() && DistanceTo(at) > kFar) co_await SearchAgain();  // a door's key is among it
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
        // The guard first, then the key, and the stair last. Each round checks all of it again, as
        // a fight or a scene may have kept him from any of these.
        co_await ClearStair();
        co_await FetchGateKey();
        co_await Refresh();
        const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventOnward);
        if (!stair) GiveUp("a floor without a stair");
        // A copy, since the events of this floor may be gone once he has gone down.
        const Vector there = stair->pos;
        co_await WalkOnFloor(there, 4);
        if (!isThere() && WalksOnFloor() && DistanceTo(there) > kFar) co_await SearchAgain();
        co_await Wait(60);
    }
    co_await SeeItThrough();
}

Play GoHome() {
    const CDungeonEventData* stair = NowEventMan->FindSwitch(kEventHome);
    if (!stair) GiveUp("a floor without a way home");
    const Vector there = stair->pos;
    // The open question ends the loop before SeeItThrough could answer it with no. The presses of
    // Cross below then accept it.
    const auto isThere = [] { return mode != kModeDungeon || AsksWhetherHome(); };
    for (int tries = 0; tries < 8 && !isThere(); tries++) {  // somebody or a find may have come between
        co_await SeeItThrough();
        co_await WalkOnFloor(there, 4);
        co_await Wait(60);
    }
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown; }, "the way home");
}

Play FollowThreadHome() {
    constexpr int kUp = 4;
    bool isOpen = false;
    co_await OpenMenuBelow(isOpen);
    // He left the dungeon before the menu came, so there is nothing to do.
    if (!isOpen) co_return;
    while (InGameMenu.slot != kUp) co_await Press(kPadDown);
    co_await Press(kPadCross);
    co_await Wait(60);
    // Moves to the other answer first, as Cross takes the one that is marked.
    co_await Press(kPadUp);
    co_await Press(kPadCross);
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown; }, "the town");
}

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/floor_items.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "monster/monster_unit.h"
#include "party/party_status.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

// --- places

// On random floors there aren't too many in one place. Others have the room that they have.
static bool IsCrowded(const Vector& spot) {
    static constexpr float kApart = 25;
    const float kAround = NowFloor->randomFloor ? 480 : 0;
    static constexpr int kMostAround = 2;
    int around = 0;
    for (int i = 0; i < kMonsters; i++) {
        if (unit.slot[i].state == MONSTOR_STATUS::kFree) continue;
        const float distance = DistVector(unit.slotModel[i][0].GetPosition(), spot);
        if (distance < kApart) return true;
        if (distance < kAround) around++;
    }
    return around > kMostAround;
}

// Floors that are always the same have no list of free places. Any will do that is level, wide enough, and not where
// the party arrives: their first part.
static bool IsOpenSpot(Vector& spot, float width) {
    static constexpr float kReach = 60, kAbove = 10, kLevel = 2;
    static CCPoly polys[400];
    const int found = NowFloor->setCollisionData(polys, spot, kReach, 1);
    const auto around = std::span(polys).first(static_cast<size_t>(found));
    const Vector chest = {spot.x, kAbove, spot.z, 1};
    Vector ground, pushed;
    if (CheckHitVertical(ground, around, chest, -kAbove, 0) < 0 || std::abs(ground.y) > kLevel) return false;
    spot.y = ground.y;
    return !CheckWidth(pushed, around, chest, width, 0);
}

// With so much room around it. Great ones stand at the far end, opposite the stair.
static bool FindOpenSpot(Vector& spot, bool isGreat, float room) {
    static constexpr int kTries = 400;
    static constexpr float kAside = 70, kFromArrival = 300;
    const Vector& arrival = NowFloor->parts[0].offset[0];
    float best = -1e9f;
    int count = 0;
    while (count < CFloor::kParts && NowFloor->parts[count].IsUsed()) count++;
    for (int i = 0; count > 0 && i < kTries; i++) {
        const Vector& part = NowFloor->parts[RandomBelow(count)].offset[0];
        Vector at = {part.x + kAside * (2 * rnd() - 1), 0, part.z + kAside * (2 * rnd() - 1), 1};
        const float fitness = at.z - 2 * std::abs(at.x - arrival.x);
        if (fitness <= best || DistVector(at, arrival) < kFromArrival || !IsOpenSpot(at, room)) continue;
        spot = at;
        if (!isGreat) return true;
        best = fitness;
    }
    return best > -1e9f;
}

static bool FindSpot(Vector& spot, int kind) {
    static constexpr float kRoom = 10, kHall = 70;
    if (NowFloor->randomFloor) return NowFloor->SearchiDoPutArea(0, 0, kFloorSide, kFloorSide, spot) != 0;
    const MONSTOR_DATA& data = unit.kindData[std::max(kind, 0)];
    const bool isGreat = data.type == MONSTOR_DATA::kBoss;
    // A door would hide half of a great one, so it stands out in the hall, if there is one.
    return (isGreat && FindOpenSpot(spot, isGreat, kHall)) || FindOpenSpot(spot, isGreat, data.radius + kRoom);
}

// False: there is no room on the floor, or for another monster.
static bool PlaceMonster(int wantedKind, bool (&isPlaced)[kMonsterKinds]) {
    static constexpr int kTries = 65000;
    static constexpr float kFreeAround = 20;
    for (int i = 0; i < kTries; i++) {
        Vector spot{0, 0, 0, 1};
        if (!FindSpot(spot, wantedKind)) return false;
        if (!NowFloor->IsSpotFree(spot, kFreeAround) || IsCrowded(spot)) continue;
        int kind = wantedKind;
        if (kind < 0) {
            kind = RandomBelow(unit.kindCount);
            if (!unit.kindData[kind].MayRepeat() && isPlaced[kind]) continue;
            isPlaced[kind] = true;
        }
        if (!SetupViewMonstor(kind, spot, -1)) return false;
        if (unit.slot[unit.current].type == MONSTOR_DATA::kBoss) {  // looks at whoever comes
            unit.slotModel[unit.current][0].SetRotation(0, kPi, 0);
        }
        return true;
    }
    return false;
}

void ArrangementPos(int count, int kind) {
    bool isPlaced[kMonsterKinds] = {};
    if (unit.kindCount <= 0) return;
    for (int i = 0; i < count; i++) {
        if (!PlaceMonster(kind, isPlaced)) return;
    }
}

// --- gate keys

static bool HasOpenStair() { return UserStatus->floor + 1 == ThisDungeon().openStair; }

static bool CanBeReached(int slot) {
    const Vector& pos = unit.slotModel[slot][0].GetPosition();
    const int x = FloorCell(pos.x), y = FloorCell(pos.z);
    return NowFloor->CellAt(x, y) && !NowFloor->sealed[static_cast<size_t>(x + kFloorSide * y)];
}

// Whom everybody can reach comes first, and among them who may carry one. When there is nobody, anybody has it.
static MONSTOR_STATUS* DrawCarrier() {
    for (const bool isNear : {true, false}) {
        for (const bool anybody : {false, true}) {
            int fit[kMonsters];
            int count = 0;
            for (int i = 0; i < kMonsters; i++) {
                const MONSTOR_STATUS& monster = unit.slot[i];
                const bool isFit = monster.state != MONSTOR_STATUS::kFree && monster.keyItem == -1;
                if (isFit && (anybody || monster.keyOk) && (!isNear || CanBeReached(i))) fit[count++] = i;
            }
            if (count > 0) return &unit.slot[fit[RandomBelow(count)]];
        }
    }
    return nullptr;
}

void SetKey() {
    static constexpr int kFewestMonsters = 2;
    if (unit.bin2Mode || HasOpenStair() || unit.liveCount < kFewestMonsters) return;
    for (const int16_t key : ThisDungeon().gateKeys) {
        const int owned = UserStatus->SearchItemIndexNo(key);
        std::printf("check ---> %d\n", owned);
        if (owned >= 0 || RandomItem.CheckItemNo(key)) continue;
        MONSTOR_STATUS* carrier = DrawCarrier();
        if (!carrier) return;
        carrier->keyOk = 1;
        carrier->keyItem = key;
    }
}

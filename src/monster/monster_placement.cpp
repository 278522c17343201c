#include <algorithm>
#include <cmath>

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

static bool IsCrowded(const Vector& spot) {
    static constexpr float kApart = 25;
    static constexpr float kAround = 480;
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
static bool FindOpenSpot(Vector& spot, float width) {
    static constexpr int kTries = 400;
    static constexpr float kAside = 70, kReach = 60, kAbove = 10, kLevel = 2, kFromArrival = 300;
    static CCPoly polys[400];
    int count = 0;
    while (count < CFloor::kParts && NowFloor->parts[count].IsUsed()) count++;
    for (int i = 0; count > 0 && i < kTries; i++) {
        const Vector& part = NowFloor->parts[RandomBelow(count)].pos;
        const Vector at = {part.x + kAside * (2 * rnd() - 1), 0, part.z + kAside * (2 * rnd() - 1), 1};
        if (DistVector(at, NowFloor->parts[0].pos) < kFromArrival) continue;
        const int found = NowFloor->setCollisionData(polys, at, kReach, 1);
        const auto around = std::span(polys).first(static_cast<size_t>(found));
        const Vector chest = {at.x, kAbove, at.z, 1};
        Vector ground, pushed;
        if (CheckHitVertical(ground, around, chest, -kAbove, 0) < 0 || std::abs(ground.y) > kLevel) continue;
        if (CheckWidth(pushed, around, chest, width, 0)) continue;
        spot = {at.x, ground.y, at.z, 1};
        return true;
    }
    return false;
}

static bool FindSpot(Vector& spot, int kind) {
    static constexpr float kRoom = 10;
    if (NowFloor->randomFloor) return NowFloor->SearchiDoPutArea(0, 0, kFloorSide, kFloorSide, spot) != 0;
    return FindOpenSpot(spot, unit.kindData[std::max(kind, 0)].radius + kRoom);
}

static bool MayRepeat(int type) { return type == MONSTOR_DATA::kOrdinary || type == MONSTOR_DATA::kSmallMimic; }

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
            if (!MayRepeat(unit.kindData[kind].type) && isPlaced[kind]) continue;
            isPlaced[kind] = true;
        }
        return SetupViewMonstor(kind, spot, -1) != 0;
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

int GateKey(int dungeon, int index) {
    static constexpr int kKeys[kDungeons][kGateKeys] = {{195, -1, -1}, {196, 198, 205}, {201, -1, -1}, {202, -1, -1},
                                                        {203, -1, -1}, {204, -1, -1},   {206, -1, -1}};
    return Within(dungeon, kDungeons) && Within(index, kGateKeys) ? kKeys[dungeon][index] : -1;
}

static bool HasOpenStair() { return Session.selectMapNo == 2 && UserStatus->floor == 16; }

// Who may carry one is asked first; when there is nobody, everybody may.
static MONSTOR_STATUS* DrawCarrier() {
    for (const bool anybody : {false, true}) {
        int fit[kMonsters];
        int count = 0;
        for (int i = 0; i < kMonsters; i++) {
            const MONSTOR_STATUS& monster = unit.slot[i];
            const bool isFit = monster.state != MONSTOR_STATUS::kFree && monster.keyItem == -1;
            if (isFit && (anybody || monster.keyOk)) fit[count++] = i;
        }
        if (count > 0) return &unit.slot[fit[RandomBelow(count)]];
    }
    return nullptr;
}

void SetKey() {
    static constexpr int kFewestMonsters = 2;
    if (unit.bin2Mode || HasOpenStair() || unit.liveCount < kFewestMonsters) return;
    for (int i = 0; i < kGateKeys; i++) {
        const int key = GateKey(Session.selectMapNo, i);
        if (key < 0 || UserStatus->SearchItemIndexNo(key) >= 0 || RandomItem.CheckItemNo(key)) continue;
        MONSTOR_STATUS* carrier = DrawCarrier();
        if (!carrier) return;
        carrier->keyOk = 1;
        carrier->keyItem = static_cast<int16_t>(key);
    }
}

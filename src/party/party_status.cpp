/*
 * Keeps the party's record: a new game fills it, entering floors and taking pieces updates it, and
 * Step runs thirst and the changes of life and water each frame. A change is a target and a step
 * per member; step 0 means that none runs and the target is stale. AddNowLife, SetNextLife and
 * AddDrink start one, Step carries it on, and a new one first ends the old at its target. Init has
 * to come before SetResLimmitZone, which writes the zone only where the floor has one.
 */
#include "party/party_status.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

#include "core/numbers.h"
#include "party/dungeon_rows.h"
#include "party/item_tables.h"

constinit CUserStatus* UserStatus = nullptr;
constinit WEAPON_HAVE NowWeaponHave{};

void CDngStatusData::Initialize() {
    static constexpr float kWater = 30;

    dungeon = floor = previousFloor = -1;
    member = 0;
    partySize = 1;
    for (int who = 0; who < kMembers; who++) {
        maxLife[who] = life[who] = kMemberRows[who].life;
        memberValue[who] = kMemberRows[who].skill;
    }
    std::ranges::fill(maxWater, kWater);
    std::ranges::fill(water, kWater);
    miniMapMode = 1;
    std::ranges::fill(deepestFloor, -1);
    for (auto& floors : pieceSlot) {
        for (auto& slots : floors) std::ranges::fill(slots, kNoPiece);
    }
    for (auto& pieces : piece) {
        for (Piece& entry : pieces) entry.number = -1;
    }

    // Empty slots read -1, since 0 is a valid slot, and they must be marked before GetItem looks
    // for a place. Only member 0 starts with a slot in hand.
    std::ranges::fill(equipped, -1);
    equipped[0] = 0;
    pack.capacity = 50;
    std::ranges::fill(pack.active, -1);
    std::ranges::fill(pack.number, -1);
    for (auto& slots : weapon) {
        for (WEAPON_HAVE& slot : slots) slot.number = -1;
    }
    for (ATTACH_LIST& slot : attach) slot.number = -1;
    GetItem(Item::Pruner, 0);
    InitResLimmitZone();
}

void CDngStatusData::SetNowFloor(int newFloor) {
    previousFloor = floor;
    floor = static_cast<int8_t>(newFloor);
    // The record only rises: with 4 as the deepest, floor 2 leaves it and floor 6 raises it.
    // WhoWalksAlone takes a floor as crossed once this is greater than it.
    if (Within(dungeon, kDungeons)) deepestFloor[dungeon] = std::max(deepestFloor[dungeon], floor);
}

void CDngStatusData::SetDead() { money /= 2; }

// With -1 no floor counts as crossed, so WhoWalksAlone holds again from the top of the last
// dungeon.
void CDngStatusData::ClearMurkwell() { deepestFloor[kDungeons - 1] = -1; }

void CDngStatusData::AddKills() {
    if (Within(dungeon, kDungeons) && Within(floor, kKillFloors)) kills[dungeon][floor]++;
}

int CDngStatusData::ChkKills(int where, int onFloor) const {
    return Within(where, kDungeons) && Within(onFloor, kKillFloors) ? kills[where][onFloor] : 0;
}

void CDngStatusData::InitResLimmitZone() {
    for (int where = 0; where < kDungeons; where++) {
        std::ranges::fill(limitZone[where], -1);
        const DungeonRow& row = GetDungeonRow(where);
        // Only a draw that hits an allowed floor counts, so a row with draws needs at least one
        // such floor or the loop never ends. Hitting a floor twice overwrites its zone, which
        // leaves fewer zones than draws.
        for (int i = 0; i < row.zoneDraws;) {
            const int onFloor = RandomBelow(row.zoneFloors);
            if (!row.MayHaveZone(onFloor)) continue;
            i++;
            limitZone[where][onFloor] = RandomBelow(100) < 50 ? kThirst : kOblivion;
        }
    }
}

void CDngStatusData::SetResLimmitZone() {
    if (!Within(dungeon, kDungeons) || !Within(floor, kZoneFloors)) return;
    // Games that began earlier may have one anywhere.
    if (limitZone[dungeon][floor] != -1 && GetDungeonRow(dungeon).MayHaveZone(floor)) zone = limitZone[dungeon][floor];
}

int CDngStatusData::WhoWalksAlone() const {
    // Having gone deeper lifts the rule: deepest 7 on floor 5 gives -1, deepest 5 on floor 5 still
    // asks the row.
    if (!Within(dungeon, kDungeons) || deepestFloor[dungeon] > floor) return -1;
    const int who = GetDungeonRow(dungeon).WhoAlone(floor);
    // A lone walker who hasn't joined or is down can't be demanded, so the floor is then open to
    // all.
    return Within(who, partySize) && life[who] > 0 ? who : -1;
}

int CDngStatusData::GetAtraNum(int where, int onFloor) const {
    if (!Within(where, kPieceDungeons) || !Within(onFloor, kPieceFloors)) return 0;
    return static_cast<int>(std::ranges::count(pieceSlot[where][onFloor], kPieceTaken));
}

int CDngStatusData::GetMaxAtraNum(int where, int onFloor) const {
    if (!Within(where, kPieceDungeons) || !Within(onFloor, kPieceFloors)) return 0;
    // Taken pieces still count, because GetAtraData overwrites their slot with kPieceTaken instead
    // of emptying it.
    return kPieceSlots - static_cast<int>(std::ranges::count(pieceSlot[where][onFloor], kNoPiece));
}

int CDngStatusData::SetGetAtra(int where, int onFloor, int value) {
    if (!Within(where, kPieceDungeons) || !Within(onFloor, kPieceFloors)) return 0;
    int32_t(&slots)[kPieceSlots] = pieceSlot[where][onFloor];
    auto* slot = std::ranges::find(slots, kNoPiece);
    if (slot == std::end(slots)) return -1;
    *slot = value;
    return static_cast<int>(slot - slots);
}

void CDngStatusData::SetCopyAtraList(int where, int onFloor, int32_t (&list)[kPieceSlots]) const {
    if (!Within(where, kPieceDungeons) || !Within(onFloor, kPieceFloors)) return;
    std::ranges::copy(pieceSlot[where][onFloor], list);
}

void CDngStatusData::GetAtraData(int where, int onFloor, int index) {
    if (!Within(where, kPieceDungeons) || !Within(onFloor, kPieceFloors) || !Within(index, std::size(piece[0]))) return;
    int32_t(&slots)[kPieceSlots] = pieceSlot[where][onFloor];
    // A slot that names this piece goes first, then one still left to choice. With neither,
    // nothing changes, and the piece's count stays too.
    auto* slot = std::ranges::find(slots, index);
    if (slot == std::end(slots)) slot = std::ranges::find(slots, kPieceToChoose);
    if (slot == std::end(slots)) return;
    *slot = kPieceTaken;
    Piece& taken = piece[where][index];
    if (--taken.left == 0) taken.number = -1;
}

void CDngStatusData::Init() {
    std::ranges::fill(thirst, 0.0f);
    // Running changes are dropped where they stand; unlike EndChange, this doesn't carry life and
    // water to their targets.
    std::ranges::fill(lifeStep, 0);
    std::ranges::fill(waterStep, 0);
    for (auto& values : reserved3) std::ranges::fill(values, 0);
    waterHold = statusHold = 0;
    zone = -1;
    ClearEventFlag();
}

void CDngStatusData::ClearEventFlag() { std::ranges::fill(eventFlag, 0); }

int CDngStatusData::ChkEventFlag(int flag) const {
    if (Within(flag, kEventFlags)) return eventFlag[flag];
    std::printf("err flag\n");
    return 0;
}

// How far a value goes in one frame when it covers `rate` hundredths of the way: at least 1, unless it is there.
static int16_t FrameStep(float now, int target, float rate) {
    // From 40 to 90 at rate 10 the way is 50 and the step 5. From 40 to 43 it would be 0.3, which
    // gives 0, so the last line makes it 1; otherwise the change would never start.
    const float way = static_cast<float>(target) - now;
    const int step = ToInt(rate * way / 100);
    if (step != 0 || way == 0) return static_cast<int16_t>(step);
    return way < 0 ? -1 : 1;
}

template <typename T>
static void EndChange(T& value, int16_t& step, int16_t target) {
    // With step 0 the target is left over from an earlier change and must not be written.
    if (step != 0) value = target;
    step = 0;
}

template <typename T>
static void AdvanceChange(T& value, int16_t& step, int16_t target) {
    const T next = static_cast<T>(value + step);
    // The sign of the step tells the direction, and the last step is cut to land on the target:
    // from 50 to 40 by -4 goes 46, 42, 40.
    if (step < 0 ? next <= target : next >= target) {
        EndChange(value, step, target);
    } else {
        value = next;
    }
}

void CDngStatusData::Suffer(int who, const AilmentRule& rule) {
    // Stone on a poisoned and cursed member: 0x30 loses the poison bit and gains 0x4, giving 0x24.
    // Stone and strength share one timer, which works because stone ends strength and keeps it
    // off.
    statusError[who] = (statusError[who] & ~rule.ends) | rule.error;
    if (rule.time > 0) statusErrorTime[who] = rule.time;
}

int CDngStatusData::GrowBag(int more) {
    const int old = pack.capacity;
    const int capacity = std::clamp(old + more, 0, ITEM_PACK::kMostCapacity);
    // A slot behind the old capacity may already hold an item; that one stays, and only numbers
    // below kFirstItem become free slots. A negative `more` skips the loop.
    for (int i = old; i < capacity; i++) {
        if (pack.number[i] < kFirstItem) pack.number[i] = Item::Nothing;  // what was too much fits now
    }
    pack.capacity = static_cast<uint8_t>(capacity);
    return capacity;
}

void CDngStatusData::AddNowLife(int who, int amount, float rate) {
    if (!Within(who, kMembers)) return;
    // The amount counts from where a running change would end, not from what is shown: at 44 on
    // the way to 30, a loss of 10 aims at 20. SetNextLife then finds no change to end.
    EndChange(life[who], lifeStep[who], lifeTarget[who]);
    SetNextLife(who, life[who] + amount, rate);
}

void CDngStatusData::SetNextLife(int who, int value, float rate) {
    if (!Within(who, kMembers)) return;
    EndChange(life[who], lifeStep[who], lifeTarget[who]);
    lifeTarget[who] = static_cast<int16_t>(std::clamp<int>(value, 0, maxLife[who]));
    if (rate == 0) {
        life[who] = lifeTarget[who];
    } else {
        lifeStep[who] = FrameStep(life[who], lifeTarget[who], rate);
    }
}

void CDngStatusData::AddDrink(int who, int amount, float rate) {
    if (!Within(who, kMembers)) return;
    EndChange(water[who], waterStep[who], waterTarget[who]);
    const float filled = water[who] + static_cast<float>(amount);
    if (rate == 0) {
        water[who] = std::clamp(filled, 0.0f, maxWater[who]);
        return;
    }
    // A running change aims at a whole number, as targets are integers; rate 0 above keeps the
    // fraction.
    waterTarget[who] = static_cast<int16_t>(std::clamp(ToInt(filled), 0, ToInt(maxWater[who])));
    waterStep[who] = FrameStep(water[who], waterTarget[who], rate);
}

// Someone at 12 whose running change ends at 0 already counts as dead.
int CDngStatusData::CheckLife() const { return life[member] > 0 && (lifeStep[member] == 0 || lifeTarget[member] > 0); }

void CDngStatusData::Step(int holdWater) {
    static constexpr float kThirstStep = 1.0f / 120;  // an empty bottle costs one life every two seconds
    if (statusHold != 0) return;

    // Either hold stops only the drain; an empty bottle goes on costing life.
    if (waterHold == 0 && holdWater == 0) {
        // The factors multiply: a thirst zone with both weapon options drains 5 * 0.8 * 2 = 8
        // times as fast.
        float drain = 0.003f * GetDungeonRow(dungeon).thirst;
        if (zone == kThirst) drain *= 5;
        if (NowWeaponHave.options & kSavesWater) drain *= 0.8f;
        if (NowWeaponHave.options & kThirstsForFights) drain *= 2;
        water[member] = std::max(0.0f, water[member] - drain);
    }
    if (water[member] <= 0) {
        thirst[member] += kThirstStep;
        // Half a step of slack absorbs the rounding of 120 additions: 119 steps reach about 0.992,
        // below the limit of 0.996, and the 120th passes it.
        if (thirst[member] > 1 - kThirstStep / 2) {
            thirst[member] = 0;
            // One life at rate 10 gives a step of -1, which the loop below carries out in this
            // same frame.
            AddNowLife(member, -1, 10);
        }
    }
    for (int who = 0; who < kMembers; who++) {
        if (waterStep[who] != 0) AdvanceChange(water[who], waterStep[who], waterTarget[who]);
        if (lifeStep[who] != 0) AdvanceChange(life[who], lifeStep[who], lifeTarget[who]);
    }
}

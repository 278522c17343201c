/*
 * Turns the markers declared for kinds of parts into placed ones with a world position and
 * heading, and finds the one that applies at a point. SetupEvent walks the floor and gives every
 * placement a free entry of `placed` through Place and Set. An entry points back into `events`, so
 * number, radius and hit owner are shared by all placements of a declaration, while `on` and
 * `hold` belong to each one alone.
 */
#include "dungeon/map_events.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "battle/hit_volumes.h"
#include "dungeon/dungeon_map.h"
#include "graphics/vecmath.h"

constinit CDungeonEventMan DngEventMan;
constinit CDungeonEventMan UraEventMan;
constinit CDungeonEventMan* NowEventMan = &DngEventMan;

// Copies the start values, so that switching one placement leaves the declaration as it was.
// Position and yaw are not touched; Place fills them in afterwards.
void CDungeonEventData::Set(CDungeonEvent* newEvent) {
    event = newEvent;
    hold = event->holdInit;
    on = event->onInit;
    inUse = 1;
    link = -1;
}

// The declarations in `events` stay. SetupEvent doesn't clear by itself: it adds to whatever is
// still placed.
void CDungeonEventMan::ClearPlaced() {
    for (CDungeonEventData& data : placed) data = {};
}

// Doesn't claim the entry: the same one comes back until the caller sets `used`.
CDungeonEvent* CDungeonEventMan::SearchSlot() {
    CDungeonEvent* event = std::ranges::find(events, 0, &CDungeonEvent::used);
    return event == std::end(events) ? nullptr : event;
}

CDungeonEvent* CDungeonEventMan::SearchPartsID(int i, int part) {
    return events[i].used && events[i].partsId == part ? &events[i] : nullptr;
}

CDungeonEventData* CDungeonEventMan::SearchDataSlot() {
    CDungeonEventData* data = std::ranges::find_if(placed, [](const auto& each) { return !each.event || !each.inUse; });
    return data == std::end(placed) ? nullptr : data;
}

int CDungeonEventMan::GetDataNum() const {
    return static_cast<int>(std::ranges::count_if(placed, [](const auto& each) { return !each.event || !each.inUse; }));
}

void CDungeonEventMan::SearchDataSwitch(int switchNo, int on) {
    for (CDungeonEventData& data : placed) {
        if (data.event && data.inUse && data.event->switchNo == switchNo) data.on = on != 0;
    }
}

void CDungeonEventMan::SearchItemEventHold(int switchNo) {
    for (CDungeonEventData& data : placed) {
        if (data.event && data.inUse && data.event->switchNo == switchNo) data.hold = 0;
    }
}

void CDungeonEventMan::StopAt(const Vector& pos) {
    for (CDungeonEventData& data : placed) {
        if (data.event && data.inUse && DistVector(data.pos, pos) < 1) data.Stop();
    }
}

// Doesn't look at the switch; SearchDataSlotPos does that before it calls. The distance runs from
// the volume's centre to the marker, against the marker's radius alone.
CDungeonEventData* CDungeonEventMan::CheckCollisionDataHit(int i) {
    CDungeonEventData& data = placed[i];
    if (!data.event || data.event->hitOwner == -1) return nullptr;
    for (int hit = 0; hit < CCollisionData::kVolumes; hit++) {
        const HIT_VOLUME& volume = CColData.volume[hit];
        if (!CColData.active[hit] || volume.user != data.event->hitOwner) continue;
        if (data.event->hitKind != CDungeonEvent::kAnyAttack && volume.user2 != data.event->hitKind) continue;
        if (DistVector(volume.pos, data.pos) <= data.event->radius) return &data;
    }
    return nullptr;
}

// The first match in the order of placing wins, not the nearest. A marker with a hit owner never
// answers to `pos`, only to an active volume of that owner.
CDungeonEventData* CDungeonEventMan::SearchDataSlotPos(const Vector& pos) {
    for (int i = 0; i < kPlaced; i++) {
        if (!placed[i].CheckSwitch()) continue;
        const bool isNear =
            placed[i].event->hitOwner == -1 && DistVector(placed[i].pos, pos) <= placed[i].event->radius;
        if (isNear || CheckCollisionDataHit(i)) return &placed[i];
    }
    return nullptr;
}

const CDungeonEventData* CDungeonEventMan::FindSwitch(int switchNo) const {
    const CDungeonEventData* data = std::ranges::find_if(
        placed, [=](const auto& each) { return each.event && each.inUse && each.event->switchNo == switchNo; });
    return data == std::end(placed) ? nullptr : data;
}

// Height is tested apart from the flat distance: a marker of radius 20 answers up to 30 away on
// the plane, if it is less than 40 higher or lower.
CDungeonEventData* CDungeonEventMan::SearchDataSlotPos2(const Vector& pos) {
    static constexpr float kLevel = 40;
    static constexpr float kFarther = 10;
    for (CDungeonEventData& data : placed) {
        if (!data.CheckSwitch() || std::abs(data.pos.y - pos.y) >= kLevel) continue;
        if (std::hypot(data.pos.x - pos.x, data.pos.z - pos.z) <= data.event->radius + kFarther) return &data;
    }
    return nullptr;
}

// Null `pos`: where the part stands already.
bool CDungeonEventMan::Place(CDungeonEvent& event, int turns, const Vector* pos) {
    CDungeonEventData* data = SearchDataSlot();
    if (!data) {
        std::printf("** eventdata err \n");
        return false;
    }
    data->Set(&event);
    // All placements of a part share this frame, so it is turned and moved first and the marker's
    // world place read right after, before the next placement moves it again.
    event.rootFrame->SetRotation(0, TurnAngle(LimitTurns(turns)), 0);
    if (pos) event.rootFrame->SetPosition(*pos);
    Matrix world;
    event.markerFrame->GetLWMatrix(world);
    // The heading of the marker's own z axis: if that points along world x, this is atan2(1, 0), a
    // quarter turn.
    data->yaw = std::atan2(world[2].x, world[2].z);
    event.markerFrame->GetWorldPosition(data->pos, {0, 0, 0, 1});
    return true;
}

void CDungeonEventMan::SetupEvent(CDungeonMap& map, int random) {
    static constexpr int kSide = 16;  // nothing happens beyond
    if (random != 1) {
        // The list of parts ends at the first unused one. Here each part stands once, where its
        // frame already is.
        for (int part = 0; part < CFloor::kParts && map.parts[part].IsUsed(); part++) {
            for (int i = 0; i < kEvents; i++) {
                CDungeonEvent* event = SearchPartsID(i, part);
                const int turns = static_cast<int>(map.parts[part].subRot[0]) + map.parts[part].colRot;
                if (event && !Place(*event, turns, nullptr)) return;
            }
        }
        return;
    }
    for (int y = 0; y < kSide; y++) {
        for (int x = 0; x < kSide; x++) {
            const MAPPARTS& cell = *map.CellAt(x, y);
            // Leaves out cells without a valid part, before `part` is used as an index below.
            if (!Within(cell.part, CFloor::kParts)) continue;
            for (int i = 0; i < kEvents; i++) {
                CDungeonEvent* event = SearchPartsID(i, cell.part);
                const Vector centre = CellCentre(x, y);
                // One part may fill many cells and gets a placement in each. A full table ends the
                // whole setup, not just this cell.
                if (event && !Place(*event, cell.rot + map.parts[cell.part].colRot, &centre)) return;
            }
        }
    }
}

/*
 * Places the models of a floor's parts, keeps the slots for boxes, town pieces and chalk rings,
 * and gathers collision triangles around a point. Putting down a box or piece also takes a
 * MAP_EVENT slot whose index leads back to it, and GetActiveIvent finds that slot by the hero's
 * position. One collision model serves many places, so it is moved to each in turn and read before
 * it moves on. New boxes are turned by FreeHeading, which asks setCollisionData for walls, so
 * cells and parts have to be ready before boxes are added.
 */
#include "battle/floor.h"

#include <algorithm>
#include <cmath>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "platform/stop.h"

constinit CFloor* NowFloor = nullptr;

// Turn 3 gives +90 degrees instead of -270: the same heading, but turns 0 to 3 stay between -pi
// and pi / 2.
float TurnAngle(int turns) { return turns == 3 ? kPi / 2 : static_cast<float>(-turns) * kPi / 2; }

static void PlaceFrame(CFrame& frame, int turns, const Vector& pos) {
    frame.SetRotation(0, TurnAngle(turns), 0);
    frame.SetPosition(pos);
}

CFrame* CDungeonParts::GetSearchFrame(const char* name) const {
    for (CFrame* frame : subFrame) {
        CFrame* found = frame ? frame->SearchFrame(name) : nullptr;
        if (found) return found;
    }
    for (CFrame* frame : {colFrame, camFrame}) {
        CFrame* found = frame ? frame->SearchFrame(name) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

void CDungeonParts::SetHealZone(const Vector& centre, float sizeX, float sizeZ) {
    healPos = centre;
    healRadius = sizeX;
    healValue = sizeZ;
    healOn = 1;
}

void CDungeonParts::PlaceModels() {
    for (size_t i = 0; i < kModels; i++) {
        if (!subFrame[i]) continue;
        const int turns = LimitTurns(static_cast<int>(static_cast<float>(rotY) + subRot[i]));
        PlaceFrame(*subFrame[i], turns, {pos.x + offset[i].x, pos.y + offset[i].y, pos.z + offset[i].z, 1});
    }
}

// Only the collision model follows x, y and rot, and only in mode 1. The visible models go by pos
// and rotY, which have to be set before.
void CDungeonParts::DrawCalc(int x, int y, int rot, int mode) {
    PlaceModels();
    if (!colFrame) return;
    if (mode == 1) {
        PlaceFrame(*colFrame, LimitTurns(rot + colRot), CellCentre(x, y));
    } else {
        PlaceFrame(*colFrame, LimitTurns(static_cast<int>(subRot[0]) + colRot), offset[0]);
    }
}

void CDungeonParts::Draw() {
    PlaceModels();
    // The first null ends the models. With 4 of them and oneOf 3, subFrame[0] is drawn everywhere;
    // in column 2, row 1 the sum is 14 + 11 = 25, 25 % 3 = 1, and subFrame[2] joins it. The choice
    // hangs on the place alone, so a cell keeps its look from frame to frame.
    const int count = static_cast<int>(std::ranges::find(subFrame, nullptr) - subFrame), always = count - oneOf;
    for (int i = 0; i < always; i++) MGDraw(subFrame[i]);
    if (oneOf == 0) return;
    // Neighbours differ in both directions, however many there are.
    const int cell = 7 * FloorCell(pos.x + offset[0].x) + 11 * FloorCell(pos.z + offset[0].z);
    MGDraw(subFrame[always + cell % oneOf]);
}

MAPPARTS* CFloor::CellAt(int x, int y) {
    // Each coordinate is tested on its own, because x = 20, y = 0 would otherwise give index 20,
    // the first cell of the next row.
    return Within(x, kFloorSide) && Within(y, kFloorSide) ? &cells[x + kFloorSide * y] : nullptr;
}

// The slot still counts as free until the caller writes its kind, so it must be filled before the
// next call.
MAP_EVENT& CFloor::TakeEvent() {
    for (MAP_EVENT& event : events) {
        if (event.kind == MAP_EVENT::kFree) return event;
    }
    Stop("ivent buffer over !!\n");
}

static MAP_ITEM_BOX* FreeBox(std::span<MAP_ITEM_BOX> boxes) {
    const auto box = std::ranges::find(boxes, 0, &MAP_ITEM_BOX::active);
    return box == boxes.end() ? nullptr : &*box;
}

// Where the hero stands in front of a box.
static void PlaceBoxEvent(MAP_EVENT& event, const MAP_ITEM_BOX& box) {
    // The heading must be final here. A large box with heading 0 gets its event 10 units along +z,
    // so with radius 8 the hero can stand 2 to 18 units from its middle on that line.
    event.pos = box.Before(box.boxType == MAP_ITEM_BOX::kSmall ? 8 : 10);
    event.radius = 8;
}

// Returns the index of the event, not of the box. FreeHeading runs before the slot is written,
// while it is still inactive; otherwise the box's own shape would be gathered as a wall.
int CFloor::SetTreasureBox(const Vector& pos, int itemNo, MAP_ITEM_BOX::Type boxType, int extra, float heading) {
    MAP_ITEM_BOX* box = FreeBox(boxes);
    if (!box) return -1;
    *box = {.active = 1,
            .pos = pos,
            .itemNo = itemNo,
            .closed = 1,
            .boxType = boxType,
            .heading = FreeHeading(pos, heading),
            .extra = extra};
    MAP_EVENT& event = TakeEvent();
    event = {
        .kind = MAP_EVENT::kBox, .cellX = ToInt(pos.x), .cellZ = ToInt(pos.z), .index = static_cast<int>(box - boxes)};
    PlaceBoxEvent(event, *box);
    boxCount++;
    return static_cast<int>(&event - events);
}

void CFloor::SetMimicEvent(float x, float y, float z, int itemNo, MAP_ITEM_BOX::Type boxType) {
    MAP_ITEM_BOX* box = FreeBox(boxes);
    if (!box) return;
    const Vector pos = {x, y, z, 1};
    *box = {.active = 1, .pos = pos, .itemNo = itemNo, .closed = 1, .boxType = boxType, .heading = FreeHeading(pos, 0)};
    MAP_EVENT& event = TakeEvent();
    event = {.kind = MAP_EVENT::kMimic, .index = static_cast<int>(box - boxes)};
    PlaceBoxEvent(event, *box);
}

void CFloor::RsetMimicEvent() {
    for (MAP_EVENT& event : events) {
        if (event.kind != MAP_EVENT::kMimic) continue;
        event.kind = MAP_EVENT::kFree;
        // The box goes with its event: left active, it would still bar the way through
        // setCollisionData.
        boxes[event.index].active = 0;
    }
}

void CFloor::SetAtraBoll(const Vector& pos, int atraNo) {
    if (atraCount >= kBalls) return;
    atraBalls[atraCount] = {.pos = pos, .atraNo = atraNo, .active = 1};
    TakeEvent() = {.kind = MAP_EVENT::kPiece, .pos = pos, .radius = 13, .index = atraCount};
    atraCount++;
}

int CFloor::GetActiveIvent(const Vector& pos) const {
    for (const MAP_EVENT& event : events) {
        // The first slot in range wins, even if a later one is nearer.
        if (event.kind == MAP_EVENT::kFree || DistVector(event.pos, pos) > event.radius) continue;
        return static_cast<int>(&event - events);
    }
    return -1;
}

int CFloor::CheckTreasureBox(const Vector& pos, float dist) const {
    // boxCount counts placements, not slots in use, and can pass 24 once slots are reused; the
    // limit keeps the span inside the array.
    const auto placed = std::span(boxes).first(static_cast<size_t>(std::min(boxCount, kBoxes)));
    return std::ranges::none_of(placed, [&](const auto& box) { return box.active && DistVector(box.pos, pos) < dist; });
}

int CFloor::CheckAtra(const Vector& pos, float dist) const {
    if (Session.selectMapNo >= CDngStatusData::kPieceDungeons) return 1;
    const auto placed = std::span(atraBalls).first(static_cast<size_t>(atraCount));
    return std::ranges::none_of(placed,
                                [&](const auto& ball) { return ball.active && DistVector(ball.pos, pos) < dist; });
}

MAP_TRAP_CIRCLE* CFloor::CheckTrapCircle(const Vector& pos, float dist) {
    for (MAP_TRAP_CIRCLE& trap : traps) {
        if (trap.state != MAP_TRAP_CIRCLE::kOff && DistVector(trap.pos, pos) < dist) return &trap;
    }
    return nullptr;
}

bool CFloor::IsSpotFree(const Vector& pos, float dist) {
    return CheckTreasureBox(pos, dist) && CheckAtra(pos, dist) && !CheckTrapCircle(pos, dist);
}

void CFloor::initTrapCircle() {
    for (MAP_TRAP_CIRCLE& trap : traps) trap.state = MAP_TRAP_CIRCLE::kOff;
}

void CFloor::SetupTrapCircle(const Vector& pos) {
    static constexpr int kKinds = 10;
    for (MAP_TRAP_CIRCLE& trap : traps) {
        if (trap.state != MAP_TRAP_CIRCLE::kOff) continue;
        trap = {.pos = pos, .state = MAP_TRAP_CIRCLE::kArmed, .trapKind = RandomBelow(kKinds)};
        return;
    }
}

MAP_TRAP_CIRCLE* CFloor::DistTrapCircle(const Vector& hero) {
    static constexpr float kReach = 5;
    for (MAP_TRAP_CIRCLE& trap : traps) {
        if (trap.state != MAP_TRAP_CIRCLE::kArmed || DistVector(trap.pos, hero) > kReach) continue;
        // A sprung ring is no longer armed, so it answers only once; a second ring in reach waits
        // for the next call.
        trap.state = MAP_TRAP_CIRCLE::kSprung;
        return &trap;
    }
    return nullptr;
}

void CFloor::StepTrapCircle() {
    for (MAP_TRAP_CIRCLE& trap : traps) {
        if (trap.state != MAP_TRAP_CIRCLE::kSprung) continue;
        // Some 45 steps of pi / 30 reach 1.5 pi; then SetupTrapCircle can use the slot again.
        trap.timer += kPi / 30;
        if (trap.timer >= kPi * 1.5f) trap.state = MAP_TRAP_CIRCLE::kOff;
    }
}

void CFloor::ClearContents() {
    for (MAP_EVENT& event : events) event = {};
    for (MAP_ITEM_BOX& box : boxes) box = {};
    boxCount = 0;
    for (MAP_ATRA_BALL& ball : atraBalls) ball = {};
    atraCount = 0;
    for (MAP_TRAP_CIRCLE& trap : traps) trap = {};
}

// Two opposite corners are enough, since quarter turns keep the sides parallel to the axes, but a
// turn can swap which is lower, so VectorMaxMin sorts them. Corner (3, 5) with one turn on cell
// (2, 1): 30 and 50 units, sine -1, cosine 0, hence x = -50 + 320 = 270 and z = 30 + 160 = 190.
CBoxVu0 AreaInWorld(const FREE_AREA::Rect& area, int turns, int x, int y) {
    const float angle = kPi * static_cast<float>(4 - turns) / 2;
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    Vector corners[2] = {};
    for (int i = 0; i < 2; i++) {
        const float cx = 10.0f * static_cast<float>(i ? area.x1 : area.x0);
        const float cz = 10.0f * static_cast<float>(i ? area.z1 : area.z0);
        corners[i] = {cz * s + cx * c + kCellSize * static_cast<float>(x), 0,
                      -cx * s + cz * c + kCellSize * static_cast<float>(y), 1};
    }
    CBoxVu0 box;
    VectorMaxMin(box.max, box.min, corners[0], corners[1]);
    return box;
}

int CFloor::SearchiDoPutArea(int x, int y, int w, int h, Vector& out) const {
    static constexpr int kMostAreas = 196;
    CBoxVu0 areas[kMostAreas];
    int count = 0;
    for (int row = std::max(y, 0); row < std::min(y + h, kFloorSide); row++) {
        for (int column = std::max(x, 0); column < std::min(x + w, kFloorSide); column++) {
            const MAPPARTS& cell = cells[column + kFloorSide * row];
            for (const FREE_AREA& record : freeAreas) {
                if (record.part != cell.part) continue;
                const int turns = (record.turns + cell.rot) % 4;
                // Once 196 rectangles are collected, those of later cells are ignored.
                for (int i = 0; i < record.count && count < kMostAreas; i++) {
                    areas[count++] = AreaInWorld(record.areas[i], turns, column, row);
                }
            }
        }
    }
    if (count == 0) return 0;

    // Each rectangle is equally likely whatever its size, so small ones fill up more densely.
    const CBoxVu0& area = areas[RandomBelow(count)];
    const float atX = rnd();
    const float atZ = rnd();
    out = {area.min.x + (area.max.x - area.min.x) * atX, 0, area.min.z + (area.max.z - area.min.z) * atZ, 1};
    return count;
}

// Looks 60 units far from 16 above the place in four headings. A later heading must win by more
// than 1 unit, so near ties go to the earlier one: rooms of 30, 30.5, 60 and 60 give the third. If
// none has more than 1 unit, the result is 0. Each call overwrites the static buffer.
float CFloor::FreeHeading(const Vector& place, float first) {
    static constexpr float kFar = 60, kEyes = 16;
    static CCPoly polys[512];
    const Vector from{place.x, place.y + kEyes, place.z, 1};
    const auto walls = std::span(polys).first(static_cast<size_t>(setCollisionData(polys, from, kFar, 1)));
    float best = 0, most = 0;
    for (int turn = 0; turn < 4; turn++) {
        const float heading = AngleLimit(first + static_cast<float>(turn) * kPi / 2);
        const Vector to{from.x + kFar * std::sin(heading), from.y, from.z + kFar * std::cos(heading), 1};
        Vector wall;
        const float room = CheckHit(wall, walls, from, to, 1, 0) >= 0 ? DistVector(from, wall) : kFar;
        if (room <= most + 1) continue;
        best = heading;
        most = room;
    }
    return best;
}

int CFloor::CreateCollision(std::span<CCPoly> polys, const CBoxVu0& box, int count) const {
    static constexpr float kNear = 400;
    if (!colModel) return count;
    for (const MAP_ATRA_BALL& ball : std::span(atraBalls).first(static_cast<size_t>(atraCount))) {
        // The distance is taken from the hero, not from the box asked about.
        if (!ball.active || DistVector(ball.pos, CharaMain.GetPosition()) > kNear) continue;
        colModel->SetPosition(ball.pos);
        count += colModel->PickUpNearPoly(polys.subspan(static_cast<size_t>(count)), box);
    }
    return count;
}

int CFloor::setCollisionData(std::span<CCPoly> polys, const Vector& pos, float radius, float heightScale) {
    const float height = radius * heightScale;
    const CBoxVu0 box = {.max = {pos.x + radius, pos.y + height, pos.z + radius, 1},
                         .min = {pos.x - radius, pos.y - height, pos.z - radius, 1}};
    int count = 0;
    const auto gather = [&](CFrame& frame) {
        count += frame.PickUpNearPoly(polys.subspan(static_cast<size_t>(count)), box);
    };

    if (randomFloor == 1) {
        static constexpr int kAround[][2] = {{0, 0},   {-1, 0}, {0, -1}, {1, 0}, {0, 1},
                                             {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
        const int x = ToInt(pos.x / kCellSize);
        const int y = ToInt(pos.z / kCellSize);
        // Only these nine cells are looked at, whatever the radius. Cells with the same part share
        // its colFrame, so gather has to run before the next cell moves it.
        for (const auto& [dx, dy] : kAround) {
            const MAPPARTS* cell = CellAt(x + dx, y + dy);
            if (!cell || !Within(cell->part, kParts)) continue;
            const CDungeonParts& part = parts[cell->part];
            if (!part.colFrame) continue;
            PlaceFrame(*part.colFrame, LimitTurns(cell->rot + part.colRot), CellCentre(x + dx, y + dy));
            gather(*part.colFrame);
        }
    } else {
        for (const CDungeonParts& part : parts) {
            if (!part.IsUsed()) break;
            if (!part.colFrame) continue;
            PlaceFrame(*part.colFrame, LimitTurns(static_cast<int>(part.subRot[0]) + part.colRot), part.offset[0]);
            gather(*part.colFrame);
        }
    }

    for (const MAP_ITEM_BOX& itemBox : boxes) {
        // Small boxes use the large collision model too.
        CFrame* shape = boxModel[kLargeCollision];
        if (!itemBox.active || !shape) continue;
        shape->SetPosition(itemBox.pos);
        shape->SetRotation(0, itemBox.heading, 0);
        gather(*shape);
    }
    count = CreateCollision(polys, box, count);
    if (randomFloor != 1) count = SarvokMapField.AddCollision(polys, count, box);
    return count;
}

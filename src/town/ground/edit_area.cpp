/*
 * Keeps the cells of a buildable rectangle and answers what may be placed where. GetCell turns a
 * point of the world into a cell, and ForFootprint walks the cells of a part for the checks as
 * well as for stamping and wiping. SetMapParts and DeleteMapParts change the cells and set
 * gridDirty, which the next DrawGrid turns into a new model. Rivers, roads and lakes look at their
 * neighbours through GetPartsExtra, which also knows where a river goes on beyond the border.
 */
#include "town/ground/edit_area.h"

#include <algorithm>
#include <cstdlib>

#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/render_state.h"
#include "graphics/visual.h"
#include "party/town_rows.h"
#include "town/map/map_parts.h"

// --- Set-up

void CEditArea::Clear() {
    // Resets only the cells within the present width and height, so the size has to be set before.
    for (int x = 0; x < width; x++) std::fill_n(cells[x], height, Cell{});
    gridDirty = 1;
    gridRebuild = 4;
}

void CEditArea::SetMapInfo(int newMapNo, int newAreaId) {
    mapNo = newMapNo;
    areaId = newAreaId;
}

void CEditArea::SetSize(int newWidth, int newHeight, float newUnitSize, float newUnitAlt) {
    // Held to the side of the array, so that a cell which passes Inside() is always a valid index.
    // With a size of 0 no cell is inside.
    width = std::clamp(newWidth, 0, kMaxSide);
    height = std::clamp(newHeight, 0, kMaxSide);
    unitSize = newUnitSize;
    unitAlt = newUnitAlt;
}

// --- The world and the grid

GridCell CEditArea::GetCell(const Vector& point) const {
    constexpr float kTolerance = 0.1f;
    // The tolerance is in units of the world and lets a point just short of a corner count for the
    // cell that begins there: with offset 0 and unit size 10, 29.95 becomes 30.05 / 10 and gives
    // cell 3.
    return {ToInt(SafeDivide(point.x - offset.x + kTolerance, unitSize)),
            ToInt(SafeDivide(point.z - offset.z + kTolerance, unitSize))};
}

Vector CEditArea::GetPos(int x, int alt, int z) const {
    return {offset.x + static_cast<float>(x) * unitSize, offset.y + static_cast<float>(alt) * unitAlt,
            offset.z + static_cast<float>(z) * unitSize, 1};
}

Vector CEditArea::GetGrid(const Vector& point) const {
    const GridCell cell = GetCell(point);
    return GetPos(cell.x, ToInt(SafeDivide(point.y - offset.y, unitAlt)), cell.z);
}

int CEditArea::CheckArea(const Vector& point) const {
    // Both borders count as inside. A point on the far border passes although its cell is already
    // number width or height, so code that indexes cells has to check or clip again.
    return point.x >= offset.x && point.x <= offset.x + unitSize * static_cast<float>(width) && point.z >= offset.z &&
           point.z <= offset.z + unitSize * static_cast<float>(height);
}

// The cells that a footprint of w by h covers when it is placed on a cell.
static RECT CoveredCells(GridCell centre, int w, int h) { return {centre.x - (w >> 1), centre.z - (h >> 1), w, h}; }

int CEditArea::CheckAreaRect(const Vector& point, int w, int h) const {
    const RECT covered = CoveredCells(GetCell(point), w, h);
    // Two opposite corners are enough for a rectangle. Even sizes reach further to the lower side:
    // 4 cells around cell 5 are 3 to 6, 3 cells are 4 to 6.
    return Inside(covered.x, covered.y) && Inside(covered.x + w - 1, covered.y + h - 1);
}

// --- Cells

void CEditArea::SetAlt(int x, int z, int steps) {
    // Heights stop at 0 and kMaxAlt, and a cell outside is left out silently, so AddAlt needs no
    // check of its own.
    if (Inside(x, z)) cells[x][z].alt = std::clamp(steps, 0, kMaxAlt);
}
void CEditArea::AddAlt(int x, int z, int steps) { SetAlt(x, z, GetAlt_i(x, z) + steps); }

int CEditArea::GetPartsNo(int x, int z) const { return Inside(x, z) ? cells[x][z].partsNo : -1; }
int CEditArea::GetPartsID(int x, int z) const { return Inside(x, z) ? cells[x][z].partsId : -1; }

int CEditArea::GetPartsExtra(int x, int z) const {
    if (Inside(x, z)) return cells[x][z].extra;
    // Where a river runs in and out, it goes on beyond the border: the pieces there always reach it.
    const auto ends = [&](int endX, int endZ) { return std::abs(x - endX) + std::abs(z - endZ) == 1; };
    // Counts the steps from the asked cell to an end of the river. With an end at (0, 5), the
    // outside cell (-1, 5) is one step away and answers kGroundRiver, while (-1, 4) is two away
    // and answers -1.
    const bool isRiver = std::ranges::any_of(GetTownRow(mapNo).rivers, [&](const TownRow::River& river) {
        return river.area == areaId && (ends(river.inX, river.inZ) || ends(river.outX, river.outZ));
    });
    return isRiver ? kGroundRiver : -1;
}

int CEditArea::GetAlt_i(int x, int z) const { return Inside(x, z) ? cells[x][z].alt : 0; }
// Inside, the result includes offset.y; outside it is a plain 0 without it.
float CEditArea::GetAlt(int x, int z) const { return Inside(x, z) ? GetPos(x, cells[x][z].alt, z).y : 0; }

int CEditArea::GetAlt_i(const Vector& point) const {
    const GridCell cell = GetCell(point);
    return GetAlt_i(cell.x, cell.z);
}
float CEditArea::GetAlt(const Vector& point) const {
    const GridCell cell = GetCell(point);
    return GetAlt(cell.x, cell.z);
}
int CEditArea::SearchPartsID(const Vector& point) const {
    const GridCell cell = GetCell(point);
    return GetPartsID(cell.x, cell.z);
}
int CEditArea::SearchPartsExtra(const Vector& point) const {
    const GridCell cell = GetCell(point);
    return GetPartsExtra(cell.x, cell.z);
}

// --- Footprints

// Calls function(x, z, code) for each cell that the part does something to.
template <typename Function>
void CEditArea::ForFootprint(const CMapParts& part, const Vector& point, Function&& function) const {
    // Width and height are the part's present ones, so it has to be turned before. The cells
    // handed on may lie outside the grid: the function called must check them, unless
    // CheckAreaRect has done so.
    const RECT covered = CoveredCells(GetCell(point), part.GetWidth(), part.GetHeight());
    for (int i = 0; i < covered.w; i++) {
        for (int j = 0; j < covered.h; j++) {
            const int code = part.GetInfoData(i, j);
            if (code != kCellUntouched) function(covered.x + i, covered.y + j, code);
        }
    }
}

// The tests run from the edge to the neighbours and the first obstacle found is the answer.
// Nothing is written to the cells.
PlaceCheck CEditArea::CheckParts(CMapParts* part, const Vector& point, int rot) const {
    if (!part->HasFootprint()) return {kBeyondEdge};
    const GridCell cell = GetCell(point);
    // Such a part needs only river under the point's cell. It has to leave here, since the search
    // below would take that very river for a part in the way.
    if (part->ground_type == kGroundOnRiver) {
        return {GetPartsExtra(cell.x, cell.z) == kGroundRiver ? kNoObstacle : kNoRiverThere};
    }

    // Turned first, because width, height and the footprint are read from the part afterwards.
    part->SetRotY(rot);
    const int w = part->GetWidth();
    const int h = part->GetHeight();
    // Must come before the walk over the footprint, which indexes cells without asking Inside().
    if (!CheckAreaRect(point, w, h)) return {kBeyondEdge};
    PlaceCheck check;
    ForFootprint(*part, point, [&](int x, int z, int) {
        // A road gives way to any other kind of ground; only another road is blocked by it. When
        // several parts are in the way, the slot of the last one found is reported.
        const bool overRoad = part->ground_type != kGroundRoad && cells[x][z].extra == kGroundRoad;
        if (!overRoad && cells[x][z].partsNo >= 0) check = {kOtherPart, cells[x][z].partsId};
    });
    if (check.obstacle) return check;

    const bool isWater = part->ground_type == kGroundRiver || part->ground_type == kGroundLake;
    if (isWater && GetAlt_i(cell.x, cell.z) > 0) return {kHighGround};
    if (part->ground_type == kGroundRiver) {
        // Only the four sides count for a river; water that touches at a corner is no obstacle.
        for (const auto [dx, dz] : {GridCell{0, -1}, {1, 0}, {0, 1}, {-1, 0}}) {
            const int neighbour = GetPartsExtra(cell.x + dx, cell.z + dz);
            if (neighbour == kGroundBridge || neighbour == kGroundLake || neighbour == kGroundOnRiver) {
                return {kWatersMeet};
            }
        }
    }
    if (part->ground_type == kGroundLake) {
        const RECT covered = CoveredCells(cell, w, h);
        // The ring around the lake is looked at with its corners, so a lake of 2 by 2 checks 4 by
        // 4 cells. Cells beyond the border take part too: where a river enters the area, they
        // answer kGroundRiver.
        for (int x = covered.x - 1; x <= covered.x + w; x++) {
            for (int z = covered.y - 1; z <= covered.y + h; z++) {
                const int around = GetPartsExtra(x, z);
                if (around == kGroundRiver || around == kGroundBridge || around == kGroundOnRiver) {
                    return {kWatersMeet};
                }
            }
        }
    }
    return {};
}

bool CEditArea::IsLevel(const CMapParts& part, const Vector& point) const {
    const GridCell cell = GetCell(point);
    bool isLevel = true;
    // Each cell is compared with the one under the point. Cells outside count as height 0.
    ForFootprint(part, point, [&](int x, int z, int) { isLevel &= GetAlt_i(x, z) == GetAlt_i(cell.x, cell.z); });
    return isLevel;
}

int CEditArea::FindHalfOn(const CMapParts& part, const Vector& point) const {
    const RECT covered = CoveredCells(GetCell(point), part.GetWidth(), part.GetHeight());
    // Codes below kCellOccupied are steps of height, apart from kCellUntouched; the others mark
    // ground that the part itself takes up.
    const auto raises = [&](int x, int z) {
        const int code = part.GetInfoData(x - covered.x, z - covered.y);
        return code != kCellUntouched && code < kCellOccupied;
    };
    int found = -1;
    ForFootprint(part, point, [&](int x, int z, int) {
        const int above = raises(x, z) ? GetPartsID(x, z) : -1;
        if (above < 0) return;
        for (const auto [dx, dz] : {GridCell{0, -1}, {1, 0}, {0, 1}, {-1, 0}}) {
            // The other part stands half on when one of its cells is raised and the cell beside it
            // isn't. If slot 7 covers (3, 3) and (4, 3) and only (3, 3) is raised, the result is
            // 7.
            if (GetPartsID(x + dx, z + dz) == above && !raises(x + dx, z + dz)) found = above;
        }
    });
    return found;
}

void CEditArea::SetMapParts(int slot, std::span<CMapParts> parts, const Vector& point) {
    if (slot < 0) return;
    CMapParts& part = parts[static_cast<size_t>(slot)];
    part.unit_size = unitSize;
    ForFootprint(part, point, [&](int x, int z, int code) {
        if (!Inside(x, z)) return;
        Cell& cell = cells[x][z];
        cell.code = code;
        // A raised cell keeps its partsNo, partsId and extra, so a part that already stands there
        // stays recorded. The other codes make the cell belong to this slot.
        if (code < kCellOccupied) {
            AddAlt(x, z, code);
            return;
        }
        cell.partsNo = part.number;
        cell.partsId = slot;
        cell.extra = part.ground_type;
    });
    gridDirty = 1;
}

int CEditArea::DeleteMapParts(int slot, std::span<CMapParts> parts, const Vector& point) {
    if (slot < 0) return 0;
    // The part must still have the turn and the point with which it was stamped, or other cells
    // are wiped than were set.
    ForFootprint(parts[static_cast<size_t>(slot)], point, [&](int x, int z, int code) {
        if (!Inside(x, z)) return;
        Cell& cell = cells[x][z];
        if (code >= kCellOccupied) {
            cell.partsNo = cell.partsId = cell.extra = cell.code = -1;
            return;
        }
        // Takes back the steps that SetMapParts added: 2 raised by 3 was 5 and becomes 2 again.
        // This has to precede the GetAlt below, which reads the new height.
        AddAlt(x, z, -code);
        if (cell.partsId < 0) return;
        // What stands there sinks with the ground.
        CMapParts& above = parts[static_cast<size_t>(cell.partsId)];
        const Vector& place = above.GetPosition();
        // Only the height changes. A part over several lowered cells is set once for each and
        // keeps the height of the last.
        above.SetPosition(place.x, GetAlt(x, z), place.z);
    });
    gridDirty = 1;
    return 1;
}

// --- Rivers and roads

// Pieces by the neighbours that they join: 1 (z - 1), 2 (x + 1), 4 (z + 1), 8 (x - 1). Corners and three-way pieces of
// roads are made a quarter turn apart from those of rivers.
struct PieceShape {
    int shape, riverTurns, roadTurns;
};
// The index is the sum of the neighbours' values. Neighbours at z - 1 and z + 1 give 1 + 4 = 5,
// the straight shape 2 without a turn; none gives shape 5, all four give 15 and shape 4.
static constexpr PieceShape kPieceShapes[16] = {
    {5, 0, 0}, {6, 2, 2}, {6, 1, 1}, {1, 0, 1}, {6, 0, 0}, {2, 0, 0}, {1, 3, 0}, {3, 0, 1},
    {6, 3, 3}, {1, 1, 2}, {2, 1, 1}, {3, 1, 2}, {1, 2, 3}, {3, 2, 3}, {3, 3, 0}, {4, 0, 0},
};

// Lakes aren't among them: a river piece doesn't join a lake, and a chain doesn't run through one.
static bool CarriesWater(int groundType) {
    return groundType == kGroundRiver || groundType == kGroundBridge || groundType == kGroundOnRiver;
}

template <typename Joins>
static const PieceShape& FindShape(const CEditArea& area, int x, int z, Joins&& joins) {
    // Each answer is 0 or 1, so the sum stays within the table's 16 entries. Asking GetPartsExtra
    // lets a piece at the border join the river beyond it.
    const int neighbours = joins(area.GetPartsExtra(x, z - 1)) * 1 + joins(area.GetPartsExtra(x + 1, z)) * 2 +
                           joins(area.GetPartsExtra(x, z + 1)) * 4 + joins(area.GetPartsExtra(x - 1, z)) * 8;
    return kPieceShapes[neighbours];
}

int CEditArea::SetRiverParts(int x, int z) const {
    if (!Inside(x, z) || cells[x][z].extra != kGroundRiver) return -1;
    const PieceShape& piece = FindShape(*this, x, z, CarriesWater);
    // With water at z - 1 and x + 1 the index is 3, which gives 1 * 16 + 0 = 16; a road with the
    // same neighbours gets 17.
    return piece.shape * 16 + piece.riverTurns;
}

int CEditArea::SetRoadParts(int x, int z) const {
    if (!Inside(x, z) || cells[x][z].extra != kGroundRoad) return -1;
    const PieceShape& piece = FindShape(*this, x, z, [](int type) { return type == kGroundRoad; });
    return piece.shape * 16 + piece.roadTurns;
}

void CEditArea::ChainWorkClear() {
    for (auto& column : chainWork) std::ranges::fill(column, false);
}

// Spreads from the cell to its four neighbours until it reaches the goal. The start and the goal
// must carry water themselves, or the answer is 0.
int CEditArea::CheckRiverChain(int x, int z, int toX, int toZ) {
    // Bounded by the array and not by width and height, so in a smaller area the search may also
    // ask cells beyond the border.
    if (!Within(x, kMaxSide) || !Within(z, kMaxSide) || chainWork[x][z]) return 0;
    // Marked before going on, so that two neighbours don't call each other forever. Each cell is
    // entered once, and marks left from an earlier search would block this one.
    chainWork[x][z] = true;
    if (!CarriesWater(GetPartsExtra(x, z))) return 0;
    if (x == toX && z == toZ) return 1;
    return CheckRiverChain(x - 1, z, toX, toZ) || CheckRiverChain(x + 1, z, toX, toZ) ||
           CheckRiverChain(x, z - 1, toX, toZ) || CheckRiverChain(x, z + 1, toX, toZ);
}

// --- What has been built

int CEditArea::GetPartsRect(const RECT& rect, std::span<int> out) const {
    size_t count = 0;
    for (int x = rect.x; x < rect.x + rect.w; x++) {
        for (int z = rect.y; z < rect.y + rect.h; z++) {
            const int slot = GetPartsID(x, z);
            const std::span<int> found = out.first(count);
            // Only the filled beginning of out is searched, which keeps a part that covers many
            // cells from being listed twice.
            if (slot < 0 || std::ranges::find(found, slot) != found.end()) continue;
            // Reached only with a new slot, so a full list ends the search just when something
            // more would have to be added.
            if (count == out.size()) return static_cast<int>(count);
            out[count++] = slot;
        }
    }
    return static_cast<int>(count);
}

void CEditArea::MakePartsBox() {
    int maxX = 0;
    int maxZ = 0;
    for (int x = 0; x < width; x++) {
        for (int z = 0; z < height; z++) {
            if (cells[x][z].partsNo < 0 || cells[x][z].partsId < 0) continue;
            maxX = std::max(maxX, x);
            maxZ = std::max(maxZ, z);
        }
    }
    // One more than the last cell, because GetPos gives the corner where a cell begins: parts up
    // to cell 4 need corner 5. The other corner stays at cell (0, 0), and with nothing built the
    // box still covers that cell.
    partsBox = {GetPos(maxX + 1, 0, maxZ + 1), GetPos(0, 0, 0)};
}

// --- The ground to walk on

int CEditArea::PickUpPoly(std::span<CCPoly> out, const RECT& rect) const {
    // Squares reach a little over each other, so that nobody falls between them.
    const float margin = 0.01f * unitSize;
    // One unit plus the margin on both sides: a unit size of 10 gives squares from -0.1 to 10.1.
    const float side = 1.02f * unitSize;
    size_t count = 0;
    // The rectangle is cut to the grid, so callers may pass one that reaches over the border.
    for (int x = std::max(rect.x, 0); x < std::min(rect.x + rect.w, width); x++) {
        for (int z = std::max(rect.y, 0); z < std::min(rect.y + rect.h, height); z++) {
            if (cells[x][z].code == kCellDug) continue;
            // A square goes in with both triangles or not at all.
            if (count + 2 > out.size()) return static_cast<int>(count);
            Vector corner[4];
            const Vector first = GetPos(x, 0, z);
            for (int i = 0; i < 4; i++) {
                // Bit 0 of i moves along x, bit 1 along z. The triangles 0, 1, 2 and 2, 1, 3 share
                // the diagonal and turn the same way round.
                corner[i] = {first.x - margin + (i & 1 ? side : 0), first.y, first.z - margin + (i & 2 ? side : 0), 1};
            }
            CCPoly poly{};
            poly.normal = {0, 1, 0, 0};
            poly.footSound = static_cast<int16_t>(GetTownRow(mapNo).footSound);
            std::copy_n(corner, 3, poly.vertex);
            out[count++] = poly;
            poly.vertex[0] = corner[2];
            poly.vertex[1] = corner[1];
            poly.vertex[2] = corner[3];
            out[count++] = poly;
        }
    }
    return static_cast<int>(count);
}

int CEditArea::PickUpPoly(std::span<CCPoly> out, const Vector& point) const {
    if (!CheckArea(point)) return 0;
    const GridCell cell = GetCell(point);
    // Takes the point's cell and the one before it in both directions: cell (5, 5) gives 4 and 5.
    // GetCell may already count a point just short of a corner for the next cell, and this keeps
    // the square under it.
    return PickUpPoly(out, RECT{cell.x - 1, cell.z - 1, 2, 2});
}

int CEditArea::PickUpPoly(std::span<CCPoly> out, const CBoxVu0& box) const {
    const GridCell min = GetCell(box.min);
    const GridCell max = GetCell(box.max);
    // Here too one cell more on the lower side: cells 3 to 5 become x = 2 and w = 4, which is 2 to
    // 5.
    return PickUpPoly(out, RECT{min.x - 1, min.z - 1, max.x - min.x + 2, max.z - min.z + 2});
}

// --- The grid's model: four vertices a cell, the first where the cell begins

void CEditArea::RemakeGrid() {
    CVisualVu1* const visual = gridFrame ? gridFrame->GetVisual() : nullptr;
    MeshEditor* const mesh = visual ? visual->GetMDTDataAddress() : nullptr;
    if (!mesh) return;
    const float side = 1.002f * unitSize;
    for (int x = 0; x < width; x++) {
        for (int z = 0; z < height; z++) {
            // The model must have been made row by row for the same width: with width 16, cell (2,
            // 1) begins at vertex (2 + 16) * 4 = 72.
            const int first = (x + z * width) * 4;
            const Vector corner = mesh->Vertex(first);
            const bool isOpen = cells[x][z].code == kCellDug;
            for (int i = 1; i < 4; i++) {
                Vector vertex = mesh->Vertex(first + i);
                // The first vertex is never moved, so the square can be spread out from it again
                // after any number of changes. For dug ground the other three fall onto it, which
                // leaves a square without area and so a hole.
                vertex.x = corner.x + (!isOpen && (i & 1) ? side : 0);
                vertex.z = corner.z + (!isOpen && (i & 2) ? side : 0);
                if (isOpen) vertex.y = corner.y;
                mesh->SetVertex(first + i, vertex);
            }
        }
    }
    gridFrame->attr.remake |= 1;
}

void CEditArea::DrawGrid() {
    if (!gridFrame) return;
    // A change makes the model anew on two draws: the count is 2, then 1, and at 0 on the third
    // draw the model is left alone and culling comes back.
    gridRebuild = gridDirty ? 2 : std::max(gridRebuild - 1, 0);
    gridDirty = 0;
    if (gridRebuild > 0) RemakeGrid();
    // While it changes, its box doesn't tell whether it is in view.
    gridFrame->attr.cull = gridRebuild > 0 ? 0 : 1;
    // Set at each draw, so a new offset moves the grid without a new model.
    gridFrame->SetPosition(offset);
    MGDraw(gridFrame);
}

/*
 * Puts the player's parts on the ground and takes them away again, keeping slots, the grids of the
 * areas, the catalogue's counts and the shapes of rivers and roads together. CheckPlace looks for
 * what stands in the way; SetMapParts then copies a template into a slot, enters it in the area's
 * grid and only afterwards fits rivers and roads to their neighbours, which are looked up by cell.
 * DeleteMapParts undoes this, and placing calls it too: for roads under a new part and for what
 * stands in a river that is reshaped. While a building is still dropping, SetMapParts refuses.
 */
#include "town/ground/edit_ground.h"

#include <algorithm>

#include "core/numbers.h"
#include "party/town_rows.h"

// A point well inside the cell that a part was placed on.
static Vector InsideCell(const Vector& place) { return {place.x + 1, place.y, place.z + 1, 1}; }

int CheckDelete(const CEditArea* area, const CMapParts* part, const Vector& point) {
    // A bridge passes on any cell, so FindRiverFor lets it onto the mouths of a fixed river, where
    // other parts are refused.
    if (part->ground_type == kGroundBridge) return 0;
    const GridCell cell = area->GetCell(point);
    return std::ranges::any_of(GetTownRow(area->GetMapNo()).rivers, [&](const TownRow::River& river) {
        return river.area == area->GetAreaID() &&
               (cell == GridCell{river.inX, river.inZ} || cell == GridCell{river.outX, river.outZ});
    });
}

// --- Set-up

void CEditGround::Initialize() {
    *this = CEditGround();
    // The assignment has already set the areas and the catalogue to null, so this call only resets
    // the slots, the view, the effect and the focus, and returns before LayFixedRiver.
    Clear();
}

void CEditGround::Clear() {
    for (CMapParts& part : parts) part.Initialize();
    for (CEditArea* const each : area) {
        if (each) each->Clear();
    }
    std::ranges::fill(areaShown, 1);
    // Has to come before LayFixedRiver: SetMapParts refuses while a building drops, and the
    // default of -1 frames ends that.
    effect = {};
    focusSlot = -1;
    if (!catalogue) return;
    catalogue->Clear();
    LayFixedRiver();
}

// Where a river runs into an area and out of it, it costs the player nothing.
void CEditGround::LayFixedRiver() {
    const TownRow& town = GetTownRow(mapNo);
    EDITPARTS_INFO* const record = catalogue->GetPartsInfo(town.riverKind);
    if (!record) return;
    const int free = 2 * town.rivers.count;
    // Raised for a moment, so that CheckPlace doesn't answer kAllPlaced. With two rivers the count
    // goes up by 4, four pieces are laid, and it comes down by 4 again.
    record->count += free;
    for (const TownRow::River& river : town.rivers) {
        const CEditArea* const ground = area[river.area];
        if (!ground) continue;
        SetMapParts(town.riverKind, InsideCell(ground->GetPos(river.inX, 0, river.inZ)), 0);
        SetMapParts(town.riverKind, InsideCell(ground->GetPos(river.outX, 0, river.outZ)), 0);
    }
    record->count -= free;
    // The pieces just laid don't count as the player's. This is right only while nothing else of
    // this kind has been placed, as in Clear.
    record->placed = 0;
}

void CEditGround::RemakeGrid() {
    for (CEditArea* const each : area) {
        if (each) each->MarkGrid();
    }
}

// --- Placing

static CMapParts* Template(std::span<CMapParts> templates, int index) {
    // Callers may pass -1, which SetRiverParts and SetRoadParts do for codes below 16. A template
    // whose number is below 0 counts as missing.
    if (index < 0 || static_cast<size_t>(index) >= templates.size()) return nullptr;
    CMapParts& found = templates[static_cast<size_t>(index)];
    return found.number >= 0 ? &found : nullptr;
}

int CEditGround::FindRiverFor(const CMapParts& part, const Vector& point) const {
    const int slot = GetPartsID(point);
    // A slot is found only inside an area, so the index into the areas is valid once the first
    // test has passed.
    if (slot < 0 || CheckDelete(area[GetAreaCode(point)], &part, point)) return -1;
    return parts[slot].ground_type == kGroundRiver && parts[slot].number == kRiverStraight ? slot : -1;
}

// -1: all slots are taken.
int CEditGround::FindFreeSlot() const {
    const auto free = std::ranges::find_if(parts, [](const CMapParts& part) { return part.number < 0; });
    return free == std::end(parts) ? -1 : static_cast<int>(free - parts);
}

PlaceCheck CEditGround::CheckPlace(int kind, const Vector& point, int rot) {
    CMapParts* const part = Template(kinds, kind);
    const int areaNo = GetAreaCode(point);
    if (!part || areaNo < 0) return {kBeyondEdge};
    // What stands in a river ignores this obstacle, as the river already takes the cell;
    // FindRiverFor decides instead.
    const PlaceCheck check = area[areaNo]->CheckParts(part, point, rot);
    if (part->StandsInRiver()) {
        if (FindRiverFor(*part, point) < 0) return {kNoRiverThere};
    } else if (check.obstacle) {
        return check;
    }
    const EDITPARTS_INFO* const record = catalogue ? catalogue->GetPartsInfo(kind) : nullptr;
    // With 3 owned and 3 placed, the next is refused. Without a catalogue or a record there is no
    // limit.
    if (record && record->placed >= record->count) return {kAllPlaced};
    // It takes over the slot of the river piece, so it needs no free one.
    if (part->StandsInRiver()) return {};
    if (FindFreeSlot() < 0) return {kNoMoreParts};
    // Asked last: when the ground is found uneven here, the count and the free slot have already
    // passed, and SetMapParts relies on that when it places the part all the same.
    return {area[areaNo]->IsLevel(*part, point) ? kNoObstacle : kUnevenGround};
}

int CEditGround::SetMapParts(int kind, const Vector& point, int rot) {
    const PlaceObstacle obstacle = CheckPlace(kind, point, rot).obstacle;
    if (CheckEffect() || (obstacle && obstacle != kUnevenGround)) return -1;
    const CMapParts* source = Template(kinds, kind);
    const int areaNo = GetAreaCode(point);
    CEditArea& ground = *area[areaNo];

    const bool standsInRiver = source->StandsInRiver();
    const int slot = standsInRiver ? FindRiverFor(*source, point) : FindFreeSlot();
    // What stands in a river lies as the river does, whatever turn was asked for.
    if (standsInRiver) rot = parts[slot].GetRotY();
    // The piece that is laid comes from the river's shapes, but catalogue_kind below keeps the
    // kind that was asked for, so that removal finds the right record.
    if (source->ground_type == kGroundBridge) source = Template(riverPieces, kRiverBridge);
    if (!source) return -1;
    // Counted only after the last refusal, so that a -1 leaves the record as it was.
    if (EDITPARTS_INFO* const record = catalogue ? catalogue->GetPartsInfo(kind) : nullptr) record->placed++;

    CMapParts& part = parts[slot];
    // Overwrites the whole slot, the river piece under a bridge included; kind, area and turn must
    // therefore be set after it.
    part = *source;
    part.catalogue_kind = kind;
    part.area_no = areaNo;
    part.SetRotY(rot);
    // The roads have to go while the grid still leads to their slots, so before the new part is
    // entered.
    if (part.ground_type != kGroundRoad) RemoveRoads(ground, part, point);
    const float unit = ground.GetUnitSize();
    Vector place = ground.GetGrid(point);
    // Parts of odd width are centred in a cell, those of even width on a grid line. With a unit of
    // 100, a width of 3 adds 50 and a width of 2 nothing.
    if (part.GetWidth() % 2 != 0) place.x += 0.5f * unit;
    if (part.GetHeight() % 2 != 0) place.z += 0.5f * unit;
    place.y = ground.GetAlt(place);
    part.SetPosition(place);
    ground.SetMapParts(slot, parts, point);
    if (part.ground_type == kGroundRiver && part.number != kRiverBridge) {
        // The piece fits itself first, then its four neighbours. Both find their parts through the
        // grid, so ground.SetMapParts must have run.
        SetRiverParts(point, 0, 0);
        ShapeNeighbours(point, &CEditGround::SetRiverParts);
    } else if (part.ground_type == kGroundRoad) {
        SetRoadParts(point, 0, 0);
        ShapeNeighbours(point, &CEditGround::SetRoadParts);
    }
    return slot;
}

void CEditGround::RemoveRoads(const CEditArea& ground, const CMapParts& part, const Vector& point) {
    const float unit = ground.GetUnitSize();
    const int w = part.GetWidth();
    const int h = part.GetHeight();
    for (int i = 0; i < w; i++) {
        for (int j = 0; j < h; j++) {
            // Width 3 covers the offsets -1, 0 and 1; width 2 covers -1 and 0.
            const Vector cell{point.x + static_cast<float>(i - (w >> 1)) * unit, point.y,
                              point.z + static_cast<float>(j - (h >> 1)) * unit, 1};
            int kind, rot;
            // Goes through the full removal, so the road's count drops and the roads beside it are
            // reshaped.
            if (ground.SearchPartsExtra(cell) == kGroundRoad) DeleteMapParts(&kind, &rot, cell);
        }
    }
}

// --- Removing

PlaceCheck CEditGround::CheckRemoval(const Vector& point) const {
    const int slot = GetPartsID(point);
    if (slot < 0) return {};
    // Starts from the part's own position, so it doesn't matter which of its cells the point lies
    // in.
    const int held = area[GetAreaCode(point)]->FindHalfOn(parts[slot], InsideCell(parts[slot].GetPosition()));
    return {held < 0 ? kNoObstacle : kHoldsOther, held};
}

int CEditGround::DeleteMapParts(int* kind, int* rot, const Vector& point) {
    const int areaNo = GetAreaCode(point);
    if (areaNo < 0) return -1;
    CEditArea& ground = *area[areaNo];
    const int slot = ground.SearchPartsID(point);
    if (slot < 0 || CheckDelete(&ground, &parts[slot], point) || CheckRemoval(point).obstacle) return -1;

    CMapParts& part = parts[slot];
    // Record and position are taken now, because the slot is overwritten or emptied below.
    EDITPARTS_INFO* const record = catalogue ? catalogue->GetPartsInfo(part.catalogue_kind) : nullptr;
    const Vector place = part.GetPosition();
    *kind = part.catalogue_kind;
    *rot = part.GetRotY();
    if (part.StandsInRiver()) {
        const CMapParts* const river = Template(riverPieces, kRiverStraight);
        if (!river) return -1;
        ground.DeleteMapParts(slot, parts, InsideCell(place));  // it may have reached over the banks
        part = *river;
        part.area_no = areaNo;
        // SetMapParts gave the part the river's turn, so handing it back restores the river as it
        // lay.
        part.SetRotY(*rot);
        part.SetPosition(place);
        ground.SetMapParts(slot, parts, InsideCell(place));
    } else {
        ground.DeleteMapParts(slot, parts, InsideCell(place));
        // Initialize wipes the type, which still decides whose neighbours need a new shape.
        const int type = part.ground_type;
        part.Initialize();
        part.ground_type = -1;
        // Only now that the cell is empty do the neighbours stop joining up with it.
        if (type == kGroundRiver) ShapeNeighbours(point, &CEditGround::SetRiverParts);
        if (type == kGroundRoad) ShapeNeighbours(point, &CEditGround::SetRoadParts);
    }
    if (record) record->placed = std::max(record->placed - 1, 0);
    return slot;
}

// --- Rivers and roads

void CEditGround::ShapeNeighbours(const Vector& point, int (CEditGround::*shape)(const Vector&, int, int)) {
    for (const auto [dx, dz] : {GridCell{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) (this->*shape)(point, dx, dz);
}

// The part takes over how a piece looks.
static void TakeShape(CMapParts& part, const CMapParts& piece, int quarterTurns) {
    std::ranges::copy(piece.frames, part.frames);
    part.collisionFrame = piece.collisionFrame;
    part.number = piece.number;
    part.ground_type = piece.ground_type;
    part.box = piece.box;
    // Three quarter turns are written as one turn the other way: 0, 1 and 2 stay, 3 becomes -1.
    part.SetRotY(quarterTurns >= 3 ? -1 : quarterTurns);
}

int CEditGround::SetRiverParts(const Vector& point, int dx, int dz) {
    const int areaNo = GetAreaCode(point);
    if (areaNo < 0 || riverPieces.empty()) return 0;
    CEditArea& ground = *area[areaNo];
    const GridCell centre = ground.GetCell(point);
    const GridCell cell{centre.x + dx, centre.z + dz};
    const int slot = ground.GetPartsID(cell.x, cell.z);
    if (slot < 0) return 0;
    CMapParts& part = parts[slot];
    if (part.StandsInRiver()) {
        int kind, rot;
        // Leaves a straight piece of river in the same slot, which `part` then refers to. If the
        // removal is refused, the test below ends the call. That branch of DeleteMapParts reshapes
        // no neighbours, so this doesn't recurse.
        DeleteMapParts(&kind, &rot, InsideCell(ground.GetPos(cell.x, 0, cell.z)));
    }
    if (part.ground_type != kGroundRiver) return 0;
    const int code = ground.SetRiverParts(cell.x, cell.z);
    // The code holds the shape plus one, times 16, and the quarter turns. 35 means piece 1 (35 /
    // 16 - 1) with 3 turns (35 % 16).
    const CMapParts* const piece = code < 0 ? nullptr : Template(riverPieces, code / 16 - 1);
    if (!piece) return 0;
    TakeShape(part, *piece, code % 16);
    part.shadowFrame = piece->shadowFrame;
    part.shadeFrame = piece->shadeFrame;
    part.cameraCollisionFrame = piece->cameraCollisionFrame;
    part.water_frame = piece->water_frame;
    return 1;
}

int CEditGround::SetRoadParts(const Vector& point, int dx, int dz) {
    const int areaNo = GetAreaCode(point);
    if (areaNo < 0) return 0;
    const CEditArea& ground = *area[areaNo];
    const GridCell centre = ground.GetCell(point);
    const int slot = ground.GetPartsID(centre.x + dx, centre.z + dz);
    if (slot < 0 || parts[slot].ground_type != kGroundRoad) return 0;
    const int code = ground.SetRoadParts(centre.x + dx, centre.z + dz);
    const CMapParts* const piece = code < 0 ? nullptr : Template(roadPieces, code / 16 - 1);
    if (!piece) return 0;
    // Coded as for rivers, but a road takes over no shadow, camera or water frames.
    TakeShape(parts[slot], *piece, code % 16);
    return 1;
}

// --- A new building drops into its place

void CEditGround::SetBuildEffect(int slot) {
    if (!Within(slot, kParts) || parts[slot].ground_type != kGroundPlain) return;
    constexpr int kFrames = 15;
    constexpr float kHeight = 50;
    const Vector place = parts[slot].GetPosition();
    effect = {.frames = kFrames, .slot = slot, .target = place.y, .step = -kHeight / kFrames};
    parts[slot].SetPosition(place.x, place.y + kHeight, place.z);
}

void CEditGround::EffectTask() {
    // Also ends the drop when the part was removed on the way.
    if (!Within(effect.slot, kParts) || effect.frames <= 0 || parts[effect.slot].number < 0) {
        effect.frames = effect.slot = -1;
        return;
    }
    effect.frames--;
    CMapParts& part = parts[effect.slot];
    const Vector place = part.GetPosition();
    // The last frame sets the target itself, so the rounding of 14 steps of about 3.33 leaves no
    // gap.
    part.SetPosition(place.x, effect.frames > 0 ? place.y + effect.step : effect.target, place.z);
}

int CEditGround::SetFocusParts(const Vector& point) {
    const int areaNo = GetAreaCode(point);
    const int slot = GetPartsID(point);
    focusSlot = slot >= 0 && !CheckDelete(area[areaNo], &parts[slot], point) ? slot : -1;
    return focusSlot;
}

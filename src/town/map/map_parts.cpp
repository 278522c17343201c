/*
 * Places, measures and draws the parts that a town is built of. A part's quarter turns decide how
 * its footprint is read, while the box tests use its actual rotation and position. DrawParts swaps
 * burning lamps in for the scene's lights and goes through DrawLOD, which raises flat parts for
 * the moment of drawing. Both put back what they changed, so that nothing carries over to the next
 * part.
 */
#include "town/map/map_parts.h"

#include <algorithm>

#include "graphics/render_state.h"
#include "graphics/vecmath.h"

void CMapParts::Initialize() { *this = CMapParts(); }

void CMapParts::SetRotY(int quarterTurns) {
    // Kept as given, without wrapping: GetInfoData knows only -1, 0, 1 and 2, so callers should
    // stay within these.
    rot_y = quarterTurns;
    SetRotation(0, static_cast<float>(quarterTurns) * kPi / 2, 0);
}

// --- Footprint

static bool IsSideways(int quarterTurns) { return quarterTurns % 2 != 0; }

// A turn of 1 or -1 swaps the sides, and without a footprint the part counts as a single cell.
int CMapParts::GetWidth() const {
    if (!info) return 1;
    return IsSideways(rot_y) ? info->height : info->width;
}

int CMapParts::GetHeight() const {
    if (!info) return 1;
    return IsSideways(rot_y) ? info->width : info->height;
}

int CMapParts::GetInfoData(int x, int z) const {
    const EPARTS_INFO_HEADER* const footprint = Footprint();
    if (!footprint) return kCellUntouched;
    const int w = GetWidth();
    const int h = GetHeight();
    if (x < 0 || x >= w || z < 0 || z >= h) return kCellUntouched;
    int cell = -1;
    // x and z count in the turned footprint, and the cell is found in the unturned table. For 3 by
    // 2 cells at turn 1, w is 2 and h is 3, so (1, 0) gives 1 * 3 + 2 = 5, the last cell. An
    // unknown turn leaves -1, which reads as untouched.
    switch (rot_y) {
        case 0: cell = z * w + x; break;
        case 1: cell = x * h + (h - 1 - z); break;
        case 2: cell = (h - 1 - z) * w + (w - 1 - x); break;
        case -1: cell = (w - 1 - x) * h + z; break;
        default: break;
    }
    const std::span<const uint8_t> cells = footprint->cells;
    if (cell < 0 || static_cast<size_t>(cell) >= cells.size()) return kCellUntouched;
    return cells[static_cast<size_t>(cell)];
}

int CMapParts::ChangeAltData() const {
    const EPARTS_INFO_HEADER* const footprint = Footprint();
    return footprint && std::ranges::any_of(footprint->cells,
                                            [](int code) { return code > kCellUntouched && code < kCellOccupied; });
}

int CMapParts::ChangeDigData() const {
    const EPARTS_INFO_HEADER* const footprint = Footprint();
    return footprint && std::ranges::count(footprint->cells, kCellDug) > 0;
}

// --- Boxes

static bool TouchesFromAbove(const CBoxVu0& a, const CBoxVu0& b) {
    // Height is ignored, and boxes that merely share an edge already count as touching.
    return a.max.x >= b.min.x && a.max.z >= b.min.z && a.min.x <= b.max.x && a.min.z <= b.max.z;
}

// Overwrites `corners` with the turned points, so callers pass copies of their own. The points
// need w = 1, or the part's position wouldn't be added.
static int CheckPoints(const CMapParts& part, std::span<Vector> corners, const CBoxVu0& box) {
    Matrix place;
    sceVu0RotMatrixY(place, kUnitMatrix, part.GetRotation().y);
    place[3] = part.GetPosition();
    place[3].w = 1;
    ApplyMatrixN(corners, place, corners);
    CBoxVu0 turned;
    CreateBBox(turned, corners);
    return TouchesFromAbove(turned, box);
}

int CMapParts::CheckBox(const CBoxVu0& other) const {
    // Two opposite corners are enough for quarter turns, where they stay opposite corners of the
    // turned box. CheckBox2 takes all four for the angles in between.
    Vector corners[] = {{box.max.x, box.max.y, box.max.z, 1}, {box.min.x, box.min.y, box.min.z, 1}};
    return CheckPoints(*this, corners, other);
}

int CMapParts::CheckBox2(const CBoxVu0& other) const {
    Vector corners[] = {{box.min.x, box.min.y, box.min.z, 1},
                        {box.min.x, box.min.y, box.max.z, 1},
                        {box.max.x, box.max.y, box.min.z, 1},
                        {box.max.x, box.max.y, box.max.z, 1}};
    return CheckPoints(*this, corners, other);
}

// --- Drawing

void CMapParts::FrameObjectOnOff(const char* name, int state) {
    CMapObject::FrameObjectOnOff(name, state);
    if (!name || !water_frame) return;
    if (CFrame* const frame = water_frame->SearchFrame(name)) frame->attr.drawState = static_cast<int16_t>(state);
}

// How much a flat part is raised: what lies on the ground would else flicker through it from afar.
static float LiftAtDepth(float lift, float depth) {
    // Up to 1, `lift` is scaled by depth in thousands, held at 2: with 0.5, depth 50 gives 0.01,
    // depth 500 gives 0.25 and anything from 2000 on gives 1. Above 1 the raise is a fixed 0.1.
    if (lift <= 0) return 0;
    if (lift > 1) return 0.1f;
    depth /= 1000;
    return lift * (depth < 0.1f ? 0.02f : std::min(depth, 2.0f));
}

int CMapParts::DrawLOD(std::span<const float, kLevels> limits, int minLevel, int maxLevel) {
    if (number < 0 || !shown) return -1;
    // The raise is only for this drawing. Without putting the position back, it would add up with
    // each call.
    const Vector place = position;
    if (lift > 0) {
        Vector seen;
        sceVu0ApplyMatrix(seen, mgRenderInfo.view, {place.x, place.y, place.z, 1});
        position.y += LiftAtDepth(lift, seen.z);
    }
    const int level = CMapObject::DrawLOD(limits, minLevel, maxLevel);
    position = place;
    return level;
}

void CMapParts::DrawParts(float time, std::span<const float, kLevels> limits, int minLevel, int maxLevel) {
    if (!shown) return;
    // Distances count from the part's border, not from its middle.
    const float size = (box.max.x - box.min.x + box.max.z - box.min.z) * 0.25f;
    const float ownLimits[kLevels] = {limits[0] + size, limits[1] + size, limits[2] + size, limits[3] + size};

    // Lamps take the place of the scene's lights, from the last one on.
    Matrix directions, colors;
    // Counts down from 3, so four lamps fit at most. While it is still 3 no lamp has been found,
    // which is tested again below.
    int free = 3;
    for (const EDIT_EFFECT_INFO* const lamp : effect) {
        if (free < 0) break;
        if (!lamp || lamp->kind != EDIT_EFFECT_INFO::kLight || !lamp->frame || !CheckEditEffect(lamp, time)) continue;
        // Done once, for the first burning lamp: the scene's lights fill the lanes that no lamp
        // takes, and the frames must be in place before a lamp's world position is read.
        if (free == 3) {
            MGGetPLight(directions, colors);
            if (frames[0]) Place(frames[0]);
        }
        Vector direction;
        lamp->frame->GetWorldPosition(direction, lamp->offset);
        // Points from the part to the lamp, so the whole part is lit from one direction.
        Lanes(direction) -= Lanes(position);
        sceVu0Normalize(direction, direction);
        for (int axis = 0; axis < 3; axis++) directions[axis][free] = direction[axis];
        colors[free] = {lamp->color.x, lamp->color.y, lamp->color.z, 128};
        free--;
    }
    if (free == 3) {
        DrawLOD(ownLimits, minLevel, maxLevel);
        return;
    }
    Matrix sceneDirections, sceneColors;
    // Fetched again because the first copy now holds the lamps. They are set back after drawing,
    // or the next part would be lit by them.
    MGGetPLight(sceneDirections, sceneColors);
    MGSetPLight(directions, colors);
    DrawLOD(ownLimits, minLevel, maxLevel);
    MGSetPLight(sceneDirections, sceneColors);
}

void CMapParts::DrawEffect(const CCamera& camera, float time, CEffectGroup* group) {
    if (number < 0 || !shown) return;
    for (const EDIT_EFFECT_INFO* const shownEffect : effect) {
        if (!shownEffect || !CheckEditEffect(shownEffect, time)) continue;
        // An effect may hang on a frame, so the frames are put in place before it is drawn.
        if (frames[0]) Place(frames[0]);
        DrawEditEffect(shownEffect, camera, group);
    }
}

// The passes in which the ground and what stands on it are drawn.

#include <algorithm>

#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "town/ground/edit_ground.h"

static constexpr float kLevelLimits[CObjectFrame::kLevels] = {50, 300, 500, 800};

// Position and turn are set anew for each draw, so one frame can serve many tiles. The turn is in
// radians.
static void DrawPlaced(CFrameVu1* frame, const Vector& place, float turn) {
    frame->SetPosition(place);
    frame->SetRotation(0, turn, 0);
    MGDraw(frame);
}

// --- What is in view

bool CEditGround::IsAreaShown(const CMapParts& part) const { return part.area_no < 0 || areaShown[part.area_no]; }

// Parts that open the ground are always drawn: else the hole would show.
bool CEditGround::IsClipped(const CMapParts& part) const {
    return clipRadius > 0 && DistVector(part.GetPosition(), clipCentre) > clipRadius && !part.ChangeDigData();
}

// Skips free slots, parts left out, parts in areas that EditAreaClip has hidden and parts beyond
// the clip radius. Its results are those of the current view only if EditAreaClip has run before.
template <typename Function>
void CEditGround::ForShownParts(Function&& function) {
    for (CMapParts& part : parts) {
        if (part.number >= 0 && !part.leftOut && IsAreaShown(part) && !IsClipped(part)) function(part);
    }
}

// --- Ground and parts

void CEditGround::DrawBaseGround() {
    for (int i = 0; i < kAreas && area[i]; i++) area[i]->DrawGrid();
}

void CEditGround::Draw(float time, int group, int partA, int partB, int objectA, int objectB, float lightAround) {
    static constexpr Vector kFocusLight{32, 32, 128, 128};
    Vector ambient;
    MGGetAmbient(ambient);
    // Dims only the fixed objects: at 0.5, an ambient of 100 becomes 50, while w stays.
    MGSetAmbient({ambient.x * lightAround, ambient.y * lightAround, ambient.z * lightAround, ambient.w});
    for (CMapParts& object : mapObject) {
        if (object.number >= 0 && object.tag == group) object.DrawParts(time, kLevelLimits, objectA, objectB);
    }
    // Back to full light before the parts, which lightAround must not darken.
    MGSetAmbient(ambient);
    ForShownParts([&](CMapParts& part) {
        if (part.tag != group) return;
        // The distance from the start of the array is the slot. It is never negative, so a
        // focusSlot of -1 marks none.
        const bool isFocus = &part - parts == focusSlot;
        if (isFocus) MGSetAmbient(kFocusLight);
        part.DrawParts(time, kLevelLimits, partA, partB);
        // Put back at once, or the parts that follow would be drawn in the focus light as well.
        if (isFocus) MGSetAmbient(ambient);
    });
}

// --- The building cursor

void CPartsCursor::Draw(const Vector& centre, int w, int h) const {
    // Two tiles to a cell: a width of 3 gives indexes 0 to 5. At width and height 1, all four
    // tiles are corners.
    const int lastX = 2 * w - 1;
    const int lastZ = 2 * h - 1;
    const float half = 0.5f * unitSize;
    const float scale = unitSize / 100;  // the tiles are made for cells of 100
    for (int i = 0; i <= lastX; i++) {
        for (int j = 0; j <= lastZ; j++) {
            const bool isLeft = i == 0, isRight = i == lastX, isTop = j == 0, isBottom = j == lastZ;
            const bool isCorner = (isLeft || isRight) && (isTop || isBottom);
            const bool isEdge = isLeft || isRight || isTop || isBottom;
            CFrameVu1* const tile = isCorner ? corner : isEdge ? edge : inner;
            int turns = 0;
            if (isCorner) {
                // The corner tile fits the left top unturned; the other corners are reached by
                // quarter turns, with -1 for the right top.
                turns = isLeft ? (isTop ? 0 : 1) : isTop ? -1 : 2;
            } else if (isEdge) {
                // The edge tile fits the bottom side unturned and is turned to the other three.
                turns = isTop ? 2 : isRight ? 1 : isLeft ? -1 : 0;
            }
            if (!tile) continue;
            tile->SetScale(scale, scale, scale);
            // Measured from the middle of the frame to the middle of a tile. With a unit of 100
            // and width 1, the tiles lie at -25 and +25; with width 3, they run from -125 to +125.
            const Vector place{centre.x + half * (static_cast<float>(i - w) + 0.5f), centre.y,
                               centre.z + half * (static_cast<float>(j - h) + 0.5f), 1};
            DrawPlaced(tile, place, static_cast<float>(turns) * kPi / 2);
        }
    }
}

// Moves by an eighth of the way; the last bit at once.
static void Glide(Vector& shown, const Vector& target) {
    for (int axis = 0; axis < 3; axis++) {
        const float rest = target[axis] - shown[axis];
        // A rest of 80 moves by 10, the next of 70 by 8.75. Without the jump at the end, the steps
        // would only keep shrinking.
        shown[axis] = std::abs(rest) < 1 ? target[axis] : shown[axis] + rest / 8;
    }
}

void CEditGround::DrawPartsCursor(int kind, Vector& cursorPos, Vector& shown, int rot, Vector& rotation, int pass) {
    const int areaNo = GetAreaCode(cursorPos);
    CMapParts* const part = Within(kind, static_cast<int>(kinds.size())) ? &kinds[static_cast<size_t>(kind)] : nullptr;
    if (!part || areaNo < 0 || !area[areaNo]->CheckAreaRect(cursorPos, part->GetWidth(), part->GetHeight())) {
        // Without a valid place nothing is drawn, and the shown position jumps along, so that
        // gliding starts from here when the cursor is back on an area.
        shown = cursorPos;
        return;
    }
    CEditArea& ground = *area[areaNo];
    // This search and CheckPlace use the point as it came in, before it is moved to the corner of
    // its cell.
    const int under = ground.SearchPartsID(cursorPos);
    const bool fits = !CheckPlace(kind, cursorPos, rot).obstacle;

    const float unit = ground.GetUnitSize();
    const GridCell cell = ground.GetCell(cursorPos);
    const float height = cursorPos.y;
    // The height is saved first because it is replaced here. The half cells added below match
    // those in SetMapParts, so the frame lies where the part will stand.
    cursorPos = ground.GetPos(cell.x, 0, cell.z);
    cursorPos.y = height + 5;
    if (part->GetWidth() % 2 != 0) cursorPos.x += 0.5f * unit;
    if (part->GetHeight() % 2 != 0) cursorPos.z += 0.5f * unit;

    // The frame shines at any hour; where the part can't stand, it is grey.
    CFrameAttr shine;
    shine.constColor = fits;
    for (CFrameVu1* const tile : {cursor.corner, cursor.edge, cursor.inner}) {
        if (tile) tile->SetAttr(shine, 1, kAttrConstColor);
    }
    Vector ambient;
    Matrix directions, colours;
    MGGetAmbient(ambient);
    MGGetPLight(directions, colours);
    if (!fits) {
        // Grey needs both: a dull ambient and no directional light. Both are put back before the
        // early returns below, so that later draws aren't affected.
        MGSetAmbient({60, 60, 60, 128});
        MGSetPLight({}, {});
    }
    cursor.unitSize = unit;
    if (cursor.pass == pass) cursor.Draw(cursorPos, part->GetWidth(), part->GetHeight());
    if (!fits) {
        MGSetAmbient(ambient);
        MGSetPLight(directions, colours);
    }

    // Together with the 5 above, the caller's height comes back raised by 55. A caller that passed
    // it in again unchanged would see the cursor climb.
    cursorPos.y += 50;
    Glide(shown, cursorPos);
    // A part that doesn't fit isn't shown at all, only its grey frame.
    if (!fits || part->tag != pass || !part->lod_low) return;
    // For these two the frame is enough: which piece gets laid is settled only in SetMapParts and
    // by the neighbours.
    if (part->ground_type == kGroundRiver || part->ground_type == kGroundBridge) return;
    // What stands in a river turns with it, and brings no water along yet.
    CFrame* const ownWater = part->ground_type == kGroundOnRiver ? part->lod_low->SearchFrame("kawa") : nullptr;
    const int16_t waterState = ownWater ? ownWater->attr.drawState : int16_t{0};
    // Changed for this one draw only. The model belongs to the kind's template, so its old state
    // is restored afterwards.
    if (ownWater) ownWater->attr.drawState = kFrameNoChildren;
    // Writes to the caller's rotation too. SetMapParts will give the part the same turn.
    if (part->ground_type == kGroundOnRiver && under >= 0) rotation = parts[under].GetRotation();
    part->lod_low->SetPosition(shown);
    part->lod_low->SetRotation(rotation.x, rotation.y, rotation.z);
    MGDraw(part->lod_low);
    if (ownWater) ownWater->attr.drawState = waterState;
}

// --- Water

void CEditGround::StepWater() {
    for (CGroundWater& surface : water) {
        // Surfaces out of view stand still.
        if (!surface.active || surface.water.CheckClip()) continue;
        CWater& waves = surface.water;
        for (const Vector& shake : surface.shake) {
            // The list ends at the first entry without power, so entries behind a gap are not
            // used.
            if (shake.z == 0 && shake.w == 0) break;
            const int column = shake.x < 0 ? RandomBelow(waves.w) : ToInt(shake.x);
            const int row = shake.y < 0 ? RandomBelow(waves.h) : ToInt(shake.y);
            const float random = static_cast<float>(GameRand()) / 2147483648.0f;
            // The power is w plus a random share of z: with w 2, z 4 and a random value of 0.5, it
            // is 4.
            waves.Shake(column, row, shake.w + shake.z * random);
        }
        waves.Hamon();
    }
}

bool CEditGround::PlaceWaterSurface(const CCamera& camera) {
    constexpr float kAhead = 50;  // of the eye, for water that goes with it
    Vector eye, ref;
    camera.GetPos(eye);
    camera.GetRef(ref);
    // Flattened, so that tilting the camera doesn't change how far ahead the water lies.
    Vector ahead{ref.x - eye.x, 0, ref.z - eye.z, 0};
    sceVu0Normalize(ahead, ahead);
    for (CGroundWater& surface : water) {
        // Cleared first, so each way of skipping a surface below leaves it undrawn.
        surface.inView = false;
        if (!surface.active) continue;
        CFrameVu1& frame = surface.water.frame;
        Vector place = surface.offset;
        if (surface.part_kind >= 0) {
            // Finds the first placed part of the kind; one surface follows one part, however many
            // of them stand in the town.
            const CMapParts* const owner = GetPartsObject(surface.part_kind);
            if (!owner || IsClipped(*owner)) continue;
            const CFrame* const gate =
                owner->water_frame && surface.name[0] ? owner->water_frame->SearchFrame(surface.name) : nullptr;
            // Water without a name, or whose frame isn't found, has no switch and stays on.
            if (gate && !(gate->attr.drawState & kFrameOn)) continue;
            Lanes(place) += Lanes(owner->GetPosition());
            const Vector& turn = owner->GetRotation();
            frame.SetRotation(turn.x, turn.y, turn.z);
        } else {
            // Replaces the offset on this axis. From an eye at x 200 looking along x, the water
            // lies at 250.
            if (surface.follow[0]) place.x = eye.x + kAhead * ahead.x;
            if (surface.follow[1]) place.y = eye.y;
            if (surface.follow[2]) place.z = eye.z + kAhead * ahead.z;
            frame.SetRotation(0, 0, 0);
        }
        frame.SetPosition(place);
        // Asked last, since the frame must stand in its new place when it is tested.
        // DrawWaterSurface relies on this flag.
        surface.inView = !surface.water.CheckClip();
    }
    return std::ranges::any_of(water, &CGroundWater::inView);
}

void CEditGround::DrawWaterSurface() {
    for (CGroundWater& surface : water) {
        if (surface.inView) surface.water.DrawVu1(&mgRenderInfo, GetVif1Packet());
    }
}

void CEditGround::DrawWater(int group) {
    const bool hasSquare = kRiverWater < static_cast<int>(riverPieces.size()) && riverPieces[kRiverWater].frames[0];
    for (const CMapParts& part : parts) {
        if (waterHidden || !hasSquare || part.number < 0 || !IsAreaShown(part)) continue;
        CFrameVu1* const square = riverPieces[kRiverWater].frames[0];
        const Vector& place = part.GetPosition();
        // Bridges and what stands in a river need the square as well, as they have taken the
        // river's slot.
        if (part.ground_type == kGroundRiver || part.ground_type == kGroundBridge || part.ground_type == kGroundOnRiver)
            DrawPlaced(square, place, 0);
        // A part without an area is left out here, because area_no is used as an index below.
        if (part.ground_type != kGroundLake || part.area_no < 0 || part.GetWidth() != 2 || part.GetHeight() != 2)
            continue;
        const float half = 0.5f * area[part.area_no]->GetUnitSize();
        // The pairs serve as signs. An even part is centred on a grid line, so with a unit of 100
        // its four squares lie 50 to each side.
        for (const auto [x, z] : {GridCell{1, 1}, {-1, 1}, {-1, -1}, {1, -1}}) {
            DrawPlaced(square,
                       {place.x + half * static_cast<float>(x), place.y, place.z + half * static_cast<float>(z), 1}, 0);
        }
    }
    // The map's own objects are drawn even while waterHidden is set.
    for (CMapParts& object : mapObject) {
        if (object.number >= 0 && object.tag == group) object.DrawParts(0, kLevelLimits, 0, 3);
    }
}

void CEditGround::DrawRipple(int group) {
    const auto draw = [](const CMapParts& part) {
        if (!part.water_frame || !part.shown) return;
        // Pieces of river of one shape share a water frame, so it has to be moved to each part
        // right before it is drawn.
        part.Place(part.water_frame);
        MGDraw(part.water_frame);
    };
    if (!waterHidden) ForShownParts(draw);
    for (const CMapParts& object : mapObject) {
        if (object.number >= 0 && object.tag == group) draw(object);
    }
}

// --- Shadows and effects

void CEditGround::DrawShadow(float nearDepth, float farDepth) {
    // By where each mesh stands: what belongs to the map can be as wide as that.
    if (nearDepth >= 1) mgRenderInfo.darkensFrom = nearDepth;
    // A near depth below 1 leaves the start as it is, while the far one is taken over in any case.
    mgRenderInfo.darkensTo = farDepth;
    const auto draw = [](CMapParts& part) {
        if (part.tag < 0) return;
        part.DrawShade();
        part.DrawShadow();
    };
    ForShownParts(draw);
    for (CMapParts& object : mapObject) {
        if (object.number >= 0) draw(object);
    }
    // Returns to the defaults of a fresh RenderInfo, not to what was set before this call.
    mgRenderInfo.darkensFrom = RenderInfo().darkensFrom;
    mgRenderInfo.darkensTo = RenderInfo().darkensTo;
}

void CEditGround::DrawEffect(const CCamera& camera, float time, CEffectGroup* group) {
    for (CMapParts& part : parts) {
        // Without the exception that IsClipped makes for parts that open the ground: far away
        // those are still drawn, but not their effects.
        const bool isNear = clipRadius <= 0 || DistVector(part.GetPosition(), clipCentre) <= clipRadius;
        if (IsAreaShown(part) && isNear && !part.leftOut) part.DrawEffect(camera, time, group);
    }
    for (CMapParts& object : mapObject) object.DrawEffect(camera, time, group);
}

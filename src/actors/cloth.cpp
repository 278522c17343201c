/*
 * Moves a grid of cloth points and writes it out as triangle strips. Initialize must first take
 * the shape from a mesh. Each Step then carries the points along with their frame, restores their
 * distances, pushes them out of the bounds, and works out the next speeds and the normals. Speeds
 * come from the difference between pos and oldPos, so whatever shifts a point also changes its
 * speed unless that is taken off again. Nothing is drawn before a Step or Clear has placed the
 * points.
 */
#include "actors/cloth.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "graphics/vu_stream.h"

// Wind.

void CWind::SetDir(const Vector& towards) { sceVu0Normalize(direction, towards); }
void CWind::GetWind(Vector& out) const { Lanes(out) = Lanes(direction) * speed; }
void CWind::GetWindNoise(Vector& out) const { Lanes(out) = Lanes(direction) * (speed * strength); }
// Each change starts from the last value, so gusts swell and fade instead of jumping.
void CWind::Step() { strength = std::clamp(strength + 0.2f * (rnd() - 0.5f), 0.0f, 1.0f); }

// Bounds.

void CBound::SetDir(CFrame* newFrame, const Vector& a, const Vector& b, const Vector& newUp) {
    frame = newFrame;
    // With w 1 the frame's translation moves the points; with w 0 it leaves the up direction
    // alone.
    pointA = {a.x, a.y, a.z, 1};
    pointB = {b.x, b.y, b.z, 1};
    up = {newUp.x, newUp.y, newUp.z, 0};
}

void CBound::SetRadius(const Vector& newRadius) {
    radius = newRadius;
    for (int i = 0; i < 3; i++) invRadius[i] = SafeDivide(1, radius[i]);
}

void CBound::UpDate() {
    Matrix place = kUnitMatrix;
    if (frame) frame->GetLWMatrix(place);
    Vector a, b, top;
    sceVu0ApplyMatrix(a, place, pointA);
    sceVu0ApplyMatrix(b, place, pointB);
    sceVu0ApplyMatrix(top, place, up);
    Lanes(center) = (Lanes(a) + Lanes(b)) * 0.5f;
    // The x axis alone gives the scale, so the frame has to be scaled evenly.
    size = DistVector(place[0]);

    // Points in one place, or an up vector along them, leave the axes open.
    Lanes(a) -= Lanes(b);
    sceVu0Normalize(axis[2], a == Vector{} ? Vector{0, 0, 1, 0} : a);
    sceVu0OuterProduct(axis[0], top, axis[2]);
    if (axis[0] == Vector{}) {
        // The replacement must not lie along the z axis, or the product would be zero again. For a
        // z axis of (0, 1, 0) the world's z is taken, which gives (-1, 0, 0).
        const bool isUpright = std::abs(axis[2].y) > 0.9f;
        sceVu0OuterProduct(axis[0], isUpright ? Vector{0, 0, 1, 0} : Vector{0, 1, 0, 0}, axis[2]);
    }
    sceVu0Normalize(axis[0], axis[0]);
    sceVu0OuterProduct(axis[1], axis[2], axis[0]);
}

// Works in the bound's own axes with the frame's scale divided out, and pushes straight away from
// the center onto the surface. With radii 1 and size 2, a point 1 from the center along x has
// local x 0.5 and square 0.25; it is doubled to 1 and scaled back to 2. out is written only when
// the result is true.
bool CBound::InCheck(const Vector& point, Vector& out) const {
    Vector away;
    Lanes(away) = (Lanes(point) - Lanes(center)) * SafeDivide(1, size);
    Vector local{};
    float square = 0;  // of the distance in radii
    for (int i = 0; i < 3; i++) {
        local[i] = sceVu0InnerProduct(away, axis[i]);
        if (std::abs(local[i]) > radius[i]) return false;
        square += local[i] * invRadius[i] * local[i] * invRadius[i];
    }
    if (square >= 1) return false;
    if (square == 0) {
        local = radius;  // any way out will do
    } else {
        Lanes(local) *= 1 / std::sqrt(square);
    }
    Lanes(local) *= size;
    Lanes(out) = Lanes(center) + Lanes(axis[0]) * local.x + Lanes(axis[1]) * local.y + Lanes(axis[2]) * local.z;
    return true;
}

// The grid.

bool CCloth::Initialize(const MeshView& mesh, CDataAlloc2& arena) {
    // columns divides here and must not be 0. Only full rows count: 95 vertices in 10 columns give
    // at most 9 rows.
    rows = std::min(rows, mesh.VertexCount() / columns);
    if (rows < 2 || columns < 2) return false;
    // Back to the default diagonals, so polyDiv has to be set after this call.
    std::ranges::fill(polyDiv, 0);
    const auto place = [&](Grid& grid, int vertex) -> Vector& { return grid[vertex / columns][vertex % columns]; };
    for (int i = 0; i < rows * columns; i++) {
        place(bind, i) = mesh.Vertex(i);
        place(bind, i).w = 1;
    }

    MeshGroup group;
    while (mesh.NextGroup(group)) {
        if (group.material >= 0) std::memcpy(texture, mesh.Material(group.material).texture, sizeof texture);
        MeshCorner corner;
        for (int i = 0; i < group.count; i++) {
            if (!mesh.Corner(group, i, corner) || corner.position >= rows * columns) continue;
            place(texCoord, corner.position) = mesh.TexCoord(corner.texCoord);
        }
    }
    MeasureShape();

    constexpr int kStripUnits = 4;  // beside its vertices
    constexpr int kEndUnit = 1;
    // Has to cover what WriteStream puts. Each strip has two vertices a column, each with
    // position, normal and texture coordinates, hence 6 units. A grid of 16 by 16 needs 15 * (4 +
    // 96) = 1500 beside texture, material and end.
    const int units = kTextureUnits + kMaterialUnits + (rows - 1) * (kStripUnits + 6 * columns) + kEndUnit;
    vuData = {arena.Alloc64(units), static_cast<size_t>(units) * kUnitSize};
    isPlaced = 0;
    return true;
}

void CCloth::MeasureShape() {
    VectorLanes sum{};
    for (int j = 0; j < columns; j++) sum += Lanes(bind[0][j]);
    Lanes(anchor) = sum / static_cast<float>(columns);
    for (int i = 0; i < rows; i++) {
        for (int j = 0; j < columns; j++) {
            if (i > 0) rowDistance[i][j] = DistVector(bind[i][j], bind[i - 1][j]);
            if (j + 1 < columns) columnDistance[i][j] = DistVector(bind[i][j], bind[i][j + 1]);
        }
    }
}

// Moving.

// A stroke turns the body faster than cloth can follow: it would fly up and hang round the neck.
static bool TurnsFast(const Matrix& from, const Matrix& to) {
    constexpr float kCosine = 0.985f;  // of 10 degrees
    for (int axis = 0; axis < 3; axis++) {
        // Scaling the limit by both lengths saves normalizing. All three axes are tested because a
        // turn about one of them leaves that one where it was.
        const float lengths = DistVector(from[axis]) * DistVector(to[axis]);
        if (sceVu0InnerProduct(from[axis], to[axis]) < kCosine * lengths) return true;
    }
    return false;
}

void CCloth::Step(int mode) {
    constexpr float kFarthestStep = 10;  // beyond, the wearer hasn't walked there
    if (!frame) return;
    if (mode < 0 || !isPlaced) Clear();
    if (mode < 0) return;

    Matrix place;
    frame->GetLWMatrix(place);
    Vector from, movement;
    // framePlace still holds the last step's place, which MoveStiffly needs too; it is replaced
    // only after the points have moved.
    sceVu0ApplyMatrix(from, framePlace, anchor);
    sceVu0ApplyMatrix(movement, place, anchor);
    Lanes(movement) -= Lanes(from);

    const bool isStiff = stopped || DistVector(movement) > kFarthestStep || TurnsFast(framePlace, place);
    if (isStiff) {
        MoveStiffly(place);
    } else {
        MoveFreely(place, movement);
        KeepDistances(DistVector(place[0]));
    }
    framePlace = place;
    // After the distances, so that the bounds have the last word over them, and before Accelerate,
    // which reads the contacts and turns the push into speed.
    if (firstBound) StayOutside();
    Accelerate(isStiff);
    TurnNormals();
}

void CCloth::Clear() {
    if (!frame) return;
    frame->GetLWMatrix(framePlace);
    for (int i = 0; i < rows; i++) {
        for (int j = 0; j < columns; j++) {
            sceVu0ApplyMatrix(pos[i][j], framePlace, bind[i][j]);
            oldPos[i][j] = pos[i][j];
            vel[i][j] = {};
        }
    }
    TurnNormals();
    isPlaced = 1;
}

// As one piece with the frame.
void CCloth::MoveStiffly(const Matrix& place) {
    Matrix movement;
    // Back into the frame's space by its old place, then out by the new one: the points keep their
    // present folds.
    sceVu0InversMatrix(movement, framePlace);
    MulMatrix(movement, place, movement);
    for (int i = 0; i < rows; i++) {
        for (int j = 0; j < columns; j++) sceVu0ApplyMatrix(pos[i][j], movement, pos[i][j]);
    }
}

// What the frame and the cloth's own shape add to a movement gives the points no speed.
void CCloth::MoveFreely(const Matrix& place, const Vector& movement) {
    const VectorLanes followed = Lanes(movement) * Lanes(follow);
    for (int i = 0; i < rows; i++) {
        for (int j = 0; j < columns; j++) {
            sceVu0ApplyMatrix(bindWorld[i][j], place, bind[i][j]);
            // Accelerate adds the whole movement to vel, so the pull is entered with a minus. With
            // speed 1 and a pull of 0.5 the point moves 1.5, and -0.5 + 1.5 gives 1 again, before
            // gravity and air.
            const VectorLanes pulled = followed + (Lanes(bindWorld[i][j]) - Lanes(pos[i][j])) * Lanes(k);
            Lanes(pos[i][j]) += Lanes(vel[i][j]) + pulled;
            Lanes(vel[i][j]) = -pulled;
        }
    }
}

// Moves two points to their distance, each by its share of the way.
static void StretchBind2(Vector& a, Vector& b, float distance, float shareA, float shareB) {
    Vector way;
    Lanes(way) = Lanes(a) - Lanes(b);
    const float length = std::sqrt(sceVu0InnerProduct(way, way));
    // Negative for points too close, which drives them apart. At length 4 and distance 3 it is
    // 0.25, so they close in by 1 if the shares add up to 1. Points in one place have no direction
    // and stay.
    const float excess = length > 0 ? 1 - distance / length : 0;
    Lanes(a) -= Lanes(way) * (excess * shareA);
    Lanes(b) += Lanes(way) * (excess * shareB);
}

void CCloth::KeepDistances(float size) {
    constexpr int kPasses = 4;
    for (int pass = 0; pass < kPasses; pass++) {
        for (int j = 0; j < columns; j++) {
            // The nearer a point to the frame, the more it holds.
            const float share = 0.3f + 0.2f * static_cast<float>(j) / static_cast<float>(columns);
            for (int i = 0; i < rows; i++) {
                // The row before keeps the hem even, the one before that keeps it from folding.
                if (i >= 1) StretchBind2(pos[i][j], pos[i - 1][j], size * rowDistance[i][j], 0.5f, 0.5f);
                if (i >= 2) StretchBind2(pos[i][j], pos[i - 2][j], 2 * size * rowDistance[i][j], 0.5f, 0.5f);
                if (j + 1 < columns)
                    StretchBind2(pos[i][j], pos[i][j + 1], size * columnDistance[i][j], share, 1 - share);
            }
        }
        // The corrections have also pulled at the first column; putting it back after each pass
        // keeps the cloth attached to the frame.
        for (int i = 0; i < rows; i++) pos[i][0] = bindWorld[i][0];
    }
}

// Between several bounds a point finds the middle.
void CCloth::StayOutside() {
    // InCheck uses what the last UpDate worked out, and the frames may have moved since.
    for (CBound* bound = firstBound; bound; bound = bound->next) bound->UpDate();
    for (int i = 0; i < rows; i++) {
        for (int j = 1; j < columns; j++) {
            VectorLanes sum{};
            float contacts = 0, count = 0;
            for (const CBound* bound = firstBound; bound; bound = bound->next) {
                Vector outside;
                if (!bound->InCheck(pos[i][j], outside)) continue;
                sum += Lanes(outside);
                contacts += bound->contact;
                count++;
            }
            if (count > 0) Lanes(pos[i][j]) = sum / count;
            contact[i][j] = SafeDivide(contacts, count);
        }
    }
}

// The speeds for the next step.
void CCloth::Accelerate(bool isStiff) {
    constexpr float kFloorContact = 0.4f;
    Vector blow{};
    if (wind) wind->GetWindNoise(blow);
    Lanes(blow) *= windEffect;
    for (int i = 0; i < rows; i++) {
        for (int j = 0; j < columns; j++) {
            Vector& speed = vel[i][j];
            Lanes(speed) += Lanes(pos[i][j]) - Lanes(oldPos[i][j]) + Lanes(gravity);
            // Taken before the floor lifts the point, so the lift counts as movement when the next
            // free step works out the speed.
            oldPos[i][j] = pos[i][j];
            if (isStiff) {
                // oldPos already includes the stiff movement, so it gives no speed in the next
                // step either.
                speed = {};
                continue;
            }
            // Broadside on, the air holds it back and the wind takes it along.
            Vector direction;
            sceVu0Normalize(direction, speed);
            // 0 edge on, 1 broadside. At 1 the point takes the full wind and keeps 0.6 of the sum;
            // at 0 the wind does nothing, and up to 0.6 nothing is held back.
            const float resistance = std::abs(sceVu0InnerProduct(direction, normal[i][j]));
            Lanes(speed) = (Lanes(speed) + Lanes(blow) * resistance) * std::min(1.0f, 1.6f - resistance);
            if (contact[i][j] > 0) Lanes(speed) *= contact[i][j];
            if (floorOn && pos[i][j].y <= floorY) {
                pos[i][j].y = floorY;
                speed.x *= kFloorContact;
                speed.z *= kFloorContact;
            }
        }
    }
}

void CCloth::TurnNormals() {
    for (int i = 0; i < rows; i++) {
        const Vector* above = pos[std::max(i - 1, 0)];
        const Vector* below = pos[std::min(i + 1, rows - 1)];
        for (int j = 0; j < columns; j++) {
            Vector along, down;
            // At an edge the point itself replaces the missing neighbor, so the slope spans one
            // gap instead of two; normalizing evens out the length.
            Lanes(along) = Lanes(pos[i][std::min(j + 1, columns - 1)]) - Lanes(pos[i][std::max(j - 1, 0)]);
            Lanes(down) = (Lanes(below[j]) - Lanes(above[j])) * normalScale;
            sceVu0OuterProduct(normal[i][j], along, down);
            sceVu0Normalize(normal[i][j], normal[i][j]);
        }
    }
}

// Drawing.

void CCloth::Draw() {
    if (!isPlaced) return;
    CFrameVu1 world;
    world.attr.cull = 0;
    world.SetVisual(this);
    MGDraw(&world);
}

void CCloth::WriteStream() {
    VuStream stream(vuData);
    const CTexture* picture = TexManager.GetTexture(TexManager.GetTextureHandle(texture, -1));
    stream.SetTEX0(picture->tex0, picture->tex1);
    stream.SetMaterial({.color = {{1, 1, 1, 1}, {0.3f, 0.3f, 0.3f, 0}, {1, 1, 1, 1}}});
    const int count = 2 * columns;
    for (int i = 0; i + 1 < rows; i++) {
        // A strip zigzags between its two rows, so the row it starts with decides the diagonal.
        // Starting with row i, the first square is cut from (i + 1, 0) to (i, 1); starting with
        // row i + 1, from (i, 0) to (i + 1, 1).
        const int left = polyDiv[i] ? i + 1 : i, right = polyDiv[i] ? i : i + 1;
        stream.BeginBatch();
        stream.PutBatchInfo(count, true, false);
        for (const Grid* grid : {&pos, &normal, &texCoord}) {
            for (int j = 0; j < columns; j++) {
                stream.PutObject((*grid)[left][j]);
                stream.PutObject((*grid)[right][j]);
            }
        }
        stream.EndBatch(i == 0 ? kStartMesh : kStartNext);
    }
    stream.Put(VifCode(kVifFlush, 0), 0, 0, 0);
}

// Step moves the points between draws, so the stream is written anew each time into the cloth's
// one buffer.
void CCloth::DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri, VU1_PROGRAM program) {
    WriteStream();
    DrawStream(packet, vuData, localToWorld, ri, program);
}

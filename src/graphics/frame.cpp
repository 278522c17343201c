/*
 * Keeps a tree of frames and works out where each one stands in the world. Setters change the
 * local values and clear worldValid; GetLWMatrix rebuilds the matrix on demand, asking the parent
 * first, and keeps it until something on the way to the root has changed. Searches, attributes and
 * collision queries walk the same child and brother links. A reference uses the parent pointer
 * alone, so the followed frame doesn't know of it and its walks don't reach it.
 */
#include "graphics/frame.h"

#include <cstring>

#include "graphics/collision.h"
#include "graphics/vecmath.h"

CFrame& CFrame::operator=(const CFrame& source) {
    // Without this, assigning a frame to itself would cut its links.
    if (this == &source) return *this;
    collisionState = source.collisionState;
    collision = source.collision;
    box = source.box;
    attr = source.attr;
    isReference = source.isReference;
    std::memcpy(name, source.name, sizeof name);
    world = source.world;
    inverse = source.inverse;
    transMatrix = source.transMatrix;
    scale = source.scale;
    position = source.position;
    rotation = source.rotation;
    rotType = source.rotType;
    useSRT = source.useSRT;
    // Only this frame's own links are cleared. Those that a parent or brother holds to it stay.
    parent = child = brother = nullptr;
    worldValid = 0;
    rotationUnset = 0;
    return *this;
}

void CFrame::Initialize() {
    CFrame::operator=(CFrame());
    // After the assignment, which sets it to 0.
    rotationUnset = 1;
}

void CFrame::DrawVu1(sceVif1Packet*, RenderInfo*) {}

// Links.

void CFrame::SetParent(CFrame* newParent) {
    // A second call does nothing, and neither does one on a frame that follows a reference.
    if (parent || !newParent) return;
    parent = newParent;
    worldValid = 0;
    // The parent pointer is already set above, because SetChild only sets it for a first child;
    // later ones are just appended as brothers.
    newParent->SetChild(this);
}

void CFrame::SetChild(CFrame* newChild) {
    if (newChild && child) {
        child->SetBrother(newChild);
        return;
    }
    child = newChild;
    if (newChild) newChild->parent = this;
}

// Brothers that the new one already has come along. It must not be in this chain yet, or the chain
// would close into a ring and the walks over it would never end.
void CFrame::SetBrother(CFrame* newBrother) {
    CFrame* last = this;
    while (last->brother) last = last->brother;
    last->brother = newBrother;
}

void CFrame::SetReference(CFrame* frame) {
    if (!frame) return;
    // The search starts at the frame itself, so following oneself is refused too. A loop would
    // send GetLWMatrix into endless recursion.
    for (const CFrame* above = frame; above; above = above->parent) {
        if (above == this) return;  // it hangs on this one itself
    }
    parent = frame;
    isReference = 1;
}

void CFrame::DeleteReference() {
    // The world matrix and its valid flag are left alone, which is what keeps the frame in place
    // until a setter clears the flag.
    parent = nullptr;
    isReference = 0;
}

int CFrame::GetFrameNum() const {
    int count = 1;
    for (const CFrame* frame = child; frame; frame = frame->brother) count += frame->GetFrameNum();
    return count;
}

// Place.

static bool Store3(Vector& out, float x, float y, float z) {
    // Setting the same values again, as callers may do each frame, keeps the world matrix valid.
    if (out.x == x && out.y == y && out.z == z) return false;
    out = {x, y, z, out.w};
    return true;
}

void CFrame::SetPosition(float x, float y, float z) {
    useSRT = 1;
    if (Store3(position, x, y, z)) worldValid = 0;
}

void CFrame::SetScale(float x, float y, float z) {
    if (Store3(scale, x, y, z)) worldValid = 0;
}

void CFrame::SetRotation(float x, float y, float z) {
    useSRT = 1;
    // Cleared even if the angles turn out to be the same, since they now count as set.
    rotationUnset = 0;
    rotation.w = 0;
    if (!Store3(rotation, x, y, z)) return;
    worldValid = 0;
    rotType |= 1;
}

void CFrame::GetRotation(Vector& out) const { out = rotationUnset ? Vector{} : rotation; }

// Bit 1 only says what the angles turn about, so it brings bit 0 along: 2 becomes 3.
void CFrame::SetRotType(int type) { rotType = type & 2 ? type | 1 : type; }

void CFrame::SetTransMatrix(const Matrix& m) {
    transMatrix = m;
    worldValid = 0;
}

void CFrame::SetTransMatrix(const Vector& quaternion) {
    // QuatToMat overwrites the last row with (0, 0, 0, 1), so the translation is put aside.
    const Vector translation = transMatrix[3];
    QuatToMat(quaternion, transMatrix);
    transMatrix[3] = translation;
    worldValid = 0;
}

void QuatToMat(const Vector& quaternion, Matrix& out) {
    // The quaternion must have length 1, as nothing here normalises it. A quarter turn about z,
    // with w and z at 0.7071, gives a first row of (0, 1, 0, 0): x turns onto y.
    const auto [w, x, y, z] = quaternion;  // the scalar comes first
    out[0] = {1 - 2 * y * y - 2 * z * z, 2 * x * y + 2 * w * z, 2 * x * z - 2 * w * y, 0};
    out[1] = {2 * x * y - 2 * w * z, 1 - 2 * x * x - 2 * z * z, 2 * y * z + 2 * w * x, 0};
    out[2] = {2 * x * z + 2 * w * y, 2 * y * z - 2 * w * x, 1 - 2 * x * x - 2 * y * y, 0};
    out[3] = {0, 0, 0, 1};
}

static Matrix LocalMatrix(const CFrame& frame) {
    Matrix m = frame.transMatrix;
    if (!frame.useSRT) return m;
    // Scales the three axes but not the translation, and before the angles, so the scale runs
    // along the frame's own axes.
    for (int axis = 0; axis < 3; axis++) {
        for (int i = 0; i < 4; i++) m[axis][i] *= frame.scale[axis];
    }
    const bool aboutOrigin = frame.rotType & 2;
    const Vector origin = m[3];
    // The rotations would swing the translation around as well. With (10, 0, 0) and a quarter turn
    // about z the frame would move to (0, 10, 0); put aside, it stays at (10, 0, 0).
    if (aboutOrigin) m[3] = {0, 0, 0, m[3].w};
    if (frame.rotType & 1) {
        if (frame.rotation.x != 0.0f) sceVu0RotMatrixX(m, m, frame.rotation.x);
        if (frame.rotation.y != 0.0f) sceVu0RotMatrixY(m, m, frame.rotation.y);
        if (frame.rotation.z != 0.0f) sceVu0RotMatrixZ(m, m, frame.rotation.z);
    }
    const Vector& translation = aboutOrigin ? origin : m[3];
    // The position is added last, so neither scale nor angles affect it.
    m[3] = {translation.x + frame.position.x, translation.y + frame.position.y, translation.z + frame.position.z,
            m[3].w};
    return m;
}

// What a frame follows can move without telling it, so below a reference nothing stays valid.
static bool IsUpToDate(const CFrame* frame) {
    // The walk goes up to the root because a frame that moves clears only its own flag, not those
    // of its descendants.
    for (; frame; frame = frame->parent) {
        if (!frame->worldValid || frame->isReference) return false;
    }
    return true;
}

void CFrame::GetLWMatrix(Matrix& out) {
    if (!IsUpToDate(this)) {
        // This frame is about to become valid again, and its children would then pass for up to
        // date with matrices made from the old one. Direct children are enough: a grandchild finds
        // its parent invalid on the way up.
        ClearChildrensWorld();
        world = LocalMatrix(*this);
        if (parent) {
            Matrix above;
            if (parent->attr.billboard) {
                // GetLWMatrix could rebuild the parent's matrix from its local values and lose
                // that turn.
                above = parent->world;  // as it was turned to the camera
            } else {
                parent->GetLWMatrix(above);
            }
            sceVu0MulMatrix(world, above, world);
        }
        worldValid = 1;
    }
    out = world;
}

void CFrame::ClearChildrensWorld() {
    for (CFrame* frame = child; frame; frame = frame->brother) frame->worldValid = 0;
}

const Matrix& CFrame::GetInverseMatrix() {
    Matrix localToWorld;
    GetLWMatrix(localToWorld);
    // Computed anew on each call. The reference returned is to a member, so the next call changes
    // what it shows.
    sceVu0InversMatrix(inverse, localToWorld);
    return inverse;
}

void CFrame::GetWorldPosition(Vector& out, const Vector& local) {
    Matrix localToWorld;
    GetLWMatrix(localToWorld);
    sceVu0ApplyMatrix(out, localToWorld, {local.x, local.y, local.z, 1});
}

// Names and attributes.

static size_t SignificantLength(const char* name) {
    const char* suffix = std::strstr(name, "__");
    return suffix ? static_cast<size_t>(suffix - name) : std::strlen(name);
}

int FrameNameComp(const char* a, const char* b) {
    // "arm__1", "arm__2" and "arm" all count as equal, "arm_1" doesn't. Unlike strcmp, the result
    // is 1 for a match.
    const size_t length = SignificantLength(a);
    return length == SignificantLength(b) && std::memcmp(a, b, length) == 0;
}

CFrame* CFrame::SearchFrame(const char* frameName) {
    // The frame itself comes first, then each child with its whole subtree; among equal names the
    // first on this path is found.
    if (FrameNameComp(name, frameName)) return this;
    for (CFrame* frame = child; frame; frame = frame->brother) {
        if (CFrame* found = frame->SearchFrame(frameName)) return found;
    }
    return nullptr;
}

void CFrame::SetAttr(const CFrameAttr& source, int all, int mask) {
    // The only way to pass on `cull` and `ambientOnly`, which have no bit in the mask.
    if (mask == 0) attr = source;
    if (mask & kAttrDrawState) attr.drawState = source.drawState;
    if (mask & kAttrScissorDepth) attr.scissorDepth = source.scissorDepth;
    if (mask & kAttrScissorOn) attr.scissorOn = source.scissorOn;
    if (mask & kAttrRemake) attr.remake = source.remake;
    if (mask & kAttrVuFlag) attr.vuFlag = source.vuFlag;
    if (mask & kAttrFog) attr.fog = source.fog;
    if (mask & kAttrConstColor) attr.constColor = source.constColor;
    if (mask & kAttrColor) attr.color = source.color;
    if (mask & kAttrAlphaRef) attr.alphaRef = source.alphaRef;
    if (mask & kAttrZWrite) attr.zWrite = source.zWrite;
    if (mask & kAttrEyeLighting) attr.eyeLighting = source.eyeLighting;
    if (mask & kAttrBillboard) attr.billboard = source.billboard;
    if (mask & kAttrBlend) attr.blend = source.blend;
    if (mask & kAttrDepthAlways) attr.depthAlways = source.depthAlways;
    if (!all) return;
    for (CFrame* frame = child; frame; frame = frame->brother) frame->SetAttr(source, all, mask);
}

// Bounds.

void CFrame::GetBoundBox(CBoxVu0& out, int all) const {
    out = box;
    if (parent) TransformBox(out, transMatrix, box);
    if (!all) return;
    for (const CFrame* frame = child; frame; frame = frame->brother) {
        CBoxVu0 other;
        frame->GetBoundBox(other, all);
        VectorMax(out.max, out.max, other.max);
        VectorMin(out.min, out.min, other.min);
    }
}

int CFrame::PickUpNearPoly(std::span<CCPoly> out, const CBoxVu0& nearBox) {
    if (collisionState == kFrameSkipped) return 0;
    int count = 0;
    if (collision && collisionState & kFrameOn) {
        Matrix localToWorld;
        CBoxVu0 localBox;
        GetLWMatrix(localToWorld);
        // The query box goes into the frame's space, so the mesh needn't be transformed to be
        // searched. The result is a box around the turned box and can be larger: turned by 45
        // degrees, a width of 2 becomes about 2.83. Some triangles outside the original box may
        // thus be returned.
        TransformBox(localBox, GetInverseMatrix(), nearBox);
        count = collision->PickUpNearPoly(out, localBox);
        for (CCPoly& poly : out.first(static_cast<size_t>(count))) {
            for (Vector& vertex : poly.vertex) sceVu0ApplyMatrix(vertex, localToWorld, vertex);
            // The copied normal still belongs to the frame's own space, so it is made again from
            // the moved corners.
            PlaneNormal(poly.normal, poly.vertex[0], poly.vertex[1], poly.vertex[2]);
        }
    }
    if (collisionState & (kFrameNoChildren | kFrameSkipped)) return count;
    for (CFrame* frame = child; frame; frame = frame->brother) {
        // Each child writes behind what is there already. Once the span is full the rest get an
        // empty one and add 0.
        count += frame->PickUpNearPoly(out.subspan(static_cast<size_t>(count)), nearBox);
    }
    return count;
}

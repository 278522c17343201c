// Models: trees of frames.
//
// A frame has a place relative to its parent, a mesh to draw (CFrameVu1) or to stand on (a collision mesh), and
// attributes that say how it is drawn. Looking up a name walks the tree; asking for the world matrix is cheap while
// neither the frame nor an ancestor has moved. A mesh outside the view costs one test of its box.
//
// Frames live in an arena and are never freed one by one. Copies share the meshes.

#pragma once

#include <cstdint>
#include <span>

#include "graphics/collision_types.h"
#include "graphics/mglib.h"

class CCollision;
class CVisualVu1;

// Fields for CFrame::SetAttr. Without any of them the whole block is copied.
enum FrameAttrMask {
    kAttrDrawState = 0x1,
    kAttrScissorDepth = 0x2,
    kAttrScissorOn = 0x4,
    kAttrRemake = 0x10,
    kAttrVuFlag = 0x20,
    kAttrFog = 0x40,
    kAttrConstColor = 0x200,
    kAttrColor = 0x400,
    kAttrAlphaRef = 0x800,
    kAttrZWrite = 0x1000,
    kAttrEyeLighting = 0x2000,
    kAttrBillboard = 0x4000,
    kAttrBlend = 0x8000,
    kAttrDepthAlways = 0x10000,
};

// Bits of drawState, and of collisionState for the collision mesh. 0 leaves out the frame's own mesh only.
enum FrameState {
    kFrameOn = 1,          // the own mesh takes part
    kFrameNoChildren = 2,  // the children don't; alone: nothing of the subtree does
    kFrameSkipped = 4,     // the parent passes over this frame
};

enum BillboardAxis { kBillboardOff = 0, kBillboardUpright = 2, kBillboardFull = 3 };

// How a frame's mesh is drawn. The letters are those of node names in model files (mds_file.h).
struct CFrameAttr {
    int16_t drawState = kFrameOn;  // V: kFrameNoChildren
    uint8_t remake = 0;            // the mesh's data has changed: 1 vertices, 2 materials. Cleared by the next draw
    uint8_t fog = 0;               // F: 0
    uint8_t constColor = 0;        // C: lit by `color` alone
    Vector color{128, 128, 128, 128};
    uint8_t cull = 1;                   // not drawn while its box is outside the view
    uint8_t ambientOnly = 0;            // T: lit from all sides alike
    int16_t alphaRef = -1;              // A and two digits: pixels with less alpha aren't drawn; -1: the usual test
    int16_t blend = 0;                  // APP: 1 adds, ANN: -1 subtracts
    uint8_t zWrite = 1;                 // Z: 0
    uint8_t depthAlways = 0;            // O: drawn over everything
    int16_t billboard = kBillboardOff;  // BY, BA
    // Hints that the vertex program does without: it cuts every mesh where it leaves the view.
    float scissorDepth = 0;
    uint8_t scissorOn = 0;    // N: 0
    uint8_t vuFlag = 0;       // S
    int16_t eyeLighting = 0;  // M

    void Initialize() { *this = CFrameAttr(); }
};

class CFrame {
public:
    CFrame() = default;
    // The copy is a frame without parent, children and brothers. It shares the meshes.
    CFrame(const CFrame& source) { *this = source; }
    CFrame& operator=(const CFrame& source);

    // Appends the frame and its subtree to the display list. A plain frame draws nothing and ends its subtree.
    virtual void DrawVu1(sceVif1Packet* packet, RenderInfo* ri);
    virtual void Initialize();

    // Links. A frame that has a parent keeps it.
    void SetParent(CFrame* newParent);
    void SetChild(CFrame* newChild);
    void SetBrother(CFrame* newBrother);
    // Follows another frame without being its child. Let go, it stays where it was last seen until it is moved itself.
    void SetReference(CFrame* frame);
    void DeleteReference();
    void SetCollision(CCollision* mesh) { collision = mesh; }
    int GetFrameNum() const;

    void SetPosition(float x, float y, float z);
    void SetPosition(const Vector& v) { SetPosition(v.x, v.y, v.z); }
    void SetScale(float x, float y, float z);
    void SetScale(const Vector& v) { SetScale(v.x, v.y, v.z); }
    void SetRotation(float x, float y, float z);
    void GetRotation(Vector& out) const;
    // 1: the angles turn the whole matrix; 2: only its axes, about the frame's origin.
    void SetRotType(int type);
    void SetTransMatrix(const Matrix& m);
    // A quaternion (scalar first) in place of the rotation; the translation stays.
    void SetTransMatrix(const Vector& quaternion);

    void GetLWMatrix(Matrix& out);
    const Matrix& GetInverseMatrix();
    // The place of a point of this frame; its w counts as 1.
    void GetWorldPosition(Vector& out, const Vector& local);

    // By the name up to its first double underscore. Null: no such frame.
    CFrame* SearchFrame(const char* frameName);
    void SetAttr(const CFrameAttr& source, int all, int mask);

    // A root gives its box as it is, every other frame its box in the parent's space.
    void GetBoundBox(CBoxVu0& out, int all) const;

    // The collision triangles of the subtree near a box, in world space; returns how many. It stops when `out` is full.
    int PickUpNearPoly(std::span<CCPoly> out, const CBoxVu0& box);

    int collisionState = kFrameOn;
    CCollision* collision = nullptr;
    CBoxVu0 box{};  // of the mesh, in the frame's own space
    CFrameAttr attr;
    CFrame* parent = nullptr;
    int isReference = 0;  // `parent` is only followed
    char name[32] = {};
    CFrame* child = nullptr;
    CFrame* brother = nullptr;
    Matrix world = kUnitMatrix;    // valid with worldValid
    Matrix inverse = kUnitMatrix;  // as GetInverseMatrix() last computed it
    Matrix transMatrix = kUnitMatrix;
    Vector scale{1, 1, 1, 1};
    Vector position{};
    Vector rotation{};
    int worldValid = 0;
    int rotationUnset = 1;
    int rotType = 0;  // bit 0: the angles are applied; bit 1: about the frame's origin
    int useSRT = 0;   // scale, angles and position are applied after transMatrix

protected:
    void ClearChildrensWorld();
};

// A frame with a mesh to draw.
class CFrameVu1 : public CFrame {
public:
    void DrawVu1(sceVif1Packet* packet, RenderInfo* ri) override;
    void Initialize() override;

    void SetVisual(CVisualVu1* mesh) { visual = mesh; }
    CVisualVu1* GetVisual() const { return visual; }

    CVisualVu1* visual = nullptr;

private:
    void FaceCamera(const RenderInfo& ri);
    void DrawVisual(sceVif1Packet* packet, RenderInfo* ri, const Matrix& localToWorld);
};

// 1: the names are equal up to their first double underscore.
int FrameNameComp(const char* a, const char* b);

void QuatToMat(const Vector& quaternion, Matrix& out);

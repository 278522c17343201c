// Visuals: meshes as the vector unit draws them.
//
// When a model is loaded, each mesh becomes a stream (vu_stream.h). Drawing it then costs a header of matrices and
// lights and a reference to the stream, whatever the number of its vertices. A mesh that is to change keeps a private
// copy of its block; RemakeData() takes over positions, colours and materials from there.
//
// A display list has run before the next one is begun, so one stream a mesh will do. Only a mesh that is drawn several
// times in a frame and changes in between must be copied for each draw.

#pragma once

#include "graphics/mesh_view.h"
#include "graphics/mglib.h"
#include "platform/vu1_layout.h"

class CDataAlloc2;
class VuStream;

class CVisualVu1 {
public:
    // The private copy; null: the mesh can't change.
    virtual MeshEditor* GetMDTDataAddress() { return nullptr; }
    virtual void RemakeData() {}
    // Appends the mesh to the display list.
    virtual void DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri, VU1_PROGRAM program);

    void CreateVUdataFromMDT(const MeshView& mesh, CDataAlloc2& arena);

    Bytes vuData;  // the stream

protected:
    void DrawStream(sceVif1Packet* packet, ConstBytes stream, const Matrix& localToWorld, const RenderInfo* ri,
                    VU1_PROGRAM program) const;
    // Looks again for textures that weren't there yet when the mesh was loaded.
    void FindTextures();

private:
    struct OpenTexture {
        int unit = 0;  // where its registers stand in the stream
        char name[Mdt::kMaterialTextureSize + 1] = {};
        OpenTexture* next = nullptr;
    };
    void AddTexture(VuStream& stream, const MDT_MATERIAL& material, CDataAlloc2& arena);

    OpenTexture* openTextures = nullptr;
};

// A stream that its owner writes.
class CVisualPolyVu1 : public CVisualVu1 {};

// A mesh that can change.
class CVisualMDTVu1 : public CVisualVu1 {
public:
    MeshEditor* GetMDTDataAddress() override { return mdt.IsEmpty() ? nullptr : &mdt; }
    void RemakeData() override;
    void DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri, VU1_PROGRAM program) override;

    // For a mesh whose stream is made.
    void ListChanges(const MeshView& mesh, CDataAlloc2& arena);

    MeshEditor mdt;
    int copyEachDraw = 0;

private:
    // A vector that the stream takes over from the private copy.
    struct Change {
        int unit;    // of the stream
        int offset;  // in the copy
    };
    std::span<const Change> changes;
};

enum VisualFlags {
    kVisualOwnCopy = 2,  // the mesh can change
    kVisualShadow = 8,   // a shadow volume (shadow_visual.h)
    kVisualCopyEachDraw = 0x10,
};

// Null for an empty mesh.
CVisualVu1* CreateVisual(const MeshView& mesh, CDataAlloc2& arena, int flags);

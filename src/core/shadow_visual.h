// Shadow volumes.
//
// A shadow mesh is closed and has at most 340 triangles. In the fast shadow passes all of it is sent, as it was
// prepared when the model was loaded. In the full pass each draw makes a stream of its own in the frame's arena: the
// triangles turned away from the light, with the place where the near plane cuts their shadow, so that shadows stay
// right while the eye stands in one.

#pragma once

#include "core/visual.h"

class CVisualShadow : public CVisualMDTVu1 {
public:
    void RemakeData() override;
    void DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri, VU1_PROGRAM program) override;

    // Stops the program when there are too many triangles.
    void CreateVUdataShadow(const MeshView& mesh, CDataAlloc2& arena);

private:
    struct Triangle {
        int position[3];
        // Whether the edge from this corner to the next is shared with a neighbour in the same plane: no silhouette
        // runs there.
        bool innerEdge[3];
    };
    void ReadTriangles(const MeshView& mesh, CDataAlloc2& arena);
    void MarkInnerEdges(const MeshView& mesh);
    void WriteTriangles(VuStream& stream, const MeshView& mesh) const;
    void WriteVolume(VuStream& stream, const Matrix& localToWorld, const RenderInfo& ri, int pass) const;

    std::span<Triangle> triangles;
};

// Appends what the shadow programs need beside the header.
void SetShadowData(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo& ri);

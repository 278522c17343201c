// Shadow meshes.
//
// In a shadow pass a mesh throws its shadow on whatever lies in it. It is closed, made of separate triangles and has at
// most 340 of them. The vector unit finds those that are turned away from the light, so that drawing costs no more here
// than it does for other meshes.

#pragma once

#include "graphics/visual.h"

class CVisualShadow : public CVisualMDTVu1 {
public:
    void RemakeData() override;
    // Stops the program when there are too many triangles.
    void CreateVUdataShadow(const MeshView& mesh, CDataAlloc2& arena);
};

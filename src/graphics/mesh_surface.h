// Which triangles of a mesh can be seen.
//
// The triangles of a material often form closed surfaces. From outside, only those can be seen that are turned to the
// eye: the others lie behind them, and needn't be drawn. This is found out once, when a model is loaded.

#pragma once

#include <vector>

#include "graphics/mesh_view.h"

class MeshSurface {
public:
    explicit MeshSurface(const MeshView& mesh);

    // Of a group and those behind it that go on with its material. 1: closed, and the corners of triangles run
    // counterclockwise when seen from outside; -1: clockwise; 0: both sides may be seen.
    int Turn(MeshGroup group);
    // Around all that hangs together with a vertex, in the group that was asked for last.
    const CBoxVu0& BoxAround(int vertex) {
        return boxes[static_cast<size_t>(Part(places[static_cast<size_t>(vertex)]))];
    }

private:
    bool AddTriangles(const MeshGroup& group);
    int Part(int vertex);
    void FindBoxes();

    const MeshView& mesh;
    std::vector<int> places;     // a number for each vertex; those in one place share it
    std::vector<int> parts;      // leads from each place to the first one of its connected part
    std::vector<CBoxVu0> boxes;  // around each part, at its first place
    std::vector<double> volumes;
    std::vector<uint64_t> edges, reversed;
};

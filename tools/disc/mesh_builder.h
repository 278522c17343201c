// From faces, as people and 3D programs describe them, to the meshes of model and collision files.
//
// Equal corners are joined, missing normals are computed, and triangles that share edges become strips.

#pragma once

#include <string>
#include <vector>

#include "disc/model_writer.h"

struct SourceCorner {
    Vector position{};
    Vector texCoord{0, 0, 1, 0};
    Vector normal{};  // zero: from the faces
    Vector color{1, 1, 1, 1};
};

struct SourceFace {
    std::vector<SourceCorner> corners;  // counterclockwise, seen from outside
    int material = 0;
    bool isSmooth = false;  // missing normals are shared with the faces around
};

struct SourceMaterial {
    std::string name;
    ModelMaterial look;
    CollisionAttribute surface;
};

struct SourceNode {
    std::string name;
    int parent = -1;
    Vector pivot{0, 0, 0, 1};  // what the node turns about; in the model's space, like all positions
    std::vector<SourceFace> faces = {};
    std::vector<Vector> firstPositions = {};  // the mesh's vertices begin with these, in this order
};

struct SourceModel {
    bool isCollision = false;
    bool isShadow = false;  // triangles stay separate, as shadow volumes need them
    std::vector<SourceMaterial> materials;
    std::vector<SourceNode> nodes;
};

std::vector<ModelNode> BuildNodes(const SourceModel& model);
ByteVector BuildCollisionFile(const SourceModel& model);

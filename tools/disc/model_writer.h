// Models and collision files.

#pragma once

#include <string>
#include <vector>

#include "disc/writer.h"
#include "platform/vu0.h"

struct ModelMaterial {
    std::string texture;
    Vector color{1, 1, 1, 1};  // scales light and opacity
};

// Indices into the mesh's arrays.
struct ModelCorner {
    int position = 0;
    int normal = 0;
    int texCoord = 0;
    int color = 0;
};

struct ModelGroup {
    bool isStrip = false;  // else separate triangles
    int material = -1;     // -1: as the group before
    std::vector<ModelCorner> corners;
};

struct ModelMesh {
    std::vector<Vector> positions;
    std::vector<Vector> normals;
    std::vector<Vector> texCoords;  // may be empty
    std::vector<Vector> colors;     // may be empty; 1 is full intensity
    std::vector<ModelMaterial> materials;
    std::vector<ModelGroup> groups;  // none: the node has no mesh
};

struct ModelNode {
    std::string name;  // up to 31 characters
    int parent = -1;
    Matrix matrix = kUnitMatrix;
    ModelMesh mesh = {};
};

// Throws std::runtime_error for names that are too long.
ByteVector MakeModel(const std::vector<ModelNode>& nodes);

// What things notice when they stand on a triangle or run into it.
struct CollisionAttribute {
    int16_t event = 0;
    int16_t footSound = 0;
    int16_t groundKind = 0;
    int16_t flags = 0;
};

struct CollisionPolygon {
    int position[3];
    int attribute = -1;  // -1: none
};

struct CollisionNode {
    std::string name;
    int parent = -1;
    Matrix matrix = kUnitMatrix;
    std::vector<Vector> positions = {};
    std::vector<CollisionAttribute> attributes = {};
    std::vector<CollisionPolygon> polygons = {};  // none: the node has no mesh
};

ByteVector MakeCollisionFile(const std::vector<CollisionNode>& nodes);

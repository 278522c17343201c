// Meshes of model files.
//
// A view reads a mesh block where it lies, at any address. Every count, offset and index is checked on the way: what
// isn't there reads as zero, and corners that point outside the block's arrays are left out with their triangles. So
// whoever draws, measures or deforms a mesh goes through it.
//
//     MeshGroup group;
//     while (mesh.NextGroup(group)) {
//         MeshRun run;
//         while (mesh.NextRun(group, run, limit)) { ... run.count corners from run.first on ... }
//     }

#pragma once

#include "core/formats.h"
#include "graphics/collision_types.h"
#include "platform/reader.h"

struct MDT_MATERIAL {
    Vector color[3]{};  // the first one scales light and, by its fourth component, opacity
    char texture[Mdt::kMaterialTextureSize + 1] = {};
};

// Triangles with one material.
struct MeshGroup {
    bool isStrip = false;
    int count = 0;       // corners
    int material = -1;   // -1: as the group before
    size_t corners = 0;  // where their records start
    size_t next = 0;     // where the next group starts
    int index = -1;
};

// Corners of a group that can be drawn by themselves: whole triangles, or a piece of the strip.
struct MeshRun {
    int first = 0;
    int count = 0;
    int next = 0;
};

// What a corner is made of: indices into the mesh's arrays.
struct MeshCorner {
    int position = 0;
    int normal = 0;
    int texCoord = 0;
    int colour = 0;
};

class MeshView {
public:
    MeshView() = default;
    // From the block's start to the end of the data that holds it.
    explicit MeshView(ConstBytes data);

    bool IsEmpty() const { return block.Size() == 0; }
    ConstBytes Block() const { return block.From(0); }

    int VertexCount() const { return vertices.count; }
    Vector Vertex(int index) const { return Element(vertices, index); }
    Vector Normal(int index) const { return Element(normals, index); }
    bool HasTexCoords() const { return texCoords.count > 0; }
    Vector TexCoord(int index) const { return Element(texCoords, index); }
    bool HasColours() const { return hasColours; }
    int ColourCount() const { return colours.count; }
    Vector Colour(int index) const { return Element(colours, index); }
    int MaterialCount() const { return materials.count; }
    MDT_MATERIAL Material(int index) const;
    CBoxVu0 Box() const;
    // Where they stand in the block, for those who copy them often.
    int VertexOffset(int index) const { return Offset(vertices, index, 16); }
    int ColourOffset(int index) const { return Offset(colours, index, 16); }
    int MaterialOffset(int index) const { return Offset(materials, index, Mdt::kMaterialSize); }

    // Starts with a fresh group. False: there is no other.
    bool NextGroup(MeshGroup& group) const;
    // Starts with a fresh run. Strips go on two corners before the end of the run before.
    bool NextRun(const MeshGroup& group, MeshRun& run, int limit) const;
    // False: it points outside.
    bool Corner(const MeshGroup& group, int index, MeshCorner& out) const;
    // The position alone; -1: it points outside.
    int CornerPosition(const MeshGroup& group, int index) const;

protected:
    struct Array {
        size_t offset = 0;
        int count = 0;
        bool Has(int index) const { return index >= 0 && index < count; }
    };
    Array vertices, normals, texCoords, colours, materials;

private:
    Array FindArray(size_t offsetField, size_t elementSize) const;
    Vector Element(const Array& array, int index) const;
    static int Offset(const Array& array, int index, size_t elementSize) {
        return static_cast<int>(array.offset + static_cast<size_t>(index) * elementSize);
    }
    int CornerSize() const { return hasColours ? 16 : 12; }
    bool IsTriangle(const MeshGroup& group, int first) const;

    Reader block;
    bool hasColours = false;
};

// A private copy of a block, to change. Changes of what isn't there are ignored. They show once the frame that draws
// the mesh has its `remake` attribute set.
class MeshEditor : public MeshView {
public:
    MeshEditor() = default;
    explicit MeshEditor(Bytes copy) : MeshView(copy), bytes(copy) {}

    void SetVertex(int index, const Vector& value) { Set(vertices, index, value); }
    void SetColour(int index, const Vector& value) { Set(colours, index, value); }
    void SetMaterialColour(int index, const Vector& value);

private:
    void Set(const Array& array, int index, const Vector& value) {
        if (array.Has(index)) std::memcpy(&bytes[array.offset + static_cast<size_t>(index) * 16], &value, 16);
    }

    Bytes bytes;
};

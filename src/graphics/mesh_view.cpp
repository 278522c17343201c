/*
 * Reads a mesh block through offsets that are held against its end. The constructor finds the
 * arrays once; after that NextGroup() finds the corner records, NextRun() picks stretches of valid
 * corners among them, and Corner() turns each record into indices for the arrays. The group and
 * the run carry the whole state of a walk, so the view itself doesn't change and several walks can
 * go on side by side.
 */
#include "graphics/mesh_view.h"

#include <algorithm>

#include "graphics/vecmath.h"

MeshView::MeshView(ConstBytes data) : block(data) {
    const size_t size = block.U32(Mdt::kBlockSize);
    // Without a whole header the block becomes empty and all counts stay 0.
    if (!block.Has(0, Mdt::kHeaderSize) || size < Mdt::kHeaderSize) {
        block = Reader();
        return;
    }
    if (size < data.size()) block = Reader(data.first(size));

    vertices = FindArray(Mdt::kVertices, 16);
    // The file's count can only lower the one that follows from the room in the block.
    vertices.count = std::clamp(block.S32(Mdt::kVertexCount), 0, vertices.count);
    normals = FindArray(Mdt::kNormals, 16);
    hasColours = block.S32(Mdt::kColours) > 0;
    colours = FindArray(Mdt::kColours, 16);
    texCoords = FindArray(Mdt::kTexCoords, 16);
    materials = FindArray(Mdt::kMaterials, Mdt::kMaterialSize);
}

// The file tells the length of few arrays; the block's end limits them all.
MeshView::Array MeshView::FindArray(size_t offsetField, size_t elementSize) const {
    const int offset = block.S32(offsetField);
    if (offset <= 0 || static_cast<size_t>(offset) >= block.Size()) return {};
    // An incomplete last element is dropped: in a block of 200 bytes, 16-byte elements from 64 on
    // number 136 / 16 = 8.
    const size_t room = (block.Size() - static_cast<size_t>(offset)) / elementSize;
    return {static_cast<size_t>(offset), static_cast<int>(room)};
}

Vector MeshView::Element(const Array& array, int index) const {
    Vector value{};
    if (array.Has(index)) {
        std::memcpy(&value, block.From(array.offset + static_cast<size_t>(index) * 16).data(), sizeof value);
    }
    return value;
}

MDT_MATERIAL MeshView::Material(int index) const {
    MDT_MATERIAL material;
    if (!materials.Has(index)) return material;
    const size_t offset = materials.offset + static_cast<size_t>(index) * Mdt::kMaterialSize;
    std::memcpy(material.color, block.From(offset).data(), sizeof material.color);
    const std::string_view texture = block.Text(offset + Mdt::kMaterialTexture, Mdt::kMaterialTextureSize);
    // The target is zeroed and one byte longer than the field, so a name that fills the field
    // still ends with a zero.
    texture.copy(material.texture, texture.size());
    return material;
}

CBoxVu0 MeshView::Box() const {
    if (VertexCount() == 0) return {};
    CBoxVu0 box{Vertex(0), Vertex(0)};
    for (int i = 1; i < VertexCount(); i++) {
        VectorMax(box.max, box.max, Vertex(i));
        VectorMin(box.min, box.min, Vertex(i));
    }
    return box;
}

bool MeshView::NextGroup(MeshGroup& group) const {
    const size_t list = block.U32(Mdt::kPrimitives);
    group.index++;
    // A fresh group has index -1 and gets its start here; later ones begin where the one before
    // ended. So the caller has to hand back the same group unchanged.
    if (group.index == 0) group.next = list + Mdt::kGroups;
    if (list == 0 || group.index >= block.S32(list + Mdt::kGroupCount)) return false;

    constexpr size_t kGroupHeader = 12;
    if (!block.Has(group.next, kGroupHeader)) return false;
    group.isStrip = block.S32(group.next) == Mdt::kStrip;
    group.material = block.S32(group.next + 8);
    if (!materials.Has(group.material)) group.material = -1;
    group.corners = group.next + kGroupHeader;
    const size_t cornerSize = static_cast<size_t>(CornerSize());
    const auto room = static_cast<int>((block.Size() - group.corners) / cornerSize);
    // Only whole records that fit are counted, which keeps `next` within the block.
    group.count = std::clamp(block.S32(group.next + 4), 0, room);
    group.next = group.corners + static_cast<size_t>(group.count) * cornerSize;
    return true;
}

bool MeshView::Corner(const MeshGroup& group, int index, MeshCorner& out) const {
    const size_t record = group.corners + static_cast<size_t>(index) * static_cast<size_t>(CornerSize());
    out.position = block.S32(record);
    out.normal = block.S32(record + 4);
    out.texCoord = block.S32(record + 8);
    out.colour = hasColours ? block.S32(record + 12) : 0;
    // Without normals or texture coordinates their indices don't matter. Once colours are
    // declared, a corner needs a valid one.
    return vertices.Has(out.position) && (normals.count == 0 || normals.Has(out.normal)) &&
           (texCoords.count == 0 || texCoords.Has(out.texCoord)) && (!hasColours || colours.Has(out.colour));
}

int MeshView::CornerPosition(const MeshGroup& group, int index) const {
    const int position = block.S32(group.corners + static_cast<size_t>(index) * static_cast<size_t>(CornerSize()));
    return vertices.Has(position) ? position : -1;
}

bool MeshView::IsTriangle(const MeshGroup& group, int first) const {
    MeshCorner corner;
    return Corner(group, first, corner) && Corner(group, first + 1, corner) && Corner(group, first + 2, corner);
}

bool MeshView::NextRun(const MeshGroup& group, MeshRun& run, int limit) const {
    MeshCorner corner;
    while (run.next + 3 <= group.count) {
        run.first = run.next;
        int end = run.first;
        if (group.isStrip) {
            while (end < group.count && end - run.first < limit && Corner(group, end, corner)) end++;
            // A strip cut by the limit goes on two corners earlier, as its next triangle needs
            // them: 10 corners with a limit of 6 give 0 to 5 and 4 to 9. After a damaged corner
            // the next run starts behind it, possibly at an odd corner, where the winding is
            // reversed. The limit must be at least 3, or a strip wouldn't advance.
            const bool goesOn = end < group.count && end - run.first == limit;
            run.next = goesOn ? end - 2 : end + 1;
        } else {
            while (end + 3 <= group.count && end + 3 - run.first <= limit && IsTriangle(group, end)) end += 3;
            // A damaged triangle ends the run before it, and is then skipped by itself at the
            // start of the next.
            run.next = end == run.first ? end + 3 : end;
        }
        run.count = end - run.first;
        if (run.count >= 3) return true;
    }
    return false;
}

void MeshEditor::SetMaterialColour(int index, const Vector& value) {
    if (!materials.Has(index)) return;
    // Replaces the first of the material's colours, at the start of its record. The view's offsets
    // fit `bytes` because both begin at the same address.
    std::memcpy(&bytes[materials.offset + static_cast<size_t>(index) * Mdt::kMaterialSize], &value, sizeof value);
}

/*
 * Turns lists of nodes into the bytes of a model or collision file: a header and a table with one
 * record per node, then the mesh blocks. MakeFile does this for both kinds and is given the
 * function that makes a node's block. A block begins as a zeroed header; the helpers append arrays
 * and return where these began, and that is patched into the header. Offsets in a block count from
 * its own start, so it can be built alone and then put into the file.
 */
#include "disc/model_writer.h"

#include <stdexcept>

#include "core/formats.h"

// Arrays start on 16-byte boundaries. Returns where, or 0 for an empty one.
static uint32_t PutArray(Writer& block, const std::vector<Vector>& array) {
    if (array.empty()) return 0;
    block.Align(16);
    const auto offset = static_cast<uint32_t>(block.Size());
    for (const Vector& element : array) block.Put(element);
    return offset;
}

static void PutName(Writer& writer, const std::string& name, size_t fieldSize) {
    // A name as long as its field is refused as well, so that a byte is left after the text: a
    // field of 32 bytes takes up to 31 characters.
    if (name.size() >= fieldSize) throw std::runtime_error("the name " + name + " is too long");
    writer.PutText(name, fieldSize);
}

static uint32_t PutMaterials(Writer& block, const std::vector<ModelMaterial>& materials) {
    if (materials.empty()) return 0;
    block.Align(16);
    const auto offset = static_cast<uint32_t>(block.Size());
    for (const ModelMaterial& material : materials) {
        const size_t start = block.Size();
        block.Put(material.color);
        block.Put(Vector{0.3f, 0.3f, 0.3f, 0});
        block.Put(Vector{1, 1, 1, 1});
        // The texture's name has a fixed place in the record, so the gap is worked out from what
        // was written so far.
        block.Zeros(start + Mdt::kMaterialTexture - block.Size());
        PutName(block, material.texture, Mdt::kMaterialTextureSize);
    }
    return offset;
}

static uint32_t PutGroups(Writer& block, const ModelMesh& mesh) {
    block.Align(16);
    const size_t offset = block.Size();
    block.Zeros(Mdt::kGroups);
    block.Set(offset + Mdt::kGroupCount, static_cast<uint32_t>(mesh.groups.size()));
    for (const ModelGroup& group : mesh.groups) {
        block.Put<int32_t>(group.isStrip ? Mdt::kStrip : Mdt::kTriangles);
        block.Put<int32_t>(static_cast<int32_t>(group.corners.size()));
        block.Put<int32_t>(group.material);
        for (const ModelCorner& corner : group.corners) {
            block.Put<int32_t>(corner.position);
            block.Put<int32_t>(corner.normal);
            block.Put<int32_t>(corner.texCoord);
            // A corner takes four numbers in a mesh with colours and three in one without. The
            // group doesn't say which; the colour count in the block's header does.
            if (!mesh.colors.empty()) block.Put<int32_t>(corner.color);
        }
    }
    return static_cast<uint32_t>(offset);
}

static ByteVector EndBlock(Writer& block) {
    // Padding comes before the size is taken, so the size counts it: 100 bytes of content make a
    // block of 112.
    block.Align(16);
    block.Set(Mdt::kBlockSize, static_cast<uint32_t>(block.Size()));
    return block.Take();
}

static ByteVector MakeMesh(const ModelMesh& mesh) {
    // Empty bytes tell MakeFile to leave the node's mesh offset at zero.
    if (mesh.groups.empty()) return {};
    Writer block;
    block.Zeros(Mdt::kHeaderSize);
    block.Set(Mdt::kVertexCount, static_cast<uint32_t>(mesh.positions.size()));
    block.Set(Mdt::kVertices, PutArray(block, mesh.positions));
    block.Set(Mdt::kNormals, PutArray(block, mesh.normals));
    block.Set(Mdt::kColourCount, static_cast<uint32_t>(mesh.colors.size()));
    block.Set(Mdt::kColours, PutArray(block, mesh.colors));
    block.Set(Mdt::kTexCoords, PutArray(block, mesh.texCoords));
    block.Set(Mdt::kMaterials, PutMaterials(block, mesh.materials));
    block.Set(Mdt::kPrimitives, PutGroups(block, mesh));
    return EndBlock(block);
}

static ByteVector MakeCollisionMesh(const CollisionNode& node) {
    if (node.polygons.empty()) return {};
    Writer block;
    block.Zeros(Mdt::kHeaderSize);
    block.Set(Mdt::kVertexCount, static_cast<uint32_t>(node.positions.size()));
    block.Set(Mdt::kVertices, PutArray(block, node.positions));
    if (!node.attributes.empty()) {
        block.Align(16);
        block.Set(Mdt::kMaterials, static_cast<uint32_t>(block.Size()));
        // Polygons name attributes by index, so each is filled up to the fixed record size.
        for (const CollisionAttribute& attribute : node.attributes) {
            block.Put(attribute);
            block.Zeros(Mdt::kAttributeSize - sizeof attribute);
        }
    }
    block.Align(16);
    const size_t list = block.Size();
    block.Set(Mdt::kPrimitives, static_cast<uint32_t>(list));
    block.Zeros(Mdt::kPolygons);
    block.Set(list + Mdt::kPolygonCount, static_cast<uint32_t>(node.polygons.size()));
    for (const CollisionPolygon& polygon : node.polygons) {
        for (int position : polygon.position) block.Put<int32_t>(position);
        block.Put<int32_t>(polygon.attribute);
        block.Put<int32_t>(0);
    }
    return EndBlock(block);
}

template <typename Node>
static ByteVector MakeFile(const std::vector<Node>& nodes, ByteVector (*makeBlock)(const Node&)) {
    Writer file;
    file.Zeros(Mds::kNodes);
    file.Set(Mds::kNodeCount, static_cast<uint32_t>(nodes.size()));
    for (const Node& node : nodes) {
        file.Zeros(Mds::kNodeName);
        PutName(file, node.name, Mds::kNodeNameSize);
        file.Put<uint32_t>(0);
        file.Put<int32_t>(node.parent);
        file.Put(node.matrix);
    }
    // A second pass, because the whole table of nodes comes before the first block. The block's
    // offset goes back into record i, at a place computed from the index.
    for (size_t i = 0; i < nodes.size(); i++) {
        const ByteVector block = makeBlock(nodes[i]);
        if (block.empty()) continue;
        file.Align(16);
        file.Set(Mds::kNodes + i * Mds::kNodeSize + Mds::kNodeMesh, static_cast<uint32_t>(file.Size()));
        file.PutBytes(block);
    }
    return file.Take();
}

ByteVector MakeModel(const std::vector<ModelNode>& nodes) {
    // The template argument is spelled out because a lambda can't be matched to a function pointer
    // while types are deduced; once the type is fixed, it converts.
    return MakeFile<ModelNode>(nodes, [](const ModelNode& node) { return MakeMesh(node.mesh); });
}

ByteVector MakeCollisionFile(const std::vector<CollisionNode>& nodes) {
    return MakeFile<CollisionNode>(nodes, MakeCollisionMesh);
}

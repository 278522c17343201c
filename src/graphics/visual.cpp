/*
 * Turns meshes into streams of commands for the vector unit and puts them into packets for
 * drawing. CreateVisual picks the class by its flags and has the stream built once: materials, and
 * batches of corners, part by part. Each draw first patches in textures that weren't found while
 * building. DrawStream then sends registers and header and only refers to the stream by address,
 * so the stream has to stay in place until the transfer is over. For meshes that can change,
 * ListChanges notes which units come from which bytes of the mesh, and RemakeData copies those
 * again.
 */
#include "graphics/visual.h"

#include <algorithm>
#include <cmath>

#include "core/dataset.h"
#include "core/missing.h"
#include "core/numbers.h"
#include "graphics/mesh_surface.h"
#include "graphics/shadow_visual.h"
#include "graphics/texture.h"
#include "graphics/vu_stream.h"
#include "platform/address.h"

// What fits the vector unit's buffers, in whole triangles.
static constexpr int kBatchCorners = 54;
// A coloured corner sends four vectors instead of three, so fewer fit: 33 x 4 = 132 against 54 x 3
// = 162.
static constexpr int kColouredBatchCorners = 33;

static int BatchCorners(const MeshView& mesh) { return mesh.HasColours() ? kColouredBatchCorners : kBatchCorners; }

// Streams.

// What the corners of a batch send, in the order in which the vector unit expects it: act(value, place) for each part.
// `value` reads a corner's vector; `place` says where in the mesh it stands, or -1 for what never changes.
template <typename Texel, typename Act>
static void ForEachPart(const MeshView& mesh, Texel texel, Act act) {
    // PutBatch writes the stream through this function and ForEachChange counts its units through
    // it, so a part added here is known to both. A place of -1 keeps a part out of the list of
    // changes.
    const auto never = [](const MeshCorner&) { return -1; };
    act([&](const MeshCorner& corner) { return mesh.Vertex(corner.position); },
        [&](const MeshCorner& corner) { return mesh.VertexOffset(corner.position); });
    act([&](const MeshCorner& corner) { return mesh.Normal(corner.normal); }, never);
    act(texel, never);
    if (!mesh.HasColours()) return;
    act([&](const MeshCorner& corner) { return mesh.Colour(corner.colour); },
        [&](const MeshCorner& corner) { return mesh.ColourOffset(corner.colour); });
}

template <typename Act>
static void ForEachCorner(const MeshView& mesh, const MeshGroup& group, const MeshRun& run, Act act) {
    MeshCorner corner;
    for (int i = run.first; i < run.first + run.count; i++) {
        mesh.Corner(group, i, corner);
        act(corner);
    }
}

static VuTexel MakeTexel(const Vector& texel, const CBoxVu0& thing) {
    // The clamp comes before the cast because a float outside the range of 16 bits has no defined
    // result there: 40,000 becomes 32,767.
    const auto whole = [](float x) { return static_cast<int16_t>(std::clamp(std::round(x), -32767.0f, 32767.0f)); };
    return {texel.x, texel.y, whole(thing.min.x), whole(thing.min.z), whole(thing.max.x), whole(thing.max.z)};
}

static void PutBatch(VuStream& stream, const MeshView& mesh, MeshSurface& surface, const MeshGroup& group,
                     const MeshRun& run, int turn) {
    // The triangles of a strip change their winding one by one. A run that starts at an odd
    // corner, such as 31, begins with a reversed one, so its turn has the other sign.
    const bool startsTurned = group.isStrip && run.first % 2;
    stream.PutBatchInfo(run.count, group.isStrip, mesh.HasColours(), startsTurned ? -turn : turn);
    const auto texel = [&](const MeshCorner& corner) {
        // Without texture coordinates the position stands in, so that a batch has the same number
        // of units either way.
        return MakeTexel(mesh.HasTexCoords() ? mesh.TexCoord(corner.texCoord) : mesh.Vertex(corner.position),
                         surface.BoxAround(corner.position));
    };
    ForEachPart(mesh, texel, [&](auto value, auto) {
        ForEachCorner(mesh, group, run, [&](const MeshCorner& corner) { stream.PutObject(value(corner)); });
    });
}

void CVisualVu1::CreateVUdataFromMDT(const MeshView& mesh, CDataAlloc2& arena) {
    arena.Align64();
    VuStream stream(arena.Rest());
    uint32_t start = kStartMesh;
    MeshSurface surface(mesh);
    int turn = 0;
    MeshGroup group;
    while (mesh.NextGroup(group)) {
        // A group without a material of its own goes on with the last one, and with its turn too.
        // The first group needs a turn in any case.
        if (group.material >= 0 || group.index == 0) turn = surface.Turn(group);
        if (group.material >= 0) {
            const MDT_MATERIAL material = mesh.Material(group.material);
            AddTexture(stream, material, arena);
            stream.SetMaterial(material);
        }
        MeshRun run;
        while (mesh.NextRun(group, run, BatchCorners(mesh))) {
            stream.BeginBatch();
            PutBatch(stream, mesh, surface, group, run, turn);
            stream.EndBatch(start);
            start = kStartNext;
        }
        // Only a group that has sent a batch changes the mark. If the first groups are empty, the
        // first batch after them still carries kStartMesh.
        if (start == kStartNext) start = kStartGroup;
    }
    // Waits until the last program and the transfers to the graphics chip are done, before
    // anything that follows in the packet. The zeros are empty codes that fill the unit.
    stream.Put(VifCode(kVifFlushA, 0), 0, 0, 0);
    vuData = {arena.Alloc(stream.Units()), static_cast<size_t>(stream.Units()) * kUnitSize};
}

void CVisualVu1::AddTexture(VuStream& stream, const MDT_MATERIAL& material, CDataAlloc2& arena) {
    const int handle = TexManager.GetTextureHandle(material.texture, -1);
    // A named texture that isn't there yet is noted with the unit where its registers will begin,
    // so this has to come before SetTEX0. The registers are written all the same, to hold the
    // place that FindTextures overwrites.
    if (handle < 0 && material.texture[0]) {
        auto* open = arena.Make<OpenTexture>();
        open->unit = stream.Units();
        std::memcpy(open->name, material.texture, sizeof open->name);
        open->next = openTextures;
        openTextures = open;
    }
    const CTexture* texture = TexManager.GetTexture(handle);
    stream.SetTEX0(texture->tex0, texture->tex1);
}

void CVisualVu1::FindTextures() {
    // `link` points at the pointer that leads to the entry, so an entry is taken out the same way
    // at the head and further on. Those still missing stay in the list, and are looked up and
    // reported again at the next draw.
    for (OpenTexture** link = &openTextures; *link;) {
        const OpenTexture& open = **link;
        const int handle = TexManager.GetTextureHandle(open.name, -1);
        if (handle < 0) {
            ReportMissing("Texture", open.name);
            link = &(*link)->next;
            continue;
        }
        const CTexture* texture = TexManager.GetTexture(handle);
        VuStream stream(vuData.subspan(static_cast<size_t>(open.unit) * kUnitSize));
        stream.SetTEX0(texture->tex0, texture->tex1);
        *link = open.next;
    }
}

// Drawing.

static Vector ScaledAxis(const Vector& axis, bool bySquare) {
    const float square = sceVu0InnerProduct(axis, axis);
    // An axis of length 2 becomes 1 long, or 0.5 by its square. With axes at right angles, the
    // product with the latter turns world lengths into the mesh's own: 2 into 1.
    const float factor = SafeDivide(1.0f, bySquare ? square : std::sqrt(square));
    return {axis.x * factor, axis.y * factor, axis.z * factor, 0};
}

static void FillHeader(VuHeader& header, const Matrix& localToWorld, const RenderInfo& ri, VU1_PROGRAM program) {
    const bool isNormal = ri.renderMode == kRenderNormal;
    header.program = program;
    header.isPlain = !isNormal;
    header.eyeOutside = ri.eyeOutside;
    sceVu0MulMatrix(header.toScreen, ri.worldScreen, localToWorld);
    for (int i = 0; i < 3; i++) header.axis[i] = ScaledAxis(localToWorld[i], !isNormal);
    header.lightDir = ri.lightDir;
    header.lightColor = ri.lightColor;
    header.ambient = ri.ambient;
    header.clipMax = ri.clipMax;
    header.clipMin = ri.clipMin;
    header.fogA = ri.fogA;
    header.fogNearValue = ri.fogNearValue;
    header.fogFarValue = ri.fogFarValue;
    header.fogB = ri.fogB;
    // Has to agree with DrawStream, which adds the block of the sight under the same condition.
    header.hasSight = ri.sight != nullptr;
}

// Something for the programs, at an address of the unit's memory.
template <typename T>
static void AddBlock(sceVif1Packet* packet, int address, const T& block) {
    uint32_t* words = sceVif1PkReserve(packet, 4 + sizeof block / 4);
    // Three empty codes put the unpack code at the end of its unit, so that the data starts on a
    // new one. The block's size has to be a multiple of kUnitSize, as the division drops any rest.
    words[0] = words[1] = words[2] = 0;
    words[3] = VifCode(kVifUnpack, static_cast<uint32_t>(address), sizeof block / kUnitSize);
    std::memcpy(words + 4, &block, sizeof block);
}

// Where the shadow falls, for the shadow program.
static void AddShadowMatrix(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo& ri) {
    VuShadow shadow;
    // From the mesh to the world, on to where the shadow falls, and only then to the screen. The
    // matrices can't change places.
    sceVu0MulMatrix(shadow.toScreen, ri.shadowMatrix, localToWorld);
    sceVu0MulMatrix(shadow.toScreen, ri.worldScreen, shadow.toScreen);
    AddBlock(packet, kVuShadowAddress, shadow);
}

static VuSight SightInMesh(VuSight sight, const Matrix& localToWorld) {
    Matrix toMesh;
    sceVu0InversMatrix(toMesh, localToWorld);
    sceVu0ApplyMatrix(sight.eye, toMesh, sight.eye);
    sceVu0ApplyMatrix(sight.feet, toMesh, sight.feet);
    for (VuOpenWall& wall : std::span(sight.openWall).first(static_cast<size_t>(sight.openWalls))) {
        // Puts the wall's measure in terms of mesh coordinates. With x = 1, z = 0, a face at 10
        // and a mesh of scale 2 standing at x = 4, the wall gets x = 2 and face = 6: mesh x = 3 is
        // world x = 10, and 2 * 3 = 6. The mesh's y axis is left out, which holds while it stands
        // upright.
        const auto along = [wall](const Vector& v) { return wall.x * v.x + wall.z * v.z; };
        const float start = along(localToWorld[3]);
        const float x = along(localToWorld[0]), z = along(localToWorld[2]);
        wall = {x, z, wall.back - start, wall.face - start, wall.front - start, wall.wall, wall.things};
    }
    return sight;
}

// What the batches' primitives are drawn with, in place of their own attributes.
static uint16_t PrimitiveMode(const RenderInfo& ri, VU1_PROGRAM program) {
    uint16_t mode = kPrimBlend;
    if (program == kProgramWater) mode |= kPrimUV;
    if (ri.renderMode != kRenderNormal) return mode;
    mode |= kPrimGouraud;
    if (!ri.noTexture) mode |= kPrimTextured;
    if (ri.fogOn) mode |= kPrimFog;
    return mode;
}

void CVisualVu1::DrawStream(sceVif1Packet* packet, ConstBytes stream, const Matrix& localToWorld, const RenderInfo* ri,
                            VU1_PROGRAM program) const {
    if (stream.empty()) return;
    {
        GsRegisterWriter registers(packet);
        // With 0 the chip takes the attributes from PRMODE instead of from each primitive. The
        // last line of this function sets it back to 1 for whatever is drawn next.
        registers.Add(kGsPRMODECONT, 0);
        registers.Add(kGsPRMODE, PrimitiveMode(*ri, program));
        registers.Add(kGsFOGCOL, ri->fogColor[0] | ri->fogColor[1] << 8 | ri->fogColor[2] << 16);
    }

    VuHeader header{};
    FillHeader(header, localToWorld, *ri, program);
    sceVif1PkCnt(packet, 0);
    // The first two codes fill up the unit in which the tag stands. The next four end with the
    // unpack code, so the header starts on a unit of its own.
    uint32_t* words = sceVif1PkReserve(packet, 2 + 4 + kVuHeaderSize * 4);
    const uint32_t codes[6] = {VifCode(kVifBase, kVuBufferAddress),  VifCode(kVifOffset, kVuBufferSize), 0, 0, 0,
                               VifCode(kVifUnpack, 0, kVuHeaderSize)};
    std::memcpy(words, codes, sizeof codes);
    std::memcpy(words + 6, &header, sizeof header);
    if (ri->renderMode == kRenderShadow) AddShadowMatrix(packet, localToWorld, *ri);
    if (ri->sight) AddBlock(packet, kVuSightAddress, SightInMesh(*ri->sight, localToWorld));
    sceVif1PkTerminate(packet);

    // The count in a DMA tag has 16 bits. A stream of 70,000 units goes out as two references, of
    // 65,535 and 4,465.
    constexpr size_t kMaxUnits = 0xFFFF;  // that one reference can name
    for (size_t at = 0; at < stream.size() / kUnitSize; at += kMaxUnits) {
        const size_t units = std::min(stream.size() / kUnitSize - at, kMaxUnits);
        uint32_t* reference = sceVif1PkReserve(packet, 4);
        reference[0] = DmaTag(kDmaRef, static_cast<uint32_t>(units));
        reference[1] = BusAddress(&stream[at * kUnitSize]);
        reference[2] = reference[3] = 0;
    }

    GsRegisterWriter(packet).Add(kGsPRMODECONT, 1);
}

void CVisualVu1::DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri, VU1_PROGRAM program) {
    FindTextures();
    DrawStream(packet, vuData, localToWorld, ri, program);
}

// Meshes that can change.

// Calls act(unit, offset) for each vector of the stream that comes from something that can change: positions, colours
// and materials.
template <typename Act>
static void ForEachChange(const MeshView& mesh, Act act) {
    // Walks the mesh just as CreateVUdataFromMDT does and counts what that writes. A unit more or
    // less in one of them shifts all later places, and RemakeData would overwrite the wrong ones.
    int unit = 0;
    MeshGroup group;
    while (mesh.NextGroup(group)) {
        if (group.material >= 0) {
            const int colours = unit + kTextureUnits + 1;
            for (int i = 0; i < 3; i++) act(colours + i, mesh.MaterialOffset(group.material) + i * kUnitSize);
            unit += kTextureUnits + kMaterialUnits;
        }
        MeshRun run;
        while (mesh.NextRun(group, run, BatchCorners(mesh))) {
            unit += kBatchHeadUnits;
            ForEachPart(mesh, nullptr, [&](auto, auto place) {
                ForEachCorner(mesh, group, run, [&](const MeshCorner& corner) {
                    // Vectors that never change are still counted. In a batch of three corners
                    // without colours, the first three units are reported and the other six only
                    // passed over.
                    if (place(corner) >= 0) act(unit, place(corner));
                    unit++;
                });
            });
            unit += kBatchEndUnits;
        }
    }
}

void CVisualMDTVu1::ListChanges(const MeshView& mesh, CDataAlloc2& arena) {
    size_t count = 0;
    ForEachChange(mesh, [&](int, int) { count++; });
    auto* list = reinterpret_cast<Change*>(arena.Alloc(static_cast<int>(count * sizeof(Change) / kUnitSize) + 1));
    // The span is taken before the second pass, which moves `list` along as it fills. A vertex
    // used by several corners is listed once for each.
    changes = {list, count};
    ForEachChange(mesh, [&](int unit, int offset) { *list++ = {unit, offset}; });
}

void CVisualMDTVu1::RemakeData() {
    const std::byte* copy = mdt.Block().data();
    for (const Change& change : changes) {
        // The offsets were taken from the original mesh. They hold for the copy because
        // CreateVisual copies the block byte for byte.
        std::memcpy(&vuData[static_cast<size_t>(change.unit) * kUnitSize], copy + change.offset, kUnitSize);
    }
}

void CVisualMDTVu1::DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri,
                            VU1_PROGRAM program) {
    FindTextures();
    ConstBytes stream = vuData;
    // As the packet only refers to the stream, RemakeData between two draws could change the first
    // one too. A copy for each draw keeps its shape; it is made after FindTextures, so it has the
    // textures found by then.
    if (copyEachDraw) {
        std::byte* copy = ActiveData->Alloc64(static_cast<int>(vuData.size() / kUnitSize));
        std::ranges::copy(vuData, copy);
        stream = {copy, vuData.size()};
    }
    DrawStream(packet, stream, localToWorld, ri, program);
}

CVisualVu1* CreateVisual(const MeshView& mesh, CDataAlloc2& arena, int flags) {
    if (mesh.IsEmpty()) return nullptr;
    // kVisualCopyEachDraw has no effect by itself: without one of these two flags the plain class
    // is made, which doesn't know it.
    if (!(flags & (kVisualShadow | kVisualOwnCopy))) {
        auto* visual = arena.Make<CVisualVu1>();
        visual->CreateVUdataFromMDT(mesh, arena);
        return visual;
    }

    CVisualMDTVu1* visual;
    if (flags & kVisualShadow) {
        auto* shadow = arena.Make<CVisualShadow>();
        shadow->CreateVUdataShadow(mesh, arena);
        visual = shadow;
    } else {
        visual = arena.Make<CVisualMDTVu1>();
        visual->CreateVUdataFromMDT(mesh, arena);
        visual->ListChanges(mesh, arena);
    }
    visual->copyEachDraw = (flags & kVisualCopyEachDraw) != 0;
    if (flags & kVisualOwnCopy) {
        const ConstBytes block = mesh.Block();
        // The division rounds down, so one unit more covers the rest: 100 bytes need 7 units of
        // 16, not 6.
        std::byte* copy = arena.Alloc64(static_cast<int>(block.size() / kUnitSize) + 1);
        std::memcpy(copy, block.data(), block.size());
        visual->mdt = MeshEditor({copy, block.size()});
    }
    return visual;
}

// Streams for the vector unit.
//
// A stream holds what a mesh sends each time it is drawn: textures, materials and batches of vertices. It is made once;
// display lists refer to it. Whoever doesn't know its size yet writes into the rest of an arena and takes the units
// afterwards: what doesn't fit is counted but not written, and the arena reports it.

#pragma once

#include <cstring>

#include "core/dataset.h"
#include "graphics/mesh_view.h"
#include "platform/dma_codes.h"
#include "platform/vu1_layout.h"

// How the programs are started on a batch.
inline constexpr uint32_t kStartMesh = VifCode(kVifStart, 0);     // a mesh's first
inline constexpr uint32_t kStartGroup = VifCode(kVifStart, 1);    // the first with another material
inline constexpr uint32_t kStartNext = VifCode(kVifContinue, 0);  // all others

class VuStream {
public:
    explicit VuStream(Bytes room) : room(room) {}

    void Put(uint32_t w0, uint32_t w1, uint32_t w2, uint32_t w3) {
        const uint32_t words[4] = {w0, w1, w2, w3};
        PutObject(words);
    }
    // Vectors, and anything else of whole units.
    template <typename T>
    void PutObject(const T& object) {
        static_assert(sizeof(T) % kUnitSize == 0);
        const size_t offset = static_cast<size_t>(units) * kUnitSize;
        if (offset + sizeof(T) <= room.size()) std::memcpy(&room[offset], &object, sizeof(T));
        Skip(sizeof(T) / kUnitSize);
    }
    // Leaves units as they are.
    void Skip(int count) { units += count; }

    // So many AddRegister calls follow.
    void BeginRegisters(int count);
    void AddRegister(uint8_t gsRegister, uint64_t value);
    void SetTEX0(uint64_t tex0, uint64_t tex1);
    void SetMaterial(const MDT_MATERIAL& material);

    // A batch for the unit's current buffer.
    void BeginBatch();
    // What a mesh's or a cloth's batch starts with. So many positions, normals, texture coordinates and, if there are
    // any, colours follow. `turn` is that of VuBatchInfo.
    void PutBatchInfo(int vertices, bool isStrip, bool hasColours, int turn = 0);
    void EndBatch(uint32_t start);

    int Units() const { return units; }

private:
    Bytes room;
    int units = 0;
    int batchStart = 0;
};

inline constexpr int kTextureUnits = 4;    // what SetTEX0 writes
inline constexpr int kMaterialUnits = 5;   // what SetMaterial writes
inline constexpr int kBatchHeadUnits = 3;  // BeginBatch and PutBatchInfo
inline constexpr int kBatchEndUnits = 1;

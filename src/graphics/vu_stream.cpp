/*
 * Encodes a mesh's textures, materials and vertex batches as units that begin with a VIF code in
 * their last word. Texture and material pieces have known sizes, so their headers come first. A
 * batch's length is known only at its end: BeginBatch() leaves a gap that EndBatch() fills, so the
 * two must be paired and can't be nested.
 */
#include "graphics/vu_stream.h"

#include "graphics/mglib.h"

void VuStream::BeginRegisters(int count) {
    const auto loops = static_cast<uint32_t>(count);
    // The tag below counts as well: two registers make a transfer of 3 units.
    Put(0, 0, 0, VifCode(kVifDirect, loops + 1));
    PutObject(sceGifTag{.NLOOP = loops & 0x7FFF, .EOP = 1, .NREG = 1, .REGS = kGifAD});
}

void VuStream::AddRegister(uint8_t gsRegister, uint64_t value) {
    Put(static_cast<uint32_t>(value), static_cast<uint32_t>(value >> 32), gsRegister, 0);
}

void VuStream::SetTEX0(uint64_t tex0, uint64_t tex1) {
    BeginRegisters(2);
    AddRegister(kGsTEX0_1, tex0);
    AddRegister(kGsTEX1_1, tex1 ? tex1 : mgTEX1Env);
}

void VuStream::SetMaterial(const MDT_MATERIAL& material) {
    Put(0, 0, 0, VifCode(kVifUnpack, kVuMaterialAddress, sizeof(VuMaterial) / kUnitSize));
    PutObject(VuMaterial{{material.color[0], material.color[1], material.color[2]}, {3, 0, 0, 0}});
}

void VuStream::BeginBatch() {
    batchStart = units;
    Skip(1);
}

void VuStream::PutBatchInfo(int vertices, bool isStrip, bool hasColours, int turn) {
    // Read from the lowest digit up: 2, 1, 4.
    constexpr uint64_t kRegisters = 0x412;  // ST, RGBAQ, XYZF2
    const auto primitive = isStrip ? kPrimTriangleStrip : kPrimTriangle;
    PutObject(sceGifTag{.NLOOP = static_cast<uint64_t>(vertices) & 0x7FFF,
                        .EOP = 1,
                        .PRE = 1,
                        .PRIM = primitive | uint64_t{kPrimGouraud | kPrimTextured | kPrimBlend},
                        .NREG = 3,
                        .REGS = kRegisters});
    PutObject(VuBatchInfo{vertices, isStrip ? Mdt::kStrip : Mdt::kTriangles, hasColours ? kBatchColours : 0, turn});
}

void VuStream::EndBatch(uint32_t start) {
    const int end = units;
    units = batchStart;
    // The header itself isn't counted: a batch from unit 10 to 40 unpacks 29.
    Put(0, 0, 0, VifCode(kVifUnpack, kVifBufferRelative, static_cast<uint32_t>(end - batchStart - 1)));
    units = end;
    Put(0, 0, 0, start);
}

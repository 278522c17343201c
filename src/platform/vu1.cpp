#include "platform/vu1.h"

#include "platform/dma_codes.h"
#include "platform/vu1_local.h"

alignas(64) std::byte vu1Memory[kVu1Quadwords * 16];

static int selectedProgram = kVuNormal;

#define VU_CHAIN(program) \
    { DmaTag(kDmaRet, 0), 0, VifCode(kVifProgram, program), 0 }
alignas(16) const uint32_t My_dma_start0[4] = VU_CHAIN(kVuNormal);
alignas(16) const uint32_t Vu_progmain[4] = VU_CHAIN(kVuNormal);
alignas(16) const uint32_t Vu_prog0f[4] = VU_CHAIN(kVuNormal);
alignas(16) const uint32_t Vu_shadow[4] = VU_CHAIN(kVuShadow);
alignas(16) const uint32_t Vu_shadow2[4] = VU_CHAIN(kVuShadow);
alignas(16) const uint32_t Vu_shadow3[4] = VU_CHAIN(kVuShadow);
#undef VU_CHAIN

void Vu1Select(int program) { selectedProgram = program; }

void Vu1Run(std::span<const std::byte> data, bool newMesh) {
    const VuBatch batch(data);
    if (!batch.Has(2)) return;
    if (selectedProgram == kVuShadow) return Vu1CastShadows(batch, newMesh);
    if (Vu1At<VuHeader>(0).program == kProgramMesh) Vu1DrawMesh(batch, newMesh);
    if (Vu1At<VuHeader>(0).program == kProgramWater) Vu1DrawWater(batch);
}

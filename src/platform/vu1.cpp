/*
 * Holds the vector unit's memory and the selected program, and passes each started batch to the
 * code that draws it.
 */
#include "platform/vu1.h"

#include "platform/dma_codes.h"
#include "platform/gs.h"
#include "platform/vu1_local.h"

alignas(64) std::byte vu1Memory[kVu1Quadwords * 16];

static int selectedProgram = kVuNormal;

alignas(16) const uint32_t Vu_prog0f[4] = {DmaTag(kDmaRet, 0), 0, VifCode(kVifProgram, kVuNormal), 0};
alignas(16) const uint32_t Vu_shadow[4] = {DmaTag(kDmaRet, 0), 0, VifCode(kVifProgram, kVuShadow), 0};

// Stays in force for all later starts until another is selected.
void Vu1Select(int program) { selectedProgram = program; }

void Vu1Run(std::span<const std::byte> data, bool newMesh) {
    const VuBatch batch(data);
    if (!batch.Has(2) || !GsIsWatched()) return;
    // Shadows ignore the routine number; otherwise the header at address 0 chooses between mesh
    // and water.
    if (selectedProgram == kVuShadow) return Vu1CastShadows(batch, newMesh);
    if (Vu1At<VuHeader>(0).program == kProgramMesh) Vu1DrawMesh(batch, newMesh);
    if (Vu1At<VuHeader>(0).program == kProgramWater) Vu1DrawWater(batch);
}

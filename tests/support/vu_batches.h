// The batches of a mesh's stream, as the vector unit gets them.

#pragma once

#include <cstring>
#include <vector>

#include "graphics/vu_stream.h"
#include "platform/reader.h"

// One unpacked block: its head, and the positions that came right behind it.
struct StreamBatch {
    VuBatchInfo info;
    std::vector<Vector> positions;
};

// The loop's own step passes the unit that holds the code, and the counts in the code pass the
// data behind it, so data isn't taken for a code. An unpack with 5 in bits 16 to 23 leads to the
// code 6 units on.
inline std::vector<StreamBatch> Batches(ConstBytes stream) {
    std::vector<StreamBatch> batches;
    const Reader reader(stream);
    for (size_t unit = 0; unit < stream.size(); unit += kUnitSize) {
        const uint32_t code = reader.U32(unit + 12);
        if (code >> 24 == kVifDirect) unit += (code & 0xFFFF) * kUnitSize;
        if (code >> 24 != kVifUnpack) continue;
        // Other unpacks carry no batch and are just passed over.
        if (code & kVifBufferRelative) {
            StreamBatch& batch = batches.emplace_back();
            std::memcpy(&batch.info, &stream[unit + 2 * kUnitSize], sizeof batch.info);
            batch.positions.resize(static_cast<size_t>(batch.info.count));
            std::memcpy(batch.positions.data(), &stream[unit + 3 * kUnitSize], batch.positions.size() * sizeof(Vector));
        }
        unit += (code >> 16 & 0xFF) * kUnitSize;
    }
    return batches;
}

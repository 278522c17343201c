// The vector unit: transforms, lights and clips the batches of vertices that display lists send, and draws them.
//
// A list selects a program, unpacks a header and a batch into the unit's memory and starts the program. Every start
// means "draw the batch just unpacked": batches stand alone.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/vu0.h"
#include "platform/vu1_layout.h"  // what lists put into the memory

enum VuProgram {
    kVuNormal = 1,  // meshes, cloth and water, by the routine number in the header
    kVuShadow = 2,  // what lies behind triangles that are turned away from the light
};

inline constexpr int kVu1Quadwords = 1024;
alignas(64) extern std::byte vu1Memory[kVu1Quadwords * 16];

// Chains for sceVif1PkCall: each selects its program.
extern const uint32_t Vu_prog0f[4];
extern const uint32_t Vu_shadow[4];

void Vu1Select(int program);
// `batch` is what was unpacked into the current buffer. `newMesh`: its header wasn't there at the last start.
void Vu1Run(std::span<const std::byte> batch, bool newMesh);

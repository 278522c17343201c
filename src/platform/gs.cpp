/*
 * Applies register writes to the one global state gs and sets off what a write triggers. Colour,
 * texture coordinates and q are only stored, for the next vertex register to pick up. Registers
 * that shape drawing also call GsStateChanged, so that the next drawing works out its settings
 * again. The other transfer registers just wait in gs until TRXDIR starts a transfer.
 */
#include "platform/gs.h"

#include <bit>
#include <cstring>

#include "platform/gs_local.h"

GsRegisters gs;

// Processors of the level x86-64-v4, by a name that every compiler knows.
static bool HasAvx512() {
    return __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512bw") &&
           __builtin_cpu_supports("avx512cd") && __builtin_cpu_supports("avx512dq") &&
           __builtin_cpu_supports("avx512vl");
}

void GsReset() {
    // Comes first because waiting triangles belong to the old registers and memory, and to the set
    // of loops that rasterLoops may be about to leave.
    GsFinishDrawing();
    gs = {};
    std::memset(gsMemory, 0, sizeof gsMemory);
    // The memset passes by GsMarkWritten, so each page is stamped here.
    for (uint64_t& page : gsPageWritten) page = gsWriteClock;
    rasterLoops = HasAvx512() ? &kRasterAvx512 : __builtin_cpu_supports("avx2") ? &kRasterAvx2 : &kRasterPlain;
    GsRestartPrimitive();
    GsStateChanged();
}

template <typename T>
static void SetState(T& place, T value) {
    // An equal value must not count as a change, which would make the next drawing finish waiting
    // triangles and prepare everything again.
    if (place == value) return;
    place = value;
    GsStateChanged();
}

void GsWriteRegister(uint8_t address, uint64_t value) {
    const auto low = static_cast<uint32_t>(value), high = static_cast<uint32_t>(value >> 32);
    switch (address) {
        // A vertex and what it takes with it.
        case kGsRGBAQ:
            gs.rgba = low;
            gs.q = std::bit_cast<float>(high);
            break;
        case kGsST:
            gs.s = std::bit_cast<float>(low);
            gs.t = std::bit_cast<float>(high);
            break;
        case kGsUV: gs.uv = low; break;
        case kGsXYZF2: GsAddVertex(value, true, true); break;
        case kGsXYZ2: GsAddVertex(value, false, true); break;
        case kGsXYZF3: GsAddVertex(value, true, false); break;
        case kGsXYZ3: GsAddVertex(value, false, false); break;

        // How primitives are drawn.
        case kGsPRIM:
            GsRestartPrimitive();
            if ((gs.prim ^ low) & 0x7F8) GsStateChanged();  // the kind alone changes nothing else
            gs.prim = low & 0x7FF;
            break;
        case kGsPRMODE: SetState(gs.prmode, low & 0x7F8); break;
        case kGsPRMODECONT: SetState(gs.attributesFromPrim, (low & 1) != 0); break;
        case kGsTEX0_1:
            // Counts as a change even if the value is equal, so the next drawing asks for the
            // texture again.
            gs.tex0 = sceGsTex0::From(value);
            GsStateChanged();
            break;
        // Nothing to store, but the next drawing then marks the pages drawn so far and looks up
        // its texture again.
        case kGsTEXFLUSH: GsStateChanged(); break;
        case kGsTEX1_1: SetState(gs.tex1, sceGsTex1::From(value)); break;
        case kGsTEXA: SetState(gs.texa, sceGsTexa::From(value)); break;
        case kGsCLAMP_1: SetState(gs.clamp, value); break;
        case kGsFOGCOL: SetState(gs.fogColour, low & 0xFFFFFF); break;
        case kGsSCISSOR_1: SetState(gs.scissor, sceGsScissor::From(value)); break;
        case kGsXYOFFSET_1: SetState(gs.xyoffset, sceGsXyoffset::From(value)); break;
        case kGsALPHA_1: SetState(gs.alpha, sceGsAlpha::From(value)); break;
        case kGsTEST_1: SetState(gs.test, sceGsTest::From(value)); break;
        case kGsFRAME_1: SetState(gs.frame, sceGsFrame::From(value)); break;
        case kGsZBUF_1: SetState(gs.zbuf, sceGsZbuf::From(value)); break;

        // Transfers.
        case kGsBITBLTBUF: gs.bitbltbuf = sceGsBitbltbuf::From(value); break;
        case kGsTRXPOS: gs.trxpos = sceGsTrxpos::From(value); break;
        case kGsTRXREG: gs.trxreg = sceGsTrxreg::From(value); break;
        case kGsTRXDIR:
            GsStartTransfer(static_cast<int>(low & 3));
            // The transfer may have changed pages that the current texture lies in.
            GsStateChanged();
            break;
        default: break;
    }
}

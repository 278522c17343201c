#include "platform/gs.h"

#include <cstring>

#include "platform/gs_local.h"

GsRegisters gs;

void GsReset() {
    gs = {};
    std::memset(gsMemory, 0, sizeof gsMemory);
    for (uint32_t& page : gsPageWritten) page = gsWriteClock;
}

void GsWriteRegister(uint8_t address, uint64_t value) {
    const auto low = static_cast<uint32_t>(value), high = static_cast<uint32_t>(value >> 32);
    switch (address) {
        case kGsPRIM: gs.prim = low & 0x7FF; break;
        case kGsPRMODE: gs.prmode = low & 0x7F8; break;
        case kGsPRMODECONT: gs.attributesFromPrim = low & 1; break;
        case kGsRGBAQ:
            gs.rgba = low;
            gs.q = std::bit_cast<float>(high);
            break;
        case kGsST:
            gs.s = std::bit_cast<float>(low);
            gs.t = std::bit_cast<float>(high);
            break;
        case kGsUV: gs.uv = low; break;
        case kGsTEX0_1: gs.tex0 = sceGsTex0::From(value); break;
        case kGsTEX1_1: gs.tex1 = sceGsTex1::From(value); break;
        case kGsTEXA: gs.texa = sceGsTexa::From(value); break;
        case kGsCLAMP_1: gs.clamp = value; break;
        case kGsFOGCOL: gs.fogColour = low & 0xFFFFFF; break;
        case kGsSCISSOR_1: gs.scissor = sceGsScissor::From(value); break;
        case kGsXYOFFSET_1: gs.xyoffset = sceGsXyoffset::From(value); break;
        case kGsALPHA_1: gs.alpha = sceGsAlpha::From(value); break;
        case kGsTEST_1: gs.test = sceGsTest::From(value); break;
        case kGsFRAME_1: gs.frame = sceGsFrame::From(value); break;
        case kGsZBUF_1: gs.zbuf = sceGsZbuf::From(value); break;
        case kGsBITBLTBUF: gs.bitbltbuf = sceGsBitbltbuf::From(value); break;
        case kGsTRXPOS: gs.trxpos = sceGsTrxpos::From(value); break;
        case kGsTRXREG: gs.trxreg = sceGsTrxreg::From(value); break;
        case kGsTRXDIR: GsStartTransfer(static_cast<int>(low & 3)); break;
        default: break;  // TEXFLUSH: what was drawn can be sampled at once
    }
}

void GsDraw(uint32_t primitive, std::span<const GsVertex>) { gs.prim = primitive & 0x7FF; }

// Registers of the Graphics Synthesizer, as the 64-bit words that drawing code sends.
//
// A register's struct names the fields that the game uses and turns into its word by itself:
//     sceGsTest test = mgPixelTest;
//     test.ZTST = kDepthAlways;
//     sceVif1PkAddGsAD(packet, kGsTEST_1, test);

#pragma once

#include <bit>
#include <cstdint>

enum GsRegister : uint8_t {
    kGsPRIM = 0x00,
    kGsRGBAQ = 0x01,
    kGsST = 0x02,
    kGsUV = 0x03,
    kGsXYZF2 = 0x04,  // a vertex with fog; draws
    kGsXYZ2 = 0x05,   // a vertex; draws
    kGsTEX0_1 = 0x06,
    kGsCLAMP_1 = 0x08,
    kGsXYZF3 = 0x0C,  // a vertex with fog that doesn't draw yet
    kGsXYZ3 = 0x0D,   // a vertex that doesn't draw yet
    kGsTEX1_1 = 0x14,
    kGsXYOFFSET_1 = 0x18,
    kGsPRMODECONT = 0x1A,
    kGsPRMODE = 0x1B,
    kGsTEXA = 0x3B,
    kGsFOGCOL = 0x3D,
    kGsTEXFLUSH = 0x3F,
    kGsSCISSOR_1 = 0x40,
    kGsALPHA_1 = 0x42,
    kGsTEST_1 = 0x47,
    kGsFRAME_1 = 0x4C,
    kGsZBUF_1 = 0x4E,
    kGsBITBLTBUF = 0x50,
    kGsTRXPOS = 0x51,
    kGsTRXREG = 0x52,
    kGsTRXDIR = 0x53,
};

// Pixel formats (PSM). Depth buffers use them less the two top bits.
enum GsFormat : uint8_t {
    kPSMCT32 = 0x00,
    kPSMCT24 = 0x01,  // 24 bits of each 32-bit word; the top byte stays
    kPSMCT16 = 0x02,
    kPSMT8 = 0x13,
    kPSMT4 = 0x14,
    kPSMT8H = 0x1B,  // the top byte of each 32-bit word
    kPSMZ32 = 0x30,
    kPSMZ24 = 0x31,
};

enum GsPrimitive : uint8_t {
    kPrimPoint = 0,
    kPrimLine = 1,
    kPrimLineStrip = 2,
    kPrimTriangle = 3,
    kPrimTriangleStrip = 4,
    kPrimTriangleFan = 5,
    kPrimSprite = 6,
};

// Attribute bits of PRIM and PRMODE, beside the primitive in the low three bits.
enum GsAttribute : uint16_t {
    kPrimGouraud = 0x008,
    kPrimTextured = 0x010,
    kPrimFog = 0x020,
    kPrimBlend = 0x040,
    kPrimAntialias = 0x080,  // ignored
    kPrimUV = 0x100,         // texel coordinates (UV) instead of perspective ones (ST)
};
constexpr uint32_t operator|(GsPrimitive kind, GsAttribute attribute) {
    return static_cast<uint32_t>(kind) | static_cast<uint32_t>(attribute);
}

enum GsDepthTest : uint8_t { kDepthNever = 0, kDepthAlways = 1, kDepthGreaterEqual = 2, kDepthGreater = 3 };
enum GsAlphaTest : uint8_t { kAlphaNever = 0, kAlphaAlways = 1, kAlphaGreaterEqual = 5 };

// ALPHA: result = (A - B) * C / 128 + D.
enum GsBlendColour : uint8_t { kBlendSource = 0, kBlendDestination = 1, kBlendZero = 2 };
enum GsBlendAlpha : uint8_t { kBlendSourceAlpha = 0, kBlendDestinationAlpha = 1, kBlendFix = 2 };

#define GS_REGISTER(Name)                                                \
    operator uint64_t() const { return std::bit_cast<uint64_t>(*this); } \
    static Name From(uint64_t word) { return std::bit_cast<Name>(word); }

struct sceGsTex0 {
    uint64_t TBP0 : 14 = 0;  // base, in 256-byte blocks
    uint64_t TBW : 6 = 0;    // buffer width, in 64 pixels
    uint64_t PSM : 6 = 0;
    uint64_t TW : 4 = 0;  // width and height: powers of two
    uint64_t TH : 4 = 0;
    uint64_t TCC : 1 = 0;  // 1: the texture's own alpha
    uint64_t TFX : 2 = 0;  // 0: modulate
    uint64_t CBP : 14 = 0;
    uint64_t CPSM : 4 = 0;
    uint64_t CSM : 1 = 0;
    uint64_t CSA : 5 = 0;
    uint64_t CLD : 3 = 0;
    GS_REGISTER(sceGsTex0)
};

struct sceGsTex1 {
    uint64_t LCM : 1 = 0;  // 1: level of detail fixed at K
    uint64_t unused1 : 1 = 0;
    uint64_t MXL : 3 = 0;   // mip levels beside the first
    uint64_t MMAG : 1 = 0;  // 1: bilinear
    uint64_t MMIN : 3 = 0;
    uint64_t MTBA : 1 = 0;  // 1: mip addresses follow from TEX0
    uint64_t unused2 : 9 = 0;
    uint64_t L : 2 = 0;
    uint64_t unused3 : 11 = 0;
    uint64_t K : 12 = 0;  // signed, in sixteenths
    uint64_t unused4 : 20 = 0;
    GS_REGISTER(sceGsTex1)
};

struct sceGsTexa {
    uint64_t TA0 : 8 = 0;  // alpha of 24-bit texels
    uint64_t unused1 : 7 = 0;
    uint64_t AEM : 1 = 0;  // 1: black texels are transparent
    uint64_t unused2 : 16 = 0;
    uint64_t TA1 : 8 = 0;
    uint64_t unused3 : 24 = 0;
    GS_REGISTER(sceGsTexa)
};

struct sceGsTest {
    uint64_t ATE : 1 = 0;
    uint64_t ATST : 3 = 0;
    uint64_t AREF : 8 = 0;
    uint64_t AFAIL : 2 = 0;  // 0: a failed pixel stays as it was
    uint64_t DATE : 1 = 0;   // destination alpha test: the top alpha bit must equal DATM
    uint64_t DATM : 1 = 0;
    uint64_t ZTE : 1 = 0;
    uint64_t ZTST : 2 = 0;
    uint64_t unused1 : 45 = 0;
    GS_REGISTER(sceGsTest)
};

struct sceGsZbuf {
    uint64_t ZBP : 9 = 0;  // base, in 8 KB pages
    uint64_t unused1 : 15 = 0;
    uint64_t PSM : 4 = 0;
    uint64_t unused2 : 4 = 0;
    uint64_t ZMSK : 1 = 0;  // 1: depth isn't written
    uint64_t unused3 : 31 = 0;
    GS_REGISTER(sceGsZbuf)
};

struct sceGsAlpha {
    uint64_t A : 2 = 0;
    uint64_t B : 2 = 0;
    uint64_t C : 2 = 0;
    uint64_t D : 2 = 0;
    uint64_t unused1 : 24 = 0;
    uint64_t FIX : 8 = 0;
    uint64_t unused2 : 24 = 0;
    GS_REGISTER(sceGsAlpha)
};

struct sceGsFrame {
    uint64_t FBP : 9 = 0;  // base, in 8 KB pages
    uint64_t unused1 : 7 = 0;
    uint64_t FBW : 6 = 0;
    uint64_t unused2 : 2 = 0;
    uint64_t PSM : 6 = 0;
    uint64_t unused3 : 2 = 0;
    uint64_t FBMSK : 32 = 0;  // bits that stay
    GS_REGISTER(sceGsFrame)
};

// Inclusive on all sides.
struct sceGsScissor {
    uint64_t SCAX0 : 11 = 0;
    uint64_t unused1 : 5 = 0;
    uint64_t SCAX1 : 11 = 0;
    uint64_t unused2 : 5 = 0;
    uint64_t SCAY0 : 11 = 0;
    uint64_t unused3 : 5 = 0;
    uint64_t SCAY1 : 11 = 0;
    uint64_t unused4 : 5 = 0;
    GS_REGISTER(sceGsScissor)
};

// Primitive coordinate of a buffer's top-left pixel, in sixteenths.
struct sceGsXyoffset {
    uint64_t OFX : 16 = 0;
    uint64_t unused1 : 16 = 0;
    uint64_t OFY : 16 = 0;
    uint64_t unused2 : 16 = 0;
    GS_REGISTER(sceGsXyoffset)
};

struct sceGsBitbltbuf {
    uint64_t SBP : 14 = 0;
    uint64_t unused1 : 2 = 0;
    uint64_t SBW : 6 = 0;
    uint64_t unused2 : 2 = 0;
    uint64_t SPSM : 6 = 0;
    uint64_t unused3 : 2 = 0;
    uint64_t DBP : 14 = 0;
    uint64_t unused4 : 2 = 0;
    uint64_t DBW : 6 = 0;
    uint64_t unused5 : 2 = 0;
    uint64_t DPSM : 6 = 0;
    uint64_t unused6 : 2 = 0;
    GS_REGISTER(sceGsBitbltbuf)
};

struct sceGsTrxpos {
    uint64_t SSAX : 11 = 0;
    uint64_t unused1 : 5 = 0;
    uint64_t SSAY : 11 = 0;
    uint64_t unused2 : 5 = 0;
    uint64_t DSAX : 11 = 0;
    uint64_t unused3 : 5 = 0;
    uint64_t DSAY : 11 = 0;
    uint64_t DIR : 2 = 0;
    uint64_t unused4 : 3 = 0;
    GS_REGISTER(sceGsTrxpos)
};

struct sceGsTrxreg {
    uint64_t RRW : 12 = 0;
    uint64_t unused1 : 20 = 0;
    uint64_t RRH : 12 = 0;
    uint64_t unused2 : 20 = 0;
    GS_REGISTER(sceGsTrxreg)
};

#undef GS_REGISTER

enum GsTransfer : uint8_t { kHostToLocal = 0, kLocalToHost = 1, kLocalToLocal = 2 };

constexpr uint64_t GsRgbaq(uint8_t r, uint8_t g, uint8_t b, uint8_t a, float q = 1.0f) {
    return r | static_cast<uint64_t>(g) << 8 | static_cast<uint64_t>(b) << 16 | static_cast<uint64_t>(a) << 24 |
           static_cast<uint64_t>(std::bit_cast<uint32_t>(q)) << 32;
}

// Texel coordinates in sixteenths.
constexpr uint64_t GsUv(int u, int v) { return (u & 0xFFFFu) | static_cast<uint64_t>(v & 0xFFFFu) << 16; }

// Primitive coordinates in sixteenths; depth has 24 bits beside fog.
constexpr uint64_t GsXyzf(int x, int y, uint32_t z = 0, uint8_t fog = 0) {
    return (x & 0xFFFFu) | static_cast<uint64_t>(y & 0xFFFFu) << 16 | static_cast<uint64_t>(z & 0xFFFFFFu) << 32 |
           static_cast<uint64_t>(fog) << 56;
}
constexpr uint64_t GsXyz(int x, int y, uint32_t z) {
    return (x & 0xFFFFu) | static_cast<uint64_t>(y & 0xFFFFu) << 16 | static_cast<uint64_t>(z) << 32;
}

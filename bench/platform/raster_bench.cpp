// What a full frame costs on one core: five layers over the whole field, and small triangles everywhere.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <vector>

#include "core/numbers.h"
#include "field_share.h"
#include "platform/display.h"
#include "platform/gs.h"
#include "platform/raster.h"

// Vertex positions are in sixteenths of a pixel, so a leg is 7 pixels long.
static constexpr int kTriangles = 20000, kLeg = 7 * 16;
// The field's corner in the GS's drawing space. SetUp gives the same values as the offset, which
// takes them off again, so this corner becomes pixel 0, 0.
static constexpr int kLeft = 1728 * 16, kTop = 1936 * 16;
// Addresses in blocks of 256 bytes. The texture of 256 * 256 bytes fills 256 blocks, so the
// palette begins right behind it, at 6720 + 256 = 6976.
static constexpr int kTexture = 6720, kPalette = 6976;

// Copies a square picture into graphics memory. The width of the buffer is in units of 64 pixels:
// 4 for the texture of 256. Writing TRXDIR starts the transfer, so the target, position and size
// must be set before it and the data must come after.
static void Upload(int base, int bufferWidth, int format, int size, std::span<const std::byte> data) {
    GsWriteRegister(kGsBITBLTBUF, sceGsBitbltbuf{.DBP = static_cast<uint64_t>(base),
                                                 .DBW = static_cast<uint64_t>(bufferWidth),
                                                 .DPSM = static_cast<uint64_t>(format)});
    GsWriteRegister(kGsTRXPOS, 0);
    GsWriteRegister(kGsTRXREG, sceGsTrxreg{.RRW = static_cast<uint64_t>(size), .RRH = static_cast<uint64_t>(size)});
    GsWriteRegister(kGsTRXDIR, kHostToLocal);
    GsWriteImage(data);
}

static void SetUp() {
    GsReset();
    GsWriteRegister(kGsFRAME_1, sceGsFrame{.FBP = 0, .FBW = 10, .PSM = kPSMCT32});
    // The register's field has four bits, so the format's upper bits are masked off.
    GsWriteRegister(kGsZBUF_1, sceGsZbuf{.ZBP = 140, .PSM = kPSMZ24 & 15});
    GsWriteRegister(kGsXYOFFSET_1, sceGsXyoffset{.OFX = kLeft, .OFY = kTop});
    GsWriteRegister(kGsSCISSOR_1, sceGsScissor{.SCAX1 = kFieldWidth - 1, .SCAY1 = kFieldHeight - 1});
    GsWriteRegister(kGsTEST_1, sceGsTest{.ZTE = 1, .ZTST = kDepthGreaterEqual});
    // A and C stay 0, the source's colour and alpha, which makes (source - destination) * alpha /
    // 128 + destination: the ordinary mix.
    GsWriteRegister(kGsALPHA_1, sceGsAlpha{.B = kBlendDestination, .D = kBlendDestination});
    GsWriteRegister(kGsTEX1_1, sceGsTex1{.LCM = 1, .MMAG = 1, .MMIN = 1});
    // Takes the drawing attributes from PRIM, where the functions below put them.
    GsWriteRegister(kGsPRMODECONT, 1);
}

// A texture of noise with a colour table of noise, both half transparent.
static void NewTexture() {
    std::vector<uint8_t> picture(256 * 256);
    std::array<uint32_t, 256> palette;
    for (uint8_t& pixel : picture) pixel = static_cast<uint8_t>(RandomBelow(256));
    // An alpha of 0x40 is 64, half of the 128 that stands for one.
    for (uint32_t& colour : palette) colour = static_cast<uint32_t>(RandomBelow(0x1000000)) | 0x40000000;
    Upload(kTexture, 4, kPSMT8, 256, std::as_bytes(std::span(picture)));
    Upload(kPalette, 1, kPSMCT32, 16, std::as_bytes(std::span(palette)));
    // CLD = 1 loads the palette when this register is written, so the upload has to come first. TW
    // and TH are powers of two: 2^8 = 256.
    GsWriteRegister(
        kGsTEX0_1,
        sceGsTex0{.TBP0 = kTexture, .TBW = 4, .PSM = kPSMT8, .TW = 8, .TH = 8, .TCC = 1, .CBP = kPalette, .CLD = 1});
}

static void ClearDepth() {
    // Lets the sprite pass whatever depths the last repetition left behind; the usual test is put
    // back at the end.
    GsWriteRegister(kGsTEST_1, sceGsTest{.ZTE = 1, .ZTST = kDepthAlways});
    GsWriteRegister(kGsPRIM, kPrimSprite);
    GsWriteRegister(kGsXYZF2, GsXyzf(kLeft, kTop));
    GsWriteRegister(kGsXYZF2, GsXyzf(kLeft + kFieldWidth * 16, kTop + kFieldHeight * 16));
    GsWriteRegister(kGsTEST_1, sceGsTest{.ZTE = 1, .ZTST = kDepthGreaterEqual});
}

static void DrawLayers() {
    // The layer's number is its depth. As it rises from 1 to 5, each layer passes the test, so all
    // five are blended over the whole field.
    for (uint32_t layer = 1; layer <= 5; layer++) {
        GsWriteRegister(kGsPRIM, kPrimSprite | kPrimTextured | kPrimBlend | kPrimUV);
        // 128 stands for one, so the texture's colours and alpha are left as they are.
        GsWriteRegister(kGsRGBAQ, GsRgbaq(128, 128, 128, 128));
        // The write to XYZF2 completes a vertex with the colour and coordinates set so far, so UV
        // has to be written before it.
        GsWriteRegister(kGsUV, GsUv(0, 0));
        GsWriteRegister(kGsXYZF2, GsXyzf(kLeft, kTop, layer));
        GsWriteRegister(kGsUV, GsUv(256 * 16, 256 * 16));
        GsWriteRegister(kGsXYZF2, GsXyzf(kLeft + kFieldWidth * 16, kTop + kFieldHeight * 16, layer));
    }
}

// Right-angled in all four directions, in perspective, a texel a pixel, and all in front of the layers.
static void NewTriangles(std::vector<GsVertex>& vertices) {
    vertices.resize(kTriangles * 3);
    for (int i = 0; i < kTriangles; i++) {
        // The right angle lies within the field, but the legs may reach past its edge, where the
        // scissor cuts them off.
        const int x = kLeft + RandomBelow(kFieldWidth * 16), y = kTop + RandomBelow(kFieldHeight * 16);
        const int right = RandomBelow(2) ? kLeg : -kLeg, down = RandomBelow(2) ? kLeg : -kLeg;
        const float s = static_cast<float>(RandomBelow(256)) / 256, t = static_cast<float>(RandomBelow(256)) / 256;
        for (int corner = 0; corner < 3; corner++) {
            // Each corner gets its own q from 0.9 to just under 1, which makes the texture run in
            // perspective. s and t are multiplied by it below, because drawing divides by it
            // again.
            const float q = 0.9f + static_cast<float>(RandomBelow(100)) / 1000;
            GsVertex& vertex = vertices[static_cast<size_t>(i * 3 + corner)];
            vertex.x = x + (corner == 1 ? right : 0);
            vertex.y = y + (corner == 2 ? down : 0);
            // From 16 up, above the layers' 1 to 5. The largest, 16 + 0xFFFEFF = 0xFFFF0F, still
            // fits into 24 bits.
            vertex.z = static_cast<uint32_t>(16 + RandomBelow(0xFFFF00));
            vertex.rgba = static_cast<uint32_t>(RandomBelow(0x1000000)) | 0x80000000;
            // 7 texels of 256 over a leg of 7 pixels.
            vertex.s = (s + (corner == 1 ? 7.0f / 256 : 0)) * q;
            vertex.t = (t + (corner == 2 ? 7.0f / 256 : 0)) * q;
            vertex.q = q;
        }
    }
}

static void DrawSmallTriangles(std::span<const GsVertex> vertices) {
    GsDraw(kPrimTriangle | kPrimTextured | kPrimGouraud | kPrimBlend, vertices);
}

// The fastest of all repetitions counts: other programs use the machine too. Each draws something else.
static void Measure(benchmark::State& state, const RasterLoops* loops, bool layers, bool triangles) {
    SetUp();
    // The choice is global and stays after the benchmark ends, so those that pass nullptr must be
    // registered before the one that sets it.
    if (loops) rasterLoops = loops;
    std::vector<GsVertex> vertices;
    double fastest = 1;
    for (auto _ : state) {
        // Keeps the preparation out of the library's time as well; the counter has its own clock,
        // read after it.
        state.PauseTiming();
        NewTexture();
        NewTriangles(vertices);
        ClearDepth();
        state.ResumeTiming();
        const double start = ProcessorSeconds();
        if (layers) DrawLayers();
        if (triangles) DrawSmallTriangles(vertices);
        // Part of the measured time, so that the drawing is complete when the clock is read.
        GsFinishDrawing();
        fastest = std::min(fastest, ProcessorSeconds() - start);
    }
    state.counters["field_share"] = fastest / kFieldSeconds;
}

BENCHMARK_CAPTURE(Measure, Frame, nullptr, true, true)->Name("Raster")->Iterations(20);
BENCHMARK_CAPTURE(Measure, Layers, nullptr, true, false)->Name("Raster/layers")->Iterations(20);
BENCHMARK_CAPTURE(Measure, Triangles, nullptr, false, true)->Name("Raster/triangles")->Iterations(20);
// The same load as Raster, so the two can be compared directly.
BENCHMARK_CAPTURE(Measure, Plain, &kRasterPlain, true, true)->Name("RasterPlain")->Iterations(20);

// Drawing: vertices become primitives, registers become what the inner loops need to know.

#include <algorithm>

#include "platform/display.h"
#include "platform/gs.h"
#include "platform/gs_local.h"

const RasterLoops* rasterLoops = &kRasterPlain;

const LaneConstants kLanes;

// What Prepare derives from gs for the inner loops. DrawQueue changes the texture use and GsDraw
// the turn for one call, and both put them back.
static RasterState state;
static bool stateChanged = true;
static bool isWatched = true;
static bool drawsNothing = false;  // nobody looks, or a test always fails
static DrawnArea drawn;

static bool trianglesWait = false;  // in the inner loops

// Vertices of the primitive that GsAddVertex is collecting. At most two stay between calls, so
// there is room for the next.
static GsVertex queue[3];
static int queued = 0;

static uint32_t Attributes() { return gs.attributesFromPrim ? gs.prim : gs.prmode; }

// Textures must know which pages changed. What was drawn since the last change of state is one rectangle.
static void MarkDrawn() {
    uint32_t left = 0xFFFF, top = 0xFFFF, right = 0, bottom = 0;
    for (int i = 0; i < 8; i++) {
        left = std::min(left, drawn.leftTop.lanes[i] & 0xFFFF);
        top = std::min(top, drawn.leftTop.lanes[i] >> 16);
        right = std::max(right, drawn.rightBottom.lanes[i] & 0xFFFF);
        bottom = std::max(bottom, drawn.rightBottom.lanes[i] >> 16);
    }
    // Goes by pages of 64 x 32 pixels. With FBW 10, a rectangle from (70, 40) to (130, 60), ends
    // not included, starts at x 64 and y 32 and marks pages 11 and 12 of the buffer, counted from
    // 0.
    for (uint32_t y = top & ~31u; y < bottom; y += 32) {
        for (uint32_t x = left & ~63u; x < right; x += 64) {
            const uint32_t part = y / 32 * state.pageRow + x / 64 * kGsPageSize;
            GsMarkWritten(state.colourBase + part);
            if (state.writesDepth) GsMarkWritten(state.depthBase + part);
        }
    }
    drawn = {};
}

static void PrepareBuffers() {
    const int width = static_cast<int>(gs.frame.FBW) * 64;
    state.left = gs.scissor.SCAX0;
    state.top = gs.scissor.SCAY0;
    // A scissor one pixel too large must not reach the next row of pages or the next buffer.
    state.right = std::min(static_cast<int>(gs.scissor.SCAX1) + 1, width);
    state.bottom = std::min(static_cast<int>(gs.scissor.SCAY1) + 1, kFieldHeight);
    state.cutsTiles = (state.left | state.right) % 4 != 0 || (state.top | state.bottom) % 2 != 0;
    state.offset[0] = gs.xyoffset.OFX;
    state.offset[1] = gs.xyoffset.OFY;

    const bool colour24 = gs.frame.PSM == kPSMCT24 || gs.frame.PSM == kPSMZ24;
    state.colourBase = static_cast<uint32_t>(gs.frame.FBP) * kGsPageSize;
    state.depthBase = static_cast<uint32_t>(gs.zbuf.ZBP) * kGsPageSize;
    state.pageRow = static_cast<uint32_t>(gs.frame.FBW) * kGsPageSize;
    state.colourBits = ~static_cast<uint32_t>(gs.frame.FBMSK) & (colour24 ? 0xFFFFFF : 0xFFFFFFFF);
    state.writesDepth = !gs.zbuf.ZMSK;
    state.depthBits = gs.zbuf.PSM == (kPSMZ24 & 15) ? 0xFFFFFF : 0xFFFFFFFF;
    // A 24-bit buffer has no alpha: it counts as 0x80, which is 1.0, and the test of it is left
    // out.
    state.destinationAlpha = colour24 ? 0x80 : 0;
    state.testsDestination = gs.test.DATE && !colour24;
    state.destinationBit = gs.test.DATM ? 0x80000000 : 0;
}

static void PrepareTests() {
    const auto depthTest = gs.test.ZTE ? static_cast<GsDepthTest>(gs.test.ZTST) : kDepthAlways;
    const auto alphaTest = gs.test.ATE ? static_cast<GsAlphaTest>(gs.test.ATST) : kAlphaAlways;
    state.testsDepth = depthTest != kDepthAlways;
    // For whole numbers, greater is the same as greater or equal after taking off 1: at equal
    // depths of 100, 99 >= 100 fails.
    state.depthSlack = depthTest == kDepthGreater ? -1 : 0;
    state.alphaReference = alphaTest == kAlphaGreaterEqual ? static_cast<int>(gs.test.AREF) : 0;
    state.hasRareTests = state.alphaReference > 0 || state.testsDestination;
    drawsNothing = depthTest == kDepthNever || alphaTest == kAlphaNever;
}

static void PrepareTexture(uint32_t attributes) {
    state.texture = kUntextured;
    state.isOpaque = true;
    if (!(attributes & kPrimTextured)) return;
    const bool mipmapped = !gs.tex1.LCM && gs.tex1.MXL > 0 && gs.tex1.MMIN > 1;
    state.texture = mipmapped ? kMipmapped : gs.tex1.MMAG ? kBilinear : kNearestTexel;
    state.lastLevel = mipmapped ? std::min<int>(gs.tex1.MXL, kTextureLevels - 1) : 0;
    // Sign-extends the 12 bits of K: 0xFFF becomes 0x7FF - 0x800 = -1.
    state.levelBias = static_cast<int>(gs.tex1.K ^ 0x800) - 0x800;
    state.levelShift = gs.tex1.L;
    std::copy_n(GsTexture(gs.tex0, gs.texa, state.lastLevel + 1), kTextureLevels, state.levels);

    for (TextureLevel& level : state.levels) {
        // In sixteenths of a texel. In a width of 64, the last coordinate is 1023 for the nearest
        // texel but 1016, the middle of texel 63, for filtering, which would otherwise mix in a
        // texel beyond the edge.
        const float border = state.texture == kNearestTexel ? 1 : 8;
        level.wrap = static_cast<uint32_t>((level.width * 16 - 1) | (level.height * 16 - 1) << 16);
        level.steps = static_cast<uint32_t>(1 | level.pitch << 16);
        level.lastS = static_cast<float>(level.width * 16) - border;
        level.lastT = static_cast<float>(level.height * 16) - border;
    }

    const bool texels = attributes & kPrimUV;
    // To sixteenths of a texel: s/q = 0.5 in a width of 64 becomes 512, which is texel 32.
    state.attributeScale[0] = texels ? 16.0f : 16.0f * static_cast<float>(state.levels[0].width);
    state.attributeScale[1] = texels ? 16.0f : 16.0f * static_cast<float>(state.levels[0].height);
    state.clampS = (gs.clamp & 3) == 1;
    state.clampT = (gs.clamp >> 2 & 3) == 1;
    state.clamps = state.clampS || state.clampT;
    state.pixelBase = static_cast<uint32_t>(gs.tex0.TBP0) * kGsBlockSize;
    state.pixelBits = GsTexelBits(gs.tex0, gs.texa);
}

// The formula is (A - B) * C + D. With A equal to B only D is left. Source minus destination,
// times source alpha, plus destination is normal blending; with zero subtracted instead, it adds.
// Everything else is left to the general formula.
static BlendUse FindBlending(const sceGsAlpha& alpha) {
    if (alpha.A == alpha.B && alpha.D == kBlendSource) return kOpaque;
    if (alpha.A != kBlendSource || alpha.C != kBlendSourceAlpha || alpha.D != kBlendDestination) return kBlendFormula;
    return alpha.B == kBlendDestination ? kBlendNormal : alpha.B >= kBlendZero ? kBlendAdd : kBlendFormula;
}

static void PrepareBlending(uint32_t attributes) {
    state.formula = gs.alpha;
    state.blend = attributes & kPrimBlend ? FindBlending(gs.alpha) : kOpaque;
    state.fog = attributes & kPrimFog;
    state.fogColour = gs.fogColour;
    state.flatColour = !(attributes & kPrimGouraud);
}

void GsFinishDrawing() {
    if (!trianglesWait) return;
    trianglesWait = false;
    rasterLoops->finish(state, drawn);
}

static void Prepare() {
    // While nobody watches, the change stays noted, for Prepare to catch up with once somebody
    // does.
    if (!stateChanged || !isWatched) return;
    stateChanged = false;
    // The order matters: waiting triangles still need the old state, MarkDrawn needs the old
    // buffer addresses, and the written pages must be marked before PrepareTexture looks up a
    // texture that may lie in them.
    GsFinishDrawing();
    MarkDrawn();
    drawsNothing = !isWatched;
    if (drawsNothing) return;
    const uint32_t attributes = Attributes();
    PrepareBuffers();
    PrepareTests();
    PrepareTexture(attributes);
    PrepareBlending(attributes);
    state.attributeScale[2] = state.attributeScale[3] = 1;
    std::fill_n(state.attributeScale + 4, 4, 65536.0f);
}

void GsStateChanged() { stateChanged = true; }

void GsWatch(bool watched) {
    isWatched = watched;
    stateChanged = drawsNothing = true;
}

bool GsIsWatched() { return isWatched; }

void GsRestartPrimitive() { queued = 0; }

static void DecodeForTriangles() {
    if (state.texture != kUntextured) state.isOpaque = GsDecodeTexture(0, state.levels[0].height);
}

// Small sprites out of large pictures need few of their rows.
static void DecodeForSprite() {
    if (state.texture == kUntextured) return;
    const auto row = [](const GsVertex& corner) {
        // Infinity from a q of 0 has no int value, so the row is limited before the cast. With
        // -9999 as its first argument, std::max also turns a NaN into -9999.
        return static_cast<int>(
            std::min(std::max(-9999.0f, corner.t / corner.q * state.attributeScale[1] / 16), 9999.0f));
    };
    const int height = state.levels[0].height;
    // Two rows to spare on either side, the end not included: corners in rows 10 and 20 give 8 to
    // 23.
    int from = std::min(row(queue[0]), row(queue[1])) - 2, to = std::max(row(queue[0]), row(queue[1])) + 3;
    // Clamped coordinates beyond the picture still show its edge row, so one row at least remains:
    // in a height of 64, 98 to 123 becomes 63 to 64.
    if (state.clampT) from = std::clamp(from, 0, height - 1), to = std::clamp(to, from + 1, height);
    state.isOpaque = GsDecodeTexture(from, to);
}

// Whether a sprite shows another buffer's pixels where they are. Then it needs no texels.
static bool ShowsPixels() {
    const sceGsTex0& tex0 = gs.tex0;
    // A page has 32 blocks: the texture must start on one as a frame buffer does, have the same
    // row length, and be large enough that nothing within the scissor wraps.
    const bool isBuffer = (tex0.PSM == kPSMCT32 || tex0.PSM == kPSMCT24) && tex0.TBP0 % 32 == 0 &&
                          tex0.TBW == gs.frame.FBW && 1 << tex0.TW >= state.right && 1 << tex0.TH >= state.bottom;
    if (state.texture != kNearestTexel || !isBuffer) return false;
    const auto stays = [](int axis, int from, int to, float fromTexel, float toTexel) {
        // How far the texel lies from its pixel: texel 0.5 at pixel 0 gives 8 sixteenths. From 0
        // to below 16, the nearest texel is the pixel's own, and equal sizes keep it so up to the
        // other corner.
        const float shift = fromTexel * state.attributeScale[axis] - static_cast<float>(from - state.offset[axis]);
        return shift >= 0 && shift < 16 &&
               (toTexel - fromTexel) * state.attributeScale[axis] == static_cast<float>(to - from);
    };
    const GsVertex &a = queue[0], &b = queue[1];
    return stays(0, a.x, b.x, a.s / a.q, b.s / b.q) && stays(1, a.y, b.y, a.t / a.q, b.t / b.q);
}

static void DrawTriangles(GsPrimitive primitive, std::span<const GsVertex> vertices) {
    trianglesWait = true;
    rasterLoops->triangles(state, drawn, primitive, vertices.data(), static_cast<int>(vertices.size()));
}

static void DrawQueue() {
    Prepare();
    if (drawsNothing) return;
    if ((gs.prim & 7) != kPrimSprite) {
        DecodeForTriangles();
        return DrawTriangles(kPrimTriangle, queue);
    }
    // A sprite may read what the triangles before it have drawn, so none may still wait.
    GsFinishDrawing();
    const TextureUse texture = state.texture;
    if (ShowsPixels()) {
        state.texture = kPixels;
        state.isOpaque = false;
    } else {
        DecodeForSprite();
    }
    rasterLoops->sprite(state, drawn, queue[0], queue[1]);
    // Later primitives may come without a new Prepare and need the texture use that it chose.
    state.texture = texture;
}

void GsAddVertex(uint64_t xyz, bool withFog, bool draws) {
    const auto primitive = static_cast<GsPrimitive>(gs.prim & 7);
    if (primitive < kPrimTriangle || primitive > kPrimSprite) return;
    const auto high = static_cast<uint32_t>(xyz >> 32);
    GsVertex& vertex = queue[queued++];
    vertex.x = static_cast<int>(xyz & 0xFFFF);
    vertex.y = static_cast<int>(xyz >> 16 & 0xFFFF);
    // With fog, the top byte is the fog and the rest is z. Without it, z has 32 bits and stops at
    // the largest 24-bit value: 0x01000000 becomes 0xFFFFFF, not 0.
    vertex.z = withFog ? high & 0xFFFFFF : std::min(high, 0xFFFFFFu);
    vertex.fog = withFog ? static_cast<float>(high >> 24) : 255.0f;
    vertex.rgba = gs.rgba;
    if (Attributes() & kPrimUV) {
        vertex.s = static_cast<float>(gs.uv & 0x3FFF) / 16;
        vertex.t = static_cast<float>(gs.uv >> 16 & 0x3FFF) / 16;
        vertex.q = 1;
    } else {
        vertex.s = gs.s;
        vertex.t = gs.t;
        vertex.q = gs.q;
    }
    if (queued < (primitive == kPrimSprite ? 2 : 3)) return;
    // Even when nothing is drawn, the vertex moves a strip or fan on.
    if (draws) DrawQueue();
    queued = 0;
    if (primitive == kPrimTriangleStrip || primitive == kPrimTriangleFan) {
        // A strip goes on from its last two corners, a fan from its first and its last.
        if (primitive == kPrimTriangleStrip) queue[0] = queue[1];
        queue[1] = queue[2];
        queued = 2;
    }
}

// Whether whatever is drawn hides what lies behind it, and nothing else happens there.
static bool HidesAll() {
    const bool replaces = state.blend == kOpaque || state.blend == kBlendNormal;
    return state.testsDepth && state.writesDepth && state.isOpaque && replaces;
}

void GsDraw(uint32_t primitive, std::span<const GsVertex> vertices, int turn) {
    // Goes before Prepare because it may change the attributes. It also drops vertices that
    // GsAddVertex had collected.
    GsWriteRegister(kGsPRIM, primitive);
    Prepare();
    if (drawsNothing) return;
    DecodeForTriangles();
    state.turn = turn != 0 && HidesAll() ? turn : 0;
    DrawTriangles(static_cast<GsPrimitive>(primitive & 7), vertices);
    // Triangles from GsAddVertex come without a known turn, so none may be left over for them.
    state.turn = 0;
}

void GsFillVolumes(uint32_t rgba, std::span<const GsVolume> volumes, const GsVolume& around, const GsBox& box) {
    Prepare();
    // Doesn't ask drawsNothing: a test in the registers that always fails has no say here.
    if (!isWatched) return;
    GsFinishDrawing();
    rasterLoops->volumes(state, drawn, rgba, volumes.data(), static_cast<int>(volumes.size()), around, box);
}

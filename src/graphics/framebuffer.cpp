#include "graphics/framebuffer.h"

#include "graphics/render_state.h"
#include "platform/vu1.h"

static constexpr uint32_t kFill = kPrimSprite | kPrimBlend;
static constexpr uint32_t kPicture = kPrimSprite | kPrimTextured | kPrimBlend | kPrimUV;

static uint64_t ScreenVertex(int x, int y, int z = 0) {
    return GsXyzf(x + kScreenX, y + kScreenY, static_cast<uint32_t>(z));
}

// The two corners of an untextured rectangle.
static void AddBox(GsRegisterWriter& gs, const CRect<int>& r, int z = 0) {
    gs.Add(kGsXYZF2, ScreenVertex(r.x, r.y, z));
    gs.Add(kGsXYZF2, ScreenVertex(r.x + r.w, r.y + r.h, z));
}

void AddPicture(GsRegisterWriter& gs, const CRect<int>& from, const CRect<int>& to) {
    gs.Add(kGsUV, GsUv(from.x, from.y));
    gs.Add(kGsXYZF2, ScreenVertex(to.x, to.y));
    gs.Add(kGsUV, GsUv(from.x + from.w, from.y + from.h));
    gs.Add(kGsXYZF2, ScreenVertex(to.x + to.w, to.y + to.h));
}

static sceGsTex0 BufferTexture(int environment) {
    const sceGsFrame& frame = mgDBuff.draw[environment].frame;
    return {.TBP0 = frame.FBP * 32u, .TBW = frame.FBW, .PSM = frame.PSM, .TW = 10, .TH = 8};
}

void MGGetFBuffTex(sceGsTex0* out) { *out = BufferTexture(DBuffID); }

static void AddMove(GsRegisterWriter& gs, const sceGsBitbltbuf& buffers, const CRect<int>& r, int x, int y,
                    int direction) {
    gs.Add(kGsBITBLTBUF, buffers);
    gs.Add(kGsTRXPOS, sceGsTrxpos{.SSAX = static_cast<uint64_t>(r.x) & 0x7FF,
                                  .SSAY = static_cast<uint64_t>(r.y) & 0x7FF,
                                  .DSAX = static_cast<uint64_t>(x) & 0x7FF,
                                  .DSAY = static_cast<uint64_t>(y) & 0x7FF,
                                  .DIR = static_cast<uint64_t>(direction) & 3});
    gs.Add(kGsTRXREG,
           sceGsTrxreg{.RRW = static_cast<uint64_t>(r.w) & 0xFFF, .RRH = static_cast<uint64_t>(r.h) & 0xFFF});
    gs.Add(kGsTRXDIR, kLocalToLocal);
}

void MGMoveImage(const sceGsTex0* source, const CRect<int>& rectangle, const sceGsTex0* destination, int x, int y,
                 int direction) {
    GsRegisterWriter gs(GetVif1Packet());
    AddMove(gs,
            {.SBP = source->TBP0,
             .SBW = source->TBW,
             .SPSM = source->PSM,
             .DBP = destination->TBP0,
             .DBW = destination->TBW,
             .DPSM = destination->PSM},
            rectangle, x, y, direction);
    gs.Add(kGsTEXFLUSH, 0);
}

void MGStretchMoveImage(const sceGsTex0* source, const CRect<int>& from, const sceGsTex0* destination,
                        const CRect<int>& to) {
    // Half a pixel off, so that texels are taken at their centres. A frame that is drawn half a line higher takes the
    // copy lower.
    constexpr int kAdjustX = -8;
    constexpr int kAdjustY = -10;
    constexpr int kLine = 16;
    const int adjustY = mgHalfLine ? kAdjustY + kLine : kAdjustY;
    sceGsTexa opaque = mgTexa;
    opaque.TA0 = 0x80;

    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsTEXFLUSH, 0);
    gs.Add(kGsTEX0_1, *source);
    gs.Add(kGsTEX1_1, mgTEX1Env);
    gs.Add(kGsTEXA, opaque);
    gs.Add(kGsALPHA_1, kAlphaReplace);
    gs.Add(kGsFRAME_1, FrameFromTex0(*destination));
    gs.Add(kGsPRIM, kPicture);
    gs.Add(kGsRGBAQ, GsRgbaq(128, 128, 128, 128));
    AddPicture(gs, from, {to.x + kAdjustX, to.y + adjustY, to.w, to.h});
    gs.Add(kGsTEXFLUSH, 0);
    gs.Add(kGsFRAME_1, FrameFromTex0(BufferTexture(DBuffID)));
    gs.Add(kGsALPHA_1, mgAlpha);
}

void MGMoveFrameBuffImage(const sceGsTex0* destination, int, int, int) {
    // The frame that is drawn next after an even field belongs to the odd lines.
    const sceGsTex0 drawn = BufferTexture(DBuffID);
    const sceGsTex0 shown = BufferTexture(1 - DBuffID);
    const sceGsTex0& even = VSyncField ? drawn : shown;
    const sceGsTex0& odd = VSyncField ? shown : drawn;
    for (int line = 0; line < kFieldHeight; line++) {
        MGMoveImage(&even, {0, line, kFieldWidth, 1}, destination, 0, line * 2, 0);
        MGMoveImage(&odd, {0, line, kFieldWidth, 1}, destination, 0, line * 2 + 1, 0);
    }
}

void MGFillBox(const CRect<int>& rectangle, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsPRIM, kFill);
    gs.Add(kGsRGBAQ, GsRgbaq(r, g, b, a));
    AddBox(gs, rectangle);
}

// Fills the whole screen and the depth buffer behind it.
static void ClearBuffers(const sceGsAlpha& alpha, uint64_t colour, int depth) {
    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsZBUF_1, mgZBuffer);
    gs.Add(kGsALPHA_1, alpha);
    gs.Add(kGsPRIM, kFill);
    gs.Add(kGsRGBAQ, colour);
    AddBox(gs, kWholeScreen, depth);
    gs.Add(kGsALPHA_1, mgAlpha);
}

void MGClearZBuffer(int depth) { ClearBuffers(kAlphaKeep, GsRgbaq(128, 128, 128, 128), depth); }
void MGClearScreen(uint8_t r, uint8_t g, uint8_t b, uint8_t a) { ClearBuffers(kAlphaReplace, GsRgbaq(r, g, b, a), 0); }

static sceGsTex0 Shadow_WorkTex;
static sceGsTex0 Shadow_SaveFrameBuff;

void MGBeginDrawShadow(sceGsTex0 workTexture) {
    workTexture.PSM = kPSMCT24;
    Shadow_WorkTex = workTexture;
    Shadow_SaveFrameBuff = BufferTexture(DBuffID);

    // These tests hold for the whole pass.
    GsRegisterWriter gs(GetVif1Packet());
    gs.Add(kGsTEST_1, kTestNone);
    gs.Add(kGsZBUF_1, kDepthKept);
    gs.Add(kGsTEXFLUSH, 0);
    gs.Add(kGsFRAME_1, FrameFromTex0(workTexture));
    gs.Add(kGsALPHA_1, mgAlpha);
    gs.Add(kGsPRIM, kFill);
    gs.Add(kGsRGBAQ, GsRgbaq(0, 0, 0, 128));
    AddBox(gs, kWholeScreen);
}

void MGEndDrawShadow(uint8_t alpha) {
    // Black texels are transparent, all others have the given alpha. They are drawn in black: the screen loses as much
    // of its own colour.
    sceGsTexa shadow = mgTexa;
    shadow.TA0 = alpha;
    constexpr sceGsAlpha kCover{
        .A = kBlendSource, .B = kBlendDestination, .C = kBlendSourceAlpha, .D = kBlendDestination};

    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsTEXFLUSH, 0);
    gs.Add(kGsFRAME_1, FrameFromTex0(Shadow_SaveFrameBuff));
    gs.Add(kGsTEXA, shadow);
    gs.Add(kGsALPHA_1, kCover);
    gs.Add(kGsTEX1_1, kFilterNearest);
    gs.Add(kGsPRIM, kPicture);
    gs.Add(kGsRGBAQ, GsRgbaq(0, 0, 0, 128));
    gs.Add(kGsTEX0_1, Shadow_WorkTex);
    AddPicture(gs, kWholeScreen, kWholeScreen);
    gs.Add(kGsALPHA_1, mgAlpha);
}

// The matrix that moves points along the first light onto the plane through `point`. False: there is no light or no
// plane, or the light runs along it.
static bool ShadowMatrix(Matrix& out, const Vector& point, const Vector& normal) {
    const Matrix& lights = mgRenderInfo.lightDir;
    const Vector light{lights[0].x, lights[1].x, lights[2].x, 0};
    float distance = sceVu0InnerProduct(normal, point);
    // A plane through the world's origin has no equation n * x = 1: it is moved a little.
    if (distance == 0) distance = -0.1f * sceVu0InnerProduct(normal, normal);
    if (distance == 0 || sceVu0InnerProduct(normal, light) == 0) return false;
    sceVu0DropShadowMatrix(out, light, {normal.x / distance, normal.y / distance, normal.z / distance, 0});
    return true;
}

// Depth writes stay off and the tests reduced until the pass ends.
void MGDrawShadow(CFrame* frame, const Vector& point, const Vector& normal) {
    if (!frame || !ShadowMatrix(mgRenderInfo.shadowMatrix, point, normal)) return;
    MGSetGsZBUF(&kDepthKept);
    MGSetGsTEST(&kTestDepthOnly);
    sceVif1PkCall(GetVif1Packet(), Vu_shadow, 0);
    mgRenderInfo.renderMode = kRenderShadow;
    MGDraw(frame);
    mgRenderInfo.renderMode = kRenderNormal;
    sceVif1PkCall(GetVif1Packet(), Vu_prog0f, 0);
}

void MGDrawShade(CFrame* frame) {
    if (!frame) return;
    MGSetGsZBUF(&kDepthKept);
    MGSetGsTEST(&kTestDepthOnly);
    MGSetGsALPHA(&kAlphaReplace);
    mgRenderInfo.renderMode = kRenderShade;
    MGDraw(frame);
    mgRenderInfo.renderMode = kRenderNormal;
}

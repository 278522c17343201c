// The graphics layer: the display, the frame loop, and the state that all drawing shares.
//
// A frame runs: MGBeginFrame, any number of drawing calls that append to GetVif1Packet(), MGEndFrame. MGEndFrame waits
// for the vertical blank, shows the frame before and sends this one's list; data that the list refers to by address
// stays untouched until the end of the next frame (ActiveData).

#pragma once

#include <cstdint>
#include <span>

#include "platform/display.h"
#include "platform/dma.h"
#include "platform/gs_registers.h"
#include "platform/packet.h"
#include "platform/vu0.h"

struct VuSight;

// A rectangle: corner and size, in the units of whoever uses it.
template <typename T>
struct CRect {
    T x, y, w, h;
};
using RECT = CRect<int>;

struct spRGBA {
    uint8_t r, g, b, a;  // 128 is neutral
};
inline constexpr spRGBA kNeutral{128, 128, 128, 128};

enum RenderMode {
    kRenderNormal,
    kRenderShadow,  // what lies in the model's shadow
    kRenderShade,   // the model itself, in white
};

// Projection, view, lights and fog, as every model draw reads them.
struct RenderInfo {
    float projection = 0;  // screen distance
    Matrix view{};         // world to view, aspect included
    Matrix viewScreen{};
    Matrix worldScreen{};
    Matrix lightDir{};    // one light a column
    Matrix lightColor{};  // one light a row
    Vector ambient{};
    Vector screenScale{};   // projection, projection, depth scale
    Vector screenOffset{};  // 2048, 2048, depth offset
    Vector clipMin{};       // z and w: the near distance
    Vector clipMax{};       // z and w: the far distance; x and y: where primitive coordinates end
    Vector cameraPos{};
    float pitch = 0;
    float yaw = 0;
    RenderMode renderMode = kRenderNormal;
    Matrix shadowMatrix{};      // with kRenderShadow: moves points to where their shadow falls
    float darkensFrom = -1e7f;  // shadows and shades: only of meshes whose middle lies between these depths
    float darkensTo = 1e7f;
    int eyeOutside = 0;  // of the model frame being drawn: the eye can't be in its mesh
    int fogOn = 0;       // of the model frame being drawn
    float fogA = 0;      // fog = fogA + fogB / depth, between the far and the near value
    float fogB = 0;
    float fogFarValue = 0;
    float fogNearValue = 255.0f;
    uint8_t fogColor[3] = {255, 255, 255};
    int noTexture = 0;               // models are drawn without texture
    const VuSight* sight = nullptr;  // models leave out what would hide somebody; null: nothing
};

extern RenderInfo mgRenderInfo;

// Graphics memory, in blocks of 256 bytes.
inline constexpr int mgZBufferAdr = 0x1180;
inline constexpr int mgTopVRAM = 0x1A40;  // the first block for textures

// The registers' usual values. Drawing code copies one, changes a field, and puts the usual one back.
inline constexpr sceGsTex1 mgTEX1Env{.LCM = 1, .MMAG = 1, .MMIN = 1, .MTBA = 1};
inline constexpr sceGsTest mgPixelTest{.ATE = 1, .ATST = kAlphaGreaterEqual, .ZTE = 1, .ZTST = kDepthGreaterEqual};
inline constexpr sceGsZbuf mgZBuffer{.ZBP = mgZBufferAdr / 32, .PSM = kPSMZ24 & 0xF};
inline constexpr sceGsAlpha mgAlpha{
    .A = kBlendSource, .B = kBlendDestination, .C = kBlendSourceAlpha, .D = kBlendDestination};
extern sceGsTexa mgTexa;  // AEM 1; the debug text leaves its alpha in TA0

// Their usual changes.
inline constexpr sceGsTest kTestNone{.ZTE = 1, .ZTST = kDepthAlways};  // every pixel is drawn
inline constexpr sceGsTest kTestDepthOnly{.ZTE = 1, .ZTST = kDepthGreaterEqual};
inline constexpr sceGsZbuf kDepthKept{.ZBP = mgZBuffer.ZBP, .PSM = mgZBuffer.PSM, .ZMSK = 1};
inline constexpr sceGsAlpha kAlphaReplace{.A = kBlendZero, .B = kBlendZero, .C = kBlendFix, .D = kBlendSource};
inline constexpr sceGsAlpha kAlphaKeep{.A = kBlendZero, .B = kBlendZero, .C = kBlendFix, .D = kBlendDestination};
inline constexpr sceGsAlpha kAlphaAdd{
    .A = kBlendSource, .B = kBlendZero, .C = kBlendSourceAlpha, .D = kBlendDestination};
inline constexpr sceGsAlpha kAlphaSubtract{
    .A = kBlendZero, .B = kBlendSource, .C = kBlendSourceAlpha, .D = kBlendDestination};
inline constexpr uint64_t kClampBoth = 5;   // CLAMP: outside a texture its border goes on, on all sides
inline constexpr uint64_t kRepeatBoth = 0;  // or the texture begins anew
inline constexpr sceGsTex1 kFilterNearest{.LCM = 1};
inline constexpr sceGsTex1 kFilterSmooth{.LCM = 1, .MMAG = 1, .MMIN = 1};

inline constexpr Vector mgZeroVector{0, 0, 0, 0};

// Primitive coordinate of the screen's top-left pixel, in sixteenths.
inline constexpr int kScreenX = 0x6C00;
inline constexpr int kScreenY = 0x7900;

extern int DBuffID;  // 0 or 1: which buffer, list and arena this frame has
extern sceGsDBuff mgDBuff;
extern Vector mgBackColor;   // r, g, b, a
extern int mgClearBackFlag;  // 0: only the depth is cleared
extern CRect<int> mgWindowRect;
extern int VSyncField;  // 1 in even fields
extern int mgHalfLine;  // 1: the frame is drawn half a line higher, also if it comes late: still pictures don't tremble
extern int over_vsync;  // 1: the last frame took longer than a field

// Depth probes: what lies at a point of the finished frame. x counts 640 pixels, y 448 lines.
struct PickZSlot {
    int request;  // stays set until the asker clears it
    int x, y;
    int z;  // the farthest depth around the point; -1: too close to the edge
};
extern PickZSlot mgPickZBuff[16];

extern int mgCaptureFlag;  // for development tools: 1 saves the next frame in an even field (StoreImage)

void DevInit();
void MGInit();
void MGInitVif1Packet(std::span<uint32_t> area0, std::span<uint32_t> area1);
// What each vertical blank calls, beside counting. Null: nothing.
void MGInitVSyncCallBack(int (*hook)(int));
void WaitVSync(int oldCount);
void MGFlipWaitVSync(int on);

sceVif1Packet* GetVif1Packet();
void MGBeginFrame();
void MGEndFrame();
// Appends the drawing registers with which every frame starts.
void SetEnv(sceVif1Packet* packet);
extern int PolyCount;  // polygons drawn in this frame

// The bracket around register writes.
void openGiftag(sceVif1Packet* packet);
void closeGiftag(sceVif1Packet* packet);

// The same for a block of code; registers are added with Add().
class GsRegisterWriter {
public:
    explicit GsRegisterWriter(sceVif1Packet* packet) : packet(packet) { openGiftag(packet); }
    ~GsRegisterWriter() { closeGiftag(packet); }
    GsRegisterWriter(const GsRegisterWriter&) = delete;
    GsRegisterWriter& operator=(const GsRegisterWriter&) = delete;
    void Add(uint8_t gsRegister, uint64_t value) { sceVif1PkAddGsAD(packet, gsRegister, value); }

private:
    sceVif1Packet* packet;
};

// For flat pictures over whatever is there: every pixel is drawn and the depth stays as it is. At the end of the block
// the usual tests are in force again; blending is the caller's matter.
class GsFlatWriter : public GsRegisterWriter {
public:
    explicit GsFlatWriter(sceVif1Packet* packet) : GsRegisterWriter(packet) {
        Add(kGsTEST_1, kTestNone);
        Add(kGsZBUF_1, kDepthKept);
    }
    ~GsFlatWriter() {
        Add(kGsTEST_1, mgPixelTest);
        Add(kGsZBUF_1, mgZBuffer);
    }
};

// Saves the frame being ended as a picture of both fields on the development host.
void StoreImage();

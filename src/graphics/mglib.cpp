/*
 * Runs the frame loop and holds the state that drawing shares. MGInitVif1Packet() has to give the
 * two lists their memory before the first frame; MGInit() resets the state and registers the
 * callback for the vertical blank. MGBeginFrame() then opens a list, drawing code appends to it,
 * and MGEndFrame() waits, sends it and flips DBuffID, which selects buffer, list and arena
 * together. The callback's count, vcount, is what all waiting and the test for late frames rest
 * on.
 */
#include "graphics/mglib.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <vector>

#include "core/dataset.h"
#include "core/numbers.h"
#include "graphics/framebuffer.h"
#include "graphics/vecmath.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "platform/gs.h"

RenderInfo mgRenderInfo;

sceGsTexa mgTexa{.AEM = 1};

int DBuffID = 0;
sceGsDBuff mgDBuff;
Vector mgBackColor{};
int mgClearBackFlag = 1;
CRect<int> mgWindowRect{};
int VSyncField = 0;
int mgHalfLine = 0;
int over_vsync = 0;
PickZSlot mgPickZBuff[16];
int mgCaptureFlag = 0;
int PolyCount = 0;

static sceVif1Packet vifpacket[2];
static sceVif1Packet* Vif1Packet = vifpacket;
static int vcount = 0;
static int previousCount = 0;  // when the last frame ended
static int mgWaitVSync = 0;
static int (*VSyncCallBack2)(int) = nullptr;

// Buffer widths are given in units of 64 pixels.
static constexpr int kBufferWidth = kFieldWidth / 64;

// What the load meter prints, once every 61 frames: the share of a field that the frame took, and what it waited.
class LoadMeter {
public:
    void BeginFrame() { frameStart = HorizontalBlanks(); }
    void EndWork() {
        if (frame == 0) std::printf("CPU %4.1f%%,", FieldPercent(frameStart));
    }
    void BeginWait() { waitStart = HorizontalBlanks(); }
    // Added up, since MGEndFrame() waits twice in a frame.
    void EndWait() { waited += FieldPercent(waitStart); }
    void EndFrame() {
        if (frame == 0) std::printf("FREE %4.1f%%\n", waited);
        frame = (frame + 1) % 61;
        waited = 0;
    }

private:
    // 262 horizontal blanks make a field, so 131 of them are 50 percent. The unsigned difference
    // stays right when the counter wraps.
    static double FieldPercent(uint32_t start) { return (HorizontalBlanks() - start) / 262.0 * 100.0; }

    // Starting at 1 puts the first output into the 61st frame.
    int frame = 1;
    uint32_t frameStart = 0;
    uint32_t waitStart = 0;
    double waited = 0;
};
static LoadMeter loadMeter;

static void ReadField() { VSyncField = GsField() == 0; }

static int VSyncCallBack(int cause) {
    ReadField();
    // The hook runs before the count rises, so whoever sits in WaitVSync() goes on only after it.
    if (VSyncCallBack2) VSyncCallBack2(cause);
    vcount++;
    return 0;
}

void DevInit() { sceDmaReset(1); }

void MGInit() {
    DBuffID = 0;
    mgWaitVSync = 0;
    Vif1Packet = vifpacket;
    sceGsResetGraph(0, 1, 2, 1);
    sceGsSetDefDBuff(&mgDBuff, kPSMCT32, kFieldWidth, kFieldHeight, kDepthGreaterEqual, kPSMZ24, 0);
    mgWindowRect = {0, 0, kFieldWidth, kFieldHeight};
    mgBackColor = {0, 0, 0, 128};
    mgClearBackFlag = 1;
    mgRenderInfo = {};
    mgTexa = {.AEM = 1};
    // Drops the hook, so MGInitVSyncCallBack() has to come after MGInit().
    VSyncCallBack2 = nullptr;
    vcount = 0;
    previousCount = 0;
    ReadField();
    CreateSinTable();
    sceGsSyncVCallback(VSyncCallBack);
}

// The lists write into these areas from now on, so they must last as long as frames are drawn.
void MGInitVif1Packet(std::span<uint32_t> area0, std::span<uint32_t> area1) {
    sceVif1PkInit(&vifpacket[0], area0);
    sceVif1PkInit(&vifpacket[1], area1);
}

void MGInitVSyncCallBack(int (*hook)(int)) { VSyncCallBack2 = hook; }
void MGFlipWaitVSync(int on) { mgWaitVSync = on; }

// Returns at once if a blank was counted since `oldCount` was read; given the present count, it
// waits for the next one.
void WaitVSync(int oldCount) {
    while (vcount == oldCount) WaitVBlank();
}

sceVif1Packet* GetVif1Packet() { return Vif1Packet; }

void SetEnv(sceVif1Packet* packet) {
    GsRegisterWriter registers(packet);
    registers.Add(kGsTEX1_1, mgTEX1Env);
    registers.Add(kGsTEST_1, mgPixelTest);
    registers.Add(kGsZBUF_1, mgZBuffer);
    registers.Add(kGsALPHA_1, mgAlpha);
    registers.Add(kGsCLAMP_1, kClampBoth);
}

void MGBeginFrame() {
    loadMeter.BeginFrame();
    mgHalfLine = !VSyncField;
    Vif1Packet = &vifpacket[DBuffID];
    sceVif1PkReset(Vif1Packet);
    // The other arena is left alone, as the list sent last may still refer to it. What is put into
    // ActiveData thus lasts through the next frame, while WorkBuffer is emptied in every one.
    ActiveData = DBuffID ? &ActiveData0 : &ActiveData1;
    ActiveData->Clear();
    WorkBuffer.Clear();
    if (mgClearBackFlag) {
        const auto byte = [](float value) { return static_cast<uint8_t>(ToInt(value)); };
        MGClearScreen(byte(mgBackColor.x), byte(mgBackColor.y), byte(mgBackColor.z), byte(mgBackColor.w));
    } else {
        MGClearZBuffer(0);
    }
}

// The farthest depth in the 8 x 8 block around a point, as far as the block lies in the depth buffer.
static int PickZ(int x, int y) {
    if (x < 4 || x >= 637 || y < 4 || y >= 445) return -1;
    // y counts picture lines, the buffer holds half as many. At y = 100 rows 46 to 53 are read; at
    // y = 4 the block is cut to rows 0 to 5, and only the cells that were read may be compared.
    const int top = std::max(y / 2 - 4, 0);
    const int height = std::min(y / 2 + 4, kFieldHeight) - top;
    std::array<uint32_t, 64> depths;
    const auto cells = std::span(depths).first(static_cast<size_t>(8 * height));
    GsReadImage(mgZBufferAdr, kBufferWidth, kPSMZ24, x - 4, top, 8, height, std::as_writable_bytes(cells));
    // Nearer points have greater depths, so the smallest value is the farthest.
    return static_cast<int>(*std::min_element(cells.begin(), cells.end()));
}

static void ShowAndDrawWith(int half) {
    // The offset has to be in the drawing settings before the swap puts them in force.
    sceGsSetHalfOffset(&mgDBuff.draw[DBuffID], 2048, 2048, half);
    sceGsSwapDBuff(&mgDBuff, DBuffID);
}

void MGEndFrame() {
    loadMeter.EndWork();
    sceVif1PkEnd(Vif1Packet, 0);
    sceVif1PkTerminate(Vif1Packet);

    // This frame's list isn't sent yet: the depth buffer still holds the frame before, and the
    // answers belong to that one.
    for (PickZSlot& slot : mgPickZBuff) {
        if (slot.request) slot.z = PickZ(slot.x, slot.y);
    }

    loadMeter.BeginWait();
    PollVBlank();
    // Any blank counted since the last frame ended means that this one is late.
    over_vsync = vcount != previousCount;
    // The frame that overran is shown at once, unless every frame is to wait.
    WaitVSync(mgWaitVSync ? vcount : previousCount);
    previousCount = vcount;
    // StoreImage() draws the finished list itself, so it needs the list closed and DBuffID not yet
    // flipped. In an odd field the request stays for a later frame.
    if (mgCaptureFlag && VSyncField) {
        StoreImage();
        mgCaptureFlag = 0;
    }
    loadMeter.EndWait();

    // The buffer must be set before the list goes out, since the list draws into whichever one is
    // in force.
    ShowAndDrawWith(mgHalfLine);
    sceDmaSend(Vif1Packet->pBase);
    DBuffID = 1 - DBuffID;
    loadMeter.BeginWait();
    ShowDrawnBuffer(mgDBuff.disp[DBuffID]);
    loadMeter.EndWait();
    loadMeter.EndFrame();
}

// Opens three levels: the DMA tag, the direct code and the GIF tag. closeGiftag() ends the inner
// two, the innermost first.
void openGiftag(sceVif1Packet* packet) {
    sceVif1PkCnt(packet, 0);
    sceVif1PkOpenDirectCode(packet, 0);
    sceVif1PkOpenGifTag(packet, GiftagAD);
}

void closeGiftag(sceVif1Packet* packet) {
    sceVif1PkCloseGifTag(packet);
    sceVif1PkCloseDirectCode(packet);
}

static std::vector<uint32_t> DrawField(int half) {
    ShowAndDrawWith(half);
    sceDmaSend(Vif1Packet->pBase);
    std::vector<uint32_t> field(kFieldWidth * kFieldHeight);
    // FBP counts pages of 8192 bytes, the read takes blocks of 256: hence the 32.
    GsReadImage(static_cast<int>(mgDBuff.draw[DBuffID].frame.FBP) * 32, kBufferWidth, kPSMCT32, 0, 0, kFieldWidth,
                kFieldHeight, std::as_writable_bytes(std::span(field)));
    return field;
}

void StoreImage() {
    static int counter = 0;
    std::printf("%d %d %d\n", counter, DBuffID, VSyncField);
    char name[64];
    std::snprintf(name, sizeof name, "host0:capture/i%05d.tga", counter++);

    // The same list is drawn twice, half a line apart, and the two fields together give the full
    // height.
    const std::vector<uint32_t> upper = DrawField(0);
    const std::vector<uint32_t> lower = DrawField(1);

    // An uncompressed true-colour picture: blue, green, red, the bottom row first.
    std::vector<uint8_t> file(18);
    file[2] = 2;
    // Sizes are stored low byte first: a width of 640, or 0x280, becomes 0x80 and 2.
    file[12] = kFieldWidth & 0xFF;
    file[13] = kFieldWidth >> 8;
    file[14] = kPictureHeight & 0xFF;
    file[15] = kPictureHeight >> 8;
    file[16] = 24;
    file.reserve(file.size() + kFieldWidth * kPictureHeight * 3);
    for (int row = kFieldHeight - 1; row >= 0; row--) {
        // Of each pair of lines the lower field's lies further down, so it comes first: lower 1,
        // upper 1, lower 0, upper 0.
        for (const auto* field : {&lower, &upper}) {
            for (uint32_t pixel : std::span(*field).subspan(static_cast<size_t>(row * kFieldWidth), kFieldWidth)) {
                // Red is in a pixel's lowest byte, so blue is fetched from bits 16 to 23; alpha is
                // dropped.
                file.push_back(pixel >> 16 & 0xFF);
                file.push_back(pixel >> 8 & 0xFF);
                file.push_back(pixel & 0xFF);
            }
        }
    }
    if (!WriteHostFile(name, std::as_bytes(std::span(file)))) std::printf("%s can't be written\n", name);
}

/*
 * Defines the globals of the graphics library, among them GS register settings, the double buffer
 * and two DMA channel pointers, which are null at first.
 */
#include "core/mglib.h"

RenderInfo mgRenderInfo;

sceGifTag GiftagAD{.EOP = 1, .NREG = 1, .REGS = 0xE};
sceGsTex1 mgTEX1Env;
sceGsTest mgPixelTest;
sceGsZbuf mgZBuffer;
sceGsAlpha mgAlpha;
sceGsTexa mgTexa;

int DBuffID = 0;
sceGsDBuff mgDBuff;
Vector mgBackColor{};
int mgClearBackFlag = 1;
CRect<int> mgWindowRect{};
int VSyncField = 0;
int over_vsync = 0;
sceDmaChan* DmaCH1 = nullptr;
sceDmaChan* DmaCH2 = nullptr;
PickZSlot mgPickZBuff[16];

// The video output.
//
// The game draws fields of 640 x 224 into two buffers and shows them in turn. What a person sees, in the window and in
// saved pictures alike, is whole: 640 x 448, the newest field with the one before it between its lines, as far as
// nothing has moved since (field_weaver.h).

#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "platform/gs_registers.h"

inline constexpr int kFieldWidth = 640;
inline constexpr int kFieldHeight = 224;
inline constexpr int kPictureHeight = 448;

// A drawing environment: sent to the Graphics Synthesizer whole when the buffers are swapped.
struct sceGsDrawEnv1 {
    sceGsFrame frame;
    sceGsZbuf zbuf;
    sceGsXyoffset xyoffset;
    sceGsScissor scissor;
    sceGsTest test;
};

struct sceGsDispEnv {
    int base = 0;  // block where the shown buffer starts
    int bufferWidth = 10;
};

// The clear colour of a drawing environment. The console's library can clear with it at each swap.
struct sceGsClear {
    uint8_t r = 0, g = 0, b = 0, a = 0;
};

struct sceGsDBuff {
    sceGsDispEnv disp[2];
    sceGsDrawEnv1 draw[2];
    sceGsClear clear[2];
    bool clears = false;
};

void sceGsResetGraph(int mode, int interlace, int outputMode, int fieldMode);
// Colour buffers at blocks 0 and 2240, depth at 4480. Environment 0 draws the second buffer while the first is shown.
void sceGsSetDefDBuff(sceGsDBuff* buffers, int format, int width, int height, int depthTest, int depthFormat,
                      int clear);
// Shows and draws by index from now on.
void sceGsSwapDBuff(sceGsDBuff* buffers, int index);
// The primitive coordinate (x, y) becomes the buffer's centre; `half` 1 moves the picture by half a line.
void sceGsSetHalfOffset(sceGsDrawEnv1* draw, int centreX, int centreY, int half);

// The picture shown last, 640 x 448, r in the low byte.
std::span<const uint32_t> ShownPicture();
// Who puts the picture on a screen: called each time that another buffer is shown, at once or when the next blank is
// due.
void SetPictureTask(void (*task)(bool atNextBlank));
// Shows a buffer that has just been drawn, at the next blank. The swap then doesn't show it again.
void ShowDrawnBuffer(const sceGsDispEnv& drawn);

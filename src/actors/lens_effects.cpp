#include "actors/lens_effects.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

namespace {

// A narrowed copy of the frame, drawn back in cells of 8 texels. Every other corner lies a bit deeper, so that the
// border of the blurred part is ragged and doesn't show as a line.
struct BlurLevel {
    int cellWidth, cellHeight;  // pixels
    int firstTexel;
};
constexpr BlurLevel kHalf{16, 32, 0}, kQuarter{32, 16, kFieldWidth / 2};
constexpr int kColumns = kFieldWidth / kQuarter.cellWidth + 1, kRows = kFieldHeight / kQuarter.cellHeight + 1;

float shimmer[kColumns][kRows];  // sixteenths of a pixel

}  // namespace

static uint32_t DepthAt(float distance) {
    Vector v;
    sceVu0ApplyMatrix(v, mgRenderInfo.viewScreen, {0, 0, distance, 1});
    return static_cast<uint32_t>(std::clamp(ToInt(SafeDivide(v.z, v.w)), 0, 0xFFFFFF));
}

static void DrawBlur(GsRegisterWriter& gs, const BlurLevel& level, float distance, float ragged, int alpha,
                     bool shimmers) {
    const uint32_t depth[2] = {DepthAt(distance), DepthAt(distance + ragged)};
    gs.Add(kGsRGBAQ, GsRgbaq(128, 128, 128, static_cast<uint8_t>(std::clamp(alpha, 0, 128))));
    for (int y = 0, row = 0; y < kFieldHeight; y += level.cellHeight, row++) {
        gs.Add(kGsPRIM, kPrimTriangleStrip | kPrimGouraud | kPrimTextured | kPrimBlend | kPrimUV);
        for (int x = 0, column = 0; x <= kFieldWidth; x += level.cellWidth, column++) {
            for (int lower = 0; lower < 2; lower++) {
                const int line = y + lower * level.cellHeight;
                const int shift = shimmers ? ToInt(shimmer[column][row + lower]) : 0;
                // Not the outermost texels: they are mixed with what lies beside the copy.
                const int u = std::clamp(column * 8 * 16, 16, kFieldWidth * 16 * 8 / level.cellWidth - 16);
                const int v = std::clamp(line * 16, 24, kFieldHeight * 16 - 24);
                gs.Add(kGsUV, GsUv(level.firstTexel * 16 + u, v));
                gs.Add(kGsXYZF2, GsXyzf(kScreenX + x * 16 - shift, kScreenY + line * 16, depth[column & 1]));
            }
        }
    }
}

void DepthOfField(const float (&distance)[2], int levels, int alpha, int jitter) {
    const CTexture* const image = TexManager.GetTexture("frame_image", -1);
    if (!image) return;
    sceGsTex0 copy = image->tex0;
    copy.TW = 9;  // room for both copies
    copy.TH = 8;  // of one field
    // At half the width, and beside it at a quarter.
    sceGsTex0 frame;
    MGGetFBuffTex(&frame);
    frame.PSM = kPSMCT24;
    constexpr CRect<int> kHalfFrame{0, 0, kWholeScreen.w / 2, kWholeScreen.h};
    MGStretchMoveImage(&frame, kWholeScreen, &copy, kHalfFrame);
    MGStretchMoveImage(&copy, kHalfFrame, &copy, {kHalfFrame.w, 0, kHalfFrame.w / 2, kHalfFrame.h});

    const bool shimmers = levels >= 2 && jitter > 0;
    if (shimmers) {
        const auto most = static_cast<float>(jitter);
        for (auto& column : shimmer) {
            for (float& shift : column) shift = std::clamp(shift + 0.2f * most * (rnd() - 0.5f), 0.0f, most);
        }
    }
    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsTEXFLUSH, 0);
    gs.Add(kGsTEX1_1, kFilterSmooth);
    gs.Add(kGsTEX0_1, copy);
    gs.Add(kGsTEST_1, kTestDepthOnly);
    DrawBlur(gs, kHalf, distance[0], 30, alpha, false);
    if (levels >= 2) DrawBlur(gs, kQuarter, distance[1], 20, shimmers ? 128 : alpha, shimmers);
    gs.Add(kGsTEXFLUSH, 0);
}

void LensFlare(const CTexture* texture, const Vector& light, uint8_t r, uint8_t g, uint8_t b, float share) {
    // Along the line from the light through the middle of the screen: how far, and how large.
    static constexpr struct {
        float way, size;
    } kFlares[] = {{0.1f, 0.1f}, {0.2f, 0.2f}, {0.4f, 1.0f}, {0.5f, 0.3f},
                   {0.8f, 2.0f}, {0.9f, 0.5f}, {1.0f, 3.8f}, {1.3f, 0.5f}};
    constexpr int kMiddleX = kFieldWidth / 2, kMiddleY = kPictureHeight / 2;
    ScreenPoint sun;
    if (!texture || !MGRotTransPers2D(sun, {light.x, light.y, light.z, 1}, 0)) return;
    if (sun.x < 0 || sun.x >= kFieldWidth || sun.y < 0 || sun.y >= kPictureHeight) return;

    setbilinear(1);
    for (const auto& [way, size] : kFlares) {
        const int side = ToInt(64 * size);
        const int x = sun.x + ToInt(static_cast<float>(kMiddleX - sun.x) * way) - side / 2;
        const int y = sun.y + ToInt(static_cast<float>(kMiddleY - sun.y) * way) - side / 2;
        set2DSprite(GetVif1Packet(), texture, {x, y, side, side}, {0, 0, 64, 64}, static_cast<uint8_t>(128 * share));
    }
    // The nearer the light is to the middle, the more it dazzles.
    const int fromSides = kMiddleX - std::abs(kMiddleX - sun.x), fromEnds = kMiddleY - std::abs(kMiddleY - sun.y);
    const int dazzle = ToInt(static_cast<float>((fromSides + fromEnds) / 2) / 2.7f);
    MGFillBox(kWholeScreen, r, g, b, static_cast<uint8_t>(share * static_cast<float>(std::min(dazzle, 100))));
}

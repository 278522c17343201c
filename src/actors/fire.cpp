#include "actors/fire.h"

#include <algorithm>
#include <cmath>

#include "actors/billboard.h"
#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

static constexpr int kFlameSize = 128;  // the flame's picture
static constexpr int kShapeSize = 64;   // its shapes
static constexpr CRect<int> kGlowPicture{0, 0, 64, 64};
static constexpr CRect<int> kFlamePicture{2, 2, kFlameSize - 4, kFlameSize - 4};
static constexpr uint64_t kNeutralWord = GsRgbaq(128, 128, 128, 128);

static constexpr uint32_t kCopy = kPrimSprite | kPrimTextured | kPrimUV;

static constexpr int kWaves = 8;  // entries that the haze goes through
static float waveAnimeCnt[32] = {0, 0.28f, 0.4f, 0.28f, 0, -0.28f, -0.4f, -0.28f};

void initBlendCnt(int n, float amplitude) {
    const int count = std::min<int>(n, std::size(waveAnimeCnt));
    for (int i = 0; i < count; i++) {
        waveAnimeCnt[i] = amplitude * std::sin(2 * kPi * static_cast<float>(i) / static_cast<float>(count));
    }
}

static CRect<int> Sixteenths(const CRect<int>& r) { return {r.x * 16, r.y * 16, r.w * 16, r.h * 16}; }

// Lets a block draw into a texture, over whatever is there; then the frame is drawn again.
class TextureWriter : public GsFlatWriter {
public:
    explicit TextureWriter(const CTexture& target) : GsFlatWriter(GetVif1Packet()) {
        Add(kGsTEXFLUSH, 0);
        Add(kGsTEX1_1, kFilterSmooth);
        Add(kGsFRAME_1, FrameFromTex0(target.tex0));
        Add(kGsRGBAQ, kNeutralWord);
    }
    ~TextureWriter() {
        sceGsTex0 frame;
        MGGetFBuffTex(&frame);
        Add(kGsFRAME_1, FrameFromTex0(frame));
        Add(kGsALPHA_1, mgAlpha);
        Add(kGsTEXFLUSH, 0);
    }
};

// The flame.

void CFireOmni::FireStep() {
    cell -= 0.4f;
    if (cell <= 0) cell = 14.8f;
    bandRow += 1;
    if (bandRow >= kFlameSize) bandRow = 0;
    seed = static_cast<uint16_t>(ToInt(60000 * rnd()));
}

void CFireOmni::SetTexture(const CTexture* glow, const CTexture* flame) {
    glowTexture = glow;
    flameTexture = flame;
}

void CFireOmni::FireCreate() {
    const CTexture* shapes = TexManager.GetTexture("d01e02", -1);
    const CTexture* embers = TexManager.GetTexture("d01e03", -1);
    const CTexture* target = TexManager.GetTexture("blender", -1);
    if (!shapes || !embers || !target) return;
    TextureWriter gs(*target);

    // Embers rise through the whole picture, at half their height. Whatever else used this memory is painted over.
    constexpr int kBand = kFlameSize / 2;
    gs.Add(kGsPRIM, kPrimSprite);
    AddPicture(gs, {}, Sixteenths({0, 0, kFlameSize, kFlameSize}));
    gs.Add(kGsPRIM, kCopy | kPrimBlend);
    gs.Add(kGsTEX0_1, embers->tex0);
    for (int row = -(ToInt(bandRow) % kBand); row < kFlameSize; row += kBand) {
        const int top = std::max(row, 0), bottom = std::min(row + kBand, kFlameSize);
        AddPicture(gs, Sixteenths({0, (top - row) * 2, kFlameSize, (bottom - top) * 2}),
                   Sixteenths({0, top, kFlameSize, bottom - top}));
    }

    // The shape's opacity says how much of them is left, and becomes the flame's.
    constexpr sceGsAlpha kKeepAShare{
        .A = kBlendDestination, .B = kBlendZero, .C = kBlendSourceAlpha, .D = kBlendSource};
    // Pictures with 8-bit colours hold the shapes in rows of four, others in a column.
    const int shape = ToInt(cell), columns = shapes->bytesPerPixel == 1 ? 4 : 1;
    gs.Add(kGsALPHA_1, kKeepAShare);
    gs.Add(kGsTEX0_1, shapes->tex0);
    AddPicture(gs, Sixteenths({shape % columns * kShapeSize, shape / columns * kShapeSize, kShapeSize, kShapeSize}),
               Sixteenths({0, 0, kFlameSize, kFlameSize}));
}

// Near the eye a light is too large to be drawn. It fades before that, or the whole picture would flash as it passes.
static spRGBA ColourOf(const Billboard& light) {
    constexpr int kRange = 4096 * 16, kFades = 1024 * 16;
    const auto& [first, last] = light.corner;
    const int room = std::min({first.x, first.y, kRange - last.x, kRange - last.y});
    return {128, 128, 128, static_cast<uint8_t>(std::min(128 * room / kFades, 128))};
}

void CFireOmni::DrawFire(const CCamera& camera, float scale, int passes, float toward) {
    const CTexture* glow = glowTexture ? glowTexture : TexManager.GetTexture("lightling", -1);
    const CTexture* flame = flameTexture ? flameTexture : TexManager.GetTexture("blender", -1);
    const SpriteBlending blending(kAlphaAdd);
    const Vector heart{position.x, position.y + 4.6f, position.z, 1};
    if (passes & kFireFlame) {
        Billboard sprite;
        if (sprite.Place(heart, 18 * scale, 9 * scale, true)) {
            const spRGBA colour = ColourOf(sprite);
            sprite.Draw(glow, kGlowPicture, colour);
            sprite.Draw(flame, kFlamePicture, colour);
        }
    }
    if (passes & kFireGlow) DrawGlow(glow, heart, camera, scale, toward);
}

void CFireOmni::DrawGlow(const CTexture* glow, const Vector& heart, const CCamera& camera, float scale, float toward) {
    GameSrand(seed);
    if (++glowCounter >= 5) {
        glowCounter = 0;
        flickerX = 1 + 0.1f * rnd();
        flickerY = 1 + 0.1f * rnd();
    }
    constexpr float kLargest = 1.1f;  // whatever its size just now, or it would come and go with each flicker
    Billboard sprite;
    if (!sprite.Place(heart, 45 * kLargest * scale, 22.5f * kLargest * scale, true)) return;
    const spRGBA colour = ColourOf(sprite);
    sprite.Place(heart, 45 * flickerX * scale, 22.5f * flickerY * scale, true);

    Vector direction, nearer;
    camera.GetDir(direction);
    sceVu0Normalize(direction, direction);
    Lanes(nearer) = Lanes(heart) - Lanes(direction) * toward;
    Billboard front;
    if (front.Place(nearer, 45 * scale, 22.5f * scale)) sprite.corner[0].z = sprite.corner[1].z = front.corner[0].z;
    sprite.Draw(glow, kGlowPicture, colour);
}

// The haze.

void CFireOmni::RasterStep() {
    hazePhase += 2 * rnd();
    if (hazePhase >= kWaves) hazePhase = 0;
}

// A copy of the same size takes texels at their centres. Every second field is drawn half a line higher, and its pixels
// lie there already.
static CRect<int> AtCentres(const CRect<int>& from) {
    return {from.x + 8, from.y + (mgHalfLine ? 0 : 8), from.w, from.h};
}

// Copies a piece of the frame in strips that are moved sideways, and gives it the soft edge of `mask`.
static void CopyWavering(const CTexture& target, const CRect<int>& source, const CTexture& mask, float depth,
                         float phase) {
    constexpr int kStripRows = 2;
    constexpr float kMostNearness = 1;  // closer to the eye it would tear what lies behind it
    constexpr int kLastTexel = (kFieldWidth - 1) * 16;
    sceGsTex0 frame;
    MGGetFBuffTex(&frame);

    TextureWriter gs(target);
    gs.Add(kGsTEX0_1, frame);
    gs.Add(kGsPRIM, kCopy);
    const float nearness = std::min(depth / 10000, kMostNearness);
    float strength = 0;
    for (int strip = 0; strip * kStripRows < source.h; strip++) {
        if (strip > 0 && strip % kWaves == 0) strength = 1.3f * rnd();
        const float wave = waveAnimeCnt[(strip + ToInt(phase)) % kWaves];
        const int shift = ToInt(16 * nearness * strength * wave);
        const int left = std::max(source.x * 16 + shift, 0);
        const int right = std::min((source.x + source.w) * 16 + shift, kLastTexel);
        const int row = strip * kStripRows;
        AddPicture(gs, AtCentres({left, (source.y + row) * 16, right - left, kStripRows * 16}),
                   Sixteenths({0, row, source.w, kStripRows}));
    }
    gs.Add(kGsTEXFLUSH, 0);
    gs.Add(kGsTEX0_1, mask.tex0);
    gs.Add(kGsALPHA_1, kAlphaKeep);
    gs.Add(kGsPRIM, kCopy | kPrimBlend);
    AddPicture(gs, Sixteenths({0, 0, 64, 64}), Sixteenths({0, 0, source.w, source.h}));
}

void CFireOmni::DrawRaster() {
    const CTexture* target = TexManager.GetTexture("blender", -1);
    const CTexture* mask = TexManager.GetTexture("alpha01", -1);
    if (!target || !mask) return;
    Billboard box;
    if (!box.Place({position.x, position.y + 3, position.z, 1}, 15, 16)) return;

    // The upper half of the box, in columns and lines of the frame, as far as it is on the screen.
    const auto& [first, last] = box.corner;
    int left = (first.x - kScreenX) >> 4, right = left + ((last.x - first.x) >> 4);
    int top = (first.y - kScreenY) >> 4, bottom = top + ((last.y - first.y) >> 5);
    if (right >= kFieldWidth) right = kFieldWidth - 1;
    left = std::max(left, 0);
    top = std::max(top, 0);
    bottom = std::min(bottom, kFieldHeight);
    const CRect<int> piece{left, top, right - left, bottom - top};
    if (piece.w <= 0 || piece.h <= 0) return;
    CopyWavering(*target, piece, *mask, static_cast<float>(first.z >> 4), hazePhase);

    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsTEX0_1, target->tex0);
    gs.Add(kGsRGBAQ, kNeutralWord);
    gs.Add(kGsPRIM, kCopy | kPrimBlend);
    AddPicture(gs, AtCentres(Sixteenths({0, 0, piece.w, piece.h})), Sixteenths(piece));
}

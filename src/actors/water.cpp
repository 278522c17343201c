/*
 * Moves a grid of heights as a wave and writes it as triangle strips for the vector unit.
 * SetSize() has to come before the rest, as it takes the memory for both height buffers and the
 * stream. Shake() adds to the current heights, Hamon() works out the next ones from the last two
 * states, and DrawVu1() writes the stream anew from them. WriteStream() serves twice: without room
 * it only measures.
 */
#include "actors/water.h"

#include <algorithm>

#include "core/dataset.h"
#include "core/numbers.h"
#include "graphics/collision_types.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "graphics/vu_stream.h"

static constexpr int kStripColumns = 27;     // what fits the vector unit's buffer
static constexpr float kHighestWave = 1e5f;  // waves that run too fast build up: so far and no further

// The picture's middle: what a point of still water shows is moved by nothing.
static constexpr float kStillU = kFieldWidth / 2, kStillV = kFieldHeight / 2;

// So many positions, colours and texels follow.
static void PutBatchInfo(VuStream& stream, int vertices) {
    constexpr uint64_t kRegisters = 0x413;  // UV, RGBAQ, XYZF2
    const auto count = static_cast<uint32_t>(vertices);
    stream.PutObject(sceGifTag{.NLOOP = count & 0x7FFF,
                               .EOP = 1,
                               .PRE = 1,
                               .PRIM = kPrimTriangleStrip | kPrimGouraud | kPrimTextured | kPrimFog | kPrimUV,
                               .NREG = 3,
                               .REGS = kRegisters});
    stream.Put(count, 0, 0, 0);
}

void CWater::SetVertex(const Vector& c0, const Vector& c1, const Vector& c2, const Vector& c3) {
    corner[0] = c0;
    corner[1] = c1;
    corner[2] = c2;
    corner[3] = c3;
}

void CWater::SetParam(float newSpeed, float newDamping, float newHeightScale, float newTextureScale) {
    waveSpeed = newSpeed;
    damping = newDamping;
    heightScale = newHeightScale;
    textureScale = newTextureScale;
}

void CWater::SetSize(int newW, int newH, CDataAlloc2* arena) {
    // Each call takes new memory; none is given back here.
    if (!arena) arena = &WaterData;
    w = std::clamp(newW, kMinSide, kMaxSide);
    h = std::clamp(newH, kMinSide, kMaxSide);
    // One more than the points, so that the last one has a next one too.
    const int points = w * h + 1;
    for (std::span<float>* buffer : {&heights, &oldHeights}) {
        // The arena counts in units of four floats: 16 by 16 points and the extra one are 257
        // floats, so 65 units.
        auto* first = reinterpret_cast<float*>(arena->Alloc((points + 3) / 4));
        *buffer = {first, static_cast<size_t>(points)};
        std::ranges::fill(*buffer, 0.0f);
    }
    // Measures only. The size depends on w and h alone, so the room fits every later frame. The
    // texture \"work\" must already exist, as WriteStream() reads it here too.
    const int units = WriteStream({}, mgRenderInfo);
    visual.vuData = {arena->Alloc64(units), static_cast<size_t>(units) * kUnitSize};
}

void CWater::Shake(int x, int y, float power) {
    // A grid this narrow has no point inside its border.
    if (w < 3 || h < 3) return;
    // In a grid 16 wide, 18 comes round to 2, while 16 comes round to 0 and is moved to 1. The
    // border must not be hit: Hamon() never changes it, so a height there would stay.
    const int i = std::clamp(x % w, 1, w - 2);
    const int j = std::clamp(y % h, 1, h - 2);
    heights[static_cast<size_t>(i * h + j)] += power;
}

void CWater::Hamon() {
    // After the swap `heights` holds the state before last, which the loop overwrites point by
    // point.
    std::swap(heights, oldHeights);
    const float neighbours = waveSpeed * waveSpeed;
    // The weights add up to 1, so level water stays level. With speed 0.1 and damping 0.015 they
    // are 0.01 for each of four neighbours, 1.945 and -0.985. A lone point shaken to 1 on still
    // water thus goes to 1.945, and its neighbours to 0.01.
    const float own = 2 - 4 * neighbours - damping;
    const float before = damping - 1;
    // Leaves out the border, which stays 0 and gives each inner point its four neighbours.
    for (int i = 1; i + 1 < w; i++) {
        const float* now = &oldHeights[static_cast<size_t>(i * h)];
        float* next = &heights[static_cast<size_t>(i * h)];  // holds the heights before
        for (int j = 1; j + 1 < h; j++) {
            const float height =
                neighbours * (now[j - h] + now[j + h] + now[j - 1] + now[j + 1]) + own * now[j] + before * next[j];
            next[j] = std::max(-kHighestWave, std::min(kHighestWave, height));
        }
    }
}

int CWater::CheckClip() {
    Vector place[4];
    // Takes the corners at rest height; waves above it don't count. Corner 3 is used only here, as
    // the grid itself is spanned by corners 0, 1 and 2.
    for (int i = 0; i < 4; i++) frame.GetWorldPosition(place[i], {corner[i].x, 0, corner[i].z, 1});
    CBoxVu0 box;
    VectorMaxMin(box.max, box.min, place[0], place[1], place[2], place[3]);
    return MGClipBox(box);
}

int CWater::DrawVu1(RenderInfo* ri, sceVif1Packet* packet) {
    if (visual.vuData.empty() || CheckClip()) return 0;
    // Positions in the stream are already turned to the screen, so it has to be written again for
    // each view.
    WriteStream(visual.vuData, *ri);
    // Changes the caller's record, and isn't put back here.
    ri->fogOn = 0;
    Matrix place;
    frame.GetLWMatrix(place);
    visual.DrawVu1(packet, place, ri, kProgramWater);
    return 1;
}

// Strips between neighbouring rows. Returns the size in units, whether there is room or not.
int CWater::WriteStream(Bytes room, const RenderInfo& ri) {
    struct Row {
        Vector position[kMaxSide];  // on the screen, before the division
        Vector texel[kMaxSide];
    };
    Matrix toScreen;
    frame.GetLWMatrix(toScreen);
    sceVu0MulMatrix(toScreen, ri.worldScreen, toScreen);
    const auto direction = [&](const Vector& end, int steps) {
        const auto parts = static_cast<float>(steps);
        Vector step;
        // The last component is 0, so the step is turned and scaled but not shifted. SetSize()
        // keeps both sides at 2 or more, so `parts` is never 0.
        sceVu0ApplyMatrix(step, toScreen, {(end.x - corner[0].x) / parts, 0, (end.z - corner[0].z) / parts, 0});
        return Lanes(step);
    };
    const VectorLanes stepI = direction(corner[1], w - 1), stepJ = direction(corner[2], h - 1);
    // The matrix row for the y axis: adding it times a height equals transforming the raised
    // point, without a matrix product for each one.
    const VectorLanes up = Lanes(toScreen[1]) * heightScale;
    Vector start;
    sceVu0ApplyMatrix(start, toScreen, {corner[0].x, 0, corner[0].z, 1});

    const auto fill = [&](Row& row, int i) {
        const float* height = &heights[static_cast<size_t>(i * h)];
        // The first row has none before it and is compared with itself, which gives no slope.
        const float* rowBefore = i > 0 ? height - h : height;
        VectorLanes place = Lanes(start) + stepI * static_cast<float>(i);
        for (int j = 0; j < h; j++) {
            Lanes(row.position[j]) = place + up * height[j];
            // With a textureScale of 10, a height of 0.5 in the row before and 0.2 here, u moves
            // by 3. At the end of a row, j + 1 is the next row's first point, or the extra float
            // after the last row; these are 0 like the border, so v stays still.
            row.texel[j] = {kStillU + textureScale * (rowBefore[j] - height[j]),
                            kStillV + textureScale * (height[j] - height[j + 1]), 0, 0};
            place += stepJ;
        }
    };

    sceGsTex0 picture = TexManager.GetTexture(TexManager.GetTextureHandle("work", -1))->tex0;
    picture.TCC = 0;  // as opaque as the water's colour
    const Vector tint{static_cast<float>(colour.r), static_cast<float>(colour.g), static_cast<float>(colour.b),
                      static_cast<float>(colour.a)};
    VuStream stream(room);
    stream.SetTEX0(picture, 0);
    Row rows[2];
    fill(rows[0], 0);
    for (int i = 0; i + 1 < w; i++) {
        // The two rows take turns: the right one of this pass is the left one of the next, so each
        // row is worked out once.
        const Row& left = rows[i % 2];
        Row& right = rows[1 - i % 2];
        fill(right, i + 1);
        // Neighbouring strips share a column, so no gap opens. With h = 64 they cover 0 to 26, 26
        // to 52 and 52 to 63; with h = 27 the first is enough, as a single column makes no
        // triangle.
        for (int first = 0; first + 1 < h; first += kStripColumns - 1) {
            const int end = std::min(first + kStripColumns, h);
            const int count = 2 * (end - first);
            stream.BeginBatch();
            PutBatchInfo(stream, count);
            for (int j = first; j < end; j++) {
                stream.PutObject(left.position[j]);
                stream.PutObject(right.position[j]);
            }
            for (int j = 0; j < count; j++) stream.PutObject(tint);
            for (int j = first; j < end; j++) {
                stream.PutObject(left.texel[j]);
                stream.PutObject(right.texel[j]);
            }
            stream.EndBatch(i == 0 && first == 0 ? kStartMesh : kStartNext);
        }
    }
    // Holds back what follows until the vector unit has finished the last batch. The zeros fill up
    // the unit.
    stream.Put(VifCode(kVifFlush, 0), 0, 0, 0);
    return stream.Units();
}

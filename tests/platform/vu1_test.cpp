/*
 * Draws small models through the emulated vector unit and compares the outcome with a separate
 * reckoning in plain C++. Some tests put Record in place of the triangle loop and look at the
 * vertices that would be drawn; others let the rasterizer run and read pixels back. The fixture
 * prepares the global render state, so light, camera and rasterLoops must be set before Frame runs
 * the drawing calls. The list of recorded vertices is shared and only grows, so it is cleared
 * before each run that is looked at.
 */
#include "platform/vu1.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "disc/model_writer.h"
#include "graphics/camera.h"
#include "graphics/drawing.h"
#include "graphics/framebuffer.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"
#include "graphics/vu_stream.h"
#include "platform/raster.h"
#include "platform/vif.h"

namespace {

constexpr float kNear = 10, kFar = 3000, kScreen = 400;

std::vector<GsVertex> recorded;
void Record(const RasterState&, DrawnArea&, GsPrimitive, const GsVertex* vertices, int count) {
    recorded.insert(recorded.end(), vertices, vertices + count);
}

// The plain loops come first, so their result is the reference for the rest. The others are added
// only after asking the processor, because an instruction it doesn't know would end the test
// program.
std::vector<const RasterLoops*> AllLoops() {
    std::vector<const RasterLoops*> loops = {&kRasterPlain};
    if (__builtin_cpu_supports("avx2")) loops.push_back(&kRasterAvx2);
    if (__builtin_cpu_supports("x86-64-v4")) loops.push_back(&kRasterAvx512);
    return loops;
}

CFrameVu1* Load(const ModelMesh& mesh, int flags = 0) {
    return LoadMDSFile(MakeModel({{.name = "root", .mesh = mesh}}), VisualData, flags);
}

class VectorUnit : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        BufferAllClear();
        MGSetRenderInfo(kScreen, kNear, kFar);
        // The same fog value at both ends keeps distance out of the colours, so that a pixel can
        // be compared with an exact number.
        MGSetFogParm(kNear, kFar, 0, 0, 0, 255, 255);
        Light({0, 1, 0, 0});
        mgRenderInfo.noTexture = 1;
    }
    void TearDown() override { mgRenderInfo.noTexture = 0; }

    void Light(const Vector& direction) {
        Matrix directions{}, colours{};
        // The direction fills the x column, one component to a row, so a normal times this matrix
        // has its dot product with the light in x. All light colours stay zero, which leaves the
        // ambient 10 as the only brightness.
        for (int i = 0; i < 3; i++) directions[i].x = direction[i];
        MGSetPLight(directions, colours);
        MGSetAmbient({10, 10, 10, 128});
    }

    void Look(const Vector& eye, const Vector& at, float roll = 0) {
        CCamera camera(1);
        camera.SetPos(eye);
        camera.SetRef(at);
        camera.SetRoll(roll);
        Matrix view;
        camera.GetCameraMatrix(view);
        MGSetViewMatrix(view, eye);
        sceVu0InversMatrix(toWorld, mgRenderInfo.view);
    }

    // The point of the floor (y = 0) that a pixel of the last frame shows. False: none within reach.
    bool FloorAt(float x, float y, Vector& point) const {
        // The offset counts sixteenths of a pixel. The buffers have been switched since the last
        // frame was drawn, so its offset is in the entry that isn't current.
        const float line = y + static_cast<float>(mgDBuff.draw[1 - DBuffID].xyoffset.OFY) / 16;
        Vector direction;
        sceVu0ApplyMatrix(direction, toWorld, {(x - 320) / kScreen, (line - 2048) / kScreen, 1, 0});
        // With the eye at height 30 and a direction that falls by 0.1 per unit, the floor is met
        // at depth 300. The direction has z = 1 in view space, so this is a depth along the view
        // axis and can be compared with kNear and kFar.
        const float depth = -toWorld[3].y / direction.y;
        // Written as a negation so that a NaN is refused as well, which an eye at floor height
        // with a level direction gives.
        if (!(depth > kNear && depth < kFar)) return false;
        for (int i = 0; i < 3; i++) point[i] = toWorld[3][i] + direction[i] * depth;
        return true;
    }

    // What `isInside` says about a pixel; 2 near an edge, where its neighbours differ.
    template <typename IsInside>
    int Expect(int x, int y, IsInside isInside) const {
        const int result = isInside(static_cast<float>(x), static_cast<float>(y));
        // Rounding may decide an edge pixel either way, so callers leave out those that give 2.
        // The predicate runs up to five times, and whatever it stores outside itself belongs to
        // the last pixel asked about, not to x and y.
        for (const auto& [right, down] : {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}}) {
            if (isInside(static_cast<float>(x + right), static_cast<float>(y + down)) != result) return 2;
        }
        return result;
    }

    Matrix toWorld{};  // from view space
};

// Uneven squares from -4000 to 4000, of two triangles each.
ModelMesh Floor() {
    constexpr int kCells = 12;
    ModelMesh mesh;
    mesh.normals = {{0, 1, 0, 0}};
    mesh.materials = {{"stone"}};
    mesh.groups = {{false, 0, {}}};
    for (int x = 0; x <= kCells; x++) {
        for (int z = 0; z <= kCells; z++) {
            // For i = 0, 6, 7 and 12 the cube root gives -4000, 0, about 2201 and 4000, so the
            // cells in the middle, where the cameras stand, are the largest. The j % 3 shifts
            // points by up to 2, which keeps the grid lines from being straight.
            const auto place = [](int i, int j) {
                return 4000.0f * std::cbrt(static_cast<float>(i) / 6 - 1) + static_cast<float>(j % 3);
            };
            mesh.positions.push_back({place(x, z), 0, place(z, x), 1});
        }
    }
    for (int x = 0; x < kCells; x++) {
        for (int z = 0; z < kCells; z++) {
            const int a = x * (kCells + 1) + z, b = a + 1, c = a + kCells + 1, d = c + 1;
            for (int i : {a, b, c, c, b, d}) mesh.groups[0].corners.push_back({i, 0, 0, 0});
        }
    }
    return mesh;
}

// A closed box from -1 to 1, seen from outside.
ModelMesh Box() {
    ModelMesh mesh;
    mesh.normals = {{0, 1, 0, 0}};
    mesh.groups = {{false, -1, {}}};
    for (int i = 0; i < 8; i++) {
        // The bits of the index pick the signs, bit 0 for x, bit 1 for y and bit 2 for z: corner 6
        // is (-1, 1, 1).
        const auto side = [&](int bit) { return i & bit ? 1.0f : -1.0f; };
        mesh.positions.push_back({side(1), side(2), side(4), 1});
    }
    // In each side the cross product of the first two edges points out of the box. Listing one in
    // the other direction would turn that side inside out.
    constexpr int kSides[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};
    for (const auto& side : kSides) {
        for (int corner : {0, 1, 2, 0, 2, 3}) mesh.groups[0].corners.push_back({side[corner], 0, 0, 0});
    }
    return mesh;
}

}  // namespace

TEST_F(VectorUnit, VerticesLandAndShineAsTheGameReckons) {
    constexpr int kCount = 47;
    uint32_t random = 1;
    const auto between = [&](float from, float to) {
        // The fixed seed gives the same mesh on each run. Only the upper 24 bits are used, which a
        // float holds exactly: the first draw is 3967065 / 2^24 = 0.236, so between(-1, 1) starts
        // with about -0.527.
        random = random * 1664525 + 1013904223;
        return from + (to - from) * static_cast<float>(random >> 8) / (1 << 24);
    };
    ModelMesh mesh;
    mesh.materials = {{"skin", {0.9f, 0.6f, 1.5f, 0.5f}}};
    mesh.groups = {{true, 0, {}}};
    for (int i = 0; i < kCount; i++) {
        Vector normal;
        sceVu0Normalize(normal, {between(-1, 1), between(-1, 1), between(-1, 1), 0});
        mesh.positions.push_back({between(-30, 30), between(-30, 30), between(-30, 30), 1});
        mesh.normals.push_back(normal);
        mesh.texCoords.push_back({between(-2, 2), between(-2, 2), 1, 0});
        mesh.groups[0].corners.push_back({i, i, i, i});
    }
    Look({40, 60, -150, 1}, {0, 0, 0, 1});
    MGSetPLight({{{0.6f, -0.7f, 0, 0}, {0.8f, 0.3f, 0.1f, 0}, {0, 0.64f, -0.99f, 0}, {}}},
                {{{180, 150, 90, 0}, {30, 40, 90, 0}, {50, 0, 20, 0}, {}}});
    MGSetAmbient({40, 50, 60, 128});
    MGSetFogParm(100, 250, 0, 0, 0, 40, 230);

    for (const bool isColoured : {false, true}) {
        for (int i = 0; i < kCount && isColoured; i++) {
            mesh.colors.push_back({between(0, 2), between(0, 1), 1, between(0, 1)});
        }
        CFrameVu1* frame = Load(mesh);
        frame->SetScale(1.5f, 1.5f, 1.5f);
        frame->SetRotation(0.3f, 1.2f, -0.4f);
        frame->SetPosition(5, -8, 12);
        Matrix world;
        frame->GetLWMatrix(world);

        std::vector<GsVertex> first;
        for (const RasterLoops* loops : AllLoops()) {
            // Only the triangles entry is replaced, the rest of the set stays in use. The copy
            // lives for one round of the loop, so rasterLoops has to point back to the lasting set
            // before the round ends.
            RasterLoops recorder = *loops;
            recorder.triangles = Record;
            rasterLoops = &recorder;
            recorded.clear();
            Frame([&](sceVif1Packet*) { MGDraw(frame); });
            rasterLoops = loops;
            if (first.empty()) first = recorded;
            ASSERT_EQ(recorded.size(), first.size());
            EXPECT_EQ(std::memcmp(recorded.data(), first.data(), first.size() * sizeof(GsVertex)), 0);
        }

        // A coloured batch holds 33 vertices, and the next one repeats two of them.
        ASSERT_EQ(first.size(), isColoured ? kCount + 2u : kCount);
        for (size_t i = 0; i < first.size(); i++) {
            SCOPED_TRACE(i);
            // Entries 33 and 34 are vertices 31 and 32 again, and all later ones are shifted by
            // two, up to entry 48 for vertex 46.
            const size_t index = isColoured && i >= 33 ? i - 2 : i;
            const GsVertex& vertex = first[i];
            Vector point, normal, colour;
            ScreenPoint place;
            sceVu0ApplyMatrix(point, world, mesh.positions[index]);
            sceVu0ApplyMatrix(normal, world, mesh.normals[index]);
            sceVu0Normalize(normal, normal);
            MGCalcColor(colour, normal);
            EXPECT_TRUE(MGRotTransPers(place, point, 1));
            EXPECT_NEAR(vertex.x, place.x, 1);
            EXPECT_NEAR(vertex.y, place.y, 1);
            EXPECT_NEAR(vertex.z, place.z, 4);
            EXPECT_NEAR(vertex.fog, static_cast<float>(place.fog) + 0.5f, 0.6f);
            EXPECT_NEAR(vertex.s / vertex.q, mesh.texCoords[index].x, 1e-4);
            EXPECT_NEAR(vertex.t / vertex.q, mesh.texCoords[index].y, 1e-4);
            for (int channel = 0; channel < 4; channel++) {
                float expected = colour[channel] * mesh.materials[0].color[channel];
                if (isColoured) expected *= mesh.colors[index][channel];
                EXPECT_NEAR(vertex.rgba >> channel * 8 & 0xFF, std::min(expected, 255.0f), 1.01);
            }
        }
    }
}

// A display list refers to long meshes in several pieces.
TEST_F(VectorUnit, BatchesMayArriveInPieces) {
    Look({0, 300, -500, 1}, {0, 0, 0, 1});
    CFrameVu1* floor = Load(Floor());
    RasterLoops recorder = *rasterLoops;
    recorder.triangles = Record;
    Frame([&](sceVif1Packet*) { MGDraw(floor); });
    rasterLoops = &recorder;
    const ConstBytes stream = floor->visual->vuData;
    const auto* const words = reinterpret_cast<const uint32_t*>(stream.data());
    const auto count = static_cast<int>(stream.size() / 4);
    std::vector<GsVertex> whole;
    for (const int piece : {count, 400, 28}) {
        recorded.clear();
        // A new Vif1 for each piece size means that nothing left over from the previous run can
        // help. It has to be told the base and offset of its buffers before the mesh arrives.
        Vif1 vif;
        const uint32_t buffers[] = {VifCode(kVifBase, kVuBufferAddress), VifCode(kVifOffset, kVuBufferSize)};
        vif.Transfer(buffers, 2, buffers);
        // Sizes are in 32-bit words, and the last piece is cut to what is left: 1000 words in
        // pieces of 400 would go as 400, 400 and 200.
        for (int at = 0; at < count; at += piece) vif.Transfer(words + at, std::min(piece, count - at), words);
        if (whole.empty()) whole = recorded;
        ASSERT_EQ(recorded.size(), whole.size());
        EXPECT_EQ(std::memcmp(recorded.data(), whole.data(), whole.size() * sizeof(GsVertex)), 0);
    }
    // Three empty recordings would also be equal, so the floor must really have been drawn.
    EXPECT_GT(whole.size(), 200u);
}

// Things go as a whole, and of a wall that goes on round a corner only the side that stands between. What fades is
// drawn by itself.
TEST_F(VectorUnit, WhatWouldHideSomebodyIsLeftOut) {
    VuSight sight = {.eye = {0, 30, -60, 1}, .feet = {0, 0, 0, 1}, .openWall = {}, .openWalls = 1};
    // With x = 0 and z = 1 the distances run along the world's z. The wall below, from -12 to -10,
    // lies between back and face and fades; the jar from -9 to -5 reaches past face and vanishes;
    // the one from 20 to 24 is beyond front and stays.
    sight.openWall[0] = {.x = 0, .z = 1, .back = -28, .face = -7, .front = 6, .wall = 0.5f, .things = 0};
    Look(sight.eye, {0, 25, 0, 1});
    Matrix place, toMesh;
    CFrameVu1 probe;
    // The boxes are given in world coordinates, but the model has a turn and a place of its own.
    // Taking the corners through the inverse first makes the drawn box end up where the table
    // says, so a sight test done in mesh coordinates would give wrong answers.
    probe.SetRotation(0, kPi / 2, 0);
    probe.SetPosition(70, 0, -20);
    probe.GetLWMatrix(place);
    sceVu0InversMatrix(toMesh, place);
    RasterLoops recorder = *rasterLoops;
    recorder.triangles = Record;
    const auto triangles = [&](ModelMesh mesh) {
        for (Vector& position : mesh.positions) sceVu0ApplyMatrix(position, toMesh, position);
        CFrameVu1* frame = Load(mesh);
        frame->SetRotation(0, kPi / 2, 0);
        frame->SetPosition(70, 0, -20);
        const RasterLoops* const usual = std::exchange(rasterLoops, &recorder);
        recorded.clear();
        Frame([&](sceVif1Packet*) {
            MGSetSight(&sight);
            MGDraw(frame);
            MGSetSight(nullptr);
        });
        rasterLoops = usual;
        return recorded.size() / 3;
    };
    const struct {
        const char* what;
        float min[3], max[3];
        // 1 is drawn in the usual pass, 0.5 only in the faint one, and 0 in neither.
        float share;
    } things[] = {
        {"the ground before him", {-30, -1, -12}, {30, 0.5f, 5}, 1},
        {"the wall", {-40, 2, -12}, {40, 40, -10}, 0.5f},
        {"a jar on it", {14, 20, -9}, {18, 26, -5}, 0},
        {"a jar in the room", {14, 2, 20}, {18, 6, 24}, 1},
        {"a post in the line of sight", {-1, 2, -42}, {5, 40, -36}, 0},
        {"a post almost in it", {3, 2, -42}, {9, 40, -36}, 0.5f},
        {"a post beside it", {6, 2, -42}, {12, 40, -36}, 1},
        {"a post behind him", {-3, 2, 10}, {3, 40, 16}, 1},
    };
    for (const auto& thing : things) {
        ModelMesh box = Box();
        for (Vector& position : box.positions) {
            for (int i = 0; i < 3; i++) position[i] = position[i] < 0 ? thing.min[i] : thing.max[i];
        }
        sight.drawsFaint = 1;
        EXPECT_EQ(triangles(box) > 0, thing.share == 0.5f) << thing.what;
        sight.drawsFaint = 0;
        EXPECT_EQ(triangles(box) > 0, thing.share == 1) << thing.what;
    }
    ModelMesh corner;
    corner.normals = {{0, 0, 1, 0}};
    corner.groups = {{false, -1, {}}};
    // One side runs along z = -10 from x = 20 to -15, the other along x = -15 back to z = 40, with
    // two triangles each. drawsFaint is still 0 here, so the first side drops out and the two
    // triangles of the second remain.
    for (const auto& [x, z] : {std::pair(20.0f, -10.0f), {-15.0f, -10.0f}, {-15.0f, 40.0f}}) {
        corner.positions.insert(corner.positions.end(), {{x, 0, z, 1}, {x, 40, z, 1}});
    }
    for (const int i : {0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5}) corner.groups[0].corners.push_back({i, 0, 0, 0});
    EXPECT_EQ(triangles(corner), 2u);
}

// Each pixel of a floor that is added to black shows how often it was drawn.
TEST_F(VectorUnit, CutTrianglesLeaveNoCracks) {
    CFrameVu1* floor = Load(Floor());
    // With adding, a pixel drawn once shows 0x0A0A0A from the ambient 10, a crack stays 0, and one
    // drawn twice would show 0x141414.
    floor->attr.blend = 1;
    const struct {
        Vector eye, at;
        float roll;
    } views[] = {
        {{0, 30, 0, 1}, {100, 20, 50, 1}, 0},
        {{3, 4, 7, 1}, {10, 1, 9, 1}, 0.4f},  // the near plane is to be seen
        {{-20, 5, 100, 1}, {-25, -1, 97, 1}, 2.1f},
        {{0, 1, 0, 1}, {-10, 1, 0, 1}, 1.5f},
        {{900, 700, 0, 1}, {0, 0, 0, 1}, 0.1f},
        {{0, 3, 0, 1}, {0, 0, 0.1f, 1}, 0},
    };
    for (size_t view = 0; view < std::size(views); view++) {
        SCOPED_TRACE(view);
        Look(views[view].eye, views[view].at, views[view].roll);
        Frame([&](sceVif1Packet*) { MGDraw(floor); });
        int wrong = 0, covered = 0;
        for (int y = 0; y < kFieldHeight; y++) {
            for (int x = 0; x < kFieldWidth; x++) {
                Vector point;
                const int expected = Expect(x, y, [&](float px, float py) { return FloorAt(px, py, point); });
                const uint32_t colour = At(x, y);
                wrong += expected != 2 && colour != (expected ? 0x0A0A0Au : 0u);
                covered += expected == 1;
            }
        }
        EXPECT_EQ(wrong, 0);
        if (wrong) Save("cracks_" + std::to_string(view));
        RecordProperty("covered", covered);
    }
}

static constexpr sceGsTex0 kShadowWork{.TBP0 = mgTopVRAM, .TBW = 10, .PSM = kPSMCT32, .TW = 10, .TH = 8, .TCC = 1};

TEST_F(VectorUnit, ABoxDarkensTheFloorInItsShadow) {
    CFrameVu1* floor = Load(Floor());
    CFrameVu1* box = Load(Box(), kVisualShadow | kVisualOwnCopy);
    box->SetScale(20, 10, 15);
    box->SetRotation(0, 0.5f, 0);
    box->SetPosition(0, 40, 0);
    Matrix toBox;
    box->GetLWMatrix(toBox);
    sceVu0InversMatrix(toBox, toBox);

    const struct {
        Vector eye, at, light;
    } views[] = {
        {{60, 90, -200, 1}, {0, 0, 0, 1}, {0, 1, 0, 0}},          {{60, 90, -200, 1}, {0, 0, 0, 1}, {1.5f, 2, -1, 0}},
        {{0, 20, 0, 1}, {30, 0, 20, 1}, {0.1f, 1, 0, 0}},          // the eye stands in the shadow
        {{-30, 12, 0, 1}, {0, 2, 0, 1}, {0.6f, 1, 0, 0}},          // and looks out of it
        {{0, 300, -1, 1}, {0, 0, 0, 1}, {-1, 0.5f, 0.2f, 0}},      // a long one
        {{400, 160, -400, 1}, {0, 0, 0, 1}, {-1, 0.8f, 0.2f, 0}},  // far away
    };
    for (size_t view = 0; view < std::size(views); view++) {
        SCOPED_TRACE(view);
        Look(views[view].eye, views[view].at);
        Light(views[view].light);
        Vector light;
        sceVu0ApplyMatrix(light, toBox, views[view].light);
        const auto inShadow = [&](float x, float y) {
            Vector point;
            if (!FloorAt(x, y, point)) return false;
            point.w = 1;
            sceVu0ApplyMatrix(point, toBox, point);
            float from = 0, to = 1e9f;  // the part of the way to the light that lies in the box
            for (int i = 0; i < 3; i++) {
                // In box space the box is a cube from -1 to 1. With the light straight above, the
                // floor point under its middle has y = -4 and light[1] is 0.1, so a = 30 and b =
                // 50, and 30 < 50 means shadow. A zero component of the light gives two
                // infinities: of opposite sign between the two faces, which leaves the range open,
                // of equal sign outside them, which empties it.
                const float a = (-1 - point[i]) / light[i], b = (1 - point[i]) / light[i];
                from = std::max(from, std::min(a, b));
                to = std::min(to, std::max(a, b));
            }
            return from < to;
        };
        for (const RasterLoops* loops : AllLoops()) {
            rasterLoops = loops;
            Frame([&](sceVif1Packet*) {
                MGDraw(floor);
                MGBeginDrawShadow(kShadowWork);
                MGDrawShadow(box, {0, -12, 0, 1}, {0, 1, 0, 0});
                MGEndDrawShadow(64);
            });
            // The shadow is looked for in the work area and not on the screen, so At gives pixels
            // of that area from here on. Anything but zero counts as dark.
            Read(mgTopVRAM, kFieldWidth, kFieldHeight);
            int wrong = 0, dark = 0;
            for (int y = 0; y < kFieldHeight; y++) {
                for (int x = 0; x < kFieldWidth; x++) {
                    const int expected = Expect(x, y, inShadow);
                    wrong += expected != 2 && (At(x, y) != 0) != (expected == 1);
                    dark += expected == 1;
                }
            }
            EXPECT_EQ(wrong, 0);
            EXPECT_GT(dark, 50);
            if (wrong) Save("box_shadow_" + std::to_string(view));
        }
    }
}

// Upright and without thickness, it stands edge-on to the light.
TEST_F(VectorUnit, APressedBoxThrowsNoShadow) {
    CFrameVu1* floor = Load(Floor());
    CFrameVu1* box = Load(Box(), kVisualShadow);
    // The zero leaves the box without volume and its matrix without an inverse. SetUp has the
    // light straight above, so the shadow would be a line without width.
    box->SetScale(0, 10, 15);
    box->SetPosition(0, 40, 0);
    Look({60, 90, -200, 1}, {0, 0, 0, 1});
    Frame([&](sceVif1Packet*) {
        MGDraw(floor);
        MGBeginDrawShadow(kShadowWork);
        MGDrawShadow(box, {0, -12, 0, 1}, {0, 1, 0, 0});
        MGEndDrawShadow(64);
    });
    Read(mgTopVRAM, kFieldWidth, kFieldHeight);
    EXPECT_EQ(std::ranges::count_if(picture, [](uint32_t pixel) { return (pixel & 0xFFFFFF) != 0; }), 0);
}

// Water shows the picture behind it, moved by the slope of its waves, which glint.
TEST_F(VectorUnit, WaterBendsThePictureBehindIt) {
    static constexpr sceGsTex0 kWork{.TBP0 = mgTopVRAM, .TBW = 10, .PSM = kPSMCT32, .TW = 10, .TH = 8};
    constexpr int kColumns = 5;
    mgRenderInfo.noTexture = 0;
    Look({0, 20, -50, 1}, {0, 10, 0, 1});
    for (const float slope : {0.0f, 0.0f, 40.0f}) {  // still water in both fields
        VisualData.Align64();
        // The stream writes into the free rest of VisualData, which is claimed only by the Alloc
        // after the last batch. Nothing else may allocate there in between.
        VuStream stream(VisualData.Rest());
        stream.SetTEX0(kWork, mgTEX1Env);
        for (int row = 0; row < 8; row++) {
            stream.BeginBatch();
            stream.Put(0x8000 + kColumns * 2, 0x309E4000, 0x413, 0);
            stream.Put(kColumns * 2, 0, 0, 0);
            for (int i = 0; i < kColumns * 2; i++) {  // reaches behind the eye and past the sides
                // The ten vertices of a batch zigzag between two neighbouring rows. Over eight
                // batches the water covers x from -200 to 200 and z from -100 to 300.
                const auto x = static_cast<float>(i / 2 * 100 - 200), z = static_cast<float>((row + i % 2) * 50 - 100);
                Vector place;
                sceVu0ApplyMatrix(place, mgRenderInfo.worldScreen, {x, 0, z, 1});
                stream.PutObject(place);
            }
            for (int i = 0; i < kColumns * 2; i++) stream.PutObject(Vector{128, 128, 64, 128});
            for (int i = 0; i < kColumns * 2; i++) stream.PutObject(Vector{320 + slope, 112, 0, 0});
            stream.EndBatch(row == 0 ? kStartMesh : kStartNext);
        }
        CVisualPolyVu1 water;
        water.vuData = {VisualData.Alloc(stream.Units()), static_cast<size_t>(stream.Units()) * kUnitSize};
        Frame([&](sceVif1Packet* packet) {
            set2DSprite(packet, quarters, {0, 0, 640, 448}, {0, 0, 64, 64});
            MGFillBox({100 * 16, 180 * 16, 100 * 16, 16}, 255, 0, 0, 128);
            sceGsTex0 screen;
            MGGetFBuffTex(&screen);
            // The water takes its texture from this copy, so it has to be made after the quarters
            // and the line are drawn and before the water covers them.
            MGMoveImage(&screen, {0, 0, kFieldWidth, kFieldHeight}, &kWork, 0, 0, 0);
            water.DrawVu1(packet, kUnitMatrix, &mgRenderInfo, kProgramWater);
        });
        Save(slope == 0 ? "water_still" : "water_moved");
        // The water shows at x what the picture has at x + slope, so a slope of 40 moves the seam
        // from 320 to 280. Column 637 then looks up 677, past the 640 columns, and still has to
        // show the colour of the right half.
        const int edge = 320 - static_cast<int>(slope);  // between the left and the right half
        const uint32_t blue = slope == 0 ? 0x7F : 0xDF;  // slopes glint
        EXPECT_EQ(At(10, 10), 0xFF0000u);                // above the water
        for (const int line : {179, 180, 181}) EXPECT_EQ(At(150, line) >> 16, line == 180 ? 0xFFu : 0u) << line;
        EXPECT_TRUE(IsColour(At(edge - 12, 205), blue));
        EXPECT_TRUE(IsColour(At(edge + 12, 205), 0xFFFF00 | blue));
        EXPECT_TRUE(IsColour(At(2, 205), blue));
        EXPECT_TRUE(IsColour(At(637, 222), 0xFFFF00 | blue));
    }
}

#include "actors/motion.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/camera.h"
#include "core/mds_file.h"
#include "core/mesh_view.h"
#include "core/render_state.h"
#include "core/vecmath.h"
#include "core/visual.h"
#include "disc/model_writer.h"
#include "disc/motion_writer.h"

namespace {

constexpr float kHalf = 0.70710678f;
const Vector kTurned{-kHalf, 0, kHalf, 0};  // a quarter turn about y, as files have it
const Vector kStraight{-1, 0, 0, 0};

Matrix At(float x, float y, float z) { return {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {x, y, z, 1}}}; }

// A root with a mesh of four points in a row along x, and two bones in a chain: one at 1, one at 3.
class Motions : public testing::Test {
protected:
    enum Frame { kRoot, kMesh, kUpper, kLower };

    Motions() {
        SetMenuDataBuffer();
        VisualData.SetStorage(GlobalDataBuffer.Rest());
        ModelMesh mesh;
        mesh.positions = {{0, 0, 0, 1}, {2, 0, 0, 1}, {4, 0, 0, 1}, {3, 0, 0, 1}};
        mesh.normals = {{0, 1, 0, 0}};
        mesh.materials = {{.texture = "", .color = {1, 1, 1, 1}}};
        mesh.groups = {{.isStrip = true, .material = 0, .corners = {{0}, {1}, {2}, {3}}}};
        const auto file = MakeModel({{"root"},
                                     {"mesh", kRoot, kUnitMatrix, mesh},
                                     {"upper", kRoot, At(1, 0, 0)},
                                     {"lower", kUpper, At(2, 0, 0)}});
        frames = LoadMDSFile(file, VisualData, kVisualOwnCopy);
        model = MakeModelFrames(frames, GetMDSFrameNum(file), VisualData);
    }

    void Load(const std::vector<Track>& tracks, const std::vector<Track>& weights = {}) {
        LoadFiles(MakeTrackFile(tracks), MakeTrackFile(weights));
    }
    void LoadFiles(ByteVector tracks, ByteVector weights) {
        const auto matrices = MakeMatrixFile({kUnitMatrix, kUnitMatrix, At(1, 0, 0), At(2, 0, 0)});
        motion = {};
        CreateAnimeDataEX(motion, model, VisualData, {matrices, tracks, weights});
        if (model.info.empty()) AnimeDataInit(model, motion, VisualData);
    }
    void Play(int steps = 1) {
        for (int i = 0; i < steps; i++) SetMotionEX(model, motion, clips, state);
    }
    Vector Vertex(int index) const { return frames[kMesh].visual->GetMDTDataAddress()->Vertex(index); }

    CFrameVu1* frames;
    ModelFrames model;
    tagMOTION_TYPE motion;
    MOTION_INFO clips[3] = {{0, 10, 0.5f}, {20, 30, 1}, {5, 5, 1}};
    MOTION_STATE state;
};

void ExpectNear(const Vector& actual, const Vector& expected, float tolerance = 1e-4f) {
    for (int i = 0; i < 4; i++) EXPECT_NEAR(actual[i], expected[i], tolerance) << "component " << i;
}

}  // namespace

TEST_F(Motions, PoseFramesBetweenTheirKeys) {
    Load({{kUpper, 0, kMotionRotation, {{0, kStraight}, {10, kTurned}}},
          {kUpper, 0, kMotionPosition, {{0, {1, 0, 0, 0}}, {4, {1, 4, 0, 0}}, {5, {1, 0, 0, 0}}, {10, {1, 5, 0, 0}}}},
          {kLower, 0, kMotionScale, {{3, {1, 1, 1, 0}}, {5, {3, 1, 1, 0}}}},
          {kLower, 0, kMotionVisible, {{0, {1, 0, 0, 0}}, {4, {0, 0, 0, 0}}, {9, {1, 0, 0, 0}}}}});
    const struct {
        float time, angle, height, scale;
        int drawState;
    } cases[] = {{0, 0, 0, 1, kFrameOn},
                 {2.5f, 22.5f, 2.5f, 1, kFrameOn},  // the scale's track hasn't begun
                 {4.5f, 40.5f, 2, 2.5f, kFrameNoChildren},
                 {7, 63, 2, 2.5f, kFrameNoChildren},  // and now it is over
                 {9.5f, 85.5f, 4.5f, 2.5f, kFrameNoChildren}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.time);
        state.time = test.time;
        Play();
        const float angle = test.angle * kPi / 180;
        ExpectNear(frames[kUpper].transMatrix[2], {std::sin(angle), 0, std::cos(angle), 0});
        ExpectNear(frames[kUpper].transMatrix[3], {1, test.height, 0, 1});
        EXPECT_NEAR(frames[kLower].scale.x, test.scale, 1e-4f);
        EXPECT_EQ(frames[kLower].attr.drawState, test.drawState);
    }
}

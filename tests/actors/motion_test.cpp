/*
 * Checks how keyed tracks pose a small model: interpolation, running round in a clip, blending
 * into another one, skinning, camera tracks and turning toward a target. The fixture builds the
 * model, Load turns lists of tracks into file bytes and a motion, and Play steps the model with
 * SetMotionEX. Outside a blend a step poses at state.time first and then moves the time on by the
 * clip's speed, so a test sets the time, plays once and reads frames or points. Frames and state
 * persist between steps, and some expectations rest on what the step before left behind.
 */
#include "actors/motion.h"

#include <gtest/gtest.h>

#include <cmath>

#include "disc/model_writer.h"
#include "disc/motion_writer.h"
#include "graphics/camera.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/mesh_view.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"

namespace {

constexpr float kHalf = 0.70710678f;
// The real part comes first and with its sign turned: -cos 45° and, for y, sin 45°. Played on a
// bone it takes the z axis to {1, 0, 0}.
const Vector kTurned{-kHalf, 0, kHalf, 0};  // a quarter turn about y, as files have it
const Vector kStraight{-1, 0, 0, 0};

Vector Only(float x) { return {x, 0, 0, 0}; }
// Vectors are rows here, so the translation is in the last row.
Matrix At(float x, float y, float z) { return {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {x, y, z, 1}}}; }

// A root with a mesh of four points in a row along x, and two bones in a chain: one at 1, one at 3.
class Motions : public testing::Test {
protected:
    // Indices into frames, so their order has to be that of the list given to MakeModel and of the
    // matrices in LoadFiles.
    enum Frame { kRoot, kMesh, kUpper, kLower };

    Motions() {
        SetMenuDataBuffer();
        VisualData.SetStorage(GlobalDataBuffer.Rest());
        ModelMesh mesh;
        // The last two points share a place, so that BendSkins can tie one to a single bone and
        // the other to two and see them part.
        mesh.positions = {{0, 0, 0, 1}, {2, 0, 0, 1}, {4, 0, 0, 1}, {4, 0, 0, 1}};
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
        // One matrix for each frame in the model's order, with the same offsets of the bones as in
        // the constructor.
        const auto matrices = MakeMatrixFile({kUnitMatrix, kUnitMatrix, At(1, 0, 0), At(2, 0, 0)});
        motion = {};
        CreateAnimeDataEX(motion, model, VisualData, {matrices, tracks, weights});
        // Left out once model.info is filled, so a test can load one motion after another into the
        // same model.
        if (model.info.empty()) AnimeDataInit(model, motion, VisualData);
    }
    void Play(int steps = 1) {
        for (int i = 0; i < steps; i++) SetMotionEX(model, motion, clips, state);
    }
    Vector Vertex(int index) const { return frames[kMesh].visual->GetMDTDataAddress()->Vertex(index); }

    CFrameVu1* frames;
    ModelFrames model;
    tagMOTION_TYPE motion;
    // First frame, last frame and speed. The third clip has no length.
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
    // At 4.5 the height is halfway down from 4 to 0, and the scale is 1 + 2 * 1.5 / 2 = 2.5.
    // Outside its keys a track writes nothing: at 7 the scale is still the 2.5 of the case before,
    // not the last key's 3, and at 9.5 the frame stays hidden although the key at 9 shows it. The
    // cases therefore have to run in this order.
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

TEST_F(Motions, GoRoundInTheirClip) {
    Load({});
    // The last frame counts as the first one: 29.5 + 0.5 gives 0, and 39.5 + 0.7 = 40.2 gives
    // 10.2. A speed beyond the length goes round more than once, 15 + 70 - 2 * 30 = 25, and a
    // negative one comes in again from the end, 9.5 + 30 = 39.5. A clip without length stays where
    // it is.
    const struct {
        int first, last;
        float speed, from, to;
    } cases[] = {{0, 30, 0.5f, 29.5f, 0},
                 {10, 40, 0.7f, 39.5f, 10.2f},
                 {10, 40, 70, 15, 25},
                 {10, 40, -0.5f, 10, 39.5f},
                 {5, 5, 1, 5, 5}};
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        clips[0] = {test.first, test.last, test.speed};
        state.time = test.from;
        Play();
        EXPECT_NEAR(state.time, test.to, 1e-4f);
    }
}

TEST_F(Motions, BlendIntoANewClip) {
    Load({{kUpper, 0, kMotionPosition, {{0, {0, 0, 0, 0}}, {10, {10, 0, 0, 0}}, {20, {30, 0, 0, 0}}}},
          {kLower, 0, kMotionRotation, {{0, kStraight}, {20, kTurned}}}});
    state.time = 4.5f;
    Play();
    EXPECT_NEAR(frames[kUpper].transMatrix[3].x, 4.5f, 1e-4f);
    // The blend starts from the pose shown, at 4.5, although the time has moved on to 5 already.
    state.clip = 1;
    state.nextFrame = 20;
    for (int step = 1; step <= 10; step++) {
        Play();
        // Frame 20 has x at 30, so each of the ten steps covers (30 - 4.5) / 10 = 2.55.
        EXPECT_NEAR(frames[kUpper].transMatrix[3].x, 4.5f + 2.55f * static_cast<float>(step), 1e-3f);
        EXPECT_EQ(state.blending, step < 10);
    }
    // The time stands at the new clip's frame until the blend is over, and only the next step
    // moves it.
    EXPECT_EQ(state.time, 20);
    ExpectNear(frames[kLower].transMatrix[2], {1, 0, 0, 0});
    Play();
    EXPECT_EQ(state.time, 21);
}

// A change of mind on the way: the pose turns round where it is.
TEST_F(Motions, BlendFromWhereverTheyAre) {
    Load({{kUpper, 0, kMotionPosition, {{0, Only(0)}, {20, Only(100)}}},
          {kUpper, 0, kMotionRotation, {{0, kStraight}, {20, kTurned}}}});
    Play();
    state.clip = 1;
    state.nextFrame = 20;
    // Eight of ten steps lead to 80 of 100 and to 72 of 90 degrees, which is 0.4 pi.
    Play(8);
    EXPECT_NEAR(frames[kUpper].transMatrix[3].x, 80, 1e-3f);
    ExpectNear(frames[kUpper].transMatrix[2], {std::sin(0.4f * kPi), 0, std::cos(0.4f * kPi), 0});
    state.clip = 0;
    state.nextFrame = 0;
    // The way back takes ten full steps again, each a tenth of what had been reached: 8 in x and
    // 7.2 degrees.
    for (int step = 9; step >= 0; step--) {
        Play();
        const float left = static_cast<float>(step) / 10;
        EXPECT_NEAR(frames[kUpper].transMatrix[3].x, 80 * left, 1e-3f);
        ExpectNear(frames[kUpper].transMatrix[2], {std::sin(0.4f * kPi * left), 0, std::cos(0.4f * kPi * left), 0});
    }
    EXPECT_EQ(state.blending, 0);
}

TEST_F(Motions, TurnBackAboutAnyAxis) {
    Load({{kUpper, 0, kMotionRotation, {{20, kStraight}}}});
    // Each of x, y and z is the largest part of some axis, with either sign among them, so that
    // getting a rotation back out of a matrix is tried for each of them.
    for (const Vector& axis : {Vector{1, 0, 0, 0}, Vector{0, -1, 0, 0}, Vector{0, 0, 1, 0}, Vector{0.6f, -0.8f, 0, 0},
                               Vector{0, 0.6f, -0.8f, 0}, Vector{-0.8f, 0, 0.6f, 0}}) {
        const auto turned = [&](float degrees) {
            const float half = degrees * kPi / 360, s = std::sin(half);
            Matrix m;
            QuatToMat({std::cos(half), axis.x * s, axis.y * s, axis.z * s}, m);
            return m;
        };
        // Near a half turn the real part is small, cos 85° or about 0.09, so it is of little use
        // for finding the other three.
        frames[kUpper].SetTransMatrix(turned(170));
        state = {.clip = 1, .nextFrame = 20};
        Play();
        // One step of ten toward no rotation leaves nine tenths of 170 degrees, which is 153.
        for (int i = 0; i < 3; i++) ExpectNear(frames[kUpper].transMatrix[i], turned(153)[i]);
    }
}

TEST_F(Motions, TakeTheStepOverIntoTheNextClip) {
    const MOTION_INFO steps[] = {{0, 20, 1}, {40, 80, 1}, {90, 90, 1}};
    // Frame 5 is a quarter of the way from 0 to 20, and a quarter of the way from 40 to 80 is 50.
    state = {.time = 5, .clip = 1, .previousClip = 0};
    EXPECT_EQ(NextMotionTime_GET_EX(steps, state), 50);
    state = {.time = 90, .clip = 0, .previousClip = 2};
    EXPECT_EQ(NextMotionTime_GET_EX(steps, state), 0) << "a clip without length has no phase";
}

// The chain of bones folds back: each turns by a quarter.
TEST_F(Motions, BendSkins) {
    const std::vector<Track> fold = {{kUpper, 0, kMotionRotation, {{0, kTurned}, {10, kTurned}}},
                                     {kLower, 0, kMotionRotation, {{0, kTurned}, {10, kTurned}}}};
    // In a weight track the second number is the bone, a key's time is the index of the point, and
    // its value is a percentage.
    Load(fold, {{kMesh, kRoot, kMotionWeight, {{0, Only(100)}}},
                {kMesh, kUpper, kMotionWeight, {{1, Only(100)}, {3, Only(50)}}},
                {kMesh, kLower, kMotionWeight, {{2, Only(100)}, {3, Only(50)}}}});
    // Copied before the first step, so that its points are still unbent.
    CFrameVu1* copy = CopyFrameVu1(frames, VisualData);
    const ModelFrames copiedModel = CopyModelFrames(model, copy, VisualData);
    Play();
    ExpectNear(Vertex(0), {0, 0, 0, 1});
    // Relative to its bone at x = 1 the point is at 1 along x, which a quarter turn takes to -z.
    ExpectNear(Vertex(1), {1, 0, -1, 1});
    // The lower bone has come to {1, 0, -2} and is turned by a half in all, so its point lies 1
    // back along x.
    ExpectNear(Vertex(2), {0, 0, -2, 1});
    // The mean of where each bone alone would take it: {1, 0, -3} by the upper and {0, 0, -2} by
    // the lower.
    ExpectNear(Vertex(3), {0.5f, 0, -2.5f, 1});
    EXPECT_EQ(frames[kMesh].attr.remake, 1);
    // Each step bends the points as they were at rest, not as the last step left them, so nothing
    // adds up.
    Play(100);
    ExpectNear(Vertex(3), {0.5f, 0, -2.5f, 1});

    const MeshEditor& copiedMesh = *copiedModel.frames[kMesh]->visual->GetMDTDataAddress();
    ExpectNear(copiedMesh.Vertex(3), {4, 0, 0, 1});
    // The same motion drives another model, as it refers to frames by index.
    SetMotionEX(copiedModel, motion, clips, state);
    ExpectNear(copiedMesh.Vertex(3), {0.5f, 0, -2.5f, 1});
}

TEST_F(Motions, LeaveOutWhatTheModelHasnt) {
    // The x that is no number has to come out as 0, while the y shows which point was moved.
    const Vector far{std::nanf(""), 7, 0, 0};
    // Only the last track fits the model. Points of a vertex track count from 1, so 5 is one too
    // many for this mesh and 1 is Vertex(0). The others name a frame, mesh, material or kind that
    // isn't there, or have no keys.
    const std::vector<Track> tracks = {{99, 0, kMotionPosition, {{0, far}, {10, far}}},
                                       {-1, 0, kMotionRotation, {{0, far}, {10, far}}},
                                       {kMesh, 5, kMotionVertex, {{0, far}, {10, far}}},
                                       {kRoot, 1, kMotionVertex, {{0, far}, {10, far}}},
                                       {kMesh, 100000, kMotionMaterialColor, {{0, far}, {10, far}}},
                                       {kUpper, 0, 77, {{0, far}, {10, far}}},
                                       {kUpper, 0, kMotionPosition, {}},
                                       {kMesh, 1, kMotionVertex, {{0, far}, {10, far}}}};
    // Here points count from 0, so of the keys only the one for point 1 fits. Its bone doesn't
    // move, and the point stays at 2.
    const std::vector<Track> weights = {
        {kMesh, 99, kMotionWeight, {{0, Only(100)}}},
        {kRoot, kUpper, kMotionWeight, {{0, Only(100)}}},
        {kMesh, kUpper, kMotionWeight, {{4, Only(100)}, {-1, Only(100)}, {1, Only(100)}}}};
    Load(tracks, weights);
    EXPECT_EQ(motion.tracks.size(), 1u);
    Play();
    ExpectNear(Vertex(0), {0, 7, 0, 1});
    ExpectNear(Vertex(1), {2, 0, 0, 1});

    // However short the files are, what is there is sound.
    const ByteVector all = MakeTrackFile(tracks), allWeights = MakeTrackFile(weights);
    // Cuts both files at every twelfth byte, also in the middle of tables and keys. Loading and
    // playing just have to come through it.
    for (size_t size = 0; size < all.size(); size += 12) {
        LoadFiles({all.begin(), all.begin() + static_cast<ptrdiff_t>(size)},
                  {allWeights.begin(), allWeights.begin() + static_cast<ptrdiff_t>(std::min(size, allWeights.size()))});
        Play();
    }
}

TEST_F(Motions, MoveTheCamera) {
    // Both keys of each track are alike, so it doesn't matter that the first Play moves the time
    // on.
    Load({{0, 0, kMotionCameraPosition, {{0, {1, 2, 3, 0}}, {10, {1, 2, 3, 0}}}},
          {0, 0, kMotionCameraTarget, {{0, {0, 0, 9, 0}}, {10, {0, 0, 9, 0}}}},
          {0, 0, kMotionCameraRoll, {{0, Only(90)}, {10, Only(90)}}},
          {0, 0, kMotionCameraAngle, {{0, Only(90)}, {10, Only(90)}}}});
    // Position and target are relative to the frame: this 100 turns 1 into 101 and 0 into 100.
    frames[kRoot].SetPosition(100, 0, 0);
    Play();  // without a camera
    CCamera camera(1);
    state.camera = &camera;
    Play();
    Vector at;
    camera.GetPos(at);
    ExpectNear(at, {101, 2, 3, 1});
    camera.GetRef(at);
    ExpectNear(at, {100, 0, 9, 1});
    // The track has degrees, the camera radians of the opposite sign.
    EXPECT_NEAR(camera.GetRoll(), -kPi / 2, 1e-5f);
    EXPECT_NEAR(MGGetProjection(), 240, 1e-3f);
}

TEST(LookingAtThings, HoldsAnAxisSquareToThem) {
    CFrameVu1 body, head;
    head.SetParent(&body);
    head.SetTransMatrix(At(0, 5, 0));
    // Gives the heading of the head's x axis in degrees. The 2 divides a right angle, so one call
    // turns by 45 degrees at most.
    const auto angle = [&](const Vector& target) {
        LookAt(&head, target, 2);
        return std::atan2(-head.transMatrix[0].z, head.transMatrix[0].x) * 180 / kPi;
    };
    EXPECT_NEAR(angle({0, 0, 10, 1}), 0, 1e-3f) << "x is square to it already";
    EXPECT_NEAR(angle({5, 0, 5 * std::sqrt(3.0f), 1}), 30, 1e-3f);
    // From 30 the nearest heading square to the target is 90. That is 60 away, so the first call
    // gets to 75 and the second the rest of the way.
    EXPECT_NEAR(angle({-10, 0, 0, 1}), 75, 1e-3f) << "half of a right angle at a time";
    EXPECT_NEAR(angle({-10, 0, 0, 1}), 90, 1e-3f);
    const Matrix before = head.transMatrix;
    // The target is straight below the head, at the same x and z.
    angle({0, 0, 0, 1});
    EXPECT_EQ(head.transMatrix, before) << "no direction";
    head.SetTransMatrix(At(0, 5, 0));
    // The x axis points right at the target, so a quarter turn to either side would do, and
    // neither is taken.
    angle({10, 0, 0, 1});
    EXPECT_EQ(head.transMatrix, At(0, 5, 0)) << "every way round is as good";
}

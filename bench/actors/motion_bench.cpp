/*
 * Measures skinned animation and cloth, without drawing either. For the skinning a model is built
 * in memory: MakeWorm writes mesh, bones, rotations and weights as files, loads them as the game's
 * data and binds the motion to the model. The loop then poses each character and deforms its skin.
 * The cloth benchmark moves two figures in a circle and steps the capes they wear. Both start with
 * SetUpMemory, before anything is put into the shared buffers.
 */
#include "actors/motion.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdio>
#include <vector>

#include "disc/model_writer.h"
#include "disc/motion_writer.h"
#include "field_share.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"
#include "support/cape.h"

namespace {

// The 33 rings leave 32 gaps of 24 sides with two triangles each: 32 * 24 * 2 = 1,536.
constexpr int kBones = 24, kRings = 33, kSides = 24;  // 1,536 triangles

// A tube with bones along it; each of its rings hangs on two of them.
ModelFrames MakeWorm(tagMOTION_TYPE& motion) {
    ModelMesh mesh;
    mesh.normals = {{0, 0, 1, 0}};
    mesh.materials = {{}};
    // A weight track names the skin's node 1 and then the node that pulls on it. The first, for
    // the root, stays without keys, so the track of bone b is at index b + 1.
    std::vector<Track> weights = {{1, 0, kMotionWeight, {}}};
    std::vector<Track> tracks;
    // Node 0 is the root and node 1 the skin, so bone b is node b + 2. The matrices are kept in
    // the same order as the nodes.
    std::vector<ModelNode> nodes = {{"root"}, {"skin", 0}};
    std::vector<Matrix> matrices = {kUnitMatrix, kUnitMatrix};
    constexpr float kBoneLength = 1;
    for (int bone = 0; bone < kBones; bone++) {
        Matrix place = kUnitMatrix;
        // A place is relative to the parent, so bone b ends up at height b, the same scale as the
        // rings' heights below.
        place[3].y = bone > 0 ? kBoneLength : 0;
        matrices.push_back(place);
        // The parent is the bone before, node b + 1; the first bone hangs on the root.
        nodes.push_back({"bone", bone > 0 ? bone + 1 : 0, place});
        weights.push_back({1, bone + 2, kMotionWeight, {}});
        Track turn{bone + 2, 0, kMotionRotation, {}};
        for (int frame = 0; frame <= 60; frame += 2) {
            // The sine takes 60 frames for a full turn, so the keys at 0 and 60 agree and the clip
            // can repeat without a jump. Adding the bone's number shifts the phase, which makes a
            // wave run along the tube.
            const float angle = 0.1f * std::sin(static_cast<float>(frame) * kPi / 30 + static_cast<float>(bone));
            turn.keys.push_back({frame, {-std::cos(angle), std::sin(angle), 0, 0}});
        }
        tracks.push_back(turn);
    }
    for (int ring = 0; ring < kRings; ring++) {
        // Dividing by kRings, not by kRings - 1, keeps the last ring below the last bone: ring 32
        // is at 32 / 33 * 23 = 22.3. So bone is at most 22 and bone + 2 at most 24, the last index
        // of weights.
        const float along = static_cast<float>(ring) / kRings * (kBones - 1);
        const int bone = static_cast<int>(along);
        const float share = along - static_cast<float>(bone);
        for (int side = 0; side < kSides; side++) {
            const float angle = static_cast<float>(side) * 2 * kPi / kSides;
            const int vertex = static_cast<int>(mesh.positions.size());
            mesh.positions.push_back({std::cos(angle), along * kBoneLength, std::sin(angle), 1});
            // The key's number is the vertex here, not a frame, and its value a percentage. Ring
            // 10 lies at 6.97, so bone 6 gets about 3 and bone 7 about 97; the two always make
            // 100.
            weights[static_cast<size_t>(bone) + 1].keys.push_back({vertex, {100 * (1 - share), 0, 0, 0}});
            weights[static_cast<size_t>(bone) + 2].keys.push_back({vertex, {100 * share, 0, 0, 0}});
        }
        if (ring == 0) continue;
        ModelGroup group{.isStrip = true, .material = ring == 1 ? 0 : -1, .corners = {}};
        // One side more than there are, with the remainder bringing the last back to the first,
        // closes the tube: 50 corners make a strip of 48 triangles.
        for (int side = 0; side <= kSides; side++) {
            group.corners.push_back({.position = ring * kSides + side % kSides});
            group.corners.push_back({.position = (ring - 1) * kSides + side % kSides});
        }
        mesh.groups.push_back(group);
    }
    // The node takes a copy, so the mesh must be complete by now.
    nodes[1].mesh = mesh;

    const auto file = MakeModel(nodes);
    ModelFrames model =
        MakeModelFrames(LoadMDSFile(file, VisualData, kVisualOwnCopy), GetMDSFrameNum(file), VisualData);
    const auto matrixFile = MakeMatrixFile(matrices);
    const auto trackFile = MakeTrackFile(tracks), weightFile = MakeTrackFile(weights);
    CreateAnimeDataEX(motion, model, MotionData, {matrixFile, trackFile, weightFile});
    AnimeDataInit(model, motion, VisualData);
    return model;
}

void SetUpMemory() {
    BufferAllClear();
    TexManager.Initialize();
}

}  // namespace

// Twenty skinned characters of 1,536 triangles: posed, deformed and made ready to be drawn.
static void Skinning(benchmark::State& state) {
    SetUpMemory();
    constexpr int kCharacters = 20;
    const MOTION_INFO clips[] = {{0, 60, 0.7f}};
    tagMOTION_TYPE motions[kCharacters];
    MOTION_STATE states[kCharacters];
    ModelFrames models[kCharacters];
    for (int i = 0; i < kCharacters; i++) {
        models[i] = MakeWorm(motions[i]);
        // The times run from 0 to 47.5, all inside the clip of 60 frames, so that the characters
        // are in different poses.
        states[i].time = static_cast<float>(i) * 2.5f;
    }
    const FieldShare share;
    for (auto _ : state) {
        for (int i = 0; i < kCharacters; i++) {
            SetMotionEX(models[i], motions[i], clips, states[i]);
            // Frame 1 is the skin, as in MakeWorm's nodes. It is remade after SetMotionEX, since
            // it follows the pose of the bones.
            models[i].frames[1]->visual->RemakeData();
        }
    }
    share.Report(state);
}
BENCHMARK(Skinning);

// Two capes in the wind, with six bounds each.
static void Cloth(benchmark::State& state) {
    SetUpMemory();
    CFrameVu1 figures[2], torsos[2];
    CWind wind;
    wind.SetDir({0, 0, 1, 0});
    wind.SetVelocity(0.3f);
    CCloth* capes[2];
    for (int i = 0; i < 2; i++) {
        std::snprintf(figures[i].name, sizeof figures[i].name, "figure");
        std::snprintf(torsos[i].name, sizeof torsos[i].name, "torso");
        // PutOnCape is given the figure alone, so the torso must hang on it before.
        torsos[i].SetParent(&figures[i]);
        capes[i] = PutOnCape(&figures[i]);
        capes[i]->wind = &wind;
    }
    float time = 0;
    const FieldShare share;
    for (auto _ : state) {
        time += 0.1f;
        wind.Step();
        for (int i = 0; i < 2; i++) {
            // A step of 0.1 on a circle of radius 10 moves a figure by about 1 per round, so the
            // capes don't come to rest. The figure moves before its cape steps, and the wind they
            // share steps once for both.
            figures[i].SetPosition(10 * std::sin(time), 0, 10 * std::cos(time));
            capes[i]->Step(0);
        }
    }
    share.Report(state);
}
BENCHMARK(Cloth);

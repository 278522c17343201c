// Skeletal motion.
//
// A motion set is one timeline for the frames of a model: tracks of keys for turns and places, for vertices, materials
// and the camera, and the weights with which bones pull the vertices of skinned meshes. Its clips are stretches of that
// timeline: standing, walking. SetMotionEX() plays one step of a clip and poses the model.
//
// Everything in a file is checked when it is loaded: what asks for frames, vertices or materials that the model doesn't
// have, or for a mesh that can't change, is left out. Motion data never changes afterwards, so copies of a model share
// it. A ModelFrames and a MOTION_STATE belong to one copy. All of it lies in the loader's arenas.

#pragma once

#include <span>

#include "actors/formats.h"
#include "core/dataset.h"
#include "graphics/frame.h"

class CCamera;

// A clip: frames of the timeline, and how many of them pass in a step.
struct MOTION_INFO {
    int first = 0;
    int last = 0;
    float speed = 1;
};

struct MotionKey {
    float frame = 0;  // of the timeline
    Vector value{};   // a quaternion has its scalar first
};

// A track.
struct Mot_List {
    int frame = 0;  // of the model
    int sub = 0;    // vertex or material
    int kind = 0;   // kMotion...
    std::span<const MotionKey> keys;
};

// How a set's bones pull one mesh.
struct MotionSkin {
    struct Bone {
        int frame = 0;
        Matrix toBone;  // from the mesh into the bone, as they were when the mesh was made
        Matrix pull;    // scratch: how the bone's pose displaces a vertex
    };
    struct Weight {
        int vertex = 0;
        int bone = 0;
        float share = 0;
    };
    int mesh = 0;  // its frame
    std::span<Bone> bones;
    std::span<const Weight> weights;  // those of a vertex side by side
};

// A loaded motion set.
struct tagMOTION_TYPE {
    std::span<const Mot_List> tracks;
    std::span<const MotionSkin> skins;
};

// The files of a set; each may be missing.
struct MOTION_FILE_INFO {
    ConstBytes matrices;
    ConstBytes tracks;
    ConstBytes weights;
};

struct tagFRAME_INF {
    std::span<const Vector> restVertices;  // of a skinned mesh, as it was made
};

// A model as motions address it: its frames by their number in the model's file.
struct ModelFrames {
    std::span<CFrameVu1* const> frames;
    std::span<const tagFRAME_INF> info;  // empty until AnimeDataInit
};

struct MOTION_STATE {
    float time = 0;  // in frames of the timeline
    int clip = 0;
    int previousClip = 0;  // that of the last step; -1: the model's pose is none of this set's
    int nextFrame = 0;     // where a new clip starts
    int blending = 0;      // 1: on the way there
    float blend = 0;       // how far, 0 to 1
    float blendSpeed = 0.1f;
    float blendShare = 0;       // what the last step took of the way that was left
    CCamera* camera = nullptr;  // moved by the camera tracks
    int lookAt = 0;             // 1: lookFrame turns to its target
    CFrameVu1* lookFrame = nullptr;
    CFrameVu1* lookTargetFrame = nullptr;  // null: lookTarget
    Vector lookTarget{};
    int constraint = 0;  // the axis of lookFrame that is held square to the target: 0 z, 1 y, 2 x
};

// A model as LoadMDSFile made it, `count` frames in one array.
ModelFrames MakeModelFrames(CFrameVu1* model, int count, CDataAlloc2& arena);
// The same for a copy of the model (CopyFrameVu1), which gets its own of all meshes that can change.
ModelFrames CopyModelFrames(const ModelFrames& source, CFrameVu1* copy, CDataAlloc2& arena);

void CreateAnimeDataEX(tagMOTION_TYPE& motion, const ModelFrames& model, CDataAlloc2& arena,
                       const MOTION_FILE_INFO& files);
// Keeps the vertices that the set's bones pull as they are now. Once for each model, before it is posed: a mesh that
// its first set leaves alone is never skinned.
void AnimeDataInit(ModelFrames& model, const tagMOTION_TYPE& motion, CDataAlloc2& arena);

// One step. To change clips, set state.clip and state.nextFrame: the pose that the model has goes over into the new
// clip's first one, then time runs on.
// Both speeds are for this step only.
void SetMotionEX(const ModelFrames& model, const tagMOTION_TYPE& motion, std::span<const MOTION_INFO> clips,
                 MOTION_STATE& state, float speed, float blendSpeed);
// With the clip's speed and the state's blend speed.
void SetMotionEX(const ModelFrames& model, const tagMOTION_TYPE& motion, std::span<const MOTION_INFO> clips,
                 MOTION_STATE& state);
// Poses another model, a shadow, as the last step posed this one.
void PoseModel(const ModelFrames& model, const tagMOTION_TYPE& motion, const MOTION_STATE& state);

// Where the current clip is as far on as the previous one was.
int NextMotionTime_GET_EX(std::span<const MOTION_INFO> clips, const MOTION_STATE& state);

// Turns a frame until one of its axes (MOTION_STATE::constraint) is square to the direction in which a point lies, by
// at most an eighth of a turn.
void LookAt(CFrame* frame, const Vector& target, int constraint);
void LookAt(CFrame* frame, CFrame* target, int constraint);

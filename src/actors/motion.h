// Skeletal motion.
//
// A motion set is one timeline for the frames of a model: tracks of keys for turns and places, for vertices, materials
// and the camera, and the weights with which bones pull the vertices of skinned meshes. Its clips are stretches of that
// timeline: standing, walking. SetMotionEX() plays one step of a clip and poses the model.
//
// Motion data and what is known about a model's bones never change after loading: copies of a model share them. A
// ModelFrames and a MOTION_STATE belong to one copy. Everything lies in the loader's arenas.

#pragma once

#include <cstdint>
#include <span>

#include "actors/formats.h"
#include "core/dataset.h"
#include "core/frame.h"

class CCamera;

// A clip: frames of the timeline, and how many of them pass in a step.
struct MOTION_INFO {
    int first = 0;
    int last = 0;
    float speed = 1;
};

struct MotionKey {
    int frame = 0;  // for weights the vertex
    Vector value{};
};

// A track.
struct Mot_List {
    int frame = 0;  // of the model
    int sub = 0;    // vertex from 1, material, or the bone's frame
    int kind = 0;   // kMotion...
    std::span<const MotionKey> keys;
};

// A loaded motion set.
struct tagMOTION_TYPE {
    std::span<const Matrix> baseMatrices;
    std::span<const Mot_List> tracks;
    std::span<const Mot_List> weights;
};

// The files of a set; each may be missing.
struct MOTION_FILE_INFO {
    ConstBytes matrices;
    ConstBytes tracks;
    ConstBytes weights;
};

// What skinning needs to know of a frame.
struct tagFRAME_INF {
    int parent = -1;
    std::span<const Vector> restVertices;  // of a skinned mesh
    Matrix bind = kUnitMatrix;
};

// A model as motions address it: its frames by their number in the model's file.
struct ModelFrames {
    std::span<CFrameVu1*> frames;
    std::span<const tagFRAME_INF> info;  // empty until AnimeDataInit

    CFrameVu1* Root() const { return frames.empty() ? nullptr : frames[0]; }
};

struct MOTION_STATE {
    float time = 0;
    float blend = 0;  // way into a new clip, 0 to 1; else the fraction of `time`
    float blendSpeed = 0.1f;
    int currentFrame = 0;
    int nextFrame = 0;  // toward which the pose goes
    int clip = 0;
    int previousClip = 0;
    int blending = 0;           // 1 on the way into a new clip
    CCamera* camera = nullptr;  // moved by the camera tracks
    int lookAt = 0;             // 1: lookFrame turns to its target
    CFrameVu1* lookFrame = nullptr;
    CFrameVu1* lookTargetFrame = nullptr;  // null: lookTarget
    Vector lookTarget{};
    int constraint = 0;  // the axis of lookFrame that is held square to the target: 0 z, 1 y, 2 x
};

// A model as LoadMDSFile made it, `count` frames in one array.
ModelFrames MakeModelFrames(CFrameVu1* model, int count, CDataAlloc2& arena);
// The same for a copy of the model (CopyFrameVu1).
ModelFrames CopyModelFrames(const ModelFrames& source, CFrameVu1* copy, CDataAlloc2& arena);

void CreateAnimeDataEX(tagMOTION_TYPE& motion, CDataAlloc2& arena, const MOTION_FILE_INFO& files);
// Takes note of the model's bones, and of the vertices that the set's weights will move. Once for each model, before it
// is posed.
void AnimeDataInit(ModelFrames& model, const tagMOTION_TYPE& motion, CDataAlloc2& arena);

// One step. To change clips, set state.clip, and state.nextFrame to the frame of the timeline where the new one starts.
void SetMotionEX(const ModelFrames& model, const tagMOTION_TYPE& motion, std::span<const MOTION_INFO> clips,
                 MOTION_STATE& state);
// With a clip speed and a blend speed for this step only.
void SetMotionEX(const ModelFrames& model, const tagMOTION_TYPE& motion, std::span<const MOTION_INFO> clips,
                 MOTION_STATE& state, float speed, float blendSpeed);

// Where the current clip is as far on as the previous one was.
int NextMotionTime_GET_EX(std::span<const MOTION_INFO> clips, const MOTION_STATE& state);

// Turns a frame toward a point, at most an eighth of a turn.
void LookAt(CFrameVu1* frame, const Vector& target, int constraint);
void LookAt(CFrameVu1* frame, CFrameVu1* target, int constraint);

// The clip for a stick: 0 standing, 1 running, 2 walking, whose speed in the table it sets.
int keyCtrl(float x, float y, std::span<MOTION_INFO> clips);

/*
 * Poses a model from its motion tracks and moves the clip's time on. SetMotionEX() compares the
 * wanted clip with the previous one in MOTION_STATE and either steps a blend or plays; both go
 * through PoseModel(). There ValueAt() reads the tracks and MotionProc() writes to frames, meshes
 * or the camera, then LookAt() turns a frame, and MotionProc2() moves skinned vertices last, since
 * it reads the finished matrices. NextMotionTime_GET_EX() finds the matching frame in a new clip
 * and has to be asked before SetMotionEX() overwrites previousClip.
 */
#include "actors/motion.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/mesh_view.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"

// Values between keys.

static Vector Mix(const Vector& a, const Vector& b, float share) {
    Vector out;
    Lanes(out) = Lanes(a) * (1 - share) + Lanes(b) * share;
    return out;
}

// From one rotation to another, the shorter way round.
static Vector QuatSlerp(const Vector& a, const Vector& b, float share) {
    float cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    // A quaternion and its negative are the same rotation, so with a negative cosine b is taken
    // negated.
    const float side = cosine < 0 ? -1.0f : 1.0f;
    cosine *= side;
    float shareA = 1 - share, shareB = share;
    // Nearly equal rotations keep the plain shares, as the sine to divide by gets close to 0. At
    // 90 degrees apart and half way, both shares become sin 45 / sin 90, about 0.707.
    if (cosine < 0.999f) {
        const float angle = std::acos(cosine);
        const float scale = 1 / std::sin(angle);
        shareA = std::sin(shareA * angle) * scale;
        shareB = std::sin(shareB * angle) * scale;
    }
    Vector out;
    Lanes(out) = Lanes(a) * shareA + Lanes(b) * (shareB * side);
    return out;
}

// What a track says behind its last key: nothing, things stay as they are; or still the same.
enum BehindLastKey { kLeave, kHold };

// False: the track says nothing about that time.
static bool ValueAt(const Mot_List& track, float time, BehindLastKey behind, Vector& out) {
    // The first key later than `time`, so keys must be ordered by frame. A key exactly at `time`
    // counts as reached, which keeps the divisor below above 0.
    const auto next = std::ranges::upper_bound(track.keys, time, {}, &MotionKey::frame);
    if (next == track.keys.begin()) return false;
    const MotionKey& key = next[-1];
    out = key.value;
    // Time exactly at the last key ends here too. A track with a single key therefore does nothing
    // in play and is applied by blends only.
    if (next == track.keys.end()) return behind == kHold;
    const float share = (time - key.frame) / (next->frame - key.frame);
    // Switches keep the earlier key's value until the next key. Mixed from 1 to 0, they would drop
    // below 1 at once and switch too early.
    const bool isSwitch = track.kind == kMotionMeshOrChildren || track.kind == kMotionVisible;
    if (track.kind == kMotionRotation) {
        out = QuatSlerp(key.value, next->value, share);
    } else if (!isSwitch) {
        out = Mix(key.value, next->value, share);
    }
    return true;
}

// Posing. `share` is how far things go from where they are to the track's value: all the way in play, step by step on
// the way into a new clip. So each clip takes over whatever pose there is.

// The rotation of a matrix, whatever the length of its axes.
static Vector Rotation(const Matrix& matrix) {
    Matrix m = matrix;
    for (int i = 0; i < 3; i++) sceVu0Normalize(m[i], m[i]);
    // Each row is the quaternion times four times one of its components. The largest one makes the best divisor.
    const Vector rows[4] = {
        {1 + m[0].x + m[1].y + m[2].z, m[1].z - m[2].y, m[2].x - m[0].z, m[0].y - m[1].x},
        {m[1].z - m[2].y, 1 + m[0].x - m[1].y - m[2].z, m[0].y + m[1].x, m[2].x + m[0].z},
        {m[2].x - m[0].z, m[0].y + m[1].x, 1 - m[0].x + m[1].y - m[2].z, m[1].z + m[2].y},
        {m[0].y - m[1].x, m[2].x + m[0].z, m[1].z + m[2].y, 1 - m[0].x - m[1].y + m[2].z},
    };
    // The diagonal entries add up to 4, so the largest is at least 1 and safe to divide by. For
    // the unit matrix, row 0 is {4, 0, 0, 0} and the factor 0.5 / 2, which gives {1, 0, 0, 0}.
    int largest = 0;
    for (int i = 1; i < 4; i++) {
        if (rows[i][i] > rows[largest][largest]) largest = i;
    }
    Vector out;
    Lanes(out) = Lanes(rows[largest]) * (0.5f / std::sqrt(rows[largest][largest]));
    return out;
}

static void MoveCamera(CCamera& camera, int kind, const Vector& value, float share, CFrame& root) {
    constexpr float kDegree = kPi / 180;
    constexpr float kHalfWidth = 240;  // that the angle of view spans at the screen's distance
    const auto toward = [&](float from, float to) { return from + (to - from) * share; };
    Vector place;
    if (kind == kMotionCameraPosition || kind == kMotionCameraTarget) root.GetWorldPosition(place, value);
    if (kind == kMotionCameraPosition) camera.SetPos(Mix(camera.pos, place, share));
    if (kind == kMotionCameraTarget) camera.SetRef(Mix(camera.ref, place, share));
    if (kind == kMotionCameraRoll) camera.SetRoll(toward(camera.GetRoll(), -value.x * kDegree));
    // Angles without a usable tangent are passed over. 90 degrees give a distance of 240 / tan 45
    // = 240. A blend mixes these distances, not the angles.
    if (kind == kMotionCameraAngle && value.x > 0 && value.x < 180) {
        MGSetProjection(toward(MGGetProjection(), kHalfWidth / std::tan(value.x / 2 * kDegree)));
    }
}

static void ChangeMaterial(CFrameVu1& frame, int material, int kind, const Vector& value, float share) {
    MeshEditor& mesh = *frame.visual->GetMDTDataAddress();
    const Vector color = mesh.Material(material).color[0];
    // Each kind keeps the other's part of the colour, so both can work on one material. A
    // transparency of 0.25 becomes an opacity of 0.75.
    const Vector target = kind == kMotionTransparency ? Vector{color.x, color.y, color.z, 1 - value.x}
                                                      : Vector{value.x, value.y, value.z, color.w};
    mesh.SetMaterialColour(material, Mix(color, target, share));
    frame.attr.remake = 2;
}

static void MotionProc(const ModelFrames& model, const Mot_List& track, const Vector& value, float share,
                       CCamera* camera) {
    if (track.kind >= kMotionCameraPosition && track.kind <= kMotionCameraAngle) {
        if (camera) MoveCamera(*camera, track.kind, value, share, *model.frames[0]);
        return;
    }
    CFrameVu1& frame = *model.frames[static_cast<size_t>(track.frame)];
    switch (track.kind) {
        case kMotionRotation:
            frame.SetTransMatrix(share < 1 ? QuatSlerp(Rotation(frame.transMatrix), value, share) : value);
            break;
        case kMotionScale: frame.SetScale(Mix(frame.scale, value, share)); break;
        case kMotionPosition: {
            // The row is changed in place, past SetTransMatrix(), so worldValid has to be cleared
            // by hand.
            Vector& place = frame.transMatrix[3];
            place = Mix(place, {value.x, value.y, value.z, place.w}, share);
            frame.worldValid = 0;
            break;
        }
        case kMotionVertex: {
            MeshEditor& mesh = *frame.visual->GetMDTDataAddress();
            mesh.SetVertex(track.sub, Mix(mesh.Vertex(track.sub), {value.x, value.y, value.z, 1}, share));
            frame.attr.remake = 1;
            break;
        }
        case kMotionTransparency:
        case kMotionMaterialColor: ChangeMaterial(frame, track.sub, track.kind, value, share); break;
        case kMotionMeshOrChildren:
            // A switch can't be half done, so it waits for a share of exactly 1: in play, or at
            // the last step of a blend.
            if (share == 1) frame.attr.drawState = value.x < 1 ? 0 : kFrameOn | kFrameNoChildren;
            break;
        case kMotionVisible:
            if (share == 1) frame.attr.drawState = value.x < 1 ? kFrameNoChildren : kFrameOn;
            break;
        default: break;
    }
}

// Each bone moves a vertex by its share of the way that it would take with the bone alone.
static void MotionProc2(const ModelFrames& model, const MotionSkin& skin) {
    if (skin.bones.empty()) return;
    const auto index = static_cast<size_t>(skin.mesh);
    const std::span<const Vector> rest = model.info[index].restVertices;
    if (rest.empty()) return;

    CFrameVu1& frame = *model.frames[index];
    for (MotionSkin::Bone& bone : skin.bones) {
        // toBone applies first, then the matrices of the bone and its parents, up to but without
        // the mesh frame's parent.
        bone.pull = bone.toBone;
        for (const CFrame* at = model.frames[static_cast<size_t>(bone.frame)]; at && at != frame.parent;
             at = at->parent) {
            MulMatrix(bone.pull, at->transMatrix, bone.pull);
        }
        // Without the unit matrix, `pull` gives a displacement. A bone that moved by 10 shifts a
        // vertex with share 0.5 by 5, and shares that add up to less than 1 leave it nearer to its
        // rest place, not to the origin.
        for (int i = 0; i < 4; i++) Lanes(bone.pull[i]) -= Lanes(kUnitMatrix[i]);
    }

    MeshEditor& mesh = *frame.visual->GetMDTDataAddress();
    for (auto weight = skin.weights.begin(); weight != skin.weights.end();) {
        const int vertex = weight->vertex;
        // Starting from the rest vertex keeps movements from adding up over the frames.
        const Vector from = rest[static_cast<size_t>(vertex)];
        Vector to = from;
        // Weights must be sorted by vertex: a second run for the same vertex would start at rest
        // again and overwrite the first.
        for (; weight != skin.weights.end() && weight->vertex == vertex; ++weight) {
            const Matrix& pull = skin.bones[static_cast<size_t>(weight->bone)].pull;
            Lanes(to) +=
                (Lanes(pull[0]) * from.x + Lanes(pull[1]) * from.y + Lanes(pull[2]) * from.z + Lanes(pull[3])) *
                weight->share;
        }
        mesh.SetVertex(vertex, to);
    }
    frame.attr.remake = 1;
}

void PoseModel(const ModelFrames& model, const tagMOTION_TYPE& motion, const MOTION_STATE& state) {
    if (model.frames.empty() || model.info.empty()) return;
    // A blend heads for the fixed nextFrame and holds ended tracks at their last value, or their
    // frames would keep the old clip's pose.
    const bool isBlend = state.blend > 0;
    const float time = isBlend ? static_cast<float>(state.nextFrame) : state.time;
    Vector value;
    for (const Mot_List& track : motion.tracks) {
        if (!ValueAt(track, time, isBlend ? kHold : kLeave, value)) continue;
        MotionProc(model, track, value, isBlend ? state.blendShare : 1, state.camera);
    }
    // After the tracks, which could overwrite the turn, and before the skins, which have to follow
    // it.
    if (state.lookAt && state.lookTargetFrame) {
        LookAt(state.lookFrame, state.lookTargetFrame, state.constraint);
    } else if (state.lookAt) {
        LookAt(state.lookFrame, state.lookTarget, state.constraint);
    }
    for (const MotionSkin& skin : motion.skins) MotionProc2(model, skin);
}

// Time.

static const MOTION_INFO* FindClip(std::span<const MOTION_INFO> clips, int index) {
    return Within(index, static_cast<int>(clips.size())) ? &clips[static_cast<size_t>(index)] : nullptr;
}

static void StepBlend(MOTION_STATE& state, float blendSpeed) {
    const float before = state.blend;
    state.blend = std::min(before + blendSpeed, 1.0f);
    // The share of what is left, since each step starts from the pose reached so far. A blendSpeed
    // of 0.25 gives 1/4, 1/3, 1/2 and 1: four even steps. It has to be above 0, or the blend never
    // ends.
    state.blendShare = (state.blend - before) / (1 - before);
    if (state.blend < 1) return;
    // `blend` stays at 1 here, so PoseModel() still poses nextFrame; the next SetMotionEX() sets
    // it to 0.
    state.time = static_cast<float>(state.nextFrame);
    state.blending = 0;
}

// Clips go round, forwards and backwards.
static void StepTime(MOTION_STATE& state, const MOTION_INFO& clip, float speed) {
    const auto first = static_cast<float>(clip.first);
    const auto length = static_cast<float>(clip.last - clip.first);
    state.time += speed;
    if (length <= 0) {
        state.time = first;
    } else if (state.time < first || state.time >= first + length) {
        // floor() serves both directions. In a clip from 10 to 20, 21.5 becomes 11.5, 9 becomes
        // 19, and 20 itself becomes 10.
        state.time -= std::floor((state.time - first) / length) * length;
    }
}

void SetMotionEX(const ModelFrames& model, const tagMOTION_TYPE& motion, std::span<const MOTION_INFO> clips,
                 MOTION_STATE& state, float speed, float blendSpeed) {
    const MOTION_INFO* clip = FindClip(clips, state.clip);
    if (!clip) return;
    if (state.clip != state.previousClip) state.blending = 1;
    // A new clip restarts even an unfinished blend. In play this must be 0, as PoseModel() tells
    // the two apart by it.
    if (state.clip != state.previousClip || !state.blending) state.blend = 0;
    state.previousClip = state.clip;
    // Noted before StepBlend() may clear `blending`, so time doesn't move on in the frame that
    // ends a blend.
    const bool isPlay = !state.blending;
    if (!isPlay) StepBlend(state, blendSpeed);
    PoseModel(model, motion, state);
    if (isPlay) StepTime(state, *clip, speed);
}

void SetMotionEX(const ModelFrames& model, const tagMOTION_TYPE& motion, std::span<const MOTION_INFO> clips,
                 MOTION_STATE& state) {
    const MOTION_INFO* clip = FindClip(clips, state.clip);
    if (clip) SetMotionEX(model, motion, clips, state, clip->speed, state.blendSpeed);
}

int NextMotionTime_GET_EX(std::span<const MOTION_INFO> clips, const MOTION_STATE& state) {
    const MOTION_INFO* current = FindClip(clips, state.clip);
    const MOTION_INFO* previous = FindClip(clips, state.previousClip);
    if (!current || !previous) return current ? current->first : 0;
    // During a blend state.time still belongs to an older clip, while nextFrame lies in
    // previousClip.
    const float time = state.blending ? static_cast<float>(state.nextFrame) : state.time;
    const float phase =
        SafeDivide(time - static_cast<float>(previous->first), static_cast<float>(previous->last - previous->first));
    // Keeps the same part of the way: 10 in a clip from 0 to 40 is a quarter, which in one from
    // 100 to 120 leads to 105.
    const float frame = static_cast<float>(current->first) + phase * static_cast<float>(current->last - current->first);
    return std::clamp(ToInt(frame), current->first, std::max(current->first, current->last));
}

// Looking at things.

static Matrix SetRotationMatrixFromDir(const Vector& axis, float angle) {
    // `axis` must have length 1. As LookAt() applies the matrix, a positive angle around z turns y
    // towards x.
    const float c = std::cos(angle), s = std::sin(angle), k = 1 - c;
    const auto [x, y, z, w] = axis;
    return {{{c + k * x * x, k * x * y - s * z, k * x * z + s * y, 0},
             {k * x * y + s * z, c + k * y * y, k * y * z - s * x, 0},
             {k * x * z - s * y, k * y * z + s * x, c + k * z * z, 0},
             {0, 0, 0, 1}}};
}

void LookAt(CFrame* frame, const Vector& target, int constraint) {
    constexpr float kSquare = 0.0045f;  // near enough
    if (!frame || constraint < 0 || constraint > 2) return;
    Matrix above = kUnitMatrix, local = frame->transMatrix;
    if (frame->parent) frame->parent->GetLWMatrix(above);
    Vector away, direction, axis, hinge;
    Lanes(away) = Lanes(target) - Lanes(above[3]);
    // Products with the parent's axes bring the direction into the parent's space, where `local`
    // lies.
    for (int i = 0; i < 3; i++) direction[i] = sceVu0InnerProduct(away, above[i]);
    sceVu0Normalize(direction, direction);
    // `constraint` 0, 1 or 2 picks the z, y or x axis. It is turned square to the direction, not
    // along it.
    sceVu0Normalize(axis, local[2 - constraint]);
    sceVu0OuterProduct(hinge, axis, direction);
    sceVu0Normalize(hinge, hinge);
    if (hinge == Vector{}) return;  // no direction, or the axis points there: every way round is as good

    // How far the axis is from square: 60 degrees apart, the product is 0.5 and the angle 30, and
    // the turn leads away from the direction to 90. One call turns by 45 degrees at most.
    const float angle = std::asin(std::clamp(sceVu0InnerProduct(axis, direction), -1.0f, 1.0f));
    if (std::abs(angle) < kSquare) return;
    const Matrix turn = SetRotationMatrixFromDir(hinge, std::clamp(angle, -kPi / 4, kPi / 4));
    for (int i = 0; i < 3; i++) sceVu0ApplyMatrix(local[i], turn, local[i]);
    frame->SetTransMatrix(local);
}

void LookAt(CFrame* frame, CFrame* target, int constraint) {
    // `target` must not be null here; a null `frame` is passed over by the other LookAt().
    Matrix place;
    target->GetLWMatrix(place);
    LookAt(frame, place[3], constraint);
}

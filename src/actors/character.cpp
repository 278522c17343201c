/*
 * Moves a character on by one frame and draws it. Step finds the set that holds motionNo, advances
 * that set's own state, poses the model, then drifts the light and plays the sounds whose frames
 * lie between the old time and the new. ShadowStep poses the shadow from the state that Step
 * leaves, so it belongs after it. Draw changes the scene's light for this character and puts it
 * back. The rest copies models, removes what later packs added, and fills the tables of lamps,
 * foot marks and events.
 */
#include "actors/character.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "core/scene_stop.h"
#include "graphics/framebuffer.h"
#include "graphics/mds_file.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "sound/effects.h"

// Overwrites the whole object, its position included, with a fresh one that first takes over what
// must survive. The tint choice survives too. Model and cloth pointers are dropped, not freed,
// since their memory belongs to the arenas.
void CCharacter::Initialize() {
    CCharacter fresh;
    fresh.texAnime = texAnime;
    fresh.tintIndex = tintIndex;
    std::ranges::copy(images, fresh.images);
    *this = fresh;
}

// The frame tables and the cloth are copied for a given model, so each model is copied before them
// and the new one handed on. The motion clips stay shared.
void CCharacter::CopyModels(CDataAlloc2& arena) {
    model = CopyFrameVu1(model, arena);
    modelFrames = CopyModelFrames(modelFrames, model, arena);
    shadowModel = CopyFrameVu1(shadowModel, arena);
    shadowFrames = CopyModelFrames(shadowFrames, shadowModel, arena);
    for (CCloth*& cloth : cloths) {
        if (cloth) cloth = CopyCloth(*cloth, model, arena);
    }
}

bool CCharacter::IsExtended() const {
    const auto isAdded = [](const MotionSet& set) { return !set.isLasting && !set.motion.clips.empty(); };
    const auto isThere = [](ConstBytes image) { return !image.empty(); };
    return std::any_of(motionSets + 1, std::end(motionSets), isAdded) ||
           std::any_of(images + 1, std::end(images), isThere);
}

bool CCharacter::HasMotionsIn(const CDataAlloc2& arena) const {
    return std::ranges::any_of(motionSets, [&](const MotionSet& set) { return arena.Holds(set.motion.clips.data()); });
}

// A cleared set spans -1 to -1, which FindSet matches to no number, so its motions are gone at
// once. Its events and foot marks go too, or they would keep their places in the shared tables.
void CCharacter::DeleteExtendMotion() {
    for (int set = 1; set < kMotionSets; set++) {
        if (motionSets[set].isLasting) continue;
        motionSets[set] = {};
        ClearEvent(set);
        ClearFootSound(set);
    }
}

void CCharacter::DeleteExtendTexture(int block) {
    const bool hasMore = std::any_of(images + 1, std::end(images), [](ConstBytes image) { return !image.empty(); });
    if (hasMore) {
        TexManager.DeleteTextureBlock(block);
        const LOADTEXTURE_INFO2 base[] = {{images[0], block}};
        TexManager.LoadTextureBlockEX(block, base);
        std::fill(images + 1, std::end(images), ConstBytes());
    }
    // Added packs may have brought animations, so the list is built anew from the text of the
    // model's own pack.
    if (infoText.empty()) return;
    texAnime.Clear();
    texAnime.LoadCFGFile(infoText);
}

// Place.

void CCharacter::SetPosition(float x, float y, float z) {
    CObject::SetPosition(x, y, z);
    if (model) model->SetPosition(x, y, z);
    if (shadowModel) shadowModel->SetPosition(x, y, z);
}

void CCharacter::SetRotation(float x, float y, float z) {
    CObject::SetRotation(x, y, z);
    if (model) model->SetRotation(x, y, z);
    if (shadowModel) shadowModel->SetRotation(x, y, z);
}

void CCharacter::SetScale(float x, float y, float z) {
    CObject::SetScale(x, y, z);
    if (model) model->SetScale(x, y, z);
    if (shadowModel) shadowModel->SetScale(x, y, z);
}

void CCharacter::GetWorldPosition(Vector& out) const {
    if (model && model->parent) {
        model->parent->GetWorldPosition(out, position);
    } else {
        out = position;
    }
}

// Builds a wall 40 wide and 60 high that touches the body's circle on the side of `from`. Nearness
// is measured on the level: with bodyRadius 7 the wall is there from 7 to 28 units away.
int CCharacter::PickUpPoly(const Vector& from, std::span<CCPoly> out) const {
    static constexpr float kHalfWidth = 20, kHalfHeight = 30;
    if (out.size() < 2) return 0;
    // At least 2, so a point that passes the next test is never at distance 0 and has a direction
    // to normalize.
    const float radius = std::max(bodyRadius, 2.0f);
    const Vector away{from.x - position.x, 0, from.z - position.z, 0};
    const float distance = DistVector(away);
    if (distance < radius || distance > 4 * radius || std::abs(from.y - position.y) > bodyHeight) return 0;

    Vector normal;
    sceVu0Normalize(normal, away);
    const auto corner = [&](float side, float up) {
        return Vector{position.x + radius * normal.x - side * normal.z, position.y + up,
                      position.z + radius * normal.z + side * normal.x, 1};
    };
    const Vector topLeft = corner(kHalfWidth, kHalfHeight), topRight = corner(-kHalfWidth, kHalfHeight);
    const Vector bottomLeft = corner(kHalfWidth, -kHalfHeight), bottomRight = corner(-kHalfWidth, -kHalfHeight);
    out[0] = {{topLeft, topRight, bottomLeft}, normal, 0, 0, 0, 0, {}};
    out[1] = {{bottomLeft, topRight, bottomRight}, normal, 0, 0, 0, 0, {}};
    return 2;
}

// Motion.

CCharacter::MotionSet* CCharacter::FindSet(int no) {
    for (MotionSet& set : motionSets) {
        if (set.firstMotion <= no && no < set.endMotion) return &set;
    }
    return nullptr;
}

MotionParam* CCharacter::GetMotionParam(int no) {
    MotionSet* set = FindSet(no);
    return set ? &set->motion : nullptr;
}

MOTION_INFO* CCharacter::GetMotionInfo(int no) {
    MotionSet* set = FindSet(no);
    if (!set) return nullptr;
    // Not below 0, since FindSet checked the start. The size still has to be checked: set 0 spans
    // 0 to 256 before it has a clip.
    const auto clip = static_cast<size_t>(no - set->firstMotion);
    return clip < set->motion.clips.size() ? &set->motion.clips[clip] : nullptr;
}

float CCharacter::GetNowTime() {
    const MotionParam* motion = GetMotionParam(motionNo);
    return motion ? motion->state.time : 0;
}

void CCharacter::SetMotionCamera(CCamera* camera) {
    for (MotionSet& set : motionSets) set.motion.state.camera = camera;
}

void CCharacter::Step() {
    motionStatus = kMotionNone;
    if (motionNo >= 0 && GetMotionInfo(motionNo)) StepMotion();
}

// Where a new clip starts. Between running and walking (1 and 2) the step goes on: it is taken up two frames ahead of
// where it was, since blending takes time.
static int FirstFrame(const MotionParam& motion, int motionNo) {
    const MOTION_INFO& clip = motion.clips[static_cast<size_t>(motion.state.clip)];
    if (motionNo != 1 && motionNo != 2) return clip.first;
    // With a clip from 0 to 20 and a next time of 19, the frame is 21, past the end, and wraps to
    // 21 - 20 = 1.
    const int frame = NextMotionTime_GET_EX(motion.clips, motion.state) + 2;
    return frame < clip.last ? frame : std::max(frame - (clip.last - clip.first), clip.first);
}

void CCharacter::StepMotion() {
    MotionSet& set = *FindSet(motionNo);
    MOTION_STATE& state = set.motion.state;
    // Clips are numbered within their set, so clip 2 of one set and clip 2 of another look alike.
    // No clip is -1, which makes the first clip played in another set count as new.
    if (playedSet != &set - motionSets) state.previousClip = -1;
    playedSet = static_cast<int>(&set - motionSets);
    const MOTION_INFO& clip = *GetMotionInfo(motionNo);
    const float before = state.time;

    float speed = motionSpeed > 0 ? motionSpeed : clip.speed;
    float blendSpeed = state.blendSpeed;
    // The larger of both speeds, so that the last step is noticed before the time passes the end.
    // At speed 0.5 with a last frame of 60 it is seen from 59.49 on.
    const float reach = std::max(speed, clip.speed) + 0.01f;
    // FirstFrame reads state.clip, so it has to be set before that call.
    state.clip = motionNo - set.firstMotion;
    const bool isNew = state.clip != state.previousClip;
    // On the way into a clip the time is still that of the one before.
    const bool isLastStep = !isNew && !state.blending && before >= static_cast<float>(clip.last) - reach;
    motionStatus = isLastStep ? kMotionEnds : kMotionPlaying;
    if (isNew) {
        state.nextFrame = FirstFrame(set.motion, motionNo);
        // A change into 1 or 2 reports kMotionPlaying, as the step goes on rather than starts.
        if (motionNo != 1 && motionNo != 2) motionStatus = kMotionStarted;
    }

    if ((motionFlags & kMotionHold) && isLastStep) speed = 0;
    if ((motionFlags & kMotionFreeze) || SceneStop.MotionStopFlag) speed = blendSpeed = 0;
    // Comes after the freeze, so that a frozen character still restarts: the blendSpeed of 0 is
    // overwritten here.
    if (motionFlags & kMotionRestart) {
        state.time = static_cast<float>(clip.first);
        state.nextFrame = clip.first;
        blendSpeed = 1;  // a blend on its way ends with this step
        motionFlags &= ~kMotionRestart;
    }
    SetMotionEX(modelFrames, set.motion.type, set.motion.clips, state, speed, blendSpeed);

    StepLight();
    StepSounds(playedSet, before, state.time);
}

void CCharacter::ShadowStep() {
    if (motionNo < 0 || !shadowModel || !GetMotionInfo(motionNo)) return;
    const MotionSet& set = *FindSet(motionNo);
    // A copy, so that clearing the camera and lookAt for the shadow leaves the state that the next
    // Step goes on from as it was.
    MOTION_STATE state = set.motion.state;
    state.camera = nullptr;
    state.lookAt = 0;
    PoseModel(shadowFrames, set.shadowMotion, state);
}

void CCharacter::ClothStep(int mode) {
    if (!model || SceneStop.MotionStopFlag) return;
    model->SetPosition(position);
    model->SetRotation(rotation.x, rotation.y, rotation.z);
    Vector feet;
    GetWorldPosition(feet);
    for (CCloth* cloth : cloths) {
        if (!cloth) continue;
        cloth->wind = wind;
        cloth->floorY = feet.y;
        cloth->Step(mode);
    }
}

void CCharacter::ClothFloor(int on) {
    for (CCloth* cloth : cloths) {
        if (cloth) cloth->floorOn = on;
    }
}

// Light.

void CCharacter::StepLight() {
    // Per step, so that changes are gradual: dimmed from 1, the brightness goes 0.92, 0.84, 0.76
    // and stops at 0.7; a tint channel on its way from 0 to 25 goes 10, 20, 25.
    static constexpr float kBrightnessStep = 0.08f, kTintStep = 10;
    brightness =
        dimmed ? std::max(brightness - kBrightnessStep, minBrightness) : std::min(brightness + kBrightnessStep, 1.0f);
    const Vector target = tintIndex == 0 || tintIndex == 1 ? tints[tintIndex] : Vector{};
    for (int i = 0; i < 3; i++) tint[i] += std::clamp(target[i] - tint[i], -kTintStep, kTintStep);
}

void CCharacter::ClearPointLight() {
    for (CFakePointLight& light : pointLights) light.on = 0;
}

int CCharacter::SetPointLight(const Vector& pos, float nearRange, float farRange, const Vector& color) {
    for (CFakePointLight& light : pointLights) {
        if (light.on) continue;
        light = {pos, color, nearRange, farRange, 1};
        return 1;
    }
    return 0;
}

// The first lamp in reach becomes the scene's fourth light, if that is free.
void CCharacter::AddPointLight(Matrix& directions, Matrix& colors) const {
    // Each light is a column of the directions, so the fourth is the w of three rows. All three at
    // 0 mean that it is free.
    if (directions[0].w != 0 || directions[1].w != 0 || directions[2].w != 0) return;
    for (const CFakePointLight& light : pointLights) {
        const float distance = DistVector(light.position, position);
        if (!light.on || distance > light.farRange) continue;
        Vector direction;
        Lanes(direction) = Lanes(light.position) - Lanes(position);
        sceVu0Normalize(direction, direction);
        for (int i = 0; i < 3; i++) directions[i].w = direction[i];
        // Full up to nearRange, then falling evenly to 0 at farRange: with 10 and 70, a distance
        // of 40 gives 1 - 30 / 60 = 0.5.
        const float fading = light.farRange - light.nearRange;
        const float share = distance <= light.nearRange ? 1 : 1 - SafeDivide(distance - light.nearRange, fading);
        colors[3] = {light.color.x * share, light.color.y * share, light.color.z * share, light.color.w};
        return;
    }
}

static void Scale(Vector& color, float factor) {
    color = {color.x * factor, color.y * factor, color.z * factor, color.w};
}

void CCharacter::Draw() {
    Vector sceneAmbient;
    Matrix directions, sceneColors;
    MGGetAmbient(sceneAmbient);
    MGGetPLight(directions, sceneColors);
    const Matrix sceneDirections = directions;
    Vector ambient = sceneAmbient;
    Matrix colors = sceneColors;

    // Before the dimming, so that the lamp is dimmed along with the scene's lights.
    AddPointLight(directions, colors);
    if (brightness < 1) {
        Scale(ambient, brightness);
        for (Vector& color : colors.row) Scale(color, brightness);
    }
    // Added after the dimming, so that tint and ambientAdd keep their full strength on a dark
    // character.
    for (int i = 0; i < 3; i++) ambient[i] += ambientAdd[i] + tint[i];
    if (alpha >= 0) ambient.w = alpha;

    MGSetAmbient(ambient);
    MGSetPLight(directions, colors);
    if (model) {
        model->SetPosition(position);
        model->SetRotation(rotation.x, rotation.y, rotation.z);
        model->SetScale(scale);
        MGDraw(model);
    }
    for (CCloth* cloth : cloths) {
        if (cloth) cloth->Draw();
    }
    // The light is shared by the whole scene: left as it is, what is drawn next would get this
    // character's tint and alpha.
    MGSetAmbient(sceneAmbient);
    MGSetPLight(sceneDirections, sceneColors);
}

void CCharacter::DrawShadow() {
    static constexpr float kPlaneBelow = 12.8f;
    if (!shadowModel) return;
    shadowModel->SetScale(scale);
    shadowModel->SetRotation(rotation.x, rotation.y, rotation.z);
    shadowModel->SetPosition(position);
    MGDrawShadow(shadowModel, {position.x, position.y - kPlaneBelow, position.z, 1}, {0, 1, 0, 0});
}

// Sounds.

void CCharacter::SetFootSound(float frame0, float frame1, int set) {
    int foot = 0;
    for (FootMark& mark : footMarks) {
        if (mark.frame >= 0) continue;
        mark = {ToInt(foot == 0 ? frame0 : frame1), foot, set};
        if (++foot == 2) return;
    }
}

void CCharacter::ClearFootSound(int set) {
    for (FootMark& mark : footMarks) {
        if (mark.set == set) mark = {};
    }
}

void CCharacter::SetEvent(float frame, int kind, int value, int set) {
    for (MotionEvent& event : events) {
        if (event.frame >= 0) continue;
        event = {ToInt(frame), kind, value, set};
        return;
    }
}

void CCharacter::ClearEvent(int set) {
    for (MotionEvent& event : events) {
        if (set < 0 || event.set == set) event = {};
    }
}

// What stands between the times before and after a step. A step of a frame or more is a jump, and silent.
void CCharacter::StepSounds(int set, float from, float to) {
    // The start counts and the end doesn't, so a frame where two steps meet sounds once: frame 12
    // is silent from 11.5 to 12 and heard from 12 to 12.5.
    const auto isPassed = [&](const auto& mark) {
        const auto frame = static_cast<float>(mark.frame);
        return mark.frame >= 0 && mark.set == set && from <= frame && frame < to;
    };
    if (std::abs(to - from) < 1) {
        Vector place;
        GetWorldPosition(place);
        for (const FootMark& mark : footMarks) {
            if (!footSoundOn || footSoundId < 0 || footWait != 0 || !isPassed(mark)) continue;
            SndPlayFootSound(footSoundId, mark.foot, place);
            // Silences the other foot within this step as well. The countdown below already runs
            // in this step, so the next foot mark can be heard five steps later.
            footWait = 5;
        }
        for (const MotionEvent& event : events) {
            if (!eventOn || !isPassed(event)) continue;
            if (event.kind == kEventFootstep && footSoundOn) SndPlayFootSound(footSoundId, event.value, place);
            if (event.kind == kEventSound) SndSePlay(event.value, -1, 0);
        }
    }
    footWait = std::max(footWait - 1, 0);
}

// The hero.

void CMainChara::Initialize() {
    // The base replaces only its own part of the object, so the hero's extra field is cleared
    // separately.
    CCharacter::Initialize();
    ground = {};
}

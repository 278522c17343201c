/*
 * Binds an animation to model frames and plays it axis by axis. Binding packs the frames into a
 * list and sets the running value; each play writes that value to the first frame, copies the
 * first frame's transform to the rest, and only then works out the next value. Two patterns also
 * rewrite the sequence's own limits or step, so a sequence is running state and has to be bound
 * again to start afresh.
 */
#include "actors/object_anime.h"

#include <algorithm>
#include <cstring>

#include "actors/part_formats.h"
#include "core/numbers.h"
#include "core/scene_stop.h"
#include "graphics/frame.h"
#include "graphics/vecmath.h"

int InitObjAnime(CFrame* model, OBJ_ANIME_SEQ* sequence) {
    // The other overload returns 1 even when it found no frame, so the first slot is checked as
    // well.
    return InitObjAnime({&model, 1}, sequence) && sequence->frames[0];
}

int InitObjAnime(std::span<CFrame* const> models, OBJ_ANIME_SEQ* sequence) {
    OBJ_ANIME_SEQ& s = *sequence;
    // Cleared before the kind is tested, so a sequence with nothing to animate keeps no old
    // pointers.
    std::ranges::fill(s.frames, nullptr);
    if (s.kind < 0) return 0;
    int count = 0;
    for (CFrame* model : models) {
        if (model && s.name[0]) model = model->SearchFrame(s.name);
        // Slots fill without gaps, so the first is null only if nothing was found.
        if (model && count < OBJ_ANIME_SEQ::kFrames) s.frames[count++] = model;
    }
    s.value = s.start;
    return 1;
}

int InitObjAnime(std::span<CFrame* const> models, const EPARTS_FUNC_DATA& point, OBJ_ANIME_SEQ* sequence) {
    if (point.kind != kFuncObjAnime) return 0;
    OBJ_ANIME_SEQ& s = *sequence;
    // Only 15 characters are copied; this byte ends a name that fills the record's field.
    s.name[sizeof point.frame - 1] = 0;
    std::memcpy(s.name, point.frame, sizeof point.frame - 1);
    s.kind = ToInt(point.pos.x);
    s.pattern = ToInt(point.pos.y);
    s.flag = point.flag;
    s.start = point.rot;
    s.end = point.value;
    s.step = point.size;
    const int period = ToInt(point.pos.z);
    // From 0 to 90 with a period of 30 gives a step of 3 a call.
    if (period > 0) Lanes(s.step) = (Lanes(s.end) - Lanes(s.start)) / static_cast<float>(period);
    const int bound = InitObjAnime(models, sequence);
    // Has to follow the binding, which sets the value to the start.
    if (period > 0) s.value = point.size;
    return bound;
}

static void Apply(const OBJ_ANIME_SEQ& s) {
    CFrame* const first = s.frames[0];
    if (!first) return;
    switch (s.kind) {
        case OBJ_ANIME_SEQ::kRotation:
            first->SetRotType(2);
            first->SetRotation(s.value.x * kPi / 180, s.value.y * kPi / 180, s.value.z * kPi / 180);
            break;
        case OBJ_ANIME_SEQ::kPosition: first->SetPosition(s.value); break;
        case OBJ_ANIME_SEQ::kScale: first->SetScale(s.value); break;
        case OBJ_ANIME_SEQ::kColor:
            first->attr.color = s.value;
            first->attr.constColor = 1;
            break;
        default: break;
    }
    // Read back from the frame, so the others take its whole transform and not just the animated
    // part.
    Vector rotation;
    first->GetRotation(rotation);
    for (CFrame* frame : std::span(s.frames).subspan(1)) {
        if (!frame) continue;
        frame->SetRotType(2);
        frame->SetRotation(rotation.x, rotation.y, rotation.z);
        frame->SetPosition(first->position);
        frame->SetScale(first->scale);
        if (s.kind != OBJ_ANIME_SEQ::kColor) continue;
        frame->attr.color = first->attr.color;
        frame->attr.constColor = 1;
    }
}

// A step of 0 takes the second test. A stopped axis lies exactly on its end and so doesn't pass it
// again.
static bool HasPassed(float value, float end, float step) { return step > 0 ? value > end : value < end; }

// Limits may come in either order.
static float KeptBetween(float value, float a, float b) { return std::clamp(value, std::min(a, b), std::max(a, b)); }

static void AdvanceAxis(OBJ_ANIME_SEQ& s, int axis) {
    float &value = s.value[axis], &start = s.start[axis], &end = s.end[axis], &step = s.step[axis];
    switch (s.pattern) {
        case OBJ_ANIME_SEQ::kSteady: value += step; break;
        case OBJ_ANIME_SEQ::kLoop:
            value += step;
            if (HasPassed(value, end, step)) value = start;
            break;
        case OBJ_ANIME_SEQ::kPingPong:
            value += step;
            if (!HasPassed(value, end, step)) break;
            value = end;
            step = -step;
            // With the limits swapped, the same test serves the way back: 0 to 10 by 4 gives 4, 8,
            // 10, 6, 2, 0.
            std::swap(start, end);
            break;
        case OBJ_ANIME_SEQ::kStop:
            value += step;
            if (!HasPassed(value, end, step)) break;
            value = end;
            step = 0;
            break;
        case OBJ_ANIME_SEQ::kRandom:
        case OBJ_ANIME_SEQ::kRandomGrey: value = start + (end - start) * rnd(); break;
        case OBJ_ANIME_SEQ::kRandomWalk:
        case OBJ_ANIME_SEQ::kRandomWalkGrey: value = KeptBetween(value + step * (rnd() - 0.5f), start, end); break;
        default: break;
    }
}

void ObjAnimePlay(OBJ_ANIME_SEQ* sequence) {
    OBJ_ANIME_SEQ& s = *sequence;
    if (SceneStop.all_stop || s.kind < 0) return;
    Apply(s);
    AdvanceAxis(s, 0);
    if (s.pattern == OBJ_ANIME_SEQ::kRandomGrey || s.pattern == OBJ_ANIME_SEQ::kRandomWalkGrey) {
        // One draw serves all three axes, which keeps a colour grey.
        s.value.y = s.value.z = s.value.x;
    } else {
        AdvanceAxis(s, 1);
        AdvanceAxis(s, 2);
    }
    if (s.kind != OBJ_ANIME_SEQ::kRotation) return;
    for (int axis = 0; axis < 3; axis++) {
        // Takes off a single turn: 183 becomes -177.
        if (s.value[axis] > 180) s.value[axis] -= 360;
        if (s.value[axis] < -180) s.value[axis] += 360;
    }
}

// The balloon of scenes: where it opens, and when.

#include <algorithm>
#include <cstdlib>

#include "actors/npc.h"
#include "event/event_local.h"
#include "graphics/camera.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "script/message_window.h"

static constexpr int kPatience = 50;  // frames: nobody waits for a long flight

// As the picture will be when the camera has arrived.
static void LookFromGoal(const CCamera& camera) {
    // Works on a copy, so the real camera keeps flying. The view matrix set below is shared,
    // though, and the caller has to put the event's own view back.
    CCamera goal = camera;
    goal.pos = goal.nextPos;
    goal.ref = goal.nextRef;
    Matrix view;
    goal.GetCameraMatrix(view);
    MGSetViewMatrix(view, goal.pos);
}

static bool HasArrived(const CCamera& camera) {
    constexpr float kNear = 2;
    return DistVector(camera.pos, camera.nextPos) < kNear && DistVector(camera.ref, camera.nextRef) < kNear;
}

namespace {
struct Faces {
    // One place for each switched actor and one for the main character; AddFace relies on this
    // room.
    RECT face[kSwitchedActors + 1];
    size_t count = 0;
};
}  // namespace

static void AddFace(Faces& faces, const CCharacter& who) {
    constexpr float kHalf = 4.5f;
    constexpr int kFar = 10;  // pixels: a face that is smaller may be covered
    const MesPoint middle = GetScrPosFromChar(who);
    Vector chin;
    who.GetWorldPosition(chin);
    chin.y += who.FaceHeight() - kHalf;
    ScreenPoint low;
    if (!MGRotTransPers2D(low, chin, 0)) return;
    // Half the face's size in pixels, from its middle to a point 4.5 units lower. With the middle
    // at (200, 100) and the chin at y 112, half is 12 and the square is 24 wide from (188, 88). At
    // 10 or less the face is left out.
    const int half = std::abs(low.y - middle.y);
    if (half > kFar) faces.face[faces.count++] = {middle.x - half, middle.y - half, 2 * half, 2 * half};
}

static void PlaceBalloon(ClsMes& window) {
    const EVENT_STATE& state = EventState;
    // Must come first, as all screen points below are worked out with this view.
    if (EdEventInfo.camera) LookFromGoal(*EdEventInfo.camera);
    Faces faces;
    if (EdEventInfo.main_chara && EventCast.main_switches.draw) AddFace(faces, *EdEventInfo.main_chara);
    for (int i = 0; const CNPCharacter* const actor = GetNPC(i); i++) {
        if (actor->CheckDraw() && EventCast.npc_switches[i].draw) AddFace(faces, *actor);
    }
    window.AutoSet(GetScrPosFromChar(*state.speaker), GetScrPosFromChar(*state.listener),
                   std::span(faces.face).first(faces.count));
    // Ends the look from the goal, so the rest of the frame uses the event's camera again.
    ApplyEventCamera();
}

void SetBalloon(ClsMes& window, const CCharacter& speaker, const CCharacter& listener) {
    EventState.balloon = &window;
    EventState.speaker = &speaker;
    EventState.listener = &listener;
    // Only an animated window that has not begun to open waits for the camera.
    EventState.balloonWaits = window.animated && window.scale <= 0 ? kPatience : 0;
    PlaceBalloon(window);
}

void StepBalloon(ClsMes& window) {
    EVENT_STATE& state = EventState;
    const bool speaks = &window == state.balloon;
    if (speaks && state.balloonWaits > 0) {
        const CCamera* const camera = EdEventInfo.camera;
        // The count runs only while the camera is still under way: from 50 it returns 49 times and
        // then places the balloon anyway. Until then the window is not stepped either, so it does
        // not open early.
        if (camera && !HasArrived(*camera) && --state.balloonWaits > 0) return;
        state.balloonWaits = 0;
        PlaceBalloon(window);
    }
    if (speaks) window.PointAt(GetScrPosFromChar(*state.speaker));
    window.Step();
}

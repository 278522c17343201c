/*
 * Draws objects that have a model for each level of detail, and map objects with further frames
 * for shadow, shade and collision. The object's own position, rotation and scale are what counts:
 * they are written into a frame just before it is drawn or handed out, so a frame is up to date
 * only after such a call. Map objects with a negative number aren't drawn, and missing frames are
 * passed over.
 */
#include "actors/object.h"

#include <algorithm>

#include "core/numbers.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"

float CObject::GetDistance(const CObject& other) const { return DistVector(position, other.position); }

// Points from this object to the other, with the distance as its length.
void CObject::GetDir(const CObject& other, Vector& out) const { Lanes(out) = Lanes(other.position) - Lanes(position); }

// CObjectFrame.

void CObjectFrame::Initialize(CFrameVu1* frame) {
    *this = CObjectFrame();
    frames[0] = frame;
}

void CObjectFrame::SetFrame(CFrameVu1* frame, int level) {
    if (Within(level, kLevels)) frames[level] = frame;
}

static CFrame* FindPart(CFrame* model, const char* name) { return model ? model->SearchFrame(name) : nullptr; }

static void ShowPart(CFrame* model, const char* name, int on) {
    // A level's model may lack the part; it is then left as it is.
    if (CFrame* part = FindPart(model, name)) part->attr.drawState = static_cast<int16_t>(on);
}

void CObjectFrame::FrameObjectOnOff(const char* name, int on) {
    if (!name) return;
    for (CFrameVu1* frame : frames) ShowPart(frame, name, on);
}

void CObjectFrame::Place(CFrame* frame) const {
    frame->SetPosition(position);
    frame->SetRotation(rotation.x, rotation.y, rotation.z);
    frame->SetScale(scale);
}

void CObjectFrame::Draw() {
    if (!shown || !frames[0]) return;
    Place(frames[0]);
    MGDraw(frames[0]);
}

int CObjectFrame::DrawLOD(std::span<const float, kLevels> limits, int minLevel, int maxLevel) {
    if (!shown || !frames[0]) return -1;
    minLevel = std::clamp(minLevel, 0, kLevels - 1);
    // Clamped from minLevel up, so minLevel wins if the two come in the wrong order. std::clamp
    // below needs them ordered.
    maxLevel = std::clamp(maxLevel, minLevel, kLevels - 1);
    // With equal bounds the distance isn't worked out at all. A level without a model falls back
    // to the next lower number, and frames[0], tested above, ends that search.
    int level = minLevel == maxLevel ? minLevel : std::clamp(LevelByDistance(limits), minLevel, maxLevel);
    while (!frames[level]) level--;
    Place(frames[level]);
    MGDraw(frames[level]);
    return level;
}

// The last limit that the distance has reached; the first one makes no difference.
int CObjectFrame::LevelByDistance(std::span<const float, kLevels> limits) const {
    // The distance is always taken from the first model, which needs only its position for this;
    // DrawLOD() places the chosen one fully afterwards.
    frames[0]->SetPosition(position);
    Vector origin;
    frames[0]->GetWorldPosition(origin, {0, 0, 0, 1});
    // In view space the camera is the origin, so the vector's product with itself is the squared
    // distance. The limits are squared to match, which saves the root.
    sceVu0ApplyMatrix(origin, mgRenderInfo.view, origin);
    const float squaredDistance = sceVu0InnerProduct(origin, origin);
    int level = 0;
    // Stops at the first limit not reached, so limits must rise. If they begin with 10 and 50, a
    // distance of 30 gives level 0, and so does 5.
    for (int i = 0; i < kLevels && squaredDistance >= limits[static_cast<size_t>(i)] * limits[static_cast<size_t>(i)];
         i++) {
        level = i;
    }
    return level;
}

// CMapObject.

void CMapObject::Initialize() { *this = CMapObject(); }

void CMapObject::FrameObjectOnOff(const char* name, int on) {
    if (!name) return;
    CObjectFrame::FrameObjectOnOff(name, on);
    ShowPart(shadowFrame, name, on);
    ShowPart(shadeFrame, name, on);
    // Collision has a switch of its own, so a part that is turned off here stops counting for it
    // as well as disappearing.
    for (CFrameVu1* frame : {collisionFrame, cameraCollisionFrame}) {
        if (CFrame* part = FindPart(frame, name)) part->collisionState = on;
    }
}

void CMapObject::Draw() {
    if (number >= 0) CObjectFrame::Draw();
}

int CMapObject::DrawLOD(std::span<const float, kLevels> limits, int minLevel, int maxLevel) {
    return number >= 0 ? CObjectFrame::DrawLOD(limits, minLevel, maxLevel) : -1;
}

CFrameVu1* CMapObject::GetCollisionFrame() {
    if (!shown || !collisionFrame) return nullptr;
    // Placed on each request, because the object may have moved since the last one.
    Place(collisionFrame);
    return collisionFrame;
}

// Shadows and shades keep the size that their models have.
void CMapObject::DrawShadow() {
    if (!shown || !shadowFrame) return;
    shadowFrame->SetPosition(position);
    shadowFrame->SetRotation(rotation.x, rotation.y, rotation.z);
    MGDrawShadow(shadowFrame, {position.x, position.y + shadowOffset, position.z, 1}, {0, 1, 0, 0});
}

void CMapObject::DrawShade() {
    if (!shown || !shadeFrame) return;
    shadeFrame->SetPosition(position);
    shadeFrame->SetRotation(rotation.x, rotation.y, rotation.z);
    MGDrawShade(shadeFrame);
}

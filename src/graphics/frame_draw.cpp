// Drawing of model frames: billboards, the test against the view, register states, lights.

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"
#include "platform/vu1_layout.h"

// Draws a tree of model frames into a VIF1 packet, parent before children. DrawVu1 finds a frame's
// world matrix, through FaceCamera for a billboard, lets CanFade and TestView drop a mesh that
// can't be seen, and hands the rest to DrawVisual. One RenderInfo serves the whole walk: fogOn and
// eyeOutside are written before each mesh, while lightDir and ambient are changed for one mesh's
// draw and then put back. Its renderMode tells a normal pass from the shadow passes, which keep
// the registers their caller has set.
void CFrameVu1::Initialize() {
    CFrame::Initialize();
    visual = nullptr;
}

// Turns the frame to the camera; its size and place stay.
void CFrameVu1::FaceCamera(const RenderInfo& ri) {
    Matrix old;
    // world may still hold the matrix turned at an earlier draw, so it is marked stale before the
    // frame's own place is asked for.
    worldValid = 0;
    GetLWMatrix(old);
    const Vector toCamera{ri.cameraPos.x - old[3].x, ri.cameraPos.y - old[3].y, ri.cameraPos.z - old[3].z, 0};
    Vector level;
    sceVu0Normalize(level, {toCamera.x, 0, toCamera.z, 0});
    if (level.x == 0 && level.z == 0) level.z = 1;  // the camera stands right above or below

    // The rows are the axes: z points level at the camera, x is level and square to it. With the
    // camera straight along +x, level is (1, 0, 0) and the x axis becomes (0, 0, -1).
    Matrix turned{{{level.z, 0, -level.x, 0}, {0, 1, 0, 0}, level, {0, 0, 0, 1}}};
    if (attr.billboard == kBillboardFull) {
        Vector direction;
        sceVu0Normalize(direction, toCamera);
        // The direction has length 1, so flat and direction.y are the cosine and sine of the
        // camera's height angle. For a camera 3 away and 4 up they are 0.6 and 0.8.
        const float flat = std::sqrt(direction.x * direction.x + direction.z * direction.z);
        const Matrix tilt{{{1, 0, 0, 0}, {0, flat, -direction.y, 0}, {0, direction.y, flat, 0}, {0, 0, 0, 1}}};
        sceVu0MulMatrix(turned, turned, tilt);
    }
    for (int axis = 0; axis < 3; axis++) {
        const float length = DistVector(old[axis]);
        for (int i = 0; i < 3; i++) turned[axis][i] *= length;
    }
    turned[3] = {old[3].x, old[3].y, old[3].z, 1};
    world = turned;
    ClearChildrensWorld();
    worldValid = 1;
}

// Where a mesh's box lies in the view.
struct ViewTest {
    bool visible = true;
    bool eyeOutside = false;  // the eye can't be in the mesh
};

// Whether a mesh darkens what lies below it in this pass.
static bool Darkens(const CBoxVu0& mesh, const Matrix& localToWorld, const RenderInfo& ri) {
    Vector middle;
    Lanes(middle) = (Lanes(mesh.min) + Lanes(mesh.max)) / 2;
    sceVu0ApplyMatrix(middle, localToWorld, {middle.x, middle.y, middle.z, 1});
    sceVu0ApplyMatrix(middle, ri.view, middle);
    return middle.z > ri.darkensFrom && middle.z < ri.darkensTo;
}

static ViewTest TestView(const CFrame& frame, const Matrix& localToWorld, const RenderInfo& ri) {
    if (ri.renderMode != kRenderNormal && !Darkens(frame.box, localToWorld, ri)) return {.visible = false};
    CBoxVu0 box = frame.box;
    Matrix toView = ri.view;
    if (ri.renderMode != kRenderShadow) {
        sceVu0MulMatrix(toView, toView, localToWorld);
    } else {
        // The box around the mesh and its shadow, in the world.
        CBoxVu0 shadow;
        Matrix toPlane;
        sceVu0MulMatrix(toPlane, ri.shadowMatrix, localToWorld);
        // The shadow's box comes first, while box still holds the mesh's own coordinates; the next
        // line overwrites it.
        TransformBox(shadow, toPlane, box);
        TransformBox(box, localToWorld, box);
        VectorMax(box.max, box.max, shadow.max);
        VectorMin(box.min, box.min, shadow.min);
    }
    Vector corner[8];
    for (int i = 0; i < 8; i++) {
        sceVu0ApplyMatrix(corner[i], toView, BoxCorner(box, i));
        // A corner behind the eye has a negative z, and dividing by that would throw it to the
        // other side: x 5 at z -2 has to give 2.5, not -2.5.
        const float depth = std::abs(corner[i].z);
        corner[i].x = SafeDivide(corner[i].x, depth);
        corner[i].y = SafeDivide(corner[i].y, depth);
    }
    CreateBBox(box, corner);
    const Vector& max = box.max;
    const Vector& min = box.min;

    const float pixel = SafeDivide(1.0f, ri.screenScale.x);  // at distance 1
    const float grown = frame.attr.remake ? 2.0f : 1.0f;     // a mesh that changes may have left its box
    const float halfWidth = kFieldWidth / 2 * pixel * grown;
    const float halfHeight = kFieldHeight / 2 * pixel * grown;
    const bool visible = min.x <= halfWidth && max.x >= -halfWidth && min.y <= halfHeight && max.y >= -halfHeight &&
                         max.z >= ri.clipMin.z;
    // Growth also moves the near side towards the eye: with depths 10 to 14 and grown 2, it is 10
    // - 4 = 6 that must lie beyond the limit.
    return {visible, visible && min.z - (max.z - min.z) * (grown - 1) > ri.clipMin.z};
}

// Whether anything of a mesh can be what one sees in part: it is at a wall that fades, or near the line of sight.
static bool CanFade(const VuSight& sight, const CBoxVu0& mesh, const Matrix& localToWorld) {
    CBoxVu0 box;
    TransformBox(box, localToWorld, mesh);
    const auto isNear = [&](int axis) {
        const float eye = sight.eye[axis], feet = sight.feet[axis];
        return std::min(eye, feet) - sight.kBeside < box.max[axis] &&
               std::max(eye, feet) + sight.kBeside > box.min[axis];
    };
    // Overlap in both x and z means the widened rectangle around the line from eye to feet, which
    // is more than the line itself. Height isn't looked at.
    if (isNear(0) && isNear(2)) return true;
    return std::any_of(sight.openWall, sight.openWall + sight.openWalls, [&](const VuOpenWall& wall) {
        const auto fades = [](float share) { return share > 0 && share < 1; };
        // Called with min and max it gives the box's least reach along (wall.x, wall.z), with max
        // and min the greatest. For a wall of (-1, 0) and a box from x 2 to 5 these are -5 and -2.
        const auto along = [&](const Vector& a, const Vector& b) {
            return wall.x * (wall.x > 0 ? a.x : b.x) + wall.z * (wall.z > 0 ? a.z : b.z);
        };
        return (fades(wall.wall) || fades(wall.things)) && along(box.min, box.max) < wall.front &&
               along(box.max, box.min) > wall.back;
    });
}

static void SetStates(sceVif1Packet* packet, const CFrameAttr& attr, bool isFaint = false) {
    sceGsTest test = mgPixelTest;
    if (attr.alphaRef >= 0) test.AREF = static_cast<uint8_t>(attr.alphaRef);
    if (attr.depthAlways) {
        test.ZTE = 1;
        test.ZTST = kDepthAlways;
    }
    sceGsZbuf zbuf = mgZBuffer;
    zbuf.ZMSK = attr.zWrite == 0 || isFaint;
    sceGsAlpha alpha = mgAlpha;
    if (attr.blend > 0) alpha = kAlphaAdd;
    if (attr.blend < 0) alpha = kAlphaSubtract;
    GsRegisterWriter registers(packet);
    registers.Add(kGsTEST_1, test);
    registers.Add(kGsZBUF_1, zbuf);
    registers.Add(kGsALPHA_1, alpha);
}

// Frames that aren't lit from any side: only the ambient colour counts.
static void OverrideLights(RenderInfo& ri, const CFrameAttr& attr) {
    // With both flags set, ambientOnly wins. It makes up for the lost light with 30% of the first
    // light's colour: ambient 40 and light 100 give 70.
    if (attr.ambientOnly) {
        ri.lightDir = {};
        for (int i = 0; i < 3; i++) ri.ambient[i] += 0.3f * ri.lightColor[0][i];
    } else if (attr.constColor) {
        ri.lightDir = {};
        for (int i = 0; i < 3; i++) ri.ambient[i] = attr.color[i];
    }
}

void CFrameVu1::DrawVisual(sceVif1Packet* packet, RenderInfo* ri, const Matrix& localToWorld) {
    const bool isNormal = ri->renderMode == kRenderNormal;
    // Only the normal pass sets registers for each mesh. MGDrawShadow and MGDrawShade set theirs
    // before the walk, and a frame's own settings would undo them.
    if (isNormal) SetStates(packet, attr, ri->sight && ri->sight->drawsFaint);
    const Matrix lightDir = ri->lightDir;
    const Vector ambient = ri->ambient;
    if (isNormal) OverrideLights(*ri, attr);  // shadows fall away from the sun, however the mesh is lit

    if (attr.remake) visual->RemakeData();
    attr.remake = 0;
    visual->DrawVu1(packet, localToWorld, ri, kProgramMesh);

    ri->lightDir = lightDir;
    ri->ambient = ambient;
    if (isNormal) SetStates(packet, CFrameAttr());
}

void CFrameVu1::DrawVu1(sceVif1Packet* packet, RenderInfo* ri) {
    Matrix localToWorld;
    if (attr.billboard) {
        FaceCamera(*ri);
        localToWorld = world;
    } else {
        GetLWMatrix(localToWorld);
    }
    // Hidden with all its children. A drawState of 0 is different: the mesh is left out, but the
    // children are still visited.
    if ((attr.drawState & (kFrameOn | kFrameNoChildren)) == kFrameNoChildren) return;

    const bool isFaintLook = ri->sight && ri->sight->drawsFaint;
    const bool drawsMesh = visual && attr.drawState != 0 && (!isFaintLook || CanFade(*ri->sight, box, localToWorld));
    ViewTest place;
    if (drawsMesh && attr.cull) place = TestView(*this, localToWorld, *ri);

    ri->fogOn = attr.fog;
    ri->eyeOutside = place.eyeOutside;
    // A mesh waiting for its remake goes on even when out of view, because DrawVisual is where the
    // data is rebuilt and the flag cleared.
    if (drawsMesh && (place.visible || attr.remake)) DrawVisual(packet, ri, localToWorld);

    if (attr.drawState & kFrameNoChildren) return;
    for (CFrame* frame = child; frame; frame = frame->brother) {
        if (!(frame->attr.drawState & kFrameSkipped)) frame->DrawVu1(packet, ri);
    }
}

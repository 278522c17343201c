/*
 * Fills mgRenderInfo, the shared record of projection, view, lights and fog, and works out single
 * points, colours and clip codes from it. The projection comes first: MGSetRenderInfo leaves
 * viewScreen and worldScreen alone, and MGSetViewMatrix builds both from the scales it finds, so
 * after a new projection the view has to be set again. MGRotTransPers and MGRotTransPers2D go
 * through Project, while sprite corners and clip tests use worldScreen. The window and the drawing
 * registers go into the current VIF1 packet, where they act on what is added after them.
 */
#include "graphics/render_state.h"

#include <algorithm>

#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/vecmath.h"

// Both depths fit the 24 bits that a vertex has for its depth; the greatest such value is
// 16,777,215.
static constexpr float kNearestDepth = 16700000.0f;
static constexpr float kFarthestDepth = 1.0f;
static constexpr float kScreenCentre = 2048.0f;
static constexpr float kScreenRange = 4095.9f;         // primitive coordinates end here
static constexpr float kViewHeight = 224.0f / 480.0f;  // lines of a field for a screen of square pixels

void MGSetRenderInfo(float screenDistance, float nearClip, float farClip) {
    RenderInfo& info = mgRenderInfo;
    const float s = screenDistance;
    const float n = nearClip;
    const float f = farClip;
    // depth = depthOffset + depthScale / z
    const float depthScale = SafeDivide(n * f * (kNearestDepth - kFarthestDepth), f - n);
    // The plain f is f times kFarthestDepth, which is 1; another farthest depth would have to be
    // multiplied in here. With n = 1 and f = 2 the scale is 33,399,998 and the offset -16,699,998,
    // so z = 1 gives 16,700,000 and z = 2 gives 1.
    const float depthOffset = SafeDivide(f - kNearestDepth * n, f - n);

    info.projection = s;
    info.screenScale = {s, s, depthScale, info.screenScale.w};
    info.screenOffset = {kScreenCentre, kScreenCentre, depthOffset, info.screenOffset.w};
    info.clipMin = {0, 0, n, n};
    info.clipMax = {kScreenRange, kScreenRange, f, f};
}

// The clip distances are read back from the record, so MGSetRenderInfo must have set them before.
void MGSetProjection(float screenDistance) {
    MGSetRenderInfo(screenDistance, mgRenderInfo.clipMin.z, mgRenderInfo.clipMax.z);
}

float MGGetProjection() { return mgRenderInfo.projection; }

void MGSetViewMatrix(const Matrix& view) {
    RenderInfo& info = mgRenderInfo;
    info.view = view;
    // The y of all four rows makes up the y of a transformed point, so this squeezes the view, its
    // translation included, to the lines of a field.
    for (Vector& v : info.view.row) v.y *= kViewHeight;
    const Vector& scale = info.screenScale;
    // Applied to a point of the view and divided by w, which is its z, this gives x * scale.x / z
    // + 2048, and screenOffset.z + scale.z / z as the depth, just as Project does.
    info.viewScreen = {{{scale.x, 0, 0, 0},
                        {0, scale.x, 0, 0},
                        {kScreenCentre, kScreenCentre, info.screenOffset.z, 1},
                        {0, 0, scale.z, 0}}};
    sceVu0MulMatrix(info.worldScreen, info.viewScreen, info.view);

    // The third column of the view is the viewing direction in world coordinates. Yaw and pitch
    // are those of its opposite.
    const Vector back{-view[0].z, -view[1].z, -view[2].z, 0};
    info.yaw = DirectionHeading(back, 0);
    info.pitch = DirectionPitch(back);
}

void MGSetViewMatrix(const Matrix& view, const Vector& cameraPosition) {
    MGSetViewMatrix(view);
    mgRenderInfo.cameraPos = cameraPosition;
}

void MGSetPLight(const Matrix& directions, const Matrix& colours) {
    mgRenderInfo.lightDir = directions;
    mgRenderInfo.lightDir[3] = mgZeroVector;
    mgRenderInfo.lightColor = colours;
    // Without a w in the colours the lights add nothing to the w that MGCalcColor returns: it is
    // that of the ambient colour.
    for (Vector& colour : mgRenderInfo.lightColor.row) colour.w = 0;
}

void MGGetPLight(Matrix& directions, Matrix& colours) {
    directions = mgRenderInfo.lightDir;
    colours = mgRenderInfo.lightColor;
}

// Only the pointer is kept, so the object has to stay alive until another one or null is set.
void MGSetSight(const VuSight* sight) { mgRenderInfo.sight = sight; }

void MGSetAmbient(const Vector& colour) { mgRenderInfo.ambient = colour; }
void MGGetAmbient(Vector& colour) { colour = mgRenderInfo.ambient; }

void MGSetFogParm(float nearDepth, float farDepth, uint8_t r, uint8_t g, uint8_t b, float valueAtFar,
                  float valueAtNear) {
    RenderInfo& info = mgRenderInfo;
    const float range = farDepth - nearDepth;
    const float change = valueAtFar - valueAtNear;
    info.fogFarValue = valueAtFar;
    info.fogNearValue = valueAtNear;
    // The two coefficients make the curve pass through both given values. Depths 100 and 300 with
    // 255 near and 55 far give fogA = -45 and fogB = 30000: 255 at 100, 155 at 150 and 55 at 300.
    info.fogA = (valueAtFar + valueAtNear + SafeDivide(change * (farDepth + nearDepth), range)) / 2;
    info.fogB = SafeDivide(-farDepth * nearDepth * change, range);
    info.fogColor[0] = r;
    info.fogColor[1] = g;
    info.fogColor[2] = b;
}

void MGSetBGColor(float r, float g, float b, float a) {
    // One component that isn't negative is enough to keep clearing on. The stored colour has no
    // negative parts, so setting again what was stored here turns clearing on.
    mgClearBackFlag = !(r < 0 && g < 0 && b < 0 && a < 0);
    // What isn't a number becomes 255.
    const auto component = [](float value) { return value < 0 ? 0.0f : value <= 255 ? value : 255.0f; };
    mgBackColor = {component(r), component(g), component(b), component(a)};
}

void MGSetBGColor(const Vector& colour) { MGSetBGColor(colour.x, colour.y, colour.z, colour.w); }
void MGGetBGColor(Vector& colour) { colour = mgBackColor; }

void MGScisioringForce(int) {}

void MGSetWindowRect() { MGSetWindowRect({0, 0, kFieldWidth, kFieldHeight}); }

// The rectangle is remembered and also sent at once. Its coordinates are cut to 11 bits, not
// clamped: -1 would become 2047.
void MGSetWindowRect(const CRect<int>& rectangle) {
    mgWindowRect = rectangle;
    const auto& [x, y, w, h] = rectangle;
    // To the left the window is open up to half of its x; on its right and bottom it takes one pixel more.
    const auto field = [](int value) { return static_cast<uint64_t>(value) & 0x7FF; };
    GsRegisterWriter gs(GetVif1Packet());
    gs.Add(kGsSCISSOR_1,
           sceGsScissor{.SCAX0 = field(x >> 1), .SCAX1 = field(x + w), .SCAY0 = field(y), .SCAY1 = field(y + h)});
}

// fog = fogA + fogB / depth, between the far and the near value.
static int FogAt(float inverseDepth) {
    const RenderInfo& info = mgRenderInfo;
    float fog = info.fogA + info.fogB * inverseDepth;
    // Written as a negation, the test also catches a value that isn't a number. The far value has
    // to be the smaller one; otherwise the result is the near value at every depth.
    if (!(fog >= info.fogFarValue)) fog = info.fogFarValue;
    return ToInt(std::min(fog, info.fogNearValue));
}

// A point in front of the eye: where it is on the screen, in pixels, and 1 / depth in w. Points nearer than 1 go to 1.
static Vector Project(const Vector& point, int* visible) {
    const RenderInfo& info = mgRenderInfo;
    Vector v;
    sceVu0ApplyMatrix(v, info.view, point);
    *visible = v.z >= 1.0f;
    // This keeps the division finite and a point behind the eye from being mirrored. Its position
    // is then only a stopgap, which is why the callers return 0 for it.
    if (!*visible) v.z = 1.0f;
    const float q = 1.0f / v.z;
    return {v.x * q * info.screenScale.x, v.y * q * info.screenScale.y, q * info.screenScale.z + info.screenOffset.z,
            q};
}

// At 4095 a coordinate is 65520 sixteenths, which still fits the 16 bits of a vertex. What isn't a
// number fails the test.
static bool InRange(float x, float y) { return x >= 0 && y >= 0 && x <= 4095 && y <= 4095; }

int MGRotTransPers(ScreenPoint& out, const Vector& point, int fog) {
    int visible;
    const Vector p = Project(point, &visible);
    const float x = p.x + kScreenCentre;
    const float y = p.y + kScreenCentre;
    // Sixteenths of a pixel: 10 pixels right of the centre is 2058 * 16 = 32928. The depth further
    // down isn't limited to the clip distances.
    out.x = ToInt(x * 16);
    out.y = ToInt(y * 16);
    out.z = ToInt(p.z);
    if (fog) out.fog = FogAt(p.w);
    return visible && InRange(x, y);
}

int MGRotTransPers2D(ScreenPoint& out, const Vector& point, int fog) {
    int visible;
    const Vector p = Project(point, &visible);
    const float x = p.x + kScreenCentre;
    // The view has squeezed y to the lines of a field; doubling brings it back to lines of the
    // whole picture.
    const float y = p.y * 2 + kScreenCentre;
    out.x = ToInt(x) - kScreenX / 16;
    out.y = ToInt(y) - (static_cast<int>(kScreenCentre) - kPictureHeight / 2);
    out.z = ToInt(p.z);
    if (fog) out.fog = FogAt(p.w);
    // The test is made before the screen's corner is taken off, so 1 means a usable coordinate and
    // not a point on the visible screen: out.x may be negative.
    return visible && InRange(x, y);
}

int MGRotTransPers3DSprite(ScreenPoint& corner0, ScreenPoint& corner1, const Vector& point, float width, float height,
                           int fog) {
    const RenderInfo& info = mgRenderInfo;
    Vector t;
    // worldScreen already contains the centre, so t.x * q needs no offset. t.w is the distance in
    // front of the eye.
    sceVu0ApplyMatrix(t, info.worldScreen, point);
    const float q = SafeDivide(1.0f, t.w);
    // A width of 2 at a distance of 10, with a screen scale of 500, reaches 50 pixels to each
    // side.
    const float halfWidth = 0.5f * width * info.screenScale.x * q;
    const float halfHeight = 0.5f * height * info.screenScale.y * q;

    // It starts as false for a point behind the eye, and each corner can only take it away, so
    // both must have been computed before it is returned.
    bool inside = t.w > 0;
    const auto corner = [&](ScreenPoint& out, float x, float y) {
        inside = inside && x > 0 && y > 0 && x < 4096 && y < 4096;
        out = {ToInt(x * 16), ToInt(y * 16), ToInt(t.z * q), fog ? FogAt(q) : 0};
    };
    corner(corner0, t.x * q - halfWidth, t.y * q - halfHeight);
    corner(corner1, t.x * q + halfWidth, t.y * q + halfHeight);
    return inside;
}

void MGCalcColor(Vector& out, const Vector& normal) {
    Vector light, colour;
    sceVu0ApplyMatrix(light, mgRenderInfo.lightDir, {normal.x, normal.y, normal.z, 0});
    // A light from behind the surface must not darken it, so negative amounts become 0. An amount
    // of 0.5 of a light of 200 over an ambient 40 makes 140.
    for (int i = 0; i < 4; i++) light[i] = std::max(light[i], 0.0f);
    sceVu0ApplyMatrix(colour, mgRenderInfo.lightColor, light);
    for (int i = 0; i < 4; i++) out[i] = std::min(colour[i] + mgRenderInfo.ambient[i], 255.0f);
}

int MGClipVertex(const Vector& point) {
    Vector t;
    sceVu0ApplyMatrix(t, mgRenderInfo.worldScreen, point);
    // A point in the plane of the eye counts as one at distance 1, so that the division is
    // possible.
    if (t.w == 0) t.w = 1;
    const float dx = t.x / t.w - kScreenCentre;
    const float dy = t.y / t.w - kScreenCentre;
    constexpr float kHalfWidth = kFieldWidth / 2;
    constexpr float kHalfHeight = kFieldHeight / 2;
    const bool behind = t.w < 0;  // the eye: the division has mirrored the point

    int code = 0;
    if (t.w < mgRenderInfo.clipMin.z) code |= kClipNear;
    if (t.w > mgRenderInfo.clipMax.z) code |= kClipFar;
    // Behind the eye the comparisons turn round, so that each bit keeps meaning one side of the
    // same plane. A point there with dx = 0 gets both right and left. MGClipBox relies on this
    // when it combines corners on both sides of the eye.
    if (behind ? dx < kHalfWidth : dx > kHalfWidth) code |= kClipRight;
    if (behind ? dx > -kHalfWidth : dx < -kHalfWidth) code |= kClipLeft;
    if (behind ? dy < kHalfHeight : dy > kHalfHeight) code |= kClipBelow;
    if (behind ? dy > -kHalfHeight : dy < -kHalfHeight) code |= kClipAbove;
    return code;
}

int MGClipBox(const CBoxVu0& box) {
    // A bit survives only if all eight corners have it, and the loop stops once none is left.
    // Corners that are partly left and partly right share nothing, so a result of 0 doesn't prove
    // that the box can be seen.
    int shared = kClipRight | kClipLeft | kClipBelow | kClipAbove | kClipFar | kClipNear;
    for (int i = 0; i < 8 && shared; i++) shared &= MGClipVertex(BoxCorner(box, i));
    return shared != 0;
}

void MGDraw(CFrame* frame) {
    if (frame) frame->DrawVu1(GetVif1Packet(), &mgRenderInfo);
}

static void AddRegister(uint8_t gsRegister, uint64_t value) {
    GsRegisterWriter(GetVif1Packet()).Add(gsRegister, value);
}

// A register keeps its value for everything that follows in the packet, so whoever sets a special
// one calls again with null afterwards.
void MGSetGsTEST(const sceGsTest* test) { AddRegister(kGsTEST_1, test ? *test : mgPixelTest); }
void MGSetGsZBUF(const sceGsZbuf* zbuf) { AddRegister(kGsZBUF_1, zbuf ? *zbuf : mgZBuffer); }
void MGSetGsALPHA(const sceGsAlpha* alpha) { AddRegister(kGsALPHA_1, alpha ? *alpha : mgAlpha); }
void MGSetGsTEXA(const sceGsTexa* texa) { AddRegister(kGsTEXA, texa ? *texa : mgTexa); }
void MGSetGsRepeat(int repeats) { AddRegister(kGsCLAMP_1, repeats ? kRepeatBoth : kClampBoth); }

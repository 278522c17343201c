/*
 * Lights a town for the hour of its clock and draws the sky, the sun, the moon and the lens flare.
 * EdSetLightParam blends two neighbouring entries of the map's tables and hands fog, ambient light
 * and lamps to the renderer. EdDrawSky then paints from back to front around the camera, passing
 * each model's alpha in the w of the ambient light. EdDrawLensFlare reads where the sun was last
 * placed, so it belongs after the sky. It also works across frames: each call uses the answer to
 * an earlier depth probe and asks for the next.
 */
#include "town/map/sky.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "actors/lens_effects.h"
#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/frame.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"
#include "party/day_time.h"
#include "platform/clock.h"
#include "town/map/map_info.h"

static constexpr float kDay = kDaySlots;
// SunAt returns it for the night hours. DrawSun then draws nothing, and DrawMoon takes over with a
// path of its own.
static constexpr int kMoon = 2;  // among the suns

// --- Lights

namespace {

// Between two hours of the map's tables.
struct HourBlend {
    // At 11.25 the blend goes from entry 11 to entry 0 with a share of 0.25. A time of exactly 12
    // is held at entry 11 with a share of 1, which gives entry 0 again, so the day closes without
    // a jump. With the clock stopped, one entry is used as it is.
    HourBlend(float time, int timeStop)
        : from(std::clamp(ToInt(time), 0, kDaySlots - 1)),
          to(timeStop ? from : (from + 1) % kDaySlots),
          share(timeStop ? 0 : std::clamp(time - static_cast<float>(from), 0.0f, 1.0f)) {}

    float operator()(float a, float b) const { return a + (b - a) * share; }
    Vector operator()(const Vector& a, const Vector& b) const {
        Vector out;
        Lanes(out) = Lanes(a) * (1 - share) + Lanes(b) * share;
        return out;
    }
    template <typename T>
    Vector Of(const T (&table)[kDaySlots]) const {
        return (*this)(table[from], table[to]);
    }

    // The order of these fields matters: members are initialized as they are declared, and `to`
    // and `share` are worked out from `from`.
    int from, to;
    float share;
};

}  // namespace

static void SetFog(const HourBlend& blend, int editLighting, const EDIT_MAP_INFO& map) {
    const MAP_FOG_INFO& a = map.fog[blend.from];
    const MAP_FOG_INFO& b = map.fog[blend.to];
    if (editLighting) {
        // While the lighting is edited the fog lies ten times as far away and isn't blended, so it
        // changes in steps on the hour.
        MGSetFogParm(a.nearDepth * 10, a.farDepth * 10, a.r, a.g, a.b, a.valueAtFar, a.valueAtNear);
        return;
    }
    // The share lies between 0 and 1, so the blend of two bytes stays between them and the cast
    // can't wrap.
    const auto byte = [&](uint8_t x, uint8_t y) { return static_cast<uint8_t>(blend(x, y)); };
    MGSetFogParm(blend(a.nearDepth, b.nearDepth), blend(a.farDepth, b.farDepth), byte(a.r, b.r), byte(a.g, b.g),
                 byte(a.b, b.b), blend(a.valueAtFar, b.valueAtFar), blend(a.valueAtNear, b.valueAtNear));
}

static void SetLights(const HourBlend& blend, const EDIT_MAP_INFO& map) {
    Matrix directions{}, colours{};
    for (int light = 0; light < 4; light++) {
        colours[light] = blend(map.light_col[blend.from][light], map.light_col[blend.to][light]);
        Vector direction{};
        for (int axis = 0; axis < 3; axis++) {
            direction[axis] = blend(map.light_dir[blend.from][axis][light], map.light_dir[blend.to][axis][light]);
        }
        // A blend of two directions is shorter than either: halfway between two of length 1 at
        // right angles it is 0.71, which would dim the light.
        sceVu0Normalize(direction, direction);
        // The matrix has a row for each axis and a column for each light, while the colours have a
        // row for each light.
        for (int axis = 0; axis < 3; axis++) directions[axis][light] = direction[axis];
    }
    MGSetPLight(directions, colours);
}

// The strip behind the sky: its lower edge has the background's colour, its upper one the sky's.
static void ColourBackground(CFrameVu1* back, Vector ground, Vector sky) {
    static constexpr int kCorners = 32;
    CVisualVu1* const visual = back ? back->GetVisual() : nullptr;
    MeshEditor* const mesh = visual ? visual->GetMDTDataAddress() : nullptr;
    if (!mesh) return;
    // 128 is full strength in the tables and becomes 1 here. Both colours are copies, so the
    // caller's values stay as they are.
    Lanes(ground) /= 128;
    Lanes(sky) /= 128;
    ground.w = sky.w = 1;
    // Of every four corners the first two form the lower edge and the other two the upper.
    for (int i = 0; i < kCorners; i++) mesh->SetColour(i, i % 4 < 2 ? ground : sky);
    back->attr.remake = 1;
}

// Whoever builds at night sees what stands where, too.
static Vector BuildersLight(Vector ambient) {
    constexpr float kLeast = 72;
    const float brightness = (ambient.x + ambient.y + ambient.z) / 3;
    // Black has no hue to scale and would divide by zero, so it stays black.
    if (brightness <= 0 || brightness >= kLeast) return ambient;
    const float more = kLeast / brightness;
    // All three colours grow by one factor, which keeps the hue: (30, 40, 20) has a mean of 30 and
    // becomes (72, 96, 48). The w is left alone, since it serves as alpha.
    return {more * ambient.x, more * ambient.y, more * ambient.z, ambient.w};
}

void EdSetLightParam(float time, int editLighting, const EDIT_MAP_INFO& map, CFrameVu1* back) {
    const HourBlend blend(time, map.time_stop);
    // The editor gets a black background, and with it a black lower edge of the strip.
    const Vector ground = editLighting ? mgZeroVector : blend.Of(map.bg_col);
    MGSetBGColor(ground);
    SetFog(blend, editLighting, map);
    const Vector ambient = blend.Of(map.ambient);
    MGSetAmbient(editLighting ? BuildersLight(ambient) : ambient);
    SetLights(blend, map);
    ColourBackground(back, ground, blend.Of(map.bg_col2));
}

void EdLimitShadowLight(Matrix& directions, float factor) {
    // In the layout of SetLights this is the height of the first light. It is kept at 1 or more,
    // because a light near the horizon would stretch shadows without end; with a positive factor
    // even a height of -0.3 becomes 1.
    directions[1][0] = std::max(directions[1][0] * factor, 1.0f);
}

// --- Sky

static void DrawAt(CFrame* frame, const Vector& place, float alpha) {
    if (!frame || alpha <= 0) return;
    Vector ambient;
    MGGetAmbient(ambient);
    // The ambient light is shared by all that is drawn, so its w is borrowed for one model and put
    // back afterwards.
    MGSetAmbient({ambient.x, ambient.y, ambient.z, alpha});
    frame->SetPosition(place);
    MGDraw(frame);
    MGSetAmbient(ambient);
}

static void DrawBackground(CFrameVu1* back, const Vector& place, std::initializer_list<float> heights) {
    if (!back) return;
    mgRenderInfo.noTexture = 1;
    back->SetPosition(place);
    for (const float height : heights) {
        // A height of -1 mirrors the strip downwards, which gives the half below the horizon.
        back->SetScale(1, height, 1);
        MGDraw(back);
    }
    mgRenderInfo.noTexture = 0;
}

// On its way over the sky: 0 stands highest.
static void DrawInSky(CFrame* body, const Vector& centre, float angle, float alpha) {
    static constexpr float kHigh = 2100;
    if (!body) return;
    Matrix place = kUnitMatrix;
    place[3] = {0, kHigh, 0, 1};
    // Turned after it has been moved up, so the body swings round the centre on a circle of radius
    // kHigh instead of spinning on the spot.
    sceVu0RotMatrixZ(place, place, angle);
    body->SetTransMatrix(place);
    DrawAt(body, centre, alpha);
}

static int SunAt(float time) { return time < 3.5f ? 0 : time < 5.5f ? 1 : time < 9 ? kMoon : 3; }

static void DrawSun(float time, std::span<CFrame* const, 4> sun, const Vector& centre, int timeStop) {
    const int now = SunAt(time);
    if (now == kMoon) return;
    const float fromNoon = time > 10 ? time - kDay : time;
    // Hours after 10 count as negative, so 11 is -1 and gives an angle of -60 degrees. The sun
    // stands highest at 1 and meets the horizon at 10 and at 4; beyond that nothing is drawn.
    float angle = kPi * (fromNoon + 2) / 6 - kPi / 2;
    if (angle > kPi) angle -= 2 * kPi;
    if (angle <= -1.57f || angle >= 1.57f) return;

    float alpha = mgRenderInfo.ambient.w;
    const float end = time > 11.5f ? 12 : 3.5f;
    if (time > end - 0.5f && time < end) {
        // In the half hour before 3.5 and before 12 one sun gives way to the next. At 3.25 both
        // have an alpha of 64, and the two always add up to 128.
        alpha = 256 * (end - time);
        const int next = timeStop ? 0 : (now + 1) % 4;
        if (next != kMoon) DrawInSky(sun[static_cast<size_t>(next)], centre, angle, 128 - alpha);
    }
    DrawInSky(sun[static_cast<size_t>(now)], centre, angle, alpha);
}

static void DrawMoon(float time, CFrame* moon, const Vector& centre) {
    static constexpr float kRises = 5.5f, kSets = 9;
    if (time <= kRises || time >= kSets) return;
    // Full strength is reached at 6 and held until 8.5; the half hours at either end fade in and
    // out.
    const float alpha = std::min({256 * (time - kRises), 256 * (kSets - time), 128.0f});
    // The moon stands highest at 7. The factor of 1.2 makes it cross the sky faster than the sun
    // does.
    DrawInSky(moon, centre, 1.2f * (kPi * (time - 4) / 6 - kPi / 2), alpha);
}

// Each quarter of the day has its sky; in its last part the next one fades in behind it.
static void DrawSkyModels(float time, std::span<CFrameVu1* const, 4> sky, const Vector& centre, int timeStop) {
    const int now = std::clamp(ToInt(time / 3), 0, 3);
    const int next = timeStop ? 0 : (now + 1) % 4;
    const float left = static_cast<float>(3 * now + 3) - time;
    const float alpha = left < 1 ? 128 * left : 128;
    // The next sky is drawn first, so that the present one fades over it. At 8.25 the third sky
    // has an alpha of 96 and the fourth, behind it, 32.
    for (const auto& [quarter, strength] : {std::pair(next, 128 - alpha), std::pair(now, alpha)}) {
        CFrameVu1* const model = sky[static_cast<size_t>(quarter)];
        if (!model || strength <= 0) continue;
        TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kSky + quarter);
        DrawAt(model, centre, strength);
    }
}

void EdDrawSky(float time, std::span<CFrameVu1* const, 4> sky, std::span<CFrame* const, 4> sun, CFrameVu1* back,
               const CCamera& camera, const EDIT_MAP_INFO& map) {
    // A stopped clock shows the first sky and the first sun, and no moon.
    if (map.time_stop) time = 0;
    Vector centre = camera.pos;
    for (int axis = 0; axis < 3; axis++) {
        // Along an axis that the sky doesn't follow it stays at the map's origin, and the camera
        // can move against it.
        if (!map.sky_follow[axis]) centre[axis] = 0;
    }
    const Vector below{centre.x, centre.y - 50, centre.z, 1};
    DrawBackground(back, below, {1, -1});
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kSun);
    DrawSun(time, sun, centre, map.time_stop);
    // The lower half is painted once more, over whatever part of the sun hangs below the horizon.
    DrawBackground(back, below, {-1});
    DrawSkyModels(time, sky, centre, map.time_stop);
    // The sky's textures have been loaded since, so the block of the sun and moon is loaded again.
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kSun);
    DrawMoon(time, sun[kMoon], centre);
}

// --- Flare

namespace {

struct Shine {
    float share = 0;      // of the flare that is seen
    int frames = 0;       // that it has been asked for, one after the other
    int64_t askedAt = 0;  // blank
};

}  // namespace

static constinit Shine shine;

// What passes before the sun only dims it: if it went and came at once, the whole picture would flash.
static float StepShine(const PickZSlot& probe, const ScreenPoint& seen) {
    // From nothing to the full flare takes 40 frames.
    static constexpr float kStep = 0.025f;
    static constexpr int64_t kPause = 8;  // more blanks than a slow frame takes
    static constexpr int kCut = 100;      // farther than the sun goes in a frame
    // The exchange stands first in the condition, so the time of this call is noted even if the
    // position then fails the test.
    const bool goesOn = VBlankCount() - std::exchange(shine.askedAt, VBlankCount()) < kPause &&
                        std::abs(seen.x - probe.x) < kCut && std::abs(seen.y - probe.y) < kCut;
    shine.frames = goesOn ? shine.frames + 1 : 0;
    // The answer is two frames old: after a menu or a cut it tells of another picture.
    if (shine.frames < 2) return shine.share = 0;
    // The sky leaves no depth, and all else is drawn over the sun, even hills that lie farther away than its model.
    return shine.share = std::clamp(shine.share + (probe.z == 0 ? kStep : -kStep), 0.0f, 1.0f);
}

void EdDrawLensFlare(float time, std::span<CFrame* const, 4> sun) {
    static constexpr const char* kSources[] = {"sun1", "sun2", nullptr, "moon"};
    static constexpr Vector kWhite{255, 255, 255, 0}, kOrange{255, 128, 0, 0};
    static constexpr Vector kColours[kDaySlots] = {kWhite, kWhite, kWhite, kOrange, kOrange, kOrange,
                                                   kWhite, kWhite, kWhite, kWhite,  kWhite,  kWhite};
    static constexpr float kLowest = -100;
    if (!EdCheckTime(time, 10, 4)) return;
    // From 3 on DrawSun also places the second sun, as it begins to fade in, so this index finds a
    // model that stands where the present hour wants it.
    const auto quarter = static_cast<size_t>(std::clamp(ToInt(time / 3), 0, 3));
    if (!sun[quarter] || !kSources[quarter]) return;
    CFrame* const source = sun[quarter]->SearchFrame(kSources[quarter]);
    if (!source) return;
    Vector light;
    source->GetWorldPosition(light, {0, 0, 0, 1});
    ScreenPoint seen;
    // Returning here makes no request. Once kPause blanks have gone by, StepShine starts again
    // from no flare.
    if (light.y < kLowest || !MGRotTransPers2D(seen, light, 0)) return;

    // Whatever covers the sun hides the flare.
    PickZSlot& probe = mgPickZBuff[0];
    const float share = StepShine(probe, seen);
    probe.request = 1;
    probe.x = seen.x;
    probe.y = seen.y;
    // Only after the request has been made: a flare that starts at 0 needs the answers in order to
    // grow.
    if (share == 0) return;

    // At 2.5 this lies halfway between white and orange: red 255, green 191 and blue 127 after the
    // casts.
    const Vector colour = HourBlend(time, 0).Of(kColours);
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kFlare);
    LensFlare(TexManager.GetTexture("lensfler", TownBlock::kFlare), light, static_cast<uint8_t>(colour.x),
              static_cast<uint8_t>(colour.y), static_cast<uint8_t>(colour.z), share);
}

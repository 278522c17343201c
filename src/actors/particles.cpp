/*
 * Runs small sprites through fixed pools and sets up the smoke, spray and ripples that fill them.
 * An emitter describes a particle, the group copies that into its first free slot, and from then
 * on stepping changes the copy until its life is over. Emitters take the count, the wind and the
 * textures from SceneEffects, so EffectMacroStep() has to run before them. Dust, candles and plain
 * sprites keep their own state outside the pools.
 */
#include "actors/particles.h"

#include <algorithm>

#include "actors/billboard.h"
#include "actors/scene_effects.h"
#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

// Particles.

void CEffect::SetEffect(const CEffectParam& param) {
    now = param;
    active = 1;
    age = 0;
    alpha = param.startAlpha;
    const float change = param.alphaMode == CEffectParam::kFadeIn    ? 1 - alpha
                         : param.alphaMode == CEffectParam::kFadeOut ? -alpha
                                                                     : 0;
    // The fade is spread over the whole life: from 0.1 over 120 frames it loses about 0.0008 a
    // frame and ends at 0.
    alphaStep = SafeDivide(change, static_cast<float>(param.life));
}

// Adds up from frame to frame.
static void Sway(Vector& value, int axes, const Vector& amplitude, const Vector& frequency, int age) {
    for (int i = 0; i < axes; i++) {
        // The sines are summed, so the sway is much wider than the amplitude: 0.3 at pi / 30 a
        // frame carries about 5.7 units aside within 30 frames, then back.
        if (amplitude[i] > 0) value[i] += amplitude[i] * Sinf(static_cast<float>(age) * frequency[i]);
    }
}

void CEffect::Step() {
    if (!active) return;
    // A life of 40 lasts 40 steps; the next one resets the particle, which frees its slot.
    if (++age > now.life) {
        Initialize();
        return;
    }
    // The place moves before the speed changes, so the first step uses the starting velocity.
    Lanes(now.position) += Lanes(now.velocity);
    Lanes(now.velocity) += Lanes(now.acceleration);
    if (now.wobble & 1) Sway(now.position, 3, now.wobbleAmplitude, now.wobbleFrequency, age);
    Lanes(now.scale) += Lanes(now.scaleVelocity);
    if (now.sizeWobble & 1) Sway(now.scale, 2, now.scaleWobbleAmplitude, now.scaleWobbleFrequency, age);
    // Keeps the alpha in the range that Draw() can turn into a byte.
    alpha = std::clamp(alpha + alphaStep, 0.0f, 1.0f);
}

void CEffect::Draw() {
    if (!active) return;
    CRect<int> source = now.rectangle;
    const int frame = now.frameCycle > 0 ? age % now.frameCycle : age;
    // Takes the first picture that ends after this frame, so the list must be in rising order.
    // With ends at 4 and 8, frames 0 to 3 show the first and 4 to 7 the second.
    const auto shown = std::ranges::find_if(now.frames, [&](const CEffectFrame& f) { return f.endFrame > frame; });
    if (shown != now.frames.end()) {
        now.texture = shown->texture;
        source = shown->rectangle;
    }
    if (!now.texture) return;

    const spRGBA colour{104, 128, 128, static_cast<uint8_t>(ToInt(128 * alpha))};
    const float width = now.scale.x * now.baseWidth, height = now.scale.y * now.baseHeight;
    if (!now.flat) {
        Billboard sprite;
        if (sprite.Place(now.position, width, height)) sprite.Draw(now.texture, source, colour);
        return;
    }
    ScreenPoint corner[4];
    for (int i = 0; i < 4; i++) {
        // Bit 0 of the corner's number picks the side in x, bit 1 the side in z: corner 0 is low
        // in both, corner 3 high in both.
        const float x = i & 1 ? width / 2 : -width / 2, z = i & 2 ? height / 2 : -height / 2;
        const Vector place{now.position.x + x, now.position.y, now.position.z + z, 1};
        // One corner that can't be projected drops the whole sprite.
        if (!MGRotTransPers(corner[i], place, 0)) return;
    }
    set3DSprite(GetVif1Packet(), now.texture, source, corner[0], corner[1], corner[2], corner[3], &colour);
}

int CEffectGroup::EnterEffect(const CEffectParam& param) {
    const auto free = std::ranges::find(effects, 0, &CEffect::active);
    if (free == effects.end()) return 0;
    free->SetEffect(param);
    return 1;
}

void CEffectGroup::Step() {
    for (CEffect& effect : effects) effect.Step();
}

static void SetBlending(int blend) {
    const bool subtracts = blend & CEffectParam::kSubtract;
    // Blended particles leave the depth buffer alone, so they don't cut holes into what is drawn
    // after them.
    MGSetGsZBUF(blend ? &kDepthKept : nullptr);
    MGSetGsALPHA(subtracts ? &kAlphaSubtract : blend ? &kAlphaAdd : nullptr);
}

// Takes normal blending to be in force at the start and puts it back at the end. The state is
// changed only where neighbours differ. Particles are drawn in the order of their slots, not by
// depth.
void CEffectGroup::Draw() {
    int blend = CEffectParam::kNormal;
    for (CEffect& effect : effects) {
        if (!effect.active) continue;
        if (effect.now.blend != blend) SetBlending(blend = effect.now.blend);
        effect.Draw();
    }
    if (blend) SetBlending(CEffectParam::kNormal);
}

void CEffectGroup::Clear() {
    for (CEffect& effect : effects) effect.Initialize();
}

// Emitters.

void EffectMacroStep(const Vector& wind) {
    // The clock of all intervals: a second call in one frame would upset them.
    SceneEffects.effect_count++;
    SceneEffects.wind_dir = wind;
    SceneEffects.smoke_tex = TexManager.GetTexture("smoke", -1);
    SceneEffects.sibuki_tex = TexManager.GetTexture("shibuki", -1);
    SceneEffects.hamon_tex = TexManager.GetTexture("hamon", -1);
}

static bool IsTurn(int interval, int phase) {
    // The phase shifts the turn: interval 10 with phase 3 comes at counts 7, 17 and 27. An
    // interval of 0 or less gives off nothing and never reaches the division.
    return interval > 0 && (SceneEffects.effect_count + phase) % interval == 0;
}

void EffectSmoke(CEffectGroup* group, const Vector& position, float size, int interval) {
    if (!IsTurn(interval, 0)) return;
    const Vector& wind = SceneEffects.wind_dir;
    CEffectParam puff;
    puff.position = position;
    if (GameRand() & 1) {
        puff.wobble = 1;
        puff.wobbleAmplitude.x = 0.3f * rnd();
        puff.wobbleAmplitude.z = 0.3f * rnd();
        // Half a swing takes between 30 and 50 frames.
        puff.wobbleFrequency.x = kPi / (30 + 20 * rnd());
        puff.wobbleFrequency.z = kPi / (30 + 20 * rnd());
    }
    // The wind is taken at birth; a later change leaves this puff alone.
    puff.velocity = {wind.x, 0.2f + 0.2f * rnd(), wind.z, 0};
    puff.alphaMode = CEffectParam::kFadeOut;
    puff.blend = CEffectParam::kAdd;
    puff.startAlpha = 0.1f;
    puff.scale = {size, size, 0, 0};
    // Over 120 frames this adds 2.4 to the scale, or 24 units on the base of 10, whatever the
    // starting size.
    puff.scaleVelocity = {0.02f, 0.02f, 0, 0};
    puff.life = 120;
    puff.texture = SceneEffects.smoke_tex;
    puff.baseWidth = puff.baseHeight = 10;
    const int picture = RandomBelow(4);
    // Four pictures, two to a row: number 3 lies at 64, 64.
    puff.rectangle = {picture % 2 * 64, picture / 2 * 64, 64, 64};
    group->EnterEffect(puff);
}

void EffectWaterSpray(CEffectGroup* group, const Vector& position, const Vector& extent, int interval, int phase) {
    if (!IsTurn(interval, phase)) return;
    const float more = 0.1f * extent.y * (1 + rnd());
    const float width = more + 0.5f * (extent.x + extent.z), height = extent.y + more;
    CEffectParam drop;
    drop.position = position;
    drop.alphaMode = CEffectParam::kFadeOut;
    drop.blend = CEffectParam::kAdd;
    drop.startAlpha = 0.5f;
    drop.velocity.x = 0.2f * extent.x * rnd() - 0.1f * extent.x;
    drop.velocity.z = 0.2f * extent.z * rnd() - 0.1f * extent.z - 0.5f;
    drop.velocity.y = 1 + 0.5f * rnd();
    // Drops start upward at 1 to 1.5. The slowest turn down after about 33 frames, the fastest
    // still rise when their 40 frames are over.
    drop.acceleration.y = -0.03f;
    drop.scale = {0.2f * width, 0.2f * height, 0, 0};
    drop.scaleVelocity = {width / 30, height / 30, 0, 0};
    drop.life = 40;
    drop.texture = SceneEffects.sibuki_tex;
    drop.rectangle = {0, 0, 64, 64};
    drop.baseWidth = drop.baseHeight = 10;
    group->EnterEffect(drop);
}

void EffectHamon(CEffectGroup* group, const Vector& position, float size) {
    CEffectParam ring;
    ring.position = position;
    ring.alphaMode = CEffectParam::kFadeOut;
    ring.blend = CEffectParam::kAdd;
    ring.flat = 1;
    ring.life = 40;
    ring.scale = {};
    // Grows from nothing to a scale of 1 in its 40 frames, so the ring reaches the given size just
    // as it fades out.
    ring.scaleVelocity = {0.025f, 0.025f, 0, 0};
    ring.texture = SceneEffects.hamon_tex;
    ring.rectangle = {0, 0, 32, 32};
    ring.baseWidth = ring.baseHeight = size;
    group->EnterEffect(ring);
}

// Dust.

void CRunEffect::Set(const Vector& position) {
    // With all puffs in use the new one is dropped.
    for (int i = std::size(puffs) - 1; i >= 0; i--) {
        if (puffs[i].life > 0) continue;
        puffs[i] = {position, 0.3f, 16};
        return;
    }
}

void CRunEffect::Step() {
    for (Puff& puff : puffs) {
        if (puff.life <= 0) continue;
        puff.life--;
        // From 0.3 the rise lasts ten steps and comes to about 1.35 units; then the puff sinks
        // until its life ends.
        puff.speed -= 0.03f;
        puff.position.y += puff.speed;
    }
}

void CRunEffect::Draw() {
    const CTexture* const pictures[] = {TexManager.GetTexture("fx_foot2", -1), TexManager.GetTexture("fx_foot", -1)};
    if (!pictures[0] || !pictures[1]) return;
    // Changes at each drawing, for all puffs together.
    picture = !picture;
    spRGBA colour = kNeutral;
    if (lighting) {
        Vector light;
        // The light that falls on a level surface, whose normal points up.
        MGCalcColor(light, {0, 1, 0, 0});
        const auto component = [](float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); };
        colour = {component(light.x + 80), component(light.y + 60), component(light.z + 40), 128};
    }
    const SpriteBlending blending(mgAlpha);
    for (const Puff& puff : puffs) {
        if (puff.life <= 0) continue;
        const auto life = static_cast<float>(puff.life);
        Billboard sprite;
        // Spreads as the life runs out: 4 by 1.5 at life 16, 11.5 by 5.25 at life 1.
        if (!sprite.Place(puff.position, 12 - 0.5f * life, 5.5f - 0.25f * life)) continue;
        // At most 160, so it fits the byte.
        colour.a = static_cast<uint8_t>(10 * puff.life);
        sprite.Draw(pictures[picture], {0, 0, 32, 32}, colour);
    }
}

// Single sprites.

void CCandleEffect::Step() {
    phase += 0.3f;
    if (phase > 8) phase = 0;
}

void CCandleEffect::Draw() const {
    if (!on || !texture) return;
    Billboard sprite;
    if (!sprite.Place(position, width, height)) return;
    // The flame stands on its place: in the upper half of the box around it.
    auto& [top, bottom] = sprite.corner;
    bottom.y = top.y + (bottom.y - top.y) / 2;
    // Runs backwards from picture 7. The phase can come up to 8, which would give -1 without the
    // limit.
    const int frame = std::max(7 - ToInt(phase), 0);
    const SpriteBlending blending(kAlphaAdd);
    sprite.Draw(texture, {frame % 4 * 32, frame / 4 * 32, 32, 32}, kNeutral);
}

void C3DSprite::Draw() const {
    Billboard sprite;
    // Leaves before any drawing state is changed, so there is nothing to put back.
    if (!texture || !sprite.Place(position, width, height)) return;
    if (additive > 0) MGSetGsALPHA(&kAlphaAdd);
    if (noDepthWrite) MGSetGsZBUF(&kDepthKept);
    sprite.Draw(texture, rectangle, colour);
    if (additive > 0) MGSetGsALPHA(nullptr);
    if (noDepthWrite) MGSetGsZBUF(nullptr);
}

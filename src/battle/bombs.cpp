/*
 * Runs blasts out of a fixed set of slots, plus a single ground wave for large ones.
 * SetBombEffect() starts picture, sound and hit volume together; from then on the puffs and the
 * wave age by their own Step() and free themselves, while the hit volume lives on in CColData with
 * its own time. A slot counts as taken while one of its puffs is on.
 */
#include "battle/bombs.h"

#include <algorithm>
#include <cmath>

#include "actors/billboard.h"
#include "battle/cell_sprite.h"
#include "battle/hit_volumes.h"
#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "sound/effects.h"

constinit CItemBombEffect CBomb[kBombs];
constinit CShockWave ShockWave;

static constexpr int kBlastSound = 108;

int SetBombEffect(const Vector& pos, int mask, int damage, float scale) {
    CItemBombEffect* const bomb = std::ranges::find(CBomb, 0, &CItemBombEffect::CheckBomb);
    // With no slot free there is no sound and no hit volume either, so such a blast hurts nobody.
    if (bomb == std::end(CBomb)) return -1;
    bomb->SetBomb(pos, scale);
    SndSePlay(kBlastSound, -1, 0);
    // Reach and duration grow with the blast: scale 2 gives a radius of 40 for 90 frames.
    const int volume = CColData.Set({.pos = pos,
                                     .damage = damage,
                                     .radius = 20 * scale,
                                     .time = ToInt(45 * scale),
                                     .mask = mask,
                                     .reaction = kThrowsDown});
    // There is one wave, so a second large blast takes it over from the first.
    if (scale > 1) ShockWave.Set(pos, scale);
    return volume;
}

// --- five puffs, each from small and bright to wide and faint

void CItemBombEffect::SetBomb(const Vector& at, float size) {
    pos = {at.x, at.y, at.z, 1};
    scale = size;
    // Negative timers stagger the puffs by three steps each, down to -12 for the last.
    for (int i = 0; i < kPuffs; i++) puffs[i] = {.timer = -3 * i, .size = 20, .alpha = 128, .on = 1};
    // The first two skip the early stages, so puff 0 starts fading at once.
    puffs[0].stage = 2;
    puffs[1].stage = 1;
}

int CItemBombEffect::CheckBomb() const {
    return std::ranges::any_of(puffs, [](const Puff& puff) { return puff.on != 0; }) ? 1 : 0;
}

void CItemBombEffect::Step() {
    static constexpr struct {
        float grow, brighten;
        int frames;
    } kStages[] = {{2, 8, 2}, {1, 8, 3}, {0.3f, -3, 19}, {0.1f, -2, 39}};
    for (Puff& puff : puffs) {
        if (!puff.on) continue;
        const auto& stage = kStages[puff.stage];
        // Size and alpha change during the wait too, so later puffs appear larger and brighter:
        // puff 4 waits 12 steps and is first drawn at size 44 and alpha 224.
        puff.size += stage.grow;
        puff.alpha = std::clamp(puff.alpha + stage.brighten, 0.0f, 255.0f);
        // A stage lasts one step more than its number, counted from 0: 3, 4, 20 and 40 steps. With
        // its wait, puff 4 lives 79 steps, and the slot is taken that long.
        if (++puff.timer <= stage.frames) continue;
        puff.timer = 0;
        // Clearing the puff after the last stage switches it off and keeps stage within the table.
        if (++puff.stage == std::ssize(kStages)) puff = {};
    }
}

// Later puffs stand nearer to the eye.
void CItemBombEffect::Draw(const CCamera& camera) {
    static constexpr int kCell = 64;
    static constexpr RECT kCells[kPuffs] = {{0, 0, kCell, kCell},
                                            {0, kCell, kCell, kCell},
                                            {kCell, 0, kCell, kCell},
                                            {kCell, kCell, kCell, kCell},
                                            {kCell, kCell, kCell, kCell}};
    if (!CheckBomb()) return;
    const CTexture* texture = ShowTexture("bomb_ex");
    const SpriteBlending glow(kAlphaAdd);
    const Vector nearer = LevelDirection(pos, camera.pos);
    for (int i = 0; i < kPuffs; i++) {
        const Puff& puff = puffs[i];
        if (!puff.on || puff.timer < 0) continue;
        Vector place;
        // Puff 4 in stage 3 stands 26 units nearer, puff 0 in stage 2 only 4.
        Lanes(place) = Lanes(pos) + Lanes(nearer) * static_cast<float>(2 * puff.stage + 5 * i);
        DrawCell(place, texture, puff.size * scale, kCells[i], ToInt(puff.alpha));
    }
}

// --- the wave

void CShockWave::Set(const Vector& at, float scale) {
    *this = {};
    pos = {at.x, at.y, at.z, 1};
    reach = 30 * scale;
    // At scale 2 the wave swells for about 30 steps, from a radius just over 60 to 120.
    steps = 15 * scale;
    on = 1;
}

void CShockWave::Step() {
    static constexpr float kQuarter = kPi / 2;
    if (!on) return;
    if (phase < kQuarter) {
        phase += SafeDivide(kQuarter, steps);
        const float swell = std::sin(phase);
        alpha = 160 * swell;
        radius = reach + reach * swell;
    }
    // Fading waits for the full swell; from 160, at 5 a step, it takes 32 steps.
    if (phase < kQuarter) return;
    alpha -= 5;
    if (alpha <= 0) *this = {};
}

void CShockWave::Draw() {
    if (!on) return;
    ScreenPoint corner[4];
    for (int i = 0; i < 4; i++) {
        // Bit 0 of i picks the side in x, bit 1 the side in z, which gives a flat square around
        // pos.
        const float x = i & 1 ? radius : -radius;
        const float z = i & 2 ? radius : -radius;
        // One corner that can't be projected drops the whole wave for this frame.
        if (!MGRotTransPers(corner[i], {pos.x + x, pos.y, pos.z + z, 1}, 0)) return;
    }
    const CTexture* texture = ShowTexture("bomb_ex");
    const SpriteBlending glow(kAlphaAdd);
    set3DSprite(GetVif1Packet(), texture, {128, 0, 64, 64}, corner[0], corner[1], corner[2], corner[3],
                static_cast<uint8_t>(ToInt(alpha)));
}

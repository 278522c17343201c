/*
 * Runs bursts of glowing sprites in a fixed array of particles, in one of two ways. Set() clears
 * the object and starts either lightning, whose points all exist from the start, or the particles
 * of another element, which go on being born for a while. Step() moves them and clears `active`
 * once none is left, after which Step() and Draw() do nothing. In both ways an alpha of 0 marks a
 * particle as finished. Lightning keeps its points in world space; the others keep offsets that
 * Draw() adds to a centre.
 */
#include "battle/weapon_element.h"

#include <algorithm>
#include <cmath>

#include "actors/billboard.h"
#include "battle/cell_sprite.h"
#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "party/held_item.h"

constinit CWeaponElement CWeaponElFx[kElementBursts];

static constexpr int kRowHeight = 48;
static constexpr int kRows = 5;

// Gives the row as an offset in the sheet: 0, 48, 96, 144 or 192.
static int RandomRow() { return ToInt(kRows * rnd()) * kRowHeight; }

void CWeaponElement::Initialize() { *this = CWeaponElement(); }

// The anchor's address is kept and may be read at every Draw(), so the vector must outlive the
// burst. Level 99 gives a scale of 1 and a spread of 1.2 times the radius.
void CWeaponElement::Set(const Vector* newAnchor, const Vector& point, float level, int newElement, float radius) {
    *this = CWeaponElement();
    anchor = newAnchor;
    base = point;
    scale = 0.01f * (1 + level);
    element = newElement;
    spread = radius * (0.8f + 0.4f * scale);
    if (element == kThunder) {
        StartThunder(point);
    } else {
        StartParticles();
    }
    active = 1;
}

void CWeaponElement::StartParticles() {
    const bool wind = element == kWind;
    // At a scale of 1 fire starts with 14 particles and bears more for 30 frames, with waits of 1
    // to 3; wind starts with 11. The clamp keeps high levels inside the array.
    initialCount = std::clamp(wind ? ToInt(scale * 10) + 1 : ToInt(scale * 12) + 2, 0, kParticles);
    emitFrames = ToInt(scale * 20) + 10;
    spawnMax = wind ? 8 - ToInt(scale * 4) : 6 - ToInt(scale * 3);
    drawScale = (wind ? 1.3f : 1.0f) * 0.7f * scale + 0.5f;
    for (Particle& particle : particles) particle.alpha = particle.life = 0;
    for (int i = 0; i < initialCount; i++) Birth(particles[i]);
}

void CWeaponElement::Birth(Particle& particle) {
    const bool cold = element != kFire && element != kWind && element != kHoly;
    particle = {};
    particle.size = (cold ? 3 : 2) + (element == kWind ? 4 : 6) * rnd();
    // Starts at 1 or more, since a particle born with 0 would count as dead.
    particle.alpha = 1 + 48 * rnd();
    const float x = spread * (2 * rnd() - 1);
    const float height = rnd();
    // Cold ones start above the centre because they fall: at a spread of 10, from 5 to 15. Fire
    // and holy start between -5 and 5, wind between -10 and 10.
    const float y = spread * (element == kWind ? 2 * height - 1 : cold ? height + 0.5f : height - 0.5f);
    particle.point = {x, y, spread * (2 * rnd() - 1), 1};
    if (element == kWind) {
        // Wind drifts straight away from the centre, but StepParticle() uses only x and z of this
        // and lifts it at a fixed rate.
        sceVu0Normalize(particle.velocity, particle.point);
        Lanes(particle.velocity) = Lanes(particle.velocity) * (0.3f * rnd());
        particle.spin = kPi * (2 * rnd() - 1);
        particle.spinSpeed = kPi / 32 + kPi / 16 * rnd();
    }
    particle.cell = RandomRow();
}

void CWeaponElement::StepParticle(Particle& particle) {
    const bool cold = element != kFire && element != kWind && element != kHoly;
    const bool wind = element == kWind;
    if (!wind) {
        particle.point.y += cold ? -(0.1f + 0.3f * rnd()) : element == kHoly ? 0.5f : 0.01f + 0.6f * rnd();
        particle.life -= 0.01f;
        // Life also scales the sprite in Draw(). When it runs out the alpha is cleared with it,
        // which frees the slot.
        if (particle.life <= 0) {
            particle.life = particle.alpha = 0;
            return;
        }
    }
    const float rise = wind ? 32 : cold ? 12 : 16;
    const float fall = wind ? 4 : cold ? 6 : 8;
    // The alpha climbs past 128 and then sinks: fire born at 1 takes 8 frames to reach 129 and 17
    // to fade.
    if (particle.phase == 0) {
        particle.alpha += rise;
        if (particle.alpha >= 128) particle.phase = 1;
    } else {
        // Stops at exactly 0, because the search for a free slot compares with 0.
        particle.alpha = std::max(particle.alpha - fall, 0.0f);
    }
    // The counter is 4 in one frame out of four, so all particles change their picture together.
    if (flicker == 4) particle.cell = RandomRow();
    if (wind) {
        particle.spin = AngleLimit(particle.spin + particle.spinSpeed);
        particle.point.x += particle.velocity.x;
        particle.point.y += 0.2f;
        particle.point.z += particle.velocity.z;
    }
}

void CWeaponElement::StepParticles() {
    int dead = 0;
    for (Particle& particle : particles) {
        if (particle.alpha <= 0) {
            dead++;
        } else {
            StepParticle(particle);
        }
    }
    if (--flicker == 0) flicker = 4;
    if (emitFrames > 0) {
        emitFrames--;
        if (--spawnWait < 1) {
            Particle* const free = std::ranges::find(particles, 0.0f, &Particle::alpha);
            if (free != std::end(particles)) Birth(*free);
            spawnWait = ToInt(static_cast<float>(spawnMax) * rnd()) + 1;
        }
    }
    // The dead were counted before this frame's moves, so the burst ends one frame after the last
    // particle has faded.
    if (dead == kParticles) active = 0;
}

// --- lightning: points that drift apart, and arcs that jump between them

void CWeaponElement::StartThunder(const Vector& point) {
    initialCount = std::clamp(ToInt(scale * 18) + 6, 0, kParticles);
    arcCount = std::clamp(ToInt(scale * 7) + 1, 0, kArcs);
    for (int i = 0; i < initialCount; i++) {
        Particle& particle = particles[i];
        const Vector aside = {8 * rnd() - 4, 4 * rnd() - 2, 8 * rnd() - 4, 1};
        Vector way;
        sceVu0Normalize(way, aside);
        // Each axis takes its own random share of the spread, so the points don't simply lie along
        // `way`.
        for (int axis = 0; axis < 3; axis++) {
            particle.point[axis] = point[axis] + aside[axis] + way[axis] * spread * rnd();
        }
        particle.point.w = 1;
        Lanes(particle.velocity) = Lanes(way) * (0.3f * rnd());
        particle.size = 0.5f + 2.5f * rnd();
        particle.life = 1;
        particle.alpha = static_cast<float>(ToInt(64 * rnd()) + 96);
    }
    for (Arc& arc : std::span(arcs).first(static_cast<size_t>(arcCount))) Jump(arc);
}

// Picks two points by number, which may be the same one, and a time of 3 to 18 in steps of 3, so
// that each picture gets its three frames in StepThunder().
void CWeaponElement::Jump(Arc& arc) {
    const auto count = static_cast<float>(initialCount);
    arc.from = ToInt(count * rnd());
    arc.to = ToInt(count * rnd());
    arc.time = ToInt(6 * rnd()) * 3 + 3;
    arc.cell = ToInt(4 * rnd());
}

void CWeaponElement::StepThunder() {
    bool lives = false;
    for (Particle& particle : std::span(particles).first(static_cast<size_t>(initialCount))) {
        if (particle.alpha <= 0) continue;
        lives = true;
        Lanes(particle.point) = Lanes(particle.point) + Lanes(particle.velocity);
        particle.life -= 0.01f;
        // The brightest point starts at 159 and is gone after 39 frames. No point is born later,
        // so this bounds the whole burst.
        particle.alpha -= 4;
        if (particle.alpha <= 3) particle.alpha = 0;
    }
    if (!lives) {
        active = 0;
        return;
    }
    for (Arc& arc : std::span(arcs).first(static_cast<size_t>(arcCount))) {
        if (--arc.time < 1) {
            Jump(arc);
        } else if (arc.time % 3 == 0) {
            arc.cell = (arc.cell + 1) % 4;
        }
    }
}

void CWeaponElement::DrawThunder() {
    static constexpr RECT kCells[] = {{0, 48, 24, 104}, {24, 48, 24, 104}, {0, 152, 24, 104}, {0, 152, 24, 104}};
    const CTexture* texture = ShowTexture("element");
    const SpriteBlending glow(kAlphaAdd);
    for (const Particle& particle : std::span(particles).first(static_cast<size_t>(initialCount))) {
        if (particle.alpha <= 0) continue;
        DrawCell(particle.point, texture, particle.size * particle.life, {0, 0, 48, 48}, ToInt(particle.alpha));
    }
    for (const Arc& arc : std::span(arcs).first(static_cast<size_t>(arcCount))) {
        const Particle& from = particles[arc.from];
        ScreenPoint corner[4];
        bool visible = true;
        for (int i = 0; i < 4; i++) {
            Vector end = particles[i < 2 ? arc.from : arc.to].point;
            // Each end gets a corner above and one below its point, which makes a band 2 high
            // between them.
            end.y += i % 2 == 0 ? 1.0f : -1.0f;
            visible &= MGRotTransPers(corner[i], end, 0) == 1;
        }
        // A single corner that can't be projected drops the arc for this frame.
        if (!visible) continue;
        // An arc fades with the point it starts from. The highest alpha of 159 times 1.6 is 254,
        // which still fits the byte.
        set3DSprite(GetVif1Packet(), texture, kCells[arc.cell], corner[0], corner[1], corner[2], corner[3],
                    static_cast<uint8_t>(ToInt(1.6f * from.alpha)));
    }
}

void CWeaponElement::Step() {
    if (!active) return;
    if (element == kThunder) {
        StepThunder();
    } else {
        StepParticles();
    }
}

void CWeaponElement::Draw() {
    if (!active) return;
    if (element == kThunder) return DrawThunder();
    const RECT cell = element == kFire   ? RECT{48, 0, 48, 48}
                      : element == kWind ? RECT{96, 0, 64, 48}
                      : element == kHoly ? RECT{208, 0, 48, 48}
                                         : RECT{160, 0, 48, 48};
    // Fire burns on where it was lit; the others follow the anchor if there is one.
    const Vector& centre = element == kFire || !anchor ? base : *anchor;
    const CTexture* texture = ShowTexture("element");
    const SpriteBlending glow(kAlphaAdd);
    for (const Particle& particle : particles) {
        if (particle.alpha <= 0) continue;
        Vector offset = particle.point;
        // Turns a copy round the y axis: at a quarter turn (1, y, 0) becomes (0, y, -1). The
        // stored point stays unturned, as `spin` already holds the whole angle.
        if (element == kWind) {
            const float s = std::sin(particle.spin), c = std::cos(particle.spin);
            offset = {offset.x * c + offset.z * s, offset.y, offset.z * c - offset.x * s, 1};
        }
        const Vector place = {centre.x + offset.x, centre.y + offset.y, centre.z + offset.z, 1};
        DrawCell(place, texture, drawScale * particle.size * particle.life, {cell.x, particle.cell, cell.w, cell.h},
                 ToInt(particle.alpha));
    }
}

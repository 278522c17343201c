/*
 * Runs shots from launch to end. An effect loads one kind of shot and gives each of its slots a
 * copy of the model. Set starts a free slot and makes it current, and the setters after it adjust
 * that shot. Step then takes it through launch and flight to hit or vanish, looks for what it
 * touches and puts out hit volumes; Draw shows it and moves its motion on. CSHOT_EFFECT_PACK holds
 * several such effects and finds them by kind.
 */
#include "battle/shot_effect.h"

#include <algorithm>
#include <cstdio>

#include "actors/poly_query.h"
#include "battle/bombs.h"
#include "battle/floor.h"
#include "battle/hit_volumes.h"
#include "battle/monster_record.h"
#include "core/archive.h"
#include "core/numbers.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "party/party_status.h"
#include "sound/effects.h"

constinit CSHOT_EFFECT_PACK ShotEffect;
constinit CSHOT_EFFECT CharaMainEffect;
// GoOff picks one of these by the element of the thrown thing.
constinit CSHOT_EFFECT MasekiEffect[5];

// --- loading

void CSHOT_EFFECT::Initialize() {
    // A null kind marks the effect as empty. Entry and Entry2 refuse to load while it is set.
    kind = nullptr;
    model.Initialize();
    for (Shot& shot : shots) shot = {};
    count = 4;
    current = -1;
}

int CSHOT_EFFECT::Entry(const BT_SHOT_EFFECT* newKind, Bytes pack, int block, CDataAlloc2& arena, int newCount) {
    if (kind || !newKind) return 0;
    char path[64];
    std::snprintf(path, sizeof path, "dun/effect/%s.chr", newKind->name);
    int size = 0;
    if (!LoadFile2(path, pack, &size)) return 0;
    // Only the bytes that were read are passed on, not the whole buffer.
    return Entry2(newKind, pack.first(static_cast<size_t>(size)), block, arena, newCount);
}

int CSHOT_EFFECT::Entry2(const BT_SHOT_EFFECT* newKind, Bytes pack, int block, CDataAlloc2& arena, int newCount) {
    if (kind || !newKind) return 0;
    char info[32];
    std::snprintf(info, sizeof info, "%s.cfg", newKind->name);
    texNo = block;
    model.Initialize();
    model.LoadPackData3(pack, info, arena, block, &arena, 1, 16);
    // kind is still null here, so after a failed load the effect counts as empty and can be tried
    // again.
    if (!model.model) return 0;
    count = std::clamp(newCount, 0, kShots);
    return ReEntry(newKind, arena);
}

int CSHOT_EFFECT::ReEntry(const BT_SHOT_EFFECT* newKind, CDataAlloc2& arena) {
    kind = newKind;
    // A copy, so that SetAttribute can change it without touching the table that newKind points
    // to.
    tmpl = *newKind;
    CloneShots(arena);
    return 1;
}

void CSHOT_EFFECT::CloneShots(CDataAlloc2& arena) {
    for (Shot& shot : std::span(shots).first(static_cast<size_t>(count))) {
        shot = {};
        // Each shot needs frames of its own, since several fly at once with different places and
        // motions. The copies take room in the arena on each ReEntry.
        shot.model = model;
        shot.model.CopyModels(arena);
    }
}

// --- launching

int CSHOT_EFFECT::Set(const Vector& from, const Vector& to, int user, int user2, int tag, CFrame* follow,
                      int startPhase) {
    // Cleared first, so that after a failed Set the setters don't change the shot before.
    current = -1;
    if (!kind) {
        std::printf("******** shot err ***********\n");
        return -1;
    }
    // Slots past count have no copied model and must not be started.
    const auto ready = std::span(shots).first(static_cast<size_t>(count));
    const auto free = std::ranges::find(ready, 0, &Shot::active);
    if (free == ready.end()) return -1;

    Shot& shot = *free;
    // The reset below would lose the slot's model, which is made just once, in CloneShots.
    const CCharacter body = shot.model;
    shot = {};
    shot.model = body;
    // -1 lets the kind decide: it begins with its launch if it has a motion for that, else in
    // flight. Other values are held within the phases.
    shot.phase = startPhase != -1 ? std::clamp(startPhase, 0, BT_SHOT_EFFECT::kPhases - 1)
                                  : (tmpl.motion[0] == -1 ? BT_SHOT_EFFECT::kFlight : BT_SHOT_EFFECT::kLaunch);
    CFrame* const root = shot.model.model;
    root->DeleteReference();
    if (tmpl.type == 0) {
        Vector way;
        // The way has length 1 before speed is applied. From 0, 0, 0 to 3, 0, 4 at speed 10 the
        // velocity is 6, 0, 8.
        sceVu0Normalize(way, {to.x - from.x, to.y - from.y, to.z - from.z, 0});
        const float speed = tmpl.speed[shot.phase];
        shot.velocity = {way.x * speed, way.y * speed, way.z * speed, 1};
        if (follow) {
            root->SetReference(follow);
            // The shot hangs on the frame it follows, so its place is relative to that, and from
            // serves for the direction alone.
            shot.model.SetPosition(0, 0, 0);
            shot.model.SetRotation(0, -kPi / 2, 0);
        } else if (tmpl.face) {
            shot.model.SetRotation(DirectionPitch(way), DirectionHeading(way, 0), 0);
        }
    }
    const bool launches = shot.phase == BT_SHOT_EFFECT::kLaunch;
    const int motion = tmpl.motion[launches ? BT_SHOT_EFFECT::kLaunch : BT_SHOT_EFFECT::kFlight];
    // active is not set yet, so the slot stays free.
    if (motion < 0) return -1;
    StartMotion(shot, motion, launches ? kMotionRestart | kMotionHold : kMotionRestart);
    if (!follow) shot.model.SetPosition(from);

    shot.damage = tmpl.damage;
    shot.flightLeft = tmpl.flight;
    shot.active = 1;
    shot.user = user;
    shot.user2 = user2;
    shot.tag = tag;
    current = static_cast<int>(&shot - shots);
    return current;
}

void CSHOT_EFFECT::SetWait(int frames) {
    if (Shot* shot = Current()) shot->waitReload = frames, shot->waitCount = 0;
}
void CSHOT_EFFECT::SetLifeTime(int frames) {
    if (Shot* shot = Current()) shot->lifeTime = frames;
}
void CSHOT_EFFECT::SetEnemyAttr(int race) {
    if (Shot* shot = Current()) shot->enemyAttr = race;
}
void CSHOT_EFFECT::SetDmg(int damage) {
    if (Shot* shot = Current()) shot->damage = damage;
}
void CSHOT_EFFECT::SetWepStatus(int options) {
    if (Shot* shot = Current()) shot->wepStatus = options;
}
void CSHOT_EFFECT::SetVsMonster(const int8_t* table) {
    if (Shot* shot = Current()) shot->vsMonster = table;
}
void CSHOT_EFFECT::SetUserID2(int slot) {
    if (Shot* shot = Current()) shot->userID2 = slot;
}
void CSHOT_EFFECT::SetAttribute(int attr) {
    // This changes the kind's settings, not one shot: all shots of this effect have it until the
    // next ReEntry.
    if (Current()) tmpl.attr = attr;
}

// --- flying

void CSHOT_EFFECT::StartMotion(Shot& shot, int motion, int flags) {
    shot.model.motionNo = motion;
    shot.model.motionSpeed = -1;
    shot.model.motionFlags = flags;
    MotionParam* param = shot.model.GetMotionParam(motion);
    const MOTION_INFO* clip = shot.model.GetMotionInfo(motion);
    // StepShot compares the time with the clip's end before Draw has moved the motion on. With the
    // time of the former clip, a new phase could end at once.
    if (param && clip) param->state.time = static_cast<float>(clip->first);
}

void CSHOT_EFFECT::End(Shot& shot, const Vector& at) {
    static constexpr int kExplodes = 100;
    shot.active = 0;
    // Shots leave a bomb only if their kind asks for it, with the kind's own mask, damage and
    // scale.
    if (tmpl.endAction == kExplodes) SetBombEffect(at, tmpl.mask, tmpl.bombDamage, tmpl.bombScale);
}

void CSHOT_EFFECT::EnterPhase(Shot& shot, int phase, const Vector& at) {
    shot.phase = phase;
    // A kind without a motion for this phase skips it and ends on the spot, bomb included.
    if (tmpl.motion[phase] == -1) return End(shot, at);
    StartMotion(shot, tmpl.motion[phase], kMotionRestart | kMotionHold);
    // Keeps the direction but takes the speed of the new phase.
    sceVu0Normalize(shot.velocity, shot.velocity);
    Lanes(shot.velocity) = Lanes(shot.velocity) * tmpl.speed[phase];
    if (tmpl.sound[phase] != -1) SndSePlay(tmpl.sound[phase], -1, 0);
}

void CSHOT_EFFECT::PutVolume(Shot& shot, const Vector& at) {
    const float radius = tmpl.radius[shot.phase];
    // A phase without a radius does no harm, nor does a shot whose life time has run out, though
    // it flies on.
    if (radius <= 0 || shot.lifeTime == 0) return;
    // With a wait of 5, the five steps after a volume just count down and the sixth puts out the
    // next.
    if (shot.waitCount > 0) {
        shot.waitCount--;
        return;
    }
    HIT_VOLUME hit{.pos = at,
                   .damage = shot.damage,
                   .radius = radius,
                   .time = 2,
                   .mask = tmpl.mask,
                   .reaction = tmpl.reaction,
                   .attr = tmpl.attr,
                   .user = shot.user,
                   .exclude = shot.userID2,
                   .user2 = shot.user2,
                   .vsMonster = shot.vsMonster,
                   .onlyKind = shot.enemyAttr,
                   .wepStatus = shot.wepStatus};
    const Vector& hero = CharaMain.GetPosition();
    // A moving shot pushes along its flight; one that stands still pushes the hero away from
    // itself, level with the ground.
    const Vector push = tmpl.speed[shot.phase] > 0 ? shot.velocity : Vector{hero.x - at.x, 0, hero.z - at.z, 0};
    sceVu0Normalize(hit.direction, push);
    // The wait starts only if the volume was taken. Otherwise the next step tries again.
    if (CColData.Set(hit) >= 0) shot.waitCount = shot.waitReload;
}

void CSHOT_EFFECT::StepShot(Shot& shot) {
    const MOTION_INFO* clip = shot.model.GetMotionInfo(shot.model.motionNo);
    const float time = shot.model.GetNowTime();
    const float end = clip ? static_cast<float>(clip->last) : 0;
    // One frame early: a clip whose last frame is 30 is over at 29. Without a clip the motion
    // counts as over, so that a phase can't hang.
    const bool motionEnds = !clip || time >= end - 1;

    if (shot.phase == BT_SHOT_EFFECT::kLaunch && motionEnds) {
        shot.phase = BT_SHOT_EFFECT::kFlight;
        if (tmpl.motion[shot.phase] == -1) {
            shot.active = 0;
            return;
        }
        StartMotion(shot, tmpl.motion[shot.phase], kMotionRestart);
    }

    const int phase = shot.phase;
    // In the later phases nothing is looked for, so a shot that has hit doesn't hit again.
    const bool flies = phase <= BT_SHOT_EFFECT::kFlight;
    Vector from;
    shot.model.GetWorldPosition(from);
    Vector at = from;
    const int touched =
        flies ? checkCollision(at, from, shot.velocity, tmpl.mask, tmpl.radius[phase]) : kTouchesNothing;
    // Counted before the volume is put out: a life time of 10 allows volumes in nine steps. A
    // negative one doesn't run down.
    if (shot.lifeTime > 0) shot.lifeTime--;
    // Comes before the change of phase, so that the touch itself still strikes with the radius of
    // the flight, at the place of the touch.
    PutVolume(shot, at);

    if (touched == kTouchesNothing) {
        // The place relative to the parent, not the world place used above, since the shot may
        // hang on a frame.
        const Vector& place = shot.model.GetPosition();
        shot.model.SetPosition(place.x + shot.velocity.x, place.y + shot.velocity.y, place.z + shot.velocity.z);
        // A flight of 2 counts 1, 0, -1 and so vanishes on the third step. One of -1 from the
        // start has no limit.
        if (phase == BT_SHOT_EFFECT::kFlight && shot.flightLeft != -1 && --shot.flightLeft == -1) {
            EnterPhase(shot, BT_SHOT_EFFECT::kVanish, at);
        }
    } else if (phase == BT_SHOT_EFFECT::kFlight) {
        // A touch during the launch changes no phase; the shot just doesn't move on in that step.
        EnterPhase(shot, BT_SHOT_EFFECT::kHit, at);
    }
    // flies still tells of the phase before a change made above, so a phase entered in this step
    // is not ended by the old clip's time.
    if (!flies && motionEnds && shot.active) End(shot, at);
}

void CSHOT_EFFECT::Step() {
    for (Shot& shot : shots) {
        if (shot.active) StepShot(shot);
    }
}

void CSHOT_EFFECT::Draw() {
    if (!kind || std::ranges::none_of(shots, [](const Shot& shot) { return shot.active != 0; })) return;
    TexManager.ReloadTexture(GetVif1Packet(), texNo);
    for (Shot& shot : shots) {
        if (!shot.active) continue;
        // The motion's clock runs here, not in Step. Phases that wait for the end of a motion
        // depend on the effect being drawn.
        shot.model.Step();
        shot.model.Draw();
    }
}

void CSHOT_EFFECT::EndEffect() {
    for (Shot& shot : shots) {
        // Shots already in a later phase are left to finish.
        if (!shot.active || shot.phase > BT_SHOT_EFFECT::kFlight) continue;
        Vector at;
        shot.model.GetWorldPosition(at);
        EnterPhase(shot, BT_SHOT_EFFECT::kHit, at);
    }
}

void CSHOT_EFFECT::OffEffect(int number) {
    for (int i = 0; i < kShots; i++) {
        // Drops the shot at once, without End, so no bomb follows. -1 drops all of them.
        if (number == -1 || number == i) shots[i].active = 0;
    }
}

// --- a pack of them

void CSHOT_EFFECT_PACK::Initialize() {
    for (CSHOT_EFFECT& member : effect) member.Initialize();
    current = -1;
}

int CSHOT_EFFECT_PACK::Entry(const BT_SHOT_EFFECT* kind, Bytes pack, int block, CDataAlloc2& arena, int count) {
    for (int i = 0; i < kEffects; i++) {
        // A kind that is loaded already is shared, and the other arguments are not used. The whole
        // pack is searched for it before an empty place is taken.
        if (effect[i].kind == kind) return i;
    }
    for (int i = 0; i < kEffects; i++) {
        if (!effect[i].kind) return effect[i].Entry(kind, pack, block, arena, count) ? i : -1;
    }
    return -1;
}

void CSHOT_EFFECT_PACK::SetUserID2(int slot) {
    if (Within(current, kEffects)) effect[current].SetUserID2(slot);
}
void CSHOT_EFFECT_PACK::SetDmg(int damage) {
    if (Within(current, kEffects)) effect[current].SetDmg(damage);
}
void CSHOT_EFFECT_PACK::Step() {
    for (CSHOT_EFFECT& member : effect) member.Step();
}
void CSHOT_EFFECT_PACK::Draw() {
    for (CSHOT_EFFECT& member : effect) member.Draw();
}

// --- touching

int checkCollision(Vector& out, const Vector& start, const Vector& vel, int mode, float radius) {
    static constexpr float kHeroRadius = 6;
    static constexpr float kAround = 20;
    static constexpr float kHeightScale = 1.5f;
    static CCPoly polys[256];
    // Copied before out is written, so a caller may pass one vector as both.
    const Vector pos = start;
    const Vector next = {pos.x + vel.x, pos.y + vel.y, pos.z + vel.z, 1};

    // A shot at monsters alone passes the hero, and one at the hero alone passes monsters. The
    // order is hero, monsters, floor, and the first touch decides.
    if (mode != kHitsMonsters) {
        Vector hero = CharaMain.GetPosition();
        hero.y += MemberHeight(UserStatus->member);
        // The hero is tested against the shot's next place, monsters against its present one. With
        // a radius of 4 the hero is touched within 10.
        if (DistVector(hero, next) <= radius + kHeroRadius) {
            out = hero;
            return kTouchesHero;
        }
    }
    if (mode != kHitsHero) {
        if (const Vector* body = MainMonstorUnit.TouchedBody(pos, radius)) {
            out = *body;
            return kTouchesMonster;
        }
    }
    const int found = NowFloor->setCollisionData(polys, pos, kAround, kHeightScale);
    if (found >= static_cast<int>(std::size(polys))) std::printf("err %d\n", found);
    const int hit = CheckHit(out, std::span(polys).first(static_cast<size_t>(found)), pos, next, 1, 4);
    if (hit < 0) {
        out = pos;
        return kTouchesNothing;
    }
    // The map is told which event belongs to the polygon that was hit.
    SarvokMapField.Hit(polys[hit].event);
    return kTouchesFloor;
}

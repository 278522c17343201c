/*
 * Runs the awake monsters for one frame and keeps the hero from walking through them.
 * StepMonstorUnit first settles who is awake, then takes each slot through damage, script,
 * movement and shots, and hands those that ended in this frame to Reward. The script only sets
 * wishes such as direction, speed or a ready shot, which the later steps carry out, so the order
 * within StepMonster matters. The polygons in polys belong to the monster being stepped and are
 * replaced for the next one. MonsterMoveCheck stands apart: it only reads the monsters and
 * shortens the hero's move.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/shot_effect.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "monster/monster_unit.h"
#include "party/party_status.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

static constexpr int kPolys = 400;
static constinit CCPoly polys[kPolys]{};
// Zero outside the stepping loop, so PolysAround is then empty.
static constinit int polyCount = 0;

// The floor's polygons come first, then those of other monsters. The span holds only until the
// next monster is stepped.
std::span<const CCPoly> PolysAround() { return std::span(polys).first(static_cast<size_t>(polyCount)); }

static Vector Raised(const Vector& v, float height) { return {v.x, v.y + height, v.z, 1}; }
static Vector Along(const Vector& from, const Vector& direction, float distance) {
    return {from.x + direction.x * distance, from.y + direction.y * distance, from.z + direction.z * distance, 1};
}

// --- who is awake

static bool IsLastFloor() { return ThisDungeon().IsLast(UserStatus->floor); }

static void WakeOrSleep(MONSTOR_STATUS& monster, const Vector& place) {
    // Keeps a monster at the border from flickering: with clipLevel 100 it wakes below 100 and
    // sleeps above 110, and in between it stays as it was.
    static constexpr float kMargin = 10;
    // Cleared anew each time, so the flag tells only of the latest ranking in CheckViewLevel.
    monster.sentToSleep = 0;
    if (monster.state == MONSTOR_STATUS::kFree || monster.appear == MONSTOR_STATUS::kHidden) return;
    monster.viewDist = DistVector(CharaMain.GetPosition(), place);
    if (monster.state == MONSTOR_STATUS::kAsleep && monster.viewDist < monster.clipLevel) {
        monster.state = MONSTOR_STATUS::kAwake;
    } else if (monster.state == MONSTOR_STATUS::kAwake && monster.viewDist > monster.clipLevel + kMargin) {
        monster.state = MONSTOR_STATUS::kAsleep;
    }
    if (monster.life < 1) monster.state = MONSTOR_STATUS::kAwake;  // it still has to fall
}

// Those who are farthest away sleep on.
static void CheckViewLevel() {
    static constexpr int kMostAwake = 4;
    MONSTOR_STATUS* awake[kMonsters];
    int count = 0;
    for (int i = 0; i < kMonsters; i++) {
        WakeOrSleep(unit.slot[i], unit.slotModel[i][0].GetPosition());
        if (unit.slot[i].state == MONSTOR_STATUS::kAwake) awake[count++] = &unit.slot[i];
    }
    if (count <= kMostAwake || IsLastFloor()) return;
    // Those who are equally far stay in their order.
    std::ranges::sort(awake, awake + count, {}, [](const auto* each) { return std::pair(each->viewDist, each); });
    for (int i = kMostAwake; i < count; i++) {
        // The dying and the great ones stay awake whatever their rank, so there may be more than
        // four: a great one in fifth place makes five.
        if (awake[i]->life <= 0 || awake[i]->type == MONSTOR_DATA::kBoss) continue;
        // This holds for one frame. Within clipLevel the monster wakes again in the next one and
        // is ranked anew.
        awake[i]->state = MONSTOR_STATUS::kAsleep;
        awake[i]->sentToSleep = 1;
    }
}

// --- moving

void RestoreMotion(int slot) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    // The restart bit goes first, since the flag is compared as a whole with kMotionHold below.
    monster.motionFlag &= ~kMotionRestart;
    // The main model and its sub models lie side by side, and all get the same motion so that they
    // keep step.
    for (CCharacter& model : std::span(unit.slotModel[slot]).first(static_cast<size_t>(1 + monster.subModelCount))) {
        model.motionNo = monster.motionNo;
        model.motionFlags = monster.motionFlag == kMotionHold ? kMotionHold : 0;
        model.motionSpeed = monster.motionSpeed >= 0 ? monster.motionSpeed : -1;
    }
}

// The floor around the monster; its length is what the movement needs. Other monsters follow, for the script.
static std::span<CCPoly> GatherPolys(int slot, const Vector& pos) {
    static constexpr float kReach = 30, kHeight = 80, kHeightScale = 5;
    static constexpr float kProbeScale = 0.2f;
    const int floor = NowFloor->setCollisionData(polys, pos, kReach, kHeightScale);
    int count = floor;
    const CBoxVu0 near{{pos.x + kReach, pos.y + kHeight, pos.z + kReach, 1},
                       {pos.x - kReach, pos.y - kHeight, pos.z - kReach, 1}};
    for (int i = 0; unit.probeFrame && i < kMonsters; i++) {
        // The monster itself is left out, or the script's queries would hit its own body.
        if (i == slot || unit.slot[i].state != MONSTOR_STATUS::kAwake) continue;
        // One probe shape serves for all, placed and scaled in turn: colWidth 10 gives scale 2.
        const float scale = kProbeScale * unit.slot[i].colWidth;
        unit.probeFrame->SetPosition(unit.slotModel[i][0].GetPosition());
        unit.probeFrame->SetScale(scale, scale, scale);
        count += unit.probeFrame->PickUpNearPoly(std::span(polys).subspan(static_cast<size_t>(count)), near);
    }
    if (count >= kPolys) std::printf("err %d\n", count);
    polyCount = count;
    // Movement gets the floor alone; other monsters are kept off by StopAtMonsters instead.
    return std::span(polys).first(static_cast<size_t>(floor));
}

static void Stop(MONSTOR_STATUS& monster) {
    monster.moveDir = {};
    monster.moveSpeed = 0;
}

static void StopAtHero(MONSTOR_STATUS& monster, const Vector& pos) {
    static constexpr float kHeroRadius = 6, kHeroHeight = 18;
    const Vector& hero = CharaMain.GetPosition();
    const Vector next = Along(pos, monster.moveDir, monster.moveSpeed);
    // Tested where the step would end: a bodyRadius of 8 stops it within 14 of the hero, unless it
    // passes 18 or more above his feet.
    if (DistVector(hero, next) > monster.bodyRadius + kHeroRadius || next.y >= hero.y + kHeroHeight) return;
    // Only a step towards him is stopped. One who already touches him can still walk away.
    if (sceVu0InnerProduct(LevelDirection({}, monster.moveDir), LevelDirection(pos, hero)) > 0) Stop(monster);
}

static void StopAtMonsters(MONSTOR_STATUS& monster, int slot, const Vector& pos) {
    const Vector next = Along(pos, monster.moveDir, monster.moveSpeed);
    for (int i = 0; i < kMonsters; i++) {
        if (i == slot || unit.slot[i].state != MONSTOR_STATUS::kAwake) continue;
        const Vector& other = unit.slotModel[i][0].GetPosition();
        const float width = unit.slot[i].colWidth;
        // Widths 8 and 10 keep two monsters 18 apart. One may pass above the other from twice the
        // other's width upwards.
        if (DistVector(other, next) > width + monster.colWidth || next.y >= other.y + 2 * width) continue;
        if (sceVu0InnerProduct(LevelDirection({}, monster.moveDir), LevelDirection(pos, other)) <= 0) continue;
        return Stop(monster);
    }
}

// Being thrown overrides the way that the script chose. Speed 3 with decay 1 gives steps of 3 and
// 2; the third call brings knockSpeed to 0 and cancels its own step too.
static void FlyBack(MONSTOR_STATUS& monster) {
    if (monster.knockSpeed <= 0) return;
    monster.moveDir = monster.knockDir;
    monster.moveSpeed = monster.knockSpeed;
    monster.knockSpeed -= monster.knockDecay;
    if (monster.knockSpeed <= 0) monster.knockSpeed = monster.moveSpeed = 0;
}

// Rays and width checks start this far above the feet. Move raises and lowers by the same amount,
// so the height comes out unchanged.
static constexpr float kProbeHeight = 5;

// Who has weight falls and walks onto the floor: that is no wall.
static bool FacesWall(const MONSTOR_STATUS& monster, const Vector& pos, std::span<const CCPoly> floor) {
    static constexpr float kProbeLength = 10;
    const Vector chest = Raised(pos, kProbeHeight);
    Vector way = monster.moveDir;
    // The way isn't stretched again afterwards, so a steep fall looks less far ahead: (0.6, -0.8,
    // 0) probes 6 instead of 10, and a fall straight down probes nothing.
    if (monster.fall) way.y = 0;
    Vector hit;
    return CheckHit(hit, floor, chest, Along(chest, way, kProbeLength), 0, 0) >= 0;
}

// Where its way leads, as far as walls let it.
static Vector Move(MONSTOR_STATUS& monster, const Vector& pos, std::span<const CCPoly> floor) {
    static constexpr float kGravity = 0.2f, kOnFloor = 0.0001f;
    const bool passesWalls = monster.colOffTimer > 0;
    Vector to = pos;
    if (passesWalls || !FacesWall(monster, pos, floor)) {
        Vector step = Along({}, monster.moveDir, monster.moveSpeed);
        // Height is that of the last frame's StandOnFloor. Whoever stood on the floor then gets no
        // pull.
        if (monster.fall && monster.height > kOnFloor) {
            step.y -= kGravity;
            // Speed and direction are taken back from the bent step, so the fall grows from frame
            // to frame: a level step of 1 sinks by 0.2, then by 0.4.
            monster.moveSpeed = DistVector(step);
            sceVu0Normalize(monster.moveDir, step);
        }
        to = {pos.x + step.x, pos.y + step.y, pos.z + step.z, 1};
    } else {
        Stop(monster);  // in the air, too: from there it falls straight down
    }
    Vector pushed;
    // Even without a wall straight ahead the body may graze one at the side, so it is pushed out
    // by its radius.
    if (!passesWalls && CheckWidth(pushed, floor, Raised(to, kProbeHeight), monster.bodyRadius, 0))
        to = Raised(pushed, -kProbeHeight);
    return to;
}

// False: there is no floor below.
static bool StandOnFloor(MONSTOR_STATUS& monster, Vector& feet, std::span<const CCPoly> floor) {
    static constexpr float kAbove = 10, kDepth = 130, kTooSlow = 0.2f;
    // Stays 0 when no floor is found.
    monster.height = 0;
    Vector ground;
    if (CheckHitVertical(ground, floor, Raised(feet, kAbove), -kDepth, 0) < 0) return false;
    // The ray starts 10 above the feet, so a floor counts down to 120 below them.
    if (feet.y + kAbove - ground.y > kDepth) return false;
    monster.height = std::max(feet.y - ground.y, 0.0f);
    monster.floorY = ground.y;
    // Who doesn't fall only has height and floorY noted; the feet stay where they are.
    if (!monster.fall) return true;
    if (feet.y < ground.y) {
        // Below the floor means that it has struck: it bounces, and the steeper the bounce, the
        // more speed it loses. Straight up halves it, an upward part of 0.5 leaves three quarters.
        // Below 0.2 it comes to rest.
        monster.moveDir.y = -monster.moveDir.y;
        if (monster.moveDir.y > 0) {
            monster.moveSpeed *= (2 - monster.moveDir.y) / 2;
            if (monster.moveSpeed < kTooSlow) monster.moveSpeed = 0;
        }
    }
    // With gravity the feet stay in the air or are lifted to the floor; without it they are set on
    // the floor at once.
    feet.y = monster.gravity ? ground.y + monster.height : ground.y;
    return true;
}

static void Turn(MONSTOR_STATUS& monster, CCharacter& model) {
    // Three degrees in radians. Once this near, turnSpeed becomes 0, which ends the turn until a
    // new speed is set.
    static constexpr float kClose = 0.0523599f;
    if (monster.turnSpeed == 0) return;
    const Vector& pos = model.GetPosition();
    const float target = LevelHeading(pos, monster.turnTarget);
    Vector angles = model.GetRotation();
    angles.y = AngleInterpolate(angles.y, target, monster.turnSpeed, kBySteps);
    model.SetRotation(angles);
    if (AngleCmp(angles.y, target, kClose) == 0) monster.turnSpeed = 0;
}

static void MoveMonster(int slot, std::span<const CCPoly> floor) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    CCharacter& model = unit.slotModel[slot][0];
    const Vector pos = model.GetPosition();
    // Comes before the two checks, so that a thrown monster is stopped by the hero and by others
    // as well.
    FlyBack(monster);
    if (monster.colOffTimer < 1) {
        StopAtHero(monster, pos);
        StopAtMonsters(monster, slot, pos);
    }
    Vector to = pos;
    if (monster.moveSpeed != 0 || monster.fall) to = Move(monster, pos, floor);
    if (!StandOnFloor(monster, to, floor) && (monster.fall || monster.colOffTimer > 0)) {
        // Beyond the floor's edge there is nothing to come back from, and behind walls nobody finds its key.
        to = pos;
        monster.moveSpeed = 0;
    }
    model.SetPosition(to.x, to.y, to.z);
    Turn(monster, model);
}

// --- shooting

static void Launch(MONSTOR_SHOT& launcher, int member, int slot) {
    if (launcher.state != MONSTOR_SHOT::kReady) return;
    // The request is used up even if no shot comes of it, so a failed one isn't tried again in
    // each frame.
    launcher.state = MONSTOR_SHOT::kIdle;
    if (!Within(member, CSHOT_EFFECT_PACK::kEffects)) return;
    if (ShotEffect.effect[member].Set(launcher.pos, launcher.dir, -1, -1, 0, nullptr, -1) < 0) return;
    // Set before the calls below, as they don't name the shot that they are meant for.
    ShotEffect.current = member;
    ShotEffect.SetUserID2(slot);
    if (launcher.damage != -1) ShotEffect.SetDmg(launcher.damage);
}

// --- a frame

static void RunScript(int slot) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    CRunScript& script = unit.script[slot];
    if (unit.scriptBusy[slot]) {
        script.resume();
        // A finished script leaves the slot free, and the next frame starts it from an entry
        // again.
        unit.scriptBusy[slot] = !script.finished;
        return;
    }
    script.run(monster.appear == MONSTOR_STATUS::kReleased ? kEntryReleased : kEntryThink);
    // The entry for a released one is thus started once; after that it thinks like the others.
    monster.appear = MONSTOR_STATUS::kPresent;
    unit.scriptBusy[slot] = 1;
}

static void StepMonster(int slot) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    if (monster.motionRestore) RestoreMotion(slot);
    monster.motionRestore = 0;
    if (monster.appear == MONSTOR_STATUS::kHidden) return;
    static constexpr int kAlwaysStrong = 180;
    if (unit.bin2Mode) monster.bin2Timer = kAlwaysStrong;
    // Gathered before any script entry runs, because those may ask for PolysAround.
    const std::span<const CCPoly> floor = GatherPolys(slot, unit.slotModel[slot][0].GetPosition());

    const int damage = CheckDmg(slot);
    if (damage != kUnharmed) {
        // Breaks off whatever the script was doing. Being marked busy, it is resumed by RunScript
        // in this frame instead of being replaced by thinking; a stopped monster goes on with it
        // when stopTimer has run out.
        unit.script[slot].run(damage == kKilled ? kEntryKilled : kEntryHit);
        unit.scriptBusy[slot] = 1;
    }
    const bool isStopped = monster.stopTimer > 0;
    if (!isStopped) {
        RunScript(slot);
        MoveMonster(slot, floor);
        if (monster.colOffTimer > 0) monster.colOffTimer--;
        Launch(unit.shot[slot], monster.shotNo, slot);
        Launch(unit.shot2[slot], monster.shot2No, slot);
        SoundCheck(slot);
    }
    if (monster.mutekiTimer > 0) monster.mutekiTimer--;
    PalletStep(slot);
    // Only awake slots get here, so a free one was freed during this very step and is rewarded
    // once.
    if (monster.state == MONSTOR_STATUS::kFree) Reward(slot);
}

void StepMonstorUnit(int pause) {
    // Done during a pause as well, so viewDist and the states stay current.
    CheckViewLevel();
    if (pause) {
        unit.paused = 1;
        return;
    }
    // Those who have fallen asleep meanwhile, too: they wake one day.
    for (int i = 0; unit.paused && i < kMonsters; i++) {
        if (unit.slot[i].state != MONSTOR_STATUS::kFree) RestoreMotion(i);
    }
    unit.paused = 0;
    for (int i = 0; i < kMonsters; i++) {
        if (unit.slot[i].state != MONSTOR_STATUS::kAwake) continue;
        // Tells code that is given no slot whose turn it is.
        unit.current = i;
        StepMonster(i);
    }
    polyCount = 0;
}

// --- barring the hero's way

namespace {

constexpr float kHeroReach = 6;

// One intended move of the hero. When flat is set, his feet and the monster's count as level, so
// only distance and direction decide.
struct HeroMove {
    Vector pos, direction, target;
    float height;
    bool flat;
};

bool IsAhead(const HeroMove& hero, const Vector& obstacle) {
    // The cosine of about 70 degrees: what lies farther to the side of a level move doesn't bar
    // it.
    static constexpr float kWidth = 1 / 3.0f;
    return sceVu0InnerProduct(hero.direction, LevelDirection(hero.pos, obstacle)) > kWidth;
}

bool MeetsMonster(const HeroMove& hero, const Vector& pos, float radius) {
    if (DistVector(pos, hero.target) >= radius + kHeroReach) return false;
    const float bottom = hero.flat ? 1 : pos.y;
    // Without spheres a monster is taken to be as tall as it is wide, from its feet up.
    const float top = bottom + 2 * radius;
    const float foot = hero.flat ? 1 : hero.target.y;
    const float head = foot + hero.height;
    // Overlap by the hero's head, by his feet, or by the monster's bottom between them. Equal feet
    // need the last test: with both at 0, a hero of 18 has his head above a monster of 10, and
    // none of the others holds.
    return (bottom < head && head <= top) || (bottom < foot && foot <= top) || (foot < bottom && bottom <= head) ||
           foot == bottom;
}

bool MeetsSphere(const HeroMove& hero, const Vector& centre, float radius) {
    if (DistVector(centre, hero.target) > radius + kHeroReach) return false;
    const float middle = hero.flat ? 1 : centre.y;
    const float foot = hero.flat ? 1 : hero.target.y;
    return middle - radius < foot + hero.height && foot < middle + radius;
}

// Whom a large one has run over may leave by the way that he was thrown, though that leads past more of it.
bool GetsOut(const HeroMove& hero, const Vector& monster, const Vector& centre, float radius) {
    // He must already be inside this sphere, and his move must lead away from the monster's own
    // position.
    return DistVector(centre, hero.pos) < radius &&
           sceVu0InnerProduct(hero.direction, LevelDirection(hero.pos, monster)) < 0;
}

bool Bars(const HeroMove& hero, int slot) {
    const MONSTOR_MOV_COL& spheres = unit.movCol[slot];
    const Vector& pos = unit.slotModel[slot][0].GetPosition();
    // Spheres replace the simple body entirely: when there are some, bodyRadius isn't looked at.
    if (spheres.count == 0) {
        return MeetsMonster(hero, pos, unit.slot[slot].bodyRadius) && IsAhead(hero, pos);
    }
    for (int i = 0; i < spheres.count; i++) {
        const Vector& centre = spheres.pos[i];
        const float radius = spheres.radius[i];
        if (MeetsSphere(hero, centre, radius) && IsAhead(hero, centre) && !GetsOut(hero, pos, centre, radius)) {
            return true;
        }
    }
    return false;
}

}  // namespace

void MonsterMoveCheck(const Vector& pos, Vector& move, int flat) {
    HeroMove hero{.pos = pos,
                  .direction = {},
                  .target = {pos.x + move.x, pos.y + move.y, pos.z + move.z, 1},
                  .height = MemberHeight(UserStatus->member),
                  .flat = flat != 0};
    sceVu0Normalize(hero.direction, move);
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = unit.slot[i];
        if (monster.state != MONSTOR_STATUS::kAwake || monster.appear == MONSTOR_STATUS::kHidden) continue;
        if (!Bars(hero, i)) continue;
        // He stops sideways but still sinks, so he doesn't hang in the air: {3, 0, 1} becomes {0,
        // -2, 0}. The first one that bars settles it; going on would lower him once more for each.
        move = {0, move.y - 2, 0, move.w};
        return;
    }
}

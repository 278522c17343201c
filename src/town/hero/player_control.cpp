/*
 * Runs the hero's frame in a town or a house. The stick becomes a wanted move and a motion, the
 * triangles around him are gathered, and the body is stepped against them; then come edges, falls,
 * the camera, and whatever stands near him. The results go back through ED_MOVE_CHARA_INFO as
 * event numbers for the caller to start. What must outlast a frame, such as the key locks, a
 * landing or a remembered edge, is kept in one static record, so there is one walker at a time.
 */
#include "town/hero/player_control.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>

#include "actors/hero_steps.h"
#include "actors/poly_query.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "event/event_info.h"
#include "event/talk.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "party/map_flags.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/hero/player_control_local.h"
#include "town/hero/town_cameras.h"
#include "town/hero/way_out.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_debug.h"
#include "town/town_menus.h"
#include "town/town_mode.h"

namespace {

enum HeroMotion { kStanding = 0, kRunning = 1, kWalking = 2, kFalling = 8, kLanding = 9 };
constexpr int kBoxSound = 153;

struct PlayerControl {
    int keyMode = 0;  // groups of keys that may read the controller
    bool locked = false;
    bool landing = false;  // after a fall; holds the walker's keys
    bool inAir = false;
    float walked = 0;            // seen through his eyes, since the last step was heard
    std::optional<Vector> edge;  // from here nothing leads on below
};

}  // namespace

static constinit PlayerControl control;

// --- Keys

static bool KeysOpen(int group) { return group == kKeysAlways || (control.keyMode & group); }

// A bit mask of KeyGroup. Mode 6 opens building and menus, while walking (1) reads zeros.
// kKeysAlways is compared by value before the mask is looked at, so it gets through even at mode
// 0.
void EdSetKeyMode(int mode) { control.keyMode = mode; }
float EdGetRXf(int group) { return KeysOpen(group) ? GamePad.GetRXf() : 0; }
float EdGetRYf(int group) { return KeysOpen(group) ? GamePad.GetRYf() : 0; }
float EdGetLXf(int group) { return KeysOpen(group) ? GamePad.GetLXf() : 0; }
float EdGetLYf(int group) { return KeysOpen(group) ? GamePad.GetLYf() : 0; }
int EdPadOn(int mask, int group) { return KeysOpen(group) ? GamePad.On(mask) : 0; }
int EdPadDown(int mask, int group) { return KeysOpen(group) ? GamePad.Down(mask) : 0; }

// Holds until EdMoveChara() next sets the lock from key_lock.
void LockWalker() { control.locked = true; }
static bool WalkerLocked() { return control.locked || control.landing; }

// Two gates in a row: the walker's own locks, then the key mode. Either one yields zero, which the
// callers take for a stick at rest or a button that isn't pressed.
float GetRXf() { return WalkerLocked() ? 0 : EdGetRXf(kKeysWalk); }
float GetRYf() { return WalkerLocked() ? 0 : EdGetRYf(kKeysWalk); }
float GetLXf() { return WalkerLocked() ? 0 : EdGetLXf(kKeysWalk); }
float GetLYf() { return WalkerLocked() ? 0 : EdGetLYf(kKeysWalk); }
int PadOn(int mask) { return WalkerLocked() ? 0 : EdPadOn(mask, kKeysWalk); }
int PadDown(int mask) { return WalkerLocked() ? 0 : EdPadDown(mask, kKeysWalk); }

void EdMoveCharaInit() {
    control.locked = control.landing = control.inAir = false;
    EdViewModeOff();
    EndFishing();
}

// --- Walking

namespace {

struct MotionRequest {
    int number = kStanding;
    float speed = -1;
};

}  // namespace

void RequestMotion(CCharacter& hero, int motion, int flags, float speed) {
    hero.motionNo = motion;
    hero.motionFlags = flags;
    hero.motionSpeed = speed;
}

// Slopes slow the hero.
static float SlopeFactor(const CMainChara& hero) {
    // The normal's height is 1 on level ground and 0.5 on a slope of 60 degrees, which halves the
    // speed. In the air the foot polygon says nothing about where he is, so it isn't used.
    return hero.ground.onGround ? std::abs(hero.ground.footPoly.normal.y) : 1;
}

static Stick ReadStick(const ED_MOVE_CHARA_INFO& info) {
    if (info.key_lock || IsFishing()) return {};
    // This doubles the push as well, so half a push can already count as running.
    const float factor = GamePad.On2(kPadTriangle) ? 2 : 1;  // for development, like the jump
    return {GetLXf() * factor, GetLYf() * factor};
}

void EdStopWalking(CMainChara& hero) {
    // Other motions, such as a fall or a landing, are left to finish.
    if (hero.motionNo == kRunning || hero.motionNo == kWalking) EdStandStill(hero);
}

// By the stick, as the camera sees it. He turns where he goes.
static MotionRequest WalkByStick(const ED_MOVE_CHARA_INFO& info, const Stick& stick, Vector& move) {
    static constexpr float kTownSpeed = 1.6f;
    CMainChara& hero = *info.chara;
    if (stick.AtRest()) return {};

    const auto [dx, dz] = HeroSteps::WayOf(stick.x, stick.y, info.camera->GetAngleH());
    const float speed = (info.interior ? 1 : kTownSpeed) * SlopeFactor(hero);
    move.x = dx * speed;
    move.z = dz * speed;
    // Heading 0 looks along +z, hence atan2(dx, dz) with x first. He turns by steps toward it, but
    // moves the wanted way at once.
    hero.SetRotation(0, AngleInterpolate(hero.GetRotation().y, std::atan2(dx, dz), HeroSteps::kTurn, kBySteps), 0);

    // The push chooses the motion and its pace; the distance covered comes from the direction
    // above. At a fishing place he walks however hard the stick is pushed.
    const float push = std::hypot(stick.x, stick.y);
    if (push > HeroSteps::kRuns && !info.fishing) return {kRunning, -1};
    return {kWalking, HeroSteps::MotionSpeed(push)};
}

// Through his eyes, inside a house: the stick turns him and takes steps.
static void WalkByEyes(CMainChara& hero, const Stick& stick, Vector& move) {
    static constexpr float kTurn = 0.04f, kSpeed = 0.6f;
    // The right stick turns him while the left one has no sideways push. EyeCamera() ignores
    // sideways input in a house, so the turn is made here alone.
    const float turn = stick.x == 0 ? GetRXf() : stick.x;
    const float heading = AngleLimit(hero.GetRotation().y - kTurn * turn);
    // View and body get the same heading, otherwise he would walk in another direction than he
    // looks.
    EdASetViewAngle(heading, EdAGetViewAngleV());
    hero.SetRotation(0, heading, 0);
    const float speed = kSpeed * SlopeFactor(hero);
    // Stick up is negative: at heading 0 on level ground, y = -1 gives 0.6 along +z. There is no
    // sidestep, as x is spent on turning.
    move.x = -stick.y * std::sin(heading) * speed;
    move.z = -stick.y * std::cos(heading) * speed;
}

static void GatherPolys(const ED_MOVE_CHARA_INFO& info, const Vector& at, CNearPolys& polys) {
    // A house is made of parts, each with its own collision frame, and is searched in a column 40
    // wide and 2000 high. A town answers from its ground. The order of the sources matters when
    // room runs out: villagers come last and are the first to be left out.
    if (info.interior) {
        const CBoxVu0 box{{at.x + 20, at.y + 1000, at.z + 20, 1}, {at.x - 20, at.y - 1000, at.z - 20, 1}};
        for (CMapParts& part : info.parts) {
            CFrameVu1* const frame = part.GetCollisionFrame();
            if (frame) polys.Add([&](std::span<CCPoly> room) { return frame->PickUpNearPoly(room, box); });
        }
    } else {
        polys.Add([&](std::span<CCPoly> room) { return info.ground->PickUpPoly(room, at); });
    }
    polys.Add([&](std::span<CCPoly> room) { return EdEventPointCpPoly(at, info.points, room, info.time); });
    if (info.fishing) polys.Add([](std::span<CCPoly> room) { return FishingPolys(room); });
    for (const CNPCharacter& villager : EdVillager) {
        if (!villager.model || !villager.appears) continue;
        polys.Add([&](std::span<CCPoly> room) { return villager.PickUpPoly(at, room); });
    }
    polys.ReportIfMany();
}

// Something carries him there, however deep below.
static bool HasGround(CEditGround& town, const Vector& at) {
    static constexpr float kDeep = 1000, kKnee = 4, kWide = 1;
    // A buffer of its own, because CNearPolys would empty the scratch arena while StepBody() still
    // works on the triangles in it. Being static, it is overwritten by the next call.
    static CCPoly below[64];
    const CBoxVu0 box{{at.x + kWide, at.y + kKnee, at.z + kWide, 1}, {at.x - kWide, at.y - kDeep, at.z - kWide, 1}};
    const auto count = static_cast<size_t>(town.PickUpPoly(below, box, 0));
    Vector hit;
    return CheckHitVertical(hit, std::span(below).first(count), {at.x, at.y + kKnee, at.z, 1}, -1, 0) >= 0;
}

void StepBody(CEditGround* town, Vector& at, float& fall, MoveCheckInfo& ground, const Vector& move,
              std::span<const CCPoly> polys) {
    const Vector from = at;
    const auto step = [&](float x, float z) {
        Vector way{x, fall, z, 0};
        MoveCheck(at, ground, way, polys, from, 0);
        return ground.onGround || ground.footFound || !town || HasGround(*town, at);
    };
    // The full move first, then its x part, then its z part, so that he slides along an edge he
    // meets at an angle. If none of them ends over ground, he is put back and counts as standing,
    // or he would begin to fall on the spot. Without a town the first try is accepted as it is.
    if (!step(move.x, move.z) && !step(move.x, 0) && !step(0, move.z)) {
        at = from;
        ground.onGround = 1;
    }
    // The new speed is for the next frame. Gravity is taken off on the ground too; for the hero
    // FallAndLand() clears it again.
    fall = std::max(fall - HeroSteps::kGravity, -HeroSteps::kTopSpeed);
}

static void MoveHero(const ED_MOVE_CHARA_INFO& info, const Vector& move, std::span<const CCPoly> polys) {
    static constexpr float kDeepest = -1000, kSky = 1000;
    CMainChara& hero = *info.chara;
    const Vector from = hero.GetPosition();
    Vector to = from;
    StepBody(info.interior ? nullptr : info.ground, to, hero.velocity.y, hero.ground, move, polys);
    // The debug flag lets him pass through walls; his height still comes from the step above.
    if (EdDebugMoveFlag) {
        to.x = from.x + move.x;
        to.z = from.z + move.z;
    }
    // Whoever has dropped out of the world comes back in from the sky at the same x and z.
    if (to.y < kDeepest) to.y = kSky;
    // A house has nothing below height 0, so that level carries him even where no triangle does.
    if (info.interior && to.y < 0) {
        to.y = 0;
        hero.ground.onGround = 1;
    }
    hero.SetPosition(to);
}

// Where the player has built all round what lies below, nobody jumps down. It is looked at once, however long he
// pushes.
static void StayOnEdge(CMainChara& hero, const Vector& from) {
    static constexpr float kSameEdge = 5;
    // LeadsOnBelow() is asked once for an edge. While he keeps pushing within 5 units of it, the
    // stored answer puts him back; a frame in which he doesn't step off forgets it. If the way
    // does lead on, he keeps his new place and falls.
    if (!control.edge || DistVector(from, *control.edge) > kSameEdge) {
        if (LeadsOnBelow(from, hero.GetPosition())) return;
        control.edge = from;
    }
    hero.SetPosition(from);
    hero.ground.onGround = 1;
}

static void FallAndLand(CMainChara& hero) {
    // Checked before a new landing can begin, since the status still belongs to the motion played
    // so far. Through his eyes no motion plays that could end, so the walker's keys are released
    // at once.
    if (hero.motionStatus == kMotionEnds || EdCheckViewMode()) control.landing = false;
    if (hero.ground.onGround) {
        // The speed must be read before it is cleared below. A gentle touch lets him walk on
        // without a landing motion.
        if (hero.velocity.y < -HeroSteps::kLandsHard) {
            control.landing = true;
            RequestMotion(hero, kLanding, kMotionHold | kMotionRestart);
        }
        hero.velocity = {};
        control.inAir = false;
    } else {
        control.inAir = true;
        // Small drops, like a step of a stair, stay below this speed and don't start the falling
        // motion.
        if (hero.velocity.y < -HeroSteps::kFalls) RequestMotion(hero, kFalling, 0);
    }
}

// --- What he meets

static void OpenItemBox(const ED_EVENT_PARAM& at) {
    const int item = at.point->param[ED_EVENT_POINT::kItem];
    const int count = at.point->param[ED_EVENT_POINT::kItemCount];
    const int refusal = EdCheckGetItem(item);
    // On a refusal the flag stays unset, so the box isn't marked as opened and its item isn't
    // lost. The sound is heard either way.
    if (refusal) {
        DontGetItemMes(refusal);
    } else {
        EdSetMapFlag(at.point->flag, 1);
        // Items of the attachable kind get a random value: a remainder of 0 gives 1, a remainder
        // of 2 gives 3. The others carry -1.
        const int value = GetAddAttachItem(item) ? 1 + GameRand() % 3 : -1;
        EdGetItem(item, count, value);
        EdItemGetMes(item, value, 40);
        EdSetOpenItemBox(at.pos, at.rot);
    }
    SndSePlay(kBoxSound, -1, 0);
}

// Doors are the caller's.
static void MeetEventPoint(ED_MOVE_CHARA_INFO& info, bool canAct) {
    const CMainChara& hero = *info.chara;
    if (!EdGetEvent(info.points, &info.param, hero.GetPosition(), hero.GetRotation(), info.time)) return;
    // Set for points of every kind, doors included, which keeps MeetVillager() from starting
    // something in the same frame.
    info.busy = info.in_event = 1;
    const bool pressed = canAct && PadDown(kPadCross);
    switch (info.param.kind) {
        case ED_EVENT_POINT::kItemBox:
            if (pressed) OpenItemBox(info.param);
            break;
        case ED_EVENT_POINT::kArea: {
            const int event = info.param.point->param[ED_EVENT_POINT::kAreaEvent];
            if (event > 0) info.event_no = event;
            break;
        }
        case ED_EVENT_POINT::kLadderFoot:
        case ED_EVENT_POINT::kLadderHead:
            EdDrawExclamationMark();
            if (pressed) {
                // The scene's arguments have to be in place before its number is reported.
                EdInitHashigo(EdEventInfo, info.param);
                info.system_event_no = kLadderScene;
            }
            break;
        default: break;
    }
}

// Some villagers speak up by themselves; the others wait for the button, like things that are looked at.
static void MeetVillager(ED_MOVE_CHARA_INFO& info, int villager, int polyEvent) {
    const auto start = [&](int event) {
        info.event_no = event;
        info.busy = 1;
    };
    if (villager >= 0) {
        const VILLAGER_INFO& who = EdVillagerInfo[villager];
        // The first entry is the event, the second says whether it starts unasked. This comes
        // before the key check, so it works under key_lock as well. If the talk can't be set up,
        // the button is tried below.
        const bool speaksUp = who.talk_event[0] > 0 && who.talk_event[1];
        if (speaksUp && EdTalkModeInit(&EdVillager[villager], -1)) return start(who.talk_event[0]);
    }
    if (info.key_lock || !PadDown(kPadCross)) return;
    // A villager nearby goes before things that are looked at.
    if (villager < 0) {
        if (polyEvent > 0) start(polyEvent);
    } else if (EdTalkModeInit(&EdVillager[villager], -1)) {
        start(kConversationEvent);
    }
}

// Things that say something when they are looked at.
static int EventInFront(const CMainChara& hero, const Vector& feet, std::span<const CCPoly> polys) {
    static constexpr float kReach = 7.5f;
    const float heading = hero.GetRotation().y;
    // The ray starts at half his height and reaches 7.5 units ahead; at heading 0 it is (0, 0,
    // 7.5).
    const Vector from{feet.x, feet.y + hero.bodyHeight / 2, feet.z, 1};
    const Vector ahead{std::sin(heading) * kReach, 0, std::cos(heading) * kReach, 0};
    CCPoly poly;
    int index = 0;
    Vector hit;
    return GetEventPoly(poly, index, hit, polys, from, ahead, 0);
}

// --- The frame

// Through his eyes no motion plays whose steps could be heard.
static void StepsByEyes(const CMainChara& hero, const Vector& move) {
    static constexpr float kPace = 10;
    const float before = control.walked;
    control.walked += std::hypot(move.x, move.z);
    const int sound = hero.ground.footPoly.footSound;
    // One foot is heard at 10 units and the other at 20, where the count starts over. At 0.6 a
    // frame that is frame 17 (10.2) and frame 34 (20.4).
    if (before < kPace && control.walked >= kPace) SndPlayFootSound(sound, 1, hero.GetPosition());
    if (control.walked < 2 * kPace) return;
    SndPlayFootSound(sound, 0, hero.GetPosition());
    control.walked = 0;
}

void EdMoveChara(ED_MOVE_CHARA_INFO& info) {
    CMainChara& hero = *info.chara;
    info.event_no = info.system_event_no = -1;
    control.locked = info.key_lock != 0;
    const Vector from = hero.GetPosition();

    Vector move{};
    MotionRequest motion;
    const Stick stick = ReadStick(info);
    if (!EdCheckViewMode()) {
        motion = WalkByStick(info, stick, move);
    } else if (info.interior) {
        WalkByEyes(hero, stick, move);
    }
    // A fall, a landing and fishing have motions of their own, which a request for standing would
    // replace.
    if (!control.landing && !control.inAir && !IsFishing()) RequestMotion(hero, motion.number, 0, motion.speed);
    if (!info.key_lock && !IsFishing() && GamePad.Down2(kPadCircle)) hero.velocity.y = 2;
    info.motion_time_before = hero.GetNowTime();

    // Must be read before MoveHero(), which overwrites the ground state. StayOnEdge() needs the
    // moment he leaves the ground, not the whole fall.
    const bool stood = hero.ground.onGround;
    int polyEvent = 0;
    {
        // These triangles live in the scratch arena, which FollowHero() empties for its own.
        // Whatever needs them, the look ahead included, has to be done inside this block.
        CNearPolys polys;
        GatherPolys(info, from, polys);
        MoveHero(info, move, polys.All());
        polyEvent = EventInFront(hero, from, polys.All());
    }
    if (!info.interior && stood && !hero.ground.onGround) {
        StayOnEdge(hero, from);
    } else {
        control.edge.reset();
    }
    // After StayOnEdge(), so that a hero who was held back counts as standing and starts no fall.
    FallAndLand(hero);

    // The follow camera looks for obstacles in the town's ground, so a house uses the eyes' camera
    // in either view mode.
    if (!EdCheckViewMode() && !info.interior) {
        FollowHero(info, {from, hero.GetPosition(), stick});
    } else {
        EyeCamera(*info.view_camera, hero, info.interior);
    }
    // Comes after the cameras have moved: the switch copies the follow camera's place as it is
    // now, and the eyes take over in the next frame.
    if (!info.fishing && PadDown(kPadR2)) SwitchView(*info.camera, *info.view_camera, hero);

    const int villager = EdSearchNearNPC(hero, EdVillager);
    if (villager >= 0) EdVillager[villager].talkTarget = 1;
    if (info.fishing) {
        EdViewModeOff();
        info.camera->SetHeight(40);
        FishingControl(info);
    } else {
        // While he looks around in a town, areas still trigger, but boxes, ladders and villagers
        // don't respond. In a house he walks in that view, so there he can act.
        const bool canAct = !EdCheckViewMode() || info.interior;
        info.busy = info.in_event = 0;
        MeetEventPoint(info, canAct);
        if (!info.busy && canAct) MeetVillager(info, villager, polyEvent);
        EndFishing();
    }

    // Last of all that concerns motion, so that requests made above, by a fall or by fishing, show
    // in this frame.
    hero.Step();
    if (EdCheckViewMode()) {
        hero.motionNo = kStanding;
        hero.motionFlags = 0;
    } else {
        hero.ShadowStep();
        hero.ClothStep(0);
    }
    if (info.fishing) MoveFishLine(hero);
    EdStepOpenItemBox();

    hero.FootSoundEnable(hero.ground.onGround);
    hero.SetFootSoundID(hero.ground.footPoly.footSound);
    if (info.interior && EdCheckViewMode() && hero.ground.onGround) StepsByEyes(hero, move);
    // In the air the last foot polygon is out of date, so null takes its tint and shadow away.
    SetFloorLight(hero, hero.ground.onGround ? &hero.ground.footPoly : nullptr);
    info.motion_time_after = hero.GetNowTime();
}

// --- Scenes

void EdInitHashigo(ED_EVENT_INFO& info, const ED_EVENT_PARAM& param) {
    const bool fromHead = param.kind == ED_EVENT_POINT::kLadderHead;
    // The first place is the upper end and the second the lower one, whichever end he stands at.
    // i_arg[0] tells the script the direction: 1 is down from the head.
    info.v_arg[0] = fromHead ? param.pos : param.target;
    info.v_arg[1] = fromHead ? param.target : param.pos;
    info.v_arg[2] = param.rot;
    info.i_arg[0] = fromHead;
    info.i_arg[1] = param.point->param[0];
    info.i_arg[2] = param.point->param[1];
    // The bits are carried over, not the value: 3 arrives as the integer 3, not as 3.0.
    info.f_arg[0] = std::bit_cast<float>(ToInt(param.point->size.w));  // the script reads a whole number there
}

// Fills in the arguments but starts nothing; the caller does that with the number it gets back.
int EdInitGotoInterior(ED_EVENT_INFO& info, const ED_EVENT_PARAM& param) {
    info.v_arg[0] = param.pos;
    info.v_arg[1] = param.rot;
    info.v_arg[2] = param.target;
    return param.point->param[ED_EVENT_POINT::kDoorEvent];
}

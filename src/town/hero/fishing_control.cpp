// The player at a fishing place: from the cast to the catch.

#include <algorithm>

#include "actors/particles.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "fishing/fishing.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "party/fish_table.h"
#include "party/rare_fish.h"
#include "party/save_data.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/voices.h"
#include "town/hero/player_control_local.h"
#include "town/place_events.h"
#include "town/town_menus.h"
#include "town/town_world.h"

namespace {

// Runs the player's fishing as a machine of states, with one handler a frame. FishingControl
// counts the frame and calls the handler of the present state, which reads the pad, requests
// motions of the hero and picks the next state. A catch goes from ready through cast, wait, bite,
// fight and show to putting away, and then starts over; lifting the line or striking at a nibble
// leads back to ready. The handlers share the one static record, and leave in it how strongly the
// rod draws float and hook, which MoveFishLine hands to the line.
enum FishingSound { kCastSound = 400, kSplashSound = 401, kLiftSound = 402, kCatchSound = 403, kPutAwaySound = 404 };
enum { kFanfare = 47, kCatchMessage = 2000 };

// Of the hero with a rod.
enum FishingMotion {
    kMotionStands = 0,
    kMotionCasts = 4,
    kMotionWaits = 5,
    kMotionStrikes = 6,
    kMotionLifts = 7,
    kMotionShows = 8,
    kMotionPutsAway = 9,
    kMotionCatches = 10,
    kMotionFights = 12,
    kMotionTurns = 13,
    kMotionNods = 14,  // he has waited for long
    kMotionWakes = 15,
};
// For motions whose end a handler waits for. They begin anew on request, so ask for them once and
// not in every frame.
constexpr int kOnce = kMotionHold | kMotionRestart;

struct Fishing {
    // The order matters: IsFishing compares with kCasts, so the states in which he isn't fishing
    // yet must come before it.
    enum State {
        kArrives,
        kReady,
        kCasts,
        kCasting,
        kWaits,
        kLifts,
        kNibble,
        kBite,
        kCaught,
        kTooEarly,
        kFight,
        kShows,
        kPutsAway,
    } state = kArrives;
    enum { kMeasures, kReads, kDone } catchStep = kMeasures;
    int frames = 0;  // in this state
    int waited = 0;  // with the float out
    int fish = -1;
    // Given by LoadFileBG in Bite and redeemed in Fight; 0 if the fish has no file.
    int fishFile = 0;  // ticket
    int musicVolume = 0;
    // Set back to -1 at the start of each FishingControl, so a handler has to set it in every
    // frame in which it wants the pull.
    float floatPart = -1;  // how far the rod draws them in this frame
    float hookPart = -1;

    // Starts the frame count again. Handlers that set state directly let it run on, so there
    // frames still counts from the last Enter.
    void Enter(State next) {
        state = next;
        frames = 0;
    }
};

}  // namespace

static constinit Fishing fishing;

bool IsFishing() { return fishing.state >= Fishing::kCasts; }
// Only the state is set; the rest is put in order when FishingControl next meets kArrives.
void EndFishing() { fishing.state = Fishing::kArrives; }
int FishingPolys(std::span<CCPoly> out) { return FishingPickUpPoly(out); }

static bool Pressed(int button) { return EdPadDown(button, kKeysAlways) != 0; }
static bool MotionEnded(const CCharacter& hero) { return hero.motionStatus == kMotionEnds; }

static Vector FloatPlace() {
    Vector place{};
    FishLineGetUki(place);
    return place;
}

static void Ripple(float size) {
    const Vector place = FloatPlace();
    // The rings lie on the water, however high or deep the float is.
    EffectHamon(&TownWorld.EdEffectGroup, {place.x, FishingGetWaterLevel(), place.z, 1}, size);
}

// Between him and the float.
static void LookAtBoth(CCameraFollow& camera, const CCharacter& hero) {
    const Vector at = FloatPlace(), feet = hero.GetPosition();
    camera.FollowOn();
    camera.SetFollow((at.x + feet.x) / 2, (at.y + feet.y) / 2, (at.z + feet.z) / 2);
}

static void LookAtCatch(CCameraFollow& camera, const CCharacter& hero, float distance) {
    camera.SetAngle(AngleLimit(hero.GetRotation().y));
    camera.SetHeight(10);
    camera.SetDistance(distance);
    camera.Step(-1);
}

// Grows by 0.02 a frame up to 1: counted from frame 30 it is 0.02 at frame 31 and full at frame
// 80. Callers wait until that frame is past, so it doesn't go below 0.
static float PartFrom(int frame) { return std::min(0.02f * static_cast<float>(fishing.frames - frame), 1.0f); }

static void LoseBait(int chance) {
    // The remainder is 0 to 99, so a chance of 20 takes the bait in 20 of 100 cases.
    if (GameRand() % 100 >= chance) return;
    EdFishingLostEsaMes();
    FishingDeleteEsa();
}

// --- Its states

static void BeReady(ED_MOVE_CHARA_INFO& info) {
    CMainChara& hero = *info.chara;
    if (fishing.frames > 120) EdFishingWalkHelpMes(FishingGetEsaItemNo());
    FishingAngleFish(-1);
    fishing.floatPart = 1;
    // The cross goes before the circle, and the circle before the square, if several are pressed
    // at once.
    if (Pressed(kPadCross)) return fishing.Enter(Fishing::kCasts);
    const int event = Pressed(kPadCircle) ? kLeavesWaterEvent : Pressed(kPadSquare) ? kChoosesBaitEvent : 0;
    if (!event) return;
    // The state stays kReady, so after the event he can go on from here.
    info.event_no = event;
    info.busy = 1;
    RequestMotion(hero, kMotionStands, 0);
}

static void Cast(CMainChara& hero) {
    LockWalker();
    // An exact frame, so that it sounds once; the count began at the Enter into kCasting.
    if (fishing.frames == 90) SndSePlay(kCastSound, hero.GetPosition(), -1, -1);
    if (!MotionEnded(hero)) return;
    RequestMotion(hero, kMotionWaits, 0);
    fishing.waited = 0;
    fishing.Enter(Fishing::kWaits);
}

// He nods off after a while, and wakes with a start.
static void PlayWaiting(CMainChara& hero) {
    static constexpr int kNods = 600, kWakes = 1200, kAwake = 1250;
    if (fishing.waited < kNods) {
        RequestMotion(hero, kMotionWaits, 0);
    } else if (fishing.waited < kWakes) {
        RequestMotion(hero, kMotionNods, 0);
    } else if (fishing.waited == kWakes) {
        // Requested in this one frame only, since it restarts the motion. From 1201 to 1250
        // nothing is requested, and after that the end of the waking sets the clock back.
        RequestMotion(hero, kMotionWakes, kOnce);
    } else if (fishing.waited > kAwake && MotionEnded(hero)) {
        RequestMotion(hero, kMotionWaits, kMotionRestart);
        fishing.waited = 0;
    }
}

static void Wait(CMainChara& hero, CCameraFollow& camera) {
    static constexpr int kToldAfter = 400;
    LockWalker();
    PlayWaiting(hero);
    const float turn = EdGetLXf(kKeysAlways);
    const float heading = hero.GetRotation().y;
    hero.SetRotation(0, AngleInterpolate(heading, heading - 0.1f * turn, 0.01f, kBySteps), 0);
    if (turn != 0) {
        // Turning counts as being awake. This must follow PlayWaiting, so that the turning motion
        // replaces the one requested there.
        fishing.waited = 0;
        RequestMotion(hero, kMotionTurns, 0);
    }
    // Also notes which fish it is; Bite, Fight and LetGo rely on that number.
    const FishStatus status = FishingFishStatus(&fishing.fish);
    // The button is looked at before the fish, so a press in the very frame in which a bite is
    // first noticed still only lifts the line. The float's own check counts from frame 31 on.
    if (Pressed(kPadCross) || (fishing.frames >= 31 && FishingCheckUkiHook())) {
        RequestMotion(hero, kMotionLifts, kOnce);
        fishing.Enter(Fishing::kLifts);
    } else if (status == kFishNibbles) {
        fishing.state = Fishing::kNibble;
    } else if (status == kFishBites) {
        fishing.state = Fishing::kBite;
    }
    // True at 399, 799 and 1199, unless he turned in between. The count goes on even if the state
    // has just changed.
    if (fishing.waited++ % kToldAfter == kToldAfter - 1) {
        if (FishingFishCount() == 0) {
            EdFishingEmptyWaterMes();
        } else if (FishingGetEsaItemNo() < 0) {
            EdFishingEmptyHookMes();
        }
    }
    LookAtBoth(camera, hero);
}

static void Lift(CMainChara& hero) {
    Vector hook{};
    FishLineGetHook(hook);
    // Heard only if the hook is still under water or less than 5 above it.
    if (fishing.frames == 40 && hook.y < FishingGetWaterLevel() + 5) SndSePlay(kLiftSound, FloatPlace(), -1, -1);
    if (fishing.frames > 30) fishing.floatPart = PartFrom(30);
    if (!MotionEnded(hero)) return;
    RequestMotion(hero, kMotionStands, 0);
    fishing.waited = 0;
    // Without Enter the frames run on, so the help in BeReady comes 120 frames after the lifting
    // began.
    fishing.state = Fishing::kReady;
}

static void Nibble(CMainChara& hero, CCameraFollow& camera) {
    const FishStatus status = FishingFishStatus(&fishing.fish);
    if (status == kFishBites) {
        fishing.state = Fishing::kBite;
        return;
    }
    if (status != kFishNibbles) {
        // The fish has lost interest. Enter starts the frames again, and with them the 31 that
        // Wait lets pass before it checks the float.
        fishing.waited = 0;
        return fishing.Enter(Fishing::kWaits);
    }
    if (Pressed(kPadCross)) {
        RequestMotion(hero, kMotionStrikes, kOnce);
        SndSePlay(kLiftSound, FloatPlace(), -1, -1);
        LoseBait(20);
        return fishing.Enter(Fishing::kTooEarly);
    }
    const float pull = -0.15f * rnd();
    // Takes an rnd() above two thirds, so only the stronger tugs make rings and shake the pad.
    if (pull < -0.1f) {
        Ripple(10);
        GamePad.SetVibration(1, 80, 2);
    }
    FishPullHook(pull);
    LookAtBoth(camera, hero);
}

static void Bite(CMainChara& hero, CCameraFollow& camera) {
    if (FishingFishStatus(&fishing.fish) != kFishBites) {
        // He was too slow: the fish is gone, and in 30 of 100 cases the bait with it.
        LoseBait(30);
        fishing.waited = 0;
        return fishing.Enter(Fishing::kWaits);
    }
    if (Pressed(kPadCross) || FishCatchThemselves()) {
        SndSePlay(kCastSound, hero.GetPosition(), -1, -1);
        RequestMotion(hero, kMotionFights, kMotionHold);
        const char* const file = GetFishFileName(FishingFishKind(fishing.fish));
        FishingBattleFish(fishing.fish);
        StartReadBG();
        // Read in the background while he fights. Until Fight has taken the file, read_buffer must
        // not be used for anything else.
        fishing.fishFile = file ? LoadFileBG(file, read_buffer) : 0;
        return fishing.Enter(Fishing::kFight);
    }
    const float pull = -(0.1f + 0.05f * rnd());
    // Takes an rnd() above 0.4, so a bite shakes the pad more often than a nibble.
    if (pull < -0.12f) GamePad.SetVibration(1, 100, 10);
    FishPullHook(pull);
    LookAtBoth(camera, hero);
}

static void Fight(CMainChara& hero, CCameraFollow& camera) {
    static constexpr int kFrames = 120;
    FishingDeleteEsa();
    GamePad.SetVibration(1, 80 + GameRand() % 40, 10);
    LookAtBoth(camera, hero);
    // The fight lasts at least 120 frames, and longer if the file isn't read yet.
    if (fishing.frames <= kFrames || ReadBGSync()) return;
    const BG_READ_SLOT* const file = ReadBGFile(fishing.fishFile);
    // Without a file the fish gets empty data, not a null pointer.
    FishingBattleToAngleFish(file ? file->buffer : Bytes(), TownWorld.EdVillagerBuffer);
    RequestMotion(hero, kMotionStrikes, kOnce);
    SndSePlay(kCatchSound, hero.GetPosition(), -1, -1);
    fishing.state = Fishing::kCaught;
}

static void Catch(CMainChara& hero, CCameraFollow& camera) {
    RequestMotion(hero, kMotionCatches, kOnce);
    fishing.catchStep = Fishing::kMeasures;
    // Must be noted before the fade, as Show brings the music back to this volume.
    fishing.musicVolume = SndGetBgmVol();
    SndBgmFadeOut(60, 0);
    LookAtBoth(camera, hero);
    fishing.state = Fishing::kShows;
}

// "A carp: 12 long, 40 points, 230 in all", and the record of the game knows it.
static void WriteDown(int kind, int size, int points) {
    if (GetFishInfo(kind).isRare) CatchRareFish();
    // Added before the message is filled, so that the total in it includes this catch.
    SaveData->AddFishingPoint(points);
    SaveData->SetFishingRank(kind, static_cast<float>(size));
    ClsMes& window = TownWorld.EditMes1;
    // Begins with the window's present settings and changes only what this message needs.
    MesSetup setup = window;
    setup.anchor = 1;
    setup.tailOn = false;
    setup.systemSlot[0] = GetFishMsgNo(kind);
    setup.valueSlot[0] = size;
    setup.valueSlot[1] = points;
    setup.valueSlot[2] = SaveData->fishingPoint;
    window.OpenAfresh(kCatchMessage, setup);
    window.AutoSet(MesPoint{}, MesPoint{});
}

static void Show(CMainChara& hero, CCameraFollow& camera) {
    LookAtCatch(camera, hero, 40);
    fishing.hookPart = 1;  // in his hand
    // First the catching motion plays to its end; measuring and reading wait until the showing
    // motion has taken its place.
    if (hero.motionNo == kMotionCatches) {
        if (!MotionEnded(hero)) return;
        RequestMotion(hero, kMotionShows, 0);
        SndSPSePlay(kFanfare, -1);
        return;
    }
    switch (fishing.catchStep) {
        case Fishing::kMeasures: {
            int size = 0, points = 0;
            const int kind = FishingGetAngleFishSize(&size, &points);
            // A negative kind means there is nothing to measure: no message and no points.
            fishing.catchStep = kind < 0 ? Fishing::kDone : Fishing::kReads;
            if (kind >= 0) WriteDown(kind, size, points);
            return;
        }
        case Fishing::kReads:
            if (EdMenuLoop(&TownWorld.EditMes1)) fishing.catchStep = Fishing::kDone;
            return;
        case Fishing::kDone:
            SndBgmFadeIn(60, fishing.musicVolume, 0);
            RequestMotion(hero, kMotionPutsAway, kOnce);
            // Enter is needed here: frames has run on since the fight, and PutAway counts to 120
            // from now.
            return fishing.Enter(Fishing::kPutsAway);
    }
}

static void PutAway(CMainChara& hero, CCameraFollow& camera) {
    static constexpr float kBehind = 2.4f;  // for the next cast; a little from the side, or he hides the float
    LookAtCatch(camera, hero, 30);
    fishing.floatPart = fishing.hookPart = 1;
    if (fishing.frames == 120) {
        FishingDeleteAngleFish();
        SndSePlay(kPutAwaySound, hero.GetPosition(), -1, -1);
    }
    if (!MotionEnded(hero)) return;
    RequestMotion(hero, kMotionStands, 0);
    // Repeated for the case that the motion ends before frame 120.
    FishingDeleteAngleFish();
    FishingAngleFish(-1);
    FishingInitFishStatus();
    camera.SetAngle(AngleLimit(hero.GetRotation().y + kBehind));
    camera.Step(-1);  // at once: on a long way round him it would get stuck at a wall
    fishing.state = Fishing::kArrives;
}

static void LetGo(CMainChara& hero) {
    if (fishing.frames > 40) fishing.floatPart = PartFrom(40);
    if (!MotionEnded(hero)) return;
    RequestMotion(hero, kMotionStands, 0);
    // Here the fish that nibbled is passed; BeReady goes back to -1 in the next frame.
    FishingAngleFish(fishing.fish);
    FishingInitFishStatus();
    fishing.waited = 0;
    fishing.state = Fishing::kReady;
}

void FishingControl(ED_MOVE_CHARA_INFO& info) {
    CMainChara& hero = *info.chara;
    CCameraFollow& camera = *info.camera;
    fishing.floatPart = fishing.hookPart = -1;
    // Counted before the handler runs, so the first frame after an Enter is 1. A new state gets
    // its turn in the next frame.
    fishing.frames++;
    switch (fishing.state) {
        case Fishing::kArrives:
            FishingInitFishStatus();
            FishingAngleFish(-1);
            fishing.waited = 0;
            return fishing.Enter(Fishing::kReady);
        case Fishing::kReady: return BeReady(info);
        // A state for a single frame: the motion restarts when requested, so in kCasting it would
        // never get to its end.
        case Fishing::kCasts: RequestMotion(hero, kMotionCasts, kOnce); return fishing.Enter(Fishing::kCasting);
        case Fishing::kCasting: return Cast(hero);
        case Fishing::kWaits: return Wait(hero, camera);
        case Fishing::kLifts: return Lift(hero);
        case Fishing::kNibble: return Nibble(hero, camera);
        case Fishing::kBite: return Bite(hero, camera);
        case Fishing::kCaught: return Catch(hero, camera);
        case Fishing::kTooEarly: return LetGo(hero);
        case Fishing::kFight: return Fight(hero, camera);
        case Fishing::kShows: return Show(hero, camera);
        case Fishing::kPutsAway: return PutAway(hero, camera);
    }
}

// --- The line follows the rod

static void Splash(float before, float after) {
    static constexpr float kDives = 0.8f, kComesUp = 0.1f;
    const float water = FishingGetWaterLevel();
    // The float must cross the surface and fall more than 0.8 in one frame: with water at 0, from
    // 0.5 to -0.4 splashes, from 0.3 to -0.2 doesn't. Coming up makes rings from 0.1 on, but no
    // sound.
    if (after < water && water <= before && before - after > kDives) {
        SndSePlay(kSplashSound, FloatPlace(), -1, -1);
        for (const float size : {15.0f, 20.0f, 25.0f, 30.0f}) Ripple(size);
    } else if (before <= water && water < after && after - before > kComesUp) {
        for (const float size : {10.0f, 15.0f, 20.0f}) Ripple(size);
    }
}

void MoveFishLine(CCharacter& hero) {
    if (!hero.model) return;
    const auto placeOf = [&](const char* name) {
        Vector place = hero.GetPosition();
        // If the model has no such frame, the hero's own place is used.
        if (CFrame* const frame = hero.model->SearchFrame(name)) frame->GetWorldPosition(place, {});
        return place;
    };
    // The line has a float and a hook of its own.
    for (const char* const name : {"maru_uki", "turibari"}) {
        // The model's own pair is hidden, or float and hook would be seen twice.
        if (CFrame* const frame = hero.model->SearchFrame(name)) frame->attr.drawState = kFrameNoChildren;
    }
    FishLineSetUki(placeOf("uki"), fishing.floatPart);
    const Vector* const fish = FishingGetBattleFish();
    // During a fight the hook is held at the fish with full strength, whatever the handler asked
    // for.
    FishLineSetHook(fish ? *fish : placeOf("hari"), fish ? 1 : fishing.hookPart);
    // Taken after the pulls are set but before the step, so Splash judges what the steps below do
    // to the float.
    const float before = FloatPlace().y;
    FishLineStep(placeOf("sao"));
    FishingStepFish();
    Splash(before, FloatPlace().y);
}

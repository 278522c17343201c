/*
 * Runs one short scene at a time as a chain of steps. An Init function fills `scene` through Begin
 * and mostly starts background reads; StepPickupScene then waits for them, opens the scene, shows
 * a notice and ends it at a button, while DrawPickupScene draws `thing` or `effect`. A refused box
 * starts at the waiting, and an attachment skips the loading. Files lie in the read buffer, with
 * the models built from them behind, so both must stay untouched until End. The escape doesn't
 * pass through End: it stays in its opening step and reports kEscaped.
 */
#include "dungeon/pickup_scenes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>

#include "actors/poly_query.h"
#include "battle/battle_messages.h"
#include "battle/dungeon_services.h"
#include "battle/hero_control.h"
#include "battle/throw_vectors.h"
#include "core/gamepad.h"
#include "core/renew.h"
#include "dungeon/dungeon_map.h"
#include "graphics/mds_file.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "menu/menu_files.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/voices.h"

constinit CMotionModel itemOpenBig;
constinit CMotionModel itemOpenSmall;

namespace {

enum Motion { kTakesKey = 34, kOutOfSmallBox = 42, kOutOfLargeBox = 44, kLiftsPiece = 46 };  // the next one holds it up
enum Sound { kLargeBox = 206, kSmallBox = 207, kKeySound = 296 };
enum Special { kPieceFound = 1, kThingFound = 2, kThreadLeads = 8 };  // each in a pack of its own

// Begin replaces the whole value, so whatever a scene doesn't name falls back to these defaults
// and nothing is left over from the last one.
struct Scene {
    enum Kind { kNone, kBox, kPiece, kKey, kAttachment, kEscape };
    enum Step { kLoads, kOpens, kShows, kRefused, kDarkens };

    Kind kind = kNone;
    Step step = kLoads;
    int motion = 0;
    int item = -1;  // or the number of a town piece
    int level = 0;  // of an attachment
    int quiet = 0;  // frames in which the notice can't be taken away yet
    MAP_ITEM_BOX* box = nullptr;
    CMotionModel* stage = nullptr;  // of a box
    Vector place{};                 // of a piece
};

}  // namespace

static constinit Scene scene;
static constinit CMenuPack files;  // a thing's model and picture, or an effect
static constinit CFrame* thing = nullptr;
static constinit CCharacter effect;  // around a piece, or who escapes
static constinit CDispCtrl DispFade;

// --- what all scenes share

static void Hold(int on) {
    // Begin calls this with 1 and End with 0. A scene that doesn't reach End, such as the escape,
    // leaves everything below held.
    Session.iventInfo = -1;
    SetMIniMapStatus(!on);
    Session.CMonUnitHold = Session.CEffectHold = on;
    DngMessMan.on = !on;
    UserStatus->statusHold = on;
    BtActStatus.inScene = on;
}

// Also empties the two opening models, so it has to run before a floor loads them.
void InitPickupScenes() { Renew(scene, files, thing, effect, DispFade, itemOpenBig, itemOpenSmall); }

static void Begin(const Scene& what) {
    scene = what;
    thing = nullptr;
    effect.Initialize();
    BtCashBuffer.SetStorage({});
    ClearSystemMes();
    Hold(1);
    StopHero();
}

// Apart from Hold, because most scenes keep the fighters in sight, standing still, until the files
// have arrived. A refused box and the escape hide them at once; an attachment doesn't hide them.
static void HideFighters(int on) { Session.CMonUnitHyde = Session.CEffectHyde = on; }

static void End() {
    static constexpr float kStaysOpen = -30;  // so one sees who stands behind it
    // A refused box is still closed here and keeps the angle 0 that it was given just before.
    if (scene.box && !scene.box->closed) scene.box->lidAngle = kStaysOpen;
    Hold(0);
    HideFighters(0);
    // What was built in the buffer is let go before its texture block and storage are.
    thing = nullptr;
    effect.Initialize();
    TexManager.DeleteTextureBlock(DungeonBlock::kScene);
    BtCashBuffer.SetStorage({});
    ClearSystemMes();
    StopHero();
    BtActStatus.weaponDrawn = 1;
    MainCamera.FollowOn();
    NowCamera = &MainCamera;
    // Comes last, since the lid above is still reached through `scene.box`.
    scene = {};
}

static bool Confirmed() { return GamePad.Down(kPadCross | kPadCircle) != 0; }

static bool IsMotionOver() {
    const MOTION_INFO* clip = CharaMain.GetMotionInfo(scene.motion);
    // Without a clip the motion counts as over, so the scene can't wait for ever. The number is
    // compared too, as the time may still be that of the motion before. A clip whose last frame is
    // 60 is over from 59 on.
    return !clip ||
           (CharaMain.motionNo == scene.motion && CharaMain.GetNowTime() >= static_cast<float>(clip->last) - 1);
}

static void Stand(const Vector& pos, float heading) {
    CharaMain.SetPosition(pos);
    CharaMain.SetRotation(0, heading, 0);
    CharaMain.ClothStep(-1);
    ShowHeroMotion(scene.motion);
    BtActStatus.weaponDrawn = 0;
}

// --- cameras

// From where the player looks, until the scene's first step: its place is otherwise that of the last scene.
static void TakeCamera() {
    SubCamera = MainCamera;
    SubCamera.SetPos(MainCamera.pos);
    SubCamera.SetRef(MainCamera.ref);
    SubCamera.FollowOff();
    NowCamera = &SubCamera;
}

// As near as the walls allow. The box that opens isn't one.
static void LookFrom(Vector pos, const Vector& ref) {
    static constexpr float kOffWall = 5, kNearest = 12;
    static CCPoly polys[512];
    const float distance = DistVector(ref, pos);
    // Switched off only while the polygons are gathered, so that the box can't block the view of
    // itself.
    if (scene.box) scene.box->active = 0;
    const int found = NowDngMap->setCollisionData(polys, ref, distance, 1);
    if (scene.box) scene.box->active = 1;
    Vector wall;
    if (CheckHit(wall, std::span(polys).first(static_cast<size_t>(found)), ref, pos, 1, 0) >= 0) {
        // With the camera 40 from `ref` and a wall at 30, the part is 25/40 and the camera stands
        // at 25. A wall at 10 would give 5, so kNearest makes it 12. The cap at 1 below keeps the
        // camera from moving farther out than asked when the distance itself is less than 12.
        const float part = std::max(DistVector(ref, wall) - kOffWall, kNearest) / distance;
        Lanes(pos) = Lanes(ref) + (Lanes(pos) - Lanes(ref)) * std::min(part, 1.0f);
    }
    SubCamera.SetPos(pos);
    SubCamera.SetRef(ref);
    SubCamera.Step(-1);
}

// By the frames "cam" and "int" of a model that moves.
static void LookAlong(CFrame* model) {
    setCameraPassData(model, SubCamera, "cam", "int");
    LookFrom(SubCamera.pos, SubCamera.ref);
}

// --- things

static void LoadThing(int item) {
    const std::string path = GetItemModelPath(item);
    files.Start(read_buffer);
    // The order counts: BuildThing takes file 0 as the model and file 1 as its picture.
    files.AddPath((path + ".mds").c_str());
    files.AddPath((path + ".img").c_str());
}

static void BuildThing() {
    // The model is built behind the files, which are still being read from. If there is no model,
    // `thing` stays null and the scene runs without it.
    BtCashBuffer.SetStorage(files.Rest());
    if (files.Whole(0).empty()) return;
    SetTempTexture(DungeonBlock::kScene, files.Whole(1));
    thing = LoadMDSFile(files.Whole(0), BtCashBuffer);
}

static void LoadEffect(const char* path) {
    files.Start(read_buffer);
    files.AddPath(path);
}

static void BuildEffect(const Vector& pos, float heading) {
    static constexpr int kPlays = 6;
    BtCashBuffer.SetStorage(files.Rest());
    // If the pack is missing, `effect` gets no model; StepPiece and DrawPickupScene check for
    // that.
    if (!files.Whole(0).empty()) {
        effect.LoadPackData2(files.Whole(0), "info.cfg", BtCashBuffer, DungeonBlock::kScene, &BtCashBuffer, 0);
    }
    effect.SetPosition(pos);
    effect.SetRotation(0, heading, 0);
    effect.motionNo = kPlays;
    effect.motionFlags = kMotionHold | kMotionRestart;
    effect.motionSpeed = -1;
    effect.Step();
}

static bool HasArrived() {
    // Called on its own line so that it runs every time: behind the && it would be left out while
    // the files are still on their way.
    const bool soundReads = SndSPSeSyncBG() != 0;
    return files.Arrived() && !soundReads;
}

// --- boxes

// Its thing needs a hand, or a pocket, with room. 0: there is one; else the notice.
static int FindRefusal(int item) {
    static constexpr int kFullWeapons = 73, kFullBag = 72, kFullAttachments = 81;
    const int owner = UserStatus->CheckWeaponUser(item);
    // The notices for weapons follow each other by user: user 2 gets 73 + 2 = 75.
    if (owner >= 0 && UserStatus->CheckWeaponRot(item) >= CDngStatusData::kOrdinaryWeapons) return kFullWeapons + owner;
    const int full = UserStatus->CheckItemGet(item);
    return full == 0 ? 0 : full == 2 ? kFullAttachments : kFullBag;
}

void BtGetTreasurebox_Init(MAP_EVENT& event) {
    static constexpr int kStandIn = Item::EighthHour;
    static constexpr float kAjar = -20;
    MAP_ITEM_BOX& box = NowDngMap->boxes[event.index];
    const bool large = box.boxType == MAP_ITEM_BOX::kLarge;
    int item = box.itemNo;
    // Asked before anything is changed: the event and the closed box stay as they are, so the hero
    // can try again later. This scene reads no files and goes straight to waiting for the button.
    if (const int refusal = FindRefusal(item)) {
        Begin({.kind = Scene::kBox, .step = Scene::kRefused, .box = &box});
        HideFighters(1);
        box.lidAngle = kAjar;
        SndSePlay(large ? kLargeBox : kSmallBox, -1, 0);
        SetSystemMes(refusal, -1, 5, 0);
        return;
    }
    // From here on `item` may differ from what the box holds: a twin that PlayerAllItemCheck
    // reports becomes the next number, and a thing without a model name in a small box becomes
    // kStandIn. The scene shows and gives this changed number.
    if (HasTrait(item, WeaponTrait::twin) && PlayerAllItemCheck(item)) item++;
    if (!large && !GetItemModelName(item)) item = kStandIn;
    const int level = createAttachVolume(item);
    if (!large) std::printf("get attach vol = %d\n", level);
    // Freed so that the same box can't start a second scene; index and item have been read by now.
    event.kind = MAP_EVENT::kFree;
    Begin({.kind = Scene::kBox,
           .motion = large ? kOutOfLargeBox : kOutOfSmallBox,
           .item = item,
           .level = level,
           .box = &box,
           .stage = large ? &itemOpenBig : &itemOpenSmall});
    LoadThing(item);
    // The sound goes behind the files in the same buffer, so Rest() is asked only after LoadThing
    // has added them.
    SndSPSeLoadBG(kThingFound, files.Rest());
}

static void OpenBox() {
    static constexpr float kStart = 10, kLargeDepth = 12, kSmallDepth = 10;
    MAP_ITEM_BOX& box = *scene.box;
    const bool large = box.boxType == MAP_ITEM_BOX::kLarge;
    // Makes End leave the lid ajar, and takes the box's mark off the small map.
    box.closed = 0;
    BuildThing();
    HideFighters(1);
    // In front of the box and turned half round from its heading, so that he faces it.
    Stand(box.Before(large ? kLargeDepth : kSmallDepth), AngleLimit(box.heading + kPi));
    TakeCamera();
    // All boxes of one size share this model, so its time has to be set back for each opening.
    scene.stage->state = {.time = kStart};
    scene.stage->frame->SetPosition(box.pos);
    scene.stage->frame->SetRotation(0, box.heading, 0);
}

// True: the thing is out, and held up.
static bool StepBox() {
    static constexpr float kLargeOpens = 14, kSmallOpens = 19, kLast = 79;
    static constexpr float kLidSpeed = 4, kWideOpen = -75;
    // The lid falls by 4 a call: from 0 it is at -72 after 18 calls and stops at -75 with the
    // 19th.
    scene.box->lidAngle = std::max(scene.box->lidAngle - kLidSpeed, kWideOpen);
    const bool large = scene.box->boxType == MAP_ITEM_BOX::kLarge;
    const float opens = large ? kLargeOpens : kSmallOpens;
    const float before = scene.stage->state.time;
    scene.stage->Step();
    LookAlong(scene.stage->frame);
    // Comparing the time before and after the step makes the sounds play once, in the frame that
    // passes the mark, even if no step lands exactly on it.
    if (before <= opens && scene.stage->state.time > opens) {
        SndSePlay(large ? kLargeBox : kSmallBox, -1, 0);
        SndSPSePlay(kThingFound, -1);
    }
    return scene.stage->state.time >= kLast;
}

// Two roles only set session flags, which the small map reads, and take no room among the
// possessions. Finish calls this once the notice is confirmed, so until then the thing hasn't been
// given.
static void GiveThing() {
    switch (GetThingRow(scene.item).role) {
        case ThingRole::shows_floor: Session.BtEquipMap = 1; break;
        case ThingRole::shows_things: Session.BtEquipMasuisyou = 1; break;
        default: UserStatus->GetItem(scene.item, scene.level); break;
    }
}

// --- pieces of towns

void BtAtraGetShort_Init(MAP_EVENT& event) {
    MAP_ATRA_BALL& ball = NowDngMap->atraBalls[event.index];
    const int dungeon = Session.selectMapNo;
    // An invalid number leaves ball and event untouched, and no scene begins.
    if (!Within(dungeon, CDngStatusData::kPieceDungeons) || !Within(ball.atraNo, 100)) return;
    const int piece = UserStatus->piece[dungeon][ball.atraNo].number;
    ball.active = 0;
    event.kind = MAP_EVENT::kFree;
    // Done before the scene starts, unlike a box's thing, so Finish has nothing left to give.
    getAtraToSaveData(piece, ball.atraNo, dungeon, UserStatus->floor);
    Begin({.kind = Scene::kPiece, .motion = kLiftsPiece, .item = piece, .place = ball.pos});
    LoadEffect("dun/effect/saget.chr");
    SndSPSeLoadBG(kPieceFound, files.Rest());
}

static void LiftPiece() {
    HideFighters(1);
    // Light and hero get the same heading, so that the effect's camera frames fit the way he
    // stands.
    const float heading = NowDngMap->FreeHeading(scene.place, 0);
    BuildEffect(scene.place, heading);
    Stand(scene.place, heading);
    TakeCamera();
}

static bool StepPiece() {
    static constexpr float kBright = 53, kUp = 129.5f;
    const float before = effect.GetNowTime();
    effect.Step();
    LookAlong(effect.model);
    if (before < kBright && effect.GetNowTime() >= kBright) SndSPSePlay(kPieceFound, -1);
    // Without a model the time would never get there, so the scene goes straight on to its notice.
    return effect.GetNowTime() >= kUp || !effect.model;
}

// --- keys and attachments

void BtGetGateKey_Init(int item) {
    Begin({.kind = Scene::kKey, .motion = kTakesKey, .item = item});
    LoadThing(item);
}

static void HoldUpKey() {
    static constexpr float kDistance = 40;
    BuildThing();
    HideFighters(1);
    const Vector& hero = CharaMain.GetPosition();
    // Has to come before the facing is read: the camera belongs in front of the heading he is
    // turned to here, not the one he came with.
    Stand(hero, NowDngMap->FreeHeading(hero, CharaMain.GetRotation().y));
    TakeCamera();
    Vector facing;
    getCharacterVector(facing, 0);
    // 40 in front of him and looking slightly down, from 20 to 12 above his position; LookFrom
    // brings it nearer if a wall is in between. It is set this once and stays there while he
    // moves.
    LookFrom({hero.x + kDistance * facing.x, hero.y + 20, hero.z + kDistance * facing.z, 1},
             {hero.x, hero.y + 12, hero.z, 1});
    SndSePlay(kKeySound, -1, 0);
}

void BtGetAttach_Init(int item) {
    const int level = createAttachVolume(item);
    UserStatus->GetItem(item, level);
    // With no files to wait for it begins at kOpens, and StepOpening's default lets the notice
    // appear in the next step. Motion 0 keeps HoldThing from doing anything.
    Begin({.kind = Scene::kAttachment, .step = Scene::kOpens, .item = item, .level = level});
}

// --- the way out

void BtEscape_Init() {
    Begin({.kind = Scene::kEscape});
    HideFighters(1);
    LoadEffect("dun/effect/escape.chr");
    SndSPSeLoadBG(kThreadLeads, files.Rest());
}

static void FollowThread() {
    static constexpr int kFrames = 120;
    BuildEffect(CharaMain.GetPosition(), CharaMain.GetRotation().y);
    EdFadeInit();
    // The fade starts only now that the effect has arrived, and its end is what StepPickupScene
    // takes as the end of the escape.
    EdFadeOut(kFrames, 0, 0, 0);
    SndSPSePlay(kThreadLeads, -1);
}

// --- their course

static void Start() {
    switch (scene.kind) {
        case Scene::kBox: OpenBox(); break;
        case Scene::kPiece: LiftPiece(); break;
        case Scene::kKey: HoldUpKey(); break;
        case Scene::kEscape: FollowThread(); break;
        default: break;
    }
}

// What he shows, he holds up until the scene ends: the motion behind the scene's own.
static void HoldThing() {
    // Motion 42 is followed by 43. After that the request no longer equals the scene's motion, so
    // further calls don't start it again.
    if (scene.motion && BtActStatus.motionRequest == scene.motion) ShowHeroMotion(scene.motion + 1);
}

// True: it is time to say what it is.
static bool StepOpening() {
    // Only the key waits for the hero's motion. Box and piece go by the time of their own models,
    // so he may be holding the thing up before the notice comes, or be sent there by ShowNotice.
    const bool over = IsMotionOver();
    if (over) HoldThing();
    switch (scene.kind) {
        case Scene::kBox: return StepBox();
        case Scene::kPiece: return StepPiece();
        case Scene::kKey: return over;
        default: return true;
    }
}

static void ShowNotice() {
    static constexpr int kFrames = 40;
    HoldThing();
    if (scene.kind == Scene::kPiece) {
        // Ignores the button for the first 32 frames; other scenes accept it at once.
        scene.quiet = 32;
        return AtraGetMes(Session.selectMapNo, scene.item, kFrames);
    }
    ItemGetMes(scene.item, scene.level > 0 ? scene.level : -1, kFrames, 1);
}

// The piece's scene ends behind a moment of black.
static void Finish() {
    static constexpr float kFadeSpeed = 8;
    if (scene.kind == Scene::kPiece) {
        DispFade.FadeInit(0);
        DispFade.FadeOutStart(kFadeSpeed);
        scene.step = Scene::kDarkens;
        return;
    }
    // The thing must be given before End, which empties `scene`.
    if (scene.kind == Scene::kBox) GiveThing();
    End();
}

static void StepDarkness() {
    static constexpr float kFadeSpeed = 8, kBlack = 128;
    effect.Step();
    // End waits for full black, so that the change back to the main camera and the return of the
    // fighters aren't seen.
    if (DispFade.GetRate() < kBlack) return;
    DispFade.FadeInStart(kFadeSpeed);
    End();
}

PickupScene StepPickupScene() {
    if (scene.kind == Scene::kNone) return kNoScene;
    switch (scene.step) {
        case Scene::kLoads:
            // Start runs once, in the frame in which everything has arrived; the opening takes its
            // first step in the next.
            if (!HasArrived()) break;
            Start();
            scene.step = Scene::kOpens;
            break;
        case Scene::kOpens:
            if (scene.kind == Scene::kEscape) {
                autoCamTrial();
                effect.Step();
                // Nothing moves the step on from here, so kEscaped is returned again for as long
                // as the fade counts as finished.
                return EdFadeOutCheck() ? kEscaped : kSceneRuns;
            }
            if (!StepOpening()) break;
            ShowNotice();
            scene.step = Scene::kShows;
            break;
        case Scene::kShows:
            if (scene.kind == Scene::kPiece) effect.Step();
            if (scene.quiet > 0) {
                scene.quiet--;
            } else if (Confirmed()) {
                Finish();
            }
            break;
        case Scene::kRefused:
            if (!Confirmed()) break;
            scene.box->lidAngle = 0;
            End();
            break;
        case Scene::kDarkens: StepDarkness(); break;
    }
    return kSceneRuns;  // also in the frame that ends it: its button is no blow
}

// --- drawing

// Tools lie across both hands. Bellows and bells hang there, and bells are larger than they are.
struct Pose {
    // Angles are radians. DrawThing adds `turn` to the hero's heading and multiplies `size` by how
    // far the thing has grown.
    float pitch = 0, turn = 0, roll = 0;
    float size = 1;
};
static Pose PoseOf(int item) {
    switch (UserStatus->CheckWeaponUser(item)) {
        case -1: return {};
        case 1: return {.turn = kPi / 2, .roll = kPi / 2};
        case 3: return {.pitch = kPi / 2, .size = 2};
        default: return {.turn = kPi / 2};
    }
}

// Out of the box it grows between his hands; a key hangs in one of them.
static void DrawThing() {
    static constexpr float kAppears = 50, kGrows = 0.2f, kAbove = 2, kBefore = 3;
    const Pose pose = PoseOf(scene.item);
    // Nothing is drawn up to time 50; at 52 it has 0.4 of its size, and from 55 on all of it.
    // Without a box it is full size from the start.
    const float grown = scene.stage ? std::clamp((scene.stage->state.time - kAppears) * kGrows, 0.0f, 1.0f) : 1;
    const float size = grown * pose.size;
    if (size <= 0) return;
    Vector right = CharaMain.GetPosition(), left = right;
    getFramePos(CharaMain.model, "weapon", right);
    getFramePos(CharaMain.model, "item", left);
    // A box's thing lies halfway between the hands and a little in front of him; any other is at
    // the "item" frame itself. The height comes from that frame in both cases.
    const float share = scene.stage ? 0.5f : 1;
    const float heading = CharaMain.GetRotation().y, before = scene.stage ? kBefore : 0;
    const Vector place = {right.x + (left.x - right.x) * share + before * std::sin(heading), left.y + kAbove,
                          right.z + (left.z - right.z) * share + before * std::cos(heading), 1};
    thing->SetPosition(place);
    thing->SetRotation(pose.pitch, heading + pose.turn, pose.roll);
    thing->SetScale({size, size, size, 1});
    TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kScene);
    MGDraw(thing);
}

void DrawPickupScene() {
    if (scene.kind == Scene::kNone) return;
    if (thing) DrawThing();
    if (!effect.model) return;
    TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kScene);
    effect.Draw();
}

void DrawPickupFade() {
    // Doesn't ask whether a scene runs: End has already emptied `scene` when the picture comes
    // back from black.
    DispFade.FadeOut(GetVif1Packet());
    DispFade.FadeIn(GetVif1Packet());
}

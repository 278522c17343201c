#include "dungeon/pickup_scenes.h"

#include <algorithm>
#include <cmath>

#include "actors/poly_query.h"
#include "battle/battle_messages.h"
#include "battle/battle_models.h"
#include "battle/dungeon_services.h"
#include "battle/item_models.h"
#include "core/gamepad.h"
#include "dungeon/dungeon_map.h"
#include "graphics/vecmath.h"
#include "party/possessions.h"
#include "script/system_notices.h"
#include "sound/effects.h"

namespace {

enum Motion { kTakesKey = 34, kOutOfSmallBox = 42, kOutOfLargeBox = 44, kLiftsPiece = 46 };  // the next one holds it up
enum Sound { kLargeBox = 206, kSmallBox = 207, kPieceSound = 223, kKeySound = 296 };

struct PickupScene {
    enum Kind { kNone, kBox, kPiece, kKey };
    enum Step { kOpens, kShows, kRefused };

    int kind = kNone;
    int step = kOpens;
    int timer = 0;
    int motion = 0;
    int item = -1;
    int level = 0;  // of an attachment
    MAP_ITEM_BOX* box = nullptr;
    float size = 0;  // of the thing, which grows
} scene;

// Monsters, effects, life and water.
void Freeze(int on) {
    SetMIniMapStatus(!on);
    Session.iventInfo = -1;
    Session.CMonUnitHold = Session.CMonUnitHyde = Session.CEffectHold = Session.CEffectHyde = on;
    DngMessMan.on = !on;
    UserStatus->statusHold = on;
    BtActStatus.inScene = on;
}

// From aside, as near as the walls allow.
void LookAtHero() {
    static constexpr float kDistance = 44, kHeight = 20, kMiddle = 13, kAside = 0.6f, kOffWall = 5;
    static CCPoly polys[512];
    const Vector& hero = CharaMain.GetPosition();
    const float angle = CharaMain.GetRotation().y + kAside;
    const Vector ref = {hero.x, hero.y + kMiddle, hero.z, 1};
    Vector pos = {hero.x + kDistance * std::sin(angle), hero.y + kHeight, hero.z + kDistance * std::cos(angle), 1};
    const int found = NowDngMap->setCollisionData(polys, ref, kDistance, 1);
    Vector wall;
    if (CheckHit(wall, std::span(polys).first(static_cast<size_t>(found)), ref, pos, 1, 0) >= 0) {
        const float part = std::max(DistVector(ref, wall) - kOffWall, 12.0f) / DistVector(ref, pos);
        Lanes(pos) = Lanes(ref) + (Lanes(pos) - Lanes(ref)) * part;
    }
    SubCamera = MainCamera;
    SubCamera.FollowOff();
    SubCamera.SetPos(pos);
    SubCamera.SetRef(ref);
    SubCamera.Step(-1);
    NowCamera = &SubCamera;
}

void Begin(const PickupScene& what) {
    scene = what;
    ClearSystemMes();
    Freeze(1);
    ResetMovePower();
    BtActStatus.motionRequest = what.motion;
    Session.driveNoInterpolate = 1;
    LookAtHero();
}

bool IsMotionOver(int motion) {
    const MOTION_INFO* clip = CharaMain.GetMotionInfo(motion);
    return !clip || (CharaMain.motionNo == motion && CharaMain.GetNowTime() >= static_cast<float>(clip->last) - 1);
}

void Give() {
    switch (scene.item) {
        case Item::FloorPlan: Session.BtEquipMap = 1; break;
        case Item::FloorLens: Session.BtEquipMasuisyou = 1; break;
        default: UserStatus->GetItem(scene.item, scene.level); break;
    }
}

void ShowNotice() {
    static constexpr int kFrames = 40;
    if (scene.kind == PickupScene::kPiece) {
        AtraGetMes(Session.selectMapNo, scene.item, kFrames);
        SystemMesInputKey = 1;
    } else {
        ItemGetMes(scene.item, scene.level > 0 ? scene.level : -1, kFrames, 1);
    }
}

}  // namespace

void BtGetTreasurebox_Init(MAP_EVENT& event) {
    static constexpr int kFullWeapons = 73, kFullBag = 72, kFullAttachments = 81;
    static constexpr float kAjar = -20;
    MAP_ITEM_BOX& box = NowDngMap->boxes[event.index];
    const bool large = box.boxType == MAP_ITEM_BOX::kLarge;
    int item = box.itemNo;
    // Of the second pair of bellows only one is ever found; another is its better brother.
    if (item == Item::TwinSlater && PlayerAllItemCheck(item)) item++;
    const int owner = UserStatus->CheckWeaponUser(item);
    const bool noHand = owner >= 0 && UserStatus->CheckWeaponRot(item) >= CDngStatusData::kOrdinaryWeapons;
    const int refusal = noHand ? 1 : UserStatus->CheckItemGet(item);

    SndSePlay(large ? kLargeBox : kSmallBox, -1, 0);
    if (refusal) {
        Begin({.kind = PickupScene::kBox, .step = PickupScene::kRefused, .box = &box});
        box.lidAngle = kAjar;
        SetSystemMes(noHand ? kFullWeapons + owner : refusal == 2 ? kFullAttachments : kFullBag, -1, 5, 0);
        return;
    }
    event.kind = MAP_EVENT::kFree;
    box.closed = 0;
    const Vector& hero = CharaMain.GetPosition();
    CharaMain.SetRotation(0, std::atan2(box.pos.x - hero.x, box.pos.z - hero.z), 0);
    Begin({.kind = PickupScene::kBox,
           .motion = large ? kOutOfLargeBox : kOutOfSmallBox,
           .item = item,
           .level = createAttachVolume(item),
           .box = &box});
}

void BtAtraGetShort_Init(MAP_EVENT& event) {
    MAP_ATRA_BALL& ball = NowDngMap->atraBalls[event.index];
    const int dungeon = Session.selectMapNo;
    if (!Within(dungeon, CDngStatusData::kPieceDungeons) || !Within(ball.atraNo, 100)) return;
    const int piece = UserStatus->piece[dungeon][ball.atraNo].number;
    ball.active = 0;
    event.kind = MAP_EVENT::kFree;
    getAtraToSaveData(piece, ball.atraNo, dungeon, UserStatus->floor);
    SndSePlay(kPieceSound, -1, 0);
    Begin({.kind = PickupScene::kPiece, .motion = kLiftsPiece, .item = piece});
}

void BtGetGateKey_Init(int item) {
    SndSePlay(kKeySound, -1, 0);
    Begin({.kind = PickupScene::kKey, .motion = kTakesKey, .item = item});
}

int StepPickupScene() {
    static constexpr float kGrow = 0.3f, kSize = 9;
    static constexpr int kAppears = 25;
    if (scene.kind == PickupScene::kNone) return 0;
    scene.timer++;
    const bool confirmed = GamePad.Down(kPadCross | kPadCircle) != 0;
    switch (scene.step) {
        case PickupScene::kOpens:
            if (scene.timer > kAppears) scene.size = std::min(scene.size + kGrow, kSize);
            if (!IsMotionOver(scene.motion)) break;
            BtActStatus.motionRequest = scene.motion + 1;
            ShowNotice();
            scene.step = PickupScene::kShows;
            break;
        case PickupScene::kShows:
            if (!confirmed) break;
            if (scene.kind != PickupScene::kPiece) Give();
            EndPickupScene();
            break;
        case PickupScene::kRefused:
            if (!confirmed || scene.timer < 2) break;
            scene.box->lidAngle = 0;
            EndPickupScene();
            break;
    }
    return scene.kind != PickupScene::kNone;
}

// Between his hands.
void DrawPickupScene() {
    if (scene.kind == PickupScene::kNone || scene.size <= 0 || scene.kind == PickupScene::kPiece) return;
    Vector right = CharaMain.GetPosition();
    right.y += 24;
    Vector left = right;
    getFramePos(CharaMain.model, "weapon", right);
    getFramePos(CharaMain.model, "item", left);
    const Vector middle =
        scene.kind == PickupScene::kKey ? left : Vector{(left.x + right.x) / 2, left.y, (left.z + right.z) / 2, 1};
    DrawItemIcon(scene.item, {middle.x, middle.y + 5, middle.z, 1}, scene.size);
}

void EndPickupScene() {
    if (scene.kind == PickupScene::kNone) return;
    scene = {};
    Freeze(0);
    ClearSystemMes();
    BtActStatus.motionRequest = 0;
    MainCamera.FollowOn();
    NowCamera = &MainCamera;
}

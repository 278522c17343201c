/*
 * Plays one short scene at a time over a menu, from a pack and a sound read into the caller's
 * buffer. A starter picks a row of the scene table and queues the reads; Step() then leads from
 * loading through playing to the closing message, where the scene stays until its owner calls
 * Initialize(). The owner asks TakeChange() for the moment to alter the weapon, since nothing here
 * alters it. The music's volume is a state of its own that outlives the scene, and it moves only
 * while StepSnd() is called.
 */
#include "screens/weapons/weapon_scenes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>

#include "core/development.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "party/item_tables.h"
#include "party/weapon_growth.h"
#include "party/weapon_values.h"
#include "sound/music.h"
#include "sound/voices.h"

constinit CWeaponLevelUp MenuWepLevelUp;

namespace {

// These values are rows of kScenes, and from kFirstCure on the rows follow CureScene: kSceneDrank,
// 5, is the second cure. Rows and both enums have to keep the same order.
enum Kind { kLevelUp, kBreak, kBuildUp, kRecover, kFirstCure };
constexpr int kGreatBuildUp = 21;  // the sound when nothing better can come
constexpr int kSwallows = 26;      // the frame in which one hears that somebody drinks
constexpr int kBetweenClips = -1;  // the weapon changes when the second clip follows the first

struct Scene {
    const char* file;  // in commenu/effect/
    const char* name;  // of its description
    int motion;
    int sound;    // -1: none
    int message;  // -1: the one that its owner gives; 0: nothing is said
    int changeFrame = 0;
    float size = 1;

    // A scene without a sound of its own leaves the music alone.
    bool LowersMusic() const { return sound >= 0; }
};
constexpr Scene kScenes[] = {
    {"wlevelup.pak", "wlevelup", 0, 25, 400, 140},
    {"s_break.pak", "info", 0, 26, 401, kBetweenClips, 1.38f},
    {"buildup.chr", "buildup", 0, 28, 402, kBetweenClips, 1.4f},
    {"w_recover.chr", "w_recover", 0, -1, 403, 1},
    // Cures.
    {"menu_ex.chr", "info", 0, -1, 0},
    {"menu_ex.chr", "info", 1, -1, 0},
    {"menu_ex.chr", "info", 2, -1, 0},
    {"menu_ex.chr", "info", 2, 20, 0},
    {"menu_ex.chr", "info", 3, 20, 404},
    {"menu_ex.chr", "info", 4, -1, -1},
    {"menu_ex.chr", "info", 4, 20, 408},
    {"menu_ex.chr", "info", 5, 20, 406},
    {"menu_ex.chr", "info", 6, 20, 405},
    {"menu_ex.chr", "info", 2, 20, 407},
};

}  // namespace

// Leaves volume as it is, so that music on its way back goes on rising, and value too, which
// SetBuildUp() relies on.
void CWeaponLevelUp::Initialize() {
    model.Initialize();
    arena.Clear();
    kind = -1;
    stage = kIdle;
    changes = false;
    absorbedCount = 0;
}

// --- starting

void CWeaponLevelUp::Start(int newKind, Bytes buffer, int textureBlock) {
    Initialize();
    const Scene& scene = kScenes[newKind];
    kind = newKind;
    stage = kLoads;
    frame = 0;
    // Only the four weapon scenes have a change to give; for cures TakeChange() stays 0.
    changes = kind < kFirstCure;
    block = textureBlock;
    x = 0;
    y = 3;  // where the weapon is
    message = scene.message;
    files.Start(buffer);
    files.AddPath((std::string("commenu/effect/") + scene.file).c_str());
    sound = scene.sound;
    // Here value must already be the target's number, which SetBuildUp() sees to.
    if (kind == kBuildUp && IsLastWeapon(value)) {
        sound = kGreatBuildUp;
        std::printf("last weapon\n");
    }
    int size = 0;
    // The sound goes into what the pack leaves of the buffer, so the pack's path has to be added
    // before.
    if (sound >= 0) SndSPSeLoadBG(sound, files.Rest(), &size);
    std::printf("effect snd size = %d\n", size);
}

void CWeaponLevelUp::SetLevelUpValue(const WEAPON_HAVE* weapon, Bytes buffer, int textureBlock) {
    // Start() comes first because it empties the list that is filled below.
    Start(kLevelUp, buffer, textureBlock);
    name = GetWeaponMsgNo(weapon);
    // The weapon still has its old level here, and the message tells the new one.
    value = weapon->level + 1;
    for (const ATTACH_LIST& attachment : weapon->attach) {
        if (attachment.number < kFirstAttachment) continue;
        const int number = GetAttachIconNumber(attachment);
        absorbed[absorbedCount++] = {attachment.number, static_cast<int16_t>(number)};
    }
}

void CWeaponLevelUp::SetStatusBreak(const WEAPON_HAVE* weapon, Bytes buffer, int textureBlock) {
    Start(kBreak, buffer, textureBlock);
    name = GetWeaponMsgNo(weapon);
    value = weapon->level;
    // The count stays 0, because DrawKeepsake() takes the first entry without asking for it.
    absorbed[0] = {Item::Keepsake, weapon->number};
}

void CWeaponLevelUp::SetBuildUp(int target, Bytes buffer, int textureBlock) {
    // Set before Start(), which asks by it whether this is the last weapon and picks the sound.
    // Afterwards it goes back to 0, since the message has no amount.
    value = target;
    Start(kBuildUp, buffer, textureBlock);
    name = GetCommonItemDataSystemMsg(target);
    value = 0;
}

void CWeaponLevelUp::WepRecover(const WEAPON_HAVE* weapon, Bytes buffer, int textureBlock) {
    Start(kRecover, buffer, textureBlock);
    name = GetWeaponMsgNo(weapon);
    value = weapon->level;
}

// newMessage means two things by its size. A small one is a member: 2 gives the name 52. One from
// 400 on is a message, but it is used only where the row has -1, as for kSceneCured; there a
// member's number leaves the scene silent.
void CWeaponLevelUp::CureEffect(int newX, int newY, Bytes buffer, int textureBlock, int newKind, int newMessage,
                                int amount) {
    constexpr int kFirstMember = 50, kFirstMessage = 400;
    // An unknown kind leaves a scene that is running untouched.
    if (!Within(newKind, static_cast<int>(std::size(kScenes)))) return;
    Start(newKind, buffer, textureBlock);
    x = newX;
    y = newY;
    value = amount;
    name = newMessage >= 0 && newMessage < kMembers ? kFirstMember + newMessage : -1;
    if (message < 0) message = newMessage >= kFirstMessage ? newMessage : 0;
}

// --- playing

void CWeaponLevelUp::Build() {
    const Scene& scene = kScenes[kind];
    const std::string info = std::string(scene.name) + ".cfg";
    arena.SetStorage(files.Rest());
    EnterMenuTextures(block, {});
    // Without a pack the model stays empty. Step() then goes to the message after one frame, so
    // the owner isn't kept waiting.
    if (!files.Whole(0).empty()) model.LoadPackData3(files.Whole(0), info.c_str(), arena, block, &arena, 1, 0);
    FindMenuTextures();
    model.SetPosition(static_cast<float>(x), static_cast<float>(y), 1);
    model.SetScale(scene.size, scene.size, scene.size);
    model.motionNo = scene.motion;
    model.motionFlags = kMotionHold | kMotionRestart;
    if (model.model) model.Step();
    changeFrame = scene.changeFrame;
    if (changeFrame == kBetweenClips) {
        const MOTION_INFO* const clip = model.GetMotionInfo(scene.motion);
        // The frames that the first clip takes: from 0 to 60 at speed 0.5 it is 120. Without a
        // clip the change is due at once.
        changeFrame = clip ? ToInt(SafeDivide(static_cast<float>(clip->last - clip->first), clip->speed)) : 0;
    }
    if (sound >= 0) SndSPSePlay(sound, -1);
}

int CWeaponLevelUp::TakeChange() {
    // Once the scene has come to its message the frame no longer matters. A scene that ends early,
    // say for want of a model, still gives its change.
    if (!changes || stage < kPlays || (stage == kPlays && frame < changeFrame)) return 0;
    changes = false;
    return 1;
}

int CWeaponLevelUp::WeaponAlpha() const {
    constexpr int kSpeed = 4;
    if (kind != kBreak || stage < kPlays) return 128;
    // With the change at frame 60 this is 128 up to frame 28, 40 at 50, 0 at 60, 40 again at 70
    // and 128 from 92 on.
    return std::min(kSpeed * std::abs(frame - changeFrame), 128);
}

void CWeaponLevelUp::Step() {
    if (stage == kLoads) {
        if (!files.Arrived()) return;
        // Build() gives the same rest of the buffer to the model, so the sound has to be through
        // with it.
        SndSPSeSyncBG();
        if (kScenes[kind].LowersMusic()) LowerMusic();
        Build();
        stage = kPlays;
    } else if (stage == kPlays) {
        frame++;
        if (kind == kSceneDrank && frame == kSwallows) ComMenuSePlay(kSoundHeals);
        // The motion moves on in Draw(), not here; a scene that isn't drawn doesn't end. Without a
        // model there is nothing to wait for.
        if (model.model && model.motionStatus != kMotionEnds && model.motionStatus != kMotionNone) return;
        const Scene& scene = kScenes[kind];
        const int next = scene.motion + 1;
        // The second clip follows only if the model has one. When that one ends, motionNo is no
        // longer below next and the message comes.
        if (scene.changeFrame == kBetweenClips && model.motionNo < next && model.GetMotionInfo(next)) {
            model.motionNo = next;
            model.motionFlags |= kMotionRestart;
            if (kind == kBuildUp) std::printf("effect setmotion tuuka \n");
        } else {
            stage = kSays;
        }
    }
}

// --- drawing

// What melts in circles to the middle.
void CWeaponLevelUp::DrawAbsorbed() const {
    constexpr float kRadius = 128, kFrames = 140;
    const float t = static_cast<float>(frame) / kFrames;
    if (absorbedCount == 0 || t >= 1) return;
    // Full up to frame 100, then 4 less a frame: 64 at 116 and 0 from 132 on.
    const int alpha = frame < 100 ? 128 : std::max(128 - 4 * (frame - 100), 0);
    for (int i = 0; i < absorbedCount; i++) {
        // Evenly spread, and each goes on by one place while the circle shrinks. Of four things at
        // frame 70, t is 0.5: the first is at 45 degrees, and the radius is 64.
        const float angle = (t + static_cast<float>(i)) * 2 * kPi / static_cast<float>(absorbedCount);
        const float radius = kRadius * (1 - t);
        const int atX = ToInt(320 + radius * std::cos(angle)) - 12, atY = ToInt(200 + radius * std::sin(angle)) - 12;
        DrawIconParts(absorbed[i].item, atX, atY, 0, MenuDispRc.h, alpha, absorbed[i].number);
    }
}

// What is left when the weapon has gone.
void CWeaponLevelUp::DrawKeepsake() const {
    constexpr int kFrames = 16, kX = 306, kY = 188;
    // Nothing before the change, then 8 more a frame: 32 after four frames, full after sixteen.
    const int alpha = std::clamp(128 * (frame - changeFrame) / kFrames, 0, 128);
    DrawIconParts(Item::Keepsake, kX, kY, 0, MenuDispRc.h, alpha, absorbed[0].number);
}

void CWeaponLevelUp::Say() const {
    constexpr int kWeaponX = 342, kCureX = 330, kY = 150, kWidth = 204;  // who is cured stays in sight
    if (message <= 0) return;
    const int left = kind < kFirstCure ? kWeaponX : kCureX;
    const spRGBA dark{24, 22, 40, 110};
    DrawMenuColorGradation({left + 4, kY + 4, kWidth - 8, 76}, dark, dark, dark, dark);
    MyMenuHelpWinDraw({left, kY, kWidth, 84}, 128, 0, 0, StayTex);
    ShowMenuMes(CommonMenuMes1, message, {name}, value);
    CommonMenuMes1.alpha = 128;
    DrawMenuClsMes(&CommonMenuMes1, left + 14, kY + 14);
}

void CWeaponLevelUp::Draw() {
    if (stage >= kPlays && model.model) {
        MenuTextureReload(block);
        model.Step();
        // The lambda captures nothing and so reaches the model through the global object.
        MenuPolygonDraw(128, [] { MenuWepLevelUp.model.Draw(); });
    }
    if (stage >= kPlays && WepIcon) {
        MenuTextureReload(WepIcon->block);
        if (kind == kLevelUp) DrawAbsorbed();
        if (kind == kBreak) DrawKeepsake();
    }
    if (stage == kSays) Say();
}

// --- the music

void CWeaponLevelUp::SetSnd(int full, int target) {
    constexpr int kStep = 7;  // a frame
    const int now = SndGetBgmVol();
    volume = {.full = full, .now = now, .target = target, .step = target < now ? -kStep : kStep};
    if (DebugMode) std::printf("menu snd para:\n%d %d %d %d\n", now, full, target, volume.step);
}

void CWeaponLevelUp::LowerMusic() {
    constexpr int kShare = 4;
    // It may still be on its way back from the scene before.
    const int full = volume.step > 0 ? volume.target : SndGetBgmVol();
    SetSnd(full, full / kShare);
}

void CWeaponLevelUp::FadeSndBack() {
    // The -1 marks the volume as given back, so a second call does nothing.
    if (volume.full >= 0) SetSnd(-1, volume.full);
}

void CWeaponLevelUp::StepSnd() {
    if (volume.step == 0) return;
    volume.now += volume.step;
    // Not above 0 once the goal is reached or passed. Sinking from 30 to 25, a step gives 23, the
    // product is -14, and the volume is set to exactly 25.
    if ((volume.target - volume.now) * volume.step <= 0) {
        volume.now = volume.target;
        volume.step = 0;
    }
    SndSetBgmVol(volume.now);
}

void CWeaponLevelUp::CheckSnd() {
    std::printf("snd check\n");
    // Forgets the fade and the remembered volume; the music's volume isn't set here.
    volume = {};
}

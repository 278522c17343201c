/*
 * Draws the monsters with their light, shadows, sleep marks and map symbols, and plays their
 * sounds. PalletStep prepares a slot's light and fading; DrawModels sets that light, steps the
 * models, draws them and reads back where the spheres, shots and lock-on point have come to, which
 * the damage code then uses. Drawing therefore also moves the monsters on: a slot that isn't drawn
 * keeps its pose and its old positions. Clear and faint monsters go in two passes, and a shown
 * slot belongs to exactly one of them.
 */
#include <algorithm>

#include "battle/cell_sprite.h"
#include "battle/dungeon_services.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "monster/monster_unit.h"
#include "monster/swarm.h"
#include "sound/effects.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

static bool IsShown(int slot) {
    const MONSTOR_STATUS& monster = unit.slot[slot];
    return monster.state == MONSTOR_STATUS::kAwake && monster.appear != MONSTOR_STATUS::kHidden;
}

// In scenes nobody is faint.
static float ShownShare(const MONSTOR_STATUS& monster) { return Session.BtEventMode ? 1 : monster.shown; }
static bool IsFaint(const MONSTOR_STATUS& monster) { return ShownShare(monster) < 1; }

// --- light

// What ails it outshines a flash.
static void PalletSet(MONSTOR_STATUS& monster, const Vector& scene) {
    Vector light = monster.statusColorOn ? monster.statusColor : monster.flashCount > 0 ? monster.ambient : scene;
    // Used up here: StepAilments has to tint again for the next frame, so the colour ends with the
    // ailment.
    monster.statusColorOn = 0;
    light.w = monster.alpha * ShownShare(monster);
    MGSetAmbient(light);
}

void PalletStep(int slot) {
    static constexpr float kOpaque = 128, kNoShadow = 32;
    MONSTOR_STATUS& monster = unit.slot[slot];
    if (monster.alphaWait > 0) {
        monster.alphaWait--;
    } else {
        // A negative alphaStep brings the monster back into view.
        monster.alpha = std::clamp(monster.alpha - monster.alphaStep, 0.0f, kOpaque);
    }
    // The shadow goes at a quarter of full opacity, before the model itself has vanished.
    monster.shadowOn = monster.alpha <= kNoShadow ? int16_t{0} : monster.shadowFlag;

    Vector scene;
    MGGetAmbient(scene);
    monster.ambient = scene;
    if (monster.flashCount <= 0) return;
    monster.flashRate += monster.flashStep;
    if (monster.flashStep > 0 && monster.flashRate >= 1) {
        monster.flashRate = 1;
        monster.flashStep = -monster.flashStep;
    } else if (monster.flashStep < 0 && monster.flashRate <= 0) {
        monster.flashRate = 0;
        monster.flashStep = -monster.flashStep;
        // One rise and fall is done; a count still above 0 starts the next.
        monster.flashCount--;
    }
    // Blends from the scene's light toward the flash: scene 64 and flash 255 at rate 0.5 give
    // 159.5. Starting from the scene each time keeps the flash from building up.
    for (int i = 0; i < 3; i++) monster.ambient[i] += monster.flashRate * (monster.flashColor[i] - scene[i]);
}

// --- drawing

static void StepModels(int slot) {
    const MONSTOR_STATUS& monster = unit.slot[slot];
    const bool isStill = unit.paused || monster.stopTimer > 0;
    for (CCharacter& model : unit.slotModel[slot]) {
        if (!model.model) continue;
        if (isStill) {
            // Set again each frame while the hold lasts; letting go doesn't undo it here.
            model.motionFlags = kMotionFreeze;
            model.motionSpeed = -1;
        }
        model.Step();
    }
}

template <typename Spheres>
static void PlaceSpheres(Spheres& spheres) {
    for (int i = 0; i < Spheres::kSpheres; i++) {
        if (spheres.used[i] && spheres.frame[i]) spheres.frame[i]->GetWorldPosition(spheres.pos[i], {0, 0, 0, 1});
    }
}

static void PlaceShot(MONSTOR_SHOT& shot) {
    // Whoever requests a shot must have set its frame, which isn't tested. kReady then tells that
    // pos belongs to the pose just drawn.
    if (shot.state != MONSTOR_SHOT::kRequested) return;
    shot.frame->GetWorldPosition(shot.pos, {0, 0, 0, 1});
    shot.state = MONSTOR_SHOT::kReady;
}

static void PlaceParts(int slot) {
    PlaceSpheres(unit.bodyCol[slot]);
    PlaceSpheres(unit.dmgCol[slot]);
    PlaceSpheres(unit.movCol[slot]);
    PlaceShot(unit.shot[slot]);
    PlaceShot(unit.shot2[slot]);
    MONSTOR_STATUS& monster = unit.slot[slot];
    if (monster.lockonFrame) {
        monster.lockonFrame->GetWorldPosition(monster.lockonPos, {0, 0, 0, 1});
    } else {
        monster.lockonPos = unit.slotModel[slot][0].GetPosition();
    }
}

// Its depth comes first: no part of it is seen through another.
static void DrawFaint(CCharacter& model) {
    sceGsTex0 screen;
    MGGetFBuffTex(&screen);
    sceGsFrame frame = FrameFromTex0(screen);
    // With all mask bits set no colour is written, so this first Draw fills only the depth buffer.
    // In the second, made by DrawModels, surfaces behind the nearest fail the depth test.
    frame.FBMSK = 0xFFFFFFFF;
    GsRegisterWriter(GetVif1Packet()).Add(kGsFRAME_1, frame);
    model.Draw();
    // Without this the second Draw, and what follows it into the same buffer, would leave no
    // colour.
    frame.FBMSK = 0;
    GsRegisterWriter(GetVif1Packet()).Add(kGsFRAME_1, frame);
}

// Those who are faint, or the others.
static void DrawModels(bool faint) {
    Vector scene;
    MGGetAmbient(scene);
    TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kMonsters);
    for (int i = 0; i < kMonsters; i++) {
        if (!IsShown(i) || IsFaint(unit.slot[i]) != faint) continue;
        unit.current = i;
        CCharacter& model = unit.slotModel[i][0];
        model.TextureAnime(DungeonBlock::kMonsters);
        PalletSet(unit.slot[i], scene);
        StepModels(i);
        if (faint) DrawFaint(model);
        model.Draw();  // what hangs on it is drawn with it
        if (HasSwarm(i)) DrawBee(model.model, kBeesOfSwarm, unit.slot[i].alpha * ShownShare(unit.slot[i]));
        // The ambient light is shared, so the next model and whatever is drawn later need the
        // scene's back.
        MGSetAmbient(scene);
        // Comes after the step, so that the positions match the new pose.
        PlaceParts(i);
    }
}

void DrawMonstor() { DrawModels(false); }
// Has to run each frame as well, because faint monsters are stepped and placed only in this pass.
// With nobody faint the texture reload is saved.
void DrawFaintMonstor() {
    if (std::ranges::any_of(unit.slot, IsFaint)) DrawModels(true);
}

void DrawShadowMonstor() {
    for (int i = 0; i < kMonsters; i++) {
        CCharacter& model = unit.slotModel[i][0];
        if (!IsShown(i) || !unit.slot[i].shadowOn || !model.shadowModel) continue;
        // The shadow model takes over only the place and the turn about y, so tilting the monster
        // doesn't tilt it.
        model.ShadowStep();
        const Vector& pos = model.GetPosition();
        model.shadowModel->SetPosition(pos);
        model.shadowModel->SetRotation(0, model.GetRotation().y, 0);
        MGDrawShadow(model.shadowModel, {pos.x, pos.y - unit.slot[i].shadowLen, pos.z, 1}, {0, 1, 0, 0});
    }
}

// Set by LoadCursor; null when its file couldn't be loaded, and then no mark is drawn. One frame
// serves all sleepers, moved and drawn in turn.
constinit CFrame* cursorFrame = nullptr;

void DrawMonstorCursor() {
    if (!cursorFrame) return;
    TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kCursor);
    for (int i = 0; i < kMonsters; i++) {
        if (!unit.slot[i].sentToSleep) continue;
        const CCharacter& model = unit.slotModel[i][0];
        const Vector& pos = model.GetPosition();
        cursorFrame->SetPosition(pos.x, pos.y + model.bodyHeight, pos.z);
        MGDraw(cursorFrame);
    }
}

// With all set, those not yet awake show too. Ten units of the world make one pixel: x 500 and z
// 1200 land at 434 and 188.
void DrawMapSymbol(bool all) {
    static constexpr RECT kSymbol = {72, 96, 8, 8};
    static constexpr int kLeft = 384, kTop = 68;
    static constexpr float kScale = 0.1f;
    const CTexture* texture = ShowTexture("itempack");
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = unit.slot[i];
        if (!monster.IsThere() || (monster.state != MONSTOR_STATUS::kAwake && !all)) continue;
        Vector pos;
        unit.slotModel[i][0].GetWorldPosition(pos);  // it may hang on another
        const RECT place = {static_cast<int>(kScale * pos.x) + kLeft, static_cast<int>(kScale * pos.z) + kTop,
                            kSymbol.w, kSymbol.h};
        set2DSprite(GetVif1Packet(), texture, place, kSymbol);
    }
}

// --- sound

void SoundCheck(int slot) {
    // After a start a sound rests for 10 calls, so a window of several frames doesn't start it on
    // each of them. If the window is still open at the 11th, it starts again.
    static constexpr int kAgain = 10;
    static constexpr float kNear = 50, kFar = 500, kGreatNear = 350, kGreatFar = 1000;
    MONSTOR_SOUND& sound = unit.sound[slot];
    CCharacter& model = unit.slotModel[slot][0];
    const float frame = model.GetNowTime();
    const bool isGreat = unit.slot[slot].type == MONSTOR_DATA::kBoss;
    float volume = 0, pan = 0;
    SndGetVolPan(&volume, &pan, model.GetPosition(), isGreat ? kGreatNear : kNear, isGreat ? kGreatFar : kFar);
    if (sound.loopSe != -1 && sound.loopFrom <= frame && frame < sound.loopTo) {
        SndSeSeqPlayStop(sound.loopSe, sound.loopArg, 2 * slot);
        // Volume and pan are renewed on each call, since monster and hero move while the loop
        // lasts.
        SndSetSeVolf(sound.loopSe, volume, 2 * slot);
        SndSetSePanf(sound.loopSe, pan, 2 * slot);
    }
    for (int i = 0; i < MONSTOR_SOUND::kSounds; i++) {
        if (sound.wait[i] > 0) {
            sound.wait[i]--;
        } else if (sound.se[i] != -1 && sound.from[i] <= frame && frame < sound.to[i]) {
            SndSePlay(sound.se[i], volume, pan, 0);
            sound.wait[i] = kAgain;
        }
    }
}

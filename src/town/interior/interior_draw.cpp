// The picture of a room.

#include "actors/particles.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/scene_stop.h"
#include "event/event_info.h"
#include "event/event_picture.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "screens/name_tags.h"
#include "town/character_draw.h"
#include "town/hero/town_cameras.h"
#include "town/interior/interior_local.h"
#include "town/people/villagers.h"
#include "town/town_debug.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_world.h"

// --- Water

void StepInteriorWater() {
    // StepRoom calls this, so the water stands still in a pause. `shake` ends at the first entry
    // whose z and w are both 0, and a column or row below 0 means a random one. The strength is w
    // plus z times a random number, so with z at 0 each push is the same.
    CGroundWater& surface = Interior.water;
    if (!surface.active || surface.water.CheckClip()) return;
    for (const Vector& shake : surface.shake) {
        if (shake.z == 0 && shake.w == 0) break;
        const int column = shake.x < 0 ? RandomBelow(surface.water.w) : ToInt(shake.x);
        const int row = shake.y < 0 ? RandomBelow(surface.water.h) : ToInt(shake.y);
        surface.water.Shake(column, row, shake.w + shake.z * rnd());
    }
    surface.water.Hamon();
}

// It can go along with the camera, and then seems to have no end.
static void DrawWaterSurface(const CCamera& camera) {
    static constexpr float kAhead = 50;
    CGroundWater& surface = Interior.water;
    if (!surface.active) return;
    Vector ahead;
    camera.GetDir(ahead);
    sceVu0Normalize(ahead, {ahead.x, 0, ahead.z, 0});
    Vector at = surface.offset;
    for (int axis = 0; axis < 3; axis++) {
        // An axis that follows is placed 50 ahead of the camera: at x 100, looking along x, that
        // gives 150. A height that follows is the camera's own, because `ahead` was flattened.
        if (surface.follow[axis]) at[axis] = camera.pos[axis] + kAhead * ahead[axis];
    }
    surface.water.frame.SetRotation(0, 0, 0);
    surface.water.frame.SetPosition(at);
    surface.water.DrawVu1(&mgRenderInfo, GetVif1Packet());
}

// It shows what lies behind it, as far as the frame has got.
static void DrawWater() {
    const CTexture* const behind = TexManager.GetTexture("water_buff", -1);
    if (!Interior.water.active || !behind) return;
    sceGsTex0 frame;
    MGGetFBuffTex(&frame);
    // Copied before the people are drawn, so they don't show through the water.
    MGMoveImage(&frame, {0, 0, kFieldWidth, kFieldHeight}, &behind->tex0, 0, 0, 0);
    MGSetGsZBUF(&kDepthKept);
    DrawWaterSurface(*Interior.NowCamera);
    MGSetGsZBUF(nullptr);
}

// --- The room

// A fire in a hearth: cells of a strip, one after the other.
static void AnimateHearth() {
    static constexpr int kSize = 64;
    static constexpr float kLastCell = 7, kCellsAFrame = 0.2f;
    static constinit float cell = 0;
    // At 0.2 a frame, each cell holds for about five frames; cell 3 begins 3 * 64 = 192 down the
    // strip. The count isn't reset between rooms and runs on in a pause, since DrawRoom is called
    // then too.
    cell = cell < kLastCell ? cell + kCellsAFrame : 0;
    const CTexture* const strip = TexManager.GetTexture("i01e01_a", TownBlock::kRoom);
    const CTexture* const fire = TexManager.GetTexture("i01e01", TownBlock::kRoom);
    if (!strip || !fire) return;
    MGMoveImage(&strip->tex0, {0, ToInt(cell) * kSize, kSize, kSize}, &fire->tex0, 0, 0, 0);
}

static void DrawRoom() {
    static constexpr float kLevels[] = {0, 1000, 10000, 1000000};
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kRoom);
    Interior.TexAnime.TexAnime(TownBlock::kRoom);
    // Writes into a picture of the block loaded above, so it comes after the reload and before the
    // parts are drawn.
    AnimateHearth();
    MGSetGsRepeat(1);
    for (CMapParts& part : Interior.Parts()) part.DrawParts(Interior.time, kLevels, 0, 0);
    MGSetGsRepeat(0);
}

// `still` halts the steps, not the drawing. EdDrawOffMap hides the effects, but decorations with a
// model are drawn all the same.
static void DrawEffects(bool still) {
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kEffects);
    if (!still) {
        EditEffectStep();
        EffectMacroStep(mgZeroVector);
        TownWorld.EdEffectGroup.Step();
        for (CCharacter& decoration : Interior.motionParts) decoration.Step();
    }
    EditEffectStep2();
    if (!TownMode.EdDrawOffMap) {
        for (const EDIT_EFFECT_INFO& effect : Interior.house.effect) {
            if (!CheckEditEffect(&effect, Interior.time)) continue;
            // While all is still, no group is handed over, as the group isn't stepped either.
            DrawEditEffect(&effect, *Interior.NowCamera, still ? nullptr : &TownWorld.EdEffectGroup);
        }
        TownWorld.EdEffectGroup.Draw();
    }
    for (int i = 0; i < INTERIOR_HOUSE::kMotionParts; i++) {
        if (!Interior.motionParts[i].model) continue;
        // Each decoration has a texture block of its own, chosen by its slot.
        TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kRoomParts + i);
        Interior.motionParts[i].Draw();
    }
}

static void DrawEverybody(bool event) {
    // One entry for each slot: if kVillagerSlots grew, the slots without an entry would get 0.
    static constexpr int kAll[kVillagerSlots] = {kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole,
                                                 kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole};
    // An event is seen through its own camera, so the hero is drawn then even if the player had
    // chosen the eyes.
    const int hero = EdCheckViewMode() && !event ? kDrawNothing : kDrawWhole;
    EdDrawCharacter(TownWorld.MainChara, hero, EdVillager, kAll, 1, event ? &EventCast : nullptr);
}

static void DrawWindows(bool event) {
    ClsMes* const windows[] = {&TownWorld.EditMes1, &TownWorld.EditEventMes1, &TownWorld.EditSystemMes};
    // A talk needs only the first window, an event all three.
    for (ClsMes* const window : std::span(windows).first(event ? 3 : 1)) {
        TexManager.ReloadTexture(GetVif1Packet(), window->textureBlock);
        window->DrawMesWin();
    }
}

static void DevelopmentDisplay() {
    if (!DebugMode) return;
    const bool menu = EdDebugKeys(Interior.mode != kInEvent);  // there R3 stops the event
    if (EdDebugRunEventNo > 0) RunEvent(EdDebugRunEventNo);
    if (EdDebugMenuIsOpen()) EdDDebug(0);  // one asks for the texts again
    if (menu) return;
    EdDPrintChara(TownWorld.MainChara);
    EdDPrintCamera(*Interior.NowCamera);
    EdDDrawFont();
}

// The order is that of the layers: room, water, people, effects, signs, windows and messages, with
// the fade over them. EdDrawOffFlag drops the whole picture, and with it the steps of the system
// messages and the fade that are done here.
void DrawInterior() {
    if (TownMode.EdDrawOffFlag) return;
    const bool pause = Interior.mode == kInPause || TownMode.EdPauseFlag;
    const bool event = Interior.mode == kInEvent;
    // EdPauseFlag stills the effects as well, but only the player's own pause sets stop_anime.
    SceneStop.stop_anime = Interior.mode == kInPause;
    // Must be set before DrawRoom is decided on and before DrawEffects, which reads it.
    TownMode.EdDrawOffMap = EventPicture.back_on;
    if (!TownMode.EdDrawOffMap) DrawRoom();
    DrawWater();
    if (event) EdEventDrawBehind();
    DrawEverybody(event);
    DrawEffects(pause);
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kSigns);
    EdDrawSysCursor(Interior.house.event);
    if (event) EdEventDrawOver();
    if (event || Interior.mode == kInTalk) DrawWindows(event);
    if (Interior.mode == kInWalking) {
        MonsterNameDraw();
    } else {
        MonsterNameMake(0);
    }
    if (pause && !EdDebugParamDrawOff) {
        if (Interior.mode == kInPause) EdPausedMes();
        DrawPause(TownBlock::kSigns);
    }
    EdSystemMesStep();
    EdSystemMesDraw();
    DevelopmentDisplay();
    EdFadeInOut();
}

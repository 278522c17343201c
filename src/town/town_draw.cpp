/*
 * Draws a frame of the town from back to front: sky, ground, buildings and water, then characters,
 * shadows, moving parts and effects, and at last windows, messages and the fade. TownMode.GameMode
 * decides which layers take part. The layers share texture memory and the light, so each loads its
 * own texture block before it draws, and the shadows put the light back after them. Drawing also
 * moves things on: thunder, texture animation and effects take their steps in here, and a pause
 * has to hold them back.
 */
#include <algorithm>

#include "actors/lens_effects.h"
#include "actors/scene_effects.h"
#include "core/numbers.h"
#include "core/scene_stop.h"
#include "event/event_info.h"
#include "event/event_picture.h"
#include "fishing/fishing.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/options.h"
#include "party/town_menu.h"
#include "party/town_rows.h"
#include "screens/name_tags.h"
#include "town/character_draw.h"
#include "town/ground/edit_ground.h"
#include "town/hero/town_cameras.h"
#include "town/map/map_info.h"
#include "town/map/sky.h"
#include "town/people/villagers.h"
#include "town/town_effects.h"
#include "town/town_local.h"
#include "town/town_menus.h"

static bool InState(std::initializer_list<int> states) {
    return std::ranges::find(states, TownMode.GameMode) != states.end();
}

// Pauses of the player and of events.
static bool StandsStill() {
    return TownMode.EdPauseFlag || TownMode.GameMode == kTownPause || TownMode.GameMode == kTownBuildingPause;
}

// For layers whose textures move. Shadows and effects only reload their block.
static void UseTextures(int block) {
    TexManager.ReloadTexture(GetVif1Packet(), block);
    TownWorld.TexAnime.TexAnime(block);
}

// --- The map

static void DrawPartsInHand(int pass) {
    // Called twice in a frame: pass 1 while the ground's textures are loaded, pass 2 while those
    // of the buildings are.
    if (!TownMode.edit_mode_draw) return;
    const Vector& cursor = Building.cursor;
    Vector onGround{cursor.x, TownWorld.pEditGround->GetAlt(cursor), cursor.z, 1};
    Vector turn{0, Building.NowCursorRotY, 0, 0};
    TownWorld.pEditGround->DrawPartsCursor(Building.NowSelectParts, onGround, Building.parts, Building.NowSelectAngle,
                                           turn, pass);
}

// The surface bends what lies behind it: it is drawn from a copy of the picture so far.
static void DrawWaterSurfaces() {
    if (InState({kTownBuildingMenu, kTownMenu, kTownDoor, kTownInterior})) return;
    const CTexture* const copy = TexManager.GetTexture("water_buff", TownBlock::kWater);
    // Without the texture for the copy, or with no surface to place, the plain water drawn before
    // is all that is seen.
    if (!copy || !TownWorld.pEditGround->PlaceWaterSurface(*TownWorld.NowCamera)) return;
    sceGsTex0 frame;
    MGGetFBuffTex(&frame);
    // The copy holds only what has been drawn by now, so whatever should look bent under water has
    // to be drawn earlier in DrawMap.
    MGMoveImage(&frame, {0, 0, kFieldWidth, kFieldHeight}, &copy->tex0, 0, 0, 0);
    // Holds for the surface alone; null puts the usual setting back for the layers that follow.
    MGSetGsZBUF(&kDepthKept);
    TownWorld.pEditGround->DrawWaterSurface();
    MGSetGsZBUF(nullptr);
}

static void DrawMap() {
    CEditGround& ground = *TownWorld.pEditGround;
    const float time = TownMode.NowTime;
    const bool building = TownMode.edit_mode_draw;
    MGSetGsRepeat(1);
    if (TownMode.draw_sky) {
        EdDrawSky(time, TownWorld.SkyFrame, TownWorld.SunFrame, TownWorld.SkyBackFrame, *TownWorld.NowCamera,
                  *TownWorld.EditMapInfo);
    }
    UseTextures(TownBlock::kGround);
    ground.DrawBaseGround();
    if (building) {
        constexpr float kAround = 0.75f;  // one sees where the ground that can be built on ends
        ground.Draw(time, kPartsGround, 3, 3, 3, 3, kAround);
    } else {
        ground.Draw(time, kPartsGround, 0, 2, 0, 2);
    }
    DrawPartsInHand(1);
    UseTextures(TownBlock::kBuildings);
    ground.Draw(time, kPartsBuilding, building ? 3 : 0, building ? 3 : 2, 0, 3);
    DrawPartsInHand(2);
    // The fish and the first part of the line come before the water, so that they are in the
    // picture that its surface bends. MainDraw adds the other part of the line after the map, on
    // top of the water.
    if (FishingDrawCheck()) {
        FishingDrawFish();
        FishLineDraw(0);
    }
    UseTextures(TownBlock::kWater);
    ground.DrawWater(TownBlock::kWater);
    MGSetGsRepeat(0);
    DrawWaterSurfaces();
    ground.DrawRipple(TownBlock::kWater);
    // Last of the map but ahead of the characters, so that the haze doesn't cover them. With the
    // option set, a level of 2 is drawn as 1.
    if (TownMode.depth_of_field) EdDrawDOF(Config(kDepthOfField) ? 1 : 2);
}

// --- Characters

// Fires and candles near the hero flicker on him.
static void LightHero() {
    // Parts are looked for in a box that reaches 100 to each side of a point just above the hero's
    // feet; of their flames, only those less than 40 away light him.
    static constexpr float kNear = 100, kLit = 40;
    CMainChara& hero = TownWorld.MainChara;
    hero.ClearPointLight();
    const Vector at{hero.GetPosition().x, hero.GetPosition().y + 10, hero.GetPosition().z, 1};
    CMapParts* parts[64];
    const CBoxVu0 box{{at.x + kNear, at.y + kNear, at.z + kNear, 1}, {at.x - kNear, at.y - kNear, at.z - kNear, 1}};
    const auto count = static_cast<size_t>(TownWorld.pEditGround->GetNearParts(parts, box));
    for (CMapParts* const part : std::span(parts).first(count)) {
        if (!part->frames[0]) continue;
        bool placed = false;
        for (const EDIT_EFFECT_INFO* const effect : part->effect) {
            // Goes by the order of the enum: a new kind put between kFire and kGlow would count as
            // burning, too.
            const bool burns =
                effect && effect->kind >= EDIT_EFFECT_INFO::kFire && effect->kind <= EDIT_EFFECT_INFO::kGlow;
            if (!burns || !effect->frame || !CheckEditEffect(effect, TownMode.NowTime)) continue;
            // A flame's place in the world depends on where its part stands, so the part is placed
            // first, once for all its flames and only if it has one that burns now.
            if (!placed) part->Place(part->frames[0]);
            placed = true;
            Vector flame;
            effect->frame->GetWorldPosition(flame, effect->offset);
            if (DistVector(flame, at) >= kLit) continue;
            // Drawn anew for each flame in each frame, from 80 to 127: this is the flicker.
            const auto grey = static_cast<float>(80 + RandomBelow(48));
            hero.SetPointLight(flame, 5, kLit, {grey, grey, grey, 128});
        }
    }
}

// Their models take on the pose in which they stand: others may have used the same ones since.
static void HoldCharacters() {
    // With the flag set, a step works out the pose without moving the motion on. It has to be
    // cleared below, or everybody would stay frozen.
    SceneStop.MotionStopFlag = 1;
    TownWorld.MainChara.Step();
    TownWorld.MainChara.ShadowStep();
    for (CNPCharacter& villager : EdVillager) {
        if (!villager.active || !villager.appears) continue;
        const int walks = villager.seqOn;
        // Switched off for this one step, so that a villager on his way doesn't walk on during a
        // pause, and then put back as it was.
        villager.seqOn = 0;
        villager.Step();
        villager.ShadowStep();
        villager.seqOn = walks;
    }
    SceneStop.MotionStopFlag = 0;
}

static void DrawCharacters() {
    // Has to grow with kVillagerSlots: entries left out would be 0, not kDrawWhole.
    static constexpr int kAll[kVillagerSlots] = {kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole,
                                                 kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole, kDrawWhole};
    if (!InState({kTownWalking, kTownTalk, kTownDoor, kTownEvent, kTownFishing, kTownMenuOpens, kTownPause})) return;
    if (InState({kTownMenuOpens, kTownPause})) HoldCharacters();
    LightHero();
    const bool event = TownMode.GameMode == kTownEvent;
    const int hero = EdCheckViewMode() ? kDrawNothing : kDrawWhole;
    // In the door scene the list is empty, so that no villager is given a way to be drawn.
    const std::span<const int> modes = TownMode.GameMode == kTownDoor ? std::span<const int>() : kAll;
    EdDrawCharacter(TownWorld.MainChara, hero, EdVillager, modes, 1, event ? &EventCast : nullptr);
}

// --- Shadows of the map

static void DrawShadowBand(float from, float to, int strength) {
    const CTexture* const work = TexManager.GetTexture("shadow_buff", TownBlock::kShadows);
    if (!work) return;
    MGBeginDrawShadow(work->tex0);
    TownWorld.pEditGround->DrawShadow(from, to);
    // Clamped before the cast: a strength of 300 would otherwise wrap round to 44.
    MGEndDrawShadow(static_cast<uint8_t>(std::clamp(strength, 0, 128)));
}

static void DrawShadows() {
    Matrix directions, colours;
    MGGetPLight(directions, colours);
    // Shadows are cast by a changed copy of the light, so that its limit touches nothing else. The
    // true light has to be back at the end, since effects and moving parts are drawn after this.
    Matrix steep = directions;
    EdLimitShadowLight(steep, 3);
    MGSetPLight(steep, colours);
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kShadows);
    if (TownMode.edit_mode_draw) {
        DrawShadowBand(0, 100000, 32);
    } else {
        // Level 0 has no shadows, 1 only the near band, 2 both. With distances of 300 and 800 the
        // bands are -100 to 300 and 300 to 800, each with its own strength.
        const MAP_SHADOW_INFO& shadow = TownWorld.EditMapInfo->shadow;
        if (shadow.level >= 1) DrawShadowBand(-100, shadow.dist_near, shadow.strength_near);
        if (shadow.level >= 2) DrawShadowBand(shadow.dist_near, shadow.dist_far, shadow.strength_far);
    }
    MGSetPLight(directions, colours);
}

// --- Effects

static void StepEffects() {
    EditEffectStep();
    Vector wind;
    TownWorld.EdWind.GetWind(wind);
    EffectMacroStep(wind);
    TownWorld.RunEffect.Step();
    TownWorld.EdEffectGroup.Step();
    if (TownWorld.pEditGround->waterHidden) return;  // nothing falls yet
    const TownRow::Spray& spray = GetTownRow(MapNo).spray;
    for (int i = 0; i < spray.count; i++) {
        // The sources stand in a row along x: from 100 with 20 between them, three stand at 100,
        // 120 and 140.
        const Vector at{spray.x + spray.apart * static_cast<float>(i), spray.y, spray.z, 1};
        EffectWaterSpray(&TownWorld.EdEffectGroup, at, {10, 7, 10, 0}, 10, i);
    }
}

static void DrawEffects() {
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kEffects);
    TownWorld.RunEffect.Lighting(1);
    TownWorld.RunEffect.Draw();
    // In a state that is neither here nor a pause, only RunEffect and the lens flare are drawn. In
    // a pause the effects are still drawn, but StepEffects is left out.
    const bool running = InState({kTownSetUp, kTownWalking, kTownTalk, kTownBuilding, kTownBuildingMenuOpens,
                                  kTownMenuOpens, kTownDoor, kTownEvent, kTownFishing});
    const bool goesOn = running && !TownMode.EdPauseFlag;
    if (goesOn) StepEffects();
    if (running || StandsStill()) {
        EditEffectStep2();
        // While time stands still, no chimney smokes.
        CEffectGroup* const smoke = goesOn ? &TownWorld.EdEffectGroup : nullptr;
        TownWorld.pEditGround->DrawEffect(*TownWorld.NowCamera, TownMode.NowTime, smoke);
        TownWorld.EdEffectGroup.Draw();
    }
    if (!TownMode.edit_mode_draw) EdDrawLensFlare(TownMode.NowTime, TownWorld.SunFrame);
}

// --- The frame

static void DrawWindows() {
    if (!InState({kTownTalk, kTownBuilding, kTownEvent, kTownFishing})) return;
    TownWorld.EditMes1.DrawMesWin();
    if (TownMode.GameMode != kTownEvent) return;
    TownWorld.EditEventMes1.DrawMesWin();
    TownWorld.EditSystemMes.DrawMesWin();
}

void MainDraw() {
    // This skips more than the picture: thunder and effects take no step either.
    if (TownMode.EdDrawOffFlag) return;
    const bool event = TownMode.GameMode == kTownEvent;
    // A picture shown by an event can take the place of the map. Characters, moving parts and
    // windows are drawn all the same.
    TownMode.EdDrawOffMap = EventPicture.back_on;
    TownMode.EdDrawOffMapShadow = EventPicture.shadow_off;
    SceneStop.stop_anime = StandsStill();
    // Has to come before the map, since it sets the light for this frame and shows or hides the
    // bolt in the sky.
    if (!StandsStill()) EdThunderEffect(MapNo, *TownWorld.pEditGround, TownMode.EdThunderEffectFlag != 0);

    const bool map = !TownMode.EdDrawOffMap;
    if (map) DrawMap();
    if (FishingDrawCheck()) FishLineDraw(1);
    if (event) EdEventDrawBehind();
    PolyCount = 0;
    DrawCharacters();
    if (map && !TownMode.EdDrawOffMapShadow) DrawShadows();
    for (int i = 0; i < TOWN_WORLD::kMotionParts; i++) {
        CCharacter& part = TownWorld.MotionParts[i];
        if (!part.model) continue;
        // Each moving part has a texture block of its own, which has to be loaded just before the
        // part is drawn.
        TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kMotionParts + i);
        part.TextureAnime(TownBlock::kMotionParts + i);
        part.Draw();
    }
    if (map) DrawEffects();
    if (event) EdEventDrawOver();
    if (TownMode.GameMode != kTownTalk) DrawSysGra();
    if (TownMode.GameMode == kTownBuilding) ParamDraw();
    DrawWindows();
    if (TownMode.GameMode == kTownWalking) {
        MonsterNameDraw();
    } else {
        MonsterNameMake(0);
    }
    EdSystemMesStep();
    EdSystemMesDraw();
    DrawStock();
    // Near the end, so that the fade covers windows and messages as well.
    EdFadeInOut();
    // Blackens a single frame, over everything else; whoever wants another has to ask again.
    if (TownMode.clear_screen) MGFillBox(kWholeScreen, 0, 0, 0, 128);
    TownMode.clear_screen = 0;
}

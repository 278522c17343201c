/*
 * Draws a frame of the dungeon: the world first, then the flat display, and over both the event
 * windows, notices and fades. Draw calls DrawWorld, which sets view and light, lays down floor,
 * figures and effects, and ends in DrawScreen. Textures come in blocks, and Show has to bring in a
 * block before the things that use it are drawn, so draw calls can't be moved freely.
 * Session.BtEventMode and EventPicture decide what is left out. The title's countdown and the
 * hint's sway advance while drawing, so they stand still when their part is skipped.
 */
#include <algorithm>
#include <cmath>

#include "actors/billboard.h"
#include "battle/battle_frame.h"
#include "battle/battle_messages.h"
#include "battle/cell_sprite.h"
#include "battle/floor_items.h"
#include "battle/monster_record.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "dungeon/debug_page.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/event_script.h"
#include "dungeon/field_effects.h"
#include "dungeon/floor_view.h"
#include "dungeon/map_definition.h"
#include "dungeon/pickup_scenes.h"
#include "dungeon_module.h"
#include "event/debug_texts.h"
#include "event/event_info.h"
#include "event/event_mode.h"
#include "event/event_picture.h"
#include "graphics/framebuffer.h"
#include "graphics/screen_fade.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "monster/swarm.h"
#include "screens/name_tags.h"
#include "script/system_notices.h"

static void Show(int block) { TexManager.ReloadTexture(GetVif1Packet(), block); }

void DungeonMode::DrawFloor() {
    CDungeonMap& map = *NowDngMap;
    const Vector& hero = CharaMain.GetPosition();
    Show(DungeonBlock::kFloor);
    StepFloorTextures();
    map.DrawBGModel(*NowCamera);
    map.DrawDummyModel(*NowCamera);
    // Events, and cameras other than the main one, get solid walls.
    const bool looksThroughWalls = NowCamera == &MainCamera && !Session.BtEventMode;
    VuSight sight = camera.Sight();
    if (looksThroughWalls) MGSetSight(&sight);
    if (map.randomFloor == 1) {
        map.DrawMap(*NowCamera);
    } else {
        map.DrawMapFreeStyle();
    }
    map.DrawOpenedWay();
    if (looksThroughWalls) {  // what fades comes last, but before the hero: he is always clear
        sight.drawsFaint = 1;
        map.DrawMapAgain();
    }
    // The sight is a local variable, so its pointer must be withdrawn before this function
    // returns. Boxes and figures drawn from here on aren't affected by it either.
    MGSetSight(nullptr);
    SarvokMapField.Draw();
    map.DrawItemBox(hero);
    map.DrawAtraBoll(hero);
}

// Whom an event shows.
static bool IsActorSeen(int actor) {
    // One index serves both NPCUnit and the switches. Outside events nobody is seen, whatever the
    // switches still hold.
    return Session.BtEventMode && NPCUnit[actor].CheckDraw() && EventCast.npc_switches[actor].draw;
}

// Of the hero, and of those who take part in an event.
static void DrawShadows(bool ofHero) {
    static constexpr uint8_t kStrength = 44;
    if (Session.BtEventMode && EventPicture.shadow_off) return;
    const CTexture* buffer = TexManager.GetTexture("shadow_buff", DungeonBlock::kShadows);
    // Leaves before MGBeginDrawShadow, so that begin and end stay paired.
    if (!buffer) return;
    Show(DungeonBlock::kShadows);
    MGBeginDrawShadow(buffer->tex0);
    // This switch counts outside events too, unlike the draw switch in DrawWorld: if it is off,
    // the hero has no shadow in normal play.
    if (ofHero && EventCast.main_switches.shadow) CharaMain.DrawShadow();
    for (int i = 0; i < kEventActors; i++) {
        if (IsActorSeen(i) && EventCast.npc_switches[i].shadow) NPCUnit[i].DrawShadow();
    }
    MGEndDrawShadow(kStrength);
}

void DungeonMode::DrawHero() {
    Show(DungeonBlock::kHero);
    CharaMain.TextureAnime(DungeonBlock::kHero);
    CharaMain.Draw();
    // The weapon has a texture block of its own, so it follows the finished hero. NowWeapon is
    // tested before its model is read.
    if (!BtActStatus.weaponDrawn || !NowWeapon || !NowWeapon->model) return;
    Show(weaponBlock);
    NowWeapon->Draw();
}

// Development: as in towns.
static void DrawDebugTexts() {
    if (DevelopmentKey(kPadL3)) EdDDebug(!EdDIsOn());
    EdDPrintChara(CharaMain);
    EdDPrintCamera(*NowCamera);
    EdDDrawFont();
}

void DungeonMode::Draw() {
    // Without this flag the status display goes too, since DrawWorld calls DrawScreen; windows,
    // notices and fades still appear.
    if (Session.BtAllDrawFlag) DrawWorld();
    DrawEventWindows();
    if (Session.BtEventMode && Session.BtEventPause) DrawPause(DungeonBlock::kDisplay);
    SystemMesDraw();
    if (DebugMode) DrawDebugTexts();
    DrawPickupFade();
    EdFadeInOut();
}

static void DrawWaterAndFire() {
    CDungeonMap& map = *NowDngMap;
    const Vector& hero = CharaMain.GetPosition();
    map.DrawWater(hero, 0);
    DrawWaterLing();
    Show(DungeonBlock::kFire);
    map.DrawRaster(hero);
    if (map.randomFloor == 1) {
        map.DrawFire(hero, *NowCamera);
    } else {
        map.DrawFireFreeStyle(hero, *NowCamera);
    }
}

void DungeonMode::DrawWorld() {
    CDungeonMap& map = *NowDngMap;
    const Vector& hero = CharaMain.GetPosition();
    Matrix view;
    NowCamera->GetCameraMatrix(view);
    MGSetViewMatrix(view, NowCamera->pos);
    (DebugStatus.lightMode || Session.BtUraDongeon ? UraLight : MainLight).Apply();
    if (Session.BtEventMode) EdEventLight();

    GsRegisterWriter(GetVif1Packet()).Add(kGsCLAMP_1, 0);  // floors, walls and clothes repeat their pictures
    // With back_on an event hides the floor and what belongs to it: monsters, the map's people,
    // water and fire. Hero, actors and battle effects are still drawn.
    const bool isFloorSeen = !Session.BtEventMode || !EventPicture.back_on;
    if (isFloorSeen) DrawFloor();
    if (Session.BtEventMode) EdEventDrawBehind();
    if (isFloorSeen) {
        map.DrawTrapCircle(hero, ring);
        DrawMonsters();
    }
    // The event's switch counts only during events, but modelDrawn always does. The shadows get
    // the same answer, so a hidden hero casts none.
    const bool isHeroSeen = BtActStatus.modelDrawn && (EventCast.main_switches.draw || !Session.BtEventMode);
    DrawShadows(isHeroSeen);
    if (isHeroSeen) DrawHero();
    if (isFloorSeen) map.DrawNPCDraw();
    for (int i = 0; i < kEventActors; i++) {
        if (!IsActorSeen(i)) continue;
        Show(NPCUnit[i].textureBlock);
        NPCUnit[i].Draw();
        if (i == BtEventInfo.bee_npc) DrawBee(NPCUnit[i].model, kBeesOfSwarm);
    }
    DrawBattleScene();
    DrawPickupScene();
    if (isFloorSeen) DrawWaterAndFire();
    DrawBattleEffects();
    if (isFloorSeen) DrawFaintMonsters();
    // While a menu is about to open, the picture is kept for its background, so marks, map and
    // title stay out of it.
    if (!opens) DrawScreen();
}

void DungeonMode::DrawScreen() {
    DrawTargetMark();
    DrawHint();
    // Switched on again below, before the debug text; every path through this function must
    // restore it.
    setbilinear(0);
    if (showsMiniMap && UserStatus->miniMapMode != kMiniMapHidden) {
        NowDngMap->DrawMiniMap(CharaMain.GetPosition(), CharaMain.GetRotation().y);
        RandomItem.MapSymbolDraw();
        DrawMonsterMarks(Session.BtEquipMasuisyou || DebugStatus.miniMapView);
    }
    DngMessMan.on = SystemMesNo <= 0 && !BtActStatus.inScene;  // they share their place
    if (!Session.BtEventMode) DrawBattleScreen();
    DrawTitle();
    DrawTargetName();
    setbilinear(1);
    static CDebugFont text{.x = 32, .y = 80, .width = 256, .height = 224, .textureName = "font_buff", .alpha = 0x40};
    if (DebugStatus.menuOn || DebugStatus.viewInfo) {
        Show(DungeonBlock::kFont);
        DebugInfomationDraw(text);
        text.Draw();
    }
}

static void DrawMark(const Vector& pos, float width, float height, const RECT& picture) {
    Billboard mark;
    // Without a place on the screen nothing is drawn, so callers needn't check for that.
    if (!mark.Place(pos, width, height / 2)) return;
    const SpriteBlending blending(mgAlpha);
    mark.Draw(ShowTexture("basefx00"), picture, {128, 128, 128, 128});
}

// Keeps x and z of the lock-on point and raises y to the top of the highest sphere in use. From y
// 10, spheres at 8 with radius 3 and at 12 with radius 2 give 14; with no sphere in use it stays
// 10.
static Vector OverHead(int slot) {
    Vector over = MainMonstorUnit.slot[slot].lockonPos;
    const MONSTOR_BODY_COL& body = MainMonstorUnit.bodyCol[slot];
    for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
        if (body.used[i]) over.y = std::max(over.y, body.pos[i].y + body.radius[i]);
    }
    return over;
}

// Over whom the hero keeps in view, so that one sees what it does. Where its model is taller, before that.
void DungeonMode::DrawTargetMark() {
    static constexpr float kSize = 4;
    // A negative lockTarget means nobody, and must be ruled out before it serves as an index.
    if (BtActStatus.lockTarget < 0 || Session.BtEventMode) return;
    const MONSTOR_STATUS& target = MainMonstorUnit.slot[BtActStatus.lockTarget];
    const Vector& eye = NowCamera->pos;
    Vector over = OverHead(BtActStatus.lockTarget);
    over.y += kSize * target.lockonScale[1] / 2;
    // Moves the mark towards the eye by about the body's radius: radius 5 at distance 50 gives
    // 0.1, so 5 units. Close up it stops halfway, and the lower limit of 1 avoids a division by
    // zero. On the line of sight the mark keeps its place in the picture.
    const float share = std::min(target.bodyRadius / std::max(DistVector(eye, over), 1.0f), 0.5f);
    Lanes(over) += (Lanes(eye) - Lanes(over)) * share;
    DrawMark(over, kSize * target.lockonScale[0], kSize * target.lockonScale[1], {64, 64, 32, 32});
}

// Over the hero, as in towns: here something can be done.
void DungeonMode::DrawHint() {
    static constexpr float kSize = 6, kAbove = 7.5f;
    if (phase != kPlays || Session.BtEventMode || BtActStatus.inScene || !HasUseHere()) return;
    // At 0.1 a frame a full sway takes about 63 frames, half a unit up and down.
    hintAngle = AngleLimit(hintAngle + 0.1f);
    Vector over = CharaMain.GetPosition();
    over.y += CharaMain.bodyHeight + kAbove + 0.5f * std::sin(hintAngle);
    DrawMark(over, kSize, kSize, {96, 64, 32, 32});
}

// Over the mark.
void DungeonMode::DrawTargetName() {
    static constexpr int kAbove = 84, kHighest = 66;  // pixels; great ones reach beyond the picture
    const int target = BtActStatus.lockTarget;
    // Cleared first, so that no early return leaves an old name switched on.
    SetMonsterNameDrawFlag(0);
    if (target < 0 || Session.BtEventMode) return;
    ScreenPoint seen;
    if (!MGRotTransPers2D(seen, OverHead(target), 0)) return;
    MonsterNameMake(MainMonstorUnit.slot[target].nameNo);
    // A head at y 200 puts the name at 116; one at 120 would give 36, so 66 is taken.
    MonsterNamePosSet(seen.x, std::max(seen.y - kAbove, kHighest));
    SetMonsterNameDrawFlag(1);
    MonsterNameDraw();
}

static constexpr int kTitleFrames = 200;

void DungeonMode::FloorTitleOn() { titleFrames = kTitleFrames; }

// The dungeon's name and the floor's number come and go. A scene can make them wait.
void DungeonMode::DrawTitle() {
    static constexpr int kFades = 30;
    static constexpr int kLine = 32;
    static constexpr int kTitleX = 48;
    static constexpr int kTitleY = 112;
    static constexpr RECT kDigit = {0, 256, 16, 32};
    // Returns before the countdown, so a waiting title loses none of its frames.
    if (titleFrames == 0 || (Session.BtEventMode && BtEventInfo.title_off)) return;
    titleFrames--;
    const CTexture* texture = TexManager.GetTexture("floortitle", -1);
    if (!texture) return;
    Show(texture->block);
    // Rises over 30 frames, holds and falls over the last 30. The first frame has 199 left and
    // level 1, so alpha 4; from 170 down to 30 left it is 128.
    const int level = std::min({titleFrames, kTitleFrames - titleFrames, kFades});
    const auto alpha = static_cast<uint8_t>(128 * level / kFades);
    const int number = ThisDungeon().NumberOf(UserStatus->floor);
    // Each dungeon's name is a strip 32 rows high, picked by selectMapNo; the digits start at row
    // 256, below eight such strips.
    set2DSprite(GetVif1Packet(), texture, {kTitleX, kTitleY, 256, kLine}, {0, kLine * Session.selectMapNo, 256, kLine},
                alpha);
    int x = kTitleX;
    // Goes from the highest place down, without leading zeros: 47 starts at place 10 and draws 4
    // at x 48, then 7 at x 64. A 0 still gets its digit; beyond 999 the higher places would be
    // lost.
    for (int place = number < 10 ? 1 : number < 100 ? 10 : 100; place > 0; place /= 10, x += kDigit.w) {
        const int digit = number / place % 10;
        set2DSprite(GetVif1Packet(), texture, {x, kTitleY + kLine, kDigit.w, kDigit.h},
                    {kDigit.x + digit * kDigit.w, kDigit.y, kDigit.w, kDigit.h}, alpha);
    }
}

#include "dungeon_module.h"

#include <algorithm>

#include "battle/battle_frame.h"
#include "battle/battle_music.h"
#include "battle/heal_effect.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "dungeon/debug_page.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/field_effects.h"
#include "dungeon/floor_loading.h"
#include "dungeon/map_definition.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "party/dungeon_finds.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"

static constexpr float kFadeSpeed = 4;

static void LoadCommonTextures() {
    static constexpr LOADTEXTURE_INFO kTextures[] = {{"#shadow_buff#640#224#4", 0},
                                                     {"#water_buff#640#224#4", 1},
                                                     {"img/ankfont.img", 2},
                                                     {"#debug_buff#640#224#4", 2},
                                                     {"dun/etc/dungeon.img", 16}};
    TexManager.Initialize();
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
    LoadMessageTextures(read_buffer);
}

static void LoadSounds(int dungeon) {
    SndInitialize();
    SndSetReadBuffer(read_buffer);
    SndSoundLoad(10 + dungeon);
    SndBgmLoad(100 + 10 * dungeon);
    SndBgmPlay(0);
}

void DungeonMode::GameInit() {
    ResetDungeonSession();
    ::DungeonModule = this;
    Session.selectMapNo = std::clamp(main_select_menu_no, 0, kDungeons - 1);
    SetDungeonDataBuffer();
    LoadCommonTextures();
    LoadSounds(Session.selectMapNo);

    UserStatus = SaveData->GetDngStatus();
    UserStatus->dungeon = static_cast<int8_t>(Session.selectMapNo);
    UserStatus->Init();
    MainDungeonMap.initalize();
    UraDungeonMap.initalize();
    SetNowDungeonMap(MainDungeonMap);
    BtMapJumpCashClear();
    BtAtraListMake(Session.selectMapNo);
    BtBattleMusic_Init();
    WaterSplash_Init();
    DebugInfomationInit();
    InitBattle();
    InitMonsters();

    LoadHero(UserStatus->member);
    EnterFloor(0);
}

int DungeonMode::GameLoop() {
    const bool plays = phase == kPlays && !DebugStatus.menuOn;
    if (DebugStatus.menuOn) {
        DebugInfomationIF();
    } else if (DebugMode && GamePad.Down(kPadR3)) {
        DebugStatus.menuOn = 1;
        GamePad.SetAutoRepeat(kPadDirections | kPadL1 | kPadR1, 25, 3);
        GamePad.MenuModeOn(120);
    }

    if (plays) HeroAttacks();
    walk.Step(plays);
    walk.StepCamera(plays);
    if (plays) {
        LookAround();
        HealingWater();
        SetBattleStyle(Session.selectMapNo, 0);
        if (DebugMode && GamePad.On(kPadSelect) && GamePad.Down(kPadStart)) LeaveDungeon();
    }
    StepMonsters();
    NowDngMap->StepTrapCircle();
    NowDngMap->StepNPC();
    SarvokMapField.Step();
    StepFloorAnimations();
    NowDngMap->fire.FireStep();
    NowDngMap->fire.RasterStep();
    StepWaterLing();
    HealEffect.Step();
    StepBattle();
    UserStatus->Step(!plays);

    SystemMesStep();
    SndSetCamera(MainCamera);
    Draw();
    SndStep();

    if (phase == kPlays) {
        fade.FadeIn(GetVif1Packet());
        return 0;
    }
    if (fade.FadeOut(GetVif1Packet()) < 128) return 0;
    if (phase == kLeavesDungeon) {
        SndExit();
        return 1;
    }
    EnterFloor(nextFloor);
    return 0;
}

void DungeonMode::LeaveFloor(int floor) {
    if (floor >= maxFloorTbl[Session.selectMapNo]) return GoHome();
    nextFloor = floor;
    phase = kLeavesFloor;
    fade.FadeOutStart(kFadeSpeed);
}

void DungeonMode::LeaveDungeon() {
    phase = kLeavesDungeon;
    fade.FadeOutStart(kFadeSpeed);
}

// To the town above.
void DungeonMode::GoHome() {
    static constexpr int kMapAbove[kDungeons] = {0, 1, 2, 3, 4, 40, 60};
    MapJump(kMapAbove[Session.selectMapNo], -1);
    LeaveDungeon();
}

// Development: the first controller chooses a dungeon.
void DungeonMode::LoaderInit() {
    SetMenuDataBuffer();
    static constexpr LOADTEXTURE_INFO kTextures[] = {{"#frame_buff#640#224#4", 0}, {"img/ankfont.img", 0}};
    TexManager.Initialize();
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
    MGSetBGColor(32, 24, 40, 128);
    loaderDungeon = 0;
}

int DungeonMode::LoaderLoop() {
    static CDebugFont text{.x = 16, .y = 16, .width = 256, .height = 224, .textureName = "frame_buff", .alpha = 0x40};
    const int step = GamePad.Down(kPadRight | kPadDown) - GamePad.Down(kPadLeft | kPadUp);
    loaderDungeon = std::clamp(loaderDungeon + step, 0, kDungeons - 1);
    text.Print("dungeon d0%d\n", loaderDungeon + 1);
    TexManager.ReloadTexture(GetVif1Packet(), 0);
    text.Draw();
    if (!GamePad.Down(kPadCircle | kPadCross)) return 0;
    MapJump(kMapDungeon + loaderDungeon, -1);
    return 1;
}

static DungeonMode module;

DungeonOverlay* MakeDungeonOverlay() {
    module = DungeonMode();
    return &module;
}

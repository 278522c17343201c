#include "dungeon_module.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "battle/battle_frame.h"
#include "battle/battle_messages.h"
#include "battle/battle_models.h"
#include "battle/battle_music.h"
#include "battle/hero_control.h"
#include "battle/monster_record.h"
#include "core/archive.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/renew.h"
#include "dungeon/debug_page.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/event_script.h"
#include "dungeon/field_effects.h"
#include "dungeon/floor_loading.h"
#include "dungeon/floor_view.h"
#include "dungeon/map_definition.h"
#include "dungeon/map_events.h"
#include "dungeon/member_change.h"
#include "dungeon/pickup_scenes.h"
#include "event/event_picture.h"
#include "graphics/framebuffer.h"
#include "graphics/memory_layout.h"
#include "graphics/now_loading.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "menu/menu_files.h"
#include "menu/menu_rules.h"
#include "monster/monster_frame.h"
#include "monster/swarm.h"
#include "party/dungeon_finds.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "party/party_status.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "screens/dungeon_entrance.h"
#include "screens/in_game_menu.h"
#include "screens/members/quick_member.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"

static void LoadCommonTextures() {
    static constexpr LOADTEXTURE_INFO kTextures[] = {
        {"#shadow_buff#640#224#4", DungeonBlock::kShadows}, {"#water_buff#640#224#4", DungeonBlock::kWater},
        {"img/ankfont.img", DungeonBlock::kFont},           {"#font_buff#640#224#4", DungeonBlock::kFont},
        {"dun/etc/dungeon.img", DungeonBlock::kDisplay},    {"dun/etc/battle.img", DungeonBlock::kBattle},
        {"dun/etc/swarm.img", DungeonBlock::kSwarm}};
    TexManager.Initialize();
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
    LoadMessageTextures(read_buffer);
    LoadStayFrame(read_buffer);
}

// The ring of chalk that all floors show.
static void LoadRing(CCharacter& ring) {
    static constexpr int kTextureSteps = 4;
    static constinit CTexAnimeData steps[kTextureSteps];
    int size = 0;
    if (!LoadFile2("dun/etc/ring.chr", read_buffer, &size)) return;
    ring.Initialize();
    for (CTexAnimeData& step : steps) step.Initialize();
    ring.InitializeTexAnime(steps);
    const Bytes pack = read_buffer.first(static_cast<size_t>(size));
    ring.LoadPackData2(pack, "info.cfg", CommonModelBuffer, DungeonBlock::kRing, &CommonModelBuffer, 0);
}

static void LoadSplash() {
    int size = 0;
    if (LoadFile2("dun/effect/splash.chr", read_buffer, &size)) {
        LoadWaterSplash(read_buffer.first(static_cast<size_t>(size)));
    }
}

// A dungeon without sounds or music of its own has those of the first.
static int FindSounds(const char* pack, int number, int ofFirst) {
    char path[32];
    std::snprintf(path, sizeof path, pack, number);
    return SearchFile(path) ? number : ofFirst;
}

static void LoadSounds(int dungeon) {
    SndInitialize();
    SndSetReadBuffer(read_buffer);
    SndSoundLoad(FindSounds("sound/set/snd%d.snd", 10 + dungeon, 10));
    SndBgmLoad(FindSounds("sound/bgm/bgm%d.snd", 100 + 10 * dungeon, 100));
    SndBgmPlay(0);
}

// Who comes for the first time hears the first remark; later visits begin with others.
static int RemarkOfVisit() {
    static constexpr int kFloorsOfVisit = 3;  // as a rule
    if (UserStatus->deepestFloor[UserStatus->dungeon] < 0) return 0;
    return kFloorsOfVisit * SaveData->VisitMap(ThisDungeon().home, 0);
}

// A visit begins. Nothing of the last one is left but the record, and the floor that the town's script has chosen.
void DungeonMode::GameInit() {
    const int floor = Session.BtMapJumpFloor;
    *this = DungeonMode();
    ResetDungeonSession();
    ::DungeonModule = this;
    Session.selectMapNo = std::clamp(main_select_menu_no, 0, kDungeons - 1);
    SetDungeonDataBuffer();
    EdFadeInit();
    LoadCommonTextures();
    LoadSounds(Session.selectMapNo);

    UserStatus = &Party();
    UserStatus->dungeon = static_cast<int8_t>(Session.selectMapNo);
    UserStatus->Init();
    Renew(MainDungeonMap, UraDungeonMap, DngEventMan, UraEventMan);
    SetNowDungeonMap(MainDungeonMap);
    NowEventMan = &DngEventMan;
    BtMapJumpCashClear();
    BtAtraListMake(Session.selectMapNo);
    BtBattleMusic_Init();
    WaterSplash_Init();
    DebugInfomationInit();
    InitPickupScenes();
    InitBattle();
    DngMessMan.BeginRemarks(RemarkOfVisit());
    InitMonsters();

    LoadRing(ring);
    LoadSplash();
    selectChrUnit(UserStatus->member, 1);
    BtSystemScriptEventInfoInit();
    hasScript = BtSystemScriptLoad(Session.selectMapNo) != 0;
    BtSetActiveItemModel();
    InitDunEnterMenu(DungeonBlock::kMenus[0], Session.selectMapNo, floor);
}

void DungeonMode::ChooseFloor() {
    int floor = 0;
    if (DunEnterMenuLoop(&floor)) EnterFloor(floor);
}

// The menu opens over a stilled picture of the floor.
void DungeonMode::OpenMenu() {
    ClearSystemMes();
    MenuPlace.monsters = MainMonstorUnit.GetMonstorNum();
    BattleMenuInit(DungeonBlock::kMenus, kMenuInDungeon);
    Session.BtGameModeFlag = DungeonSession::kMenu;
    KeepPicture(DungeonBlock::kMenus[0]);
}

// What is on the screen becomes the texture that a menu has made room for.
void DungeonMode::KeepPicture(int block) {
    const CTexture* picture = TexManager.GetTexture("frame_image", block);
    if (!picture) return;
    TexManager.ReloadTexture(GetVif1Packet(), block);
    MGMoveFrameBuffImage(&picture->tex0, 0, 0, 0);
}

// Another member takes over.
void DungeonMode::OpenMemberChoice() {
    static constexpr int kCentre[2] = {296, 216};
    ClearSystemMes();
    StartQuickChange(read_buffer, DungeonBlock::kQuestion, kCentre, std::exchange(powderChooses, false));
    Session.BtGameModeFlag = DungeonSession::kMemberChooser;
    KeepPicture(DungeonBlock::kQuestion);
}

// False: no menu is open.
bool DungeonMode::RunMenu() {
    if (Session.BtGameModeFlag != DungeonSession::kMenu) return false;
    if (!BattleMenuCursor()) {
        BattleMenuDraw();
        return true;
    }
    Session.BtGameModeFlag = DungeonSession::kPlay;
    if (MenuMapJumpMode == 1) Escape();
    return false;
}

// False: there is none.
bool DungeonMode::StepScene() {
    const PickupScene state = StepPickupScene();
    if (state == kEscaped) {
        phase = kLeavesDungeon;
        fade.FadeInit(128);  // the screen is black already
    }
    return state != kNoScene;
}

// A draught that comes and goes, and takes no dice from the fights. Scenes can have more of it.
void DungeonMode::StepWind() {
    const Vector blows = EdEventWind({0.3f, 0, 0.1f, 0.2f});
    wind.SetDir(blows);
    wind.SetVelocity(blows.w);
    windAngle = AngleLimit(windAngle + 0.03f);
    wind.strength = 0.5f + 0.5f * std::sin(windAngle);
    CharaMain.wind = &wind;
}

// Everything on the floor goes on by a frame.
void DungeonMode::Step() {
    if (Session.BtEventMode) StepEvent();
    FollowEvent();
    const bool isEvent = Session.BtEventMode || BtEventInfo.request != kNoRequest;
    const bool plays = !StepScene() && phase == kPlays && !isEvent && !DebugStatus.menuOn && !opens;
    StepWind();
    StepWeapon();
    if (plays) HeroControlStep();
    if (phase == kFallen) LieThere();
    if (!isEvent) {
        walk.Step(plays);
        camera.Step(plays);
    }
    if (plays) {
        LookAround();
        HealingWater();
        SetBattleStyle(Session.selectMapNo, 0);
        ItemVolumeStep.LoopStep(60);
    }
    StepMonsters();
    NowDngMap->StepTrapCircle();
    NowDngMap->StepNPC();
    SarvokMapField.Step();
    StepFloorAnimations();
    NowDngMap->fire.FireStep();
    NowDngMap->fire.RasterStep();
    StepWaterLing();
    StepBattle();
    const int member = UserStatus->member;
    const float water = UserStatus->water[member];
    UserStatus->Step(!plays);
    DngMessMan.SetStatus_Dry(UserStatus->maxWater[member], water, UserStatus->water[member]);
    SystemMesStep();
}

// Their picture of the floor is made of two fields, which the status display leaves out. Nothing moves meanwhile.
void DungeonMode::OpenMenus() {
    static constexpr int kFields = 2;
    if (opens) {
        if (++fieldsDrawn < kFields) return;
        std::exchange(opens, kNoMenu) == kCampMenu ? OpenMenu() : OpenMemberChoice();
        return;
    }
    if (DebugStatus.menuOn || BtActStatus.inScene || Session.BtEventMode) return;
    if (GamePad.Down(kPadTriangle)) {
        opens = kCampMenu;
    } else if (UserStatus->partySize > 1 && GamePad.Down(kPadSelect)) {
        opens = kMemberChoice;
    }
    fieldsDrawn = 0;
}

int DungeonMode::GameLoop() {
    PlayTimeCountFlag(phase != kChoosesFloor && Session.BtGameModeFlag == DungeonSession::kPlay);  // not in menus
    SndStep();
    if (phase == kChoosesFloor) {
        ChooseFloor();
        return 0;
    }
    if (isDark) return ChangePlace();
    if (RunMenu() || RunChoice()) return 0;

    if (DebugStatus.menuOn) {
        RunDebugPage();
    } else if (!Session.BtEventMode && DevelopmentKey(kPadR3)) {  // in events it stops them
        DebugStatus.menuOn = 1;
        GamePad.SetAutoRepeat(kPadDirections | kPadL1 | kPadR1, 25, 3);
        GamePad.MenuModeOn(120);
    }
    if (!opens) Step();
    SndSetCamera(*NowCamera);
    Draw();
    ServeEvent();

    if (phase == kPlays) {
        fade.FadeIn(GetVif1Packet());
        // Not out of a scene: it has noted that it was seen, and what it gives comes at its end.
        const bool mayLeave = DebugMode && !BtActStatus.inScene && !Session.BtEventMode;
        if (mayLeave && GamePad.On(kPadSelect) && GamePad.Down(kPadStart)) Leave(kLeavesDungeon);
        OpenMenus();
        return 0;
    }
    if (phase == kFallen) return 0;
    isDark = fade.FadeOut(GetVif1Packet()) >= 128;
    if (isDark) MGSetBGColor(0, 0, 0, 128);  // for the fields in which nothing is drawn
    return 0;
}

// Who comes home rests.
static void RestParty() {
    std::ranges::copy(UserStatus->maxLife, UserStatus->life);
    std::ranges::copy(UserStatus->maxWater, UserStatus->water);
    std::ranges::fill(UserStatus->lifeStep, 0);
    std::ranges::fill(UserStatus->waterStep, 0);
    std::ranges::fill(UserStatus->statusError, 0u);
}

// A frame after the last one that shows the old floor: its list needs the models.
int DungeonMode::ChangePlace() {
    isDark = false;
    switch (phase) {
        case kLeavesDungeon:
            RestParty();
            SndExit();
            ::DungeonModule = nullptr;
            return 1;
        case kLeavesSide: ChangeSide(); return 0;
        default: EnterFloor(nextFloor); return 0;
    }
}

// Development.
void DungeonMode::RunDebugPage() {
    switch (DebugInfomationIF()) {
        case kDebugPieces:
            for (MAP_EVENT& event : NowDngMap->events) {
                if (event.kind == MAP_EVENT::kPiece) TakePiece(event);
            }
            break;
        case kDebugMonsters:
            LoadMonsters();
            ArrangeMonsters();
            break;
        case kDebugStatus:
            UserStatus->statusError[UserStatus->member] = DebugStatus.setStatus ? 2u << DebugStatus.setStatus : 0;
            break;
        case kDebugEvent:
        case kDebugEventHere: StartEvent(DebugStatus.eventTest); break;
        default: break;
    }
}

// When the screen is dark.
void DungeonMode::Leave(Phase how) {
    if (phase == kPlays) StopHero();  // who has fallen lies there
    phase = how;
    fade.FadeOutStart(4);
}

void DungeonMode::LeaveFloor(int floor) {
    if (floor >= ThisDungeon().floors) return GoHome();
    nextFloor = floor;
    Leave(kLeavesFloor);
}

// Its name isn't news to anybody.
static void JumpToTownAbove() {
    now_loading_off();
    MapJump(ThisDungeon().home, -1);
}

void DungeonMode::GoHome() {
    JumpToTownAbove();
    Leave(kLeavesDungeon);
}

// The same by one's own choice: a thread leads out.
void DungeonMode::Escape() {
    JumpToTownAbove();
    phase = kEscapes;
    BtEscape_Init();
}

// Development: the first controller chooses a dungeon.
void DungeonMode::LoaderInit() {
    SetMenuDataBuffer();
    static constexpr LOADTEXTURE_INFO kTextures[] = {{"#frame_buff#640#224#4", TitleBlock::kPicture},
                                                     {"img/ankfont.img", TitleBlock::kPicture}};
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
    TexManager.ReloadTexture(GetVif1Packet(), TitleBlock::kPicture);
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

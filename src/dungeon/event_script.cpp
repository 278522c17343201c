/*
 * Runs a dungeon's event program on the event system that towns use too, and turns play into a
 * scene and back. The program is loaded once per dungeon into an arena of its own; each event then
 * borrows the hero, the actors, two message windows and SubCamera. BtSystemScriptInit() takes
 * these over and BtSystemScriptAfter() gives them back, so the two have to come in pairs.
 * BtEventInfo carries requests out to the dungeon's loop, and FloorHost does the same for menus.
 */
#include "dungeon/event_script.h"

#include <cstdio>

#include "battle/dungeon_services.h"
#include "battle/hero_control.h"
#include "core/archive.h"
#include "core/renew.h"
#include "dungeon/member_change.h"
#include "event/event_info.h"
#include "event/event_scene.h"
#include "graphics/now_loading.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "party/save_data.h"
#include "screens/scene_menus.h"
#include "script/system_notices.h"

constinit BT_EVENT_INFO BtEventInfo;

// Points into BtSystemScriptFileBuffer, so it is good only until that arena is cleared.
static constinit ConstBytes BtEventData;
static constinit ClsMes BtEventMes0;
static constinit ClsMes BtEventMes1;

namespace {

// Menus open over a picture of the floor that stands still: the dungeon's loop takes it.
class FloorHost final : public CEventHost {
public:
    int InitMenu(EVENT_MENU menu) override {
        ClearSystemMes();
        BtEventInfo.scene_menu = menu;
        frames = 0;
        return 1;
    }
    int InitModeFinish() override {
        static constexpr int kStandsStill = 3;
        // The first two calls answer 0 and the third makes the request, which leaves the picture
        // time to come to rest. InitMenu() starts the count anew.
        if (++frames < kStandsStill) return 0;
        BtEventInfo.request = kRequestSceneMenu;
        return 1;
    }
    int MenuMode() override { return RunSceneMenu(); }
    void ExitMenu() override {
        MenuPadOff();
        Session.BtGameModeFlag = DungeonSession::kPlay;
    }
    int GetUseItem() override { return SceneMenuItem(); }
    void Pause(int on) override { Session.BtEventPause = on; }
    void LoadPlayer() override { selectChrUnit(UserStatus->member, 1); }

private:
    int frames = 0;
};
constinit FloorHost floorHost;

}  // namespace

// Done again before each event, not just once per dungeon, so that the time handed over is the
// present one.
static void PrepareEventInfo() {
    EdEnterPlace({.host = &floorHost,
                  .main_chara = &CharaMain,
                  .main_tex_block = DungeonBlock::kHero,
                  .npc = NPCUnit,
                  .npc_tex_block = DungeonBlock::kActors,
                  .mes = {nullptr, &BtEventMes0, &BtEventMes1},
                  .now_time = SaveData->GetNowTime()});
}

void BtSystemScriptEventInfoInit() {
    // The state is renewed before the windows' addresses are handed on and the event system is
    // cleared.
    Renew(BtEventInfo, BtEventMes0, BtEventMes1);
    PrepareEventInfo();
    EdEventAllClear();
}

int BtSystemScriptLoad(int dungeon) {
    char path[64];
    // Dungeons count from 0 and their directories from 1: dungeon 0 reads d01, dungeon 11 reads
    // d12.
    std::snprintf(path, sizeof path, "dun/script/d%02d/event.stb", dungeon + 1);
    CDataAlloc2& arena = BtSystemScriptFileBuffer;
    arena.Clear();
    // Emptied along with the arena, so that a dungeon without a program doesn't keep the last
    // one's bytes.
    BtEventData = {};
    int size = 0;
    if (!LoadFile2(path, arena.Rest(), &size, kFileOptional)) return 0;
    wait_now_loading_vsync();
    // The file was read into free space, and is claimed only now that its size is known. The + 1
    // covers a last unit that is partly filled; what the script needs besides comes behind it.
    BtEventData = {arena.Alloc(size / kUnitSize + 1), static_cast<size_t>(size)};
    return EdSetEventScript(BtEventData, {}, arena);
}

// The event's camera starts where the picture is seen from.
static void TakeCamera() {
    SubCamera.SetPos(NowCamera->pos);
    SubCamera.SetRef(NowCamera->ref);
    SubCamera.FollowOff();
    SubCamera.Step(-1);
    // Comes last, since the lines above read the view from NowCamera; switched earlier, SubCamera
    // would copy itself.
    NowCamera = &SubCamera;
}

// A scene finds him on his feet, and leaves him there.
static void FreeHero() {
    StopHero();
    BtActStatus.lockTarget = -1;
}

void BtSystemScriptInit() {
    static constexpr float kOpens = 0.1f;
    Session.BtEventMode = 1;
    SetMIniMapStatus(0);
    TakeCamera();
    UserStatus->statusHold = 1;
    PrepareEventInfo();
    // Set apart because PrepareEventInfo() names no camera.
    EdEventInfo.camera = &SubCamera;
    for (ClsMes* window : {&BtEventMes0, &BtEventMes1}) {
        window->SetBuff_system(SystemMes);
        window->revealSpeed = window->baseRevealSpeed = SpeechSpeed();
        window->openStep = kOpens;
    }
    if (BtEventInfo.fade_in) EdFadeInit();
    // A script's wish to skip the fade holds for one event only.
    BtEventInfo.fade_in = 1;
    BtEventInfo.title_off = BtEventInfo.no_reset_member = 0;
    FreeHero();
    for (int& timer : BtActStatus.timers) timer = 0;
    ClearFloorHandles();
}

int BtSystemScriptRun(int event, CDataAlloc2& arena) { return EdEventInit(event, arena, BtEventData); }

// Where play goes on seeing it: as before, from behind the hero, or from where the event looked last.
static void HandCameraBack() {
    static constexpr float kProjection = 800;
    MGSetProjection(kProjection);  // events can have their own
    const Vector& hero = CharaMain.GetPosition();
    const CAMERA_RESET& reset = EventAfter.camera_reset;
    if (reset.way > 0) {
        MainCamera.SetAngleSoon(AngleLimit(CharaMain.GetRotation().y + reset.angle));
        MainCamera.SetFollow(hero.x, MainCamera.followPos.y, hero.z);
        MainCamera.Step(-1);
    } else if (reset.way < 0) {
        const Vector pos = SubCamera.pos, ref = SubCamera.ref;
        MainCamera.SetPos(pos);
        MainCamera.SetRef(ref);
        // The height is relative to the point looked at: a camera at 60 that looks at 20 gets 40.
        // With the heading from that point to the camera, this lets following go on from the
        // event's last view.
        MainCamera.SetHeight(pos.y - ref.y);
        MainCamera.SetFollow(ref.x, MainCamera.followPos.y, ref.z);
        MainCamera.SetAngleSoon(LevelHeading(ref, pos));
        MainCamera.Step(-1);
    }
    MainCamera.FollowOn();
    NowCamera = &MainCamera;
}

void BtSystemScriptAfter() {
    Session.BtEventMode = 0;
    SetMIniMapStatus(1);
    FreeHero();
    BtActStatus.active = BtActStatus.weaponDrawn = BtActStatus.modelDrawn = 1;
    EventCast = {};  // nobody is hidden any more
    EdEventAllClear();
    UserStatus->statusHold = 0;
    Session.BtMapJumpFloor = -1;
    // Their variables are gone with the script.
    BtEventInfo.item_result = BtEventInfo.entrance_result = BtEventInfo.escape_result = nullptr;
    // Needs SubCamera as the event left it, since one of the ways back copies its view.
    HandCameraBack();
}

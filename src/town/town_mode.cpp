/*
 * Runs the town frame by frame as a state machine over TownMode.GameMode. EditLoop() first settles
 * who has the controller, then lets the state update the world and choose NowCamera, draws through
 * that camera, and only then looks at keys and wishes that change the state. A change made after
 * drawing therefore shows in the next frame. Menus and interiors leave the frame early, and other
 * files ask for things by setting fields of TownMode that are read at fixed points.
 */
#include "town/town_mode.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "actors/npc.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "event/event_mode.h"
#include "graphics/now_loading.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "party/town_pieces.h"
#include "party/town_rows.h"
#include "screens/towns/town_menu.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/sound.h"
#include "town/ground/edit_ground.h"
#include "town/hero/player_control.h"
#include "town/hero/town_cameras.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/scene_view.h"
#include "town/town_debug.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_services.h"
#include "town/town_sounds.h"

constinit TOWN_MODE TownMode;

static constexpr int kHandOver = 30;  // frames of the camera's way between walking and building

int EdExitLoop() { return TownMode.exit_loop = 1; }
void EdDrawOffAll() { TownMode.EdDrawOffFlag = 1; }
void EdDrawOnAll() { TownMode.EdDrawOffFlag = 0; }
// EndFrame() takes one off per frame, and SetSoundSources() leaves the sources alone until none is
// left. The clamp keeps one request to at most 10 frames.
void EdSetSoundOffCount(int frames) { TownMode.sound_off_cnt = std::clamp(frames, 0, 10); }
void EdSetCharaCursor(int on) { TownMode.draw_npc_cursor = on; }
void EdDrawExclamationMark() { TownMode.exclamation_mark = 1; }
int GotoDungeon() { return TownMode.goto_dungeon = 1; }
void GotoMenu(TownMenu menu) { TownMode.goto_menu = menu; }

int TakeMenu() {
    // Taking the wish also clears it, or the same menu would open again as soon as it is closed.
    // Without a wish the party's own menu opens, be it for the key or for a bag that is too full.
    const int asked = std::exchange(TownMode.goto_menu, 0);
    return asked ? asked : kCampMenu;
}

// --- Helpers of all the mode's files

void LookFrom(CCameraFollow& camera, const CCamera& from) {
    // Both points are copied before the first setter runs, so the result is right even if both
    // arguments are the same camera.
    const Vector eye = from.pos, seen = from.ref;
    camera.SetPos(eye);
    camera.SetRef(seen);
    camera.FollowOff();
    camera.Step(-1);
}

void WatchFrom(CCameraFollow& camera, const Vector& eye, const Vector& feet) {
    camera.SetPos(eye);
    camera.SetRef(feet.x, feet.y + kEyes, feet.z);
    camera.FollowOff();
    camera.Step(-1);
}

void StepStanding(CCharacter& chara) {
    // Cleared before Step(), so that no speed left over from walking carries the character on.
    chara.velocity = {};
    chara.Step();
    chara.ShadowStep();
    chara.ClothStep(0);
}

// pausedMode keeps its value after a pause has ended, so it counts only while the state is
// kTownPause.
int FishingDrawCheck() {
    return TownMode.GameMode == kTownFishing ||
           (TownMode.GameMode == kTownPause && TownMode.pausedMode == kTownFishing);
}

bool CanBuildHere() {
    return MapNo < kStoryTowns && TownWorld.pEditGround->area[0] && !IsTakenAway(MapNo, EditPartsInfo);
}

// --- Who has the controller

// Something is about to happen that the player must not get in the way of.
static bool RunEventCheck() {
    return TownMode.end_counter > 0 || TownMode.goto_dungeon || TownMode.goto_menu || TownMode.goto_cmp_event ||
           EdDebugMenuIsOpen() || EdSystemMesCheck() || EdCheckItemOver();
}

// Decides the lock anew at the start of each frame, so it ends by itself once nothing is pending.
// The sign and clock flags are defaults for this frame, which the state's update may still switch
// off.
static void LockKeys() {
    TownMode.key_lock = RunEventCheck();
    EdSetKeyMode(TownMode.key_lock ? 0 : kKeysAlways);
    TownMode.draw_npc_cursor = TownMode.GameMode == kTownWalking && !TownMode.key_lock;
    TownMode.draw_clock = !Config(kTownClockHidden) && !TownMode.key_lock;
}

// Runs after the update, which may have made new wishes. It can only add a lock for the key checks
// that follow, never lift one. In frames 0 and 1 those keys are off in any case.
static void CheckKeyLock() {
    if (RunEventCheck()) TownMode.key_lock = 1;
    if (TownMode.key_lock || TownMode.loop_counter < 2) EdSetKeyMode(0);
}

// --- The states' updates

static void Walk() {
    if (TownMode.loop_counter > 0) WalkMode();
    MainEditMode();
    // In this view the main camera isn't stepped, so it waits where it was until the view ends.
    if (EdCheckViewMode()) {
        TownWorld.NowCamera = &TownWorld.ViewCamera;
        return;
    }
    TownWorld.NowCamera = &TownWorld.MainCamera;
    TownWorld.MainCamera.Step(1);
    EdStayInRoom(TownWorld.MainCamera, *TownWorld.pEditGround);
}

static void Build() {
    // Set again in each frame of building, because opening a menu or trying to leave switches both
    // off through EndBuildingKeys(), and EdExitMenu() does so too.
    GamePad.SetAutoRepeat(kPadDirections, 20, 5);
    GamePad.MenuModeOn(80);  // cell by cell with the stick, too
    MainEditMode();
    EditMode();
    TownWorld.NowCamera = &TownWorld.EditCamera;
    TownWorld.EditCamera.Step(1);
}

static void EndBuildingKeys() {
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
}

static void Talk() {
    TownWorld.NowCamera = &TownWorld.TalkCamera;
    TownMode.GameMode = TalkMode();
    MainEditMode();
    // TalkMode() may have ended the talk just now; then its camera must not move on.
    if (TownMode.GameMode == kTownTalk) TownWorld.TalkCamera.Step(1);
    TownMode.draw_npc_cursor = TownMode.draw_clock = 0;
}

static void RunEventFrame() {
    TownWorld.NowCamera = &TownWorld.EventCamera;
    MainEditMode();
    TownMode.GameMode = EventMode();
    VillagerCollision();
    EdEventNPCStep();
    TownWorld.EventCamera.Step(1);
    if (TownMode.GameMode == kTownEvent) KeepSceneInView(TownWorld.EventCamera);
    TownMode.draw_npc_cursor = TownMode.draw_clock = 0;
    // SetView() comes after the update, so the frame in which the event ends is already seen
    // through the main camera.
    if (TownMode.GameMode == kTownWalking) TownWorld.NowCamera = &TownWorld.MainCamera;
}

// States without a case get no update at all. That is how both pauses work: the town is still
// drawn, but nothing here moves it.
static void Update() {
    switch (TownMode.GameMode) {
        case kTownWalking:
            Walk();
            StepFadeEvent();
            break;
        case kTownBuilding:
            Build();
            StepFadeEvent();
            break;
        case kTownFishing:
            Walk();
            TownMode.draw_clock = 0;
            break;
        case kTownTalk: Talk(); break;
        case kTownEvent: RunEventFrame(); break;
        case kTownDoor: DoorMode(); break;
        case kTownBuildingMenuOpens:
        case kTownMenuOpens: TownMode.draw_clock = 0; break;
        default: break;
    }
}

// --- Menus. While one is open, nothing of the town is drawn: its last picture lies behind it.

// 1: it is still open.
static int RunBuildingMenu() {
    if (!EditMenuLoop()) {
        if (PressedOnPurpose(kPadStart)) {  // for development: everything is found
            for (int kind = 0; kind < 20; kind++) {
                EDITPARTS_INFO* const info = EditPartsInfo.GetPartsInfo(kind);
                info->enabled = 1;
                for (EDITPARTS_INFO::Element& element : info->elem) element.done = 1;
            }
        }
        return 1;
    }
    // The state goes back to building before the choice is taken over. Build() restores the pad's
    // settings in the next frame, after EdExitMenu() has switched them off.
    TownMode.GameMode = kTownBuilding;
    TakeBuildingChoice();
    EdExitMenu();
    return 0;
}

static int RunTownMenu() {
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kMenu);
    EditPartsObjectOnOff();
    // Reset before the menu runs in each frame, so a value of 0 or more below can only come from
    // this call.
    MenuMapJumpMode = -1;
    if (!EdMenuMode()) return 1;
    TownMode.GameMode = kTownWalking;
    EdExitMenu();
    if (MenuMapJumpMode >= 0) {
        MapJump(MenuMapJumpMode, -1);
        EdEventInfo.i_arg[0] = MenuMapJumpMode;
        RunSystemEvent(kLeaveByMenu);
    }
    EdInitVillagerOnOff(*TownWorld.pEditGround);
    return 0;
}

static void OpenMenu(int menu, TownState state, bool silent) {
    // A refused number leaves both state and sound alone, so the town simply goes on.
    if (!EdInitMenu(menu)) return;
    TownMode.GameMode = state;
    if (!silent) SndSePlay(kSoundDecide, -1, 0);
}

static void CheckMenuKeys() {
    if (TownMode.end_counter > 0) return;
    if (TownMode.GameMode == kTownBuilding && EdPadDown(kPadTriangle | kPadCircle, kKeysBuild)) {
        // What is being moved goes back to its place first, and only then is the selection
        // dropped. The pad's building settings end before the menu makes its own.
        PutBackParts();
        Building.NowSelectParts = -1;
        EndBuildingKeys();
        OpenMenu(kBuildingMenu, kTownBuildingMenuOpens, false);
    }
    if (TownMode.GameMode != kTownWalking) return;
    // While a notice of the whole game is up, a full bag waits; the menu would otherwise open over
    // the message.
    const bool tooMuch = !SystemMesCheck() && EdCheckItemOver();
    if (!EdPadDown(kPadTriangle, kKeysWalk) && !TownMode.goto_menu && !tooMuch) return;
    // In the first 11 frames, 0 to 10, a menu forced by the bag opens without the sound of a key
    // press. Later it has the sound.
    OpenMenu(TakeMenu(), kTownMenuOpens, tooMuch && TownMode.loop_counter < 11);
}

// Runs before CheckMenuKeys() in the frame, so counting starts one frame after the request. Asked
// for in frame 100, the menu gets 0 in frames 101 to 103, opens its screen in 104 and runs from
// 105.
static void FinishOpeningMenu() {
    if (TownMode.GameMode != kTownBuildingMenuOpens && TownMode.GameMode != kTownMenuOpens) return;
    const int state = EdInitModeFinish(TexManager.GetTexture("frame_image", -1));
    if (state) TownMode.GameMode = static_cast<TownState>(state);
}

// --- Between walking and building

static void GoBuilding() {
    TownMode.move_count = kHandOver;
    TownMode.GameMode = kTownBuilding;
    CCameraFollow& camera = TownWorld.EditCamera;
    // The building camera starts with the angle, eye and target of the walking one, so that the
    // view glides over instead of jumping.
    camera.SetAngleSoon(TownWorld.MainCamera.GetAngle());
    camera.SetPos(TownWorld.MainCamera.pos);
    camera.SetRef(TownWorld.MainCamera.ref);
    StartBuilding(TownWorld.MainChara.GetPosition());
}

// The people's thanks, once all their wishes have come true.
static void CheckWishes() {
    const SV_TOWN* const town = SaveData->GetGrdData(MapNo);
    if (!town) return;
    const auto met = std::ranges::count_if(EditPartsInfo.request, [](int wish) { return wish != 0; });
    // Both events can be due at once. The story's is asked for second but with the higher level,
    // 10 against 9, so it takes the place of the thanks. The town's flag isn't set here, so the
    // thanks can come at a later change to walking.
    if (!town->requestEvent && met == EditPartsInfo.header) FadeOutToEvent(kWishesMetEvent, kFadeForTown);
    const TownRow::Story& story = GetTownRow(MapNo).story;
    if (EditPartsInfo.GetRequest(story.kind) && !SaveData->GetGameFlag(story.flag)) {
        FadeOutToEvent(story.event, kFadeForStory);
    }
}

// Who was set down beside what stands at the cursor looks at it, and the view swings behind him.
static void LookAtCursor(const Vector& from) {
    const CMapParts* const part = TownWorld.pEditGround->GetParts(Building.cursor);
    // If he stands exactly at the cursor there is no direction to turn to, and he and the camera
    // keep their angles.
    if (!part || (from.x == Building.cursor.x && from.z == Building.cursor.z)) return;
    const Vector& middle = part->GetPosition();
    // With x first, angle 0 looks along +z. A part 100 further along +x gives atan2(100, 0), a
    // quarter turn; the camera gets that plus half a turn.
    const float heading = std::atan2(middle.x - from.x, middle.z - from.z);
    TownWorld.MainChara.SetRotation(0, heading, 0);
    TownWorld.MainCamera.SetAngle(AngleLimit(heading + kPi));
}

static void GoWalking() {
    // While an effect runs on the ground the key does nothing, and building goes on.
    if (TownWorld.pEditGround->CheckEffect()) return;
    PutBackParts();
    TownMode.move_count = kHandOver;
    EndBuildingKeys();
    Vector place = Building.cursor;
    // If no place to stand is found, the state stays kTownBuilding and Build() sets up the pad
    // again in the next frame. The villagers are placed anew in both cases.
    if (CheckEditToWalk(Building.cursor, place)) {
        CCameraFollow& camera = TownWorld.MainCamera;
        TownMode.GameMode = kTownWalking;
        TownWorld.MainChara.SetPosition(place.x, place.y, place.z);
        camera.SetAngleSoon(TownWorld.EditCamera.GetAngle());
        camera.SetPos(TownWorld.EditCamera.pos);
        camera.SetRef(TownWorld.EditCamera.ref);
        // Comes after the camera has taken over the building view, so that the angle chosen here
        // is the one that holds.
        LookAtCursor(place);
        CheckWishes();
    }
    EdInitVilagerPosition(*TownWorld.pEditGround, &place);
}

static void CheckBuildingKey() {
    // A change of hour that still waits for its event blocks the switch, because CheckEvents() can
    // start that event only while the hero walks.
    if (!CanBuildHere() || EdCheckViewMode() || TownMode.change_time_event || !EdPadDown(kPadSelect, kKeysBuild))
        return;
    if (TownMode.GameMode == kTownWalking) {
        GoBuilding();
    } else if (TownMode.GameMode == kTownBuilding) {
        GoWalking();
    }
}

// --- Pauses

static void CheckPause(bool startPressed) {
    if (TownMode.GameMode == kTownPause || TownMode.GameMode == kTownBuildingPause) {
        // Read straight from the pad, so a pause can be ended whatever the key mode is.
        if (!GamePad.Down(kPadStart)) return;
        TownMode.GameMode = TownMode.pausedMode;
        EdSePlay(kSoundPauseEnds);
        PlayTimeCountFlag(1);
        return;
    }
    const bool walks = TownMode.GameMode == kTownWalking || TownMode.GameMode == kTownFishing;
    if (!startPressed || RunEventCheck()) return;
    if (!walks && TownMode.GameMode != kTownBuilding) return;
    // Kept for the way back: walking and fishing share kTownPause, and only this field tells them
    // apart.
    TownMode.pausedMode = TownMode.GameMode;
    TownMode.GameMode = walks ? kTownPause : kTownBuildingPause;
    EdSePlay(kSoundPause);
    PlayTimeCountFlag(0);
}

// --- The picture

static void SetProjection() {
    // The projection isn't touched during an event; what was set last stays.
    if (TownMode.GameMode == kTownEvent) return;
    const int byEyes = EdCheckViewMode();
    MGSetRenderInfo(800, byEyes ? 4 : 5, 131070);
    MGScisioringForce(byEyes);
}

static void SetView() {
    Matrix view;
    TownWorld.NowCamera->GetCameraMatrix(view);
    MGSetViewMatrix(view, TownWorld.NowCamera->pos);
    // The building's pause and the opening of its menu count as building, or the clipping would
    // change under a view that stands still. The camera's way after a switch counts too, in both
    // directions.
    const bool building = TownMode.GameMode == kTownBuilding || TownMode.GameMode == kTownBuildingMenuOpens ||
                          TownMode.GameMode == kTownBuildingPause;
    TownWorld.pEditGround->EditAreaClip(TownWorld.NowCamera, building || TownMode.move_count > 0 ? -1.0f : 20000.0f);
}

static void SetDrawing() {
    switch (TownMode.GameMode) {
        case kTownSetUp:
        case kTownWalking:
        case kTownTalk:
        case kTownEvent:
        case kTownFishing:
        case kTownBuilding: {
            const int building = TownMode.GameMode == kTownBuilding;
            TownMode.depth_of_field = TownMode.draw_sky = !building;
            TownMode.edit_mode_lighting = TownMode.edit_mode_draw = building;
            break;
        }
        // Pauses, doors and opening menus keep the look of the state before, so a pause in
        // building still looks like building.
        default: break;
    }
}

// --- Sounds of places

static void SetSoundSources() {
    static constexpr float kNear = 550;
    if (TownMode.GameMode == kTownBuilding) return EdStopSoundSrc();
    // Here the sources are left as they are, while building stops them.
    if (TownMode.GameMode == kTownBuildingMenu || TownMode.loop_counter < 11 || TownMode.sound_off_cnt > 0) return;
    CEditGround& ground = *TownWorld.pEditGround;
    const CCamera& camera = *TownWorld.NowCamera;
    const Vector& eye = camera.pos;
    // Holds all parts and objects of the ground together, so the result fits however many of them
    // are near.
    CMapParts* near[CEditGround::kParts + CEditGround::kObjects];  // or many paths would silence a waterfall
    const CBoxVu0 box{{eye.x + kNear, eye.y + kNear, eye.z + kNear, 1},
                      {eye.x - kNear, eye.y - kNear, eye.z - kNear, 1}};
    auto count = static_cast<size_t>(ground.GetNearParts(near, box));
    // Hidden water must not be heard. remove_if moves the rest to the front: of 5 parts with 2
    // rivers, 3 stay, and only those are passed on.
    if (ground.waterHidden) {
        const auto isWater = [](const CMapParts* part) { return part->ground_type == kGroundRiver; };
        count = static_cast<size_t>(std::remove_if(near, near + count, isWater) - near);
    }
    Vector direction;
    camera.GetDir(direction);
    EdSetSoundSrcVol(TownMode.NowTime, std::span(near).first(count), eye, direction);
}

// --- Events that begin by themselves

static void CheckEvents() {
    // Not behind a door that opens, a menu or a pause: it would take their place.
    const bool walks = TownMode.GameMode == kTownWalking && TownMode.move_count <= 0;
    RestartEvents();
    if (TownMode.GameMode != kTownEvent && TownMode.loop_counter >= 11) CheckFloorEvent();
    // The flag is cleared only if RunEvent() accepts. When another event is pending, it is tried
    // again in the next frame.
    if (TownMode.change_time_event && walks && RunEvent(kHourTurnsEvent)) TownMode.change_time_event = 0;
}

// --- Development

static void PrintCursor() {
    const Vector& cursor = Building.cursor;
    const CEditGround& ground = *TownWorld.pEditGround;
    const int code = ground.GetAreaCode(cursor);
    EdDPrintVector("pos =", cursor);
    // Outside all areas the code is negative and must not be used as an index; only the position
    // is printed then.
    if (code < 0) return;
    const GridCell cell = ground.area[code]->GetCell(cursor);
    char line[96];
    std::snprintf(line, sizeof line, "area = %d\npos(grid) = (%d,%d)\nid = %d\n", code, cell.x, cell.z,
                  ground.GetPartsID(cursor));
    EdDPrint(line);
}

static void DevelopmentDisplay() {
    if (!DebugMode) return;
    const bool menu = EdDebugKeys(TownMode.GameMode != kTownEvent);  // there R3 stops the event
    if (EdDebugRunEventNo > 0) RunEvent(EdDebugRunEventNo);
    if (menu) return;
    if (TownMode.GameMode == kTownBuilding) {
        PrintCursor();
    } else {
        EdDPrintChara(TownWorld.MainChara);
    }
    EdDPrintCamera(*TownWorld.NowCamera);
    EdDDrawFont();
}

// --- Leaving

bool StepEnd(bool mayLeaveByKeys) {
    static constexpr int kFades = 64, kLeaves = 100;  // frames
    const bool byKeys = mayLeaveByKeys && DebugMode && GamePad.On(kPadSelect) && GamePad.On(kPadStart);
    if (byKeys && TownMode.end_counter == 0) {
        TownMode.end_counter = kLeaves;
        TownMode.end_code = 1;
        EdFadeOut(kFades, 0, 0, 0);
    }
    return TownMode.end_counter > 0 && --TownMode.end_counter == 0;
}

// Not out of a scene: it has noted that it was seen, and what it gives comes at its end. Not through a door or from a
// menu either: he would stand in the dark there, and be led away when he comes back.
static bool MayLeave() {
    static constexpr TownState kBusy[] = {kTownEvent,        kTownDoor,      kTownBuildingMenuOpens,
                                          kTownBuildingMenu, kTownMenuOpens, kTownMenu};
    return std::ranges::find(kBusy, TownMode.GameMode) == std::end(kBusy);
}

// Not 0: the mode ends with this frame.
static int CheckEnd() {
    // A departure that is already counting isn't started over.
    if (TownMode.goto_dungeon && TownMode.end_counter == 0) {
        main_select_menu_no = DungeonBelow(NowEditMap);
        if (Party().deepestFloor[main_select_menu_no] >= 0) now_loading_off();  // who was there knows its name
        MapJump(main_select_menu_no + kMapDungeon, -1);
        // A counter of 1 reaches 0 in StepEnd() just below, so the mode ends in this very frame,
        // without a fade here.
        TownMode.end_counter = TownMode.end_code = 1;
    }
    if (!StepEnd(MayLeave()) && !TownMode.exit_loop) return 0;
    // EditExit() saves the town, so a part that is being moved must be back in its place before
    // that.
    PutBackParts();
    EditExit();
    return TownMode.exit_loop ? 1 : TownMode.end_code;
}

static int EndFrame() {
    SndStep();
    // Counts menus and pauses as well, since their frames end here too.
    TownMode.loop_counter++;
    TownMode.sound_off_cnt = std::max(TownMode.sound_off_cnt - 1, 0);
    return 0;
}

// --- A frame

// Who was carried home is told what it cost, others how one builds.
static void GreetArrival() {
    static constexpr int kMoment = 60;
    // The message about the loss waits if he isn't walking at frame 60 and comes later. The
    // building help is tied to exactly that frame and is left out if he is busy then.
    if (TownMode.GameMode != kTownWalking || TownMode.loop_counter < kMoment) return;
    if (Journey.lost >= 0) {
        // Taken and reset to -1, so it is told once. A loss of 0 still counts as being carried
        // home.
        EdCarriedHomeMes(std::exchange(Journey.lost, -1));
    } else if (CanBuildHere() && TownMode.loop_counter == kMoment) {
        EdWalkToEditMes(0);
    }
}

static void StartFrame() {
    LockKeys();
    EdEventInfo.now_time = TownMode.NowTime;
    // Forgotten in each frame, so that only what this frame's update sets is in focus.
    TownWorld.pEditGround->focusSlot = -1;
    TownWorld.EditMes1.baseRevealSpeed = SpeechSpeed();
    GreetArrival();
    SetProjection();
}

int EditLoop() {
    // Read before StartFrame() sets the key mode for this frame. During an event START is not read
    // here.
    const bool startPressed = TownMode.GameMode != kTownEvent && EdPadDown(kPadStart, kKeysMenu);
    StartFrame();
    if (MapNo == kMapHouseList && TownMode.GameMode != kTownInterior) {
        const int result = HouseListMode();
        return result ? result : EndFrame();
    }
    switch (TownMode.GameMode) {
        case kTownInterior: return InteriorMode();
        case kTownBuildingMenu:
        case kTownMenu: {
            const int open = TownMode.GameMode == kTownMenu ? RunTownMenu() : RunBuildingMenu();
            if (open) EdFadeInOut();
            return EndFrame();
        }
        default: break;
    }
    // Before anything is drawn: they may load into the memory of what is there. None begins while he leaves.
    if (TownMode.end_counter == 0) TownMode.GameMode = StartTownEvents();
    CheckPause(startPressed);  // no event waits now: it would go on in the pause
    Update();
    if (TownMode.GameMode == kTownInterior) return EndFrame();  // DoorMode has begun a frame of its own
    SetView();
    SetDrawing();
    MainDraw();
    CheckKeyLock();

    CheckBuildingKey();
    // Comes after CheckBuildingKey(), so a switch made in this frame already gets the higher speed
    // for the camera's way.
    TownWorld.EditCamera.SetSpeed(TownMode.move_count > 0 ? 10 : 8);
    // From 30 it falls by one per frame to 0 and then rests at -1, as max(-1, 0) - 1 is -1 again.
    TownMode.move_count = std::max(TownMode.move_count, 0) - 1;
    FinishOpeningMenu();
    // Directly after the picture has been queued, so it is copied in the same frame, before the
    // menu's own frames begin.
    EdSaveFrameImageTask();
    CheckMenuKeys();
    DevelopmentDisplay();
    SetSoundSources();
    CheckEvents();
    if (const int result = CheckEnd()) return result;
    return EndFrame();
}

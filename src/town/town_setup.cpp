// Arriving in a town: its memory, its objects, and everything that is loaded; and what of it stays in the record of the
// game.

#include "town/town_setup.h"

#include <cstdio>
#include <memory>
#include <string>

#include "actors/npc.h"
#include "actors/scene_effects.h"
#include "battle/dungeon_services.h"
#include "core/archive.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "core/read_queue.h"
#include "event/event_info.h"
#include "fishing/fishing.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "platform/clock.h"
#include "screens/name_tags.h"
#include "script/system_notices.h"
#include "sound/ambient.h"
#include "sound/effects.h"
#include "sound/formats.h"
#include "sound/music.h"
#include "sound/sound.h"
#include "town/ground/edit_ground.h"
#include "town/hero/player_control.h"
#include "town/map/map_info.h"
#include "town/map/map_loading.h"
#include "town/people/villagers.h"
#include "town/town_debug.h"
#include "town/town_effects.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_sounds.h"

// --- Memory

static void PlanMemory() {
    // Shares out the memory anew on each arrival, so pointers into these buffers from the last
    // visit no longer hold. Sizes count units, not bytes.
    TOWN_WORLD& town = TownWorld;
    InitializeDataBuffer();
    SetDataBuffer(&VisualData, 100);
    SetDataBuffer(&town.EtcDataBuffer, 40000);
    SetDataBuffer(&town.EdScriptBuffer, 16000);
    SetDataBuffer(&town.EPartsInfoBuff, 8000);
    SetDataBuffer(&town.CharaBuffer, 115000);
    SetDataBuffer(&TextureData, 10);
    SetDataBuffer(&MotionData, 7900);
    SetDataBuffer(&town.EdMesBuffer, 13000);
    SetDataBuffer(&town.DataBuffer, 516000);
    SetDataBuffer(&town.EdNPCBuffer, 156000);
    SetDataBuffer(&town.EdVillagerBuffer, kVillagerSlots * kPersonUnits);
    SetDataBuffer(&EdMenuBuffer, 238304);
    SetPacketReadBuffer(30000, SoundPack::kTownUnits);
}

// Needs PlanMemory before it, as the arrays come out of EtcDataBuffer. The cameras, the hero and
// the effects live in globals that outlast a visit, so they are set back to their starting state
// here instead of being allocated.
static void MakeObjects() {
    TOWN_WORLD& town = TownWorld;
    CDataAlloc2& arena = town.EtcDataBuffer;
    town.EditArea = arena.Make<CEditArea>(TOWN_WORLD::kAreas);
    town.pEditGround = arena.Make<CEditGround>();
    town.ObjParts = arena.Make<CMapParts>(TOWN_WORLD::kObjParts);
    town.MotionParts = arena.Make<CCharacter>(TOWN_WORLD::kMotionParts);
    town.RiverParts = arena.Make<CMapParts>(TOWN_WORLD::kRiverParts);
    town.RoadParts = arena.Make<CMapParts>(TOWN_WORLD::kRoadParts);
    town.EditMapInfo = arena.Make<EDIT_MAP_INFO>();
    town.EdEffectGroup.Initialize(std::span(arena.Make<CEffect>(128), 128));

    for (CCameraFollow* const camera :
         {&town.MainCamera, &town.EditCamera, &town.TalkCamera, &town.EventCamera, &town.ViewCamera}) {
        std::construct_at(camera, 60.0f, 20.0f, 0.0f, 4.0f);
    }
    town.MainChara.Initialize();
    town.EdWind = {};
    town.RunEffect = {};
    SceneEffects = {};
    for (CNPCharacter& villager : EdVillager) villager.Initialize();
}

// The list of houses looks like the first town.
static void NameMap() {
    TOWN_WORLD& town = TownWorld;
    const TownName name = NameOfTown(MapNo == kMapHouseList ? 0 : MapNo);
    std::snprintf(town.EditMapName, sizeof town.EditMapName, "%s", name.text);
    // The name is cut at 15 letters, which keeps the folder to 22; a map named e01 gives
    // "gedit/e01/".
    std::snprintf(town.EditDataDir, sizeof town.EditDataDir, "gedit/%.15s/", town.EditMapName);
}

// The order matters: the name gives the folder, the plan gives the buffers, and the objects
// include the EditMapInfo that the map description is read into.
void MakeTown() {
    NameMap();
    PlanMemory();
    MakeObjects();
    LoadEditMapData(TownWorld.EditMapInfo, (std::string(TownWorld.EditDataDir) + "mapinfo.cfb").c_str(), MapNo);
}

// --- Sound

static void LoadSound() {
    const EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    SndSetReadBuffer(read_buffer);
    // An event that waits to start keeps the map's own music from being loaded. StartEventNo still
    // holds it here, because EditInit clears it after RunEvent.
    if (StartEventNo < 0 && map.bgm_no >= 0) {
        SndBgmLoad(OldMapNo == kMapOpening ? 0 : map.bgm_no);
        // Where time stands still, the music is simply started; elsewhere the hour in the record
        // decides its volume.
        if (map.time_stop) {
            SndBgmPlay(0);
        } else {
            EdSetBgmVol(SaveData->GetNowTime());
        }
    }
    SndStep();
    // A map without a sound set of its own keeps the one already loaded; set 0 comes in when there
    // is none.
    if (map.sound_set >= 0) {
        SndSoundLoad(map.sound_set);
    } else if (SndGetNowSetNo() < 0) {
        SndSoundLoad(0);
    }
    EdInitSoundSrc();
}

// --- Texts

// The first of these that is there.
static ConstBytes LoadMessages(std::initializer_list<std::string> names) {
    // Each try reads into the free rest of the buffer, and the space is claimed after a success,
    // so a missing file costs nothing. Calls therefore must not overlap.
    CDataAlloc2& arena = TownWorld.EdMesBuffer;
    arena.Align64();
    for (const std::string& name : names) {
        int size = 0;
        // Just the last name is expected to exist; the earlier ones may be missing without
        // complaint.
        const FileNeed need = &name == names.end() - 1 ? kFileExpected : kFileOptional;
        if (!LoadFile2(name.c_str(), arena.Rest(), &size, need)) continue;
        // One unit is added to the whole ones, so a broken unit at the end is covered. The view
        // returned still has the file's exact length.
        return {arena.Alloc(size / kUnitSize + 1), static_cast<size_t>(size)};
    }
    return {};
}

// SpeechSpeed() is read at the moment of the call and copied into both speed fields; the windows
// don't follow it by themselves.
void EdInitMesParam() {
    for (ClsMes* const window : {&TownWorld.EditMes1, &TownWorld.EditEventMes1}) {
        window->columns = 21;
        window->lines = 4;
        window->revealSpeed = window->baseRevealSpeed = SpeechSpeed();
        window->textureBlock = kMessageBlock;
        window->outlineStyle = kOutlineNone;
        window->pageCursorOn = true;
        window->verticalCentring = true;
        window->openStep = 0.1f;
    }
    ClsMes& notices = TownWorld.EditSystemMes;
    // Preset comes before the single fields, so that those set below hold whatever it chooses.
    notices.Preset(1);
    notices.animated = false;
    notices.frameOn = true;
    notices.revealSpeed = notices.baseRevealSpeed = 0;
    notices.pageCursorOn = false;
    notices.openStep = 1;
    notices.columns = 26;
    notices.lines = 1;
    notices.verticalCentring = false;
    notices.outlineStyle = kOutlineAround;

    ClsMes& names = TownWorld.EditNameMes;
    names.Preset(4);
    names.textureBlock = kMessageBlock;
    names.lines = 4;
    names.animated = false;
    names.frameOn = false;
    names.outlineStyle = kOutlineAround;
}

// The windows are constructed first, then given their parameters, then their texts. Constructing
// them later would wipe out both.
static void LoadTexts() {
    TOWN_WORLD& town = TownWorld;
    const std::string folder = town.EditDataDir, ending = std::string(GetLanguageName()) + ".mes";

    for (ClsMes* const window : {&town.EditMes1, &town.EditEventMes1, &town.EditNameMes, &town.EditSystemMes}) {
        std::construct_at(window);
    }
    EdInitMesParam();
    town.EditMes1.SetBuff(
        LoadMessages({folder + town.EditMapName + "talk" + ending, folder + "fconv.bin", "gedit/e01/fconv.bin"}));
    // One copy of the system texts serves the notices, the names and the name tag, so it must stay
    // in EdMesBuffer as long as any of them is in use.
    const ConstBytes systemTexts = LoadMessages({"gedit/system/editsys" + ending});
    town.EditSystemMes.SetBuff(systemTexts);
    town.EditNameMes.SetBuff(systemTexts);
    static constinit ClsMes nameTag;
    MonsterNameInit(&nameTag, systemTexts);

    const ConstBytes inserted = LoadMessages({"meswin/system14" + ending, "meswin/system14e.bin"});
    for (ClsMes* const window : {&town.EditMes1, &town.EditEventMes1, &town.EditNameMes, &town.EditSystemMes}) {
        window->SetBuff_system(inserted);
    }
    CommonMenuMes2.SetBuff_system(SystemMes);
    EdClearSystemMes();
}

// --- What has been built

void BuildLayoutOfTown() {
    const std::string path = std::string(TownWorld.EditDataDir) + "gdata0.edt";
    int size = 0;
    // Small places have none.
    const FileNeed need = IsTownMap(MapNo) ? kFileExpected : kFileOptional;
    // read_buffer is shared with the sound and house loaders, so the layout must be taken over
    // before one of them runs.
    if (LoadFile2(path.c_str(), read_buffer, &size, need)) {
        TownWorld.pEditGround->Load(read_buffer.first(static_cast<size_t>(size)));
    }
}

// Marks each kind as enabled and each element as done before the layout is loaded, then makes the
// parts' boxes from what the layout placed. The element data written at the end belongs to
// SaveData itself, so this changes the record in memory.
void BuildWholeTown() {
    for (EDITPARTS_INFO& kind : EditPartsInfo.parts) {
        kind.enabled = 1;
        for (EDITPARTS_INFO::Element& element : kind.elem) element.done = 1;
    }
    BuildLayoutOfTown();
    TownWorld.pEditGround->MakePartsBox();
    std::fill_n(SaveData->GetElemData(0), CSaveData::kChips, int16_t{-1});
    EditPartsObjectOnOff();
}

// Ground and parts have a place in the record for the story towns, numbers 0 to kStoryTowns - 1.
// Elsewhere just the clock is kept.
void EditSave() {
    if (NowEditMap >= 0 && NowEditMap < kStoryTowns) {
        TownWorld.pEditGround->Save(NowEditMap, SaveData);
        EditPartsInfo.Save(NowEditMap, SaveData);
    }
    SaveClock();
}

// The counterpart of EditSave, with the same range. The frames and boxes are not in the record but
// worked out again from what was loaded, so both calls must follow the loading.
void EditLoad() {
    if (NowEditMap >= 0 && NowEditMap < kStoryTowns) {
        EditPartsInfo.Load(NowEditMap, SaveData, 0);
        TownWorld.pEditGround->Load(NowEditMap, SaveData);
    }
    EditPartsObjectOnOff();
    TownWorld.pEditGround->MakePartsBox();
    LoadClock();
}

// --- People

static void PlaceHero() {
    // PlaceCameras left the walking camera with following off. Once he is loaded and placed, it is
    // turned on at the height of his eyes, and the camera's angle is set half a turn from his own.
    CMainChara& hero = TownWorld.MainChara;
    CCameraFollow& camera = TownWorld.MainCamera;
    EdLoadMainChara(&TownWorld.CharaBuffer);
    hero.SetPosition(0, 0, 0);
    hero.SetRotation(0, 0, 0);
    camera.SetAngleSoon(AngleLimit(hero.GetRotation().y + kPi));
    camera.SetFollow(0, kEyes, 0);
    camera.FollowOn();
    camera.Step(-1);
}

static void PlaceVillagers() {
    // The table of villagers is created from the map description first; the last call then fills
    // it for the present time of day.
    EdCreateVillagerTable(*TownWorld.EditMapInfo);
    EdInitVillagerControl();
    EdInitVillagerTable(TownMode.NowTime, *TownWorld.EditMapInfo);
}

// --- The mode's beginning and end

static void PlaceCameras() {
    // Both cameras get a place to start from, and the walking one becomes the current one, since a
    // town begins in walking mode.
    CCameraFollow& walk = TownWorld.MainCamera;
    walk.SetFollow(0, 0, 0);
    walk.Step(10);
    walk.SetSpeed(7);
    walk.SetHeight(-10);
    walk.FollowOff();
    CCameraFollow& build = TownWorld.EditCamera;
    build.SetFollow(0, 0, 0);
    build.SetSpeed(8);
    build.snapRange = 1;
    build.Step(10);
    TownWorld.NowCamera = &walk;
}

static void LoadTown() {
    LoadGroundData();
    // No map before this one, and main_select_padrup not set, means a start from the development
    // menu. The record is then passed over and the whole town is shown.
    const bool fromDevelopmentMenu = OldMapNo == kMapNone && !main_select_padrup;
    if (fromDevelopmentMenu) {
        BuildWholeTown();
    } else {
        EditLoad();
    }
    // The grid is remade from the pieces now on the ground, so it comes after either way of
    // loading them.
    TownWorld.pEditGround->RemakeGrid();
    PlaceVillagers();
}

// MakeTown has to come before anything that loads, as it plans the buffers and reads the map
// description that sound, cameras' focus and villagers depend on. The mode is set to walking at
// the very end, when all is in place.
void EditInit() {
    // Assigning a whole new value sets the fields not named here back to their defaults, so
    // nothing of the last town carries over.
    TownMode = {.recordTime = SaveData->GetNowTime()};
    Building = {};
    EditMenuStatus = {};
    MenuMapJumpMode = -1;
    NowEditMap = MapNo;
    SaveData->VisitMap(MapNo, 1);
    PlayTimeCountFlag(1);
    MGFlipWaitVSync(0);
    EdSetKeyMode(kKeysAlways);
    GamePad.MenuModeOff();
    GamePad.AutoRepeatOff();

    MakeTown();
    MGSetRenderInfo(800, 10, 65535);
    LoadSound();
    SetTownEvents();
    PlaceCameras();
    LoadTexture();
    FindMenuTextures();
    EdSetDOF(TownWorld.EditMapInfo->dof);
    // The list of houses has no ground, pieces or villagers loaded here, though it still gets a
    // hero, texts and a menu.
    if (MapNo == kMapHouseList) {
        LoadHouseList();
    } else {
        LoadTown();
    }
    EdMoveCharaInit();
    PlaceHero();
    LoadTexts();
    EdInitOpenItemBox(TownWorld.TreasureCursorOpen);

    EdSaveFrameImageInit();
    EdInitMenu(kNoTownMenu);
    Session.BtMapJumpFloor = -1;
    EdInitThunderEffect();
    EdInitDrawDay();
    Vector cover;
    EdGetFadeColor(cover);
    EdFadeIn(128, cover.x, cover.y, cover.z);
    // Without a waiting event the usual arrival event runs. The number is cleared afterwards, so
    // that the next arrival doesn't repeat it.
    RunEvent(StartEventNo >= 0 ? StartEventNo : kArrivalEvent);
    StartEventNo = -1;
    SaveData->GetDngStatus()->member = 0;
    ItemVolumeStep.CheckItemVolume();
    TownMode.GameMode = kTownWalking;
}

// The town is saved while its ground and parts are still whole, before anything is shut down.
void EditExit() {
    FishingExit();  // he may have left with his line in the water
    EditSave();
    // The screen is black while background reads finish. They write into read_buffer and the
    // town's buffers, so leaving earlier would let them land in memory that the next mode uses.
    MGSetBGColor(0, 0, 0, 128);
    while (ReadBGSync()) WaitVBlank();
    SndAmbientStop();
    // Music plays on into the next place unless an event has asked for it to stop.
    if (EventAfter.bgm_stop_on_jump) {
        SndBgmFadeOutStop();
        SndBgmStop();
        SndBgmInit();
    }
    EdStopSoundSrc();
    SndStopAllSe();
    SndStep();
    MGScisioringForce(0);
    GamePad.KeyLock(0);
    GamePad.MenuModeOff();
    GamePad.AutoRepeatOff();
    Vector cover;
    // Replaces the black with the cover colour, the same source that EditInit takes for its
    // fade-in.
    EdGetFadeColor(cover);
    MGSetBGColor(cover);
}

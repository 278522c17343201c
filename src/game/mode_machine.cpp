#include "game/mode_machine.h"

#include <cstdio>
#include <cstring>

#include "battle/dungeon_services.h"
#include "core/archive.h"
#include "core/dataset.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "core/scene_stop.h"
#include "game/dev_menu.h"
#include "game/language_selection.h"
#include "game/mode_machine_local.h"
#include "game/save_screen.h"
#include "graphics/memory_layout.h"
#include "graphics/mglib.h"
#include "graphics/now_loading.h"
#include "graphics/render_state.h"
#include "menu/menu_messages.h"
#include "party/journey.h"
#include "party/names.h"
#include "party/save_data.h"
#include "party/trial_game.h"
#include "platform/clock.h"
#include "platform/stop.h"
#include "platform/vu1.h"
#include "screens/weapons/weapon_window.h"
#include "script/message_window.h"
#include "script/system_notices.h"
#include "sound/sound.h"
#include "town/town_mode.h"

constinit int mode = kModeDevMenu;
constinit int old_main_mode = -1;
constinit int mc_mode = 0;

static bool skipsMovie = false;

static int PlayTimeCount(int) {
    CountPlayTime();
    return 0;
}

// Of the old game only the members' names and the options stay.
static void StartNewGame() {
    decltype(SaveData->charaName) names;
    std::memcpy(names, SaveData->charaName, sizeof names);
    SV_CONFIG_SYS options;
    SaveData->ConvertConfig(&options);
    SaveData->Initialize();
    SaveData->InvertConfig(&options);
    std::memcpy(SaveData->charaName, names, sizeof names);
    BeginStory();
}

static void StartTitle() {
    LoadSystemMessage();
    GlobalNameInit();
    SndInitialize();
    Title->TitleInit();
}

static void EndTitle(int result) {
    switch (result) {
        case kTitleNewGame:
            StartNewGame();
            mode = kModeTown;
            MapJump(kMapOpening, -1);
            break;
        case kTitleSavedGame:
            BeginStory();
            SndInitialize();
            mode = kModeTown;
            break;
        case kTitleDungeon:
            Journey.dungeon = 0;
            mode = kModeDungeon;
            break;
        case kTitleAttractMovie: MapJump(kMapAttractMovie, -1); break;
        case kTitleOpening: mode = kModeOpening; break;
    }
}

static void StartAttractMovie() {
    SndInitialize();
    Title->RushInit();
    skipsMovie = GamePad.On(kPadStart);
}

static void StartOpening() {
    SndInitialize();
    Title->OpeningInit();
}

static void GoToAttractMovie(int) {
    ArriveAt(kMapAttractMovie, Journey.oldMap);
    mode = kModeAttractMovie;
}

static void GoToDevMenu(int) { mode = kModeDevMenu; }

static ModeEntry modeTable[] = {
    {kModeTitle, kTitleOverlay, StartTitle, [] { return Title->TitleLoop(); }, EndTitle},
    {kModeAttractMovie, kTitleOverlay, StartAttractMovie, [] { return skipsMovie ? 1 : Title->RushLoop(); },
     [](int) { MapJump(kMapTitle, -1); }},
    {kModeTown, kNoOverlay, EditInit, EditLoop, [](int result) { mode = result == 3 ? kModeDungeon : kModeDevMenu; },
     [] { return MapNo == kMapHouseList || IsTownOnDisc(MapNo); }},
    {kModeDungeon, kDungeonOverlay, [] { Dungeon->GameInit(); }, [] { return Dungeon->GameLoop(); }, GoToDevMenu},
    {kModeOpening, kTitleOverlay, StartOpening, [] { return Title->OpeningLoop(); }, [](int) { MapJump(0, -1); }},
    {kModeDevMenu, kNoOverlay, MenuInit, MenuLoop, [](int) {}},
    {kModeDungeonLoader, kDungeonOverlay, [] { Dungeon->LoaderInit(); }, [] { return Dungeon->LoaderLoop(); },
     [](int) { mode = kModeDungeon; }},
    {kModeMemoryCheck, kNoOverlay, MemCheckInit, MemCheckLoop, GoToAttractMovie},
    {kModeSave, kNoOverlay, InitSave, LoopSave, GoToDevMenu},
    {kModeLanguage, kNoOverlay, LangsetInit, LangsetLoop, GoToAttractMovie},
};

ModeEntry& FindMode(int number) {
    for (ModeEntry& entry : modeTable) {
        if (entry.number == number) return entry;
    }
    Stop("there is no mode %d\n", number);
}

// What the mode needs before it begins. False: it isn't there, and the message says so.
static bool PrepareMode(std::string* message) {
    const ModeEntry& entry = FindMode(mode);
    if (entry.isThere && !entry.isThere()) {
        *message = "The disc has no map " + std::to_string(MapNo) + ".";
        return false;
    }
    return LoadOverlay(entry.overlay, message);
}

// Loads the mode's module. A mode that lacks its module or its map isn't entered: the development menu comes in its
// place, or without the development flag the attract movie, below which there is nothing left.
static void LoadModeOverlay() {
    for (;;) {
        if (mode == kModeDevMenu && !DebugMode) GoToAttractMovie(0);
        std::string message;
        if (PrepareMode(&message)) return;
        if (mode == kModeAttractMovie && !DebugMode) Stop("%s\n", message.c_str());
        std::printf("%s\n", message.c_str());
        ModeNotice = message;
        StartEventNo = -1;
        mode = kModeDevMenu;
    }
}

// What modes share is as new, whatever the last one left.
static void ResetSharedState() {
    StartReadBG();
    SceneStop = {};
    MesAbsDrawOff = 0;
    // Their texts lay in the memory of the last mode. Those of the notices (SystemMessage) lie in their own.
    for (ClsMes* window : {&CommonMenuMes1, &CommonMenuMes2, &CommonMenuMes3, &AtoraNameMes, &DngMesStb}) *window = {};
    MenuMes = {};
    MGFlipWaitVSync(0);
    GamePad.KeyLock(0);
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
    GamePad.StopVibration();
}

static void EnterMode() {
    ResetSharedState();
    SndInit();
    LoadModeOverlay();
    MGSetRenderInfo(800.0f, 10.0f, 65535.0f);
    if (mode == kModeLanguage || mode == kModeMemoryCheck || mode == kModeDevMenu || mode == kModeDungeonLoader) {
        ArriveAt(kMapNone, kMapNone);
    }
    if (StartEventNo < 0) init_now_loading(MapNo);
    if (DebugMode) LoadSystemMessage();  // the development menu can have changed the language
    FindMode(mode).init();
    NextMapNo = kMapNone;
    while (!check_now_loading()) WaitVBlank();
    MGInitVSyncCallBack(PlayTimeCount);
    WaitVBlank();
    // Menus have no map, and below no game goes on: the last place above stays for the save file.
    if (Within(MapNo, kMaps)) SaveData->map = MapNo;
}

static int RunFrame() {
    int32_t* config = SaveData->GetConfigData();
    config[kGameClear] = GameClearFlag;

    ResetHorizontalBlanks();
    MGBeginFrame();
    SetEnv(GetVif1Packet());
    sceVif1PkCall(GetVif1Packet(), Vu_prog0f, 0);
    PolyCount = 0;

    old_main_mode = mode;
    const ModeEntry& running = FindMode(mode);
    const int result = running.loop();
    if (result != 0) running.end(result);

    GamePad.VibrationEnable(!config[kVibrationOff]);
    GamePad.Step();
    MGEndFrame();
    GamePad.UpDate();  // right before the frame that uses it

    if (HoldsDevelopmentKeys() && GamePad.Down2(kPadR3)) DebugMode = !DebugMode;
    return result;
}

// Numbers between those of places change nothing: the next mode stays as the last one chose it.
static void GoToNextMap() {
    const int next = Journey.nextMap;
    if (next < 0) return;
    const bool isPlace = next < kMapDungeonEnd || next == kMapOpening || next >= kMapTitle;
    const int map = next == kMapSave ? kMapNone : isPlace ? next : Journey.map;
    ArriveAt(map, Journey.map);
    if (next < kMapDungeon) {
        mode = kModeTown;
    } else if (next < kMapDungeonEnd) {
        mode = kModeDungeon;
    } else if (next == kMapOpening) {
        mode = kModeOpening;
    } else if (next == kMapTitle) {
        mode = kModeTitle;
    } else if (next == kMapAttractMovie) {
        mode = kModeAttractMovie;
    } else if (next == kMapSave) {
        mode = kModeSave;
        mc_mode = 2;
    }
}

void RunMode() {
    EnterMode();
    while (RunFrame() == 0) {
    }
    MGBeginFrame();
    MGEndFrame();
    GoToNextMap();
    while (ReadBGSync()) WaitVBlank();
}

// A console that is switched on knows nothing of earlier games.
static void ForgetGames() {
    mode = kModeDevMenu;
    old_main_mode = -1;
    mc_mode = 0;
    Journey = {};
    GameClearFlag = 0;
    GameSrand(1);
    BeginStory();
}

void StartGame() {
    ForgetGames();
    InitCDFile();
    DevInit();
    MGInit();
    BufferAllClear();
    StartReadBG();
    GamePad.Init();
    SaveData->Initialize();
    GlobalNameInit();
    for (int i = 0; i < 60; i++) {
        WaitVBlank();
        GamePad.UpDate();
        if (HoldsDevelopmentKeys()) DebugMode = 1;
    }
    if (!DebugMode) {
        mode = kModeMemoryCheck;
        GamePad.KeyLock2(1);
    }
    LoadSystemMessage();
    LoadSndTxt();
}

void GameMain() {
    StartGame();
    for (;;) RunMode();
}

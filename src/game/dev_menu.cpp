/*
 * Lists the modes and places that can be started, lets the pad choose one, and sets `mode` and the
 * map for it. MenuInit() runs once on each visit and takes the entry to point at from the mode
 * that has just ended; MenuLoop() then moves the cursor, changes the entry's value and draws,
 * until a button starts the choice. The values lie in `chosen`, except that the save screen's
 * start and the language are changed directly in mc_mode and LanguageCode. The memory check at the
 * end is a mode of its own that waits a few frames.
 */
#include "game/dev_menu.h"

#include <algorithm>
#include <cstdio>

#include "core/dataset.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "game/mode_machine.h"
#include "graphics/debug_font.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "party/journey.h"
#include "party/trial_game.h"
#include "platform/memory_card.h"
#include "save/save_menu.h"

namespace {

// The cursor moves through these numbers, so their order must be that of the lines in PrintMenu().
// kEntries stays last, since it is the count.
enum Entry { kGameStart, kTown, kSubMap, kInterior, kDungeon, kOpening, kEvent, kMemoryCard, kLanguage, kEntries };

constexpr int kFirstSubMap = 11;

// chosen.event is the index, and ChangeValue() wraps it at 3: a longer table needs a larger count
// there.
constexpr struct { int map, event; } kTestEvents[] = {{23, 310}, {41, 150}, {19, 305}};

// It stays as it is between visits, until the console is switched off.
struct Choice {
    int entry = kGameStart;
    int town = 0;
    int subMap = 0;
    int event = 0;
};

}  // namespace

static constinit Choice chosen;

static CDebugFont console{.x = 16, .y = 16, .width = 256, .height = 224, .textureName = "frame_buff", .alpha = 0x40};

static void Point(Entry entry, const char* notice) {
    chosen.entry = entry;
    // A notice that is already there, such as the reason why a mode couldn't be entered, goes
    // before the hint.
    if (ModeNotice.empty()) ModeNotice = notice;
}

// Whoever comes from a game finds the way to save it, and whoever has saved it the way on.
static void PointAtNextStep() {
    if (old_main_mode < 0) chosen = {};
    const bool hasToldAll = old_main_mode == kModeSave && mc_mode == kSaveMenuGameCleared;
    if (old_main_mode == kModeTown || old_main_mode == kModeDungeon || hasToldAll) {
        Point(kMemoryCard, "\"memory card 1\" keeps your game.");
        mc_mode = kSaveMenuSave;
    }
    if (old_main_mode == kModeSave && SaveMenuHasSaved()) Point(kGameStart, "Kept. \"game start\" goes on.");
}

void MenuInit() {
    static constexpr LOADTEXTURE_INFO kTextures[] = {{"#frame_buff#640#224#4", TitleBlock::kPicture, 0},
                                                     {"img/ankfont.img", TitleBlock::kPicture, 0}};
    SetMenuDataBuffer();
    TexManager.Initialize();
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
    MGSetBGColor(0, 0, 128, 128);
    GamePad.SetAutoRepeat(kPadDirections, 25, 3);
    BringBackStory();
    // This can't wait for MenuLoop(): RunFrame() writes the current mode to old_main_mode before
    // each call of it, and the mode that came before is lost.
    PointAtNextStep();
}

// Within 0 to count - 1, and no further.
static void Move(int& value, int step, int count) { value = std::clamp(value + step, 0, count - 1); }

// The same, but beyond an end it goes on from the other one.
static void MoveRound(int& value, int step, int count) {
    // An overshoot lands on the end itself, however large it was: with a count of 99, 95 + 10
    // gives 0 and 3 - 10 gives 98.
    value += step;
    if (value < 0) value = count - 1;
    if (value >= count) value = 0;
}

static void ChangeValue() {
    const int step = GamePad.Down(kPadRight) - GamePad.Down(kPadLeft);
    const int largeStep = step + 10 * (GamePad.Down(kPadR1) - GamePad.Down(kPadL1));
    switch (chosen.entry) {
        case kTown: Move(chosen.town, step, 5); break;
        case kSubMap: MoveRound(chosen.subMap, largeStep, 99); break;
        case kEvent: MoveRound(chosen.event, largeStep, 3); break;
        case kMemoryCard: MoveRound(mc_mode, step, 4); break;
        case kLanguage:
            // Not Japanese: the disc has no texts for its wide letters, and its saved games lie apart.
            LanguageCode = std::clamp<int>(LanguageCode + step, kAmericanEnglish, kLanguages - 1);
            break;
    }
}

static void PrintMenu() {
    const auto mark = [](Entry entry) { return entry == chosen.entry ? ">" : " "; };
    console.Print("Velmoraine Ver2.17 2001/05/11\n");
    console.Print("%sgame start\n", mark(kGameStart));
    console.Print("%se0%d\n", mark(kTown), chosen.town + 1);
    console.Print("%ss%d\n", mark(kSubMap), chosen.subMap + 1);
    console.Print("%sinterior\n", mark(kInterior));
    console.Print("%sdungeon\n", mark(kDungeon));
    console.Print("%sopening\n", mark(kOpening));
    console.Print("%sevent%d\n", mark(kEvent), chosen.event);
    console.Print("%smemory card %d\n", mark(kMemoryCard), mc_mode);
    console.Print("%sLanguage %d\n", mark(kLanguage), LanguageCode);
    constexpr size_t kLine = 32;
    // Each piece starts 32 characters further on and stops at the end of the text, so a notice of
    // 40 characters gives lines of 32 and 8.
    for (size_t i = 0; i < ModeNotice.size(); i += kLine) console.Print("\n%.32s", &ModeNotice[i]);
}

static void Start(int newMode, int map = kMapNone) {
    mode = newMode;
    ArriveAt(map, kMapNone);
}

static void StartChosen() {
    switch (chosen.entry) {
        case kGameStart: Start(kModeAttractMovie, kMapAttractMovie); break;
        case kTown: Start(kModeTown, chosen.town); break;
        // subMap 0 is shown as s1 and starts map 11; subMap 98 is shown as s99 and starts map 109.
        case kSubMap: Start(kModeTown, chosen.subMap + kFirstSubMap); break;
        case kInterior: Start(kModeTown, kMapHouseList); break;
        case kDungeon: Start(kModeDungeonLoader, kMapDungeon); break;
        case kOpening: Start(kModeOpening, kMapOpening); break;
        case kEvent:
            Start(kModeTown);
            // This only asks for the map. GoToNextMap() goes there after MenuLoop() has returned
            // 1, which is why Start() gets none.
            MapJump(kTestEvents[chosen.event].map, kTestEvents[chosen.event].event);
            break;
        case kMemoryCard: Start(kModeSave); break;
        case kLanguage: Start(kModeTown, 0); break;
    }
}

int MenuLoop() {
    Move(chosen.entry, GamePad.Down(kPadDown) - GamePad.Down(kPadUp), kEntries);
    ChangeValue();
    PrintMenu();
    TexManager.ReloadTexture(GetVif1Packet(), TitleBlock::kPicture);
    console.Draw();
    if (!GamePad.Down(kPadCircle | kPadTriangle | kPadCross | kPadStart)) return 0;

    if (chosen.entry == kMemoryCard && mc_mode == kSaveMenuSave && !HasGameBegun()) {
        ModeNotice =
            "There is no game to save yet.   "
            "\"memory card 0\" loads one.";
        return 0;
    }
    main_select_padrup = GamePad.Down(kPadTriangle);
    ModeNotice.clear();
    StartChosen();
    // StartChosen() has to come first, as it sets the mode tested here. Triangle starts a town
    // without the trial game.
    if (mode == kModeTown && !main_select_padrup) BeginTrialGame();
    return 1;
}

static int memCheckFrames = 0;

void MemCheckInit() {
    SetMenuDataBuffer();
    TexManager.Initialize();
    MGSetBGColor(0, 0, 0, 0);
    if (sceMcInit() != 0) std::printf("libmc initialize faild\n");
    memCheckFrames = 0;
}

int MemCheckLoop() {
    // The first three calls return 0 and the fourth returns 1, which sends the game on to the
    // attract movie.
    if (memCheckFrames == 3) return 1;
    memCheckFrames++;
    return 0;
}

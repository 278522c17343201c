// The development menu of towns and houses: three pages, L2 and R2 turn them.

#include <algorithm>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "core/map_numbers.h"
#include "event/talk.h"
#include "graphics/debug_font.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "script/message_window.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_debug.h"

constinit int EdDebugCameraFlag = 0;
constinit int EdDebugMoveFlag = 0;
constinit int EdDebugCharaDrawOff = 0;
constinit int EdDebugEventEnable = 1;
// Holds a request for one frame only: EdDebugKeys() sets it back to -1 at the start of each call.
constinit int EdDebugRunEventNo = -1;

// What the pages show and change. It stays for the whole run.
static constinit struct {
    int page = 0;
    // One cursor for each page, so a page returns as it was left.
    int line[3] = {};
    int event = kTriedEvent, talk = 0;
    int gameFlag = 0, mapFlag = 0, kind = 0, villager = 0;
    int dungeon = -1;  // until the page is first seen
    int bgm = 0, sequence = 0, effect = 0, soundSet = 0;
} menu;

// The pages print into it line by line; EdDebugMenu() draws it once when the page is complete.
static constinit CDebugFont panel{
    .x = 16, .y = 16, .width = 280, .height = 224, .textureName = "font_buff", .alpha = 0x40};

static const char* OnOff(int on) { return on ? "ON" : "OFF"; }

// Starts the next line. True: the cursor stands on it.
static bool Line(int& line) {
    // Counts the line as well, so a page has to call this for each of its lines in every frame:
    // the total goes to MoveCursor(). With the cursor at 2, the calls for 0 and 1 give false and
    // the third gives true.
    const bool chosen = menu.line[menu.page] == line++;
    panel.Print("%s", chosen ? "->" : "  ");
    return chosen;
}

static int Step() { return GamePad.Down(kPadRight) - GamePad.Down(kPadLeft); }
// R1 and L1 count ten, the directions one; right and R1 together give 11.
static int LargeStep() { return Step() + 10 * (GamePad.Down(kPadR1) - GamePad.Down(kPadL1)); }
// Right always stands for ON. For a switch that means "off", callers pass 0 for right, so the key
// agrees with the word shown.
static void Switch(int& value, int right, int left) {
    if (GamePad.Down(kPadRight)) value = right;
    if (GamePad.Down(kPadLeft)) value = left;
}
// Stops at 0 but has no upper end.
static void Count(int& value) { value = std::max(value + LargeStep(), 0); }

// Moves the cursor among the lines that were just shown.
static void MoveCursor(int lines, bool wraps) {
    int& line = menu.line[menu.page];
    line += GamePad.Down(kPadDown) - GamePad.Down(kPadUp);
    line = wraps ? (line + lines) % lines : std::clamp(line, 0, lines - 1);
}

static void DM_Main() {
    int line = 0;
    EdDebugRunEventNo = -1;
    panel.Print("    MAIN    ->R2\n");
    if (Line(line)) Switch(EdDebugCameraFlag, 1, 0);
    panel.Print("DEBUG CAMERA %s\n", OnOff(EdDebugCameraFlag));
    if (Line(line)) Switch(EdDebugParamDrawOff, 0, 1);
    panel.Print("PARAMETER %s\n", OnOff(!EdDebugParamDrawOff));
    if (Line(line)) Switch(EdDebugCharaDrawOff, 0, 1);
    panel.Print("CHARACTER %s\n", OnOff(!EdDebugCharaDrawOff));
    if (Line(line)) Switch(MesAbsDrawOff, 0, 1);
    panel.Print("MESSAGE %s\n", OnOff(!MesAbsDrawOff));
    if (Line(line)) Switch(EdDebugMoveFlag, 1, 0);
    panel.Print("DEBUG MOVE %s\n", OnOff(EdDebugMoveFlag));
    if (Line(line)) {
        menu.event += LargeStep();
        // Taken while the button is held. A number above 0 also closes the menu, in EdDebugKeys().
        if (GamePad.On(kPadCircle)) EdDebugRunEventNo = menu.event;
    }
    panel.Print("RUN EVENT %d\n", menu.event);
    if (Line(line)) {
        menu.talk += LargeStep();
        if (GamePad.On(kPadCircle)) {
            // The talk is prepared with the first villager before the event that carries it is
            // asked for.
            EdTalkModeInit(&EdVillager[0], menu.talk);
            EdDebugRunEventNo = kConversationEvent;
        }
    }
    panel.Print("TALK EVENT %d\n", menu.talk);
    if (Line(line)) Switch(EdDebugEventEnable, 1, 0);
    panel.Print("EVENT %s\n", OnOff(EdDebugEventEnable));
    // Stops at the first and last language that can be chosen, without going round.
    if (Line(line)) LanguageCode = std::clamp<int>(LanguageCode + Step(), kAmericanEnglish, kLanguages - 1);
    panel.Print("LANGUAGE %d\n", LanguageCode);
    // By now line is the number of lines shown.
    MoveCursor(line, true);
}

static void ChangeCompletion() {
    // 1 and 0 are for all kinds, -1 leaves them alone. Circle and cross change only the kind that
    // is chosen.
    const int all = GamePad.Down(kPadTriangle) ? 1 : GamePad.Down(kPadSquare) ? 0 : -1;
    if (GamePad.Down(kPadCircle)) EditPartsInfo.SetCompEvent(menu.kind, 1);
    if (GamePad.Down(kPadCross)) EditPartsInfo.SetCompEvent(menu.kind, 0);
    if (all < 0) return;
    for (int kind = 0; kind < kPartKinds; kind++) EditPartsInfo.SetCompEvent(kind, all);
    // Together with all kinds the town's own request event is set or cleared, where the map has a
    // town's record.
    if (SV_TOWN* const town = SaveData->GetGrdData(MapNo)) town->requestEvent = all;
}

static void ChangeTalks() {
    static constexpr int kRecords = 20;
    // A number without a record gives null and is left out. The number itself has no upper end in
    // the menu.
    if (SV_VILLAGER* const record = SaveData->GetGrdNPCData(MapNo, menu.villager)) {
        record->talk += GamePad.Down(kPadCircle) - GamePad.Down(kPadCross);
    }
    const int all = GamePad.Down(kPadTriangle) ? 1 : GamePad.Down(kPadSquare) ? 0 : -1;
    // Without triangle or square all is -1 and the loop does not begin.
    for (int i = 0; all >= 0 && i < kRecords; i++) {
        if (SV_VILLAGER* const record = SaveData->GetGrdNPCData(MapNo, i)) record->talk = all;
    }
}

static void DM_Flag() {
    CDngStatusData& party = *SaveData->GetDngStatus();
    int line = 0;
    // Begins with the dungeon of the present map, once in the run.
    if (menu.dungeon < 0) menu.dungeon = DungeonOfMap(MapNo);
    // Numbers that the party's record cannot serve fall back to 0, which also ends the asking.
    if (menu.dungeon < 0 || menu.dungeon >= 6) menu.dungeon = 0;
    panel.Print("L2<-FALG   ->R\n");

    if (Line(line)) {
        Count(menu.gameFlag);
        if (GamePad.Down(kPadCircle)) SaveData->SetGameFlag(menu.gameFlag, 1);
        if (GamePad.Down(kPadCross)) SaveData->SetGameFlag(menu.gameFlag, 0);
    }
    panel.Print("GAMEFLAG %3d    = %s\n", menu.gameFlag, OnOff(SaveData->GetGameFlag(menu.gameFlag)));
    if (Line(line)) {
        Count(menu.mapFlag);
        // Map flags count the other way round: 0 is shown as ON, so circle clears the flag and
        // cross sets it.
        if (GamePad.Down(kPadCircle)) EdSetMapFlag(menu.mapFlag, 0);
        if (GamePad.Down(kPadCross)) EdSetMapFlag(menu.mapFlag, 1);
    }
    panel.Print("MAPFLAG %3d     = %s\n", menu.mapFlag, OnOff(!EdGetMapFlag(menu.mapFlag)));
    if (Line(line)) {
        Count(menu.kind);
        ChangeCompletion();
    }
    panel.Print("COMPFLAG %3d    = %s\n", menu.kind, OnOff(EditPartsInfo.GetCompEvent(menu.kind)));
    if (Line(line)) SaveData->SetGameIntFlag(0, std::max(SaveData->GetGameIntFlag(0) + LargeStep(), 0));
    panel.Print("GAME INT FALG 0 = %d\n", SaveData->GetGameIntFlag(0));
    if (Line(line)) SaveData->QuestDungeon(menu.dungeon, LargeStep());
    // A change of 0 serves to read the value.
    panel.Print("QUEST DUNGEON   = %d\n", SaveData->QuestDungeon(menu.dungeon, 0));
    int8_t& floor = party.deepestFloor[menu.dungeon];
    // The lower end is the present value, so the floor can only rise. The upper end is what an
    // int8_t holds: 120 and a step of 11 give 127.
    if (Line(line)) floor = static_cast<int8_t>(std::clamp<int>(floor + LargeStep(), floor, 127));
    panel.Print("DUNGEON FLOOR   = %d\n", floor);
    // Held between nobody and the full party before it is narrowed to the record's type.
    if (Line(line)) party.partySize = static_cast<int8_t>(std::clamp(party.partySize + LargeStep(), 0, kMembers));
    panel.Print("PARTY NUM       = %d\n", party.partySize);
    if (Line(line)) {
        Count(menu.villager);
        ChangeTalks();
    }
    // Fetched after the number may have changed, so the value shown belongs to the number beside
    // it.
    const SV_VILLAGER* const record = SaveData->GetGrdNPCData(MapNo, menu.villager);
    panel.Print("TALKFLAG %3d    = %d\n", menu.villager, record ? record->talk : 0);
    MoveCursor(line, true);
}

static void DM_Sound() {
    int line = 0;
    panel.Print("L2<-SOUND   ->\n");
    if (Line(line)) {
        Count(menu.bgm);
        menu.sequence = std::clamp(menu.sequence + GamePad.Down(kPadTriangle) - GamePad.Down(kPadSquare), 0, 3);
        // Both buttons stop the music and begin afresh; circle then goes on to load and play the
        // chosen one, so cross is left as a plain stop.
        if (GamePad.Down(kPadCircle | kPadCross)) {
            SndBgmStop();
            SndBgmInit();
        }
        if (GamePad.Down(kPadCircle)) {
            SndBgmLoad(menu.bgm);
            SndBgmPlay(menu.sequence);
        }
    }
    panel.Print("BGM PLAY %d SEQ = %d o:PLAY x:STOP\n", menu.bgm, menu.sequence);
    if (Line(line)) {
        // The switch lies behind functions, so a copy is changed and handed back, in every frame
        // that the cursor stands here.
        int off = SndGetBgmDisableFlag();
        Switch(off, 1, 0);
        SndBgmDisable(off);
    }
    panel.Print("BGM OFF = %s\n", OnOff(SndGetBgmDisableFlag()));
    if (Line(line)) {
        Count(menu.effect);
        if (GamePad.Down(kPadCircle)) SndSePlay(menu.effect, -1, 0);
        if (GamePad.Down(kPadCross)) SndSeStop(menu.effect, 0);
    }
    panel.Print("SE PLAY  %d  O:PLAY X:STOP\n", menu.effect);
    if (Line(line)) {
        Count(menu.soundSet);
        if (GamePad.Down(kPadCircle)) SndSoundLoad(menu.soundSet);
    }
    panel.Print("SOUND SET  %d  O:PLAY X:STOP\n", menu.soundSet);
    // On this page the cursor stops at the first and last line.
    MoveCursor(line, false);
}

void EdDebugMenu() {
    static constexpr void (*kPages[])() = {DM_Main, DM_Flag, DM_Sound};
    // The page runs before L2 and R2 are looked at, so a turned page is first shown in the next
    // frame. Beyond the first and last page the keys do nothing.
    kPages[menu.page]();
    menu.page = std::clamp(menu.page + GamePad.Down(kPadR2) - GamePad.Down(kPadL2), 0, 2);
    // The font's texture has to be in place before the panel is drawn with it.
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kFont);
    panel.Draw();
}

static constinit bool menuOpen = false;
int EdDebugMenuIsOpen() { return menuOpen; }

bool EdDebugKeys(bool mayOpen) {
    EdDebugRunEventNo = -1;
    if (menuOpen) {
        // The lock is lifted only while the menu reads its keys and set again below, so the town
        // does not act on them as well.
        GamePad.KeyLock(0);
        EdDebugMenu();
        // R3 closes the menu, and so does an event chosen with a number above 0, which then has
        // the way free to start.
        menuOpen = !DevelopmentKey(kPadR3) && EdDebugRunEventNo <= 0;
        // In the frame that closes the menu this leaves the keys unlocked, and the repeating set
        // at its opening ends with it. The frame still counts as the menu's.
        GamePad.KeyLock(menuOpen);
        if (!menuOpen) GamePad.AutoRepeatOff();
        return true;
    }
    if (DevelopmentKey(kPadL3)) EdDDebug(!EdDIsOn());
    // mayOpen matters only here; a menu that is already open stays so without it. Opening returns
    // false, and the first page is shown in the next frame.
    if (mayOpen && DevelopmentKey(kPadR3)) {
        menuOpen = true;
        // Held directions, L1 and R1 repeat, so that large numbers can be reached. L2 and R2 are
        // left out and turn one page a press.
        GamePad.SetAutoRepeat(kPadDirections | kPadL1 | kPadR1, 25, 3);
        GamePad.KeyLock(1);
    }
    return false;
}

/*
 * Runs a page of switches and tests and, while the page is shut, an optional display of positions.
 * DebugInfomationIF reads the pad, changes DebugStatus and returns a request for the owner to
 * carry out; a request other than kDebugStays has already closed the page. DebugInfomationDraw
 * shows the same state. The table kLines ties a label to its value and to the code that Confirm
 * and ChangeValue act on, so a plain switch needs only a new row here.
 */
#include "dungeon/debug_page.h"

#include <algorithm>
#include <cstdio>

#include "battle/dungeon_services.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/map_events.h"
#include "graphics/debug_font.h"
#include "graphics/sprite.h"
#include "sound/effects.h"
#include "sound/music.h"

constinit DEBUG_STATUS DebugStatus;

static constexpr const char* kOnOff[] = {"OFF", "ON"};
static constexpr const char* kLights[] = {"MAIN", "SUB"};
static constexpr const char* kMen[] = {"HUMAN", "VORTAMAN", "QUELLMAN"};
static constexpr const char* kAilments[] = {"RESET", "STONE", "BIN2", "POISON", "CURSE", "NEBA2"};

namespace {

struct Line {
    int code;
    const char* label;
    // Null for a row that only acts or, like the music, is handled by its code.
    int DEBUG_STATUS::*value = nullptr;
    int count = 0;  // values from 0 on, which wrap; 0: another kind
    const char* const* names = nullptr;
};
enum Code { kBgm = 41, kEventTest = 90, kMonsterTest = 100, kAilment = 120, kSound = 130, kMemberKey = 140 };
// The label's format has to suit its row: %s where there are names and for the music, %d for a
// bare number, none without a value. Only the monster row takes two numbers.
constexpr Line kLines[] = {
    {10, "MINI MAP VIEW  = %s\n", &DEBUG_STATUS::miniMapView, 2, kOnOff},
    {20, "COLLISION      = %s\n", &DEBUG_STATUS::collision, 2, kOnOff},
    {kBgm, "BGM PLAY       = %s\n"},
    {70, "PARAMETER      = %s\n", &DEBUG_STATUS::parameter, 2, kOnOff},
    {50, "VIEW INFO      = %s\n", &DEBUG_STATUS::viewInfo, 2, kOnOff},
    {150, "QuellMan      = %s\n", &DEBUG_STATUS::invincible, 3, kMen},
    {kMonsterTest, "ReLoadEnemy ID = %d /NUM = %d\n", &DEBUG_STATUS::reloadEnemyId, 5},
    {30, "Item Put Zone  = %s\n", &DEBUG_STATUS::itemPutZone, 2, kOnOff},
    {110, "Light Mode     = %s\n", &DEBUG_STATUS::lightMode, 2, kLights},
    {kDebugPieces, "FLOOR ATRA GET!    \n"},
    {kEventTest, "EVENT TEST     = %d\n", &DEBUG_STATUS::eventTest},
    {kAilment, "SET STATUS     = %s\n", &DEBUG_STATUS::setStatus, 6, kAilments},
    {kSound, "SE PLAY        = %d\n", &DEBUG_STATUS::sePlay},
    {kMemberKey, "SET CHRKEY     = %d\n", &DEBUG_STATUS::chrKey, 6},
};
constexpr int kLineCount = static_cast<int>(std::size(kLines));

}  // namespace

static int DebugInfoNowCursor = 0;

void DebugInfomationInit() {
    DebugStatus = {};
    DebugInfoNowCursor = 0;
}

// Leaving the page also ends the pad's repeat and menu modes, so each way out has to pass through
// here.
static int Close(int request) {
    DebugStatus.menuOn = 0;
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
    return request;
}

// The floor as it is, empty but for another member's door.
static int ChangeMemberDoor() {
    NowEventMan->ClearPlaced();
    std::printf("trap num = %d\n", NowDngMap->SetCharaDoor(DebugStatus.chrKey));
    NowDngMap->ClearContents();
    NowDngMap->lockDoor = {};
    NowEventMan->SetupEvent(*NowDngMap, NowDngMap->randomFloor);
    return Close(kDebugFloorChanged);
}

static int Confirm(int code) {
    switch (code) {
        case kMemberKey: return ChangeMemberDoor();
        case kSound: SndSePlay(DebugStatus.sePlay, -1, 0); return kDebugStays;
        case kEventTest: return Close(kDebugEvent);
        case kAilment: return Close(kDebugStatus);
        case kDebugPieces: return Close(kDebugPieces);
        case kMonsterTest: return Close(kDebugMonsters);
        default: return kDebugStays;
    }
}

// Track -1 is silence and the lower end; there is no upper end. Track 0 loads number 100 and track
// 3 number 130, while the page shows them as 1 and 4.
static void ChangeMusic(int step) {
    if (step == 0) return;
    DebugStatus.bgm = std::max(DebugStatus.bgm + step, -1);
    if (DebugStatus.bgm == -1) {
        SndBgmStop();
    } else {
        SndBgmLoad(DebugStatus.bgm * 10 + 100);
        SndBgmPlay(0);
    }
}

static void ChangeValue(const Line& line) {
    const int step = GamePad.Down(kPadRight) - GamePad.Down(kPadLeft);
    const int largeStep = GamePad.Down(kPadR1) - GamePad.Down(kPadL1);
    if (line.code == kBgm) return ChangeMusic(step);
    // Runs from 0 to 16. Adding 17 before the remainder keeps a step down from turning negative: 0
    // - 1 + 17 gives 16. The row's own value has a count and so ignores the large step.
    if (line.code == kMonsterTest) DebugStatus.reloadEnemyNum = (DebugStatus.reloadEnemyNum + largeStep + 17) % 17;
    if (!line.value) return;
    int& value = DebugStatus.*line.value;
    // With a count of 2, a step down from 0 gives 0 - 1 + 2 = 1. Without a count, R1 takes 400 to
    // 410, and L1 takes 5 to 0.
    value = line.count > 0 ? (value + step + line.count) % line.count : std::max(value + step + 10 * largeStep, 0);
}

// Closing and confirming come before the test of lock, so they work while it is set. Playing a
// sound keeps the page open, and the same call goes on to the cursor. A call that moves the cursor
// changes no value.
int DebugInfomationIF() {
    const Line& line = kLines[DebugInfoNowCursor];
    if (DevelopmentKey(kPadR3)) return Close(kDebugClosed);
    if (GamePad.Down(kPadTriangle) && line.code == kEventTest) return Close(kDebugEventHere);
    if (GamePad.Down(kPadCircle)) {
        const int request = Confirm(line.code);
        if (request != kDebugStays) return request;
    }
    if (DebugStatus.lock) return kDebugStays;
    const int move = GamePad.Down(kPadDown) - GamePad.Down(kPadUp);
    DebugInfoNowCursor = (DebugInfoNowCursor + move + kLineCount) % kLineCount;
    if (move == 0) ChangeValue(line);
    return kDebugStays;
}

static void PrintMenu(CDebugFont& text) {
    for (int i = 0; i < kLineCount; i++) {
        const Line& line = kLines[i];
        text.Print(i == DebugInfoNowCursor ? ">>" : "  ");
        if (line.code == kBgm) {
            char number[12] = "OFF";
            if (DebugStatus.bgm != -1) std::snprintf(number, sizeof number, "%d", DebugStatus.bgm + 1);
            text.Print(line.label, number);
        } else if (line.names) {
            text.Print(line.label, line.names[DebugStatus.*line.value]);
        } else if (line.value) {
            // The second number is passed for each such row; a format with a single %d ignores it.
            text.Print(line.label, DebugStatus.*line.value, DebugStatus.reloadEnemyNum);
        } else {
            text.Print("%s", line.label);
        }
    }
}

static void PrintInformation(CDebugFont& text) {
    static constexpr int kVersion = 17;
    const Vector& hero = CharaMain.GetPosition();
    const auto print = [&text](const char* label, const Vector& v) {
        text.Print("%s %.2f/ %.2f/ %.2f\n", label, v.x, v.y, v.z);
    };
    // The cell is the hero's for camera points too, so lcpos and lcref can lie outside it. Height
    // is left as it is.
    const auto inCell = [&hero](const Vector& v) {
        const auto corner = [](float at) { return kCellSize * static_cast<float>(ToInt((at - 80) / kCellSize) + 1); };
        return Vector{v.x - corner(hero.x), v.y, v.z - corner(hero.z), 1};
    };
    text.Print(" ---Infomation---\n");
    print("gpos", hero);
    print("lpos", inCell(hero));
    print("rot", CharaMain.GetRotation());
    text.Print("CAM\n");
    print("cpos", NowCamera->pos);
    print("cref", NowCamera->ref);
    print("lcpos", inCell(NowCamera->pos));
    print("lcref", inCell(NowCamera->ref));
    text.Print("Angle = %.3f\n", MainCamera.GetAngle());
    text.Print("Dist = %.3f\n", MainCamera.GetDistance());
    text.Print("Height = %.3f\n", MainCamera.GetHeight());
    text.Print("RANDOM MAP CODE = %d\n", NowDngMap->mapCode);
    text.Print("WeaponList Ver 2000/%d\n", kVersion);

    // The panel has no room for another line.
    CDebugFont below{.x = text.x,
                     .y = text.y + text.height,
                     .width = text.width,
                     .height = 16,
                     .textureName = text.textureName,
                     .alpha = text.alpha};
    below.Print("EventID = %d\n", NowEventMan->GetDataNum());
    // Drawn here because this panel is local; drawing text itself is left to the caller.
    below.Draw();
}

// The page wins when both it and the information are switched on. The box enters the packet before
// the text is drawn, so it lies behind.
void DebugInfomationDraw(CDebugFont& text) {
    static constexpr RECT kBox = {32, 80, 256, 224};
    static constexpr spRGBA kColour = {8, 8, 8, 96};
    if (!DebugStatus.menuOn && !DebugStatus.viewInfo) return;
    set2DSpriteC4(GetVif1Packet(), kBox, &kColour, &kColour, &kColour, &kColour);
    if (DebugStatus.menuOn) {
        PrintMenu(text);
    } else {
        PrintInformation(text);
    }
}

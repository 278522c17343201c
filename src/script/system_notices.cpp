/*
 * Loads the message texts of the current language and runs a single notice window on them. The
 * functions for the game's events pick a message number and its inserts and go through
 * SetSystemMes(), which fills the window's slots and the shared number, count, position and button
 * flag. SystemMesStep() then runs the count down and clears the notice, and SystemMesDraw() draws
 * from the same state. LoadSystemMessage() has to come first, because InitSystemMes() hands the
 * window the SystemMes that it has just set.
 */
#include "script/system_notices.h"

#include <cstdio>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "party/item_tables.h"
#include "party/town_pieces.h"

constinit ConstBytes SystemMes;
constinit ClsMes SystemMessage;
constinit int SystemMesNo = -1;
constinit int SystemMesCount = 0;
constinit int SystemMesPosition = 0;
constinit int SystemMesInputKey = 0;

static std::byte mes_data[48000];

static constexpr int kBottom = 8, kWhereItsTextIs = 10;

enum Notice {
    kGotItem = 10,
    kGotAttachment = 20,
    kGotUsable = 30,
    kGotTownPiece = 40,
    kLearned = 50,
    kMoreRoom = 51,
    kFallen = 60,
    kAllFallen = 61,
    kCantTake = 70,
    kBagFull = 72,
    kNoAttachmentRoom = 81,
    kPaused = 90,
};

// Where the names begin in the texts that notices insert.
enum NoticeNames { kMemberNames = 50, kItemNames = 100, kTechniqueNames = 500 };

void InitSystemMes() {
    char name[32];
    std::snprintf(name, sizeof name, "meswin/system_a%s.mes", GetLanguageName());
    int size = 0;
    if (!LoadFile2(name, mes_data, &size, kFileOptional)) LoadFile("meswin/system_ae.bin", mes_data, &size);

    ClsMes& window = SystemMessage;
    window.Preset(1);
    window.frameOn = true;
    window.openStep = 1;
    window.columns = 26;
    window.lines = 1;
    window.verticalCentring = false;
    window.SetBuff(ConstBytes(mes_data).first(static_cast<size_t>(size)));
    window.SetBuff_system(SystemMes);
}

void SetSystemMes(int message, int frames, int position, int waitKey, const int* names, const int* values) {
    for (int i = 0; i < 4; i++) {
        // A negative number is stored as -1, while 0 goes through as a real one. All four slots
        // are written each time, so nothing of the last notice is left in them.
        SystemMessage.systemSlot[i] = names && names[i] >= 0 ? names[i] : -1;
        SystemMessage.valueSlot[i] = values && values[i] >= 0 ? values[i] : -1;
    }
    SystemMessage.MakeMesWin(-1);  // the same notice again can say something else
    SystemMessage.MakeMesWin(message);
    SystemMesNo = message;
    SystemMesCount = frames;
    SystemMesPosition = position;
    SystemMesInputKey = waitKey;
}

void ClearSystemMes() {
    SystemMessage.MakeMesWin(-1);
    SystemMesNo = -1;
    SystemMesCount = 0;
    SystemMesInputKey = 0;
}

int SystemMesCheck() { return SystemMesCount > 0; }

// All its time is over but for the button, or it never had any.
static bool WaitsForButton() { return SystemMesInputKey && (SystemMesCount == 2 || SystemMesCount < 0); }

void SystemMesStep() {
    // The count is tested for 1 before it is lowered: a notice with 3 frames goes to 2, then to 1,
    // and is cleared in the third step. With a button wait it stays at 2 until Cross is down, and
    // is cleared one step after that. A count below 0 is never lowered, so Cross doesn't end such
    // a notice.
    if (SystemMesCount == 1) ClearSystemMes();
    if (SystemMesNo > 0) SystemMessage.Step();
    if (SystemMesCount > 0 && (!WaitsForButton() || GamePad.Down(kPadCross))) SystemMesCount--;
}

void SystemMesDraw() {
    static constexpr int kBelowPause = 262;  // y. All others have an anchor
    if (SystemMesNo <= 0) return;
    // Keeps the middle of the text at x = 320: 10 columns of 20 each, say, are 200 wide and begin
    // at 220.
    SystemMessage.text = {320 - SystemMessage.neededColumns * SystemMessage.charWidth / 2, kBelowPause};
    SystemMessage.anchor = SystemMesPosition;
    SystemMessage.pageCursorOn = WaitsForButton();
    SystemMessage.DrawMesWin();
}

// --- the game's notices

void ItemGetMes(int item, int count, int frames, int waitKey) {
    int name = item + kItemNames;
    // Numbers up to 80, from 81 to 144 and from 145 to 256 have a message each: item 100 gives
    // message 20 with name 200.
    int message = item > 144 ? kGotUsable : item > 80 ? kGotAttachment : kGotItem;
    if (item > 256) {
        message = kGotItem;
        const ComItemInfo* info = GetCommonItemInfo(item);
        // Looked up only if the item has an entry. Otherwise the name stays item + 100, and the
        // notice is still shown.
        if (info) name = GetCommonItemDataSystemMsg(item);
        if (!info) std::printf("item_no: %d  is NULL\n", item);
    }
    SystemMessage.showZero = false;
    SystemMessage.signOn = count >= 0;
    const int names[4] = {name, -1, -1, -1};
    // A negative count goes in as 0, with showZero and the sign off.
    const int values[4] = {count < 0 ? 0 : count, 0, 0, 0};
    SetSystemMes(message, frames, kBottom, waitKey, names, values);
}

static void SetNamedNotice(int message, int name, int frames, int waitKey) {
    const int names[4] = {name, -1, -1, -1};
    SetSystemMes(message, frames, kBottom, waitKey, names);
}

// Member 3 gives name 53. For a number that Within() rejects, the caller's substitute counts: 50
// in DeadMes(), 51 in NotGetAtraMes().
static int NameOfMember(int member, int otherwise) { return kMemberNames + (Within(member, 6) ? member : otherwise); }

void AtraGetMes(int group, int piece, int frames) {
    SetNamedNotice(kGotTownPiece, GetAtraMsgNo(group, piece), frames, 1);
}
void TecGetMes(int technique, int frames) { SetNamedNotice(kLearned, technique + kTechniqueNames, frames, 1); }

void MaxUpMes(int value, int frames) {
    const int values[4] = {value, -1, -1, -1};
    // These two switches stay in the window until they are set again, so this function and
    // ItemGetMes() both set the pair each time.
    SystemMessage.showZero = true;
    SystemMessage.signOn = false;
    SetSystemMes(kMoreRoom, frames, kBottom, 1, nullptr, values);
}

void DeadMes(int member, int frames) { SetNamedNotice(kFallen, NameOfMember(member, 0), frames, 1); }
void AllDeadMes(int frames) { SetSystemMes(kAllFallen, frames, kBottom, 1); }
void NotGetAtraMes(int member, int frames) { SetNamedNotice(kCantTake, NameOfMember(member, 1), frames, 0); }
void DontGetItemMes(int kind) { SetSystemMes(kind == 2 ? kNoAttachmentRoom : kBagFull, 40, kBottom, 1); }
void PausedMes() {
    // Each request puts the count back to 2, and without further ones two steps clear the notice.
    // The button wait must be off here, as it would hold the count at 2.
    if (SystemMesNo <= 0 || SystemMesNo == kPaused) SetSystemMes(kPaused, 2, kWhereItsTextIs, 0);
}

void LoadSystemMessage() {
    SystemMesBuffer.Clear();
    const Bytes room = SystemMesBuffer.Rest();
    char name[32];
    std::snprintf(name, sizeof name, "meswin/system%s.mes", GetLanguageName());
    int size = 0;
    if (!LoadFile2(name, room, &size, kFileOptional)) LoadFile("meswin/systeme.bin", room, &size);
    // The file is read straight into the free room, and only then is its size claimed, rounded up
    // to whole units.
    SystemMesBuffer.Alloc((size + kUnitSize - 1) / kUnitSize);
    SystemMes = room.first(static_cast<size_t>(size));
    InitSystemMes();
}

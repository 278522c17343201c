// The town's own notices, and the picture that menus open over.

#include <algorithm>

#include "core/gamepad.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "party/journey.h"
#include "party/town_pieces.h"
#include "script/system_notices.h"
#include "town/ground/edit_ground.h"
#include "town/hero/player_control.h"
#include "town/town_menus.h"
#include "town/town_world.h"

// Messages of "editsys".
enum TownMessage {
    kHelpBuilding = 100,
    kHelpLeaving = 101,
    kHelpPaused = 102,
    kHelpWalking = 110,
    kHelpPlacing = 120,
    kHelpMoving = 130,
    // The obstacle's number is added, so 3 gives message 143. Values from 10 on would run into the
    // messages about owners.
    kRefusals = 140,  // by PlaceObstacle
    kOwnerIsAway = 150,
    kOwnerIsOut = 151,
    kHelpFishing = 200,
    kHelpFishingBait = 201,
    kBaitLost = 210,
    kCarriedHome = 220,
    kCarriedHomeForMoney = 221,
    kHookEmpty = 211,
    kWaterEmpty = 212,
};

namespace {

struct TownNotice {
    int frames = 0;  // left
    // The time in frames doesn't run down until this is over.
    int delay = 0;   // frames until it shows
};

// Placing and moving take turns without flicker.
struct BuildingHelps {
    int placingLater = 0, movingLater = 0;  // frames
};

struct HelpPlace {
    MesPoint text;
    int anchor;
    int width, height;  // of the frame; 0: as the text needs
};

}  // namespace

static constinit TownNotice notice;
static constinit BuildingHelps helps;
static constinit MesPoint helpText;  // stays for the helps that name no place

// Names may be null, and then the slots keep what they hold. A negative value likewise leaves the
// window's value alone, so a caller can set it beforehand.
static void Show(int message, int frames, int position, const int* names, int value) {
    ClsMes& window = TownWorld.EditSystemMes;
    bool changed = false;
    for (int i = 0; names && i < 4; i++) {
        // All negative names become -1, so two different ones don't count as a change.
        const int name = std::max(names[i], -1);
        changed |= window.systemSlot[i] != name;
        window.systemSlot[i] = name;
    }
    if (value >= 0) window.value = value;
    window.anchor = position;
    // The helps ask for the same message again and again. When only a name has changed, the window
    // is closed first, so that the text is made anew with it.
    if (changed) window.MakeMesWin(-1);
    window.MakeMesWin(message);
    notice.frames = frames;
    notice.delay = 0;
}

static void EdSetHelpMes(int message, int frames, const HelpPlace& place, const int* names = nullptr) {
    ClsMes& window = TownWorld.EditSystemMes;
    std::ranges::fill(window.linePosition, MesPoint{-1, -1});
    // This message needs names, as the first one is measured. A name 100 wide is indented by (187
    // - 100) / 2 = 43; one wider than the column starts at its left edge. The second line begins
    // 191 to the right of the text's place.
    if (message == kHelpPlacing) {
        static constexpr int kColumn = 187;  // the name stands in its middle, also with the longest of the player's
        const int indent = std::max(0, kColumn - window.GetMesWidth_system(names[0])) / 2;
        window.linePosition[0] = {place.text.x + indent, place.text.y};
        window.linePosition[1] = {place.text.x + kColumn + 4, place.text.y};
    }
    window.text = helpText = place.text;
    window.fixedFrameWidth = place.width;
    window.fixedFrameHeight = place.height;
    Show(message, frames, place.anchor, names, -1);
}

static void CloseNotice() {
    TownWorld.EditSystemMes.MakeMesWin(-1);
    notice = {};
}

void EdClearSystemMes() {
    ClearSystemMes();
    CloseNotice();
}

// Tells only of the whole game's notices. The town's own don't count, so they don't lock the keys.
int EdSystemMesCheck() { return SystemMesCheck(); }

void EdSystemMesStep() {
    // The whole game's notices wait here as well, and EdSystemMesDraw() hides them for as long.
    if (notice.delay > 0) {
        notice.delay--;
        return;
    }
    SystemMesStep();
    // A help asked for with 2 frames has 1 left after the first step. The next step closes it,
    // unless it has been asked for again in between.
    if (notice.frames == 1) CloseNotice();
    TownWorld.EditSystemMes.Step();
    if (notice.frames > 0) notice.frames--;
}

void EdSystemMesDraw() {
    if (notice.delay > 0) return;
    SystemMesDraw();
    if (notice.frames <= 0) return;
    ClsMes& window = TownWorld.EditSystemMes;
    TexManager.ReloadTexture(GetVif1Packet(), window.textureBlock);
    setbilinear(0);
    window.DrawMesWin();
}

// --- Helps

static constexpr int kAsked = 2;  // frames: they are asked for anew in each one

void EdEditMainHelpMes(int walk) {
    // Half of a line of 40 letters to the left of the middle: with letters 12 wide, x is 80.
    const int x = 320 - 20 * TownWorld.EditSystemMes.charWidth;
    EdSetHelpMes(walk ? kHelpLeaving : kHelpBuilding, kAsked, {{x, 380}, -1, 0, 0});
}

void EdWalkToEditMes(int wait) {
    EdSetHelpMes(kHelpWalking, 120, {{40, 380}, -1, 0, 0});
    // Must follow the call above, which sets the delay to 0.
    notice.delay = wait;
}

// Below the sign, in the middle. A notice that is there already stays.
void EdPausedMes() {
    static constexpr int kLetters = 8, kBelowSign = 262;  // the text's, with its key
    // More than 2 frames left means a notice with a time of its own, not a help that is renewed in
    // each frame.
    if (notice.frames > kAsked) return;
    const int x = 320 - kLetters * TownWorld.EditSystemMes.charWidth / 2;
    EdSetHelpMes(kHelpPaused, kAsked, {{x, kBelowSign}, -1, 0, 0});
}

void EdCarriedHomeMes(int lostMoney) {
    static constexpr int kFrames = 300;
    // Set beforehand, because EdSetHelpMes() passes -1 and so leaves it untouched.
    TownWorld.EditSystemMes.value = lostMoney;
    EdSetHelpMes(lostMoney > 0 ? kCarriedHomeForMoney : kCarriedHome, kFrames, {{40, 380}, -1, 0, 0});
}

void EdEditBuildHelpMes(int kind) {
    if (kind < 0) return;
    // After the moving help, the first call only counts down and the second shows this one. The
    // old help has frames left for that one call, so no gap appears.
    if (helps.placingLater > 0) {
        helps.placingLater--;
        return;
    }
    const int names[4] = {GetAtraMsgNo(MapNo, kind), -1, -1, -1};
    EdSetHelpMes(kHelpPlacing, kAsked, {{40, 380}, -1, 560, 50}, names);
    helps.placingLater = 0;
    helps.movingLater = 1;
}

void EdEditRefusalMes(const PlaceCheck& check) {
    const CMapParts* const other = check.slot < 0 ? nullptr : &TownWorld.pEditGround->parts[check.slot];
    // Without another part in the way the slot is negative, and the message gets no name.
    const int names[4] = {other ? GetAtraMsgNo(MapNo, other->catalogue_kind) : -1, -1, -1, -1};
    EdSetHelpMes(kRefusals + int{check.obstacle}, kAsked, {{40, 380}, -1, 0, 0}, names);
}

void EdEditMoveHelpMes() {
    if (helps.movingLater > 0) {
        helps.movingLater--;
        return;
    }
    EdSetHelpMes(kHelpMoving, kAsked, {{230, 380}, -1, 0, 0});
    helps.movingLater = 0;
    helps.placingLater = 1;
}

void EdLockedDoorMes(int kind) {
    static constexpr int kFrames = 180;
    const EDITPARTS_INFO& house = *EditPartsInfo.GetPartsInfo(kind);
    const EDITPARTS_INFO::Element* owner = nullptr;  // one who hasn't come back yet, if there is any
    for (const EDITPARTS_INFO::Element& element : house.elem) {
        // Takes the first person, then changes to another only if the one chosen is done and the
        // other isn't. With A done, B and C not, it is B; if all are done, it stays A and the
        // message is that the owner is out.
        if (element.id >= kFirstPerson && (!owner || (owner->done && !element.done))) owner = &element;
    }
    // A house without a person among its elements gives no message.
    if (!owner) return;
    const int names[4] = {GetAtraMsgNo(MapNo, kFirstChip + owner->id), -1, -1, -1};
    EdSetHelpMes(owner->done ? kOwnerIsOut : kOwnerIsAway, kFrames, {{40, 380}, 8, 0, 0}, names);
}

void EdFishingWalkHelpMes(int bait) {
    // Bait 3 becomes name 103. Without bait this entry is negative or meaningless, and the message
    // without a name is used.
    const int names[4] = {bait + 100, -1, -1, -1};
    const HelpPlace place{helpText, 9, 0, 0};
    if (bait < 0) return EdSetHelpMes(kHelpFishing, kAsked, place);
    EdSetHelpMes(kHelpFishingBait, kAsked, place, names);
}

void EdFishingLostEsaMes() { EdSetHelpMes(kBaitLost, 180, {helpText, 8, 0, 0}); }
void EdFishingEmptyHookMes() { EdSetHelpMes(kHookEmpty, 240, {helpText, 8, 0, 0}); }
void EdFishingEmptyWaterMes() { EdSetHelpMes(kWaterEmpty, 240, {helpText, 8, 0, 0}); }

// --- The picture behind a menu

namespace {

struct FrameImage {
    CTexture target;
    bool wanted = false;
};

}  // namespace

static constinit FrameImage frameImage;

void EdSaveFrameImageInit() { frameImage = {}; }
// Keeps its own copy of the texture's description until the task runs. A second request before
// that replaces the first.
void EdSaveFrameImage(const CTexture& target) { frameImage = {target, true}; }
void EdSaveFrameImageTask() {
    if (!frameImage.wanted) return;
    MGMoveFrameBuffImage(&frameImage.target.tex0, 0, 0, 0);
    // Cleared after the copy, so each request moves the picture once.
    frameImage = {};
}

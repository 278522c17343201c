/*
 * Runs the mode in which the player arranges a town's parts: a cursor moves over the ground, and
 * the keys place, lift, turn or remove what lies under it. Building holds the state of the mode,
 * and EditMenuStatus.cursor says what the cursor does at present. In a frame of EditMode() the
 * cursor, camera and turning come first, then the part under the cursor is looked up, and only
 * then do the keys act on it. Name and help text come last, because they tell the outcome.
 */
#include <cmath>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "party/town_pieces.h"
#include "party/town_rows.h"
#include "sound/effects.h"
#include "town/ground/edit_ground.h"
#include "town/hero/player_control.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_services.h"
#include "town/town_setup.h"

constinit TOWN_BUILDING Building;

// Both states are cleared whole before the mode begins, so neither a part in hand nor a refusal is
// left from an earlier visit. The first name waits kNameDelay frames.
void StartBuilding(const Vector& at) {
    Building = {};
    Building.start = Building.cursor = Building.shown = Building.parts = at;
    Building.startParts = TownWorld.pEditGround->GetParts(at);
    Building.DrawPartsNameCount = TOWN_BUILDING::kNameDelay;
    EditMenuStatus = {};
}

// The hand is emptied first, so only kPlace leaves with a part in it. A completed part fades out
// to an event of its own, numbered from kWholeEvent upwards.
void TakeBuildingChoice() {
    Building.NowSelectParts = -1;
    Building.refusalFrames = 0;
    if (EditMenuStatus.cursor == EDIT_MENU_STATUS::kPlace) Building.NowSelectParts = EditMenuStatus.parts;
    if (EditMenuStatus.cursor == EDIT_MENU_STATUS::kComplete)
        FadeOutToEvent(kWholeEvent + EditMenuStatus.completed, kFadeForPart);
}

// --- The cursor

static const CEditArea* AreaAt(const Vector& pos) {
    // A negative code means no area. Callers take the null for ground without cells, where the
    // cursor moves freely.
    const int code = TownWorld.pEditGround->GetAreaCode(pos);
    return code < 0 ? nullptr : TownWorld.pEditGround->area[code];
}

// By cells where one can build, and fast in between.
static void MoveCursor() {
    const CEditArea* const area = AreaAt(Building.cursor);
    float x = EdGetLXf(kKeysBuild), y = EdGetLYf(kKeysBuild);
    float angle = TownWorld.EditCamera.GetAngleH();
    if (area) {
        const float unit = area->GetUnitSize();
        // Along the rows, however the camera has been turned: slantwise, every other cell would be out of reach.
        angle = std::round(angle / (kPi / 2)) * (kPi / 2);
        // A pressed direction replaces the stick's value by exactly one cell. What the stick adds
        // within a cell is lost again when the cursor is centred below.
        if (EdPadDown(kPadUp, kKeysBuild)) y = -unit;
        if (EdPadDown(kPadDown, kKeysBuild)) y = unit;
        if (EdPadDown(kPadRight, kKeysBuild)) x = unit;
        if (EdPadDown(kPadLeft, kKeysBuild)) x = -unit;
    }
    // Turns the step from the camera's view into the world. At angle 0, up (y = -unit) moves by
    // -unit along z; at a quarter turn the same key moves by -unit along x.
    Vector move{x * std::cos(angle) + y * std::sin(angle), 0, y * std::cos(angle) - x * std::sin(angle), 0};
    const Vector& cursor = Building.cursor;
    if (area) {
        // From within an area only steps that end in an area count, be it the same or another.
        // Otherwise the whole step is dropped, also when just one of its two directions leads out.
        if (!AreaAt({cursor.x + move.x, cursor.y, cursor.z + move.z, 1})) move = {};
    } else {
        Lanes(move) *= GetTownRow(MapNo).cursorSpeed;
    }
    LimitEditCursorPos(Building.cursor, move);
    // A moved cursor shows names without delay and ends a refusal early, since that spoke of the
    // former place.
    if (move.x != 0 || move.z != 0) Building.DrawPartsNameCount = Building.refusalFrames = 0;

    // Looked up anew, because the step may have led from free ground into an area.
    const CEditArea* const under = AreaAt(Building.cursor);
    if (!under) return;
    const float half = under->GetUnitSize() / 2;
    const Vector corner = under->GetGrid(Building.cursor);
    // GetGrid() gives the cell's corner, half a cell more its middle: with cells of 40, a corner
    // at 80 puts the cursor at 100. The height is the corner's.
    Building.cursor = {corner.x + half, corner.y, corner.z + half, 1};
}

static void WatchCursor() {
    CCameraFollow& camera = TownWorld.EditCamera;
    MoveCamera(camera);
    // Set in every frame after MoveCamera(), so the town's own distance and height hold whatever
    // that did.
    camera.SetDistance(GetTownRow(MapNo).buildDistance);
    camera.SetHeight(GetTownRow(MapNo).buildHeight);
}

// A quarter turn at a time: the next one begins when the part has come round.
static void TurnParts() {
    static constexpr float kTurn = 0.1f;
    float target = static_cast<float>(Building.NowSelectAngle) * kPi / 2;
    // Keys count only while the part stands exactly at its target; presses during a turn are
    // dropped, not saved up.
    if (Building.NowCursorRotY == target) {
        int& angle = Building.NowSelectAngle;
        if (EdPadDown(kPadR2, kKeysBuild)) angle--;
        if (EdPadDown(kPadL2, kKeysBuild)) angle++;
        // Quarter turns stay within -1 to 2. A step from 2 gives 3, which becomes -1, the same
        // direction; a step down from -1 becomes 2.
        if (angle > 2) angle = -1;
        if (angle < -1) angle = 2;
        target = static_cast<float>(angle) * kPi / 2;
    }
    Building.NowCursorRotY = AngleInterpolate(Building.NowCursorRotY, target, kTurn, kBySteps);
}

// --- Building

static void TellWhyNot(const PlaceCheck& why) {
    static constexpr int kFrames = 180;
    // ShowHelp() tells the reason and counts the frames down. Moving the cursor, placing a part or
    // a new choice in the menu ends it sooner.
    Building.refusal = why;
    Building.refusalFrames = kFrames;
    SndSePlay(kSoundCancel, -1, 0);
}

static void PlaceParts() {
    CEditGround& ground = *TownWorld.pEditGround;
    // While the ground reports an effect, such as that of the part placed before, the key does
    // nothing.
    if (!EdPadDown(kPadCross, kKeysBuild) || ground.CheckEffect()) return;
    // Asked before anything changes: after a refusal the part is still in hand and the ground is
    // as it was.
    const PlaceCheck check = ground.CheckPlace(Building.NowSelectParts, Building.cursor, Building.NowSelectAngle);
    if (check.obstacle) return TellWhyNot(check);
    const int slot = ground.SetMapParts(Building.NowSelectParts, Building.cursor, Building.NowSelectAngle);
    Building.refusalFrames = 0;
    ground.SetBuildEffect(slot);
    SndSePlay(GetTownRow(MapNo).placingSound, -1, 0);

    const EDITPARTS_INFO* const info = EditPartsInfo.GetPartsInfo(Building.NowSelectParts);
    // Compared after SetMapParts(). With a count of 3, the part is the last once placed is 3; a
    // count of 0 sets no limit here.
    const bool last = info && info->count > 0 && info->placed >= info->count;
    // A part from the menu stays in hand for the next copy until the last one is placed. A lifted
    // part is a single one, so the hand is empty at once.
    if (EditMenuStatus.cursor != EDIT_MENU_STATUS::kCarry && !last) return;
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kPickUp;
    Building.NowSelectParts = -1;
    Building.NowSelectAngle = 0;
}

// Undoes a lifting: the part returns to the place and angle it was taken from, however it was
// moved or turned since. Without a lifted part nothing happens, so a part chosen from the menu is
// not set down by this.
void PutBackParts() {
    if (EditMenuStatus.cursor != EDIT_MENU_STATUS::kCarry) return;
    TownWorld.pEditGround->SetMapParts(EditMenuStatus.parts, Building.liftedFrom, Building.liftedAngle);
    SndSePlay(GetTownRow(MapNo).placingSound, -1, 0);
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kPickUp;
    Building.NowSelectParts = -1;
    Building.NowSelectAngle = 0;
}

static void PickUpParts() {
    CEditGround& ground = *TownWorld.pEditGround;
    int kind = -1, angle = 0;
    // Removing and lifting share one check, made before either of them touches the ground.
    if (EdPadDown(kPadSquare | kPadCross, kKeysBuild)) {
        if (const PlaceCheck check = ground.CheckRemoval(Building.cursor); check.obstacle) return TellWhyNot(check);
    }
    if (EdPadDown(kPadSquare, kKeysBuild)) {
        if (ground.DeleteMapParts(&kind, &angle, Building.cursor) >= 0) EdSePlay(kSoundPartsRemoved);
        // Asked again, because the old pointer meant the part just removed, and the name shown
        // later in this frame is read through it.
        Building.NowFocusParts = ground.GetParts(Building.cursor);
    }
    ground.SetFocusParts(Building.cursor);
    if (!EdPadDown(kPadCross, kKeysBuild)) return;
    // By the cell that he points at: in a yard's middle stands somebody's house.
    const Vector at = Building.NowFocusParts ? Building.NowFocusParts->GetPosition() : Building.cursor;
    // The part's position had to be read before this call, which takes the part off the ground. A
    // negative result means nothing was lifted, and the state stays as it is.
    if (ground.DeleteMapParts(&kind, &angle, Building.cursor) < 0) return;
    Building.shown = at;
    // The height is taken at the cell pointed at, before the cursor jumps to the part's middle in
    // the next lines.
    Building.parts = {at.x, ground.GetAlt(Building.cursor), at.z, 1};
    Building.cursor.x = at.x;
    Building.cursor.z = at.z;
    Building.NowFocusParts = nullptr;
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kCarry;
    EditMenuStatus.parts = Building.NowSelectParts = kind;
    Building.NowSelectAngle = Building.liftedAngle = angle;
    // The shown angle is set directly, or TurnParts() would first swing the part round from the
    // angle of the one before.
    Building.NowCursorRotY = static_cast<float>(angle) * kPi / 2;
    // Only now, with the cursor on the part's middle: PutBackParts() sets the part down at this
    // very place.
    Building.liftedFrom = Building.cursor;
}

static void DevelopmentKeys() {
    CEditGround& ground = *TownWorld.pEditGround;
    int& kind = Building.NowSelectParts;
    // The kind in hand is changed without the menu, between -1 for none and the last kind. As this
    // follows placing, a new kind can be placed from the next frame on.
    if (DevelopmentKey(kPadL3) && kind < kPartKinds - 1) kind++;
    if (DevelopmentKey(kPadR3) && kind > -1) kind--;
    if (PressedOnPurpose(kPadCross)) ground.Clear();
    if (GamePad.Down2(kPadCircle)) ground.Save();
    if (PressedOnPurpose(kPadTriangle)) BuildLayoutOfTown();
}

// --- What is said about it

static void NameFocusedParts() {
    ClsMes& window = TownWorld.EditNameMes;
    // -1 says that no name is shown; otherwise it holds the columns that the name needs.
    Building.PartsNameNum = -1;
    if (Building.NowFocusParts) {
        window.systemSlot[0] = GetAtraMsgNo(MapNo, Building.NowFocusParts->catalogue_kind);
        // A change of focus is told by comparing with the part of the frame before, so the window
        // of the old name goes even if the new one opens at once.
        if (Building.NowFocusParts != Building.OldFocusParts) window.MakeMesWin(-1);
        if (Building.DrawPartsNameCount <= 0) {
            window.MakeMesWin(1);
            Building.PartsNameNum = window.neededColumns;
        }
    } else {
        window.MakeMesWin(-1);
    }
    // Counts on without a part in focus, too. From 2, two frames pass in silence and the third
    // shows the name.
    if (Building.DrawPartsNameCount > 0) Building.DrawPartsNameCount--;
}

// Looked for once at each place: while nothing is built, nothing changes.
static int CanWalkFromHere() {
    if (Building.askedAt != Building.cursor) {
        // Only the answer is wanted here; the place found is dropped.
        Vector place;
        Building.askedAt = Building.cursor;
        Building.canWalk = CheckEditToWalk(Building.cursor, place);
    }
    return Building.canWalk;
}

// Nothing in hand, and nothing to lift.
static bool IsIdle() {
    const int does = EditMenuStatus.cursor;
    return does == EDIT_MENU_STATUS::kFree || (does == EDIT_MENU_STATUS::kPickUp && !Building.NowFocusParts);
}

static void ShowHelp() {
    if (IsIdle()) return EdEditMainHelpMes(CanWalkFromHere());
    // With something in hand or in focus the town may change, so the remembered answer is dropped
    // and asked for anew when idle again.
    Building.askedAt = {};
    // A refusal takes the place of the usual help until its frames are used up.
    if (Building.refusalFrames > 0) {
        Building.refusalFrames--;
        return EdEditRefusalMes(Building.refusal);
    }
    switch (EditMenuStatus.cursor) {
        case EDIT_MENU_STATUS::kPlace:
        case EDIT_MENU_STATUS::kCarry: EdEditBuildHelpMes(Building.NowSelectParts); break;
        case EDIT_MENU_STATUS::kPickUp: EdEditMoveHelpMes(); break;
        default: break;
    }
}

static void MoveEditCursor() {
    CEditGround& ground = *TownWorld.pEditGround;
    MoveCursor();
    WatchCursor();
    TurnParts();
    // Kept before the new lookup, so that NameFocusedParts() can see a change.
    Building.OldFocusParts = Building.NowFocusParts;
    Building.NowFocusParts = ground.GetParts(Building.cursor);
    switch (EditMenuStatus.cursor) {
        case EDIT_MENU_STATUS::kPlace:
        case EDIT_MENU_STATUS::kCarry: PlaceParts(); break;
        case EDIT_MENU_STATUS::kPickUp: PickUpParts(); break;
        default: break;
    }
    DevelopmentKeys();
    // Comes after building, which can change the height of the ground. The cursor is only raised
    // here, not lowered.
    if (AreaAt(Building.cursor)) Building.cursor.y = std::max(Building.cursor.y, ground.GetAlt(Building.cursor));
    NameFocusedParts();
    TownWorld.EditCamera.FollowOn();
    // The camera gets its target last, when the cursor's place for this frame is settled.
    TownWorld.EditCamera.SetFollow(Building.cursor.x, Building.cursor.y, Building.cursor.z);
    ShowHelp();
}

// A frame of building. The objects on the parts are switched last, when this frame's changes to
// the town are done.
void EditMode() {
    CEditGround& ground = *TownWorld.pEditGround;
    ground.EffectTask();
    ground.MakePartsBox();
    MoveEditCursor();
    EditPartsObjectOnOff();
}

// Empties the saved records of the towns that can be taken away and leaves the others alone. It
// works on the record, not on the ground now loaded.
void EdDeleteE05RoboParts() {
    for (int town = 0; town < kTowns; town++) {
        if (!GetTownRow(town).canBeTakenAway) continue;
        SV_TOWN& record = *SaveData->GetGrdData(town);
        for (SV_EDITPARTS_INFO& parts : record.parts) parts.enabled = parts.placed = parts.count = 0;
        std::fill_n(SaveData->GetElemData(town), CSaveData::kChips, int16_t{-1});
        // Kinds count from 0, so an empty place needs -1.
        for (SV_PLACED_PARTS& placed : record.placed) placed.kind = -1;
        // What still lies below would begin the town anew.
        for (auto& piece : Party().piece[town]) piece.left = 0;
    }
}

/*
 * Runs the weapon screen, one call of WeaponMenuSelect() a frame after InitWeaponSelect() has set
 * it up. Two values in WepMenu steer it: phase says what goes on (entering, running, a refusal, a
 * scene, letting go), and while it runs, page says whose keys are read. The weapons themselves lie
 * in the game's status and are altered there in place. Levels, keepsakes and new forms are asked
 * for first, then a scene starts, and the weapon changes in the middle of it. The messages are
 * chosen last, from the phase and page that the keys have left.
 */
#include "screens/weapons/weapon_screen.h"

#include <algorithm>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/weapons/weapon_models.h"
#include "screens/weapons/weapon_scenes.h"
#include "screens/weapons/weapon_screen_local.h"
#include "screens/weapons/weapon_window.h"

constinit WEP_MENU WepMenu;

static constexpr int kSoundTakesWeapon = 23;

// The values are message numbers: Refuse() keeps one and ShowQuestion() shows it.
enum Refusal {
    kHasNoneOfThat = 161,
    kNoRoomForKeepsake = 162,
    kNotInParty = 163,
    kFirstToolStays = 170,
    kHasFittings = 168,
    kHighestLevel = 169,
    kHasToBurn = 171,
    kCursed = 411,
    kNotOnThisFloor = 412,
    kSleeps = 413,
};

// A reference into the status, found anew by member and slot. One taken before the cursor moves
// still means the old weapon.
WEAPON_HAVE& WEP_MENU::Weapon() const { return InGameMenu.status->weapon[member][slot]; }

// The page alone won't do, since WepMenu keeps it when another screen is open.
int WeaponScreenShowsBuildUp() { return InGameMenu.command == kCommandWeapons && WepMenu.page == WEP_MENU::kTargets; }

static void GoTo(WEP_MENU::Phase phase) {
    WepMenu.phase = phase;
    // Phases that last a time count from here. The counter rises before StepPhase(), so a new
    // phase first sees 1.
    WepMenu.counter = 0;
}

static void OpenPage(WEP_MENU::Page page, int index) {
    WepMenu.page = page;
    WepMenu.index = index;
}

// Page and index stay as they are, so a key press after the refusal leads back to the same place.
static void Refuse(int message) {
    WepMenu.message = message;
    GoTo(WEP_MENU::kRefuses);
    ComMenuSePlay(kSoundCancel);
}

// --- opening and closing

// Where the row stands when it doesn't glide.
static void PlaceRow() {
    // The row moves against the slot: at slot 2 it stands two pitches to the left, which keeps the
    // chosen weapon in the middle.
    WepMenu.rowX = static_cast<float>(WEP_MENU::kRowMiddle - WEP_MENU::kRowPitch * WepMenu.slot);
    WepMenu.markerX = static_cast<float>(-WEP_MENU::kModelPitch * WepMenu.slot);
}

static void ShowMember(int member) {
    WEP_MENU& menu = WepMenu;
    CDngStatusData& status = *InGameMenu.status;
    menu.member = member;
    for (int slot = 0; slot < WEP_MENU::kSlots; slot++) {
        WEAPON_HAVE& weapon = status.weapon[member][slot];
        // A slot without a valid number is set up as empty, so that what follows finds no stray
        // values in it.
        if (!IsWeaponNumber(weapon.number)) InitHaveWep(&weapon);
    }
    // The cursor starts on the weapon in hand, or on the first slot if the status has none that is
    // valid.
    menu.slot = Within(status.equipped[member], WEP_MENU::kSlots) ? status.equipped[member] : 0;
    menu.models = WEP_MENU::kLoading;
    // Half a turn is the end of the swing, so nothing swings yet.
    menu.swing = kPi;
    PlaceRow();
    StartReadWepMDS(InGameMenu.buffer, member);
}

void InitWeaponSelect(int member) {
    // Everything goes back to its defaults before ShowMember() fills in the member.
    WepMenu = WEP_MENU();
    InitPersonalBoardMode(&WepMenu.board, PERSONAL_BOARD::kOnePage, PERSONAL_BOARD::kAttachments);
    ShowMember(Within(member, kMembers) ? member : 0);
    MenuMes.InitData();
    const int width = GetMenuCommonFontW(GetMenuLangFlag());
    CommonMenuMes3.Preset(1);
    AtoraNameMes.Preset(4);
    CommonMenuMes3.charWidth = AtoraNameMes.charWidth = width;
    AtoraNameMes.showZero = false;
    CommonMenuMes2.signOn = true;
    for (ClsMes* window : {&CommonMenuMes1, &CommonMenuMes3, &AtoraNameMes}) {
        window->MakeMesWin(-1);
        std::ranges::fill(window->systemSlot, -1);
    }
}

static void ExitWeaponMenuSelect() {
    // One block held the weapons' models, the other the scenes.
    MenuTextureDelete({InGameMenu.block.extra, InGameMenu.block.manual});
    BackToIcons();
}

// Builds the models once the read has ended, then counts four frames until they are ready. Keys
// wait only for the loading, not for these four frames.
static void StepModels() {
    constexpr int kSettleFrames = 4;
    WEP_MENU& menu = WepMenu;
    if (menu.models == WEP_MENU::kLoading && !ReadBGSync()) {
        EnterWeaponModel(menu.member, InGameMenu.block.extra);
        menu.models = WEP_MENU::kSettling;
        menu.settled = 0;
    } else if (menu.models == WEP_MENU::kSettling && ++menu.settled >= kSettleFrames) {
        menu.models = WEP_MENU::kReady;
    }
}

// --- the row of weapons

static void ChangeMember(int by) {
    WEP_MENU& menu = WepMenu;
    // Adding kMembers keeps the sum from going below 0: from member 0, one back is the last.
    const int next = (menu.member + by + kMembers) % kMembers;
    // The portraits slide on from where they are, but not all the way from the last to the first.
    menu.faceX = std::abs(next - menu.member) == 1 ? menu.faceX + static_cast<float>(110 * by) : 0;
    ShowMember(next);
    ComMenuSePlay(kSoundCursor);
}

// The cursor moves first, so a cross in the same frame goes to the new slot. Circle comes before
// cross, and both before a change of member.
static void ListKeys() {
    WEP_MENU& menu = WepMenu;
    if (DebugMode) ImproveWeapon(menu.Weapon());
    const int before = menu.slot;
    if (GamePad.Down(kPadLeft)) menu.slot = std::max(menu.slot - 1, 0);
    if (GamePad.Down(kPadRight)) menu.slot = std::min(menu.slot + 1, WEP_MENU::kSlots - 1);
    // At either end of the row nothing moves and nothing sounds.
    if (menu.slot != before) ComMenuSePlay(kSoundCursor);
    if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        ScreenLeaves();
        GoTo(WEP_MENU::kLeaves);
    } else if (GamePad.Down(kPadCross)) {
        // The cursor may stand on an empty slot, but no commands open for it.
        const bool empty = !IsWeaponNumber(menu.Weapon().number);
        ComMenuSePlay(empty ? kSoundCancel : kSoundDecide);
        if (!empty) OpenPage(WEP_MENU::kCommands, WEP_MENU::kUse);
    } else if (GamePad.Down(kPadR1 | kPadR2)) {
        ChangeMember(1);
    } else if (GamePad.Down(kPadL1 | kPadL2)) {
        ChangeMember(-1);
    }
}

// --- commands

bool CanBecomeNow(const WEAPON_HAVE& weapon) {
    // Filled in by the call below; ready counts what TargetKeys() could go on with, and fittings
    // would make it refuse.
    int ready = 0;
    WeaponStatusBuildUp(&weapon, ready);
    return ready > 0 && GetNowWeaponAttachNum(&weapon) == 0;
}

// One bit for each command that the weapon offers, at the command's own number. A bit only puts it
// on the list: Command() may still refuse it, for instance at the highest level.
int NowWeaponStatusValue(const WEAPON_HAVE& weapon) {
    int commands = 1 << WEP_MENU::kUse | 1 << WEP_MENU::kFit | 1 << WEP_MENU::kChooseElement | 1 << WEP_MENU::kMend;
    const bool learned = weapon.experience >= GetWeaponMaxExp(&weapon);
    // Either full experience or an item that stands in for it will do. QuestionKeys() makes the
    // same comparison to know whether the item is used up.
    if (learned || GetNowItemNum(ThingFor(ThingRole::raises_level), &InGameMenu.status->pack) > 0)
        commands |= 1 << WEP_MENU::kLevelUp;
    if (WeaponStatusBreakEnable(&weapon)) commands |= 1 << WEP_MENU::kBreak;
    if (!IsNotBuildUpWeapon(weapon.number)) commands |= 1 << WEP_MENU::kBecome;
    return commands;
}

// The first reason that applies is the one told. Nothing is written until all three have been
// passed.
static void TakeInHand() {
    WEP_MENU& menu = WepMenu;
    CDngStatusData& status = *InGameMenu.status;
    if (status.statusError[menu.member] & kErrorCurse) return Refuse(kCursed);
    if (InGameMenu.host == kMenuInDungeon && status.zone == kOblivion) return Refuse(kNotOnThisFloor);
    if (menu.member >= status.partySize) return Refuse(kNotInParty);
    status.equipped[menu.member] = static_cast<int8_t>(menu.slot);
    // From 0 the swing runs to half a turn, which ends the phase.
    menu.swing = 0;
    GoTo(WEP_MENU::kSwings);
    ComMenuSePlay(kSoundTakesWeapon);
}

static void StartScene(WEP_MENU::Command command) {
    WEP_MENU& menu = WepMenu;
    WEAPON_HAVE* weapon = &menu.Weapon();
    // The memory behind the weapons' models, so that these can stay while the scene is read.
    const Bytes buffer = WepMenuEffectBuffer();
    const int block = InGameMenu.block.manual;
    switch (command) {
        case WEP_MENU::kLevelUp: MenuWepLevelUp.SetLevelUpValue(weapon, buffer, block); break;
        case WEP_MENU::kBreak: MenuWepLevelUp.SetStatusBreak(weapon, buffer, block); break;
        case WEP_MENU::kBecome: MenuWepLevelUp.SetBuildUp(menu.target, buffer, block); break;
        default: MenuWepLevelUp.WepRecover(weapon, buffer, block); break;
    }
    // ChangeWeapon() goes by this when the scene asks for the change.
    menu.command = command;
    GoTo(WEP_MENU::kScene);
}

// Here the weapon is mended at once, before its scene, so ChangeWeapon() has nothing to do for it.
// The item goes only after it has worked; with none in the pack ItemUseFunc() isn't called at all.
static void Mend() {
    WEP_MENU& menu = WepMenu;
    CDngStatusData* status = InGameMenu.status;
    const int wax = ThingFor(ThingRole::mends);
    const bool has = GetNowItemNum(wax, &status->pack) > 0;
    if (!has || ItemUseFunc(status, wax, menu.member, kUseOnWeaponInItsMenu, &menu.Weapon()) != kWeaponMended) {
        return ComMenuSePlay(kSoundCancel);
    }
    DeleteItemAfterUseItem(wax, &status->pack);
    ComMenuSePlay(kSoundMends);
    StartScene(WEP_MENU::kMend);
}

static void Command(int command) {
    WEP_MENU& menu = WepMenu;
    const WEAPON_HAVE& weapon = menu.Weapon();
    const auto open = [](WEP_MENU::Page page, int index) {
        OpenPage(page, index);
        ComMenuSePlay(kSoundDecide);
    };
    switch (command) {
        case WEP_MENU::kUse: return TakeInHand();
        case WEP_MENU::kFit: return OpenFitting();
        case WEP_MENU::kChooseElement:
            // Also an index into the list of elements, so a value outside it becomes 0.
            menu.element = Within(weapon.mainElement, kElements) ? weapon.mainElement : 0;
            menu.tab = WEP_MENU::kElementTab;
            return open(WEP_MENU::kElementPage, 0);
        case WEP_MENU::kMend: return Mend();
        case WEP_MENU::kLevelUp:
            if (weapon.number == GetDefaultWeaponNo(menu.member)) return Refuse(kFirstToolStays);
            if (IsAsleep(weapon.number)) return Refuse(kSleeps);
            if (weapon.level >= kMostLevel) return Refuse(kHighestLevel);
            // Index 1 is "no" in Answer(), so a hasty second cross gives up nothing.
            return open(WEP_MENU::kAsksLevel, 1);
        case WEP_MENU::kBreak: {
            const auto* attach = InGameMenu.status->attach;
            const int most = PersonalRetMax(PERSONAL_BOARD::kAttachments);
            // Only the places that a member's board can have are looked at. One that is empty or
            // holds something below kFirstAttachment is enough.
            const bool full =
                std::all_of(attach, attach + most, [](const ATTACH_LIST& a) { return a.number >= kFirstAttachment; });
            return full ? Refuse(kNoRoomForKeepsake) : open(WEP_MENU::kAsksKeepsake, 1);
        }
        default: return open(WEP_MENU::kTargets, 0);
    }
}

static void CommandKeys() {
    WEP_MENU& menu = WepMenu;
    const int commands = NowWeaponStatusValue(menu.Weapon());
    // Up goes round the long way, which avoids negative numbers: with 7 commands, 0 + 6 is the
    // last and 3 + 6 gives 2.
    const int turn = GamePad.Down(kPadDown) ? 1 : GamePad.Down(kPadUp) ? WEP_MENU::kCommandCount - 1 : 0;
    if (turn) {
        do {
            menu.index = (menu.index + turn) % WEP_MENU::kCommandCount;
        } while (!(commands & 1 << menu.index));
        ComMenuSePlay(kSoundCursor);
    } else if (GamePad.Down(kPadRight) && menu.index == WEP_MENU::kUse) {
        GoTo(WEP_MENU::kCanLetGo);
        ComMenuSePlay(kSoundCursor);
    } else if (GamePad.Down(kPadCross)) {
        Command(menu.index);
    } else if (GamePad.Down(kPadCircle)) {
        OpenPage(WEP_MENU::kList, 0);
        ComMenuSePlay(kSoundCancel);
    }
}

// The check gets both the weapon and the values worked out from it, and its answer picks the sound
// or the refusal.
void ChooseWeaponElement(int element) {
    WEAPON_HAVE& weapon = WepMenu.Weapon();
    WEAPON_HAVE effective;
    WeaponAllValueSet(&weapon, &effective, 0);
    switch (WeaponMenuCheckEnableSetElem(&weapon, &effective, element)) {
        case kElementChosen: return ComMenuSePlay(kSoundDecide);
        case kElementNotThere: return Refuse(kHasNoneOfThat);
        case kElementMustStay: return Refuse(kHasToBurn);
    }
}

static void ElementKeys() {
    WEP_MENU& menu = WepMenu;
    // The shoulder keys do nothing on this page but sound, and they keep the frame's other keys
    // from being read.
    if (GamePad.Down(kPadL1 | kPadL2 | kPadR1 | kPadR2)) return ComMenuSePlay(kSoundCancel);
    const int before = menu.element;
    menu.element = std::clamp(menu.element + GamePad.Down(kPadDown) - GamePad.Down(kPadUp), 0, kElements - 1);
    if (menu.element != before) ComMenuSePlay(kSoundCursor);
    if (GamePad.Down(kPadCross)) {
        ChooseWeaponElement(menu.element);
    } else if (GamePad.Down(kPadCircle)) {
        // The index puts the cursor back on the command that opened the page.
        OpenPage(WEP_MENU::kCommands, WEP_MENU::kChooseElement);
        ComMenuSePlay(kSoundCancel);
    }
}

// --- questions

// The answer: -1 not yet, 0 no, 1 yes.
static int Answer() {
    // The index is the line of the cursor, 0 for yes and 1 for no, the reverse of what is
    // returned.
    int& answer = WepMenu.index;
    if (GamePad.Down(kPadUp | kPadDown)) {
        answer = !answer;
        ComMenuSePlay(kSoundCursor);
        return -1;
    }
    if (GamePad.Down(kPadCross)) {
        ComMenuSePlay(answer == 0 ? kSoundDecide : kSoundCancel);
        return answer == 0;
    }
    if (!GamePad.Down(kPadCircle)) return -1;
    ComMenuSePlay(kSoundCancel);
    return 0;
}

static void QuestionKeys(WEP_MENU::Command command) {
    const int answer = Answer();
    if (answer < 0) return;
    // Back to the commands, with the cursor on the one that asked.
    if (answer == 0) return OpenPage(WEP_MENU::kCommands, command);
    WEAPON_HAVE& weapon = WepMenu.Weapon();
    // Asked before the scene, because the experience counts as it is now and LevelUpWeapon() runs
    // only later. With enough of it the item stays in the pack.
    if (command == WEP_MENU::kLevelUp && weapon.experience < GetWeaponMaxExp(&weapon)) {
        DeleteItemAfterUseItem(ThingFor(ThingRole::raises_level), &InGameMenu.status->pack);
    }
    // The page is set now, so that the row is there when the scene ends.
    OpenPage(WEP_MENU::kList, 0);
    StartScene(command);
}

static void TargetKeys() {
    WEP_MENU& menu = WepMenu;
    WEP_BUILDUP_INFO list[kBuildUps];
    int ready = 0;
    const int count = WeaponStatusBuildUp(&menu.Weapon(), ready);
    EnableBuildUpModel(list, &menu.Weapon());
    // With no targets the upper bound is 0 and not -1, so the index stays valid.
    menu.index = std::clamp(menu.index, 0, std::max(count - 1, 0));
    if (GamePad.Down(kPadUp | kPadDown) && count > 1) {
        // Up adds count - 1: of three targets, from the first, (0 + 2) % 3 is the last.
        menu.index = (menu.index + (GamePad.Down(kPadDown) ? 1 : count - 1)) % count;
        ComMenuSePlay(kSoundCursor);
    } else if (GamePad.Down(kPadCircle)) {
        OpenPage(WEP_MENU::kCommands, WEP_MENU::kBecome);
    } else if (GamePad.Down(kPadCross)) {
        if (count == 0) return ComMenuSePlay(kSoundCancel);
        const WEP_BUILDUP_INFO& entry = list[menu.index];
        // Kept for the question, the scene and the change, which all come after the list is gone.
        menu.target = entry.target;
        // A target out of reach only shows its values. The page is set without OpenPage(), so the
        // index still marks it on the way back.
        if (!entry.possible) {
            menu.tab = WEP_MENU::kWorth;
            menu.page = WEP_MENU::kTargetValues;
        } else if (GetNowWeaponAttachNum(&menu.Weapon()) > 0) {
            // Leaves before the sound of a decision, as Refuse() has played its own.
            return Refuse(kHasFittings);
        } else {
            OpenPage(WEP_MENU::kAsksBecome, 1);
        }
        ComMenuSePlay(kSoundDecide);
    }
}

static void TargetValueKeys() {
    WEP_MENU& menu = WepMenu;
    const int turn = GamePad.Down(kPadR1 | kPadR2) ? 1 : GamePad.Down(kPadL1 | kPadL2) ? 2 : 0;
    if (turn) {
        menu.tab = (menu.tab + turn) % WEP_MENU::kTabs;
        ComMenuSePlay(kSoundCursor);
    } else if (GamePad.Down(kPadCircle)) {
        menu.page = WEP_MENU::kTargets;
        ComMenuSePlay(kSoundCancel);
    }
}

static void WeaponSelectKey() {
    switch (WepMenu.page) {
        case WEP_MENU::kList: return ListKeys();
        case WEP_MENU::kCommands: return CommandKeys();
        case WEP_MENU::kElementPage: return ElementKeys();
        case WEP_MENU::kAsksLevel: return QuestionKeys(WEP_MENU::kLevelUp);
        case WEP_MENU::kAsksKeepsake: return QuestionKeys(WEP_MENU::kBreak);
        case WEP_MENU::kTargets: return TargetKeys();
        case WEP_MENU::kAsksBecome: return QuestionKeys(WEP_MENU::kBecome);
        case WEP_MENU::kTargetValues: return TargetValueKeys();
        // The pages for fittings have their own keys elsewhere.
        default: return WeaponMenuAttachModeKey();
    }
}

// --- letting go of a weapon

static bool MustStay(const WEAPON_HAVE& weapon) {
    // A weapon that some member begins with gives 0 or more here.
    return IsDefaultWeapon(weapon.number) >= 0 || IsAsleep(weapon.number);
}

static void BackToCommands() {
    // The page was kCommands all along, so only the phase and the cursor have to go back.
    GoTo(WEP_MENU::kRuns);
    WepMenu.index = WEP_MENU::kUse;
}

static void OfferToLetGo() {
    if (GamePad.Down(kPadCross)) {
        const bool stays = MustStay(WepMenu.Weapon());
        GoTo(stays ? WEP_MENU::kCannotLetGo : WEP_MENU::kAsksLetGo);
        // Where the question is asked, the cursor starts on "no".
        WepMenu.index = stays ? 0 : 1;
        ComMenuSePlay(stays ? kSoundCancel : kSoundDecide);
    } else if (GamePad.Down(kPadLeft | kPadCircle)) {
        BackToCommands();
        ComMenuSePlay(kSoundCursor);
    }
}

static void AskToLetGo() {
    // Looked at before Answer(), which would take the circle too and play a sound of its own.
    const bool goesBack = GamePad.Down(kPadLeft | kPadCircle);
    const int answer = goesBack ? 0 : Answer();
    if (answer < 0) return;
    if (goesBack) ComMenuSePlay(kSoundCursor);
    if (answer == 1) {
        // The weapon isn't put anywhere else; the slot is simply empty afterwards.
        InitHaveWep(&WepMenu.Weapon());
        // If it was the one in hand, the hand gets the member's first weapon instead of an empty
        // slot.
        if (InGameMenu.status->equipped[WepMenu.member] == WepMenu.slot) EquipDefaultWeapon(WepMenu.member);
    }
    GoTo(WEP_MENU::kRuns);
    // Either answer ends at the row, since after a yes there is no weapon left for commands.
    OpenPage(WEP_MENU::kList, 0);
}

// --- a frame

// What a scene shows happens to the weapon in its middle.
static void ChangeWeapon() {
    WEP_MENU& menu = WepMenu;
    WEAPON_HAVE& weapon = menu.Weapon();
    CDngStatusData& status = *InGameMenu.status;
    switch (menu.command) {
        case WEP_MENU::kLevelUp: return LevelUpWeapon(&weapon);
        case WEP_MENU::kBreak: {
            const auto free = std::ranges::find_if(
                status.attach, [](const ATTACH_LIST& attachment) { return attachment.number < kFirstAttachment; });
            // Without a free place the weapon stays whole, as its keepsake would be lost.
            if (free == std::end(status.attach)) return;
            *free = MakeKeepsake(weapon);
            // Only after the keepsake has been made from the weapon as it was.
            BreakWeapon(&weapon);
            const int equipped = status.equipped[menu.member];
            // Breaking may leave the slot without a valid weapon, and an empty one can't stay in
            // hand.
            if (equipped == menu.slot && !IsWeaponNumber(weapon.number)) EquipDefaultWeapon(menu.member);
            return;
        }
        case WEP_MENU::kBecome:
            BuildUpWeapon(&weapon, menu.target);
            // The new weapon may have no model yet. The packs are still in memory, so nothing is
            // read and the models only settle again.
            WeaponModelBuildFunc(menu.member, InGameMenu.block.extra);
            menu.models = WEP_MENU::kSettling;
            menu.settled = 0;
            return;
        default: return;
    }
}

static void StepScene() {
    // Comes before the keys, so a press that ends the scene can't skip the change.
    if (MenuWepLevelUp.TakeChange()) ChangeWeapon();
    if (!MenuWepLevelUp.IsOver() || !GamePad.Down(kPadCross | kPadCircle)) return;
    MenuWepLevelUp.FadeSndBack();
    MenuWepLevelUp.Initialize();
    GoTo(WEP_MENU::kRuns);
}

static void StepPhase(bool iconsArrived) {
    constexpr int kEnterFrames = 18, kLeaveFrames = 21, kSwingFrames = 26;
    WEP_MENU& menu = WepMenu;
    switch (menu.phase) {
        case WEP_MENU::kSwings:  // keys don't wait for it
            // Over when the half turn is done, or after 26 frames at the latest. Either way the
            // keys are read in this same frame.
            if (menu.swing >= kPi || menu.counter >= kSwingFrames) GoTo(WEP_MENU::kRuns);
            [[fallthrough]];
        case WEP_MENU::kRuns:
            // While models load the old ones are gone and the buffer is being filled, so no key
            // may start a scene or another member.
            if (menu.models != WEP_MENU::kLoading) WeaponSelectKey();
            return;
        case WEP_MENU::kEnters:
            // Three things have to come together: more than 18 frames, the icons, and the weapons'
            // packs. Whichever takes longest decides.
            if (menu.counter <= kEnterFrames || !iconsArrived || menu.models == WEP_MENU::kLoading) return;
            ScreenHasEntered();
            return GoTo(WEP_MENU::kRuns);
        case WEP_MENU::kLeaves:
            // A read that still runs writes into the menu's buffer, so the screen waits for it
            // before it hands over.
            if (menu.counter >= kLeaveFrames && iconsArrived && !ReadBGSync()) ExitWeaponMenuSelect();
            return;
        case WEP_MENU::kScene: return StepScene();
        case WEP_MENU::kRefuses:
            if (GamePad.Down(kPadCross | kPadCircle)) GoTo(WEP_MENU::kRuns);
            return;
        case WEP_MENU::kCanLetGo: return OfferToLetGo();
        case WEP_MENU::kAsksLetGo: return AskToLetGo();
        case WEP_MENU::kCannotLetGo:
            if (GamePad.Down(kPadCross | kPadCircle)) BackToCommands();
            return;
    }
}

// --- messages

static void ShowHelp() {
    constexpr int kCommandHelp = 104, kLetGo = 164, kElementHelp = 130, kElementBurns = 151;
    constexpr int kTargetReady = 174, kTargetNotReady = 173, kTargetValuesHelp = 172;
    const WEP_MENU& menu = WepMenu;
    const WEAPON_HAVE& weapon = menu.Weapon();
    int message = IsWeaponNumber(weapon.number) ? GetWeaponMsgNo2(weapon.number) + kThingExplains : -1;
    int name = -1, value = weapon.level;
    switch (menu.page) {
        case WEP_MENU::kCommands:
            // Needs the phases of letting go to stay behind all the others in the enum. In them
            // the index may be an answer, which mustn't be added to the commands' messages.
            message = menu.phase >= WEP_MENU::kCanLetGo ? kLetGo : kCommandHelp + menu.index;
            break;
        case WEP_MENU::kElementPage:
            // One message for each element in both rows: element 2 gives 132, or 153 when it is
            // the weapon's main one.
            message = (menu.element == weapon.mainElement ? kElementBurns : kElementHelp) + menu.element;
            break;
        case WEP_MENU::kTargets: {
            WEP_BUILDUP_INFO list[kBuildUps];
            EnableBuildUpModel(list, &weapon);
            const WEP_BUILDUP_INFO& entry = list[std::clamp(menu.index, 0, kBuildUps - 1)];
            message = entry.possible ? kTargetReady : kTargetNotReady;
            if (entry.possible) name = GetCommonItemDataSystemMsg(entry.target);
            break;
        }
        case WEP_MENU::kTargetValues: message = kTargetValuesHelp; break;
        default:
            // On the pages for fittings, name and value are handed over as well, for the message
            // below.
            if (menu.Fits()) message = FittingHelp(name, value);
    }
    ShowMenuMes(CommonMenuMes2, message, {name}, value, GetWeaponPower(weapon.number, &weapon));
}

void AskForLevel(int message, const WEAPON_HAVE& tool) {
    const int holes = GetWeaponHoleNum(tool.number);
    CommonMenuMes1.valueSlot[1] = holes;
    // Switched off again right after, because other messages in the same window leave zeros out.
    CommonMenuMes1.showZero = true;  // none may be filled
    ShowMenuMes(CommonMenuMes1, message, {}, holes, GetNowWeaponAttachNum(&tool));
    CommonMenuMes1.showZero = false;
}

// The phase goes first, since a refusal or the question about letting go hides what the page would
// say.
static void ShowQuestion() {
    constexpr int kSureToLetGo = 165, kStays = 166, kStaysAsleep = 167;
    const WEP_MENU& menu = WepMenu;
    switch (menu.phase) {
        // The scene writes its own message into the same window; anything shown here would replace
        // it.
        case WEP_MENU::kScene: return;
        case WEP_MENU::kRefuses: return ShowMenuMes(CommonMenuMes1, menu.message);
        case WEP_MENU::kAsksLetGo: return ShowMenuMes(CommonMenuMes1, kSureToLetGo);
        case WEP_MENU::kCannotLetGo:
            return ShowMenuMes(CommonMenuMes1,
                               HasTrait(menu.Weapon().number, WeaponTrait::sleeps) ? kStaysAsleep : kStays);
        default: break;
    }
    constexpr int kUnknown = 2, kLevel = 116, kTargets = 117, kKeepsake = 118, kBecomes = 119;
    switch (menu.page) {
        case WEP_MENU::kAsksLevel: return AskForLevel(kLevel, menu.Weapon());
        case WEP_MENU::kAsksKeepsake: return ShowMenuMes(CommonMenuMes1, kKeepsake);
        case WEP_MENU::kAsksBecome:
            return ShowMenuMes(CommonMenuMes1, kBecomes, {GetCommonItemDataSystemMsg(menu.target)});
        case WEP_MENU::kTargets: {
            WEP_BUILDUP_INFO list[kBuildUps];
            EnableBuildUpModel(list, &menu.Weapon());
            const auto name = [&list](int i) {
                // No target in this place gives no name. One that can't be reached yet gets the
                // name of the unknown, so the list doesn't give it away.
                if (list[i].target < 0) return -1;
                return list[i].possible ? GetCommonItemDataSystemMsg(list[i].target) : kUnknown;
            };
            return ShowMenuMes(CommonMenuMes1, kTargets, {name(0), name(1), name(2)});
        }
        default: return ShowMenuMes(CommonMenuMes1, -1);
    }
}

void WeaponMenuSelect() {
    const bool arrived = ToFromSelect(WepMenu.phase == WEP_MENU::kLeaves);
    // Before the phase, so that models built in this frame already let its keys through.
    StepModels();
    WepMenu.counter++;
    StepPhase(arrived);
    // StepPhase() may just have closed the screen. The windows then belong to the icons and
    // mustn't be written to.
    if (InGameMenu.state == kMenuIcons) return;
    ShowHelp();
    ShowQuestion();
}

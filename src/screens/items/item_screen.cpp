/*
 * Runs the item screen of the menu, with its board, the party member beside it and the places at
 * hand. InitItemMode resets the shared ItemScreen; ItemMenuMainKey then runs once a frame, steps
 * the member's model, checks for room, runs the current phase and describes what is under the
 * cursor. `place` says which part the cursor is in, and Run sends the keys to that part's
 * functions. What is carried lies in the board's hand and goes back before the screen can be left,
 * and nothing may be too much by then either.
 */
#include "screens/items/item_screen.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "actors/character.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/thing_rows.h"
#include "party/tidy_up.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/items/active_items.h"
#include "screens/items/item_get.h"
#include "screens/items/item_screen_local.h"
#include "screens/weapons/weapon_models.h"
#include "screens/weapons/weapon_scenes.h"

constinit ITEM_SCREEN ItemScreen;

static constexpr int kColumns = PERSONAL_BOARD::kColumns, kWeaponPlaces = PERSONAL_BOARD::kWeaponPlaces;
static constexpr int kAttachmentPlaces = PERSONAL_BOARD::kAttachmentPlaces;

WEAPON_HAVE* EquippedWeapon(int member) { return InGameMenu.status->EquippedWeapon(member); }

// --- opening

// How much of each page has to go. False: nothing.
static bool CountTooMany(int (&list)[kThrowEntries]) {
    int(&tooMany)[3] = ItemScreen.tooMany;
    // Cleared before the check, so that after a false answer no old counts remain.
    std::ranges::fill(tooMany, 0);
    if (!CheckItemThrow(list, nullptr)) return false;
    // Entries below kFirstAttachment are empty. The kind of an item serves as its page here.
    for (const int item : list) {
        if (item >= kFirstAttachment) tooMany[WhatIsKindofItem(item)]++;
    }
    return true;
}

// Opens the screen on the first page with too much and marks the bag as full. This is where
// mustThrowAway is set; CheckRoom just takes it back.
static void FindWhatIsTooMuch() {
    ITEM_SCREEN& screen = ItemScreen;
    int list[kThrowEntries];
    if (!CountTooMany(list)) return;
    screen.mustThrowAway = true;
    InGameMenu.status->bagFull = 1;
    PERSONAL_BOARD& board = screen.board;
    // With no count above 0 the search ends at 3, behind the last page, and the next line falls
    // back to the items.
    board.page = static_cast<int>(std::ranges::find_if(screen.tooMany, [](int n) { return n > 0; }) - screen.tooMany);
    if (board.page > PERSONAL_BOARD::kAttachments) board.page = PERSONAL_BOARD::kItems;
    board.cursor = 0;
    if (board.page == PERSONAL_BOARD::kWeapons) {
        // Starts in the row of the member who owns the first weapon that is too much; without an
        // owner in the first row.
        board.cursor = std::max(WhoIsWeaponEquip(list[kThrowEntriesOf[kWeaponItem].first]), 0) * kWeaponPlaces;
    }
    SetBoardTop(board, board.cursor / kColumns);
}

static void LoadMemberModel() {
    // A true answer means there is nothing to wait for, so StepModel skips reading and building.
    ItemScreen.model = StartLoadCharaMDS(ItemScreen.modelBuffer, ItemScreen.member) ? ITEM_SCREEN::kModelShown
                                                                                    : ITEM_SCREEN::kModelLoads;
}

void InitItemMode(int member) {
    ITEM_SCREEN& screen = ItemScreen;
    screen = ITEM_SCREEN();
    // A member out of range becomes the first one.
    screen.member = Within(member, kMembers) ? member : 0;
    PERSONAL_BOARD& board = screen.board;
    InitPersonalBoardMode(&board, PERSONAL_BOARD::kPages, PERSONAL_BOARD::kItems);

    const CMenuCursor& remembered = *SaveData->GetMenuCursor();
    if (!remembered.forget) {
        // kBeyond is not restored, because that place is reached just while something is too much.
        if (Within(remembered.region[0], ITEM_SCREEN::kBeyond)) screen.place = remembered.region[0];
        // The bag may hold fewer places than when the cursor was remembered. The inner max keeps
        // the range valid for a page without places.
        board.cursor = std::clamp<int>(remembered.position[0], 0, std::max(PersonalRetMax(board.page) - 1, 0));
        // RememberCursor stores the slot at hand in the same field as the board's cursor, so here
        // it is read as one of the three slots.
        if (screen.place == ITEM_SCREEN::kAtHand) screen.index = std::min(board.cursor, 2);
        SetBoardTop(board, board.cursor / kColumns - 3);
    }
    // After the remembered cursor, since page and cursor are set anew when something has to go.
    FindWhatIsTooMuch();
    if (screen.mustThrowAway) screen.place = ITEM_SCREEN::kBoard;

    screen.modelBuffer = InGameMenu.buffer;
    LoadMemberModel();
    IconAutoGet.Initialize();

    CommonMenuMes3.Preset(4);
    CommonMenuMes3.lines = 1;
    CommonMenuMes3.charWidth = 12;
    AtoraNameMes.Preset(1);
    AtoraNameMes.lines = 3;
    AtoraNameMes.charWidth = GetMenuCommonFontW(GetMenuLangFlag());
    // All three start without a text.
    for (ClsMes* window : {&CommonMenuMes1, &CommonMenuMes3, &AtoraNameMes}) window->MakeMesWin(-1);
    std::ranges::fill(AtoraNameMes.systemSlot, -1);
}

void InitItemTrushStart() {
    // Does nothing before the menu's files are there, so the screen opens with the first call
    // after that.
    if (!InGameMenu.pack.Arrived()) return;
    EnterBattleMenuTextures();
    if (InGameMenu.host == kMenuInTown) InGameMenu.status->member = 0;
    InitItemMode(InGameMenu.status->member);
    EnterScreen(kCommandItems);
}

// --- the member

static void StepModel() {
    ITEM_SCREEN& screen = ItemScreen;
    switch (screen.model) {
        case ITEM_SCREEN::kModelLoads:
            // Still reading.
            if (ReadBGSync()) return;
            MenuCharaMDSBuild2(screen.member, InGameMenu.block.screen);
            FindMenuTextures();
            screen.model = ITEM_SCREEN::kModelBuilt;
            screen.modelFrame = 0;
            break;
        case ITEM_SCREEN::kModelBuilt:
            // The model is stepped four frames before it counts as shown; until then Run takes no
            // buttons.
            MenuCharaFrame.Step();
            if (screen.member == kPell) MenuCharaFrame.ClothStep(0);
            if (++screen.modelFrame >= 4) screen.model = ITEM_SCREEN::kModelShown;
            break;
        default: break;
    }
}

static void ChangeMember() {
    ITEM_SCREEN& screen = ItemScreen;
    // At least 1, so the remainder below never divides by zero.
    const int size = std::max<int>(InGameMenu.status->partySize, 1);
    // Going back is written as size - 1 forward, which avoids a negative remainder: of 4 members,
    // 0 goes to (0 + 3) % 4 = 3.
    const int turn = GamePad.Down(kPadL1 | kPadL2) ? size - 1 : GamePad.Down(kPadR1 | kPadR2) ? 1 : 0;
    const int next = (screen.member + turn) % size;
    if (turn == 0) return;
    // Refused with a single member or while an effect plays. The sound comes just when the cursor
    // is on the member.
    if (next == screen.member || MenuWepLevelUp.IsPlaying()) {
        if (screen.place == ITEM_SCREEN::kMember) ComMenuSePlay(kSoundCancel);
        return;
    }
    screen.member = next;
    // The model still being read belongs to the member who is left, so that read is stopped before
    // the next begins.
    if (ReadBGSync()) BreakReadBG();
    LoadMemberModel();
}

// --- moving the cursor

static void GoToBoard(int row) {
    ITEM_SCREEN& screen = ItemScreen;
    PERSONAL_BOARD& board = screen.board;
    // What is too much on this page lies between the left side and the board, so the cursor stops
    // there first.
    const int tooMany = screen.mustThrowAway ? screen.tooMany[board.page] : 0;
    if (tooMany > 0) {
        // From the member the cursor enters at the lowest place, from elsewhere at the highest.
        screen.index = screen.place == ITEM_SCREEN::kMember ? BeyondPlaces(board.page) - 1 : 0;
        screen.place = ITEM_SCREEN::kBeyond;
        return;
    }
    screen.place = ITEM_SCREEN::kBoard;
    board.zone = PERSONAL_BOARD::kGrid;
    // The row is counted from the first one shown and the cursor goes to its first column, but not
    // below the last row.
    board.cursor = std::min((board.top + row) * kColumns, std::max(PersonalRetMax(board.page) - kColumns, 0));
}

static void MoveOnTheLeft() {
    using enum ITEM_SCREEN::Place;
    ITEM_SCREEN& screen = ItemScreen;
    const bool up = GamePad.Down(kPadUp), down = GamePad.Down(kPadDown);
    const bool left = GamePad.Down(kPadLeft), right = GamePad.Down(kPadRight);
    // Without an index the new place starts at its first one.
    const auto go = [&](int place, int index = 0) {
        screen.place = place;
        screen.index = index;
    };
    switch (screen.place) {
        case kAtHand:
            // From each of the three slots up leads to the middle one.
            if (up) return go(kAtHand, 1);
            // The weapon lies below the first slot, the member below the other two.
            if (down) return go(screen.index == 0 ? kWeapon : kMember);
            if (left) return go(kAtHand, std::max(screen.index - 1, 0));
            // Right of the third slot comes the board.
            if (right) return screen.index < 2 ? go(kAtHand, screen.index + 1) : GoToBoard(0);
            return;
        case kMember:
            if (up) return go(kAtHand, 1);
            if (left) return go(kThirdButton);
            if (right) return GoToBoard(1);
            return;
        case kWeapon:
            if (up) return go(kAtHand, 0);
            if (down) return go(kMember);
            if (right) return go(kThirdButton);
            return;
        case kThirdButton:
            if (up) return go(kAtHand, 0);
            if (down || right) return go(kMember);
            if (left) return go(kWeapon);
            return;
        default: {  // what is too much
            // All places count: what is thrown away first can leave a gap before the rest.
            screen.index = std::clamp(screen.index + down - up, 0, BeyondPlaces(screen.board.page) - 1);
            if (left) return go(kMember);
            if (right) {
                screen.place = kBoard;
                screen.board.zone = PERSONAL_BOARD::kGrid;
                // Onto the board in the same row, at its first column.
                screen.board.cursor = (screen.board.top + screen.index) * kColumns;
            }
        }
    }
}

static void MoveOnBoard() {
    ITEM_SCREEN& screen = ItemScreen;
    PERSONAL_BOARD& board = screen.board;
    // As long as this is false the cursor stays on the board; otherwise it moves to what lies left
    // of the row it was in.
    if (!PersonalBoardKey()) return;
    const int row = board.cursor / kColumns - board.top;
    const int tooMany = screen.mustThrowAway ? screen.tooMany[board.page] : 0;
    if (tooMany > 0) {
        screen.place = ITEM_SCREEN::kBeyond;
        // Beside the board the places may be fewer than the rows shown.
        screen.index = std::min(row, BeyondPlaces(board.page) - 1);
    } else if (row < 2) {
        screen.place = ITEM_SCREEN::kAtHand;
        screen.index = 2;
    } else {
        screen.place = ITEM_SCREEN::kMember;
    }
}

// --- the board and what is too much

static int ActOnBoard() {  // the sound
    ITEM_SCREEN& screen = ItemScreen;
    PERSONAL_BOARD& board = screen.board;
    if (board.zone == PERSONAL_BOARD::kBin) {
        // An empty hand has nothing to throw away, and some things may not be thrown away.
        if (board.hand.number < kFirstAttachment || !IsEnableTrushThrow(board.hand.number)) return kSoundCancel;
        board.binFrame = 0;
        EmptyBoardHand(board);
        return kSoundDecide;
    }
    // Has a meaning on the weapons page alone, and is used below just for kBoardItemUsed, which
    // comes from that page.
    const int member = board.cursor / kWeaponPlaces;
    WEAPON_HAVE* weapon = board.page == PERSONAL_BOARD::kWeapons
                              ? &InGameMenu.status->weapon[member][board.cursor % kWeaponPlaces]
                              : nullptr;
    // Both are kept before the move: mending empties the hand and may change the weapon's number,
    // and ShowOnHero gets the old one.
    const int oldNumber = weapon ? weapon->number : 0, used = board.hand.number;
    switch (PersonalBoardItemGetorSwap(board.cursor)) {
        case kBoardRefused: return kSoundCancel;
        case kBoardMoved: return kSoundDecide;
        case kBoardItemUsed:
            // Nothing has been used yet; the item is still in the hand while the player is asked.
            if (HasRole(used, ThingRole::raises_level)) {
                AskForLevel(weapon, true);
                return kSoundDecide;
            }
            StartCellCure();
            ShowOnHero(member, oldNumber, *weapon);
            return kSoundMends;
    }
    return kSoundCancel;
}

static THING_PLACE BeyondUnderCursor() {
    const PERSONAL_BOARD& board = ItemScreen.board;
    // The entries for each page lie together in one list, so the cursor's index is added to the
    // first of this page.
    return ThrowPlace(kThrowEntriesOf[board.page].first + ItemScreen.index, WhoIsWeaponEquip(board.hand.number));
}

// --- the buttons

static void Confirm() {
    ITEM_SCREEN& screen = ItemScreen;
    int sound = kSoundCancel;
    switch (screen.place) {
        case ITEM_SCREEN::kAtHand: sound = PutOrTakeAtHand(screen.index) ? kSoundDecide : kSoundCancel; break;
        // Here -1 stands for no further sound.
        case ITEM_SCREEN::kMember: sound = UseOnMember() ? -1 : kSoundCancel; break;  // it has its own
        case ITEM_SCREEN::kWeapon: sound = UseOnWeaponInHand(); break;
        case ITEM_SCREEN::kBoard: sound = ActOnBoard(); break;
        case ITEM_SCREEN::kBeyond: sound = ExchangeWithHand(BeyondUnderCursor()) ? kSoundDecide : kSoundCancel; break;
        default: break;
    }
    ComMenuSePlay(sound);
}

static void PutBack() {
    // If the slot doesn't take it back, the general way below is tried, with the places beyond the
    // board as the other side.
    if (ItemScreen.board.hand.from.side == THING_PLACE::kAtHand && PutBackAtHand()) return;
    PersonalBoardItemCancel(THING_PLACE::kBeyond);
}

static void RememberCursor() {
    CMenuCursor& cursor = *SaveData->GetMenuCursor();
    // The player's setting is to start afresh each time, so nothing is stored.
    if (cursor.forget) return;
    const bool atHand = ItemScreen.place == ITEM_SCREEN::kAtHand;
    // One field for two meanings; the stored place tells InitItemMode which one it is.
    cursor.position[0] = static_cast<int16_t>(atHand ? ItemScreen.index : ItemScreen.board.cursor);
    cursor.region[0] = static_cast<int16_t>(ItemScreen.place);
    cursor.itemPage = static_cast<int16_t>(ItemScreen.board.page);
}

static void Cancel() {
    ITEM_SCREEN& screen = ItemScreen;
    ComMenuSePlay(kSoundCancel);
    // An icon on its way has to arrive first.
    if (IconAutoGet.IsMoveIcon()) return;
    // The first press puts the thing back, and a further one can leave. This comes before the test
    // for too much, so the hand can be emptied even then.
    if (screen.board.hand.number >= kFirstAttachment) return PutBack();
    if (screen.mustThrowAway) return;
    ScreenLeaves();
    // Reading starts now, so that it runs while the screen slides out; StepPhase leaves once the
    // model is built.
    if (InGameMenu.host == kMenuInDungeon) DngActItemModelReadStart(MenuCharaFreeBuffer());
    RememberCursor();
    screen.phase = ITEM_SCREEN::kLeaving;
    screen.frame = 0;
}

static void Tidy() {
    ITEM_SCREEN& screen = ItemScreen;
    if (screen.place == ITEM_SCREEN::kAtHand) {
        if (Bag().active[screen.index] < kFirstItem) return;
        ClearSlot(screen.index);
        // The marks of what has to go are set again, since the bag has just changed.
        if (InGameMenu.status->bagFull) SetMenuTrushMark(&Bag());
        ComMenuSePlay(kSoundCancel);
        return;
    }
    // There is nothing to put in order at these places.
    if (screen.place == ITEM_SCREEN::kWeapon || screen.place == ITEM_SCREEN::kBeyond) return;
    switch (screen.board.page) {
        case PERSONAL_BOARD::kItems:
            SeitonItemBoard(&Bag());
            if (InGameMenu.status->bagFull) SetMenuTrushMark(&Bag());
            break;
        case PERSONAL_BOARD::kAttachments: SeitonAttachBoard(InGameMenu.status->attach); break;
        // The weapons page is not put in order, and stays silent.
        default: return;
    }
    ComMenuSePlay(kSoundDecide);
}

// --- for development

static void DevelopmentKeys() {
    if (!DebugMode) return;
    ITEM_SCREEN& screen = ItemScreen;
    CDngStatusData& status = *InGameMenu.status;
    int16_t& life = status.life[screen.member];
    float& water = status.water[screen.member];
    if (screen.place == ITEM_SCREEN::kMember) {
        if (GamePad.On2(kPadCross)) life = std::min<int16_t>(life + 1, status.maxLife[screen.member]);
        // Goes down to 1 at the least; square sets 0.
        if (GamePad.On2(kPadCircle)) life = std::max<int16_t>(life - 1, 1);
        if (GamePad.On2(kPadSquare)) life = 0;
        if (GamePad.On2(kPadSquare | kPadTriangle)) water = std::max(water - 1, 0.0f);
    } else if (screen.place == ITEM_SCREEN::kThirdButton) {
        int32_t& value = status.memberValue[screen.member];
        if (GamePad.On2(kPadCross)) value = std::min(value + 1, 999);
        if (GamePad.On2(kPadCircle)) value = std::max(value - 1, 0);
        // Added as int and cut at 65535, because the 16-bit field would wrap round.
        if (GamePad.On2(kPadTriangle)) status.money = static_cast<uint16_t>(std::min(status.money + 1000, 65535));
    }
    if (DevelopmentKey(kPadR3)) {
        InitDebugItemGet();
        screen.phase = ITEM_SCREEN::kItemList;
    }
}

// --- a frame

static void CheckRoom() {
    ITEM_SCREEN& screen = ItemScreen;
    int list[kThrowEntries];
    int over = CountTooMany(list);
    // Each page may add to `over`, besides what has to be thrown away.
    for (int page = 0; page < 3; page++) GetNowModeMaxNum(page, &over);
    // A thing in the hand or an icon on its way still needs a place, so the duty to throw away
    // holds until both have settled.
    if (over || IconAutoGet.IsMoveIcon() || screen.board.hand.number >= kFirstAttachment) return;
    screen.mustThrowAway = false;
    InGameMenu.status->bagFull = 0;
    DeleteMenuTrushMark();
}

static void EndCure() {
    MenuWepLevelUp.FadeSndBack();
    MenuWepLevelUp.Initialize();
    ItemScreen.effect = -1;
}

static void Run() {
    ITEM_SCREEN& screen = ItemScreen;
    if (screen.place == ITEM_SCREEN::kBoard) {
        MoveOnBoard();
    } else {
        // L and R change the member just from the places on the left, not from the board or from
        // what is too much.
        if (screen.place != ITEM_SCREEN::kBeyond) ChangeMember();
        MoveOnTheLeft();
    }
    if (MenuWepLevelUp.IsOver()) EndCure();  // a tool is mended
    // The cursor may move while a model loads or an effect plays, but buttons have to wait.
    if (screen.model != ITEM_SCREEN::kModelShown || MenuWepLevelUp.IsPlaying()) return;
    if (GamePad.Down(kPadCross)) {
        Confirm();
    } else if (GamePad.Down(kPadCircle)) {
        Cancel();
    } else if (GamePad.Down(kPadSquare)) {
        Tidy();
    } else if (GamePad.Down(kPadTriangle)) {
        if (screen.place == ITEM_SCREEN::kAtHand) ComMenuSePlay(OneMoreIntoSlot(screen.index));
        if (screen.place == ITEM_SCREEN::kBoard) ComMenuSePlay(CellToSlot());
    }
    // Confirm or Cancel may have started another phase, which the key for the item list would
    // otherwise overwrite.
    if (screen.phase == ITEM_SCREEN::kRunning) DevelopmentKeys();
}

static void WaitForCure() {
    ITEM_SCREEN& screen = ItemScreen;
    if (!MenuWepLevelUp.IsOver()) return;
    // A scene that has something to say stays until a button is pressed; the others close by
    // themselves.
    const bool says = screen.effect >= kSceneHome && (screen.effect != kSceneCured || screen.effectMessage > 0);
    if (says && MenuWepLevelUp.IsPlaying() && !GamePad.Down(kPadCross | kPadCircle)) return;
    EndCure();
    screen.phase = ITEM_SCREEN::kRunning;
}

static void Leave() {
    MenuTextureDelete({InGameMenu.block.screen, InGameMenu.block.manual});
    for (int member = 0; member < kMembers; member++) {
        // A member whose equipped number points to no weapon place gets the default weapon, so
        // nobody leaves without one.
        if (!Within(InGameMenu.status->equipped[member], kWeaponPlaces)) EquipDefaultWeapon(member);
    }
    BackToIcons();
}

static void StepPhase() {
    ITEM_SCREEN& screen = ItemScreen;
    switch (screen.phase) {
        case ITEM_SCREEN::kEntering:
            screen.frame++;
            // ToFromSelect comes first in the test because it has to run in each frame, not just
            // from the 17th on.
            if (!ToFromSelect(0) || screen.frame < 17) break;
            screen.phase = ITEM_SCREEN::kRunning;
            screen.frame = 0;
            ScreenHasEntered();
            break;
        case ITEM_SCREEN::kLeaving: {
            const int home = ToFromSelect(1);
            // Called before the test below for the same reason: both the sliding and the building
            // go on from frame to frame. Outside a dungeon there is nothing to build.
            const int built = InGameMenu.host != kMenuInDungeon || DngActItemModelBuild(0);
            if (++screen.frame >= 18 && home && built) Leave();
            break;
        }
        case ITEM_SCREEN::kEffect: WaitForCure(); break;
        case ITEM_SCREEN::kItemList:
            if (DebugItemGetKey() == -1) screen.phase = ITEM_SCREEN::kRunning;
            break;
        case ITEM_SCREEN::kQuestion: AnswerQuestion(); break;
        default: Run();
    }
}

// --- what the help window says

int ItemUnderCursor() {
    const ITEM_SCREEN& screen = ItemScreen;
    switch (screen.place) {
        case ITEM_SCREEN::kAtHand: return Bag().active[screen.index];
        case ITEM_SCREEN::kBoard:
            return screen.board.zone == PERSONAL_BOARD::kBin
                       ? -1
                       : SearchBoardNowPosItemExist(screen.board.page, screen.board.cursor);
        case ITEM_SCREEN::kBeyond: return ThingAt(BeyondUnderCursor()).number;
        default: return -1;
    }
}

static const ATTACH_LIST* AttachmentUnderCursor() {
    const ITEM_SCREEN& screen = ItemScreen;
    if (screen.board.page != PERSONAL_BOARD::kAttachments) return nullptr;
    // Attachments that are too much follow those of the board in the same array.
    const int place = screen.place == ITEM_SCREEN::kBeyond ? kAttachmentPlaces + screen.index : screen.board.cursor;
    return Within(place, std::size(InGameMenu.status->attach)) ? &InGameMenu.status->attach[place] : nullptr;
}

static const WEAPON_HAVE* WeaponUnderCursor(int item) {
    const ITEM_SCREEN& screen = ItemScreen;
    if (screen.place == ITEM_SCREEN::kBoard) {
        return &InGameMenu.status->weapon[screen.board.cursor / kWeaponPlaces][screen.board.cursor % kWeaponPlaces];
    }
    // A weapon that is too much lies in its owner's extra place, right behind those of the board.
    const int owner = WhoIsWeaponEquip(item);
    return Within(owner, kMembers) ? &InGameMenu.status->weapon[owner][kWeaponPlaces] : nullptr;
}

static void Describe() {
    const ITEM_SCREEN& screen = ItemScreen;
    constexpr int kNames = 100, kMemberNames = 50;
    constexpr int kOnHands = 180, kOnBag = 181, kOnMember = 182, kTooMuch = 187;  // what the buttons do
    constexpr int kShield = 189, kBin = 190, kToolInHand = 191, kCannotGo = 192, kForMember = 193;
    int message = -1, name = -1, value = 0, power = 0;
    const int item = ItemUnderCursor();
    const IHAVEITEM& held = screen.board.hand;
    // Numbers rise from attachments over items to weapons, so the highest range is tested first.
    // What is below them all is no thing, and then the place itself is described.
    if (item >= kFirstWeapon) {
        message = GetWeaponMsgNo2(item) + kThingExplains;
        const WEAPON_HAVE* const weapon = WeaponUnderCursor(item);
        value = weapon ? weapon->level : 0;
        power = GetWeaponPower(item, weapon);
    } else if (item >= kFirstAttachment) {
        message = item + kThingExplains;
        // Items share this branch but have no attachment data.
        const ATTACH_LIST* attachment = item < kFirstItem ? AttachmentUnderCursor() : nullptr;
        if (attachment) {
            value = GetAttachVolumeForMsg(attachment);
            // A keepsake also names the weapon stored with it.
            if (IsKeepsake(item)) name = GetWeaponMsgNo2(attachment->weapon) + kNames;
        }
    } else if (screen.place == ITEM_SCREEN::kMember) {
        message = kForMember;
        name = kMemberNames + screen.member;
    } else if (screen.place == ITEM_SCREEN::kWeapon) {
        const WEAPON_HAVE* weapon = EquippedWeapon(screen.member);
        message = kToolInHand;
        if (weapon) {
            name = GetWeaponMsgNo2(weapon->number) + kNames;
            value = weapon->level;
        }
    } else if (screen.place == ITEM_SCREEN::kThirdButton) {
        message = kShield;
    } else if (screen.place == ITEM_SCREEN::kBoard && screen.board.zone == PERSONAL_BOARD::kBin) {
        // An empty hand gets the bin explained; a thing that may be thrown away needs no text, one
        // that may not gets the refusal.
        message = held.number < kFirstAttachment ? kBin : IsEnableTrushThrow(held.number) ? -1 : kCannotGo;
    } else if (screen.place == ITEM_SCREEN::kBoard && IsWeaponNumber(held.number) &&
               !MayLie(held, OnBoard(screen.board.page, screen.board.cursor))) {
        message = kForMember;  // among whose tools it lies
        name = kMemberNames + WhoIsWeaponEquip(held.number);
    }
    ShowMenuMes(CommonMenuMes2, message, {name}, value, power);

    const int buttons = screen.place == ITEM_SCREEN::kAtHand  ? kOnHands
                        : screen.place == ITEM_SCREEN::kBoard ? kOnBag
                                                              : kOnMember;
    // The duty to throw something away goes before the help for the buttons.
    ShowMenuMes(AtoraNameMes, screen.mustThrowAway ? kTooMuch : buttons);
}

void ItemMenuMainKey() {
    ITEM_SCREEN& screen = ItemScreen;
    StepModel();
    // A copy of all that counts as the cursor's position. Comparing it before and after the phase
    // gives one sound for each change, whichever function made it.
    const auto cursor = [&] {
        return std::array{screen.place, screen.index, screen.board.cursor, screen.member, screen.board.page};
    };
    const auto before = cursor();
    // Before the phase, so that Cancel already knows in this frame whether the screen may be left.
    CheckRoom();
    StepPhase();
    IconAutoGet.IconAutoMove();
    // Silent if the phase has just left the screen.
    if (cursor() != before && InGameMenu.state == kCommandItems) ComMenuSePlay(kSoundCursor);
    // The item list writes its own text into the same window, and after leaving there is nothing
    // to describe.
    if (screen.phase != ITEM_SCREEN::kItemList && InGameMenu.state != kMenuIcons) Describe();
}

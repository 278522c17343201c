/*
 * Runs the board on which found things and people are put into the holes of a town's pieces.
 * InitMenuAtora1 clears the shared TownPieces and has to come first; InitMenuAtoraSelect then
 * binds one town's pieces and list, and MenuAtoraSelectKey is called once a frame from there on.
 * It loads the pictures, counts the frames of the current phase and hands the keys to the plates
 * or to the list. What is in the hand has left its place and remembers where it came from, so that
 * it can be put back. The outcome is the returned value, with details in EditMenuStatus.
 */
#include "screens/towns/town_pieces_board.h"

#include <algorithm>
#include <cstdio>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "menu/menu_rules.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "party/town_pieces.h"
#include "party/town_rows.h"
#include "screens/stories.h"
#include "screens/towns/town_pieces_local.h"
#include "sound/music.h"
#include "sound/sound.h"

constinit TOWN_PIECES TownPieces;

static constexpr int kListSlots = PERSONAL_BOARD::kTownPlaces, kListColumns = PERSONAL_BOARD::kColumns;
static constexpr int kHoles = kPartsElements;
static constexpr int kCompletionSeen = 1;  // flag of a piece
static constexpr int kSpokenOf = 2;        // flag of a villager
static constexpr int kSoundComplete = 15;

static constinit CEditPartsInfo BtEditPartsInfo;  // of a town that isn't the one around the player
static constinit ConstBytes messages;             // of the pieces
// The kind that SeitonAtoraTipBoard puts in front: 1 things, 2 people, as GetTipKind numbers them.
// InitMenuAtora1 doesn't reset it, so it outlives the board.
static constinit int tip_sort_type = 1;

void SetMenuAtoraMessages(ConstBytes file) { messages = file; }
int GetMenuAtraEventFlag() { return TownPieces.tellsStory; }

// --- Questions

int AtraBoardMaxNum(int town) {
    // The table stores no length: it ends at a missing row or at one whose count is 0 or less. A
    // town without pieces gives 0, so the last plate computed from it is -1.
    int count = 0;
    while (const EDITPARTS_DATA* data = GetEditAtraPartsData(town, count)) {
        if (data->count <= 0) break;
        count++;
    }
    return count;
}

// `plate` is a position among the pieces that GetNextParts hands out, not a kind: for plate 2 it
// is asked three times, beginning at -1. Null if there are fewer.
EDITPARTS_INFO* SearchAtoraInfo(int plate) {
    int kind = -1;
    for (int i = 0; i <= plate; i++) {
        kind = TownPieces.parts->GetNextParts(kind);
        if (kind < 0) return nullptr;
    }
    return TownPieces.parts->GetPartsInfo(kind);
}

int AtoraAllTipGet(int kind) { return TownPieces.parts->CheckComplete(kind); }

// Things, and people without a record, count as spoken to, so they don't hold back the event of a
// piece.
int AlreadyPeopleTalk(int town, int chip) {
    const SV_VILLAGER* villager = chip < kFirstPerson ? nullptr : SaveData->GetGrdNPCData(town, chip - kFirstPerson);
    return villager ? villager->talk : 1;
}

// 1 while a finished piece still has an event waiting: complete, as many placed as there are, not
// yet marked as seen, and its people spoken to. As long as that lasts its holes are closed to the
// cursor, and the key functions put `hole` back to 0.
int AtoraCompOrEvent(const EDITPARTS_INFO* info) {
    if (!info) return 0;
    const EDITPARTS_DATA* data = GetEditAtraPartsData(TownPieces.town, info->kind);
    if (!data || data->eventType == 0 || !TownPieces.parts->CheckComplete(info->kind)) return 0;
    if (info->placed != info->count || (info->flags & kCompletionSeen)) return 0;
    return std::ranges::all_of(info->elem, [](const EDITPARTS_INFO::Element& hole) {
        return hole.id < kFirstPerson || hole.value < 0 || AlreadyPeopleTalk(TownPieces.town, hole.id);
    });
}

// A thing whose value is 0 or more stays hidden until the villager of that number carries
// kSpokenOf. ConfirmHole asks this as well, so a hidden thing can't be put in by trying.
int AtraTipCanDisplay(const EDITPARTS_ELEMENT* hole) {
    if (!hole || hole->id >= kFirstPerson || hole->value < 0) return 1;
    const SV_VILLAGER* villager = SaveData->GetGrdNPCData(TownPieces.town, hole->value);
    return !villager || (villager->flags & kSpokenOf) != 0;
}

static const EDITPARTS_ELEMENT* BuiltInHole(const EDITPARTS_INFO* info, int hole) {
    const EDITPARTS_DATA* data = info ? GetEditAtraPartsData(TownPieces.town, info->kind) : nullptr;
    return data ? &data->element[hole] : nullptr;
}

// A hole can be reached unless the one that it waits for waits itself.
static bool IsReachable(int plate, int hole) {
    const EDITPARTS_INFO* info = SearchAtoraInfo(plate);
    if (!info || !Within(hole - 1, kHoles) || info->elem[hole - 1].id < 0) return false;
    // `hole` counts from 1, with 0 for the plate itself, but `arg` is an index from 0, and one out
    // of range means that the hole waits for nothing. If the third hole waits for the second and
    // the second for the first, the cursor reaches the third once the first is done, even while
    // the second is empty.
    const int before = info->elem[hole - 1].arg;
    if (!Within(before, kHoles)) return true;
    const int first = info->elem[before].arg;
    return !Within(first, kHoles) || info->elem[first].done;
}

// The first hole that can be reached, from one number down to another; 0: none.
static int FindHole(int plate, int from, int to) {
    for (int hole = from; hole >= to; hole--) {
        if (IsReachable(plate, hole)) return hole;
    }
    return 0;
}

// --- Messages

static int PieceMessage(const EDITPARTS_INFO* info) { return GetAtraMsgNo(TownPieces.town, info->kind); }

// What something says of itself, or before it was found, a hint.
static int ChipMessage(int chip, bool found) {
    constexpr int kHints = 60;
    return GetAtraMsgNo(TownPieces.town, chip + kFirstChip) + (found ? 0 : kHints);
}

static int HelpMessage() {
    constexpr int kNotYet = 212;
    const TOWN_PIECES& board = TownPieces;
    if (!board.loaded || board.phase == TOWN_PIECES::kAppears) return 0;
    if (board.screen == TOWN_PIECES::kList) {
        const int chip = board.list.pieces[board.list.cursor];
        if (chip >= 0) return ChipMessage(chip, true);
        // Over an empty place the text stays with what is in the hand.
        return board.Holds() ? ChipMessage(board.list.hand.number, true) : 0;
    }
    const EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    if (!info) return 0;
    if (board.hole == 0) return PieceMessage(info);
    const EDITPARTS_INFO::Element& hole = info->elem[board.hole - 1];
    if (hole.id < 0) return 0;
    // The same conditions under which ConfirmHole turns a chip away, so the text and the refusal
    // agree.
    const bool waits = Within(hole.arg, kHoles) && !info->elem[hole.arg].done;
    if (waits || !AtraTipCanDisplay(BuiltInHole(info, board.hole - 1))) return kNotYet;
    return ChipMessage(hole.id, hole.done != 0);
}

// --- Opening and closing

static void GoTo(TOWN_PIECES::Phase phase) {
    TownPieces.phase = phase;
    TownPieces.frame = 0;
}

static void EmptyHand() { InitHaveData(&TownPieces.list.hand); }

void InitMenuAtora1(int mode, int town, std::span<const int> blocks, Bytes buffer) {
    TownPieces = TOWN_PIECES();
    TOWN_PIECES& board = TownPieces;
    board.host = mode;
    InitPersonalBoardMode(&board.list, PERSONAL_BOARD::kTownPieces, town + PERSONAL_BOARD::kFirstTown);
    // The board points CommonMenuMes2 at messages of its own later on; ExitAtoraSelect gives this
    // buffer back.
    board.helpMessages = CommonMenuMes2.GetBuff();
    std::copy_n(blocks.begin(), std::size(board.blocks), board.blocks);
    board.buffer = MenuCalcBufAlignment(buffer);

    CommonMenuMes3.Preset(4);
    CommonMenuMes3.frameOn = false;
    CommonMenuMes3.openMessage = -1;
    AtoraNameMes.Preset(4);
    AtoraNameMes.lines = 4;
    AtoraNameMes.charWidth = GetMenuLangFlag() == kJapanese ? 16 : 12;
    std::ranges::fill(AtoraNameMes.systemSlot, kNoPieceName);
    AtoraNameMes.openMessage = -1;

    const CMenuCursor& cursor = *SaveData->GetMenuCursor();
    if (cursor.forget != 0) return;
    constexpr int kPieces = 4;
    board.screen = cursor.region[kPieces] == TOWN_PIECES::kList ? TOWN_PIECES::kList : TOWN_PIECES::kPlates;
    const int position = std::max<int>(cursor.position[kPieces], 0);
    if (board.screen == TOWN_PIECES::kPlates) {
        // May be too high for this town; InitMenuAtoraSelect clamps it when the number of plates
        // is known.
        board.plate = position;
    } else {
        board.list.cursor = std::min(position, kListSlots - 1);
        // Two rows are left above the cursor: row 5 gives top 3, while rows 0 to 2 leave the list
        // at its beginning.
        SetBoardTop(board.list, std::max(board.list.cursor / kListColumns - 2, 0));
    }
}

void InitMenuAtoraSelect(int town) {
    TOWN_PIECES& board = TownPieces;
    board.town = town;
    // Comes here on opening, after a change of town and after a story. The last two clear `loaded`
    // first, or the old pack and pieces would stay.
    if (!board.loaded) {
        char name[24];
        std::snprintf(name, sizeof name, "a%d.pak", town + 1);
        board.pack.Open(name, board.buffer);
        // The town around the player is changed directly in EditPartsInfo. Another town, or any
        // town seen from a dungeon, is worked on in a loaded copy that needs Save to be kept.
        if (board.host != TOWN_PIECES::kDungeon && town == MapNo) {
            board.parts = &EditPartsInfo;
        } else {
            board.parts = &BtEditPartsInfo;
            board.parts->Load(town, SaveData, 1);
        }
    }
    // Points into the save data: what is moved in the list is changed there at once, without Save.
    board.list.pieces = SaveData->GetElemData(town);
    EmptyHand();
    // The inner max is for a town without pieces: -1 as the upper bound would lie below the lower
    // one, which std::clamp doesn't allow.
    board.plate = std::clamp(board.plate, 0, std::max(AtraBoardMaxNum(town) - 1, 0));
    if (!IsReachable(board.plate, board.hole) || AtoraCompOrEvent(SearchAtoraInfo(board.plate))) board.hole = 0;
    board.scroll = board.RestingScroll();
    AtoraNameMes.openMessage = -1;
}

static void ExitAtoraSelect() {
    TOWN_PIECES& board = TownPieces;
    CMenuCursor& cursor = *SaveData->GetMenuCursor();
    if (cursor.forget == 0) {
        constexpr int kPieces = 4;
        const bool onPlates = board.screen == TOWN_PIECES::kPlates;
        cursor.region[kPieces] = static_cast<int16_t>(board.screen);
        cursor.position[kPieces] = static_cast<int16_t>(onPlates ? board.plate : board.list.cursor);
    }
    CommonMenuMes2.SetBuff(board.helpMessages);
    CommonMenuMes2.openMessage = -1;
    CommonMenuMes3.frameOn = false;
    CommonMenuMes3.Preset(1);
    std::ranges::fill(AtoraNameMes.linePosition, MesPoint{-1, -1});
}

static void EnterTextures() {
    TOWN_PIECES& board = TownPieces;
    char name[24];
    std::snprintf(name, sizeof name, "a%d.img", board.town + 1);
    EnterMenuTextures(board.blocks[1], {board.pack.File(name)});
    board.loaded = true;
}

static void ShowMessagesOfPieces() {
    CommonMenuMes2.SetBuff(messages);
    CommonMenuMes2.openMessage = -1;
}

// --- Things and people in the hand

static void TakeInHand(int chip, THING_PLACE::Side side, int slot) {
    EmptyHand();
    TownPieces.list.hand.number = static_cast<int16_t>(chip);
    TownPieces.list.hand.from = {.side = side, .slot = slot};
}

// Back to where it came from, or if something else lies there by now, to a free place of the list.
static void AtoraMenuTipCancel() {
    TOWN_PIECES& board = TownPieces;
    const IHAVEITEM& hand = board.list.hand;
    if (hand.from.side == THING_PLACE::kPieceHole) {
        board.plate = hand.from.slot / kHoles;
        // The slot belongs to the town on show, because TownKeys refuses to change towns while
        // something is held.
        SearchAtoraInfo(board.plate)->elem[hand.from.slot % kHoles].done = 1;
    } else {
        int16_t* place = board.list.pieces + hand.from.slot;
        int16_t* const end = board.list.pieces + CSaveData::kChips;
        // Happens after an exchange: if something is put down on a full slot 8, what lay there is
        // now held with slot 8 as its origin, and that slot is taken. Sorting the list can fill
        // the origin too.
        if (*place >= 0) place = std::find_if(board.list.pieces, end, [](int chip) { return chip < 0; });
        // No free place: it stays in the hand, and nothing is lost.
        if (place == end) return;
        *place = hand.number;
    }
    EmptyHand();
}

static int GetTipKind(int chip) { return !Within(chip, 100) ? 0 : chip < kFirstPerson ? 1 : 2; }

// Things first or people first; once more, and it is the other way round.
static void SeitonAtoraTipBoard() {
    const std::span<int16_t> list(TownPieces.list.pieces, kListSlots);
    // The kind in front ranks 0, the other 1, and empty places 3, so the gaps gather at the end.
    // Within a rank the numbers decide.
    const auto before = [](int16_t a, int16_t b) {
        const auto rank = [](int chip) {
            const int kind = GetTipKind(chip);
            return kind == 0 ? 3 : kind == tip_sort_type ? 0 : 1;
        };
        return rank(a) != rank(b) ? rank(a) < rank(b) : a < b;
    };
    // A list that is in order already means a repeated request, so the other kind goes first: 3 -
    // 1 = 2, 3 - 2 = 1.
    if (std::ranges::is_sorted(list, before)) tip_sort_type = 3 - tip_sort_type;
    std::ranges::stable_sort(list, before);
}

// --- Keys on the plates

static void GoToList() {
    TOWN_PIECES& board = TownPieces;
    board.screen = TOWN_PIECES::kList;
    // The first column of the second visible row.
    board.list.cursor = kListColumns * (board.list.top + 1);
    board.list.zone = PERSONAL_BOARD::kGrid;
}

static void GoUp() {
    TOWN_PIECES& board = TownPieces;
    const int hole = board.hole;
    if (hole > 3) {
        board.hole -= 3;
    } else if (board.plate > 0) {
        board.plate--;
        if (hole == 0) return;
        const int below = FindHole(board.plate, hole + 3, 4);
        board.hole = below ? below : FindHole(board.plate, hole, 1);
    }
}

static void GoDown() {
    TOWN_PIECES& board = TownPieces;
    const int hole = board.hole, last = AtraBoardMaxNum(board.town) - 1;
    if (hole >= 1 && hole <= 3) {
        // The same column or one further left: from 3 it tries 6, 5 and 4. Only if the lower row
        // offers nothing does the cursor go on to the next plate.
        if (const int below = FindHole(board.plate, hole + 3, 4)) {
            board.hole = below;
            return;
        }
    }
    if (board.plate >= last) return;
    board.plate++;
    if (hole > 0) board.hole = FindHole(board.plate, hole > 3 ? hole - 3 : hole, 1);
}

static void GoRight() {
    TOWN_PIECES& board = TownPieces;
    const EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    const bool atEnd = board.hole == 3 || board.hole == 6;
    // A way to the right that is barred for whatever reason leads to the list, so the list can be
    // reached from every plate.
    if (!info || AtoraCompOrEvent(info) || atEnd || !IsReachable(board.plate, board.hole + 1)) return GoToList();
    board.hole++;
}

// The sound; -1: it has played already.
static int ConfirmHole(EDITPARTS_INFO& info) {
    TOWN_PIECES& board = TownPieces;
    const int index = board.hole - 1;
    EDITPARTS_INFO::Element& hole = info.elem[index];
    // A complete piece is locked: its chips can't be taken out again.
    if (AtoraAllTipGet(info.kind)) return kSoundCancel;
    if (!board.Holds()) {
        // A filled hole that waits for this one would lose its condition, so chips that build on
        // each other come out in reverse order.
        const bool needed = std::any_of(&info.elem[index], std::end(info.elem),
                                        [&](const auto& other) { return other.arg == index && other.done; });
        if (!hole.done || needed) return kSoundCancel;
        // The slot holds plate and hole in one number: with six holes, plate 2 and index 1 give
        // 13, which AtoraMenuTipCancel splits into 13 / 6 = 2 and 13 % 6 = 1.
        TakeInHand(hole.id, THING_PLACE::kPieceHole, board.plate * kHoles + index);
        hole.done = 0;
        return kSoundTakeOut;
    }
    const bool waits = Within(hole.arg, kHoles) && !info.elem[hole.arg].done;
    if (board.list.hand.number != hole.id || hole.done || waits || !AtraTipCanDisplay(BuiltInHole(&info, index))) {
        return kSoundCancel;
    }
    hole.done = 1;
    EmptyHand();
    // Asked after `done` is set, since this chip may be the last one missing.
    if (!AtoraAllTipGet(info.kind)) return kSoundPutIn;
    ComMenuSePlay(kSoundComplete);
    GoTo(TOWN_PIECES::kFlashes);
    board.hole = 0;
    return -1;
}

static int ConfirmPlate(int* sound) {
    TOWN_PIECES& board = TownPieces;
    EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    if (!info) return kPiecesOpen;
    *sound = kSoundCancel;
    if (board.host == TOWN_PIECES::kTown) {
        // For this host the plates are for looking: cross brings the warning before the hole or
        // the hand is considered.
        board.phase = TOWN_PIECES::kWarns;
    } else if (board.hole > 0) {
        *sound = ConfirmHole(*info);
    } else if (!board.Holds()) {
        const bool here = board.host == TOWN_PIECES::kBuilding && NowEditMap == board.town;
        // The piece needn't be complete to be chosen, there must only be one left to place: with 2
        // of 3 placed the player goes building, with 3 of 3 a story may follow instead.
        if (info->placed != info->count && here) {
            *sound = -1;
            return kPiecesChosen;
        }
        if (AtoraAllTipGet(info->kind) && GetTownRow(board.town).tellsStories) {
            GoTo(TOWN_PIECES::kCompletes);
            *sound = -1;
        }
    }
    return kPiecesOpen;
}

static int Cancel() {
    if (!TownPieces.Holds()) return kPiecesCloses;
    // What is held goes back first; the board closes on another press, when the hand is empty.
    AtoraMenuTipCancel();
    return kPiecesOpen;
}

// For development, with the second controller: pieces fill and empty themselves.
static void DevelopmentKeys() {
    if (!DebugMode) return;
    TOWN_PIECES& board = TownPieces;
    const auto fill = [&](EDITPARTS_INFO& info, bool talks) {
        for (EDITPARTS_INFO::Element& hole : info.elem) {
            if (hole.id < 0) continue;
            hole.done = 1;
            SV_VILLAGER* villager = talks && hole.id >= kFirstPerson
                                        ? SaveData->GetGrdNPCData(board.town, hole.id - kFirstPerson)
                                        : nullptr;
            if (villager) villager->talk++;
        }
        board.hole = 0;
    };
    if (GamePad.Down2(kPadCross) && GamePad.On2(kPadCircle)) {
        for (EDITPARTS_INFO& info : board.parts->parts) {
            info.enabled = 1;
            fill(info, true);
        }
        ComMenuSePlay(kSoundDecide);
        return;
    }
    if (GamePad.Down2(kPadCross) && GamePad.On2(kPadDown)) {
        for (int villager = 0; villager < 20; villager++) {
            if (SV_VILLAGER* record = SaveData->GetGrdNPCData(board.town, villager)) record->flags |= kSpokenOf;
        }
        return;
    }
    EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    if (!info) return;
    if (GamePad.Down2(kPadCross)) {
        fill(*info, false);
        // Marked as seen, so no event waits for it. The L1 case clears the flags and raises the
        // talk counts, which lets the event wait.
        info->flags = kCompletionSeen;
    }
    if (GamePad.Down2(kPadL1)) {
        fill(*info, true);
        info->flags = 0;
    }
    const auto empty = [&](bool all) {
        const std::span<int16_t> list(board.list.pieces, kListSlots);
        for (EDITPARTS_INFO::Element& hole : info->elem) {
            const auto place = std::ranges::find_if(list, [](int chip) { return chip < 0; });
            // `all` gives out the chips of unfilled holes too. With the list full, a hole keeps
            // its state, so its chip isn't lost.
            if (hole.id < 0 || !(hole.done || all) || place == list.end()) continue;
            *place = static_cast<int16_t>(hole.id);
            hole.done = 0;
        }
        info->flags = 0;
    };
    if (GamePad.Down2(kPadCircle)) empty(true);
    if (GamePad.Down2(kPadR1)) {
        std::printf("info----------,,,\tID \t\t%d\n\t\tcomplete_event\t\t%d\n", info->kind, info->event_type);
        empty(false);
    }
    if (GamePad.Down2(kPadTriangle)) {
        fill(*info, true);
        const bool here = board.host == TOWN_PIECES::kBuilding && NowEditMap == board.town;
        if (AtoraCompOrEvent(info) && here) GoTo(TOWN_PIECES::kCompletes);
        ComMenuSePlay(kSoundDecide);
    }
}

static int AtoraBoardKey() {
    TOWN_PIECES& board = TownPieces;
    const int plateBefore = board.plate, holeBefore = board.hole;
    int result = kPiecesOpen, sound = -1;
    if (GamePad.Down(kPadDirections)) {
        if (GamePad.Down(kPadUp)) {
            GoUp();
        } else if (GamePad.Down(kPadDown)) {
            GoDown();
        } else if (GamePad.Down(kPadLeft)) {
            // The left column of either row leads to the plate; without the case for 4 the cursor
            // would jump to 3, at the end of the upper row.
            board.hole = board.hole == 4 ? 0 : std::max(board.hole - 1, 0);
        } else {
            GoRight();
            if (board.screen == TOWN_PIECES::kList) sound = kSoundCursor;
        }
        // GoUp and GoDown carry a hole number over to the new plate, whose holes may be closed by
        // a waiting event.
        if (board.screen == TOWN_PIECES::kPlates && AtoraCompOrEvent(SearchAtoraInfo(board.plate))) board.hole = 0;
    } else if (GamePad.Down(kPadCross)) {
        result = ConfirmPlate(&sound);
    } else if (GamePad.Down(kPadCircle)) {
        sound = kSoundCancel;
        result = Cancel();
    }
    // Compared at the end, so a direction that leads nowhere stays silent, and a chip going back
    // to another plate sounds like a move.
    if (board.plate != plateBefore || board.hole != holeBefore) sound = kSoundCursor;
    if (sound >= 0) ComMenuSePlay(sound);
    if (result == kPiecesOpen) DevelopmentKeys();
    return result;
}

// --- Keys on the list

static void GoToPlates() {
    TOWN_PIECES& board = TownPieces;
    board.screen = TOWN_PIECES::kPlates;
    const EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    // Keeps roughly to the height of the cursor: the two upper visible rows lead to holes 3, 2, 1,
    // lower ones begin at 6.
    const bool upper = board.list.cursor < kListColumns * (board.list.top + 2);
    board.hole = !info || AtoraCompOrEvent(info) ? 0 : FindHole(board.plate, upper ? 3 : 6, 1);
    ComMenuSePlay(kSoundCursor);
}

static int AtoraTipKey() {
    TOWN_PIECES& board = TownPieces;
    const int before = board.list.cursor;
    if (PersonalBoardKey()) {
        GoToPlates();
        return kPiecesOpen;
    }
    if (board.list.cursor != before) ComMenuSePlay(kSoundCursor);
    if (GamePad.Down(kPadCross)) {
        int16_t& place = board.list.pieces[board.list.cursor];
        const int16_t there = std::max<int16_t>(place, -1), held = board.list.hand.number;
        if (there == held) {
            ComMenuSePlay(kSoundCancel);
            return kPiecesOpen;
        }
        // An exchange in one step: what lay here goes into the hand, or -1 if the place was free.
        // Its origin is this slot, although the slot is now taken; AtoraMenuTipCancel looks for
        // another in that case.
        place = held;
        TakeInHand(there, THING_PLACE::kPieceList, board.list.cursor);
        ComMenuSePlay(kSoundDecide);
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        return Cancel();
    } else if (GamePad.Down(kPadSquare)) {
        ComMenuSePlay(kSoundDecide);
        SeitonAtoraTipBoard();
    }
    return kPiecesOpen;
}

// --- A frame

// True: another town is shown.
static bool TownKeys() {
    constexpr int kNext = kPadR1 | kPadR2, kPrevious = kPadL1 | kPadL2;
    TOWN_PIECES& board = TownPieces;
    if (!GamePad.Down(kNext | kPrevious)) return false;
    // The hand remembers a slot of this town, which would mean a different place in the next one.
    if (board.Holds()) {
        ComMenuSePlay(kSoundCancel);
        return false;
    }
    const int towns = GetAtoraMaxVillage() - PERSONAL_BOARD::kFirstTown + 1;
    // Wraps at both ends: with 5 towns, one back from 0 is (0 + 4) % 5 = 4. A single town leads to
    // itself, and nothing is loaded.
    const int town = (board.town + (GamePad.Down(kNext) ? 1 : towns - 1)) % towns;
    if (town == board.town) return false;
    // Has to come before InitMenuAtoraSelect, which may load the next town into the same
    // BtEditPartsInfo and overwrite these changes.
    board.parts->Save(board.town, SaveData);
    board.list.page = town + PERSONAL_BOARD::kFirstTown;
    board.loaded = false;
    InitMenuAtoraSelect(town);
    GoTo(TOWN_PIECES::kOtherTown);
    ComMenuSePlay(kSoundDecide);
    return true;
}

static int RunKeys() {
    TOWN_PIECES& board = TownPieces;
    const int result = board.screen == TOWN_PIECES::kPlates ? AtoraBoardKey() : AtoraTipKey();
    if (result == kPiecesCloses) {
        GoTo(TOWN_PIECES::kCloses);
        board.parts->Save(board.town, SaveData);
        // Done as the fade begins, so the menu's own messages are back while the board is still
        // being drawn.
        ExitAtoraSelect();
    } else if (result == kPiecesChosen) {
        EditMenuStatus.cursor = EDIT_MENU_STATUS::kPlace;
        EditMenuStatus.parts = SearchAtoraInfo(board.plate)->kind;
        ExitAtoraSelect();
        ComMenuSePlay(kSoundDecide);
    } else {
        TownKeys();
    }
    return result;
}

static int Complete() {
    TOWN_PIECES& board = TownPieces;
    if (GetTownRow(board.town).tellsStories) {
        board.tellsStory = true;
        GetPrevDawnLordSndVol();
        SndBgmFadeOut(45, 0);
        // Without GoTo, so the count that began with kCompletes runs on into TellStory.
        board.phase = TOWN_PIECES::kToStory;
        return kPiecesOpen;
    }
    board.phase = TOWN_PIECES::kRuns;
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kComplete;
    EditMenuStatus.completed = SearchAtoraInfo(board.plate)->kind;
    ExitAtoraSelect();
    MenuPadOff();
    return kPiecesComplete;
}

static void TellStory() {
    constexpr int kMusicEnds = 50, kStoryBegins = 71;
    TOWN_PIECES& board = TownPieces;
    if (board.frame < kMusicEnds) SndStep();
    if (board.frame == kMusicEnds) SndBgmStop();
    if (board.frame < kStoryBegins) return;
    // The story takes over the board's buffer and texture block, and the town is set up again
    // afterwards. A town held in BtEditPartsInfo is then read from the save data, so its changes
    // have to be there first.
    board.parts->Save(board.town, SaveData);
    board.phase = TOWN_PIECES::kStory;
    const int blocks[] = {board.blocks[1]};
    InitDawnLordEvent(SearchAtoraInfo(board.plate)->kind, blocks, board.buffer);
}

static int StepPhase() {
    constexpr int kFadeFrames = 16, kFlashFrames = 41, kOtherTownFrames = 25, kFromStoryFrames = 65;
    TOWN_PIECES& board = TownPieces;
    const auto runsAfter = [&](int frames) {
        if (board.loaded && board.frame >= frames) board.phase = TOWN_PIECES::kRuns;
        return board.phase == TOWN_PIECES::kRuns;
    };
    switch (board.phase) {
        case TOWN_PIECES::kRuns: return RunKeys();
        case TOWN_PIECES::kOtherTown: {
            const int result = RunKeys();
            // Keys work while the other town comes in, and RunKeys may have begun a new phase,
            // such as the closing, which must not be turned into kRuns.
            if (board.phase == TOWN_PIECES::kOtherTown) runsAfter(kOtherTownFrames);
            return result;
        }
        case TOWN_PIECES::kAppears:
            // True once, at the change to kRuns; until then CommonMenuMes2 keeps the messages of
            // the menu.
            if (runsAfter(kFadeFrames)) ShowMessagesOfPieces();
            return kPiecesOpen;
        // A town can be left before its pictures arrive. There is nothing to fade then, so the
        // board closes at once.
        case TOWN_PIECES::kCloses: return board.loaded && board.frame < kFadeFrames ? kPiecesCloses : kPiecesClosed;
        case TOWN_PIECES::kFlashes: runsAfter(kFlashFrames); return kPiecesOpen;
        case TOWN_PIECES::kCompletes: return Complete();
        case TOWN_PIECES::kToStory: TellStory(); return kPiecesOpen;
        case TOWN_PIECES::kStory:
            if (DawnLordEventKey()) {
                GoTo(TOWN_PIECES::kFromStory);
                // Cleared before the call below, which opens the pack only while `loaded` is
                // false.
                board.loaded = board.tellsStory = false;
                InitMenuAtoraSelect(board.town);
            }
            return kPiecesOpen;
        case TOWN_PIECES::kFromStory:
            SndStep();
            runsAfter(kFromStoryFrames);
            return kPiecesOpen;
        case TOWN_PIECES::kWarns:
            if (GamePad.Down(kPadCross | kPadCircle)) board.phase = TOWN_PIECES::kRuns;
            return kPiecesOpen;
        default: return kPiecesOpen;
    }
}

int MenuAtoraSelectKey() {
    if (TownPieces.loaded) {
        // The count stands still until the pictures are there, so slow loading delays the end of a
        // phase rather than cutting into it.
        TownPieces.frame++;
    } else if (TownPieces.phase != TOWN_PIECES::kCloses && TownPieces.pack.Arrived()) {
        EnterTextures();
    }
    const int result = StepPhase();
    // Not once the board is being left: ExitAtoraSelect has given the old messages back, and the
    // board's numbers would be looked up in them.
    if (result == kPiecesOpen) ShowMenuMes(CommonMenuMes2, HelpMessage());
    return result;
}

/*
 * Works the board of pieces through the pad: what was found goes from the list into the holes that
 * still miss it. The building menu in town and the menu on a floor lead to the same filling, which
 * looks a piece up, takes it from the list, then walks to its house and hole. TownPieces is only
 * read here, to see where the cursor has come to and which phase runs; the steps wait for kRuns
 * before they go on.
 */
#include "runs/board_player.h"

#include <algorithm>
#include <string>

#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_rows.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/story_player.h"
#include "runs/town_builder.h"
#include "screens/towns/town_pieces_local.h"
#include "town/town_mode.h"

static Play BoardOpens() {
    co_await Until([] { return TownPieces.loaded && TownPieces.phase == TOWN_PIECES::kRuns; }, "the board of pieces");
    co_await Wait(20);
}

static Play TakeFromList(int place) {
    constexpr int kColumns = PERSONAL_BOARD::kColumns;
    // A reference, so that the loops see the cursor move. The row comes first, then the place
    // within it.
    const int& cursor = TownPieces.list.cursor;
    while (TownPieces.screen != TOWN_PIECES::kList) co_await Press(kPadRight);
    while (cursor / kColumns != place / kColumns) co_await Press(cursor < place ? kPadDown : kPadUp);
    while (cursor != place) co_await Press(cursor < place ? kPadRight : kPadLeft);
    co_await Press(kPadCross);
}

static Play PointAtPlate(int kind) {
    while (TownPieces.screen != TOWN_PIECES::kPlates || TownPieces.hole != 0) co_await Press(kPadLeft);
    // Goes by comparing kinds, so these must rise from top to bottom. A plate without data sends
    // the cursor up.
    for (const EDITPARTS_INFO* at; !(at = SearchAtoraInfo(TownPieces.plate)) || at->kind != kind;)
        co_await Press(at && at->kind < kind ? kPadDown : kPadUp);
}

// Holes lie in two rows of three, beside the house's own picture.
static Play PutInto(int kind, int hole) {
    constexpr int kRow = 3;
    co_await PointAtPlate(kind);
    // Hole 4 is two steps right and one down. The board counts holes from 1, as 0 is the house
    // itself, so its cursor must then say 5.
    co_await Press(kPadRight, 1 + hole % kRow);
    if (hole >= kRow) co_await Press(kPadDown);
    if (TownPieces.hole != hole + 1) GiveUp("the cursor doesn't reach hole " + std::to_string(hole));
    co_await Press(kPadCross);
    co_await Wait(10);
    if (TownPieces.Holds()) co_await Press(kPadCircle);  // nobody has spoken of it yet
    co_await Until([] { return TownPieces.phase == TOWN_PIECES::kRuns; }, "the end of the flash");
}

// -1: he hasn't found it.
static int PlaceInList(int thing) {
    const int16_t* const found = TownPieces.list.pieces;
    const auto place = std::find(found, found + CSaveData::kChips, thing) - found;
    return thing < 0 || place == CSaveData::kChips ? -1 : static_cast<int>(place);
}

static Play FillAll() {
    for (const EDITPARTS_INFO& house : TownPieces.parts->parts) {
        for (int hole = 0; CheckPartsInfo(&house) && hole < kPartsElements; hole++) {
            // Looked up anew for each hole, so it doesn't matter if taking a piece moves the
            // others in the list.
            const int place = house.elem[hole].done ? -1 : PlaceInList(house.elem[hole].id);
            if (place < 0) continue;
            co_await TakeFromList(place);
            co_await PutInto(house.kind, hole);
        }
    }
}

Play FillHouses() {
    co_await BeginBuilding();
    co_await Press(kPadTriangle);
    co_await Until([] { return TownMode.GameMode == kTownBuildingMenu; }, "the building menu");
    co_await Wait(60);
    co_await Press(kPadCross);
    co_await BoardOpens();
    co_await FillAll();
    co_await EndBuilding();
}

static Play HearStories() {
    for (int page = 0; page < kStories; page++) {
        // Flags follow the pages: page 4 has been told if flag 234 is set.
        if (!AtoraAllTipGet(page) || IsTold(kFirstStory + page)) continue;
        co_await PointAtPlate(page);
        co_await Press(kPadCross);
        co_await Until([] { return TownPieces.phase == TOWN_PIECES::kStory; }, "a story", 300);
        co_await PressUntil(
            kPadCross, [] { return TownPieces.phase == TOWN_PIECES::kRuns; }, "the story's end");
        co_await Wait(20);
    }
}

Play FillBelow() {
    constexpr int kPieces = 3;
    co_await OpenMenuBelow();
    co_await OpenScreen(kPieces);
    co_await BoardOpens();
    co_await FillAll();
    // Comes after the filling, which may complete a page: HearStories passes over those for which
    // AtoraAllTipGet says no.
    if (GetTownRow(TownPieces.town).tellsStories) co_await HearStories();
    co_await PressUntil(kPadCircle, WalksOnFloor, "the floor behind the board");
}

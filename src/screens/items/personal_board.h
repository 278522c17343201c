// What the party carries, as a board that other screens show at their side: a grid of five columns, tabs, a bin.
//
// The player's hand takes a thing from one place and puts it down at another, or at one of the host's own places. The
// party's record changes at once. One board is in use at a time: the one opened last.

#pragma once

#include "party/party_status.h"
#include "party/things.h"

struct PERSONAL_BOARD {
    enum Kind {
        kPages = 0,      // L1 and R1 turn to other pages
        kOnePage = 1,    // the host says which
        kTownPieces = 2  // one page, and no bin
    };
    enum Page { kItems = 0, kWeapons = 1, kAttachments = 2, kFirstTown = 3, kLastTown = 8 };
    enum Zone { kGrid = 1, kBin = 2 };
    static constexpr int kColumns = 5, kRowsShown = 4, kCell = 40;          // pixels
    static constexpr int kWeaponPlaces = CDngStatusData::kOrdinaryWeapons;  // of a member
    static constexpr int kAttachmentPlaces = CDngStatusData::kOrdinaryAttachments;
    static constexpr int kTownPlaces = 120;

    Kind kind = kPages;
    int page = kItems;
    Zone zone = kGrid;
    int cursor = 0;             // a place on the page
    int top = 0;                // the first row that shows
    float gridY = 0;            // where the first row is drawn
    float scrollY = 0;          // and the scroll bar's thumb
    int binFrame = -1;          // of the bin's animation; -1: it rests
    int16_t* pieces = nullptr;  // the town's, on the pages of towns

    IHAVEITEM hand;        // the thing carried about
    THING_PLACE underWay;  // something flies there: it isn't drawn yet
};
extern PERSONAL_BOARD* PerBoardPt;  // the one in use

void InitPersonalBoardMode(PERSONAL_BOARD* board, PERSONAL_BOARD::Kind kind, int page);
// Shows a row at once, without gliding there.
void SetBoardTop(PERSONAL_BOARD& board, int top);

// --- keys. Once a frame; 1: the player pushed out of the grid to the left.

int PersonalBoardKey();
int BoardModeChangeKey();  // 1: another page
void PersonalBoardLimmitCheck();
int PersonalBoardKeySub();

// --- carrying (board_hand.cpp)

inline THING_PLACE OnBoard(int page, int position) { return {THING_PLACE::kBoard, page, position}; }

enum BoardMove { kBoardRefused = 0, kBoardMoved = 1, kBoardItemUsed = 2 };
// Takes, puts down or exchanges; or uses an item on a weapon.
BoardMove PersonalBoardItemGetorSwap(int position);
// The same with any place, but nothing is used. False: it can't lie there, or there is nothing to move.
bool ExchangeWithHand(const THING_PLACE& place);
// Puts back what is carried: to where it came from, or if something lies there by now, to a free place on the same
// side. When that side is full, what can lie on the screen's other side goes over: `besides`, with a slot when it has
// others than the thing's kind says. The hand keeps a thing only while the party holds too much.
void PersonalBoardItemCancel(THING_PLACE::Side besides, int slot = 0);
void EmptyBoardHand(PERSONAL_BOARD& board);
// Whether a thing can lie there, whatever lies there now.
bool MayLie(const THING& thing, const THING_PLACE& place);

// --- questions

int PersonalRetMax(int page);                            // how many places a page has
int SearchBoardNowPosItemExist(int page, int position);  // -1: nothing
int GetBoardSpace(int item);                             // a free place for it, or -1
int GetNowModeMaxNum(int page, int* over = nullptr);     // how many the party holds; `over` is set when too many
int IsEnableTrushThrow(int item);
bool IsInUse(int page, int position);  // a weapon that somebody fights with

// Places of the bag that can't take anything, because what lies at hand counts too.
void SetMenuTrushMark(const ITEM_PACK* pack);
void DeleteMenuTrushMark();
bool IsPlaceReserved(int position);

// --- drawing

void DrawPersonalBoard(int x, int y, int page, int alpha);
// Above a board that L1 and R1 turn.
void DrawPageArrows(int left, int right);
void CommonTrushDraw(int x, int y, int alpha);
void CommonMoneyBoardDraw(int x, int y, int money, int alpha);

// Its parts, for lists that look like it. Cells and the icons in their middle begin so far right of the frame's edge.
inline constexpr int kCellsInFrame = 20, kIconsInFrame = 24;
// Rows are cut to those from `top` to before `bottom`.
enum BoardRows { kRowPairs = 0, kRowsOfShop = 1, kRowsOfMembers = 2 };  // where separators lie
void DrawPerBoardDraw(int rows, int capacity, int x, int y, int top, int bottom, int alpha);
void CommonIconDraw(int page, int capacity, int x, int y, int top, int bottom, int alpha);
void PersonalBoardTagDraw(int page, int x, int y, int hideCaption, int alpha);
void PersonalBoardDrawWaku(int x, int y, int alpha);
void PersonalBoardScrlBarDraw(int capacity, int x, int y, float& thumbY, int topRow, int alpha);
void PersonalBoardMaxDraw(int capacity, int x, int y, int alpha);

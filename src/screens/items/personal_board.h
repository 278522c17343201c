// What the party carries, as a board that other screens show at their side: a grid of five columns, tabs, a bin.
//
// The player's hand takes a thing from one place and puts it down at another, or at one of the host's own places. The
// party's record changes at once. One board is in use at a time: the one opened last.

#pragma once

#include "party/carried_item.h"
#include "party/party_status.h"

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

    int kind = kPages;
    int page = kItems;
    int zone = kGrid;
    int cursor = 0;             // a place on the page
    int top = 0;                // the first row that shows
    float gridY = 0;            // where the first row is drawn
    float scrollY = 0;          // and the scroll bar's thumb
    int binFrame = -1;          // of the bin's animation; -1: it rests
    int16_t* pieces = nullptr;  // the town's, on the pages of towns

    IHAVEITEM hand;  // the thing carried about, and its record
    WEAPON_HAVE handWeapon = {};
    ATTACH_LIST handAttach = {};
    int equippedMemo = -1;  // the weapon in the hand was in use, from this slot
};
extern PERSONAL_BOARD* PerBoardPt;  // the one in use

void InitPersonalBoardMode(CDngStatusData* status, PERSONAL_BOARD* board, int kind, int page);
// Shows a row at once, without gliding there.
void SetBoardTop(PERSONAL_BOARD& board, int top);

// --- keys. Once a frame; 1: the player pushed out of the grid to the left.

int PersonalBoardKey();
int BoardModeChangeKey();  // 1: another page
void PersonalBoardLimmitCheck();
int PersonalBoardKeySub();

// --- carrying

enum BoardMove { kBoardRefused = 0, kBoardMoved = 1, kBoardItemUsed = 2 };
// Takes, puts down or exchanges; or uses an item on a weapon.
BoardMove PersonalBoardItemGetorSwap(int position);
void PersonalBoardItemCancel();  // back to where it came from
void EmptyBoardHand(PERSONAL_BOARD& board);

// --- questions

int PersonalRetMax(int page);                            // how many places a page has
int SearchBoardNowPosItemExist(int page, int position);  // -1: nothing
int GetBoardSpace(int item, int* kind = nullptr);        // a free place, or -1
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

// Its parts, for lists that look like it. Rows are cut to those from `top` to before `bottom`.
enum BoardRows { kRowPairs = 0, kRowsOfShop = 1, kRowsOfMembers = 2 };  // where separators lie
void DrawPerBoardDraw(int rows, int capacity, int x, int y, int top, int bottom, int alpha);
void CommonIconDraw(int page, int capacity, int x, int y, int top, int bottom, int alpha);
void PersonalBoardTagDraw(int page, int x, int y, int hideCaption, int alpha);
void PersonalBoardDrawWaku(int x, int y, int alpha);
void PersonalBoardScrlBarDraw(int capacity, int x, int y, float& thumbY, int topRow, int alpha);
void PersonalBoardMaxDraw(int capacity, int x, int y, int alpha);

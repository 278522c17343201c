// What the parts of the board of town pieces share.

#pragma once

#include "menu/menu_files.h"
#include "party/parts_catalogue.h"
#include "party/town_tables.h"
#include "screens/items/personal_board.h"
#include "screens/towns/town_pieces_board.h"

struct TOWN_PIECES {
    enum Screen { kPlates = 0, kList = 1 };
    enum Phase {
        kRuns = 0,
        kAppears = 1,
        kCloses = 2,
        kCompletes = 3,
        kFlashes = 4,  // the last thing of a piece is in
        kOtherTown = 6,
        kToStory = 7,
        kStory = 8,
        kFromStory = 9,
        kWarns = 10,
    };
    enum Host { kDungeon = 0, kTown = 1, kBuilding = 2 };

    Screen screen = kPlates;
    int host = kDungeon;
    int town = 0;
    int plate = 0;  // under the cursor
    int hole = 0;   // 0: the piece itself, 1 to 6: its holes
    PERSONAL_BOARD list;
    Phase phase = kAppears;
    int frame = 0;  // of the phase, since the pictures are there
    bool tellsStory = false;
    ConstBytes helpMessages;  // what the help window read before

    // Only the picture reads these, and moves them.
    int scroll = 0;  // y of the first plate, on its way to RestingScroll()
    float handX = 0, handY = 0;

    CEditPartsInfo* parts = nullptr;  // the town's
    int blocks[2] = {};               // the host's pictures, the town's
    Bytes buffer;
    CMenuPack pack;
    bool loaded = false;  // the town's pictures

    bool Holds() const { return list.hand.number >= 0; }

    static constexpr int kPlatePitch = 130, kPlateAtCursor = 146;  // y
    int RestingScroll() const { return kPlateAtCursor - kPlatePitch * plate; }
};
extern TOWN_PIECES TownPieces;

int AtraBoardMaxNum(int town);               // how many plates there are
EDITPARTS_INFO* SearchAtoraInfo(int plate);  // null: an empty one
int AtoraAllTipGet(int kind);
int AlreadyPeopleTalk(int town, int chip);
int AtoraCompOrEvent(const EDITPARTS_INFO* info);  // its completion event is due
int AtraTipCanDisplay(const EDITPARTS_ELEMENT* hole);

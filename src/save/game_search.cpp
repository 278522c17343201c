/*
 * Walks through the card ports: the search job tells what card is there, a formatted one that
 * passes McCheckMCPs2 then has its directory read, and the first that holds a game ends the walk
 * with `port` left on it.
 */
#include "save/game_search.h"

#include "save/card_access.h"

void CGameSearch::Begin() {
    found = false;
    ended = McAccess.InitForMC() != 0;
    McAccess.SetFuncNo(kCardSearch);
}

bool CGameSearch::Step() {
    if (ended) return true;
    // Read before Step, which leaves kCardIdle behind a finished job.
    const int job = McAccess.GetFuncNo();
    const int result = McAccess.Step();
    if (result == 0) return false;
    const MC_CARD_INFO& card = McAccess.Card();
    if (job == kCardSearch && result > 0 && McAccess.McCheckMCPs2(card) && card.formatted) {
        McAccess.SetFuncNo(kCardReadDirectory);
        return false;
    }
    for (int file = 0; file < kSaveFiles; file++) found |= card.dirExists && McAccess.CheckFileNo(file);
    if (!found) TakeNextCard();
    ended |= found;
    return ended;
}

void CGameSearch::TakeNextCard() {
    ended = ++McAccess.port == kMcPorts;
    if (ended) McAccess.port = 0;
    McAccess.SetFuncNo(ended ? kCardIdle : kCardSearch);
}

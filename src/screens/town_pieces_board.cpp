/*
 * Each function ignores its arguments and hands its name to NotBuilt(). Those with a result also
 * pass a value, kPiecesClosed or 0, and return what comes back.
 */
#include "screens/town_pieces_board.h"

#include "core/not_built.h"

void InitMenuAtora1(int, int, std::span<const int>, Bytes) { NotBuilt("InitMenuAtora1"); }
void InitMenuAtoraSelect(int) { NotBuilt("InitMenuAtoraSelect"); }
int MenuAtoraSelectKey() { return NotBuilt("MenuAtoraSelectKey", static_cast<int>(kPiecesClosed)); }
void DrawMenuAtoraSelect() { NotBuilt("DrawMenuAtoraSelect"); }
int GetMenuAtraEventFlag() { return NotBuilt("GetMenuAtraEventFlag", 0); }
void SetMenuAtoraMessages(ConstBytes) { NotBuilt("SetMenuAtoraMessages"); }
void DrawAtoraParts(int, int, int, int, int, int) { NotBuilt("DrawAtoraParts"); }

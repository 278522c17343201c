// The board of town pieces, as screen of the in-game menu and of the building mode's.

#pragma once

#include <span>

#include "platform/reader.h"

struct EDITPARTS_INFO;

// `mode`: 0 in the dungeon, 1 in town, 2 in the building mode.
void InitMenuAtora1(int mode, int town, std::span<const int> blocks, Bytes buffer);
void InitMenuAtoraSelect(int town);

// Each frame from when the host's icons have made room until kPiecesClosed: closing takes a while.
enum PiecesResult { kPiecesOpen, kPiecesChosen, kPiecesComplete, kPiecesCloses, kPiecesClosed };
int MenuAtoraSelectKey();
void DrawMenuAtoraSelect();

// 1: a picture story runs. The hosts hide their icons and their help window.
int GetMenuAtraEventFlag();
// "atrames.bin" of the host's pack.
void SetMenuAtoraMessages(ConstBytes messages);

// A thing or a person that belongs into a piece, 36 x 36, cut to the rows from `top` to before `bottom`.
void DrawAtoraParts(int x, int y, int chip, int top, int bottom, int alpha);
// How many copies of a piece are still to be set down, of how many.
void DrawAtraBuildNum(const EDITPARTS_INFO& info, int x, int y, int alpha);

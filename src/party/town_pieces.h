// The pieces that towns are built of, by their number: 0 to 23 parts, from 40 on what belongs into them.

#pragma once

class CEditPartsInfo;

inline constexpr int kNoPieceName = 999;  // an empty message
inline constexpr int kTakenAwayName = 998;
// The system message that names a piece of a town.
int GetAtraMsgNo(int town, int piece);

// All that stood in the town was taken away when its wishes had come true, and nothing has been found since.
bool IsTakenAway(int town, const CEditPartsInfo& parts);

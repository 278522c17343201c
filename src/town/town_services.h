// Small services of a town.

#pragma once

#include "platform/vu0.h"

class CMapParts;
struct BG_READ_SLOT;
struct EDITPARTS_INFO;

// 0: the disc has no such house. `path` loses its last letter, the hour's, when only one for all hours is there.
int FindHouse(char* path);
// The same, and reads its files in the background, while the door opens.
void EdMapJump(char* path);

// Its files, once they have arrived. Null: the disc has none.
enum HouseFile { kHouseScene, kHouseDescription, kHousePictures, kHouseFiles };
const BG_READ_SLOT* GetHouseFile(HouseFile file);

// Shows a part's elements that are in place, and what is there in their stead until then.
void EdPartsObjectOnOff(CMapParts& parts, const EDITPARTS_INFO& info, int variant);

// How high the building cursor floats there, and where a move takes it: it stays in the map's cursor boxes.
float GetMaxHeightCursor(const Vector& pos);
void LimitEditCursorPos(Vector& pos, const Vector& move);

// A sound that all maps have: 0 to 14.
enum TownSound { kSoundPause = 1, kSoundPauseEnds = 2, kSoundPartsRemoved = 14 };
void EdSePlay(int id, int volume = -1);

// What is heard in a town, by the hour and by place; doors; and who is drawn with which shadow.
//
// Things that sound (water, fires, machines) hang on the parts of the map. Each frame EdSetSoundSrcVol() gathers those
// near the camera and mixes them into at most four looping effects.

#pragma once

#include <span>

#include "platform/vu0.h"

class CCharacter;
class CEditGround;
class CMapParts;
class CNPCharacter;
struct DEPTH_OF_FIELD_INFO;
struct EDIT_EFFECT_INFO;
struct ED_EVENT_INFO;
struct EPARTS_FUNC_DATA;

// Music is for daylight: it fades from 16 to 18 o'clock and comes back at 8.
void EdSetBgmVol(float time);
void EdAmbientPlay(float time);
void EdSetAmbientVol(float fraction);

void EdInitSoundSrc();
// Eye and direction are the camera's.
void EdSetSoundSrcVol(float time, std::span<CMapParts* const> parts, const Vector& eye, const Vector& direction);
void EdStopSoundSrc();
// From a point to the segment a b; `out` is its nearest point.
float GetDistLine(const Vector& point, const Vector& a, const Vector& b, Vector& out);

inline constexpr int kDoorKinds = 8;
void EdDoorOpenSe(int kind);
void EdDoorCloseSe(int kind);
// The hero's motion at a door, which may open the other way.
int EdGetDoorMotion(int kind, int other);

void EdSetDOF(const DEPTH_OF_FIELD_INFO& info);
void EdSetDOFLevel(int level);  // 0: as usual; negative: off
void EdDrawDOF(int limit);

void EdInitThunderEffect();
void EdThunderEffect(int map, CEditGround& ground);

// What is drawn of a character.
enum CharacterDrawMode { kDrawNothing = 0, kDrawModel = 1, kDrawShadow = 2, kDrawWhole = 3 };
// Empty modes: no villager. An event's record says who takes part; null: everybody as asked.
void EdDrawCharacter(CCharacter& hero, int heroMode, std::span<CNPCharacter> villagers, std::span<const int> modes,
                     int shadows, const ED_EVENT_INFO* event);

// Takes a free effect for what a part's function point describes, if it is one, and hangs it on the part. The last one
// of `effects` stays free.
void EnterPartsEffect(CMapParts& part, const EPARTS_FUNC_DATA& point, std::span<EDIT_EFFECT_INFO> effects);

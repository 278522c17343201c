// The hero and the villagers in the picture, with their shadows.

#pragma once

#include <span>

class CCharacter;
class CNPCharacter;
struct EVENT_CAST;

// What is drawn of a character.
enum CharacterDrawMode { kDrawNothing = 0, kDrawModel = 1, kDrawShadow = 2, kDrawWhole = 3 };
// Empty modes: no villager. An event's cast says who takes part; null: everybody as asked.
void EdDrawCharacter(CCharacter& hero, int heroMode, std::span<CNPCharacter> villagers, std::span<const int> modes,
                     int shadows, const EVENT_CAST* cast);

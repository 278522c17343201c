// The names of the party's members.
//
// A name has up to ten glyphs, by the codes of the name entry: letters from 162 on, capitals first. 0 ends it, 230 is a
// blank.

#pragma once

#include <cstdint>

inline constexpr int kNameLength = 10;
inline constexpr int kBlankGlyph = 230;

// Gives all six their own names.
void GlobalNameInit();
// One of them. The number of its glyphs.
int NameDefaultSet(int member);

enum NameState { kNameTaken, kNameFree, kNameBlank };
// Whether the member can be called by the stored name. It is taken when somebody of a lower number has it, or one of
// those who have no name.
NameState CheckName(int member);
// 0: they are the same.
int NameCompare(const int16_t* a, const int16_t* b);
// Up to the first 0.
int GetMsgLengthCharaName(int member);

// Names of the party's members, drawn from pictures of their glyphs.
//
// Wherever names can be chosen or read big, they are drawn so: with the letters of the name entry, not those of
// messages.

#pragma once

#include "graphics/mglib.h"

struct CTexture;

// The pictures: letters, then the two sheets of kana. A missing one draws nothing.
struct NameGlyphs {
    CTexture* alphabet = nullptr;
    CTexture* kata = nullptr;
    CTexture* hira = nullptr;

    // The ones that were loaded last.
    static NameGlyphs Find();
};

inline constexpr int kGlyphCell = 22;  // width and height of a glyph

// A glyph's sheet and its place there.
CTexture* GetNameTextureInfo(const NameGlyphs& glyphs, int code, int& u, int& v);
// By how many pixels a letter is narrower than its cell. The first one of a name is trimmed on one side only.
int GetFontLRTumeW(int place, int code);

// A name around x + 54, from y on, in two colours from top to bottom.
void DrawSaveBoardCharaName2(int x, int y, const int16_t* name, const NameGlyphs& glyphs, const spRGBA& top,
                             const spRGBA& bottom);

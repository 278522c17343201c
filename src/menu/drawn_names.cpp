/*
 * Draws a name of glyph codes from three sheets. DrawName() finds the last used place, measures
 * the name and walks from right to left; GetNameTextureInfo() gives each code its sheet and cell,
 * and GetFontLRTumeW() tightens long names.
 */
#include "menu/drawn_names.h"

#include <algorithm>
#include <iterator>

#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "party/names.h"

// Codes from 1 on are in the kata sheet, from 82 on in hira, from 162 on in alphabet.
static constexpr int kFirstHira = 82, kFirstLetter = 162;

NameGlyphs NameGlyphs::Find() {
    return {TexManager.GetTexture("alphabet", -1), TexManager.GetTexture("kata", -1),
            TexManager.GetTexture("hira", -1)};
}

CTexture* GetNameTextureInfo(const NameGlyphs& glyphs, int code, int& u, int& v) {
    constexpr int kInRow = 10;
    const int first = code < kFirstHira ? 1 : code < kFirstLetter ? kFirstHira : kFirstLetter;
    // Code 95 is cell 13 of the hira sheet: column 3, row 1, so u 66 and v 22.
    const int cell = code == 0 ? kBlankGlyph : code - first;
    u = cell % kInRow * kGlyphCell;
    v = cell / kInRow * kGlyphCell;
    if (code == 0 || first == kFirstLetter) return glyphs.alphabet;
    return first == kFirstHira ? glyphs.hira : glyphs.kata;
}

int GetFontLRTumeW(int place, int code) {
    // What is free to the right and to the left of the letters, digits and signs.
    static constexpr int8_t kTrim[][2] = {
        {1, 0}, {2, 2}, {2, 2}, {2, 1}, {3, 2}, {2, 2}, {2, 2}, {1, 1}, {5, 5}, {4, 4}, {1, 1}, {3, 3}, {0, 0}, {1, 1},
        {2, 1}, {3, 2}, {2, 1}, {2, 1}, {3, 3}, {2, 2}, {2, 1}, {2, 1}, {0, 0}, {2, 1}, {2, 2}, {3, 2}, {3, 3}, {3, 3},
        {4, 3}, {3, 3}, {4, 3}, {5, 4}, {3, 3}, {3, 2}, {6, 5}, {5, 5}, {3, 2}, {6, 5}, {0, 0}, {3, 2}, {3, 3}, {3, 3},
        {3, 3}, {4, 4}, {4, 4}, {5, 4}, {3, 2}, {3, 3}, {1, 0}, {3, 3}, {3, 3}, {4, 4}, {7, 6}, {4, 4}, {7, 6}, {6, 6},
        {7, 7}, {1, 1}, {7, 6}, {6, 6}, {6, 5}, {6, 5}, {6, 5}, {3, 3}, {0, 0}, {4, 4}, {2, 2}, {2, 1}, {0, 0}, {3, 3},
        {3, 3}, {3, 2}, {3, 2}, {4, 3}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {3, 3}, {4, 4}, {4, 3}, {4, 3},
        {3, 3}, {4, 3}, {4, 3}, {4, 3}, {3, 3}, {3, 3}, {0, 0}, {0, 0}, {0, 0}, {3, 3}};
    const int letter = code - kFirstLetter;
    // Kana and codes behind the table keep their full cell.
    if (letter < 0 || letter >= std::ssize(kTrim)) return 0;
    // Code 170 has {5, 5}: it gives 5 at the first place and 10 at a later one.
    return kTrim[letter][0] + (place > 0 ? kTrim[letter][1] : 0);
}

static void DrawName(int centre, int y, const int16_t* name, const NameGlyphs& glyphs, const spRGBA& top,
                     const spRGBA& bottom) {
    constexpr int kPitch = 20, kHeight = 21, kCompactFrom = 176;
    // Zeros at the end are padding, those inside the name keep their place. An empty name still
    // counts one place, so the division by last + 1 holds.
    int last = kNameLength - 1;
    while (last > 0 && name[last] == 0) last--;
    int width = (last + 1) * kGlyphCell;
    // From eight places on, as 8 x 22 is 176.
    const bool compact = width >= kCompactFrom;
    if (compact) {
        for (int place = 0; place <= last; place++) width -= GetFontLRTumeW(place, name[place]);
    }
    // The left edge of the last glyph. Four places are 88 wide: it stands at centre + 33, and with
    // steps of 20 the first one at centre - 27.
    int x = centre + width / 2 - width / (last + 1) / 2;
    for (int place = last; place >= 0; place--) {
        const int code = name[place];
        int u = 0, v = 0;
        const CTexture* texture = GetNameTextureInfo(glyphs, code, u, v);
        if (code != 0 && code != kBlankGlyph) {
            const RECT source{u, v, kGlyphCell, kGlyphCell};
            // The shadow keeps the alpha of the text, so both fade together. It is drawn first, to
            // lie under the glyph.
            const auto dark = [](const spRGBA& colour) { return spRGBA{10, 10, 10, colour.a}; };
            const spRGBA shadowTop = dark(top), shadowBottom = dark(bottom);
            DrawMenu2DSprite(texture, {x + 2, y + 2, kGlyphCell, kHeight}, source, shadowTop, shadowTop, shadowBottom,
                             shadowBottom);
            DrawMenu2DSprite(texture, {x, y, kGlyphCell, kHeight}, source, top, top, bottom, bottom);
        }
        // Blank places step on too, though nothing is drawn there.
        x -= kPitch - (compact ? GetFontLRTumeW(place, code) : 0);
    }
}

void DrawSaveBoardCharaName2(int x, int y, const int16_t* name, const NameGlyphs& glyphs, const spRGBA& top,
                             const spRGBA& bottom) {
    DrawName(x + 54, y, name, glyphs, top, bottom);
}

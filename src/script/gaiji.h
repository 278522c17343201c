// Where the pictures and letters of messages lie in the texture "gaiji".
//
// Pictures lie at its left side, with the cursor for choices. Letters have cells of one size, nine in a row; a second,
// smaller set lies beside them in the same order. The disc builder draws the texture from this table.
//
// Controllers' buttons are among the pictures. The keys that do the same lie below them.

#pragma once

#include <array>

#include "script/formats.h"

struct GAIJI_DATA {
    int code;
    int u, v, w, h;
    int xAdjust, yAdjust;  // where it is drawn
    int units;             // its width in letters
};

inline constexpr int kGaijiLetterWidth = 14;
inline constexpr int kGaijiLetterHeight = 20;
inline constexpr int kGaijiLettersInRow = 9;
inline constexpr int kGaijiLetterLeft = 128;  // where they begin
inline constexpr int kGaijiLetters = MessageFile::kBlank - MessageFile::kFirstLetter;
inline constexpr int kGaijiSmallSet = 128;  // how far to the right
inline constexpr int kGaijiTextureWidth = 512;
inline constexpr int kGaijiTextureHeight = 288;

inline constexpr int kGaijiPicture = 22;  // height of pictures, and width of most

constexpr std::array<GAIJI_DATA, 158> MakeGaijiTable() {
    constexpr int kPicture = kGaijiPicture;
    constexpr int kInRow = 5;
    constexpr int kBesideCursor = 4;  // the cursor lies at the end of the lower rows
    constexpr int kRowsAboveCursor = 4;

    std::array<GAIJI_DATA, 158> table{};
    table[0] = {0, 0, 176, 110, kPicture, 0, 3, 8};
    table[1] = {0, 0, 198, 2 * kPicture, kPicture, 0, 3, 4};
    table[2] = {0, 2 * kPicture, 198, 2 * kPicture, kPicture, 0, 3, 4};
    constexpr int kFirstSmall = 3;
    constexpr int kFirstLetter = MessageFile::kFirstLetter - MessageFile::kGaiji;
    for (int i = kFirstSmall; i < kFirstLetter; i++) {
        const int above = kRowsAboveCursor * kInRow;
        const int place = i - kFirstSmall;
        const int row = place < above ? place / kInRow : kRowsAboveCursor + (place - above) / kBesideCursor;
        const int column = place < above ? place % kInRow : (place - above) % kBesideCursor;
        table[static_cast<size_t>(i)] = {0, column * kPicture, row * kPicture, kPicture, kPicture, 0, 3, 2};
    }
    for (int i = 0; i < kGaijiLetters; i++) {
        const int u = kGaijiLetterLeft + i % kGaijiLettersInRow * kGaijiLetterWidth;
        const int v = i / kGaijiLettersInRow * kGaijiLetterHeight;
        table[static_cast<size_t>(kFirstLetter + i)] = {0, u, v, kGaijiLetterWidth, kGaijiLetterHeight, 0, 3, 1};
    }
    table.back().units = 1;
    for (size_t i = 0; i < table.size(); i++) table[i].code = MessageFile::kGaiji + static_cast<int>(i);
    return table;
}
inline constexpr GAIJI_DATA kGaijiCursor{0, 96, 96, 32, 32, 0, 0, 0};  // points at choices
// By code, from MessageFile::kGaiji on.
inline constexpr std::array<GAIJI_DATA, 158> GaijiDataTbl = MakeGaijiTable();
static_assert(GaijiDataTbl[40].u == 226 && GaijiDataTbl[40].v == 0);

// The key for a button. Other pictures and letters stay what they are.
constexpr GAIJI_DATA KeyForButton(GAIJI_DATA picture) {
    constexpr int kStart = MessageFile::kGaiji + 1, kSelect = kStart + 1, kCross = kSelect + 1;
    constexpr int kStick = kCross + 13;
    constexpr int kInRow = 4, kFirstRow = 88;
    if (picture.code == kStart || picture.code == kSelect) picture.v += kGaijiPicture;
    if (picture.code >= kCross && picture.code <= kStick) {
        const int place = picture.code - kCross;
        picture.u = place % kInRow * kGaijiPicture;
        picture.v = kFirstRow + place / kInRow * kGaijiPicture;
    }
    return picture;
}

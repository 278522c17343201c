/*
 * Turns the 16-bit codes of a message into placed glyphs, or measures the room that they need.
 * FindText looks a message up by number, KindOf sorts its codes, and WalkMessage feeds them to a
 * pen: LayoutPen fills the window's glyph table, MeasuringPen keeps the longest line and the
 * tallest page. Names, values and system texts are filled in during the walk from the window's
 * slots and settings. These have to be set before MakeMesWinTbl or NeedMesWinWH is called, and
 * kept between the two if the measure is to fit the layout.
 */
#include <algorithm>
#include <cstdio>

#include "core/numbers.h"
#include "party/save_data.h"
#include "script/gaiji.h"
#include "script/message_window.h"

using namespace MessageFile;

uint16_t MessageText::operator[](size_t i) const {
    // Past the end of the data each index reads as kEnd, so a loop over a text stops even when its
    // end mark is missing.
    return codes.Has(i * 2, 2) ? codes.U16(i * 2) : static_cast<uint16_t>(kEnd);
}

static MessageText FindText(ConstBytes file, int number) {
    const Reader reader(file);
    const int count = reader.S16(kCount);
    for (int i = 0; i < count; i++) {
        const size_t record = kRecords + static_cast<size_t>(i) * kRecordSize;
        if (!reader.Has(record, kRecordSize)) break;
        // The first record with the number wins; later ones with the same number aren't reached.
        if (reader.S16(record) != number) continue;
        const size_t start = TextOffset(count, reader.S16(record + 2));
        // A subspan from beyond the end is undefined, so an offset outside the file gives an empty
        // text instead.
        return start <= file.size() ? MessageText(file.subspan(start)) : MessageText();
    }
    return {};
}

MessageText ClsMes::GetTextLineDataTop(int number) const { return FindText(messages, number); }
MessageText ClsMes::GetTextLineDataTop_system(int number) const { return FindText(systemMessages, number); }

namespace {

enum class Kind {
    kLetter,  // all that has nothing else to say
    kGaiji,
    kSpace,
    kBreak,
    kState,  // colour, pause or shape: takes no room
    kJustify,
    kSpaceWidth,
    kMove,
    kName,
    kValue,
    kText
};

Kind KindOf(int code) {
    // Each range ends where the next one starts.
    static constexpr struct {
        int end;
        Kind kind;
    } kRanges[] = {
        {kShape, Kind::kLetter},    {kJustify, Kind::kState},        {kSpaceWidth, Kind::kJustify},
        {kMove, Kind::kSpaceWidth}, {kMove + 0x100, Kind::kMove},    {kName, Kind::kLetter},
        {kText, Kind::kName},       {kValueInLastSlot, Kind::kText}, {kTextInSlot3, Kind::kValue},
        {kValue, Kind::kText},      {kColour, Kind::kValue},         {kGaiji, Kind::kState},
        {kBlank, Kind::kGaiji},     {kPause, Kind::kLetter},         {kLineBreak, Kind::kState},
        {kSpace, Kind::kBreak},     {kPageBreak, Kind::kSpace},      {kPageBreak + 1, Kind::kBreak},
    };
    // Takes the first range that ends above the code, so the ends must stay in rising order. kMove
    // + 5 isn't below kMove but is below kMove + 0x100, hence a move. Codes above kPageBreak fall
    // through to letters.
    const auto* range = std::ranges::find_if(kRanges, [&](const auto& r) { return code < r.end; });
    return range == std::end(kRanges) ? Kind::kLetter : range->kind;
}

// The index isn't checked: code must be one that KindOf sorts as kGaiji.
int GaijiUnits(int code) { return GaijiDataTbl[static_cast<size_t>(code - kGaiji)].units; }

int GaijiWidth(const ClsMes& window, int code) {
    constexpr int kNarrow = 5;
    const bool narrow = code == kNarrowI || code == kNarrowL || code == kApostrophe;
    return window.narrowSymbols && narrow ? kNarrow : GaijiUnits(code) * window.charWidth;
}

// --- what texts insert

struct Letters {
    // Enough for a name cut at 11 letters and for the 11 characters of -2147483648. There is no
    // end mark; count tells how many are set.
    uint16_t code[12];
    int count = 0;
};

// Names are kept in the codes of the name entry, less 1: capital and small letters from 0xA1 on, then what follows
// here.
uint16_t NameRegistCodeJtoE(int c) {
    constexpr int kLetters = 0xA1;
    constexpr int kOthers = 0xD5;
    constexpr uint16_t kUnknown = 0xFD59;
    static constexpr uint16_t kCodes[] = {0xFD55, 0xFD56, 0xFD57, 0xFD58, 0xFD59, 0xFD5A, 0xFD5B, 0xFD5C, 0xFD5D,
                                          0xFD5E, 0xFD5F, 0xFD60, 0xFD59, 0xFD61, 0xFD62, 0xFD63, kSpace, 0xFD64,
                                          0xFD65, 0xFD66, 0xFD67, 0xFD68, 0xFD59, 0xFD59, 0xFD59, 0xFD59, 0xFD59,
                                          0xFD59, 0xFD6F, 0xFD70, 0xFD71, 0xFD72, 0xFD73, 0xFD74, 0xFD75, 0xFD76,
                                          0xFD77, 0xFD78, 0xFD59, 0xFD59, 0xFD59, 0xFD6B, 0xFD6C, 0xFD6D, 0xFD6E};
    // The 52 codes from 0xA1 to 0xD4 map on in a row: 0xA3 gives kFirstLetter + 2.
    if (c >= kLetters && c < kOthers) return static_cast<uint16_t>(kFirstLetter + c - kLetters);
    const int other = c - kOthers;
    // 0xE5 is place 16 of the table, a space. Codes below the letters give a negative place and
    // come out as kUnknown, like those past the end.
    return Within(other, std::size(kCodes)) ? kCodes[other] : kUnknown;
}

// A name has up to ten letters; one that doesn't end is cut after eleven.
constexpr int kLongestName = 11;

Letters NameOf(int member) {
    Letters name;
    const int16_t* stored = SaveData->GetCharaName(member);
    // A 0 ends the stored name, so the letters are kept one higher than their codes. A member
    // without a stored name gets an empty one.
    while (stored && name.count < kLongestName && stored[name.count] != 0) {
        name.code[name.count] = NameRegistCodeJtoE(stored[name.count] - 1);
        name.count++;
    }
    return name;
}

Letters DigitsOf(const ClsMes& window, int code) {
    // The codes of the slots count downwards: kTextInSlot3 - 1 reads slot 0, and the code below it
    // slot 1.
    const int value = code == kValue ? window.value : window.valueSlot[kTextInSlot3 - 1 - code];
    Letters digits;
    // An empty word takes no room in either pen.
    if (value == 0 && !window.showZero) return digits;
    char text[16];
    const bool hasSign = window.signOn && value > 0 && (code == kValue || !window.plainSlots);
    std::snprintf(text, sizeof text, hasSign ? "%+d" : "%d", value);
    for (const char* c = text; *c; c++) {
        digits.code[digits.count++] = static_cast<uint16_t>(*c == '+'   ? kPlus
                                                            : *c == '-' ? kMinus
                                                                        : kDigit0 + *c - '0');
    }
    return digits;
}

// Divides first, so 22 gives 5 * 3 = 15 and not 16. Both pens take the width from here, which
// keeps measure and layout alike.
int DigitWidth(const ClsMes& window) { return window.narrowDigits ? window.charWidth / 4 * 3 : window.charWidth; }

// The system message that a code inserts. Negative: an empty slot.
int SystemTextOf(const ClsMes& window, int code) {
    if (code < kTextInLastSlot) return code - kText;
    // Two separate runs of codes, both counting down through the slots: kTextInLastSlot is slot 9,
    // kTextInSlot3 is slot 3 and the code after that slot 2.
    return window.systemSlot[code < kValueInLastSlot ? kTextInLastSlot + 9 - code : kTextInSlot3 + 3 - code];
}

// --- layout and measuring

// The width of each space of a line that is to be `target` pixels wide. Whatever isn't drawn counts as a letter.
// -1: there are no spaces.
int CalcSpaceW(const ClsMes& window, int target, const MessageText& message, size_t from) {
    int spaces = 0;
    int width = 0;
    for (size_t i = from; i < from + ClsMes::kGlyphs; i++) {
        const int code = message[i];
        const Kind kind = KindOf(code);
        if (kind == Kind::kBreak) break;
        if (kind == Kind::kSpace) {
            spaces++;
        } else {
            width += kind == Kind::kGaiji  ? GaijiWidth(window, code)
                     : kind == Kind::kMove ? code - kMove
                                           : window.charWidth;
        }
    }
    // WalkMessage starts the count at the justifying code itself, so that takes a letter's width
    // too. With it and nine letters of 22, a target of 300 leaves 80, and four spaces get 20 each.
    // A line already too wide can give a negative width, which WalkMessage treats as none set.
    return spaces ? (target - width) / spaces : -1;
}

// Layout and measuring read a message in the same way; they differ in what their pens make of it. Returns false when
// there is no message.
template <typename Pen>
bool WalkMessage(const ClsMes& window, const MessageText& message, Pen& pen) {
    // Negative means that no width is set, and a space is as wide as a letter.
    int spaceWidth = -1;
    const auto currentSpace = [&] { return spaceWidth >= 0 ? spaceWidth : window.charWidth; };
    for (size_t i = 0; message; i++) {
        const uint16_t code = message[i];
        switch (KindOf(code)) {
            case Kind::kLetter: pen.Letter(code, 1, window.charWidth); break;
            case Kind::kGaiji: pen.Letter(code, GaijiUnits(code), GaijiWidth(window, code)); break;
            case Kind::kSpace: pen.Letter(code, 1, currentSpace()); break;
            case Kind::kState: pen.State(code); break;
            case Kind::kJustify: spaceWidth = CalcSpaceW(window, (code - kJustify) * 4, message, i); break;
            case Kind::kSpaceWidth: spaceWidth = code - kSpaceWidth; break;
            case Kind::kMove: pen.Move(code - kMove); break;
            case Kind::kName: pen.Word(NameOf(code - kName), window.charWidth); break;
            case Kind::kValue: pen.Word(DigitsOf(window, code), DigitWidth(window)); break;
            case Kind::kText: pen.Text(code, currentSpace()); break;
            case Kind::kBreak:
                pen.Break(code);
                // The pen has been given kEnd before this, so the layout's table gets its end
                // mark. For a message that exists this is the one way out of the loop.
                if (code == kEnd) return true;
                // Justifying and set space widths last for one line.
                spaceWidth = -1;
                break;
        }
    }
    return false;
}

// Puts the letters into the window's table.
class LayoutPen {
public:
    explicit LayoutPen(ClsMes& window) : window(window) {}

    void Letter(uint16_t code, int, int width) {
        Add(code);
        x += width;
    }
    void Move(int pixels) { x += pixels; }
    void Break(uint16_t code) {
        Add(code);
        x = 0;
        // A line break goes one line down; any other break starts again at the top, as pages share
        // the same room.
        y = code == kLineBreak ? y + window.linePitch : 0;
    }
    void Word(const Letters& word, int width) {
        for (int i = 0; i < word.count; i++) Letter(word.code[i], 1, width);
    }
    void State(int code) {
        // The tests lean on the order of the codes: shapes lie below kJustify, colours below
        // kGaiji, and pauses above both.
        if (code < kJustify) {
            window.balloonShape = code - kShape;
        } else if (code < kGaiji) {
            // kColour itself brings back the default, kColour + 1 gives colour 2, and so on up to
            // 255. The colour stays in the window, and InitMesWinTbl doesn't reset it.
            window.colour =
                code == kColour ? window.defaultColour : static_cast<MesColour>(std::min(code - kColour + 1, 255));
        } else if (window.glyphCount > 0) {
            // A pause belongs to the glyph before it, and several in a row add up. Without a glyph
            // before it, it is dropped.
            window.glyph[window.glyphCount - 1].pause += static_cast<uint8_t>(code - kPause);
        }
    }
    void Text(uint16_t code, int space) {
        const MessageText text = window.GetTextLineDataTop_system(SystemTextOf(window, code));
        // When the system text isn't found, its code is stored as a single letter.
        if (!text) return Letter(code, 1, window.charWidth);
        for (size_t i = 0; text[i] != kEnd && i < ClsMes::kGlyphs && !IsFull(); i++) Inserted(text[i], space);
    }

private:
    bool IsFull() const { return window.glyphCount >= ClsMes::kGlyphs - 1; }

    // The last place is for the end.
    void Add(uint16_t code, bool inserted = false) {
        // Once one place is left, other codes are dropped and kEnd alone may take it.
        if (IsFull() && (code != kEnd || window.glyphCount == ClsMes::kGlyphs)) return;
        window.glyph[window.glyphCount++] = {.code = code,
                                             .x = static_cast<int16_t>(x),
                                             .y = static_cast<int16_t>(y),
                                             .colour = window.colour,
                                             .inserted = inserted};
    }

    // In an inserted text, codes that change something take the room of a letter too.
    void Inserted(uint16_t code, int space) {
        switch (KindOf(code)) {
            case Kind::kName: Word(NameOf(code - kName), window.charWidth); break;
            case Kind::kSpace: Letter(code, 1, space); break;
            case Kind::kGaiji: Letter(code, 1, GaijiWidth(window, code)); break;
            case Kind::kState:
                State(code);
                x += window.charWidth;
                break;
            default:
                // Values and further system texts land here as plain codes, so texts can't insert
                // one another without end. DrawText passes over what is marked inserted.
                Add(code, true);
                x += window.charWidth;
                if (code != kLineBreak) break;
                x = 0;
                y += window.linePitch;
        }
    }

    ClsMes& window;
    int x = 0, y = 0;
};

// Finds the longest line and the tallest page.
class MeasuringPen {
public:
    explicit MeasuringPen(const ClsMes& window) : window(window) {}

    void Letter(int, int units, int width) {
        letters += units;
        pixels += width;
        mostLetters = std::max(mostLetters, letters);
        mostPixels = std::max(mostPixels, pixels);
    }
    // A move counts as one letter, however far it goes.
    void Move(int distance) { Letter(0, 1, distance); }
    void Break(int code) {
        letters = pixels = 0;
        // Counts breaks and not lines: a page of three lines gives 2. A page break starts again
        // from 0.
        breaks = code == kLineBreak ? breaks + 1 : 0;
        mostBreaks = std::max(mostBreaks, breaks);
    }
    void Word(const Letters& word, int width) { Letter(0, word.count, word.count * width); }
    void State(int) {}
    // Its longest line counts; its line breaks don't.
    void Text(int code, int) {
        // A text that isn't found measures -1, which would shorten the line, so it counts as 0.
        const int length = std::max(window.GetMesLen_system(code), 0);
        Letter(0, length, length * window.charWidth);
    }

    int mostLetters = 0, mostPixels = 0, mostBreaks = 0;

private:
    const ClsMes& window;
    int letters = 0, pixels = 0, breaks = 0;
};

struct Extent {
    int letters = 0, pixels = 0;
};

// The longer of a text's first two lines.
Extent MeasureTwoLines(const ClsMes& window, const MessageText& text) {
    Extent line, longest;
    int lines = 1;
    for (size_t i = 0; text[i] != kEnd && i < ClsMes::kGlyphs; i++) {
        const int code = text[i];
        if (code == kLineBreak) {
            // The third line ends the measuring; what follows can't change the result.
            if (++lines > 2) break;
            line = {};
            continue;
        }
        const Kind kind = KindOf(code);
        // A name counts with its real length, any other code as one letter.
        const int letters = kind == Kind::kName ? NameOf(code - kName).count : 1;
        line.letters += letters;
        line.pixels += kind == Kind::kGaiji ? GaijiWidth(window, code) : letters * window.charWidth;
        longest.letters = std::max(longest.letters, line.letters);
        longest.pixels = std::max(longest.pixels, line.pixels);
    }
    return longest;
}

}  // namespace

void ClsMes::InitMesWinTbl() {
    // Clears just the places in use, so it has to come before the count is reset.
    std::fill_n(glyph, glyphCount, MES_GLYPH());
    glyphCount = 0;
}

bool ClsMes::MakeMesWinTbl(int number) {
    InitMesWinTbl();
    LayoutPen pen(*this);
    // False means that there is no such message; the table has been emptied by then.
    return WalkMessage(*this, GetTextLineDataTop(number), pen);
}

// Gives the longest line in letters, the line breaks of the tallest page, then both in pixels. A
// page of two lines at a pitch of 24 has a height of 24 here, one line less than it fills. A
// message that isn't found gives zeros.
void ClsMes::NeedMesWinWH(int number, int (&out)[4]) const {
    MeasuringPen pen(*this);
    WalkMessage(*this, GetTextLineDataTop(number), pen);
    out[0] = pen.mostLetters;
    out[1] = pen.mostBreaks;
    out[2] = pen.mostPixels;
    out[3] = pen.mostBreaks * linePitch;
}

int ClsMes::GetMesLen_system(int code) const {
    // The codes of values lie among those of texts, so the range alone isn't enough and KindOf has
    // to decide.
    if (code < kText || code >= kColour || KindOf(code) != Kind::kText) return -1;
    const MessageText text = GetTextLineDataTop_system(SystemTextOf(*this, code));
    return text ? MeasureTwoLines(*this, text).letters : -1;
}

// Takes the number of a system message, where GetMesLen_system takes the code that inserts one.
int ClsMes::GetMesWidth_system(int number) const {
    const MessageText text = GetTextLineDataTop_system(number);
    return text ? MeasureTwoLines(*this, text).pixels : -1;
}

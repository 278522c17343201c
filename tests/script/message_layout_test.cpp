// How messages are laid out and measured, code by code.

#include <gtest/gtest.h>

#include <random>

#include "disc/writer.h"
#include "graphics/mglib.h"
#include "party/save_data.h"
#include "script/formats.h"
#include "script/message_window.h"

using namespace MessageFile;

namespace {

using Codes = std::vector<int>;

constexpr int A = kFirstLetter, B = A + 1, C = A + 2;
constexpr int kLetterI = kNarrowI;

// Builds a message file in memory: the count, a zero word, one record per message, then the codes.
// A record holds the message's number and the place of its first code, counted in 16-bit codes
// from the start of the text. That place is taken from the size before the codes go in, so the
// first message starts at 0, and one behind {B, C} starts at 3, since kEnd follows each message.
ByteVector FileOf(const std::vector<std::pair<int, Codes>>& messages) {
    const int count = static_cast<int>(messages.size());
    Writer out;
    out.Put(static_cast<int16_t>(count));
    out.Put(uint16_t{0});
    out.Zeros(messages.size() * kRecordSize);
    for (size_t i = 0; i < messages.size(); i++) {
        out.Set(kRecords + i * kRecordSize, static_cast<int16_t>(messages[i].first));
        out.Set(kRecords + i * kRecordSize + 2, static_cast<int16_t>((out.Size() - TextOffset(count, 0)) / 2));
        for (const int code : messages[i].second) out.Put(static_cast<uint16_t>(code));
        out.Put(uint16_t{kEnd});
    }
    return out.Take();
}

// "code@x,y" for each entry but the end; behind it the colour and the pause, if there are any, and * when inserted.
std::string Describe(const ClsMes& window) {
    // The last entry is left out, so a window with one entry or none gives an empty text.
    std::string text;
    for (int i = 0; i < window.glyphCount - 1; i++) {
        const MES_GLYPH& glyph = window.glyph[i];
        char entry[64];
        snprintf(entry, sizeof entry, "%s%04X@%d,%d", i ? " " : "", glyph.code, glyph.x, glyph.y);
        text += entry;
        if (glyph.inserted) text += "*";
        // The dark colour goes unmentioned. An expected entry without a colour therefore claims
        // that the letter is dark, as the A behind the plain kColour does.
        if (glyph.colour != kMesDark) text += " colour " + std::to_string(glyph.colour);
        if (glyph.pause) text += " pause " + std::to_string(glyph.pause);
    }
    return text;
}

// Writes into the shared SaveData. The whole name is zeroed first, so a shorter name leaves
// nothing of a longer one behind. At most 32 codes fit, and fewer than 32 leave a zero as the end.
void SetName(int member, std::vector<int> codes) {
    int16_t* name = SaveData->GetCharaName(member);
    std::fill_n(name, 32, int16_t{0});
    for (size_t i = 0; i < codes.size(); i++) name[i] = static_cast<int16_t>(codes[i]);
}

// Lays out message 7 of each case in a new window. An ordinary letter moves the next one 11 to the
// right, and a line break moves it down by 20.
TEST(MessageLayout, EachCodeHasItsEffect) {
    // Message 200 holds a name code, so inserting it needs a second insertion inside the first.
    const ByteVector system = FileOf({{3, {B, C}}, {4, {B, kLineBreak, C, kColour + 1, A}}, {200, {kName + 1}}});
    constexpr int kNameA = 0xA2;  // in the codes of the name entry
    // Codes in a name differ from those in a message: 0xA2 comes out as FD21, and the one 52 above
    // it as FD55.
    SetName(1, {kNameA, kNameA + 52});
    // Twelve letters with no end among those that are read. The layout takes eleven of them, up to
    // x 110, and goes on with the message at 121.
    SetName(2, {kNameA, kNameA, kNameA, kNameA, kNameA, kNameA, kNameA, kNameA, kNameA, kNameA, kNameA, kNameA});

    const struct {
        const char* what;
        Codes codes;
        const char* layout;
        // Runs before the message is laid out, because values, slots and switches are read during
        // the layout.
        std::function<void(ClsMes&)> prepare = [](ClsMes&) {};
    } cases[] = {
        {"letters and spaces", {A, kSpace, B}, "FD21@0,0 FF02@11,0 FD22@22,0"},
        {"a picture of two letters", {kGaiji + 3, A}, "FD03@0,0 FD21@22,0"},
        {"lines and pages", {A, kLineBreak, B, kPageBreak, C}, "FD21@0,0 FF00@11,0 FD22@0,20 FF03@11,20 FD23@0,0"},
        {"spaces fill the line", {kJustify + 40, A, kSpace, B}, "FD21@0,0 FF02@11,0 FD22@138,0"},
        {"spaces of a width, for one line",
         {kSpaceWidth + 3, kSpace, A, kLineBreak, kSpace, A},
         "FF02@0,0 FD21@3,0 FF00@14,0 FF02@0,20 FD21@11,20"},
        {"to the right", {kMove + 30, A}, "FD21@30,0"},
        {"colours",
         {kColour + 5, A, kColour + 0xFE, B, kLastColour, C, kColour, A},
         "FD21@0,0 colour 6 FD22@11,0 colour 255 FD23@22,0 colour 255 FD21@33,0"},
        {"pauses add up", {A, kPause + 30, kPause + 5, B}, "FD21@0,0 pause 35 FD22@11,0"},
        {"a name", {kName + 1, A}, "FD21@0,0 FD55@11,0 FD21@22,0"},
        {"a name without an end",
         {kName + 2, kLineBreak, A},
         "FD21@0,0 FD21@11,0 FD21@22,0 FD21@33,0 FD21@44,0 FD21@55,0 FD21@66,0 FD21@77,0 FD21@88,0 FD21@99,0 "
         "FD21@110,0 FF00@121,0 FD21@0,20"},
        {"numbers",
         {kValue, A, kTextInSlot3 - 1, kValueInLastSlot},
         "FD5C@0,0 FD70@11,0 FD71@22,0 FD21@33,0 FD5D@44,0 FD74@55,0 FD6F@66,0",
         [](ClsMes& w) {
             // The sign shows as FD5C before 12. The slot's -5 gets its minus, FD5D, and the last
             // slot, left at zero, gets a bare 0 without any sign.
             w.signOn = true;
             w.value = 12;
             w.valueSlot[0] = -5;
         }},
        {"no zero", {kValue, A}, "FD21@0,0", [](ClsMes& w) { w.showZero = false; }},
        {"narrow digits",
         {kValue, A},
         "FD70@0,0 FD6F@6,0 FD21@12,0",
         [](ClsMes& w) {
             w.value = 10;
             // Digits now take 6 instead of 11, so the letter behind "10" starts at 12.
             w.narrowDigits = true;
         }},
        {"a system message", {kText + 3, A}, "FD22@0,0 FD23@11,0 FD21@22,0"},
        {"with a line break and a colour", {kText + 4}, "FD22@0,0 FF00@11,0* FD23@0,20 FD21@22,20 colour 2"},
        {"from the slots",
         {kTextInSlot3 + 3, kTextInLastSlot},
         "FD22@0,0 FD23@11,0 FD21@22,0 FD55@33,0",
         [](ClsMes& w) {
             // The first slot inserts system message 3, which gives B and C. The last one inserts
             // message 200, which leads on to the name of member 1.
             w.systemSlot[0] = 3;
             w.systemSlot[9] = 200;
         }},
        {"a text that isn't there", {kText + 99, A}, "FB63@0,0 FD21@11,0"},
        {"narrow letters", {kLetterI, A}, "FD43@0,0 FD21@5,0", [](ClsMes& w) { w.narrowSymbols = true; }},
    };
    for (const auto& c : cases) {
        ClsMes window;
        c.prepare(window);
        // Two messages carry the number 7. The first must win, so the C of the second must never
        // show up in a layout.
        const ByteVector file = FileOf({{7, c.codes}, {7, {C}}});
        window.SetBuff(file);
        window.SetBuff_system(system);
        window.MakeMesWin(7);
        EXPECT_EQ(Describe(window), c.layout) << c.what;
    }
}

// Letters and width come from the longest line, breaks from the page with the most of them, and
// these may be different pages. In the first case the second page gives 3 letters and 33 pixels,
// the first page its 2 breaks.
TEST(MessageLayout, WindowsKnowTheirSize) {
    // Lines of 3, 5 and 7 letters. Inserted behind one A, the message counts as 5, which makes 6
    // letters and a width of 66. The line of 7 is ignored, and the breaks inside add nothing.
    const ByteVector system = FileOf({{3, {A, A, A, kLineBreak, A, A, A, A, A, kLineBreak, A, A, A, A, A, A, A}}});
    const struct {
        const char* what;
        Codes codes;
        int letters, breaks, width;
    } cases[] = {
        {"the longest line, the tallest page", {A, A, kLineBreak, B, kLineBreak, C, kPageBreak, A, A, A}, 3, 2, 33},
        {"colours and pauses take no room", {kColour + 2, A, kPause + 9, kShape + 1}, 1, 0, 11},
        {"pictures count by their width", {kGaiji, kMove + 40}, 9, 0, 128},
        {"of a system message the longer of its first two lines", {A, kTextInLastSlot}, 6, 0, 66},
        {"numbers", {kValue}, 3, 0, 33},
    };
    for (const auto& c : cases) {
        ClsMes window;
        window.systemSlot[9] = 3;
        // Three digits, for the case that measures a number: 3 letters, 33 pixels.
        window.value = 100;
        const ByteVector file = FileOf({{1, c.codes}});
        window.SetBuff(file);
        window.SetBuff_system(system);
        int size[4];
        window.NeedMesWinWH(1, size);
        EXPECT_EQ(size[0], c.letters) << c.what;
        EXPECT_EQ(size[1], c.breaks) << c.what;
        EXPECT_EQ(size[2], c.width) << c.what;
        // The height is the distance from the first line to the last, so a single line has none.
        EXPECT_EQ(size[3], c.breaks * 20) << c.what;
    }
}

// The length is asked for by code, the width by message number. The second line is the longer of
// the two that count: 11 for the A and 5 for each narrow letter make 21. A message that does not
// exist, or a code that inserts no text, gives -1.
TEST(MessageLayout, InsertedTextsKnowTheirLength) {
    const ByteVector system =
        FileOf({{3, {A, kNarrowI, kLineBreak, A, kNarrowI, kNarrowI, kLineBreak, A, A, A, A, A}}});
    ClsMes window;
    window.narrowSymbols = true;
    window.SetBuff_system(system);
    EXPECT_EQ(window.GetMesLen_system(kText + 3), 3) << "only the first two lines count";
    EXPECT_EQ(window.GetMesWidth_system(3), 21);
    EXPECT_EQ(window.GetMesLen_system(kText + 4), -1);
    EXPECT_EQ(window.GetMesLen_system(kValue), -1);
}

TEST(MessageLayout, LongTextsAreCut) {
    ClsMes window;
    const ByteVector file = FileOf({{1, Codes(5000, A)}});
    // Number 0, because plain kText inserts message 0. The second file asks for these 5000 letters
    // 5000 times.
    const ByteVector system = FileOf({{0, Codes(5000, B)}});
    const ByteVector insertion = FileOf({{1, Codes(5000, kText)}});
    window.SetBuff_system(system);
    for (const ByteVector& messages : {file, insertion}) {
        window.SetBuff(messages);
        // Both rounds use number 1, and asking for the open message again turns its page. Closing
        // the window first makes the second round a new layout.
        window.MakeMesWin(-1);
        window.MakeMesWin(1);
        EXPECT_EQ(window.glyphCount, ClsMes::kGlyphs);
        // The end keeps its place even when the text is cut, so whoever reads up to kEnd stops
        // inside the array.
        EXPECT_EQ(window.glyph[ClsMes::kGlyphs - 1].code, kEnd);
    }
}

// The sanitizers watch.
TEST(MessageLayout, DamagedFilesAreHarmless) {
    // A fixed seed gives the same files in every run, so a failure can be repeated.
    std::mt19937 random(1);
    // Mostly codes that do something.
    const auto code = [&] { return static_cast<uint16_t>(random() % 4 ? 0xF600 + random() % 0xA00 : random()); };
    for (int run = 0; run < 2000; run++) {
        ByteVector files[2];
        for (ByteVector& file : files) {
            Writer out;
            // One file in eight claims a random number of messages, negative ones included, while
            // three records follow in any case.
            out.Put(static_cast<int16_t>(random() % 8 ? 3 : random()));
            out.Put(uint16_t{0});
            for (int16_t i = 0; i < 3; i++) {
                out.Put(i);
                // Places go up to 39 or, now and then, anywhere at all, while at most 59 codes
                // follow. Many messages thus start behind the text, and nothing puts a kEnd behind
                // the last one.
                out.Put(static_cast<int16_t>(random() % 8 ? random() % 40 : random()));
            }
            for (unsigned i = random() % 60; i > 0; i--) out.Put(code());
            file = out.Take();
            // A quarter of the files are cut at any length, even in the middle of a record or down
            // to nothing.
            if (random() % 4 == 0) file.resize(random() % (file.size() + 1));
        }
        ClsMes window;
        window.SetBuff(files[0]);
        window.SetBuff_system(files[1]);
        // The records are numbered 0 to 2, so a slot with 3 asks for a message that has no record.
        for (int& slot : window.systemSlot) slot = static_cast<int>(random() % 4);
        window.MakeMesWin(static_cast<int>(random() % 3));
        ASSERT_LE(window.glyphCount, ClsMes::kGlyphs);
    }
}

}  // namespace

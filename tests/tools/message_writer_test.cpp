/*
 * Turns message texts into the game's codes and reads them back with the game's own ClsMes, so
 * writer and reader are checked against each other. CodesOf does the reading for the tests, which
 * give it a file from MakeMessageFile or, for a source with numbers and includes, from
 * ConvertMessages. Mistakes are checked by the line they name.
 */
#include "disc/message_writer.h"

#include <gtest/gtest.h>

#include "party/item_numbers.h"
#include "script/formats.h"
#include "script/message_window.h"
#include "support/source_file.h"
#include "thing_facts.h"

namespace {

using namespace MessageFile;

// The codes up to kEnd, which is left out. A message that isn't found gives an empty list, just as
// one without text does.
std::vector<int> CodesOf(ConstBytes file, int number) {
    ClsMes window;
    window.SetBuff(file);
    const MessageText text = window.GetTextLineDataTop(number);
    std::vector<int> codes;
    for (size_t i = 0; text && text[i] != kEnd; i++) codes.push_back(text[i]);
    return codes;
}

// Small letters follow the 26 capitals, so a + 11 is l.
constexpr int A = kFirstLetter, B = A + 1, a = A + 26;

TEST(MessageWriter, WordsBecomeCodes) {
    // Some codes aren't where one would look for them. Slots count down from 0xFBFE, but numbers 0
    // to 7 lie between slot 3 and slot 4. A width is stored in quarters: 160 gives 40. A wait goes
    // right behind the letter, before the space. Line breaks at both ends are dropped, and the
    // alarm colour is ended by itself.
    const struct {
        const char* text;
        std::vector<int> codes;
    } cases[] = {
        {"A a-1", {A, kSpace, a, kMinus, kDigit0 + 1}},
        {"ß’ü", {0xFD82, kApostrophe, 0xFD98}},
        {"A{gold}B{plain}A", {A, kColour + 6, B, kColour, A}},
        {"{alarm}A", {kLastColour, A, kColour}},
        {"{name 2}{text 7}{value}", {kName + 2, kText + 7, kValue}},
        {"{slot 0}{slot 3}{slot 4}{slot 9}", {0xFBFE, 0xFBFB, 0xFBF2, 0xFBED}},
        {"{number 0}{number 7}", {0xFBFA, 0xFBF3}},
        {"{cross}{width 160}{spaces 5}{move 9}", {kGaiji + 3, kJustify + 40, kSpaceWidth + 5, kMove + 9}},
        {"{shout}\nA", {kShape + 4, A}},
        {"\nA\n\nB\n\n", {A, kLineBreak, kLineBreak, B}},
        {"A\n---\n\nB", {A, kPageBreak, B}},
        {"A. {wait 20}B", {A, 0xFD57, kPause + 20, kSpace, B}},
        {"A?\n* A\n* B", {A, 0xFD59, kLineBreak, kSpace, kSpace, kSpace, A, kLineBreak, kSpace, kSpace, kSpace, B}},
    };
    for (const auto& c : cases) {
        // Message 5 stands before the one under test and must come out unharmed, whatever the
        // other's length.
        const ByteVector file = MakeMessageFile({{5, "A", "", 1}, {9, c.text, "", 1}});
        EXPECT_EQ(CodesOf(file, 9), c.codes) << c.text;
        EXPECT_EQ(CodesOf(file, 5), std::vector<int>{A});
    }
}

TEST(MessageWriter, ErrorsNameTheLine) {
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"Hello", "a.mes:1: a text needs a number above it, as in [100]"},
        {"[1]\n# note\nA\xE2\x98\x83", "a.mes:3: the game has no letter \"\xE2\x98\x83\""},
        {"[1]\nA {blue}", "a.mes:2: there is no {blue}"},
        {"[1]\nA {gold 3}", "a.mes:2: there is no {gold 3}"},
        {"[1]\nA {wait 300}", "a.mes:2: the number in {wait 300} must be from 0 to 255"},
        {"[1]\nA {name x}", "a.mes:2: {name x} needs a number behind its name"},
        {"[1]\nA {gold", "a.mes:2: a \"{\" has no \"}\""},
        {"[1]\n---", "a.mes:2: there is nothing on the page that ends here"},
        {"[1]\n{wait 3}A", "a.mes:2: there is no letter on this page to wait at"},
        {"[1]\nA\n[1 again]", "a.mes:3: message 1 is there already"},
        {"[one]", "a.mes:1: a message begins with its number"},
    };
    for (const auto& c : cases) {
        const std::string mistake = MistakeIn([&] { ConvertMessages(WriteSource("a.mes", c.text)); });
        EXPECT_NE(mistake.find(c.message), mistake.npos) << mistake;
    }
}

TEST(MessageWriter, CommentsAndLineEndsDontCount) {
    // The comment between A and B leaves no empty line, so there is one break. What follows the
    // number in the brackets isn't part of the text.
    const ByteVector file =
        ConvertMessages(WriteSource("b.mes", "# A file\r\n\r\n[3 for people]\r\nA\r\n# in between\r\nB\r\n[4]\r\n"));
    EXPECT_EQ(CodesOf(file, 3), (std::vector<int>{A, kLineBreak, B}));
    EXPECT_EQ(CodesOf(file, 4), std::vector<int>());
}

TEST(MessageWriter, FilesShareMessages) {
    // Here the text stands on the line of its number, unlike in the file that includes it.
    WriteSource("_names.mes", "[1] A\n[2 for people] B\n");
    const ByteVector file = ConvertMessages(WriteSource("c.mes", "[include _names.mes]\n\n[3]\nA\n"));
    EXPECT_EQ(CodesOf(file, 1), std::vector<int>{A});
    EXPECT_EQ(CodesOf(file, 2), std::vector<int>{B});
    EXPECT_EQ(CodesOf(file, 3), std::vector<int>{A});
}

// What explains a thing ends with what its row says.
TEST(MessageWriter, ThingsSayWhatTheyDo) {
    const struct {
        int thing;
        std::vector<std::string> facts;
    } cases[] = {
        {Item::BreadKnife, {"Power {number 0}, fire, timber"}},
        {Item::HopKnife, {"Power {number 0}, wind, hide,", "{text 72}"}},
        {Item::LeadWeight, {"Raises power"}},
        {Item::FirstHour, {"Power +5, fire +10,", "timber +5, hide +5"}},
        {Item::SaltSausage, {"200 life, -20 water"}},
        {Item::JarOfFrost, {"Bursts: ice"}},
        {Item::WickWorm, {"For {text 46}"}},
        {Item::Doorknob, {}},
    };
    // Each entry is one line of the window, so long facts come in two; a thing that does nothing
    // has none.
    for (const auto& c : cases) EXPECT_EQ(FactsOf(c.thing), c.facts) << c.thing;

    const ByteVector file =
        ConvertMessages(WriteSource("d.mes", "[things 500]\n[648 bread] A\n\n[695 a doorknob]\nB\n"));
    const int d = kDigit0;
    // The facts follow on a line of their own, here "30 life". The doorknob has no facts, so its
    // text ends without a further break.
    EXPECT_EQ(CodesOf(file, 648), (std::vector<int>{A, kLineBreak, d + 3, d, kSpace, a + 11, a + 8, a + 5, a + 4}));
    EXPECT_EQ(CodesOf(file, 695), std::vector<int>{B});
}

}  // namespace

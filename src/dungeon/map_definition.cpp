/*
 * Turns the text of a map definition into a list of lines with keyword, text and numbers. A reader
 * eats the text from the front: space and comments, then a keyword, then the arguments that the
 * keyword's entry in kMapWords asks for. What can't be read is reported and skipped, and reading
 * goes on after it. Nothing is loaded or applied here.
 */
#include "dungeon/map_definition.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>

#include "dungeon/map_words.h"

namespace {

class DefinitionReader {
public:
    explicit DefinitionReader(std::string_view text) : rest(text) {}

    // False: the text has ended.
    bool SkipSpace() {
        while (!rest.empty()) {
            const size_t length = SpaceLength();
            if (length == 0) return true;
            rest.remove_prefix(length);
        }
        return false;
    }

    // Null, with a message: no keyword stands there.
    const MapWord* TakeKeyword() {
        // The first match wins and nothing has to separate it from what follows, so a word that
        // begins with a shorter one must stand before it in kMapWords.
        for (const MapWord& word : kMapWords) {
            if (!rest.starts_with(word.name)) continue;
            rest.remove_prefix(word.name.size());
            SkipSpace();
            return &word;
        }
        const std::string_view line = rest.substr(0, LineLength());
        std::printf("TAG SyntaxError!! >>%.*s\n", static_cast<int>(line.size()), line.data());
        return nullptr;
    }

    // Commas stand between arguments, not before the first. SkipSpace() passes line ends too, so
    // arguments may run on over several lines. word.numbers mustn't exceed the ten values of a
    // MapLine.
    bool TakeArguments(const MapWord& word, MapLine& line) {
        if (word.text && !TakeText(line.text)) return false;
        for (int i = 0; i < word.numbers; i++) {
            if ((word.text || i > 0) && !TakeComma()) return false;
            if (!TakeNumber(line.value[i])) return false;
        }
        return true;
    }

    // Takes at least one character while text is left, so the reading loop can't stand still.
    void SkipLine() { rest.remove_prefix(std::max<size_t>(LineLength(), !rest.empty())); }

private:
    // Lines end with two characters; one alone isn't space.
    size_t SpaceLength() const {
        if (rest.starts_with(' ') || rest.starts_with('\t')) return 1;
        // The second pair is the full-width space of Shift-JIS.
        if (rest.starts_with("\r\n") || rest.starts_with("\x81\x40")) return 2;
        return rest.starts_with("//") ? LineLength() : 0;
    }
    // Without a line end, find() gives the largest size_t, and the rest of the text is the line.
    size_t LineLength() const { return std::min(rest.find("\r\n"), rest.size()); }

    bool TakeComma() {
        if (!rest.starts_with(',')) return false;
        rest.remove_prefix(1);
        SkipSpace();
        return true;
    }

    template <size_t Size>
    bool TakeText(char (&out)[Size]) {
        if (!rest.starts_with('"')) return false;
        // A missing closing quote makes length huge, so the next test refuses it too. For "abc"
        // the quote is at 4, length is 3, and 5 characters are removed.
        const size_t length = rest.find('"', 1) - 1;
        if (length >= Size) return false;
        rest.substr(1, length).copy(out, length);
        out[length] = 0;
        rest.remove_prefix(length + 2);
        SkipSpace();
        return true;
    }

    bool TakeNumber(float& out) {
        size_t length = 0;
        if (rest.starts_with("ON") || rest.starts_with("OFF")) {
            // The second letter decides: N for ON, 1, or F for OFF, 0.
            out = rest[1] == 'N';
            length = rest[1] == 'N' ? 2 : 3;
        } else {
            // strtof() needs a final zero, which the text doesn't have here. At most 32 characters
            // are copied, so the last one stays zero.
            char digits[33] = {};
            while (length < sizeof digits - 1 && length < rest.size() && IsNumeral(rest[length])) {
                digits[length] = rest[length];
                length++;
            }
            // 0.5 is a number, .5 isn't.
            if (length == 0 || digits[0] == '.') return false;
            out = std::strtof(digits, nullptr);
        }
        rest.remove_prefix(length);
        SkipSpace();
        return true;
    }
    static bool IsNumeral(char c) { return c == '-' || c == '.' || (c >= '0' && c <= '9'); }

    std::string_view rest;
};

}  // namespace

void ReadMapDefinition(std::string_view text, MapDefinition& out) {
    out.count = 0;
    DefinitionReader reader(text);
    while (reader.SkipSpace()) {
        const MapWord* word = reader.TakeKeyword();
        if (!word) {
            reader.SkipLine();
            continue;
        }
        // Tested when another keyword turns up, so exactly 639 lines pass without a message; what
        // comes after them is dropped.
        if (out.count == MapDefinition::kLines) {
            std::printf("arg line level err!!\n");
            return;
        }
        MapLine& line = out.line[out.count];
        // The place in kMapWords is the keyword, so that table and MapKeyword must keep the same
        // order: entry 3 is kFog. The assignment also clears what a failed line left in this slot.
        line = {.keyword = static_cast<MapKeyword>(word - kMapWords)};
        if (reader.TakeArguments(*word, line)) {
            out.count++;
        } else {
            std::printf("def Error:%.*s\n", static_cast<int>(word->name.size()), word->name.data());
            reader.SkipLine();
        }
    }
}

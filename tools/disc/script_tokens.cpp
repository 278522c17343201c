/*
 * Splits a script source into tokens and puts the tokens of included files where their include
 * stood. One TokenReader holds the growing token list and the current place; Read alternates
 * SkipSpace and ReadToken, which picks a reader by the first character, and each reader leaves the
 * place just behind what it took. When the token before the newest one is the name include,
 * Include removes both and calls Read again for the named file.
 */
#include "disc/script_tokens.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstring>
#include <utility>

#include "disc/source.h"

namespace fs = std::filesystem;

namespace {

bool IsNameCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

class TokenReader {
public:
    void Read(const fs::path& source, const std::string& text);
    std::vector<Token> tokens;

private:
    struct Place {
        fs::path file;
        std::string text;
        size_t next = 0;
        int line = 1;
    };

    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(place.file, place.line, what); }
    void Add(Token::Kind kind, std::string text, int number = 0) {
        tokens.push_back({kind, std::move(text), number, place.file, place.line});
    }
    char Peek(size_t ahead = 0) const {
        return place.next + ahead < place.text.size() ? place.text[place.next + ahead] : '\0';
    }

    bool SkipSpace();
    void ReadToken();
    void ReadNumber();
    void ReadText();
    void ReadSign();
    void Include();

    Place place;
    std::vector<fs::path> files;  // read so far
};

// The path is noted before the text is read, so files that include each other end here instead of
// recursing forever. The outer place waits in a local while an included file is read and is put
// back afterwards. Only the outermost call finds no file name in it, so nested files add no end
// token.
void TokenReader::Read(const fs::path& source, const std::string& text) {
    const fs::path file = fs::weakly_canonical(source);
    if (std::ranges::find(files, file) != files.end()) return;
    files.push_back(file);
    Place outer = std::exchange(place, {source, text});
    while (SkipSpace()) {
        ReadToken();
        if (tokens.size() > 1 && tokens.end()[-2].kind == Token::kName && tokens.end()[-2].text == "include") Include();
    }
    if (outer.file.empty()) Add(Token::kEnd, "the end of the file");
    place = std::move(outer);
}

// False at the end of the file.
bool TokenReader::SkipSpace() {
    for (;; place.next++) {
        // A comment jumps to its newline, which is then counted and skipped in the same round.
        // Without a newline, find gives npos and min turns that into the end of the text.
        if (Peek() == '#') place.next = std::min(place.text.find('\n', place.next), place.text.size());
        if (place.next == place.text.size()) return false;
        if (Peek() == '\n') place.line++;
        if (!std::isspace(static_cast<unsigned char>(Peek()))) return true;
    }
}

void TokenReader::ReadToken() {
    // Digits count as name characters too, so they have to be tested before names. A minus is read
    // as a sign, so -5 becomes two tokens.
    if (IsDigit(Peek())) return ReadNumber();
    if (Peek() == '"') return ReadText();
    if (!IsNameCharacter(Peek())) return ReadSign();
    const size_t start = place.next;
    while (IsNameCharacter(Peek())) place.next++;
    Add(Token::kName, place.text.substr(start, place.next - start));
}

// Takes letters and points along with the digits, so that 12ab fails as one word instead of
// becoming a number and a name. The whole number has to use up the entire word: 0x10 gives 16,
// while 2.5 stops at the point and is read again as a float, whose bits are stored.
void TokenReader::ReadNumber() {
    const size_t first = place.next;
    while (IsNameCharacter(Peek()) || Peek() == '.') place.next++;
    const std::string text = place.text.substr(first, place.next - first);
    const char* const start = text.data();
    const char* const end = start + text.size();
    const bool isHex = text.starts_with("0x");
    uint32_t number = 0;
    float fraction = 0;
    const auto whole = std::from_chars(start + (isHex ? 2 : 0), end, number, isHex ? 16 : 10);
    if (whole.ec == std::errc() && whole.ptr == end) return Add(Token::kInt, text, static_cast<int>(number));
    const auto part = std::from_chars(start, end, fraction);
    if (part.ec != std::errc() || part.ptr != end) Fail("\"" + text + "\" isn't a number");
    Add(Token::kFloat, text, std::bit_cast<int>(fraction));
}

void TokenReader::ReadText() {
    std::string text;
    // Looks one character ahead, so place.next stays on the last character taken, at first the
    // opening quote. An escaped quote has been taken by then and can't close the text, and "" ends
    // at once.
    while (Peek(1) != '"') {
        place.next++;
        const char c = Peek();
        if (c == '\0' || c == '\n') Fail("the text has no closing quote");
        if (c != '\\') {
            text += c;
            continue;
        }
        place.next++;
        // strchr also finds the zero that ends its list, so the end of the file needs its own
        // test.
        if (!Peek() || !std::strchr("n\"\\", Peek()))
            Fail(std::string("\\") + Peek() + " isn't known: \\n \\\" \\\\ are");
        text += Peek() == 'n' ? '\n' : Peek();
    }
    place.next += 2;
    // Texts one after another are the lines of one text.
    if (!tokens.empty() && tokens.back().kind == Token::kText && tokens.back().file == place.file) {
        tokens.back().text += '\n' + text;
    } else {
        Add(Token::kText, text);
    }
}

void TokenReader::ReadSign() {
    // These are tried before the single characters, or <= would be read as < and =.
    static constexpr const char* kLongSigns[] = {"->", "==", "!=", "<=", ">=", "&&",
                                                 "||", "+=", "-=", "*=", "/=", "..."};
    const std::string_view rest = std::string_view(place.text).substr(place.next);
    for (const char* sign : kLongSigns) {
        if (!rest.starts_with(sign)) continue;
        place.next += std::strlen(sign);
        return Add(Token::kSign, sign);
    }
    if (!std::strchr("+-*/%&|!<>=()[]{},:?", Peek())) Fail(std::string("\"") + Peek() + "\" can't be used here");
    Add(Token::kSign, std::string(1, Peek()));
    place.next++;
}

void TokenReader::Include() {
    // A copy, since the resize below destroys the token.
    const Token name = tokens.back();
    if (name.kind != Token::kText) Fail("include needs the name of a file in quotes");
    tokens.resize(tokens.size() - 2);
    // The nearest folder wins. The path is made absolute so that the climb goes through every
    // folder up to the root, where it stops.
    for (fs::path folder = fs::absolute(place.file).parent_path();; folder = folder.parent_path()) {
        const fs::path file = folder / name.text;
        if (fs::is_regular_file(file)) return Read(file, ReadTextSource(file));
        if (folder == folder.root_path()) Fail("there is no " + name.text + " here or in a folder above");
    }
}

}  // namespace

std::vector<Token> ReadTokens(const fs::path& source) { return ReadTokens(source, ReadTextSource(source)); }

std::vector<Token> ReadTokens(const fs::path& source, const std::string& text) {
    TokenReader reader;
    reader.Read(source, text);
    if (reader.tokens.size() == 1) throw SourceError(source, "has nothing in it");
    // A member isn't moved by a plain return, so without std::move the list would be copied.
    return std::move(reader.tokens);
}

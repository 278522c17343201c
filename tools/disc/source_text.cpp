/*
 * Reads a text source one line at a time and hands out its words as strings, numbers or points.
 * NextLine cuts the comment, puts in the values of $names, deals with "let" and "default" lines
 * itself and leaves any other line in the stream that Word, Rest and the like take from. A caller
 * must use up or skip that line before it asks for the next. Included texts share the maps of
 * "let" values with their includer, but get a copy of its defaults.
 */
#include "disc/source_text.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

#include "disc/notes.h"

// What would end a word, and what stands for it there.
static constexpr std::pair<char, char> kInWords[] = {{' ', '\x1'}, {'#', '\x2'}, {'$', '\x3'}};

std::string AsWord(const std::filesystem::path& file) {
    std::string word = file.string();
    for (const auto& [sign, standIn] : kInWords) std::ranges::replace(word, sign, standIn);
    return word;
}

// Copies the given maps into new shared ones, so a "let" in this text doesn't reach the source
// that passed them.
SourceText::SourceText(const std::filesystem::path& source, const std::string& content, const SourceValues& given)
    : file(source),
      text(content),
      place(given.place.empty() ? source.parent_path() : given.place),
      values(std::make_shared<std::map<std::string, std::string>>(given.words)),
      said(std::make_shared<std::map<std::string, std::string>>(given.said)) {}

bool SourceText::NextLine() {
    if (HasMore()) Fail("\"" + Word() + "\" is one word too many on this line");
    for (std::string content; std::getline(text, content);) {
        line++;
        // The comment goes first, so that a $name inside it is never looked up.
        words = std::istringstream(Expand(content.substr(0, content.find('#'))));
        // An included text can be there to have nothing, and say why.
        isEmpty = isEmpty && (depth > 0 ? content.empty() : !HasMore());
        if (!HasMore()) continue;
        if (!ReadValue()) return true;
    }
    if (isWritten && isEmpty) throw SourceError(file, "has nothing in it");
    return false;
}

static bool IsNameLetter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// The line "wall $h 2" with h as "0.9 1" becomes "wall 0.9 1 2". The search goes on behind the
// inserted value, at 5 + 5 = 10, so a "$" within a value isn't expanded again.
std::string SourceText::Expand(std::string content) const {
    for (size_t start = 0; (start = content.find('$', start)) != content.npos;) {
        const auto end = std::find_if_not(content.begin() + static_cast<long>(start) + 1, content.end(), IsNameLetter);
        const std::string name(content.begin() + static_cast<long>(start) + 1, end);
        const std::map<std::string, std::string> known = Values().words;
        const auto value = known.find(name);
        if (value == known.end()) Fail("nothing is called $" + name);
        NoteUsed(name);
        content.replace(start, name.size() + 1, value->second);
        start += value->second.size();
    }
    return content;
}

// Whether the line gives something a name.
bool SourceText::ReadValue() {
    std::string word, name, rest;
    // A stream of its own, so that an ordinary line still has all its words when this returns
    // false.
    std::istringstream reader(words.str());
    reader >> word;
    if (word != "let" && word != "default") return false;
    if (!(reader >> name) || !std::ranges::all_of(name, IsNameLetter)) Fail(word + " needs a name");
    std::getline(reader >> std::ws, rest);
    if (word == "let") {
        (*values)[name] = rest;
        const std::string& where = (*said)[name] = file.string() + ':' + std::to_string(line);
        if (isWritten) NoteUse(Made::Value, where, file, "nothing asks for $" + name, line);
    } else if (!values->contains(name)) {
        // Kept out of the shared values, so the including text doesn't see it. The first default
        // of a name stays, also one inherited from the includer.
        defaults.emplace(name, rest);
    } else {
        NoteUsed(name);
    }
    // Without this, a "let" on the last line would look like words left over.
    words = {};
    return true;
}

void SourceText::NoteUsed(const std::string& name) const {
    const auto where = said->find(name);
    if (where != said->end()) NoteMade(Made::Value, where->second);
}

SourceValues SourceText::Values() const {
    SourceValues all{*values, place, *said};
    // Insert leaves names that exist alone, so a "let" wins even if it comes after the default.
    all.words.insert(defaults.begin(), defaults.end());
    return all;
}

SourceText SourceText::Include(const std::string& name) const {
    static constexpr int kDeepest = 8;
    // Counts depth, not names: a text that includes itself ends here too.
    if (depth == kDeepest) Fail("files include each other");
    const std::filesystem::path path = Beside(name);
    if (std::filesystem::is_directory(path)) Fail(name + " is a folder");
    SourceText inner(path);
    inner.depth = depth + 1;
    inner.place = place;
    inner.values = values;
    inner.said = said;
    inner.defaults = defaults;
    return inner;
}

std::string SourceText::Word() {
    std::string word;
    if (!(words >> word)) Fail("something is missing at the end of the line");
    for (const auto& [sign, standIn] : kInWords) std::ranges::replace(word, standIn, sign);
    return word;
}

float SourceText::Number() { return ToNumber(Word()); }

int SourceText::Whole(int fallback) {
    if (!HasMore()) return fallback;
    const std::string word = Word();
    const float value = ToNumber(word);
    // Also turns away "nan", which equals nothing, and "inf", which is too large. Up to a million
    // a float holds each whole number exactly.
    if (value != std::floor(value) || std::abs(value) > 1e6f) Fail("\"" + word + "\" isn't a whole number");
    return static_cast<int>(value);
}

float SourceText::ToNumber(const std::string& word) const {
    float value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    // The whole word must be used up: "3m" fails.
    if (error != std::errc() || end != word.data() + word.size()) Fail("\"" + word + "\" isn't a number");
    return value;
}

Vector SourceText::Point() {
    const float x = Number();
    const float y = Number();
    return {x, y, Number(), 1};
}

std::string SourceText::Rest() {
    std::string rest;
    if (HasMore()) std::getline(words, rest);
    words = {};
    return rest;
}

std::filesystem::path SourceText::Beside(const std::string& name) const {
    std::filesystem::path path = FindBeside(file, name);
    if (path.empty()) path = place / name;
    if (!std::filesystem::exists(path)) Fail("there is no file " + name);
    return path;
}

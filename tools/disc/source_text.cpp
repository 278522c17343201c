#include "disc/source_text.h"

#include <charconv>
#include <cmath>

bool SourceText::NextLine() {
    if (HasMore()) Fail("\"" + Word() + "\" is one word too many on this line");
    for (std::string content; std::getline(text, content);) {
        line++;
        words = std::istringstream(content.substr(0, content.find('#')));
        if (HasMore()) return true;
    }
    return false;
}

std::string SourceText::Word() {
    std::string word;
    if (!(words >> word)) Fail("something is missing at the end of the line");
    return word;
}

float SourceText::Number() { return ToNumber(Word()); }

int SourceText::Whole(int fallback) {
    if (!HasMore()) return fallback;
    const std::string word = Word();
    const float value = ToNumber(word);
    if (value != std::floor(value) || std::abs(value) > 1e6f) Fail("\"" + word + "\" isn't a whole number");
    return static_cast<int>(value);
}

float SourceText::ToNumber(const std::string& word) const {
    float value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size()) Fail("\"" + word + "\" isn't a number");
    return value;
}

Vector SourceText::Point() {
    const float x = Number();
    const float y = Number();
    return {x, y, Number(), 1};
}

std::filesystem::path SourceText::Beside(const std::string& name) const {
    std::filesystem::path path = file.parent_path() / name;
    // A source that other folders link to brings along what lies where it is itself.
    if (!std::filesystem::exists(path)) path = std::filesystem::canonical(file).parent_path() / name;
    if (!std::filesystem::exists(path)) Fail("there is no file " + name);
    return path;
}

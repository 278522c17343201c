// Text sources, line by line and word by word. "#" starts a comment.
//
// Whatever is missing, of another kind or left over is reported with file and line (SourceError).

#pragma once

#include <sstream>

#include "disc/source.h"
#include "platform/vu0.h"

class SourceText {
public:
    SourceText() = default;
    explicit SourceText(const std::filesystem::path& source) : file(source), text(ReadTextSource(source)) {}

    // The next line with a word on it. False: the text ends. All words of the line before must have been taken.
    bool NextLine();
    void SkipLine() { words = {}; }

    bool HasMore() { return (words >> std::ws).good(); }
    char Peek() { return static_cast<char>((words >> std::ws).peek()); }  // of the next word
    std::string Word();
    float Number();
    int Whole(int fallback);  // at the end of the line the fallback
    Vector Point();           // three numbers; w is 1
    float ToNumber(const std::string& word) const;

    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }
    // A file that the source names, seen from where it lies.
    std::filesystem::path Beside(const std::string& name) const;

private:
    std::filesystem::path file;
    std::istringstream text;
    std::istringstream words;
    int line = 0;
};

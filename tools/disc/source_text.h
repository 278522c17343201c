// Text sources, line by line and word by word. "#" starts a comment.
//
// "let roof 0.9 1 1" gives words a name, and "$roof" stands for them from there on, also in texts that are included.
// "default roof 1 1 1" does so for one text and what it includes, unless the name is taken: so a kit's text says what
// can be changed, and a place changes it. What is given and never asked for is noted: it is a slip of the pen.
//
// Whatever is missing, of another kind or left over is reported with file and line (SourceError).

#pragma once

#include <map>
#include <memory>
#include <sstream>

#include "disc/source.h"
#include "platform/vu0.h"

struct SourceValues {
    std::map<std::string, std::string> words;      // by their name
    std::filesystem::path place;                   // the folder of the text that uses all others; empty: its own
    std::map<std::string, std::string> said = {};  // where a text gives them, by their name: "file:line"
};

// A file as a word of a text that this program writes, whatever its folders are called.
std::string AsWord(const std::filesystem::path& file);

class SourceText {
public:
    SourceText() = default;
    explicit SourceText(const std::filesystem::path& source, const SourceValues& given = {})
        : SourceText(source, ReadTextSource(source), given) {
        isWritten = true;
    }
    // What another source stands for, line by line: mistakes are named there.
    SourceText(const std::filesystem::path& source, const std::string& content, const SourceValues& given);
    // A text that this one names. Both share their values. Fails if they include each other.
    SourceText Include(const std::string& name) const;

    // The next line with a word on it. False: the text ends. All words of the line before must have been taken.
    bool NextLine();
    void SkipLine() { words = {}; }

    bool HasMore() { return (words >> std::ws).good(); }
    char Peek() { return static_cast<char>((words >> std::ws).peek()); }  // of the next word
    std::string Word();
    float Number();
    int Whole(int fallback);  // at the end of the line the fallback
    Vector Point();           // three numbers; w is 1
    std::string Rest();       // of the line
    float ToNumber(const std::string& word) const;

    int Line() const { return line; }

    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }
    // A file that the source names: beside it, in a folder "_kit" further up, or beside the text that uses all others.
    std::filesystem::path Beside(const std::string& name) const;
    SourceValues Values() const;  // as they are now, for a source that this one has made

private:
    std::string Expand(std::string content) const;
    bool ReadValue();

    void NoteUsed(const std::string& name) const;

    std::filesystem::path file;
    bool isWritten = false;  // by people
    bool isEmpty = true;
    int depth = 0;  // of texts that include each other
    std::istringstream text;
    std::istringstream words;
    int line = 0;
    std::filesystem::path place;
    // Of all texts that include each other.
    std::shared_ptr<std::map<std::string, std::string>> values;
    std::shared_ptr<std::map<std::string, std::string>> said;
    std::map<std::string, std::string> defaults;
};

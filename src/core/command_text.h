// The text of command files: words, and typed arguments behind them.
//
// White space separates words; a comma also separates arguments. A word or argument that runs to the very end of the
// text is cut off and doesn't count. Nothing is copied: the text must outlive its reader. What a reader does about
// unknown words and malformed arguments is its own business; CScriptInterpreter (commandfile.h) is the usual one.

#pragma once

#include <span>
#include <string_view>

inline constexpr int kMaxCommandArguments = 24;

// A value as the signature asks for it; the other two fields are 0 and empty.
struct CommandArgument {
    char text[256] = {};
    int integer = 0;
    float real = 0;
};

// What a file may write, where the kinds of command files differ.
struct CommandTextRules {
    bool comments = true;  // "//" to the end of the line and "/*" to "*/" count as white space, in strings too
    bool negativeIntegers = true;
    bool commaAfterSpace = true;  // "1 , 2" are two arguments; else the comma ends an empty one between them
};

enum class ArgumentResult { Read, EndOfText, Malformed };

class CCommandText {
public:
    CCommandText() = default;
    explicit CCommandText(std::string_view text, CommandTextRules rules = {}) : text(text), rules(rules) {}

    // False: the text ends here.
    bool SkipSpace();
    // The next word. False: the text ends before it does.
    bool ReadWord(std::string_view* word);
    // Signature: a letter an argument, s a string in quotes (without blanks and commas), i an integer, f a number,
    // w a word as it stands.
    // Fills the arguments up to the one at which it stops.
    ArgumentResult ReadArguments(const char* signature, std::span<CommandArgument> arguments);

    // For what isn't words and arguments: what lies ahead, and the characters one by one, a comment being one blank.
    bool StartsWith(std::string_view start) const { return text.substr(position).starts_with(start); }
    bool ReadCharacter(char* character);

private:
    bool AtEnd() const { return position >= text.size(); }
    size_t CommentLength() const;  // of a comment that starts here; 0: none does
    bool AtSpace() const;
    std::string_view ReadToken(bool endsAtComma);

    std::string_view text;
    size_t position = 0;
    CommandTextRules rules;
};

// Turns one token into a value. False: malformed.
bool ConvertArgument(std::string_view token, char type, const CommandTextRules& rules, CommandArgument& argument);

/*
 * Cuts a text into words and typed arguments with one position that only moves forward. SkipSpace
 * finds the next token, ReadToken takes it without what ends it, and ReadCharacter then consumes
 * that one separator. If there is none left, the token touched the end of the text and is refused.
 * CommentLength lets a comment pass for a single blank everywhere. ConvertArgument turns a token
 * into a value and doesn't depend on the position.
 */
#include "core/command_text.h"

#include <algorithm>
#include <charconv>

static bool IsSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

// Must not be called at the end of the text, since it looks at the current character.
size_t CCommandText::CommentLength() const {
    if (!rules.comments || text[position] != '/') return 0;
    const std::string_view rest = text.substr(position);
    // The line break isn't counted; without one, the comment takes the rest.
    if (rest.starts_with("//")) return std::min(rest.find_first_of("\r\n"), rest.size());
    if (rest.starts_with("/*")) return std::min(rest.find("*/", 2), rest.size() - 2) + 2;
    return 0;
}

bool CCommandText::AtSpace() const { return IsSpace(text[position]) || CommentLength() > 0; }

bool CCommandText::ReadCharacter(char* character) {
    if (AtEnd()) return false;
    const size_t comment = CommentLength();
    *character = comment > 0 ? ' ' : text[position];
    position += std::max<size_t>(comment, 1);
    return true;
}

bool CCommandText::SkipSpace() {
    for (char skipped; !AtEnd() && AtSpace();) ReadCharacter(&skipped);
    return !AtEnd();
}

std::string_view CCommandText::ReadToken(bool endsAtComma) {
    const size_t start = position;
    while (!AtEnd() && !AtSpace() && !(endsAtComma && text[position] == ',')) position++;
    return text.substr(start, position - start);
}

bool CCommandText::ReadWord(std::string_view* word) {
    if (!SkipSpace()) return false;
    *word = ReadToken(false);
    char end;
    return ReadCharacter(&end);
}

ArgumentResult CCommandText::ReadArguments(const char* signature, std::span<CommandArgument> arguments) {
    for (size_t i = 0; signature[i] != '\0'; i++) {
        if (i >= arguments.size()) return ArgumentResult::Malformed;
        if (!SkipSpace()) return ArgumentResult::EndOfText;
        // In "1 , 2" the blank was consumed with the 1, so the comma still stands here. For the
        // same reason "1,,2" gives 1 and 2 under this rule.
        if (rules.commaAfterSpace && text[position] == ',') {
            position++;
            if (!SkipSpace()) return ArgumentResult::EndOfText;
        }
        const std::string_view token = ReadToken(true);
        char end;
        if (!ReadCharacter(&end)) return ArgumentResult::EndOfText;
        if (!ConvertArgument(token, signature[i], rules, arguments[i])) return ArgumentResult::Malformed;
    }
    return ArgumentResult::Read;
}

static bool CopyText(std::string_view value, CommandArgument& argument) {
    // A text of 255 characters is the longest, as the last byte stays 0.
    if (value.size() >= sizeof argument.text) return false;
    argument = {};
    value.copy(argument.text, value.size());
    return true;
}

static bool ConvertString(std::string_view token, CommandArgument& argument) {
    if (!token.starts_with('"')) return false;
    const size_t end = token.find('"', 1);
    return end != token.npos && CopyText(token.substr(1, end - 1), argument);
}

// An empty token is 0, and a number ends where it makes no more sense: 1.2.3 is 1.2.
template <typename T>
static bool ConvertNumber(std::string_view token, const char* characters, T& value) {
    if (token.find_first_not_of(characters) != token.npos) return false;
    const auto result = std::from_chars(token.data(), token.data() + token.size(), value);
    // Finding no number at all is accepted and leaves the value as it was. Only a number too large
    // for its type fails.
    return result.ec != std::errc::result_out_of_range;
}

bool ConvertArgument(std::string_view token, char type, const CommandTextRules& rules, CommandArgument& argument) {
    if (type == 's') return ConvertString(token, argument);
    if (type == 'w') return CopyText(token, argument);
    // Needed for the empty token, which is 0 only because the value is cleared here.
    argument = {};
    if (type == 'i')
        return ConvertNumber(token, rules.negativeIntegers ? "0123456789-" : "0123456789", argument.integer);
    if (type == 'f') return ConvertNumber(token, "0123456789.-", argument.real);
    return false;
}

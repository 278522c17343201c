/*
 * Runs through a command text and matches its words against the caller's table. GetNextTAG lets
 * ControlCode settle any condition before each word, then looks the word up and reads its
 * arguments by the signature. Run passes them to the handler, while other callers take the
 * returned index and Arguments(). There is one set of arguments, so each command overwrites those
 * of the one before.
 */
#include "core/commandfile.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/stop.h"

void CScriptInterpreter::Run() {
    for (int command; (command = GetNextTAG()) >= 0;) commands[static_cast<size_t>(command)].handler(Arguments());
}

int CScriptInterpreter::FindCommand(std::string_view word) const {
    // The word must not be empty, which ReadWord ensures. A keyword that doesn't begin with a
    // capital can never match.
    if (word[0] < 'A' || word[0] > 'Z') return -1;
    for (size_t i = 0; i < commands.size(); i++) {
        if (word == commands[i].keyword) return static_cast<int>(i);
    }
    return -1;
}

int CScriptInterpreter::GetNextTAG() {
    for (std::string_view word; ControlCode() && text.ReadWord(&word);) {
        const int command = FindCommand(word);
        if (command < 0) continue;
        const TAG_PARAM& tag = commands[static_cast<size_t>(command)];
        const ArgumentResult result = text.ReadArguments(tag.signature, arguments);
        if (result == ArgumentResult::Malformed) Stop("error at %s\n", tag.keyword);
        // A command whose arguments are cut off by the end of the text is dropped, and reading
        // ends.
        return result == ArgumentResult::Read ? command : -1;
    }
    return -1;
}

static bool SkipBehind(CCommandText& text, char wanted) {
    // A comment arrives as one blank, so a bracket inside it isn't found.
    for (char c; text.ReadCharacter(&c);) {
        if (c == wanted) return true;
    }
    return false;
}

// Decides the conditions that stand here, if any do. False: the text ends.
bool CScriptInterpreter::ControlCode() {
    while (text.SkipSpace()) {
        if (!text.StartsWith("if")) return true;
        std::printf("if\n");
        bool isTrue = false;
        if (!SkipBehind(text, '(') || !CallFunction(&isTrue)) return false;
        // If the condition holds, nothing is skipped: a "{" or "}" that stands alone is later
        // passed over as an unknown word.
        if (!isTrue && !SkipBehind(text, '}')) return false;
    }
    return false;
}

// What stands between the brackets' commas. False: there are more or fewer than the signature asks for, or one of
// another kind.
static bool ReadCallArguments(std::string_view list, const char* signature, std::span<CommandArgument> arguments) {
    for (size_t i = 0; i < arguments.size() && signature[i] != '\0'; i++) {
        const size_t end = std::min(list.find_first_of("(,"), list.size());
        // Read as a plain word, a string keeps its quotes.
        const char type = signature[i] == 's' ? 'w' : signature[i];
        if (!ConvertArgument(list.substr(0, end), type, {}, arguments[i])) return false;
        const bool isLast = end == list.size();
        // With the signature "si", the list "a",2 passes: the 2 is last and the signature ends
        // with it. "a" alone fails, as the i is still open.
        if (isLast) return signature[i + 1] == '\0';
        list.remove_prefix(end + 1);
    }
    return false;
}

static bool Evaluate(std::string_view call, std::span<const SPI_FUNC_PARAM> functions) {
    const size_t bracket = call.find('(');
    for (const SPI_FUNC_PARAM& function : functions) {
        // A call without a bracket matches no function and ends in the message below, as do
        // arguments that don't fit. Both count as false.
        if (bracket == call.npos || call.substr(0, bracket) != function.name) continue;
        std::array<CommandArgument, kMaxCommandArguments> arguments;
        if (!ReadCallArguments(call.substr(bracket + 1), function.signature, arguments)) break;
        return function.function(arguments.data());
    }
    std::printf("unknown condition %.*s)\n", static_cast<int>(call.size()), call.data());
    return false;
}

// Reads up to the closing bracket, without white space. False: the text ends.
bool CScriptInterpreter::CallFunction(bool* result) {
    char call[1024];
    size_t length = 0;
    for (char c; text.ReadCharacter(&c);) {
        // The first closing bracket ends the call. From "if (test(1)) {" this collects "test(1",
        // and the second bracket is later passed over as a word.
        if (c == ')') {
            *result = Evaluate({call, length}, functions);
            return true;
        }
        const bool isSpace = std::strchr(" \t\r\n", c) != nullptr;
        // Characters beyond the buffer are dropped, but reading goes on to the bracket.
        if (!isSpace && length < sizeof call) call[length++] = c;
    }
    return false;
}

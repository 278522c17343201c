/*
 * Reads a text word by word with the reader from core/command_text.h and throws at the first word
 * that no rule has, or whose arguments don't fit its rule. What passes goes to the caller's
 * function, which can report mistakes of its own at the same line.
 */
#include "disc/command_check.h"

#include <algorithm>

#include "disc/source.h"

static std::string Describe(std::string_view arguments) {
    if (arguments.empty()) return "nothing";
    std::string text;
    for (const char type : arguments) {
        if (!text.empty()) text += ", ";
        text += type == 's' ? "a name in quotes" : type == 'i' ? "a whole number" : "a number";
    }
    return text;
}

void CheckCommands(const std::filesystem::path& file, std::string_view text, std::span<const CommandRule> rules,
                   CommandTextRules textRules, const std::function<void(const CheckedCommand&)>& look) {
    CCommandText reader(text, textRules);
    for (std::string_view word; reader.ReadWord(&word);) {
        const int line = 1 + static_cast<int>(std::count(text.data(), word.data(), '\n'));
        const auto fail = [&](const std::string& what) { throw SourceError(file, line, what); };
        const auto rule = std::ranges::find(rules, word, &CommandRule::word);
        if (rule == rules.end()) fail("unknown word \"" + std::string(word) + "\"");
        CommandArgument arguments[kMaxCommandArguments];
        if (reader.ReadArguments(rule->arguments, arguments) != ArgumentResult::Read)
            fail(std::string(word) + " takes " + Describe(rule->arguments));
        const size_t count = std::string_view(rule->arguments).size();
        // The arguments and fail refer to variables of this round, so the function must not keep
        // the command.
        if (look) look({word, std::span(arguments).first(count), line, fail});
    }
}

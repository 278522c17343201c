// Checks command files: texts in which the game passes over what it doesn't understand.

#pragma once

#include <filesystem>
#include <functional>
#include <span>
#include <string_view>

#include "core/command_text.h"

struct CommandRule {
    std::string_view word;
    const char* arguments;  // as CCommandText::ReadArguments takes them
};

// A command in its place.
struct CheckedCommand {
    std::string_view word;
    std::span<const CommandArgument> arguments;
    int line = 0;
    std::function<void(const std::string& what)> fail;  // throws SourceError with the command's line
};

// Throws SourceError for unknown words and arguments of another kind. `look` sees each command; may be empty.
void CheckCommands(const std::filesystem::path& file, std::string_view text, std::span<const CommandRule> rules,
                   CommandTextRules textRules, const std::function<void(const CheckedCommand&)>& look);

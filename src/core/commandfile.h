// Command files: the small texts that put characters, maps and sounds together.
//
//     MODEL "body.mds"            // a keyword in capitals and its arguments
//     KEY 1, 20, 0.5
//     if (test(1)) { KEY 21, 40, 1.0 }
//
// The interpreter knows no keyword itself: its user brings a table of them. Words that aren't keywords are passed over.
// A malformed argument stops the program with the name of its keyword.

#pragma once

#include <array>

#include "core/command_text.h"

struct TAG_PARAM {
    const char* keyword;
    const char* signature;  // one letter an argument, as CCommandText::ReadArguments takes it
    void (*handler)(const CommandArgument* arguments) = nullptr;  // only for Run()
};

// A function that a condition may call. Its strings come with their quotes.
struct SPI_FUNC_PARAM {
    const char* name;
    const char* signature;  // at least one argument
    bool (*function)(const CommandArgument* arguments);
};

class CScriptInterpreter {
public:
    // The text stays the caller's, and must live as long as commands are read.
    void SetScript(std::string_view script) { text = CCommandText(script); }
    void SetTAG(std::span<const TAG_PARAM> table) { commands = table; }
    void SetFunction(std::span<const SPI_FUNC_PARAM> table) { functions = table; }

    // The next command's place in the table, or -1 at the end of the text.
    int GetNextTAG();
    // Of the last command.
    const CommandArgument* Arguments() const { return arguments.data(); }

    // Hands each command to its handler.
    void Run();

private:
    bool ControlCode();
    bool CallFunction(bool* result);
    int FindCommand(std::string_view word) const;

    CCommandText text;
    std::span<const TAG_PARAM> commands;
    std::span<const SPI_FUNC_PARAM> functions;
    std::array<CommandArgument, kMaxCommandArguments> arguments;
};

// The words of a script source, with those of the files it includes.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

struct Token {
    enum Kind { kName, kInt, kFloat, kText, kSign, kEnd };

    Kind kind;
    std::string text;  // of a text: without quotes
    int number;        // the value of an int, the bits of a float
    std::filesystem::path file;
    int line;
};

// Ends with a token of its own. `include "NAME"` is replaced by the file of that name, which lies beside the source or
// in a folder above it; a file that is there already isn't taken again.
std::vector<Token> ReadTokens(const std::filesystem::path& source);
// The same for a text that another source stands for.
std::vector<Token> ReadTokens(const std::filesystem::path& source, const std::string& text);

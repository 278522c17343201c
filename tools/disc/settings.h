// Sources that are short texts, one setting a line; # starts a comment.

#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

// What each setting fills: one name, or numbers above 0. All must be there. Throws SourceError.
struct Settings {
    std::map<std::string, std::string*> names;
    std::map<std::string, std::vector<int*>> numbers;
};
void ReadSettings(const std::filesystem::path& source, Settings settings);

// Texts of rows, such as demo/things.rows. They become tables of the game: a word and what belongs to it is a call,
// "rooms 5" is "in.rooms(5);", and the file in src/party/ that includes the result says what it does.
//
// demo/rows.words says which words there are and what they take. Whatever a row says besides is a mistake.

#pragma once

#include <filesystem>
#include <map>
#include <string>

struct RowTables {
    std::map<std::string, std::string> calls;  // by the text's name, such as "things.rows"
    std::string thingNames;                    // enumerators: "Bread = 148,"
};

// The numbers of things by their names: from things.rows, which lies in the folder or above. Throws SourceError.
std::map<std::string, int> ReadThings(std::filesystem::path folder);

// All texts that rows.words names, in its order. Throws SourceError.
RowTables ReadRows(const std::filesystem::path& folder);

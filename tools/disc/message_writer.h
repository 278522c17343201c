// Message files: numbered texts in the codes of the game (script/formats.h). demo/README.md tells how they are written.

#pragma once

#include <filesystem>
#include <string>

#include "disc/writer.h"

// A text among other things, as scripts have them.
struct SourceMessage {
    int number;
    std::string text;  // as people write it
    std::filesystem::path file;
    int line;  // where it stands, for errors
};

// Throws SourceError.
ByteVector MakeMessageFile(const std::vector<SourceMessage>& messages);
// The name by which NoteMade() knows a message of a folder.
std::string MessageName(const std::filesystem::path& folder, int number);
// The same for a whole file of messages.
ByteVector ConvertMessages(const std::filesystem::path& source);

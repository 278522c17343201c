// Message files: numbered texts in the glyph codes of the game.

#pragma once

#include <filesystem>
#include <string>

#include "disc/writer.h"

struct SourceMessage {
    int number;
    std::string text;  // as people write it
    std::filesystem::path file;
    int line;  // where it stands, for errors
};

// Throws SourceError.
ByteVector MakeMessageFile(const std::vector<SourceMessage>& messages);

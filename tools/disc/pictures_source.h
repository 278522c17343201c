// Archives of pictures as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>

#include "disc/source_text.h"

// The archive. Throws SourceError.
ByteVector ConvertPictures(const std::filesystem::path& source);
// The same for a text that another source stands for. `source` is named when something is wrong.
ByteVector ConvertPictures(SourceText text, const std::filesystem::path& source);

// A picture file as the disc has it: "grass.mip.png" with smaller copies, for when it is seen from afar.
ByteVector ConvertPicture(const std::filesystem::path& source);

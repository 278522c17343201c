// Models as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <set>

#include "disc/mesh_builder.h"
#include "disc/source_text.h"

// The model or collision file. Throws SourceError.
ByteVector ConvertModel(const std::filesystem::path& source);
// With the values of a source that uses it.
ByteVector ConvertModel(const std::filesystem::path& source, const SourceValues& values);

// `size` times as large as the text has it.
SourceModel ReadModel(const std::filesystem::path& source, const SourceValues& values = {}, float size = 1);
SourceModel ReadModel(SourceText text, float size = 1);
// `source` is named when something is wrong.
ByteVector MakeModelFile(const SourceModel& model, const std::filesystem::path& source);
// What its shapes are painted with; none for collision files and shadows.
std::set<std::string> PicturesOf(const SourceModel& model);

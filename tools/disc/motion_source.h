// Motions as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"
#include "disc/mesh_builder.h"

// The motion files, named like the source and its shadow model. Throws SourceError.
std::vector<NamedFile> ConvertMotion(const std::filesystem::path& source);
// The same, called `name`, for models that other sources stand for: in place of those that the motion names, and `size`
// times as large as it takes them to be.
std::vector<NamedFile> ConvertMotion(const std::filesystem::path& source, const std::string& name,
                                     const SourceModel& model, const SourceModel& shadow, float size = 1);

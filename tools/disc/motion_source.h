// Motions as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"
#include "disc/mesh_builder.h"

// The motion files, named like the source and its shadow model. Throws SourceError.
// `size`: of the models, which are so much larger than their texts have them.
std::vector<NamedFile> ConvertMotion(const std::filesystem::path& source, float size = 1);
// The same for models that other sources stand for, in place of those that the motion names.
std::vector<NamedFile> ConvertMotion(const std::filesystem::path& source, const SourceModel& model,
                                     const SourceModel& shadow);

// Sources for the disc builder, written on the spot, and what it says of their mistakes.

#pragma once

#include <filesystem>
#include <string>

#include "build_paths.h"
#include "disc/source.h"

// In the build's folder.
inline std::filesystem::path WriteSource(const std::filesystem::path& name, std::string_view text) {
    const std::filesystem::path path = std::filesystem::path(BUILD_DIR) / name;
    WriteResult(path, TextBytes(text));
    return path;
}

template <typename Convert>
std::string MistakeIn(Convert convert) {
    try {
        convert();
    } catch (const SourceError& error) {
        return error.what();
    }
    return "no mistake";
}

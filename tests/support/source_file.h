// Sources for the disc builder, written on the spot, and what it says of their mistakes.

#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "build_paths.h"
#include "disc/source.h"

// In a folder of the running test: others run beside it.
inline std::filesystem::path WriteSource(const std::filesystem::path& name, std::string_view text) {
    const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
    const std::filesystem::path path = std::filesystem::path(BUILD_DIR) / "sources" / test / name;
    std::filesystem::create_directories(path.parent_path());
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

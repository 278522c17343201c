// What a person sees.

#pragma once

#include <filesystem>
#include <span>
#include <string>

#include "build_paths.h"
#include "platform/display.h"
#include "platform/picture_file.h"

// After so many fields of a still scene nothing of what was there before is left in the picture.
inline constexpr int kFieldsUntilStill = 12;

// For people: build/pictures/NAME.png.
inline void SavePicture(const std::string& name, std::span<const uint32_t> pixels, int width = kFieldWidth) {
    std::filesystem::create_directories(PICTURE_DIR);
    WritePng(PICTURE_DIR "/" + name + ".png", pixels, width, static_cast<int>(pixels.size()) / width);
}

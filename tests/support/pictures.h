// Pictures for people: build/pictures/NAME.png.

#pragma once

#include <filesystem>
#include <span>
#include <string>

#include "platform/display.h"
#include "platform/picture_file.h"

inline void SavePicture(const std::string& name, std::span<const uint32_t> pixels, int width = kFieldWidth) {
    std::filesystem::create_directories(PICTURE_DIR);
    WritePng(PICTURE_DIR "/" + name + ".png", pixels, width, static_cast<int>(pixels.size()) / width);
}

// What a person sees.

#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <span>
#include <string>

#include "build_paths.h"
#include "platform/display.h"
#include "platform/picture_file.h"
#include "support/eyes.h"

// For people: build/pictures/NAME.png.
inline void SavePicture(const std::string& name, std::span<const uint32_t> pixels, int width = kFieldWidth) {
    // The shown picture is known by its address, not its contents. Pixels from elsewhere, such as
    // a strip, can be saved without that condition.
    const bool isShown = pixels.data() == ShownPicture().data();
    EXPECT_TRUE(GsIsWatched() || !isShown) << "nothing was drawn: TakePictures() comes first";
    std::filesystem::create_directories(PICTURE_DIR);
    // The height follows from the number of pixels, which should be whole rows.
    WritePng(PICTURE_DIR "/" + name + ".png", pixels, width, static_cast<int>(pixels.size()) / width);
}

// The picture shown last.
inline void SaveShown(const std::string& name) { SavePicture(name, ShownPicture()); }

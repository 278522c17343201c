// PNG files of pictures with one 32-bit word a pixel, r in the low byte.

#pragma once

#include <cstdint>
#include <span>
#include <string>

// The alpha byte isn't written. False: the file can't be written.
bool WritePng(const std::string& path, std::span<const uint32_t> pixels, int width, int height);

// TIM2 pictures and the archives that hold them.

#pragma once

#include <span>
#include <string>

#include "disc/picture.h"
#include "disc/writer.h"

enum class PixelOrder {
    Plain,
    Converted,  // 8-bit pictures as 32-bit ones of half width and half height: sizes are multiples of 16
};

// One picture with its smaller levels, the largest first. `tex1` says how the console chooses among them.
ByteVector MakeTim2(std::span<const DiscPicture> levels, uint64_t tex1 = 0, PixelOrder order = PixelOrder::Plain);
ByteVector MakeTim2(const DiscPicture& picture, PixelOrder order = PixelOrder::Plain);

struct ArchivePicture {
    std::string name;  // up to 31 characters
    ByteVector tim2;
};
// All pictures of an archive have the same order. Throws std::runtime_error for a name that is too long.
ByteVector MakeImageArchive(std::span<const ArchivePicture> pictures, PixelOrder order = PixelOrder::Plain);

// Letters as a picture: a grid of cells of equal size, white on black, drawn from a font of the system.
//
// The source is a short text, one setting a line; # starts a comment:
//     font DejaVuSansMono-Bold.ttf    a file in one of the system's font folders
//     size 13                         pixels
//     cell 8 16                       width and height
//     baseline 12                     pixels from the top of a cell
//     letters 33 126                  first and last character code
//     columns 16

#pragma once

#include "disc/picture.h"

// Throws SourceError.
DiscPicture DrawFont(const std::filesystem::path& source);

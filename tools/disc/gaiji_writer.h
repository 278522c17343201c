// The texture with the letters and pictures of messages (script/gaiji.h). Letters are white, drawn from a font of the
// system; pictures have their colours.
//
// The source is a short text, one setting a line; # starts a comment:
//     font Name.ttf            the end of its path in one of the system's font folders
//     large 21 15              the letters' height and where they stand, in pixels from the top of a cell
//     small 19 14              the same for the smaller set
//     pictures _pictures.png   for the left side: with a palette of up to 192 colours

#pragma once

#include "disc/picture.h"

// Throws SourceError.
DiscPicture DrawGaiji(const std::filesystem::path& source);

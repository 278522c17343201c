// Floors of dungeons; demo/README.md describes them.
//
// What the game reads (src/dungeon/map_definition.h) lists each part in full. Sources are shorter: a text begins as
// another one and changes what differs, one part stands for its turned copies, and a floor of its own is drawn as a plan.

#pragma once

#include "disc/source.h"

// Throws SourceError for what the game would leave out: unknown words, arguments of another kind, too much of something,
// and models or pictures that the floor's pack doesn't have.
ByteVector ConvertFloor(const std::filesystem::path& source);

/*
 * Holds the single town world and reads files, looking in the current pack before the disc.
 */
#include "town/town_world.h"

#include "core/archive.h"
#include "core/pack.h"

constinit TOWN_WORLD TownWorld;

Bytes EdLoadFile(const char* path) {
    if (const Bytes packed = GetPackFile(path); packed.data()) return packed;
    int size = 0;
    // The result lies in read_buffer, so it lasts until the buffer is next filled.
    return LoadFile2(path, read_buffer, &size) ? read_buffer.first(static_cast<size_t>(size)) : Bytes();
}

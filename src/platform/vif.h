// VIF1: the codes in display lists that feed the vector unit and the Graphics Synthesizer.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/gif.h"

class Vif1 {
public:
    // Executes codes, and gives their data on. Data may arrive in several pieces. Stops the program at an unknown
    // code with its offset from `list`, the start of the display list.
    void Transfer(const uint32_t* words, int count, const uint32_t* list);

private:
    void Execute(uint32_t code, ptrdiff_t offsetInList);

    void Unpack(const uint32_t* words, int quadwords);

    GifPath gif;
    int directLeft = 0;     // quadwords that are still to go to the GIF
    int unpackLeft = 0;     // quadwords that are still to go to the vector unit
    int unpackAddress = 0;  // in quadwords
    bool unpacksBatch = false;
    std::span<const std::byte> batch;
    int base = 0;  // the two buffers of the vector unit's memory: base and base + offset
    int offset = 0;
    bool secondBuffer = false;
};

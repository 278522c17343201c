// The way of packets into the Graphics Synthesizer: register writes and picture data.

#pragma once

#include <cstdint>

// A packet may come in several pieces.
class GifPath {
public:
    void Transfer(const uint32_t* quadwords, int count);

private:
    int registersLeft = 0;
    int imageLeft = 0;
};

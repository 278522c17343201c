// Whole pictures out of fields.
//
// A field holds every second line of the picture. Where nothing has changed lately, the lines between are those of the
// field before, so that a still picture is as sharp as 448 lines can be. The more something changes, the more they keep
// to the lines above and below: moving things and fades have no combs. The same kind of lines may come several times in
// a row, when frames take too long.

#pragma once

#include <cstdint>
#include <span>

#include "platform/display.h"

class CFieldWeaver {
public:
    // 640 x 224 pixels, r in the low byte.
    void Add(std::span<const uint32_t> field, bool oddLines);
    // The newest field and what lies between its lines: 640 x 448 pixels.
    void Weave(std::span<uint32_t> picture) const;

private:
    using Field = uint32_t[kFieldHeight][kFieldWidth];

    Field fields[2] = {};  // the last one of the even and of the odd lines. Top byte of a pixel: its changes
    int newest = 0;        // 0 or 1: the lines of the field added last
    int repeats = 0;       // fields since the one between whose lines it lies
};

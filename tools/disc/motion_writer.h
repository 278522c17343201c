// Motion files: tracks of keys, and the places of a model's parts (src/actors/formats.h).

#pragma once

#include <vector>

#include "actors/formats.h"
#include "disc/writer.h"
#include "platform/vu0.h"

struct TrackKey {
    int frame = 0;  // for weights the vertex
    Vector value{};
    bool operator==(const TrackKey&) const = default;
};

struct Track {
    int frame = 0;  // number of the model's part
    int sub = 0;    // for weights the bone's part
    int kind = kMotionRotation;
    std::vector<TrackKey> keys;
};

// ".mot" and ".wgt". Leaves out keys between equal ones.
ByteVector MakeTrackFile(const std::vector<Track>& tracks);
// ".bbp": one for each part.
ByteVector MakeMatrixFile(const std::vector<Matrix>& matrices);

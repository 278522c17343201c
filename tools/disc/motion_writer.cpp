/*
 * Lays tracks out as one run of records, a header for each track with its keys right behind it,
 * and writes matrices one after another with nothing around them. Keys pass through Distinct
 * first, so a header counts the keys that are left.
 */
#include "disc/motion_writer.h"

static std::vector<TrackKey> Distinct(const Track& track) {
    // The frame of a weight is a vertex, so equal neighbours still say something of their own.
    if (track.kind == kMotionWeight) return track.keys;
    std::vector<TrackKey> keys;
    for (size_t i = 0; i < track.keys.size(); i++) {
        const bool isInside = !keys.empty() && i + 1 < track.keys.size();
        const Vector& value = track.keys[i].value;
        // Both ends of a level stretch stay: of the values 5 5 5 7 only the second is left out.
        if (isInside && value == keys.back().value && value == track.keys[i + 1].value) continue;
        keys.push_back(track.keys[i]);
    }
    return keys;
}

ByteVector MakeTrackFile(const std::vector<Track>& tracks) {
    using namespace MotionFile;
    Writer file;
    for (const Track& track : tracks) {
        const std::vector<TrackKey> keys = Distinct(track);
        const size_t header = file.Size();
        file.Zeros(kHeaderSize);
        file.Set(header + kFrame, static_cast<int32_t>(track.frame));
        file.Set(header + kSub, static_cast<int32_t>(track.sub));
        file.Set(header + kKind, static_cast<int32_t>(track.kind));
        file.Set(header + kKeyCount, static_cast<uint32_t>(keys.size()));
        // 1 while another track follows and 0 for the last one, which is told by its address, so
        // the loop must go by reference.
        file.Set(header + kMore, static_cast<uint32_t>(&track != &tracks.back()));
        for (const TrackKey& key : keys) {
            const size_t start = file.Size();
            file.Zeros(kKeySize);
            file.Set(start + kKeyFrame, static_cast<uint32_t>(key.frame));
            file.Set(start + kKeyValue, key.value);
        }
    }
    return file.Take();
}

ByteVector MakeMatrixFile(const std::vector<Matrix>& matrices) {
    Writer file;
    for (const Matrix& matrix : matrices) file.Put(matrix);
    return file.Take();
}

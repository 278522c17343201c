/*
 * Works out how strongly each bone pulls each vertex of a skin, as percentages in weight tracks.
 * MakeSkinWeights makes a track for every part on the way from the mesh's parent down to the
 * bones, turns each bone into a line with MakeBone, and shares out each vertex by its distance to
 * these lines. Parts that are only on the way keep a track without keys.
 */
#include "disc/skin_weights.h"

#include <algorithm>
#include <stdexcept>

#include "disc/geometry.h"

namespace {

struct Bone {
    size_t part;
    Vector from, to;  // a line from its pivot to the middle of what hangs on it

    // Distance to the nearest point of the line, not beyond its ends: with a line from x 0 to 2
    // and a point at x 3, the share 6 / 4 is clamped to 1 and the distance is 1. A line without
    // length counts as its pivot.
    float Distance(const Vector& point) const {
        const Vector along = to - from, way = point - from;
        const float length = along.x * along.x + along.y * along.y + along.z * along.z;
        const float dot = along.x * way.x + along.y * way.y + along.z * way.z;
        const float share = length > 0 ? std::clamp(dot / length, 0.0f, 1.0f) : 0;
        return Length(way - Vector{along.x * share, along.y * share, along.z * share, 1});
    }
};

Bone MakeBone(const SourceModel& model, size_t part) {
    Vector sum{};
    float count = 0;
    for (const SourceNode& node : model.nodes) {
        // A child with the same pivot gives the bone no direction, so it is left out of the
        // middle.
        const bool isJoint = node.parent == static_cast<int>(part) && node.pivot != model.nodes[part].pivot;
        if (!isJoint) continue;
        sum = sum + node.pivot;
        count++;
    }
    const Vector& pivot = model.nodes[part].pivot;
    return {part, pivot, count > 0 ? Vector{sum.x / count, sum.y / count, sum.z / count, 1} : pivot};
}

}  // namespace

std::vector<Track> MakeSkinWeights(const SourceModel& model, size_t mesh, const std::vector<size_t>& bones) {
    static constexpr float kSharpness = 6;
    static constexpr float kLeast = 0.04f;
    const int parent = model.nodes[mesh].parent;
    if (parent < 0 || model.nodes[static_cast<size_t>(parent)].pivot != model.nodes[mesh].pivot)
        throw std::runtime_error("a skin has the pivot of its parent");

    // The chain down to each bone is needed, from the mesh's parent on.
    std::vector<bool> isNeeded(model.nodes.size());
    isNeeded[static_cast<size_t>(parent)] = true;
    for (const size_t bone : bones) {
        for (int part = static_cast<int>(bone); part != parent; part = model.nodes[static_cast<size_t>(part)].parent) {
            if (part < 0) throw std::runtime_error(model.nodes[bone].name + " doesn't hang on the skin's parent");
            isNeeded[static_cast<size_t>(part)] = true;
        }
    }
    std::vector<Track> tracks;
    for (size_t part = 0; part < model.nodes.size(); part++) {
        if (!isNeeded[part]) continue;
        tracks.push_back({static_cast<int>(mesh), static_cast<int>(part), kMotionWeight, {}});
    }

    std::vector<Bone> lines;
    for (const size_t bone : bones) lines.push_back(MakeBone(model, bone));
    const std::vector<Vector> positions = BuildNodes(model)[mesh].mesh.positions;
    for (size_t vertex = 0; vertex < positions.size(); vertex++) {
        const Vector place = positions[vertex] + model.nodes[mesh].pivot;
        std::vector<float> shares;
        float sum = 0;
        // The added 0.1 keeps the power finite for a vertex on the line. Distances of 0.9 and 1.9
        // give 1 and about 0.016; the second is 1.5% of the sum, below kLeast, and is dropped.
        for (const Bone& line : lines) shares.push_back(std::pow(line.Distance(place) + 0.1f, -kSharpness));
        for (const float share : shares) sum += share;
        for (float& share : shares) share = share / sum < kLeast ? 0 : share;
        // Summed again without the dropped shares, so that the kept ones add up to 100.
        sum = 0;
        for (const float share : shares) sum += share;
        for (size_t i = 0; i < lines.size(); i++) {
            if (shares[i] == 0) continue;
            // Tracks are in the order of the parts, not of the bones, so the track is looked up by
            // its part. It is there because every bone was marked as needed.
            const auto track = std::ranges::find(tracks, static_cast<int>(lines[i].part), &Track::sub);
            track->keys.push_back({static_cast<int>(vertex), {shares[i] / sum * 100, 0, 0, 0}});
        }
    }
    return tracks;
}

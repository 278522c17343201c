// The lie of the land around a place: ground that words shape, and that roads, walls and trees follow.
//
// It is a grid whose squares are small where people walk and grow toward the horizon. Each word changes the heights
// that those before it have made, so that what is levelled last is level.

#pragma once

#include <functional>
#include <vector>

#include "disc/model_land.h"

// Two opposite corners; y doesn't count.
struct Field {
    Vector a{}, b{};

    float DistanceTo(const Vector& point) const;  // 0 inside
};

// Through its points, with soft bends.
std::vector<Vector> MakeCourse(const std::vector<Vector>& points, float step);
float DistanceToLine(const std::vector<Vector>& course, const Vector& point);

class Country {
public:
    // Squares of `cell` between two corners, and ever larger ones around them, so far out.
    Country(const Field& core, float cell, float reach);
    // Ground that rises as a grey picture says: black is `low`.
    Country(const PictureMap& heights, const Field& field, float low, float high, float cell);

    // The land beyond the core rises so high within a length. Sides are letters: n, e, s, w.
    void Rise(float height, float length, const std::string& sides);
    void Hill(const Vector& middle, const Vector& radius, float height);
    void Roughen(float height, float length);
    // Level at y, and banks around it, so wide.
    void Level(const Field& field, float y, float bank);
    // Dug along a line, so deep in its middle.
    void Dig(const std::vector<Vector>& course, float width, float depth, float bank);
    // Something else is the ground there. With a depth, this one goes on so far below it.
    void LeaveOut(const Field& field, float depth) { holes.push_back({field, depth}); }

    float HeightAt(float x, float z) const;  // of the squares as they are drawn
    float SteepnessAt(float x, float z) const;
    bool IsOpen(const Vector& point, float margin = 0) const;  // on the land, and not left out

    Faces Draw() const;
    // A strip that lies on the ground, so wide, and fades out over its last part.
    Faces Road(const std::vector<Vector>& course, float width, float fade) const;
    // A wall along a line, whose top follows the ground.
    Faces Wall(const std::vector<Vector>& course, float width, float height) const;

private:
    float& At(size_t column, size_t row) { return heights[row * xs.size() + column]; }
    float At(size_t column, size_t row) const { return heights[row * xs.size() + column]; }
    Vector Corner(size_t column, size_t row) const { return {xs[column], At(column, row), zs[row], 1}; }
    float ShadeAt(const Vector& point) const;
    // Changes all heights: the point, with its height as y, gives the new one.
    void Change(const std::function<float(const Vector&)>& change);

    Field core;
    std::vector<float> xs, zs;  // where the lines of the grid are
    std::vector<float> heights;
    struct Hole {
        Field field;
        float depth;
    };
    std::vector<Hole> holes;
};

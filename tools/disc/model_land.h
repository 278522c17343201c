// Landscapes: ground that rises as a picture says, and colours that a picture lays over it.

#pragma once

#include "disc/model_shapes.h"
#include "disc/picture.h"

// A picture over a level rectangle, its upper edge toward -z.
class PictureMap {
public:
    PictureMap() = default;
    PictureMap(const std::filesystem::path& file, const Vector& a, const Vector& b);

    bool IsEmpty() const { return picture.pixels.empty(); }
    // 0 to 1 each, w being the opacity; between the pixels' middles.
    Vector At(const Vector& point) const;

private:
    Vector Pixel(int x, int y) const;

    DiscPicture picture;
    Vector min{}, max{};
};

// Squares whose corners rise from `low` (black) to `high` (white). Where all is black, there is nothing.
Faces MakeLand(const PictureMap& heights, const Vector& a, const Vector& b, float low, float high, float cell);

// The ground of an area that can be built on: a square a cell, with corners of its own (town/ground/edit_area.h).
Faces MakeGrid(int columns, int rows, float unit);
std::vector<Vector> GridPoints(int columns, int rows, float unit);

// The strip of sky behind all others: eight panels from the horizon up to the zenith, each with four colours of its
// own, the two at the horizon first. The game colours them by the hour (town/map/sky.h).
Faces MakeHorizon(float radius, float height);

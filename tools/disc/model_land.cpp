/*
 * Turns pictures and measures into ground and sky. PictureMap lays a picture over a rectangle in x
 * and z: At blends the four pixels around a point, and Pixel brings them to one scale whatever the
 * picture's format. MakeLand reads such a picture as heights, asking At once for a corner, while
 * MakeGrid draws the points that GridPoints lists, so these two must agree on the order of
 * corners. MakeHorizon stands alone. The ground's texture coordinates are x and z themselves, in
 * units of length.
 */
#include "disc/model_land.h"

#include <algorithm>
#include <cmath>
#include <numbers>

PictureMap::PictureMap(const std::filesystem::path& file, const Vector& a, const Vector& b)
    : picture(ReadPng(file)),
      min{std::min(a.x, b.x), 0, std::min(a.z, b.z), 1},
      max{std::max(a.x, b.x), 0, std::max(a.z, b.z), 1} {}

// At asks for pixels one beyond the edges, and the nearest one inside answers for them.
Vector PictureMap::Pixel(int x, int y) const {
    x = std::clamp(x, 0, picture.width - 1);
    y = std::clamp(y, 0, picture.height - 1);
    const size_t at = static_cast<size_t>((y * picture.width + x) * picture.bytesPerPixel);
    const uint8_t* const pixel = &picture.pixels[at];
    const uint32_t colour = picture.bytesPerPixel == 1 ? picture.colours[pixel[0]] : 0;
    // A palette entry has its first channel in the lowest byte. A pixel without a fourth channel
    // gets 128 there, which the division below turns into an opacity of 1.
    const auto channel = [&](int i) {
        if (picture.bytesPerPixel == 1) return static_cast<float>(colour >> (8 * i) & 255);
        return i < picture.bytesPerPixel ? static_cast<float>(pixel[i]) : 128.0f;
    };
    return {channel(0) / 255, channel(1) / 255, channel(2) / 255, channel(3) / 128};
}

Vector PictureMap::At(const Vector& point) const {
    // Whole numbers are the middles of pixels, hence the half: with 4 pixels over a width of 400,
    // 50 gives 0, and 100 gives 0.5, an even mix of pixels 0 and 1. A rectangle without width or
    // depth would divide by 0.
    const float x = (point.x - min.x) / (max.x - min.x) * static_cast<float>(picture.width) - 0.5f;
    const float y = (point.z - min.z) / (max.z - min.z) * static_cast<float>(picture.height) - 0.5f;
    // Rounding down, not toward 0, keeps `right` from 0 to 1 at the left edge too: -0.5 gives
    // column -1 and 0.5.
    const int column = static_cast<int>(std::floor(x));
    const int row = static_cast<int>(std::floor(y));
    const float right = x - static_cast<float>(column);
    const float lower = y - static_cast<float>(row);
    Vector result;
    for (int axis = 0; axis < 4; axis++) {
        const auto mix = [&](int line) {
            return Pixel(column, line)[axis] * (1 - right) + Pixel(column + 1, line)[axis] * right;
        };
        result[axis] = mix(row) * (1 - lower) + mix(row + 1) * lower;
    }
    return result;
}

static SourceCorner LevelCorner(const Vector& position) {
    return {.position = position, .texCoord = {position.x, position.z, 1, 0}};
}

Faces MakeLand(const PictureMap& heights, const Vector& a, const Vector& b, float low, float high, float cell) {
    // Squares stretch to fit: a width of 100 with a cell of 30 makes 3 columns of 33.3.
    const int columns = std::max(1, static_cast<int>(std::round(std::abs(b.x - a.x) / cell)));
    const int rows = std::max(1, static_cast<int>(std::round(std::abs(b.z - a.z) / cell)));
    const auto corner = [&](int column, int row) {
        Vector point{
            std::min(a.x, b.x) + std::abs(b.x - a.x) * static_cast<float>(column) / static_cast<float>(columns), 0,
            std::min(a.z, b.z) + std::abs(b.z - a.z) * static_cast<float>(row) / static_cast<float>(rows), 1};
        point.y = low + (high - low) * heights.At(point).x;
        return LevelCorner(point);
    };
    Faces faces;
    for (int row = 0; row < rows; row++) {
        for (int column = 0; column < columns; column++) {
            SourceFace face{.corners = {corner(column, row + 1), corner(column + 1, row + 1), corner(column + 1, row),
                                        corner(column, row)},
                            .isSmooth = true};
            // Black gives exactly `low`, so a square is left out when none of its corners rises
            // above it.
            if (std::ranges::all_of(face.corners, [&](const SourceCorner& c) { return c.position.y <= low; })) continue;
            faces.push_back(std::move(face));
        }
    }
    return faces;
}

std::vector<Vector> GridPoints(int columns, int rows, float unit) {
    // Squares reach a little over the next ones, so that their corners stay apart.
    const float side = 1.002f * unit;
    std::vector<Vector> points;
    for (int row = 0; row < rows; row++) {
        for (int column = 0; column < columns; column++) {
            const float x = static_cast<float>(column) * unit;
            const float z = static_cast<float>(row) * unit;
            // Bit 0 of i steps along x and bit 1 along z; MakeGrid picks its corners by these
            // numbers.
            for (int i = 0; i < 4; i++) points.push_back({i & 1 ? x + side : x, 0, i & 2 ? z + side : z, 1});
        }
    }
    return points;
}

Faces MakeGrid(int columns, int rows, float unit) {
    const std::vector<Vector> points = GridPoints(columns, rows, unit);
    Faces faces;
    for (size_t first = 0; first < points.size(); first += 4) {
        faces.push_back({.corners = {LevelCorner(points[first + 2]), LevelCorner(points[first + 3]),
                                     LevelCorner(points[first + 1]), LevelCorner(points[first])}});
    }
    return faces;
}

Faces MakeHorizon(float radius, float height) {
    constexpr int kPanels = 8;
    Faces faces;
    for (int panel = 0; panel < kPanels; panel++) {
        const auto corner = [&](int i) {
            const float angle = static_cast<float>(panel + (i & 1)) * 2 * std::numbers::pi_v<float> / kPanels;
            // The upper corners stop short of the zenith, so that a panel keeps four corners.
            // Their shades below run from 0.5 to 0.81 in steps of 0.01.
            const float out = i < 2 ? radius : 0.01f * radius;
            // Colours that differ stay apart.
            const float shade = 0.5f + 0.01f * static_cast<float>(panel * 4 + i);
            return SourceCorner{.position = {std::sin(angle) * out, i < 2 ? 0 : height, std::cos(angle) * out, 1},
                                .color = {shade, shade, shade, 1}};
        };
        faces.push_back({.corners = {corner(0), corner(1), corner(2)}});
        faces.push_back({.corners = {corner(1), corner(2), corner(3)}});
    }
    return faces;
}

/*
 * Shapes a piece of country as a grid of heights and turns it, with roads and walls on it, into
 * faces. The constructors lay out grid lines, close together in the core and wider outside;
 * Rise(), Hill(), Roughen(), Level() and Dig() then rework the same heights through Change(), each
 * starting from what the last one left, so their order matters. Draw(), Road() and Wall() read the
 * heights as they are at that moment, and therefore come after the shaping. Courses and distances
 * are measured in x and z, without regard to height.
 */
#include "disc/model_country.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// From 0 to 1 without a corner.
float Smooth(float part) {
    // Whatever lies outside 0 to 1 is cut off here, so callers pass plain ratios. 0.25 gives 0.156
    // and 0.5 gives 0.5; the slope is 0 at both ends.
    part = std::clamp(part, 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

float Mix(float a, float b, float part) { return a + (b - a) * part; }

// The same for the same place, -1 to 1.
float Random(int x, int z) {
    // Unsigned, so that negative places and overflowing products wrap around in a defined way.
    uint32_t n = static_cast<uint32_t>(x) * 374761393u + static_cast<uint32_t>(z) * 668265263u;
    n = (n ^ (n >> 13)) * 1274126177u;
    return static_cast<float>((n ^ (n >> 16)) & 0xFFFF) / 32767.5f - 1;
}

// Soft bumps, one in each square of length 1.
float Bumps(float x, float z) {
    // A cast alone rounds toward 0 and would put -0.5 into square 0 instead of -1.
    const float left = std::floor(x), top = std::floor(z);
    const int column = static_cast<int>(left), row = static_cast<int>(top);
    const float right = Smooth(x - left);
    // The corners have random heights, and their squares blend without a crease because Smooth()
    // is level at each edge.
    return Mix(Mix(Random(column, row), Random(column + 1, row), right),
               Mix(Random(column, row + 1), Random(column + 1, row + 1), right), Smooth(z - top));
}

float Away(const Vector& a, const Vector& b) { return std::hypot(a.x - b.x, a.z - b.z); }

}  // namespace

// Takes the nearest point of each section, its ends included. A course of fewer than two points
// has no sections and gives 1e9.
float DistanceToLine(const std::vector<Vector>& course, const Vector& point) {
    float nearest = 1e9f;
    for (size_t i = 0; i + 1 < course.size(); i++) {
        const Vector &a = course[i], &b = course[i + 1];
        const float x = b.x - a.x, z = b.z - a.z;
        const float length = x * x + z * z;
        // Two equal points make a section of length 0, which counts as a single point instead of
        // dividing by 0.
        const float along =
            length > 0 ? std::clamp(((point.x - a.x) * x + (point.z - a.z) * z) / length, 0.0f, 1.0f) : 0;
        nearest = std::min(nearest, std::hypot(a.x + x * along - point.x, a.z + z * along - point.z));
    }
    return nearest;
}

namespace {

// The lines of a grid: even ones between two ends, and outside ever farther apart.
std::vector<float> Lines(float from, float to, float cell, float reach) {
    if (from > to) std::swap(from, to);
    // The cell is fitted to the span: 0 to 100 with cells of 30 gives 3 squares of 33.3, so both
    // ends lie exactly on lines.
    const int count = std::max(1, static_cast<int>(std::round((to - from) / cell)));
    std::vector<float> lines;
    for (int i = 0; i <= count; i++) lines.push_back(Mix(from, to, static_cast<float>(i) / static_cast<float>(count)));
    constexpr float kGrowth = 1.35f;
    float step = cell, out = 0;
    // With cell 30 and reach 50, lines follow at 40.5 and 95.2 beyond each end: the last one is at
    // or past the reach. A reach of 0 adds none, and the cell must be above 0 for this to end.
    while (out < reach) {
        step *= kGrowth;
        out += step;
        lines.insert(lines.begin(), from - out);
        lines.push_back(to + out);
    }
    return lines;
}

size_t Before(const std::vector<float>& lines, float value) {
    const auto next = std::ranges::upper_bound(lines, value);
    return static_cast<size_t>(std::clamp<long>(next - lines.begin() - 1, 0, static_cast<long>(lines.size()) - 2));
}

SourceCorner LevelCorner(const Vector& position) {
    // Texture places come from the position, so the picture runs on across squares of any size.
    return {.position = position, .texCoord = {position.x, position.z, 1, 0}};
}

// To the side of a course, seen along it.
Vector Sideward(const std::vector<Vector>& course, size_t i) {
    // Inner points use both neighbours, which gives the side halfway through a bend; the ends have
    // only one neighbour.
    const Vector &a = course[i == 0 ? 0 : i - 1], &b = course[std::min(i + 1, course.size() - 1)];
    const float length = std::max(0.01f, Away(a, b));
    // For a course toward +x this is +z. Road() and Wall() order their corners by it, so turning
    // it around would turn their faces too.
    return {(a.z - b.z) / length, 0, (b.x - a.x) / length, 0};
}

}  // namespace

float Field::DistanceTo(const Vector& point) const {
    // Works for any two opposite corners a and b, and gives 0 inside. With a field from 0 to 100
    // both ways, the point 130, 140 is 30 and 40 beyond, so 50 away.
    const auto beyond = [](float value, float from, float to) {
        return std::max({std::min(from, to) - value, value - std::max(from, to), 0.0f});
    };
    return std::hypot(beyond(point.x, a.x, b.x), beyond(point.z, a.z, b.z));
}

// Draws a curve through all the points, each section bent by the points before and after it; at
// the ends the end point stands in for the missing one. There must be at least one point.
std::vector<Vector> MakeCourse(const std::vector<Vector>& points, float step) {
    std::vector<Vector> course;
    for (size_t i = 0; i + 1 < points.size(); i++) {
        const Vector &a = points[i], &b = points[i + 1];
        const Vector &before = points[i == 0 ? 0 : i - 1], &after = points[std::min(i + 2, points.size() - 1)];
        const int steps = std::max(1, static_cast<int>(std::round(Away(a, b) / step)));
        // Stops short of b, which the next section adds as its own start. A section of 100 with
        // step 30 has 3 steps, at t 0, 1/3 and 2/3.
        for (int k = 0; k < steps; k++) {
            const float t = static_cast<float>(k) / static_cast<float>(steps);
            const auto bend = [&](int axis) {
                return a[axis] + 0.5f * t *
                                     (b[axis] - before[axis] +
                                      t * (2 * before[axis] - 5 * a[axis] + 4 * b[axis] - after[axis] +
                                           t * (3 * (a[axis] - b[axis]) + after[axis] - before[axis])));
            };
            course.push_back({bend(0), 0, bend(2), 1});
        }
    }
    course.push_back(points.back());
    return course;
}

// The heights take their size from xs and zs, so the class must declare those two first. The
// ground begins flat at 0.
Country::Country(const Field& core, float cell, float reach)
    : core(core),
      xs(Lines(core.a.x, core.b.x, cell, reach)),
      zs(Lines(core.a.z, core.b.z, cell, reach)),
      heights(xs.size() * zs.size()) {}

Country::Country(const PictureMap& picture, const Field& field, float low, float high, float cell)
    : Country(field, cell, 0) {
    // The picture's x component is the height: 0 is low, 1 is high.
    Change([&](const Vector& point) { return Mix(low, high, picture.At(point).x); });
}

void Country::Change(const std::function<float(const Vector&)>& change) {
    // Heights are replaced one after another, so a change should use only the point it is given:
    // HeightAt() would mix old and new ones.
    for (size_t row = 0; row < zs.size(); row++) {
        for (size_t column = 0; column < xs.size(); column++) At(column, row) = change(Corner(column, row));
    }
}

// Lifts the ground outside the core on the sides named: w and e are low and high x, n and s low
// and high z. The full height is reached `length` away from the core, half of it at half that
// distance.
void Country::Rise(float height, float length, const std::string& sides) {
    const Vector low{std::min(core.a.x, core.b.x), 0, std::min(core.a.z, core.b.z), 0};
    const Vector high{std::max(core.a.x, core.b.x), 0, std::max(core.a.z, core.b.z), 0};
    const auto has = [&](char side) { return sides.find(side) != sides.npos; };
    Change([&](const Vector& p) {
        const float x = std::max({has('w') ? low.x - p.x : 0, has('e') ? p.x - high.x : 0, 0.0f});
        const float z = std::max({has('n') ? low.z - p.z : 0, has('s') ? p.z - high.z : 0, 0.0f});
        return p.y + height * Smooth(std::hypot(x, z) / length);
    });
}

void Country::Hill(const Vector& middle, const Vector& radius, float height) {
    Change([&](const Vector& p) {
        // 0 in the middle and 1 on the rim of an ellipse, so neither radius may be 0. A negative
        // height makes a hollow.
        const float out = std::hypot((p.x - middle.x) / radius.x, (p.z - middle.z) / radius.z);
        return p.y + height * Smooth(1 - out);
    });
}

void Country::Roughen(float height, float length) {
    Change([&](const Vector& p) {
        const float x = p.x / length, z = p.z / length;
        // The shares add up to 1, so nothing moves by more than `height`. The 7 keeps the finer
        // bumps from using the same random values as the coarse ones near the origin.
        return p.y + height * (0.7f * Bumps(x, z) + 0.3f * Bumps(x * 2.3f + 7, z * 2.3f));
    });
}

void Country::Level(const Field& field, float y, float bank) {
    // Exactly y inside the field, unchanged from `bank` away. A later Roughen() would disturb the
    // level ground again.
    Change([&](const Vector& p) { return Mix(y, p.y, Smooth(field.DistanceTo(p) / bank)); });
}

void Country::Dig(const std::vector<Vector>& course, float width, float depth, float bank) {
    Change([&](const Vector& p) {
        // Negative over the whole width, where the depth is therefore full. With width 100, bank
        // 50 and depth 20, a point 75 from the line has out 25 and sinks by 10.
        const float out = DistanceToLine(course, p) - width / 2;
        return p.y - depth * Smooth(1 - out / bank);
    });
}

// Each square is two triangles, as Draw() makes them.
float Country::HeightAt(float x, float z) const {
    const size_t column = Before(xs, x), row = Before(zs, z);
    // Beyond the grid the height of its edge goes on.
    const float right = std::clamp((x - xs[column]) / (xs[column + 1] - xs[column]), 0.0f, 1.0f);
    const float down = std::clamp((z - zs[row]) / (zs[row + 1] - zs[row]), 0.0f, 1.0f);
    const float a = At(column, row), b = At(column + 1, row), c = At(column, row + 1), d = At(column + 1, row + 1);
    // The triangles meet on the line from b to c. With a 0, b 10, c 20 and d 50, the middle is 15,
    // halfway between b and c; d has no part in it.
    if (right + down < 1) return a + (b - a) * right + (c - a) * down;
    return d + (c - d) * (1 - right) + (b - d) * (1 - down);
}

float Country::SteepnessAt(float x, float z) const {
    constexpr float kStep = 20;
    // Rise over distance, taken across 40 units: 10 higher on one axis gives 0.25.
    return std::hypot(HeightAt(x + kStep, z) - HeightAt(x - kStep, z),
                      HeightAt(x, z + kStep) - HeightAt(x, z - kStep)) /
           (2 * kStep);
}

bool Country::IsOpen(const Vector& point, float margin) const {
    const bool isLand = point.x > xs.front() && point.x < xs.back() && point.z > zs.front() && point.z < zs.back();
    // The margin is kept from the holes only, not from the edge of the land. Even with margin 0, a
    // point on a hole's rim isn't open.
    return isLand &&
           std::ranges::none_of(holes, [&](const Hole& hole) { return hole.field.DistanceTo(point) <= margin; });
}

// Patches of lighter and darker ground, but none where it meets another.
float Country::ShadeAt(const Vector& point) const {
    float distance = 1e9f;
    for (const Hole& hole : holes) distance = std::min(distance, hole.field.DistanceTo(point));
    // Between 0.88 and 1.12. The patches fade to exactly 1 at a hole and have their full strength
    // from 300 away.
    return 1 + 0.12f * Smooth(distance / 300) * Bumps(point.x / 260, point.z / 260);
}

Faces Country::Draw() const {
    Faces faces;
    for (size_t row = 0; row + 1 < zs.size(); row++) {
        for (size_t column = 0; column + 1 < xs.size(); column++) {
            SourceFace face{.corners = {LevelCorner(Corner(column, row + 1)), LevelCorner(Corner(column + 1, row + 1)),
                                        LevelCorner(Corner(column + 1, row)), LevelCorner(Corner(column, row))},
                            .isSmooth = true};
            const Vector middle{(xs[column] + xs[column + 1]) / 2, 0, (zs[row] + zs[row + 1]) / 2, 1};
            // The middle decides for the whole square, so a hole's outline follows the grid lines.
            // Where fields overlap, the first hole counts.
            const auto hole = std::ranges::find_if(
                holes, [&](const Hole& candidate) { return candidate.field.DistanceTo(middle) == 0; });
            // Without a depth the square is left out; with one it is drawn that much lower.
            if (hole != holes.end() && hole->depth <= 0) continue;
            for (SourceCorner& corner : face.corners) {
                Vector& p = corner.position;
                // Only this face's copies sink; neighbouring squares keep their corners, and no
                // face closes the step between them.
                if (hole != holes.end()) p.y -= hole->depth;
                const float shade = ShadeAt(p);
                corner.color = {shade, shade, shade, 1};
            }
            faces.push_back(std::move(face));
        }
    }
    return faces;
}

Faces Country::Road(const std::vector<Vector>& course, float width, float fade) const {
    constexpr float kAbove = 1.2f;
    // Points across the road, each at its own ground height, so that the road follows a slope to
    // the side.
    constexpr size_t kAcross = 5;
    Faces faces;
    std::vector<SourceCorner> before;
    float length = 0, whole = 0;
    // The whole length is needed beforehand, because the fade is measured back from the end.
    for (size_t i = 1; i < course.size(); i++) whole += Away(course[i - 1], course[i]);
    for (size_t i = 0; i < course.size(); i++) {
        if (i > 0) length += Away(course[i - 1], course[i]);
        const Vector side = Sideward(course, i);
        std::vector<SourceCorner> line;
        for (size_t k = 0; k < kAcross; k++) {
            const float across = static_cast<float>(k) / (kAcross - 1) - 0.5f;
            Vector p{course[i].x + side.x * width * across, 0, course[i].z + side.z * width * across, 1};
            p.y = HeightAt(p.x, p.z) + kAbove;
            // The picture's outermost texels stay outside, where it would begin again.
            SourceCorner corner{.position = p, .texCoord = {0.5f + 0.976f * across, length / width, 1, 0}};
            // Only the far end fades: with fade 100, the road is half transparent 50 before it and
            // gone at the last point.
            if (fade > 0) corner.color.w = Smooth((whole - length) / fade);
            line.push_back(corner);
        }
        // The first point has no line before it and only supplies corners for the next.
        for (size_t k = 0; k + 1 < kAcross && !before.empty(); k++) {
            faces.push_back({.corners = {before[k], before[k + 1], line[k + 1], line[k]}, .isSmooth = true});
        }
        before = std::move(line);
    }
    return faces;
}

// Each point gets one cross-section, shared by the pieces on both sides, so bends have no gaps.
// The course must not be empty.
Faces Country::Wall(const std::vector<Vector>& course, float width, float height) const {
    constexpr float kBelow = 12;  // where the ground falls between two of its points
    struct Slice {
        Vector low[2], high[2];
    };
    std::vector<Slice> slices;
    for (size_t i = 0; i < course.size(); i++) {
        const Vector side = Sideward(course, i);
        Slice slice;
        for (int k = 0; k < 2; k++) {
            const float out = (k == 0 ? -0.5f : 0.5f) * width;
            // Both sides take the height under the middle of the wall, which keeps its top level
            // from side to side.
            const Vector p{course[i].x + side.x * out, HeightAt(course[i].x, course[i].z), course[i].z + side.z * out,
                           1};
            slice.low[k] = {p.x, p.y - kBelow, p.z, 1};
            slice.high[k] = {p.x, p.y + height, p.z, 1};
        }
        slices.push_back(slice);
    }
    Faces faces;
    const auto add = [&](const Vector& a, const Vector& b, const Vector& c, const Vector& d, float from, float to) {
        // The distance from the lower edge to the upper one, so the picture keeps its scale:
        // height + 12 on the sides, the width on top.
        const float up = std::hypot(d.x - a.x, d.y - a.y, d.z - a.z);
        faces.push_back({.corners = {{.position = a, .texCoord = {from, up, 1, 0}},
                                     {.position = b, .texCoord = {to, up, 1, 0}},
                                     {.position = c, .texCoord = {to, 0, 1, 0}},
                                     {.position = d, .texCoord = {from, 0, 1, 0}}}});
    };
    float length = 0;
    for (size_t i = 0; i + 1 < slices.size(); i++) {
        const Slice &a = slices[i], &b = slices[i + 1];
        const float next = length + Away(course[i], course[i + 1]);
        add(a.low[1], b.low[1], b.high[1], a.high[1], length, next);
        // Corners and lengths run backward here, so that this side faces outward and its picture
        // still matches the place along the course.
        add(b.low[0], a.low[0], a.high[0], b.high[0], next, length);
        add(a.high[1], b.high[1], b.high[0], a.high[0], length, next);
        length = next;
    }
    const Slice &first = slices.front(), &last = slices.back();
    // Closes both ends, with the corners in opposite order since they face opposite ways.
    add(first.low[0], first.low[1], first.high[1], first.high[0], 0, width);
    add(last.low[1], last.low[0], last.high[0], last.high[1], 0, width);
    return faces;
}

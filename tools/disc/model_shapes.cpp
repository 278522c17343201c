/*
 * Builds the faces of simple solids, walls, cloth and roofs from a few measures. The functions
 * share no state: most settle how many pieces to make, define a small function that gives the
 * corner at a place in that grid, and then join neighbouring corners to faces. The corners of
 * closed shapes run counter-clockwise as seen from outside, so a face that looks the other way
 * lists them in reverse. Texture coordinates grow downward, which is why heights enter them with a
 * minus. Where a texture meets itself round a shape, WholeTiles stretches it to a whole number of
 * repetitions.
 */
#include "disc/model_shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "disc/geometry.h"

namespace {

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// A factor of -1 gives the difference, and one from 0 to 1 times a difference gives a point
// between two others. The result has w = 1 even where it serves as a direction.
Vector Sum(const Vector& a, const Vector& b, float factor) {
    return {a.x + b.x * factor, a.y + b.y * factor, a.z + b.z * factor, 1};
}

// Where the texture lies on a flat face: by the axis that the face looks along.
Vector FlatTexCoord(const Vector& p, int axis) {
    // The coordinates are those of the place itself, so faces in one plane carry on each other's
    // texture without a seam.
    if (axis == 0) return {p.z, -p.y, 1, 0};
    if (axis == 1) return {p.x, p.z, 1, 0};
    return {p.x, -p.y, 1, 0};
}

// Leaves the normals, the colour and the material as SourceCorner and SourceFace set them by
// default.
SourceFace FlatFace(std::initializer_list<Vector> positions, int axis) {
    SourceFace face;
    for (const Vector& position : positions) {
        face.corners.push_back({.position = position, .texCoord = FlatTexCoord(position, axis)});
    }
    return face;
}

// The length round a surface, as a whole number of repetitions.
float WholeTiles(float length, float tile) { return std::max(1.0f, std::round(length / tile)) * tile; }

}  // namespace

Faces MakeBox(const Vector& a, const Vector& b) {
    const Vector min{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z), 1};
    const Vector max{std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z), 1};
    // Each argument picks the lower (0) or the upper (1) bound of its axis, so a and b may be any
    // two opposite corners.
    const auto corner = [&](int x, int y, int z) {
        return Vector{x ? max.x : min.x, y ? max.y : min.y, z ? max.z : min.z, 1};
    };
    return {
        FlatFace({corner(0, 0, 1), corner(1, 0, 1), corner(1, 1, 1), corner(0, 1, 1)}, 2),
        FlatFace({corner(1, 0, 0), corner(0, 0, 0), corner(0, 1, 0), corner(1, 1, 0)}, 2),
        FlatFace({corner(1, 0, 1), corner(1, 0, 0), corner(1, 1, 0), corner(1, 1, 1)}, 0),
        FlatFace({corner(0, 0, 0), corner(0, 0, 1), corner(0, 1, 1), corner(0, 1, 0)}, 0),
        FlatFace({corner(0, 1, 1), corner(1, 1, 1), corner(1, 1, 0), corner(0, 1, 0)}, 1),
        FlatFace({corner(0, 0, 0), corner(1, 0, 0), corner(1, 0, 1), corner(0, 0, 1)}, 1),
    };
}

// Unlike the box, this doesn't sort its corners: swapping the ends turns the wall to face the
// other way, and b.y has to be the upper height.
Faces MakeWall(const Vector& a, const Vector& b, float cell) {
    const float length = std::hypot(b.x - a.x, b.z - a.z);
    // The count is rounded and the pieces stretched: a length of 250 with a cell of 120 makes 2
    // columns of 125. A cell far larger than the wall makes a single piece.
    const int columns = std::max(1, static_cast<int>(std::round(length / cell)));
    const int rows = std::max(1, static_cast<int>(std::round((b.y - a.y) / cell)));
    const auto corner = [&](int column, int row) {
        const float along = static_cast<float>(column) / static_cast<float>(columns);
        const float y = a.y + (b.y - a.y) * static_cast<float>(row) / static_cast<float>(rows);
        // Along the wall the texture begins at a, but its height is that of the place, so walls
        // that stand side by side line up.
        return SourceCorner{.position = {a.x + (b.x - a.x) * along, y, a.z + (b.z - a.z) * along, 1},
                            .texCoord = {length * along, -y, 1, 0}};
    };
    Faces faces;
    for (int row = 0; row < rows; row++) {
        for (int column = 0; column < columns; column++) {
            faces.push_back({.corners = {corner(column, row), corner(column + 1, row), corner(column + 1, row + 1),
                                         corner(column, row + 1)}});
        }
    }
    return faces;
}

// The height of b is ignored, and the face looks up; there is nothing for the underside.
Faces MakeFloor(const Vector& a, const Vector& b, float cell) {
    const int columns = std::max(1, static_cast<int>(std::round(std::abs(b.x - a.x) / cell)));
    const int rows = std::max(1, static_cast<int>(std::round(std::abs(b.z - a.z) / cell)));
    const auto point = [&](int column, int row) {
        const float x = static_cast<float>(column) / static_cast<float>(columns);
        const float z = static_cast<float>(row) / static_cast<float>(rows);
        return Vector{std::min(a.x, b.x) + std::abs(b.x - a.x) * x, a.y, std::min(a.z, b.z) + std::abs(b.z - a.z) * z,
                      1};
    };
    Faces faces;
    for (int row = 0; row < rows; row++) {
        for (int column = 0; column < columns; column++) {
            faces.push_back(FlatFace(
                {point(column, row + 1), point(column + 1, row + 1), point(column + 1, row), point(column, row)}, 1));
        }
    }
    return faces;
}

Faces MakeTube(const Vector& from, float fromRadius, const Vector& to, float toRadius, int sides, float tile) {
    const Vector along = Sum(to, from, -1);
    const float length = Length(along);
    const Vector axis = Normalized(along);
    // The cross product of two parallel lines is 0 and gives no direction, so a tube that is
    // nearly upright is measured against z instead of y.
    const Vector side = Normalized(Cross(std::abs(axis.y) > 0.9f ? Vector{0, 0, 1, 0} : Vector{0, 1, 0, 0}, axis));
    const Vector front = Cross(axis, side);
    // For a radius of 16 the way round is 100.5, which with a tile of 32 becomes 3 repetitions, or
    // 96. The thicker end decides, and the texture is squeezed toward the thinner one.
    const float round = WholeTiles(kTurn * std::max(fromRadius, toRadius), tile);
    // How far normals lean toward the thinner end: from a radius of 10 to a tip over a length of
    // 10 this is 1, so they lean by 45 degrees. A tube of no length gets no lean rather than a
    // division by 0.
    const float slope = length > 0 ? (fromRadius - toRadius) / length : 0;

    const auto corner = [&](int step, bool atEnd) {
        const float turn = static_cast<float>(step) / static_cast<float>(sides);
        const Vector out = Sum(Sum({}, side, std::cos(kTurn * turn)), front, std::sin(kTurn * turn));
        return SourceCorner{.position = Sum(atEnd ? to : from, out, atEnd ? toRadius : fromRadius),
                            .texCoord = {turn * round, atEnd ? -length : 0, 1, 0},
                            .normal = Normalized(Sum(out, axis, slope))};
    };
    Faces faces;
    SourceFace bottom, top;
    for (int i = 0; i < sides; i++) {
        // The last side ends at step `sides`, not at step 0 again: the place is the same, but the
        // texture coordinate has reached the full round there instead of jumping back.
        SourceFace face{{corner(i, false), corner(i + 1, false), corner(i + 1, true), corner(i, true)}};
        // At a tip the two corners of that end coincide, so one is dropped and the side becomes a
        // triangle. The last corner belongs to the end at `to`, the first to the one at `from`.
        if (toRadius == 0) face.corners.pop_back();
        if (fromRadius == 0) face.corners.erase(face.corners.begin());
        faces.push_back(face);
        // The ends have normals of their own along the axis, which keeps their rim sharp against
        // the round side. Their texture lies flat, measured from the centre.
        const auto cap = [&](const Vector& centre, const SourceCorner& at, float direction) {
            const Vector out = Sum(at.position, centre, -1);
            return SourceCorner{.position = at.position,
                                .texCoord = {out.x * side.x + out.y * side.y + out.z * side.z,
                                             out.x * front.x + out.y * front.y + out.z * front.z, 1, 0},
                                .normal = {axis.x * direction, axis.y * direction, axis.z * direction, 0}};
        };
        // Runs backward, because this end is seen from the opposite direction.
        bottom.corners.push_back(cap(from, corner(sides - i, false), -1));
        top.corners.push_back(cap(to, corner(i, true), 1));
    }
    if (fromRadius > 0) faces.push_back(bottom);
    if (toRadius > 0) faces.push_back(top);
    return faces;
}

Faces MakeBall(const Vector& centre, const Vector& radius, int sides, float tile) {
    // Half a turn from pole to pole gets half as many steps as the whole turn round: 12 sides make
    // 6 rings, both in steps of 30 degrees.
    const int rings = std::max(2, sides / 2);
    const float round = WholeTiles(kTurn * std::max(radius.x, radius.z), tile);
    const float height = WholeTiles(kTurn / 2 * radius.y, tile);
    const auto corner = [&](int step, int ring) {
        const float turn = static_cast<float>(step) / static_cast<float>(sides);
        const float fall = static_cast<float>(ring) / static_cast<float>(rings);
        // The sine of half a turn isn't quite 0 in floats; setting it makes the corners at a pole
        // meet in exactly one point.
        const float level = ring == 0 || ring == rings ? 0 : std::sin(kTurn / 2 * fall);
        // Seen from above, steps run from +z to +x.
        const Vector out{level * std::sin(kTurn * turn), std::cos(kTurn / 2 * fall), level * std::cos(kTurn * turn), 0};
        // On a stretched ball the normal isn't the direction from the centre: dividing by the
        // radii tilts it toward the flatter side. No radius may be 0 here.
        return SourceCorner{
            .position = {centre.x + out.x * radius.x, centre.y + out.y * radius.y, centre.z + out.z * radius.z, 1},
            .texCoord = {turn * round, fall * height, 1, 0},
            .normal = Normalized({out.x / radius.x, out.y / radius.y, out.z / radius.z, 0})};
    };
    Faces faces;
    for (int ring = 0; ring < rings; ring++) {
        for (int i = 0; i < sides; i++) {
            // Ring 0 is the top. There the upper left corner is dropped, and in the last ring the
            // lower left one, since they coincide with their neighbours at the pole.
            SourceFace face{{corner(i, ring + 1), corner(i + 1, ring + 1), corner(i + 1, ring), corner(i, ring)}};
            if (ring == 0) face.corners.pop_back();
            if (ring == rings - 1) face.corners.erase(face.corners.begin());
            faces.push_back(face);
        }
    }
    return faces;
}

// How many sections belong to the end at the first ring: there the shape closes with hardly any height.
static int ClosingSections(const std::vector<Ring>& rings) {
    // For a ring that widens from 10 to 20 the limit is a height of 3.2: 3 still counts as part of
    // the end, 4 doesn't.
    constexpr float kHardlyAny = 0.32f;  // of what it narrows by; hair and straw fall from steeper crowns
    size_t count = 0;
    for (; count + 1 < rings.size(); count++) {
        const Ring &end = rings[count], &next = rings[count + 1];
        // Where the next ring is no wider this is 0 or less, so the height can't stay below the
        // limit and the count stops.
        const float narrows = std::max(next.radius.x - end.radius.x, next.radius.z - end.radius.z);
        if (std::abs(next.centre.y - end.centre.y) >= kHardlyAny * narrows) break;
    }
    return static_cast<int>(count);
}

Faces MakeRings(std::vector<Ring> rings, int sides, float tile) {
    // All that follows takes the first ring for the top, so a list from the bottom up is turned
    // over. The list must not be empty.
    if (rings.front().centre.y < rings.back().centre.y) std::ranges::reverse(rings);
    const int sections = static_cast<int>(rings.size()) - 1;
    // The bottom is counted by the same rule on a reversed copy. With 5 sections and one closing
    // at either end, sections 0 and 4 get the flat texture.
    const int topEnds = ClosingSections(rings), bottomEnds = ClosingSections({rings.rbegin(), rings.rend()});
    float widest = 0;
    for (const Ring& ring : rings) widest = std::max({widest, ring.radius.x, ring.radius.z});
    const float round = WholeTiles(kTurn * widest, tile);

    // The texture runs round the shape, and lies flat on its ends.
    const auto corner = [&](int step, const Ring& ring, bool isEnd) {
        const float turn = static_cast<float>(step) / static_cast<float>(sides);
        const Vector& centre = ring.centre;
        const Vector position{centre.x + ring.radius.x * std::sin(kTurn * turn), centre.y,
                              centre.z + ring.radius.z * std::cos(kTurn * turn), 1};
        return SourceCorner{.position = position,
                            .texCoord = isEnd ? FlatTexCoord(position, 1) : Vector{turn * round, -centre.y, 1, 0}};
    };
    Faces faces;
    for (int i = 0; i < sections; i++) {
        const Ring &above = rings[static_cast<size_t>(i)], &below = rings[static_cast<size_t>(i) + 1];
        const bool isEnd = i < topEnds || i >= sections - bottomEnds;
        for (int step = 0; step < sides; step++) {
            // Going back to step 0 gives the seam exactly the same positions on both sides, as
            // smooth faces need. The texture coordinate would fall back to 0 with it, so it is set
            // to the full round afterwards.
            const int next = (step + 1) % sides;
            faces.push_back({.corners = {corner(step, below, isEnd), corner(next, below, isEnd),
                                         corner(next, above, isEnd), corner(step, above, isEnd)}});
            // The texture goes on where the corners close.
            if (next == 0 && !isEnd) faces.back().corners[1].texCoord.x = faces.back().corners[2].texCoord.x = round;
        }
    }
    // The first and last rings are closed by one face with as many corners as there are sides, the
    // lower one running backward to look down.
    SourceFace top, bottom;
    for (int step = 0; step < sides; step++) {
        top.corners.push_back(corner(step, rings.front(), true));
        bottom.corners.push_back(corner(sides - 1 - step, rings.back(), true));
    }
    // One radius of 0 is enough: such a ring is a point or a line and has no area to close.
    const auto isTip = [](const Ring& ring) { return ring.radius.x * ring.radius.z == 0; };
    if (!isTip(rings.front())) faces.push_back(top);
    if (!isTip(rings.back())) faces.push_back(bottom);
    for (SourceFace& face : faces) face.isSmooth = true;
    return faces;
}

// The points come row by row, so the one at `row` and `column` has the index row * columns +
// column; MakeSheet counts on that. Both numbers must be at least 2, or the divisions by one less
// fail.
std::vector<Vector> SheetPoints(const Sheet& sheet) {
    std::vector<Vector> points;
    for (int row = 0; row < sheet.rows; row++) {
        const float across = static_cast<float>(row) / static_cast<float>(sheet.rows - 1);
        const Vector top = Sum(sheet.topLeft, Sum(sheet.topRight, sheet.topLeft, -1), across);
        const Vector bottom = Sum(sheet.bottomLeft, Sum(sheet.bottomRight, sheet.bottomLeft, -1), across);
        for (int column = 0; column < sheet.columns; column++) {
            const float down = static_cast<float>(column) / static_cast<float>(sheet.columns - 1);
            Vector point = Sum(top, Sum(bottom, top, -1), down);
            // Nothing at the left and right edges and the full bulge halfway between them, the
            // same from top to bottom.
            point.z -= sheet.bulge * std::sin(kTurn / 2 * across);
            points.push_back(point);
        }
    }
    return points;
}

Faces MakeSheet(const Sheet& sheet) {
    const std::vector<Vector> points = SheetPoints(sheet);
    const auto corner = [&](int row, int column) {
        // The texture goes from 0 to 1 here, not by length, so the caller must not divide it by a
        // tile.
        return SourceCorner{.position = points[static_cast<size_t>(row * sheet.columns + column)],
                            .texCoord = {static_cast<float>(row) / static_cast<float>(sheet.rows - 1),
                                         static_cast<float>(column) / static_cast<float>(sheet.columns - 1), 1, 0}};
    };
    Faces faces;
    for (int row = 1; row < sheet.rows; row++) {
        for (int column = 1; column < sheet.columns; column++) {
            faces.push_back({.corners = {corner(row - 1, column), corner(row, column), corner(row, column - 1),
                                         corner(row - 1, column - 1)},
                             .isSmooth = true});
        }
    }
    return faces;
}

Faces MakeRoof(const Roof& roof) {
    constexpr int kColumns = 4;
    const float minX = std::min(roof.a.x, roof.b.x) - roof.overhang;
    const float maxX = std::max(roof.a.x, roof.b.x) + roof.overhang;
    const float middle = (roof.a.z + roof.b.z) / 2;
    const float half = std::abs(roof.b.z - roof.a.z) / 2;
    // With a height of 100 over a half depth of 200 the slope is 0.5, and an overhang of 40 then
    // ends 12 below the walls' upper edge. The two sides must be some depth apart.
    const float slope = roof.height / half;
    // From the ridge down: how far out, how high.
    const struct {
        float out, up;
    } profile[] = {{0, roof.height}, {half, 0}, {half + roof.overhang, -0.6f * slope * roof.overhang}};

    // `side` is 1 for the slope toward +z.
    const auto point = [&](int column, int row, float side, bool isTop) {
        const float t = static_cast<float>(column) / kColumns;
        // The ridge hangs lowest in its middle, by 0.16 / 4, or 4 for a height of 100; the line
        // above the walls sinks by 30 percent of that, and the eaves stay straight. At both ends
        // it is 0.
        const float sunk = row < 2 ? 0.16f * roof.height * (t - t * t) * (row == 0 ? 1 : 0.3f) : 0;
        const float x = minX + (maxX - minX) * t;
        return Vector{x, roof.a.y + profile[row].up - sunk + (isTop ? roof.thickness : 0),
                      middle + side * profile[row].out, 1};
    };
    // The way down the slope from the ridge to each line of the profile, so that tiles keep their
    // length where the slope changes.
    float down[3] = {};
    for (int row = 1; row < 3; row++)
        down[row] =
            down[row - 1] + std::hypot(profile[row].out - profile[row - 1].out, profile[row].up - profile[row - 1].up);
    Faces faces;
    const auto add = [&](std::initializer_list<SourceCorner> corners) { faces.push_back({.corners = corners}); };
    const auto corner = [&](int column, int row, float side, bool isTop) {
        const Vector position = point(column, row, side, isTop);
        // On the slope toward -z, x runs to the left for someone who looks at it, so its sign is
        // turned.
        return SourceCorner{.position = position, .texCoord = {position.x * side, down[row], 1, 0}};
    };
    for (const float side : {1.0f, -1.0f}) {
        // Columns run to the right, seen from outside.
        const auto at = [&](int column, int row, bool isTop) {
            return corner(side > 0 ? column : kColumns - column, row, side, isTop);
        };
        for (int row = 0; row < 2; row++) {
            for (int column = 0; column < kColumns; column++) {
                add({at(column, row + 1, true), at(column + 1, row + 1, true), at(column + 1, row, true),
                     at(column, row, true)});
                // The underside has the same corners in reverse order.
                add({at(column, row, false), at(column + 1, row, false), at(column + 1, row + 1, false),
                     at(column, row + 1, false)});
            }
            // These two close the slab at its ends, and the faces after the rows close it along
            // the eaves. The ridge needs none, as both slopes meet there in the same points.
            add({at(0, row, true), at(0, row, false), at(0, row + 1, false), at(0, row + 1, true)});
            add({at(kColumns, row + 1, true), at(kColumns, row + 1, false), at(kColumns, row, false),
                 at(kColumns, row, true)});
        }
        for (int column = 0; column < kColumns; column++)
            add({at(column, 2, false), at(column + 1, 2, false), at(column + 1, 2, true), at(column, 2, true)});
    }
    return faces;
}

// Only a.y counts as the base. The triangles at the ends lie at the lowest and highest x, below
// the ridge's ends.
Faces MakeWedge(const Vector& a, const Vector& b, float height) {
    const float minX = std::min(a.x, b.x), maxX = std::max(a.x, b.x);
    const float minZ = std::min(a.z, b.z), maxZ = std::max(a.z, b.z);
    const Vector left{minX, a.y + height, (minZ + maxZ) / 2, 1};
    const Vector right{maxX, left.y, left.z, 1};
    const Vector front[] = {{minX, a.y, maxZ, 1}, {maxX, a.y, maxZ, 1}};
    const Vector back[] = {{minX, a.y, minZ, 1}, {maxX, a.y, minZ, 1}};
    return {
        FlatFace({front[0], front[1], right, left}, 2),
        FlatFace({back[1], back[0], left, right}, 2),
        FlatFace({front[1], back[1], right}, 0),
        FlatFace({back[0], front[0], left}, 0),
        FlatFace({back[0], back[1], front[1], front[0]}, 1),
    };
}

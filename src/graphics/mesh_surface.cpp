/*
 * Finds out whether the triangles of a material form closed surfaces, and which way they are
 * wound. The constructor gives vertices in one place a common number; Turn() then collects
 * directed edges between these places, joins them into connected parts, and compares edges and
 * volumes. Parts and boxes are rebuilt by each Turn(), so BoxAround() needs one before it. The
 * view is held by reference and has to outlive the object.
 */
#include "graphics/mesh_surface.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>

#include "core/numbers.h"
#include "graphics/vecmath.h"

MeshSurface::MeshSurface(const MeshView& mesh) : mesh(mesh) {
    const auto count = static_cast<size_t>(mesh.VertexCount());
    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    // Where a surface comes round to its start, corners often differ by a rounding.
    const CBoxVu0 box = mesh.Box();
    const float size = std::max({box.max.x - box.min.x, box.max.y - box.min.y, box.max.z - box.min.z});
    // The longest side spans 50000 cells: with a size of 100, a cell is 0.002 wide.
    const float cells = SafeDivide(50000, size);
    const auto place = [&](int i) {
        const Vector v = mesh.Vertex(i);
        return std::tuple(std::round(v.x * cells), std::round(v.y * cells), std::round(v.z * cells));
    };
    // Equal cells now stand side by side, and each run takes the number of its first vertex: 4, 7
    // and 2 in one cell all get 4. So places[i] == i holds for one vertex a place.
    std::ranges::sort(order, {}, place);
    places.resize(count);
    for (size_t i = 0; i < count; i++) {
        const bool isSame = i > 0 && place(order[i]) == place(order[i - 1]);
        places[static_cast<size_t>(order[i])] = isSame ? places[static_cast<size_t>(order[i - 1])] : order[i];
    }
}

// Follows the links to the entry that leads to itself, and shortens them on the way: with 5 to 3
// to 1, asking for 5 leaves 5 leading straight to 1.
int MeshSurface::Part(int vertex) {
    auto at = static_cast<size_t>(vertex);
    while (parts[at] != static_cast<int>(at))
        at = static_cast<size_t>(parts[at] = parts[static_cast<size_t>(parts[at])]);
    return static_cast<int>(at);
}

// False: some corners are damaged.
bool MeshSurface::AddTriangles(const MeshGroup& group) {
    for (int i = 0; i + 3 <= group.count; i += group.isStrip ? 1 : 3) {
        size_t corner[3];
        for (int j = 0; j < 3; j++) {
            const int position = mesh.CornerPosition(group, i + j);
            if (position < 0) return false;
            corner[j] = static_cast<size_t>(places[static_cast<size_t>(position)]);
        }
        // Every second triangle of a strip runs the other way round. Without the swap, neighbours
        // would share edges in the same direction, and closed strips would look open.
        if (group.isStrip && i % 2) std::swap(corner[0], corner[1]);
        if (corner[0] == corner[1] || corner[1] == corner[2] || corner[2] == corner[0]) continue;  // a joint
        for (int j = 0; j < 3; j++) {
            const size_t from = corner[j], to = corner[(j + 1) % 3];
            edges.push_back(from << 32 | to);
            reversed.push_back(to << 32 | from);
            parts[static_cast<size_t>(Part(static_cast<int>(from)))] = Part(static_cast<int>(to));
        }
    }
    return true;
}

void MeshSurface::FindBoxes() {
    boxes.resize(places.size());
    for (int i = 0; i < mesh.VertexCount(); i++) boxes[static_cast<size_t>(i)] = {mesh.Vertex(i), mesh.Vertex(i)};
    for (int i = 0; i < mesh.VertexCount(); i++) {
        CBoxVu0& box = boxes[static_cast<size_t>(Part(places[static_cast<size_t>(i)]))];
        VectorMax(box.max, box.max, mesh.Vertex(i));
        VectorMin(box.min, box.min, mesh.Vertex(i));
    }
}

int MeshSurface::Turn(MeshGroup group) {
    edges.clear();
    reversed.clear();
    parts.resize(places.size());
    std::iota(parts.begin(), parts.end(), 0);
    const MeshGroup first = group;
    bool isWhole;
    do {
        isWhole = AddTriangles(group);
    } while (isWhole && mesh.NextGroup(group) && group.material < 0);
    // Comes before the returns, so that BoxAround() also answers for open or damaged surfaces.
    FindBoxes();
    if (!isWhole) return 0;

    // Every edge runs once each way.
    std::ranges::sort(edges);
    std::ranges::sort(reversed);
    // An edge with a triangle on one side only has no partner in the other list: the surface is
    // open.
    if (edges.empty() || edges != reversed) return 0;

    // What a part encloses tells on which side its outside is.
    volumes.assign(places.size(), 0);
    const Vector origin = mesh.Vertex(static_cast<int>(edges[0] >> 32));
    group = first;
    do {
        for (int i = 0; i + 3 <= group.count; i += group.isStrip ? 1 : 3) {
            Vector corner[3], normal;
            for (int j = 0; j < 3; j++) {
                Lanes(corner[j]) = Lanes(mesh.Vertex(mesh.CornerPosition(group, i + j))) - Lanes(origin);
            }
            sceVu0OuterProduct(normal, corner[1], corner[2]);
            const double volume = sceVu0InnerProduct(normal, corner[0]);
            const int place = places[static_cast<size_t>(mesh.CornerPosition(group, i))];
            // Six times the signed volume between the origin and the triangle; only the sign of
            // the sum matters. Odd triangles of a strip are negated here instead of swapped.
            volumes[static_cast<size_t>(Part(place))] += group.isStrip && i % 2 ? -volume : volume;
        }
    } while (mesh.NextGroup(group) && group.material < 0);
    bool hasOutside = false, hasInside = false;
    for (size_t i = 0; i < places.size(); i++) {
        if (places[i] != static_cast<int>(i) || parts[i] != static_cast<int>(i)) continue;
        hasOutside = hasOutside || volumes[i] > 0;
        hasInside = hasInside || volumes[i] < 0;
    }
    // Parts turned both ways, or none with a volume, give 0.
    return hasOutside == hasInside ? 0 : hasOutside ? 1 : -1;
}

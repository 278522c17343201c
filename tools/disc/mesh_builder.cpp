/*
 * Builds the console's meshes and collision data from a model of faces with any number of corners.
 * For each node, BuildMesh fills in missing normals, gives equal vectors one number, cuts faces
 * into triangles and lets AddGroups arrange each material's triangles as strips and lists.
 * StripMaker finds the strips by walking over shared edges. Vectors are pooled over the whole
 * node, whereas the corners that combine them are numbered anew for each material. Collision data
 * takes a shorter way, with positions and plain triangles only.
 */
#include "disc/mesh_builder.h"

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

#include "core/formats.h"
#include "disc/geometry.h"

namespace {

using Key = std::array<float, 4>;

// Comparison is exact: vectors that differ in the last bit, or only in w, stay apart.
Key MakeKey(const Vector& v) { return {v.x + 0.0f, v.y + 0.0f, v.z + 0.0f, v.w + 0.0f}; }  // -0 is 0

// An array in which each vector stands once.
class VectorPool {
public:
    // Returns the vector's number, counted from 0 in the order of first use. The size before
    // adding is the number for a new vector; for a known one it is dropped.
    int Add(const Vector& v) {
        const auto [place, isNew] = places.try_emplace(MakeKey(v), static_cast<int>(vectors.size()));
        if (isNew) vectors.push_back(v);
        return place->second;
    }
    std::vector<Vector> vectors;

private:
    std::map<Key, int> places;
};

// As long as twice the face's area.
Vector FaceNormal(const SourceFace& face) {
    // Adds up the cross products of a fan around corner 0. A square of side 1 has two triangles,
    // each with a product of length 1, so the result has length 2.
    Vector normal{};
    const Vector& a = face.corners[0].position;
    for (size_t i = 2; i < face.corners.size(); i++) {
        const Vector part = Cross(face.corners[i - 1].position - a, face.corners[i].position - a);
        normal = {normal.x + part.x, normal.y + part.y, normal.z + part.z, 0};
    }
    return normal;
}

// Only normals that are all zero are filled in. The first pass adds up the normals of smooth faces
// at each position before the second uses them. The sums aren't of unit length, so large faces
// weigh more. Flat faces add nothing to their neighbours and use their own normal.
void FillNormals(std::vector<SourceFace>& faces) {
    std::map<Key, Vector> sums;
    for (const SourceFace& face : faces) {
        if (!face.isSmooth) continue;
        const Vector normal = FaceNormal(face);
        for (const SourceCorner& corner : face.corners) {
            Vector& sum = sums[MakeKey(corner.position)];
            sum = {sum.x + normal.x, sum.y + normal.y, sum.z + normal.z, 0};
        }
    }
    for (SourceFace& face : faces) {
        const Vector normal = FaceNormal(face);
        for (SourceCorner& corner : face.corners) {
            if (MakeKey(corner.normal) != Key{}) continue;
            corner.normal = Normalized(face.isSmooth ? sums[MakeKey(corner.position)] : normal);
        }
    }
}

struct Triangle {
    // Their order gives the side that the triangle faces.
    std::array<int, 3> corner;  // numbers of distinct corners
    bool used = false;
};

// The corner that a triangle has beside two others; -1: it doesn't have those two.
int ThirdCorner(const Triangle& triangle, int a, int b) {
    // The edge may run either way. In {4, 7, 9}, a = 9 and b = 7 match the edge from 7 to 9, and
    // the answer is 4.
    for (int i = 0; i < 3; i++) {
        const int c = triangle.corner[static_cast<size_t>(i)];
        const int d = triangle.corner[static_cast<size_t>(i + 1) % 3];
        if ((c == a && d == b) || (c == b && d == a)) return triangle.corner[static_cast<size_t>(i + 2) % 3];
    }
    return -1;
}

// Hands out strips until every triangle is used. It works on the caller's triangles and marks
// them, so they must neither move nor change in number meanwhile.
class StripMaker {
public:
    explicit StripMaker(std::vector<Triangle>& triangles) : triangles(triangles), neighbours(triangles.size()) {
        for (size_t i = 0; i < triangles.size(); i++) {
            for (const auto& edge : Edges(triangles[i])) around[edge].push_back(i);
        }
        // An edge shared by n triangles gives each of them n - 1 neighbours.
        for (const auto& [edge, there] : around) {
            for (size_t i : there) neighbours[i] += there.size() - 1;
        }
    }

    // The longest strip from one of the triangles that have the fewest neighbours: later strips wouldn't come by there.
    std::vector<int> Take() {
        // At least one triangle must be unused, or there is nothing to start from. Among equals
        // the first in the array wins.
        size_t first = triangles.size();
        for (size_t i = 0; i < triangles.size(); i++) {
            if (triangles[i].used) continue;
            if (first == triangles.size() || neighbours[i] < neighbours[first]) first = i;
        }
        const Strip strip = LongestFrom(first);
        for (size_t i : strip.path) {
            triangles[i].used = true;
            for (const auto& edge : Edges(triangles[i])) {
                // This also lowers the count of the used triangle itself, even past zero, so
                // counts mean something only for unused ones.
                for (size_t neighbour : around[edge]) neighbours[neighbour]--;
            }
        }
        return strip.corners;
    }

private:
    struct Strip {
        std::vector<int> corners;
        // Always two fewer than the corners.
        std::vector<size_t> path;  // its triangles
    };

    // The smaller number comes first, so triangles that run along an edge in opposite directions
    // meet under one key. The return type matters: std::minmax gives references to a and b, which
    // are copied here before they end.
    static std::pair<int, int> Edge(int a, int b) { return std::minmax(a, b); }
    static std::array<std::pair<int, int>, 3> Edges(const Triangle& triangle) {
        const auto& [a, b, c] = triangle.corner;
        return {Edge(a, b), Edge(b, c), Edge(c, a)};
    }

    // A strip goes on over the edge of its last two corners, so the three turns of the first
    // triangle try its three edges. Marks set during a trial are taken back, so that each trial
    // has the same triangles; Take marks the winner for good.
    Strip LongestFrom(size_t first) {
        Strip best;
        for (size_t turn = 0; turn < 3; turn++) {
            const auto& corner = triangles[first].corner;
            Strip strip{{corner[turn], corner[(turn + 1) % 3], corner[(turn + 2) % 3]}, {first}};
            triangles[first].used = true;
            while (Extend(strip)) {
            }
            for (size_t i : strip.path) triangles[i].used = false;
            if (strip.corners.size() > best.corners.size()) best = std::move(strip);
        }
        return best;
    }

    bool Extend(Strip& strip) {
        const int a = strip.corners[strip.corners.size() - 2];
        const int b = strip.corners.back();
        // Takes the first unused triangle on the edge without looking ahead. The list holds only
        // triangles with this edge, so ThirdCorner finds its corner.
        for (size_t i : around[Edge(a, b)]) {
            if (triangles[i].used) continue;
            triangles[i].used = true;
            strip.path.push_back(i);
            strip.corners.push_back(ThirdCorner(triangles[i], a, b));
            return true;
        }
        return false;
    }

    std::vector<Triangle>& triangles;
    std::vector<size_t> neighbours;  // of each, as far as they aren't used
    std::map<std::pair<int, int>, std::vector<size_t>> around;
};

// The triangles of one material as at most two groups: a strip, whose pieces hang together by triangles without area,
// and what remains.
void AddGroups(ModelMesh& mesh, int material, bool makeStrips, std::vector<Triangle>& triangles,
               const std::vector<ModelCorner>& corners) {
    // From three triangles on, a piece joins the strip. Without strips the limit is one above the
    // longest piece possible, triangles.size() + 2 corners, so everything goes to the list.
    const size_t worthIt = makeStrips ? 5 : triangles.size() + 3;  // corners of a piece
    std::vector<int> strip, list;
    StripMaker maker(triangles);
    for (size_t done = 0; done < triangles.size();) {
        const std::vector<int> piece = maker.Take();
        // A piece of n corners covers n - 2 triangles, and each triangle is taken once, so the
        // loop ends exactly at the total.
        done += piece.size() - 2;
        if (piece.size() < worthIt) {
            for (size_t j = 2; j < piece.size(); j++) {
                // The piece A B C D becomes A B C and C B D, so both face the same way.
                const size_t turned = j % 2;  // every other triangle of a strip runs the other way round
                list.insert(list.end(), {piece[j - 2 + turned], piece[j - 1 - turned], piece[j]});
            }
            continue;
        }
        // Repeated corners bridge the gap. After A B C D E come E, E again and the new piece's
        // first corner, which makes 8, so the piece itself starts at place 8. After six corners
        // one repeat is enough.
        if (!strip.empty()) {
            strip.push_back(strip.back());
            if (strip.size() % 2 == 0) strip.push_back(strip.back());  // a piece keeps its turn at an even place
            strip.push_back(piece.front());
        }
        strip.insert(strip.end(), piece.begin(), piece.end());
    }
    for (const auto* numbers : {&strip, &list}) {
        if (numbers->empty()) continue;
        ModelGroup group{numbers == &strip, material, {}};
        for (int number : *numbers) group.corners.push_back(corners[static_cast<size_t>(number)]);
        mesh.groups.push_back(std::move(group));
        material = -1;  // the second group goes on with it
    }
}

// A single corner that isn't white gives the whole mesh colours. Otherwise its colour array stays
// empty.
bool IsColoured(const std::vector<SourceFace>& faces) {
    for (const SourceFace& face : faces) {
        for (const SourceCorner& corner : face.corners) {
            if (corner.color != Vector{1, 1, 1, 1}) return true;
        }
    }
    return false;
}

// A face's corners as triangles, to and fro across it: so one strip goes over all of it.
void Cut(const std::vector<int>& ring, std::vector<Triangle>& triangles) {
    // Needs three corners or more. Six give 0 1 2, 0 2 3, 0 3 5 and 5 3 4: each triangle shares an
    // edge with the one before and keeps the direction of the face.
    size_t back = 0, ahead = 2;
    triangles.push_back({{ring[0], ring[1], ring[2]}});
    for (size_t count = 3; count < ring.size(); count++) {
        const bool goesAhead = count % 2;
        const size_t next = goesAhead ? ahead + 1 : (back + ring.size() - 1) % ring.size();
        triangles.push_back({{ring[back], ring[ahead], ring[next]}});
        (goesAhead ? ahead : back) = next;
    }
}

int CountTriangles(const std::vector<SourceFace>& faces) {
    size_t count = 0;
    for (const SourceFace& face : faces) count += face.corners.size() - 2;
    return static_cast<int>(count);
}

// The groups refer to vectors by number, so the pools may only grow until the end, when their
// arrays are moved into the mesh.
ModelMesh BuildMesh(const SourceModel& model, const SourceNode& node) {
    std::vector<SourceFace> faces = node.faces;
    if (model.isShadow && CountTriangles(faces) > Mdt::kMaxShadowTriangles) {
        throw std::runtime_error("the shadow has more than " + std::to_string(Mdt::kMaxShadowTriangles) + " triangles");
    }
    FillNormals(faces);
    const bool isColoured = IsColoured(faces);

    ModelMesh mesh;
    VectorPool positions, normals, texCoords, colors;
    // Added before any face, so these positions have the lowest numbers, in their own order. A
    // repeated one gets no second number.
    for (const Vector& position : node.firstPositions) positions.Add(position - node.pivot);
    for (size_t material = 0; material < model.materials.size(); material++) {
        std::map<std::array<int, 4>, int> numbers;
        std::vector<ModelCorner> corners;
        std::vector<Triangle> triangles;
        for (const SourceFace& face : faces) {
            if (face.material != static_cast<int>(material)) continue;
            std::vector<int> ring;
            for (const SourceCorner& corner : face.corners) {
                // Corners are the same only if all four numbers agree. Where normals or texture
                // coordinates differ at one position, triangles share no edge and a strip can't
                // cross.
                const std::array<int, 4> parts = {positions.Add(corner.position - node.pivot),
                                                  normals.Add(corner.normal), texCoords.Add(corner.texCoord),
                                                  isColoured ? colors.Add(corner.color) : 0};
                const auto [place, isNew] = numbers.try_emplace(parts, static_cast<int>(corners.size()));
                if (isNew) corners.push_back({parts[0], parts[1], parts[2], parts[3]});
                ring.push_back(place->second);
            }
            Cut(ring, triangles);
        }
        // A material without faces is left out, so the mesh counts on its own: if the second of
        // three is unused, the third becomes number 1.
        if (triangles.empty()) continue;
        mesh.materials.push_back(model.materials[material].look);
        AddGroups(mesh, static_cast<int>(mesh.materials.size()) - 1, !model.isShadow, triangles, corners);
    }
    mesh.positions = std::move(positions.vectors);
    mesh.normals = std::move(normals.vectors);
    mesh.texCoords = std::move(texCoords.vectors);
    mesh.colors = std::move(colors.vectors);
    return mesh;
}

// Only a shift, no rotation. Positions are stored relative to the node's pivot, so the shift is
// the distance between pivots: with the parent's at height 10 and the node's at 15 it is 5. A node
// without a parent is shifted by its whole pivot.
Matrix PlaceInParent(const SourceModel& model, const SourceNode& node) {
    Matrix matrix = kUnitMatrix;
    matrix[3] = node.pivot;
    if (node.parent >= 0) matrix[3] = node.pivot - model.nodes[static_cast<size_t>(node.parent)].pivot;
    return matrix;
}

}  // namespace

// Nodes keep their order, so the parents' numbers remain right.
std::vector<ModelNode> BuildNodes(const SourceModel& model) {
    std::vector<ModelNode> nodes;
    for (const SourceNode& node : model.nodes) {
        nodes.push_back({node.name, node.parent, PlaceInParent(model, node), BuildMesh(model, node)});
    }
    return nodes;
}

ByteVector BuildCollisionFile(const SourceModel& model) {
    std::vector<CollisionNode> nodes;
    for (const SourceNode& node : model.nodes) {
        CollisionNode& out = nodes.emplace_back(CollisionNode{node.name, node.parent, PlaceInParent(model, node)});
        // Every node lists the surfaces of all materials, used or not, so a face's material number
        // serves as the index without conversion.
        for (const SourceMaterial& material : model.materials) out.attributes.push_back(material.surface);
        VectorPool positions;
        for (const SourceFace& face : node.faces) {
            std::vector<int> ring;
            for (const SourceCorner& corner : face.corners) {
                ring.push_back(positions.Add(corner.position - node.pivot));
            }
            // A plain fan around the first corner: four corners give 0 1 2 and 0 2 3. No strips
            // are made from these, so Cut's zigzag isn't needed.
            for (size_t i = 2; i < ring.size(); i++) {
                out.polygons.push_back({{ring[0], ring[i - 1], ring[i]}, face.material});
            }
        }
        out.positions = std::move(positions.vectors);
    }
    return MakeCollisionFile(nodes);
}

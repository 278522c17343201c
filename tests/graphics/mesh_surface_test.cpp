/*
 * Checks that a closed mesh knows which way its triangles face, and that leaving out hidden sides
 * on that ground doesn't change the picture. The first test builds boxes, writes them as a model
 * file and asks for the turn of their group. The second draws a garden with triangle loops that
 * ignore the turn and again with the usual ones, and compares what is shown.
 */
#include "graphics/mesh_surface.h"

#include <gtest/gtest.h>

#include "disc/model_writer.h"
#include "platform/raster.h"
#include "support/garden.h"
#include "support/pictures.h"

namespace {

// Corner numbers of a box's faces, counterclockwise from outside.
constexpr int kFaces[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};

// x is where the box stands. Six faces close it, fewer leave a hole, and insideOut reverses its
// triangles.
struct Box {
    float x;
    int faces;
    bool insideOut;
};

ModelMesh Boxes(const std::vector<Box>& boxes) {
    ModelMesh mesh;
    mesh.normals = {{0, 1, 0, 0}};
    mesh.groups = {{false, -1, {}}};
    for (const Box& box : boxes) {
        // Each box brings its own eight corners, so its faces count from here and boxes share no
        // positions.
        const auto first = static_cast<int>(mesh.positions.size());
        // The bits of a corner's number are its x, y and z: corner 5 is (1, 0, 1).
        for (int i = 0; i < 8; i++) {
            mesh.positions.push_back(
                {box.x + static_cast<float>(i & 1), static_cast<float>(i / 2 % 2), static_cast<float>(i / 4), 1});
        }
        for (int face = 0; face < box.faces; face++) {
            // Two triangles for each face, both starting at its first corner.
            for (int corner : {0, 1, 2, 0, 2, 3}) {
                // Counting from the other end reverses the order: 0, 1, 2 becomes 3, 2, 1.
                const int turned = box.insideOut ? 3 - corner : corner;
                mesh.groups[0].corners.push_back({first + kFaces[face][turned], 0, 0, 0});
            }
        }
    }
    return mesh;
}

// Gives 1 if the triangles run counterclockwise seen from outside, -1 if they run the other way,
// and 0 if that can't be told.
int Turn(const ModelMesh& mesh) {
    const ByteVector file = MakeModel({{.name = "box", .mesh = mesh}});
    constexpr size_t kFirstMesh = 16 + 112;
    const MeshView view(ConstBytes(file).subspan(kFirstMesh));
    MeshGroup group;
    EXPECT_TRUE(view.NextGroup(group));
    return MeshSurface(view).Turn(group);
}

// Draws triangles whichever way they are turned.
const RasterLoops* usualLoops;
// Clears the turn in a copy, as the state is const, and hands on to usualLoops, which has to be
// set before this is put to use.
void DrawAll(const RasterState& state, DrawnArea& drawn, GsPrimitive primitive, const GsVertex* vertices, int count) {
    RasterState all = state;
    all.turn = 0;
    usualLoops->triangles(all, drawn, primitive, vertices, count);
}

}  // namespace

TEST(MeshSurface, ClosedOnesKnowTheirOutside) {
    EXPECT_EQ(Turn(Boxes({{0, 6, false}})), 1);
    EXPECT_EQ(Turn(Boxes({{0, 6, true}})), -1);
    EXPECT_EQ(Turn(Boxes({{0, 5, false}})), 0);
    EXPECT_EQ(Turn(Boxes({{0, 6, false}, {3, 6, false}})), 1);
    // Each box is closed, but they disagree, so there is no one answer for the group.
    EXPECT_EQ(Turn(Boxes({{0, 6, false}, {3, 6, true}})), 0);
    ModelMesh damaged = Boxes({{0, 6, false}});
    // The box has positions 0 to 7, so this corner points past them.
    damaged.groups[0].corners[7].position = 99;
    EXPECT_EQ(Turn(damaged), 0);
}

TEST(MeshSurface, HiddenSidesArentMissed) {
    Garden garden;
    usualLoops = rasterLoops;
    // A copy in which just the triangles differ, so the other loops are the same in both pictures.
    RasterLoops allLoops = *usualLoops;
    allLoops.triangles = DrawAll;
    CFrameAttr glowing;
    glowing.blend = 1;
    for (const auto& [eye, at] : {std::pair(Vector{70, 42, 118, 1}, Vector{-8, 12, -20, 1}),
                                  {Vector{9, 16, 40, 1}, Vector{0, 11, 0, 1}},
                                  {Vector{2, 12, 5, 1}, Vector{0, 8, 0, 1}}}) {  // nearly in the figure
        garden.Look(eye, at);
        std::vector<uint32_t> pictures[2];
        for (int i = 0; i < 2; i++) {
            // The usual loops come second, so they are back in place when the test ends.
            rasterLoops = i ? usualLoops : &allLoops;
            for (int field = 0; field < kFieldsUntilStill; field++) {
                MGBeginFrame();
                garden.DrawGround();
                garden.DrawFigure({0, 0.5f, 0, 1}, 0.3f, 0.4f);
                garden.DrawPlants();
                garden.gardener->SetAttr(glowing, 1, kAttrBlend);  // both sides add to the picture
                garden.DrawFigure({-20, 0.5f, 0, 1}, 0.3f, 0.4f);
                // Taken back at once, or the first figure of the next field would glow too.
                garden.gardener->SetAttr({}, 1, kAttrBlend);
                MGEndFrame();
            }
            const auto shown = ShownPicture();
            pictures[i].assign(shown.begin(), shown.end());
        }
        int different = 0;  // where a surface is seen right from its edge, a pixel may show either side
        for (size_t i = 0; i < pictures[0].size(); i++) different += pictures[0][i] != pictures[1][i];
        EXPECT_LE(different, 30);
    }
}

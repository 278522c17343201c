/*
 * Writes small model sources as text, runs them through the converter and measures the geometry
 * that comes out. Closed shapes and pivots go the whole way: WriteSource puts the text on disk,
 * ConvertModel packs it, and LoadCollisionFile or LoadMDSFile reads it back. Rings, fences and
 * roads are judged earlier, on the faces that ReadModel returns, and strips on what BuildNodes
 * makes of those. The last test feeds in faulty sources and compares the messages. A source that
 * names another file needs that file written first.
 */
#include "disc/model_source.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "disc/geometry.h"
#include "graphics/collision.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/visual.h"
#include "support/source_file.h"

// Every face looks away from the shape's middle: its corners run counterclockwise.
TEST(ModelSource, ShapesAreClosedAndLookOutward) {
    BufferAllClear();
    const struct {
        const char* shape;
        // The box is 2 * 4 * 6 = 48, the first tube pi * 4 * 10 = 125.66. The second tube starts
        // with radius 0 and so is a cone, pi * 4 * 6 / 3 = 25.13; the ball is 4/3 * pi * 1 * 2 *
        // 3. The rings are ellipses of area 2 * pi over a height of 6, and leaning sideways by 5
        // doesn't change their volume. The last shape is a cube's corner, whose faces mix plain,
        // slashed and negative indices: with four vertices, -3 -2 -1 means 2 3 4.
        double volume;
    } cases[] = {
        {"box -1 -2 -3 1 2 3", 48},
        {"tube 0 -5 0 2 0 5 0 2 100", 125.66},
        {"tube 3 0 0 0 -3 0 0 2 100", 25.13},
        {"ball 0 0 0 1 2 3 100", 25.13},
        {"rings 100 0 0 0 1 2  0 3 0 1 2  5 6 0 1 2", 37.70},
        {"v 0 0 0\nv 1 0 0\nv 0 1 0\nv 0 0 1\nf 1 3 2\nf 1/1 2//1 4\nf 1 4 3\nf -3 -2 -1\nvt 0 0", 1.0 / 6},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.shape);
        // The vt and vn in front give the slashed face of the last shape something to point at,
        // since its own vt comes only after its faces.
        std::string text = std::string("collision\nvt 0 0\nvn 0 1 0\n") + c.shape;
        CFrameVu1* model = LoadCollisionFile(ConvertModel(WriteSource("shape.model", text)));
        // Static, as so large an array doesn't belong on the stack. It keeps triangles of earlier
        // cases, so only the first count entries may be read.
        static CCPoly polys[20000];
        const int count = model->collision->PickUpNearPoly(polys);
        double volume = 0;
        for (const CCPoly& poly : std::span(polys, static_cast<size_t>(count))) {
            // A triangle and the origin span a tetrahedron of signed volume vertex · normal / 6,
            // if the normal is the unscaled cross product of two edges. Outward faces of a shape
            // around the origin add and inward ones subtract, so a closed surface sums up to its
            // volume. In the last shape three faces pass through the origin and give 0; the
            // slanted one gives (1, 0, 0) · (1, 1, 1) / 6 = 1/6.
            volume += sceVu0InnerProduct(poly.vertex[0], poly.normal) / 6;
        }
        // Round shapes are made of flat sides and fall a little short of the true curve, a tube of
        // 100 sides by about 0.07 percent.
        EXPECT_NEAR(volume, c.volume, c.volume * 0.01);
    }
}

// Adds up a fan of triangles around the first corner, each half the length of a cross product.
// That holds for flat, convex faces; a square gives two triangles, for i = 2 and i = 3. The member
// pointer picks positions or texture coordinates, so both are measured the same way. The face must
// have at least one corner.
static double AreaOf(const SourceFace& face, Vector SourceCorner::*where) {
    double area = 0;
    const Vector& a = face.corners[0].*where;
    for (size_t i = 2; i < face.corners.size(); i++) {
        area += Length(Cross(face.corners[i - 1].*where - a, face.corners[i].*where - a)) / 2;
    }
    return area;
}

// From above, a hat's crown and a sack's mouth show as much of the picture as they are large.
TEST(ModelSource, RingsHaveTheirPictureFlatOnTheirEnds) {
    const SourceModel model =
        ReadModel(WriteSource("hat.model", "usemtl felt\ntile 1\nrings 100  0 0 0 4 4  0 3 0 4 4  0 3.2 0 1 1\n"));
    double ends = 0, picture = 0;
    for (const SourceFace& face : model.nodes[0].faces) {
        const auto& [low, high] = std::ranges::minmax(face.corners, {}, [](const auto& c) { return c.position.y; });
        // Leaves out the wall, whose faces are 3 high, and keeps the bottom, the crown's slope of
        // 0.2 and its top.
        if (high.position.y - low.position.y > 1) continue;
        ends += AreaOf(face, &SourceCorner::position);
        picture += AreaOf(face, &SourceCorner::texCoord);
    }
    // Bottom and crown each cover a disc of radius 4, together 2 * pi * 16 = 100.5. The slope
    // makes the crown only some 0.1 larger.
    EXPECT_NEAR(ends, 100.5, 1);
    EXPECT_NEAR(picture, ends, 1);
}

// What people and things take of the memory hangs on it.
TEST(ModelSource, StripsGoOverWholeSurfaces) {
    for (const char* shape :
         {"tube 0 0 0 1 0 5 0 1 12", "ball 0 0 0 1 1 1 10", "rings 12  0 0 0 1 1  0 5 0 2 2  0 6 0 1 1"}) {
        const SourceModel model = ReadModel(WriteSource("shape.model", std::string("usemtl felt\n") + shape));
        size_t triangles = 0, corners = 0;
        for (const SourceFace& face : model.nodes[0].faces) triangles += face.corners.size() - 2;
        const std::vector<ModelNode> nodes = BuildNodes(model);
        for (const ModelGroup& group : nodes[0].mesh.groups) corners += group.corners.size();
        // A strip of n triangles has n + 2 corners, loose triangles have 3 each. Four triangles a
        // strip would give 6 / 4 = 1.5, so the strips must be longer than that on average.
        EXPECT_LT(static_cast<double>(corners), 1.5 * static_cast<double>(triangles)) << shape;
    }
}

TEST(ModelSource, PartsTurnAboutTheirPivots) {
    BufferAllClear();
    // Pivots in the source are places in the whole model, not offsets from the parent. The hand
    // has no shape of its own and still has to become a frame.
    CFrameVu1* model = LoadMDSFile(ConvertModel(WriteSource("arm.model",
                                                            "o body\npivot 0 10 0\nbox -1 10 -1 1 20 1\n"
                                                            "o arm__Z\npivot 0 20 0\ncolor 1 0 0\nbox 0 19 0 5 21 1\n"
                                                            "o hand\nparent arm__Z\npivot 5 20 0\n")));
    CFrame* hand = model->SearchFrame("hand");
    Vector place;
    hand->GetWorldPosition(place, {});
    EXPECT_EQ(place, (Vector{5, 20, 0, 1}));
    // The frame's box counts from its pivot: x is 5 - 0 = 5, y is 21 - 20 = 1.
    EXPECT_EQ(model->SearchFrame("arm")->box.max.x, 5);
    EXPECT_EQ(model->SearchFrame("arm")->box.max.y, 1);
    // Asking again after the move shows that the hand's place follows the frames above it.
    model->SetPosition(0, 0, 7);
    hand->GetWorldPosition(place, {});
    EXPECT_EQ(place, (Vector{5, 20, 7, 1}));
}

// Whatever the ground does, each piece ends where the next one begins. Each counts its own corners.
TEST(ModelSource, FencesHaveNoGaps) {
    // The rail is 10 wide, with its left end as corner 0 and its right end as corner 1. The checks
    // below rest on that order.
    WriteSource("rail.model", "v -5 1 0\nv 5 1 0\nv 0 3 0\nf 1 2 3\n");
    const SourceModel model = ReadModel(WriteSource("fence.model",
                                                    "country -500 -500 500 500 100 900\nrough 60 250\no fence\n"
                                                    "usemtl wood\nfence rail.model 10 -300 -200 150 333\n"));
    const std::vector<SourceFace>& pieces = model.nodes[0].faces;
    // From (-300, -200) to (150, 333) it is 697.6, which takes 70 rails of 10, each shortened to
    // 9.97.
    ASSERT_EQ(pieces.size(), 70u);
    EXPECT_NEAR(pieces.front().corners[0].position.x, -300, 0.01);
    EXPECT_NEAR(pieces.back().corners[1].position.z, 333, 0.01);
    for (size_t i = 1; i < pieces.size(); i++) {
        const Vector &end = pieces[i - 1].corners[1].position, &begin = pieces[i].corners[0].position;
        EXPECT_NEAR(end.x, begin.x, 0.01) << i;
        EXPECT_NEAR(end.y, begin.y, 0.01) << i;
        EXPECT_NEAR(end.z, begin.z, 0.01) << i;
    }
}

// Roads lie on the ground as it is drawn, and nothing grows on them or where something else is the ground.
TEST(ModelSource, RoadsAndTreesFollowTheLand) {
    // The first corner lies at the origin, so corner 0 of a scattered face tells where its tree
    // stands.
    WriteSource("tree.model", "usemtl tree\nv 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n");
    const SourceModel model = ReadModel(WriteSource("country.model",
                                                    "country -500 -500 500 500 100 900\nrise 300 600 n\nrough 60 250\n"
                                                    "level -200 -200 200 200 40 150\nhole -200 -200 200 200\n"
                                                    "usemtl grass\nground\nusemtl path\nroad 80 0 -200 60 -500 0 -900\n"
                                                    "scatter tree.model 80 -500 -900 500 500\n"));
    std::vector<const SourceFace*> ground;
    std::vector<Vector> road, trees;
    for (const SourceFace& face : model.nodes[0].faces) {
        const std::string& name = model.materials[static_cast<size_t>(face.material)].name;
        if (name == "grass") ground.push_back(&face);
        if (name == "tree") trees.push_back(face.corners[0].position);
        if (name != "path") continue;
        for (const SourceCorner& corner : face.corners) road.push_back(corner.position);
    }
    // Height of the drawn ground at a point. A cell is two triangles that meet along the line from
    // south-west (c) to north-east (d); x and z run from 0 to 1 across it. Where x + z < 1 the
    // height starts from the north-west corner, else from the south-east one. With a = 0, c = 4
    // and d = 8 the point (0.25, 0.25) gives 2 + 1 = 3.
    const auto heightAt = [&](const Vector& p) {
        for (const SourceFace* face : ground) {
            const Vector &a = face->corners[3].position, &b = face->corners[1].position;  // north-west, south-east
            if (p.x < a.x || p.x > b.x || p.z < a.z || p.z > b.z) continue;
            const float x = (p.x - a.x) / (b.x - a.x), z = (p.z - a.z) / (b.z - a.z);
            const float c = face->corners[0].position.y,
                        d = face->corners[2].position.y;  // the corners that both halves have
            return x + z < 1 ? a.y + (d - a.y) * x + (c - a.y) * z : b.y + (c - b.y) * (1 - x) + (d - b.y) * (1 - z);
        }
        // Where the hole leaves no face, the height of 40 from the level line stands in.
        return 40.0f;
    };
    // Without any corners the loop below would pass and prove nothing.
    ASSERT_FALSE(road.empty());
    for (const Vector& p : road) EXPECT_NEAR(p.y, heightAt(p) + 1.2f, 0.1f) << p.x << ", " << p.z;
    EXPECT_GT(trees.size(), 60u);
    for (const Vector& p : trees) {
        EXPECT_NEAR(p.y, heightAt(p) - 1, 0.1f);
        EXPECT_FALSE(std::abs(p.x) < 200 && std::abs(p.z) < 200);
        // The road's middle runs between x 0 and x 60, so the strip from -10 to 70 north of the
        // hole has to stay bare.
        EXPECT_FALSE(std::abs(p.x - 30) < 40 && p.z < -200) << p.x << ", " << p.z;
    }
}

TEST(ModelSource, MistakesAreReportedWithTheirLine) {
    // Lines count from 1, blank ones included. The shadow's message has no line, as its limit is
    // on the shadow as a whole.
    const struct {
        const char *text, *message;
    } cases[] = {
        {"o a\nbox 1 2 3", "wrong.model:2: something is missing at the end of the line"},
        {"\n\nbal 1", "wrong.model:3: unknown word \"bal\""},
        {"v 1 2 x", "wrong.model:1: \"x\" isn't a number"},
        {"v 1 2 3\nf 1 1 2", "wrong.model:2: \"2\" names something that isn't there"},
        {"ball 0 0 0 1 1 1 9 o a", "wrong.model:1: \"o\" is one word too many on this line"},
        {"ball 0 0 0 1 1 1 9.5", "wrong.model:1: \"9.5\" isn't a whole number"},
        {"\nroad 40 0 0 9 9", "wrong.model:2: there is no country before this line"},
        {"default a 1\nball 0 0 0 1 1 $b", "wrong.model:2: nothing is called $b"},
        {"\ninclude none.model", "wrong.model:2: there is no file none.model"},
        {"o a\nparent b", "wrong.model:2: no object b before this one"},
        {"shadow\nball 0 0 0 1 1 1 30", "wrong.model: the shadow has more than 340 triangles"},
        {"include wrong.model", "wrong.model:1: files include each other"},
    };
    for (const auto& c : cases) {
        // Each case is written as wrong.model, so the last one includes itself.
        const std::string mistake = MistakeIn([&] { ConvertModel(WriteSource("wrong.model", c.text)); });
        EXPECT_TRUE(mistake.ends_with(c.message)) << mistake;
    }
}

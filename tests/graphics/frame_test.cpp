/*
 * Checks where frames put their points and their collision triangles. A frame combines its own
 * matrix, scale, angles and position, then what its parent or reference adds. The tests change one
 * of these at a time and ask again through GetWorldPosition or PickUpNearPoly, so a place that was
 * worked out earlier must not be given once something above the frame has moved.
 */
#include "graphics/frame.h"

#include <gtest/gtest.h>

#include <cmath>

#include "disc/model_writer.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/vecmath.h"

static constexpr float kQuarter = kPi / 2;

static void ExpectNear(const Vector& a, const Vector& b) {
    // w is left out, so the expected places can carry a 0 there.
    for (int i = 0; i < 3; i++) EXPECT_NEAR(a[i], b[i], 1e-4f) << "component " << i;
}

static Vector PlaceOf(CFrame& frame, const Vector& local) {
    Vector place;
    frame.GetWorldPosition(place, local);
    return place;
}

TEST(Frame, ComposesItsPlace) {
    // Where the point (0, 0, 1) of the frame lies. The frame's own matrix moves by 5 along x.
    const struct {
        const char* what;
        // The lambdas capture nothing, which lets them turn into plain function pointers.
        void (*setUp)(CFrame&);
        Vector place;
    } cases[] = {
        {"the matrix alone", [](CFrame&) {}, {5, 0, 1, 0}},
        {"position comes last", [](CFrame& f) { f.SetPosition(1, 2, 3); }, {6, 2, 4, 0}},
        {"scale alone isn't applied", [](CFrame& f) { f.SetScale(2, 2, 2); }, {5, 0, 1, 0}},
        {"scale comes first",
         [](CFrame& f) {
             f.SetScale(2, 2, 2);
             // Even a position of zero makes the scale count. It acts on the point, z 1 to 2, and
             // leaves the matrix's 5 alone.
             f.SetPosition(0, 0, 0);
         },
         {5, 0, 2, 0}},
        {"angles turn the whole matrix", [](CFrame& f) { f.SetRotation(0, kQuarter, 0); }, {1, 0, -5, 0}},
        {"angles turn about the frame's origin",
         [](CFrame& f) {
             // With this type the point turns first, from z 1 to x 1, and the 5 is added after: 6.
             // Without it (5, 0, 1) turns as a whole into (1, 0, -5).
             f.SetRotType(2);
             f.SetRotation(0, kQuarter, 0);
         },
         {6, 0, 0, 0}},
        {"x turns first, then y",
         [](CFrame& f) {
             f.SetRotType(2);
             // About x, (0, 0, 1) becomes (0, -1, 0), which the turn about y leaves alone. The
             // other order would end at (6, 0, 0).
             f.SetRotation(kQuarter, kQuarter, 0);
         },
         {5, -1, 0, 0}},
        {"a quaternion keeps the translation",
         [](CFrame& f) {
             f.SetTransMatrix(Vector{std::sqrt(0.5f), 0, std::sqrt(0.5f), 0});
         },
         {6, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        CFrame frame;
        Matrix moved = kUnitMatrix;
        moved[3].x = 5;
        frame.SetTransMatrix(moved);
        c.setUp(frame);
        ExpectNear(PlaceOf(frame, {0, 0, 1, 0}), c.place);

        CFrame parent;
        parent.SetPosition(0, 100, 0);
        // The frame has already been asked for its place, so the new parent has to be noticed
        // afterwards.
        frame.SetParent(&parent);
        ExpectNear(PlaceOf(frame, {0, 0, 1, 0}), {c.place.x, c.place.y + 100, c.place.z, 0});
    }
}

TEST(Frame, FollowsWhateverMovesAboveIt) {
    // A sword's tip hangs from a sword that follows a hand.
    CFrame arm, hand, sword, tip;
    hand.SetParent(&arm);
    tip.SetParent(&sword);
    sword.SetReference(&hand);
    hand.SetPosition(1, 0, 0);
    tip.SetPosition(0, 0, 10);
    ExpectNear(PlaceOf(tip, {}), {1, 0, 10, 0});
    arm.SetPosition(0, 5, 0);
    ExpectNear(PlaceOf(hand, {}), {1, 5, 0, 0});
    ExpectNear(PlaceOf(tip, {}), {1, 5, 10, 0});
    ExpectNear(PlaceOf(sword, {}), {1, 5, 0, 0});
    arm.SetRotation(0, kQuarter, 0);
    // The arm turns what hangs from it: (1, 0, 10) becomes (10, 0, -1), and its own height of 5 is
    // added.
    ExpectNear(PlaceOf(tip, {}), {10, 5, -1, 0});
    sword.DeleteReference();
    arm.SetPosition(0, 50, 0);
    // Without the reference the sword keeps its last place and turn, and the arm no longer moves
    // it.
    ExpectNear(PlaceOf(tip, {}), {10, 5, -1, 0});
    sword.SetPosition(0, 7, 0);
    // Setting a position replaces the kept place, turn included: the tip is 10 along z again.
    ExpectNear(PlaceOf(tip, {}), {0, 7, 10, 0});
}

TEST(Frame, NamesCountUpToTheDoubleUnderscore) {
    const struct {
        // A single underscore is a letter like others, and a name that begins with the double one
        // counts as empty.
        const char *a, *b;
        int same;
    } cases[] = {{"body__Y", "body", 1}, {"a__b", "a__c", 1}, {"ab", "abc", 0}, {"a_b", "a_c", 0},
                 {"Arm", "arm", 0},      {"__Z", "", 1},      {"", "", 1}};
    for (const auto& c : cases) EXPECT_EQ(FrameNameComp(c.a, c.b), c.same) << c.a << " " << c.b;
}

TEST(Frame, GathersCollisionWhereItStands) {
    BufferAllClear();
    const CollisionNode floor{.name = "floor",
                              .positions = {{0, 0, 0, 1}, {0, 0, 8, 1}, {8, 0, 0, 1}, {8, 0, 8, 1}},
                              .attributes = {{.footSound = 3}},
                              .polygons = {{{0, 1, 2}, 0}, {{2, 1, 3}, 0}}};
    CollisionNode step = floor;
    step.name = "step";
    // The parent is given by its number in the list, so the step hangs from the floor and lies 4
    // above it.
    step.parent = 0;
    step.matrix[3].y = 4;
    CFrameVu1* ground = LoadCollisionFile(MakeCollisionFile({floor, step}));
    ground->SetPosition(100, 0, 0);
    ground->SetRotation(0, kQuarter, 0);  // now it reaches from x 100 to 108 and from z 0 to -8

    CCPoly polys[8];
    const CBoxVu0 near{{102, 9, -1, 1}, {101, -9, -2, 1}};
    // The box lies over the first triangle of each square, yet both are gathered: the extents of a
    // triangle are compared, not its surface.
    ASSERT_EQ(ground->PickUpNearPoly(polys, near), 4);
    EXPECT_EQ(polys[0].footSound, 3);
    EXPECT_GT(polys[0].normal.y, 0);
    // The turn takes z to x and x to -z, so the corner (0, 0, 8) lands at 100 + 8.
    ExpectNear(polys[0].vertex[1], {108, 0, 0, 0});
    ExpectNear(polys[2].vertex[2], {100, 4, -8, 0});
    EXPECT_EQ(ground->PickUpNearPoly(std::span(polys).first(3), near), 3);
    EXPECT_EQ(ground->PickUpNearPoly(polys, CBoxVu0{{102, 9, 2, 1}, {101, -9, 1, 1}}), 0);

    const struct {
        // Without kFrameOn the ground leaves out its own two triangles but still asks the step,
        // and kFrameNoChildren leaves out the step's two. kFrameSkipped leaves out both.
        int state, count;
    } cases[] = {{kFrameOn, 4}, {0, 2}, {kFrameNoChildren, 0}, {kFrameOn | kFrameNoChildren, 2}, {kFrameSkipped, 0}};
    for (const auto& c : cases) {
        ground->collisionState = c.state;
        EXPECT_EQ(ground->PickUpNearPoly(polys, near), c.count) << "state " << c.state;
    }
}

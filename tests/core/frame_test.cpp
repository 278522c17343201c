/*
 * Checks how a frame puts together its matrix, scale, angles and position, and how it follows the
 * frames it hangs from. The places are asked for in world space, so a change anywhere above has to
 * reach a frame whose place was already worked out. Frame names are compared at the end.
 */
#include "core/frame.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/vecmath.h"

static constexpr float kQuarter = kPi / 2;

static void ExpectNear(const Vector& a, const Vector& b) {
    // Leaves out the fourth component. The tolerance is needed because the sine and cosine of a
    // quarter turn aren't exact in floats.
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
        void (*setUp)(CFrame&);
        Vector place;
    } cases[] = {
        {"the matrix alone", [](CFrame&) {}, {5, 0, 1, 0}},
        {"position comes last", [](CFrame& f) { f.SetPosition(1, 2, 3); }, {6, 2, 4, 0}},
        {"scale alone isn't applied", [](CFrame& f) { f.SetScale(2, 2, 2); }, {5, 0, 1, 0}},
        {"scale comes first",
         [](CFrame& f) {
             // The scale takes effect only together with a position, even one of zero, as the case
             // before shows. The point doubles to z 2 before the matrix adds 5 to x.
             f.SetScale(2, 2, 2);
             f.SetPosition(0, 0, 0);
         },
         {5, 0, 2, 0}},
        {"angles turn the whole matrix", [](CFrame& f) { f.SetRotation(0, kQuarter, 0); }, {1, 0, -5, 0}},
        {"angles turn about the frame's origin",
         [](CFrame& f) {
             // With this type the point turns from z to x first and then moves by 5, giving 6.
             // Without it the moved point (5, 0, 1) turns as a whole, to (1, 0, -5).
             f.SetRotType(2);
             f.SetRotation(0, kQuarter, 0);
         },
         {6, 0, 0, 0}},
        {"x turns first, then y",
         [](CFrame& f) {
             // The turn about x takes the point to y -1, where the one about y can't move it. The
             // other order would end at (6, 0, 0).
             f.SetRotType(2);
             f.SetRotation(kQuarter, kQuarter, 0);
         },
         {5, -1, 0, 0}},
        {"a quaternion keeps the translation",
         [](CFrame& f) {
             // Turns z onto x. Had the quaternion replaced the whole matrix, the 5 would be lost
             // and x would be 1.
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
        frame.SetParent(&parent);
        // The place has just been worked out without a parent, so it is marked as out of date.
        frame.worldValid = 0;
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
    // Only the top frame moves here, yet hand, sword and tip must all notice.
    arm.SetPosition(0, 5, 0);
    ExpectNear(PlaceOf(hand, {}), {1, 5, 0, 0});
    ExpectNear(PlaceOf(tip, {}), {1, 5, 10, 0});
    ExpectNear(PlaceOf(sword, {}), {1, 5, 0, 0});
    arm.SetRotation(0, kQuarter, 0);
    // The tip's (1, 0, 10) turns to (10, 0, -1), and the arm's height of 5 is added after that.
    ExpectNear(PlaceOf(tip, {}), {10, 5, -1, 0});
}

TEST(Frame, NamesCountUpToTheDoubleUnderscore) {
    const struct {
        const char *a, *b;
        int same;
    } cases[] = {{"body__Y", "body", 1}, {"a__b", "a__c", 1}, {"ab", "abc", 0}, {"a_b", "a_c", 0},
                 {"Arm", "arm", 0},      {"__Z", "", 1},      {"", "", 1}};
    // The result is 1 for equal names, the reverse of strcmp. Capitals and single underscores
    // count.
    for (const auto& c : cases) EXPECT_EQ(FrameNameComp(c.a, c.b), c.same) << c.a << " " << c.b;
}

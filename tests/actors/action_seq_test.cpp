/*
 * Tests the queue of commands that moves, turns and animates a character over a number of frames.
 * Each test queues commands on a fresh Fixture, plays some frames, and compares the character or
 * the pool of records with what should have come of it. The character itself is never stepped
 * here, so position, heading and motion fields show the queue's work alone.
 */
#include "actors/action_seq.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>

#include "actors/character.h"
#include "graphics/vecmath.h"

namespace {

// Ties one queue to one character and a pool of 12 records, small enough for a test to fill.
struct Fixture {
    Fixture() {
        seq.Initialize(pool);
        seq.SyncChara(&chara);
    }
    void Play(int frames) {
        for (int i = 0; i < frames; i++) seq.Play();
    }
    size_t Queued() const {
        // Type 0 marks a free record, so this counts the commands that still hold one.
        return static_cast<size_t>(std::ranges::count_if(pool, [](const ACT_SEQ& record) { return record.type != 0; }));
    }
    std::array<ACT_SEQ, 12> pool{};
    CCharacter chara;
    CActionSeq seq;
};

constexpr Vector kFour{4, 0, 0, 1};
using Seq = CActionSeq;

}  // namespace

// Where the character is after a number of frames.
TEST(ActionSeq, MovesAndTurnsInTime) {
    // The second argument of MoveSeq is a number of frames if whole and a speed if a float. At
    // speed 1.5 a way of 4 takes 2.67 frames, rounded up to 3, so two of them reach 8/3. A turn to
    // 1 at 0.5 takes two frames; the wait lets the move start in the fourth, not the third.
    const struct {
        const char* what;
        std::function<void(Seq&)> queue;
        int frames;
        float x, heading;
    } cases[] = {
        {"half of a move", [](Seq& s) { s.MoveSeq(kFour, 4); }, 2, 2, 0},
        {"the next command waits for the frame after",
         [](Seq& s) {
             s.MoveSeq(kFour, 4), s.SetPos({9, 0, 0, 1});
         },
         4, 4, 0},
        {"and comes then",
         [](Seq& s) {
             s.MoveSeq(kFour, 4), s.SetPos({9, 0, 0, 1}), s.MoveSeq(1);
         },
         5, 9, 0},
        {"a place, and the first step from there",
         [](Seq& s) {
             // SetPos takes no frame of its own: the move from 2 to 4 in two frames starts at once
             // and is at 3 after the first.
             s.SetPos({2, 0, 0, 1}), s.MoveSeq(kFour, 2);
         },
         1, 3, 0},
        {"by speed: whole frames", [](Seq& s) { s.MoveSeq(kFour, 1.5f); }, 2, 8 / 3.0f, 0},
        {"no speed: at once", [](Seq& s) { s.MoveSeq(kFour, 0.0f); }, 1, 4, 0},
        {"a turn step by step", [](Seq& s) { s.RotAngleSeq(1, 0.1f), s.MoveSeq(20); }, 3, 0, 0.3f},
        {"onto its heading", [](Seq& s) { s.RotAngleSeq(1, 0.3f), s.MoveSeq(20); }, 4, 0, 1},
        {"the short way round",
         [](Seq& s) {
             // From 3 to -3 the short way leads up through pi, about 0.28 instead of 6 back. Two
             // steps of 0.1 make 3.2, which is wrapped to 3.2 - 2 pi.
             s.SetRot({0, 3, 0, 0}), s.RotAngleSeq(-3, 0.1f), s.MoveSeq(9);
         },
         2, 0, 3.2f - 2 * kPi},
        {"toward a point",
         [](Seq& s) {
             // Speed 9 is more than the whole turn, so one frame is enough to face along negative
             // x.
             s.RotRefSeq({-5, 0, 0, 1}, 9), s.MoveSeq(9);
         },
         1, 0, -kPi / 2},
        {"the way it goes", [](Seq& s) { s.RotMoveSeq(9), s.MoveSeq(kFour, 4); }, 1, 1, kPi / 2},
        {"after a delay", [](Seq& s) { s.SetDelayRot(2), s.RotAngleSeq(1, 9), s.MoveSeq(9); }, 2, 0, 0},
        {"a turn that is waited for", [](Seq& s) { s.RotAngleSeq(1, 0.5f), s.WaitRotSeq(), s.MoveSeq(kFour, 1); }, 3, 0,
         1},
        {"and what follows it", [](Seq& s) { s.RotAngleSeq(1, 0.5f), s.WaitRotSeq(), s.MoveSeq(kFour, 1); }, 4, 4, 1},
        {"no turn to wait for", [](Seq& s) { s.WaitRotSeq(), s.MoveSeq(kFour, 1); }, 2, 4, 0},
        {"a turn at speed 0", [](Seq& s) { s.RotAngleSeq(1, 0), s.WaitRotSeq(), s.MoveSeq(kFour, 1); }, 2, 4, 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        Fixture f;
        test.queue(f.seq);
        f.Play(test.frames);
        EXPECT_NEAR(f.chara.GetPosition().x, test.x, 1e-5f);
        EXPECT_NEAR(f.chara.GetRotation().y, test.heading, 1e-5f);
    }
}

// Motions wait in a line of their own, and each trigger starts the next of them. The move between
// the triggers holds the second one back for ten frames.
TEST(ActionSeq, TriggersStartMotions) {
    Fixture f;
    f.seq.MotionSeq(3, Seq::kPlay, -1, 0);
    f.seq.MotionSeq(4, Seq::kStop, 0.5f, kMotionRestart);
    f.seq.MotionTrg(0);
    f.seq.MoveSeq(10);
    f.seq.MotionTrg(0);
    // The first trigger takes no time, so the move fills frames 1 to 10 and motion 4 starts in
    // frame 11.
    f.Play(10);
    EXPECT_EQ(f.chara.motionNo, 3);
    EXPECT_EQ(f.chara.motionFlags, 0);
    f.Play(1);
    EXPECT_EQ(f.chara.motionNo, 4);
    // kStop becomes the hold flag, and the restart asked for is added to it.
    EXPECT_EQ(f.chara.motionFlags, kMotionHold | kMotionRestart);
    EXPECT_EQ(f.chara.motionSpeed, 0.5f);
    f.Play(1);
    EXPECT_EQ(f.chara.motionFlags, kMotionHold) << "restarts only once";
    EXPECT_EQ(f.seq.CheckEnd(), 1) << "a motion that holds is nothing to wait for";
}

TEST(ActionSeq, CommandsGoBackToThePool) {
    Fixture f;
    // Playing an empty queue must leave the pool untouched.
    f.Play(1);
    EXPECT_EQ(f.Queued(), 0u);
    // Twenty are asked for and 12 fit. Each lasts one frame, even when the character already
    // stands at its goal, so five frames leave 7.
    for (int i = 0; i < 20; i++) f.seq.MoveSeq(kFour, 1);
    EXPECT_EQ(f.Queued(), f.pool.size()) << "what doesn't fit is dropped";
    f.Play(5);
    EXPECT_EQ(f.Queued(), f.pool.size() - 5);
    f.seq.ClearSeq();
    EXPECT_EQ(f.Queued(), 0u);
}

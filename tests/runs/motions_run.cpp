// How people and monsters move: whoever stands on the ground with a foot doesn't slide there, and where one motion
// follows another at once, nothing jumps.

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/hero.h"

namespace {

constexpr const char* kTownHero = "chara/c01d.chr";
constexpr const char* kPell = "dun/mainchara/c01d.chr";

constexpr const char* kLimbs[] = {"head", "hand_r", "hand_l", "foot_r", "foot_l"};

class Mover {
public:
    explicit Mover(const char* pack) { chara.LoadPackData2(ReadPack(pack), "info.cfg", VisualData, 1, &MotionData, 0); }

    // From its first frame; a speed below 0 is the clip's own.
    void Begin(int clip, float speed = -1) {
        chara.motionNo = clip;
        chara.motionSpeed = speed;
        chara.motionFlags = kMotionRestart;
        chara.Step();
    }
    void Play(int steps) {
        for (; steps > 0; steps--) chara.Step();
    }
    int Steps(int clip, float speed = -1) {
        const MOTION_INFO& motion = *chara.GetMotionInfo(clip);
        return static_cast<int>(static_cast<float>(motion.last - motion.first) / (speed > 0 ? speed : motion.speed));
    }
    // The corners of all its solid parts.
    std::vector<Vector> Corners() {
        std::vector<Vector> corners;
        Collect(chara.model->child, corners);
        return corners;
    }
    std::vector<Vector> Limbs() {
        std::vector<Vector> limbs;
        for (const char* name : kLimbs) {
            chara.model->SearchFrame(name)->GetWorldPosition(limbs.emplace_back(), {0, 0, 0, 1});
        }
        return limbs;
    }

    CCharacter chara;

private:
    static void Collect(CFrame* frame, std::vector<Vector>& corners) {
        for (; frame; frame = frame->brother) {
            for (int i = 0; i < 8 && static_cast<CFrameVu1*>(frame)->visual; i++) {
                frame->GetWorldPosition(corners.emplace_back(), BoxCorner(frame->box, i));
            }
            Collect(frame->child, corners);
        }
    }

    Garden garden;
};

struct Gait {
    const char* name;
    const char* pack;
    int clip;
    float speed;  // of the motion
    float x, z;   // where it goes in a step
};
void PrintTo(const Gait& gait, std::ostream* out) { *out << gait.name; }

class Gaits : public testing::TestWithParam<Gait> {};

TEST_P(Gaits, KeepPaceWithTheGround) {
    static constexpr float kOnGround = 0.2f, kMost = 0.3f;
    const Gait& gait = GetParam();
    Mover mover(gait.pack);
    mover.Begin(gait.clip, gait.speed);
    mover.Play(1);
    std::vector<Vector> before = mover.Corners();
    float slid = 0;
    int touches = 0;
    for (int steps = mover.Steps(gait.clip, gait.speed); steps > 0; steps--) {
        mover.Play(1);
        const std::vector<Vector> now = mover.Corners();
        for (size_t i = 0; i < now.size(); i++) {
            if (now[i].y > kOnGround || before[i].y > kOnGround) continue;
            slid += std::hypot(now[i].x - before[i].x + gait.x, now[i].z - before[i].z + gait.z);
            touches++;
        }
        before = now;
    }
    ASSERT_GT(touches, 0);
    const float share = slid / static_cast<float>(touches) / std::hypot(gait.x, gait.z);
    std::printf("%s: slides %.0f%% of the way\n", gait.name, share * 100);
    EXPECT_LT(share, kMost);
}

constexpr Gait kGaits[] = {
    {"Running", kTownHero, 1, -1, 0, 1.6f},
    {"Walking", kTownHero, 2, 0.56f, 0, 0.8f},
    {"WalkingInScenes", kTownHero, 2, 0.3f, 0, 0.42f},
    {"OnGuardForward", kPell, 19, -1, 0, 1.12f},
    {"OnGuardBack", kPell, 20, -1, 0, -1.12f},
    {"OnGuardLeft", kPell, 21, -1, 1.12f, 0},
    {"OnGuardRight", kPell, 22, -1, -1.12f, 0},
    {"Baker", "gedit/e01/chara/p04a.chr", 1, -1, 0, 0.42f},
    {"Child", "gedit/e01/chara/p47a.chr", 1, -1, 0, 0.38f},
    {"Pail", "dun/monstor/e03a.chr", 1, -1, 0, 0.55f},
    {"Umbrella", "dun/monstor/e05a.chr", 1, -1, 0, 0.7f},
    {"Chair", "dun/monstor/e06a.chr", 1, -1, 0, 0.7f},
    {"ChairInARun", "dun/monstor/e06a.chr", 1, 1.4f, 0, 1.5f},
    {"Hatbox", "dun/monstor/e35a.chr", 1, -1, 0, 0.8f},
};
INSTANTIATE_TEST_SUITE_P(Motions, Gaits, testing::ValuesIn(kGaits), testing::PrintToStringParamName());

// Attacks begin without a blend.
TEST(Motions, GoOnWhereTheLastOneEnds) {
    static constexpr float kMost = 1.5f;
    static const struct {
        const char* pack;
        std::vector<int> clips;
    } kRows[] = {
        {kPell, {18, 36, 37, 38, 39, 40}},  // five cuts
        {kPell, {13, 15, 16, 3, 25, 17}},   // the leap
        {kPell, {7, 11, 10}},               // thrown down, lying, getting up
        {"dun/mainchara/c05a.chr", {18, 36, 13, 14, 15}},
        {"dun/mainchara/c10b.chr", {18, 37, 38, 39}},
    };
    for (const auto& row : kRows) {
        Mover mover(row.pack);
        for (size_t i = 1; i < row.clips.size(); i++) {
            mover.Begin(row.clips[i - 1]);
            mover.chara.motionFlags = kMotionHold;
            mover.Play(mover.Steps(row.clips[i - 1]) + 2);
            const std::vector<Vector> end = mover.Limbs();
            mover.Begin(row.clips[i]);
            const std::vector<Vector> begin = mover.Limbs();
            for (size_t limb = 0; limb < end.size(); limb++) {
                EXPECT_LT(DistVector(end[limb], begin[limb]), kMost)
                    << row.pack << ": " << kLimbs[limb] << " jumps from " << row.clips[i - 1] << " to " << row.clips[i];
            }
        }
    }
}

}  // namespace

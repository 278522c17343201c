// How people and monsters move: what stands on the ground doesn't slide there, and where one motion follows another at
// once, nothing jumps.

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
    void PlayToEnd() {
        chara.motionFlags = kMotionHold;
        for (int steps = Steps() + 2; steps > 0; steps--) chara.Step();
    }
    int Steps() {
        const MOTION_INFO& clip = *chara.GetMotionInfo(chara.motionNo);
        const float speed = chara.motionSpeed > 0 ? chara.motionSpeed : clip.speed;
        return static_cast<int>(static_cast<float>(clip.last - clip.first) / speed);
    }
    // The corners of the boxes round all that is seen of it.
    std::vector<Vector> Corners() const {
        std::vector<Vector> corners;
        Collect(chara.model->child, corners);
        return corners;
    }
    std::vector<Vector> Limbs() const {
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

}  // namespace

// Drums roll and doorsteps tumble: there, boxes say nothing.
TEST(Motions, KeepPaceWithTheGround) {
    static constexpr float kOnGround = 0.2f;
    // Of the way. Soles roll, and boxes are wider than they are: who stands firmly has up to 0.3, who slides has 1.
    static constexpr float kMost = 0.4f;
    // As code and scripts move them: x and z in a step, at a speed of the motion.
    static constexpr struct {
        const char* name;
        const char* pack;
        int clip;
        float speed;
        float x, z;
    } kRows[] = {
        {"running", kTownHero, 1, -1, 0, 1.6f},
        {"walking", kTownHero, 2, 0.56f, 0, 0.8f},
        {"on guard, forward", kPell, 19, -1, 0, 1.12f},
        {"on guard, back", kPell, 20, -1, 0, -1.12f},
        {"on guard, left", kPell, 21, -1, 1.12f, 0},
        {"on guard, right", kPell, 22, -1, -1.12f, 0},
        {"baker", "gedit/e01/chara/p04a.chr", 1, -1, 0, 0.42f},
        {"child", "gedit/e01/chara/p47a.chr", 1, -1, 0, 0.38f},
        {"pail", "dun/monstor/e03a.chr", 1, -1, 0, 0.55f},
        {"umbrella", "dun/monstor/e05a.chr", 1, -1, 0, 0.7f},
        {"chair", "dun/monstor/e06a.chr", 1, -1, 0, 0.7f},
        {"chair in a run", "dun/monstor/e06a.chr", 1, 1.4f, 0, 1.5f},
        {"clock", "dun/monstor/e07a.chr", 1, -1, 0, 0.45f},
        {"mirror", "dun/monstor/e09a.chr", 1, -1, 0, 0.7f},
        {"kettle", "dun/monstor/e10a.chr", 1, -1, 0, 0.65f},
        {"kettle in a run", "dun/monstor/e10a.chr", 1, 1.75f, 0, 1.15f},
        {"cupboard", "dun/monstor/e34a.chr", 1, -1, 0, 0.5f},
        {"hatbox", "dun/monstor/e35a.chr", 1, -1, 0, 0.8f},
        {"candle", "dun/monstor/e80a.chr", 1, 1.4f, 0, 1.05f},
    };
    for (const auto& row : kRows) {
        Mover mover(row.pack);
        mover.Begin(row.clip, row.speed);
        mover.chara.Step();
        std::vector<Vector> before = mover.Corners();
        float slid = 0;
        int touches = 0;
        for (int steps = mover.Steps(); steps > 0; steps--) {
            mover.chara.Step();
            const std::vector<Vector> now = mover.Corners();
            for (size_t i = 0; i < now.size(); i++) {
                if (now[i].y > kOnGround || before[i].y > kOnGround) continue;
                slid += std::hypot(now[i].x - before[i].x + row.x, now[i].z - before[i].z + row.z);
                touches++;
            }
            before = now;
        }
        const float way = static_cast<float>(touches) * std::hypot(row.x, row.z);
        EXPECT_LT(slid, way * kMost) << row.name;
    }
}

// Attacks begin without a blend.
TEST(Motions, GoOnWhereTheLastOneEnds) {
    static constexpr float kMost = 1.5f;  // of people 17 high
    static const struct {
        const char* pack;
        std::vector<int> clips;
    } kRows[] = {
        {kPell, {18, 36, 37, 38, 39, 40}},  // five cuts
        {kPell, {13, 15, 16, 3, 25, 17}},   // the leap
        {kPell, {7, 11, 10}},               // thrown down, lying, getting up
        {"dun/mainchara/c04b.chr", {18, 36, 13, 14, 15}},
        {"dun/mainchara/c05a.chr", {18, 36, 13, 14, 15}},
        {"dun/mainchara/c06b.chr", {18, 36}},
        {"dun/mainchara/c06b.chr", {13, 14}},
        {"dun/mainchara/c18a.chr", {18, 36, 13, 14, 15}},
        {"dun/mainchara/c10b.chr", {18, 37, 38, 39}},
        {"dun/mainchara/c10b.chr", {37, 13, 14, 15}},
    };
    for (const auto& row : kRows) {
        Mover mover(row.pack);
        for (size_t i = 1; i < row.clips.size(); i++) {
            mover.Begin(row.clips[i - 1]);
            mover.PlayToEnd();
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

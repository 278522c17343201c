/*
 * Tests characters with models loaded from packs: their motions, feet, lights, pictures, cloth and
 * copies, and what they make of broken files. A test usually loads a model through the Hero
 * helper, sets motion fields or queues commands, steps the character, and reads back the motion
 * time or the place of a named frame. Tests for loading build a pack with PackWith, which changes
 * the description and keeps the hero's files. The tests with an action queue play it before they
 * step the character, so that a motion it starts moves in that same frame.
 */
#include "actors/character.h"

#include <gtest/gtest.h>

#include <array>

#include "actors/action_seq.h"
#include "actors/npc.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "disc/pack_writer.h"
#include "disc/source.h"
#include "support/hero.h"

namespace {

// The hero's pack with another info.cfg.
ByteVector PackWith(const std::string& info) {
    // The description is the one file replaced; the others are copied out of the hero's pack under
    // their own names, so a test can refer to them or leave them out.
    std::vector<NamedFile> files = {{"info.cfg", TextBytes(info)}};
    const Bytes pack = ReadPack("chara/c01d.chr");
    for (const char* name : {"hero.mds", "hero_s.mds", "hero.mot", "hero.bbp", "hero.wgt", "cape.txt", "hero.img"}) {
        const Bytes file = GetPackFile(pack, name);
        files.push_back({name, {file.begin(), file.end()}});
    }
    return MakePack(files);
}

// Motion 0 runs from frame 0 to 96 at speed 0.5, and motion 1 from 100 to 124 at 0.95. Cases below
// append lines to this.
constexpr char kHero[] =
    "MODEL \"hero.mds\"\nMOTION 0 \"hero.mot\" \"hero.bbp\" \"hero.wgt\"\nKEY_START 0\n"
    "KEY 0 96 0.5\nKEY 100 124 0.95\nMOTION_END\n";

}  // namespace

class Characters : public testing::Test {
protected:
    // Declared first, so it is set up before the characters and outlives them.
    Garden garden;
    CMainChara chara;
    CNPCharacter other;
};

// Moves each walker at the pace meant for its motion and checks that a foot on the ground stays
// where it is. A motion that doesn't match its pace would show as sliding.
TEST_F(Characters, WalkOnTheirFeet) {
    Hero hero(chara);
    Hero keeper(other, "chara/keeper.chr", 2);
    other.active = other.shown = 1;
    const struct {
        Hero& who;
        int motion;
        float pace;
    } cases[] = {{hero, 1, 1.6f}, {hero, 2, 0.8f}, {keeper, 1, 0.35f}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.pace);
        CCharacter& walker = test.who.chara;
        walker.motionNo = test.motion;
        Vector feet[2]{};
        int onGround = 0;
        for (int i = 0; i < 120; i++) {
            const Vector place = walker.GetPosition();
            walker.SetPosition(place.x, place.y, place.z + test.pace);
            walker.Step();
            for (const int side : {0, 1}) {
                const Vector before = feet[side];
                walker.model->SearchFrame(side ? "foot_l" : "foot_r")->GetWorldPosition(feet[side], {});
                const float height = feet[side].y - place.y;
                EXPECT_GT(height, 1.1f) << "an ankle is 1.3 above the sole";
                // The first 20 frames are left for the motion to settle, and `before` has no real
                // place in the very first. After that a foot counts if it was down both before and
                // after the step.
                if (i < 20 || height > 1.35f || before.y - place.y > 1.35f) continue;
                // The allowance grows with the pace: 0.05 + 0.24 = 0.29 at 1.6, and about 0.10 at
                // 0.35.
                EXPECT_NEAR(feet[side].z, before.z, 0.05f + 0.15f * test.pace) << "it slides";
                onGround++;
            }
        }
        // Without this, feet that never came down would pass, as nothing would have been compared.
        EXPECT_GT(onGround, 10);
    }
}

TEST_F(Characters, CopiesMoveByThemselves) {
    Hero hero(chara);
    CMainChara copy = chara;
    // Gives the copy models of its own. If the two still shared one, stepping the copy would bend
    // the original's leg and move its place.
    copy.CopyModels(VisualData);
    copy.SetPosition(40, 0, 0);
    copy.motionNo = 1;
    for (int i = 0; i < 30; i++) hero.Step(0);
    // Taken after the original has stepped and before the copy does, so any later change could
    // come only from the copy.
    const Matrix still = chara.model->SearchFrame("leg_r")->transMatrix;
    const float time = chara.GetNowTime();
    for (int i = 0; i < 30; i++) copy.Step(), copy.ShadowStep(), copy.ClothStep(0);
    EXPECT_EQ(chara.GetNowTime(), time);
    EXPECT_EQ(chara.model->SearchFrame("leg_r")->transMatrix, still);
    EXPECT_NE(copy.model->SearchFrame("leg_r")->transMatrix, still);
    // The copy plays motion 1, whose frames begin at 100, which shows that it did move on.
    EXPECT_GT(copy.GetNowTime(), 100);
    EXPECT_EQ(chara.model->position.x, 0);
    EXPECT_EQ(copy.model->position.x, 40);
}

TEST_F(Characters, PlayMotionsAsAsked) {
    Hero hero(chara);
    // Sets the three fields a caller may set, steps, and returns the motion time reached.
    const auto play = [&](int motion, int flags, float speed, int steps) {
        chara.motionNo = motion;
        chara.motionFlags = flags;
        chara.motionSpeed = speed;
        for (int i = 0; i < steps; i++) chara.Step();
        return chara.GetNowTime();
    };
    // Ten steps at speed 2 make 20 frames. The asked speed rules here, yet the motion's own, 0.5,
    // stays as it was.
    EXPECT_EQ(play(0, kMotionRestart, 2, 10), 20);
    EXPECT_EQ(chara.GetMotionInfo(0)->speed, 0.5f);
    // Speed -1 means the motion's own, but a frozen motion stays at 20 whatever its speed.
    EXPECT_EQ(play(0, kMotionFreeze, -1, 10), 20);
    play(9, kMotionRestart, -1, 1);
    EXPECT_EQ(chara.motionStatus, kMotionStarted);
    // 100 steps of 3 would go far past the end, so the time must stop near 214 instead of going
    // round.
    EXPECT_NEAR(play(9, kMotionHold, 3, 100), 214, 3) << "held at its end";
    EXPECT_EQ(chara.motionStatus, kMotionEnds);
    // Motion -1 stands for none. A number without a motion, such as 200, gives time 0 in the same
    // way.
    EXPECT_EQ(play(-1, 0, -1, 1), 0);
    EXPECT_EQ(chara.motionStatus, kMotionNone);
    EXPECT_EQ(play(200, 0, -1, 1), 0);
}

TEST_F(Characters, FeetAreHeardWhereTheyTouchTheGround) {
    Hero hero(chara);
    chara.motionNo = 1;
    chara.motionFlags = kMotionRestart;
    std::vector<int> marks;
    for (int i = 0; i < 60; i++) {
        const float before = chara.GetNowTime();
        // footWait goes up only when a step sounds, so a rise across Step() marks one.
        const int wait = chara.footWait;
        chara.Step();
        // Rounding up gives the first whole frame at or after the start of the step: 100.95
        // becomes 101.
        if (chara.footWait > wait) marks.push_back(ToInt(std::ceil(before)));
    }
    // 60 steps of 0.95 cover 57 frames, a little over two rounds of 24, so the first foot is heard
    // three times and the second twice. WalkMode looks for the same two frames.
    EXPECT_EQ(marks, (std::vector{101, 113, 101, 113, 101}));
    chara.FootSoundEnable(0);
    for (int i = 0; i < 60; i++) chara.Step();
    // With the sound off, the wait runs down to 0 and isn't set again.
    EXPECT_EQ(chara.footWait, 0);
}

TEST_F(Characters, ShineInTheirOwnLight) {
    // Two lights are accepted and the next call returns 0. Loading a model makes room again.
    for (int i = 0; i < 2; i++) EXPECT_EQ(chara.SetPointLight({0, 0, 40, 1}, 10, 70, {128, 128, 128, 128}), 1);
    EXPECT_EQ(chara.SetPointLight({}, 10, 70, {}), 0);
    Hero hero(chara);  // a new model starts afresh
    EXPECT_EQ(chara.SetPointLight({0, 0, 40, 1}, 10, 70, {128, 128, 128, 128}), 1);
    chara.dimmed = 1;
    chara.tintIndex = 1;
    chara.tints[1] = {25, 0, 4, 0};
    // Four steps are enough for the brightness and the tint to arrive at their final values.
    for (int i = 0; i < 4; i++) chara.Step();
    EXPECT_EQ(chara.brightness, 0.7f);
    EXPECT_EQ(chara.tint, Vector(25, 0, 4, 0));
}

// In an event: land once, then stand.
TEST_F(Characters, GoOnToTheNextMotionOfAnEvent) {
    Hero hero(chara);
    for (const float speed : {-1.0f, 0.3f, 3.0f}) {
        SCOPED_TRACE(speed);
        std::array<ACT_SEQ, 8> pool;
        CActionSeq seq;
        seq.Initialize(pool);
        seq.SyncChara(&chara);
        // kNext lets motion 9 run out and go on to motion 0 without a second trigger.
        seq.MotionSeq(9, CActionSeq::kNext, speed, kMotionRestart);
        seq.MotionSeq(0, CActionSeq::kPlay, -1, 0);
        seq.MotionTrg(0);
        int frames = 0;
        // The limit turns a sequence that never ends into a failed check instead of an endless
        // loop.
        for (; !seq.CheckEnd() && frames < 200; frames++) {
            seq.Play();
            chara.Step();
        }
        EXPECT_EQ(chara.motionNo, 0);
        // Motion 9 has 24 frames and a speed of its own, 0.9, used for -1. That makes about 27
        // frames, 80 at speed 0.3 and 8 at speed 3.
        EXPECT_NEAR(static_cast<float>(frames), 24 / (speed > 0 ? speed : 0.9f), 4);
    }
}

// Two motions of the same frames: the second one begins where the first one ends, and doesn't end with it.
TEST_F(Characters, BeginMotionsThatShareTheirFrames) {
    Hero hero(chara);
    std::array<ACT_SEQ, 4> pool;
    CActionSeq seq;
    seq.Initialize(pool);
    seq.SyncChara(&chara);
    // Holds the first motion at its last frame, so the queue starts from a status that already
    // says the end is reached.
    chara.motionFlags = kMotionHold;
    while (chara.motionStatus != kMotionEnds) chara.Step();
    seq.MotionSeq(7, CActionSeq::kNext, 1, 0);
    seq.MotionTrg(0);
    int frames = 0;
    for (; !seq.CheckEnd() && frames < 200; frames++) {
        seq.Play();
        chara.Step();
        // The old end must not be taken for the end of the new motion, or kNext would finish at
        // once.
        EXPECT_TRUE(frames > 90 || chara.motionStatus != kMotionEnds) << "frame " << frames;
    }
    // 96 frames at speed 1, with 10 more allowed for the change from one motion to the other.
    EXPECT_NEAR(frames, 10 + 96, 4);
}

// Whatever happens to them, for a while.
TEST_F(Characters, StayWhole) {
    // A long run with random leaps, flags, goals and frame lengths. It looks for a body that comes
    // apart, and for drawing that fails, not for exact values.
    Hero hero(chara);
    Hero keeper(other, "chara/keeper.chr", 2);
    other.active = other.shown = 1;
    CWind wind;
    wind.SetDir({1, 0, 0, 0});
    wind.SetVelocity(1);
    chara.wind = &wind;
    for (int frame = 0; frame < 1000; frame++) {
        // Leaps of up to 200 units, which the cloth and the limbs have to follow.
        if (frame % 50 == 0) chara.SetPosition(static_cast<float>(RandomBelow(3)) * 100, 0, 0);
        if (frame % 7 == 0) chara.motionFlags = RandomBelow(8);
        // A new goal is given once the last one is reached, so the keeper keeps walking to and
        // fro.
        if (!other.CheckSeq()) other.SetSeq({static_cast<float>(RandomBelow(2)) * 3, 0, 0, 1}, 0.35f);
        wind.Step();
        hero.Step(static_cast<float>(RandomBelow(3)) / 2);
        keeper.chara.Step();
        // Checked in the last of each hundred frames, 49 after the latest leap, so the body has
        // had time to catch up.
        if (frame % 100 != 99) continue;
        for (const CCharacter* who : {&hero.chara, &keeper.chara}) {
            for (const char* part : {"head", "hand_l", "foot_r"}) {
                Vector place;
                who->model->SearchFrame(part)->GetWorldPosition(place, {});
                // Head, hand and foot must be within 22 of the character's place; a limb left
                // behind by a leap would be far outside.
                EXPECT_LT(DistVector(place, who->GetPosition()), 22) << part;
            }
        }
        MGBeginFrame();
        hero.Draw();
        MGEndFrame();
    }
}

// Motions added by a second file, and taken away again.
TEST_F(Characters, LearnMoreMotions) {
    Hero hero(chara);
    // Set 1 starts at number 20, so its two motions become 20 and 21.
    const ByteVector more = PackWith(
        "MOTION 1 \"hero.mot\" \"\" \"\"\nKEY_START 20\nKEY 160 180 0.5\nKEY 190 214 0.5\nFOOT 190 191\nMOTION_END\n");
    // Loading the same set three times must replace it, not add to it: 21 is there and 22 is not.
    for (int i = 0; i < 3; i++) {
        ByteVector pack = more;
        chara.LoadPackData(pack, "info.cfg", VisualData, VisualData);
    }
    ASSERT_NE(chara.GetMotionInfo(21), nullptr);
    EXPECT_EQ(chara.GetMotionInfo(21)->first, 190);
    EXPECT_EQ(chara.GetMotionInfo(22), nullptr);
    EXPECT_EQ(chara.GetMotionInfo(0)->last, 96);

    // Whatever comes next, and however soon, the body goes there from where it is.
    Vector before, after;
    CFrame& foot = *chara.model->SearchFrame("foot_l");
    for (int step = 0; step < 600; step++) {
        constexpr int kMotions[] = {0, 1, 2, 20, 21};
        // The motion may change every seven steps, in the middle of whatever is playing.
        if (step % 7 == 0) chara.motionNo = kMotions[RandomBelow(std::size(kMotions))];
        foot.GetWorldPosition(before, {});
        chara.Step();
        foot.GetWorldPosition(after, {});
        // A body put straight into the new pose would throw the foot further than this in a single
        // step.
        ASSERT_LT(DistVector(before, after), 2) << "step " << step << ", motion " << chara.motionNo;
    }

    // Takes away the added set and leaves the hero's own motions in place.
    chara.DeleteExtendMotion();
    EXPECT_EQ(chara.GetMotionInfo(21), nullptr);
    EXPECT_EQ(chara.GetMotionInfo(0)->last, 96);
}

TEST_F(Characters, ChangeTheirPictures) {
    Hero hero(chara);
    const Bytes keeper = GetPackFile(ReadPack("chara/keeper.chr"), "keeper.img");
    // The keeper's pictures stand in for an addition to the hero's, since their names tell the two
    // apart.
    ByteVector pack = MakePack(
        {{"more.cfg", TextBytes("IMG 1 \"more.img\"\nIMG_END\n")}, {"more.img", {keeper.begin(), keeper.end()}}});
    chara.LoadPackData2(pack, "more.cfg", VisualData, hero.textureBlock, &MotionData, 0);
    EXPECT_NE(TexManager.GetTexture("hero_skin", hero.textureBlock), nullptr);
    EXPECT_NE(TexManager.GetTexture("keeper_skin", hero.textureBlock), nullptr);
    // Only the added pictures go, though both lots were loaded into the same block.
    chara.DeleteExtendTexture(hero.textureBlock);
    EXPECT_NE(TexManager.GetTexture("hero_skin", hero.textureBlock), nullptr);
    EXPECT_EQ(TexManager.GetTexture("keeper_skin", hero.textureBlock), nullptr);

    // Another model's pictures move by its own steps alone: the hero has six.
    std::array<CTexAnimeData, 8> steps;
    chara.InitializeTexAnime(steps);
    for (int i = 0; i < 3; i++) {
        chara.LoadPackData2(ReadPack("chara/c01d.chr"), "info.cfg", VisualData, hero.textureBlock, &MotionData, 0);
        // Of eight places six are used after each load, leaving two. If a reload kept the old
        // steps, the second round would find none free.
        EXPECT_EQ(std::ranges::count(steps, CTexAnimeData::kFree, &CTexAnimeData::kind), 2);
    }
}

// Two lists of eight names: meshes that change, and those of them that change in every frame.
TEST_F(Characters, BendAllMeshesOfTheirLists) {
    std::string info;
    // The mesh that is checked comes last, so a list that held fewer than eight names would lose
    // it.
    for (const char* mesh : {"a", "b", "c", "d", "e", "f", "g", "tunic"}) {
        for (const char* list : {"ALLOC_MDT", "ALLOC_DBUFF"}) info += std::string(list) + " \"" + mesh + "\"\n";
    }
    // The lists are put before the model's line, so they are known when the model is read.
    ByteVector pack = PackWith(info + "MODEL \"hero.mds\"\n");
    chara.LoadPackData(pack, "info.cfg", VisualData, VisualData);
    const auto* tunic = static_cast<CFrameVu1*>(chara.model->SearchFrame("tunic"));
    EXPECT_NE(tunic->visual->GetMDTDataAddress(), nullptr);
}

// Whatever is missing or wrong, the game goes on and draws what there is.
TEST_F(Characters, LiveWithDamagedPacks) {
    // `message` is the whole expected output, so an empty one means that the fault is passed over
    // in silence. In the last case info.cfg is made from empty text and is reported as not found.
    const struct {
        const char* what;
        std::string info;
        const char* message;
        bool hasModel, hasMotion;
    } cases[] = {
        {"no model", "MODEL \"nobody.mds\"\nMOTION 0 \"hero.mot\" \"hero.bbp\" \"hero.wgt\"\nKEY 0 9 1.0\nMOTION_END\n",
         "not found nobody.mds\n", false, true},
        {"no motions", "MODEL \"hero.mds\"\nMOTION 0 \"a.mot\" \"a.bbp\" \"a.wgt\"\nKEY 0 9 1.0\nMOTION_END\n", "",
         true, true},
        {"a motion without clips", "MODEL \"hero.mds\"\nMOTION 0 \"hero.mot\" \"\" \"\"\nMOTION_END\n", "", true,
         false},
        {"unknown words", "SHOES 3 \"red\"\nMODEL \"hero.mds\"\n", "", true, false},
        {"a word for a number", std::string(kHero) + "KEY_START \"x\"\n", "error!! at KEY_START\n", true, true},
        {"a set that doesn't exist", std::string(kHero) + "MOTION 9 \"hero.mot\" \"\" \"\"\nKEY 1 2 1.0\nMOTION_END\n",
         "", true, true},
        {"weights without copies of the meshes", kHero, "", true, true},
        {"cloth that isn't there", std::string(kHero) + "CLOTH \"none.txt\"\nCLOTH \"cape.txt\"\n", "", true, true},
        {"images that aren't there", std::string(kHero) + "IMG 0 \"none.img\"\nIMG 99 \"hero.mds\"\nIMG_END\n", "",
         true, true},
        {"a last line that is cut off", std::string(kHero) + "KEY_START 7", "", true, true},
        {"nothing", "", "not found info.cfg\n", false, false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        // Each case starts with empty memory, so nothing left by the one before can fill a gap.
        VisualData.Clear();
        MotionData.Clear();
        CMainChara damaged;
        ByteVector pack = PackWith(test.info);
        testing::internal::CaptureStdout();
        damaged.LoadPackData2(pack, "info.cfg", VisualData, 1, &MotionData, 0);
        EXPECT_EQ(testing::internal::GetCapturedStdout(), test.message);
        EXPECT_EQ(damaged.model != nullptr, test.hasModel);
        EXPECT_EQ(damaged.GetMotionInfo(0) != nullptr, test.hasMotion);
        MGBeginFrame();
        // No values are checked here: stepping and drawing have to get through three rounds even
        // without a model or a motion.
        for (int i = 0; i < 3; i++) {
            damaged.Step();
            damaged.ShadowStep();
            damaged.ClothStep(0);
            damaged.Draw();
            damaged.DrawShadow();
        }
        MGEndFrame();
    }
}

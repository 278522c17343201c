// Effects by their numbers: waves, particles, animated objects, effects of town parts.

#include <gtest/gtest.h>

#include <cmath>

#include "actors/object_anime.h"
#include "actors/part_effects.h"
#include "actors/part_formats.h"
#include "actors/scene_effects.h"
#include "actors/water.h"
#include "core/dataset.h"
#include "core/numbers.h"
#include "core/scene_stop.h"
#include "graphics/drawing.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/save_data.h"

namespace {

class EffectNumbers : public Drawing {
protected:
    // The camera stands at (0, 20, -50) and looks along (0, -20, 50), which leads to the origin.
    // Whatever is put there appears in the middle of the picture.
    void SetUp() override {
        Drawing::SetUp();
        BufferAllClear();
        MGSetRenderInfo(560, 4, 8000);
        Matrix view;
        sceVu0CameraMatrix(view, {0, 20, -50, 1}, {0, -20, 50, 0}, {0, 1, 0, 0});
        MGSetViewMatrix(view, {0, 20, -50, 1});
    }
};

// How many points aren't at rest.
int Moving(const CWater& water) {
    // Compares with exactly zero, so even the faintest ripple counts.
    int count = 0;
    for (int i = 0; i < water.w; i++) {
        for (int j = 0; j < water.h; j++) count += water.Height(i, j) != 0;
    }
    return count;
}

}  // namespace

TEST_F(EffectNumbers, WavesSpreadFromWhereWaterIsShaken) {
    // The place asked for, then the cell that moves. 40 wraps round a side of 32 to 8, a negative
    // x goes to the lower end, and cells on the border are moved one inwards: 31 becomes 30 and 0
    // becomes 1.
    const struct { int x, y, i, j; } shakes[] = {{5, 7, 5, 7}, {-5, 0, 1, 1}, {40, 40, 8, 8}, {31, 31, 30, 30}};
    for (const auto& shake : shakes) {
        CWater water;
        water.SetSize(32, 32);
        water.Shake(shake.x, shake.y, 2);
        EXPECT_EQ(water.Height(shake.i, shake.j), 2);
        EXPECT_EQ(Moving(water), 1);
    }

    CWater water;
    water.SetSize(32, 32);
    water.Shake(10, 12, 1);
    water.Hamon();
    // The shaken cell goes on rising in the first step, while its neighbours only begin to. Five
    // moving cells are the centre and the four beside it; the diagonal ones are still at rest.
    EXPECT_NEAR(water.Height(10, 12), 1.945f, 1e-5f);
    EXPECT_NEAR(water.Height(9, 12), 0.01f, 1e-6f);
    EXPECT_NEAR(water.Height(10, 13), 0.01f, 1e-6f);
    EXPECT_EQ(Moving(water), 5);
}

// Whatever a map file says: any size, waves that build up, a camera in the water.
TEST_F(EffectNumbers, WaterOfAnyKindStaysSound) {
    // Sizes below and above the limits, a speed of 9 and a height scale of a million: SetSize has
    // to bring the sides into range, and the waves must stay finite at any speed.
    const struct {
        int w, h;
        float speed, heightScale;
    } kinds[] = {{32, 32, 0.12f, 1}, {-3, 1000, 0.3f, 1}, {1, 2, 0.3f, 1}, {3, 28, 0.5f, 1e6f}, {64, 64, 9, 5}};
    for (const auto& kind : kinds) {
        CWater water;
        water.SetVertex({-60, 3, -60, 1}, {60, 3, -60, 1}, {-60, 3, 60, 1}, {60, 3, 60, 1});
        water.SetSize(kind.w, kind.h);
        water.SetParam(kind.speed, 0.01f, kind.heightScale, 11);
        ASSERT_GE(std::min(water.w, water.h), CWater::kMinSide);
        ASSERT_LE(std::max(water.w, water.h), CWater::kMaxSide);
        for (int frame = 0; frame < 1000; frame++) {
            // Shaken again and again, often far outside the surface, so that energy would pile up
            // if nothing took it away.
            if (frame % 10 == 0) water.Shake(RandomBelow(100) - 50, frame, 1);
            water.Hamon();
        }
        float highest = 0, border = 0;
        for (int i = 0; i < water.w; i++) {
            for (int j = 0; j < water.h; j++) {
                const float height = std::fabs(water.Height(i, j));
                ASSERT_TRUE(std::isfinite(height));
                highest = std::max(highest, height);
                if (i == 0 || j == 0 || i == water.w - 1 || j == water.h - 1) border = std::max(border, height);
            }
        }
        // The border never moves: shakes land inside it and the waves leave it alone.
        EXPECT_EQ(border, 0);
        // Water without an inner cell has nothing that could be shaken, so it has to stay flat.
        EXPECT_EQ(highest > 0, water.w > 2 && water.h > 2);
        Frame([&](sceVif1Packet* packet) { EXPECT_EQ(water.DrawVu1(&mgRenderInfo, packet), 1); });
    }
    // Before SetSize there are no cells. Shaking and stepping must cope with that, and drawing
    // reports 0.
    CWater unsized;
    unsized.Shake(1, 1, 1);
    unsized.Hamon();
    Frame([&](sceVif1Packet* packet) { EXPECT_EQ(unsized.DrawVu1(&mgRenderInfo, packet), 0); });
}

TEST_F(EffectNumbers, ParticlesLiveAndFade) {
    // The group works on these three slots and has no others, so the test can look at a particle
    // directly by its index.
    CEffect effects[3];
    CEffectGroup group;
    group.Initialize(effects);
    CEffectParam param;
    param.life = 40;
    param.alphaMode = CEffectParam::kFadeOut;
    param.startAlpha = 0.5f;
    param.velocity = {1, 0, 0, 0};
    param.acceleration = {0, -1, 0, 0};
    // The fourth particle finds every slot taken and is turned away; no older one is pushed out.
    for (const int taken : {1, 1, 1, 0}) EXPECT_EQ(group.EnterEffect(param), taken);
    // Frees the first and the last slot. The next particle takes the first free one, so slot 2
    // stays empty.
    effects[0].Initialize();
    effects[2].Initialize();
    EXPECT_EQ(group.EnterEffect(param), 1);
    EXPECT_TRUE(effects[0].active && !effects[2].active);

    group.Step();
    group.Step();
    // Two of 40 steps are gone: 0.5 * (1 - 2 / 40) = 0.475.
    EXPECT_NEAR(effects[0].alpha, 0.475f, 1e-5f);
    EXPECT_EQ(effects[0].now.position.x, 2);
    // The position moves before the velocity changes. The first step adds 0 and the second adds
    // -1; the other way round it would be -3.
    EXPECT_EQ(effects[0].now.position.y, -1);
    // After 40 steps the particle has faded to nothing but still holds its slot. The next step
    // gives it back.
    for (int i = 2; i < 40; i++) group.Step();
    EXPECT_TRUE(effects[0].active);
    EXPECT_NEAR(effects[0].alpha, 0, 1e-5f);
    group.Step();
    EXPECT_FALSE(effects[0].active);

    int emitted = 0;
    for (int frame = 0; frame < 12; frame++) {
        // The group is emptied in each round, so slot 0 tells whether this very frame let out
        // smoke.
        group.Clear();
        EffectMacroStep({});
        EffectSmoke(&group, {}, 1, 4);
        EffectSmoke(&group, {}, 1, 0);  // never
        emitted += effects[0].active;
        EXPECT_EQ(effects[0].active, SceneEffects.effect_count % 4 == 0);
    }
    // Any twelve counts in a row hold three multiples of four, so the result doesn't depend on
    // where the counter stood before.
    EXPECT_EQ(emitted, 3);
}

TEST_F(EffectNumbers, BlendingOfParticles) {
    MGSetBGColor(64, 64, 64, 128);
    // Adding stops at white and subtracting at black instead of wrapping round. With both flags
    // set, subtraction wins.
    const struct {
        int blend, flat;
        uint32_t colour;
    } kinds[] = {{CEffectParam::kNormal, 0, 0xD0FFFF},
                 {CEffectParam::kAdd, 0, 0xFFFFFF},
                 {CEffectParam::kSubtract, 0, 0x000000},
                 {CEffectParam::kAdd | CEffectParam::kSubtract, 1, 0x000000}};
    for (const auto& kind : kinds) {
        CEffect effect;
        CEffectGroup group;
        group.Initialize({&effect, 1});
        CEffectParam param;
        param.texture = quarters;
        param.rectangle = {34, 34, 28, 28};  // white
        param.baseWidth = param.baseHeight = 20;
        param.flat = kind.flat;
        param.blend = kind.blend;
        // The particle is drawn without a step in between, so one frame of life is enough.
        param.life = 1;
        group.EnterEffect(param);
        Frame([&](sceVif1Packet*) { group.Draw(); });
        EXPECT_TRUE(IsColour(At(320, 112), kind.colour)) << kind.blend;
        // The corner keeps the background, 64 or 0x40 in each channel, so the particle doesn't
        // spill over the picture.
        EXPECT_EQ(At(10, 10), 0x404040u);
    }
}

TEST(ObjAnime, PatternsAndKinds) {
    // The first play applies the start value itself, later ones add the step. A turn of 190
    // degrees becomes -170. The loop starts over at 0 because 12 is past its end, while the third
    // case stops at 10 first and then turns back.
    const struct {
        const char* name;
        int kind, pattern;
        float start, end, step;
        std::vector<float> values;
    } cases[] = {
        {"steady turn", OBJ_ANIME_SEQ::kRotation, OBJ_ANIME_SEQ::kSteady, 170, 0, 20, {170, -170, -150}},
        {"loop", OBJ_ANIME_SEQ::kPosition, OBJ_ANIME_SEQ::kLoop, 0, 10, 3, {0, 3, 6, 9, 0, 3}},
        {"there and back", OBJ_ANIME_SEQ::kPosition, OBJ_ANIME_SEQ::kPingPong, 0, 10, 4, {0, 4, 8, 10, 6, 2, 0, 4}},
        {"stop", OBJ_ANIME_SEQ::kScale, OBJ_ANIME_SEQ::kStop, 1, 2, 0.75f, {1, 1.75f, 2, 2, 2}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        CFrame near, far;
        OBJ_ANIME_SEQ sequence;
        sequence.kind = c.kind;
        sequence.pattern = c.pattern;
        sequence.start = {c.start, c.start, c.start, 0};
        sequence.end = {c.end, c.end, c.end, 0};
        sequence.step = {c.step, c.step, c.step, 0};
        // The null model is passed over, and both others must get the same values.
        CFrame* const models[] = {nullptr, &near, &far};
        ASSERT_EQ(InitObjAnime(models, &sequence), 1);
        for (const float value : c.values) {
            ObjAnimePlay(&sequence);
            for (const CFrame* frame : {&near, &far}) {
                const bool turns = c.kind == OBJ_ANIME_SEQ::kRotation;
                const Vector& applied = turns                             ? frame->rotation
                                        : c.kind == OBJ_ANIME_SEQ::kScale ? frame->scale
                                                                          : frame->position;
                // Turns are given in degrees but applied in radians: 170 becomes about 2.967.
                EXPECT_NEAR(applied.y, turns ? value * kPi / 180 : value, 1e-5f);
            }
        }
        const Vector before = sequence.value;
        // While everything is stopped, playing changes nothing. The flag is shared with other
        // tests, so it is cleared right after the call.
        SceneStop.all_stop = 1;
        ObjAnimePlay(&sequence);
        SceneStop.all_stop = 0;
        EXPECT_EQ(sequence.value, before);
    }

    // Random ones stay between their limits, in whatever order these come.
    for (int pattern = OBJ_ANIME_SEQ::kRandom; pattern <= OBJ_ANIME_SEQ::kRandomWalkGrey; pattern++) {
        CFrame frame;
        OBJ_ANIME_SEQ sequence;
        sequence.kind = OBJ_ANIME_SEQ::kColor;
        sequence.pattern = pattern;
        sequence.start = {90, 90, 90, 128};
        sequence.end = {60, 60, 60, 128};
        // The step of 40 is wider than the range of 30, so a walk would leave the limits at once
        // if it weren't held back.
        sequence.step = {40, 40, 40, 0};
        ASSERT_EQ(InitObjAnime(&frame, &sequence), 1);
        bool isGrey = true;
        for (int i = 0; i < 1000; i++) {
            ObjAnimePlay(&sequence);
            const Vector& colour = frame.attr.color;
            ASSERT_TRUE(colour.x >= 60 && colour.x <= 90 && colour.z >= 60 && colour.z <= 90);
            isGrey = isGrey && colour.x == colour.y && colour.y == colour.z;
        }
        // A coloured pattern needs just one frame in the thousand with unequal channels to count
        // as not grey.
        EXPECT_EQ(isGrey, pattern >= OBJ_ANIME_SEQ::kRandomGrey);
        EXPECT_EQ(frame.attr.constColor, 1);
    }

    OBJ_ANIME_SEQ missing;
    missing.kind = OBJ_ANIME_SEQ::kScale;
    std::strcpy(missing.name, "wheel");
    CFrame frame;
    // No frame is called "wheel", so setting up fails. Playing such a sequence all the same must
    // do no harm.
    EXPECT_EQ(InitObjAnime(&frame, &missing), 0);
    ObjAnimePlay(&missing);
}

TEST(PartEffects, BurnAtTheirHours) {
    // Whether an effect is on depends on the flags of the current map, so the save data and the
    // map number have to be set before the first check.
    SaveData = &save_data;
    save_data.Initialize();
    MapNo = 0;
    CFrame house, lantern;
    std::strcpy(lantern.name, "lantern");
    lantern.SetParent(&house);
    house.SetPosition(100, 0, 0);

    EPARTS_FUNC_DATA point{};
    point.kind = kFuncFire;
    point.time_on = 20;
    point.time_off = 6;
    point.flag = 3;
    // Ties the effect to the lantern below the house, not to the house it was set up with.
    std::strcpy(point.frame, "lantern");
    point.pos = {1, 2, 3, 0};
    EDIT_EFFECT_INFO effect;
    ASSERT_EQ(InitEditEffect(&house, point, &effect), 1);
    EXPECT_EQ(effect.kind, EDIT_EFFECT_INFO::kFire);
    EXPECT_EQ(effect.frame, &lantern);
    const struct {
        float clock;
        int on;
    } hours[] = {{6.5f, 1}, {9.5f, 1}, {1, 0}, {5, 1}, {10, 0}};
    // These are readings of the town's clock, not the hours of the point. The span from 20 to 6
    // takes in 5 but no longer 10, so the end itself is off.
    for (const auto& hour : hours) EXPECT_EQ(CheckEditEffect(&effect, hour.clock), hour.on) << hour.clock;

    // Past midnight of the town's clock, and always.
    point.time_on = 6;
    // With the hours exchanged the span runs over the end of the clock: on at 11 and at 2, off at
    // 7 between its end and its start.
    point.time_off = 20;
    InitEditEffect(&house, point, &effect);
    EXPECT_TRUE(CheckEditEffect(&effect, 11) && CheckEditEffect(&effect, 2) && !CheckEditEffect(&effect, 7));
    // Equal hours mean the whole day, not an empty span.
    point.time_off = 6;
    InitEditEffect(&house, point, &effect);
    EXPECT_TRUE(CheckEditEffect(&effect, 7));

    // Hiding the house also puts out the effect on its lantern, though the lantern's own state is
    // unchanged.
    house.attr.drawState = 0;
    EXPECT_FALSE(CheckEditEffect(&effect, 7));
    house.attr.drawState = kFrameOn;
    // Flag 3 is the one named by the point. Once it is set for this map the effect stays off, even
    // with hours that cover the whole day.
    save_data.SetMapFlag(0, 3, 1);
    EXPECT_FALSE(CheckEditEffect(&effect, 7));

    point.kind = kFuncObjAnime;
    // Animated objects are set up by InitObjAnime, so this kind is refused here.
    EXPECT_EQ(InitEditEffect(&house, point, &effect), 0);
}

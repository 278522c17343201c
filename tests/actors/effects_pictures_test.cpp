// Each effect beside the same scene without it. The pictures are for people: build/pictures/effect_*.png.

#include <gtest/gtest.h>

#include <cstdlib>

#include "actors/object_anime.h"
#include "actors/part_effects.h"
#include "actors/part_formats.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "support/garden_effects.h"
#include "support/pictures.h"

namespace {

// Holds the last pair of pictures. Compare fills `without` and `with`, and the measuring methods
// read them, so each measurement belongs to the latest Compare.
class EffectPictures : public testing::Test {
protected:
    using Picture = std::vector<uint32_t>;

    // Draws the same scene for several fields in a row, until nothing of an earlier scene is left
    // in the picture. `draw` runs once in each field, so whatever it steps moves on several times
    // per picture.
    template <typename Draw>
    Picture DrawScene(Draw draw) {
        for (int field = 0; field < kFieldsUntilStill; field++) {
            MGBeginFrame();
            garden.DrawGround();
            garden.DrawPlants();
            effects.DrawBasins();
            draw();
            MGEndFrame();
        }
        const auto shown = ShownPicture();
        return {shown.begin(), shown.end()};
    }

    // The plain scene is drawn first, then the one with the effect. A change that `draw` makes to
    // the garden or the effects therefore stays for the next Compare, where it shows in both
    // pictures.
    template <typename Draw>
    void Compare(const char* name, Draw draw) {
        without = DrawScene([] {});
        with = DrawScene(draw);
        Picture both;
        // Joins the pictures row by row, the plain one on the left, which doubles the width. Both
        // must have the same size, a whole number of rows.
        for (size_t start = 0; start < with.size(); start += kFieldWidth) {
            for (const Picture* side : {&without, &with}) {
                both.insert(both.end(), side->begin() + static_cast<ptrdiff_t>(start),
                            side->begin() + static_cast<ptrdiff_t>(start + kFieldWidth));
            }
        }
        SavePicture("effect_" + std::string(name), both, kFieldWidth * 2);
    }

    // Stays in force for the rest of the test. Later pairs are dark on both sides, so their
    // difference still shows the effect alone.
    void MakeNight() {
        MGSetAmbient({18, 20, 34, 128});
        Matrix directions, colours;
        // Read for the sake of the directions: the lamps keep their places and only get new
        // colours.
        MGGetPLight(directions, colours);
        MGSetPLight(directions, {{{16, 18, 30, 0}, {6, 8, 16, 0}, {}, {}}});
        MGSetFogParm(120, 1600, 20, 24, 44, 60, 255);
        CFrameAttr dark;
        dark.color = {22, 26, 44, 128};
        garden.sky->SetAttr(dark, 1, kAttrColor);
    }

    // From 0 to 765, the sum of the three low bytes; the top byte is ignored. 0x404040 gives 3 *
    // 64 = 192.
    static int Brightness(uint32_t pixel) {
        return static_cast<int>((pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF));
    }
    // Mean over a rectangle of `value(i)`, for the pixel with that index.
    template <typename Value>
    static double Mean(const CRect<int>& r, Value value) {
        // The rectangle has to be within the picture and must not be empty, as neither is checked
        // here.
        double sum = 0;
        for (int y = r.y; y < r.y + r.h; y++) {
            for (int x = r.x; x < r.x + r.w; x++) sum += value(static_cast<size_t>(y * kFieldWidth + x));
        }
        return sum / (r.w * r.h);
    }
    // Takes the size of each difference, so lighter and darker pixels can't cancel out. Zero means
    // that no pixel in the rectangle changed its brightness.
    double Change(const CRect<int>& r) const {
        return Mean(r, [&](size_t i) { return std::abs(Brightness(with[i]) - Brightness(without[i])); });
    }
    // Keeps the sign: an effect that only moves light about comes out near zero, one that adds
    // light comes out positive.
    double Brightening(const CRect<int>& r) const {
        return Mean(r, [&](size_t i) { return Brightness(with[i]) - Brightness(without[i]); });
    }
    // How much neighbours differ.
    static double Sharpness(const Picture& picture, const CRect<int>& r) {
        // Compares each pixel with the one to its right, so the rectangle must end before the
        // picture's last column.
        return Mean(r, [&](size_t i) { return std::abs(Brightness(picture[i]) - Brightness(picture[i + 1])); });
    }

    Garden garden;
    GardenEffects effects;
    Picture without, with;
};

}  // namespace

TEST_F(EffectPictures, WaterBendsWhatLiesInIt) {
    garden.Look({-20, 40, 130, 1}, {-30, 4, 62, 1});
    // Clear still water can't be seen, in neither field.
    CWater moving = effects.water;
    effects.water.SetColor(128, 128, 128, 128);
    Compare("water_still", [&] { effects.DrawWater(); });
    EXPECT_EQ(Change({0, 0, 640, 448}), 0);

    effects.water = moving;
    // Waves need time to build up and spread before they bend the picture enough to measure.
    for (int i = 0; i < 120; i++) effects.Step();
    Compare("water", [&] {
        effects.Step();
        effects.DrawWater();
    });
    EXPECT_GT(Change({200, 200, 300, 80}), 20);
    EXPECT_EQ(Change({0, 350, 640, 90}), 0);  // the basin's side and the ground before it
    EXPECT_EQ(Change({200, 20, 400, 100}), 0);
}

TEST_F(EffectPictures, FiresBurn) {
    for (int i = 0; i < 64; i++) effects.Step();
    garden.Look({50, 18, 100, 1}, {40, 11, 60, 1});
    // Nothing is stepped in here, so every field shows the same flames, and the day and night
    // pictures can be compared.
    const auto draw = [&] {
        effects.BeginSprites();
        effects.DrawFire(garden.camera);
        SceneEffects.Candle.Draw();
    };
    Compare("fire", draw);
    EXPECT_GT(Brightening({230, 150, 80, 50}), 150);
    EXPECT_GT(Brightening({498, 222, 8, 10}), 100);  // the candle
    EXPECT_LT(Change({0, 400, 100, 48}), 0.1);

    MakeNight();
    Compare("fire_night", draw);
    // Red before green before blue, whatever lies behind.
    const auto mean = [&](int shift) {
        // The shift picks the channel: 0 is red, 8 is green and 16 is blue.
        return Mean({230, 150, 80, 50}, [&](size_t i) { return static_cast<int>(with[i] >> shift & 0xFF); });
    };
    EXPECT_GT(mean(0), 1.3 * mean(8));
    EXPECT_GT(mean(8), 1.3 * mean(16));
}

// What function points add to the parts of a town: here to the brazier and to a lantern, which the wind tilts.
TEST_F(EffectPictures, PartsComeAliveAtNight) {
    const struct {
        CFrameVu1* part;
        int kind;
        Vector pos, size;
    } points[] = {{effects.brazier, kFuncFire, {0, 10.7f, 0, 0}, {1, 0, 0, 0}},
                  {effects.brazier, kFuncSmoke, {0, 20, 0, 0}, {2, 0, 0, 0}},
                  {effects.brazier, kFuncCandle, {17, 9.8f, 0, 0}, {3, 3, 0, 0}},
                  {garden.lantern, kFuncGlow, {0, 15.4f, 5, 0}, {0.5f, 0, 0, 0}}};
    // Filled in the order of `points`, so parts[1] is the smoke, which the loop further down
    // relies on.
    EDIT_EFFECT_INFO parts[std::size(points)];
    for (size_t i = 0; i < std::size(points); i++) {
        EPARTS_FUNC_DATA point{};
        point.kind = points[i].kind;
        // From six in the evening until six in the morning, a span that passes midnight.
        point.time_on = 18;
        point.time_off = 6;
        point.pos = points[i].pos;
        point.size = points[i].size;
        ASSERT_EQ(InitEditEffect(points[i].part, point, &parts[i]), 1);
    }
    EPARTS_FUNC_DATA wind{};
    wind.kind = kFuncObjAnime;
    // For an animated object `pos` isn't a place: x holds the kind and y the pattern.
    wind.pos = {OBJ_ANIME_SEQ::kRotation, OBJ_ANIME_SEQ::kStop, 0, 0};
    wind.size = wind.value = {0, 0, 15, 0};
    OBJ_ANIME_SEQ sway;
    CFrame* const swaying[] = {garden.lantern};
    ASSERT_EQ(InitObjAnime(swaying, wind, &sway), 1);

    const auto draw = [&](float clock) {
        effects.BeginSprites();
        EditEffectStep2();
        // The clock only decides which parts add something in this field. Particles already in the
        // group are drawn at any hour.
        for (const EDIT_EFFECT_INFO& part : parts) {
            if (CheckEditEffect(&part, clock)) DrawEditEffect(&part, garden.camera, &effects.group);
        }
        effects.group.Draw();
    };
    const float noon = ConvertTime(12), night = ConvertTime(23);
    for (int i = 0; i < 200; i++) {
        effects.Step();
        EditEffectStep();
        // Only the smoke is drawn while warming up, since its particles have to gather in the
        // group over many frames before there is a plume to see.
        DrawEditEffect(&parts[1], garden.camera, &effects.group);
    }
    MakeNight();
    garden.Look({34, 26, 116, 1}, {38, 10, 20, 1});
    Compare("parts", [&] {
        draw(night);
        ObjAnimePlay(&sway);
    });
    EXPECT_GT(Brightening({0, 0, 640, 448}), 1);
    // Smoke left over from the night would still be drawn at noon, and the pictures would differ
    // although every part is off.
    effects.group.Clear();
    // The scene is still dark here. That nothing shows is due to the clock alone.
    Compare("parts_noon", [&] { draw(noon); });
    EXPECT_EQ(Change({0, 0, 640, 448}), 0);
}

TEST_F(EffectPictures, HeatWavers) {
    for (int i = 0; i < 10; i++) effects.Step();
    garden.Look({50, 18, 100, 1}, {40, 11, 60, 1});
    const auto draw = [&] {
        effects.BeginSprites();
        SceneEffects.Fire.DrawRaster();
    };
    Compare("haze", draw);
    // The strip just above the flames. Below them and far to the right not a single pixel may
    // change.
    EXPECT_GT(Change({230, 90, 80, 50}), 1);
    EXPECT_EQ(Change({0, 240, 640, 200}), 0);
    EXPECT_EQ(Change({400, 0, 240, 448}), 0);

    // Where nothing wavers, the scene stays as sharp as it is.
    initBlendCnt(8, 0);
    Compare("haze_still", draw);
    EXPECT_EQ(Change({0, 0, 640, 448}), 0);
    // This setting lives outside the fixture, so it is raised again, or later tests would find the
    // haze switched off.
    initBlendCnt(8, 0.4f);
}

TEST_F(EffectPictures, SmokeSprayRipplesAndDustRise) {
    static CRunEffect dust;
    dust.Lighting(1);
    constexpr Vector kRunner{20, 0.5f, 100, 1};
    for (int i = 0; i < 240; i++) {
        effects.Step();
        dust.Step();
        if (i % 3 == 0) EffectWaterSpray(&effects.group, GardenEffects::kPond, {1, 1, 1, 0}, 1, 0);
        EffectSmoke(&effects.group, GardenEffects::kFlame, 1.5f, 13);
        if (i % 11 == 0) EffectHamon(&effects.group, {-12, 5.5f, 74, 1}, 30);
        // The x comes to i - 220, so the puffs follow a line that ends at 15 for i = 235, just
        // behind the runner at 20.
        if (i % 5 == 0) dust.Set({kRunner.x - 20 + static_cast<float>(i - 220), 2, kRunner.z, 1});
    }
    garden.Look({0, 40, 164, 1}, {0, 12, 54, 1});
    Compare("particles", [&] {
        garden.DrawFigure(kRunner, kPi / 2, 0.4f);
        effects.BeginSprites();
        dust.Draw();
        effects.group.Draw();
        TexManager.ReloadTexture(GetVif1Packet(), 0);
    });
    // Each rectangle frames one kind of particle, so a missing kind can't hide behind the
    // brightness of the others.
    const struct {
        const char* name;
        CRect<int> place;
        double least;
    } kinds[] = {{"spray", {164, 130, 24, 110}, 30},
                 {"ripple", {200, 276, 90, 26}, 60},
                 {"dust", {384, 360, 60, 24}, 20},
                 {"smoke", {490, 100, 70, 110}, 10}};
    for (const auto& kind : kinds) EXPECT_GT(Brightening(kind.place), kind.least) << kind.name;
    EXPECT_EQ(Change({0, 320, 300, 120}), 0);
}

TEST_F(EffectPictures, TheDistanceBlurs) {
    const LOADTEXTURE_INFO target[] = {{"#frame_image#640#448#4", GardenEffects::kFrameBlock + 2}};
    // The blur works on a copy of the frame and needs this texture block. It is loaded once here
    // and brought back in every field below.
    TexManager.LoadTextureBlock(-1, target, read_buffer);
    garden.Look({40, 16, 100, 1}, {10, 13, 0, 1});
    constexpr CRect<int> kWall{280, 150, 160, 60}, kNear{20, 330, 300, 110};
    // Starts huge, so the first kind is only measured against the picture without blur.
    double sharpness = 1e9;
    // Each more than the one before: what shimmers is blurred wholly.
    const struct {
        const char* name;
        int levels, jitter;
    } kinds[] = {{"blur_1", 1, 0}, {"blur_2", 2, 0}, {"blur_shimmering", 2, 16}};
    for (const auto& kind : kinds) {
        Compare(kind.name, [&] {
            TexManager.ReloadTexture(GetVif1Packet(), GardenEffects::kFrameBlock + 2);
            DepthOfField({90, 160}, kind.levels, 64, kind.jitter);
        });
        // Must be a tenth below both the unblurred wall and the kind before. If those give 20 and
        // 10, the limit is 9.
        EXPECT_LT(Sharpness(with, kWall), 0.9 * std::min(sharpness, Sharpness(without, kWall)));
        EXPECT_EQ(Change(kNear), 0);
        // Blurring spreads light but keeps its mean, so the signed change along the top and left
        // edges stays near zero unless something from outside the picture is mixed in.
        EXPECT_LT(std::abs(Brightening({0, 0, 640, 20})), 3);  // no seam at the edges
        EXPECT_LT(std::abs(Brightening({0, 0, 4, 200})), 3);
        sharpness = Sharpness(with, kWall);
    }
}

TEST_F(EffectPictures, TheSunFlares) {
    garden.Look({-20, 10, 100, 1}, {100, 26, 0, 1});
    C3DSprite sun;
    sun.position = {2380, 1910, -3300, 1};
    sun.width = 1300;
    sun.height = 650;
    sun.texture = TexManager.GetTexture("lightling", -1);
    sun.rectangle = {0, 0, 64, 64};
    sun.colour = {255, 255, 255, 255};
    sun.additive = 1;
    Compare("flare", [&] {
        effects.BeginSprites();
        sun.Draw();
        LensFlare(TexManager.GetTexture("lensfler", -1), sun.position, 255, 255, 255);
    });
    // The sun stands near the top of the picture, so light in the bottom strip comes from the
    // flare that runs across to the other side.
    EXPECT_GT(Brightening({0, 380, 640, 60}), 40);
    // Out of view it does nothing, nor without a picture.
    garden.Look({-20, 10, 100, 1}, {-100, 16, 200, 1});
    Compare("flare_behind", [&] {
        LensFlare(TexManager.GetTexture("lensfler", -1), sun.position, 255, 255, 255);
        // This place is the very point the camera looks at, so only the missing texture can keep
        // the flare away.
        LensFlare(nullptr, {-100, 16, 200, 1}, 255, 255, 255);
    });
    EXPECT_EQ(Change({0, 0, 640, 448}), 0);
}

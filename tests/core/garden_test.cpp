/*
 * Draws a garden with three figures from several views, once without shadows and once with them,
 * and compares the two pictures pixel by pixel. Everything else stays the same between the two, so
 * a difference can come only from the shadows. The pictures with shadows are also saved.
 */
#include "support/garden.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/picture_file.h"

namespace {

std::vector<uint32_t> Draw(const Garden& garden, bool withShadows) {
    const struct {
        Vector place;
        float angle, time;
    } figures[] = {{{0, 0.5f, 0, 1}, 0.3f, 0.4f}, {{-40, 0.5f, 20, 1}, 2.2f, 0.9f}, {{16, 12, -84, 1}, -0.6f, 0.2f}};
    for (int field = 0; field < 6; field++) {  // until the picture stands still
        MGBeginFrame();
        garden.DrawGround();
        for (const auto& f : figures) garden.DrawFigure(f.place, f.angle, f.time);
        garden.DrawPlants();
        // Shadows come last, over the finished ground, figures and plants. The figures need the
        // same places, angles and times as above, or their shadows wouldn't fit them.
        if (withShadows) {
            garden.BeginShadows();
            for (const auto& f : figures) garden.DrawFigureShadow(f.place, f.angle, f.time);
            garden.DrawPlantShadows();
            garden.EndShadows();
        }
        MGEndFrame();
    }
    // A copy is returned, because the next call draws over the shown picture.
    const auto picture = ShownPicture();
    return {picture.begin(), picture.end()};
}

// The sum of the three colour bytes, 0 to 765, without alpha.
int Brightness(uint32_t pixel) { return static_cast<int>((pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF)); }

}  // namespace

// The pictures are for people: build/pictures/garden_*.png.
TEST(GardenPictures, ShadowsOnlyDarken) {
    Garden garden;
    const struct {
        const char* name;
        Vector eye, at;
    } views[] = {
        {"court", {70, 42, 118, 1}, {-8, 12, -20, 1}}, {"figure", {9, 16, 40, 1}, {0, 11, 0, 1}},
        {"low", {-30, 5, 90, 1}, {-6, 12, 0, 1}},      {"above", {-30, 120, 60, 1}, {0, 0, -10, 1}},
        {"in_shadow", {-86, 12, 36, 1}, {0, 8, 0, 1}},
    };
    std::filesystem::create_directories(PICTURE_DIR);
    for (const auto& view : views) {
        SCOPED_TRACE(view.name);
        garden.Look(view.eye, view.at);
        const auto plain = Draw(garden, false);
        const auto picture = Draw(garden, true);
        WritePng(PICTURE_DIR "/garden_" + std::string(view.name) + ".png", picture, kFieldWidth, kPictureHeight);

        int darker = 0, brighter = 0;
        for (size_t i = 0; i < picture.size(); i++) {
            darker += Brightness(picture[i]) < Brightness(plain[i]);
            brighter += Brightness(picture[i]) > Brightness(plain[i]);
        }
        EXPECT_EQ(brighter, 0);
        // How much got darker is only noted in the test report. A view without any shadow would
        // pass.
        RecordProperty("darker", darker);
    }
}

/*
 * Draws a garden from several places, each time without and with shadows, and compares the two
 * pictures pixel by pixel. Everything else is the same in both, so any difference comes from the
 * shadows.
 */
#include "support/garden.h"

#include <gtest/gtest.h>

#include "support/pictures.h"

namespace {

std::vector<uint32_t> Draw(const Garden& garden, bool withShadows) {
    const struct {
        Vector place;
        float angle, time;
    } figures[] = {{{0, 0.5f, 0, 1}, 0.3f, 0.4f}, {{-40, 0.5f, 20, 1}, 2.2f, 0.9f}, {{16, 12, -84, 1}, -0.6f, 0.2f}};
    // One frame fills one field, so the scene is repeated until the shown picture no longer
    // changes.
    for (int field = 0; field < kFieldsUntilStill; field++) {
        MGBeginFrame();
        garden.DrawGround();
        garden.DrawPlants();
        // Figure shadows are laid down before the figures themselves, so they darken the ground
        // and plants but not the figures.
        if (withShadows) {
            garden.BeginShadows();
            for (const auto& f : figures) garden.DrawFigureShadow(f.place, f.angle, f.time);
            garden.EndShadows();
        }
        for (const auto& f : figures) garden.DrawFigure(f.place, f.angle, f.time);
        // Plant shadows come after the figures and so fall on them as well.
        if (withShadows) {
            garden.BeginShadows();
            garden.DrawPlantShadows();
            garden.EndShadows();
        }
        MGEndFrame();
    }
    const auto picture = ShownPicture();
    return {picture.begin(), picture.end()};
}

// The sum runs from 0 to 765, so the drop of 50 asked for below is about 17 in each colour.
int Brightness(uint32_t pixel) { return static_cast<int>((pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF)); }

}  // namespace

// The pictures are for people: build/pictures/garden_*.png.
TEST(GardenPictures, ShadowsDarkenWhatLiesInThem) {
    Garden garden;
    const struct {
        const char* name;
        Vector eye, at;
        int dark[2], lit[2];  // pixels of the ground
    } views[] = {
        {"court", {70, 42, 118, 1}, {-8, 12, -20, 1}, {287, 268}, {360, 268}},
        {"figure", {9, 16, 40, 1}, {0, 11, 0, 1}, {170, 310}, {170, 350}},
        {"above", {-60, 130, 130, 1}, {-20, 0, 20, 1}, {120, 410}, {260, 410}},
        {"in_shadow", {-70, 8, 58, 1}, {-60, 1, 20, 1}, {100, 430}, {400, 250}},  // the eye stands in a tree's shadow
    };
    for (const auto& view : views) {
        SCOPED_TRACE(view.name);
        garden.Look(view.eye, view.at);
        const auto plain = Draw(garden, false);
        const auto picture = Draw(garden, true);
        SavePicture("garden_" + std::string(view.name), picture);

        const auto change = [&](size_t i) { return Brightness(picture[i]) - Brightness(plain[i]); };
        const auto at = [](const int(&pixel)[2]) { return static_cast<size_t>(pixel[1] * kFieldWidth + pixel[0]); };
        EXPECT_LT(change(at(view.dark)), -50);
        // A lit pixel has to stay exactly as it was, not just nearly.
        EXPECT_EQ(change(at(view.lit)), 0);
        int brighter = 0;
        for (size_t i = 0; i < picture.size(); i++) brighter += change(i) > 0;
        // Shadows may take light away but must not add it at any pixel.
        EXPECT_EQ(brighter, 0);
    }
}

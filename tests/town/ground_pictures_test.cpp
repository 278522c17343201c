#include <gtest/gtest.h>

#include "support/pictures.h"
#include "support/town_ground.h"

static std::span<const uint32_t> Draw(TownGround& town, float time, bool fromAbove) {
    for (int field = 0; field < kFieldsUntilStill; field++) {
        MGBeginFrame();
        town.Draw(time, fromAbove);
        MGEndFrame();
    }
    return ShownPicture();
}

// For people: build/pictures/brellin_*.png.
TEST(TownPictures, BrellinByDayAndNight) {
    TownGround town;
    town.BuildAll();
    const struct {
        const char* name;
        float time;
        Vector eye, at;
        bool fromAbove;
    } views[] = {
        {"above", 1, {700, 1500, 2000, 1}, {700, 0, 560, 1}, true},
        {"noon", 1, {300, 60, 1180, 1}, {640, 40, 600, 1}, false},
        {"evening", 3.8f, {-140, 70, 700, 1}, {500, 40, 560, 1}, false},
        {"night", 6.5f, {900, 40, 760, 1}, {560, 44, 420, 1}, false},
        {"morning", 10.5f, {1300, 120, 1150, 1}, {700, 40, 560, 1}, false},
    };
    for (const auto& view : views) {
        town.Look(view.eye, view.at);
        SavePicture(std::string("brellin_") + view.name, Draw(town, view.time, view.fromAbove));
    }
}

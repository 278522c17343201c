/*
 * Exercises three town services: keeping the building cursor inside its boxes, reading a house's
 * files in the background, and deciding which event may take over from another. They work on
 * globals such as TownWorld, TownMode and read_buffer, so each test sets up what it needs there
 * before it calls the service.
 */
#include "town/town_services.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/dataset.h"
#include "core/read_queue.h"
#include "platform/clock.h"
#include "support/test_disc.h"
#include "support/town_visit.h"
#include "town/map/map_info.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

TEST(TownServices, TheBuildingCursorStaysInItsBoxes) {
    // Static, because TownWorld still points to it after the test has ended.
    static EDIT_MAP_INFO map;
    TownWorld.EditMapInfo = &map;
    Vector free{5, 7, 5, 1};
    LimitEditCursorPos(free, {100, 0, 0, 0});
    EXPECT_EQ(free, (Vector{105, 0, 5, 1})) << "without boxes it goes anywhere, on the ground";

    // A box names its upper corner first, then its lower one. The cursor stands at the lower y
    // without its fraction: 20.6 gives 20 in the cases below.
    map.edit_rect[0] = {{100, 50, 100, 1}, {0, 5, 0, 1}};
    map.edit_rect[1] = {{200, 50, 40, 1}, {90, 20.6f, 0, 1}};  // higher, and touching the first
    const struct {
        const char* what;
        Vector from, move, to;
    } cases[] = {
        {"inside", {10, 5, 10, 1}, {5, 0, 5, 0}, {15, 5, 15, 1}},
        {"along an edge", {10, 5, 90, 1}, {7, 0, 50, 0}, {17, 5, 100, 1}},
        {"up into the other box", {85, 5, 10, 1}, {10, 0, 0, 0}, {95, 20, 10, 1}},
        {"out of both: the nearer one", {95, 20, 30, 1}, {100, 0, 40, 0}, {195, 20, 40, 1}},
        {"from outside", {400, 0, 400, 1}, {0, 0, 0, 0}, {200, 20, 40, 1}},
    };
    // The move is added first, then the sum is brought into the nearer box. The point 400/400 is
    // about 424 away from the first box's corner 100/100, but about 412 from the second's 200/40,
    // so it lands in the second.
    for (const auto& c : cases) {
        Vector pos = c.from;
        LimitEditCursorPos(pos, c.move);
        EXPECT_EQ(pos, c.to) << c.what;
    }
}

TEST(TownServices, AHouseIsReadWhileItsDoorOpens) {
    const auto file = [](const char* text) {
        return std::vector<std::byte>(reinterpret_cast<const std::byte*>(text),
                                      reinterpret_cast<const std::byte*>(text) + std::strlen(text));
    };
    const TestDisc disc({{"in/a/am.scn", file("scene")},
                         {"in/a/am.cfg", file("text")},
                         {"in/a/am.img", file("picture")},
                         {"in/b/b.scn", file("other scene")},
                         {"in/b/b.pak", file("pack")}});
    // The lower 32768 bytes become read_buffer, the rest the storage of EdNPCBuffer. Both globals
    // refer to the block beyond the end of the test, hence static.
    alignas(64) static std::byte memory[1 << 16];
    read_buffer = std::span(memory).first(1 << 15);
    TownWorld.EdNPCBuffer.SetStorage(std::span(memory).subspan(1 << 15));
    const auto contents = [](HouseFile which) {
        const BG_READ_SLOT* const slot = GetHouseFile(which);
        return slot ? std::string(reinterpret_cast<const char*>(slot->buffer.data()), static_cast<size_t>(slot->size))
                    : "-";
    };
    const struct {
        const char *path, *used, *scene, *description, *pictures;
    } cases[] = {{"in/a/am", "in/a/am", "scene", "text", "picture"},
                 {"in/b/bn", "in/b/b", "other scene", "-", "pack"},  // one house for all hours, without a description
                 {"in/c/cm", "in/c/c", "-", "-", "-"}};
    for (const auto& c : cases) {
        // EdMapJump writes the path it settled on back into this array: in/b/bn returns as in/b/b.
        // The slots are compared only once ReadBGSync has nothing left to wait for.
        char path[32];
        std::strcpy(path, c.path);
        EdMapJump(path);
        while (ReadBGSync()) WaitVBlank();
        EXPECT_STREQ(path, c.used);
        EXPECT_EQ(contents(kHouseScene), c.scene) << c.path;
        EXPECT_EQ(contents(kHouseDescription), c.description) << c.path;
        EXPECT_EQ(contents(kHousePictures), c.pictures) << c.path;
    }
}

TEST(TownEvents, OnlyAHigherLevelTakesThePlaceOfAPendingFade) {
    const TownVisit brellin;
    EdDebugEventEnable = 1;
    TownMode.start_event_no = -1;  // no arrival
    EXPECT_FALSE(FadeOutToEvent(299, kFadeForStory)) << "there is none";
    EXPECT_TRUE(FadeOutToEvent(205, kFadeForPart));
    // An equal level isn't enough: 206 can't push out 205, which is for a part as well.
    EXPECT_FALSE(FadeOutToEvent(206, kFadeForPart));
    EXPECT_TRUE(FadeOutToEvent(131, kFadeForTown));
    EXPECT_TRUE(FadeOutToEvent(11, kFadeForStory));
    EXPECT_FALSE(FadeOutToEvent(131, kFadeForTown));
    EXPECT_EQ(TownMode.goto_cmp_event_no, 11);

    // The pending fade to 11 doesn't hold this up; only an event that has already been started
    // does.
    EXPECT_TRUE(RunEvent(130));
    EXPECT_FALSE(RunEvent(128)) << "one at a time";
    EXPECT_EQ(TownMode.start_event_no, 130);
}

}  // namespace

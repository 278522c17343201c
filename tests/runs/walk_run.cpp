// Whether one sees where one goes: somebody walks about the floors of a dungeon and never turns the view, first with a
// stick, then with eight directions. He looks where he goes a few times a second, and holds the stick meanwhile.
//
//     build/release/game_runs --gtest_filter='Run/Walk.*'
//
// GAME_WALK=10 walks for ten minutes each. GAME_WALK_FILM=12 keeps the first twelve bends as strips of pictures, and
// every moment at which he was hidden or the eye too near.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <random>

#include "battle/dungeon_services.h"
#include "dungeon/dungeon_map.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/dungeon_rows.h"
#include "party/save_data.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/eyewitness.h"
#include "runs/outfit.h"
#include "runs/way_finder.h"
#include "support/pictures.h"

namespace {

constexpr float kDegree = kPi / 180;

// From the point looked at back to the eye, thus toward the viewer, as Hand needs it.
float AngleOfView() { return LevelHeading(MainCamera.ref, MainCamera.pos); }

// The last pictures, small ones, and a few more after something has happened.
class Film {
public:
    // The reset comes first, or it would wipe the new name and count; it also drops the pictures
    // of the walk before.
    void Begin(const std::string& newName, int most) { *this = {}, name = newName, left = most; }
    bool Runs() const { return left > 0; }
    // A fault counts more than the bend at which it happens.
    void Mark(const std::string& what) {
        if (!Runs()) return;
        // Only the first mark starts the countdown. Later ones don't prolong it, but a fault
        // replaces "bend" as the name of the strip.
        if (after == 0) after = kAfter, why = what;
        if (what != "bend") why = what;
    }
    void Add() {
        const auto shown = ShownPicture();
        std::vector<uint32_t> small;
        const size_t width = kFieldWidth, rows = shown.size() / width;
        // Every second pixel of every second row, a quarter of the picture.
        for (size_t y = 0; y < rows; y += kScale) {
            for (size_t x = 0; x < width; x += kScale) small.push_back(shown[y * width + x]);
        }
        pictures.push_back(std::move(small));
        if (pictures.size() > kPictures) pictures.pop_front();
        // The countdown of 14 includes the picture just added, so a full strip shows 10 pictures
        // from before the mark and 14 from then on.
        if (after == 0 || --after > 0) return;
        Save();
        left--;
    }

private:
    static constexpr size_t kPictures = 24, kInRow = 6, kScale = 2;
    static constexpr int kAfter = 14;

    void Save() {
        const size_t width = kFieldWidth / kScale, rows = pictures[0].size() / width;
        // Six pictures in a row and four rows. Places for which there is no picture yet stay zero.
        std::vector<uint32_t> strip(width * kInRow * rows * (kPictures / kInRow));
        for (size_t i = 0; i < pictures.size(); i++) {
            for (size_t y = 0; y < rows; y++) {
                // Picture 7 belongs in the second row, second column: its line y begins at ((rows
                // + y) * 6 + 1) * width.
                std::copy_n(&pictures[i][y * width], width,
                            &strip[((i / kInRow * rows + y) * kInRow + i % kInRow) * width]);
            }
        }
        SavePicture(name + "-" + std::to_string(++number) + "-" + why, strip, static_cast<int>(width * kInRow));
    }

    std::string name, why;
    int left = 0, number = 0, after = 0;
    std::deque<std::vector<uint32_t>> pictures;
};
Film film;

// Looks once a frame while WatchFrames has it. The camera is measured at each look, the hero's
// visibility at every third, and the sums go on over all floors of a walk until the test resets
// them.
class Witness {
public:
    void Look() {
        if (mode != kModeDungeon || !WalksOnFloor() || NowCamera != &MainCamera || Menace() >= 0) {
            LookAway(true);
            // An interruption ends the current stretch, so what follows isn't compared with what
            // came before. The totals stay.
            frames = hides = 0;
            return;
        }
        looks++;
        LookAtCamera();
        if (frames > 0 && frames % kEvery == 0) LookAtHero();
        frames++;
        // The count has been raised already, so the picture is wanted just for the frame that
        // LookAtHero will examine next. A running film wants all of them.
        LookAway(!film.Runs() && frames % kEvery > 0);
    }
    int Looks() const { return looks; }
    float Near() const { return Share(near); }
    int LongestHidden() const { return longest; }
    std::string Report() const {
        // 3600 looks make a minute.
        const float minutes = static_cast<float>(std::max(looks, 1)) / 3600;
        char line[240];
        std::snprintf(line, sizeof line,
                      "%4.1f min  near %4.2f%%  hidden %4.2f%%, longest %2d frames, %4.2f long ones/min  turns %2.0f "
                      "deg/s, fast %4.2f%%, at most %3.0f  jumps %4.1f/min  swings %4.1f/min\n",
                      minutes, 100 * Near(), 100 * Share(hidden * kEvery), longest,
                      static_cast<float>(longOnes) / minutes, 60 * turned / kDegree / static_cast<float>(looks),
                      100 * Share(fast), 60 * fastest / kDegree, static_cast<float>(jumps) / minutes,
                      static_cast<float>(swings) / minutes);
        return line;
    }

private:
    static constexpr int kEvery = 3, kLong = 15;  // frames

    float Share(int count) const { return static_cast<float>(count) / static_cast<float>(std::max(looks, 1)); }

    void LookAtCamera() {
        // 120 degrees a second come to 2 degrees a frame.
        constexpr float kNear = 32, kEyes = 16, kFast = 120 * kDegree / 60, kJump = 3;
        constexpr float kStep = 10;  // who comes farther in a frame was put there
        const Vector& feet = CharaMain.GetPosition();
        const float distance = DistVector(MainCamera.pos, {feet.x, feet.y + kEyes, feet.z, 1});
        near += distance < kNear;
        if (distance < kNear) film.Mark("near");
        const float angle = AngleOfView(), step = AngleLimit(angle - last.angle);
        // The first frame of a stretch has nothing to be compared with, and 10 units in one frame
        // is no walking; either way the memory is cleared, swings included.
        if (frames > 0 && DistVector(feet, last.feet) < kStep) {
            turned += std::abs(step);
            fast += std::abs(step) > kFast;
            fastest = std::max(fastest, std::abs(step));
            const bool isJump = std::abs(distance - last.distance) > kJump;
            // A jump that lasts several frames counts once, at its first.
            jumps += isJump && !last.isJump;
            last.isJump = isJump;
            swings += last.swings.SwingsBack(step);
            if (std::abs(step) > kFast) film.Mark("bend");
        } else {
            last = {};
        }
        last.feet = feet;
        last.angle = angle;
        last.distance = distance;
    }

    void LookAtHero() {
        constexpr float kHidden = 0.25f;
        const bool isHidden = SeenShare(BodyOfHero()) < kHidden;
        hidden += isHidden;
        // Counts frames in steps of three, since only every third is examined; Report multiplies
        // the hidden looks by three for the same reason.
        hides = isHidden ? hides + kEvery : 0;
        longest = std::max(longest, hides);
        // True once for each long spell: when hides goes from 15 to 18, but no longer at 21.
        longOnes += hides > kLong && hides - kEvery <= kLong;
        if (hides > kLong) film.Mark("hidden");
        // One picture in six frames, so the 24 of a strip span 144 frames, more than two seconds.
        if (film.Runs() && frames % (2 * kEvery) == 0) film.Add();
    }

    int frames = 0, looks = 0, near = 0, hidden = 0, hides = 0, longest = 0, longOnes = 0;
    int fast = 0, jumps = 0, swings = 0;
    float turned = 0, fastest = 0;
    struct {
        Vector feet{};
        float angle = 0, distance = 0;
        Swings swings;
        bool isJump = false;
    } last;
};
Witness witness;

// How somebody holds the stick, or the direction buttons.
class Hand {
public:
    explicit Hand(bool hasEightWays) : eightWays(hasEightWays) {}
    PadInput Toward(const Vector& goal) {
        constexpr float kEighth = kPi / 4, kOffTheWay = 30 * kDegree;
        const float turn = LevelHeading(CharaMain.GetPosition(), goal) - AngleOfView();
        // Directions lie 45 degrees apart, and one is kept until it is off by more than 30, not
        // 22.5. Without that margin he would flicker between two of them at the border.
        if (!eightWays || std::abs(AngleLimit(turn - way)) > kOffTheWay) {
            way = eightWays ? kEighth * std::round(turn / kEighth) : turn;
        }
        const auto axis = [](float value) { return static_cast<uint8_t>(128 + std::lround(127 * value)); };
        return {.lx = axis(std::sin(way)), .ly = axis(std::cos(way))};
    }

private:
    bool eightWays;
    float way = 0;
};

Play StrollTo(const Vector& goal, Hand& hand) {
    constexpr float kNear = 10, kLeast = 4;
    constexpr int kHeld = 8, kPatience = 40;  // frames
    for (const Vector& corner : FindPath(goal, kNear)) {
        // So large that the first look at the progress always passes.
        float before = 1e9f;
        for (int frame = 0; DistanceTo(corner) > kNear; frame++) {
            static PadInput input;
            // Held for 8 frames even if the view turns meanwhile, as a person would. Frame 0
            // always sets it anew, so nothing is left over from another corner.
            if (frame % kHeld == 0) input = hand.Toward(corner);
            if (frame % kPatience == 0) {
                // Fewer than 4 units gained in 40 frames: he is stuck, and WalkAbout chooses
                // another place.
                if (before - DistanceTo(corner) < kLeast) co_return;
                before = DistanceTo(corner);
            }
            co_await NextFrame{input};
            if (!WalksOnFloor() || Menace() >= 0) co_return;
        }
    }
}

// To a room or a way, not to the stairs.
Vector SomePlace(std::minstd_rand& dice) {
    constexpr int kAside = 30;
    for (;;) {
        const int cell = static_cast<int>(dice() % kFloorCells);
        const uint32_t flags = NowDngMap->layout.cells[cell].flags;
        if (!(flags & (kCellRoom | kCellWay)) || (flags & (kCellUpStair | kCellDownStair))) continue;
        Vector place = CellCentre(cell % kFloorSide, cell / kFloorSide);
        // Between 30 to one side and 29 to the other of the cell's middle.
        place.x += static_cast<float>(static_cast<int>(dice() % (2 * kAside)) - kAside);
        place.z += static_cast<float>(static_cast<int>(dice() % (2 * kAside)) - kAside);
        return place;
    }
}

// Over random floors, each for a minute or two.
Play WalkAbout(int dungeon, bool hasEightWays, int enough) {
    constexpr int kPlaces = 40, kOnFloor = 5400;
    // Each walk has a seed of its own, and the same one each time: dungeon 3 with eight ways gets
    // 8.
    std::minstd_rand dice(static_cast<uint32_t>(2 * dungeon + hasEightWays + 1));
    const DungeonRow& row = GetDungeonRow(dungeon);
    Hand hand(hasEightWays);
    while (witness.Looks() < enough) {
        const int floor = static_cast<int>(dice() % static_cast<uint32_t>(row.floors));
        // Fixed floors are passed over; the draw counts from 0, the floors from 1.
        if (row.FindFixed(floor)) continue;
        DressFor(dungeon, floor + 1);
        co_await BeginOnFloor(dungeon, floor + 1);
        // At most 5400 looks, a minute and a half, on one floor, and never beyond what the whole
        // walk needs.
        const int until = std::min(witness.Looks() + kOnFloor, enough);
        WatchFrames([] { witness.Look(); });
        for (int place = 0; place < kPlaces && mode == kModeDungeon && witness.Looks() < until; place++) {
            if (!WalksOnFloor()) co_await SeeItThrough();
            if (Menace() >= 0) co_await Fight();
            co_await Refresh();
            if (WalksOnFloor()) co_await StrollTo(SomePlace(dice), hand);
        }
        // Taken off before the next floor is begun, so that its beginning isn't watched.
        WatchFrames(nullptr);
        LookAway(true);
    }
}

class Walk : public testing::TestWithParam<int> {};

TEST_P(Walk, SeesWhereHeGoes) {
    constexpr float kMostNear = 0.01f;
    // The count grows by three, so 18 are six looks in a row without seeing him, and a seventh
    // fails.
    constexpr int kLongestHidden = 18;  // as looks tell it, every third frame
    // Even numbers walk with the stick, odd ones with eight directions: 7 is dungeon 3 with eight.
    const int dungeon = GetParam() / 2;
    const bool hasEightWays = GetParam() % 2;
    const int minutes = Asked("GAME_WALK");
    const std::string name = "walk-" + std::to_string(dungeon) + (hasEightWays ? "-eight" : "-stick");
    witness = {};
    film.Begin(name, Asked("GAME_WALK_FILM"));
    PlayGame(name, [&]() -> Play {
        LookAway(true);
        co_await Wait(60);
        // Without GAME_WALK 600 looks are enough, ten seconds of walking.
        co_await WalkAbout(dungeon, hasEightWays, minutes ? 3600 * minutes : 600);
    });
    // Once more, in case the play ended before WalkAbout got to do it.
    WatchFrames(nullptr);
    std::printf("%s: %s", name.c_str(), witness.Report().c_str());
    EXPECT_LT(witness.Near(), kMostNear);
    EXPECT_LE(witness.LongestHidden(), kLongestHidden);
}
INSTANTIATE_TEST_SUITE_P(Run, Walk, testing::Range(0, 2 * kDungeons));

}  // namespace

// Whether one sees the fight: somebody goes from monster to monster and never turns the view. Every tenth frame is
// drawn, and its depth tells how much of the hero and of the nearest awake monster nothing covers, the hero's own back
// included. The development menu leads to the floors.
//
//     build/release/game_runs --gtest_filter='Run/Sight.*'
//
// GAME_SIGHT="3 8 12" looks at those floors, each once for every member, and longer. GAME_SIGHT_KEEPS=1 keeps whom he
// fights in view. GAME_SIGHT_SHOW=1 takes a picture of each look at which one of the two is hidden.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/monster_record.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/dungeon_rows.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/eyewitness.h"
#include "runs/outfit.h"

namespace {

// Copies only the spheres marked as used, so the list may be shorter than kSpheres. The slot has
// to be valid: LookAtBoth passes Menace() only after Look has found it to be at least 0.
std::vector<Ball> BodyOf(int slot) {
    const MONSTOR_BODY_COL& spheres = MainMonstorUnit.bodyCol[slot];
    std::vector<Ball> body;
    for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
        if (spheres.used[i]) body.push_back({spheres.pos[i], spheres.radius[i]});
    }
    return body;
}

// He doesn't see it himself. Whoever is near enough to strike counts when he would see it from a step aside.
bool IsBehindWalls(int slot) {
    constexpr float kNear = 40, kStep = 16, kEyes = 14, kFar = 150;
    // Each call fills this array anew. The span below takes its length from the count just
    // returned, so polygons left over from an earlier call are never tested.
    static CCPoly polys[4000];
    const auto eyesAt = [](const Vector& feet) { return Vector{feet.x, feet.y + kEyes, feet.z, 1}; };
    const Vector hero = eyesAt(CharaMain.GetPosition());
    const Vector foe = eyesAt(MainMonstorUnit.slotModel[slot][0].GetPosition());
    const std::span walls(polys, static_cast<size_t>(NowFloor->setCollisionData(polys, hero, kFar, 1)));
    // A negative result of CheckHit means that no polygon lies between the two points.
    const auto isFree = [&](const Vector& from, const Vector& to) {
        Vector hit;
        return CheckHit(hit, walls, from, to, 0, 0) < 0;
    };
    if (isFree(hero, foe)) return false;
    // Beyond kNear a hidden foe counts as behind walls at once; only a closer one is worth the two
    // steps aside.
    if (DistVector(hero, foe) > kNear) return true;
    const Vector way = LevelDirection(hero, foe);
    return std::ranges::none_of(std::array{kStep, -kStep}, [&](float side) {
        // The level direction turned by a right angle. If way is (0, 0, 1), the two places are 16
        // to either side along x. The step itself must be free too, or a place on the far side of
        // a wall would count.
        const Vector there = {hero.x + side * way.z, hero.y, hero.z - side * way.x, 1};
        return isFree(hero, there) && isFree(there, foe);
    });
}

// Look is called once a frame and does everything: it decides whether there is a fight, switches
// drawing on and off, and collects the counts that Looks, Hidden and Report turn into shares. The
// counts run on over all fights until the whole object is assigned anew.
class Witness {
public:
    bool takesPictures = false;

    void Look() {
        // The order matters: Menace() must be known to be at least 0 before IsBehindWalls uses it
        // as an index.
        const bool fights = mode == kModeDungeon && WalksOnFloor() && NowCamera == &MainCamera && Menace() >= 0 &&
                            !IsBehindWalls(Menace());
        if (!fights) {
            // A new fight starts its count of frames afresh and forgets the last view, so whatever
            // the camera did between two fights counts neither as a turn nor as a jump.
            frames = 0;
            last = {};
            LookAway(true);
            return;
        }
        Nurse();
        LookAtCamera();
        if (frames > 0 && frames % kEvery == 0) LookAtBoth();
        frames++;
        // Drawing is switched on ahead of the look that needs it. With frames at 9 before the
        // increment, LookAway(false) lets the next frame be drawn, and the call that finds frames
        // at 10 reads its depth. For pictures the last four frames of each ten are drawn.
        LookAway((frames - 1) % kEvery < kEvery - (takesPictures ? 4 : 1));
    }
    int Looks() const { return looks; }
    float Hidden() const { return Share(hidden); }
    std::string Report() const {
        const auto percent = [&](int count) { return 100 * Share(count); };
        // Frames to minutes, at 60 a second. At least one frame is assumed, so a run without any
        // fight divides by no zero. Three swings in 1800 frames are half a minute's worth, thus 6
        // a minute.
        const float minutes = static_cast<float>(std::max(turned, 1)) / 3600;
        char line[200];
        std::snprintf(line, sizeof line,
                      "%5d looks  hidden %4.1f%%  hero %4.1f  foe %4.1f  close %4.1f  turns %3.0f deg/s  fast %4.1f%%  "
                      "swings %4.1f/min  jumps %4.1f/min\n",
                      looks, percent(hidden), percent(heroHidden), percent(foeHidden), percent(close),
                      turn / kDegree * 60 / static_cast<float>(std::max(turned, 1)),
                      100 * static_cast<float>(fast) / static_cast<float>(std::max(turned, 1)),
                      static_cast<float>(swings) / minutes, static_cast<float>(jumps) / minutes);
        return line;
    }

private:
    static constexpr int kEvery = 10;
    static constexpr float kDegree = kPi / 180;

    // Without a single look the share is 0, which reads like a perfect result; that is why the
    // test also asks for a least number of looks.
    float Share(int count) const { return looks ? static_cast<float>(count) / static_cast<float>(looks) : 0; }

    // Nobody falls, and nothing wears out.
    static void Nurse() {
        CUserStatus& party = *UserStatus;
        party.life[party.member] = party.maxLife[party.member];
        party.water[party.member] = party.maxWater[party.member];
        // A member may have no weapon in hand, hence the test of the pointer.
        if (WEAPON_HAVE* tool = party.EquippedWeapon(party.member)) tool->durability = tool->maxDurability;
    }

    // How calmly it moves: how fast it turns, and whether it turns back soon after.
    void LookAtCamera() {
        // 90 degrees a second are 1.5 degrees a frame; kJump is a change of distance within one
        // frame.
        constexpr float kFast = 90 * kDegree / 60, kJump = 6;
        const float angle = MainCamera.GetAngleH(), distance = DistVector(MainCamera.pos, MainCamera.ref);
        if (last.isThere) {
            const float step = AngleLimit(angle - last.angle);
            turned++;
            turn += std::abs(step);
            fast += std::abs(step) > kFast;
            const bool isJump = std::abs(distance - last.distance) > kJump;
            // Only the start of a jump counts. Distances of 50, 60, 70 and 70 change by 10, 10 and
            // 0, which makes one jump and not two.
            jumps += isJump && !last.isJump;
            last.isJump = isJump;
            swings += last.swings.SwingsBack(step);
        }
        last.isThere = true;
        last.angle = angle;
        last.distance = distance;
    }

    void LookAtBoth() {
        // Somebody counts as hidden when less than a quarter of his body is seen.
        constexpr float kHidden = 0.25f, kClose = 35;
        const bool hidesHero = SeenShare(BodyOfHero()) < kHidden, hidesFoe = SeenShare(BodyOf(Menace())) < kHidden;
        looks++;
        heroHidden += hidesHero;
        foeHidden += hidesFoe;
        // A look at which both are hidden counts once here, so this may be less than heroHidden
        // and foeHidden together: 4 and 3 with one in common make 6.
        hidden += hidesHero || hidesFoe;
        close += DistVector(MainCamera.pos, MainCamera.ref) < kClose;
        if (takesPictures && (hidesHero || hidesFoe)) {
            Show(std::to_string(looks) + (hidesHero ? "-hero" : "") + (hidesFoe ? "-foe" : ""));
        }
    }

    int frames = 0, looks = 0, heroHidden = 0, foeHidden = 0, hidden = 0, close = 0;
    int turned = 0, fast = 0, swings = 0, jumps = 0;
    float turn = 0;
    struct {
        bool isThere = false, isJump = false;
        float angle = 0, distance = 0;
        Swings swings;
    } last;
};

// Takes any living monster that isn't in tried, without asking whether it sleeps. At equal
// distance the lower slot wins; -1 means that nobody is left.
int NearestSleeper(const std::vector<int>& tried) {
    int nearest = -1;
    float least = 1e9f;
    for (int slot = 0; slot < kMonsters; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        if (!monster.IsThere() || monster.life <= 0 || std::ranges::count(tried, slot)) continue;
        const float distance = DistanceTo(MainMonstorUnit.slotModel[slot][0].GetPosition());
        if (distance < least) least = distance, nearest = slot;
    }
    return nearest;
}

// From one to the next, until there were so many looks.
Play FightAll(const Witness& witness, int looks) {
    std::vector<int> tried;
    while (WalksOnFloor() && witness.Looks() < looks) {
        const int next = NearestSleeper(tried);
        if (next < 0) co_return;
        // Noted before he sets out, so a monster that he can't reach or beat isn't chosen again
        // and the loop comes to an end.
        tried.push_back(next);
        co_await WalkOnFloor(MainMonstorUnit.slotModel[next][0].GetPosition(), 40);
        // Walking and fighting may both end with him no longer walking on the floor, so this is
        // asked anew after each.
        if (WalksOnFloor()) co_await Fight();
        if (!WalksOnFloor()) co_await SeeItThrough();
    }
}

class Sight : public testing::TestWithParam<int> {};

TEST_P(Sight, ShowsBoth) {
    constexpr int kLooks = 100, kManyLooks = 1500, kMostVisits = 12;
    constexpr float kMostHidden = 0.05f, kWithBadLuck = 0.2f;
    const int dungeon = GetParam();
    const std::vector<int> chosen = AskedList("GAME_SIGHT", "");
    const std::vector<int> floors = chosen.empty() ? std::vector{3} : chosen;
    // Static, because the function given to WatchFrames captures nothing. It outlives one
    // dungeon's test, so it is cleared for the next.
    static Witness witness;
    witness = {};
    witness.takesPictures = Asked("GAME_SIGHT_SHOW");
    PlayGame("sight-" + std::to_string(dungeon), [&]() -> Play {
        LookAway(true);
        PlayerHabits.eats = false;
        if (Asked("GAME_SIGHT_KEEPS")) {
            LookAfterThings = [] {
                // Sets a target only while none is held, so a lock that exists isn't moved to
                // another monster.
                if (BtActStatus.lockTarget < 0) BtActStatus.lockTarget = Menace();
            };
        }
        co_await Wait(60);
        for (const int floor : floors) {
            DressFor(dungeon, floor);
            const int members = !chosen.empty() ? Party().partySize : 1;
            for (int who = 0; who < members; who++) {
                // A total and not a number for this member alone, as the looks run on. With three
                // members each gets 500: if the first stops at 503, the second goes on to 1003.
                const int enough = witness.Looks() + (!chosen.empty() ? kManyLooks / members : kLooks);
                // A floor may run out of monsters before there are enough looks; then it is begun
                // again, up to kMostVisits times.
                for (int visit = 0; visit < kMostVisits && witness.Looks() < enough; visit++) {
                    co_await BeginOnFloor(dungeon, floor);
                    WatchFrames([] { witness.Look(); });
                    co_await ChangeMember(who);
                    co_await FightAll(witness, enough);
                    // The watch ends before the next BeginOnFloor, so only frames of FightAll and
                    // the change of member are looked at.
                    WatchFrames(nullptr);
                    LookAway(true);
                }
            }
        }
    });
    WatchFrames(nullptr);
    std::printf("dungeon %d: %s", dungeon, witness.Report().c_str());
    // 100 / 3 is 33, so at least 34 looks are needed.
    EXPECT_GT(witness.Looks(), kLooks / 3);
    // The short run allows more: of 100 looks 19 may be hidden, but not 20.
    EXPECT_LT(witness.Hidden(), !chosen.empty() ? kMostHidden : kWithBadLuck);
}
INSTANTIATE_TEST_SUITE_P(Run, Sight, testing::Range(0, kDungeons));

}  // namespace

// Wherever one gets to on foot, one gets away from, and nobody falls out of the world: in all towns, also when somebody
// has built them by dice, and in all small places.
//
// The development menu leads there. The ground is flooded with the game's own steps from where one arrives, and the
// controllers walk some of the ways that were found so. GAME_LAYOUTS=200 builds so many towns of each kind (20 minutes
// for all); GAME_SEED=n builds one again.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <random>
#include <unordered_map>
#include <vector>

#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/town_rows.h"
#include "runs/developer.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/hero/player_control_local.h"
#include "town/hero/way_out.h"
#include "town/town_debug.h"
#include "town/town_local.h"

namespace {

// Finds out whether one can walk into a spot with no way back, or off the ground altogether. A
// Flood turns steps in eight directions into a graph of places; LookAround takes the falls from it
// and, through FindTraps, the places that don't lead home, then prints and counts them.
// WalkEverywhere does this for a map as it is found, then cleared, then built by dice, and gives
// up with the sum at the end. Two further plays put a single part on the ground and steer the hero
// by stick, off a raised yard and away from a gate. They share the one TownWorld, so each enters
// its map and clears the ground before it builds.
constexpr int kWays = 8;

// Places are only appended, so the numbers in next, from and cells stay good while the vector
// grows. References into it don't. Number 0 is where the flood begins.
class Flood {
public:
    explicit Flood(float pace) : pace(pace) {}

    struct Place {
        Vector at;
        // By direction. -1 is a step that isn't taken, because it ends out of the world or
        // StaysAbove rules it out.
        int next[kWays] = {-1, -1, -1, -1, -1, -1, -1, -1};
        int from = -1;
        bool back = false;  // one gets back to where it began
    };
    std::vector<Place> places;
    std::vector<Vector> falls;  // from here, out of the world

    // With `until`, it stops as soon as a step lands on the home ground of that other flood.
    // Without it, the whole reachable ground is searched and each place learns whether it leads
    // back to the first.
    void Run(const Vector& from, const Flood* until = nullptr) {
        Vector start = from;
        // With no ground at the start, places stays empty and the one fall is all there is to
        // tell.
        if (!FallToGround(start)) {
            falls.push_back(from);
            return;
        }
        Reach(start, -1);
        // LookOn appends what it finds, so this goes on until no step opens a new cell. First
        // found is first looked on, which makes the way kept in `from` one of fewest steps.
        for (size_t i = 0; i < places.size(); i++) {
            LookOn(i);
            for (const int next : places[i].next) {
                if (until && next >= 0 && until->IsHome(places[static_cast<size_t>(next)].at)) {
                    // LookBack is left out here, so no place of this flood is marked as leading
                    // back. Only `out` counts then.
                    out = true;
                    return;
                }
            }
        }
        LookBack();
    }
    // The cell is worked out with this flood's own pace, so a flood of finer steps can ask about
    // its points, too.
    bool IsHome(const Vector& at) const {
        const auto found = cells.find(Key(at));
        return found != cells.end() && places[static_cast<size_t>(found->second)].back;
    }
    bool out = false;  // it got to the ground of `until`

    // Follows `from` up to the beginning, whose -1 ends the loop, and turns the list round so that
    // it starts there.
    std::vector<Vector> WayTo(size_t place) const {
        std::vector<Vector> way;
        for (int i = static_cast<int>(place); i >= 0; i = places[static_cast<size_t>(i)].from)
            way.push_back(places[static_cast<size_t>(i)].at);
        std::ranges::reverse(way);
        return way;
    }

    // Where one steps over to what one doesn't get back from.
    void TellWaysIn(const char* what) const {
        for (const Place& place : places) {
            for (const int next : place.next) {
                if (!place.back || next < 0 || places[static_cast<size_t>(next)].back) continue;
                const Vector& to = places[static_cast<size_t>(next)].at;
                std::printf("  %s: by %.0f %.0f %.0f to %.0f %.0f %.0f\n", what, place.at.x, place.at.y, place.at.z,
                            to.x, to.y, to.z);
            }
        }
    }

private:
    // Packs a cell into one number, 20 bits each for z and height. The 100000 keeps parts
    // positive: at pace 20, x = -30 gives -2 and so 99998. Rounding down keeps -5 and 5 in
    // different cells. Height counts in layers of 14, so ground at 0 and a floor at 30 above it
    // are two places.
    int64_t Key(const Vector& at) const {
        const auto part = [](float value, float size) {
            return static_cast<int64_t>(std::floor(value / size)) + 100000;
        };
        return (part(at.x, pace) << 40) + (part(at.z, pace) << 20) + part(at.y, 14);
    }
    // The first point to reach a cell stands for it from then on. Later steps into it get the same
    // number, though they may have ended a little beside that point.
    int Reach(const Vector& at, int from) {
        const auto [cell, isNew] = cells.try_emplace(Key(at), static_cast<int>(places.size()));
        if (isNew) places.push_back({.at = at, .from = from});
        return cell->second;
    }
    // He climbs up again, or doesn't jump down there.
    bool StaysAbove(const Vector& from, const Vector& to, float heading) const {
        constexpr float kClimbs = 4;
        if (to.y >= from.y - kClimbs) return false;
        Vector back = to;
        return WalkStraight(back, heading + kPi, pace) && back.y < from.y - kClimbs && !LeadsOnBelow(from, to);
    }
    void LookOn(size_t i) {
        // A copy, since Reach may move the whole vector when it appends.
        const Vector from = places[i].at;
        for (int way = 0; way < kWays; way++) {
            Vector at = from;
            const float heading = static_cast<float>(way) * 2 * kPi / kWays;
            int next = -1;
            if (!WalkStraight(at, heading, pace)) {
                // The fourth number carries the direction, 0 to 7, for LookAround to print.
                falls.push_back({from.x, from.y, from.z, static_cast<float>(way)});
            } else if (!StaysAbove(from, at, heading)) {
                next = Reach(at, static_cast<int>(i));
            }
            places[i].next[way] = next;
        }
    }
    // Turns all steps round and goes from the first place against them. Whatever is met that way
    // can walk to the beginning. It needs at least one place, which Run has made sure of.
    void LookBack() {
        std::vector<std::vector<int>> before(places.size());
        for (size_t i = 0; i < places.size(); i++) {
            for (const int next : places[i].next) {
                if (next >= 0) before[static_cast<size_t>(next)].push_back(static_cast<int>(i));
            }
        }
        std::vector<int> open{0};
        places[0].back = true;
        while (!open.empty()) {
            const int here = open.back();
            open.pop_back();
            for (const int from : before[static_cast<size_t>(here)]) {
                // Marks and asks in one go, so a place enters the list once, and circles come to
                // an end.
                if (std::exchange(places[static_cast<size_t>(from)].back, true)) continue;
                open.push_back(from);
            }
        }
    }

    float pace;
    std::unordered_map<int64_t, int> cells;
};

// Traps, each once.
std::vector<Vector> FindTraps(const Flood& flood) {
    std::vector<Vector> traps;
    for (const Flood::Place& place : flood.places) {
        if (place.back) continue;
        const auto near = [&](const Vector& trap) { return std::hypot(trap.x - place.at.x, trap.z - place.at.z) < 60; };
        if (std::ranges::any_of(traps, near)) continue;
        Flood fine(7);
        fine.Run(place.at, &flood);
        if (!fine.out) traps.push_back(place.at);
    }
    return traps;
}

constexpr float kPace = 20;

// Gives the number of faults, after printing each. Falls within 60 of one already told count as
// the same, so only the first direction found there is printed.
int LookAround(const Vector& from, const char* what) {
    Flood flood(kPace);
    flood.Run(from);
    // He was set down where nobody walks to. All else would count as a trap, too.
    if (2 * std::ranges::count_if(flood.places, &Flood::Place::back) < std::ssize(flood.places)) {
        std::printf("TRAP %s: nobody gets back to where he begins, %.0f %.0f %.0f\n", what, from.x, from.y, from.z);
        return 1;
    }
    int faults = 0;
    std::vector<Vector> told;
    for (const Vector& at : flood.falls) {
        const auto near = [&](const Vector& other) { return std::hypot(other.x - at.x, other.z - at.z) < 60; };
        if (std::ranges::any_of(told, near)) continue;
        told.push_back(at);
        std::printf("FALLS %s: out of the world near %.0f %.0f %.0f, way %.0f\n", what, at.x, at.y, at.z, at.w);
        faults++;
    }
    for (const Vector& at : FindTraps(flood)) {
        std::printf("TRAP %s: no way back from %.0f %.0f %.0f\n", what, at.x, at.y, at.z);
        faults++;
    }
    if (faults) flood.TellWaysIn(what);
    std::printf("%s: %zu places, %d faults\n", what, flood.places.size(), faults);
    return faults;
}

// A town as somebody builds it who has everything and no plan, but likes some corner best. Where a river runs out of
// it, he first builds wall to wall.
void BuildByDice(unsigned seed) {
    std::mt19937 dice(seed);
    const auto below = [&](int n) { return static_cast<int>(dice() % static_cast<unsigned>(n)); };
    CEditGround& ground = *TownWorld.pEditGround;
    ground.Clear();
    for (EDITPARTS_INFO& kind : EditPartsInfo.parts) {
        kind.placed = 0;
        // Three elements in four are done.
        for (EDITPARTS_INFO::Element& element : kind.elem) element.done = below(4) > 0;
    }
    int areas = 0;
    while (areas < CEditGround::kAreas && ground.area[areas]) areas++;
    const auto cell = [&](const CEditArea& area) {
        return area.GetPos(below(area.GetWidth()), 0, below(area.GetHeight()));
    };
    const Vector corner = cell(*ground.area[below(areas)]);
    if (const auto& rivers = GetTownRow(MapNo).rivers; rivers.count > 0) {
        const TownRow::River& river = rivers.item[below(rivers.count)];
        const CEditArea& area = *ground.area[river.area];
        const Vector close = area.GetPos(river.outX, 0, river.outZ);
        constexpr int kTries = 2000, kReach = 2;  // cells
        const auto near = [&](float middle) {
            // below(5) - 2 gives -2 to 2, so the part lands 1.5 units before to 2.5 units behind
            // the river's end.
            return middle + (static_cast<float>(below(2 * kReach + 1) - kReach) + 0.5f) * area.GetUnitSize();
        };
        for (int i = 0; i < kTries; i++) {
            const int kind = below(kPartKinds);
            const bool raises = ground.kinds[static_cast<size_t>(kind)].ChangeAltData() != 0;
            // Up to try 1000 only kinds that change heights are set, then any kind. What can't
            // stand is refused, hence the many tries. Turns run from -1 to 2.
            if (raises || i > kTries / 2) ground.SetMapParts(kind, {near(close.x), 0, near(close.z), 1}, below(4) - 1);
        }
    }
    for (int tries = 50 + below(2000); tries > 0; tries--) {
        const CEditArea& area = *ground.area[below(areas)];
        const float unit = area.GetUnitSize();
        Vector at = cell(area);
        // Every other part, on average, goes near the favourite corner, -3 to 2 cells from it
        // along each axis.
        if (below(2)) {
            at.x = corner.x + static_cast<float>(below(6) - 3) * unit;
            at.z = corner.z + static_cast<float>(below(6) - 3) * unit;
        }
        at.x += unit / 2;
        at.z += unit / 2;
        ground.SetMapParts(below(kPartKinds), at, below(4) - 1);
    }
    // Has to follow the last part set: the other plays here also call it after each change, before
    // anybody walks.
    ground.MakePartsBox();
    EditPartsObjectOnOff();
    ground.RemakeGrid();
}

struct Place {
    const char* name;
    int map;
};
// GoogleTest finds this by the type's namespace and prints the name instead of raw bytes.
void PrintTo(const Place& place, std::ostream* out) { *out << place.name; }

Play Enter(int map) {
    LookAway(true);
    co_await BeginInBuiltTown(map);
    co_await PressUntil(kPadCross, WalksInTown, "the end of the arrival");
    co_await Wait(60);
}

// As somebody holds the stick. People who stand in the way are passed.
Play WalkSomeWays() {
    // The dice have a fixed seed, so the same ground gives the same three ways each time.
    constexpr int kSomeWays = 3;
    const Vector gate = TownWorld.MainChara.GetPosition();
    Flood flood(kPace);
    flood.Run(gate);
    std::mt19937 dice(1);
    EdDebugEventEnable = 0;  // scenes would carry him off
    for (int i = 0; i < kSomeWays; i++) {
        // Each way found by the flood begins at the gate, so he has to be put back there first.
        TownWorld.MainChara.SetPosition(gate);
        const std::vector<Vector> way = flood.WayTo(dice() % flood.places.size());
        for (const Vector& to : way) co_await WalkTo(to.x, to.z, kPace / 2);
    }
    EdDebugEventEnable = 1;
}

// The coroutine keeps only a reference to its place, which must outlive the play. The test's
// parameter does.
Play WalkEverywhere(const Place& place) {
    co_await Enter(place.map);
    const Vector gate = TownWorld.MainChara.GetPosition();
    int faults = LookAround(gate, place.name);
    constexpr int kSeed = 48;  // in Tavoraki, walls once pushed people through each other there
    const int first = Asked("GAME_SEED", kSeed), count = Asked("GAME_LAYOUTS", 1);
    co_await WalkSomeWays();
    if (CanBuildHere()) {
        TownWorld.pEditGround->Clear();
        TownWorld.pEditGround->MakePartsBox();
        faults += LookAround(gate, "nothing built");
    }
    // GAME_SEED=50 with GAME_LAYOUTS=3 builds 50, 51 and 52. Where nothing can be built, the loop
    // doesn't begin.
    for (int i = first; i < first + count && CanBuildHere(); i++) {
        BuildByDice(static_cast<unsigned>(i));
        TownWorld.MainChara.SetPosition(gate);
        // Dice may have put a house on the gate. The flood then starts from wherever he stands
        // after this, not from the gate.
        StandOnOpenGround();
        char name[40];
        std::snprintf(name, sizeof name, "%s %d", place.name, i);
        faults += LookAround(TownWorld.MainChara.GetPosition(), name);
    }
    if (faults) GiveUp(std::to_string(faults) + " places without a way back, or without ground");
}

class Ground : public testing::TestWithParam<Place> {};

TEST_P(Ground, LeadsEverywhereAndBack) {
    const Place& place = GetParam();
    PlayGame(std::string("ground-") + place.name, [&place] { return WalkEverywhere(place); });
}

// The names become test names, so they must differ and hold only letters, digits and underscores.
constexpr Place kPlaces[] = {{"brellin", 0},   {"tavoraki", 1},   {"vovazi", 2},      {"quessa", 3},
                             {"rorezo", 4},    {"ropewalk", 14},  {"brickfield", 23}, {"bridge", 37},
                             {"roadsend", 40}, {"lockhouse", 42}, {"garden", 60}};

INSTANTIATE_TEST_SUITE_P(Run, Ground, testing::ValuesIn(kPlaces),
                         [](const auto& info) { return std::string(info.param.name); });

// --- Somebody has built a raised yard before the pool of Tavoraki's fall: nobody jumps down behind it, but elsewhere

Play JumpFromYard() {
    constexpr int kYard = 8;
    constexpr float kHigh = 30;
    co_await Enter(1);
    CEditGround& ground = *TownWorld.pEditGround;
    ground.Clear();
    if (ground.SetMapParts(kYard, {750, 0, 1550, 1}, 0) < 0) GiveUp("it can't stand there");
    ground.MakePartsBox();
    CCharacter& hero = TownWorld.MainChara;
    // Set one above the yard, at 31, to settle on it. Below 29 he counts as fallen.
    hero.SetPosition({740, kHigh + 1, 1430, 1});
    for (int i = 0; i < 120; i++) co_await NextFrame{TowardInTown(740, 1000)};
    if (hero.GetPosition().y < kHigh - 1) GiveUp("he is caught at the pool");
    // The goal is reckoned anew from where he is in each frame, so it stays 100 ahead and he never
    // arrives.
    for (int i = 0; i < 180; i++) co_await NextFrame{TowardInTown(hero.GetPosition().x - 100, 1450)};
    if (hero.GetPosition().y > 1) GiveUp("he doesn't get down");
}

TEST(Run, GroundIsLeftOnlyWhereAWayLeadsOn) { PlayGame("yard-edge", JumpFromYard); }

// --- Somebody has built right inside the gate

struct Gate {
    const char* name;
    int town, kind;
    float x, z;
    int turns = 0;
};
void PrintTo(const Gate& gate, std::ostream* out) { *out << gate.name; }

// Builds the part, lets the arrival run again, and asks that he ends near the gate, in no house,
// and can walk off.
Play ArriveBehind(const Gate& built) {
    constexpr int kArrival = 128;
    co_await Enter(built.town);
    CEditGround& ground = *TownWorld.pEditGround;
    // A copy, because it must still tell the old place after he has moved.
    const Vector gate = TownWorld.MainChara.GetPosition();
    ground.Clear();
    if (ground.SetMapParts(built.kind, {built.x, 0, built.z, 1}, built.turns) < 0) GiveUp("it can't stand there");
    ground.MakePartsBox();
    EditPartsInfo.SetCompEvent(built.kind, 1);  // it has had its feast
    // Some arrivals begin a scene, and one is elsewhere after it.
    const auto isHere = [gate] {
        const Vector& at = TownWorld.MainChara.GetPosition();
        return std::hypot(at.x - gate.x, at.z - gate.z) < 250;
    };
    // The first round runs in any case, as he already stands at the gate and would pass for
    // arrived. Up to seven more follow while scenes leave him elsewhere.
    for (int i = 0; i == 0 || (i < 8 && !isHere()); i++) {
        RunEvent(kArrival);
        co_await Wait(6);
        co_await SeeScene();
    }
    if (!isHere()) GiveUp("he arrives elsewhere");
    const Vector at = TownWorld.MainChara.GetPosition();
    if (ground.GetParts(at)) GiveUp("he arrives in a house");
    // He isn't put back between directions, so each push starts where the last one ended. The
    // goals lie 1000 around the arrival point, the first along z, the third along x. Being more
    // than 100 away from that point once is enough.
    for (int way = 0; way < 8; way++) {
        const float angle = static_cast<float>(way) * kPi / 4;
        for (int i = 0; i < 90; i++)
            co_await NextFrame{TowardInTown(at.x + 1000 * std::sin(angle), at.z + 1000 * std::cos(angle))};
        const Vector& now = TownWorld.MainChara.GetPosition();
        if (std::hypot(now.x - at.x, now.z - at.z) > 100) co_return;
    }
    GiveUp("he doesn't get away");
}

class Gates : public testing::TestWithParam<Gate> {};

TEST_P(Gates, LetInWhoeverArrivesBehindAHouse) {
    const Gate& gate = GetParam();
    PlayGame(std::string("gate-") + gate.name, [&gate] { return ArriveBehind(gate); });
}

constexpr Gate kGates[] = {{"brellin", 0, 4, 50, 550},
                           {"tavoraki", 1, 0, 1600, 650},
                           {"quessa", 3, 11, 50, 750},
                           {"workbench", 0, 6, 100, 450, -1}};

INSTANTIATE_TEST_SUITE_P(Run, Gates, testing::ValuesIn(kGates),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace

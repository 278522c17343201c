/*
 * Turns a town's stored layout into an ordered list of plots and sets them down through the
 * building mode, as a player would with the pad. PlanOfTown reads and sorts the layout;
 * BuildByPlan walks the terraces in random order and builds on each what can stand there at that
 * moment. Whatever can't stand yet is passed over without an error, so callers repeat the call as
 * more parts are found. Building mode has to be entered and left around each terrace, which
 * BuildOn does.
 */
#include "runs/town_builder.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "core/archive.h"
#include "core/dataset.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_rows.h"
#include "platform/reader.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/map/formats.h"
#include "town/town_local.h"

Play BeginBuilding() {
    constexpr int kSoon = 60;
    // Each try sees a scene through first, then presses Select and looks again 60 frames later.
    // The ninth look gives up.
    for (int tries = 0; TownMode.GameMode != kTownBuilding; tries++) {  // the hour may turn in that moment
        if (tries == 8) GiveUp("in vain: building");
        co_await SeeScene();
        co_await Press(kPadSelect);
        co_await Wait(kSoon);
    }
    co_await Wait(kSoon);
}

Play EndBuilding() {
    // A menu may still be open, and Select is pressed only once building mode itself is back.
    co_await PressUntil(
        kPadCircle, [] { return TownMode.GameMode == kTownBuilding; }, "the way out of the menu");
    co_await Wait(60);
    co_await Press(kPadSelect);
    co_await Until([] { return TownMode.GameMode != kTownBuilding; }, "the town again");
    co_await Wait(60);
    // The event is still pending when the mode has changed. Looking for a scene before it clears
    // could find none and walk on into it.
    co_await Until([] { return !TownMode.goto_cmp_event; }, "what comes out of the dark");
    co_await SeeScene();
}

static const CMapParts& TemplateOf(int kind) { return TownWorld.pEditGround->kinds[static_cast<size_t>(kind)]; }

std::vector<Plot> PlanOfTown() {
    constexpr float kIntoCell = 10;  // the middle of an even number of cells lies between them
    const auto& kinds = TownWorld.pEditGround->kinds;
    // Used only for parts that stand in a river, so a layout without them needs no river kind.
    const auto river = std::ranges::find(kinds, kGroundRiver, &CMapParts::ground_type);
    std::vector<Plot> plan;
    int size = 0;
    LoadFile2((std::string(TownWorld.EditDataDir) + "gdata0.edt").c_str(), read_buffer, &size);
    // Reads straight from the shared buffer, so nothing else may be loaded into it before the loop
    // ends.
    const Reader file(read_buffer.first(static_cast<size_t>(size)));
    for (size_t i = 0; i < file.U16(LayoutFile::kCount); i++) {
        SV_PLACED_PARTS part;
        const size_t record = LayoutFile::kHeaderSize + LayoutFile::kPartSize * i;
        std::memcpy(&part, file.Sub(record, LayoutFile::kPartSize).data(), sizeof part);
        const Vector at{part.x + kIntoCell, part.y, part.z + kIntoCell, 1};
        // The river goes in as a plot of its own at the same place, because the part can't stand
        // there without it.
        if (TemplateOf(part.kind).StandsInRiver()) plan.push_back({river->number, 0, at});
        // Brings turns into 0 to 3: a stored -1 becomes 3.
        plan.push_back({part.kind, (part.rotation + 4) % 4, at});
    }
    // Ground gets -1 and comes first, river parts get kPartKinds and come behind every kind. The
    // rest sort by kind, which puts equal ones side by side, so BuildOn needn't choose the part
    // again. Being stable, the sort keeps the layout's order among equals.
    std::ranges::stable_sort(plan, {}, [](const Plot& plot) {
        const CMapParts& part = TemplateOf(plot.kind);
        if (part.ground_type == kGroundLake || part.ChangeAltData() != 0) return -1;
        return part.StandsInRiver() ? kPartKinds : plot.kind;
    });
    return plan;
}

// It can be set down there now. Who wishes to live on a yard waits for it.
static bool CanStand(const Plot& plot) {
    CEditGround& ground = *TownWorld.pEditGround;
    const EDITPARTS_INFO& piece = EditPartsInfo.parts[plot.kind];
    const auto wantsYard = [&plot](const Wish& wish) {
        return wish.kind == plot.kind && std::ranges::count(wish.terms, Wish::raised, &Wish::Term::word) > 0;
    };
    // Turns go back to the layout's range of -1 to 2 here: 3 becomes (3 + 1) % 4 - 1 = -1, while 0
    // to 2 stay.
    return CheckPartsInfo(&piece) && piece.placed < piece.count &&
           !ground.CheckPlace(plot.kind, plot.at, (plot.turns + 1) % 4 - 1).obstacle &&
           (std::ranges::none_of(GetTownRow(MapNo).wishes, wantsYard) || ground.GetAlt_i(plot.at) > 0);
}

static int TerraceAt(const Vector& at) { return TownWorld.pEditGround->GetAreaCode(at); }

// The building cursor doesn't leave the terrace on which one begins.
static Play GoToTerraceOf(Vector plot) {
    constexpr float kInside = 25;
    const int terrace = TerraceAt(plot);
    // Two opposite corners, 25 away from him, must lie on the terrace too, so he doesn't stop
    // right at its edge.
    return GoWhere(plot, [terrace](const Vector& at) {
        return TerraceAt({at.x - kInside, at.y, at.z - kInside, 1}) == terrace &&
               TerraceAt({at.x + kInside, at.y, at.z + kInside, 1}) == terrace;
    });
}

static Play BuildOn(int terrace, const std::vector<Plot>& plan) {
    // Asked anew for each plot, since every part set down uses up stock and takes up ground.
    const auto isNext = [terrace](const Plot& plot) { return TerraceAt(plot.at) == terrace && CanStand(plot); };
    // Looks first whether anything can be built, to spare the walk and the change of mode.
    const auto first = std::ranges::find_if(plan, isNext);
    if (first == plan.end()) co_return;
    co_await GoToTerraceOf(first->at);
    co_await BeginBuilding();
    for (const Plot& plot : plan) {
        if (!isNext(plot)) continue;
        if (Building.NowSelectParts == plot.kind) {  // there are more of it
            co_await PointAt(plot.at.x, plot.at.z);
            co_await Press(kPadCross);
            co_await Wait(60);
        } else {
            co_await SetDown(plot.kind, plot.at.x, plot.at.z, plot.turns);
        }
    }
    co_await EndBuilding();
}

// The plan is taken by value because the coroutine pauses many times; BuildOn's reference points
// to this copy. One pass only: what becomes possible on a terrace already visited waits for the
// next call.
Play BuildByPlan(std::vector<Plot> plan) {
    std::vector<int> terraces;
    while (terraces.size() < CEditGround::kAreas && TownWorld.pEditGround->area[terraces.size()])
        terraces.push_back(static_cast<int>(terraces.size()));
    std::ranges::shuffle(terraces, PlayerDice);
    for (const int terrace : terraces) co_await BuildOn(terrace, plan);
}

// The whole game as one, from the title to the Garden, as a player must play it: with the first controller and without
// developers' keys.
//
// Only what lies below is found at once, as its floors give it, and before great ones he has on him what one has by
// then: descent_run.cpp walks the floors. Fights with great ones are fought. Who plays is another one each time: dice
// choose what he leaves below, and in which order he builds, asks and celebrates; some skip each scene, miss whatever
// wants its moment, and ask nobody a second time.
//
//     build/release/game_runs --gtest_also_run_disabled_tests --gtest_filter='*Journey*/patient'
//
// It takes some minutes. "hasty" and "clumsy" play as well, each in a process of its own. GAME_DICE=9 throws other
// dice, and several can be thrown at the same time. GAME_JOURNEY=3 ends it behind Quessa, the third chapter from 0.
// ./test plays each town by itself: there whoever comes has what the towns before it gave.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <iterator>

#include "battle/dungeon_services.h"
#include "event/event_info.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/dungeon_rows.h"
#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/members.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/board_player.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/outfit.h"
#include "runs/story_player.h"
#include "runs/town_builder.h"
#include "runs/town_finisher.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

enum Map { kBrellin, kTavoraki, kVovazi, kQuessa, kRorezo, kRopewalk = 14, kBridge = 37, kRoadsEnd = 40, kGarden = 60 };
enum Scene { kTurn = 11, kFarewell = 16 };

Play GoOnTo(int map) {
    co_await TravelTo(map);
    co_await Watch("arrival");
    co_await Look("arrival");
}

// What is left to be done when all wishes are met. Who builds on is thanked.
Play TakeLeave(const Town& town) {
    if (!IsTold(SceneFlag(town.map, kWishesMetEvent))) {
        co_await BeginBuilding();
        co_await EndBuilding();
    }
    EXPECT_TRUE(IsTold(SceneFlag(town.map, kWishesMetEvent)));
    co_await LookIntoHouses();
    co_await BeatGreatOne(town);
    co_await WaitForScene(SceneFlag(town.map, kFarewell));
    co_await Look("farewell");
}

// --- Brellin

// Minna and Tobit fetch their father, outdoors and by day.
Play CelebrateInBrellin(int kind) {
    constexpr int kLodging = 0, kUntilHeComes = 100;
    if (kind != kLodging) co_return co_await ComeBy(kind);
    for (const CNPCharacter& child : EdVillager) {
        const auto isOut = [&child] {
            return child.appears && (!std::strcmp(child.name, "p47a") || !std::strcmp(child.name, "c04cat"));
        };
        for (int tries = 0; tries < 20 && isOut() && !EditPartsInfo.GetCompEvent(kLodging); tries++) {
            const Vector at = child.GetPosition();
            co_await GoTo(at, 20);
            for (int step = 0; step < 4; step++) co_await NextFrame{TowardInTown(at.x, at.z)};
            co_await Press(kPadCross);
            co_await Wait(kUntilHeComes);
            co_await Watch("miller");
        }
    }
}

constexpr Town kOfBrellin{
    .map = kBrellin, .before = {700, 0, -40, 1}, .hole = {700, 0, -150, 1}, .celebrate = CelebrateInBrellin};

Play PlayBrellin() {
    constexpr int kRudaJoins = 13;
    co_await Look("arrival");
    co_await FinishTown(kOfBrellin);
    co_await WaitForScene(SceneFlag(kBrellin, kRudaJoins));
    co_await TakeLeave(kOfBrellin);
}

// --- Tavoraki

constexpr Town kOfTavoraki{.map = kTavoraki, .before = {300, 0, 1700, 1}, .hole = {190, 0, 1700, 1}, .met = 961};

// Ripples lie clear of the mist, but not the sea.
bool SeaLiesInMist() {
    for (const CMapParts& object : TownWorld.pEditGround->mapObject) {
        CFrame* const sea = object.water_frame ? object.water_frame->SearchFrame("cube1") : nullptr;
        if (sea) return sea->attr.fog != 0;
    }
    return false;
}

Play PlayTavoraki() {
    co_await GoOnTo(kTavoraki);
    EXPECT_TRUE(SeaLiesInMist());
    co_await FinishTown(kOfTavoraki);
    co_await TakeLeave(kOfTavoraki);
    co_await GoOnTo(kRopewalk);
}

// --- Vovazi: its clocks agree when somebody hears them in the inn.

constexpr Town kOfVovazi{.map = kVovazi, .before = {1000, 0, 560, 1}, .hole = {1000, 0, 350, 1}, .met = 971};

Play PlayVovazi() {
    co_await GoOnTo(kVovazi);
    co_await FinishTown(kOfVovazi);
    co_await EnterHouse("i03h01");
    co_await Watch("turn");
    EXPECT_TRUE(IsTold(SceneFlag(kVovazi, kTurn)));
    co_await LeaveHouse();
    co_await TakeLeave(kOfVovazi);
}

// --- Quessa: the ferry sails at night.

// From light to light. With nobody at the helm she finds her way.
Play SailToTheSea() {
    constexpr float kLights[][2] = {{330, 2180}, {60, 2500}, {420, 2780}, {880, 2960}, {640, 3400}, {250, 3560}};
    for (int frame = 1; !WalksInTown(); frame++) {
        if (frame == 9000) GiveUp("the ferry doesn't arrive");
        GlanceAt(frame, "ferry");
        const CNPCharacter& ferry = EdEventInfo.npc[0];
        int next = 0;  // the last one that burns
        while (next < static_cast<int>(std::size(kLights)) - 1 && !EdGetMapFlag(next + 2)) next++;
        PadInput input{.buttons = static_cast<uint16_t>(frame % 70 < 4 ? kPadCross : 0)};
        const Vector& at = ferry.GetPosition();
        const float aside =
            AngleLimit(std::atan2(kLights[next][0] - at.x, kLights[next][1] - at.z) - ferry.GetRotation().y);
        input.lx = aside > 0.1f ? 0 : aside < -0.1f ? 255 : 128;
        co_await NextFrame{input};
    }
    LookAway(true);
}

constexpr Town kOfQuessa{.map = kQuessa, .before = {350, 0, 1410, 1}, .hole = {350, 0, 1530, 1}, .met = 981};

Play PlayQuessa() {
    const int sails = SceneFlag(kQuessa, kTurn);
    co_await GoOnTo(kQuessa);
    co_await FinishTown(kOfQuessa);
    for (int hours = 0; !IsTold(sails); hours++) {
        if (hours == 8) GiveUp("the ferry doesn't sail");
        co_await WaitForHour();
        if (IsTold(sails) && !PlayerManner.misses) co_await SailToTheSea();
        co_await Watch("hour");
    }
    co_await TakeLeave(kOfQuessa);
}

// --- Rorezo: its farewell is said on the bridge.

// Along the bridge, or to where it begins, until another place does.
Play CrossTo(int map, float x) {
    constexpr float kMiddle = 216, kNear = 50;
    co_await GoTo({x + (x < TownWorld.MainChara.GetPosition().x ? kNear : -kNear), 0, kMiddle, 1});
    for (int i = 0; MapNo != map; i++) {
        if (i == 900) GiveUp("the bridge leads nowhere");
        PadInput input = WalksInTown() ? TowardInTown(x, kMiddle) : PadInput{};
        if (i % 60 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "a place");
    co_await Watch("bridge");
}

constexpr float kFootX = -76, kWindowX = -1470, kTableX = 20;

// Where rooms leave little way between them, whoever goes round them comes onto the bridge.
Play ComeBackToTable() {
    if (MapNo == kBridge) co_await CrossTo(kRorezo, kTableX);
}

constexpr Town kOfRorezo{
    .map = kRorezo, .before = {540, 0, 380, 1}, .hole = {540, 0, 240, 1}, .met = 991, .comeBack = ComeBackToTable};

Play PlayRorezo() {
    co_await GoOnTo(kRorezo);
    co_await FinishTown(kOfRorezo);
    co_await BeatGreatOne(kOfRorezo);
    if (MapNo != kBridge) co_await CrossTo(kBridge, kFootX);
    EXPECT_TRUE(IsTold(SceneFlag(kRorezo, kFarewell)));
    co_await Look("farewell");
    co_await CrossTo(kRoadsEnd, kWindowX);
}

// Somebody in a hurry: the great one has fallen before the last room fits, and the last things go to their places from
// below. He celebrates with nobody, and comes back with what people have lost when all has been carried away.
Play HurryThroughRorezo() {
    enum { kHall = 7, kLampIsLit = 13, kTongsAreBack = 14 };
    co_await GoOnTo(kRorezo);
    co_await FetchFinds(kOfRorezo, GetDungeonRow(kRorezo).floors);
    co_await BeatGreatOne(kOfRorezo);
    co_await FillHouses();
    co_await BuildByPlan(PlanOfTown());
    co_await AskEverybody();
    EXPECT_FALSE(IsTold(SceneFlag(kRorezo, kWishesMetEvent)));
    co_await GoDownTo(kOfRorezo, 0);
    co_await FillBelow();
    co_await GoHome();
    co_await Watch("home");
    EXPECT_TRUE(IsTold(SceneFlag(kRorezo, kWishesMetEvent)));
    co_await CrossTo(kBridge, kFootX);
    EXPECT_TRUE(IsTold(SceneFlag(kRorezo, kFarewell)));
    for (int arrival = 0; arrival < 2; arrival++) {
        if (MapNo != kBridge) co_await CrossTo(kBridge, kFootX);
        co_await CrossTo(kRorezo, kTableX);
        EXPECT_EQ(TownWorld.pEditGround->GetPartsObject(kHall), nullptr);
    }
    for (const int scene : {kLampIsLit, kTongsAreBack}) EXPECT_TRUE(IsTold(SceneFlag(kRorezo, scene))) << scene;
}

// --- Road's End

constexpr Town kOfRoadsEnd{.map = 5, .before = {270, 0, 0, 1}, .hole = {380, 0, 0, 1}};

int StoriesTold() {
    int told = 0;
    for (int i = 0; i < kStories; i++) told += IsTold(kFirstStory + i);
    return told;
}

// Past the Toll House and through the last door. Who loses is carried home, and tries again.
Play HoldHerUp() {
    constexpr int kSheSatDown = 1009, kMostTries = 8;
    const int floors = GetDungeonRow(kOfRoadsEnd.map).floors;
    DressFor(kOfRoadsEnd.map, floors, false);
    LookAfterThings = TendAll;
    for (int tries = 1; !IsTold(kSheSatDown); tries++) {
        if (tries > kMostTries) GiveUp("nobody holds her up");
        co_await GoDownTo(kOfRoadsEnd, floors - 1);
        while (mode == kModeDungeon && !IsTold(kSheSatDown)) {
            co_await SeeItThrough();
            if (mode == kModeDungeon) co_await FightGreatOne();
            co_await Wait(30);
        }
        if (IsTold(kSheSatDown)) break;
        co_await Watch("carried");
        StockUp(kOfRoadsEnd.map);
    }
    for (int frame = 1; mode != kModeSave; frame++) {
        if (frame == 36000) GiveUp("the evening doesn't end");
        GlanceAt(frame, "end");
        co_await NextFrame{{.buttons = static_cast<uint16_t>(frame % 40 < 4 ? kPadCross : 0)}};
    }
    LookAway(true);
}

Play PlayRoadsEnd() {
    if (MapNo != kRoadsEnd) co_await GoOnTo(kRoadsEnd);
    constexpr int kMostVisits = 8;
    const int floors = GetDungeonRow(kOfRoadsEnd.map).floors;
    for (int visit = 0; StoriesTold() < kStories; visit++) {
        if (visit == kMostVisits) GiveUp("pages are missing");
        co_await GoDownTo(kOfRoadsEnd, 0);
        co_await ReadBelow("street");
        TakeFinds(kOfRoadsEnd.map, visit == 0 ? floors / 2 : floors, visit < 2);
        co_await FillBelow();
        co_await GoHome();
        co_await Watch("home");
        co_await AskEverybody();
    }
    co_await SaveGame();
    co_await ContinueGame();
    co_await HoldHerUp();
}

// --- The Garden

// That the story was told is kept, then the game, as one is told. It goes on in Brellin, and the map shows the Garden.
Play PlayOn() {
    for (int i = 0; i < 3; i++) {
        co_await Wait(80);
        co_await Look("told" + std::to_string(i));
        co_await Press(kPadCross);
    }
    co_await PressUntil(
        kPadCircle, [] { return mode == kModeDevMenu; }, "the way out of the cards");
    co_await KeepGame();
    SaveData->Initialize();
    co_await ContinueGame();
    EXPECT_EQ(MapNo, kBrellin);
    EXPECT_TRUE(IsTold(SceneFlag(kRoadsEnd, kFarewell)));
    co_await GoOnTo(kGarden);
    co_await AskEverybody();
}

// --- All of it

constexpr struct Chapter {
    const char* name;
    Play (*play)();
} kChapters[] = {{"Brellin", PlayBrellin}, {"Tavoraki", PlayTavoraki}, {"Vovazi", PlayVovazi}, {"Quessa", PlayQuessa},
                 {"Rorezo", PlayRorezo},   {"RoadsEnd", PlayRoadsEnd}, {"Garden", PlayOn}};

Play Tell(const Chapter& chapter) {
    const int64_t start = VBlankCount();
    co_await chapter.play();
    const CDngStatusData& party = *SaveData->GetDngStatus();
    std::printf("JOURNEY %s: %.1f minutes, %d members, %d coins\n", chapter.name,
                static_cast<double>(VBlankCount() - start) / 3600, party.partySize, party.money);
    std::fflush(stdout);
}

struct Player {
    const char* name;
    int dice;
    Manner manner;
};
void PrintTo(const Player& player, std::ostream* out) { *out << player.name; }

Play GoAllTheWay(const Player& player, int dice) {
    PlayerManner = player.manner;
    PlayerDice.seed(static_cast<unsigned>(dice));
    LookAway(true);
    co_await BeginNewGame();
    const int last = Asked("GAME_JOURNEY", static_cast<int>(std::size(kChapters)) - 1);
    for (int chapter = 0; chapter <= last; chapter++) co_await Tell(kChapters[chapter]);
}

class Journey : public testing::TestWithParam<Player> {};
TEST_P(Journey, DISABLED_EndsInTheGarden) {
    const Player& player = GetParam();
    const int dice = Asked("GAME_DICE", player.dice);
    const std::string name = std::string("journey-") + player.name + "-" + std::to_string(dice);
    PlayGame(name, [&player, dice] { return GoAllTheWay(player, dice); });
}
INSTANTIATE_TEST_SUITE_P(Run, Journey,
                         testing::Values(Player{"patient", 1, {}}, Player{"hasty", 2, {100, true, true}},
                                         Player{"clumsy", 3, {.skips = 10, .misses = true}}),
                         [](const auto& info) { return std::string(info.param.name); });

// What the towns before it have given.
Play ComeAsFarAs(int chapter) {
    constexpr int kOnTheWay[] = {kBrellin, kTavoraki, kVovazi, kQuessa, kRorezo, kRoadsEnd};
    PlayerManner = {};
    PlayerDice.seed(static_cast<unsigned>(Asked("GAME_DICE", 1)));
    LookAway(true);
    co_await BeginNewGame();
    if (chapter == 0) co_return;
    SaveData->GetDngStatus()->partySize = static_cast<int8_t>(std::min(chapter + 1, kMembers));
    EdGetItem(Item::RoadMap, 1, 0);
    for (int i = 0; i <= chapter && i < static_cast<int>(std::size(kOnTheWay)); i++)
        SaveData->VisitMap(kOnTheWay[i], 1);
}

class Towns : public testing::TestWithParam<int> {};
TEST_P(Towns, CanBeFinished) {
    const int chapter = GetParam();
    PlayGame(std::string("town-") + kChapters[chapter].name, [chapter]() -> Play {
        co_await ComeAsFarAs(chapter);
        co_await Tell(kChapters[chapter]);
    });
}
INSTANTIATE_TEST_SUITE_P(Run, Towns, testing::Range(0, 6),
                         [](const auto& info) { return std::string(kChapters[info.param].name); });

TEST(Run, RorezoInHaste) {
    PlayGame("rorezo-in-haste", []() -> Play {
        co_await ComeAsFarAs(4);
        co_await HurryThroughRorezo();
    });
}

}  // namespace

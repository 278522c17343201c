// The end of the road: the last fights, the town in which the story ends, and the Garden behind it. Who gets there has
// been playing for days: what they bring is given. All scenes come by themselves.

#include <gtest/gtest.h>

#include <algorithm>

#include "battle/dungeon_services.h"
#include "battle/monster_record.h"
#include "core/map_numbers.h"
#include "game/mode_machine_local.h"
#include "menu/menu_rules.h"
#include "monster/monster_frame.h"
#include "party/dungeon_rows.h"
#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "runs/chapters.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/outfit.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "screens/in_game_menu.h"
#include "screens/towns/town_pieces_local.h"
#include "town/town_menus.h"

namespace {

enum Map { kBrellin = 0, kRoadsEnd = 40, kGarden = 60 };
enum Flag { kSheSatDown = 1009, kBrellinSeen = 1010, kRoadsEndSeen = 5010, kTheEnd = 5016 };
constexpr int kLastStreet = 5, kMurkwell = 6, kFloors = 25, kFirstStory = 230, kStories = 12;

// Nothing is drawn but for pictures.
Play Look(std::string name) {
    LookAway(false);
    co_await Wait(10);
    Show(name);
    LookAway(true);
}

// A scene below with its pictures. Who is asked something takes the first answer, or the second.
Play See(std::string name, Condition over = WalksOnFloor, bool takesSecond = false) {
    constexpr int kRead = 40;
    for (int frame = 1; !over(); frame++) {
        if (frame == 18000) GiveUp("the scene doesn't end: " + name);
        GlanceAt(frame, name);
        const int button = frame % kRead < 4 ? kPadCross : takesSecond && frame % kRead == kRead / 2 ? kPadDown : 0;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(button)}};
    }
    LookAway(true);
    co_await Wait(20);
    co_await Look(name + "-over");
}

// From the development menu to the board of a dungeon, all of whose floors are known.
Play GoToTheBoard(int dungeon = kLastStreet) {
    constexpr int kDungeonLine = 4;
    LookAway(true);
    co_await Wait(60);
    co_await Press(kPadDown, kDungeonLine);
    co_await Press(kPadCircle);
    co_await Wait(30);
    co_await Press(kPadRight, dungeon);
    SaveData->GetDngStatus()->deepestFloor[dungeon] = static_cast<int8_t>(GetDungeonRow(dungeon).floors - 1);
    co_await Press(kPadCircle);
    co_await Wait(120);
}

Play EnterFloor(int floor) {
    constexpr int kPage = 5, kPages = 20;
    co_await Press(kPadLeft, kPages);
    co_await Press(kPadUp, kPage);
    co_await Press(kPadRight, (floor - 1) / kPage);
    co_await Press(kPadDown, (floor - 1) % kPage);
    co_await Press(kPadCross);
    co_await Until([floor] { return mode == kModeDungeon && Session.BtEventMode; }, "a scene", 600);
}

// Whoever stands there falls, and what is told then begins.
Play Win(int event) {
    ClearMonsters();
    MainMonstorUnit.eventRequest = event;
    co_await Until([] { return Session.BtEventMode != 0; }, "what follows", 120);
}

// Somebody who has come all the way: six, who hit as hard as one does there.
void Prepare() {
    constexpr int kLife = 600, kToolsThere = 6;
    constexpr float kWater = 100;
    CDngStatusData& party = *SaveData->GetDngStatus();
    party.partySize = kMembers;
    party.member = 0;
    for (int who = 0; who < kMembers; who++) {
        party.life[who] = party.maxLife[who] = kLife;
        party.water[who] = party.maxWater[who] = kWater;
        if (who > 0) LetJoin(who, kToolsThere, 0);
    }
    party.equipped[0] = static_cast<int8_t>(party.GetItem(Item::LastMowing, 0));
    for (int i = 0; i < 9; i++) party.GetItem(Item::HalfAGoose, 0);
    party.pack.active[0] = Item::SpareRivet;
    party.pack.activeCount[0] = 9;
}

// The Toll House in its three forms.
Play PayTheToll() {
    co_await FightGreatOne();
    if (mode != kModeDungeon) GiveUp("nobody gets past the Toll House");
    co_await Look("toll-paid");
    co_await Until([] { return Session.BtEventMode != 0; }, "what the Toll House leaves", 900);
}

// From the last door to the evening that follows the end.
Play HoldHerUp() {
    SaveData->SetGameFlag(kBrellinSeen, 1);  // who has come so far has been there
    SaveData->SetGameFlag(kRoadsEndSeen, 1);
    co_await See("last-door");
    co_await FightGreatOne();
    if (mode != kModeDungeon && !IsTold(kSheSatDown)) GiveUp("nobody holds her up");
    co_await Look("stranger");
    co_await Until([] { return mode != kModeDungeon || Session.BtEventMode != 0; }, "what follows", 900);
    co_await See("sits", [] { return MapNo == kRoadsEnd; });
    co_await See("end", [] { return MapNo == kBrellin; });
    co_await See("evening", [] { return mode == kModeSave; });
}

Play FindTheEnd() {
    constexpr int kMemoryCard = 7;
    co_await Wait(60);
    Prepare();
    co_await Press(kPadDown, kMemoryCard);
    co_await Press(kPadRight);
    co_await KeepGame();
    co_await GoToTheBoard();
    co_await Look("board");
    co_await EnterFloor(kFloors);
    co_await See("toll-house");
    co_await PayTheToll();
    co_await See("not-yet");
    for (int i = 0; i < kStories; i++) SaveData->SetGameFlag(kFirstStory + i, 1);
    co_await Win(7);
    co_await HoldHerUp();
    co_await ReturnAfterTheEnd();
}

// All pages of her way, each read to its end, on a floor. What lies on the others is found at once, as developers do
// it.
Play ReadAllPages() {
    constexpr int kPieces = 3, kPages = 12;
    co_await Wait(60);
    co_await Press(kPadTriangle);
    co_await Until([] { return InGameMenu.loaded && InGameMenu.state == kMenuIcons; }, "the menu");
    co_await Wait(30);
    co_await Look("menu");
    co_await OpenScreen(kPieces);
    co_await Wait(60);
    co_await Look("board-empty");
    co_await NextFrame{{}, {.buttons = kPadCircle}};
    co_await NextFrame{{}, {.buttons = kPadCircle | kPadCross}};
    co_await Wait(30);
    co_await Look("board-full");
    co_await Press(kPadUp, kPages);  // the hand may lie where it lay on another board
    co_await Wait(20);
    for (int page = 0; page < kPages; page++) {
        co_await Press(kPadCross);
        co_await Until([] { return TownPieces.phase == TOWN_PIECES::kStory; }, "a story", 300);
        for (int text = 0; TownPieces.phase == TOWN_PIECES::kStory; text++) {
            co_await Wait(90);
            if (TownPieces.phase != TOWN_PIECES::kStory) break;
            co_await Look("page" + std::to_string(page) + "-" + std::to_string(text));
            co_await Press(kPadCross);
        }
        LookAway(true);
        co_await Until([] { return TownPieces.phase == TOWN_PIECES::kRuns; }, "the board behind a story", 300);
        EXPECT_TRUE(SaveData->GetGameFlag(kFirstStory + page)) << page;
        co_await Press(kPadDown);
        co_await Wait(20);
    }
    EXPECT_EQ(DawnLordCheckComplete(), 1);
}

Play ReadTheBoard() {
    SaveData->SetGameFlag(1000, 1);
    co_await GoToTheBoard();
    co_await PressUntil(kPadCross, WalksOnFloor, "the first floor");
    co_await ReadAllPages();
}

Play EnterRoadsEnd() {
    LookAway(true);
    co_await BeginInBuiltTown(kRoadsEnd, kPadTriangle);
    co_await Wait(60);
}

Play LeaveForTheMenu() {
    co_await Press(kPadSelect | kPadStart);
    co_await Until([] { return mode == kModeDevMenu; }, "the development menu");
    co_await Wait(60);
    co_await Press(kPadUp, 9);
    co_await Press(kPadDown, 2);
    co_await Press(kPadTriangle);
    co_await Until([] { return mode == kModeTown; }, "the place again", 600);
    co_await Wait(60);
}

// The place itself: who is there, and what they say; its lamps, when stories have been told.
Play LookRoundAtRoadsEnd() {
    co_await EnterRoadsEnd();
    co_await Watch("arrival");
    for (const auto& [x, z] : {std::pair{-300.0f, 0.0f}, {0, 0}, {130, 10}, {200, 150}, {250, 168}}) {
        co_await WalkTo(x, z);
        co_await Look("road" + std::to_string(static_cast<int>(x)));
    }
    for (const char* name : {"tamme", "iver", "p38a"}) {
        co_await TalkTo(name);
        co_await Wait(90);
        co_await Look(name);
        co_await PressUntil(kPadCircle, WalksInTown, "the end of a talk");
    }
    co_await TalkTo("p38a");
    co_await Wait(90);
    co_await Press(kPadCross);
    co_await Wait(240);
    co_await Look("shop");
    co_await PressUntil(kPadCircle, WalksInTown, "the way out of the shop");
    co_await EnterHouse("i30h00");
    co_await Wait(60);
    co_await Look("lighthouse");
    co_await LeaveHouse();
    co_await Look("outside");
    SaveData->SetGameFlag(kFirstStory + 4, 1);
    co_await LeaveForTheMenu();
    co_await Watch("lamp");
    for (int i = 0; i < kStories; i++) SaveData->SetGameFlag(kFirstStory + i, 1);
    co_await LeaveForTheMenu();
    co_await Watch("lamps");
    co_await Look("lit");

    // Whoever doesn't want to see the end comes home all the same.
    SaveData->SetGameFlag(kSheSatDown, 1);
    SaveData->SetGameFlag(kBrellinSeen, 1);
    co_await LeaveForTheMenu();
    for (int i = 0; MapNo == kRoadsEnd; i++) {
        if (i == 60) GiveUp("the end can't be skipped");
        co_await Wait(30);
        co_await Press(kPadStart);
        co_await Press(kPadCross);
    }
    EXPECT_TRUE(IsTold(kTheEnd));
}

}  // namespace

Play TellOfRoadsEnd() {
    constexpr WayDown kGate = {.x = 380, .z = 0, .dungeon = kLastStreet, .floor = 0};
    co_await Watch("arrival");
    co_await WalkTo(270, 0);
    co_await GoDownTo(kGate);
    co_await PressUntil(kPadCross, WalksOnFloor, "the Last Street");
    co_await ReadAllPages();
    co_await PressUntil(kPadCircle, WalksOnFloor, "the floor behind the board");
    co_await FollowThreadHome();
    co_await PressUntil(kPadCross, WalksInTown, "Road's End");

    Prepare();
    WayDown toTheToll = kGate;
    toTheToll.floor = kFloors - 1;
    co_await WalkTo(270, 0);
    co_await GoDownTo(toTheToll);
    co_await Press(kPadCross);
    co_await Until([] { return Session.BtEventMode != 0; }, "the Toll House", 900);
    co_await See("toll-house");
    co_await PayTheToll();
    co_await HoldHerUp();
}

// That the story was told is kept, then the game. It goes on in Brellin, and the map shows the Garden.
Play ReturnAfterTheEnd() {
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
    EXPECT_TRUE(SaveData->GetGameFlag(kTheEnd));
    EXPECT_EQ(SaveData->GetConfigData()[kGameClear], 1);
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TravelTo(Map::kGarden);
    co_await Watch("garden");
    co_await Look("in-garden");
}

// Half-way down and at the bottom. Whoever likes forgets the way there, and begins at the first floor again.
Play SoundTheMurkwell(int floor) {
    const bool isBottom = floor == GetDungeonRow(kMurkwell).floors;
    co_await GoToTheBoard(kMurkwell);
    co_await Look("board");
    co_await EnterFloor(floor);
    co_await See("meets");
    EXPECT_EQ(UserStatus->floor, floor - 1);
    co_await Win(7);
    co_await See("has-won", WalksOnFloor, isBottom);
    EXPECT_EQ(SaveData->GetDngStatus()->deepestFloor[kMurkwell] > 0, !isBottom);
}
class Murkwell : public testing::TestWithParam<int> {};
TEST_P(Murkwell, HasABottom) {
    PlayGame("murkwell" + std::to_string(GetParam()), [] { return SoundTheMurkwell(GetParam()); });
}
INSTANTIATE_TEST_SUITE_P(Run, Murkwell, testing::Values(50, 100));

class LanternRooms : public testing::TestWithParam<int> {};
TEST_P(LanternRooms, RememberWhoGuardedTheirTown) {
    const int floor = GetParam();
    PlayGame("lantern" + std::to_string(floor), [floor]() -> Play {
        co_await GoToTheBoard();
        co_await EnterFloor(floor);
        co_await See("memory");
        co_await WalkOnFloor({480, 0, 400, 1});
        co_await Look("room");
    });
}
INSTANTIATE_TEST_SUITE_P(Run, LanternRooms, testing::Values(19, 22));

TEST(Run, RoadsEndPlace) { PlayGame("place", LookRoundAtRoadsEnd); }
TEST(Run, TwelvePages) { PlayGame("pages", ReadTheBoard); }
TEST(Run, RoadsEnd) { PlayGame("end", FindTheEnd); }
// What follows Rorezo, in one go.
static Play PlayChapter() {
    co_await EnterRoadsEnd();
    for (const int map : {1, 2, 3, 4, 14, 23, 42}) SaveData->VisitMap(map, 1);
    co_await TellOfRoadsEnd();
    co_await ReturnAfterTheEnd();
}
TEST(Run, DISABLED_RoadsEndChapter) { PlayGame("last-chapter", PlayChapter); }

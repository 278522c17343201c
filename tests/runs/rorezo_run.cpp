// Rorezo's story, from the road there to the farewell that opens Road's End. What lies below is found at once, as
// developers do it, and the great one falls by itself; all scenes come as they do in play.

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>

#include "game/mode_machine_local.h"
#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "runs/chapters.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

enum Map { kRorezo = 4, kBridge = 37, kRoadsEnd = 40 };
enum Scene { kArrival = 1410, kVarnholtNamed = 1412, kFarewell = 1416, kWishesMet = 1531 };
enum Story { kVarnholtFound = 991 };

constexpr int kHall = 7, kKinds = 14;  // of parts
constexpr float kFootX = -76, kWindowX = -1470;

// Along the bridge, or to where it begins, until another place does.
Play GoOnTo(int map, float x) {
    // He first stops 50 short of x, on the side he comes from: on the way from 300 to -76 that is
    // -26. The loop then steers the rest, frame by frame.
    constexpr float kMiddle = 216, kNear = 50;
    co_await WalkTo(x + (x < TownWorld.MainChara.GetPosition().x ? kNear : -kNear), kMiddle);
    for (int i = 0; MapNo != map; i++) {
        if (i == 900) GiveUp("the bridge leads nowhere");
        // The stick is let go while he can't walk, but Cross is still tapped, which carries him
        // through talk on the way.
        PadInput input = WalksInTown() ? TowardInTown(x, kMiddle) : PadInput{};
        if (i % 60 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    // MapNo can already be the new one while the town is still being set up.
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "a place");
    co_await Wait(60);
}

Play Look(std::string name) {
    LookAway(false);
    co_await Wait(20);
    Show(name);
    LookAway(true);
}

// Room by room, where their people want them. All that belongs into them is there already.
Play BuildByHand() {
    // The side of one square of the plan below, in the units of the town. Columns run along x and
    // rows along z.
    static constexpr float kCell = 36;
    // Each character is a square, and a dot stays empty. A letter must fill a rectangle, because
    // the loop below keeps the columns of the last row in which it finds the letter.
    static constexpr const char* kRooms[] = {"..0000..", "33000044", "33777744", "55777766",
                                             "55777766", "11888822", ".99aaa..", ".bbccc.."};
    co_await Press(kPadSelect);
    co_await Wait(60);
    // Finds the rectangle of each kind, with right and bottom one past its end. For 7 that is
    // columns 2 to 6 and rows 2 to 5, so the middle square is column 4, row 3, and the part goes
    // to x 162, z 126.
    for (const char letter : std::string("0123456789abc")) {
        int left = 99, right = 0, top = 99, bottom = 0;
        for (int row = 0; row < static_cast<int>(std::size(kRooms)); row++) {
            const std::string cells = kRooms[row];
            if (cells.find(letter) == std::string::npos) continue;
            left = static_cast<int>(cells.find(letter));
            right = static_cast<int>(cells.rfind(letter)) + 1;
            top = std::min(top, row);
            bottom = row + 1;
        }
        // Letters go on after the digits: a is 10 and c is 12.
        const int kind = letter < 'a' ? letter - '0' : letter - 'a' + 10;
        const int column = (left + right) / 2, row = (top + bottom) / 2;
        co_await SetDown(kind, (static_cast<float>(column) + 0.5f) * kCell, (static_cast<float>(row) + 0.5f) * kCell);
        for (EDITPARTS_INFO::Element& element : EditPartsInfo.GetPartsInfo(kind)->elem) element.done = 1;
    }
    LookAway(false);
    co_await Wait(20);
    Show("town");
    LookAway(true);
    co_await Press(kPadSelect);
    co_await Wait(60);
}

}  // namespace

// Expects Varnholt to be the next to join and the road to Rorezo to be open, as PlayChapter
// prepares it. The order matters: the parts must be there before BuildByHand, and the town must
// stand before the bridge's scene can be awaited.
Play TellOfRorezo() {
    co_await TravelTo(kRorezo);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));

    co_await EnterHouse("i05h00");
    co_await Look("drawer");
    co_await LeaveHouse();

    constexpr int kRestFloor = 7;
    co_await WalkTo(540, 380);
    co_await MeetBelow({.x = 540, .z = 240, .dungeon = kRorezo, .floor = kRestFloor}, kVarnholtFound, "below");
    EXPECT_EQ(SaveData->GetDngStatus()->partySize, kVarnholt + 1);
    // All kinds are handed over at once, without a search of the floors, so that BuildByHand has
    // something to set down.
    for (int kind = 0; kind < kKinds; kind++) SaveData->AtraPartsGet(kRorezo, kind);
    co_await GoHome();
    co_await PressUntil(
        kPadCross, [] { return IsTold(kVarnholtNamed); }, "a word with Varnholt");
    co_await Watch("varnholt");

    co_await BuildByHand();
    // Nothing is pressed here: the scene has to come by itself from the way the rooms lie, within
    // the 1800 frames that Until allows.
    co_await Until([] { return IsTold(kWishesMet); }, "the bridge");
    co_await Watch("bridge");

    // Both spots lie on the line to the entrance at z 240, where MeetBelow went down.
    co_await BeatGreatOne(kRorezo, {540, 0, 380, 1}, {540, 0, 240, 1});
    co_await GoOnTo(kBridge, kFootX);
    co_await Watch("farewell");
    EXPECT_TRUE(IsTold(kFarewell));
    EXPECT_TRUE(SaveData->VisitMap(kRoadsEnd, 0));

    co_await GoOnTo(kRorezo, 20);
    // BuildByHand has set down kind 7, so a null pointer shows that it has gone since then.
    EXPECT_TRUE(TownWorld.pEditGround->GetPartsObject(kHall) == nullptr) << "the table is to be empty";
    co_await Look("table");
    co_await GoOnTo(kBridge, kFootX);
    // This is a check too: GoOnTo gives up after 900 frames if Road's End isn't reached.
    co_await GoOnTo(kRoadsEnd, kWindowX);
}

// Quessa has said farewell.
static Play PlayChapter() {
    co_await BeginNewGame();
    // The size is set to Varnholt's own number, so everybody before him has joined and he is next.
    SaveData->GetDngStatus()->partySize = kVarnholt;
    // Quessa has shown the way.
    for (const int map : {2, 3, 14, 42, 23, static_cast<int>(kRorezo)}) SaveData->VisitMap(map, 1);
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TellOfRorezo();
}

TEST(Run, Rorezo) { PlayGame("rorezo-story", PlayChapter); }

// Somebody in a hurry, who follows no plan. Dice choose what he does: he talks, builds, travels in the middle of a
// wish, goes below and about there, fills his bag, saves and loads, and skips scenes or presses anything while they go
// on. Whatever he does comes to an end, he is seen and can walk afterwards, and what he was told that he gets is his.
//
// He comes to places, pieces and days by what developers have.
//
// Each is another one: GAME_NEWCOMERS=500 build/release/game_runs --gtest_filter='*Newcomer*/412'. GAME_RUN_LOG=1 tells
// what he does.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <random>
#include <span>
#include <stdexcept>

#include "battle/dungeon_services.h"
#include "core/map_numbers.h"
#include "event/event_local.h"
#include "game/mode_machine_local.h"
#include "graphics/render_state.h"
#include "party/item_numbers.h"
#include "party/item_tables.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "platform/gs.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/gift_list.h"
#include "runs/menu_player.h"
#include "runs/outfit.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "support/pictures.h"
#include "town/ground/edit_ground.h"
#include "town/hero/town_cameras.h"
#include "town/people/villagers.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

// The bridge isn't in kOnTheMap, and Travel lets him go there only from the last town, map 4.
constexpr int kTowns = 5, kBridge = 37;
constexpr int kOnTheMap[] = {0, 1, 2, 3, 4, 14, 23, 42, 40};  // the towns, and the small places between them

// One generator serves all choices and is seeded once in PlayByDice. A draw added or left out
// anywhere shifts every choice after it, so that a seed then plays another game.
std::mt19937 dice;
// Gives 0 to n - 1. It needs n above zero, and even Below(1), which can only give 0, uses up a
// draw.
int Below(int n) { return static_cast<int>(dice() % static_cast<unsigned>(n)); }
template <typename List>
const auto& AnyOf(const List& list) {
    // The list mustn't be empty, so callers that gather one look at that first. What comes back
    // refers into the list and lives no longer than it does.
    return list[static_cast<size_t>(Below(static_cast<int>(std::size(list))))];
}

// Holds words that can follow "he ", since Fail and the run log both put that before them.
std::string doing;  // for who reads of a failure

// Inside a house he isn't free in this sense, so LookRound doesn't test there whether he can walk.
bool IsFree() { return WalksOnFloor() || (mode == kModeTown && TownMode.GameMode == kTownWalking); }
const Vector& Here() { return mode == kModeTown ? TownWorld.MainChara.GetPosition() : CharaMain.GetPosition(); }
bool WalksOutside() { return mode == kModeTown && TownMode.GameMode == kTownWalking; }

// Of the game. What else he gives up may be his own clumsiness.
struct Fault : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// He has to look again for a while before the picture is taken, because most of a run goes by with
// LookAway(true). The throw comes last, as nothing after it would run.
Play Fail(std::string what) {
    LookAway(false);
    co_await Wait(8);
    Show("fault");
    throw Fault("he " + doing + ", and " + what);
}

// --- What he was told that he gets

struct Promise {
    Gift gift;
    int flag;
    // True from the start if the flag was set before the list was made: such a gift isn't checked,
    // as it was told before the days began.
    bool wasTold;
};
std::vector<Promise> promises;

void ReadPromises() {
    constexpr int kTobit = 14, kTobitsFlag = 1118, kFirstReturned = 40;
    promises.clear();
    for (const Gift& gift : ReadGifts()) {
        // Only gifts above ground that come by a scene or by talk are followed.
        if (gift.IsBelow() || (gift.scene < 0 && gift.by != GiftWord::talk)) continue;
        // A scene's gift goes by the flag of its scene. One that comes by talk has no scene and is
        // counted from 40: number 3 goes by SceneFlag(map, 43).
        int flag = SceneFlag(gift.Map(), gift.scene >= 0 ? gift.scene : kFirstReturned + gift.number);
        // This one talk on map 0 has a flag of its own, which replaces the one just worked out.
        if (gift.Map() == 0 && gift.by == GiftWord::talk && gift.number == kTobit) flag = kTobitsFlag;
        promises.push_back({gift, flag, SaveData->GetGameFlag(flag) != 0});
    }
}

// When all is quiet again.
Play CheckPromises() {
    for (Promise& promise : promises) {
        if (promise.wasTold || !SaveData->GetGameFlag(promise.flag)) continue;
        // Set before counting, so that each gift is looked for once only. Later he may well have
        // used it or thrown it away.
        promise.wasTold = true;
        for (const auto& [kind, number] : promise.gift.gives) {
            // Asks for at least one of the thing and not for the number promised. Gifts of another
            // kind than a thing aren't checked.
            if (kind == GiftWord::thing && CountAll(number) == 0)
                co_await Fail("never got it: " + testing::PrintToString(promise.gift));
        }
    }
}

// --- Patience

int ButtonOf(int temper, int beat) {
    // Cross stands here twice, so it comes up 2 times in 13 and each of the others once.
    constexpr int kAny[] = {kPadCross, kPadCross,  kPadCircle, kPadTriangle, kPadUp, kPadDown, kPadLeft,
                            kPadRight, kPadSquare, kPadStart,  kPadSelect,   kPadL1, kPadR2};
    // The order counts: SeeTheEnd draws 0 to 3 with Below(4), and gets kGoesBack, which is 4, only
    // by its own sum once the hurry is over.
    enum { kReads, kSkips, kPressesAnything, kWaits, kGoesBack };
    // Comes before the tempers, for one who waits would press nothing and stay in the pause.
    if (TownMode.GameMode == kTownPause || TownMode.GameMode == kTownBuildingPause) return kPadStart;
    if (TownMode.GameMode == kTownFishing && temper != kPressesAnything) return kPadCircle;
    switch (temper) {
        // In an event's menu he changes between cross and start, so that a menu which cross alone
        // doesn't close can still end.
        case kReads: return EventState.menu_mode != kEventMenuNone && beat % 2 ? kPadStart : kPadCross;
        case kSkips: return beat % 2 ? kPadCross : kPadStart;
        case kPressesAnything: return AnyOf(kAny);
        case kGoesBack: return TownMode.GameMode == kTownBuilding ? kPadSelect : kPadCircle;
        default: return 0;
    }
}

// Presses his way out of whatever is open until he walks on the floor, leaves the dungeon or has
// spent 3000 frames, and then takes the thread home.
Play GoHomeFromBelow() {
    constexpr int kPatience = 3000, kBeat = 24;
    for (int i = 0; i < kPatience && mode == kModeDungeon && !WalksOnFloor(); i++) {
        // Three beats of circle and then one of cross, for what has to be confirmed and can't be
        // left by going back.
        const int button = i / kBeat % 4 == 3 ? kPadCross : kPadCircle;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(i % kBeat < 4 ? button : 0)}};
    }
    // The pressing itself may have brought him out, and then there is no thread to follow.
    if (mode != kModeDungeon) co_return;
    // He is given the string here, so that getting home doesn't hang on what he carries.
    SaveData->GetDngStatus()->GetItem(Item::BallOfString, 0);
    co_await FollowThreadHome();
}

// Until he walks again. After a while he only reads on and goes back.
Play SeeTheEnd() {
    constexpr int kQuiet = 24, kBeat = 24, kMood = 150, kHurry = 3000, kRoom = 1500, kLongest = 12000;
    int temper = Below(4);
    // Quiet counts frames in a row. A single frame in which he doesn't walk sets it back to 0, so
    // a short gap between two scenes doesn't pass for the end.
    for (int frame = 1, quiet = 0; quiet < kQuiet; frame++) {
        // Counts only the turns of this loop: what GoHomeFromBelow and ThrowAwayTooMuch take isn't
        // in it.
        if (frame == kLongest) co_await Fail("it doesn't end");
        if (mode == kModeDungeon) co_await GoHomeFromBelow();
        // The mood changes every 150 frames, by dice before frame 3000 and by turns after it: at
        // 3000 it is 20 % 2 * 4 = 0, reading, and at 3150 it is 21 % 2 * 4 = 4, going back.
        if (frame % kMood == 0) temper = frame < kHurry ? Below(4) : frame / kMood % 2 * 4;
        if (frame % kRoom == 0) co_await ThrowAwayTooMuch();  // by pressing anything nothing goes
        quiet = mode == kModeTown && WalksInTown() ? quiet + 1 : 0;
        // Once he walks he presses nothing, or he would begin something new himself. Otherwise a
        // button is down for 4 frames of 24, which makes separate presses of it.
        const int button = quiet == 0 && frame % kBeat < 4 ? ButtonOf(temper, frame / kBeat) : 0;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(button)}};
    }
}

// --- What he does

void StandBefore(const Vector& at, float turn, float far) {
    // Puts the hero so far out in the direction of the turn, at the same height: with turn 0 and
    // far 13 only z grows, by 13. His own direction isn't set.
    TownWorld.MainChara.SetPosition({at.x + far * std::sin(turn), at.y, at.z + far * std::cos(turn), 1});
}

constexpr int kForTalks[] = {kPadCross, kPadCross, kPadDown, kPadUp};
constexpr int kForBuilding[] = {kPadCross, kPadSquare, kPadL2, kPadDown, kPadRight};
constexpr int kForMenus[] = {kPadCross, kPadCross, kPadUp, kPadDown, kPadLeft, kPadRight, kPadSquare, kPadCircle};

Play PressAnyOf(std::span<const int> buttons, int most) {
    // Makes 0 to most - 1 presses, so at times none.
    for (int i = Below(most); i > 0; i--) {
        co_await Press(AnyOf(buttons));
        co_await Wait(Below(40));
    }
}

Play Talk() {
    std::vector<const CNPCharacter*> out;
    for (const CNPCharacter& each : EdVillager) {
        if (each.appears && each.name[0] && each.infoIndex >= 0) out.push_back(&each);
    }
    if (out.empty() || !WalksOutside()) co_return;
    const CNPCharacter& who = *AnyOf(out);
    doing = std::string("talks to ") + who.name;
    // A copy, since the villager may move while the hero turns to him.
    const Vector at = who.GetPosition();
    StandBefore(at, who.GetRotation().y, 13);
    // StandBefore has set only the place, so he walks a few frames toward the villager before he
    // presses cross.
    for (int i = 0; i < 4; i++) co_await NextFrame{TowardInTown(at.x, at.z)};
    co_await Press(kPadCross);
    co_await Wait(30);
    co_await PressAnyOf(kForTalks, 8);
}

// Somewhere on the ground on which he builds: the cursor doesn't leave it.
Vector AnyCell() {
    const CEditGround& ground = *TownWorld.pEditGround;
    // A cursor that is in no area gives a negative code, and then the first area is taken.
    const CEditArea& area = *ground.area[std::max(ground.GetAreaCode(Building.cursor), 0)];
    Vector at = area.GetPos(Below(area.GetWidth()), 0, Below(area.GetHeight()));
    // Half a unit each way aims at the middle of the cell and not at its edge.
    at.x += area.GetUnitSize() / 2;
    at.z += area.GetUnitSize() / 2;
    return at;
}

// Something has come up from below: houses, whole or in pieces.
void FindPieces() {
    constexpr int kKinds = 20, kLucky = 3, kOftenWhole = 4;
    // Three draws from kinds 0 to 19. The same kind may come twice, which gives its missing
    // elements another chance.
    for (int i = 0; i < kLucky; i++) {
        EDITPARTS_INFO* const info = EditPartsInfo.GetPartsInfo(Below(kKinds));
        if (!info) continue;
        info->enabled = std::max(info->enabled, 1);
        // Each element is done 3 times in 4, and what was done before stays so.
        for (EDITPARTS_INFO::Element& element : info->elem) element.done |= Below(kOftenWhole) > 0;
    }
}

Play LetTimePass() {
    doing = "lets time pass";
    // The first input stays empty and right is held in the second, so the hero stands still for 20
    // to 519 frames, or until something stops his walking.
    for (int i = 20 + Below(500); i > 0 && WalksInTown(); i--) co_await NextFrame{{}, {.buttons = kPadRight}};
}

// Its people may come out.
Play ComeByAHouse() {
    std::vector<const CMapParts*> houses;
    for (const CMapParts& part : TownWorld.pEditGround->parts) {
        // A negative number marks an empty place in the list, and pieces one cell wide aren't
        // taken for houses.
        if (part.number >= 0 && part.GetWidth() > 1) houses.push_back(&part);
    }
    if (houses.empty() || !WalksOutside()) co_return;
    const CMapParts& house = *AnyOf(houses);
    doing = "comes by house " + std::to_string(house.catalogue_kind);
    const Vector at = house.GetPosition();
    StandBefore(at, house.GetRotation().y, 1.4f * house.unit_size);
    for (int i = 0; i < 40; i++) co_await NextFrame{TowardInTown(at.x, at.z)};
    co_await Wait(Below(90));
}

Play Build() {
    if (!WalksOutside() || MapNo >= kTowns) co_return;
    doing = "builds";
    // Comes before the building begins, so that there is likely something to set down.
    FindPieces();
    co_await Press(kPadSelect);
    co_await Wait(60);
    for (int i = 1 + Below(4); i > 0; i--) {
        // Gathered anew each time, because a kind that now stands on the ground drops out.
        std::vector<int> kinds;
        for (int kind = EditPartsInfo.GetNextParts(-1); kind >= 0; kind = EditPartsInfo.GetNextParts(kind)) {
            if (!TownWorld.pEditGround->GetPartsObject(kind)) kinds.push_back(kind);
        }
        const Vector at = AnyCell();
        if (kinds.empty() || Below(3) == 0) {  // he takes up what is there, or turns it
            co_await PointAt(at.x, at.z);
            co_await PressAnyOf(kForBuilding, 12);
        } else {
            co_await SetDown(AnyOf(kinds), at.x, at.z, Below(4));
        }
    }
}

Play GoTo(int map) {
    MapJump(map, -1);
    EdExitLoop();
    // The place he leaves also meets the condition below. Without this frame the wait could be
    // over before the change has begun.
    co_await NextFrame();
    co_await Until([] { return mode == kModeTown && TownMode.GameMode != kTownSetUp; }, "another place");
}

Play Travel() {
    // The towns stand here twice, so 10 draws in 15 lead to one of them.
    constexpr int kPlaces[] = {0, 1, 2, 3, 4, 0, 1, 2, 3, 4, 14, 23, 42, 40, kBridge};
    const int map = AnyOf(kPlaces);
    if (!WalksOutside() || (map == kBridge && MapNo != kTowns - 1)) co_return;
    doing = "travels to " + std::to_string(map);
    co_await GoTo(map);
    // Whatever begins on arrival has to be over before he can look at the ground and build.
    co_await SeeTheEnd();
    const bool isEmpty = map < kTowns && TownWorld.pEditGround->parts[0].number < 0;
    // One time in eight he leaves an empty town as it is.
    if (isEmpty && Below(8) && WalksOutside()) co_await BuildTheTown();
}

Play SaveAndLoad() {
    if (!WalksOutside()) co_return;
    doing = "saves and loads";
    co_await SaveGame();
    co_await ContinueGame();
}

Play LookThroughTheMenu() {
    doing = "looks through the menu";
    co_await Press(kPadTriangle);
    co_await Wait(60);
    co_await PressAnyOf(kForMenus, 40);
}

Play GetThings() {
    constexpr int kFirstErrand = 200, kErrands = 55, kTooMany = 60;
    // One time in three it is 60 pebbles at once, to fill the bag, and otherwise a single thing
    // from 200 to 254.
    const bool isTooMuch = Below(3) == 0;
    const int thing = isTooMuch ? static_cast<int>(Item::Pebble) : kFirstErrand + Below(kErrands);
    if (!GetItemData(thing)) co_return;
    doing = "gets " + std::to_string(thing);
    EdGetItem(thing, isTooMuch ? kTooMany : 1, 0);
    co_await Wait(30);
}

Play Stroll() {
    doing = "strolls";
    for (int i = 0; i < 6; i++) {
        co_await Hold({.lx = static_cast<uint8_t>(Below(256)), .ly = static_cast<uint8_t>(Below(256))}, Below(70));
        if (Below(3) == 0) co_await Press(kPadCross);
    }
}

// --- And how it is afterwards

bool IsPictureBlack() {
    constexpr size_t kStep = 97;
    constexpr uint32_t kDark = 6;
    const auto picture = ShownPicture();
    uint32_t sum = 0, count = 0;
    // Looks at every 97th pixel and at one of its colours only. The sum is held against 6 for each
    // sample, so 1000 samples are black below 6000, and an empty picture doesn't count as black.
    for (size_t i = 0; i < picture.size(); i += kStep, count++) sum += picture[i] >> 8 & 0xFF;
    return sum < kDark * count;
}

Play LookRound() {
    constexpr int kFadesIn = 100, kWays = 24;
    constexpr float kFar = 25, kNextWay = 2.4f;
    if (mode == kModeTown && EdCheckViewMode()) co_await Press(kPadR2);  // he looked through the hero's eyes
    for (int i = 0; i < kFadesIn; i++) {
        // He looks for the last 8 of the 100 frames only, which spares drawing the rest, and
        // IsPictureBlack must come before he looks away again.
        if (i == kFadesIn - 8) LookAway(false);
        co_await NextFrame();
    }
    const bool isBlack = IsPictureBlack();
    LookAway(true);
    if (!IsFree()) co_return;  // something else has begun
    if (isBlack) co_await Fail("sees nothing");
    const Vector from = Here();
    ScreenPoint at;
    // Takes a point 10 above his feet, so that he himself has to be in the picture and not just
    // the ground under him.
    const bool isAhead = MGRotTransPers2D(at, {from.x, from.y + 10, from.z, 1}, 0);
    if (!isAhead || at.x < 0 || at.x >= kFieldWidth || at.y < 0 || at.y >= kPictureHeight)
        co_await Fail("isn't in the picture");
    float farthest = 0;
    for (int i = 0; i < kWays && farthest < kFar; i++) {
        // Each way is 2.4 radians, about 137 degrees, from the last. Somebody in a corner thus
        // soon tries a quite different side and not the next bit of the same wall.
        const float turn = kNextWay * static_cast<float>(i);
        // 128 is the stick's middle, and 127 to either side gives 1 to 255, which still fits a
        // byte.
        const PadInput way{.lx = static_cast<uint8_t>(128 + 127 * std::sin(turn)),
                           .ly = static_cast<uint8_t>(128 + 127 * std::cos(turn))};
        for (int frame = 0; frame < 50 && farthest < kFar; frame++) {
            co_await NextFrame{way};
            // If a scene or a door takes him on the way, he could walk, and the test is over.
            if (!IsFree()) co_return;
            const Vector& now = Here();
            // Measured straight from where he began, so running to and fro on one spot doesn't add
            // up.
            farthest = std::max(farthest, std::hypot(now.x - from.x, now.z - from.z));
        }
    }
    if (farthest < kFar) co_await Fail("can't walk");
}

// --- Below

Play Rummage() { co_await Collect(1 + Below(4)); }

Play GoOn() {
    co_await Refresh();
    co_await GoDeeper();
}

Play StumbleAbout() {
    constexpr int kKeys[] = {kPadCross, kPadCross, kPadCross, kPadSquare, kPadCircle, kPadL1,   kPadR1,
                             kPadL2,    kPadR2,    kPadLeft,  kPadRight,  kPadUp,     kPadDown, kPadSelect};
    // Any of this may take him out of the dungeon, and then he stops.
    for (int i = 60; i > 0 && mode == kModeDungeon; i--) {
        co_await Hold({.lx = static_cast<uint8_t>(Below(256)), .ly = static_cast<uint8_t>(Below(256))}, Below(40));
        co_await Press(AnyOf(kKeys));
    }
}

using Deed = Play (*)();

// What others do for him on a way, such as finding it, may fail. It has to come to an end all the same.
Play Try(Deed deed) {
    constexpr int kPatience = 20000;
    SetPatience(kPatience);
    try {
        co_await deed();
    } catch (const Fault&) {
        // Must be caught before the next one: a Fault is a runtime_error too, and would otherwise
        // be only a remark in the log.
        throw;
    } catch (const std::runtime_error& trouble) {
        doing += std::string(" (") + trouble.what() + ")";
    }
    SetPatience(0);
}

// Too early, or as one should.
Play GoBelowAndAbout() {
    constexpr Deed kDeeds[] = {Rummage, Rummage, GoOn, GoOn, StumbleAbout, LookThroughTheMenu, GoHome};
    constexpr int kWayDown = 130;
    if (!WalksOutside() || MapNo >= kTowns) co_return;
    doing = "goes below";
    RunEvent(kWayDown);
    // The town counts as well, as the way down may end there again.
    const auto isThere = [] { return WalksOnFloor() || WalksInTown(); };
    co_await Wait(60);
    co_await PressUntil(kPadCross, isThere, "the floor");
    // Two times in three he is fitted out for the floor. UserStatus->floor counts from 0 and
    // DressFor from 1, hence the one more.
    if (WalksOnFloor() && Below(3)) DressFor(MapNo - kMapDungeon, UserStatus->floor + 1);
    for (int i = Below(8); i > 0 && WalksOnFloor(); i--) {
        co_await Try(AnyOf(kDeeds));
        if (mode == kModeDungeon && !WalksOnFloor()) co_await PressUntil(kPadCircle, isThere, "the floor again");
        // Replaces the deed and any trouble that Try has added, so that a fault in LookRound reads
        // "he was below, and ...".
        doing = "was below";
        co_await LookRound();
    }
}

Play PlayByDice(unsigned seed) {
    constexpr Deed kDeeds[] = {
        Talk,  Talk,        Talk,   LetTimePass,        LetTimePass, ComeByAHouse,    ComeByAHouse,
        Build, SaveAndLoad, Travel, LookThroughTheMenu, GetThings,   GoBelowAndAbout, Stroll};
    constexpr int kDays = 25;
    // Seeds that divide by 3 begin a new game, and the other two in three begin in a built town.
    const bool tells = Asked("GAME_RUN_LOG"), hasATown = seed % 3 != 0;
    dice.seed(seed);
    doing = "arrives";
    LookAway(true);
    if (hasATown) {
        co_await BeginInBuiltTown(Below(kTowns), kPadTriangle);
        co_await SeeTheEnd();
        CDngStatusData& party = *SaveData->GetDngStatus();
        party.partySize = static_cast<int8_t>(1 + Below(kMembers));
        party.money = 9000;
        party.worldMap = 1;
        for (const int map : kOnTheMap) SaveData->VisitMap(map, 1);
        for (int i = 0; i < kDungeons; i++) SaveData->SetGameFlag(GreatOneFlag(i), Below(2));
        if (WalksOutside()) co_await BuildTheTown();
    } else {
        co_await BeginNewGame();
    }
    // Comes after all preparations, so that flags set by them count as told already and aren't
    // checked.
    ReadPromises();
    for (int i = 0; i < kDays; i++) {
        const bool isInside = mode == kModeTown && TownMode.GameMode == kTownInterior;
        // In a house he goes out every other time. Many deeds ask to be outside and do nothing
        // there, so he would else waste his days.
        co_await Try(isInside && Below(2) ? LeaveHouse : AnyOf(kDeeds));
        if (tells) std::printf("frame %d, map %d: he %s\n", static_cast<int>(VBlankCount()), MapNo, doing.c_str());
        co_await SeeTheEnd();
        co_await CheckPromises();
        co_await LookRound();
        // The walking in LookRound may itself have set something off, which has to end before the
        // next deed.
        co_await SeeTheEnd();
    }
}

class Newcomer : public testing::TestWithParam<unsigned> {};

TEST_P(Newcomer, FollowsNoPlan) {
    PlayGame("newcomer-" + std::to_string(GetParam()), [] { return PlayByDice(GetParam()); });
}
// Begins at 0, so the number in the test's name is the seed. A count of 2 gives seeds 0 and 1, one
// new game and one built town.
INSTANTIATE_TEST_SUITE_P(Run, Newcomer, testing::Range(0u, static_cast<unsigned>(Asked("GAME_NEWCOMERS", 2))));

}  // namespace

// One long game in which dice choose what comes next: whom he talks to, what he builds and takes away again, where he
// goes, and which moments he skips. After each whim the game has to come back to him by itself or by the buttons that
// anybody would try, and he has to be able to walk.
//
// WANDER_SEED=7 plays another game, WANDER_WHIMS=400 a longer one, WANDER_TOWN=3 begins in that town with its story,
// and WANDER_SHOW=1 takes a picture after each whim.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <stdexcept>
#include <string>
#include <vector>

#include "battle/dungeon_services.h"
#include "battle/monster_record.h"
#include "event/event_local.h"
#include "game/mode_machine_local.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/outfit.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "screens/in_game_menu.h"
#include "town/ground/edit_ground.h"
#include "town/hero/town_cameras.h"
#include "town/people/villagers.h"
#include "town/town_local.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

// A variable that is set but holds no number counts as 0, not as `otherwise`, because atoi gives 0
// for such text.
int Env(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

struct Dice {
    std::mt19937 random;
    // Gives 0 to below - 1. `below` must not be 0, so callers look at their lists for emptiness
    // before they draw from them.
    int operator()(size_t below) { return static_cast<int>(random() % below); }
    bool Luck(int percent) { return (*this)(100) < percent; }
};

// All choices draw from this one generator. A draw added or taken out anywhere shifts what
// follows, so the same seed then plays a different game.
Dice dice;
std::string whim;  // the one that he follows, for the reports
int number;

bool IsFree() {
    if (mode == kModeTown) return WalksInTown();
    return WalksOnFloor();
}

// Which model is asked depends on the mode. ExpectWalk therefore asks again in each frame, and
// copies the point from which it measures.
const Vector& Hero() { return mode == kModeTown ? TownWorld.MainChara.GetPosition() : CharaMain.GetPosition(); }

// --- Getting back

// Somebody who wants to go on: reads, answers, and leaves what he has opened. Start skips.
Play GetFree(int frames, int skips) {
    // `i` counts frames, not presses: the bottom of the loop adds the four held frames and the
    // rest to it.
    for (int i = 0; i < frames && !IsFree(); i++) {
        int button = kPadCross;
        const int luck = dice(100);
        // One draw is cut into bands. With skips = 3, 0 to 2 is Start, 3 to 14 Down, 15 to 18
        // Circle, and 19 to 99 stays Cross. With skips = 0 Start doesn't come from here.
        if (luck < skips)
            button = kPadStart;
        else if (luck < skips + 12)
            button = kPadDown;
        else if (luck < skips + 16)
            button = kPadCircle;
        const bool builds = mode == kModeTown && TownMode.GameMode == kTownBuilding;
        const bool choosesPieces = mode == kModeTown && TownMode.GameMode == kTownBuildingMenu;
        const bool fishes = mode == kModeTown && TownMode.GameMode == kTownFishing;
        const bool isInMenu = InGameMenu.loaded || (mode == kModeTown && TownMode.GameMode == kTownMenu);
        // Where he is outweighs the draw above. Select is also the button with which Build enters
        // this mode, so a longer, fixed rest follows it below.
        if (builds) {
            button = kPadSelect;
        } else if (choosesPieces || fishes || isInMenu) {
            button = dice.Luck(85) ? kPadCircle : kPadCross;
        }
        const bool writes = mode == kModeTown && EventState.menu_mode == kEventMenuName;
        // Comes last so that it wins over the menu's choice, which would press mostly Circle.
        if (writes) button = dice.Luck(40) ? kPadStart : kPadCross;  // a name is done
        co_await Hold({.buttons = static_cast<uint16_t>(button)}, 4);
        const int rest = builds ? 60 : 4 + dice(40);
        co_await Wait(rest);
        i += 4 + rest;
    }
}

Play ExpectFree() {
    constexpr int kMinutes = 3;
    // 3 * 3600 is 10800 frames, three minutes at 60 frames a second. If he is free already,
    // GetFree's loop doesn't begin and no frame passes.
    co_await GetFree(kMinutes * 3600, 3);
    if (IsFree()) co_return;
    LookAway(false);
    co_await Wait(20);
    GiveUp("the game doesn't come back: mode " + std::to_string(mode) + ", in town " +
           std::to_string(TownMode.GameMode) + ", event " + std::to_string(EdEventInfo.event_no) + ", menu " +
           std::to_string(EventState.menu_mode));
}

Play ExpectWalk() {
    if (mode == kModeTown && EdCheckViewMode()) co_await Press(kPadR2);  // he looked through the hero's eyes
    // A copy, since the distance is measured from where he stood. It is taken anew after each
    // interruption, because an event may have put him elsewhere.
    Vector from = Hero();
    // Mode and map in one number: mode 2 on map 3 would be 2003. The two can't be confused while
    // maps stay below 1000.
    const int place = mode * 1000 + MapNo;
    for (int tries = 0; tries < 60; tries++) {
        // In radians, about 40 degrees further with each try. Nine tries make 6.3, slightly more
        // than a full turn, so the next round takes slightly different directions.
        const float angle = 0.7f * static_cast<float>(tries);
        // The stick rests at 128. 1 becomes 255 and -1 becomes 1, so the sum stays within a byte.
        const auto axis = [](float value) { return static_cast<uint8_t>(128 + std::lround(127 * value)); };
        for (int i = 0; i < 50; i++) {
            co_await NextFrame{{.lx = axis(std::sin(angle)), .ly = axis(std::cos(angle))}};
            // A talk or an event may catch him on the way. That isn't a failure as long as it
            // ends, but the tries already used up aren't given back.
            if (!IsFree()) {
                co_await ExpectFree();
                from = Hero();
            }
            const Vector& now = Hero();
            // This has to come before the distance: a comparison with NaN is false, so he would
            // seem to stand still until the tries ran out.
            if (!std::isfinite(now.x) || std::abs(now.y) > 3000) GiveUp("the hero fell out of the world");
            // Being somewhere else altogether counts as walking too, as when he went through a
            // door. Otherwise more than 30 units over the ground are needed, whatever the height.
            if (mode * 1000 + MapNo != place || std::hypot(now.x - from.x, now.z - from.z) > 30) co_return;
        }
    }
    LookAway(false);
    co_await Wait(20);
    // Lists what stands within 250 units of him, so that the report shows what may have shut him
    // in.
    for (const CMapParts& part : TownWorld.pEditGround->parts) {
        const Vector& at = part.GetPosition();
        if (part.number < 0 || std::hypot(at.x - from.x, at.z - from.z) > 250) continue;
        std::printf("NEAR kind %d at %.0f %.0f %.0f turned %d\n", part.catalogue_kind, at.x, at.y, at.z,
                    part.GetRotY());
    }
    char text[100];
    std::snprintf(text, sizeof text, "the hero can't walk away from %.0f %.0f %.0f", from.x, from.y, from.z);
    GiveUp(text);
}

// --- Whims in town

Play Stroll() {
    const Vector& at = Hero();
    // The goal lies from 600 below to 599 above his own place on both axes. Nothing checks that it
    // can be reached: the walk ends after 400 frames at the latest.
    const float x = at.x + static_cast<float>(dice(1200) - 600), z = at.z + static_cast<float>(dice(1200) - 600);
    for (int i = 0; i < 400 && WalksInTown(); i++) {
        PadInput input = TowardInTown(x, z);
        // Two frames in a hundred, so about eight presses in a full stroll of 400 frames.
        if (dice.Luck(2)) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
}

Play Chat() {
    std::vector<const char*> outside;
    for (const CNPCharacter& villager : EdVillager) {
        // TalkTo finds people by name, so those without one are left out, as are those who don't
        // appear at present.
        if (villager.appears && villager.name[0]) outside.push_back(villager.name);
    }
    if (outside.empty()) co_return;
    co_await TalkTo(outside[static_cast<size_t>(dice(outside.size()))]);
    // About three talks in ten are cut short with Start now and then; the others are read without
    // it.
    co_await GetFree(1500, dice.Luck(30) ? 10 : 0);
}

Play Visit() {
    std::vector<Vector> doors;
    for (const CMapParts& part : TownWorld.pEditGround->parts) {
        if (part.number < 0) continue;
        const Vector& at = part.GetPosition();
        const float turn = part.GetRotation().y;
        // A point 70 units before the part, on the side it faces, with the turn kept in w. A part
        // at z = 100 with turn 0 gives z = 170.
        doors.push_back({at.x + 70 * std::sin(turn), 0, at.z + 70 * std::cos(turn), turn});
    }
    if (doors.empty()) co_return;
    const Vector door = doors[static_cast<size_t>(dice(doors.size()))];
    co_await WalkTo(door.x, door.z, 20);
    for (int i = 0; i < 200 && WalksInTown() && TownMode.GameMode == kTownWalking; i++) {
        // Aims 100 units back from that point, which is 30 beyond the middle of the part, so that
        // he keeps pushing against the front. For the part at z = 100 the goal is z = 70.
        PadInput input = TowardInTown(door.x - 100 * std::sin(door.w), door.z - 100 * std::cos(door.w));
        // Four frames down and twelve up: the button has to be let go before it can count as a new
        // press.
        if (i % 16 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    co_await GetFree(1500, 0);
}

Play BrowseMenu() {
    // A key that stands here more than once is drawn more often: Cross has three places of 15, a
    // fifth of the presses.
    constexpr int kKeys[] = {kPadCross, kPadCross,  kPadCross, kPadCircle, kPadUp,       kPadDown,   kPadDown, kPadLeft,
                             kPadRight, kPadSquare, kPadL1,    kPadR1,     kPadTriangle, kPadSelect, kPadStart};
    co_await Press(kPadTriangle);
    co_await Wait(60);
    for (int i = 20 + dice(60); i > 0; i--) {
        co_await Press(kKeys[dice(std::size(kKeys))]);
        co_await Wait(dice(30));
    }
    // The keys above may have led anywhere, so he backs out until he is free instead of counting
    // screens.
    co_await PressUntil(kPadCircle, IsFree, "the way out of the menu", 1200);
}

// Something came up from below: one kind of part, whole or in pieces.
void FindPieces() {
    // Three draws among kinds 0 to 19. The same kind may come up twice and an unknown one is
    // passed over, so it can be fewer than three.
    for (int i = 0; i < 3; i++) {
        EDITPARTS_INFO* const info = EditPartsInfo.GetPartsInfo(dice(20));
        if (!info) continue;
        info->enabled = std::max(info->enabled, 1);
        for (EDITPARTS_INFO::Element& element : info->elem) {
            // Pieces are added and none is taken away. A kind with four pieces, none of them found
            // before, becomes whole in about 32 of 100 cases.
            if (dice.Luck(75)) element.done = 1;
        }
    }
}

// Somewhere on the ground that can be built on.
Vector AnyCell() {
    std::vector<const CEditArea*> areas;
    for (const CEditArea* const area : TownWorld.pEditGround->area) {
        // The first null ends the list. At least one area has to stand before it, or there would
        // be nothing to draw from below.
        if (!area) break;
        areas.push_back(area);
    }
    const CEditArea& area = *areas[static_cast<size_t>(dice(areas.size()))];
    Vector at = area.GetPos(dice(static_cast<size_t>(area.GetWidth())), 0, dice(static_cast<size_t>(area.GetHeight())));
    at.x += area.GetUnitSize() / 2;
    at.z += area.GetUnitSize() / 2;
    return at;
}

Play Build() {
    FindPieces();
    co_await Press(kPadSelect);
    // The mode changes some time after the press, and what follows works only in building. Nothing
    // here leaves that mode again: GetFree does so with Select afterwards.
    co_await Until([] { return TownMode.GameMode == kTownBuilding; }, "building", 300);
    co_await Wait(40);
    for (int i = 1 + dice(4); i > 0; i--) {
        // Gathered anew for each piece of work, because what he sets down or takes up can change
        // which kinds he has left.
        std::vector<int> kinds;
        for (int kind = EditPartsInfo.GetNextParts(-1); kind >= 0; kind = EditPartsInfo.GetNextParts(kind))
            kinds.push_back(kind);
        const Vector at = AnyCell();
        if (dice.Luck(25) || kinds.empty()) {  // takes something up, or turns it
            constexpr int kKeys[] = {kPadCross, kPadSquare, kPadL2, kPadR2, kPadCircle, kPadCross};
            co_await PointAt(at.x, at.z);
            for (int key = 0; key < 6; key++) {
                co_await Press(kKeys[dice(std::size(kKeys))]);
                co_await Wait(20);
            }
        } else {
            co_await SetDown(kinds[static_cast<size_t>(dice(kinds.size()))], at.x, at.z, dice(4));
        }
    }
}

Play LetTimePass() {
    for (int i = 100 + dice(900); i > 0 && WalksInTown(); i--) {
        // The first input stays empty, so he stands still, while the second one holds Right.
        co_await NextFrame{{}, {.buttons = kPadRight}};
    }
}

Play SaveAndLoad() {
    if (TownMode.GameMode != kTownWalking) co_return;
    co_await SaveGame();
    co_await ContinueGame();
}

Play Travel() {
    constexpr int kMap = 4;
    co_await OpenCampMenu();
    co_await OpenScreen(kMap);
    constexpr int kWays[] = {kPadRight, kPadDown, kPadUp, kPadLeft};
    // Up to eleven steps over the map. None at all is possible too, and then Cross takes what was
    // chosen when the screen opened.
    for (int i = dice(12); i > 0; i--) co_await Press(kWays[dice(std::size(kWays))]);
    co_await Press(kPadCross);
    co_await Wait(200);
}

Play GoDown() {
    constexpr struct { float x, z; } kHoles[] = {{700, -150}, {190, 1700}, {1000, 350}, {350, 1530}, {540, 240}};
    // The table goes by MapNo. A map past its end has no hole here, and the whim ends without
    // doing anything.
    if (MapNo >= static_cast<int>(std::size(kHoles)) || TownMode.GameMode != kTownWalking) co_return;
    const auto& hole = kHoles[MapNo];
    const int deepest = SaveData->GetDngStatus()->deepestFloor[MapNo];
    for (int i = 0; mode != kModeDungeon; i++) {
        if (i == 2400) GiveUp("the hole doesn't lead down");
        // While something else has control the stick rests, but Cross goes on in the same rhythm
        // and so also answers what is asked at the hole.
        PadInput input = WalksInTown() ? TowardInTown(hole.x, hole.z) : PadInput{};
        if (i % 24 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    co_await Wait(120);
    // With deepest = 5 he moves down 0 to 5 times, so each floor from the first to the deepest can
    // be drawn.
    if (deepest > 0) co_await Press(kPadDown, dice(static_cast<size_t>(deepest) + 1));
    co_await PressUntil(kPadCross, WalksOnFloor, "the floor", 3600);
    // In the other four cases of ten he goes on with whatever he has on him.
    if (dice.Luck(60)) DressFor(MapNo, UserStatus->floor + 1);
}

// --- Whims below

Play Rummage() { co_await Collect(1 + dice(4)); }
Play GoOn() {
    co_await Refresh();
    co_await GoDeeper();
}
Play StumbleAbout() {
    constexpr int kKeys[] = {kPadCross, kPadCross, kPadCross,  kPadSquare, kPadCircle, kPadL1, kPadR1,
                             kPadL2,    kPadR2,    kPadSelect, kPadLeft,   kPadRight,  kPadUp, kPadDown};
    // The way home may open while he stumbles, so the mode is looked at before each round.
    for (int i = 60; i > 0 && mode == kModeDungeon; i--) {
        const PadInput way{.lx = static_cast<uint8_t>(dice(256)), .ly = static_cast<uint8_t>(dice(256))};
        co_await Hold(way, dice(40));
        co_await Press(kKeys[dice(std::size(kKeys))]);
    }
}

struct Whim {
    const char* name;
    // A share of the list's sum, not a percentage: the town's weights make 105 and those below 96,
    // so one can be added without changing the others.
    int weight;
    Play (*follow)();
};
const Whim kInTown[] = {{"strolls", 20, Stroll},     {"chats", 20, Chat},    {"visits", 14, Visit},
                        {"browses", 10, BrowseMenu}, {"builds", 16, Build},  {"waits", 10, LetTimePass},
                        {"saves", 4, SaveAndLoad},   {"travels", 3, Travel}, {"goes down", 8, GoDown}};
const Whim kBelow[] = {{"rummages", 20, Rummage},
                       {"goes on", 30, GoOn},
                       {"stumbles", 15, StumbleAbout},
                       {"browses", 15, BrowseMenu},
                       {"follows the thread", 8, FollowThreadHome},
                       {"goes home", 8, GoHome}};

// Takes the weights off the lot until it falls below zero. In town 45 becomes 25, then 5, then -9,
// which is "visits". The lot is smaller than the sum, so the last return is there for form.
const Whim& Choose() {
    const std::span<const Whim> whims = mode == kModeTown ? std::span<const Whim>(kInTown) : kBelow;
    int sum = 0;
    for (const Whim& each : whims) sum += each.weight;
    int lot = dice(static_cast<size_t>(sum));
    for (const Whim& each : whims) {
        if ((lot -= each.weight) < 0) return each;
    }
    return whims[0];
}

Play Glance(const std::string& name) {
    constexpr int kUntilWhole = 12;
    LookAway(false);
    // Drawing has only just been switched on again, and the picture needs some frames before it is
    // worth taking.
    co_await Wait(kUntilWhole);
    Show(name);
    LookAway(true);
}

Play FollowWhims() {
    const int whims = Env("WANDER_WHIMS", 60), town = Env("WANDER_TOWN", -1);
    const bool shows = Env("WANDER_SHOW", 0) != 0;
    // Must come before the first draw, or the seed wouldn't settle the whole game.
    dice.random.seed(static_cast<unsigned>(Env("WANDER_SEED", 1)));
    constexpr int kPatience = 20000;
    LookAway(true);
    if (town < 0) {
        co_await BeginNewGame();
    } else {
        co_await BeginInBuiltTown(town, kPadTriangle);
        co_await ExpectFree();
    }
    for (number = 1; number <= whims; number++) {
        const Whim& chosen = Choose();
        whim = chosen.name;
        std::string trouble;
        const int64_t start = VBlankCount();
        // Limits the whim alone. It is lifted again below, since ExpectFree and ExpectWalk count
        // their own frames.
        SetPatience(kPatience);
        // A whim may fail, for instance when a villager can't be reached: that is noted and the
        // game goes on. The checks below stand outside the try, so what they throw isn't caught
        // here. The text is kept for later because co_await isn't allowed in a catch block.
        try {
            co_await chosen.follow();
        } catch (const std::runtime_error& error) {
            trouble = error.what();
        }
        SetPatience(0);
        std::printf("WHIM %d frame %lld: %s, mode %d map %d town %d event %d; %lld frames%s%s\n", number,
                    static_cast<long long>(start), whim.c_str(), mode, MapNo, TownMode.GameMode, EdEventInfo.event_no,
                    static_cast<long long>(VBlankCount() - start), trouble.empty() ? "" : "; ", trouble.c_str());
        // Written out at once, so that the last whim can still be read if the game crashes after
        // it.
        std::fflush(stdout);
        co_await ExpectFree();
        // Leading zeros keep the pictures in order: 7 becomes 1007 and then "007".
        if (shows) co_await Glance(std::to_string(1000 + number).substr(1));
        // Frames went by during the glance, and something may have begun in them. Without a glance
        // he is still free and this costs nothing.
        co_await ExpectFree();
        co_await ExpectWalk();
    }
}

}  // namespace

TEST(Run, Wander) { PlayGame("wander-" + std::to_string(Env("WANDER_SEED", 1)), FollowWhims); }

// Nobody can miss what is given once. demo/gifts.rows says what that is; each gift is tried as it is planned, and as it
// goes where players are: skipped at one moment after the other, late, with a full bag, while the giver's house is put
// away. Whoever doesn't have it then has to get it by coming again, in this town or on this floor.
//
// The development menu leads to each giver, the record is prepared, and the second controller turns the hours.
//
// GAME_MOMENTS=30 tries all of it, and skips each scene at so many moments. ./test skips each once.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "battle/dungeon_services.h"
#include "core/map_numbers.h"
#include "event/event_local.h"
#include "event/talk.h"
#include "game/mode_machine_local.h"
#include "party/day_time.h"
#include "party/item_numbers.h"
#include "party/item_tables.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_rows.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/gift_list.h"
#include "runs/menu_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/people/villagers.h"
#include "town/town_menus.h"
#include "town/town_mode.h"

namespace {

constexpr int kNotYet = -1;

// --- The record

CSaveData base;  // a new game, in whose towns everybody is at home

CDngStatusData& Party() { return *SaveData->GetDngStatus(); }

void TakeAway(int thing) {
    CDngStatusData& party = Party();
    if (thing == Item::RoadMap) party.worldMap = 0;
    for (int16_t& held : party.pack.number) {
        if (held == thing) held = Item::Nothing;
    }
    for (ATTACH_LIST& held : party.attach) {
        if (held.number == thing) held.number = 0;
    }
    for (auto& weapons : party.weapon) {
        for (WEAPON_HAVE& held : weapons) {
            if (held.number == thing) held.number = kNotYet;
        }
    }
}

constexpr int kRoomBefore = 50;

bool IsGiven(const Gift& gift) {
    return std::ranges::all_of(gift.gives, [](const auto& what) {
        const auto& [kind, number] = what;
        if (kind == GiftWord::thing) return CountAll(number) > 0;
        if (kind == GiftWord::member) return Party().partySize > number;
        if (kind == GiftWord::move) return Party().specialSkill[number] != 0;
        if (kind == GiftWord::room) return Party().pack.capacity >= kRoomBefore + number;
        return SaveData->VisitMap(number, 0) > 0;
    });
}

void Celebrate(int town, int kind, bool on) { SaveData->GetEditPartsInfo(town, kind)->flags = on; }

// Without the gift, and with all that it waits for.
void Prepare(const Gift& gift) {
    CDngStatusData& party = Party();
    party.pack.capacity = kRoomBefore;
    for (const auto& [kind, number] : gift.gives) {
        if (kind == GiftWord::thing) TakeAway(number);
        if (kind == GiftWord::member) party.partySize = static_cast<int8_t>(number);
        if (kind == GiftWord::move) party.specialSkill[number] = 0;
        if (kind == GiftWord::road) SaveData->visits[number] = 0;
    }
    for (const auto& [kind, number] : gift.when) {
        if (kind == GiftWord::has) party.GetItem(number, 0);
        if (kind == GiftWord::flag) SaveData->SetGameFlag(number, 1);
        if (kind == GiftWord::great) SaveData->SetGameFlag(GreatOneFlag(number), 1);
        if (kind == GiftWord::party) party.partySize = static_cast<int8_t>(number);
        if (kind == GiftWord::hour) SaveData->SetNowTime(ConvertTime(10 + 6 * static_cast<float>(number)));
        if (kind == GiftWord::whole) Celebrate(gift.Map(), number, true);
    }
}

// All else that happens there has happened. Rorezo's rooms have been carried away.
void MakeLate(const Gift& gift) {
    constexpr int kFirstScene = 10, kLastScene = 29;
    const int map = gift.Map();
    for (int scene = kFirstScene; scene <= kLastScene; scene++) {
        if (scene != gift.scene) SaveData->SetGameFlag(SceneFlag(map, scene), 1);
    }
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) SaveData->SetGameFlag(GreatOneFlag(dungeon), 1);
    SV_TOWN* const town = SaveData->GetGrdData(map);
    if (!town) return;
    town->requestEvent = 1;
    for (int kind = 0; kind < kPartKinds; kind++) {
        if (gift.by != GiftWord::feast || kind != gift.number) Celebrate(map, kind, true);
    }
    if (GetTownRow(map).canBeTakenAway) EdDeleteE05RoboParts();
}

void FillBag() {
    CDngStatusData& party = Party();
    for (int i = 0; i < party.pack.capacity; i++) {
        if (party.pack.number[i] < kFirstItem) party.pack.number[i] = Item::Pebble;
    }
    for (int i = 0; i < CDngStatusData::kOrdinaryAttachments; i++) {
        if (party.attach[i].number <= 0) party.attach[i].number = Item::Ember;
    }
    for (int i = 0; i < CDngStatusData::kOrdinaryWeapons; i++) {
        if (party.weapon[0][i].number <= 0) party.weapon[0][i] = party.weapon[0][0];
    }
}

// The houses without which it doesn't come.
std::vector<int> HousesOf(const Gift& gift) {
    std::vector<int> houses;
    for (const auto& [kind, number] : gift.when) {
        if (kind == GiftWord::whole) houses.push_back(number);
        if (kind == GiftWord::lives) houses.push_back(GetEditCharaData(gift.Map(), number).home);
    }
    return houses;
}

void PutAway(int town, int kind) {
    SV_TOWN& record = *SaveData->GetGrdData(town);
    auto* end = std::ranges::find(record.placed, int16_t{-1}, &SV_PLACED_PARTS::kind);
    auto* left = std::remove_if(record.placed, end, [kind](const auto& part) { return part.kind == kind; });
    for (; left != end; ++left) left->kind = -1;
    record.parts[kind].placed = 0;
}

// --- The player

// A scene, from its beginning until all is quiet. Start and Cross skip it after so many frames.
Play SeeItAll(int skipAt) {
    constexpr int kQuiet = 30, kRead = 30, kLongest = 6000, kPause = 20;
    const auto isQuiet = [] {
        if (mode != kModeTown) return WalksOnFloor();
        return WalksInTown() || TownMode.GameMode == kTownMenu || TownMode.GameMode == kTownFishing;
    };
    for (int frame = 0, quiet = 0; quiet < kQuiet; frame++) {
        if (frame == kLongest - 20) LookAway(false);
        if (frame == kLongest) GiveUp("a scene doesn't end");
        if (skipAt == kNotYet && CorvinClimbs()) co_await ClimbInOneBreath();
        quiet = isQuiet() ? quiet + 1 : 0;
        const int sinceSkip = frame - skipAt;
        int button = !quiet && frame % kRead < 4 ? kPadCross : 0;
        if (button && EventState.menu_mode != kEventMenuNone && frame / kRead % 2) button = kPadStart;
        if (skipAt != kNotYet && sinceSkip < 2 * kPause) {
            button = 0;
            if (sinceSkip >= 0 && sinceSkip < 4) button = kPadStart;
            // With Select he means to keep his game. Out of a scene that doesn't lead, or its gift would be lost.
            const bool isScene = mode == kModeTown ? TownMode.GameMode == kTownEvent : Session.BtEventMode != 0;
            if (button && isScene) button |= kPadSelect;
            if (sinceSkip >= kPause && sinceSkip < kPause + 4) button = kPadCross;
        }
        if (quiet) button = 0;
        if (mode == kModeTown && TownMode.GameMode == kTownPause && frame % kRead < 4) button = kPadStart;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(button)}};
    }
}

// From a town to another place, where the game goes on with what is done to the record.
Play GoTo(int map, const std::function<void()>& change) {
    MapJump(map, -1);
    EdExitLoop();
    co_await NextFrame();  // the town writes down what it has
    change();
    co_await Until([] { return mode != kModeTown || TownMode.GameMode != kTownSetUp; }, "another place");
}

// What one does for it. A new hour brings whatever comes by itself.
Play AskFor(const Gift& gift, int skipAt) {
    constexpr int kTalk = 256, kFeasts = 200, kWayDown = 130;
    if (gift.by == GiftWord::talk) {
        auto* const who = std::ranges::find_if(EdVillager, [](const auto& each) { return each.infoIndex >= 0; });
        if (who == std::end(EdVillager)) GiveUp("nobody is out");
        EdTalkModeInit(who, gift.number);
        RunEvent(kTalk);
    } else if (gift.by == GiftWord::feast) {
        if (!EditPartsInfo.GetCompEvent(gift.number)) RunEvent(kFeasts + gift.number);
    } else if (gift.by == GiftWord::hole) {
        RunEvent(kWayDown);
    } else {
        for (int i = 0; i < 1200 && WalksInTown(); i++) co_await NextFrame{{}, {.buttons = kPadRight}};
    }
    co_await SeeItAll(skipAt);
}

// To a dungeon's floor, by its board.
Play GoToFloor(const Gift& gift, int skipAt) {
    constexpr float kUpToIt = 4;
    const int dungeon = gift.Map(), floor = gift.number - 1;
    co_await GoTo(kMapDungeon + dungeon, [&] { Party().deepestFloor[dungeon] = static_cast<int8_t>(floor); });
    co_await Until([] { return mode == kModeDungeon; }, "the board of floors");
    co_await Wait(120);
    co_await PointAtFloor(floor);
    co_await PressUntil(
        kPadCross, [] { return Session.BtEventMode || WalksOnFloor(); }, "the floor");
    co_await SeeItAll(skipAt);
    if (gift.x == 0 || !WalksOnFloor()) co_return;
    co_await WalkOnFloor({gift.x, 0, gift.z, 1}, kUpToIt);
    co_await SeeItAll(skipAt);
}

struct Trial {
    std::string name;
    int skipAt = kNotYet;
    void (*change)(const Gift&) = [](const Gift&) {};
    bool withoutHouses = false;
};

// `moments`: how many of them a scene is skipped at. 0: at one only, and nothing else is tried.
std::vector<Trial> TrialsOf(const Gift& gift, int moments) {
    constexpr int kFirstMoment = 4, kLastMoment = 1500, kOneMoment = 130;
    const auto skipped = [](int at) { return Trial{.name = "skipped at " + std::to_string(at), .skipAt = at}; };
    if (moments == 0) return {skipped(kOneMoment)};
    std::vector<Trial> trials{{.name = "as planned"}};
    for (int i = 0; i < moments; i++) trials.push_back(skipped(kFirstMoment + i * kLastMoment / moments));
    trials.push_back({.name = "late", .change = MakeLate});
    if (!HousesOf(gift).empty()) trials.push_back({.name = "while the house is put away", .withoutHouses = true});
    trials.push_back({.name = "with a full bag", .change = [](const Gift&) { FillBag(); }});
    return trials;
}

Play BeginThere(int map) {
    LookAway(true);
    co_await BeginInBuiltTown(map);
    co_await SeeItAll(kNotYet);
    EditSave();
    base.Initialize();
    std::ranges::copy(SaveData->config, base.config);
    std::ranges::copy(SaveData->town, base.town);
    for (SV_TOWN& town : base.town) {
        town.requestEvent = 0;
        for (SV_EDITPARTS_INFO& parts : town.parts) {
            parts.flags = 0;
            std::ranges::fill(parts.done, int16_t{1});
        }
    }
}

void BeginTrial(const Gift& gift, const Trial& trial) {
    constexpr int kArrival = 10;
    *SaveData = base;
    Party().GetItem(Item::BallOfString, 0);
    Prepare(gift);
    if (gift.by != GiftWord::scene || gift.number != kArrival)
        SaveData->SetGameFlag(SceneFlag(gift.Map(), kArrival), 1);
    trial.change(gift);
    if (!trial.withoutHouses) return;
    for (const int kind : HousesOf(gift)) PutAway(gift.Map(), kind);
}

// Whoever doesn't get it at once comes again.
Play Try(const Gift& gift, const Trial& trial) {
    constexpr int kPatience = 8;
    co_await GoTo(gift.Map(), [&] { BeginTrial(gift, trial); });
    co_await SeeItAll(trial.skipAt);
    for (int tries = 0; !IsGiven(gift); tries++) {
        if (tries == kPatience) {
            ADD_FAILURE() << trial.name << " it never comes: " << testing::PrintToString(gift);
            break;
        }
        if (gift.IsBelow()) {
            co_await GoToFloor(gift, tries == 0 ? trial.skipAt : kNotYet);
            co_await PressUntil(
                kPadCircle, [] { return mode != kModeDungeon || WalksOnFloor(); }, "the floor");
            if (mode == kModeDungeon) co_await FollowThreadHome();
            co_await SeeItAll(kNotYet);
            continue;
        }
        if (trial.withoutHouses && tries == 2) {
            co_await GoTo(gift.Map(), [&] {
                SV_TOWN& town = *SaveData->GetGrdData(gift.Map());
                std::ranges::copy(base.GetGrdData(gift.Map())->placed, town.placed);
                for (const int kind : HousesOf(gift)) town.parts[kind].placed = 1;
            });
            co_await SeeItAll(kNotYet);
            continue;
        }
        co_await AskFor(gift, tries == 0 ? trial.skipAt : kNotYet);
    }
    if (Party().bagFull) {
        co_await PressUntil(kPadCross, HoldsTooMuch, "the menu in which something has to go");
        co_await ThrowAwayTooMuch();
    }
    co_await PressUntil(
        kPadCircle, [] { return WalksInTown() || TownMode.GameMode == kTownFishing; }, "the town");
}

Play TryAll(std::string place, int moments) {
    std::vector<Gift> gifts = ReadGifts();
    std::erase_if(gifts, [&place](const Gift& gift) { return gift.place != place; });
    co_await BeginThere(gifts.front().Map());
    for (const Gift& gift : gifts) {
        for (const Trial& trial : TrialsOf(gift, moments)) co_await Try(gift, trial);
    }
}

std::vector<std::string> Places() {
    std::vector<std::string> places;
    for (const Gift& gift : ReadGifts()) places.push_back(gift.place);
    places.erase(std::unique(places.begin(), places.end()), places.end());
    return places;
}

class Gifts : public testing::TestWithParam<std::string> {};

}  // namespace

TEST_P(Gifts, CantBeMissed) {
    PlayGame("gifts-" + GetParam(), [&] { return TryAll(GetParam(), Asked("GAME_MOMENTS")); });
}
INSTANTIATE_TEST_SUITE_P(Run, Gifts, testing::ValuesIn(Places()), [](const auto& info) { return info.param; });

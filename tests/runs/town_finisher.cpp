/*
 * Plays a town to its end by repeating one round of errands until WhatIsMissing returns an empty
 * text. In each round FinishTown fetches finds from the dungeon or lets an hour pass, fills
 * houses, builds by the plan, asks people and holds the feasts that are due. Progress is read from
 * the game's own records of parts, wishes and story flags; only the set of people already asked is
 * kept here. Loops that could wait forever for a scene, a feast or a victory count their tries and
 * give up with a message.
 */
#include "runs/town_finisher.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <set>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "battle/dungeon_services.h"
#include "event/event_local.h"
#include "event/talk.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_rows.h"
#include "runs/board_player.h"
#include "runs/dungeon_player.h"
#include "runs/outfit.h"
#include "runs/story_player.h"
#include "runs/town_builder.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/map/event_points.h"
#include "town/people/villagers.h"
#include "town/town_mode.h"
#include "town/town_world.h"

// For whoever reads of a failure. Empty: nothing.
static std::string WhatIsMissing() {
    // Also the condition on which FinishTown stops, so whatever adds text here keeps the town
    // unfinished. Parts with a count of 0 aren't expected, and those without an event type need no
    // feast.
    std::string text;
    for (const EDITPARTS_INFO& house : EditPartsInfo.parts) {
        if (house.count == 0) continue;
        const std::string name = " part " + std::to_string(house.kind);
        if (!house.enabled) text += name + " isn't found;";
        for (const EDITPARTS_INFO::Element& hole : house.elem) {
            if (hole.id >= 0 && !hole.done) text += name + " lacks " + std::to_string(hole.id) + ";";
        }
        if (house.event_type != 0 && !EditPartsInfo.GetCompEvent(house.kind)) text += name + " had no feast;";
    }
    for (const Wish& wish : GetTownRow(MapNo).wishes) {
        if (!EditPartsInfo.GetRequest(wish.kind)) text += " wish " + std::to_string(wish.kind) + ";";
    }
    return text;
}

// --- Below

Play GoDownTo(const Town& town, int floor) {
    int8_t& deepest = Party().deepestFloor[town.map];
    // Only ever raises the record: with 5 reached, asking for 2 leaves 5.
    deepest = std::max(deepest, static_cast<int8_t>(floor));
    // A coroutine can't co_await inside a catch block, so the handler only notes the failure and
    // the way back is walked after it. Without a comeBack the error goes on to the caller.
    bool hasStrayed = false;
    try {
        co_await GoTo(town.before);
    } catch (const std::runtime_error&) {
        if (!town.comeBack) throw;
        hasStrayed = true;
    }
    if (hasStrayed) {
        co_await town.comeBack();
        co_await GoTo(town.before);
    }
    co_await GoDownHole(town.hole.x, town.hole.z);
    co_await Wait(120);
    co_await PointAtFloor(floor);
    co_await PressUntil(
        kPadCross, [] { return mode == kModeDungeon && (Session.BtEventMode || WalksOnFloor()); }, "the floor");
}

Play FetchFinds(const Town& town, int floors, bool passesSomeBy) {
    const int rest = GetDungeonRow(town.map).middle;
    // Somebody is expected only if the town has such a meeting, it hasn't been told yet, and the
    // finds reach down to the floor of rest.
    const bool meets = town.met && !IsTold(town.met) && floors >= rest;
    // Floors count from 0 here, so a middle of 8 means floor 7. Without a meeting the first floor
    // will do, since TakeFinds is given the number of floors and he needn't walk them.
    co_await GoDownTo(town, meets ? rest - 1 : 0);
    co_await ReadBelow("below");
    if (meets && !IsTold(town.met)) GiveUp("nobody is there");
    TakeFinds(town.map, floors, passesSomeBy);
    co_await GoHome();
    co_await Watch("home");
}

Play BeatGreatOne(const Town& town) {
    constexpr int kMostTries = 8;
    const int floors = GetDungeonRow(town.map).floors;
    DressFor(town.map, floors, false);
    // Stays set after this returns.
    LookAfterThings = TendAll;
    for (int tries = 1; !IsTold(GreatOneFlag(town.map)); tries++) {
        if (tries > kMostTries) GiveUp("the great one doesn't fall");
        co_await GoDownTo(town, floors - 1);
        co_await FightForIt("great" + std::to_string(tries));
        // Whoever lost is already out of the dungeon, and both lines are passed over. A winner
        // still stands below and has to take the way on; if that leaves him there, the run can't
        // continue.
        if (mode == kModeDungeon) co_await GoDeeper();
        if (mode == kModeDungeon) GiveUp("no way home from the great one");
        co_await Watch("great-home");
        // Done after every try, so that a lost fight isn't begun again with worn things and empty
        // stocks.
        TendAll();
        StockUp(town.map);
    }
}

// --- People

static std::set<std::pair<int, int>> asked;  // what they miss: the map, and who

static const CNPCharacter* WhoIsLeft() {
    std::vector<const CNPCharacter*> left;
    for (const CNPCharacter& each : EdVillager) {
        // The map belongs to the key because the same index can stand for somebody else in another
        // town.
        if (each.active && each.appears && each.infoIndex >= 0 && !asked.contains({MapNo, each.infoIndex}))
            left.push_back(&each);
    }
    return left.empty() ? nullptr : left[PlayerDice() % left.size()];
}

Play AskEverybody() {
    constexpr int kUntilAsked = 60;
    constexpr float kNear = 40;
    while (const CNPCharacter* const villager = WhoIsLeft()) {
        // Copied before the walk: the hour may turn on the way, and the same entry may then hold
        // another person.
        const std::string name = villager->name;
        const int number = villager->infoIndex;
        co_await GoTo(villager->GetPosition(), kNear);
        if (!villager->appears || villager->infoIndex != number) continue;  // the hour has turned
        try {
            co_await TalkTo(name.c_str());
        } catch (const std::runtime_error&) {  // hosts stay in once their house is whole
            continue;
        }
        // The topics may take some frames to appear; after 60 he takes it that none will.
        for (int i = 0; TalkTopics.kind < 0 && i < kUntilAsked; i++) co_await NextFrame();
        if (TalkTopics.kind >= 0) {  // else they have something to give first
            // Noted only once topics are there. Whoever gave something instead remains on the list
            // and is visited again.
            asked.emplace(MapNo, number);
            co_await Wait(10);
            co_await Press(kPadUp);  // from the first line to the last
        }
        co_await SeeScene();
    }
}

Play WaitForScene(int flag) {
    for (int hour = 0; !IsTold(flag); hour++) {
        // Two whole days without the scene. A flag that is already set returns at once, without
        // waiting an hour.
        if (hour == 2 * kDayPeriods) GiveUp("this never happens: " + std::to_string(flag));
        co_await WaitForHour();
        co_await Watch("hour");
    }
}

Play ComeBy(int kind) {
    constexpr int kSoon = 300, kHeadings = 8;
    constexpr float kStep = 8, kStepUp = 16;  // it may stand on a terrace
    // Feels 8 units ahead in eight directions, 45 degrees apart, and so counts him as arrived at
    // the edge too, where the ground under his feet isn't yet the house's. The height must differ
    // by less than 16, or a part on another terrace would do.
    const auto isAtIt = [kind](const Vector& at) {
        for (int heading = 0; heading < kHeadings; heading++) {
            const float angle = static_cast<float>(heading) * 2 * kPi / kHeadings;
            const CMapParts* const part = TownWorld.pEditGround->GetParts(
                {at.x + kStep * std::sin(angle), at.y, at.z + kStep * std::cos(angle), 1});
            if (part && part->catalogue_kind == kind && std::abs(part->GetPosition().y - at.y) < kStepUp) return true;
        }
        return false;
    };
    const Vector at = TownWorld.pEditGround->GetPartsObject(kind)->GetPosition();
    co_await GoWhere(at, isAtIt);
    // Goes on toward the middle frame by frame, as the feast may begin only further in. Watch sees
    // through whatever starts; after 300 rounds without the feast he gives up.
    for (int i = 0; !EditPartsInfo.GetCompEvent(kind); i++) {
        if (i == kSoon) GiveUp("nobody comes out: " + std::to_string(kind));
        co_await NextFrame{TowardInTown(at.x, at.z)};
        co_await Watch("feast" + std::to_string(kind));
    }
}

static Play CelebrateAll(const Town& town) {
    std::vector<int> kinds;
    for (const EDITPARTS_INFO& house : EditPartsInfo.parts) {
        if (house.placed && house.event_type != 0) kinds.push_back(house.kind);
    }
    std::ranges::shuffle(kinds, PlayerDice);
    for (const int kind : kinds) {
        // Asked just before each feast, not when the list is made, as the feasts before it may
        // have changed the answer.
        if (EditPartsInfo.GetCompEvent(kind) || !EditPartsInfo.CheckComplete(kind)) continue;
        co_await town.celebrate(kind);
    }
}

Play LookIntoHouses() {
    for (const EDITPARTS_INFO& house : EditPartsInfo.parts) {
        char door[16];
        // Numbers the map from 1 but houses from 0: map 0 and part 3 give "i01h03".
        std::snprintf(door, sizeof door, "i%02dh%02d", MapNo + 1, house.kind);
        ED_EVENT_PARAM found;
        // Only whether the door is found matters. That depends on the present time, so houses
        // closed at this hour are passed by.
        if (house.event_type == 0 || !EdSearchEvent(&found, door, 0, TownMode.NowTime)) continue;
        co_await EnterHouse(door);
        co_await Look(door);
        co_await LeaveHouse();
    }
}

// --- The town

Play FinishTown(const Town& town) {
    constexpr int kVisits = 3, kMostHours = 30;
    const DungeonRow& dungeon = GetDungeonRow(town.map);
    const std::vector<Plot> plan = PlanOfTown();
    for (int hour = 0; !WhatIsMissing().empty(); hour++) {
        if (hour == kMostHours) GiveUp("he can't finish it:" + WhatIsMissing());
        if (hour < kVisits) {
            // Hour 0 goes down to the middle, hours 1 and 2 take all floors. The first two pass
            // some finds by, the third none, so from hour 3 on only time has to pass.
            co_await FetchFinds(town, hour == 0 ? dungeon.middle : dungeon.floors, hour < kVisits - 1);
        } else {
            std::printf("TOWN %d, hour %d:%s\n", MapNo, hour, WhatIsMissing().c_str());
            co_await WaitForHour();
            co_await Watch("hour");
        }
        // People are asked again at the start of each day, unless this player asks only once.
        if (!PlayerManner.asksOnce && hour % kDayPeriods == 0) asked.clear();
        co_await FillHouses();
        co_await BuildByPlan(plan);
        co_await AskEverybody();
        // A second time, because those just asked may have given something that a house lacks. The
        // feasts come after it, since they need whole houses.
        co_await FillHouses();
        co_await CelebrateAll(town);
        co_await Look("hour" + std::to_string(hour));
    }
}

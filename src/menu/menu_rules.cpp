/*
 * Answers questions the menus ask about the state of the game: which moves are allowed, whether a
 * dungeon can be left, and how far the towns are open. The answers are derived from the save data
 * and the party on each call; only two flags are held here.
 */
#include "menu/menu_rules.h"

#include <algorithm>

#include "core/map_numbers.h"
#include "core/numbers.h"
#include "party/place_rows.h"
#include "party/save_data.h"
#include "party/thing_rows.h"

constinit MENU_PLACE MenuPlace;

static constexpr int kOrdinaryTowns = 5;  // the last one begins with its dungeon

static constinit int escapeFlag = 0;
static constinit int houseLeft = 0;

MoveKind NowGetGameFlagForBtlMenu(int n) {
    const auto asked = static_cast<MoveKind>(n);
    if (asked != kMoveWorldMap && asked != kMoveAsked) return asked;
    // The house is tested before the world map, so inside one the answer is always to leave it.
    if (MenuPlace.inHouse == 1) return kMoveLeavesHouse;
    if (SaveData->GetDngStatus()->worldMap) return asked;
    return SaveData->QuestDungeon(0, 0) == 0 ? kMoveNowhere : kMoveTownOnly;
}

// Gives 2 when no monsters are left, 1 when the party carries the item that leads home, otherwise
// 0.
int EscapeDungeonMode() {
    if (MenuPlace.monsters <= 0) return 2;
    return UserStatus && UserStatus->SearchItemIndexNo(ThingFor(ThingRole::leads_home)) >= 0;
}

void SetEscapeDngFlag(int flag) { escapeFlag = flag; }
int GetEscapeDngFlag() { return escapeFlag; }
void SetInteriorOutFlag(int flag) { houseLeft = flag; }
int GetInteriorOutFlag() { return houseLeft; }

int GetLimmitMsg() {
    const int zone = UserStatus ? UserStatus->zone : -1;
    if (Within(zone, kMembers)) return 416;
    return zone == kOblivion ? 414 : zone == kThirst ? 415 : -1;
}

int DawnLordCheckComplete() {
    constexpr int kFirstStory = 230, kStories = 12;
    if (!SaveData) return 0;
    // All flags from 230 to 241 must be set.
    for (int i = 0; i < kStories; i++) {
        if (!SaveData->GetGameFlag(kFirstStory + i)) return 0;
    }
    return 1;
}

int GetAtoraMaxVillage() {
    constexpr int kFirstTab = 3, kLastTab = 8;
    if (SaveData->QuestDungeon(kOrdinaryTowns, 0) != 0) return kLastTab;
    // Searches from the last town down, so gaps don't matter: town 2 gives tab 5.
    for (int town = kOrdinaryTowns - 1; town >= 0; town--) {
        if (SaveData->VisitMap(town, 0) != 0 || SaveData->QuestDungeon(town, 0) != 0) return town + kFirstTab;
    }
    return kFirstTab;
}

int GetNowMapTransAtraMap(int map) {
    const int town = map >= kMapDungeon ? map - kMapDungeon : GetPlaceRow(map).board;
    // Subtracting 3 turns the tab back into a town, which caps the result at the furthest one
    // open.
    return std::min(town, GetAtoraMaxVillage() - 3);
}

// What scripts can ask and note about the game: flags, the party and what it has, days and places.

#include <algorithm>

#include "core/numbers.h"
#include "event/event_local.h"
#include "party/item_tables.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "script/event_functions.h"

// Towns of scripts count from 1.
static SV_TOWN* Town(const CScriptArgs& args) { return SaveData->GetGrdData(FromOne(args.Int(0))); }

// --- Flags

// 700 SSET_GAME_FLAG(flag, on)
int EventFunctions::_SSET_GAME_FLAG(const CScriptArgs& args) {
    // The count must be exact. A call without the value is refused instead of clearing the flag by
    // default.
    if (args.Count() != 2) return 0;
    SaveData->SetGameFlag(args.Int(0), args.Int(1));
    return 1;
}

// 701 SGET_GAME_FLAG(flag) -> int
int EventFunctions::_SGET_GAME_FLAG(const CScriptArgs& args) {
    // The second argument is the place for the answer, so a flag number alone is not enough.
    if (args.Count() != 2) return 0;
    // Scripts get 1 for any value other than 0. _SGET_GAME_INT_FLAG hands out the number itself.
    args.Return(1, SaveData->GetGameFlag(args.Int(0)) != 0);
    return 1;
}

// 711 SSET_GAME_INT_FLAG(variable, value)
int EventFunctions::_SSET_GAME_INT_FLAG(const CScriptArgs& args) {
    if (args.Count() != 2) return 0;
    SaveData->SetGameIntFlag(args.Int(0), args.Int(1));
    return 1;
}

// 712 SGET_GAME_INT_FLAG(variable) -> int
int EventFunctions::_SGET_GAME_INT_FLAG(const CScriptArgs& args) {
    if (args.Count() != 2) return 0;
    args.Return(1, SaveData->GetGameIntFlag(args.Int(0)));
    return 1;
}

// The town keeps these the other way round: 1 is what scripts call 0.

// 703 SSET_MAP_FLAG(flag, value)
int EventFunctions::_SSET_MAP_FLAG(const CScriptArgs& args) {
    // Only zero or not zero survives: a script that sets 5 stores 0 in the town and reads back 1.
    // _SGET_MAP_FLAG turns the value round again, so the two must be changed together.
    EdSetMapFlag(args.Int(0), args.Int(1) == 0);
    return 1;
}

// 704 SGET_MAP_FLAG(flag) -> int
int EventFunctions::_SGET_MAP_FLAG(const CScriptArgs& args) {
    args.Return(1, EdGetMapFlag(args.Int(0)) == 0);
    return 1;
}

// 705 SET_WORK_FLAG(flag, value)
int EventFunctions::_SET_WORK_FLAG(const CScriptArgs& args) { return SetWorkFlag(args.Int(0, -1), args.Int(1)); }

// 706 GET_WORK_FLAG(flag) -> int
int EventFunctions::_GET_WORK_FLAG(const CScriptArgs& args) {
    args.Return(1, GetWorkFlag(args.Int(0, -1)));
    return 1;
}

// --- Things

// 724 SITEM_CHECK_ALL(item) -> int
int EventFunctions::_SITEM_CHECK_ALL(const CScriptArgs& args) {
    args.Return(1, PlayerAllItemCheck(args.Int(0)) != 0);
    return 1;
}

// 718 SITEM_LOST(item)
int EventFunctions::_SITEM_LOST(const CScriptArgs& args) {
    Party().LostItem(args.Int(0));
    return 1;
}

// 716 SGET_EQUIP_WEAPON(member) -> int
int EventFunctions::_SGET_EQUIP_WEAPON(const CScriptArgs& args) {
    const int member = args.Int(0, -1);
    // The number indexes equipped and weapon below, so it is checked first.
    if (!Within(member, kMembers)) return 0;
    const int slot = Party().equipped[member];
    // A slot outside the weapon slots means that nothing is in hand. The script then gets -1 and
    // the call still succeeds; the check also keeps such a slot from being used as an index.
    const bool isEquipped = Within(slot, CDngStatusData::kWeaponSlots);
    args.Return(1, isEquipped ? TransWepNoNewToOld(Party().weapon[member][slot].number) : -1);
    return 1;
}

// 725 SEQUIP_DEFAULT_WEAPON(member)
int EventFunctions::_SEQUIP_DEFAULT_WEAPON(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), kMembers)) return 0;
    EquipDefaultWeapon(args.Int(0));
    return 1;
}

// 719 SATRA_PARTS_GET(town, part)
int EventFunctions::_SATRA_PARTS_GET(const CScriptArgs& args) {
    // What AtraPartsGet returns becomes the result of the script function itself, so success is
    // decided there.
    return SaveData->AtraPartsGet(FromOne(args.Int(0)), args.Int(1));
}

// 720 SATRA_CHIP_GET(town, chip)
int EventFunctions::_SATRA_CHIP_GET(const CScriptArgs& args) {
    return SaveData->AtraChipGet(FromOne(args.Int(0)), args.Int(1));
}

// 265 SGET_ATRA_PARTS_NUM(town) -> int
int EventFunctions::_SGET_ATRA_PARTS_NUM(const CScriptArgs& args) {
    const SV_TOWN* town = Town(args);
    if (!town) return 0;
    // Counts the kinds that are enabled, not how many pieces there are of each.
    args.Return(
        1, static_cast<int>(std::ranges::count_if(town->parts, [](const auto& kind) { return kind.enabled != 0; })));
    return 1;
}

// --- The party

// 709 SGET_PARTY_NUM() -> int
int EventFunctions::_SGET_PARTY_NUM(const CScriptArgs& args) {
    args.Return(0, Party().partySize);
    return 1;
}

// 710 SSET_PARTY_NUM(size)
int EventFunctions::_SSET_PARTY_NUM(const CScriptArgs& args) {
    // The limits are applied before the value is narrowed to int8_t. Otherwise 300 would be cut to
    // 44 and -1 would stay negative. kMembers itself is allowed, since this is a size and not an
    // index.
    Party().partySize = static_cast<int8_t>(std::clamp(args.Int(0), 0, kMembers));
    return 1;
}

// 715 SSKILL_GET(member)
int EventFunctions::_SSKILL_GET(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), kMembers)) return 0;
    // This only ever switches the skill on, so a second call changes nothing.
    Party().specialSkill[args.Int(0)] = 1;
    return 1;
}

// --- Wishes, places, time

// 264 SGET_REQUEST(town) -> int
int EventFunctions::_SGET_REQUEST(const CScriptArgs& args) {
    const SV_TOWN* town = Town(args);
    if (!town) {
        // The answer is written even though the call fails, so that the script does not go on with
        // an old value in its variable.
        args.Return(1, 0);
        return 0;
    }
    // The answer is a percentage in whole numbers: 3 of 8 wishes met give 300 / 8 = 37, the rest
    // cut off. As many as were counted, or more, give 100, and a count of 0 is caught before the
    // division.
    const auto met = static_cast<int>(std::ranges::count_if(town->request, [](int wish) { return wish != 0; }));
    // Nobody has counted the wishes of a town that was never left.
    args.Return(1, town->requests == 0 ? 0 : met >= town->requests ? 100 : met * 100 / town->requests);
    return 1;
}

// 713 SSET_REQUEST_EVENT_FLAG(town, value)
int EventFunctions::_SSET_REQUEST_EVENT_FLAG(const CScriptArgs& args) {
    SV_TOWN* town = Town(args);
    if (!town) return 0;
    // The value is stored as given, not reduced to 0 or 1.
    town->requestEvent = args.Int(1);
    return 1;
}

// 708 SGET_DUNGEON_STATUS(dungeon, &int quests, &int floor)
int EventFunctions::_SGET_DUNGEON_STATUS(const CScriptArgs& args) {
    // Dungeons count from 0, unlike towns. The limit also guards the index into deepestFloor
    // below.
    constexpr int kTownDungeons = 6;
    const int dungeon = args.Int(0, -1);
    if (!Within(dungeon, kTownDungeons)) return 0;
    args.Return(1, SaveData->QuestDungeon(dungeon, 0));
    args.Return(2, static_cast<int>(Party().deepestFloor[dungeon]));
    return 1;
}

// 714 SADD_VISIT_MAP(map, amount?, &int count?)
int EventFunctions::_SADD_VISIT_MAP(const CScriptArgs& args) {
    // A visit counts as 1 unless the script gives an amount. The count goes into the third
    // argument, so a script that wants it has to give the amount too.
    args.Return(2, SaveData->VisitMap(FromOne(args.Int(0)), args.Int(1, 1)));
    return 1;
}

// 266 SGET_DAY() -> int
int EventFunctions::_SGET_DAY(const CScriptArgs& args) {
    args.Return(0, SaveData->GetDay());
    return 1;
}

// 721 SSET_TIME(time)
int EventFunctions::_SSET_TIME(const CScriptArgs& args) {
    SaveData->SetNowTime(args.Float(0));
    return 1;
}

// 722 SGET_TIME() -> float
int EventFunctions::_SGET_TIME(const CScriptArgs& args) {
    // Time has fractions, so it goes to the script as a float and is read as one in the two
    // functions around this one. The day is a separate whole number.
    args.Return(0, SaveData->GetNowTime());
    return 1;
}

// 723 SADD_TIME(amount)
int EventFunctions::_SADD_TIME(const CScriptArgs& args) {
    SaveData->AddNowTime(args.Float(0));
    return 1;
}

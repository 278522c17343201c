// Scripts make a fishing place out of a piece of the town.

#include <algorithm>
#include <cstdio>

#include "event/event_scene.h"
#include "fishing/fishing.h"
#include "graphics/texture_blocks.h"
#include "platform/stop.h"
#include "script/event_functions.h"
#include "sound/voices.h"
#include "town/ground/edit_ground.h"

// Scripts give corners as x and z.
static CBoxVu0 Box(const CScriptArgs& args, int first, float top, float bottom) {
    return {{args.Float(first + 2), top, args.Float(first + 3), 1},
            {args.Float(first), bottom, args.Float(first + 1), 1}};
}

// Of a surface's flags: it keeps people from going deeper, but neither fish nor hooks.
static constexpr int kFishPass = 1;

// 998 LOAD_FISHING_DATA(place, x1, z1, x2, z2, water, ground)
int EventFunctions::_LOAD_FISHING_DATA(const CScriptArgs& args) {
    constexpr int kMostWalls = 1024;
    constexpr int kSoundsOfRods = 6;  // behind the voices of the six
    const CBoxVu0 box = Box(args, 1, 1000, -1000);
    FishingInit();
    SndVoiceLoad(kSoundsOfRods);
    FishingLoad(GetVillagerBuffer(), TownBlock::kHero);
    FishingLoadFish(args.Int(0), GetVillagerBuffer(), TownBlock::kFish);
    FishingSetRect(box);
    FishingSetWaterLevel(args.Float(5), args.Float(6));

    // One more than fits tells a place that is too rich from one that is just full.
    static CCPoly walls[kMostWalls + 1];
    const int count = EdEventInfo.ground ? EdEventInfo.ground->PickUpPoly(walls, box, 0) : 0;
    std::printf("poly_num = %d\n", count);
    if (count > kMostWalls) Stop("CPOLY OVER *****************\n");
    const CCPoly* const end =
        std::remove_if(walls, walls + count, [](const CCPoly& poly) { return poly.flags & kFishPass; });
    FishingSetCPoly({walls, end});
    return 1;
}

// 997 GOTO_FISHING()
int EventFunctions::_GOTO_FISHING(const CScriptArgs&) {
    CCharacter* player = GetChara(-1);
    if (!player) return 0;
    if (player->model) {
        Vector tip = player->GetPosition();
        if (CFrame* rod = player->model->SearchFrame("sao")) rod->GetWorldPosition(tip, {0, 0, 0, 1});
        FishLineInit(tip);
    }
    EventAfter.return_code = kEventFishing;
    return 1;
}

// 996 INIT_FISH(x1, z1, x2, z2)
int EventFunctions::_INIT_FISH(const CScriptArgs& args) {
    FishingInitFish(Box(args, 0, 0, 0));
    return 1;
}

// 995 EXIT_FISHING()
int EventFunctions::_EXIT_FISHING(const CScriptArgs&) {
    FishingExit();
    return 1;
}

// 994 SET_FISHING_ESA(bait)
int EventFunctions::_SET_FISHING_ESA(const CScriptArgs& args) {
    // It hangs there when the event is over: the item that the event has loaded goes with it.
    CDataAlloc2& arena = FishingEsaBuffer();
    if (arena.Capacity() == 0) return 0;  // nobody fishes
    FishingLoadEsa(args.Int(0), BuildItem(arena, TownBlock::kBait), TownBlock::kBait);
    return 1;
}

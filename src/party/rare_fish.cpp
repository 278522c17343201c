/*
 * Gives the message number of a fish and keeps two tallies of special catches in the save record:
 * a total that decides whether the weapon waits, and a counter that can be cleared apart from it.
 */
#include "party/rare_fish.h"

#include <algorithm>
#include <cstdio>

#include "core/numbers.h"
#include "party/save_data.h"

static constexpr int kTakenFlag = 202;
static constexpr int kCaughtSince = 20;  // counter
static constexpr int kMost = 10000;

int GetFishMsgNo(int kind) {
    constexpr int kKinds = 18, kFirstNames = 40, kLaterNames = 20, kFirstLater = 10;
    if (!Within(kind, kKinds)) return 0;
    // Two blocks of messages: kind 9 gives 49, kind 10 gives 30.
    return kind + (kind < kFirstLater ? kFirstNames : kLaterNames);
}

int GetVostelTirevunFlag() { return SaveData->specialFish; }

void CatchRareFish() {
    SaveData->specialFish++;
    SetFishVostelTirevunNum(1);
}

int AlreadyGetVostelWeapon() {
    if (SaveData->GetGameFlag(kTakenFlag)) return kWeaponTaken;
    return SaveData->specialFish > 0 ? kWeaponWaits : kNoRareFish;
}

void SetAlreadyGetVostelWeapon(int taken) { SaveData->SetGameFlag(kTakenFlag, taken); }

int GetFishVostelTirevunNum() { return SaveData->GetGameIntFlag(kCaughtSince); }

void SetFishVostelTirevunNum(int more) {
    // Adds to the counter rather than replacing it; a negative `more` lowers it, but not below 0.
    SaveData->SetGameIntFlag(kCaughtSince, std::clamp(GetFishVostelTirevunNum() + more, 0, kMost));
    std::printf("%d\n", GetFishVostelTirevunNum());
}

void ClearFishVostelTirevunNum() { SaveData->SetGameIntFlag(kCaughtSince, 0); }

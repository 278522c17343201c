// What the party has, wherever it lies, and what may leave it.

#pragma once

#include "party/party_status.h"
#include "party/things.h"

// 1: the party carries it or has it in storage.
int PlayerAllItemCheck(int item);
// How many of a weapon its owner has; 0 for anything else.
int GetNumHowManyItemsHave(int item);
// 1: the player has the piece of that town: below 40 a part, from 40 on what belongs into one, even when it is in
// place.
int GetAtraTipNowHave(int piece, int town);

// One item of a kind: how many the bag and the hand hold, and taking one away, from the bag first.
int GetNowItemNum(int item, const ITEM_PACK* pack);
void DeleteItemAfterUseItem(int item, ITEM_PACK* pack);

// What was received beyond the ordinary slots and has to go: three items, a weapon, three attachments. -1: nothing
// there.
inline constexpr int kThrowEntries = 7;
struct THROW_ENTRIES {
    int first, count;
};
inline constexpr THROW_ENTRIES kThrowEntriesOf[] = {{0, 3}, {3, 1}, {4, 3}};  // by ItemKind
// Each member has a place for a weapon there. The entry is that of the first who has one, and if nobody has, of
// `owner`.
THING_PLACE ThrowPlace(int entry, int owner = 0);
// 1: there is something. `values` are a weapon's level and the numbers shown with attachments. Both may be null.
int CheckItemThrow(int* items, int* values);

// 1: it may be sold or stored. A member keeps a starting weapon, and the one just taken from the hand:
// `wasEquipped`. The gardener's book never leaves.
int IsEnableCharge(int item, bool wasEquipped = false);

// Takes the starting weapon in hand, when the member still has it.
void EquipDefaultWeapon(int member);
// 1: the Sleeping Hook has woken. Before that it neither grows nor leaves.
int GetMenuHebikiriFlag();
bool IsAsleep(int weapon);

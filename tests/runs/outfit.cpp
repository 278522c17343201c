/*
 * Brings a party to the state it would have at some floor, by writing straight into the save data
 * that Party() gives. DressFor lets members join in order with tools through LetJoin, raises life
 * and water, and ends with StockUp, which needs the final party size. TakeFinds enters the pieces
 * and lost things of the floors behind them. TendAll works on what the party carries by then: it
 * cures, then mends and fits the tools in hand, and last hands out treats.
 */
#include "runs/outfit.h"

#include <algorithm>
#include <utility>

#include "battle/battle_models.h"
#include "core/numbers.h"
#include "party/dungeon_finds.h"
#include "party/dungeon_rows.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/weapon_growth.h"
#include "party/weapon_values.h"
#include "runs/gift_list.h"
#include "runs/player.h"

namespace {

// The best of a member's tools up to a tier, of those that lie in boxes and shops.
int ToolOf(int who, int tier) {
    using enum Item::Number;
    // The member's own tool is the answer if nothing better is found.
    int best = kMemberRows[who].firstWeapon + 1;
    for (int item = kFirstWeapon; item < kWeaponEnd; item++) {
        const WEAPON_LIST* data = GetWeaponData(item);
        const bool isSpecial = item == FoldingSaw || item == SleepingHook || (item >= BreadKnife && item <= DeepKnife);
        if (!data || data->owner != who || isSpecial || IsDefaultWeapon(item) >= 0 || !GetCommonItemDataMsg(item))
            continue;
        // Only a higher tier replaces the best so far, so of several in one tier the first number
        // wins.
        if (data->tier <= tier && data->tier > GetWeaponData(best)->tier) best = item;
    }
    return best;
}

void GiveUpTo(int item, int count) {
    // Counts what the pack holds, so it only fills up. A negative answer from GetItem means there
    // is no room, and ends a loop that otherwise would go on for good.
    while (GetNowItemNum(item, &Party().pack) < count && Party().GetItem(item, 0) >= 0) {
    }
}

// What a fitting adds to the blows of a tool that becomes nothing else, in points of power.
float WorthForGood(const ATTACH_LIST& fitting, const WEAPON_HAVE& weapon) {
    constexpr float kMagicPoint = 0.3f, kElementPoint = 0.3f, kFamilyPoint = 0.15f;
    // Power counts in full and the rest in part: power 2 and magic 10 make 2 + 0.3 * 10 = 5.
    float worth = static_cast<float>(fitting.value[kPower]) + kMagicPoint * static_cast<float>(fitting.value[kMagic]);
    // A tool may have no main element, and its number mustn't be used as an index then.
    if (Within(weapon.mainElement, kElements))
        worth += kElementPoint * static_cast<float>(fitting.element[weapon.mainElement]);
    for (const int family : fitting.monster) worth += kFamilyPoint * static_cast<float>(family);
    return worth;
}

// How much of what a tool lacks for its next shape a fitting would give; more power is always welcome.
float Worth(const ATTACH_LIST& fitting, const WEAPON_HAVE& weapon, const WEAPON_LIST* next) {
    if (!next) return WorthForGood(fitting, weapon);
    WEAPON_HAVE now{};
    WeaponAllValueSet(&weapon, &now, 1);
    // A little for power even when nothing is lacking, so that fittings which are equal in the
    // rest still have an order.
    float worth = 0.1f * fitting.value[kPower] + 0.01f;
    const auto add = [&worth](int gives, int has, int needs) {
        // Counts only what is still lacking: if it gives 5 and 30 are needed, it is worth 5 at 20,
        // 2 at 28 and 0 at 31. A negative gift is taken as 0, since clamp needs an upper bound
        // that isn't below the lower one.
        worth += static_cast<float>(std::clamp(needs - has, 0, std::max(gives, 0)));
    };
    for (const int value : {kPower, kMagic}) add(fitting.value[value], now.value[value], next->value[value]);
    for (int i = 0; i < kElements; i++) add(fitting.element[i], now.element[i], next->element[i]);
    for (int i = 0; i < kFamilies; i++) add(fitting.monster[i], now.monster[i], next->monster[i]);
    return worth;
}

void Fit(WEAPON_HAVE& weapon) {
    const WEAPON_LIST* data = GetWeaponData(weapon.number);
    // Only the first shape it can become is aimed at. Without one, Worth falls back on
    // WorthForGood.
    const WEAPON_LIST* next = data && data->becomes[0] ? GetWeaponData(data->becomes[0]) : nullptr;
    for (int slot = 0; slot < GetWeaponHoleNum(weapon.number); slot++) {
        // What is fitted already stays, so calling this again only fills empty slots.
        if (weapon.attach[slot].number >= kFirstAttachment) continue;
        ATTACH_LIST* best = nullptr;
        for (ATTACH_LIST& fitting : Party().attach) {
            if (fitting.number < kFirstAttachment) continue;
            if (!best || Worth(fitting, weapon, next) > Worth(*best, weapon, next)) best = &fitting;
        }
        // No fitting is left for this slot, and so none for the later ones.
        if (!best) return;
        // The fitting moves: its place in the bag is cleared right after the copy, or the next
        // slot would find it again.
        weapon.attach[slot] = *best;
        *best = {};
        best->number = Item::Nothing;
    }
}

// Mends, fits, lets it learn. Its shape stays: below, its model is in somebody's hand.
void Tend(WEAPON_HAVE& weapon, int who) {
    constexpr float kWorn = 0.3f;
    ITEM_PACK& pack = Party().pack;
    // Wax is for tools below 30 percent, so at 50 in full only under 15. It is taken from the pack
    // only after the use has worked.
    if (weapon.durability < kWorn * static_cast<float>(weapon.maxDurability) &&
        GetNowItemNum(Item::MendingWax, &pack) > 0 &&
        ItemUseFunc(&Party(), Item::MendingWax, who, kUseOnWeapon, &weapon) != kNotUsable) {
        DeleteItemAfterUseItem(Item::MendingWax, &pack);
    }
    Fit(weapon);
    if (weapon.experience >= GetWeaponMaxExp(&weapon)) {
        LevelUpWeapon(&weapon);
        // Does nothing unless the new level has left a slot empty.
        Fit(weapon);
    }
}

}  // namespace

void LetJoin(int who, int tier, float progress) {
    CDngStatusData& party = Party();
    // Nobody comes without his own tool.
    if (who >= party.partySize) party.GetItem(kMemberRows[who].firstWeapon + 1, 0);
    // Never makes the party smaller. Everybody below this number is in it too, so members should
    // be let in one after another, as DressFor does.
    party.partySize = static_cast<int8_t>(std::max<int>(party.partySize, who + 1));
    const int slot = party.GetItem(ToolOf(who, tier), 0);
    if (slot < 0) return;
    party.equipped[who] = static_cast<int8_t>(slot);
    WEAPON_HAVE& tool = party.weapon[who][slot];
    // If there is no tool of a higher tier, ToolOf gives the same one again, which isLast relies
    // on.
    const WEAPON_LIST* next = GetWeaponData(ToolOf(who, GetWeaponData(tool.number)->tier + 1));
    // Of those that become nothing else, one's own gets as strong as it can: the others stay in the belt.
    const bool isLast = next == GetWeaponData(tool.number);
    // For the others without a next tool this is the listed power of the one they hold, so they
    // gain nothing by it.
    const int grown = isLast && who == kPell ? next->powerCap : next->value[kPower];
    const float gain = static_cast<float>(std::max(grown - tool.value[kPower], 0));
    // Goes part of the way to the next tool: from 20 to 30 at a progress of 0.5 makes 25. The gain
    // is never negative, so nobody's tool gets weaker.
    tool.value[kPower] = static_cast<int16_t>(tool.value[kPower] + ToInt(gain * progress));
}

void StockUp(int dungeon) {
    for (const int item : GetDungeonRow(dungeon).food) GiveUpTo(item, 3);
    // Goes by the size of the party, 7 for three members, so whoever joins has to do so before.
    GiveUpTo(Item::MendingWax, 4 + Party().partySize);
    GiveUpTo(Item::BallOfString, 1);
    GiveUpTo(Item::SorrelTea, 2);
}

void DressFor(int dungeon, int floor, bool letsJoin) {
    // In a dungeon lie about a pear and a flask, and the first towns give some more: Pell has most of them.
    static constexpr int kLifeOfDungeon[kMembers] = {10, 4, 0, 2}, kWaterOfDungeon[kMembers] = {8, 2, 2, 2};
    // Remembers between calls for which dungeon each was last dressed, so that only the difference
    // is added.
    static int grownFor[kMembers];     // who has been dressed before has grown since then
    if (dungeon == 0 && floor == 1) {  // a new game: what Brellin gives at the hole
        GiveUpTo(Item::MendingWax, 6);
        GiveUpTo(Item::BallOfString, 3);
        GiveUpTo(Item::Bread, 3);
        GiveUpTo(Item::WellWater, 2);
        return;
    }
    CDngStatusData& party = Party();
    const DungeonRow& row = GetDungeonRow(dungeon);
    // 0 on the first floor and below 1 on the last: floor 9 of 16 gives 0.5.
    const float progress = static_cast<float>(floor - 1) / static_cast<float>(row.floors);
    // One more member for each dungeon and another past its middle: dungeon 1 has two, and three
    // below the middle floor, as far as there are members.
    const int joined =
        letsJoin ? std::min(dungeon + 1 + (floor > row.middle ? 1 : 0), kMembers) : static_cast<int>(party.partySize);
    // In the Cellars one finds a better tool at once.
    const int tier = std::max(dungeon + 1, 2);
    for (int who = 0; who < joined; who++) {
        LetJoin(who, tier, progress);
        // For member 0, dungeon 2 adds 20 life at first, and dungeon 3 after it only 10 more.
        const int growth = dungeon - std::exchange(grownFor[who], dungeon);
        party.maxLife[who] = static_cast<int16_t>(party.maxLife[who] + kLifeOfDungeon[who] * growth);
        party.maxWater[who] += static_cast<float>(kWaterOfDungeon[who] * growth);
        // Filled after the most has grown, so that all begin whole.
        party.life[who] = party.maxLife[who];
        party.water[who] = party.maxWater[who];
    }
    // Far below lies about a pear on three floors.
    constexpr int kFar = 20, kFloorsOfPear = 3;
    // Whole threes count: floor 22 gives none, floor 26 gives 2, and above floor 20 the loop
    // doesn't run.
    for (int pears = (floor - kFar) / kFloorsOfPear; pears > 0; pears--) {
        const auto eats = [&party](int who) {
            return ItemUseFunc(&party, Item::GardenersPear, who, kUseOnMember, nullptr) != kNotUsable;
        };
        // Each pear goes to the first member on whom it works. It is used without being in the
        // pack, so nothing is taken away.
        for (int who = 0; who < joined && !eats(who); who++) {
        }
    }
    party.money = static_cast<uint16_t>(50 + 150 * dungeon);
    StockUp(dungeon);
}

void TakeFinds(int dungeon, int floors, bool passesSomeBy) {
    constexpr unsigned kLeavesOneIn = 5;
    for (int floor = 0; floor < floors; floor++) {
        int32_t list[CDngStatusData::kPieceSlots];
        const int count = BtAtraFloorCyoice(dungeon, floor, list);
        for (int i = 0; i < count; i++) {
            // Dice are thrown only if some are to be passed by, so a full collection uses up none.
            if (passesSomeBy && PlayerDice() % kLeavesOneIn == 0) continue;
            getAtraToSaveData(Party().piece[dungeon][list[i]].number, list[i], dungeon, floor);
        }
    }
    int8_t& deepest = Party().deepestFloor[dungeon];
    // Floors are counted from 0 here, so 5 floors make 4, and a deeper one reached before stays.
    deepest = std::max(deepest, static_cast<int8_t>(floors - 1));
    for (const Gift& gift : ReadGifts()) {
        for (const auto& [word, thing] : gift.when) {
            const bool isLost = word == GiftWord::has && gift.Map() == dungeon && !gift.IsBelow();
            // Lost things are given only when all floors are done, and only if he has none, so
            // calling again doesn't double them.
            if (isLost && floors == GetDungeonRow(dungeon).floors && CountAll(thing) == 0) Party().GetItem(thing, 0);
        }
    }
}

void TendAll() {
    using enum Item::Number;
    CDngStatusData& party = Party();
    for (const int cure : {int{SorrelTea}, int{WashSoap}, int{BottledLight}, int{QuinceBalm}, int{SmellingSalts}}) {
        for (int who = 0; who < party.partySize; who++) {
            // Passes over the living whom this cure doesn't help. For one without life it is tried
            // anyway, and ItemUseFunc decides.
            if (party.life[who] > 0 && !(party.statusError[who] & ErrorsCuredBy(*GetItemData(cure)))) continue;
            if (GetNowItemNum(cure, &party.pack) == 0) break;
            if (ItemUseFunc(&party, cure, who, kUseOnMember, nullptr) != kNotUsable)
                DeleteItemAfterUseItem(cure, &party.pack);
        }
    }
    for (int who = 0; who < party.partySize; who++) {
        if (WEAPON_HAVE* weapon = party.EquippedWeapon(who)) Tend(*weapon, who);
    }
    for (const int treat : {int{GardenersPear}, int{WideFlask}, int{InnerPocket}, int{MastersMark}, int{PearBread},
                            int{TarToffee}, int{WellRadish}, int{BellCake}, int{SmokedRoach}, int{AshPotato}}) {
        for (int who = 0; who < party.partySize && GetNowItemNum(treat, &party.pack) > 0; who++) {
            const int use = treat == MastersMark ? kUseOnWeapon : kUseOnMember;
            if (ItemUseFunc(&party, treat, who, use, party.EquippedWeapon(who)) == kNotUsable) continue;
            DeleteItemAfterUseItem(treat, &party.pack);
            // The same member gets another one until it no longer works on him. This comes to an
            // end, as each success takes one from the pack.
            who--;
        }
    }
}

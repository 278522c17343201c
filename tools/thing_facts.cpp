/*
 * Puts what the tables hold about a thing into short lines for a help window. FactsOf looks the
 * thing up as weapon, fitting and item, and each row it finds goes to a Describe function, which
 * hands single facts to a shared Facts. That joins them with commas and breaks lines by the length
 * they will have on screen, not by that of their placeholders. The order of the calls is thus the
 * order of the text. ThingNamed goes the other way, from a name's message to the thing.
 */
#include "thing_facts.h"

#include <algorithm>
#include <cctype>
#include <span>

#include "party/fish_table.h"
#include "party/item_tables.h"
#include "party/thing_rows.h"

namespace {

// These names are picked by position in the rows' arrays, so their order must match. A name left
// out would be a null pointer.
constexpr const char* kValueNames[kWeaponValues] = {"power", "toughness", "speed", "magic"};
constexpr const char* kElementNames[kElements] = {"fire", "ice", "thunder", "wind", "holy"};
constexpr const char* kFamilyNames[kFamilies] = {"timber", "cloth", "water", "stone", "garden",
                                                 "hide",   "air",   "metal", "boxes", "glass"};

// Zero gets no sign; a negative number brings its own.
std::string WithSign(int number) { return (number > 0 ? "+" : "") + std::to_string(number); }

// Facts one behind the other, in lines as long as a help window's.
class Facts {
public:
    void Add(const std::string& fact) { Add(fact, fact.size()); }
    // With the text of a system message behind it, which has at most so many letters.
    void AddNamed(const std::string& before, int message, size_t most) {
        // The placeholder is replaced later, so its own length says nothing: "{text 70}" has 9
        // letters but may stand for 13.
        Add(before + "{text " + std::to_string(message) + "}", before.size() + most);
    }
    // With the first number that the game gives the message.
    void AddCounted(const std::string& before) {
        constexpr size_t kDigits = 2;  // a window has room for one more
        Add(before + "{number 0}", before.size() + kDigits);
    }
    // Ends the use of this object, as the lines are moved out. A first line that starts with a
    // digit, a sign or a placeholder stays as it is.
    std::vector<std::string> Take() {
        if (!lines.empty()) lines[0][0] = static_cast<char>(std::toupper(lines[0][0]));
        return std::move(lines);
    }

private:
    void Add(const std::string& fact, size_t length) {
        constexpr size_t kLetters = 22;  // and a comma
        // The 2 is for ", ". With "power" and its number at 8, "fire" makes 14 and "timber" 22,
        // which still fits; another fact starts a new line, and the full one gets its comma. A
        // fact that is too long by itself isn't split.
        letters += 2 + length;
        if (lines.empty() || letters > kLetters) {
            if (!lines.empty()) lines.back() += ',';
            lines.push_back(fact);
            letters = length;
        } else {
            lines.back() += ", " + fact;
        }
    }

    std::vector<std::string> lines;
    size_t letters = 0;  // in the last one
};

// Its power is what the one has that is looked at; the rest is as it is made.
void DescribeWeapon(Facts& facts, const WEAPON_LIST& weapon) {
    constexpr int kOptionNames = 69, kLongestOption = 13;
    facts.AddCounted("power ");
    const auto addBest = [&facts](std::span<const int8_t> values, std::span<const char* const> names) {
        // Of equal values the first is named, and none if no value is above zero.
        const auto best = std::ranges::max_element(values);
        if (*best > 0) facts.Add(names[static_cast<size_t>(best - values.begin())]);
    };
    addBest(weapon.element, kElementNames);
    addBest(weapon.monster, kFamilyNames);
    // Bit 0 is passed over. Option 1 is the bit with value 2 and is named by message 70.
    for (int option = 1; option < kWeaponOptions; option++) {
        if (weapon.options & (1 << option)) facts.AddNamed("", kOptionNames + option, kLongestOption);
    }
}

template <typename T>
void AddRaised(Facts& facts, std::span<const T> values, std::span<const char* const> names, const std::string& all) {
    // Four values of 2 become "value +2" instead of four facts; 2, 0, 0, 0 becomes "power +2".
    // Reads values[0], so the span must not be empty.
    const bool raisesAll = values[0] != 0 && std::ranges::count(values, values[0]) == std::ssize(values);
    if (raisesAll) return facts.Add(all + ' ' + WithSign(values[0]));
    for (size_t i = 0; i < values.size(); i++) {
        if (values[i] != 0) facts.Add(names[i] + (' ' + WithSign(values[i])));
    }
}

void DescribeFitting(Facts& facts, const ATTACH_LIST& fitting, int raises) {
    if (raises >= 0) facts.Add(std::string("raises ") + kValueNames[raises]);  // its own number stands behind its name
    AddRaised<int16_t>(facts, fitting.value, kValueNames, "value");
    AddRaised<int8_t>(facts, fitting.element, kElementNames, "element");
    AddRaised<int8_t>(facts, fitting.monster, kFamilyNames, "family");
}

// Whose favourite it is.
void DescribeBait(Facts& facts, int bait) {
    constexpr int kNamed = 2, kLongestName = 15;
    int fish = 0;
    for (int kind = 0; kind < kFishKinds; kind++) {
        // Counts each fish with an appetite for the bait, but names the first two. With five fish
        // the facts are two names and "+3".
        if (GetFishInfo(kind).appetite[bait] >= 1 && fish++ < kNamed) {
            facts.AddNamed(fish == 1 ? "for " : "", NameOfFish(kind), kLongestName);
        }
    }
    if (fish > kNamed) facts.Add("+" + std::to_string(fish - kNamed));
}

void DescribeItem(Facts& facts, const ITEM_LIST& item, const ThingRow& row) {
    const int first = item.value[0], second = item.value[1];
    const int more = item.ValueOf(kForGood);
    if (item.effects & kRestoresLife) facts.Add(std::to_string(item.ValueOf(kRestoresLife)) + " life");
    if (item.effects & kRestoresWater) facts.Add(std::to_string(item.ValueOf(kRestoresWater)) + " water");
    if (item.uses & kFromHome) {
        // The second value is how many amounts there are, starting from the first: 1 and 3 give
        // "+1 to +3 for good".
        facts.Add(WithSign(first) + " to " + WithSign(first + second - 1) + " for good");
    }
    if (row.role == ThingRole::larger_bag) facts.Add(WithSign(more) + " places for good");
    if (row.role == ThingRole::more_life) facts.Add(WithSign(more) + " life for good");
    if (row.role == ThingRole::more_water) facts.Add(WithSign(more) + " water for good");
    // The span is fixed: a first value of 3 gives "3 to 7 times".
    if (row.role == ThingRole::wards_off)
        facts.Add(std::to_string(first) + " to " + std::to_string(first + 4) + " times");
    if (row.role == ThingRole::melts || row.role == ThingRole::withers) {
        facts.Add("lasts " + std::to_string(first) + " seconds");
    }
    if (!(item.uses & kThrown)) return;
    // Strength has two meanings: here it is an index into the elements and must be below
    // kElements, in the next line it is the damage itself.
    if (row.landing == Landing::bursts) facts.Add(std::string("bursts: ") + kElementNames[row.strength]);
    if (row.landing == Landing::hits) facts.Add("hits for " + std::to_string(row.strength));
}

}  // namespace

std::vector<std::string> FactsOf(int thing) {
    Facts facts;
    const ThingRow& row = GetThingRow(thing);
    // A lookup that gives null adds nothing, so a thing without facts ends up with no lines.
    if (const WEAPON_LIST* weapon = GetWeaponData(thing)) DescribeWeapon(facts, *weapon);
    if (const ATTACH_LIST* fitting = GetAttachData(thing)) DescribeFitting(facts, *fitting, row.raises);
    if (const ITEM_LIST* item = GetItemData(thing)) {
        // A bait is described by its fish alone; DescribeItem isn't asked.
        if (item->itemClass == kKeeps && FindBait(thing) >= 0) {
            DescribeBait(facts, FindBait(thing));
        } else {
            DescribeItem(facts, *item, row);
        }
    }
    return facts.Take();
}

// If several things share the message, the lowest number wins. If none has it, the result is
// kWeaponEnd, which the caller must check for.
int ThingNamed(int message) {
    int thing = kFirstAttachment;
    while (thing < kWeaponEnd && GetCommonItemDataMsg(thing) != message) thing++;
    return thing;
}

#include "party/town_tables.h"

#include <array>
#include <initializer_list>

#include "core/numbers.h"
#include "party/save_data.h"

namespace {

constexpr int kHoles = 6;
constexpr int kEntries = 100;
constexpr int kThingsOfTowns = 25;

// What comes with a thing: the frames of the house, and those of the room inside.
struct Thing {
    const char* frames;
    const char* inside = nullptr;
};
constexpr Thing kThings[kThingsOfTowns] = {
    {"saku"},
    {"light"},
    {"sign"},
    {"bench"},
    {"bessitu -e01h02_c", "door2 -door1"},
    {"vabel"},
    {"oven"},
    {"shutter"},
    {"steps"},
    {"jetty"},
    {"boat"},
    {"bed"},
    {"workbench"},
    {"shelf"},
    {"crate"},
    {"rope"},
    {"hane"},
    {"hashigo"},
    {"taru"},
    {"entotu"},
    {"koya", "door2 -door1"},
    {"glass"},
    {"wick"},
    {"bell"},
    {"trough"},
};

struct Things {
    int number[kHoles] = {-1, -1, -1, -1, -1, -1};

    constexpr Things(auto... numbers) {
        int i = 0;
        ((number[i++] = numbers), ...);
    }
};
// Many houses miss the same.
constexpr Things kComfort(3, 8, 19), kStores(2, 13, 14), kBoatGear(15, 17, 18), kLantern(17, 21, 22);

// Somebody who lives there: their number in town, and the hole that is theirs.
struct Person {
    int number = -1;
    int hole = 0;
};

struct Part {
    int kind;
    Things things;
    Person people[3] = {};
};

// The rest: how many there are, and whether they are found several at a time.
struct Many {
    int kind, count, lot;
};

using Town = std::array<EDITPARTS_DATA, kPartKinds>;

// Every hole is written: the compiler takes untouched ones of constant tables for zeros.
constexpr EDITPARTS_DATA EmptyPart() {
    EDITPARTS_DATA data;
    for (EDITPARTS_ELEMENT& element : data.element) element.id = element.arg = element.value = -1;
    return data;
}

constexpr EDITPARTS_DATA MakeMany(int kind, int count, int lot) {
    EDITPARTS_DATA data = EmptyPart();
    data.count = count;
    data.lot = lot;
    data.group = data.msgNo = kind;
    return data;
}

// Things fill the holes that nobody lives in. The last one isn't missed before the first person has spoken of it.
constexpr EDITPARTS_DATA MakePart(const Part& part) {
    EDITPARTS_DATA data = MakeMany(part.kind, 1, 0);
    for (const Person& person : part.people) {
        if (person.number < 0) continue;
        data.element[person.hole].id = kFirstPerson + person.number;
        data.eventType = 2;
    }
    int hole = 0;
    EDITPARTS_ELEMENT* last = nullptr;
    for (const int number : part.things.number) {
        if (number < 0) continue;
        while (data.element[hole].id >= 0) hole++;
        last = &data.element[hole];
        last->id = number;
        if (number < kThingsOfTowns) {
            last->names[0] = kThings[number].frames;
            last->names[1] = kThings[number].inside;
        }
    }
    if (last != nullptr) last->value = part.people[0].number;
    return data;
}

constexpr Town MakeTown(std::initializer_list<Part> parts, std::initializer_list<Many> many = {}) {
    Town town;
    town.fill(EmptyPart());
    for (const Part& part : parts) town.at(static_cast<size_t>(part.kind)) = MakePart(part);
    for (const auto& [kind, count, lot] : many) {
        town.at(static_cast<size_t>(kind)) = MakeMany(kind, count, lot);
    }
    return town;
}

constexpr Town kBrellin = [] {
    Town town = MakeTown(
        {
            {0, {18, 19, 20}, {{12, 3}, {0, 4}, {14, 5}}},  // the miller's house, where the party lodges
            {1, {0, 1, 4, 5}, {{3, 4}, {2, 5}}},            // shop
            {2, {2, 14, 19, 6}, {{10, 4}}},                 // bakery
            {3, {9, 15, 18, 10}, {{5, 4}}},                 // boat hut
            {4, {1, 3, 7, 17, 11}, {{1, 5}}},               // watch house
            {5, {2, 8, 12, 19, 13}, {{4, 5}}},              // counting house
            {6, {13, 15, 20, 12}, {{7, 4}, {15, 5}}},       // workshop
            {7, kLantern, {{11, 3}}},
            {8, {8, 15, 23}},  // bell arch
            {9, {16, 17}},     // masts
            {10, {16, 17}},
            {11, {16, 17}},
            {12, {}},  // pond
        },
        // Quince trees, path, brook, footbridges.
        {{13, 10, 5}, {14, 25, 10}, {15, 20, 5}, {16, 5, 0}});
    // Talking to the miller completes his house; his chimney waits for him, too. In the shop nothing has to wait.
    town[0].eventType = 1;
    town[0].element[1].value = 12;
    town[1].element[3].value = -1;
    town[10].group = town[11].group = 9;  // the masts share a picture
    return town;
}();

constexpr Town kTavoraki = MakeTown(
    {
        {0, kComfort, {{7, 4}}},    // edge house
        {1, kBoatGear, {{3, 5}}},   // rope house
        {2, kStores, {{1, 4}}},     // pottery
        {3, kComfort, {{8, 4}}},    // school
        {4, kBoatGear, {{0, 4}}},   // net house
        {5, kStores, {{4, 3}}},     // high cellar
        {6, kComfort, {{5, 4}}},    // post hut
        {7, kBoatGear, {{10, 4}}},  // bee house
        {9, {17, 21, 22, 1, 3}},    // lantern
        {11, kBoatGear},            // rafts
        {12, kBoatGear},
        {13, kBoatGear},
        {14, {2, 13, 14, 1, 24}, {{6, 4}}},  // fountain
    },
    // Raised yards, path, flax, river, bridge.
    {{8, 2, 0}, {10, 50, 5}, {15, 10, 5}, {16, 40, 5}, {17, 5, 0}});

constexpr Town kVovazi = MakeTown(
    {
        {0, kStores, {{1, 3}}},    // ice cellar
        {1, kComfort, {{3, 4}}},   // inn
        {2, kStores, {{2, 3}}},    // fruit stall
        {3, kBoatGear, {{0, 5}}},  // bell yard
        {4, kStores, {{4, 4}}},    // jar yard
        {5, kComfort, {{9, 2}}},   // sun house
        {6, kComfort, {{12, 3}}},  // paint house
        {7, kStores, {{5, 5}}},    // store house
        {8, kBoatGear, {{6, 5}}},  // clock house
        {9, kComfort, {{10, 5}}},  // school
        {10, kBoatGear},           // bell tower
        {11, kLantern},
    },
    // Firs, path.
    {{12, 20, 5}, {13, 45, 5}});

constexpr Town kQuessa = MakeTown(
    {
        {0, kStores, {{0, 3}}},    // harbour office
        {1, kStores, {{1, 4}}},    // sign painter
        {2, kComfort, {{2, 4}}},   // widow's house
        {3, kBoatGear, {{3, 5}}},  // pump house
        {4, kStores, {{7, 3}}},    // chandler
        {5, kStores, {{6, 5}}},    // left luggage
        {6, kComfort, {{8, 3}}},   // back house
        {7, kComfort, {{9, 3}}},   // letter house
        {8, kBoatGear},            // boats
        {9, kBoatGear},
        {10, kBoatGear},
        {11, {}},  // pump
        {12, kLantern},
    },
    // Path.
    {{13, 40, 5}});

constexpr Town kRorezo = MakeTown({
    {0, kComfort},  // kitchen
    {1, kStores},   // porches
    {2, kBoatGear},
    {3, kComfort, {{0, 3}}},  // the weaver's room
    {4, kStores, {{1, 3}}},   // the binder's
    {5, kBoatGear},           // linen
    {6, kComfort},            // paper
    {7, {2, 13}},             // hall
    {8, kBoatGear},           // stairs
    {9, kComfort, {{2, 1}}},  // the sweep's room
    {10, kStores, {{3, 1}}},  // the cook's
    {11, kBoatGear},          // coal
    {12, kComfort},           // wash house
    {13, {}},                 // lantern
});

// Twelve pages of a story. What belongs into them follows in the order of the things.
constexpr Town kRoadsEnd = [] {
    constexpr int kPages = 12, kThingsOfTheRoad = 29;
    Town town;
    town.fill(EmptyPart());
    int hole = 0;
    for (int page = 0; page < kPages; page++) {
        EDITPARTS_DATA& data = town[static_cast<size_t>(page)];
        data = MakeMany(page, 1, 0);
        const int holes = page < kPages - 2 ? 4 : 5;
        for (int i = 0; i < holes; i++) data.element[i].id = hole++ % kThingsOfTheRoad;
    }
    return town;
}();

constexpr Town EditPartsData[kTowns] = {kBrellin, kTavoraki, kVovazi, kQuessa, kRorezo, kRoadsEnd};

// What belongs into parts has a picture and a message of its own number, people among themselves.
constexpr auto EditElementData = [] {
    std::array<std::array<EDITATRA_DATA, kEntries>, kTowns> data{};
    for (size_t town = 0; town < kTowns; town++) {
        for (size_t kind = 0; kind < kPartKinds; kind++) {
            const EDITPARTS_DATA& part = EditPartsData[town][kind];
            if (part.count > 0) data[town][kind] = {part.group, part.msgNo, 1};
        }
        for (int chip = 0; chip + kFirstChip < kEntries; chip++) {
            const int number = chip % kFirstPerson;
            data[town][static_cast<size_t>(chip + kFirstChip)] = {number, number, 1};
        }
    }
    return data;
}();

}  // namespace

const EDITPARTS_DATA* GetEditAtraPartsData(int town, int kind) {
    if (!Within(town, kTowns) || !Within(kind, kPartKinds)) return nullptr;
    return &EditPartsData[town][static_cast<size_t>(kind)];
}

const EDITATRA_DATA* GetEditAtraData(int town, int entry) {
    if (!Within(town, kTowns) || !Within(entry, kEntries)) return nullptr;
    return &EditElementData[static_cast<size_t>(town)][static_cast<size_t>(entry)];
}

const EDITATRA_DATA* GetEditAtraChipData(int town, int chip) { return GetEditAtraData(town, chip + kFirstChip); }

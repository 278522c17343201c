/*
 * Builds the table of towns while compiling and hands out its rows. The included text is a list of
 * calls to TownReader, one method for each word, and they act on the town and part opened last, so
 * their order matters. People are entered into their holes at once, while things are collected
 * until FinishPart, which runs when the next part or town begins and once more at the end.
 * GetTownRow then only looks up the finished table.
 */
#include "party/town_rows.h"

#include <array>

#include "core/map_numbers.h"
#include "core/numbers.h"

namespace {

// What belongs into houses: its number among the finds, the frames of the house that come with it, and those of the
// room inside.
struct Thing {
    int number;
    const char* house;
    const char* room = nullptr;
};
// The reader keeps pointers to these objects until the part is finished, and the number becomes
// the id in the hole.
constexpr Thing Fence{0, "saku"};
constexpr Thing Lamp{1, "light"};
constexpr Thing Sign{2, "sign"};
constexpr Thing Bench{3, "bench"};
constexpr Thing Annex{4, "bessitu -e01h02_c", "door2 -door1"};
constexpr Thing DoorBell{5, "vabel"};
constexpr Thing Oven{6, "oven"};
constexpr Thing Shutters{7, "shutter"};
constexpr Thing Steps{8, "steps"};
constexpr Thing Jetty{9, "jetty"};
constexpr Thing Boat{10, "boat"};
constexpr Thing Bed{11, "bed"};
constexpr Thing Workbench{12, "workbench"};
constexpr Thing Shelf{13, "shelf"};
constexpr Thing Crate{14, "crate"};
constexpr Thing Rope{15, "rope"};
constexpr Thing Sails{16, "hane"};
constexpr Thing Ladder{17, "hashigo"};
constexpr Thing Barrel{18, "taru"};
constexpr Thing Chimney{19, "entotu"};
constexpr Thing Shed{20, "koya", "door2 -door1"};
constexpr Thing LanternGlass{21, "glass"};
constexpr Thing Wick{22, "wick"};
constexpr Thing Bell{23, "bell"};
constexpr Thing Trough{24, "trough"};

// Also the most things that one part can collect.
constexpr int kHoles = 6;

// A method for each word of the text.
class TownReader {
public:
    std::array<TownRow, kTowns> rows{};

    constexpr void town(const char* name) {
        // Comes before the number goes up, or the last part of the town before would be written
        // into this one.
        FinishPart();
        TownRow& row = rows[static_cast<size_t>(++number)];
        row.name = name;
        for (EDITPARTS_DATA& part : row.part) part = Empty();
        for (TOWN_PERSON& each : row.person) each = {"", -1, -1, 0};
        for (int chip = kFirstChip; chip < TownRow::kPieces; chip++) {
            // People count from 0 again, like things: piece kFirstChip + kFirstPerson + 3 gives 3.
            const int itself = (chip - kFirstChip) % kFirstPerson;
            row.piece[chip] = {itself, itself, 1};
        }
    }

    // --- What it is built of

    constexpr void part(int kind, const auto&... belongs) {
        // Has to come first: it finishes the part before, which would otherwise receive these
        // things, and sets thingCount to 0.
        several(kind, 1, 0);
        ((things[thingCount++] = &belongs), ...);
    }
    constexpr void several(int kind, int count, int lot) {
        FinishPart();
        open = kind;
        EDITPARTS_DATA& data = Open();
        data.count = count;
        data.lot = lot;
        data.group = data.msgNo = kind;
    }
    // Each argument makes one part with that many holes filled, and the things are numbered on
    // across parts: pages(3, 2) gives part 0 the things 0 to 2 and part 1 the things 3 and 4.
    // After 28 the numbers start again at 0.
    constexpr void pages(auto... holes) {
        constexpr int kThingsOfTheRoad = 29;
        row().tellsStories = true;
        int page = 0, thing = 0;
        const auto add = [&](int count) {
            several(page++, 1, 0);
            for (int i = 0; i < count; i++) Open().element[i].id = thing++ % kThingsOfTheRoad;
        };
        (add(holes), ...);
    }
    // Belongs behind the part's people, since lives() sets eventType to 2.
    constexpr void feast(int kind) { Open().eventType = kind; }
    constexpr void picture(int kind) { Open().group = kind; }
    // Only noted here; FinishPart writes it over what the rules have given the hole.
    constexpr void waits(int hole, int who) { waitsFor[hole] = who; }

    // --- Who lives in the part above

    constexpr void lives(int who, int hole, const char* file) {
        absent(who, hole, file);
        // absent() has just written the whole record with 1 here, so this must follow it.
        row().person[who].hideBeforeEvent = 0;
        EDITPARTS_DATA& data = Open();
        data.element[hole].id = kFirstPerson + who;
        data.element[hole].value = who;  // the board says who hasn't been talked to yet
        data.eventType = 2;
        // The first one named stays, however many live here.
        if (first < 0) first = who;
    }
    constexpr void settles(int who, int hole, const char* file) {
        lives(who, hole, file);
        // Replaces the number that lives() has just entered.
        Open().element[hole].value = -1;  // nobody can talk to them before
        row().person[who].hideBeforeEvent = 1;
    }
    constexpr void absent(int who, int hole, const char* file) { row().person[who] = {file, open, hole, 1}; }
    constexpr void roams(int who, const char* file) { row().person[who] = {file, -1, -1, 0}; }

    // The words are taken from left to right. One of Wish::Word opens a term, and numbers or sides
    // go to the term opened last: near, 3, 7 makes one term with the values 3 and 7. So a wish
    // must begin with a word, and it belongs to the part that is open.
    constexpr void wish(auto... words) {
        Wish wish{.kind = open};
        (AddTo(wish, words), ...);
        row().wishes.Add(wish);
    }

    constexpr void named(int kind, int variable, int message) { row().named = {kind, variable, message}; }
    constexpr void story(int kind, int flag, int event) { row().story = {kind, flag, event}; }
    constexpr void doorway(const char* frame) { row().doorway = frame; }
    constexpr void can_be_taken_away() { row().canBeTakenAway = true; }

    // --- The ground and the picture

    constexpr void foot_sound(int sound) { row().footSound = sound; }
    constexpr void river(int kind) { row().riverKind = kind; }
    constexpr void runs(int area, int inX, int inZ, int outX, int outZ) {
        row().rivers.Add({area, inX, inZ, outX, outZ});
    }
    constexpr void building(double cursorSpeed, int distance, int height, int placingSound) {
        row().cursorSpeed = static_cast<float>(cursorSpeed);
        row().buildDistance = static_cast<float>(distance);
        row().buildHeight = static_cast<float>(height);
        row().placingSound = placingSound;
    }
    constexpr void other_areas(int distance) { row().otherAreas = static_cast<float>(distance); }
    constexpr void either_area(int area, int other) {
        row().eitherArea = area;
        row().orArea = other;
    }
    constexpr void far_parts(int distance) { row().farParts = static_cast<float>(distance); }

    constexpr void tells_hours() { row().tellsHours = true; }
    constexpr void spray(int count, int x, int y, int z, int apart) {
        row().spray = {count, static_cast<float>(x), static_cast<float>(y), static_cast<float>(z),
                       static_cast<float>(apart)};
    }
    constexpr void sea(const char* part, const char* frame) { row().sea = {part, frame}; }
    constexpr void hides(int who) { row().hides = who; }
    constexpr void silent_door(const char* room) { row().silentDoor = room; }

    // Things fill the holes that nobody lives in. The last one isn't missed before the first person has spoken of it.
    constexpr void FinishPart() {
        // Nothing is open before the first part and right after a part was finished, so calling
        // this again does no harm.
        if (open < 0) return;
        EDITPARTS_DATA& data = Open();
        // Goes on from thing to thing and skips holes that are taken, including the one just
        // filled. With person 3 in hole 0, Fence and Lamp go to holes 1 and 2, and only Lamp, the
        // last, gets the value 3. People and things together must fit into the holes.
        int hole = 0;
        for (int i = 0; i < thingCount; i++) {
            while (data.element[hole].id >= 0) hole++;
            EDITPARTS_ELEMENT& element = data.element[hole];
            element.id = things[i]->number;
            element.names[0] = things[i]->house;
            element.names[1] = things[i]->room;
            if (i + 1 == thingCount) element.value = first;
        }
        // Runs after the things, so that a value from waits() wins over the one given above.
        for (int i = 0; i < kHoles; i++) {
            if (waitsFor[i] != kByRule) data.element[i].value = waitsFor[i];
            waitsFor[i] = kByRule;
        }
        // Waits until now because picture() may have changed the group after the part was opened.
        row().piece[open] = {data.group, data.msgNo, 1};
        open = first = -1;
        thingCount = 0;
    }

private:
    // Not -1, which is a value that waits() can set.
    static constexpr int kByRule = -2;

    // Every hole is written: the compiler takes untouched ones of constant tables for zeros.
    static constexpr EDITPARTS_DATA Empty() {
        EDITPARTS_DATA data;
        for (EDITPARTS_ELEMENT& element : data.element) element.id = element.arg = element.value = -1;
        return data;
    }
    static constexpr void AddTo(Wish& wish, Wish::Word word) { wish.terms.Add({.word = word}); }
    static constexpr void AddTo(Wish& wish, int value) {
        wish.terms.item[wish.terms.count - 1].value.Add(static_cast<int16_t>(value));
    }

    // Needs a town() before it. As the text is read while compiling, an index outside the table is
    // a compile error.
    constexpr TownRow& row() { return rows[static_cast<size_t>(number)]; }
    constexpr EDITPARTS_DATA& Open() { return row().part[open]; }

    int number = -1;
    // The part that the lines are about.
    int open = -1;
    const Thing* things[kHoles] = {};
    int thingCount = 0;
    int first = -1;  // who lives there
    int waitsFor[kHoles] = {kByRule, kByRule, kByRule, kByRule, kByRule, kByRule};
};

consteval std::array<TownRow, kTowns> ReadRows() {
    using enum Wish::Word;
    using enum Wish::Side;
    TownReader in;
#include "party/towns.rows.inc"
    // No part or town follows the last part to finish it; without this its things would be
    // missing.
    in.FinishPart();
    return in.rows;
}
constexpr std::array<TownRow, kTowns> kRows = ReadRows();
constexpr TownRow kNoTown;

}  // namespace

// Numbers outside the table get the defaults of TownRow, so callers need no check for null.
const TownRow& GetTownRow(int town) { return Within(town, kTowns) ? kRows[static_cast<size_t>(town)] : kNoTown; }

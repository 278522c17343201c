/*
 * Reads monsters, and who stands on which floor, from text, line by line. The file of kinds goes
 * through the same ListReader ahead of the list, so the list can build on it. A dungeon line opens
 * a place, whose look and factors go into the monsters that follow; floor lines then refer to
 * those monsters. Order in the text therefore matters: kinds, place, its factors and look,
 * monsters, floors. Words after a monster change its finished values.
 */
#include "disc/monster_list.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "disc/row_source.h"
#include "disc/source_text.h"
#include "monster/monster_table.h"

namespace fs = std::filesystem;

namespace {

using Values = std::map<std::string, std::vector<float>>;

// A race is stored as its index here, timber 0 to glass 9, so the order is part of the data.
constexpr const char* kRaces[] = {"timber", "cloth", "water", "stone", "garden",
                                  "hide",   "air",   "metal", "boxes", "glass"};

struct ValueWord {
    const char* word;
    size_t count = 1;
};
// The number says how many numbers must follow the word. ReadValue handles race, great, steal and
// drop itself, as no plain numbers follow them.
constexpr ValueWord kValueWords[] = {
    {"height"}, {"life"},    {"elements", 5}, {"radius"}, {"defence"},  {"hardness"},  {"hits"}, {"shot"}, {"shot2"},
    {"exp"},    {"gold", 2}, {"type"},        {"damage"}, {"ailments"}, {"heroes", 6}, {"push"}, {"keys"},
};

constexpr float kGreat = 2;  // MONSTOR_DATA::type

struct Kind {
    std::string name;
    Values values;
};
// Visitor takes the first ten in the order in which they were read, so a new kind put among them
// pushes one out.
constexpr size_t kFreeKinds = 10;  // those that pretend nothing, and are nobody's fate

// How much stronger the kinds are there, and what they look like.
struct Place {
    int dungeon = 0;
    std::map<std::string, float> stronger;  // life, hits, exp, gold: times; defence: plus
    MonsterLook look;
    std::vector<std::pair<std::string, int>> rows;  // of its kinds

    // 1 suits what is multiplied. Defence is added, so BeginMonster doesn't ask here for it and
    // takes 0 when it is absent.
    float Times(const std::string& what) const { return stronger.contains(what) ? stronger.at(what) : 1; }
};

// Halves go up: 2.5 becomes 3, and -2.5 becomes -2.
float Rounded(float value) { return std::floor(value + 0.5f); }
// Long numbers end with a zero.
float RoundedLife(float life) { return life < 1000 ? Rounded(life) : 10 * Rounded(life / 10); }

constexpr int kRows = 224;  // as many as there are numbers for names

// The number of its name: a message, counted from 3000.
int NameNumber(int row, const std::string& model) {
    // Tested from the highest rows down: row 165 gives 220, row 111 gives 279, row 78 gives 113.
    // The rows left over, such as 5, 77, 91 or 94 to 100, take the digits after the first letter
    // of the model: 12 from "e12a".
    if (row >= 165) return row + 55;
    if (row >= 111) return row + 168;
    if (row == 76) return 84;
    if (row > 77 && row != 91 && (row < 94 || row > 100)) return row + 35;
    return std::atoi(model.c_str() + 1);
}

class ListReader {
public:
    explicit ListReader(const fs::path& folder) : things(ReadThings(folder)) {}

    MonsterList list;

    void Read(const fs::path& source);

private:
    struct Command {
        const char* word;
        void (ListReader::*act)();
    };
    static const Command kCommands[];

    void BeginKind() {
        kinds.push_back({text.Word(), {}});
        // Taken anew after push_back, as a growing vector moves its elements.
        subject = &kinds.back().values;
    }
    void BeginPlace();
    void ReadStronger();
    void BeginMonster();
    void ReadFloors();
    void ReadFloor();
    void AddFloor(ListedFloor floor);

    void ReadTrait(const std::string& word);
    void ReadValue(const std::string& word);
    void MakeElder();
    // Before the first monster of a place, looks go to the place, and BeginMonster copies them.
    // From then on they change just the latest monster, until the next dungeon line.
    MonsterLook& Look() { return monster ? monster->look : place.look; }
    ListedMonster& Monster(const std::string& word) {
        if (!monster) text.Fail(word + " belongs to a monster");
        return *monster;
    }
    static void SetGreat(Values& values) {
        for (const auto& [word, value] :
             {std::pair{"type", kGreat}, {"exp", 20}, {"damage", 50}, {"ailments", 0}, {"push", 0}, {"keys", 0}})
            values[word] = {value};
    }

    const Kind& FindKind(const std::string& name) {
        const auto kind = std::ranges::find(kinds, name, &Kind::name);
        if (kind == kinds.end()) text.Fail("there is no kind " + name);
        return *kind;
    }
    // place.rows holds the first monster of a kind, so a kind with several rows here means the
    // earliest one; the others have to be named by row.
    int RowOf(const std::string& kind) {
        const auto found = std::ranges::find(place.rows, kind, &std::pair<std::string, int>::first);
        if (found == place.rows.end()) text.Fail("no " + kind + " lives there");
        return found->second;
    }
    int Visitor(int turn, const std::vector<ListedFloor::Share>& there) const;

    const std::map<std::string, int> things;
    SourceText text;
    std::vector<Kind> kinds;
    Place place;
    ListedMonster* monster = nullptr;  // named last
    Values* subject = nullptr;         // its values, or those of a kind
};

const ListReader::Command ListReader::kCommands[] = {
    {"kind", &ListReader::BeginKind},        {"dungeon", &ListReader::BeginPlace},
    {"stronger", &ListReader::ReadStronger}, {"monster", &ListReader::BeginMonster},
    {"floors", &ListReader::ReadFloors},     {"floor", &ListReader::ReadFloor},
};

void ListReader::Read(const fs::path& source) {
    text = SourceText(source);
    while (text.NextLine()) {
        const std::string word = text.Word();
        const auto command = std::ranges::find(kCommands, word, [](const Command& c) { return std::string(c.word); });
        // What a command leaves on its line is read as traits, so a monster line can go on with
        // tint, size or life.
        if (command != std::end(kCommands)) {
            (this->*command->act)();
        } else {
            ReadTrait(word);
        }
        while (text.HasMore()) ReadTrait(text.Word());
    }
}

void ListReader::BeginPlace() {
    place = {};
    place.dungeon = text.Whole(0);
    monster = nullptr;
    subject = nullptr;
}

void ListReader::ReadStronger() {
    while (text.HasMore()) {
        const std::string what = text.Word();
        static constexpr const char* kWhat[] = {"life", "defence", "hits", "exp", "gold"};
        if (std::ranges::find(kWhat, what) == std::end(kWhat)) text.Fail("\"" + what + "\" can't grow");
        place.stronger[what] = text.Number();
    }
}

// monster ROW MODEL[:SCRIPT] KIND
void ListReader::BeginMonster() {
    ListedMonster next{.row = text.Whole(-1), .model = text.Word(), .script = "", .kind = "", .behaviour = ""};
    if (next.row < 0 || next.row >= kRows) text.Fail("rows go from 0 to " + std::to_string(kRows - 1));
    next.line = text.Line();
    const size_t colon = next.model.find(':');
    // The script is taken before the model is cut at the colon: "e05:guard" gives model e05 and
    // script guard. Without a colon both are the whole word, and min keeps resize from getting
    // npos.
    next.script = colon == next.model.npos ? next.model : next.model.substr(colon + 1);
    next.model.resize(std::min(colon, next.model.size()));
    for (const ListedMonster& other : list.monsters) {
        if (other.row == next.row) text.Fail("line " + std::to_string(other.line) + " has this row, too");
        if (other.script == next.script)
            text.Fail("line " + std::to_string(other.line) + " has this model, too: " + next.model +
                      ":NAME shares it, with a script of its own");
    }
    const Kind& kind = FindKind(text.Word());
    next.kind = next.behaviour = kind.name;
    next.look = place.look;
    Values& values = next.values = kind.values;
    values["name"] = {static_cast<float>(NameNumber(next.row, next.model))};
    values.try_emplace("keys", std::vector<float>{1});
    values.try_emplace("gold", std::vector<float>{0, 0});
    if (next.Value("type") == kGreat) {  // hits like the clocks around
        // The place doesn't scale great ones, and hits that the kind gives stay. The clock is
        // looked up even then, since arguments are evaluated before try_emplace runs, so a great
        // monster needs a kind clock with hits.
        values.try_emplace("hits",
                           std::vector<float>{Rounded(FindKind("clock").values.at("hits")[0] * place.Times("hits"))});
    } else {
        // Scaled once, here: life 450 at a factor of 2.5 makes 1125, rounded to 1130. A "stronger"
        // line further down comes too late for this monster, and values given after the monster
        // line replace the result unscaled.
        values["life"] = {RoundedLife(next.Value("life") * place.Times("life"))};
        values["defence"] = {next.Value("defence") +
                             (place.stronger.contains("defence") ? place.stronger["defence"] : 0)};
        values["hits"] = {Rounded(next.Value("hits") * place.Times("hits"))};
        values["exp"] = {Rounded(next.Value("exp") * place.Times("exp"))};
        values["gold"][0] = Rounded(next.Value("gold") * place.Times("gold"));
    }
    list.monsters.push_back(std::move(next));
    monster = &list.monsters.back();
    subject = &monster->values;
    if (std::ranges::find(place.rows, kind.name, &std::pair<std::string, int>::first) == place.rows.end())
        place.rows.emplace_back(kind.name, monster->row);
}

void ListReader::ReadTrait(const std::string& word) {
    static constexpr float kFull = 128;
    if (word == "tint") {
        Look().tint = text.Point();
    } else if (word == "stripe") {
        Look().stripe = text.Point();
        // The text counts 128 as full, so 64 is kept as 0.5.
        for (int i = 0; i < 3; i++) Look().stripe[i] /= kFull;
    } else if (word == "dust") {
        Look().dust = text.Point();
        Look().dust.w = text.Number();
    } else if (word == "dye") {
        const std::string picture = text.Word();
        Look().dyes[picture] = text.Point();
    } else if (word == "size") {
        Look().size = text.Number();
        if (Look().size <= 0) text.Fail("the size must be above 0");
    } else if (word == "script") {
        Monster(word).behaviour = text.Word();
    } else if (word == "value") {
        const std::string name = text.Word();
        Monster(word).constants[name] = text.Number();
    } else if (word == "hang") {
        const std::string model = text.Word();
        const std::string kind = FindKind(text.Word()).name;
        const std::string x = text.Word();
        Monster(word).hangs.push_back({model, kind, {.words = {{"x", x}, {"z", text.Word()}}, .place = {}}});
    } else if (word == "elder") {
        MakeElder();
    } else {
        ReadValue(word);
    }
}

void ListReader::ReadValue(const std::string& word) {
    const auto known = std::ranges::find(kValueWords, word, [](const ValueWord& v) { return std::string(v.word); });
    const bool isThing = word == "steal" || word == "drop";
    // After a dungeon line subject is null until a monster comes, so values there are refused as
    // unknown words: a place has factors, not values of its own.
    if (!subject || (known == std::end(kValueWords) && word != "race" && word != "great" && !isThing))
        text.Fail("unknown word \"" + word + "\"");
    if (word == "great") return SetGreat(*subject);
    if (word == "race") {
        const std::string name = text.Word();
        const auto race = std::ranges::find(kRaces, name, [](const char* r) { return std::string(r); });
        if (race == std::end(kRaces)) text.Fail("there is no race " + name);
        (*subject)[word] = {static_cast<float>(race - kRaces)};
        return;
    }
    if (isThing) {
        const std::string name = text.Word();
        if (!things.contains(name)) text.Fail("things.rows has no " + name);
        (*subject)[word] = {static_cast<float>(things.at(name))};
        return;
    }
    // Only words from the table get this far. For race, great, steal and drop, known is past the
    // end, so they have to return above.
    std::vector<float> numbers(known->count);
    for (float& number : numbers) number = text.Number();
    if (word.starts_with("shot") && numbers[0] >= kMonsterShots)
        text.Fail("shots go from 0 to " + std::to_string(kMonsterShots - 1) +
                  ": src/monster/monster_table.cpp has them");
    (*subject)[word] = numbers;
}

// Large, alone on its floor, and without things of its own: what it guards is the stair.
void ListReader::MakeElder() {
    static constexpr float kLeastLife = 70;  // in the Cellars: small kinds grow tougher than large ones
    static constexpr float kSize = 1.8f;
    ListedMonster& elder = Monster("elder");
    elder.isElder = true;
    // Multiplies what is there: a size given earlier counts, and one given later replaces the
    // enlarged one. The radius must be known by now, too.
    elder.look.size *= kSize;
    elder.values["radius"][0] *= kSize;
    // The life is already scaled by the place. With a factor of 2, a kind of 50 has 100 here, less
    // than the least of 140, and so gets 840.
    elder.values["life"][0] = 6 * std::max(elder.Value("life"), RoundedLife(kLeastLife * place.Times("life")));
    elder.values["type"] = {kGreat};
    elder.values["keys"] = {0};
    for (const char* thing : {"steal", "drop"}) elder.values.erase(thing);
}

// --- who lives where

void ListReader::AddFloor(ListedFloor floor) {
    static constexpr size_t kMostKinds = 9;
    floor.line = text.Line();
    if (floor.shares.size() > kMostKinds) text.Fail("a floor has room for nine kinds");
    // A later floor replaces an earlier one with the same number, so a range can be laid out with
    // "floors" and single floors then be changed with "floor".
    std::erase_if(list.floors, [&](const ListedFloor& other) {
        return other.dungeon == floor.dungeon && other.number == floor.number;
    });
    list.floors.push_back(std::move(floor));
}

// The kinds of the place take turns, floor by floor. Who is there already lets the next one come.
int ListReader::Visitor(int turn, const std::vector<ListedFloor::Share>& there) const {
    std::vector<int> rows;
    for (size_t i = 0; i < kinds.size() && i < kFreeKinds; i++) {
        const auto found = std::ranges::find(place.rows, kinds[i].name, &std::pair<std::string, int>::first);
        if (found != place.rows.end()) rows.push_back(found->second);
    }
    for (size_t i = 0; i < rows.size(); i++) {
        // With rows 12, 40 and 7, turn 4 starts at index 1, so 40 comes; if it is there already, 7
        // does. Without rows the loop doesn't run, and nothing is divided by zero.
        const int row = rows[(static_cast<size_t>(turn) + i) % rows.size()];
        if (std::ranges::find(there, row, &ListedFloor::Share::row) == there.end()) return row;
    }
    text.Fail("there is no other kind to visit");
}

// floors FIRST LAST COUNT  KIND PERCENT...  ROW PERCENT...  visitor TURN PERCENT...
void ListReader::ReadFloors() {
    static constexpr int kCandleFloors = 3;
    const int first = text.Whole(0), last = text.Whole(0), count = text.Whole(0);
    if (first < 1 || last < first) text.Fail("floors count from 1");
    struct Part {
        std::string kind;
        int turn, percent;
    };
    // Read once as names, then turned into rows anew for each floor, because visitors and candles
    // depend on the floor's number.
    std::vector<Part> parts;
    int all = 0;
    while (text.HasMore()) {
        Part part{.kind = text.Word(), .turn = 0, .percent = 0};
        if (part.kind == "visitor") part.turn = static_cast<int>(text.Number());
        part.percent = static_cast<int>(text.Number());
        all += part.percent;
        parts.push_back(part);
    }
    if (all != 100) text.Fail("that makes " + std::to_string(all) + " percent");
    for (int number = first; number <= last; number++) {
        ListedFloor floor{.dungeon = place.dungeon, .number = number, .count = count};
        for (const auto& [kind, turn, percent] : parts) {
            // Candles stand on floors 3, 6, 9 and so on. Elsewhere "A 90 candle 10" gives A all
            // 100, which keeps the sum. A candle can't be the first part, as front() needs a
            // share.
            if (kind == "candle" && number % kCandleFloors) {  // its place is taken by the first
                floor.shares.front().percent += percent;
                continue;
            }
            const bool isRow = std::isdigit(static_cast<unsigned char>(kind[0]));
            // Visitor sees the shares added so far, so residents have to be named ahead of it, or
            // one may turn up twice.
            const int row = kind == "visitor" ? Visitor(number + turn, floor.shares)
                            : isRow           ? static_cast<int>(text.ToNumber(kind))
                                              : RowOf(kind);
            floor.shares.push_back({row, percent, 0});
        }
        AddFloor(std::move(floor));
    }
}

// floor NUMBER  ROW...: these alone stand there; 76x3 are three of one row. Who comes first is the floor's great one.
void ListReader::ReadFloor() {
    static constexpr int kHelperPercent = 10;
    ListedFloor floor{.dungeon = place.dungeon, .number = text.Whole(0), .count = 1};
    while (text.HasMore()) {
        const std::string word = text.Word();
        const size_t times = word.find('x');
        // "76x3" gives row 76 and number 3. Without an x, substr up to npos is the whole word.
        const int row = static_cast<int>(text.ToNumber(word.substr(0, times)));
        const int number = times == word.npos ? 1 : static_cast<int>(text.ToNumber(word.substr(times + 1)));
        floor.shares.push_back({row, kHelperPercent, number});
    }
    if (floor.shares.empty()) text.Fail("who stands there?");
    // The first takes what the others leave: three entries give 80, 10 and 10, and nine still
    // leave it 20.
    floor.shares.front().percent = 100 - kHelperPercent * static_cast<int>(floor.shares.size() - 1);
    AddFloor(std::move(floor));
}

}  // namespace

MonsterList ReadMonsterList(const fs::path& source) {
    ListReader reader(source.parent_path());
    reader.Read(source.parent_path() / "_kit" / "kinds.txt");
    reader.Read(source);
    // A member isn't moved by itself on return, hence std::move.
    return std::move(reader.list);
}

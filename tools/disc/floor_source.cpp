/*
 * Turns the text of a dungeon floor into the definition that the game reads. FloorReader collects
 * the settings, the parts and perhaps a plan, from a text and all that it includes, in one Floor.
 * The parts then come from the plan, cell by cell, or without a plan from their numbers.
 * DefinitionWriter looks up the files and objects that commands name in the floor's pack and
 * writes the lines. Commands carry their file and line the whole way, so a mistake found at the
 * end still points to where it was written.
 */
#include "disc/floor_source.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "battle/floor.h"
#include "core/numbers.h"
#include "disc/model_source.h"
#include "disc/notes.h"
#include "dungeon/map_definition.h"
#include "dungeon/map_words.h"

namespace fs = std::filesystem;

namespace {

constexpr int kFloorPartCount = CFloor::kParts - 1;  // the last one ends the list

// The word points into kMapWords, so two commands have the same word if their pointers are equal.
// The name in quotes is kept apart: values[0] is the first number behind it.
struct Command {
    const MapWord* word;
    std::string text;
    std::vector<float> values;
    fs::path file;
    int line;

    bool Is(std::string_view name) const { return word->name == name; }
    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }
};

// A part, and those behind it that are the same, each turned by a quarter more.
struct Part {
    std::vector<Command> commands;
    int number = -1;  // -1: only plans have it
    int turned = 1;
};

struct Floor {
    std::vector<Command> settings;
    std::map<int, Part> parts;
    std::map<char, Part> marks;  // the parts that plans know by a sign
    std::vector<std::string> plan;
    fs::path planFile;
    std::vector<int> planLines;  // where it begins, and its rows
};

bool IsOfPart(const MapWord& word) { return word.name.starts_with("PT_"); }

// Reads one file. Each include gets a reader with its own position and line, but all of them write
// to the same Floor, so what is read later can replace what came before.
class FloorReader {
public:
    FloorReader(const fs::path& file, Floor& floor, int depth)
        : file(file), floor(floor), depth(depth), text(ReadTextSource(file)) {}

    void Read() {
        while (SkipSpace()) {
            const std::string word = Word();
            if (word == "include") {
                const fs::path other = file.parent_path() / Word();
                if (!fs::exists(other)) Fail("there is no file " + other.filename().string());
                // The first text has depth 0, so includes go eight deep; a ring of them ends here
                // instead of running on.
                if (depth == 8) Fail("files include each other");
                FloorReader(other, floor, depth + 1).Read();
            } else if (word == "PLAN") {
                ReadPlan();
            } else if (word == "DEF_PATS") {
                ReadPart();
            } else {
                Add(ReadCommand(word));
            }
        }
    }

private:
    // False: the text ends.
    bool SkipSpace() {
        while (at < text.size()) {
            if (text.compare(at, 2, "//") == 0) {
                // Stops at the line break, not behind it: the branch for spaces has to count it.
                at = std::min(text.find('\n', at), text.size());
            } else if (std::isspace(static_cast<unsigned char>(text[at]))) {
                line += text[at++] == '\n';
            } else {
                return true;
            }
        }
        return false;
    }
    // Skips blanks but never a line break, which keeps the arguments of a command on its own line.
    // The position moves even when the answer is false; Word calls this just for the skipping.
    bool LineHasMore() {
        while (at < text.size() && (text[at] == ' ' || text[at] == '\t' || text[at] == '\r')) at++;
        return at < text.size() && text[at] != '\n' && text.compare(at, 2, "//") != 0;
    }
    // Up to the next space or comma.
    std::string Word() {
        LineHasMore();
        // The comma is left for ReadCommand to take. At the end of a line the word is empty, which
        // ToNumber then reports.
        const size_t end = std::min(text.find_first_of(" \t\r\n,", at), text.size());
        const std::string word = text.substr(at, end - at);
        at = end;
        return word;
    }

    Command ReadCommand(const std::string& name) {
        const auto* word = std::ranges::find(kMapWords, name, &MapWord::name);
        if (word == std::end(kMapWords)) Fail("there is no word " + name);
        Command command{word, {}, {}, file, line};
        for (int i = 0; i < word->numbers + word->text; i++) {
            if (i > 0 && (!LineHasMore() || text[at++] != ',')) Fail(name + " takes more than that");
            if (i == 0 && word->text) {
                command.text = Quoted(name);
            } else {
                command.values.push_back(Number());
            }
        }
        return command;
    }
    std::string Quoted(const std::string& name) {
        const size_t end = LineHasMore() && text[at] == '"' ? text.find('"', at + 1) : text.npos;
        if (end == text.npos) Fail(name + " takes a name in quotation marks");
        const std::string quoted = text.substr(at + 1, end - at - 1);
        if (quoted.size() >= sizeof MapLine::text) Fail("\"" + quoted + "\" is too long");
        at = end + 1;
        return quoted;
    }
    float Number() {
        const std::string word = Word();
        if (word == "ON" || word == "OFF") return word == "ON";
        return ToNumber<float>(word);
    }
    template <typename T>
    T ToNumber(std::string_view word) const {
        T value{};
        // The whole word must be used up: from_chars alone would take 12 from "12x" and be
        // content.
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
        if (error != std::errc() || end != word.data() + word.size())
            Fail("\"" + std::string(word) + "\" isn't a number");
        return value;
    }

    // What a text says stands in place of what the texts that it includes say.
    void Add(Command command) {
        if (IsOfPart(*command.word)) command.Fail("that stands between DEF_PATS and DEF_ENDS");
        // Only commands from other files give way; a word that stands twice in one text stays
        // twice. The later command wins, so an include has to stand above the lines that are to
        // replace its own. A LIGHT_C or URA_LIGHT_C replaces only one with the same last value.
        std::erase_if(floor.settings, [&](const Command& other) {
            const bool sameLight = !command.Is("LIGHT_C") && !command.Is("URA_LIGHT_C")
                                       ? true
                                       : other.word == command.word && other.values.back() == command.values.back();
            return other.word == command.word && other.file != command.file && sameLight;
        });
        floor.settings.push_back(std::move(command));
    }

    // Behind it its number, or those of it and its turned copies, and the sign that it has in plans.
    void ReadPart() {
        char sign = 0;
        Part part;
        int& number = part.number;
        // For "4-7 A" the number is 4, turned is 7 - 4 + 1 = 4 and the sign is A. The loop ends at
        // PT_ because the first command may follow on the same line.
        while (LineHasMore() && text.compare(at, 3, "PT_") != 0) {
            const std::string word = Word();
            const size_t dash = word.find('-', 1);
            if (word.size() == 1 && !std::isdigit(static_cast<unsigned char>(word[0]))) {
                sign = word[0];
            } else {
                number = ToNumber<int>(std::string_view(word).substr(0, dash));
                if (dash != word.npos)
                    part.turned = ToNumber<int>(std::string_view(word).substr(dash + 1)) - number + 1;
                if (part.turned < 1 || part.turned > 4) Fail("a part has up to four sides");
            }
        }
        while (true) {
            if (!SkipSpace()) Fail("DEF_ENDS is missing");
            const std::string word = Word();
            if (word == "DEF_ENDS") break;
            part.commands.push_back(ReadCommand(word));
            if (!IsOfPart(*part.commands.back().word)) Fail("DEF_ENDS is missing before " + word);
        }
        if (number < 0 && !sign) number = floor.parts.empty() ? 0 : floor.parts.rbegin()->first + 1;
        // The marks get a copy, since the part itself moves into the numbered ones below. A part
        // with a sign and a number is in both, and IsPart knows stairs by the number in this copy.
        if (sign) floor.marks[sign] = part;
        if (number < 0) return;
        if (number + part.turned > kFloorPartCount) Fail("there are parts 0 to " + std::to_string(kFloorPartCount - 1));
        // For 4-7 the entries 4, 5, 6 and 7 go, so that a text can put a part of its own in place
        // of included ones.
        for (int i = 0; i < part.turned; i++) floor.parts.erase(number + i);
        floor.parts[number] = std::move(part);
    }

    void ReadPlan() {
        // A later plan replaces the earlier one as a whole. planLines starts with the line of PLAN
        // itself, so row y has its line at y + 1.
        floor.plan.clear();
        floor.planFile = file;
        floor.planLines = {line};
        while (true) {
            if (!SkipSpace()) Fail("PLAN_ENDS is missing");
            const std::string row = Word();
            if (row == "PLAN_ENDS") return;
            if (row.size() > kFloorSide || floor.plan.size() == kFloorSide) Fail("a floor has 20 x 20 cells");
            floor.plan.push_back(row);
            floor.planLines.push_back(line);
        }
    }

    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }

    fs::path file;
    Floor& floor;
    int depth;
    std::string text;
    size_t at = 0;
    int line = 1;
};

// --- turning

int Turned(float turns, int more) { return (static_cast<int>(turns) + more) % 4; }

// By quarters, as models turn: from north to east.
void TurnPlace(float& x, float& z, int turns) {
    // One quarter makes (x, z) into (-z, x): (0, -8) in the north becomes (8, 0) in the east.
    for (int i = 0; i < turns; i++) x = -std::exchange(z, x);
}

// The part as it is on another side. On the map, its turned tiles follow each other.
std::vector<Command> TurnPart(std::vector<Command> commands, int turns) {
    for (Command& command : commands) {
        if (command.Is("PT_BASE")) {
            // The first value goes on to the tile of that side. The fifth is a turn from 0 to 3,
            // so 3 and two more quarters give 1.
            command.values[0] += static_cast<float>(turns);
            command.values[4] = static_cast<float>(Turned(command.values[4], turns));
        }
        if (command.Is("PT_COLS") || command.Is("PT_CAM"))
            command.values[0] = static_cast<float>(Turned(command.values[0], turns));
        if (command.Is("PT_LIGHT") || command.Is("PT_FIRE")) TurnPlace(command.values[0], command.values[2], turns);
    }
    return commands;
}

// --- plans

constexpr char kNothing = '.', kRoom = '#', kOpenWay = '=';
constexpr int kCellLength = 16;  // tenths

// Makes a part of each cell that isn't empty, row by row, from the cell's sign and its four
// neighbours. It holds references only, so the floor and the path must outlive it.
class PlanReader {
public:
    PlanReader(const fs::path& file, const Floor& floor) : file(file), floor(floor) {}

    std::vector<std::vector<Command>> Parts() const {
        std::vector<std::vector<Command>> parts;
        for (int y = 0; y < static_cast<int>(floor.plan.size()); y++) {
            for (int x = 0; x < static_cast<int>(floor.plan[static_cast<size_t>(y)].size()); x++) {
                if (At(x, y) != kNothing) parts.push_back(PartAt(x, y));
            }
        }
        // Stairs are found by the number of the part that a sign stands for, not by the sign
        // itself.
        const auto has = [this](int stair) {
            return std::ranges::any_of(floor.plan, [&](const std::string& row) {
                return std::ranges::any_of(row, [&](char sign) { return IsPart(sign, stair); });
            });
        };
        const int line = floor.planLines.front();
        if (!has(kDownStair))
            throw SourceError(floor.planFile, line, "nobody gets in: the plan has no v, where one arrives");
        if (!has(kUpStair)) Note(floor.planFile, line, "the plan has no ^: nothing leads on");
        return parts;
    }

private:
    enum Side : unsigned { kNorth = 1, kEast = 2, kSouth = 4, kWest = 8 };  // in the order of turning
    static unsigned Turn(unsigned sides, int turns) {
        // The four bits go round: east and south, 2 | 4 = 6, become south and west, 12, while
        // west, 8, becomes north, 1.
        for (int i = 0; i < turns; i++) sides = (sides << 1 | sides >> 3) & 15;
        return sides;
    }

    char At(int x, int y) const {
        // Cells outside the plan or behind the end of a short row count as empty, so the edge
        // needs no case of its own and rows may differ in length.
        if (!Within(y, floor.plan.size())) return kNothing;
        const std::string& row = floor.plan[static_cast<size_t>(y)];
        return Within(x, row.size()) ? row[static_cast<size_t>(x)] : kNothing;
    }
    bool IsWay(char sign) const { return sign == kOpenWay || IsPart(sign, kDownStair) || IsPart(sign, kUpStair); }
    // Whatever is neither empty nor a way counts as room, even a sign that no part has; Mark
    // reports that one when its own cell is placed.
    bool IsRoom(char sign) const { return sign != kNothing && !IsWay(sign); }
    bool IsPart(char sign, int number) const {
        const auto mark = floor.marks.find(sign);
        return mark != floor.marks.end() && mark->second.number == number;
    }
    template <typename Condition>
    unsigned SidesWith(int x, int y, Condition condition) const {
        return (condition(At(x, y - 1)) ? kNorth : 0u) | (condition(At(x + 1, y)) ? kEast : 0u) |
               (condition(At(x, y + 1)) ? kSouth : 0u) | (condition(At(x - 1, y)) ? kWest : 0u);
    }

    std::vector<Command> PartAt(int x, int y) const {
        const char sign = At(x, y);
        if (IsWay(sign)) {
            // Rooms count too, so a corridor is open towards the room that it leads to. A stair
            // needs exactly one such side.
            const unsigned open = SidesWith(x, y, [](char other) { return other != kNothing; });
            if (sign != kOpenWay) return Place(Mark(x, y), x, y, FindTurn(kSouth, open, x, y));
            // Each part with the sides that are open before it is turned; 14 is all but north.
            constexpr std::pair<int, unsigned> kWays[] = {{kWay, kNorth | kSouth},
                                                          {kWayBend, kEast | kSouth},
                                                          {kWayCross, 15},
                                                          {kWayJunction, 14},
                                                          {kWayEnd, kSouth}};
            return PlaceFitting(kWays, open, x, y);
        }
        const unsigned room = SidesWith(x, y, [this](char other) { return IsRoom(other); });
        const unsigned closed = 15 & ~room;
        if (sign != kRoom) {
            // What stands at a wall has it behind itself.
            const bool atWall = std::popcount(closed) == 1;
            // With no closed side, or several, there is no one wall to turn to, and the part stays
            // unturned.
            return Place(Mark(x, y), x, y, atWall ? FindTurn(kNorth, closed, x, y) : 0);
        }
        const unsigned doors = SidesWith(x, y, [this](char other) { return IsWay(other); });
        // closed holds every side without room, so the way must be the only one: a door needs room
        // on its three other sides.
        if (doors) return Place(Numbered(kRoomDoor), x, y, FindTurn(kNorth, closed, x, y));
        // A corner has room on two sides next to each other. In a room one cell wide no cell has
        // such a pair, so none of these fits and the plan is refused.
        constexpr std::pair<int, unsigned> kRooms[] = {
            {kRoomFloor, 15}, {kRoomWall, 15 & ~kNorth}, {kRoomCorner, kEast | kSouth}};
        return PlaceFitting(kRooms, room, x, y);
    }

    template <size_t N>
    std::vector<Command> PlaceFitting(const std::pair<int, unsigned> (&parts)[N], unsigned sides, int x, int y) const {
        // The first fit wins. A corridor from east to west has 2 | 8 = 10, which is kWay, 1 | 4 =
        // 5, turned once.
        for (const auto& [number, open] : parts) {
            for (int turns = 0; turns < 4; turns++) {
                if (Turn(open, turns) == sides) return Place(Numbered(number), x, y, turns);
            }
        }
        Fail(x, y, "has no part that fits there");
    }
    int FindTurn(unsigned side, unsigned sides, int x, int y) const {
        // side is a single bit, so this succeeds only if sides has one bit too. South, 4, reaches
        // west, 8, after one turn.
        for (int turns = 0; turns < 4; turns++) {
            if (Turn(side, turns) == sides) return turns;
        }
        Fail(x, y, "fits only where one side leads on, or a door where one wall is");
    }

    const Part& Mark(int x, int y) const {
        const auto found = floor.marks.find(At(x, y));
        if (found == floor.marks.end()) Fail(x, y, "is the sign of no part");
        return found->second;
    }
    const Part& Numbered(int number) const {
        const auto found = floor.parts.find(number);
        if (found == floor.parts.end()) throw SourceError(file, "there is no part " + std::to_string(number));
        return found->second;
    }

    // The game turns collision, lamps and tile together with the model.
    static std::vector<Command> Place(const Part& part, int x, int y, int turns) {
        std::vector<Command> commands = part.commands;
        for (Command& command : commands) {
            if (!command.Is("PT_BASE")) continue;
            // Turned first and moved after: the other way round, the part would swing about the
            // origin of the floor instead of its own cell. An offset of (0, 0) in column 2 and row
            // 3, both counted from 0, ends at (32, 48).
            TurnPlace(command.values[1], command.values[3], turns);
            command.values[1] += static_cast<float>(kCellLength * x);
            command.values[3] += static_cast<float>(kCellLength * y);
            command.values[4] = static_cast<float>(Turned(command.values[4], turns));
        }
        return commands;
    }

    [[noreturn]] void Fail(int x, int y, const std::string& what) const {
        throw SourceError(floor.planFile, floor.planLines[static_cast<size_t>(y) + 1],
                          "cell " + std::to_string(x + 1) + " of the plan (" + At(x, y) + ") " + what);
    }

    const fs::path& file;
    const Floor& floor;
};

// Parts by their numbers. Those that the text leaves out are never used, and look like a floor.
std::vector<std::vector<Command>> NumberedParts(const Floor& floor) {
    std::vector<std::vector<Command>> parts;
    const auto spare = floor.parts.find(kRoomFloor);
    for (const auto& [number, part] : floor.parts) {
        // A part's place in the list is its number, so gaps are filled: between 0 and 3 the spare
        // stands in twice. A part 4-7 adds four entries by itself.
        while (static_cast<int>(parts.size()) < number && spare != floor.parts.end())
            parts.push_back(spare->second.commands);
        for (int turns = 0; turns < part.turned; turns++) parts.push_back(TurnPart(part.commands, turns));
    }
    return parts;
}

// --- checks and the result

// Floors of one dungeon share its pack: d01rest has d01.mpd.
fs::path FindPack(const fs::path& source) {
    std::string name = source.stem().string();
    // Letters go from the end until a pack has the name, so the longest match wins.
    while (!name.empty()) {
        const fs::path pack = source.parent_path() / "mpd_pack" / (name + ".mpd");
        if (fs::exists(pack)) return pack;
        name.pop_back();
    }
    throw SourceError(source, "has no folder of models in mpd_pack");
}

// The source of a file of the pack. Those of models and pictures have other extensions than on the disc.
fs::path FindFile(const fs::path& pack, const Command& command) {
    const fs::path name = command.text;
    std::vector<std::string> sources = {name.extension()};
    if (name.extension() == ".mds") sources = {".model", ".obj"};
    if (name.extension() == ".img") sources = {".img", ".pictures"};
    if (name.extension() == ".chr") sources = {".chr", ".monster"};
    for (const std::string& extension : sources) {
        const fs::path file = FindInFolder(pack, fs::path(name).replace_extension(extension));
        if (!file.empty()) return file;
    }
    command.Fail("there is no " + command.text + " in " + pack.filename().string());
}

// What commands name is there: files, and objects of the model or the shape before them.
class PackChecker {
public:
    // Remembers the last model and the last shape that it saw, so commands have to come in the
    // order of the text: first the file, then the objects in it.
    explicit PackChecker(fs::path pack) : pack(std::move(pack)) {}

    void Check(const Command& command) {
        if (fs::path(command.text).has_extension()) {
            const fs::path file = FindFile(pack, command);
            if (command.Is("PT_BASE")) model = file;
            if (command.Is("PT_COLS") || command.Is("PT_CAM")) shape = file;
        } else if (IsOfPart(*command.word) && command.word->text) {
            const bool isMarker = command.Is("PT_MARKER") || command.Is("PT_HIT_MARKER");
            const fs::path& file = isMarker ? shape : model;
            if (file.empty()) command.Fail("the file with " + command.text + " comes before that");
            if (!Objects(file).contains(command.text))
                command.Fail("there is no object " + command.text + " in " + file.filename().string());
        }
    }

private:
    // Letters behind a double underscore say how an object is drawn.
    const std::set<std::string>& Objects(const fs::path& file) {
        // Each file is read once and its names are kept: a plan puts the same part in many cells,
        // and each of them is checked.
        const auto [found, isNew] = objects.try_emplace(file);
        if (isNew) {
            for (const SourceNode& node : ReadModel(file).nodes)
                found->second.insert(node.name.substr(0, node.name.find("__")));
        }
        return found->second;
    }

    fs::path pack, model, shape;
    std::map<fs::path, std::set<std::string>> objects;
};

// Every line passes through Begin, DEF_PATS and DEF_ENDS among them, so the limit on lines counts
// those too.
class DefinitionWriter {
public:
    explicit DefinitionWriter(const fs::path& source) : source(source), checker(FindPack(source)) {}

    void Write(const Command& command) {
        checker.Check(command);
        Begin(command.word->name);
        const char* separator = " ";
        if (command.word->text) out += " \"" + command.text + "\"", separator = ", ";
        for (const float value : command.values) {
            char digits[32];
            out += separator;
            // These are the shortest digits that give the same value again, without exponent or
            // locale: 32 is written as 32 and 0.5 as 0.5.
            out.append(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr);
            separator = ", ";
        }
        out += "\r\n";
    }
    void WritePart(const std::vector<Command>& commands) {
        Begin("DEF_PATS");
        out += "\r\n";
        for (const Command& command : commands) Write(command);
        Begin("DEF_ENDS");
        out += "\r\n";
    }
    ByteVector Result() const { return TextBytes(out); }

private:
    void Begin(std::string_view word) {
        if (++lines > MapDefinition::kLines)
            throw SourceError(source, "there is room for " + std::to_string(MapDefinition::kLines) + " lines");
        out += word;
    }

    fs::path source;
    PackChecker checker;
    std::string out;
    int lines = 0;
};

}  // namespace

ByteVector ConvertFloor(const fs::path& source) {
    Floor floor;
    FloorReader(source, floor, 0).Read();
    // With a plan, the parts given by number are only patterns: one that no cell uses isn't
    // written, and one that many use is written for each.
    const auto parts = floor.plan.empty() ? NumberedParts(floor) : PlanReader(source, floor).Parts();
    if (parts.size() > kFloorPartCount)
        throw SourceError(source, "has more than " + std::to_string(kFloorPartCount) + " parts");

    // What is switched on or off has to be there.
    const auto isSwitch = [](const Command& command) { return command.Is("DRAW_FLAG"); };
    DefinitionWriter writer(source);
    // The settings are gone through twice: here without the switches, which wait until the parts
    // are written.
    for (const Command& command : floor.settings) {
        if (!isSwitch(command)) writer.Write(command);
    }
    for (const auto& part : parts) writer.WritePart(part);
    for (const Command& command : floor.settings) {
        if (isSwitch(command)) writer.Write(command);
    }
    return writer.Result();
}

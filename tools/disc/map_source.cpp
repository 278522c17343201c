/*
 * Turns the written description of a town map, and the grid of letters beside it, into the bytes
 * of their files, checking names and numbers on the way. MapWriter goes through a map command by
 * command, and recursively through the files that it includes, and appends plain commands to one
 * text. Tints and mist read so far change what comes from included files, so the order of lines
 * counts. LayoutReader gathers rows of letters by area and then finds the parts in them.
 * ConvertLayout joins the two: it expands the map to learn shapes and areas, reads the layout with
 * them and hands the result to MakeLayoutFile.
 */
#include "disc/map_source.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <map>
#include <optional>
#include <sstream>

#include "core/numbers.h"
#include "disc/command_check.h"
#include "disc/message_writer.h"
#include "disc/notes.h"
#include "disc/place_check.h"
#include "disc/source_text.h"
#include "town/map/formats.h"
#include "town/map/map_commands.h"
#include "town/map/map_records.h"

namespace fs = std::filesystem;

// RULE makes each entry of MAP_COMMANDS into its name as text and a signature with a letter for
// each argument. Put reads the same signature to print the arguments. The four words added here
// are carried out by MapWriter::Read and don't reach the output.
static constexpr CommandRule kMapRules[] = {
#define RULE(name, signature) {#name, signature},
    MAP_COMMANDS(RULE)
    // Only here: what a description takes from another, and how it differs.
    {"include", "w"},
    {"tint", "wfff"},
    {"mist", "fff"},
    {"each_hour", "w"}};
static constexpr CommandRule kInteriorRules[] = {INTERIOR_COMMANDS(RULE)};
#undef RULE

// --- Maps

namespace {

// What a number in a command may be.
struct NumberRule {
    std::string_view word;
    // Counted from 0. Both first and last are allowed values.
    size_t argument;
    int first, last;
};
// A word may stand here more than once, as EDITAREA does for three of its arguments, so Check goes
// through the whole table.
constexpr NumberRule kNumberRules[] = {
    {"LIGHT_NO", 0, 1, 12},     {"LIGHT_C", 6, 1, 4},     {"SKY_IMG", 0, 1, 4},         {"SKY", 0, 1, 5},
    {"SUN", 0, 1, 4},           {"EDITAREA", 0, 0, 3},    {"EDITAREA", 2, 1, 16},       {"EDITAREA", 3, 1, 16},
    {"BLD_PARTS", 0, 0, 23},    {"GRD_PARTS", 0, 0, 23},  {"ROAD_PARTS", 0, 0, 23},     {"RIVER_PARTS", 0, 0, 23},
    {"BRIDGE_PARTS", 0, 0, 23}, {"LAKE_PARTS", 0, 0, 23}, {"ON_RIVER_PARTS", 0, 0, 23}, {"ROAD", 0, 0, 5},
    {"RIVER", 0, 0, 15},        {"OBJ_ANIME", 0, 0, 3},   {"TIME_TABLE_NO", 0, 0, 6},   {"TIME_TABLE", 0, 0, 11},
    {"CHARA_AMBIENT", 0, 1, 4},
};

}  // namespace

// ROAD and RIVER don't pass this test. Check adds them itself when it looks for parts;
// ConvertLayout doesn't, so they give no kind a shape.
static bool IsPartCommand(std::string_view word) { return word.ends_with("_PARTS") && word != "MOTION_PARTS"; }

// The part's source, by the name in a map. None: its models are files of their own.
static std::optional<fs::path> PartSource(const fs::path& map, std::string_view name) {
    // There are two ways of having nothing: no value for a name without .pts, and an empty path
    // for a .pts whose .part isn't in the scene. Check passes over the first and fails on the
    // second. "x/house.pts" is looked for as scene.scn/house.part.
    if (!name.ends_with(".pts")) return {};
    return FindInFolder(map.parent_path(), "scene.scn/" + fs::path(name).stem().string() + ".part");
}

namespace {

using Arguments = std::vector<CommandArgument>;

// Where a command has a colour, and by whose tint it changes.
struct ColourRule {
    std::string_view word;
    std::string_view tint;
    // The first of three channels in a row: FOG has them in arguments 2, 3 and 4.
    size_t first;
};
constexpr ColourRule kColourRules[] = {
    {"AMBIENT", "light", 0}, {"LIGHT_C", "light", 3}, {"BG_COL", "sky", 0}, {"BG_COL2", "sky", 0}, {"FOG", "sky", 2},
};

// One writer serves a map and all that it includes: text, tints, mist and the count of people go
// on across files.
class MapWriter {
public:
    // Keeps a reference, so the path must outlive the writer.
    explicit MapWriter(const fs::path& map) : map(map) {}

    // depth is 0 for the map itself and one more for each file inside another. Above 0, Put
    // applies tints and mist.
    void Read(const fs::path& source, int depth = 0) {
        const std::string content = ReadTextSource(source);
        CheckCommands(source, content, kMapRules, {}, [&](const CheckedCommand& command) {
            const CommandArgument* const a = command.arguments.data();
            if (command.word == "tint") {
                const std::string_view name = a[0].text;
                if (name != "light" && name != "sky") command.fail("a tint is for light or sky");
                // A second tint of the same name replaces the first. Either changes only what is
                // included after it.
                tints[a[0].text] = {a[1].real, a[2].real, a[3].real};
            } else if (command.word == "mist") {
                mist = {a[0].real, a[1].real, a[2].real};
            } else if (command.word == "include" || command.word == "each_hour") {
                // An included file is sought beside the file that names it, whereas parts and
                // archives are sought beside the map, whichever file names them.
                const fs::path inner = FindBeside(source, a[0].text);
                if (inner.empty() || fs::is_directory(inner))
                    command.fail("there is no file " + std::string(a[0].text));
                // Files that include each other would recurse without end. The limit allows a
                // chain of eight files below the map.
                if (depth == 8) command.fail("files include each other");
                constexpr int kHours = 12;  // of two each
                const int hours = command.word == "include" ? 0 : kHours;
                if (hours == 0) Read(inner, depth + 1);
                // each_hour reads the same file twelve times, each time after a LIGHT_NO of its
                // own, from 1 to 12. That line goes straight into the text, past Check and Put.
                for (int hour = 1; hour <= hours; hour++) {
                    text += "LIGHT_NO " + std::to_string(hour) + '\n';
                    Read(inner, depth + 1);
                }
            } else {
                Check(command, source);
                if (command.word == "PEOPLE") NoteTalk(command, source);
                Put(command, depth > 0);
            }
        });
    }

    std::string text;

private:
    void Check(const CheckedCommand& command, const fs::path& source) const {
        for (const NumberRule& rule : kNumberRules) {
            if (rule.word != command.word) continue;
            const int number = command.arguments[rule.argument].integer;
            if (number < rule.first || number > rule.last)
                command.fail(std::string(command.word) + " has numbers from " + std::to_string(rule.first) + " to " +
                             std::to_string(rule.last) + ", not " + std::to_string(number));
        }
        CheckFiles(command, source);
        // Pieces name their part in argument 1, with its extension. Objects name theirs in
        // argument 0 without one, so .pts is added before the search.
        const bool isPiece = IsPartCommand(command.word) || command.word == "ROAD" || command.word == "RIVER";
        const bool isObject = command.word == "GROUND" || command.word == "BUILD" || command.word == "WATER";
        if (!isPiece && !isObject) return;
        const std::string name = command.arguments[isPiece ? 1 : 0].text;
        const std::optional<fs::path> part = PartSource(map, isObject ? name + ".pts" : name);
        if (!part) return;
        if (part->empty()) command.fail("the scene has no part " + fs::path(name).stem().string());
        const bool isHouse = command.word == "BUILD" || command.word == "BLD_PARTS";
        // A RIVER whose first argument is 7 goes with the water archive, as WATER does. Other
        // rivers, and whatever else is neither house nor water, go with grd.
        const bool isWater = command.word == "WATER" || (command.word == "RIVER" && command.arguments[0].integer == 7);
        const fs::path archive = Archive(isHouse ? "bld" : isWater ? "water" : "grd");
        if (!archive.empty()) NotePartUse(map, source, command.line, *part, archive);
    }

    // An .img is preferred to .pictures of the same name. The path is empty if there is neither.
    fs::path Archive(const std::string& name) const {
        const fs::path folder = FindInFolder(map.parent_path(), "img.pak/" + name + ".img");
        return folder.empty() ? FindInFolder(map.parent_path(), "img.pak/" + name + ".pictures") : folder;
    }

    // What _talks.script lets the next person answer. Towns' rows say who "p" is, if anybody.
    void NoteTalk(const CheckedCommand& command, const fs::path& source) {
        // Counting comes before the early return, so each PEOPLE line takes up its hundred even if
        // nothing is noted: the third person starts at 300. A file read by each_hour counts its
        // people anew each time.
        const int first = 100 * ++people;
        const fs::path folder = map.parent_path();
        if (std::strlen(command.arguments[0].text) < 2 || !fs::exists(folder / "_people.script")) return;
        // For the second person these are texts 200, 201, 202, 205, 210, 215 and 216.
        for (const int answer : {0, 1, 2, 5, 10, 15, 16}) {
            const std::string number = std::to_string(first + answer);
            NoteUse(Made::Message, MessageName(folder, first + answer), source,
                    std::string(command.arguments[0].text) + " has no text " + number + " in fconv.bin.mes",
                    command.line);
        }
    }

    // Archives of pictures, models and rooms that a command names.
    void CheckFiles(const CheckedCommand& command, const fs::path& source) const {
        // What goes through here is noted and doesn't fail at this point, unlike the pictures,
        // models and rooms below.
        const auto use = [&](const std::string& file) {
            NoteUse(Made::File, file, source, "there is no " + file, command.line);
        };
        if (command.arguments.empty()) return;
        const CommandArgument& first = command.arguments[0];
        // A negative number asks for no file.
        if (command.word == "BGM_NO" && first.integer >= 0) use("bgm" + std::to_string(first.integer) + ".snd");
        if (command.word == "SOUND_SET" && first.integer >= 0) use("snd" + std::to_string(first.integer) + ".snd");
        // "p" stands for whoever the town's rows name.
        if (command.word == "PEOPLE" && std::strlen(first.text) > 1) use(std::string(first.text) + ".chr");
        const auto isThere = [&](const std::string& name) { return !FindInFolder(map.parent_path(), name).empty(); };
        for (const CommandArgument& argument : command.arguments) {
            const fs::path file = argument.text;
            // Only the stem is compared, so folders in front of the name don't matter. A model may
            // lie in mds.pak as .model or as .obj.
            const std::string stem = file.stem().string();
            if (file.extension() == ".img" && Archive(stem).empty()) command.fail("img.pak has no " + stem + ".img");
            const bool isModel = file.extension() == ".mds";
            if (isModel && !isThere("mds.pak/" + stem + ".model") && !isThere("mds.pak/" + stem + ".obj"))
                command.fail("mds.pak has no " + stem + ".model");
        }
        if (command.word != "MAPJUMP") return;
        NoteDoorUse(first.integer);
        const std::string place = command.arguments[1].text;
        // "dungeon" is the one place that needs nothing under in/.
        if (place != "dungeon" && !isThere("in/" + place)) command.fail("there is no room in/" + place);
    }

    // As the map has its own tints and mist, where it takes light and sky from another.
    void Put(const CheckedCommand& command, bool isIncluded) {
        // The checked command is const, so changes go into a copy. Lines of the map itself are
        // printed with the values they have.
        Arguments arguments(command.arguments.begin(), command.arguments.end());
        const auto colour = std::ranges::find(kColourRules, command.word, &ColourRule::word);
        // The end of tints stands for both cases without a change: a word that has no colour, and
        // a tint that hasn't been set.
        const auto tint = colour == std::end(kColourRules) ? tints.end() : tints.find(std::string(colour->tint));
        for (size_t i = 0; isIncluded && tint != tints.end() && i < 3; i++) {
            CommandArgument& channel = arguments[colour->first + i];
            // Both forms of the number change, since the signature decides later which one is
            // printed. Whole numbers lose their fraction and stop at 255: 200 by 1.5 gives 255,
            // and 101 by 0.5 gives 50.
            channel.real *= tint->second[i];
            channel.integer = std::min(255, static_cast<int>(static_cast<float>(channel.integer) * tint->second[i]));
        }
        // Mist replaces arguments 0, 1 and 5. The colour between them is left to the sky's tint.
        if (isIncluded && mist && command.word == "FOG") {
            arguments[0].real = mist->near;
            arguments[1].real = mist->far;
            arguments[5].real = mist->clearAtFar;
        }
        text += command.word;
        // The search finds the word, because CheckCommands has already matched it against this
        // table. A line comes out in the form WORD 1, "name", 0.500000.
        const char* const signature = std::ranges::find(kMapRules, command.word, &CommandRule::word)->arguments;
        for (size_t i = 0; i < arguments.size(); i++) {
            char value[300];
            const CommandArgument& a = arguments[i];
            if (signature[i] == 's') std::snprintf(value, sizeof value, "\"%s\"", a.text);
            if (signature[i] == 'i') std::snprintf(value, sizeof value, "%d", a.integer);
            if (signature[i] == 'f') std::snprintf(value, sizeof value, "%.6f", static_cast<double>(a.real));
            text += (i == 0 ? " " : ", ") + std::string(value);
        }
        text += '\n';
    }

    const fs::path& map;
    std::map<std::string, std::array<float, 3>> tints;
    struct Mist {
        float near, far, clearAtFar;
    };
    // Empty until a mist line is read; until then an included FOG keeps its own distances.
    std::optional<Mist> mist;
    int people = 0;  // so far
};

// A map's description as the game reads it.
std::string ReadMap(const fs::path& source) {
    // A source with nothing but tint and mist lines leaves the text empty, which counts as a
    // mistake.
    MapWriter writer(source);
    writer.Read(source);
    if (writer.text.empty()) throw SourceError(source, "has nothing in it");
    return std::move(writer.text);
}

}  // namespace

ByteVector ConvertMap(const fs::path& source) { return TextBytes(ReadMap(source)); }

void CheckInterior(const fs::path& file, std::string_view text) { CheckCommands(file, text, kInteriorRules, {}, {}); }

// --- Layouts

namespace {

constexpr std::string_view kDirections = "swne";  // where the front looks: 0 south, -1 west, 2 north, 1 east

// Works in two passes: rows are first sorted into areas, and parts are placed after the last line.
// So a turn holds for the whole layout, wherever it stands. Read moves the parts out, so a reader
// is good for one call.
class LayoutReader {
public:
    LayoutReader(const fs::path& source, const std::function<PartShape(int)>& shapeOf)
        : file(source), shapeOf(shapeOf) {}

    std::vector<LayoutPart> Read() {
        std::istringstream lines(ReadTextSource(file));
        for (std::string content; std::getline(lines, content);) {
            // Blank lines and those with only a comment count too, so that messages give the line
            // as an editor shows it.
            line++;
            std::istringstream words(content.substr(0, content.find('#')));
            std::string word;
            if (!(words >> word)) continue;
            if (word == "turn") {
                while (words >> word) ReadTurn(word);
                continue;
            }
            // A row of each area, side by side.
            for (int area = 0; !word.empty(); area++) {
                // The first word of a line belongs to area 0, the second to area 1. "_" holds the
                // place of an area that has no row here.
                ReadRow(area, word);
                // At the end of the line a failed read leaves the old word as it was; clearing it
                // ends the loop.
                if (!(words >> word)) word.clear();
            }
        }
        // Parts come out by area, then by the row and column of their first cell.
        for (const auto& [area, rows] : areas) PlaceParts(area, rows);
        return std::move(parts);
    }

private:
    struct Row {
        // Kept for messages of the second pass, when the reader's own count stands at the end of
        // the file.
        int line;
        std::string cells;
    };

    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }

    int KindOf(char letter) const {
        // Letters go on where digits stop: a is 10 and c is 12. Capitals are refused.
        const int kind = letter >= '0' && letter <= '9' ? letter - '0' : letter >= 'a' ? letter - 'a' + 10 : -1;
        if (kind < 0 || kind >= kPartKinds) Fail(std::string("there is no kind \"") + letter + "\"");
        return kind;
    }

    // "0=e": the first kind looks east.
    void ReadTurn(const std::string& word) {
        const size_t direction = word.size() == 3 && word[1] == '=' ? kDirections.find(word[2]) : std::string::npos;
        if (direction == std::string::npos) Fail("\"" + word + "\" should be such as 0=e");
        // In the order of kDirections: "a=w" finds w at 1, so kind 10 is turned by -1.
        static constexpr int kTurns[] = {0, -1, 2, 1};
        turns[KindOf(word[0])] = kTurns[direction];
    }

    void ReadRow(int area, const std::string& cells) {
        if (cells != "_") areas[area].push_back({line, cells});
    }

    // Whether the turned part takes the cell.
    static bool Takes(const PartShape& shape, const LayoutPart& part, int x, int z) {
        // These are the sides after turning, and x and z count within that turned rectangle.
        const int w = part.width;
        const int h = part.height;
        // Numbers of the cell in the unturned shape, for the rotations -1, 0, 1 and 2. A shape 3
        // wide and 2 high is 2 by 3 when turned by 1; its cell (0, 0) is then 0 * 3 + 2 = 2, the
        // end of the shape's first row. Turned by -1 it is 1 * 3 + 0 = 3, the start of the second
        // row.
        const int cell[] = {(w - 1 - x) * h + z, z * w + x, x * h + (h - 1 - z), (h - 1 - z) * w + (w - 1 - x)};
        return shape.cells[static_cast<size_t>(cell[part.rotation + 1])] >= kCellOccupied;
    }

    // Takes a copy of the rows, because PlacePart wipes out the letters that it has used. What is
    // still a letter when the scan arrives begins a new part.
    void PlaceParts(int area, std::vector<Row> rows) {
        for (size_t z = 0; z < rows.size(); z++) {
            for (size_t x = 0; x < rows[z].cells.size(); x++) {
                line = rows[z].line;
                const char letter = rows[z].cells[x];
                if (letter != '.') PlacePart(rows, letter, area, static_cast<int>(x), static_cast<int>(z));
            }
        }
    }

    // The first letter of a part stands for the first cell that it takes.
    void PlacePart(std::vector<Row>& rows, char letter, int area, int x, int z) {
        LayoutPart part{.kind = KindOf(letter), .area = area, .x = x, .z = z};
        part.rotation = turns.contains(part.kind) ? turns[part.kind] : 0;
        const PartShape shape = shapeOf(part.kind);
        // Both -1 and 1 leave a remainder other than 0, so either quarter turn swaps the sides.
        part.width = part.rotation % 2 ? shape.height : shape.width;
        part.height = part.rotation % 2 ? shape.width : shape.height;
        // The rectangle may begin with cells that the part leaves free. If the first taken cell is
        // in column 1 of row 0 and the letter stands at x = 5, the rectangle begins at x = 4.
        for (int i = 0; i < part.width * part.height; i++) {
            if (!Takes(shape, part, i % part.width, i / part.width)) continue;
            part.x = x - i % part.width;
            part.z = z - i / part.width;
            break;
        }
        for (int j = 0; j < part.height; j++) {
            for (int i = 0; i < part.width; i++) {
                if (!Takes(shape, part, i, j)) continue;
                // A place left of the grid is negative and becomes a huge number here, so the
                // comparison with the row's length catches it too.
                const size_t row = static_cast<size_t>(part.z + j);
                const size_t column = static_cast<size_t>(part.x + i);
                if (row >= rows.size() || column >= rows[row].cells.size() || rows[row].cells[column] != letter)
                    Fail(std::string("\"") + letter + "\" covers " + std::to_string(part.width) + " x " +
                         std::to_string(part.height) + " cells");
                // Two parts of one kind may touch: once the first is wiped out, the next same
                // letter starts the second.
                rows[row].cells[column] = '.';
            }
        }
        parts.push_back(part);
    }

    const fs::path& file;
    const std::function<PartShape(int)>& shapeOf;
    int line = 0;
    std::map<int, int> turns;  // by kind
    std::map<int, std::vector<Row>> areas;
    std::vector<LayoutPart> parts;
};

}  // namespace

std::vector<LayoutPart> ReadLayout(const fs::path& source, const std::function<PartShape(int kind)>& shapeOf) {
    return LayoutReader(source, shapeOf).Read();
}

// Each part's area must be a valid index into areas; ConvertLayout checks that beforehand.
ByteVector MakeLayoutFile(std::span<const LayoutPart> parts, std::span<const LayoutArea> areas) {
    Writer out;
    // One record more than there are parts: the last one has kind and rotation -1 and isn't in the
    // count.
    const size_t size = LayoutFile::kHeaderSize + LayoutFile::kPartSize * (parts.size() + 1);
    out.Zeros(size);
    out.Set(LayoutFile::kCount, static_cast<int16_t>(parts.size()));
    out.Set(LayoutFile::kTotalSize, static_cast<uint16_t>(size));
    out.Set(LayoutFile::kFirstPart, static_cast<int16_t>(LayoutFile::kHeaderSize));
    size_t at = LayoutFile::kHeaderSize;
    for (const LayoutPart& part : parts) {
        const LayoutArea& area = areas[static_cast<size_t>(part.area)];
        const auto middle = [&](int first, int count) {
            // Places are middles of rectangles: from cell 2, 3 cells wide, at 100 a cell, it is (2
            // + 1.5) * 100 = 350 from the area's origin.
            return (static_cast<float>(first) + 0.5f * static_cast<float>(count)) * area.unit;
        };
        out.Set(at + LayoutFile::kKind, static_cast<int16_t>(part.kind));
        out.Set(at + LayoutFile::kRotation, static_cast<int16_t>(part.rotation));
        out.Set(at + LayoutFile::kPlace, area.x + middle(part.x, part.width));
        out.Set(at + LayoutFile::kPlace + 4, area.y);
        out.Set(at + LayoutFile::kPlace + 8, area.z + middle(part.z, part.height));
        at += LayoutFile::kPartSize;
    }
    out.Set(at + LayoutFile::kKind, int16_t{-1});
    out.Set(at + LayoutFile::kRotation, int16_t{-1});
    return out.Take();
}

ByteVector ConvertLayout(const fs::path& source) {
    const fs::path map = source.parent_path() / "mapinfo.cfg";
    // The text has its includes expanded and has passed the map's checks, so a .pts that gets this
    // far has its part in the scene.
    const std::string text = ReadMap(map);
    std::map<int, PartShape> shapes;
    static constexpr int kAreas = 4;
    LayoutArea areas[kAreas] = {{.unit = 0}, {.unit = 0}, {.unit = 0}, {.unit = 0}};  // cells without a length: none
    // PARTS_INFO doesn't say which kind it describes: it belongs to the part command before it.
    // Before the first one it lands under -1, which no letter stands for.
    int kind = -1;
    CheckCommands(map, text, kMapRules, {}, [&](const CheckedCommand& command) {
        const std::span<const CommandArgument> a = command.arguments;
        if (command.word == "EDITAREA" && Within(a[0].integer, kAreas))
            areas[a[0].integer] = {a[6].real, a[7].real, a[8].real, a[4].real};
        if (command.word == "PARTS_INFO") shapes[kind] = ReadPartShape(a[0].integer, a[1].integer, a[2].text);
        if (!IsPartCommand(command.word)) return;
        kind = a[0].integer;
        const std::optional<fs::path> part = PartSource(map, a[1].text);
        // The last shape given for a kind counts, so a PARTS_INFO after this command replaces the
        // one from the part's source.
        if (part) shapes[kind] = ReadPartShape(*part);
    });
    const std::vector<LayoutPart> parts = ReadLayout(source, [&](int k) {
        if (!shapes.contains(k)) throw SourceError(source, "the map has no kind " + std::to_string(k));
        return shapes[k];
    });
    for (const LayoutPart& part : parts) {
        // A unit of 0 marks an area that no EDITAREA has set. A layout with five words in a row
        // reaches area 4, which fails here as soon as a part stands in it.
        if (!Within(part.area, kAreas) || areas[part.area].unit == 0)
            throw SourceError(source, "the map has no area " + std::to_string(part.area));
    }
    return MakeLayoutFile(parts, areas);
}

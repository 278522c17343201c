/*
 * Turns the short text of a room into the game's files by writing longer texts from it and handing
 * these to the converters for models, parts, pictures and scripts. RoomParser reads the source
 * line by line and sorts what it finds into buffers. Build() converts them only after the last
 * line, since materials have to follow all pieces and the script needs its closing brace. Buffers
 * of type LinesOf keep the line numbers of the source; those for model, materials and collision
 * don't.
 */
#include "disc/room_source.h"

#include <algorithm>
#include <cctype>

#include "disc/geometry.h"
#include "disc/map_source.h"
#include "disc/message_writer.h"
#include "disc/model_source.h"
#include "disc/part_source.h"
#include "disc/pictures_source.h"
#include "disc/script_source.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kKit = "rooms/";

struct Hour {
    const char* ending;  // of the room's files
    const char* name;    // of the kit's
};
// A room called shop becomes shop, shope and shopn; the kit's names pick files such as
// rooms/day.pictures.
constexpr Hour kHours[] = {{"", "day"}, {"e", "evening"}, {"n", "night"}};

// What a source's lines stand for, each in the line of the same number: so mistakes are named where they were made.
class LinesOf {
public:
    explicit LinesOf(std::string begin = "") : text(std::move(begin)) {}

    void Put(const SourceText& source, const std::string& content) {
        const std::ptrdiff_t line = std::ranges::count(text, '\n') + 1;
        if (source.Line() > line) text.append(static_cast<size_t>(source.Line() - line), '\n');
        text += content + ' ';
    }

    std::string text;
};

// Starts inside out, so the first corner sets both bounds. A model without corners keeps its low
// above its high.
struct Extent {
    Vector low{1e9f, 1e9f, 1e9f, 1};
    Vector high{-1e9f, -1e9f, -1e9f, 1};
};

// Takes the corners as the model gives them: the height, size and angle of a place aren't in it.
Extent ExtentOf(const SourceModel& model) {
    Extent extent;
    for (const SourceNode& node : model.nodes) {
        for (const SourceFace& face : node.faces) {
            for (const SourceCorner& corner : face.corners) {
                for (int axis = 0; axis < 3; axis++) {
                    extent.low[axis] = std::min(extent.low[axis], corner.position[axis]);
                    extent.high[axis] = std::max(extent.high[axis], corner.position[axis]);
                }
            }
        }
    }
    return extent;
}

class RoomParser {
public:
    explicit RoomParser(const fs::path& source) : text(source), file(source) {}

    std::vector<NamedFile> Read() {
        const fs::path folder = file.parent_path().filename();
        // Only a room below a folder "in" is held to this: in/shop/ has to hold shop.room.
        // Elsewhere the name is free.
        if (file.parent_path().parent_path().filename() == "in" && file.stem() != folder)
            throw SourceError(file, "has to be called " + folder.string() + ".room, as its folder is");
        while (text.NextLine()) ReadLine(text.Word());
        if (!hasShell) throw SourceError(file, "has no shell");
        if (lighting.empty()) throw SourceError(file, "has no lighting");
        return Build();
    }

private:
    // The order of the tests matters: known words first, then a capital means a line of the
    // description, and whatever is left goes to the part. So a misspelt word isn't refused here,
    // but reaches ConvertPart() with its line number.
    void ReadLine(const std::string& word) {
        if (word == "shell") {
            hasShell = true;
            AddPiece(text.Word(), "0 0 0", 0);
        } else if (word == "put") {
            ReadFurniture();
        } else if (word == "lighting") {
            lighting = text.Word();
            // The contents are dropped, as Build() reads them again. Reading them here lets a
            // light that fails do so while its own line is the current one.
            for (const Hour& hour : kHours) Light(hour);
        } else if (word == "material") {
            materials += "material " + text.Rest() + "\n";
        } else if (word == "picture" || word == "change") {
            pictures.Put(text, word + ' ' + text.Rest());
        } else if (word == "person" || word == "keeper") {
            ReadPerson(word == "keeper");
        } else if (std::isupper(static_cast<unsigned char>(word[0]))) {
            description.Put(text, word + ' ' + text.Rest());
        } else {
            points.Put(text, word + ' ' + text.Rest());
        }
    }

    // put NAME X Y Z [SIZE [ANGLE]]
    void ReadFurniture() {
        const std::string name = text.Word();
        std::string place;
        float height = 0;
        // X, Y and Z have to be there, size and angle can be left out. The numbers go on as they
        // were written; only the second, Y, is kept as a value, because AddCollision() needs the
        // height.
        for (int i = 0; i < 5 && (i < 3 || text.HasMore()); i++) {
            const std::string number = text.Word();
            const float value = text.ToNumber(number);
            if (i == 1) height = value;
            place += ' ' + number;
        }
        AddPiece(name, place, height);
    }

    // The room's own pieces lie beside it and come first.
    void AddPiece(const std::string& name, const std::string& place, float height) {
        const fs::path own = file.parent_path() / ("_" + name + ".model");
        const fs::path piece = fs::absolute(fs::exists(own) ? own : text.Beside(kKit + name + ".model"));
        pieces++;
        // The running number keeps the objects apart when the same piece is put twice.
        model += "place " + place + "\no piece" + std::to_string(pieces) + "\ninclude " + AsWord(piece) + '\n';
        AddCollision(piece, place, height);
        // The points of a piece get the same place as its model, so they move, grow and turn with
        // it.
        if (const fs::path part = Beside(piece, ".part"); !part.empty())
            points.Put(text, "include " + AsWord(part) + ' ' + place);
    }

    // What belongs to a piece; empty: it has no such file.
    static fs::path Beside(const fs::path& piece, const char* ending) {
        const fs::path other = piece.parent_path() / (piece.stem().string() + ending);
        return fs::exists(other) ? other : fs::path();
    }

    // People run into a box round whatever stands on the floor, unless the piece has a model for that.
    void AddCollision(const fs::path& piece, const std::string& place, float height) {
        // Comes before the choice below, as an own model and a box both need it. The shell passes
        // through here, too: without an _a.model it would get one box round its whole extent.
        collision += "place " + place + '\n';
        if (const fs::path own = Beside(piece, "_a.model"); !own.empty()) {
            collision += "include " + AsWord(own) + '\n';
            return;
        }
        constexpr float kStepsOver = 2;
        const Extent extent = ExtentOf(ReadModel(piece, text.Values()));
        // A rug with its top at 0.5 gets no box, nor does a lamp put at height 20 whose lowest
        // point is 0, as 20 is more than 2. A model without corners leaves here as well, since its
        // high is still -1e9.
        if (extent.high.y < kStepsOver || height + extent.low.y > kStepsOver) return;
        const auto corner = [](const Vector& v, int y) {
            return ' ' + std::to_string(v.x) + ' ' + std::to_string(y) + ' ' + std::to_string(v.z);
        };
        // In the piece's own coordinates, from -1 to 30 whatever its real height. A table from -3
        // to 3 in x and -2 to 2 in z gives the corners -3 -1 -2 and 3 30 2.
        collision += "usemtl wall\nbox" + corner(extent.low, -1) + corner(extent.high, 30) + '\n';
    }

    // person NUMBER FILE X Y Z [ANGLE]. A keeper is always in.
    void ReadPerson(bool isAlwaysIn) {
        if (fs::exists(file.parent_path() / "event.script")) text.Fail("event.script says who is here");
        const std::string number = std::to_string(text.Whole(0));
        // The first number counts the lines, not who is in: the second person has 1 even when the
        // first is out.
        std::string call = "LOAD_IN_VILLAGER(" + std::to_string(people++) + ", " + number + ", \"" + text.Word() + '"';
        const Vector at = text.Point();
        const float angle = (text.HasMore() ? text.Number() : 0) * kDegree;
        for (const float value : {at.x, at.y, at.z, angle}) call += ", " + std::to_string(value);
        call += ')';
        // For person 12 the call stands within "if CHECK_IN_VILLAGER(12) { ... }"; a keeper's
        // stands there bare.
        script.Put(text, isAlwaysIn ? call : "if CHECK_IN_VILLAGER(" + number + ") { " + call + " }");
    }

    std::string Light(const Hour& hour) {
        const fs::path light = text.Beside(kKit + lighting + '_' + hour.name + ".cfg");
        const std::string content = ReadTextSource(light);
        CheckInterior(light, content);
        return content;
    }

    ByteVector PicturesAt(const Hour& hour) {
        const std::string kit = AsWord(text.Beside(std::string(kKit) + hour.name + ".pictures"));
        return ConvertPictures(SourceText(file, "include " + kit + ' ' + pictures.text + '\n', text.Values()), file);
    }

    std::vector<NamedFile> Build() {
        const SourceValues values = text.Values();
        const SourceModel room = ReadModel(SourceText(file, model + materials, values));
        const SourceModel obstacles = ReadModel(SourceText(file, collision, values));
        const ByteVector part = ConvertPart(SourceText(file, points.text, values), MakeModelFile(room, file),
                                            MakeModelFile(obstacles, file));
        // One scene serves all three hours; only light and pictures differ between them.
        const ByteVector scene = MakeScene(file, {{"room.pts", part}});
        // Light and description are checked apart, each under the name of its own source, though
        // the .cfg joins them.
        CheckInterior(file, description.text);
        std::vector<NamedFile> files;
        for (const Hour& hour : kHours) {
            const std::string name = file.stem().string() + hour.ending;
            files.push_back({name + ".scn", scene});
            files.push_back({name + ".cfg", TextBytes(Light(hour) + description.text + '\n')});
            files.push_back({name + ".img", PicturesAt(hour)});
        }
        if (people > 0) {
            // Closes the block that the first line of the script opens.
            files.push_back({"event.stb", ConvertScript(file, script.text + '}')});
            AddTownsTexts(files);
        }
        return files;
    }

    // Who thanks for something does so at home, too: a room without texts of its own has its town's.
    void AddTownsTexts(std::vector<NamedFile>& files) const {
        constexpr int kLanguages = 7;
        const fs::path folder = file.parent_path();
        // For town/in/shop/shop.room this is two folders above shop/. With the languages 0 to 6,
        // town_0.mes becomes shop_0.mes, and so on up to 6; a language that the town lacks is left
        // out.
        const fs::path town = folder.parent_path().parent_path();
        for (int language = 0; language < kLanguages; language++) {
            const std::string ending = '_' + std::to_string(language) + ".mes";
            const std::string name = file.stem().string() + ending;
            const fs::path texts = FindInFolder(town, town.filename().string() + ending);
            if (!texts.empty() && !fs::exists(folder / name)) files.push_back({name, ConvertMessages(texts)});
        }
    }

    SourceText text;
    const fs::path file;
    bool hasShell = false;
    std::string lighting;
    int pieces = 0;
    int people = 0;

    std::string model;
    std::string materials;  // come last, since they change those of the kit
    std::string collision = "collision\nsurface wood 3\nsurface wall 3\n";
    LinesOf points;
    LinesOf pictures;
    LinesOf description;
    LinesOf script{"include \"event.functions\" include \"_people.script\" entry 128 { "};
};

}  // namespace

std::vector<NamedFile> ConvertRoom(const fs::path& source) { return RoomParser(source).Read(); }

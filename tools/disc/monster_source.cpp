/*
 * Turns lists of monsters into character packs, scripts and a C++ table. ConvertMonsters has
 * MakeCharacter read the texts of a kind in _kit, convert the motion, dress the model and pack it
 * all; hung models go the same way, and MakeBehaviour puts a monster's numbers before its script.
 * ConvertMonster does this for a single model. MakeMonsterTable works apart from these: it reads
 * the lists of a folder, checks them against one another and writes their rows and floors as text.
 */
#include "disc/monster_source.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>

#include "disc/character_check.h"
#include "disc/creature.h"
#include "disc/geometry.h"
#include "disc/message_writer.h"
#include "disc/model_source.h"
#include "disc/monster_list.h"
#include "disc/motion_source.h"
#include "disc/notes.h"
#include "disc/pack_writer.h"
#include "disc/script_source.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

// --- characters

// Materials in the town's colour. Ribbons are there only where the place gives them one.
static constexpr const char *kStripe = "stripe", *kRibbon = "ribbon";

// What looks up is covered.
static void LayDust(SourceModel& model, const Vector& dust) {
    static constexpr const char* kPicture = "dust";
    static constexpr float kSmallest = 0.35f, kNarrowest = 0.3f;
    // Taken before the push, this is the index that the new material gets. Pushing ahead of the
    // loop also keeps `made` valid, which refers into the same vector.
    const int material = static_cast<int>(model.materials.size());
    model.materials.push_back({.name = kPicture, .look = {kPicture, dust}, .surface = {}});
    for (SourceNode& node : model.nodes) {
        for (SourceFace& face : node.faces) {
            const Vector& a = face.corners[0].position;
            const Vector& b = face.corners[1].position;
            const Vector& c = face.corners[2].position;
            // Its length is twice the triangle's area, and divided by a side it is the height over
            // that side. A face 4 long and 0.2 high has 0.8: enough for kSmallest, but less than
            // 0.3 * 4 = 1.2, so it stays bare.
            const Vector across = Cross(b - a, c - a);
            const float length = std::max(Length(b - a), Length(c - b));
            const std::string& made = model.materials[static_cast<size_t>(face.material)].name;
            const bool isKept = made == kRibbon || made == kStripe || Length(across) < kSmallest ||
                                Length(across) < kNarrowest * length;  // from afar, ledges would be flickering lines
            // dust.w sets how steep a face may be: at 0.3 its normal needs a y above 0.7, about 45
            // degrees from straight up.
            if (isKept || Normalized(across).y <= 1 - dust.w) continue;
            face.material = material;
            for (SourceCorner& corner : face.corners) corner.color = {1, 1, 1, 1};
        }
    }
    // Until here w was the amount of dust; in the material it would count as part of the colour.
    model.materials.back().look.color.w = 1;
}

// In the colours of its place. Says which pictures it uses.
static std::set<std::string> Dress(SourceModel& model, const std::string& name, const MonsterLook& look) {
    for (size_t i = 0; i < model.materials.size(); i++) {
        SourceMaterial& material = model.materials[i];
        const bool isRibbon = material.name == kRibbon;
        const bool isStriped = look.stripe.w > 0 && (isRibbon || material.name == kStripe);
        // The stripe replaces the whole colour, w included, whereas the tint scales the first
        // three parts and leaves w alone. A stripe material is tinted like the others if the place
        // gives no stripe.
        if (isStriped) material.look.color = look.stripe;
        for (int c = 0; c < 3 && !isStriped; c++) material.look.color[c] *= look.tint[c];
        if (!isRibbon || isStriped) continue;
        for (SourceNode& node : model.nodes) {
            // Only the faces go. The material stays, for faces refer to materials by index, and
            // those behind it would shift.
            std::erase_if(node.faces, [&](const SourceFace& f) { return f.material == static_cast<int>(i); });
        }
    }
    // After the tint, so that dust keeps its own colour.
    if (look.dust.w > 0) LayDust(model, look.dust);
    return TakeOwnPictures(model, name);
}

// A kind's own .cfg replaces the shared info.cfg as a whole; BODY_SIZE is added behind either.
// Size scales the height but not the radius: height 10, radius 3 and size 1.5 give "BODY_SIZE
// 15.0000 3.00000 60.0".
static ByteVector MakeInfo(const fs::path& kinds, const ListedMonster& monster, const std::string& kind) {
    const fs::path own = kinds / (kind + ".cfg");
    const std::string clips = ReadTextSource(fs::exists(own) ? own : kinds / "info.cfg");
    std::ostringstream size;
    size.setf(std::ios::showpoint);  // a float wants one
    size << "BODY_SIZE " << monster.Value("height") * monster.look.size << ' ' << monster.Value("radius") << " 60.0\n";
    return TextBytes(clips + size.str());
}

// The pack of a model: the monster itself, or what hangs on it.
static NamedFile MakeCharacter(const fs::path& kinds, const ListedMonster& monster, const std::string& name,
                               const std::string& kind, const SourceValues& values = {}) {
    const auto file = [&](const char* end) { return kinds / (kind + end); };
    SourceModel model = ReadModel(file(".model"), values, monster.look.size);
    for (const SourceNode& node : model.nodes) NoteMade(Made::Part, name + ':' + node.name);
    const SourceModel shadow = ReadModel(file("_s.model"), values, monster.look.size);
    // The motion is made while the model still has all its faces, as a foot is measured by them.
    // Dress changes the model, so it has to come before MakeModelFile.
    std::vector<NamedFile> files = ConvertMotion(file(".motion"), "monster", model, shadow, monster.look.size);
    const std::set<std::string> pictures = Dress(model, name, monster.look);
    files.push_back({"info.cfg", MakeInfo(kinds, monster, kind)});
    files.push_back({"monster.mds", MakeModelFile(model, file(".model"))});
    files.push_back({"monster_s.mds", MakeModelFile(shadow, file("_s.model"))});
    files.push_back({"monster.img", MakePictures(kinds, name, pictures, monster.look.dyes)});
    CheckCharacter(kinds, files);
    return {name + ".chr", MakePack(files)};
}

// How many numbers follow the word heroes. Script and table read all six, so a monster that has
// the word needs that many; without it, the script gets 100 for each and the row has no charaRate.
static constexpr size_t kHeroes = 6;

// The script finds what is its monster's own as constants, which stand on its first line.
static ByteVector MakeBehaviour(const fs::path& source, const ListedMonster& monster) {
    // No line break follows the constants, so the script's own lines keep their numbers. The text
    // begins, for example, with "const Hits = 40 const Size = 1.2 const IsElder = 0 ".
    std::ostringstream text;
    text << "const Hits = " << monster.Value("hits") << " const Size = " << monster.look.size
         << " const IsElder = " << monster.isElder << ' ';
    for (size_t i = 0; i < kHeroes; i++) {
        text << "const HurtBy" << i << " = " << monster.Value("heroes", i, 100) << ' ';
    }
    for (const auto& [name, value] : monster.constants) text << "const " << name << " = " << value << ' ';
    return ConvertScript(source, text.str() + ReadTextSource(source), monster.model);
}

std::vector<NamedFile> ConvertMonsters(const fs::path& source) {
    const fs::path kinds = source.parent_path() / "_kit";
    std::vector<NamedFile> files;
    std::set<std::string> made;  // some share a model
    const fs::path names = source.parent_path() / "../../meswin";
    for (const ListedMonster& monster : ReadMonsterList(source).monsters) {
        const int name = 3000 + static_cast<int>(monster.Value("name"));
        if (fs::exists(names) && monster.Value("keys") != 0)  // helpers of great ones have none
            NoteUse(Made::Message, MessageName(names, name), source,
                    "its name is missing: [" + std::to_string(name) + "] in meswin/systeme.bin.mes", monster.line);
        // Of monsters that share a model, the first in the list decides on the look and size in
        // the pack. Scripts are made for each monster, as they go by its script name.
        if (made.insert(monster.model).second)
            files.push_back(MakeCharacter(kinds, monster, monster.model, monster.kind));
        for (const auto& [name, kind, place] : monster.hangs)
            files.push_back(MakeCharacter(kinds, monster, name, kind, place));
        files.push_back({monster.script + ".stb", MakeBehaviour(kinds / (monster.behaviour + ".script"), monster)});
    }
    return files;
}

// MODEL LIST
ByteVector ConvertMonster(const fs::path& source) {
    SourceText text(source);
    if (!text.NextLine()) text.Fail("a monster and its list are expected here");
    const std::string model = text.Word();
    const fs::path list = text.Beside(text.Word());
    for (const ListedMonster& monster : ReadMonsterList(list).monsters) {
        if (monster.model == model)
            return MakeCharacter(list.parent_path() / "_kit", monster, model, monster.kind).data;
    }
    text.Fail("no " + model + " is in that list");
}

// --- the game's table

namespace {

// As they stand in MONSTOR_DATA.
struct Field {
    // A member of the row and the word in the list that fills it, with `count` numbers from index
    // `first` on. Gold with 20 and 50 becomes .gold = 20 and .goldRate = 50.
    const char *name, *word;
    size_t first = 0, count = 1;
};
// C++ accepts designated initialisers only in the order of declaration, so with another order here
// the generated table wouldn't compile.
constexpr Field kFields[] = {
    {"life", "life"},
    {"race", "race"},
    {"elem", "elements", 0, 5},
    {"radius", "radius"},
    {"defence", "defence"},
    {"hardness", "hardness"},
    {"shot", "shot"},
    {"shot2", "shot2"},
    {"absExp", "exp"},
    {"gold", "gold"},
    {"goldRate", "gold", 1},
    {"type", "type"},
    {"nameNo", "name"},
    {"stealItem", "steal"},
    {"keyOk", "keys"},
    {"dmgRate", "damage"},
    {"ailmentRate", "ailments"},
    {"dropItem", "drop"},
    {"charaRate", "heroes", 0, kHeroes},
    {"knockRate", "push"},
};

std::string MakeRow(const ListedMonster& monster) {
    std::ostringstream row;
    row << "    {.model = \"" << monster.model << "\", ";
    if (!monster.hangs.empty()) {
        row << ".subModel = {";
        for (const auto& [name, kind, place] : monster.hangs) row << '"' << name << "\", ";
        row << "}, ";
    }
    row << ".script = \"" << monster.script << "\", ";
    for (const Field& field : kFields) {
        const auto value = monster.values.find(field.word);
        // What the list doesn't say is left out of the row, and the member keeps its default.
        if (value == monster.values.end()) continue;
        row << '.' << field.name << " = " << (field.count > 1 ? "{" : "");
        for (size_t i = 0; i < field.count; i++) {
            const float number = value->second[field.first + i];
            // A whole number goes without the f, so that it fits int and float members alike
            // within braces; 0.5 becomes 0.5f.
            row << number << (number == std::floor(number) ? "" : "f") << (i + 1 < field.count ? ", " : "");
        }
        row << (field.count > 1 ? "}, " : ", ");
    }
    row << "},\n";
    return row.str();
}

}  // namespace

std::string MakeMonsterTable(const fs::path& folder) {
    std::vector<fs::path> sources;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() == ".monsters") sources.push_back(entry.path());
    }
    // A directory is listed in no certain order; sorting makes the same lists give the same table.
    std::ranges::sort(sources);

    std::map<int, std::string> rows;
    std::map<std::string, fs::path> named;
    std::vector<std::pair<fs::path, ListedFloor>> stands;
    std::ostringstream floors;
    for (const fs::path& source : sources) {
        const MonsterList list = ReadMonsterList(source);
        for (const ListedMonster& monster : list.monsters) {
            if (!rows.emplace(monster.row, MakeRow(monster)).second)
                throw SourceError(source, monster.line, "another list has row " + std::to_string(monster.row));
            // Scripts become files by this name, so it has to be unique within a list and across
            // them.
            if (const auto [other, isNew] = named.emplace(monster.script, source); !isNew)
                throw SourceError(source, monster.line,
                                  other->second.filename().string() + " has a monster " + monster.script + ", too");
        }
        for (const ListedFloor& floor : list.floors) {
            stands.emplace_back(source, floor);
            floors << "    {" << floor.dungeon << ", " << floor.number << ", {" << floor.count << ", {";
            for (const auto& [row, percent, number] : floor.shares)
                floors << '{' << row << ", " << percent << ", " << number << "}, ";
            floors << "}}},\n";
        }
    }

    // Only now are all rows known: a floor may use a monster from a list that was read after its
    // own.
    for (const auto& [source, floor] : stands) {
        for (const ListedFloor::Share& share : floor.shares) {
            if (!rows.contains(share.row))
                throw SourceError(source, floor.line, "no monster has row " + std::to_string(share.row));
        }
    }

    std::ostringstream table;
    table << "// Made from the lists of monsters on the disc.\n\nstatic constexpr MONSTOR_DATA kRows[] = {\n";
    // A row's number is its index in kRows, so gaps are filled with empty entries: rows 0 and 2
    // make a table of three.
    const int count = rows.empty() ? 0 : rows.rbegin()->first + 1;
    for (int row = 0; row < count; row++) table << (rows.contains(row) ? rows[row] : "    {},\n");
    table << "};\n\nstatic constexpr ListedFloor kFloors[] = {\n" << floors.str() << "};\n";
    return table.str();
}

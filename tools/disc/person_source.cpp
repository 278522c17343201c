/*
 * Turns a short text about a person into a pack of files. The parser gathers the lines into
 * fragments of model text, and Build joins them with models of the kit into one larger text, which
 * ReadModel reads as if it were a file. From that model and a separate shadow come the motions,
 * the model files, the settings and the pictures. Read must run before Build, which relies on the
 * body and legs that Read has checked. StandOnSomething goes between the two, because Read sets
 * the size that it raises.
 */
#include "disc/person_source.h"

#include <algorithm>
#include <set>

#include "disc/creature.h"
#include "disc/model_source.h"
#include "disc/motion_source.h"
#include "disc/notes.h"
#include "disc/pack_writer.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kKit = "people/";
constexpr float kNeck = 15.5f;  // how high a body is there

struct Body {
    const char* word;
    const char* shape;
    float head;         // its size, as long as the text gives none
    const char* moves;  // motions and info.cfg
};
// A child has the slim shape too. It differs by the size of its head and by its motions; how tall
// it is comes from the text alone.
constexpr Body kBodies[] = {
    {"slim", "slim", 1.02f, "adult"},
    {"broad", "broad", 1.06f, "adult"},
    {"child", "slim", 0.95f, "child"},
};

// What can be worn and carried: a word for each folder of the kit.
struct PieceWord {
    const char* word;
    // Chooses between the places $on_head and $on_body, which ModelText defines.
    bool isOnHead;
};
// The word does three jobs: it begins the line, names the folder of the kit, and names the colour
// that the models there use.
constexpr PieceWord kPieceWords[] = {{"hair", true}, {"hat", true}, {"wears", false}, {"carries", false}};

std::string Numbers(const Vector& v) {
    return std::to_string(v.x) + ' ' + std::to_string(v.y) + ' ' + std::to_string(v.z);
}

// Lines are kept as model text in three strings, because ModelText fixes the order in the model,
// whatever the order in the source.
class PersonParser {
public:
    explicit PersonParser(const fs::path& source) : text(source), file(source) {}

    // ModelText dereferences body and makes a file name of legs, so neither may be missing once
    // this returns.
    void Read() {
        while (text.NextLine()) ReadLine(text.Word());
        if (body == nullptr) throw SourceError(file, "has no body");
        if (legs.empty()) throw SourceError(file, "has neither trousers nor a skirt");
    }

    // Behind a counter small people stand on something.
    void StandOnSomething() { size = std::max(size, 1.1f); }

    // The pictures' names begin with `owner`.
    std::vector<NamedFile> Build(const std::string& owner, const std::string& archive, const std::string& moves) {
        SourceModel model = ReadModel(SourceText(file, ModelText(), text.Values()));
        const std::set<std::string> pictures = TakeOwnPictures(model, owner);
        // The shadow has the size of the body, so a keeper who was raised gets a raised one too.
        const SourceModel shadow = ReadModel(
            SourceText(file, "place 0 0 0 " + std::to_string(size) + "\ninclude " + AsWord(Kit("shadow.model")), {}));
        // Empty moves mean the body's own motions and a shadow file in the pack. With "keeper",
        // the shadow still goes to ConvertMotion, but person_s.mds is left out.
        const std::string name = moves.empty() ? body->moves : moves;
        std::vector<NamedFile> files = ConvertMotion(Kit(name + ".motion"), "person", model, shadow);
        files.push_back({"person.mds", MakeModelFile(model, file)});
        if (moves.empty()) files.push_back({"person_s.mds", MakeModelFile(shadow, file)});
        files.push_back({"info.cfg", ReadSource(Kit(name + ".cfg"))});
        files.push_back({archive, MakePictures(fs::path(Kit("pictures")).parent_path(), owner, pictures)});
        // Files were added in the order they were made; the pack gets them by name.
        std::ranges::sort(files, {}, &NamedFile::name);
        return files;
    }

private:
    // Absolute, because the path is written into a composed text and must not depend on the folder
    // from which that is read.
    std::string Kit(const std::string& name) const { return fs::absolute(text.Beside(kKit + name)).string(); }

    void ReadLine(const std::string& word) {
        // The projection gives a const char*, which a std::string compares by its characters, not
        // by its address.
        const auto piece = std::ranges::find(kPieceWords, word, &PieceWord::word);
        if (piece != std::end(kPieceWords)) return ReadPieces(*piece);
        if (word == "body") return ReadBody();
        if (word == "trousers" || word == "skirt") {
            // The word is also a file name: "skirt" makes ModelText include skirt.model. Either
            // word colours the same material, lower.
            legs = word;
            return AddMaterial("lower", "cloth");
        }
        if (word == "apron") {
            // The name has to be read before Colour, which takes what is left of the line as a
            // colour.
            const std::string name = text.Word();
            aprons += Colour(word) + "include " + AsWord(Kit("apron/" + name + ".model")) + '\n';
            return;
        }
        if (word == "shirt") {
            const Vector colour = text.Point();
            materials += "material shirt cloth " + Numbers(colour) + '\n';
            // A shirt colours its sleeves as well, unless a line for sleeves came before it. If
            // that line comes later, its material follows this one in the text.
            if (!hasSleeves) materials += "material sleeves cloth " + Numbers(colour) + '\n';
            return;
        }
        hasSleeves = hasSleeves || word == "sleeves";
        if (word == "sleeves" || word == "shoes") return AddMaterial(word, "cloth");
        if (word == "skin") return AddMaterial(word, "skin");
        text.Fail("unknown word \"" + word + "\"");
    }

    void AddMaterial(const std::string& name, const char* picture) {
        materials += "material " + name + ' ' + picture + ' ' + Numbers(text.Point()) + '\n';
    }

    // body SHAPE SIZE [HEAD]
    void ReadBody() {
        const std::string word = text.Word();
        const auto found = std::ranges::find(kBodies, word, &Body::word);
        if (found == std::end(kBodies)) text.Fail("there is no body \"" + word + "\"");
        // Points into the constant table, so it stays good as long as the program runs.
        body = &*found;
        size = text.Number();
        // The head's size stands by itself and isn't multiplied by the body's: "body child 0.8"
        // gives a head of 0.95, "body child 0.8 1.2" one of 1.2.
        head = text.HasMore() ? text.Number() : body->head;
        if (size <= 0 || head <= 0) text.Fail("the size must be above 0");
    }

    // The colour of what comes next, for the kit to use by the word; white if the line has none.
    std::string Colour(const std::string& word) {
        return "let " + word + ' ' + Numbers(text.HasMore() ? text.Point() : Vector{1, 1, 1, 1}) + '\n';
    }

    // hair short beard 0.9 0.6 0.3
    void ReadPieces(const PieceWord& word) {
        std::vector<std::string> names;
        // Names go on until something doesn't begin with a letter. In the example, short and beard
        // are names, and 0.9 ends the loop, so that Colour finds its three numbers.
        while (text.HasMore() && std::isalpha(static_cast<unsigned char>(text.Peek()))) {
            const std::string name = text.Word();
            const fs::path own = file.parent_path() / ("_" + name + ".model");
            // A model _NAME.model beside the text wins over the kit's. The brackets make '/' +
            // name a string first; without them, '/' would be added to the pointer word.word.
            names.push_back(fs::exists(own) ? fs::absolute(own).string() : Kit(word.word + ('/' + name) + ".model"));
        }
        if (names.empty()) text.Fail("what " + std::string(word.word) + "?");
        // One colour and one place serve all names of the line. Each line sets its own place, so
        // hats and carried things can come in any order.
        pieces += Colour(word.word) + (word.isOnHead ? "place $on_head\n" : "place $on_body\n");
        for (const std::string& name : names) pieces += "include " + AsWord(name) + '\n';
    }

    std::string ModelText() const {
        const std::string onBody = "0 0 0 " + std::to_string(size);
        // The neck rises with the body: at size 0.8 the head sits at 15.5 * 0.8 = 12.4.
        const std::string onHead = "0 " + std::to_string(kNeck * size) + " 0 " + std::to_string(head);
        // Both places must be defined before the lines below use them with a $. Aprons are added
        // while $on_body still holds, the head and the pieces after it.
        std::string model = "let on_body " + onBody + "\nlet on_head " + onHead + '\n';
        model += "include " + AsWord(Kit("materials.model")) + '\n' + materials + "place $on_body\n";
        for (const std::string& part : {std::string("bones"), std::string(body->shape), legs})
            model += "include " + AsWord(Kit(part + ".model")) + '\n';
        return model + aprons + "place $on_head\ninclude " + AsWord(Kit("head.model")) + '\n' + pieces;
    }

    SourceText text;
    const fs::path file;
    const Body* body = nullptr;
    float size = 1;
    float head = 1;
    std::string legs;
    bool hasSleeves = false;

    std::string materials;
    std::string aprons;  // bend with the legs, so they belong to them
    std::string pieces;
};

}  // namespace

std::vector<NamedFile> ConvertPerson(const fs::path& source) {
    if (source.parent_path().filename() != "chara") Note(source, "nobody finds people outside of a folder chara");
    PersonParser parser(source);
    parser.Read();
    const std::string name = source.stem().string();
    // The archive is called person.img for everyone; only the pictures in it carry the person's
    // name.
    return {{name + ".chr", MakePack(parser.Build(name, "person.img", ""))}};
}

std::vector<NamedFile> ConvertKeeper(const fs::path& source) {
    PersonParser parser(source);
    parser.Read();
    parser.StandOnSomething();
    // "p02a01.img", but "c03c01.img".
    const std::string name = source.stem().string();
    // The stem p02a gives p02a01. A stem that begins with c keeps three characters and gets
    // another c, so c03 and c03x both give c03c01. The pack itself keeps the whole stem.
    const std::string pictures = (name[0] == 'c' ? name.substr(0, 3) + 'c' : name) + "01";
    return {{name + ".pac", MakePack(parser.Build(pictures, pictures + ".img", "keeper"))}};
}

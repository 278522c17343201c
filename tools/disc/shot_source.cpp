/*
 * Turns each line of a shot list into a packed character. ConvertShots checks the first word and
 * leaves the rest of the line to MakeShot, which collects clips and colours, builds model and
 * motion from the shape's files in the _kit folder beside the source, and packs them with a text
 * that names them.
 */
#include "disc/shot_source.h"

#include <algorithm>
#include <set>

#include "disc/character_check.h"
#include "disc/creature.h"
#include "disc/model_source.h"
#include "disc/motion_source.h"
#include "disc/pack_writer.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

// Of the motion that all shapes have.
struct Clip {
    const char *name, *key;
};
static constexpr Clip kClips[] = {
    {"leaves", "0 8 1"}, {"flies", "20 40 1"}, {"bursts", "50 66 1"}, {"spreads", "50 66 0.5"}};

// shot NAME SHAPE CLIP...  colour R G B
static NamedFile MakeShot(const fs::path& kit, SourceText& text) {
    const std::string name = text.Word(), shape = text.Word();
    std::string info = "MODEL \"shot.mds\"\nMOTION 0 \"shot.mot\" \"\" \"\"\nKEY_START 0\n";
    SourceValues values;
    while (text.HasMore()) {
        const std::string word = text.Word();
        if (word == "colour") {
            // Three words become one value, each with a space behind it: colour 1 0 0 gives "1 0 0
            // ".
            for (int i = 0; i < 3; i++) values.words[word] += text.Word() + " ";
            continue;
        }
        const auto clip = std::ranges::find(kClips, word, [](const Clip& c) { return std::string(c.name); });
        if (clip == std::end(kClips)) text.Fail("a shot " + word + "? It leaves, flies, bursts or spreads");
        // KEY lines follow the order of the words in the source, not that of kClips; leaves adds
        // KEY 0 8 1.
        info += std::string("KEY ") + clip->key + "\n";
    }
    info += "MOTION_END\nIMG 0 \"shot.img\"\nIMG_END\n";

    const fs::path source = kit / (shape + ".model");
    // The colours go in while the model is read, so the line has to be finished by now.
    SourceModel model = ReadModel(source, values);
    std::vector<NamedFile> files = ConvertMotion(kit / (shape + ".motion"), "shot", model, {});
    const std::set<std::string> pictures = TakeOwnPictures(model, name);
    files.push_back({name + ".cfg", TextBytes(info)});
    // This name and shot.mds have to match those written into info above.
    files.push_back({"shot.img", MakePictures(kit, name, pictures)});
    files.push_back({"shot.mds", MakeModelFile(model, source)});
    CheckCharacter(kit, files);
    return {name + ".chr", MakePack(files)};
}

std::vector<NamedFile> ConvertShots(const fs::path& source) {
    std::vector<NamedFile> files;
    SourceText text(source);
    while (text.NextLine()) {
        if (const std::string word = text.Word(); word != "shot") text.Fail("unknown word \"" + word + "\"");
        files.push_back(MakeShot(source.parent_path() / "_kit", text));
    }
    return files;
}

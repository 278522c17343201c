/*
 * Carries out a text line by line on a map of named pictures, then writes the map as an archive.
 * Lines act on what earlier ones left there, so their order counts. An included text fills the
 * same map, which lets one archive be described as another with some pictures changed or taken
 * out. Only when all lines are done does MakePicture turn each picture into its final form, and
 * NoteArchive hears of them before the archive is made.
 */
#include "disc/pictures_source.h"

#include <map>

#include "disc/image_writer.h"
#include "disc/picture_changes.h"
#include "disc/place_check.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

namespace {

struct NamedPicture {
    DiscPicture picture;
    bool hasSmallerCopies = false;
};

// The stem of "grass.mip.png" is "grass.mip", whose own extension is ".mip".
NamedPicture ReadPicture(const fs::path& source) { return {ReadPng(source), source.stem().extension() == ".mip"}; }

ByteVector MakePicture(const NamedPicture& source) {
    // Changes are already in the picture by now, so the smaller copies show them too. With copies
    // there are three levels in all: 64 x 64 is followed by 32 x 32 and 16 x 16.
    std::vector<DiscPicture> levels = {source.picture};
    constexpr size_t kLevels = 3;
    while (source.hasSmallerCopies && levels.size() < kLevels) levels.push_back(HalfSize(levels.back()));
    return MakeTim2(levels);
}

class PicturesReader {
public:
    std::map<std::string, NamedPicture> pictures;  // in the order that a folder has them

    void Read(SourceText text) {
        while (text.NextLine()) {
            const std::string word = text.Word();
            if (word == "include") {
                Read(text.Include(text.Word()));
            } else if (word == "picture") {
                const std::string name = text.Word();
                // A name that is there already gets the new picture in place of the old. Whether
                // it has smaller copies depends on the file's name, not on the name given here.
                pictures[name] = ReadPicture(text.Beside(text.Word()));
                ReadChanges(text, pictures[name].picture);
            } else if (word == "change") {
                ReadChanges(text, Named(text)->second.picture);
            } else if (word == "without") {
                while (text.HasMore()) pictures.erase(Named(text));
            } else {
                text.Fail("unknown word \"" + word + "\"");
            }
        }
    }

private:
    // Reads the name from the line itself. It gives an iterator, so that "without" can erase by it
    // and "change" can reach the picture.
    std::map<std::string, NamedPicture>::iterator Named(SourceText& text) {
        const std::string name = text.Word();
        const auto found = pictures.find(name);
        if (found == pictures.end()) text.Fail("there is no picture " + name + " before this line");
        return found;
    }

    // Changes apply from left to right, each to the result of the one before: a dye after a tint
    // measures the tinted picture.
    static void ReadChanges(SourceText& text, DiscPicture& picture) {
        while (text.HasMore()) {
            const std::string word = text.Word();
            if (word == "tint") {
                Tint(picture, text.Point());
            } else if (word == "dye") {
                Dye(picture, text.Point());
            } else if (word == "stripes" || word == "bands") {
                const float width = text.Number();
                // Checked before the cast, which cuts 0.5 down to 0, and DyeStripes divides by the
                // width. 8.7 passes and counts as 8.
                if (width < 1) text.Fail(word + " are 1 pixel wide or more");
                DyeStripes(picture, static_cast<int>(width), word == "bands", text.Point());
            } else {
                text.Fail("unknown word \"" + word + "\"");
            }
        }
    }
};

}  // namespace

ByteVector ConvertPicture(const fs::path& source) { return MakePicture(ReadPicture(source)); }

ByteVector ConvertPictures(const fs::path& source) { return ConvertPictures(SourceText(source), source); }

ByteVector ConvertPictures(SourceText text, const fs::path& source) {
    PicturesReader reader;
    reader.Read(std::move(text));
    std::vector<ArchivePicture> pictures;
    // The map yields the pictures sorted by name, whatever the order of the lines.
    for (const auto& [name, picture] : reader.pictures) {
        pictures.push_back({name, MakePicture(picture)});
    }
    NoteArchive(source, pictures);
    try {
        return MakeImageArchive(pictures);
    } catch (const std::runtime_error& error) {
        // The message alone wouldn't say which source it is about, so the error is thrown anew
        // with its path.
        throw SourceError(source, error.what());
    }
}

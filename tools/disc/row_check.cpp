/*
 * Compares the rows of things and places with what the game needs for them, and notes what is
 * lacking. A row gives a thing's number and name; the numbers of its messages, its icon and the
 * names of its models come from the game's own tables. Needed messages go to NoteUse(), everything
 * else to Note(). The three checks share nothing, and each returns without a word when the files
 * it compares aren't in the folder.
 */
#include "disc/row_check.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "disc/message_writer.h"
#include "disc/model_source.h"
#include "disc/notes.h"
#include "disc/picture.h"
#include "disc/source_text.h"
#include "party/item_tables.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kMenus = "commenu/a_usa";

// Nothing is drawn there.
bool IsEmpty(const DiscPicture& icons, int icon) {
    constexpr int kCell = 32, kInRow = 8;
    // Icon 10 is in the second row, third from the left: left is 10 % 8 * 32 = 64, top is 10 / 8 *
    // 32 = 32. This takes the picture to be eight cells wide, with one byte for a pixel.
    const int left = icon % kInRow * kCell, top = icon / kInRow * kCell;
    // Rows end at the picture's height, so a cell that lies wholly below it counts as empty.
    for (int y = top; y < top + kCell && y < icons.height; y++) {
        for (int x = left; x < left + kCell; x++) {
            const uint8_t colour = icons.pixels[static_cast<size_t>(y * icons.width + x)];
            // The highest byte of a colour is taken as its opacity; a single pixel that has some
            // is enough.
            if (icons.colours[colour] >> 24) return false;
        }
    }
    return true;
}

// A tool is seen in a hand, on its screen and in boxes, a thing in boxes and in a hand: all that has its own files.
void CheckModels(const fs::path& folder, int thing, const std::function<void(const std::string&)>& note) {
    std::vector<std::string> files;
    // The name of a tool's model goes first. A thing with neither kind of name leaves the list
    // empty, and nothing is noted for it.
    if (const std::string tool = GetWeaponModelName(thing); !tool.empty()) {
        const std::string inBoxes = "dun/item/main_wep/" + tool;
        // The first three letters of a tool pick one of the folders: abc12 has to be in
        // commenu/abcwtes.chr/ as abc12.chr.
        files = {"commenu/weapon/" + tool + ".chr/" + tool + ".cfg",
                 "commenu/" + tool.substr(0, 3) + "wtes.chr/" + tool + ".chr", inBoxes + ".model", inBoxes + ".img"};
    } else if (const char* name = GetItemModelName(thing)) {
        const std::string model = std::string("dun/item/main_data/") + name;
        files = {model + ".model", model + ".img"};
    }
    for (const std::string& file : files) {
        if (!fs::exists(folder / file)) note("can't be seen everywhere: there is no " + file);
    }
}

void CheckThings(const fs::path& folder) {
    const fs::path file = folder / "things.rows", names = folder / "meswin", icons = folder / kMenus / "itemlst.img";
    const fs::path texts = folder / kMenus / "emenu.pak";
    if (!fs::exists(file) || !fs::exists(names) || !fs::exists(icons) || !fs::exists(texts)) return;
    const DiscPicture items = ReadPng(icons / "itemicon.png"), weapons = ReadPng(icons / "wepicon.png");
    // SkipLine() stands in the loop's head so that a continue drops the rest of the row, too. Only
    // the first three words are read here.
    for (SourceText text(file); text.NextLine(); text.SkipLine()) {
        constexpr const char* kKinds[] = {"food",  "cure",   "missile", "aid",    "keep",
                                          "paper", "errand", "fitting", "weapon", "singular"};
        if (std::ranges::find(kKinds, text.Word()) == std::end(kKinds)) continue;
        const int thing = text.Whole(0);
        const std::string name = text.Word();
        // Passes over all that follows: messages, models and icon.
        if (name.starts_with("Unnamed")) continue;
        const int message = GetCommonItemDataSystemMsg(thing);
        // This asks for the message and brings the sentence for the case that there is none; the
        // line is that of the row, not of the message.
        NoteUse(Made::Message, MessageName(names, message), file,
                name + " has no name: [" + std::to_string(message) + "] in meswin/systeme.bin.mes", text.Line());
        // Names and explanations are in different files, and the number of an explanation is moved
        // by kThingExplains. The sentence gives the number after that, as it has to stand in the
        // text.
        const int explained = GetCommonItemDataMsg(thing) + kThingExplains;
        NoteUse(Made::Message, MessageName(texts, explained), file,
                name + " isn't explained: [" + std::to_string(explained) + "] in " + kMenus + "/_things.mes",
                text.Line());
        CheckModels(folder, thing, [&](const std::string& what) { Note(file, text.Line(), name + ' ' + what); });
        const ComItemInfo& info = *GetCommonItemInfo(thing);
        // Items and weapons each have a picture of their own, with cells counted from 0 in both.
        // So the kind has to choose the picture before the number means anything.
        const bool isItem = info.kind == ComItemInfo::kItem;
        if (!IsEmpty(isItem ? items : weapons, info.icon)) continue;
        Note(file, text.Line(),
             name + " has no icon: cell " + std::to_string(info.icon) + " of " + (isItem ? "itemicon" : "wepicon") +
                 ".png, from 0");
    }
}

void CheckMarks(const fs::path& folder) {
    const fs::path file = folder / "places.rows", map = folder / kMenus / "map/_world/worldmap.model";
    if (!fs::exists(file) || !fs::exists(map)) return;
    // Read once, before the loop, as all marks are looked up in the same model.
    const SourceModel world = ReadModel(map);
    for (SourceText text(file); text.NextLine(); text.SkipLine()) {
        if (text.Word() != "mark") continue;
        // Cuts off the quotation marks: "Hill" with them has 6 characters, and 4 from the second
        // on are kept.
        const std::string quoted = text.Word(), name = quoted.substr(1, quoted.size() - 2);
        if (std::ranges::find(world.nodes, name, &SourceNode::name) == world.nodes.end())
            Note(file, text.Line(), "the world's model has no object " + name + ": " + map.string());
    }
}

// One that is too large isn't shown.
void CheckTitles(const fs::path& folder) {
    constexpr int kWidth = 384, kHeight = 128;
    if (!fs::exists(folder / "img_1")) return;
    // Looks only at what lies directly in img_1, not in folders below it.
    for (const fs::directory_entry& file : fs::directory_iterator(folder / "img_1")) {
        if (file.path().extension() != ".png") continue;
        const DiscPicture title = ReadPng(file);
        // The size has to be exact, so a smaller title is noted as well. One byte for a pixel
        // means that it has a palette.
        if (title.bytesPerPixel != 1 || title.width != kWidth || title.height != kHeight)
            Note(file, "the title of a place has 384 x 128 pixels and a palette");
    }
}

}  // namespace

void CheckRows(const fs::path& folder) {
    CheckThings(folder);
    CheckMarks(folder);
    CheckTitles(folder);
}

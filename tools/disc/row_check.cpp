#include "disc/row_check.h"

#include <algorithm>
#include <string>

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
    const int left = icon % kInRow * kCell, top = icon / kInRow * kCell;
    for (int y = top; y < top + kCell && y < icons.height; y++) {
        for (int x = left; x < left + kCell; x++) {
            const uint8_t colour = icons.pixels[static_cast<size_t>(y * icons.width + x)];
            if (icons.colours[colour] >> 24) return false;
        }
    }
    return true;
}

void CheckThings(const fs::path& folder) {
    const fs::path file = folder / "things.rows", names = folder / "meswin", icons = folder / kMenus / "itemlst.img";
    if (!fs::exists(file) || !fs::exists(names) || !fs::exists(icons)) return;
    const DiscPicture items = ReadPng(icons / "itemicon.png"), weapons = ReadPng(icons / "wepicon.png");
    for (SourceText text(file); text.NextLine(); text.SkipLine()) {
        constexpr const char* kKinds[] = {"food",  "cure",   "missile", "aid",    "keep",
                                          "paper", "errand", "fitting", "weapon", "singular"};
        if (std::ranges::find(kKinds, text.Word()) == std::end(kKinds)) continue;
        const int thing = text.Whole(0);
        const std::string name = text.Word();
        if (name.starts_with("Unnamed")) continue;
        const int message = GetCommonItemDataSystemMsg(thing);
        NoteUse(Made::Message, MessageName(names, message), file,
                name + " has no name: [" + std::to_string(message) + "] in meswin/systeme.bin.mes", text.Line());
        const ComItemInfo& info = *GetCommonItemInfo(thing);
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
    const SourceModel world = ReadModel(map);
    for (SourceText text(file); text.NextLine(); text.SkipLine()) {
        if (text.Word() != "mark") continue;
        const std::string quoted = text.Word(), name = quoted.substr(1, quoted.size() - 2);
        if (std::ranges::find(world.nodes, name, &SourceNode::name) == world.nodes.end())
            Note(file, text.Line(), "the world's model has no object " + name + ": " + map.string());
    }
}

}  // namespace

void CheckRows(const fs::path& folder) {
    CheckThings(folder);
    CheckMarks(folder);
}

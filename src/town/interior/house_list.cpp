// For development: a list of houses to enter, in place of a town. The file "gedit/interior/interior.cfg" names them.

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/debug_font.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "platform/clock.h"
#include "town/interior/interior.h"
#include "town/town_local.h"
#include "town/town_services.h"

namespace {

struct HouseList {
    static constexpr int kHouses = 63, kNameSize = 64, kLines = 14;

    char name[kHouses][kNameSize] = {};
    int count = 0;
    int cursor = 0;
};

}  // namespace

static constinit HouseList houses;
static constinit CDebugFont list{
    .x = 16, .y = 16, .width = 400, .height = 256, .textureName = "font_buff", .alpha = 0x40};

static bool IsOfName(char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '/' || c == '_'; }

// Cuts the text into runs of the characters IsOfName accepts, whatever stands between them:
// "ab.cfg" gives "ab" and "cfg". If the file can't be read, the list is empty.
void LoadHouseList() {
    houses.count = 0;
    int size = 0;
    if (!LoadFile2("gedit/interior/interior.cfg", read_buffer, &size)) return;
    std::string_view text = AsText(read_buffer.first(static_cast<size_t>(size)));
    while (!text.empty() && houses.count < HouseList::kHouses) {
        const auto end = static_cast<size_t>(std::ranges::find_if_not(text, IsOfName) - text.begin());
        // Empty runs, as between two line ends, and single letters are no names. At most 63
        // characters are taken, so that one of the zeros filled in still ends the string; copy
        // writes none.
        if (end >= 2 && end < HouseList::kNameSize) {
            char(&name)[HouseList::kNameSize] = houses.name[houses.count++];
            std::ranges::fill(name, 0);
            text.copy(name, end);
        }
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    houses.cursor = std::clamp(houses.cursor, 0, std::max(houses.count - 1, 0));
}

static void PrintList() {
    // Keeps the cursor in the middle where it can: of 30 houses, cursor 10 shows the list from 3,
    // cursor 28 from 16. The inner max keeps the bounds in order for fewer than 14 houses.
    const int first =
        std::clamp(houses.cursor - HouseList::kLines / 2, 0, std::max(houses.count - HouseList::kLines, 0));
    for (int i = first; i < std::min(first + HouseList::kLines, houses.count); i++) {
        list.Print("%s%s\n", i == houses.cursor ? "->" : "  ", houses.name[i]);
    }
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kFont);
    list.Draw();
}

// Returns 1 only for Select and Start together. Entering a house returns 0 too; that change shows
// in TownMode.GameMode, which EditInInit sets.
int HouseListMode() {
    GamePad.SetAutoRepeat(kPadUp | kPadDown, 20, 5);
    if (GamePad.On(kPadSelect) && GamePad.On(kPadStart)) return 1;
    const int move = GamePad.Down(kPadDown) - GamePad.Down(kPadUp);
    houses.cursor = std::clamp(houses.cursor + move, 0, std::max(houses.count - 1, 0));
    PrintList();
    if (houses.count == 0 || !GamePad.Down(kPadCircle)) return 0;

    char path[HouseList::kNameSize];
    std::copy_n(houses.name[houses.cursor], HouseList::kNameSize, path);
    // The town's folder, in which its houses and people lie.
    const std::string_view folder = std::string_view(path).substr(0, std::string_view(path).find("in/"));
    // The path "a/in/b" gives "a/". Without "in/" the whole path is taken, since npos cuts nothing
    // off.
    std::snprintf(TownWorld.EditDataDir, sizeof TownWorld.EditDataDir, "%.*s", static_cast<int>(folder.size()), path);
    TownWorld.EdNPCBuffer.Clear();
    // EditInInit expects the files in memory, so the frame waits here until the background reads
    // are through.
    EdMapJump(path);
    while (ReadBGSync()) WaitVBlank();
    GamePad.AutoRepeatOff();
    EditInInit(TownMode.NowTime, path);
    return 0;
}

// Every thing has a shape of its own on the disc. build/pictures/things_0.png to things_4.png show them.

#include <gtest/gtest.h>

#include <string>

#include "party/item_tables.h"
#include "support/garden.h"
#include "support/pictures.h"

namespace {

constexpr int kBlock = 1;

// The model alone on a plain ground, as large as in a hand near the eye.
CFrame* LoadThing(const std::string& path) {
    // Returns null if either file is missing. VisualData is emptied on each call, so a model must
    // be used before the next one is loaded.
    int size = 0;
    VisualData.Clear();
    if (!LoadFile2((path + ".img").c_str(), read_buffer, &size, kFileOptional)) return nullptr;
    TexManager.DeleteTextureBlock(kBlock);
    TexManager.CleanUpBuffer();
    const LOADTEXTURE_INFO2 list[] = {{ConstBytes(read_buffer.first(static_cast<size_t>(size))), kBlock}};
    // The textures have to be in their block before the next load, because the .mds file goes into
    // the same read_buffer.
    TexManager.LoadTextureBlock(kBlock, list);
    if (!LoadFile2((path + ".mds").c_str(), read_buffer, &size, kFileOptional)) return nullptr;
    return LoadMDSFile(read_buffer.first(static_cast<size_t>(size)), VisualData);
}

TEST(ItemModels, AllThingsAreOnTheDisc) {
    static constexpr int kCell = 64, kColumns = 10, kRows = 7;
    TakePictures();
    Garden garden;
    MGSetBGColor(60, 66, 80, 128);
    garden.Look({0, 3, 17, 1}, {0, 0, 0, 1});
    std::vector<uint32_t> sheet(kCell * kColumns * kCell * kRows);
    int count = 0;
    // Runs after count has gone up, hence the - 1: with 70 cells to a sheet, count 70 still
    // belongs to sheet 0 and 71 to sheet 1. The sheet is blanked for the next things.
    const auto save = [&] {
        SavePicture("things_" + std::to_string((count - 1) / (kColumns * kRows)), sheet, kCell * kColumns);
        std::ranges::fill(sheet, 0);
    };
    for (int item = kFirstAttachment; item < kWeaponEnd; item++) {
        const bool isWeapon = item >= kFirstWeapon;
        // The numbers have gaps. A weapon counts only with both a model name and a message, any
        // other item with a model name.
        if (isWeapon ? GetWeaponModelName(item).empty() || GetCommonItemDataMsg(item) == 0 : !GetItemModelName(item))
            continue;
        const std::string path = GetItemModelPath(item);
        CFrame* thing = LoadThing(path);
        ASSERT_NE(thing, nullptr) << path;
        thing->SetRotation(isWeapon ? -1.2f : 0.25f, 0.5f, 0);
        for (int field = 0; field < 2; field++) {
            MGBeginFrame();
            TexManager.ReloadTexture(GetVif1Packet(), kBlock);
            MGDraw(thing);
            MGEndFrame();
        }
        const auto shown = ShownPicture();
        const int place = count % (kColumns * kRows), scale = 4;
        for (int y = 0; y < kCell; y++) {
            for (int x = 0; x < kCell; x++) {
                // Takes every fourth pixel of a square of 256 around the middle of the picture,
                // from 128 before it to 124 after it.
                const int fromX = kFieldWidth / 2 + (x - kCell / 2) * scale,
                          fromY = kPictureHeight / 2 + (y - kCell / 2) * scale;
                // Place 13, for example, is column 3 of row 1, so its cell starts at x 192 and y
                // 64 of the sheet.
                const size_t to = static_cast<size_t>((place / kColumns * kCell + y) * kCell * kColumns +
                                                      place % kColumns * kCell + x);
                sheet[to] = shown[static_cast<size_t>(fromY * kFieldWidth + fromX)];
            }
        }
        if (++count % (kColumns * kRows) == 0) save();
    }
    save();
}

}  // namespace

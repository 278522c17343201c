// For makers: draws what towns are built of, as their boards show it. `tools/draw_boards.sh` puts the pictures there.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "support/pictures.h"
#include "support/town_ground.h"

namespace {

constexpr int kSize = 84;  // of a picture on the board
constexpr int kShown = 4;  // times as large in the game's picture

struct Look {
    Vector eye, at;
};

// From the front and above, as near as the whole part still shows.
Look LookAt(const CMapParts& part) {
    const CBoxVu0& box = part.box;
    const Vector middle{(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, (box.min.z + box.max.z) / 2, 1};
    const float x = box.max.x - box.min.x, y = box.max.y - box.min.y, z = box.max.z - box.min.z;
    const float distance = 2.05f * std::max(std::sqrt(x * x + z * z) * 0.98f, y * 1.1f + 0.3f * z);
    return {{middle.x + distance * 0.44f, middle.y + distance * 0.42f, middle.z + distance * 0.79f, 1}, middle};
}

std::vector<uint32_t> DrawPart(TownGround& town, CFrameVu1* frame, const Look& look, float background) {
    MGSetBGColor(background, background, background, 128);
    for (int field = 0; field < kFieldsUntilStill; field++) {
        MGBeginFrame();
        MGSetRenderInfo(800, 5, 131070);
        town.Look(look.eye, look.at);
        EdSetLightParam(3.5f, 0, *TownWorld.EditMapInfo, TownWorld.SkyBackFrame);
        MGSetBGColor(background, background, background, 128);
        for (const int block : {1, 2}) TexManager.ReloadTexture(GetVif1Packet(), block);
        MGDraw(frame);
        MGEndFrame();
    }
    const auto shown = ShownPicture();
    return {shown.begin(), shown.end()};
}

int Channel(uint32_t pixel, int channel) { return static_cast<int>(pixel >> 8 * channel & 0xFF); }

// What shows on black as it does on white is there; what changes is empty.
std::vector<uint32_t> CutOut(std::span<const uint32_t> black, std::span<const uint32_t> white) {
    constexpr int kLeft = (640 - kSize * kShown) / 2, kTop = (448 - kSize * kShown) / 2;
    std::vector<uint32_t> picture(kSize * kSize);
    for (int y = 0; y < kSize; y++) {
        for (int x = 0; x < kSize; x++) {
            int colour[3] = {}, alpha = 0;
            for (int i = 0; i < kShown * kShown; i++) {
                const size_t at =
                    static_cast<size_t>((kTop + y * kShown + i / kShown) * 640 + kLeft + x * kShown + i % kShown);
                alpha += std::clamp(255 - (Channel(white[at], 1) - Channel(black[at], 1)), 0, 255);
                for (int c = 0; c < 3; c++) colour[c] += Channel(black[at], c);
            }
            uint32_t pixel = static_cast<uint32_t>(alpha / (kShown * kShown)) << 24;
            for (int c = 0; c < 3 && alpha > 0; c++) {
                pixel |= static_cast<uint32_t>(std::min(colour[c] * 255 / alpha, 255)) << 8 * c;
            }
            picture[static_cast<size_t>(y * kSize + x)] = pixel;
        }
    }
    return picture;
}

}  // namespace

// A picture file has no opacity: that is a picture of its own.
static void SaveCutOut(const std::string& name, std::vector<uint32_t> picture) {
    SavePicture(name, picture, kSize);
    for (uint32_t& pixel : picture) pixel = 0xFF000000 | (pixel >> 24) * 0x010101;
    SavePicture(name + "_mask", picture, kSize);
}

TEST(Boards, DISABLED_PicturesOfPieces) {
    for (int number = 1; number < kStoryTowns; number++) {
        TownGround town(number);
        for (int kind = 0; kind < TOWN_WORLD::kObjParts; kind++) {
            const CMapParts& part = TownWorld.ObjParts[kind];
            if (!part.frames[0]) continue;
            if (CFrame* glow = part.frames[0]->SearchFrame("shine__CAPPFZ")) glow->attr.drawState = kFrameNoChildren;
            const Look look = LookAt(part);
            const auto black = DrawPart(town, part.frames[0], look, 0),
                       white = DrawPart(town, part.frames[0], look, 255);
            SaveCutOut("piece_" + std::to_string(number) + "_" + std::to_string(kind), CutOut(black, white));
        }
    }
}

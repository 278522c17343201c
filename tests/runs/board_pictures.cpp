// For makers: draws what towns are built of, and who lives there, as their boards show it. `tools/draw_boards.sh` puts
// the pictures there.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "actors/npc.h"
#include "party/day_time.h"
#include "party/town_tables.h"
#include "support/hero.h"
#include "support/pictures.h"
#include "support/town_ground.h"

namespace {

// Channel 0 is the lowest byte: of 0x80402010, channel 1 is 0x20.
int Channel(uint32_t pixel, int channel) { return static_cast<int>(pixel >> 8 * channel & 0xFF); }

// Draws the same thing kFieldsUntilStill times before the picture is taken, and returns a copy, so
// that the one on black is still there once white has been drawn.
std::vector<uint32_t> DrawOn(float background, const std::function<void()>& draw) {
    for (int field = 0; field < kFieldsUntilStill; field++) {
        MGSetBGColor(background, background, background, 128);
        MGBeginFrame();
        draw();
        MGEndFrame();
    }
    const auto shown = ShownPicture();
    return {shown.begin(), shown.end()};
}

// What shows on black as it does on white is there; what changes is empty. A picture file has no opacity: that is a
// picture of its own. The middle of the game's picture becomes smaller by a whole factor.
void SaveCutOut(const std::string& name, int size, int factor, const std::function<void()>& draw) {
    const auto black = DrawOn(0, draw), white = DrawOn(255, draw);
    // The square in the middle is size * factor wide, 336 for 84 and 4. It must fit into
    // kFieldWidth and twice kFieldHeight: a negative left or top would read the wrong pixels.
    const int left = (kFieldWidth - size * factor) / 2, top = (2 * kFieldHeight - size * factor) / 2;
    std::vector<uint32_t> picture(static_cast<size_t>(size * size)), mask(picture.size());
    for (int i = 0; i < size * size; i++) {
        int colour[3] = {}, opacity = 0;
        for (int part = 0; part < factor * factor; part++) {
            // i counts the small picture's pixels, part those of the block behind each. With size
            // 84 and factor 4, i = 85 and part = 6 give x = left + 4 + 2 and y = top + 4 + 1.
            const int x = left + i % size * factor + part % factor, y = top + i / size * factor + part / factor;
            const size_t at = static_cast<size_t>(y * kFieldWidth + x);
            // The background shows through by what the drawing leaves uncovered. Green of 60 on
            // black and 187 on white differs by 127, so opacity is 128; equal values give 255.
            opacity += std::clamp(255 - (Channel(white[at], 1) - Channel(black[at], 1)), 0, 255);
            for (int c = 0; c < 3; c++) colour[c] += Channel(black[at], c);
        }
        const auto at = static_cast<size_t>(i);
        picture[at] = 0xFF000000;
        for (int c = 0; c < 3 && opacity > 0; c++) {
            // Colour on black is already dimmed by opacity, and dividing brings it back: 60 at 128
            // becomes 119. An empty block doesn't get here, which spares a division by zero, and
            // the limit keeps one channel from running into the next.
            picture[at] |= static_cast<uint32_t>(std::min(colour[c] * 255 / opacity, 255)) << 8 * c;
        }
        // The mean opacity of the block, as grey: 8 covered pixels of 16 give 127.
        mask[at] = 0xFF000000 | static_cast<uint32_t>(opacity / (factor * factor)) * 0x010101;
    }
    SavePicture(name, picture, size);
    SavePicture(name + "_mask", mask, size);
}

std::string NameOf(const char* what, int town, int number) {
    return std::string(what) + "_" + std::to_string(town) + "_" + std::to_string(number);
}

}  // namespace

TEST(Boards, DISABLED_PicturesOfPieces) {
    for (int number = 1; number < kStoryTowns; number++) {
        TownGround town(number);
        for (int kind = 0; kind < TOWN_WORLD::kObjParts; kind++) {
            const CMapParts& part = TownWorld.ObjParts[kind];
            if (!part.frames[0]) continue;
            // Neither light on the ground nor water that waits below it.
            for (const char* name : {"shine__CAPPFZ", "spring"}) {
                if (CFrame* frame = part.frames[0]->SearchFrame(name)) frame->attr.drawState = kFrameNoChildren;
            }
            // From the front and above, as near as the whole part still shows.
            const Vector &low = part.box.min, &high = part.box.max;
            const float x = high.x - low.x, y = high.y - low.y, z = high.z - low.z;
            // The piece is seen at an angle, so the diagonal of its ground counts, or height with
            // some depth if that needs more. A box of 100 by 50 by 100 gives 138.6 against 85, and
            // a distance of about 284.
            const float distance = 2.05f * std::max(std::sqrt(x * x + z * z) * 0.98f, y * 1.1f + 0.3f * z);
            const Vector at{(low.x + high.x) / 2, (low.y + high.y) / 2, (low.z + high.z) / 2, 1};
            // The three factors make a direction of length nearly 1, so the eye stands at just
            // about that distance.
            const Vector eye{at.x + distance * 0.44f, at.y + distance * 0.42f, at.z + distance * 0.79f, 1};
            SaveCutOut(NameOf("piece", number, kind), 84, 4, [&] {
                Vector background;
                // DrawOn has chosen black or white. It is kept over the calls for view and light
                // and then set again, since the cut-out rests on it.
                MGGetBGColor(background);
                MGSetRenderInfo(800, 5, 131070);
                town.Look(eye, at);
                EdSetLightParam(3.5f, 0, *TownWorld.EditMapInfo, TownWorld.SkyBackFrame);
                MGSetBGColor(background);
                MGSetFogParm(10000, 50000, 0, 0, 0, 255, 255);  // large pieces are looked at from farther away
                for (const int block : {1, 2}) TexManager.ReloadTexture(GetVif1Packet(), block);
                MGDraw(part.frames[0]);
            });
        }
    }
}

TEST(Boards, DISABLED_PicturesOfPeople) {
    for (int town = 1; town < kStoryTowns; town++) {
        for (int number = 0; *GetEditCharaData(town, number).name; number++) {
            const std::string file = std::string("gedit/") + NameOfTown(town).text + "/chara/" +
                                     GetEditCharaData(town, number).name + ".chr";
            Garden garden;
            if (!SearchFile(file.c_str())) continue;
            CNPCharacter person;
            Hero figure(person, file.c_str());
            person.active = person.shown = 1;
            person.fadeSpeed = 128;
            person.SetRotation(0, 0.35f, 0);
            // The steps come before the drawing, and the lambda below takes none, so that black
            // and white find the same pose.
            for (int frame = 0; frame < 20; frame++) person.Step();
            // This height serves a model without a head frame. Eye and target follow it, so that
            // faces lie at the same place in each picture: for 20, they are at 21.5 and 21.2.
            Vector top{0, 20, 0, 1};
            if (CFrame* head = person.model->SearchFrame("head")) head->GetWorldPosition(top, {0, 0, 0, 1});
            garden.Look({0, top.y + 1.5f, 24, 1}, {0, top.y + 1.2f, 0, 1});
            SaveCutOut(NameOf("person", town, number), 36, 9, [&] { figure.Draw(); });
        }
    }
}

// What is there only at some hours.
static void SetTimedFrames(float time) {
    // Works on the map that stands now, so the town has to be built first.
    const EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    for (int i = 0; i < map.objtimer_num; i++) {
        const EDIT_OBJECT_TIMER& timer = map.obj_timer[i];
        const int state = EdCheckTime(time, timer.time_on, timer.time_off) ? kFrameOn : kFrameNoChildren;
        if (timer.parts) timer.parts->FrameObjectOnOff(timer.name, state);
    }
}

// The five towns at dusk, without and with light in their windows: for the end of the story.
TEST(Boards, DISABLED_PicturesOfTownsAtDusk) {
    static constexpr struct {
        Vector eye, at;
    } kViews[kStoryTowns] = {
        {{-100, 250, 1420, 1}, {600, 20, 560, 1}}, {{1390, 290, 1560, 1}, {800, 60, 840, 1}},
        {{900, 230, 1960, 1}, {800, 96, 1500, 1}}, {{500, 180, 760, 1}, {650, 30, 200, 1}},
        {{330, 150, 560, 1}, {190, 24, 90, 1}},
    };
    for (int town = 0; town < kStoryTowns; town++) {
        TownGround ground(town);
        BuildWholeTown();
        const auto& [eye, at] = kViews[town];
        for (const auto& [name, hour] : {std::pair{"dark", 12.0f}, {"lit", 20.0f}}) {
            // Both pictures are drawn for hour 20. Only the timed frames are set for 12 or for 20,
            // and these make the difference.
            const float time = ConvertTime(20);
            SetTimedFrames(ConvertTime(hour));
            for (int field = 0; field < kFieldsUntilStill; field++) {
                MGBeginFrame();
                ground.Look(eye, at);
                ground.Draw(time);
                MGEndFrame();
            }
            SavePicture("dusk_" + std::to_string(town) + "_" + name, ShownPicture());
        }
    }
}

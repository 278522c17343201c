// The people of the towns, as the disc has them.

#include <gtest/gtest.h>

#include <filesystem>

#include "actors/npc.h"
#include "core/archive.h"
#include "party/town_tables.h"
#include "script/message_window.h"
#include "support/hero.h"
#include "support/picture_strip.h"
#include "town/people/villagers.h"

namespace {

// Base names of the .chr files in Brellin's chara folder.
constexpr const char* kBrellin[] = {"p10a", "p47a", "c04cat", "p01a", "p07a", "p04a", "p06a", "p12a", "p13a", "p08a"};

}  // namespace

// For people: build/pictures/people_*.png.
TEST(People, StandAndWalkInTheirOwnClothes) {
    // The flag serves as the motion's number too: 0 stands, 1 walks.
    for (const int walks : {0, 1}) {
        PictureStrip strip(256, 440, 5);
        for (const char* name : kBrellin) {
            SCOPED_TRACE(name);
            // A new garden and a new person for each picture, so nothing carries over from the one
            // before.
            Garden garden;
            CNPCharacter person;
            Hero figure(person, (std::string("gedit/e01/chara/") + name + ".chr").c_str());
            ASSERT_TRUE(person.model && person.shadowModel);
            ASSERT_TRUE(person.GetMotionInfo(walks));
            person.active = person.shown = 1;
            person.fadeSpeed = 128;
            person.motionNo = walks;
            person.SetRotation(0, walks ? 1.2f : 0.35f, 0);
            garden.Look({0, 17, 52, 1}, {0, 12, 0, 1});
            for (int frame = 0; frame < 24; frame++) {
                person.Step();
                person.ShadowStep();
                // All 24 frames move the figure and its shadow, but just the last four, 20 to 23,
                // are drawn.
                if (frame < 20) continue;  // a picture is woven from three fields
                MGBeginFrame();
                garden.DrawGround();
                garden.BeginShadows();
                person.DrawShadow();
                garden.EndShadows();
                figure.Draw();
                MGEndFrame();
            }
            strip.Add();
        }
        strip.Save(walks ? "people_walk" : "people");
    }
}

// Numbers whose people the story doesn't need have no file, and stay away.
TEST(People, WhoeverIsOnTheDiscHasANameAndSomethingToSay) {
    // Offsets within a person's block of a hundred talk texts. Person 3 needs 400, 401, 402, 405,
    // 410 and 415; his name in town 2 is text 1203 of the other file.
    static constexpr int kTowns = 5, kPeople = 16, kTexts[] = {100, 101, 102, 105, 110, 115};
    Garden garden;  // brings the disc
    // Static, as a quarter of a megabyte is much for a stack. The first buffer holds the names for
    // the whole test, while the second is filled again for each town.
    alignas(64) static std::byte texts[2][0x20000];
    ClsMes names, talks;
    int size = 0;
    ASSERT_TRUE(LoadFile2("gedit/system/editsys_1.mes", texts[0], &size));
    names.SetBuff(std::span(texts[0]).first(static_cast<size_t>(size)));
    int people = 0;
    for (int town = 0; town < kTowns; town++) {
        const std::string folder = "gedit/e0" + std::to_string(town + 1);
        ASSERT_TRUE(LoadFile2((folder + "/fconv.bin").c_str(), texts[1], &size)) << folder;
        talks.SetBuff(std::span(texts[1]).first(static_cast<size_t>(size)));
        for (int person = 0; person < kPeople; person++) {
            const std::string name = GetEditCharaData(town, person).name;
            if (!SearchFile((folder + "/chara/" + name + ".chr").c_str())) continue;
            SCOPED_TRACE(folder + ' ' + name);
            people++;
            EXPECT_TRUE(names.GetTextLineDataTop(1000 + 100 * town + person));
            for (const int text : kTexts) EXPECT_TRUE(talks.GetTextLineDataTop(100 * person + text)) << text;
        }
    }
    // Files that aren't found are skipped, so without this the test would pass on a disc with
    // nobody on it.
    EXPECT_GT(people, kTowns);
}

// Ten of them, whoever they are, have room in a town.
TEST(People, FitTheMemoryThatIsPlannedForThem) {
    Garden garden;  // brings the disc
    CNPCharacter person;
    int people = 0;
    // The sources say who should exist, and the disc must have a pack for each:
    // e01/chara/p01a.person becomes gedit/e01/chara/p01a.chr.
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/demo/gedit")) {
        if (file.path().extension() != ".person") continue;
        const std::string name = file.path().stem();
        const std::string pack =
            "gedit/" + file.path().parent_path().parent_path().stem().string() + "/chara/" + name + ".chr";
        // Emptied before each person, so that Used() measures this one alone.
        VisualData.Clear();
        ASSERT_TRUE(EdLoadVillager(ReadPack(pack.c_str()), name.c_str(), person, VisualData)) << pack;
        EXPECT_LE(VisualData.Used(), kPersonUnits) << pack;
        people++;
    }
    // Guards against a search that finds no sources and therefore checks nothing.
    EXPECT_GT(people, 50);

    // Where there is less room, somebody stays away, and the game goes on.
    CNPCharacter guest;
    // One unit less than is planned for a person. The load must then report failure and leave the
    // guest without a model.
    CDataAlloc2 full(VisualData.Rest().first((kPersonUnits - 1) * kUnitSize));
    EXPECT_FALSE(EdLoadVillager(ReadPack("gedit/e01/chara/p01a.chr"), "p01a", guest, full));
    EXPECT_EQ(guest.model, nullptr);
}

// For people: build/pictures/hero_motions.png, a row for each. The last one is a fall.
TEST(People, TheHeroOpensDoorsClimbsAndFalls) {
    static constexpr int kPictures = 6;
    PictureStrip strip(200, 300, kPictures);
    for (const int motion : {3, 4, 10, 5, 6, 9}) {
        Garden garden;
        CMainChara chara;
        Hero hero(chara);
        const MOTION_INFO* const clip = chara.GetMotionInfo(motion);
        ASSERT_TRUE(clip) << motion;
        chara.SetRotation(0, 1.1f, 0);
        garden.Look({0, 15, 48, 1}, {0, 11, 0, 1});
        // The landing needs a fall before it, or the cloth would start at rest. Motion 8 plays
        // while he drops from 40 with growing speed: 39.9, 39.7, 39.4 and so on.
        if (motion == 9) {
            chara.motionNo = 8;
            float speed = 0;
            for (float height = 40; height > 0.5f; height -= speed += 0.1f) {
                chara.SetPosition(0, height, 0);
                chara.Step();
                chara.ClothStep(0);
            }
            // The loop's last step may have gone below this height, so he is put exactly there.
            chara.SetPosition(0, 0.5f, 0);
        }
        chara.motionNo = motion;
        chara.motionFlags = kMotionHold | kMotionRestart;
        // Frames between two pictures. The added 1 keeps it above zero and lets the six steps
        // cover the whole clip: 60 frames at speed 1 give 11, so 66 are run.
        const int step = static_cast<int>((clip->last - clip->first) / clip->speed) / kPictures + 1;
        for (int frame = 0; frame < kPictures * step; frame++) {
            chara.Step();
            chara.ClothStep(0);
            // With a step of 11, frames 7 to 10 are drawn and the picture is taken after the
            // tenth. A step shorter than four has all its frames drawn.
            if (frame % step < step - 4) continue;  // as above
            MGBeginFrame();
            garden.DrawGround();
            hero.Draw();
            MGEndFrame();
            if (frame % step == step - 1) strip.Add();
        }
    }
    strip.Save("hero_motions");
}

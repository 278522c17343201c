// The way of somebody who starts the game for the first time: title, book, Brellin, a house and out again, and the
// night. For people: build/pictures/new_game_*.png.

#include <gtest/gtest.h>

#include <cmath>

#include "build_paths.h"
#include "core/gamepad.h"
#include "game/mode_machine.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "support/pictures.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_debug.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

// Cross, again and again: through menus and pages. Start says that the name is written.
void PressCross() {
    const auto phase = VBlankCount() % 40;
    const int button = phase < 3 ? kPadCross : phase >= 20 && phase < 23 ? kPadStart : 0;
    SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
}

class Visitor {
public:
    // A frame of the town with the first controller, and with the second one for development.
    int Step(const PadInput& input = {}, int development = 0) {
        SetPadInput(0, input);
        SetPadInput(1, {.buttons = static_cast<uint16_t>(development)});
        GamePad.UpDate();
        MGBeginFrame();
        SetEnv(GetVif1Packet());
        const int result = EditLoop();
        MGEndFrame();
        return result;
    }
    void Frame(const PadInput& input = {}, int development = 0) { ASSERT_EQ(Step(input, development), 0); }
    void Wait(int frames) {
        while (frames-- > 0) Frame();
    }
    void Press(int buttons, int development = 0) {
        Frame({.buttons = static_cast<uint16_t>(buttons)}, development);
        Frame();
    }
    static PadInput CrossNowAndThen(int frame) {
        return {.buttons = static_cast<uint16_t>(frame % 20 < 2 ? kPadCross : 0)};
    }
    void GoOnUntil(int state) {
        for (int i = 0; i < 4000 && TownMode.GameMode != state; i++) Frame(CrossNowAndThen(i));
        ASSERT_EQ(TownMode.GameMode, state);
    }

    // The stick, as a player holds it who sees the town through the camera.
    static PadInput Toward(float x, float z) {
        const Vector& at = TownWorld.MainChara.GetPosition();
        const float turn = std::atan2(x - at.x, z - at.z) - TownWorld.MainCamera.GetAngleH();
        const auto axis = [](float value) { return static_cast<uint8_t>(128 + std::lround(127 * value)); };
        return {.lx = axis(std::sin(turn)), .ly = axis(std::cos(turn))};
    }
    void WalkTo(float x, float z, float near = 12) {
        const Vector& at = TownWorld.MainChara.GetPosition();
        for (int i = 0; i < 1500; i++) {
            if (std::hypot(x - at.x, z - at.z) < near) return;
            Frame(Toward(x, z));
        }
        FAIL() << "stuck at " << at.x << ", " << at.z << " on the way to " << x << ", " << z;
    }

    void Show(const std::string& name) {
        GsWatch(true);
        Wait(kFieldsUntilStill);
        SaveShown("new_game_" + name);
        GsWatch(false);
    }
};

}  // namespace

TEST(NewGame, LeadsThroughTheBookIntoBrellin) {
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    StartGame();
    mode = kModeTitle;
    AddFieldTask([] {
        if (mode != kModeTown) PressCross();
    });
    while (mode != kModeTown) RunMode();
    ASSERT_EQ(MapNo, 0);

    SaveData->SetGameFlag(1010, 1);  // the scene of the arrival has tests of its own
    Visitor visitor;
    EditInit();
    visitor.Wait(2);
    visitor.GoOnUntil(kTownWalking);
    visitor.Wait(50);  // until the picture is there
    visitor.Show("arrival");
    const CMainChara& hero = TownWorld.MainChara;
    EXPECT_NEAR(hero.GetPosition().y, 0, 5) << "he stands on the ground";

    // Whoever develops the game has the whole town at once.
    visitor.Press(kPadSelect);
    ASSERT_EQ(TownMode.GameMode, kTownBuilding);
    visitor.Press(0, kPadL1 | kPadTriangle);
    visitor.Wait(60);
    visitor.Show("building");
    visitor.Press(kPadSelect);
    ASSERT_EQ(TownMode.GameMode, kTownWalking);

    // The houses' stories would begin on the way; they have tests of their own.
    EdDebugEventEnable = 0;
    // Between a tree and the workshop, along the gardens, and round the lodging to its door.
    visitor.WalkTo(50, 540);
    visitor.WalkTo(50, 350);
    visitor.WalkTo(450, 350);
    visitor.Show("street");
    visitor.WalkTo(1050, 350);
    ED_EVENT_PARAM door;
    ASSERT_TRUE(EdSearchEvent(&door, "i01h00", 0, TownMode.NowTime));
    visitor.WalkTo(door.pos.x - 100 * std::sin(door.rot.y), door.pos.z - 100 * std::cos(door.rot.y));
    visitor.WalkTo(door.pos.x, door.pos.z, 9);
    visitor.Show("door");
    visitor.Press(kPadCross);
    EXPECT_EQ(TownMode.GameMode, kTownDoor);
    for (int i = 0; i < 400 && TownMode.GameMode != kTownInterior; i++) visitor.Frame();
    ASSERT_EQ(TownMode.GameMode, kTownInterior);
    visitor.Wait(80);
    visitor.Show("inside");

    // He turns round, and leaves.
    TownWorld.MainChara.SetRotation(0, AngleLimit(hero.GetRotation().y + kPi), 0);
    for (int i = 0; i < 400 && TownMode.GameMode == kTownInterior; i++) {
        visitor.Frame({.buttons = static_cast<uint16_t>(i % 20 == 0 ? kPadCross : 0)});
    }
    ASSERT_EQ(TownMode.GameMode, kTownWalking);
    EXPECT_LT(DistVector(hero.GetPosition(), door.pos), 12) << "before the door";
    visitor.Wait(80);
    visitor.Show("outside");

    while (EdGetTime(TownMode.NowTime) != kPeriodNight) visitor.Press(0, kPadUp);
    visitor.Wait(30);
    visitor.GoOnUntil(kTownWalking);
    visitor.Show("night");
}

TEST(NewGame, TheHoleByTheWellLeadsDown) {
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    StartGame();
    for (const int scene : {1010, 1011}) SaveData->SetGameFlag(scene, 1);  // the arrival and the hole have been seen
    ArriveAt(0, kMapOpening);
    EditInit();
    Visitor visitor;
    visitor.Wait(2);
    visitor.GoOnUntil(kTownWalking);
    TownWorld.MainChara.SetPosition(730, 0, -240);  // from behind: all of its edge will do
    int result = 0;
    for (int i = 0; i < 900 && result == 0; i++) {
        const bool walks = TownMode.GameMode == kTownWalking;
        result = visitor.Step(walks ? visitor.Toward(700, -150) : visitor.CrossNowAndThen(i));
    }
    EXPECT_EQ(result, 1);
    EXPECT_EQ(NextMapNo, kMapDungeon);
}

TEST(NewGame, PeopleInTownHaveNamesAndTalk) {
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    StartGame();
    SaveData->SetGameFlag(1010, 1);  // the arrival has been seen
    ArriveAt(0, kMapNone);           // from the development menu: the town stands
    EditInit();
    Visitor visitor;
    visitor.Wait(2);
    visitor.GoOnUntil(kTownWalking);

    // Their houses' stories have been told, so everybody is there whose hour it is.
    for (int kind = 0; kind < kPartKinds; kind++) EditPartsInfo.SetCompEvent(kind, 1);
    EdInitVillagerOnOff(*TownWorld.pEditGround);

    CMainChara& hero = TownWorld.MainChara;
    int talks = 0;
    for (CNPCharacter& villager : EdVillager) {
        if (!villager.appears || talks == 2) continue;
        for (int i = 0; i < 60; i++) {  // somebody who walks has to be followed
            GsWatch(i >= 60 - kFieldsUntilStill);
            const Vector& at = villager.GetPosition();
            const float heading = villager.GetRotation().y;
            hero.SetPosition(at.x + 11 * std::sin(heading), at.y, at.z + 11 * std::cos(heading));
            hero.SetRotation(0, AngleLimit(heading + kPi), 0);
            visitor.Frame();
        }
        EXPECT_TRUE(villager.talkTarget) << villager.name;
        SaveShown("new_game_person_" + std::to_string(talks));
        GsWatch(false);
        visitor.Press(kPadCross);
        visitor.Wait(70);
        EXPECT_NE(TownMode.GameMode, kTownWalking) << villager.name;
        visitor.Show("talk_" + std::to_string(talks));
        visitor.GoOnUntil(kTownWalking);
        talks++;
    }
    EXPECT_EQ(talks, 2);
}

/*
 * Walks the hero through houses of Brellin frame by frame and checks where he can go, how he
 * leaves, and what a scene or damaged data does to the room. House loads a room and steps it with
 * a given pad input. Reading the files and entering are separate steps, which lets a test change
 * the loaded bytes in between. Scenes come from a test disc that is put in place after the house
 * has been read.
 */
#include "town/interior/interior.h"

#include <gtest/gtest.h>

#include <random>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "platform/clock.h"
#include "support/event_place.h"
#include "support/pictures.h"
#include "support/test_disc.h"
#include "support/town_ground.h"
#include "town/interior/interior_local.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_mode.h"
#include "town/town_services.h"

namespace {

// The hero comes in through the door of a house of Brellin, at noon.
class House {
public:
    // The hero is loaded and pad and mode are reset before the room is read and entered. The name
    // is both folder and file: i01h00 becomes gedit/e01/in/i01h00/i01h00.
    explicit House(const char* name) {
        EdLoadMainChara("chara/c01d.chr", "info.cfg", nullptr);
        path = "gedit/e01/in/" + std::string(name) + "/" + name;
        GamePad.Init();
        TownMode = {};
        TownMode.EdInteriorDoorSound = 0;
        Read();
        Enter();
    }

    // Can be called again for the same house: the room's textures and the people's buffer are
    // emptied first, so repeated reads don't pile up. It returns only when the reading in the
    // background is done.
    void Read() {
        TexManager.DeleteTextureBlock(TownBlock::kRoom);
        TownWorld.EdNPCBuffer.Clear();
        EdMapJump(path.data());
        while (ReadBGSync()) WaitVBlank();
    }
    void Enter() const { EditInInit(1, path.c_str()); }

    // Plays one frame and tells whether the hero stays inside. The input holds for this frame
    // only; a call without one lets go of all buttons.
    int Step(const PadInput& input = {}) {
        SetPadInput(0, input);
        GamePad.UpDate();
        MGBeginFrame();
        const int result = EditInLoop();
        MGEndFrame();
        return result;
    }

    // As a member it is there before the constructor's body runs, which loads the hero and the
    // room into it.
    TownGround town;
    std::string path;
};

}  // namespace

// For people: build/pictures/house_*.png.
TEST(Houses, HaveRoomsWithThingsInTheWay) {
    TakePictures();
    for (const char* name : {"i01h00", "i01h01"}) {
        SCOPED_TRACE(name);
        House house(name);
        ASSERT_EQ(Interior.house.partsCount, 1);
        // A reference, so it follows the hero as he walks, while door keeps the x he came in at.
        const Vector& hero = TownWorld.MainChara.GetPosition();
        const float door = hero.x;
        for (int frame = 0; frame < 70; frame++) ASSERT_EQ(house.Step(), kStaysInside);
        SaveShown(std::string("house_") + name + "_door");

        // The stick is held fully to the right. He must get well away from the door, but something
        // has to stop him before 70.
        for (int frame = 0; frame < 80; frame++) ASSERT_EQ(house.Step({.lx = 255}), kStaysInside);
        EXPECT_GT(hero.x, door + 30);
        EXPECT_LT(hero.x, 70);
        EXPECT_NEAR(hero.y, 0, 1.5f);
        SaveShown(std::string("house_") + name);
    }
}

TEST(Houses, AreLeftByWhoFacesTheDoor) {
    House house("i01h01");
    CMainChara& hero = TownWorld.MainChara;
    house.Step();
    house.Step({.buttons = kPadCross});
    EXPECT_EQ(Interior.mode, kInWalking) << "he has just come in, and looks into the room";
    // A frame without buttons, so that cross is pressed anew below instead of being held.
    house.Step();
    hero.SetRotation(0, -kPi / 2, 0);
    house.Step({.buttons = kPadCross});
    ASSERT_EQ(Interior.mode, kInDoor);
    // The 1 stands for the call that leaves, which ends the loop uncounted: 141 frames inside and
    // that one make 142. The limit of 200 keeps a door that never opens from hanging the test.
    int frames = 1;
    while (frames < 200 && house.Step() == kStaysInside) frames++;
    EXPECT_EQ(frames, 142);
}

// The menu that a game was started from is where it is saved: nobody may be led past it. No scene is left for it, whose
// gift comes at its end.
TEST(Houses, AreLeftForTheMenuThatSaves) {
    constexpr PadInput kToMenu{.buttons = kPadSelect | kPadStart};
    DebugMode = 1;
    House house("i01h01");
    Journey.nextMap = kMapNone;
    // The scene waits far longer than the 200 frames below, so it can't end by itself while the
    // buttons are held.
    const TestDisc disc({{"gedit/e01/in/i01h01/event.stb", CompileEvent("entry 20 { wait 1000 }")}});
    house.Step();
    RunEvent(20);
    house.Step();
    for (int frame = 0; frame < 200; frame++) ASSERT_EQ(house.Step(kToMenu), kStaysInside);
    ASSERT_EQ(Interior.mode, kInEvent);
    house.Step({.buttons = kPadCross});  // skips it
    while (Interior.mode == kInEvent) ASSERT_EQ(house.Step(), kStaysInside);
    int frames = 0;
    while (frames < 200 && house.Step(kToMenu) != kLeavesTown) frames++;
    EXPECT_LT(frames, 200);
    // Leaving must not have chosen another map on the way.
    EXPECT_EQ(Journey.nextMap, kMapNone);
}

// What a scene could leave changed.
struct RoomLook {
    // Takes a snapshot when it is constructed. A villager who isn't drawn counts as null, so
    // hiding someone shows up as a difference just as swapping the model does.
    RoomLook() {
        MGGetPLight(directions, colours);
        MGGetAmbient(ambient);
        MGGetBGColor(background);
        for (int i = 0; i < kVillagerSlots; i++) people[i] = EdVillager[i].CheckDraw() ? EdVillager[i].model : nullptr;
    }
    bool operator==(const RoomLook&) const = default;

    Matrix directions, colours;
    Vector ambient, background;
    // The camera is kept by address and its place by value: one tells of a switch to another
    // camera, the other of a camera that was moved.
    const CCamera* camera = Interior.NowCamera;
    Vector eye = Interior.NowCamera->pos;
    const CFrameVu1* people[kVillagerSlots];
};

// For people: build/pictures/room_*.png.
TEST(Houses, AreAfterASceneAsTheyWere) {
    // Changes each thing that RoomLook records and puts none of it back: camera, lights,
    // background, a guest in a free slot and another in the keeper's, who is then hidden.
    static constexpr char kScene[] = R"(
        entry 20 {
            SET_CAMERA(0, 60, 60, 0, 10, 0, 1)
            LOAD_OUT_VILLAGER(5, -1, "p12a", 10, 0, 10, 0)
            LOAD_OUT_VILLAGER(0, -1, "p12a")  # there stands Ilse
            SET_AMBIENT(30, 30, 60)
            SET_LIGHT_COLOR(0, 0, 0, 0)
            wait 10
            DRAW_BACK(0, 250, 0, 0)
            NPC_DRAW(0, 0)
            wait 2
        })";
    static constexpr char kGuest[] = "gedit/e01/chara/p12a.chr";
    TakePictures();
    House house("i01h01");
    TownWorld.MainChara.SetPosition(0, 0, 10);
    // The camera and the hero need to come to rest first, or the snapshot would differ from later
    // ones without any scene.
    for (int frame = 0; frame < 80; frame++) house.Step();
    SaveShown("room_before");
    const RoomLook before;
    ASSERT_TRUE(before.people[0]) << "the keeper";

    int size = 0;
    LoadFile(kGuest, read_buffer, &size);
    // Copied out, because the read buffer is shared and later loads may overwrite it.
    const std::vector<std::byte> guest(read_buffer.begin(), read_buffer.begin() + size);
    const TestDisc disc({{"gedit/e01/in/i01h01/event.stb", CompileEvent(kScene)}, {kGuest, guest}});
    for (int round = 0; round < 12; round++) {  // there is room for guests each time
        RunEvent(20);
        house.Step();
        ASSERT_EQ(Interior.mode, kInEvent);
        EXPECT_EQ(Interior.NowCamera->pos.y, 60) << "its first word was for the camera";
        // Still within the scene's first wait of 10, so the guest has to be visible now. The 20
        // frames further down outlast what is left of both waits.
        for (int frame = 0; frame < 6; frame++) house.Step();
        EXPECT_TRUE(EdVillager[5].CheckDraw());
        if (round == 0) SaveShown("room_scene");
        for (int frame = 0; frame < 20; frame++) house.Step();
        ASSERT_EQ(Interior.mode, kInWalking);
        EXPECT_TRUE(RoomLook() == before) << "round " << round;
    }
    SaveShown("room_after");
}

TEST(Houses, CanBeWalkedEvenWithDamagedFiles) {
    static constexpr size_t kTables = 4096;  // most bytes beyond are vertices and pixels
    House house("i01h00");
    // The fixed seed gives the same damage in each run, so a round that fails can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 60; round++) {
        SCOPED_TRACE(round);
        // Read afresh each round, so the damage is 4 bytes at most and doesn't add up. Odd rounds
        // hit the scene, even ones the pictures.
        house.Read();
        const BG_READ_SLOT& file = *GetHouseFile(round % 2 ? kHouseScene : kHousePictures);
        for (int i = 0; i < 4; i++) file.buffer[random() % kTables] = static_cast<std::byte>(random());
        house.Enter();
        for (int frame = 0; frame < 3; frame++) ASSERT_EQ(house.Step(), kStaysInside);
    }
}

// The dungeon as its module runs it, from the demo disc.

#pragma once

#include <cmath>
#include <vector>

#include "battle/dungeon_services.h"
#include "build_paths.h"
#include "core/gamepad.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/map_events.h"
#include "game/mode_machine_local.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/disc.h"
#include "platform/stop.h"
#include "platform/vu1.h"
#include "sound/sound.h"
#include "support/eyes.h"

class DungeonRun {
public:
    explicit DungeonRun(int dungeon = 0) {
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        StartGame();
        SndInit();
        std::string message;
        if (!LoadOverlay(kDungeonOverlay, &message)) Stop("%s\n", message.c_str());
        MGSetRenderInfo(800, 10, 65535);
        main_select_menu_no = dungeon;
        for (int scene = 940; scene < 1010; scene++) SaveData->SetGameFlag(scene, 1);  // what one sees once
        Enter();
    }

    // A visit begins. At the entrance is a board.
    void Enter() {
        Dungeon->GameInit();
        for (int i = 0; i < 1000 && NowDngMap->layout.roomCount == 0; i++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(i % 8 == 0 ? kPadCross : 0)});
            Frame();
        }
        SetPadInput(0, {});
        Frames(2);
    }

    void Frame() {
        MGBeginFrame();
        SetEnv(GetVif1Packet());
        sceVif1PkCall(GetVif1Packet(), Vu_prog0f, 0);
        result = Dungeon->GameLoop();
        GamePad.UpDate();
        MGEndFrame();
    }
    void Frames(int count) {
        for (; count > 0; count--) {
            LookAtLast(count);
            Frame();
        }
    }

    // Down the stairs to a floor. Nobody is left to bar the way.
    void GoTo(int floor) {
        ClearMonsters();
        UserStatus->floor = static_cast<int8_t>(floor - 1);
        UserStatus->GetItem(NowDngMap->gateKeyNo, 0);
        CharaMain.SetPosition(NowEventMan->FindSwitch(kEventOnward)->pos);
        for (int i = 0; i < 200 && UserStatus->floor != floor; i++) Frame();
        Frames(60);
    }

    // Pushes the stick toward a place for one frame. How far it is.
    float StepTo(const Vector& goal) {
        const Vector& hero = CharaMain.GetPosition();
        const float dx = goal.x - hero.x;
        const float dz = goal.z - hero.z;
        const float angle = MainCamera.GetAngleH();
        const float length = std::hypot(dx, dz);
        const auto push = [length](float way) {
            return static_cast<uint8_t>(128 + 127 * way / std::max(length, 1.0f));
        };
        SetPadInput(0, {.lx = push(dx * std::cos(angle) - dz * std::sin(angle)),
                        .ly = push(dx * std::sin(angle) + dz * std::cos(angle))});
        Frame();
        return length;
    }

    // The cells between two, by the shortest way; around what stands in the middle of rooms, if there is one.
    static std::vector<int> FindWay(const FloorLayout& layout, int from, int to) {
        std::vector<int> way = FindWay(layout, from, to, kCellObject);
        return way.empty() ? FindWay(layout, from, to, 0) : way;
    }
    static std::vector<int> FindWay(const FloorLayout& layout, int from, int to, uint32_t avoid) {
        std::vector<int> after(kFloorCells, -1);
        std::vector<int> reached = {to};
        after[static_cast<size_t>(to)] = to;
        for (size_t i = 0; i < reached.size() && reached[i] != from; i++) {
            for (const int cell : OpenNeighbours(layout, reached[i])) {
                if (after[static_cast<size_t>(cell)] >= 0 || (layout.cells[cell].flags & avoid)) continue;
                after[static_cast<size_t>(cell)] = reached[i];
                reached.push_back(cell);
            }
        }
        std::vector<int> way;
        if (after[static_cast<size_t>(from)] < 0) return way;
        for (int cell = from; cell != to; cell = after[static_cast<size_t>(cell)]) way.push_back(cell);
        way.push_back(to);
        return way;
    }

    int result = 0;  // of the last frame; not 0: the dungeon has been left
};

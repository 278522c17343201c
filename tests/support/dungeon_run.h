// The dungeon as its module runs it, from the demo disc.

#pragma once

#include <cmath>
#include <vector>

#include "battle/dungeon_services.h"
#include "build_paths.h"
#include "core/gamepad.h"
#include "dungeon/dungeon_map.h"
#include "game/mode_machine_local.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/disc.h"
#include "platform/stop.h"
#include "platform/vu1.h"

class DungeonRun {
public:
    explicit DungeonRun(int dungeon = 0) {
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        StartGame();
        std::string message;
        if (!LoadOverlay(kDungeonOverlay, &message)) Stop("%s\n", message.c_str());
        MGSetRenderInfo(800, 10, 65535);
        main_select_menu_no = dungeon;
        Dungeon->GameInit();
    }

    // Not 0: the dungeon has been left.
    int Frame() {
        MGBeginFrame();
        SetEnv(GetVif1Packet());
        sceVif1PkCall(GetVif1Packet(), Vu_prog0f, 0);
        const int result = Dungeon->GameLoop();
        GamePad.UpDate();
        MGEndFrame();
        return result;
    }
    void Frames(int count) {
        for (int i = 0; i < count; i++) Frame();
    }

    // Pushes the stick toward a place for one frame. How far it is.
    float StepTo(const Vector& goal) {
        const Vector& hero = CharaMain.GetPosition();
        const float dx = goal.x - hero.x;
        const float dz = goal.z - hero.z;
        const float angle = MainCamera.GetAngleH();
        const float length = std::hypot(dx, dz);
        const auto push = [length](float way) { return static_cast<uint8_t>(128 + 127 * way / std::max(length, 1.0f)); };
        SetPadInput(0, {.lx = push(dx * std::cos(angle) - dz * std::sin(angle)),
                        .ly = push(dx * std::sin(angle) + dz * std::cos(angle))});
        Frame();
        return length;
    }

    // The cells between two, by the shortest way.
    static std::vector<int> FindWay(const FloorLayout& layout, int from, int to) {
        std::vector<int> before(kFloorCells, -1);
        std::vector<int> next = {to};
        before[static_cast<size_t>(to)] = to;
        for (size_t i = 0; i < next.size() && next[i] != from; i++) {
            for (const int cell : OpenNeighbours(layout, next[i])) {
                if (before[static_cast<size_t>(cell)] >= 0) continue;
                before[static_cast<size_t>(cell)] = next[i];
                next.push_back(cell);
            }
        }
        std::vector<int> way;
        if (before[static_cast<size_t>(from)] < 0) return way;
        for (int cell = from; cell != to; cell = before[static_cast<size_t>(cell)]) way.push_back(cell);
        way.push_back(to);
        return way;
    }
};

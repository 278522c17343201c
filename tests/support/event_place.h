// A place without scenery for events: a player, two others, a window and a camera. Scripts are written on the spot.

#pragma once

#include <string>
#include <vector>

#include "actors/npc.h"
#include "core/dataset.h"
#include "graphics/camera.h"
#include "script/message_window.h"

// A script that can call the game's functions, as a disc has it.
std::vector<std::byte> CompileEvent(const std::string& source);

struct EventPlace {
    EventPlace();
    ~EventPlace();

    // Compiles a script, which may call the game's functions, and binds it.
    void Load(const std::string& source);
    // Runs an entry of it, at most so many frames. The event's return code; 1: it ended by itself, 0: it still runs.
    int Run(int entry, int frames = 100);
    // What the script prints.
    std::string Output(const std::string& source, int frames = 100);

    CCharacter player;
    CNPCharacter actors[3];
    ClsMes window;
    CCameraFollow camera{60, 20, 0, 4};
    CDataAlloc2 arena;
    ConstBytes program;
};

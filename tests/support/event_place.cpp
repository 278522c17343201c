/*
 * Compiles event scripts from text and runs them in a bare place. Load() compiles and binds a
 * script, Run() starts an entry and steps events, actors and camera once a frame, and Output()
 * does both while catching what is printed. The memory behind it is static and shared, so only one
 * place can be in use at a time.
 */
#include "support/event_place.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "build_paths.h"
#include "disc/script_source.h"
#include "event/event_mode.h"
#include "platform/clock.h"
#include "support/test_disc.h"

alignas(kUnitSize) static std::byte programs[1 << 18];
alignas(kUnitSize) static std::byte storage[1 << 26];

EventPlace::EventPlace() {
    EdEnterPlace({.main_chara = &player, .npc = actors, .mes = {nullptr, &window}});
    for (CNPCharacter& actor : actors) actor.active = actor.appears = 1;
    arena.SetStorage(storage);
}

EventPlace::~EventPlace() {
    // The script is unbound before the place, whose actors and window it uses, goes away.
    EdSetEventScript({}, {}, arena);
    EdEnterPlace({});
}

std::vector<std::byte> CompileEvent(const std::string& source) {
    const std::filesystem::path folder = MakeTemporaryFolder();
    std::filesystem::copy(SOURCE_DIR "/demo/event.functions", folder);
    // The stream is a temporary and closes at the end of this line, so the compiler finds the
    // whole text in the file.
    std::ofstream(folder / "test.script") << "include \"event.functions\"\n" << source;
    const auto compiled = ConvertScript(folder / "test.script");
    std::filesystem::remove_all(folder);
    return compiled;
}

void EventPlace::Load(const std::string& source) {
    const auto compiled = CompileEvent(source);
    // Only the allocator is local; the program lies in the static array and outlives this call.
    // Each Load() starts at the front again and overwrites the script before.
    CDataAlloc2 programArena{Bytes(programs)};
    std::byte* copy = programArena.Alloc(static_cast<int>(compiled.size()) / kUnitSize + 1);
    std::ranges::copy(compiled, copy);
    program = {copy, compiled.size()};
    ASSERT_EQ(EdSetEventScript(program, {}, programArena), 1);
}

int EventPlace::Run(int entry, int frames) {
    // An entry can end during its start. A return code of 0 is then reported as 1, since 0 means
    // still running.
    if (!EdEventInit(entry, arena, program)) return EventAfter.return_code ? EventAfter.return_code : 1;
    for (int i = 0; i < frames; i++) {
        WaitVBlank();
        if (const int code = EdEventMode(&camera)) return code;
        EdEventNPCStep();
        camera.Step(1);
    }
    return 0;
}

std::string EventPlace::Output(const std::string& source, int frames) {
    Load("entry 1 {\n" + source + "\n}\n");
    testing::internal::CaptureStdout();
    Run(1, frames);
    return testing::internal::GetCapturedStdout();
}

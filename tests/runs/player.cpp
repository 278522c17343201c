/*
 * Lets the game and a scripted player take turns on one thread. PlayGame starts the host and hands
 * GoOn to the controllers; at each reading GoOn resumes the innermost waiting coroutine, which
 * runs to its next NextFrame and leaves there what is to be pressed. When the outermost coroutine
 * is done, an exception leads out of GameMain and back to PlayGame. Handles, recorder, patience
 * and onlooker are shared by the whole file, so only one run can go on at a time.
 */
#include "runs/player.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <stdexcept>

#include "build_paths.h"
#include "game/mode_machine.h"
#include "platform/clock.h"
#include "platform/gs.h"
#include "platform/host.h"
#include "platform/sound_output.h"
#include "support/pictures.h"

namespace {

struct RunEnds {};  // leaves the game's loop

struct Recorder {
    std::string name;
    std::ofstream file;
    std::array<PadInput, 2> last;

    // Writes changes only: a button held for four frames gives one line when it goes down and one
    // when it is let go.
    void Note(int port, const PadInput& input) {
        PadInput& before = last[static_cast<size_t>(port)];
        if (input == before) return;
        before = input;
        file << PadReplayLine(port, input) << '\n';
    }
};

}  // namespace

static Recorder recorder;
static std::coroutine_handle<> waiting;  // the player, until the next frame
// The outermost coroutine, whose end is the end of the run. Neither handle owns its coroutine; the
// Play objects do.
static std::coroutine_handle<> wholeRun;
static std::function<void()> watchFrame;
static int64_t lastFrame = INT64_MAX;  // until which he has patience

std::minstd_rand PlayerDice;
Manner PlayerManner;

// The onlooker comes first and sees the world before the player acts on it. RunEnds is thrown
// here, outside the coroutines, because a promise would catch and keep it.
static void GoOn() {
    if (watchFrame) watchFrame();
    waiting.resume();
    if (wholeRun.done()) throw RunEnds();
}

// Both controllers are set every frame, so whatever this frame doesn't name is let go.
void NextFrame::await_suspend(std::coroutine_handle<> player) const {
    waiting = player;
    SetPadInput(0, input);
    SetPadInput(1, development);
    recorder.Note(0, input);
    recorder.Note(1, development);
}

// Checked on waking, so that the exception rises inside the player and passes up through each
// co_await to PlayAndLook.
void NextFrame::await_resume() const {
    if (VBlankCount() > lastFrame) GiveUp("it takes too long");
}

// With 600 at frame 1000 the last frame is 1600, and he gives up at 1601.
void SetPatience(int frames) { lastFrame = frames ? VBlankCount() + frames : INT64_MAX; }

// A variable that is set but holds no number gives 0, not the default.
int Asked(const char* variable, int otherwise) {
    const char* const value = std::getenv(variable);
    return value ? std::atoi(value) : otherwise;
}

// Reading stops at the first word that is no number: "4 9 x 7" gives 4 and 9.
std::vector<int> AskedList(const char* variable, const char* otherwise) {
    const char* const value = std::getenv(variable);
    std::istringstream text(value ? value : otherwise);
    return {std::istream_iterator<int>(text), {}};
}

// The whole run, and a look at where it got stuck.
static Play PlayAndLook(const std::function<Play()>& run, std::string& trouble) {
    // A handler can't contain co_await, so the trouble is only noted there and the picture is
    // taken afterwards.
    try {
        co_await run();
    } catch (const std::exception& error) {
        trouble = "frame " + std::to_string(VBlankCount()) + ": " + error.what();
    }
    if (trouble.empty()) co_return;
    // If patience has run out, the first frame of Look would give up again.
    SetPatience(0);
    co_await Look("stuck");
}

void PlayGame(const std::string& name, const std::function<Play()>& run) {
    // A long run has a copy of the disc and the cards, so that one can go on building.
    const char* const copy = std::getenv("GAME_RUN_FOLDER");
    const std::filesystem::path folder = copy ? copy : BUILD_DIR;
    const std::filesystem::path cards = folder / "runs" / name / "cards";
    std::filesystem::remove_all(cards);
    std::filesystem::create_directories(PICTURE_DIR);
    recorder.name = name;
    recorder.file.open(PICTURE_DIR "/" + name + ".pad");
    // Endless: the run itself says when it is over.
    HostOptions options;
    options.disc = folder / "disc";
    options.cards = cards.string();
    options.frames = INT32_MAX;
    options.shot = PICTURE_DIR "/" + name + "-on-the-way.png";
    options.every = Asked("GAME_RUN_EVERY", options.every);
    if (const char* sound = std::getenv("GAME_RUN_WAV")) options.wav = sound;
    StartHost(options);
    // What an earlier run in the same process has left behind is put back, up to the player's
    // manner.
    LookAway(false);
    SetPatience(0);
    WatchFrames(nullptr);
    PlayerDice.seed();
    PlayerManner = {};

    std::string trouble;
    const Play play = PlayAndLook(run, trouble);
    // The coroutine is created suspended, so the first GoOn starts it. play must live until
    // GameMain has been left.
    waiting = wholeRun = play.handle;
    SetPadDevices(GoOn);
    try {
        GameMain();
        ADD_FAILURE() << "frame " << VBlankCount() << ": the game ended before the run";
    } catch (const RunEnds&) {
    }
    SetPadDevices(nullptr);
    EndSound();
    recorder.file.close();
    if (!trouble.empty()) ADD_FAILURE() << trouble;
}

Play Wait(int frames) {
    while (frames-- > 0) co_await NextFrame();
}

Play Hold(const PadInput& input, int frames) {
    while (frames-- > 0) co_await NextFrame{input};
}

// Four frames down and four up, so that repeated presses stay apart: three of them take 24 frames.
Play Press(int buttons, int times) {
    while (times-- > 0) {
        co_await Hold({.buttons = static_cast<uint16_t>(buttons)}, 4);
        co_await Wait(4);
    }
}

// The condition is asked before each frame, so one that holds already costs no press. The button
// is down for 4 of 24 frames, which makes 300 presses in the usual 7200; button 0 merely waits.
Play PressUntil(int button, const Condition& condition, const char* what, int frames) {
    constexpr int kRhythm = 24;
    for (int i = 0; !condition(); i++) {
        if (i == frames) GiveUp(std::string("in vain: ") + what);
        co_await NextFrame{{.buttons = static_cast<uint16_t>(i % kRhythm < 4 ? button : 0)}};
    }
    // A frame with nothing held, so that the last press doesn't run on into what follows.
    co_await Wait(1);
}

Play Until(const Condition& condition, const char* what, int frames) { return PressUntil(0, condition, what, frames); }

void Show(const std::string& name) { SavePicture(recorder.name + "-" + name, ShownPicture()); }

Play Look(std::string name) {
    constexpr int kUntilWhole = 20;
    LookAway(false);
    co_await Wait(kUntilWhole);
    Show(name);
    LookAway(true);
}

void LookAway(bool away) { GsWatch(!away); }

void WatchFrames(std::function<void()> onlooker) { watchFrame = std::move(onlooker); }

void GiveUp(const std::string& why) { throw std::runtime_error(why); }

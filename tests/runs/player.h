// Plays the whole game as a person does: through the controllers alone, and seeing what stands in the world. A run is a
// coroutine that goes on whenever the game reads the controllers, once a frame:
//
//     static Play Visit() {
//         co_await BeginNewGame();
//         co_await WalkTo(50, 540);
//         Show("meadow");              // build/pictures/visit-meadow.png
//     }
//     TEST(Run, Visit) { PlayGame("visit", Visit); }
//
// What was pressed stands in build/pictures/visit.pad afterwards: `./play --pad build/pictures/visit.pad` shows the
// same again in the window.

#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "platform/pad.h"

// Part of a run, which others await.
class Play {
public:
    struct promise_type {
        struct Return {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> from) noexcept {
                return from.promise().caller;
            }
            void await_resume() noexcept {}
        };
        Play get_return_object() { return Play(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        Return final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        std::coroutine_handle<> caller = std::noop_coroutine();
        std::exception_ptr error;
    };

    explicit Play(std::coroutine_handle<promise_type> handle) : handle(handle) {}
    Play(Play&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Play& operator=(Play&&) = delete;
    ~Play() {
        if (handle) handle.destroy();
    }

    bool await_ready() const { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<> caller) {
        handle.promise().caller = caller;
        return handle;
    }
    void await_resume() const {
        if (handle.promise().error) std::rethrow_exception(handle.promise().error);
    }

private:
    friend void PlayGame(const std::string&, const std::function<Play()>&);
    std::coroutine_handle<promise_type> handle;
};

// From switching on the console until the run ends, with memory cards of its own. A player who gets stuck fails the
// test.
void PlayGame(const std::string& name, const std::function<Play()>& run);

// --- What everything else is made of: a frame with the controllers held like this. The second one is for development.

struct NextFrame {
    PadInput input = {};
    PadInput development = {};
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> player) const;
    void await_resume() const;
};

// Whatever he does, and whoever tries it another way, the player gives up after so many frames from now. 0: he has
// patience for ever.
void SetPatience(int frames);

// What one person does otherwise than the next. Each run begins with the same dice, and with somebody patient.
extern std::minstd_rand PlayerDice;

// How somebody takes what he is shown.
struct Manner {
    int skips = 0;          // scenes, in so many of a hundred moments
    bool misses = false;    // buttons that want their moment
    bool asksOnce = false;  // what people miss
};
extern Manner PlayerManner;

// --- Buttons

Play Wait(int frames);
// A short press, and a moment for the game to see it.
Play Press(int buttons, int times = 1);
Play Hold(const PadInput& input, int frames);

// Waits for something, at most so many frames; `what` says what it was if it doesn't come.
using Condition = std::function<bool()>;
Play Until(const Condition& condition, const char* what, int frames = 1800);
// Presses a button again and again meanwhile: through talks and scenes.
Play PressUntil(int button, const Condition& condition, const char* what, int frames = 7200);

// --- Looking

// The picture shown now, for people: build/pictures/RUN-NAME.png.
void Show(const std::string& name);
// The same for who has looked away, and does so again.
Play Look(std::string name);
// Nothing is drawn while nobody looks; that is three times as fast. Pictures need some fields until they are whole.
void LookAway(bool away);

// Looks on, each time the game reads the controllers: for who counts what happens to the player.
void WatchFrames(std::function<void()> onlooker);

// What somebody asks a run for by a variable of the environment, such as GAME_NEWCOMERS=500 or GAME_SIX="4 9".
int Asked(const char* variable, int otherwise = 0);
std::vector<int> AskedList(const char* variable, const char* otherwise);

// Ends the run with a failure.
[[noreturn]] void GiveUp(const std::string& why);

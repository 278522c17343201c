/*
 * Feeds key events and a virtual controller to the window under SDL's dummy video driver and
 * checks what scePadRead then reports. The fixture opens the window and both ports before the body
 * of a test runs. Keys go through SDL's event queue, and a read right after sending, without a
 * vertical blank between, must already see them. PadInUse follows the device that was last used.
 */
#include "platform/window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/clock.h"
#include "platform/pad.h"

class Window : public testing::Test {
protected:
    Window() {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        // The window never has the focus there.
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        std::string message;
        EXPECT_TRUE(OpenWindow(&message)) << message;
        scePadPortOpen(0, 0, nullptr);
        scePadPortOpen(1, 0, nullptr);
    }

    // Buttons held, then rx ry lx ly.
    static std::vector<int> Read(int port) {
        unsigned char data[32];
        EXPECT_NE(scePadRead(port, 0, data), 0);
        // A cleared bit means a held button, so the XOR turns 0xFFBF into 0x0040.
        return {0xFFFF ^ (data[2] << 8 | data[3]), data[4], data[5], data[6], data[7]};
    }

    static void Send(SDL_EventType type, SDL_Scancode key, Uint16 modifiers = 0) {
        SDL_Event event{};
        event.type = type;
        event.key.keysym.scancode = key;
        event.key.keysym.mod = modifiers;
        SDL_PushEvent(&event);
    }
    static void Tap(SDL_Scancode key) {
        Send(SDL_KEYDOWN, key);
        Send(SDL_KEYUP, key);
    }
};

TEST_F(Window, KeysReachTheirPorts) {
    const std::vector<int> nothing{0, 128, 128, 128, 128};
    Send(SDL_KEYDOWN, SDL_SCANCODE_K);
    // These keys are down and up again before anybody reads, yet the first read has to show them
    // once. K stays down through both reads of port 0.
    for (const SDL_Scancode key : {SDL_SCANCODE_W, SDL_SCANCODE_D, SDL_SCANCODE_5}) Tap(key);
    WaitVBlank();
    EXPECT_EQ(Read(0), (std::vector{+kPadCross, 128, 128, 232, 24}));
    EXPECT_EQ(Read(1), (std::vector{+kPadR3, 128, 128, 128, 128}));
    EXPECT_EQ(Read(0), (std::vector{+kPadCross, 128, 128, 128, 128})) << "only this one is still held";
    EXPECT_EQ(PadInUse(), PadDevice::kKeyboard);
    Send(SDL_KEYUP, SDL_SCANCODE_K);
    EXPECT_EQ(Read(0), nothing);

    // During a loading screen nobody reads the controllers.
    Tap(SDL_SCANCODE_K);
    for (int i = 0; i < 30; i++) WaitVBlank();
    EXPECT_EQ(Read(0), nothing) << "a press from long ago";

    Send(SDL_KEYDOWN, SDL_SCANCODE_RETURN, KMOD_LALT);
    EXPECT_EQ(Read(0), nothing) << "a command to the window";
    EXPECT_FALSE(SDL_IsTextInputActive()) << "an input method would take the letters";
}

// Lives outside the test because SDL takes Rumble as a plain function pointer, and a lambda can
// become one only if it captures nothing.
static PadMotors shaken;

TEST_F(Window, GameControllerComesPlaysShakesAndGoes) {
    SDL_VirtualJoystickDesc device{};
    device.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    device.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    device.naxes = SDL_CONTROLLER_AXIS_MAX;
    device.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    device.Rumble = [](void*, Uint16 large, Uint16 small) {
        shaken = {.small = small > 0, .large = static_cast<uint8_t>(large >> 8)};
        return 0;
    };
    const int index = SDL_JoystickAttachVirtualEx(&device);
    ASSERT_GE(index, 0) << SDL_GetError();
    WaitVBlank();

    SDL_Joystick* joystick = SDL_JoystickOpen(index);
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_X, SDL_PRESSED);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTX, -32768);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_RIGHTY, 32767);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
    // Triggers run from released at -32768 to fully pulled at 32767, so leaving this axis at 0
    // would mean half pulled.
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, -32768);
    WaitVBlank();
    EXPECT_EQ(Read(0), (std::vector{kPadSquare | kPadL2, 128, 255, 0, 128}));
    EXPECT_EQ(PadInUse(), PadDevice::kController);

    // The first byte switches the small motor and the second sets the strength of the large one.
    // The 200 comes back as the upper byte of SDL's 16-bit strength.
    const unsigned char motors[6] = {1, 200};
    scePadSetActDirect(0, 0, motors);
    WaitVBlank();
    EXPECT_EQ(shaken, (PadMotors{.small = true, .large = 200}));

    SDL_JoystickClose(joystick);
    SDL_JoystickDetachVirtual(index);
    WaitVBlank();
    // The button and sticks were still held when the controller went, and none of that may remain.
    EXPECT_EQ(Read(0), (std::vector{0, 128, 128, 128, 128}));
    EXPECT_EQ(PadInUse(), PadDevice::kController) << "until a key is pressed";
    Tap(SDL_SCANCODE_K);
    // The values don't matter here; the read is there to take up the tap.
    Read(0);
    EXPECT_EQ(PadInUse(), PadDevice::kKeyboard);
}

#include "platform/input.h"

#include <SDL.h>

#include "platform/clock.h"
#include "platform/pad.h"

namespace {

enum StickAxis { kLeftX, kLeftY, kRightX, kRightY, kStickAxes };

// What a key does: hold a button, or push a stick to one side.
struct KeyUse {
    SDL_Scancode key;
    int port;
    uint16_t button;
    StickAxis axis = kLeftX;
    int side = 0;
};

struct ControllerButton {
    SDL_GameControllerButton from;
    PadButton to;
};

}  // namespace

// By the place of the key, named after a US keyboard. The README shows this table, and messages show
// the keys as pictures: demo/meswin/gaiji.img/_pictures.png.
static constexpr KeyUse kKeys[] = {
    {SDL_SCANCODE_UP, 0, kPadUp},
    {SDL_SCANCODE_DOWN, 0, kPadDown},
    {SDL_SCANCODE_LEFT, 0, kPadLeft},
    {SDL_SCANCODE_RIGHT, 0, kPadRight},
    {SDL_SCANCODE_W, 0, 0, kLeftY, -1},
    {SDL_SCANCODE_S, 0, 0, kLeftY, 1},
    {SDL_SCANCODE_A, 0, 0, kLeftX, -1},
    {SDL_SCANCODE_D, 0, 0, kLeftX, 1},
    {SDL_SCANCODE_T, 0, 0, kRightY, -1},
    {SDL_SCANCODE_G, 0, 0, kRightY, 1},
    {SDL_SCANCODE_F, 0, 0, kRightX, -1},
    {SDL_SCANCODE_H, 0, 0, kRightX, 1},
    // The four buttons lie as on a controller.
    {SDL_SCANCODE_K, 0, kPadCross},
    {SDL_SCANCODE_L, 0, kPadCircle},
    {SDL_SCANCODE_J, 0, kPadSquare},
    {SDL_SCANCODE_I, 0, kPadTriangle},
    {SDL_SCANCODE_SPACE, 0, kPadCross},
    {SDL_SCANCODE_ESCAPE, 0, kPadCircle},
    {SDL_SCANCODE_Q, 0, kPadL1},
    {SDL_SCANCODE_E, 0, kPadR1},
    {SDL_SCANCODE_U, 0, kPadL2},
    {SDL_SCANCODE_O, 0, kPadR2},
    {SDL_SCANCODE_Z, 0, kPadL3},
    {SDL_SCANCODE_X, 0, kPadR3},
    {SDL_SCANCODE_RETURN, 0, kPadStart},
    {SDL_SCANCODE_BACKSPACE, 0, kPadSelect},

    {SDL_SCANCODE_1, 1, kPadL1},
    {SDL_SCANCODE_2, 1, kPadL2},
    {SDL_SCANCODE_3, 1, kPadR1},
    {SDL_SCANCODE_4, 1, kPadR2},
    {SDL_SCANCODE_5, 1, kPadR3},
    {SDL_SCANCODE_6, 1, kPadL3},
    {SDL_SCANCODE_7, 1, kPadCross},
    {SDL_SCANCODE_8, 1, kPadCircle},
    {SDL_SCANCODE_9, 1, kPadSquare},
    {SDL_SCANCODE_0, 1, kPadTriangle},
    {SDL_SCANCODE_MINUS, 1, kPadSelect},
    {SDL_SCANCODE_EQUALS, 1, kPadStart},
    {SDL_SCANCODE_V, 1, kPadLeft},
    {SDL_SCANCODE_B, 1, kPadDown},
    {SDL_SCANCODE_N, 1, kPadUp},
    {SDL_SCANCODE_M, 1, kPadRight},
};

static constexpr ControllerButton kControllerButtons[] = {
    {SDL_CONTROLLER_BUTTON_A, kPadCross},         {SDL_CONTROLLER_BUTTON_B, kPadCircle},
    {SDL_CONTROLLER_BUTTON_X, kPadSquare},        {SDL_CONTROLLER_BUTTON_Y, kPadTriangle},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, kPadL1}, {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, kPadR1},
    {SDL_CONTROLLER_BUTTON_LEFTSTICK, kPadL3},    {SDL_CONTROLLER_BUTTON_RIGHTSTICK, kPadR3},
    {SDL_CONTROLLER_BUTTON_BACK, kPadSelect},     {SDL_CONTROLLER_BUTTON_START, kPadStart},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, kPadUp},      {SDL_CONTROLLER_BUTTON_DPAD_DOWN, kPadDown},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, kPadLeft},  {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, kPadRight},
};

// A key pressed since the last update counts as held for a few vertical blanks more, even if it isn't any longer. That
// is enough for a slow frame; what was pressed during a loading screen isn't meant for what comes after it.
static constexpr int kPressBlanks = 8;
static struct {
    bool held;
    int64_t pressedUntil;  // a vertical blank
} keys[SDL_NUM_SCANCODES];

static SDL_GameController* controllers[2];

// Fills free ports with controllers that aren't in use yet.
static void TakeControllers() {
    for (int device = 0; device < SDL_NumJoysticks(); device++) {
        if (!SDL_IsGameController(device)) continue;
        if (SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(device))) continue;
        for (SDL_GameController*& controller : controllers) {
            if (controller) continue;
            controller = SDL_GameControllerOpen(device);
            break;
        }
    }
}

void OpenInput() {
    // A button counts by its place, as the signs in the game do, also where A lies on the right and B below.
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0) TakeControllers();
}

void HandleInputEvent(const SDL_Event& event) {
    if (event.type == SDL_KEYUP) keys[event.key.keysym.scancode].held = false;
    // With Alt they are commands to the window.
    if (event.type == SDL_KEYDOWN && !event.key.repeat && !(event.key.keysym.mod & KMOD_ALT)) {
        keys[event.key.keysym.scancode] = {true, VBlankCount() + kPressBlanks};
    }
    if (event.type == SDL_CONTROLLERDEVICEADDED) TakeControllers();
    if (event.type == SDL_CONTROLLERDEVICEREMOVED) {
        for (SDL_GameController*& controller : controllers) {
            if (!controller || SDL_GameControllerGetAttached(controller)) continue;
            SDL_GameControllerClose(controller);
            controller = nullptr;
        }
        TakeControllers();
    }
}

// A stick pushed aslant reaches less far along each axis.
static void PushStick(uint8_t* x, uint8_t* y, int sideX, int sideY) {
    const int reach = sideX && sideY ? 104 : 127;
    if (sideX) *x = static_cast<uint8_t>(128 + sideX * reach);
    if (sideY) *y = static_cast<uint8_t>(128 + sideY * reach);
}

static void ReadKeys(int port, PadInput* input) {
    int sides[kStickAxes] = {};
    for (const KeyUse& use : kKeys) {
        const auto& [held, pressedUntil] = keys[use.key];
        if (use.port != port || !(held || VBlankCount() < pressedUntil)) continue;
        input->buttons |= use.button;
        sides[use.axis] += use.side;
    }
    PushStick(&input->lx, &input->ly, sides[kLeftX], sides[kLeftY]);
    PushStick(&input->rx, &input->ry, sides[kRightX], sides[kRightY]);
}

static void ReadController(SDL_GameController* controller, PadInput* input) {
    const auto axis = [&](SDL_GameControllerAxis which) { return SDL_GameControllerGetAxis(controller, which); };
    const auto stick = [&](SDL_GameControllerAxis which) { return static_cast<uint8_t>((axis(which) >> 8) + 128); };
    constexpr int kTriggerHeld = 8192;
    for (const ControllerButton& button : kControllerButtons) {
        if (SDL_GameControllerGetButton(controller, button.from)) input->buttons |= button.to;
    }
    if (axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) > kTriggerHeld) input->buttons |= kPadL2;
    if (axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) > kTriggerHeld) input->buttons |= kPadR2;
    input->lx = stick(SDL_CONTROLLER_AXIS_LEFTX);
    input->ly = stick(SDL_CONTROLLER_AXIS_LEFTY);
    input->rx = stick(SDL_CONTROLLER_AXIS_RIGHTX);
    input->ry = stick(SDL_CONTROLLER_AXIS_RIGHTY);
}

void UpdatePorts() {
    for (int port = 0; port < 2; port++) {
        PadInput input;
        if (controllers[port]) ReadController(controllers[port], &input);
        if (port == 0 && input.buttons) SetPadInUse(PadDevice::kController);
        const PadInput withoutKeys = input;
        ReadKeys(port, &input);
        if (port == 0 && input != withoutKeys) SetPadInUse(PadDevice::kKeyboard);
        SetPadInput(port, input);
    }
    for (auto& key : keys) key.pressedUntil = 0;
}

void UpdateMotors() {
    // The motors stop by themselves if the program hangs, so a long shake has to be asked for again and again.
    constexpr int kMilliseconds = 1000;
    constexpr int kRenewal = 30;  // vertical blanks
    static PadMotors sent;
    static int age = 0;
    if (!controllers[0]) return;
    const PadMotors wanted = GetPadMotors();
    const bool on = wanted.small || wanted.large > 0;
    if (wanted == sent && !(on && ++age >= kRenewal)) return;
    SDL_GameControllerRumble(controllers[0], static_cast<uint16_t>(wanted.large * 257), wanted.small ? 0xFFFF : 0,
                             on ? kMilliseconds : 0);
    sent = wanted;
    age = 0;
}

#include "platform/window.h"

#include <SDL.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/clock.h"
#include "platform/display.h"
#include "platform/enlarger.h"
#include "platform/host.h"
#include "platform/input.h"
#include "platform/pad.h"
#include "platform/window_icon.h"

static constexpr char kName[] = "Velmoraine";
static constexpr int kSmallestWidth = kFieldWidth;
static constexpr int kSmallestHeight = kSmallestWidth * 3 / 4;

static SDL_Window* window = nullptr;
static CEnlarger enlarger;
static bool newSize = true;

// The largest rectangle of the picture's shape in the middle of the window.
static SDL_Rect PicturePlace(int width, int height) {
    const int w = std::min(width, (height * 4 + 1) / 3);
    const int h = std::min(height, (width * 3 + 2) / 4);
    return {(width - w) / 2, (height - h) / 2, w, h};
}

static void ShowPicture(bool atNextBlank) {
    SDL_Surface* const surface = SDL_GetWindowSurface(window);
    if (!surface || surface->format->BytesPerPixel != 4) return;
    if (newSize) SDL_FillRect(surface, nullptr, 0);
    newSize = false;
    const SDL_Rect place = PicturePlace(surface->w, surface->h);
    const int pitch = surface->pitch / 4;
    uint32_t* const pixels = static_cast<uint32_t*>(surface->pixels) + place.y * pitch + place.x;
    enlarger.Draw(ShownPicture(), pixels, place.w, place.h, pitch);
    if (atNextBlank) WaitUntilVBlank();
    SDL_UpdateWindowSurface(window);
}

static void ToggleFullScreen() {
    static bool wasMaximized = false;  // SDL forgets it
    const uint32_t flags = SDL_GetWindowFlags(window);
    const bool full = flags & SDL_WINDOW_FULLSCREEN_DESKTOP;
    if (!full) wasMaximized = flags & SDL_WINDOW_MAXIMIZED;
    SDL_SetWindowFullscreen(window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    if (full && wasMaximized) SDL_MaximizeWindow(window);
    SDL_ShowCursor(full ? SDL_ENABLE : SDL_DISABLE);
}

static bool AsksForFullScreen(const SDL_Event& event) {
    if (event.type != SDL_KEYDOWN || event.key.repeat) return false;
    const SDL_Keysym& key = event.key.keysym;
    return key.scancode == SDL_SCANCODE_F11 || (key.scancode == SDL_SCANCODE_RETURN && (key.mod & KMOD_ALT));
}

static void HandleWindowEvent(const SDL_WindowEvent& event) {
    if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) newSize = true;
    if (event.event == SDL_WINDOWEVENT_EXPOSED) ShowPicture(false);
}

static void HandleEvents() {
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) EndProgram();
        if (event.type == SDL_WINDOWEVENT) HandleWindowEvent(event.window);
        if (AsksForFullScreen(event)) ToggleFullScreen();
        HandleInputEvent(event);
    }
}

static void EachField() {
    HandleEvents();
    UpdateMotors();
}

static void ReadDevices() {
    HandleEvents();
    UpdatePorts();
}

// Leaves some of the screen free. In steps of half the picture, so that all its lines look alike, or every second one.
static int StartHeight() {
    SDL_Rect screen{0, 0, 1280, 720};
    SDL_GetDisplayUsableBounds(0, &screen);
    const int room = std::min(screen.h * 9 / 10, screen.w * 3 / 4);
    constexpr int kStep = kPictureHeight / 2;
    return std::max(kSmallestHeight, room / kStep * kStep);
}

bool OpenWindow(std::string* message) {
    // A compositor shows whole pictures only; a window that goes past it can tear.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // What task lists and volume controls call the program.
    SDL_SetHint(SDL_HINT_APP_NAME, kName);
    setenv("SDL_VIDEO_X11_WMCLASS", kName, 0);
    setenv("SDL_VIDEO_WAYLAND_WMCLASS", kName, 0);
    if (SDL_Init(SDL_INIT_VIDEO) != 0) {
        *message = SDL_GetError();
        return false;
    }
    // SDL begins by taking text. An input method for Chinese, Japanese or Vietnamese would keep the letters to itself.
    SDL_StopTextInput();
    const char* const driver = SDL_GetCurrentVideoDriver();
    // What SDL takes when there is nothing else. Nobody would see the game there, unless it is asked for.
    if (std::strcmp(driver, "offscreen") == 0 && !std::getenv("SDL_VIDEODRIVER")) {
        *message = "there is no screen";
        return false;
    }
    // SDL would hand the window's pixels to a graphics driver. On X11 shared memory is several times faster.
    if (std::strcmp(driver, "x11") == 0) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    const int height = StartHeight();
    window = SDL_CreateWindow(kName, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, height * 4 / 3, height,
                              SDL_WINDOW_RESIZABLE);
    const SDL_Surface* const surface = window ? SDL_GetWindowSurface(window) : nullptr;
    if (!surface) {
        *message = SDL_GetError();
        return false;
    }
    if (surface->format->BytesPerPixel != 4) {
        *message = "the screen must show 24-bit colours";
        return false;
    }
    SDL_SetWindowMinimumSize(window, kSmallestWidth, kSmallestHeight);
    SetWindowIcon(window);
    OpenInput();
    AddFieldTask(EachField);
    SetPictureTask(ShowPicture);
    SetPadDevices(ReadDevices);
    return true;
}

void CloseWindow() { SDL_Quit(); }

// For builds with sanitizers: what the desktop's libraries never give back isn't the game's leak.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1\nleak:libSDL3\n"; }

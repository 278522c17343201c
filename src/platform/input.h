// Keyboard and game controllers as the two controller ports. Only the window's own files use this.

#pragma once

#include <SDL_events.h>

void OpenInput();

// Takes what happened to a key or a game controller. Other events do nothing.
void HandleInputEvent(const SDL_Event& event);

// Gives both ports what their devices hold. A key that was pressed and let go a moment ago counts as held once.
void UpdatePorts();

// Lets the first controller shake as the game wants it. To be called once a vertical blank.
void UpdateMotors();

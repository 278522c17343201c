// The game's icon for title bars and task lists.

#pragma once

struct SDL_Window;

void SetWindowIcon(SDL_Window* window);

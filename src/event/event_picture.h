// What a running event does to the picture of its place.
//
// Scripts leave it in EventPicture. Each place asks there what it draws, and calls the functions below in its own
// frame.

#pragma once

#include "platform/vu0.h"

struct LIGHT_SET {
    Matrix directions{};  // column n: the direction of light n
    Matrix colours{};     // row n: its colour
    Vector ambient{};
};
// Those that hold now.
LIGHT_SET GetLights();

// Starts anew with each event.
struct EVENT_PICTURE {
    int back_on = 0;                     // 1: the map isn't drawn, but a plain colour
    float back_color[3] = {-1, -1, -1};  // red below 0: the one that is there
    int shadow_off = 0;                  // 1: no shadows on the ground
    int filter_on = 0;
    Vector filter{};   // colour and strength of a cover over the picture
    int light_on = 0;  // 1: these lights hold, not those of the place
    LIGHT_SET lights;
    Vector wind{0, 0, 0, -1};  // direction and strength; above 0 it blows in place of the map's
    float projection = -1;     // distance of the screen; above 0 it holds in each frame of the event
    Vector findEye{};          // from where one sees what is held up: whoever stands there isn't drawn
};
extern EVENT_PICTURE EventPicture;

// Once the place has set its lights.
void EdEventLight();
// Between the map and the characters.
void EdEventDrawBehind();
// Over all that is seen, but under windows.
void EdEventDrawOver();

// The wind that blows, by its direction and strength: the place's, unless the event has one.
Vector EdEventWind(const Vector& ofPlace);

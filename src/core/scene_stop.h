// What stands still: while the game is paused, and while an event holds its breath.

#pragma once

struct SCENE_STOP {
    int StopCamera = 0;      // no camera moves
    int MotionStopFlag = 0;  // motions and cloth of all characters
    int stop_anime = 0;      // animated textures keep their step; they are still copied
    int all_stop = 0;        // animated objects
};
extern SCENE_STOP SceneStop;

// Models in menus: a camera and lights of their own.

#pragma once

#include "graphics/camera.h"

class CFrame;

extern CCamera MenuCamera;

// The camera's view for the models that follow.
void MenuWorldTrans(CCamera* camera);
// Draws models in the menus' light, and restores the world's.
void MenuPolygonDraw(int ambientAlpha, void (*draw)());
// Where a frame's origin is on the screen.
void Get3DPosTo2DPos(CFrame* frame, int (&screen)[2]);

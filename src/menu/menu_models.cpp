/*
 * Gives models in menus a camera and lighting of their own. The lighting is swapped only around a
 * callback that does the drawing, and put back afterwards.
 */
#include "menu/menu_models.h"

#include "graphics/frame.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"

constinit CCamera MenuCamera(4);

// Also advances the camera by a step, so a second call in the same frame moves it on twice.
void MenuWorldTrans(CCamera* camera) {
    MGSetProjection(800);
    Matrix view;
    camera->GetCameraMatrix(view);
    camera->Step(1);
    Vector eye;
    camera->GetPos(eye);
    MGSetViewMatrix(view, eye);
}

void MenuPolygonDraw(int ambientAlpha, void (*draw)()) {
    MenuCamera.SetPos(0, 0, 60);
    MenuCamera.SetRef(0, 0, -45);
    Matrix directions, colours;
    Vector ambient;
    MGGetPLight(directions, colours);
    MGGetAmbient(ambient);

    // One light: directions have a light a column, colours a light a row.
    constexpr float kLength = 1.0862780f;  // of (0.3, 1, 0.3)
    // Dividing by the length makes a unit vector, about (0.276, 0.921, 0.276).
    const float level = 0.3f / kLength, up = 1 / kLength;
    MGSetPLight({{{level, 0, 0, 0}, {up, 0, 0, 0}, {level, 0, 0, 0}, {}}}, {{{96, 96, 96, 0}, {}, {}, {}}});
    MGSetAmbient({80, 80, 80, static_cast<float>(ambientAlpha)});
    draw();
    MGSetPLight(directions, colours);
    MGSetAmbient(ambient);
}

void Get3DPosTo2DPos(CFrame* frame, int (&screen)[2]) {
    Vector world;
    // The 1 in the fourth place makes this a point, so the frame's translation counts.
    frame->GetWorldPosition(world, {0, 0, 0, 1});
    ScreenPoint point;
    MGRotTransPers2D(point, world, 0);
    screen[0] = point.x;
    screen[1] = point.y;
}

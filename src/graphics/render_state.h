// Projection, view, lights, fog, and single points on the screen.
//
// Depth runs from 1 at the far clip distance to 16,700,000 at the near one: larger is nearer. Primitive coordinates
// count sixteenths of a pixel; the screen's centre is (2048, 2048).

#pragma once

#include "graphics/mglib.h"

class CFrame;
struct CBoxVu0;

void MGSetRenderInfo(float screenDistance, float nearClip, float farClip);
void MGSetProjection(float screenDistance);
float MGGetProjection();

void MGSetViewMatrix(const Matrix& view);
void MGSetViewMatrix(const Matrix& view, const Vector& cameraPosition);

void MGSetPLight(const Matrix& directions, const Matrix& colours);
void MGGetPLight(Matrix& directions, Matrix& colours);
// Upright models leave out what would hide somebody, until the next call. null: nothing.
void MGSetSight(const VuSight* sight);

void MGSetAmbient(const Vector& colour);
void MGGetAmbient(Vector& colour);

// The value at the far depth comes before the one at the near depth; 255 is no fog.
void MGSetFogParm(float nearDepth, float farDepth, uint8_t r, uint8_t g, uint8_t b, float valueAtFar,
                  float valueAtNear);

// All four below 0: the colour buffer isn't cleared any more.
void MGSetBGColor(float r, float g, float b, float a);
void MGSetBGColor(const Vector& colour);
void MGGetBGColor(Vector& colour);

void MGScisioringForce(int on);  // no effect: models are always cut where they leave the view
void MGSetWindowRect();
void MGSetWindowRect(const CRect<int>& rectangle);

// A point as the Graphics Synthesizer takes it.
struct ScreenPoint {
    int x = 0, y = 0, z = 0;
    int fog = 0;  // written only when asked for
};

// 1: in front of the eye and within range. `out` is written in any case.
int MGRotTransPers(ScreenPoint& out, const Vector& point, int fog);
// The same in whole pixels of a 640 x 448 screen.
int MGRotTransPers2D(ScreenPoint& out, const Vector& point, int fog);
// Two opposite corners of a rectangle that faces the camera. 1: both are in range.
int MGRotTransPers3DSprite(ScreenPoint& corner0, ScreenPoint& corner1, const Vector& point, float width, float height,
                           int fog);
void MGCalcColor(Vector& out, const Vector& normal);

enum ClipCode { kClipRight = 1, kClipLeft = 2, kClipBelow = 4, kClipAbove = 8, kClipFar = 0x10, kClipNear = 0x20 };
int MGClipVertex(const Vector& point);
// 1: the whole box lies outside one side of the view.
int MGClipBox(const CBoxVu0& box);

void MGDraw(CFrame* frame);

// Appends one register; null: its usual value.
void MGSetGsTEST(const sceGsTest* test);
void MGSetGsZBUF(const sceGsZbuf* zbuf);
void MGSetGsALPHA(const sceGsAlpha* alpha);
void MGSetGsTEXA(const sceGsTexa* texa);
// What lies outside a texture: 1 the texture again, as grounds and walls want it; 0, as usual, its border.
void MGSetGsRepeat(int repeats);

// The look of the hour: lights, fog and colours between those that the map gives for every two hours, and the sky with
// its sun and moon.

#pragma once

#include <span>

#include "platform/vu0.h"

class CCamera;
class CFrame;
class CFrameVu1;
struct EDIT_MAP_INFO;

// Sets lights, ambient light, fog and background. While building it is clear up to the horizon. `back`, the strip
// behind the sky, takes on the hour's colours; null: there is none.
void EdSetLightParam(float time, int editLighting, const EDIT_MAP_INFO& map, CFrameVu1* back);

void EdDrawSky(float time, std::span<CFrameVu1* const, 4> sky, std::span<CFrame* const, 4> sun, CFrameVu1* back,
               const CCamera& camera, const EDIT_MAP_INFO& map);
void EdDrawLensFlare(float time, std::span<CFrame* const, 4> sun);

// For shadows: the first light stands high enough that they don't become endless.
void EdLimitShadowLight(Matrix& directions, float factor);

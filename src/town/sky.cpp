/*
 * Light, sky, lens flare and shadow light of a town: each function ignores its arguments and does
 * nothing but pass its own name to NotBuilt().
 */
#include "town/sky.h"

#include "core/not_built.h"

void EdSetLightParam(float, int, const EDIT_MAP_INFO&, CFrameVu1*) { NotBuilt("EdSetLightParam"); }
void EdDrawSky(float, std::span<CFrameVu1* const, 4>, std::span<CFrame* const, 4>, CFrameVu1*, const CCamera&,
               const EDIT_MAP_INFO&) {
    NotBuilt("EdDrawSky");
}
void EdDrawLensFlare(float, std::span<CFrame* const, 4>) { NotBuilt("EdDrawLensFlare"); }
void EdLimitShadowLight(Matrix&, float) { NotBuilt("EdLimitShadowLight"); }

// What drawing a floor shares: its texture blocks, and textures that move.

#pragma once

inline constexpr int kWaterBlock = 1;  // holds "water_buff", the picture that shows through water
inline constexpr int kFloorBlock = 3;
inline constexpr int kFireBlock = 14;  // with the render target of fires
inline constexpr int kMiniMapBlock = 31;
inline constexpr int kSplashBlock = 68;
inline constexpr int kTrapBlock = 71;

// One frame; the floor's block has been reloaded.
void StepFloorTextures();

// What drawing a floor shares.

#pragma once

// One frame; the floor's block has been reloaded.
void StepFloorTextures();

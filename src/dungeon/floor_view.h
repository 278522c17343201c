// What drawing a floor shares.

#pragma once

// One frame; the floor's block has been reloaded.
void StepFloorTextures();

// As the party comes to a floor: its fires, pumps and blinds begin without a sound, and are heard as drawing places
// them.
void StartFloorSounds();

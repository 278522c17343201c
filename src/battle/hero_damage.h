// What is done to the hero.

#pragma once

// Hit volumes that reach him. Once a frame, after the monsters' step.
void HeroDamageStep();

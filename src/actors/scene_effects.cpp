/*
 * Defines the one SceneEffects object that the program shares.
 */
#include "actors/scene_effects.h"

// constinit has it ready before constructors of other globals run.
constinit SCENE_EFFECTS SceneEffects;

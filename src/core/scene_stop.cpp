/*
 * Defines the shared stop flags, which all start at 0.
 */
#include "core/scene_stop.h"

constinit SCENE_STOP SceneStop;

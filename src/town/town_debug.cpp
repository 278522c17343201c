/*
 * Development switches at their start: events run, everything else is off.
 */
#include "town/town_debug.h"

constinit int EdDebugCameraFlag = 0;
constinit int EdDebugMoveFlag = 0;
constinit int EdDebugParamDrawOff = 0;
constinit int EdDebugCharaDrawOff = 0;
constinit int EdDebugEventEnable = 1;

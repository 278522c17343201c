// Program modules for the disc.

#pragma once

#include "disc/writer.h"

// A module's file as the game loads it: the shared object with its seal (platform/overlay.h) behind it.
ByteVector SealModule(ByteVector module, unsigned interfaceVersion);

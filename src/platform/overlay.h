// Program modules on the disc.
//
// A module is a shared object with a seal behind it: interface version, size and checksum. It links nothing: the game
// exports its symbols to it. One function of it makes a fresh object behind an abstract class. At most one module is
// loaded; its code and data go when the next one comes.

#pragma once

#include <string>

struct OverlaySeal {
    char magic[8];           // "OVERLAY", zero-terminated
    unsigned interfaceVersion;
    unsigned size;           // bytes before the seal
    unsigned checksum;       // of these bytes: see OverlayChecksum
    unsigned reserved;
};
inline constexpr char kOverlayMagic[8] = "OVERLAY";

unsigned OverlayChecksum(const void* data, unsigned size);

// Loads a module from the disc and calls its function `entry`. Null, with the reason in the message: missing, damaged,
// made for another interface, or not a module. The module before it is unloaded first in any case.
void* LoadOverlayModule(const char* discName, const char* entry, unsigned interfaceVersion, std::string* message);
void UnloadOverlayModule();

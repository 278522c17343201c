// Program modules on the disc.
//
// A module is a shared object with a seal behind it: interface version, size and checksum. It links nothing: the game
// exports its symbols to it. One function of it makes a fresh object behind an abstract class. At most one module is
// loaded; its code and data go when the next one comes.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

// The last bytes of a module's file.
struct OverlaySeal {
    char magic[8];
    uint32_t interfaceVersion;
    uint32_t size;      // bytes before the seal
    uint32_t checksum;  // of these bytes
    uint32_t reserved;
};
inline constexpr char kOverlayMagic[8] = "OVERLAY";

constexpr uint32_t OverlayChecksum(std::span<const std::byte> module) {
    uint32_t sum = 2166136261;
    for (const std::byte value : module) sum = (sum ^ static_cast<uint32_t>(value)) * 16777619;
    return sum;
}

// Loads a module from the disc and calls its function `entry`. Null, with the reason in the message: missing, damaged,
// made for another interface, or not a module. The module before it is unloaded first in any case.
void* LoadOverlayModule(const char* discName, const char* entry, unsigned interfaceVersion, std::string* message);
void UnloadOverlayModule();

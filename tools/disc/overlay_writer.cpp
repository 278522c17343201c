/*
 * Puts a filled seal behind a module's bytes.
 */
#include "disc/overlay_writer.h"

#include "platform/overlay.h"

ByteVector SealModule(ByteVector module, unsigned interfaceVersion) {
    OverlaySeal seal{};
    std::memcpy(seal.magic, kOverlayMagic, sizeof seal.magic);
    seal.interfaceVersion = interfaceVersion;
    seal.size = static_cast<uint32_t>(module.size());
    // Taken before the seal is appended, so size and checksum are those of the module alone.
    seal.checksum = OverlayChecksum(module);
    const auto bytes = std::as_bytes(std::span(&seal, 1));
    module.insert(module.end(), bytes.begin(), bytes.end());
    return module;
}

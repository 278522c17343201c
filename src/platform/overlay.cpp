#include "platform/overlay.h"

#include <dlfcn.h>

#include <cstring>
#include <vector>

#include "platform/disc.h"

static void* loadedModule = nullptr;

void UnloadOverlayModule() {
    if (loadedModule) dlclose(loadedModule);
    loadedModule = nullptr;
}

// Null, or what is wrong with the file.
static const char* FindFault(std::span<const std::byte> file, unsigned interfaceVersion) {
    OverlaySeal seal;
    if (file.size() < sizeof seal) return "isn't a whole module";
    const std::span<const std::byte> module = file.first(file.size() - sizeof seal);
    std::memcpy(&seal, module.data() + module.size(), sizeof seal);
    if (std::memcmp(seal.magic, kOverlayMagic, sizeof seal.magic) != 0) return "isn't a whole module";
    if (seal.size != module.size() || seal.checksum != OverlayChecksum(module)) return "is damaged";
    if (seal.interfaceVersion != interfaceVersion) return "was made for another version of the game";
    return nullptr;
}

void* LoadOverlayModule(const char* discName, const char* entry, unsigned interfaceVersion, std::string* message) {
    UnloadOverlayModule();
    const std::string name = discName;
    std::vector<std::byte> file;
    if (!ReadDiscFile(discName, file)) {
        *message = name + " is missing from the disc";
        return nullptr;
    }
    if (const char* fault = FindFault(file, interfaceVersion)) {
        *message = name + " " + fault;
        return nullptr;
    }
    loadedModule = dlopen(DiscFilePath(discName).c_str(), RTLD_LAZY | RTLD_LOCAL);
    void* const make = loadedModule ? dlsym(loadedModule, entry) : nullptr;
    if (!make) {
        *message = name + " can't be loaded: " + dlerror();
        UnloadOverlayModule();
        return nullptr;
    }
    return reinterpret_cast<void* (*)()>(make)();
}

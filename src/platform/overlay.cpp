/*
 * Reads a module's whole file from the disc, checks the seal at its end, copies it into a memory
 * file, opens that with dlopen and calls the named function, whose result goes to the caller. The
 * handle and the descriptor of the one loaded module are static: a new load starts by releasing
 * them, and a failed one ends that way.
 */
#include "platform/overlay.h"

#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstring>
#include <vector>

#include "platform/disc.h"

static void* loadedModule = nullptr;
static int loadedFile = -1;

// Works with nothing loaded and after a half-done load. Objects made by the module mustn't be used
// afterwards, since their code goes with it.
void UnloadOverlayModule() {
    if (loadedModule) dlclose(loadedModule);
    if (loadedFile >= 0) close(loadedFile);
    loadedModule = nullptr;
    loadedFile = -1;
}

// A copy in memory: what runs is what was checked, and a disc that is made anew meanwhile doesn't pull it away from
// under the game. Its name keeps its meaning for debuggers, which look from outside.
static void* OpenCopy(std::span<const std::byte> file) {
    loadedFile = memfd_create("module", MFD_CLOEXEC);
    if (loadedFile < 0 || write(loadedFile, file.data(), file.size()) != static_cast<ssize_t>(file.size())) {
        return nullptr;
    }
    const std::string path = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(loadedFile);
    return dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
}

// Null, or what is wrong with the file.
static const char* FindFault(std::span<const std::byte> file, unsigned interfaceVersion) {
    OverlaySeal seal;
    // The seal takes 24 bytes: a file of 1024 leaves a module of 1000, and seal.size must say
    // 1000.
    if (file.size() < sizeof seal) return "isn't a whole module";
    const std::span<const std::byte> module = file.first(file.size() - sizeof seal);
    // Copied out, since the seal can lie at an address that isn't aligned for its numbers.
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
    loadedModule = OpenCopy(file);
    void* const make = loadedModule ? dlsym(loadedModule, entry) : nullptr;
    if (!make) {
        // Asked before unloading, since dlclose may replace the error. It can be null: without a
        // filled memory file dlopen never ran.
        const char* const reason = dlerror();
        *message = name + " can't be loaded: " + (reason ? reason : "no memory for it");
        UnloadOverlayModule();
        return nullptr;
    }
    return reinterpret_cast<void* (*)()>(make)();
}

#include "platform/address.h"

#include <dlfcn.h>
#include <sys/mman.h>

#include "platform/stop.h"

// Set by the linker around everything that the program's file maps into memory.
extern "C" char __executable_start[];
extern "C" char __bss_start[];  // what begins as zeros: nearly all of it
extern "C" char _end[];

static uint64_t ImageSize() {
    return reinterpret_cast<uintptr_t>(_end) - reinterpret_cast<uintptr_t>(__executable_start);
}

uint32_t BusAddress(const void* pointer) {
    if (!pointer) return 0;
    const uintptr_t distance = reinterpret_cast<uintptr_t>(pointer) - reinterpret_cast<uintptr_t>(__executable_start);
    if (distance >= ImageSize()) Stop("%p has no address: it isn't the program's static memory\n", pointer);
    return static_cast<uint32_t>(distance);
}

void* BusPointer(uint32_t address) {
    if (address == 0) return nullptr;
    if (!IsBusRange(address, 1)) Stop("address %#x lies outside the program\n", address);
    return __executable_start + address;
}

const char* NameOfObject(const void* object) {
    Dl_info found;
    return dladdr(object, &found) && found.dli_sname ? found.dli_sname : "an object without a name";
}

void FetchMemory() {
    constexpr uintptr_t kPage = 4096;
    const uintptr_t first = reinterpret_cast<uintptr_t>(__bss_start) & ~(kPage - 1);
    // Older hosts don't know this; there the memory comes when it is used.
    madvise(reinterpret_cast<void*>(first), reinterpret_cast<uintptr_t>(_end) - first, MADV_POPULATE_WRITE);
}

bool IsBusRange(uint32_t address, uint64_t size) {
    const uint64_t imageSize = ImageSize();
    return address != 0 && address < imageSize && size <= imageSize - address;
}

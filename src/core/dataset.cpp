/*
 * Serves arenas from two static stores. Units come from the front of an arena's own storage;
 * objects come from chunks that the arenas share, in runs linked from the newest back. Clear() and
 * SetStorage() give an arena's runs back and start its units again. A layout begins with
 * EmptyDataBuffer(), after which SetDataBuffer() and CarveDataBuffer() cut pieces from
 * GlobalDataBuffer; addresses from the old layout are invalid from then on.
 */
#include "core/dataset.h"

#include <sanitizer/asan_interface.h>

#include <algorithm>
#include <cstring>

#include "platform/address.h"
#include "platform/stop.h"

static constexpr int kGlobalUnits = 1690000;
static constexpr int kSystemMesUnits = 6000;

alignas(64) static std::byte globalStorage[static_cast<size_t>(kGlobalUnits) * kUnitSize];
alignas(64) static std::byte systemMesStorage[static_cast<size_t>(kSystemMesUnits) * kUnitSize];

constinit CDataAlloc2 GlobalDataBuffer{Bytes(globalStorage), true};
constinit CDataAlloc2 SystemMesBuffer{Bytes(systemMesStorage), true};
constinit CDataAlloc2 VisualData;
constinit CDataAlloc2 MotionData;
constinit CDataAlloc2 TextureData;
constinit CDataAlloc2 WaterData;
constinit CDataAlloc2 ActiveData0;
constinit CDataAlloc2 ActiveData1;
constinit CDataAlloc2* ActiveData = &ActiveData0;
constinit CDataAlloc2 WorkBuffer;
constinit Bytes read_buffer;

// The object store: static memory in chunks of equal size. An arena holds a list of runs; a run is one or more chunks
// side by side, filled from its front. Arenas return their runs in any order.
static constexpr int kChunkSize = 8192;
static constexpr int kChunks = 4096;

struct ObjectRun {
    int chunks = 0;   // 0: no run starts here
    int next = -1;    // the arena's run before this one
    size_t used = 0;  // bytes
};

alignas(64) static std::byte objectStorage[static_cast<size_t>(kChunkSize) * kChunks];
static ObjectRun objectRuns[kChunks];  // by first chunk
static bool chunkTaken[kChunks];
static int firstFreeChunk = 0;  // none before this one is free

static std::byte* ChunkAddress(int chunk) { return objectStorage + static_cast<size_t>(chunk) * kChunkSize; }

// First fit: counts free chunks in a row until enough lie side by side. 20,000 bytes need 3
// chunks; if the third free one in a row is chunk 7, the run starts at 7 + 1 - 3 = 5.
static int TakeRun(size_t size) {
    const size_t chunks = std::max<size_t>(1, (size + kChunkSize - 1) / kChunkSize);
    size_t freeInRow = 0;
    for (int i = firstFreeChunk; i < kChunks; i++) {
        freeInRow = chunkTaken[i] ? 0 : freeInRow + 1;
        if (freeInRow < chunks) continue;
        const int first = i + 1 - static_cast<int>(chunks);
        std::fill_n(chunkTaken + first, chunks, true);
        // A run placed further back leaves the mark alone, since the smaller gap there is still
        // free for others.
        if (first == firstFreeChunk) firstFreeChunk = i + 1;
        objectRuns[first] = {.chunks = static_cast<int>(chunks)};
        return first;
    }
    Stop("No room for %zu bytes of objects\n", size);
}

// Returns the run before it.
static int GiveBackRun(int first) {
    const ObjectRun run = objectRuns[first];
    std::fill_n(chunkTaken + first, run.chunks, false);
    firstFreeChunk = std::min(firstFreeChunk, first);
    objectRuns[first] = {};
    ASAN_POISON_MEMORY_REGION(ChunkAddress(first), static_cast<size_t>(run.chunks) * kChunkSize);
    return run.next;
}

void* CDataAlloc2::MakeRoom(size_t size) {
    // Checked before rounding, which could wrap a huge size round to a small one.
    if (size > sizeof objectStorage) Stop("No room for %zu bytes of objects\n", size);
    size = (size + kUnitSize - 1) / kUnitSize * kUnitSize;  // each object starts aligned
    // What is left of the older run stays unused until the arena is emptied: with 8,000 of 8,192
    // bytes filled, an object of 200 bytes (208 rounded) opens a new run.
    if (objectRun < 0 || size > objectRuns[objectRun].chunks * size_t{kChunkSize} - objectRuns[objectRun].used) {
        const int run = TakeRun(size);
        objectRuns[run].next = objectRun;
        objectRun = run;
    }
    std::byte* room = ChunkAddress(objectRun) + objectRuns[objectRun].used;
    objectRuns[objectRun].used += size;
    ASAN_UNPOISON_MEMORY_REGION(room, size);
    return room;
}

void CDataAlloc2::SetStorage(Bytes storage, bool isExclusive) {
    while (objectRun >= 0) objectRun = GiveBackRun(objectRun);
    base = storage.data();
    capacity = static_cast<int>(storage.size() / kUnitSize);
    exclusive = isExclusive;
    // Comes last: it poisons the new memory, so base, capacity and exclusive must be set by now.
    Clear();
}

void CDataAlloc2::Clear() {
    used = 0;
    while (objectRun >= 0) objectRun = GiveBackRun(objectRun);
    if (exclusive) ASAN_POISON_MEMORY_REGION(base, static_cast<size_t>(capacity) * kUnitSize);
}

bool CDataAlloc2::Holds(const void* object) const {
    for (int run = objectRun; run >= 0; run = objectRuns[run].next) {
        const std::byte* const first = ChunkAddress(run);
        if (object >= first && object < first + objectRuns[run].used) return true;
    }
    return false;
}

// Checks nothing: callers compare with Free() first.
std::byte* CDataAlloc2::Place(int units) {
    std::byte* block = base + static_cast<size_t>(used) * kUnitSize;
    used += units;
    ASAN_UNPOISON_MEMORY_REGION(block, static_cast<size_t>(units) * kUnitSize);
    return block;
}

void CDataAlloc2::StopFull(int64_t wanted) const {
    Stop("Alocation Error! %lld/%d in %s\n", static_cast<long long>(wanted), capacity, NameOfObject(this));
}

std::byte* CDataAlloc2::Alloc(int units) {
    if (units < 0 || units > Free()) StopFull(used);
    return Place(units);
}

std::byte* CDataAlloc2::Alloc64(int units) {
    Align64();
    if (units < 0 || units > Free()) StopFull(int64_t{used} + units);
    return Place(units);
}

// Rounds the address, not the unit count, since the base itself may lie off a 64-byte boundary.
// With an aligned base and 5 units used, the next byte is 80, 48 bytes short of 128, so 3 units
// are skipped; the outer % 64 makes it 0 when already aligned.
void CDataAlloc2::Align64() {
    const uintptr_t next = reinterpret_cast<uintptr_t>(base) + static_cast<uintptr_t>(used) * kUnitSize;
    used += static_cast<int>((64 - next % 64) % 64 / kUnitSize);
    if (used > capacity) StopFull(used);
}

// Takes nothing: the next Alloc() returns the same address, so it must follow before anyone else
// allocates.
Bytes CDataAlloc2::Rest() {
    const Bytes rest(base + static_cast<size_t>(used) * kUnitSize, static_cast<size_t>(Free()) * kUnitSize);
    ASAN_UNPOISON_MEMORY_REGION(rest.data(), rest.size());
    return rest;
}

Bytes CarveDataBuffer(int units) { return {GlobalDataBuffer.Alloc64(units), static_cast<size_t>(units) * kUnitSize}; }

// The arenas of the current layout, whoever owns them.
static constexpr size_t kMaxArenas = 64;
static CDataAlloc2* carvedArenas[kMaxArenas];
static size_t carvedCount = 0;

// A second call for the same arena moves it to a new piece, and the old one stays used until the
// layout ends. The arena must live that long, since EmptyDataBuffer() still calls it.
void SetDataBuffer(CDataAlloc2* arena, int units) {
    if (std::find(carvedArenas, carvedArenas + carvedCount, arena) == carvedArenas + carvedCount) {
        if (carvedCount == kMaxArenas) Stop("More than %zu arenas in a memory layout\n", kMaxArenas);
        carvedArenas[carvedCount++] = arena;
    }
    arena->SetStorage(CarveDataBuffer(units), true);
}

// Loaders rely on cleared memory; what was never handed out is still clear.
void EmptyDataBuffer() {
    // With a capacity of 0, an arena that is asked for units before it gets a new piece stops the
    // program.
    for (size_t i = 0; i < carvedCount; i++) carvedArenas[i]->SetStorage({});
    carvedCount = 0;
    read_buffer = {};
    const size_t written = static_cast<size_t>(GlobalDataBuffer.Used()) * kUnitSize;
    // Arenas poisoned their pieces when they got them, and memset would be reported there.
    ASAN_UNPOISON_MEMORY_REGION(globalStorage, written);
    std::memset(globalStorage, 0, written);
    GlobalDataBuffer.Clear();
}

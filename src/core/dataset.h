// Memory.
//
// There is no heap. One large static buffer is carved into named arenas when a mode starts. An arena hands out units
// of 16 bytes from the front and is emptied as a whole; running out of one is a planning error and stops the program.
// Raw data (pictures, vertex streams, file contents, script stacks) takes units. C++ objects are made with Make(): they
// lie beside the units, so that the planned sizes don't depend on the size of a pointer, and live until the arena is
// emptied. They must be plain: nothing runs when they go. Both are static memory and have bus addresses.
//
// In builds with sanitizers, touching the part of an arena that isn't handed out ends the program with a report.

#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <span>
#include <type_traits>

#include "platform/reader.h"

inline constexpr int kUnitSize = 16;

class CDataAlloc2 {
public:
    constexpr CDataAlloc2() = default;
    // Over 16-byte aligned memory that the caller keeps. `exclusive`: only this arena uses it, so it can be watched.
    constexpr explicit CDataAlloc2(Bytes storage, bool exclusive = false)
        : base(storage.data()), capacity(static_cast<int>(storage.size() / kUnitSize)), exclusive(exclusive) {}
    // Two arenas with the same objects would both give them back.
    CDataAlloc2(const CDataAlloc2&) = delete;
    CDataAlloc2& operator=(const CDataAlloc2&) = delete;

    // Moves the arena to other memory, empty.
    void SetStorage(Bytes storage, bool exclusive = false);

    std::byte* Alloc(int units);
    // Starts on a 64-byte boundary.
    std::byte* Alloc64(int units);
    void Align64();

    // `count` objects in one array, each as its default constructor makes it.
    template <typename T>
    T* Make(int count = 1) {
        static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= kUnitSize);
        auto* objects = static_cast<T*>(MakeRoom(sizeof(T) * static_cast<size_t>(count)));
        for (int i = 0; i < count; i++) new (objects + i) T();
        return objects;
    }

    // Empties the arena: everything handed out is gone. An arena that goes out of scope with objects is cleared first.
    void Clear();

    // Whether the arena has made this object.
    bool Holds(const void* object) const;

    // What is still free, for those who don't know the size yet: they write here and take the units after.
    Bytes Rest();

    int Used() const { return used; }
    int Capacity() const { return capacity; }
    int Free() const { return capacity - used; }

private:
    [[noreturn]] void StopFull(int64_t wanted) const;
    std::byte* Place(int units);
    void* MakeRoom(size_t size);

    std::byte* base = nullptr;
    int used = 0;  // units
    int capacity = 0;
    int objectRun = -1;  // the newest of its runs in the object store
    bool exclusive = false;
};

extern CDataAlloc2 GlobalDataBuffer;  // all others are carved from this one
extern CDataAlloc2 SystemMesBuffer;   // the system message file

extern CDataAlloc2 VisualData;   // model visuals and frames
extern CDataAlloc2 MotionData;   // motion data
extern CDataAlloc2 TextureData;  // the texture manager's images
extern CDataAlloc2 WaterData;    // water surfaces
extern CDataAlloc2 ActiveData0;  // data of one frame, referred to by its display list: two halves
extern CDataAlloc2 ActiveData1;
extern CDataAlloc2* ActiveData;  // the half of the frame being built
extern CDataAlloc2 WorkBuffer;   // scratch, emptied every frame
extern Bytes read_buffer;        // where files arrive before their data is placed

// A memory layout: EmptyDataBuffer(), then pieces of the global buffer, one after the other. Emptying it takes their
// memory from all arenas of the old layout, those of a mode's own too. Sizes in units.
void EmptyDataBuffer();
void SetDataBuffer(CDataAlloc2* arena, int units);
Bytes CarveDataBuffer(int units);

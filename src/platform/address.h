// The console's 32-bit addresses.
//
// Display lists and script cells hold addresses in 32 bits. An address is a thing's distance from the start of the
// program's image, so only static memory has one: the arenas, and tables of the program. The null pointer is 0.

#pragma once

#include <cstdint>

// Stops the program for memory that isn't the program's own static memory (heap, stack, modules).
uint32_t BusAddress(const void* pointer);

// Stops the program for an address outside the image.
void* BusPointer(uint32_t address);

// A global's name in the source, for messages.
const char* NameOfObject(const void* object);

// Has the host provide the static memory now. Bit by bit, while the game runs, that would cost a blank now and then.
void FetchMemory();

// Whether `size` bytes from the address on lie inside the image: for addresses that come from data.
bool IsBusRange(uint32_t address, uint64_t size);

// DMA: sending display lists.
//
// A list is executed whole and in order within sceDmaSend, so there is never anything to wait for. An unknown tag or
// an address outside the program's memory stops the program with its place in the list.

#pragma once

#include <cstdint>

void sceDmaReset(int mode);
void sceDmaSend(const uint32_t* list);

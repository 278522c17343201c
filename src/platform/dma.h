// DMA: sending display lists.
//
// A list is executed whole and in order within sceDmaSend, so there is never anything to wait for. An unknown tag or
// an address outside the program's memory stops the program with its place in the list.

#pragma once

#include <cstdint>

struct sceDmaChan;

void sceDmaReset(int mode);
// 1: VIF1, where all lists go. 2 and 8 (GIF, scratch-pad) are there to be waited for.
sceDmaChan* sceDmaGetChan(int channel);
void sceDmaSend(sceDmaChan* channel, const uint32_t* list);
void sceDmaSync(sceDmaChan* channel, int, int);

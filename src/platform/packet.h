// Display lists.
//
// A list is written into the caller's memory in the console's own words: DMA tags, VIF codes, GIF tags, register
// writes. Nothing happens before it is sent (dma.h); then everything acts in the order in which it was appended.
// Sizes are filled in when an element is closed. A list that outgrows its memory stops the program.
//
// Register writes stand in a bracket:
//     sceVif1PkCnt(packet, 0);
//     sceVif1PkOpenDirectCode(packet, 0);
//     sceVif1PkOpenGifTag(packet, GiftagAD);
//     sceVif1PkAddGsAD(packet, kGsTEXFLUSH, 0);
//     sceVif1PkCloseGifTag(packet);
//     sceVif1PkCloseDirectCode(packet);

#pragma once

#include <cstdint>
#include <span>

#include "platform/dma_codes.h"

struct sceGifTag {
    uint64_t NLOOP : 15 = 0;
    uint64_t EOP : 1 = 0;
    uint64_t unused1 : 30 = 0;
    uint64_t PRE : 1 = 0;
    uint64_t PRIM : 11 = 0;
    uint64_t FLG : 2 = 0;  // 0 packed, 2 image
    uint64_t NREG : 4 = 0;
    uint64_t REGS = 0;
};
static_assert(sizeof(sceGifTag) == 16);
// Each quadword behind it is a register write.
inline constexpr sceGifTag GiftagAD{.EOP = 1, .NREG = 1, .REGS = kGifAD};

struct sceVif1Packet {
    uint32_t* pCurrent = nullptr;  // where the next word goes
    uint32_t* pBase = nullptr;     // 16-byte aligned
    uint32_t* pEnd = nullptr;
    uint32_t* pDmaTag = nullptr;  // open elements, null when closed
    uint32_t* pDirectCode = nullptr;
    uint32_t* pGifTag = nullptr;
};

void sceVif1PkInit(sceVif1Packet* packet, std::span<uint32_t> area);
// Empties the list.
void sceVif1PkReset(sceVif1Packet* packet);

// Each begins a new element and closes the one before. The last argument is always 0.
void sceVif1PkCnt(sceVif1Packet* packet, int);
void sceVif1PkCall(sceVif1Packet* packet, const uint32_t* chain, int);
void sceVif1PkEnd(sceVif1Packet* packet, int);
// Closes the open element and pads to 16 bytes: raw elements may follow at pCurrent, taken with sceVif1PkReserve.
void sceVif1PkTerminate(sceVif1Packet* packet);
// Room for so many words; returns where it starts.
uint32_t* sceVif1PkReserve(sceVif1Packet* packet, int words);

void sceVif1PkOpenDirectCode(sceVif1Packet* packet, int);
void sceVif1PkCloseDirectCode(sceVif1Packet* packet);
void sceVif1PkOpenGifTag(sceVif1Packet* packet, const sceGifTag& tag);
void sceVif1PkCloseGifTag(sceVif1Packet* packet);
void sceVif1PkAddGsAD(sceVif1Packet* packet, uint8_t gsRegister, uint64_t value);
// Sends a picture from where it lies (static memory) into graphics memory.
void sceVif1PkRefLoadImage(sceVif1Packet* packet, int base, int format, int bufferWidth, const void* data,
                           int quadwords, int x, int y, int width, int height);

// Words of display lists, shared by the code that writes them and the code that executes them.

#pragma once

#include <cstdint>

// A DMA tag is four words: count and kind, address, and two VIF codes.
enum DmaTagId : uint32_t {
    kDmaCnt = 1,   // the data follows the tag, and then the next tag
    kDmaRef = 3,   // the data lies at the address; the next tag follows this one
    kDmaCall = 5,  // goes on at the address until a return
    kDmaRet = 6,
    kDmaEnd = 7,
};
constexpr uint32_t DmaTag(DmaTagId id, uint32_t quadwords) { return id << 28 | quadwords; }

enum VifCommand : uint32_t {
    kVifNop = 0x00,
    kVifOffset = 0x02,
    kVifBase = 0x03,
    kVifFlush = 0x11,
    kVifFlushA = 0x13,
    kVifStart = 0x14,     // MSCAL: runs the program from an address
    kVifContinue = 0x17,  // MSCNT: runs it on
    kVifProgram = 0x4A,   // MPG: selects a program by number
    kVifDirect = 0x50,    // quadwords for the GIF
    kVifUnpack = 0x6C,    // quadwords for the vector unit's memory
};
inline constexpr uint32_t kVifBufferRelative = 0x8000;  // UNPACK: the address counts from the current buffer

constexpr uint32_t VifCode(VifCommand command, uint32_t immediate, uint32_t count = 0) {
    return command << 24 | (count & 0xFF) << 16 | (immediate & 0xFFFF);
}

inline constexpr uint64_t kGifPacked = 0;
inline constexpr uint64_t kGifImage = 2;
inline constexpr uint64_t kGifAD = 0xE;  // the register descriptor: each quadword names its register

// Pictures are sent in pieces of at most so many quadwords.
inline constexpr int kMaxImageQuadwords = 16384;

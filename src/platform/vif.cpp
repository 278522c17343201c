/*
 * Splits a display list into codes, which it executes, and their data, which goes to the GIF or to
 * the vector unit. A code sets how many quadwords are due, and the words behind it count as data
 * until that number is used up. This state lives in the object, so data may go on in the next
 * Transfer. Buffer-relative unpacks also record their batch, which a start code hands to Vu1Run
 * before it changes buffers.
 */
#include "platform/vif.h"

#include <algorithm>
#include <cstring>

#include "platform/dma_codes.h"
#include "platform/stop.h"
#include "platform/vu1.h"

void Vif1::Transfer(const uint32_t* words, int count, const uint32_t* list) {
    const uint32_t* const end = words + count;
    while (words < end) {
        const int quadwords = static_cast<int>(end - words) / 4;
        if (directLeft > 0 && quadwords > 0) {
            const int piece = std::min(directLeft, quadwords);
            gif.Transfer(words, piece);
            directLeft -= piece;
            words += piece * 4;
        } else if (unpackLeft > 0 && quadwords > 0) {
            // Stops at the end of the unit's memory, and the next turn goes on at 0: ten quadwords
            // for address 1020 are split into 4 and 6.
            const int piece = std::min({unpackLeft, quadwords, kVu1Quadwords - unpackAddress});
            Unpack(words, piece);
            words += piece * 4;
        } else {
            // Fewer than four words are read as codes even while data is due, so a short piece can
            // end with a code after the one that announces the data.
            Execute(*words, words - list);
            words++;
        }
    }
}

void Vif1::Unpack(const uint32_t* words, int quadwords) {
    const auto size = static_cast<size_t>(quadwords) * 16;
    // Such a batch is never copied to vu1Memory, so the caller's words must stay unchanged until
    // the programs have run.
    if (unpacksBatch && batch.empty() && quadwords == unpackLeft) {
        // Nearly always a batch comes in one piece. The programs read it where it lies.
        batch = {reinterpret_cast<const std::byte*>(words), size};
    } else {
        std::byte* const place = &vu1Memory[unpackAddress * 16];
        std::memcpy(place, words, size);
        // Pieces join into one span only if they touch in memory.
        const bool goesOn = !batch.empty() && batch.data() + batch.size() == place;
        if (unpacksBatch) batch = goesOn ? std::span(batch.data(), batch.size() + size) : std::span(place, size);
    }
    unpackLeft -= quadwords;
    unpackAddress = (unpackAddress + quadwords) % kVu1Quadwords;
}

void Vif1::Execute(uint32_t code, ptrdiff_t offsetInList) {
    const int immediate = static_cast<int>(code & 0xFFFF);
    const int count = static_cast<int>(code >> 16 & 0xFF);
    switch (code >> 24) {
        case kVifNop:
        case kVifFlush:
        case kVifFlushA: break;
        case kVifBase: base = immediate; break;
        case kVifOffset:
            // Starts over with the first buffer. With base 8 and offset 500, batches then go to 8,
            // 508, 8 and so on, changing at each start.
            offset = immediate;
            secondBuffer = false;
            break;
        case kVifStart:
        case kVifContinue:
            Vu1Run(batch, code >> 24 == kVifStart && immediate == 0);
            secondBuffer = !secondBuffer;
            break;
        case kVifProgram: Vu1Select(immediate); break;
        case kVifDirect: directLeft = immediate; break;
        case kVifUnpack:
            // The field has eight bits, so 0 stands for 256.
            unpackLeft = count ? count : 256;
            unpacksBatch = immediate & kVifBufferRelative;
            // Unpack takes an empty batch as the sign that this is the first piece.
            if (unpacksBatch) batch = {};
            unpackAddress = immediate & 0x3FF;
            if (unpacksBatch) unpackAddress += base + (secondBuffer ? offset : 0);
            unpackAddress %= kVu1Quadwords;
            break;
        default: Stop("unknown VIF code %08x at word %td of the display list\n", code, offsetInList);
    }
}

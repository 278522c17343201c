/*
 * Cuts a stream of quadwords into GIF tags and what they announce. The two counters tell what the
 * next quadword is: picture data, a register write or, when both are 0, a new tag. They outlive a
 * call, so a packet may break off after any quadword and go on in the next Transfer.
 */
#include "platform/gif.h"

#include <cstring>

#include "platform/dma_codes.h"
#include "platform/gs.h"
#include "platform/packet.h"
#include "platform/stop.h"

void GifPath::Transfer(const uint32_t* quadwords, int count) {
    const uint32_t* const end = quadwords + count * 4;
    while (quadwords < end) {
        if (imageLeft > 0) {
            const int available = static_cast<int>(end - quadwords) / 4;
            const int piece = imageLeft < available ? imageLeft : available;
            GsWriteImage(std::as_bytes(std::span(quadwords, static_cast<size_t>(piece) * 4)));
            imageLeft -= piece;
            quadwords += piece * 4;
            continue;
        }
        if (registersLeft > 0) {
            uint64_t value;
            std::memcpy(&value, quadwords, sizeof value);
            // The value fills the first two words; the register's number is the low byte of the
            // third.
            GsWriteRegister(static_cast<uint8_t>(quadwords[2]), value);
            registersLeft--;
            quadwords += 4;
            continue;
        }
        sceGifTag tag;
        std::memcpy(static_cast<void*>(&tag), quadwords, sizeof tag);
        const bool namesRegisters = tag.FLG == kGifPacked && (tag.REGS & 0xF) == kGifAD;
        if (tag.FLG == kGifImage) {
            imageLeft = static_cast<int>(tag.NLOOP);
        } else if (namesRegisters) {
            // An NREG of 0 stands for 16: NLOOP 3 then announces 48 register writes.
            registersLeft = static_cast<int>(tag.NLOOP) * (tag.NREG ? static_cast<int>(tag.NREG) : 16);
        } else {
            Stop("unknown GIF tag %08x %08x %08x %08x\n", quadwords[0], quadwords[1], quadwords[2], quadwords[3]);
        }
        quadwords += 4;
    }
}

/*
 * Appends words to a display list in the caller's memory; all of them are taken through one
 * function that checks for room. DMA elements, DIRECT codes and GIF tags nest in this order: each
 * opening function remembers where its header lies, and the closing one works out the size from
 * the distance to pCurrent and writes it there. So the inner brackets must be closed before the
 * next DMA element begins, which closes only the DMA element before it.
 */
#include "platform/packet.h"

#include <cstring>

#include "platform/address.h"
#include "platform/gs_registers.h"
#include "platform/stop.h"

// Compares with the room that is left before moving pCurrent, so the pointer never passes pEnd.
// The words keep what was in them; the caller has to fill them.
static uint32_t* Take(sceVif1Packet* packet, int words) {
    uint32_t* start = packet->pCurrent;
    if (words > packet->pEnd - start) Stop("display list full: %td words\n", packet->pEnd - packet->pBase);
    packet->pCurrent += words;
    return start;
}

static void PutQuadword(sceVif1Packet* packet, uint64_t low, uint64_t high) {
    uint32_t* words = Take(packet, 4);
    std::memcpy(words, &low, 8);
    std::memcpy(words + 2, &high, 8);
}

// Codes fill up with zeros (no operation) until the position within the quadword is reached.
static void PadTo(sceVif1Packet* packet, int wordInQuadword) {
    while ((packet->pCurrent - packet->pBase) % 4 != wordInQuadword) *Take(packet, 1) = 0;
}

// With no tag open it only pads, so it may be called again after the list was terminated.
static void CloseElement(sceVif1Packet* packet) {
    PadTo(packet, 0);
    if (!packet->pDmaTag) return;
    // The tag's own quadword doesn't count: with the tag at word 0 and pCurrent at word 12 this
    // gives 12 / 4 - 1 = 2.
    const auto quadwords = (packet->pCurrent - packet->pDmaTag) / 4 - 1;
    *packet->pDmaTag = (*packet->pDmaTag & ~0xFFFFu) | static_cast<uint32_t>(quadwords);
    packet->pDmaTag = nullptr;
}

// Takes only half a quadword. The other two words are left for VIF codes, or become zeros when the
// element is closed. The size is 0 until then.
static void OpenElement(sceVif1Packet* packet, DmaTagId id, uint32_t address) {
    CloseElement(packet);
    packet->pDmaTag = packet->pCurrent;
    uint32_t* tag = Take(packet, 2);
    tag[0] = DmaTag(id, 0);
    tag[1] = address;
}

void sceVif1PkInit(sceVif1Packet* packet, std::span<uint32_t> area) {
    packet->pBase = area.data();
    packet->pEnd = area.data() + area.size();
    sceVif1PkReset(packet);
}

// Open elements are forgotten without their sizes being filled in; the memory itself isn't
// cleared.
void sceVif1PkReset(sceVif1Packet* packet) {
    packet->pCurrent = packet->pBase;
    packet->pDmaTag = packet->pDirectCode = packet->pGifTag = nullptr;
}

void sceVif1PkCnt(sceVif1Packet* packet, int) { OpenElement(packet, kDmaCnt, 0); }

// Closed at once, so it carries no data: the tag is padded to one quadword and its size stays 0.
// Another element has to be opened before anything is appended.
void sceVif1PkCall(sceVif1Packet* packet, const uint32_t* chain, int) {
    OpenElement(packet, kDmaCall, BusAddress(chain));
    CloseElement(packet);
}

void sceVif1PkEnd(sceVif1Packet* packet, int) { OpenElement(packet, kDmaEnd, 0); }

void sceVif1PkTerminate(sceVif1Packet* packet) { CloseElement(packet); }

uint32_t* sceVif1PkReserve(sceVif1Packet* packet, int words) { return Take(packet, words); }

// The code goes into the last word of a quadword, so that its data starts on the next one. Right
// behind a DMA tag in words 0 and 1, word 2 becomes zero and the code is word 3.
void sceVif1PkOpenDirectCode(sceVif1Packet* packet, int) {
    PadTo(packet, 3);
    packet->pDirectCode = Take(packet, 1);
}

void sceVif1PkCloseDirectCode(sceVif1Packet* packet) {
    // Less 1 for the code itself: with the code at word 3, a GIF tag and one register write end at
    // word 12, and (12 - 3 - 1) / 4 = 2.
    const auto quadwords = (packet->pCurrent - packet->pDirectCode - 1) / 4;
    *packet->pDirectCode = VifCode(kVifDirect, static_cast<uint32_t>(quadwords));
    packet->pDirectCode = nullptr;
}

void sceVif1PkOpenGifTag(sceVif1Packet* packet, const sceGifTag& tag) {
    packet->pGifTag = Take(packet, 4);
    std::memcpy(packet->pGifTag, &tag, sizeof tag);
}

// Counts the quadwords behind the tag as NLOOP, which fits tags with one register a loop, such as
// GiftagAD. The count has to stay below 0x8000, as the field has 15 bits.
void sceVif1PkCloseGifTag(sceVif1Packet* packet) {
    sceGifTag tag;
    std::memcpy(static_cast<void*>(&tag), packet->pGifTag, sizeof tag);
    tag.NLOOP = static_cast<uint64_t>((packet->pCurrent - packet->pGifTag) / 4 - 1) & 0x7FFF;
    std::memcpy(packet->pGifTag, &tag, sizeof tag);
    packet->pGifTag = nullptr;
}

// The value fills the lower half of the quadword and the register's number the upper, as a GIF tag
// with the A+D descriptor expects.
void sceVif1PkAddGsAD(sceVif1Packet* packet, uint8_t gsRegister, uint64_t value) {
    PutQuadword(packet, value, gsRegister);
}

// First sets up the transfer with register writes, then sends the data in pieces, each behind its
// own image tag. The data is only referred to, so it must stay unchanged until the list has been
// sent. No element is open at the end.
void sceVif1PkRefLoadImage(sceVif1Packet* packet, int base, int format, int bufferWidth, const void* data,
                           int quadwords, int x, int y, int width, int height) {
    sceVif1PkCnt(packet, 0);
    sceVif1PkOpenDirectCode(packet, 0);
    sceVif1PkOpenGifTag(packet, GiftagAD);
    sceVif1PkAddGsAD(packet, kGsBITBLTBUF,
                     sceGsBitbltbuf{.DBP = static_cast<uint64_t>(base) & 0x3FFF,
                                    .DBW = static_cast<uint64_t>(bufferWidth) & 0x3F,
                                    .DPSM = static_cast<uint64_t>(format) & 0x3F});
    sceVif1PkAddGsAD(packet, kGsTRXPOS,
                     sceGsTrxpos{.DSAX = static_cast<uint64_t>(x) & 0x7FF, .DSAY = static_cast<uint64_t>(y) & 0x7FF});
    sceVif1PkAddGsAD(
        packet, kGsTRXREG,
        sceGsTrxreg{.RRW = static_cast<uint64_t>(width) & 0xFFF, .RRH = static_cast<uint64_t>(height) & 0xFFF});
    sceVif1PkAddGsAD(packet, kGsTRXDIR, kHostToLocal);
    sceVif1PkCloseGifTag(packet);
    sceVif1PkCloseDirectCode(packet);

    const auto* bytes = static_cast<const std::byte*>(data);
    while (quadwords > 0) {
        const int piece = quadwords < kMaxImageQuadwords ? quadwords : kMaxImageQuadwords;
        sceVif1PkCnt(packet, 0);
        sceVif1PkOpenDirectCode(packet, 0);
        const sceGifTag image{.NLOOP = static_cast<uint64_t>(piece) & 0x7FFF, .EOP = 1, .FLG = kGifImage};
        // Written whole, without the GIF tag bracket: the data doesn't follow in the list, so its
        // length can't be measured there.
        std::memcpy(Take(packet, 4), &image, sizeof image);
        sceVif1PkCloseDirectCode(packet);
        // The reference is a raw element. It has to start on a quadword, and no open tag may
        // remain whose size would later count it in.
        CloseElement(packet);
        uint32_t* reference = Take(packet, 4);
        reference[0] = DmaTag(kDmaRef, static_cast<uint32_t>(piece));
        reference[1] = BusAddress(bytes);
        reference[2] = VifCode(kVifNop, 0);
        // This DIRECT takes the piece itself, which the DMA fetches from the address in word 1;
        // the one before it covered only the image tag.
        reference[3] = VifCode(kVifDirect, static_cast<uint32_t>(piece));
        bytes += piece * 16;
        quadwords -= piece;
    }
}

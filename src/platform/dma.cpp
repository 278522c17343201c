/*
 * Goes through a display list from tag to tag and feeds one VIF: first the two codes in the tag
 * itself, then the quadwords that the tag brings. The VIF is static, so its state lasts from one
 * list to the next until sceDmaReset replaces it. When the list ends, triangles that still wait
 * are finished.
 */
#include "platform/dma.h"

#include "platform/address.h"
#include "platform/dma_codes.h"
#include "platform/gs.h"
#include "platform/stop.h"
#include "platform/vif.h"

static Vif1 vif1;

void sceDmaReset(int) { vif1 = Vif1(); }

void sceDmaSend(const uint32_t* list) {
    constexpr int kMaxCalls = 2;
    const uint32_t* returns[kMaxCalls];
    int calls = 0;
    const uint32_t* tag = list;

    while (tag) {
        const int quadwords = static_cast<int>(tag[0] & 0xFFFF);
        const uint32_t* data = tag + 4;
        // Data and next tag follow the tag itself unless a case below says otherwise.
        const uint32_t* next = data + quadwords * 4;
        switch (tag[0] >> 28 & 7) {
            case kDmaCnt: break;
            case kDmaRef:
                if (!IsBusRange(tag[1], static_cast<uint64_t>(quadwords) * 16)) {
                    Stop("display list refers to %#x outside the program at word %td\n", tag[1], tag - list);
                }
                data = static_cast<const uint32_t*>(BusPointer(tag[1]));
                next = tag + 4;
                break;
            case kDmaCall:
                if (calls == kMaxCalls) Stop("display list calls too deep at word %td\n", tag - list);
                // The return goes on behind the call's own data, which is still transferred before
                // the jump.
                returns[calls++] = next;
                next = static_cast<const uint32_t*>(BusPointer(tag[1]));
                break;
            // A return without a call ends the list.
            case kDmaRet: next = calls > 0 ? returns[--calls] : nullptr; break;
            case kDmaEnd: next = nullptr; break;
            default: Stop("unknown DMA tag %08x at word %td of the display list\n", tag[0], tag - list);
        }
        vif1.Transfer(tag + 2, 2, list);
        vif1.Transfer(data, quadwords * 4, list);
        tag = next;
    }
    GsFinishDrawing();
}

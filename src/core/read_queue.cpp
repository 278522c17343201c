/*
 * Reads files from the disc in the background through a fixed array of slots. LoadFileBG() only
 * looks the file up and fills a slot; ReadBG(), called again and again, issues the read for the
 * first unfinished slot and later collects it. Because that slot stays current until it is done,
 * files arrive in the order in which they were queued.
 */
#include "core/read_queue.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>

#include "core/archive.h"
#include "core/numbers.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "platform/stop.h"

static BG_READ_SLOT bg_read_info[32];
static constexpr int kSlots = std::size(bg_read_info);
static int64_t old_vsync = -1;  // the vertical blank of the last step
static int firstTicket = 1;     // of this batch

static BG_READ_SLOT* CurrentSlot() {
    for (BG_READ_SLOT& slot : bg_read_info) {
        if (slot.inUse && !slot.done) return &slot;
    }
    return nullptr;
}

static bool IsReading() {
    const BG_READ_SLOT* slot = CurrentSlot();
    return slot && slot->issued;
}

void StartReadBG() {
    // The memory may get a new owner at once.
    if (IsReading()) sceCdBreak();
    // The slots are cleared only after the break, because IsReading() judges by them.
    std::ranges::fill(bg_read_info, BG_READ_SLOT());
    old_vsync = -1;
    // Moves past the tickets of the last batch: after 1 to 32 come 33 to 64. An old ticket 5 then
    // gives slot 5 - 33 = -28, which is refused. The remainder keeps the number from overflowing,
    // and adding kSlots keeps it above 0.
    firstTicket = firstTicket % (1 << 30) + kSlots;
}

void BreakReadBG() { StartReadBG(); }

Bytes AlignReadBuffer(Bytes buffer) {
    // The bytes up to the next multiple of 64: an address that is 16 past one gives 48. A buffer
    // smaller than that becomes empty.
    const size_t unaligned = -reinterpret_cast<uintptr_t>(buffer.data()) % 64;
    return buffer.subspan(std::min(unaligned, buffer.size()));
}

int LoadFileBG(const char* name, Bytes buffer, int* size) {
    if (size) *size = 0;
    if (!name || !*name || std::strlen(name) >= sizeof(BG_READ_SLOT::name)) return 0;
    BG_READ_SLOT* slot = std::ranges::find(bg_read_info, false, &BG_READ_SLOT::inUse);
    if (slot == std::end(bg_read_info)) return 0;
    if (reinterpret_cast<uintptr_t>(buffer.data()) % 64 != 0) {
        std::printf("/*/*/*/*/not 64byte align at %p %s\n", static_cast<void*>(buffer.data()), name);
    }
    const DATA_HEADER* file = SearchFile(name, buffer.size());
    if (!file) return 0;
    *slot = {.inUse = true,
             .buffer = buffer.first(static_cast<size_t>(file->size)),
             .size = file->size,
             .sector = file->sector};
    std::strcpy(slot->name, name);
    if (size) *size = file->size;
    return firstTicket + static_cast<int>(slot - bg_read_info);
}

static void EndRead(BG_READ_SLOT& slot) {
    if (sceCdGetError() == 0) {
        slot.done = true;
        return NoteFileRead(slot.name);
    }
    std::printf("error at %s\n", slot.name);
    // The slot stays first in line, so the next step of ReadBG() issues the same read again.
    slot.issued = false;
    if (++slot.failures >= kDiscReadAttempts) Stop("error at %s: the disc can't be read\n", slot.name);
}

void ReadBG() {
    const int64_t vsync = VBlankCount();
    // Further calls within the same vertical blank do nothing, so a busy loop can't speed up the
    // queue.
    if (vsync == old_vsync) return;
    old_vsync = vsync;
    BG_READ_SLOT* slot = CurrentSlot();
    if (!slot) return;
    if (!slot->issued) {
        // If the drive refuses the command, `issued` stays false and the next blank tries again.
        slot->issued = sceCdRead(slot->sector, slot->buffer);
    } else if (sceCdSync(1) == 0) {
        EndRead(*slot);
    }
}

int ReadBGSync() {
    ReadBG();
    return CurrentSlot() ? 1 : 0;
}

const BG_READ_SLOT* ReadBGFile(int ticket) { return ticket == 0 ? nullptr : GetReadBGFile(ticket - firstTicket); }

const BG_READ_SLOT* GetReadBGFile(int slot) {
    return Within(slot, kSlots) && bg_read_info[slot].inUse ? &bg_read_info[slot] : nullptr;
}

void FinishReadBG() {
    if (!IsReading()) return;
    // Mode 0 blocks until the drive is finished, unlike the 1 in ReadBG(), which only asks. If the
    // read failed, its slot is left waiting for a new attempt.
    sceCdSync(0);
    EndRead(*CurrentSlot());
}

/*
 * Gathers seconds frame by frame and later takes them off the timed things in the bag in one go.
 * LoopStep counts nothing until Initialize has run, and CheckItemVolume empties the counter it
 * reads, so that no second is applied twice.
 */
#include "party/melting_items.h"

#include <algorithm>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/thing_rows.h"

constinit CMenuItemStep ItemVolumeStep;

static constexpr int kRow = 5;  // the bag lies in rows

static bool IsIce(int item) { return HasRole(item, ThingRole::melts); }

void CMenuItemStep::Initialize() {
    enabled = 1;
    frames = seconds = 0;
}

void CMenuItemStep::LoopStep(int period) {
    static constexpr int kSecond = 60;
    if (enabled == 0) return;
    if (++frames < (period < 0 ? kSecond : period)) return;
    frames = 0;
    seconds++;
}

// Counts an item's time down; ice that has melted is the next smaller piece, and the last one is gone.
static void Melt(ITEM_PACK& pack, int slot, int seconds) {
    pack.value[slot] = static_cast<int16_t>(std::max(pack.value[slot] - seconds, 0));
    if (pack.value[slot] > 0) return;
    // The smaller piece starts with its full value; time left over isn't carried on, so one call
    // melts a piece by one size at most.
    pack.number[slot]++;
    if (IsIce(pack.number[slot])) {
        pack.value[slot] = GetItemData(pack.number[slot])->value[0];
    } else {
        pack.number[slot] = Item::Nothing;
    }
}

void CMenuItemStep::CheckItemVolume() {
    if (seconds <= 0) return;
    const int passed = std::min<int>(seconds, INT16_MAX);
    frames = seconds = 0;

    ITEM_PACK& pack = Party().pack;
    const int slots = std::min<int>(pack.capacity, ITEM_PACK::kMostCapacity);
    // Neighbours are noted before anything melts, so ice that vanishes in this pass still keeps
    // the flowers beside it.
    bool iceBeside[ITEM_PACK::kMostCapacity] = {};
    for (int slot = 0; slot < slots; slot++) {
        if (!IsIce(pack.number[slot])) continue;
        const int column = slot % kRow;
        if (slot >= kRow) iceBeside[slot - kRow] = true;
        if (slot + kRow < slots) iceBeside[slot + kRow] = true;
        // Slots 4 and 5 are in different rows and so no neighbours.
        if (column > 0) iceBeside[slot - 1] = true;
        if (column < kRow - 1 && slot + 1 < slots) iceBeside[slot + 1] = true;
    }
    for (int slot = 0; slot < slots; slot++) {
        if (IsIce(pack.number[slot])) {
            Melt(pack, slot, passed);
        } else if (HasRole(pack.number[slot], ThingRole::withers) && !iceBeside[slot]) {
            pack.value[slot] = static_cast<int16_t>(std::max(pack.value[slot] - passed, 0));
            if (pack.value[slot] == 0) pack.number[slot]++;
        }
    }
}

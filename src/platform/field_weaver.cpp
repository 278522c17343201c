#include "platform/field_weaver.h"

#include "platform/pixel_vectors.h"

static_assert(kFieldWidth % kPixelsAtOnce == 0);

static constexpr uint32_t kColour = 0x00FFFFFF;
static constexpr uint32_t kChange = 0xFF000000;
static constexpr uint32_t kOpaque = 0xFF000000;

// Lines that are older than this say nothing about the picture any more.
static constexpr int kMostRepeats = 4;

// Each component on its own, from 0 to 255.
static Pixels Plus(Pixels a, Pixels b) { return a + Least(~a, b); }
static Pixels Minus(Pixels a, Pixels b) { return a - Least(a, b); }
static Pixels Middle(Pixels a, Pixels b, Pixels c) { return Most(Least(a, b), Least(Most(a, b), c)); }

// A small change, in the top byte.
static constexpr Pixels kLittle = Pixels{} + (16u << 24);

// The largest difference between components, in the top byte. What goes beyond a little counts three times: it may be
// something that passes so fast that it is never seen in the same place.
static Pixels Change(Pixels before, Pixels now) {
    const Pixels difference = (Most(before, now) - Least(before, now)) & kColour;
    const Pixels largest = Most(Most(difference << 8, difference << 16), difference << 24) & kChange;
    const Pixels beyond = Minus(largest, kLittle);
    return Plus(largest, Plus(beyond, beyond));
}
// What is left of it by the next field of the same kind: nothing after the fourth.
static Pixels Faded(Pixels change) { return Minus(change >> 1 & kChange, kLittle); }

void CFieldWeaver::Add(std::span<const uint32_t> field, bool oddLines) {
    repeats = newest == oddLines ? repeats + 1 : 0;
    newest = oddLines;
    uint32_t* const kept = fields[newest][0];
    for (int i = 0; i < kFieldHeight * kFieldWidth; i += kPixelsAtOnce) {
        const Pixels before = LoadPixels(kept + i);
        const Pixels now = LoadPixels(&field[i]);
        // Changes count in full from the field between whose lines this one lies.
        const Pixels changed = repeats > 0 ? before & kChange : Faded(before);
        StorePixels(kept + i, (now & kColour) | Most(Change(before, now), changed));
    }
}

// What lies between two lines of the newest field: what lay there last, but brought between the two by as much as any
// of the three has changed. So what stands still stays exact, and what moves leaves nothing behind.
static Pixels Between(Pixels above, Pixels below, Pixels last) {
    const Pixels middle = Middle(above, below, last);
    Pixels reach = Most(Most(above, below), last) >> 24;
    reach |= reach << 8;
    reach |= reach << 16;
    return Middle(Minus(last, reach), middle, Plus(last, reach));
}

void CFieldWeaver::Weave(std::span<uint32_t> picture) const {
    const bool lastIsOld = repeats > kMostRepeats;
    for (int y = 0; y < kFieldHeight; y++) {
        // Even lines have their gap below them, odd lines above.
        const int neighbour = newest ? (y > 0 ? y - 1 : 0) : (y < kFieldHeight - 1 ? y + 1 : y);
        const uint32_t* const line = fields[newest][y];
        const uint32_t* const nextLine = fields[newest][neighbour];
        const uint32_t* const lastLine = fields[1 - newest][y];
        uint32_t* const ownOut = &picture[(2 * y + newest) * kFieldWidth];
        uint32_t* const betweenOut = &picture[(2 * y + 1 - newest) * kFieldWidth];
        for (int x = 0; x < kFieldWidth; x += kPixelsAtOnce) {
            const Pixels own = LoadPixels(line + x);
            const Pixels next = LoadPixels(nextLine + x);
            const Pixels between = lastIsOld ? Mean(own, next) : Between(own, next, LoadPixels(lastLine + x));
            StorePixels(ownOut + x, own | kOpaque);
            StorePixels(betweenOut + x, between | kOpaque);
        }
    }
}

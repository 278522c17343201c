#include "platform/field_weaver.h"

#include "platform/pixel_vectors.h"

static_assert(kFieldWidth % kPixelsAtOnce == 0);

static constexpr uint32_t kColour = 0x00FFFFFF;
static constexpr uint32_t kMoved = 0xFF000000;
static constexpr uint32_t kOpaque = 0xFF000000;

// Differences up to this one are left to stand side by side: nobody sees them as a comb, and what fades slowly stays
// sharp.
static constexpr uint8_t kStillDifference = 12;

// Lines that are older than this say nothing about the picture any more.
static constexpr int kMostRepeats = 4;

static Mask Differs(Pixels a, Pixels b) {
    const Colours difference = reinterpret_cast<Colours>(Most(a, b)) - reinterpret_cast<Colours>(Least(a, b));
    return (reinterpret_cast<Pixels>(difference > kStillDifference) & kColour) != 0;
}
static Mask HasMoved(Pixels pixels) { return reinterpret_cast<Mask>(pixels) < 0; }

void CFieldWeaver::Add(std::span<const uint32_t> field, bool oddLines) {
    repeats = newest == oddLines ? repeats + 1 : 0;
    newest = oddLines;
    // Movement counts from the field between whose lines this one lies.
    const uint32_t movedBefore = repeats > 0 ? kMoved : 0;
    uint32_t* const kept = fields[newest][0];
    for (int i = 0; i < kFieldHeight * kFieldWidth; i += kPixelsAtOnce) {
        const Pixels before = LoadPixels(kept + i);
        const Pixels now = LoadPixels(&field[i]);
        const Pixels moved = reinterpret_cast<Pixels>(Differs(before, now)) | (before & movedBefore);
        StorePixels(kept + i, (now & kColour) | (moved & kMoved));
    }
}

// What lies between two lines of the newest field. `between` is what lay there last.
static Pixels Weave(Pixels above, Pixels below, Pixels between, Mask allMoved) {
    const Mask aboveMoved = HasMoved(above) | allMoved;
    const Mask belowMoved = HasMoved(below) | allMoved;
    const Mask oneMoved = aboveMoved ^ belowMoved;
    const Pixels inside = Least(Most(between, Least(above, below)), Most(above, below));

    // At the edge of a moving thing the line belongs either to it or to what is still there. Were the two mixed, the
    // edge would flicker with every field.
    const Pixels moving = oneMoved ? (aboveMoved ? above : below) : inside;
    const Pixels still = oneMoved ? inside : between;
    return (aboveMoved & belowMoved) ? Mean(above, below) : HasMoved(between) ? moving : still;
}

void CFieldWeaver::Weave(std::span<uint32_t> picture) const {
    const Mask allMoved = Mask{} - (repeats > kMostRepeats ? 1 : 0);
    for (int y = 0; y < kFieldHeight; y++) {
        // Even lines have their gap below them, odd lines above.
        const int neighbour = newest ? (y > 0 ? y - 1 : 0) : (y < kFieldHeight - 1 ? y + 1 : y);
        const uint32_t* const line = fields[newest][y];
        const uint32_t* const nextLine = fields[newest][neighbour];
        const uint32_t* const between = fields[1 - newest][y];
        uint32_t* const ownOut = &picture[(2 * y + newest) * kFieldWidth];
        uint32_t* const betweenOut = &picture[(2 * y + 1 - newest) * kFieldWidth];
        for (int x = 0; x < kFieldWidth; x += kPixelsAtOnce) {
            const Pixels own = LoadPixels(line + x);
            StorePixels(ownOut + x, own | kOpaque);
            StorePixels(betweenOut + x,
                        ::Weave(own, LoadPixels(nextLine + x), LoadPixels(between + x), allMoved) | kOpaque);
        }
    }
}

// The kinds of fish, and what they like.

#pragma once

enum FishKind {
    kLanternEel,
    kMillDace,
    kFlourCarp,
    kFerryPike,
    kSlatePerch,
    kBellTrout,
    kWickLoach,
    kThimbleRuffe,
    kTadpole,
    kRootBarbel,
    kSpoonBream,
    kRopeGoby,
    kButtonFlounder,
    kAnchorCod,
    kSootTench,
    kAshGrayling,
    kEmberChar,
    kOldForgetful,
    kFishKinds
};
inline constexpr int kBaits = 13;

struct FISH_INFO {
    float baseLength;  // the length of its own model
    float sizeMin;     // most are about as large
    float sizeMax;
    int pointsMin, pointsMax;  // for these sizes
    float appetite[kBaits];    // for each bait
    bool isRare = false;       // it teaches the knife
};
const FISH_INFO& GetFishInfo(int kind);
// Its name: a system message.
constexpr int NameOfFish(int kind) { return kind < kSpoonBream ? 40 + kind : 20 + kind; }

struct Bait {
    int item;
    float radius;  // within which fish notice it
};
const Bait& GetBait(int index);
int FindBait(int item);  // -1: nothing that fish eat

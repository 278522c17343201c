// SoundFont files, and banks: SoundFonts cut in two for the sound driver.

#pragma once

#include <string>
#include <vector>

#include "disc/writer.h"

struct FontSample {
    std::string name;
    std::vector<int16_t> frames;
    int rate = 0;
    // A part that repeats for as long as the sound lasts; without one it plays once.
    int loopStart = 0;
    int loopEnd = 0;
};

// A sample under some keys of a program.
struct FontZone {
    int firstKey = 0;
    int lastKey = 127;
    int rootKey = 60;  // plays the sample as it is
    int cents = 0;     // higher by so much
    int sample = 0;
    // The volume while a key is held and after it is let go, in seconds: up, down by 100 dB, and down again.
    float attack = 0;
    float decay = 0;  // 0: it stays
    float release = 0;
};

struct FontProgram {
    int number = 0;
    std::string name;
    std::vector<FontZone> zones;
};

struct Font {
    std::vector<FontSample> samples;
    std::vector<FontProgram> programs;
};

ByteVector MakeSoundFont(const Font& font);

struct Bank {
    ByteVector header;
    ByteVector waves;
};
Bank CutSoundFont(const ByteVector& font);

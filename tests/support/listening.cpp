/*
 * Builds a small disc from text sources, starts the sound system on it, and collects what the
 * mixer renders so that it can be measured. The sound tables are loaded only once the disc is
 * open. ListenFrames() takes turns between one step of the game's sound and a sixtieth of a second
 * of samples. Both sides of a Sound are expected to be equally long.
 */
#include "support/listening.h"

#include <cmath>
#include <span>

#include "core/dataset.h"
#include "disc/disc_builder.h"
#include "graphics/memory_layout.h"
#include "platform/sound_mixer.h"
#include "sound/sound.h"

// At tempo 120 a beat lasts half a second, so a4:1 sounds for 0.5 s, and a5:0.5 and r:0.5 take
// 0.25 s each.
static const std::map<std::string, std::string> kSources{
    {"sound/tbl/setbl.txt", "program index volume\n122 0 127\n122 1 127\n122 2 127\n21 20 127\n"},
    {"sound/tbl/sqtbl.txt", "sequence volume\nbgm00a.sq 100\nsnd00e.sq 50\nsnd01e.sq 100\n"},
    {"sound/bgm/bgm0.snd/bgm00a.bank", "program 0 tone\ninstrument 57 81 12 tone length=0.4 loop=0.2\ntone 1\n"},
    {"sound/bgm/bgm0.snd/bgm00a.score", "tempo 120\npart 0\na4:1 a5:0.5 r:0.5\n"},
    {"sound/set/snd0.snd/snd00m.bank",
     "program 122 menus\n"
     "sound 0 steady length=1 loop=0.5\ntone 440\n"
     "sound 1 steady length=1 loop=0.5\ntone 660\n"
     "sound 2 click length=0.1\ntone 440\n"},
    {"sound/set/snd0.snd/snd00i.bank", "program 21 steps\nsound 20 step length=1 loop=0.5\ntone 440\n"},
    {"sound/set/snd0.snd/snd00e.bank", "program 0 tone\ninstrument 69 69 12 tone length=0.4 loop=0.2\ntone 1\n"},
    {"sound/set/snd0.snd/snd00e.score", "part 0\na4:4\n"},
    {"sound/set/snd0.snd/snd01e.score", "part 0\na4:4\n"},
    {"sound/set/snd0.snd/snd0.cfg", "TABLE 0, 0\n"},
};

SoundDisc::SoundDisc(const std::map<std::string, std::string>& changes) {
    const std::filesystem::path folder = MakeTemporaryFolder();
    std::map<std::string, std::string> sources = changes;
    // insert() keeps entries that are already there, so the changes win over the standard sources.
    sources.insert(kSources.begin(), kSources.end());
    for (const auto& [path, text] : sources) {
        if (text.empty()) continue;
        std::filesystem::create_directories((folder / path).parent_path());
        WriteResult(folder / path, TextBytes(text));
    }
    disc.emplace(ConvertSources(folder));
    // The disc has a folder of its own by now, so the sources can go.
    std::filesystem::remove_all(folder);
    BufferAllClear();
    SndInit();
    LoadSndTxt();
}

SoundDisc::~SoundDisc() {
    SndExit();
    SndInitialize();
    // Renders the rest and drops it, so that no tail reaches the next listener. The disc itself
    // goes only after this body.
    Listen(0.2);
}

Sound Listen(double seconds) {
    // Left and right alternate, hence two samples for each moment.
    std::vector<float> samples(2 * static_cast<size_t>(std::lround(seconds * kSoundRate)));
    RenderSound(samples);
    Sound sound;
    for (size_t i = 0; i < samples.size(); i += 2) {
        sound.left.push_back(samples[i]);
        sound.right.push_back(samples[i + 1]);
    }
    return sound;
}

Sound ListenFrames(int frames) {
    Sound all;
    for (int i = 0; i < frames; i++) {
        SndStep();
        all.Append(Listen(1 / 60.0));
    }
    return all;
}

static double SumOfSquares(std::span<const float> samples) {
    double sum = 0;
    for (const float sample : samples) sum += sample * sample;
    return sum;
}

double Sound::Loudness() const {
    // Needs at least one sample, or this divides zero by zero.
    return std::sqrt((SumOfSquares(left) + SumOfSquares(right)) / static_cast<double>(2 * left.size()));
}

double Sound::Pitch() const {
    // From the first to the last time that the wave rises through zero.
    double first = -1, last = -1;
    // The first rise only starts the count: three rises bound two waves.
    int waves = -1;
    for (size_t i = 1; i < left.size(); i++) {
        if (left[i - 1] >= 0 || left[i] < 0) continue;
        // Draws a straight line between the two samples to place the crossing: from -1 to 3 it
        // lies at i - 0.75.
        last = static_cast<double>(i) - left[i] / (left[i] - left[i - 1]);
        if (first < 0) first = last;
        waves++;
    }
    // Fewer than two rises give 0.
    return waves > 0 ? waves * kSoundRate / (last - first) : 0;
}

Sound Sound::Part(double from, double to) const {
    // Both times must lie within the sound, with from no later than to.
    const auto cut = [=](const std::vector<float>& side) {
        return std::vector<float>(side.begin() + std::lround(from * kSoundRate),
                                  side.begin() + std::lround(to * kSoundRate));
    };
    return {cut(left), cut(right)};
}

void Sound::Append(const Sound& rest) {
    left.insert(left.end(), rest.left.begin(), rest.left.end());
    right.insert(right.end(), rest.right.begin(), rest.right.end());
}

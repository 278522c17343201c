/*
 * Turns a text description of sounds into a SoundFont, and a SoundFont into the game's bank of
 * header and waves. CBankSource reads line by line and gathers one sound at a time; the next
 * sound, program or include, or the end of the text, closes it, and only then are its layers
 * rendered and its zones added to the current program. ConvertBank takes the text as its source,
 * CutBank a finished SoundFont, and both end in CutSoundFont and NameBank.
 */
#include "disc/bank_source.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "disc/sound_synth.h"
#include "disc/soundfont_writer.h"
#include "disc/source_text.h"
#include "platform/soundfont.h"
#include "sound/formats.h"

namespace fs = std::filesystem;

namespace {

// One sound, or one instrument that is sampled at several keys.
struct SoundSource {
    std::string name;
    int firstKey = 0;
    int lastKey = 0;
    // Above 0 it marks an instrument, with one sample every so many keys from firstKey to lastKey.
    int keyStep = 0;  // 0: a sound, under its index as key

    float length = 0.5f;
    float rate = 32000;
    float volume = 0.9f;  // of the loudest moment
    // In seconds, like length; 0 plays the sound once.
    float loop = 0;       // so much of the end repeats
    // As long as the key is held, and behind it.
    float attack = 0;
    float decay = 0;
    float release = 0.05f;
    std::vector<SoundLayer> layers;

    struct Copy {
        int key;
        float semitones;
    };
    std::vector<Copy> copies;  // under other indices, higher or lower
};

// Pairs a word of the text with the field it sets, so a new option needs only a field and a line
// here. ReadOptions works on this table and on the layers' one alike.
constexpr struct {
    const char* name;
    float SoundSource::*value;
} kSoundOptions[] = {{"length", &SoundSource::length},  {"rate", &SoundSource::rate},
                     {"volume", &SoundSource::volume},  {"loop", &SoundSource::loop},
                     {"attack", &SoundSource::attack},  {"decay", &SoundSource::decay},
                     {"release", &SoundSource::release}};

constexpr struct {
    const char* name;
    float SoundLayer::*value;
} kLayerOptions[] = {
    {"to", &SoundLayer::to},           {"glide", &SoundLayer::glide},   {"level", &SoundLayer::level},
    {"at", &SoundLayer::at},           {"attack", &SoundLayer::attack}, {"hold", &SoundLayer::hold},
    {"decay", &SoundLayer::decay},     {"low", &SoundLayer::low},       {"high", &SoundLayer::high},
    {"band", &SoundLayer::band},       {"width", &SoundLayer::width},   {"vibrato", &SoundLayer::vibrato},
    {"tremolo", &SoundLayer::tremolo}, {"rate", &SoundLayer::rate},     {"wander", &SoundLayer::wander},
    {"drift", &SoundLayer::drift},     {"ratio", &SoundLayer::ratio},   {"bend", &SoundLayer::bend},
    {"times", &SoundLayer::times},     {"every", &SoundLayer::every},   {"spread", &SoundLayer::spread}};

constexpr struct {
    const char* word;
    Waveform waveform;
} kWaveforms[] = {{"tone", Waveform::Sine},
                  {"triangle", Waveform::Triangle},
                  {"saw", Waveform::Saw},
                  {"square", Waveform::Square},
                  {"string", Waveform::String}};

class CBankSource {
public:
    explicit CBankSource(const fs::path& source) : text(source) {}

    ByteVector Convert() {
        while (text.NextLine()) ReadLine(text.Word());
        // No line follows the last sound to close it, so it is closed here.
        FinishSound();
        if (font.programs.empty()) text.Fail("has no sounds");
        return MakeSoundFont(font);
    }

private:
    int Key() {
        // A missing number is read as -1 and so fails together with the ones out of range.
        const int key = text.Whole(-1);
        if (key < 0 || key > 127) text.Fail("a number from 0 to 127 is missing here");
        return key;
    }

    template <typename Options, typename Target>
    void ReadOptions(const Options& options, Target& target) {
        while (text.HasMore()) {
            const std::string word = text.Word();
            const size_t sign = word.find('=');
            const auto isMeant = [&](const auto& option) { return word.substr(0, sign) == option.name; };
            const auto option = std::ranges::find_if(options, isMeant);
            // Has to end the reading: the next line uses option, which may be the end of the
            // table. A word without a sign fails here too, even if its name is known.
            if (sign == word.npos || option == std::end(options)) text.Fail(word + " isn't known here");
            target.*option->value = text.ToNumber(word.substr(sign + 1));
        }
    }

    void ReadLine(const std::string& word) {
        if (word == "program") {
            FinishSound();
            const int number = Key();
            font.programs.push_back({.number = number, .name = text.Word(), .zones = {}});
        } else if (word == "include") {
            FinishSound();
            // The included text takes the place of text, so that ReadLine and all it calls read
            // from there, and the outer one is put back afterwards. Includes may be nested, as
            // each call keeps its own. The font is shared: included sounds join the current
            // program, and a program begun in there stays current.
            SourceText including = std::move(text);
            text = including.Include(including.Word());
            while (text.NextLine()) ReadLine(text.Word());
            FinishSound();
            text = std::move(including);
        } else if (word == "sound" || word == "instrument") {
            FinishSound();
            // AddZone puts its zones into the last program, so there must be one.
            if (font.programs.empty()) text.Fail("a program comes before its sounds");
            sound.emplace();
            sound->firstKey = sound->lastKey = Key();
            if (word == "instrument") {
                // The first key has been read above, then come the last key and the step. The step
                // is at least 1, because 0 stands for a plain sound.
                sound->lastKey = Key();
                sound->keyStep = std::max(1, Key());
            }
            sound->name = text.Word();
            // Read before any layer, since a recording is loaded at the sound's rate.
            ReadOptions(kSoundOptions, *sound);
            if (sound->length <= 0 || sound->length > 60) text.Fail("a sound is up to 60 seconds long");
            if (sound->rate < 1000 || sound->rate > 48000) text.Fail("a rate is 1000 to 48000 samples a second");
        } else if (word == "again" && sound) {
            const int key = Key();
            sound->copies.push_back({key, text.Number()});
        } else {
            // Whatever is no command must be a layer; ReadLayer also reports unknown words, and an
            // "again" without a sound.
            ReadLayer(word);
        }
    }

    void ReadLayer(const std::string& word) {
        if (!sound) text.Fail(word + " stands before the first sound");
        SoundLayer layer;
        const auto waveform =
            std::ranges::find(kWaveforms, word, [](const auto& entry) { return std::string(entry.word); });
        if (word == "noise") {
            layer.waveform = Waveform::Noise;
        } else if (word == "wav") {
            layer.waveform = Waveform::Recording;
            layer.recording = ReadWav(text.Beside(text.Word()), static_cast<int>(sound->rate));
            // A recording makes its sound longer if need be: 48000 samples at a rate of 32000 need
            // 1.5 seconds. It doesn't shorten a longer one.
            sound->length = std::max(sound->length, static_cast<float>(layer.recording.size()) / sound->rate);
        } else if (waveform != std::end(kWaveforms)) {
            layer.waveform = waveform->waveform;
            layer.pitch = text.Number();
        } else {
            text.Fail(word + " isn't known");
        }
        ReadOptions(kLayerOptions, layer);
        sound->layers.push_back(std::move(layer));
    }

    void FinishSound() {
        if (!sound) return;
        // Keys 48 to 60 in steps of 5 give samples at 48, 53 and 58. A plain sound has step 0,
        // with which the loop would not end, hence the 1.
        for (int key = sound->firstKey; key <= sound->lastKey; key += std::max(1, sound->keyStep)) AddZone(key);
        sound.reset();
    }

    void AddZone(int key) {
        // A sample serves the keys around its own.
        const int below = sound->keyStep / 2;
        // With a step of 4, key 60 serves 58 to 61 and key 64 goes on at 62, without gap or
        // overlap. A plain sound gets 0 on both sides and so only its own key.
        const int above = std::max(0, sound->keyStep - 1 - below);
        // The last sample also serves all keys above it, up to 127.
        const bool isLast = sound->keyStep > 0 && key + sound->keyStep > sound->lastKey;
        // The sample's index is the present count of samples, so MakeSample's result must be added
        // after this and before the next zone.
        FontZone zone{.firstKey = std::max(0, key - below),
                      .lastKey = isLast ? 127 : key + above,
                      .rootKey = key,
                      .sample = static_cast<int>(font.samples.size()),
                      .attack = sound->attack,
                      .decay = sound->decay,
                      .release = sound->release};
        std::vector<FontZone>& zones = font.programs.back().zones;
        zones.push_back(zone);
        for (const SoundSource::Copy& copy : sound->copies) {
            // A copy plays the same sample. Its own key is also its root, so the distance between
            // the keys doesn't change the pitch; only the cents do, -150 for -1.5 semitones.
            zone.firstKey = zone.lastKey = zone.rootKey = copy.key;
            zone.cents = static_cast<int>(std::lround(copy.semitones * 100));
            zones.push_back(zone);
        }
        font.samples.push_back(MakeSample(key));
    }

    FontSample MakeSample(int key) const {
        const int rate = static_cast<int>(sound->rate);
        const bool hasPitch = sound->keyStep > 0;
        // The key's frequency in hertz: 440 for key 69, 220 for key 57, twelve lower. A plain
        // sound's key is only an index, so its unit is 1.
        const float unit = hasPitch ? 440 * std::exp2(static_cast<float>(key - 69) / 12) : 1;
        std::vector<float> frames(static_cast<size_t>(sound->length * sound->rate));
        for (size_t i = 0; i < sound->layers.size(); i++) {
            RenderLayer(frames, sound->layers[i], rate, unit,
                        static_cast<uint32_t>(1000 * key + 100 * static_cast<int>(i)));
        }
        FontSample sample{.name = sound->name, .frames = {}, .rate = rate};
        if (sound->loop > 0) {
            // A tone's loop is a whole number of its waves.
            const float loop = hasPitch ? std::round(sound->loop * unit) / unit : sound->loop;
            // At key 69 a loop of 0.101 seconds would hold 44.44 waves; it is rounded to 44, which
            // is 0.1 seconds or 3200 frames at a rate of 32000. It can't be longer than the sound
            // itself.
            const size_t loopFrames = std::min(static_cast<size_t>(std::lround(loop * sound->rate)), frames.size());
            CloseLoop(frames, frames.size() - loopFrames);
            sample.loopStart = static_cast<int>(frames.size() - loopFrames);
            sample.loopEnd = static_cast<int>(frames.size());
        } else {
            FadeEnd(frames);
        }
        // Starts just above zero, so that a silent sound isn't divided by 0.
        float loudest = 1e-6f;
        for (const float frame : frames) loudest = std::max(loudest, std::abs(frame));
        for (const float frame : frames) {
            // The loudest frame ends up at volume, whatever the layers add up to: 0.9 gives 29490.
            // Levels of layers therefore count only against each other.
            sample.frames.push_back(static_cast<int16_t>(std::lround(frame / loudest * sound->volume * 32767)));
        }
        // A loop is read a little beyond its end.
        for (int i = 0; i < 8 && sample.loopEnd > 0; i++) {
            // These frames lie behind loopEnd, which stays as it is. If the loop has fewer than 8
            // frames, the copies themselves are copied on, so the wave still continues.
            sample.frames.push_back(sample.frames[static_cast<size_t>(sample.loopStart + i)]);
        }
        return sample;
    }

    // Lets the last hundredth of a second sink to 0, since a sound cut off in mid-wave would
    // click. At a rate of 32000 that is 320 frames, from 319/320 down to 0 for the last; a shorter
    // sound fades over its whole length.
    void FadeEnd(std::vector<float>& frames) const {
        const size_t length = std::min(frames.size(), static_cast<size_t>(0.01f * sound->rate));
        for (size_t i = 0; i < length; i++)
            frames[frames.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(length);
    }

    SourceText text;
    Font font;
    std::optional<SoundSource> sound;  // the one that is being described
};

}  // namespace

static std::vector<NamedFile> NameBank(const fs::path& source, const Bank& bank) {
    // Only the file's name without its ending is kept, so sources of the same name in different
    // folders give equal names.
    const std::string name = source.stem().string();
    return {{name + SoundPack::kBankHeader, bank.header}, {name + "." + SoundPack::kBankWaves, bank.waves}};
}

ByteVector MakeBankFont(const fs::path& source) { return CBankSource(source).Convert(); }

std::vector<NamedFile> ConvertBank(const fs::path& source) {
    return NameBank(source, CutSoundFont(MakeBankFont(source)));
}

std::vector<NamedFile> CutBank(const fs::path& soundFont) {
    const ByteVector contents = ReadSource(soundFont);
    const SoundFont::SampleData samples = SoundFont::FindSampleData(contents);
    // An offset of 0 means that no sample data was found. The range must also lie within the file,
    // so that a file cut short is refused before CutSoundFont gets it.
    if (samples.offset == 0 || !Reader(contents).Has(samples.offset, samples.size)) {
        throw SourceError(soundFont, "isn't a SoundFont");
    }
    return NameBank(soundFont, CutSoundFont(contents));
}

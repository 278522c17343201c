/*
 * Builds a SoundFont file from samples and programs, and cuts one into a header and waves.
 * PutPrograms fills its tables first; the sample headers follow while the frames are written,
 * since they hold positions among them, so the tables go into the file after the samples. Entries
 * refer to each other by index, taken from the size of a table at that moment, so an entry is put
 * before the zones or generators it points to.
 */
#include "disc/soundfont_writer.h"

#include <algorithm>
#include <cmath>

#include "platform/soundfont.h"

// What a zone sets.
enum Generator {
    kAttack = 34,
    kDecay = 36,
    kSustain = 37,
    kRelease = 38,
    kInstrument = 41,
    kKeyRange = 43,
    kSemitones = 51,
    kCents = 52,
    kSample = 53,
    kLoops = 54,
    kRootKey = 58,
};

// Chunks nest: a list is a chunk that begins with its kind.
template <typename Fill>
static void PutChunk(Writer& file, std::string_view name, Fill fill) {
    file.PutBytes(std::as_bytes(std::span(name)));
    // Holds the place of the size, which is known once `fill` has run. Padding comes after it is
    // set: 5 bytes of content are stated as 5, while a list around the chunk counts the sixth too.
    file.Put(uint32_t{0});
    const size_t start = file.Size();
    fill();
    file.Set(start - 4, static_cast<uint32_t>(file.Size() - start));
    file.Align(2);
}

template <typename Fill>
static void PutList(Writer& file, std::string_view name, std::string_view kind, Fill fill) {
    PutChunk(file, name, [&] {
        file.PutBytes(std::as_bytes(std::span(kind)));
        fill();
    });
}

// The tables of programs and their zones. Each ends with an entry behind the last.
struct Tables {
    Writer programs, programZones, programGenerators;
    Writer instruments, instrumentZones, instrumentGenerators;
    Writer samples;
};

static void PutGenerator(Writer& generators, Generator generator, int value) {
    generators.Put(static_cast<uint16_t>(generator));
    generators.Put(static_cast<int16_t>(value));
}

// Times are in 1/1200 of a doubling.
static int Timecents(float seconds) { return std::max(-12000, static_cast<int>(1200 * std::log2(seconds))); }

static void PutZone(Writer& generators, const FontZone& zone, const FontSample& sample) {
    constexpr int kSilence = 1000;  // a tenth of a decibel
    // The format wants the key range first and the sample last in a zone. The low byte is the
    // first key: 36 to 47 gives 36 + 47 * 256 = 12068.
    PutGenerator(generators, kKeyRange, zone.firstKey | zone.lastKey << 8);
    // One second is 0, two are 1200 and half a second is -1200.
    PutGenerator(generators, kAttack, Timecents(zone.attack));
    // With nothing put, the format's default sustain is full volume.
    if (zone.decay > 0) {
        PutGenerator(generators, kDecay, Timecents(zone.decay));
        PutGenerator(generators, kSustain, kSilence);
    }
    PutGenerator(generators, kRelease, Timecents(zone.release));
    // Both parts keep the sign: -150 cents become -1 semitone and -50 cents.
    PutGenerator(generators, kSemitones, zone.cents / 100);
    PutGenerator(generators, kCents, zone.cents % 100);
    PutGenerator(generators, kLoops, sample.loopEnd > sample.loopStart ? 1 : 0);
    PutGenerator(generators, kRootKey, zone.rootKey);
    PutGenerator(generators, kSample, zone.sample);
}

static constexpr size_t kNameSize = 20;
static constexpr size_t kGeneratorSize = 4;

static void PutZoneStart(Writer& zones, const Writer& generators) {
    // The index of the generator put next, so this has to run before the zone's own generators are
    // put.
    zones.Put(static_cast<uint16_t>(generators.Size() / kGeneratorSize));
    zones.Put(uint16_t{0});  // no modulators
}

static void PutProgramHeader(Writer& programs, std::string_view name, int number, const Writer& zones) {
    programs.PutText(name, kNameSize);
    programs.Put(static_cast<uint16_t>(number));
    programs.Put(uint16_t{0});
    programs.Put(static_cast<uint16_t>(zones.Size() / 4));
    programs.Zeros(12);
}

static void PutInstrumentHeader(Writer& instruments, std::string_view name, const Writer& zones) {
    instruments.PutText(name, kNameSize);
    instruments.Put(static_cast<uint16_t>(zones.Size() / 4));
}

static void PutPrograms(Tables& tables, const Font& font) {
    for (size_t i = 0; i < font.programs.size(); i++) {
        const FontProgram& program = font.programs[i];
        PutProgramHeader(tables.programs, program.name, program.number, tables.programZones);
        PutZoneStart(tables.programZones, tables.programGenerators);
        // Each program gets one instrument, put right below, so both share the index i.
        PutGenerator(tables.programGenerators, kInstrument, static_cast<int>(i));
        PutInstrumentHeader(tables.instruments, program.name, tables.instrumentZones);
        for (const FontZone& zone : program.zones) {
            PutZoneStart(tables.instrumentZones, tables.instrumentGenerators);
            PutZone(tables.instrumentGenerators, zone, font.samples[static_cast<size_t>(zone.sample)]);
        }
    }
    // The closing entries show where the last real one ends: after programs with 3 and 2 zones the
    // instruments start at zones 0 and 3, and EOI at 5.
    PutProgramHeader(tables.programs, "EOP", 0, tables.programZones);
    PutZoneStart(tables.programZones, tables.programGenerators);
    PutInstrumentHeader(tables.instruments, "EOI", tables.instrumentZones);
    PutZoneStart(tables.instrumentZones, tables.instrumentGenerators);
    // The closing zones point behind the last generator, and this empty one stands there.
    tables.programGenerators.Zeros(kGeneratorSize);
    tables.instrumentGenerators.Zeros(kGeneratorSize);
}

static void PutSampleHeader(Writer& samples, const FontSample& sample, size_t start) {
    constexpr uint16_t kMono = 1;
    const auto position = [&](size_t frame) { samples.Put(static_cast<uint32_t>(start + frame)); };
    samples.PutText(sample.name, kNameSize);
    position(0);
    position(sample.frames.size());
    position(static_cast<size_t>(sample.loopStart));
    position(static_cast<size_t>(sample.loopEnd));
    samples.Put(static_cast<uint32_t>(sample.rate));
    samples.Put(uint8_t{60});
    samples.Put(int8_t{0});
    samples.Put(uint16_t{0});
    samples.Put(kMono);
}

ByteVector MakeSoundFont(const Font& font) {
    // The format asks for at least 46 silent frames there. A sample of 1000 frames at 0 puts the
    // next at 1046.
    constexpr size_t kSilentFrames = 46;  // behind each sample
    Tables tables;
    PutPrograms(tables, font);

    Writer file;
    PutList(file, "RIFF", "sfbk", [&] {
        PutList(file, "LIST", "INFO", [&] {
            PutChunk(file, "ifil", [&] {
                file.Put(uint16_t{2});
                file.Put(uint16_t{1});
            });
            PutChunk(file, "isng", [&] { file.PutText("Any", 4); });
            PutChunk(file, "INAM", [&] { file.PutText("Sounds", 8); });
        });
        PutList(file, "LIST", "sdta", [&] {
            PutChunk(file, "smpl", [&] {
                const size_t start = file.Size();
                for (const FontSample& sample : font.samples) {
                    PutSampleHeader(tables.samples, sample, (file.Size() - start) / sizeof(int16_t));
                    file.PutBytes(std::as_bytes(std::span(sample.frames)));
                    file.Zeros(kSilentFrames * sizeof(int16_t));
                }
            });
        });
        // Has to follow the samples' headers and come before shdr is written.
        PutSampleHeader(tables.samples, {.name = "EOS", .frames = {}}, 0);
        PutList(file, "LIST", "pdta", [&] {
            const auto put = [&](std::string_view name, Writer& table) {
                PutChunk(file, name, [&] { file.PutBytes(table.Take()); });
            };
            // One empty closing record of 10 bytes; zones refer to index 0 and so have none.
            const auto putNoModulators = [&](std::string_view name) { PutChunk(file, name, [&] { file.Zeros(10); }); };
            put("phdr", tables.programs);
            put("pbag", tables.programZones);
            putNoModulators("pmod");
            put("pgen", tables.programGenerators);
            put("inst", tables.instruments);
            put("ibag", tables.instrumentZones);
            putNoModulators("imod");
            put("igen", tables.instrumentGenerators);
            put("shdr", tables.samples);
        });
    });
    return file.Take();
}

Bank CutSoundFont(const ByteVector& font) {
    const SoundFont::SampleData samples = SoundFont::FindSampleData(font);
    const auto start = font.begin() + static_cast<ptrdiff_t>(samples.offset);
    const auto end = start + static_cast<ptrdiff_t>(samples.size);
    Bank bank{.header = {font.begin(), start}, .waves = {start, end}};
    // What stands behind the waves joins what stood before them, with the size fields unchanged:
    // they still count the waves.
    bank.header.insert(bank.header.end(), end, font.end());
    return bank;
}

/*
 * Turns the running game into the bytes of a save file and back, and builds icon.sys. MakeSaveFile
 * lays down record, version and one sum for each 64-byte block, and CheckSaveFile tests the same
 * layout. ReadSaveFile checks no size itself, so call it only with a file long enough for the
 * record.
 */
#include "save/save_file.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <numeric>

#include "party/record_ranges.h"
#include "party/save_data.h"

// The sum wraps at 256: 200 + 100 gives 44.
static std::byte SumOfBlock(ConstBytes record, size_t block) {
    const ConstBytes bytes = record.subspan(block * SaveFile::kCheckedBlock, SaveFile::kCheckedBlock);
    return std::accumulate(bytes.begin(), bytes.end(), std::byte{}, [](std::byte sum, std::byte value) {
        return static_cast<std::byte>(std::to_integer<unsigned>(sum) + std::to_integer<unsigned>(value));
    });
}

// The buffer is cleared first so that the rest of the 32 version bytes is zero; the sums come
// last, as they are taken from the record already copied into `file`.
void MakeSaveFile(Bytes file, SV_CONFIG_SYS* config) {
    SaveData->ConvertConfig(config);
    std::memset(file.data(), 0, SaveFile::kSize);
    std::memcpy(file.data(), SaveData, sizeof *SaveData);
    std::memcpy(&file[SaveFile::kVersion], kSaveVersion, sizeof kSaveVersion);
    for (size_t block = 0; SaveFile::kCheckBytes + block < SaveFile::kSize; block++) {
        file[SaveFile::kCheckBytes + block] = SumOfBlock(file, block);
    }
}

SaveFileState CheckSaveFile(ConstBytes file) {
    // The version is looked for by its name, so that a version with a record of another size is recognised, too.
    const ConstBytes name = std::as_bytes(std::span(kSaveFileBase, sizeof kSaveFileBase - 1));
    // Includes its closing zero, so that a longer version that starts alike is another one.
    const ConstBytes version = std::as_bytes(std::span(kSaveVersion));
    const auto found = std::search(file.begin(), file.end(), std::boyer_moore_searcher(name.begin(), name.end()));
    if (found != file.end()) {
        const auto length = std::min<size_t>(version.size(), static_cast<size_t>(file.end() - found));
        if (length < version.size() || !std::equal(version.begin(), version.end(), found)) {
            return SaveFileState::OtherVersion;
        }
    }
    // The right version in the wrong place is damage, and so is none at all, where `found` is the
    // end.
    if (file.size() != SaveFile::kSize || found != file.begin() + SaveFile::kVersion) return SaveFileState::Damaged;
    for (size_t block = 0; SaveFile::kCheckBytes + block < SaveFile::kSize; block++) {
        if (file[SaveFile::kCheckBytes + block] != SumOfBlock(file, block)) return SaveFileState::Damaged;
    }
    return SaveFileState::Whole;
}

void ReadSaveFile(ConstBytes file, CSaveData* out) {
    std::memcpy(static_cast<void*>(out), file.data(), sizeof *out);
    LimitRecord(*out);
}

// The type of the values sets their width in the file: plain whole numbers take 4 bytes each,
// letters 1, and 2 need an explicit uint16_t.
template <typename T>
static void Put(Bytes file, size_t offset, std::initializer_list<T> values) {
    std::memcpy(&file[offset], std::data(values), values.size() * sizeof(T));
}

void MakeIconSys(Bytes file) {
    // "Velmoraine Data" in full-width letters. Its first line has ten.
    static constexpr uint8_t kTitle[] = {0x82, 0x75, 0x82, 0x85, 0x82, 0x8C, 0x82, 0x8D, 0x82, 0x8F,
                                         0x82, 0x92, 0x82, 0x81, 0x82, 0x89, 0x82, 0x8E, 0x82, 0x85,
                                         0x81, 0x40, 0x82, 0x63, 0x82, 0x81, 0x82, 0x94, 0x82, 0x81};
    std::ranges::fill(file, std::byte{});
    Put(file, 0, {'P', 'S', '2', 'D'});
    // Ten letters of two bytes each.
    Put<uint16_t>(file, IconSys::kLineBreak, {20});
    Put(file, IconSys::kTransparency, {0x60});
    Put(file, IconSys::kCornerColours, {128, 0, 64, 0, 0, 128, 0, 0, 0, 0, 128, 0, 128, 128, 128, 0});
    Put(file, IconSys::kLightDirections, {0.5f, 0.5f, 0.5f, 0.0f, 0.0f, -0.4f, -0.1f, 0.0f, -0.5f, -0.5f, 0.5f, 0.0f});
    Put(file, IconSys::kLightColours, {0.48f, 0.48f, 0.03f, 0.0f, 0.5f, 0.33f, 0.2f, 0.0f, 0.14f, 0.14f, 0.38f, 0.0f});
    Put(file, IconSys::kAmbient, {0.5f, 0.5f, 0.5f, 0.0f});
    std::memcpy(&file[IconSys::kTitle], kTitle, sizeof kTitle);
    size_t place = IconSys::kIconNames;
    for (const char* name : kSaveIcons) {
        // The fill above has already put the closing zero behind each name.
        std::memcpy(&file[place], name, std::strlen(name));
        place += IconSys::kIconNameSize;
    }
}

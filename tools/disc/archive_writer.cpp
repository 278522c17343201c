/*
 * Packs named files into the disc's archive: one block of contents and an index that says where
 * each lies. MakeArchive first has the names checked, then writes the index as a table of fixed
 * records with all the paths behind it, while contents go into the data from sector to sector.
 * WriteArchive puts both on the file system.
 */
#include "disc/archive_writer.h"

#include <map>
#include <stdexcept>
#include <string_view>

#include "core/formats.h"
#include "core/name_tree.h"
#include "disc/source.h"

static constexpr size_t kSectorSize = 2048;

// The game searches names more freely than a file system does (core/name_tree.h).
static void CheckNames(const std::vector<NamedFile>& files) {
    CNameTree tree;
    for (size_t i = 0; i < files.size(); i++) {
        if (!tree.Add(files[i].name, static_cast<int>(i))) {
            throw std::runtime_error("\"" + files[i].name + "\" isn't a path that the disc can hold");
        }
    }
    // Needs the finished tree, since a name added later can hide an earlier one. A negative result
    // means that the search ended at a folder.
    for (size_t i = 0; i < files.size(); i++) {
        const int found = tree.Find(files[i].name);
        if (found == static_cast<int>(i)) continue;
        const std::string other = found < 0 ? "the folder of a like name" : files[static_cast<size_t>(found)].name;
        throw std::runtime_error("The game would look for " + files[i].name + " and find " + other +
                                 ": rename a folder");
    }
}

DiscArchive MakeArchive(const std::vector<NamedFile>& files) {
    if (files.empty()) throw std::runtime_error("There is no file for the disc");
    CheckNames(files);
    Writer index, data;
    // The keys are views into the files' own bytes, so files must stay unchanged while this map is
    // in use.
    std::map<std::string_view, size_t> sectors;  // equal files share theirs
    index.Zeros(files.size() * DiscIndex::kRecordSize);
    for (size_t i = 0; i < files.size(); i++) {
        const NamedFile& file = files[i];
        const size_t record = i * DiscIndex::kRecordSize;
        const std::string_view contents(reinterpret_cast<const char*>(file.data.data()), file.data.size());
        // The data always ends on a full sector here, so the division is exact: after a first file
        // of 3000 bytes the next one starts at sector 2.
        const auto [shared, isNew] = sectors.emplace(contents, data.Size() / kSectorSize);
        const size_t sector = shared->second;
        if (isNew) {
            data.PutBytes(file.data);
            data.Align(kSectorSize);
        }
        // The path is appended at the end of this round, so the index's present size is where it
        // will begin.
        index.Set(record + DiscIndex::kPath, static_cast<uint32_t>(index.Size()));
        index.Set(record + DiscIndex::kFileSize, static_cast<uint32_t>(file.data.size()));
        index.Set(record + DiscIndex::kSector, static_cast<uint32_t>(sector));
        index.Set(record + DiscIndex::kSectors,
                  static_cast<uint32_t>((file.data.size() + kSectorSize - 1) / kSectorSize));
        index.PutText(file.name, file.name.size() + 1);
    }
    if (index.Size() > DiscIndex::kMaxSize) throw std::runtime_error("The disc has too many files for its index");
    return {index.Take(), data.Take()};
}

void WriteArchive(const std::filesystem::path& folder, const std::vector<NamedFile>& files) {
    // Comes before anything is written, so a bad name leaves the folder untouched.
    const DiscArchive archive = MakeArchive(files);
    std::filesystem::create_directories(folder);
    WriteResult(folder / "DATA.DAT", archive.data);
    WriteResult(folder / "DATA.HD2", archive.index);
}

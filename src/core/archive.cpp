/*
 * Finds files by path in the disc's archive and reads them whole into the caller's buffer.
 * InitCDFile must run first: it checks the index and fills discFiles, where a name leads to a
 * record number and that number to a size and a sector. LoadFile and LoadFile2 look a path up
 * through SearchFile, and ReadFile then fetches the sectors, trying again when the disc reports an
 * error.
 */
#include "core/archive.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include "core/formats.h"
#include "core/missing.h"
#include "core/name_tree.h"
#include "core/read_queue.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "platform/stop.h"

struct DiscFiles {
    CNameTree names;
    std::vector<DATA_HEADER> headers;  // by record
};
static DiscFiles discFiles;

static void StopForMissingFile(const char* path) { Stop("File open error \"%s\"\n \n \n", path); }

// The sectors of a record, if all of them lie in the data file.
static bool ReadHeader(const Reader& index, size_t record, const sceCdlFILE& dataFile, DATA_HEADER& header) {
    const uint32_t size = index.U32(record + DiscIndex::kFileSize);
    // Worked out in 64 bits, as a sector number times the sector size may not fit in 32. The index
    // counts sectors from the start of the data file: sector 10 in a file that begins at 500
    // becomes 510.
    const uint64_t start = uint64_t{index.U32(record + DiscIndex::kSector)} * kSectorSize;
    if (start + size > dataFile.size || size > INT32_MAX) return false;
    header = {.size = static_cast<int>(size), .sector = dataFile.lsn + static_cast<uint32_t>(start / kSectorSize)};
    return true;
}

void InitCDFile() {
    discFiles = {};
    sceCdlFILE dataFile;
    if (!sceCdSearchFile(&dataFile, "\\DATA.DAT;1")) StopForMissingFile("DATA.DAT");
    std::vector<std::byte> contents;
    if (!ReadDiscFile("cdrom0:\\DATA.HD2;1", contents)) StopForMissingFile("DATA.HD2");

    const Reader index(contents);
    // No count is stored. The paths lie behind the records, so the place of the first path is also
    // where the records end.
    const size_t recordsEnd = index.U32(DiscIndex::kPath);
    if (recordsEnd == 0 || recordsEnd % DiscIndex::kRecordSize != 0 || !index.Has(0, recordsEnd)) {
        Stop("The disc's index is damaged: DATA.HD2\n");
    }
    discFiles.headers.resize(recordsEnd / DiscIndex::kRecordSize);
    for (size_t i = 0; i < discFiles.headers.size(); i++) {
        const size_t record = i * DiscIndex::kRecordSize;
        const size_t start = index.U32(record + DiscIndex::kPath);
        const std::string_view path = index.Text(start, contents.size());
        // At least one byte must follow the path, or it ran into the end of the index unfinished.
        if (!index.Has(start + path.size(), 1)) {
            std::printf("File %zu of the disc has no name\n", i);
        } else if (!ReadHeader(index, record, dataFile, discFiles.headers[i])) {
            // The record keeps its number and an empty header, but without a name no search leads
            // to it.
            std::printf("%.*s isn't whole on the disc\n", static_cast<int>(path.size()), path.data());
        } else {
            discFiles.names.Add(path, static_cast<int>(i));
        }
    }
}

// The result points into discFiles and is valid until InitCDFile runs again.
const DATA_HEADER* SearchFile(std::string_view path, size_t room) {
    const int file = discFiles.names.Find(path);
    if (file < 0) return nullptr;
    const DATA_HEADER& header = discFiles.headers[static_cast<size_t>(file)];
    if (static_cast<size_t>(header.size) <= room) return &header;
    std::printf("No room for %.*s: %d bytes, not %zu\n", static_cast<int>(path.size()), path.data(), header.size, room);
    return nullptr;
}

static void ReadFile(const DATA_HEADER& header, Bytes buffer, const char* path) {
    FinishReadBG();
    for (int attempt = 0; attempt < kDiscReadAttempts; attempt++) {
        const bool accepted = sceCdRead(header.sector, buffer);
        // sceCdRead merely starts the read, so the error can be asked for only after this wait.
        sceCdSync(0);
        PollVBlank();
        if (accepted && sceCdGetError() == 0) return NoteFileRead(path);
    }
    Stop("error at %s: the disc can't be read\n", path);
}

int LoadFile2(const char* path, Bytes buffer, int* size, FileNeed need) {
    if (size) *size = 0;
    std::string_view name = path;
    // Without a colon, find gives npos, and adding 1 wraps to 0: nothing is dropped.
    name.remove_prefix(name.find(':') + 1);
    const DATA_HEADER* header = SearchFile(name, buffer.size());
    if (!header) {
        // The second search ignores the room, which tells a missing file from one that is too
        // large. The latter has been reported already.
        if (need == kFileExpected && !SearchFile(name)) ReportMissing("File", name);
        return 0;
    }
    ReadFile(*header, buffer.first(static_cast<size_t>(header->size)), path);
    if (size) *size = header->size;
    return 1;
}

int LoadFile(const char* path, Bytes buffer, int* size) {
    // Optional here, because the stop itself names the file. One that is too large stops the
    // program too.
    if (!LoadFile2(path, buffer, size, kFileOptional)) StopForMissingFile(path);
    return 1;
}

int WriteFile(const char* path, ConstBytes contents) { return WriteHostFile(path, contents); }

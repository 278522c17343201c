/*
 * Plays a disc from a folder. OpenDisc() lays the files out by name on consecutive sectors, and a
 * search turns a name into such a sector. sceCdRead() only notes the request; the bytes are copied
 * in sceCdSync(), which also sets the error that sceCdGetError() returns. ReadDiscFile() copies at
 * once and touches neither the running read nor that error. Files for the host take a path of
 * their own, below the host folder.
 */
#include "platform/disc.h"

#include <fcntl.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string_view>

#include "platform/clock.h"

namespace fs = std::filesystem;

namespace {

struct DiscFile {
    std::string name;
    fs::path path;
    uint64_t size = 0;
    uint32_t sector = 0;
    uint32_t sectors = 0;
    int descriptor = -1;  // opened by the first read
};

struct DiscRead {
    bool running = false;
    uint32_t sector = 0;
    std::span<std::byte> buffer;
    int64_t startBlank = 0;
};

}  // namespace

static std::vector<DiscFile> files;
static DiscRead current;
static int lastError = 0;
static fs::path hostFolder;

static constexpr uint32_t kFirstSector = 16;
static constexpr int kReadError = 1;

bool OpenDisc(const std::string& folder) {
    // The descriptors are held nowhere else, so they must be closed before the list is cleared.
    for (const DiscFile& file : files) {
        if (file.descriptor >= 0) close(file.descriptor);
    }
    files.clear();
    current = DiscRead();
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        if (!entry->is_regular_file(error)) continue;
        files.push_back({.name = entry->path().filename().string(), .path = entry->path()});
        files.back().size = entry->file_size(error);
    }
    if (error) return false;
    // The folder's own order differs from machine to machine.
    std::ranges::sort(files, {}, &DiscFile::name);
    uint32_t sector = kFirstSector;
    for (DiscFile& file : files) {
        file.sector = sector;
        // Rounded up: 5,000 bytes take 3 sectors, so after a file at 16 the next begins at 19. An
        // empty file takes none and shares its first sector with its successor; FileAt() passes
        // over it.
        file.sectors = static_cast<uint32_t>((file.size + kSectorSize - 1) / kSectorSize);
        sector += file.sectors;
    }
    return true;
}

// "cdrom0:\\TITLE.BIN;1" names the file "TITLE.BIN".
static DiscFile* FindFile(const char* gameName) {
    std::string_view name = gameName;
    // Without a colon, find() gives npos, and adding 1 wraps it to 0: nothing is removed.
    name.remove_prefix(name.find(':') + 1);
    name.remove_prefix(std::min(name.find_first_not_of("\\/"), name.size()));
    name = name.substr(0, name.find(';'));
    for (DiscFile& file : files) {
        // The view doesn't end in a zero, so the lengths are compared first and bound the
        // comparison.
        if (file.name.size() == name.size() && strncasecmp(file.name.data(), name.data(), name.size()) == 0) {
            return &file;
        }
    }
    return nullptr;
}

bool sceCdSearchFile(sceCdlFILE* file, const char* name) {
    const DiscFile* found = FindFile(name);
    if (!found) return false;
    file->lsn = found->sector;
    file->size = found->size;
    return true;
}

// The open file to which all of the sectors belong; null if there is none.
static DiscFile* FileAt(uint32_t sector, size_t size) {
    for (DiscFile& file : files) {
        // The first test keeps the unsigned difference in the second from wrapping.
        if (sector < file.sector || sector - file.sector >= file.sectors) continue;
        const uint64_t offset = static_cast<uint64_t>(sector - file.sector) * kSectorSize;
        // The limit is the end of the last sector, not of the file's bytes: from the second of 3
        // sectors on, up to 4,096 bytes may be asked for.
        if (size > static_cast<uint64_t>(file.sectors) * kSectorSize - offset) return nullptr;
        if (file.descriptor < 0) file.descriptor = open(file.path.c_str(), O_RDONLY | O_CLOEXEC);
        return file.descriptor >= 0 ? &file : nullptr;
    }
    return nullptr;
}

bool sceCdRead(uint32_t sector, std::span<std::byte> buffer) {
    if (current.running) return false;
    // Only the span is kept, so the caller's memory must last until the read is over or given up.
    // A bad sector is accepted too and shows up as an error in sceCdSync().
    current = {.running = true, .sector = sector, .buffer = buffer, .startBlank = VBlankCount()};
    // The host fetches the data meanwhile, so that the copy at the end needn't wait for its drive.
    if (const DiscFile* file = FileAt(sector, buffer.size())) {
        posix_fadvise(file->descriptor, static_cast<off_t>(sector - file->sector) * kSectorSize,
                      static_cast<off_t>(buffer.size()), POSIX_FADV_WILLNEED);
    }
    return true;
}

static bool ReadSectors(uint32_t sector, std::span<std::byte> buffer) {
    // Lets an empty file succeed: it has no sectors, so FileAt() wouldn't find it.
    if (buffer.empty()) return true;
    const DiscFile* file = FileAt(sector, buffer.size());
    if (!file) return false;
    const uint64_t offset = static_cast<uint64_t>(sector - file->sector) * kSectorSize;
    // The third sector of a 5,000-byte file begins at 4,096: 904 bytes come from the file, and the
    // other 1,144 of the sector are zeros.
    const size_t wanted = std::min<uint64_t>(buffer.size(), file->size - offset);
    for (size_t done = 0; done < wanted;) {
        const ssize_t size =
            pread(file->descriptor, buffer.data() + done, wanted - done, static_cast<off_t>(offset + done));
        // pread() may deliver less than was asked, hence the loop; 0 means that the file ended
        // early. The buffer may be partly written by then.
        if (size <= 0) return false;
        done += static_cast<size_t>(size);
    }
    std::memset(buffer.data() + wanted, 0, buffer.size() - wanted);
    return true;
}

int sceCdSync(int mode) {
    if (!current.running) return 0;
    // The count moves only when a blank happens, so a loop that polls must let blanks pass, or it
    // gets 1 forever.
    if (mode == 1 && VBlankCount() == current.startBlank) return 1;
    lastError = ReadSectors(current.sector, current.buffer) ? 0 : kReadError;
    current = DiscRead();
    return 0;
}

int sceCdGetError() { return lastError; }

void sceCdBreak() {
    current = DiscRead();
    lastError = 0;
}

bool ReadDiscFile(const char* name, std::vector<std::byte>& contents) {
    const DiscFile* file = FindFile(name);
    if (!file) return false;
    contents.resize(file->size);
    return ReadSectors(file->sector, contents);
}

void SetHostFolder(const std::string& folder) { hostFolder = folder; }

// "host0:capture/i00001.tga" lies at capture/i00001.tga in the host folder. Empty: the name leads out of it.
static fs::path HostPath(std::string_view name) {
    if (name.starts_with("host0:")) name.remove_prefix(6);
    std::string plain;
    for (const char c : name) {
        if (c != ':') plain += c == '\\' ? '/' : c;
    }
    // A path that begins with a slash would replace the host folder when the two are joined.
    plain.erase(0, std::min(plain.find_first_not_of('/'), plain.size()));
    const fs::path path = plain;
    for (const fs::path& part : path) {
        if (part == "..") return {};
    }
    return path;
}

bool WriteHostFile(const char* name, std::span<const std::byte> contents) {
    const fs::path path = HostPath(name);
    if (hostFolder.empty() || path.empty()) return false;
    std::error_code error;
    fs::create_directories((hostFolder / path).parent_path(), error);
    std::ofstream file(hostFolder / path, std::ios::binary | std::ios::trunc);
    file.write(reinterpret_cast<const char*>(contents.data()), static_cast<std::streamsize>(contents.size()));
    // Closing writes out what is still buffered, so a failure there is seen by good().
    file.close();
    return file.good();
}

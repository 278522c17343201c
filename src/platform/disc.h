// The disc, and files on the development host.
//
// The disc is a folder: its files are found by name, and each gets a run of 2,048-byte sectors. A read is accepted
// unless one is running. Polled, it is over a vertical blank later at the earliest, and writes to the given memory at
// that one moment, never in between. It must lie within the sectors of one file; the last one is filled up with zeros.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

inline constexpr int kSectorSize = 2048;

// False: there is no such folder.
bool OpenDisc(const std::string& folder);

struct sceCdlFILE {
    uint32_t lsn = 0;   // first sector
    uint64_t size = 0;  // bytes
};
// False: no such file. Names as the game writes them: "\\DATA.DAT;1", "cdrom0:\\TITLE.BIN;1", in any letter case.
bool sceCdSearchFile(sceCdlFILE* file, const char* name);

// Starts reading `buffer.size()` bytes from a sector on. False: busy. Sectors outside the disc give a read error.
bool sceCdRead(uint32_t sector, std::span<std::byte> buffer);
// Mode 0 waits for the end, mode 1 asks: 0 when no read is running.
int sceCdSync(int mode);
// 0: the last read went well.
int sceCdGetError();
// Gives up the running read; nothing more is written to its buffer.
void sceCdBreak();

// A whole file of the disc, for the files that lie beside the archive. False: missing or unreadable.
bool ReadDiscFile(const char* name, std::vector<std::byte>& contents);

// Where the files of the development host ("host0:...") lie. Without it none can be written.
void SetHostFolder(const std::string& folder);
// Writes a file there, with the folders that its name asks for. False if any of it failed.
bool WriteHostFile(const char* name, std::span<const std::byte> contents);

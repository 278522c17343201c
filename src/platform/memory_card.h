// Memory cards.
//
// Two ports, each with a card or without one. A card is a folder of the host: "1" and "2" in the folder of the cards.
// It holds directories of files, and has room for kMcClusters of them. Taking the folder away takes the card out; an
// empty one that wasn't formatted yet is an unformatted card. Where there is no folder of cards, or nothing in it, two
// formatted ones are made. Without SetCardFolder() no card works. Only formatting a card, or undoing that, removes all
// that lies there.
//
// One command runs at a time, in the background. The functions below start it and return 0; not 0: they refuse, since
// another one is running. sceMcSync() tells when it has finished, some fields later, and with which result; only then
// does it write to the caller's memory. What it reads of it, it has copied at the start.
//
// A written file appears as a whole when it is closed: until then, and if the program ends before, the old one stays.
// Programs that share a card see whole files of each other.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

inline constexpr int kMcPorts = 2;
inline constexpr int kMcClusterSize = 1024;
inline constexpr int kMcClusters = 8000;  // of a card

enum McCommand {
    kMcGetInfo = 1,
    kMcOpen = 2,
    kMcClose = 3,
    kMcRead = 5,
    kMcWrite = 6,
    kMcFlush = 10,
    kMcMkdir = 11,
    kMcChdir = 12,
    kMcGetDir = 13,
    kMcDelete = 15,
    kMcFormat = 16,
    kMcUnformat = 17,
};

// Results of commands. Otherwise 0 or what the function tells.
enum McResult {
    kMcNewCard = -1,       // of kMcGetInfo: another card than before, formatted
    kMcNotFormatted = -2,  // of kMcGetInfo: another card than before, not formatted
    kMcFull = -3,
    kMcNotFound = -4,
    kMcNotWritable = -5,  // not opened for it
    kMcWriteFailed = -8,
    kMcNoCard = -11,
};

// A file opened for writing starts empty.
enum McOpenMode {
    kMcOpenRead = 1,
    kMcOpenWrite = 2,  // the file must be there
    kMcOpenCreate = 0x202,
    kMcOpenCreateRead = 0x203,
};

struct sceMcTblGetDir {
    uint32_t size = 0;  // bytes
    char name[32] = {};
};

enum class McState { Idle, Running, Finished };

// Where the cards lie. Before any other call.
void SetCardFolder(const std::string& folder);

// 0: cards can be used. May be called again at any time, not while a command runs.
int sceMcInit();

// Whether a command runs. Finished is told once. Never waits.
McState sceMcSync(int* command = nullptr, int* result = nullptr);

// Type 2 is a memory card; 0: none. Free room in clusters.
int sceMcGetInfo(int port, int* type, int* free, int* formatted);
// Chooses the directory to which names are relative; "/" and names behind it count from the card's root.
int sceMcChdir(int port, const std::string& directory);
// Names that start with the given text, in order of their names. Result: how many.
int sceMcGetDir(int port, const std::string& start, std::span<sceMcTblGetDir> entries);
int sceMcMkdir(int port, const std::string& name);
int sceMcDelete(int port, const std::string& name);
int sceMcFormat(int port);
int sceMcUnformat(int port);

// Result: the number for the calls below.
int sceMcOpen(int port, const std::string& name, int mode);
// Results: how many bytes.
int sceMcRead(int file, std::span<std::byte> buffer);
int sceMcWrite(int file, std::span<const std::byte> data);
int sceMcFlush(int file);
int sceMcClose(int file);

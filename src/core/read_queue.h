// Background reads.
//
// Files queue up in 32 slots and arrive in order, one disc read at a time, while the game goes on drawing.
// ReadBG() moves the queue by at most one step a vertical blank; nothing here ever waits.
// The queue is emptied as a whole. A file that the disc lacks takes no slot: ask by ticket, not by order.

#pragma once

#include "platform/reader.h"

struct BG_READ_SLOT {
    bool inUse = false;
    bool issued = false;  // the disc has accepted the command
    bool done = false;    // the data has arrived
    char name[128] = {};
    Bytes buffer;  // where it goes: exactly the file's size
    int size = 0;  // bytes
    uint32_t sector = 0;
    int failures = 0;
};

// How often a read is tried before the disc counts as unreadable, which stops the program.
inline constexpr int kDiscReadAttempts = 8;

// The buffer from its first place on that a file can be read to: a multiple of 64 bytes.
Bytes AlignReadBuffer(Bytes buffer);

// Empties the queue, for a new batch or because nobody wants the files any more. A read that was running writes nothing
// any more, and tickets are void.
void StartReadBG();
void BreakReadBG();
inline void InitReadBG() { StartReadBG(); }

// The file's ticket, for ReadBGFile(). 0: no such file, no room for it, a name of 128 characters or more, or no free
// slot. `size` gets the file's size.
int LoadFileBG(const char* name, Bytes buffer, int* size = nullptr);

void ReadBG();
// One step, then: 1 while any file hasn't arrived. A loop that waits for 0 has WaitVBlank() in its body.
int ReadBGSync();

// Null: the queue has been emptied since, or the ticket is 0.
const BG_READ_SLOT* ReadBGFile(int ticket);
// The same by the order of the files that were found, from 0 on.
const BG_READ_SLOT* GetReadBGFile(int slot);

// Waits for the read that is running, if any: before the disc is needed for something else.
void FinishReadBG();

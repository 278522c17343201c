// Loads packs of one kind (music, sound sets, voices, special sounds): at once, or in the background.

#pragma once

#include "platform/reader.h"

class CSoundPackLoader {
public:
    using TakeOver = void (*)(Bytes pack, const char* listName);

    // Packs lie at "sound/FOLDER/NAMEn.snd". `takeOver` hands a pack that has arrived to the driver.
    constexpr CSoundPackLoader(const char* folder, const char* name, TakeOver takeOver)
        : folder(folder), name(name), takeOver(takeOver) {}

    // -1: none is loaded.
    int Loaded() const { return loaded; }
    void Unload() { loaded = -1; }
    void ForgetRead() { pending = -1; }

    // 1: done. 0: it is loaded already, or can't be read.
    int Load(int number);
    int LoadBG(int number, Bytes buffer, int* size);
    int ReloadBG(int number, Bytes buffer, int* size);  // also when it is loaded
    // 1 while the background queue is reading.
    int SyncBG();

private:
    struct Names {
        char path[64];
        char list[32];
    };
    Names NamesOf(int number) const;

    const char* folder;
    const char* name;
    TakeOver takeOver;
    int loaded = -1;
    int pending = -1;
    int ticket = 0;  // of the background queue
};

extern CSoundPackLoader musicPacks, soundSetPacks, voicePacks, specialPacks;

// Settings of a pack.
struct SND_INFO {
    int reverbMode = 0;
    int reverbDepth = 0;
    int basicTable = 0;
    int setTable = 0;
};
// False: the pack has none. They stand in the list's name with the extension ".cfg".
bool LoadSoundInfo(SND_INFO* info, Bytes pack, const char* listName);

// Which tables numbers from 100 and from 300 on are looked up in; -1: none.
void SetSoundTables(int basicTable, int setTable);

// For packs that load at once.
extern Bytes snd_read_buf;

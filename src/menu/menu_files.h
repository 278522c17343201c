// Files of the menus: each language has its own folder.
//
// A screen opens its pack with CMenuPack and asks Arrived() once a frame; nothing waits. A file that the language's
// folder lacks is missing: there is no other language in its place, and the screen draws without it.
//
//     pack.Open("itemshop.pak", buffer);                     // when the screen opens
//     if (!pack.Arrived()) return 0;                         // each frame
//     EnterMenuTextures(block, {pack.File("itemshop.img")});
//     InitMenuMesSet(kMesShop, pack.File("itemshop.bin"));

#pragma once

#include <initializer_list>

#include "core/language.h"
#include "graphics/texture.h"
#include "platform/reader.h"

class CMenuPack {
public:
    // Begins a new batch of background reads with this file of the language's folder. False: it can't be read.
    bool Open(const char* name, Bytes buffer);
    void Start(Bytes buffer);  // a batch without files yet
    // Queues another one behind it. Returns its number in the batch, for File().
    int Add(const char* name);
    int AddPath(const char* path);  // the same with a whole path

    // Once a frame: moves the reads on. True from the frame in which everything has arrived.
    bool Arrived();

    // A file in the first pack. Empty: it isn't there.
    Bytes File(const char* name) const { return FileOf(0, name); }
    Bytes FileOf(int number, const char* name) const;
    // A whole file of the batch.
    Bytes Whole(int number) const;
    // The buffer behind the batch, aligned for the next file.
    Bytes Rest() const { return rest; }

    static constexpr int kFiles = 16;

private:
    int Take(int size);

    Bytes file[kFiles];
    int files = 0;
    Bytes rest;
    bool arrived = false;
};

// Replaces what a texture block holds by image archives, which stay where they lie. Before them comes room for
// "frame_image", so that the stilled picture of the world is never overwritten. Entering textures moves the records of
// others: the menus' shared ones (menu_draw.h) are looked up again.
void EnterMenuTextures(int block, std::initializer_list<ConstBytes> archives);

// --- Paths and single files

int GetMenuLangFlag();  // the current Language

// Loads a file of the current language's folder, without which the program can't go on. Returns its size.
int LoadFileMenuData(const char* name, Bytes buffer);
// Loads "stayframe", the menus' pictures that a mode keeps, by way of the buffer.
void LoadStayFrame(Bytes buffer);
// Queues one as a background read. Returns its size; 0: it can't be queued. `ticket` is for ReadBGFile().
int LoadFileBGMenuData(const char* name, Bytes buffer, int* ticket = nullptr);

// The buffer from the next multiple of 64 bytes on.
Bytes MenuCalcBufAlignment(Bytes buffer);

// Where the in-game menu, the shops and the angler's counter load their files. In dungeons the town's room is gone.
enum MenuHost { kMenuInDungeon = 0, kMenuInTown = 1 };
Bytes BtlMenuBufferSet(int host);

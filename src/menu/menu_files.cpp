/*
 * Loads menu files from the current language's folder, in the background or at once. A CMenuPack
 * lays the files of a batch one behind the other in the caller's buffer: each is queued at the
 * aligned start of the rest, then Take() cuts off its size. The buffer must stay untouched until
 * Arrived() is true, and as long as the files are used.
 */
#include "menu/menu_files.h"

#include <cstdio>
#include <span>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/language.h"
#include "core/pack.h"
#include "core/read_queue.h"
#include "menu/menu_draw.h"
#include "party/town_menu.h"

namespace {

struct MenuPath {
    explicit MenuPath(const char* name) {
        // No separator is added: the language's part has to bring its own. Longer paths are cut at
        // 127 characters.
        std::snprintf(text, sizeof text, "commenu/%s%s", GetNowSelectLanguage(LanguageCode), name);
    }
    char text[128];
};

}  // namespace

// --- packs

void CMenuPack::Start(Bytes buffer) {
    StartReadBG();
    files = 0;
    arrived = false;
    rest = MenuCalcBufAlignment(buffer);
}

bool CMenuPack::Open(const char* name, Bytes buffer) {
    Start(buffer);
    Add(name);
    ReadBG();
    return !file[0].empty();
}

int CMenuPack::Take(int size) {
    // The number -1 may be passed on: Whole() answers it with an empty file.
    if (files >= kFiles) return -1;
    file[files] = rest.first(static_cast<size_t>(size));
    // A file of 100 bytes at an aligned start leaves the next one to begin at 128.
    rest = MenuCalcBufAlignment(rest.subspan(static_cast<size_t>(size)));
    return files++;
}

int CMenuPack::Add(const char* name) { return AddPath(MenuPath(name).text); }

int CMenuPack::AddPath(const char* path) {
    int size = 0;
    // A file that can't be queued becomes an empty one with a number, so the next ones are still
    // counted in the order of the calls.
    if (!LoadFileBG(path, rest, &size)) size = 0;
    return Take(size);
}

bool CMenuPack::Arrived() {
    // Once true it stays so until Start(), without asking the read queue again.
    if (!arrived) arrived = !ReadBGSync();
    return arrived;
}

Bytes CMenuPack::FileOf(int number, const char* name) const { return GetPackFile(Whole(number), name); }

// Empty until the whole batch is there, even if this file came early.
Bytes CMenuPack::Whole(int number) const { return arrived && number >= 0 && number < files ? file[number] : Bytes(); }

void EnterMenuTextures(int block, std::initializer_list<ConstBytes> archives) {
    TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();
    const LOADTEXTURE_INFO2 frame{"#frame_image#640#448#4", block};
    TexManager.LoadTextureBlockEX(block, std::span(&frame, 1));
    for (const ConstBytes archive : archives) {
        const LOADTEXTURE_INFO2 entry{archive, block};
        TexManager.LoadTextureBlockEX(block, std::span(&entry, 1));
    }
    // Last, as both the deletion and the loading can move texture records.
    FindMenuTextures();
}

// --- paths and single files

int GetMenuLangFlag() { return LanguageCode; }

int LoadFileMenuData(const char* name, Bytes buffer) {
    int size = 0;
    LoadFile(MenuPath(name).text, buffer, &size);
    return size;
}

void LoadStayFrame(Bytes buffer) {
    const int size = LoadFileMenuData("stayframe.img", buffer);
    TexManager.EnterFixTextureZ(buffer.first(static_cast<size_t>(size)));
}

int LoadFileBGMenuData(const char* name, Bytes buffer, int* ticket) {
    int size = 0;
    const int queued = LoadFileBG(MenuPath(name).text, buffer, &size);
    if (ticket) *ticket = queued;
    return size;
}

Bytes MenuCalcBufAlignment(Bytes buffer) { return AlignReadBuffer(buffer); }

Bytes BtlMenuBufferSet(int host) {
    // A town whose buffer has no room set up uses the common read buffer, as dungeons do.
    return host == kMenuInTown && EdMenuBuffer.Capacity() > 0 ? EdMenuBuffer.Rest() : read_buffer;
}

#include "menu/menu_files.h"

#include <cstdio>

#include "core/archive.h"
#include "core/language.h"
#include "core/read_queue.h"

namespace {

struct MenuPath {
    explicit MenuPath(const char* name) {
        std::snprintf(text, sizeof text, "commenu/%s%s", GetNowSelectLanguage(LanguageCode), name);
    }
    char text[128];
};

}  // namespace

int LoadFileMenuData(const char* name, Bytes buffer) {
    int size = 0;
    LoadFile(MenuPath(name).text, buffer, &size);
    return size;
}

int LoadFileBGMenuData(const char* name, Bytes buffer, int* ticket) {
    int size = 0;
    const int queued = LoadFileBG(MenuPath(name).text, buffer, &size);
    if (ticket) *ticket = queued;
    return size;
}

Bytes MenuCalcBufAlignment(Bytes buffer) { return AlignReadBuffer(buffer); }

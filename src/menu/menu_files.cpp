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

int LoadFileBGMenuData(const char* name, Bytes buffer) {
    int size = 0;
    return LoadFileBG(MenuPath(name).text, buffer, &size) ? size : 0;
}

Bytes MenuCalcBufAlignment(Bytes buffer) { return AlignReadBuffer(buffer); }

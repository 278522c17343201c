#include "graphics/now_loading.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <string_view>
#include <utility>

#include "core/archive.h"
#include "core/language.h"
#include "core/map_numbers.h"
#include "graphics/mglib.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "platform/clock.h"

static constexpr int kOpaque = 128;
static constexpr int kBlackFields = 20;   // before the first picture
static constexpr int kPauseFields = 100;  // before the next one

static struct {
    // What is shown one after the other, each centred.
    struct Picture {
        CTexture texture;
        int width = 0;
        int height = 0;
    } pictures[2];
    int count = 0;
    int current = 0;     // `count`: the screen has ended
    int alpha = 0;       // of the current picture
    int fade = 0;        // what a field adds to it
    int holdFields = 0;  // how long a picture stays
    int wait = 0;        // fields until it goes on fading
    int blackFields = 0;
} screen;
static bool nextIsOff = false;

// The frame loop isn't running, so the screen has buffers of its own. They are cleared to black with every field.
static sceGsDBuff nowloadDB;

// Graphics memory for each picture and its colours.
static constexpr struct { int picture, colours; } kPlaces[] = {{mgTopVRAM, 0x2710}, {0x1F40, 0x2774}};

static void DrawPicture(const CTexture& texture, int width, int height) {
    alignas(16) uint32_t list[512];
    sceVif1Packet packet;
    sceVif1PkInit(&packet, list);
    SetEnv(&packet);
    const CRect<int> centre{(kFieldWidth - width) / 2, (kPictureHeight - height) / 2, width, height};
    set2DSprite(&packet, &texture, centre, {0, 0, texture.width, texture.height}, static_cast<uint8_t>(screen.alpha));
    sceVif1PkEnd(&packet, 0);
    sceVif1PkTerminate(&packet);
    sceDmaSend(list);
}

static void StepFade() {
    if (screen.wait == 0) {
        screen.alpha += screen.fade;
        if (screen.alpha > kOpaque) {
            screen.alpha = kOpaque;
            screen.fade = -screen.fade;
            screen.wait = screen.holdFields;
        } else if (screen.alpha < 0) {
            screen.alpha = 0;
            screen.fade = -screen.fade;
            screen.wait = kPauseFields;
            screen.current++;
        }
    }
    if (screen.wait > 0) screen.wait--;
}

static int VSyncCallBack_Load(int) {
    if (check_now_loading()) return 0;
    sceGsSetHalfOffset(&nowloadDB.draw[DBuffID], 2048, 2048, VSyncField);
    sceGsSwapDBuff(&nowloadDB, DBuffID);
    DBuffID = 1 - DBuffID;
    if (screen.blackFields > 0) {
        screen.blackFields--;
        return 0;
    }
    const auto& [texture, width, height] = screen.pictures[screen.current];
    DrawPicture(texture, width, height);
    StepFade();
    return 0;
}

static void AddPicture(CTexture texture, int width, int height) {
    const auto& place = kPlaces[screen.count];
    texture.tex0.TBP0 = place.picture;
    texture.tex0.CBP = place.colours;
    UploadTexture(texture);
    texture.ForgetPicture();
    screen.pictures[screen.count++] = {texture, width, height};
}

// The archive holds the two logos. The one with this name comes last.
static void AddLogos(ConstBytes archive) {
    constexpr std::string_view kLastLogo = "Q7logo";
    CTexture logos[2];
    for (int i = 0; i < 2; i++) SetTextureInfo(&logos[i], archive, i);
    if (logos[0].name == kLastLogo) std::swap(logos[0], logos[1]);
    if (!logos[0].IsFree()) AddPicture(logos[0], 448, 64);
    if (!logos[1].IsFree()) AddPicture(logos[1], 128, 128);
    screen.fade = 2;
    screen.holdFields = 220;
}

static void AddMapTitle(ConstBytes file) {
    CTexture title;
    if (SetTextureInfo(&title, "maptitle", file)) AddPicture(title, 384, 128);
    screen.fade = 1;
    screen.holdFields = 120;
}

void init_now_loading(int map) {
    screen = {};
    if (std::exchange(nextIsOff, false)) return;

    const char* language = GetLanguageName();
    char path[64];
    if (map == kMapAttractMovie) {
        std::snprintf(path, sizeof path, "img%s/title.img", language);
    } else if (map < kStoryTowns) {  // the towns are numbered from 1, the dungeons from 101
        std::snprintf(path, sizeof path, "img%s/mt0%d.tm2", language, map + 1);
    } else {
        std::snprintf(path, sizeof path, "img%s/mt%d.tm2", language, map < 100 ? map : map - 99);
    }
    static std::byte buffer[31 * 2048];
    int size = 0;
    if (!LoadFile2(path, buffer, &size, kFileOptional)) return;
    const ConstBytes file(buffer, static_cast<size_t>(size));
    map == kMapAttractMovie ? AddLogos(file) : AddMapTitle(file);

    screen.blackFields = kBlackFields;
    sceGsSetDefDBuff(&nowloadDB, kPSMCT32, kFieldWidth, kFieldHeight, kDepthGreaterEqual, kPSMZ24, 1);
    std::fill(std::begin(nowloadDB.clear), std::end(nowloadDB.clear), sceGsClear{0, 0, 0, kOpaque});
    MGInitVSyncCallBack(VSyncCallBack_Load);
}

int check_now_loading() { return screen.current == screen.count; }

void wait_now_loading_vsync() {
    if (!check_now_loading()) WaitVBlank();
}

void now_loading_off() { nextIsOff = true; }

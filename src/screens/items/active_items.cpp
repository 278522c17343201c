/*
 * Loads the models of the items at hand in two steps and draws a weapon's attachments.
 * DngActItemModelReadStart() queues two files for each item that has a model, and
 * DngActItemModelBuild() later hands them to ItemModels. The build finds the files by their order
 * alone, so the items at hand must not change in between.
 */
#include "screens/items/active_items.h"

#include <cstdio>

#include "actors/dungeon_hero.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/framebuffer.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/weapon_values.h"
#include "platform/clock.h"

constinit ItemModelCache* ItemModels = nullptr;

// --- models for throwing

static constinit CMenuPack files;  // a model and its picture for each item

static bool FilesOf(int item, char (&model)[64], char (&picture)[64]) {
    // An item without a model name queues nothing, and the build skips it by the same test.
    if (!GetItemModelName(item)) return false;
    const std::string path = GetItemModelPath(item);
    std::snprintf(model, sizeof model, "%s.mds", path.c_str());
    std::snprintf(picture, sizeof picture, "%s.img", path.c_str());
    return true;
}

int DngActItemModelReadStart(Bytes buffer) {
    if (!UserStatus) return 1;
    files.Start(buffer);
    for (int i = 0; i < static_cast<int>(std::size(activeItem.item)); i++) {
        char model[64], picture[64];
        const int item = UserStatus->pack.active[i];
        if (item < kFirstItem) activeItem.item[i] = -1;
        if (item < kFirstItem || !FilesOf(item, model, picture)) continue;
        files.AddPath(model);
        files.AddPath(picture);
    }
    return 0;
}

int DngActItemModelBuild(int wait) {
    while (!files.Arrived()) {
        // Without wait the caller has to ask again in a later frame; with it this blocks until the
        // files are there.
        if (!wait) return 0;
        WaitVBlank();
    }
    if (!UserStatus || !ItemModels) return 1;
    int file = 0;
    for (int i = 0; i < static_cast<int>(std::size(activeItem.item)); i++) {
        const int item = UserStatus->pack.active[i];
        if (item < kFirstItem || !GetItemModelName(item)) continue;
        // The old model goes first, so that its room is free for the new one.
        if (activeItem.model[i] != -1) ItemModels->DeleteModel(activeItem.model[i]);
        activeItem.model[i] = ItemModels->SetCashModel(item, files.Whole(file), files.Whole(file + 1));
        activeItem.item[i] = item;
        activeItem.value[i] = 0;
        // Counts only items with files: with the middle place empty, the third item uses files 2
        // and 3.
        file += 2;
    }
    return 1;
}

// --- what a weapon is fitted with

void DrawWepAttach(int x, int y, const WEAPON_HAVE* weapon, int alpha) {
    constexpr int kHole = 42, kIcon = 32;
    if (!weapon) return;
    MenuTextureReload(WepIcon);
    const int holes = GetWeaponHoleNum(weapon->number);
    // The step to the next hole is in the loop's head, so an empty hole still keeps its 42 pixels.
    for (int i = 0; i < holes; i++, x += kHole) {
        const ATTACH_LIST& attachment = weapon->attach[i];
        int u = 0, v = 0;
        const CTexture* sheet = attachment.number >= kFirstAttachment ? RetCTex(attachment.number, u, v) : nullptr;
        if (!sheet) continue;
        DrawMenu2DSprite(sheet, {x, y, kIcon, kIcon}, {u, v, kIcon, kIcon}, alpha);
        const int number = GetAttachIconNumber(attachment);
        DrawAttachNumberOrWeapon(x, y, 0, MenuDispRc.h, attachment.number, number, alpha, 0);
    }
}

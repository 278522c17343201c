/*
 * Prepares what the dungeon shows of the items and weapon at hand. Two methods copy icons into the
 * texture of the status display, with the weapon in the first column and the items after it. The
 * models for throwing come in two steps: DngActItemModelReadStart queues the files, and
 * DngActItemModelBuild turns them into models once they have arrived. Both walk the same slots and
 * must skip the same ones, as files are matched to slots by their order alone. DrawWepAttach
 * separately draws a weapon's attachments.
 */
#include "screens/active_items.h"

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

static constexpr int kIcon = 32;

// --- icons on the status display

// All sheets of icons have one palette, so their indices can be moved.
static void CopyIcon(int item, const CTexture* display, int x, int y) {
    int u = 0, v = 0;
    const CTexture* sheet = RetCTex(item, u, v);
    if (sheet && display) MGMoveImage(&sheet->tex0, {u, v, kIcon, kIcon}, &display->tex0, x, y, 0);
}

int DngActiveItemTextureCopy() {
    if (!UserStatus) return -1;
    const CTexture* display = TexManager.GetTexture("itempack", -1);
    // Column 0 belongs to the weapon in use. An empty slot still takes its 32 pixels, so the third
    // item is at 96 whether or not the others are filled.
    int x = kIcon;
    for (const int16_t item : UserStatus->pack.active) {
        if (item >= kFirstItem) CopyIcon(item, display, x, 0);
        x += kIcon;
    }
    return 1;
}

int DngActiveWeaponTextureCopy() {
    if (!UserStatus || !Within(UserStatus->member, kMembers)) return 1;
    const CTexture* display = TexManager.GetTexture("itempack", -1);
    const int member = UserStatus->member, slot = UserStatus->equipped[member];
    if (Within(slot, CDngStatusData::kWeaponSlots)) CopyIcon(UserStatus->weapon[member][slot].number, display, 0, 0);
    CopyIcon(GetDefaultWeaponNo(member) + 1, display, 0, kIcon);
    CopyIcon(GetDefaultWeaponNo(member), display, kIcon, kIcon);
    return 1;
}

// --- models for throwing

static constinit CMenuPack files;  // a model and its picture for each item

// The arrays are passed by reference so that sizeof gives 64 and not the size of a pointer. False
// means that the item has no model, and neither path is written.
static bool FilesOf(int item, char (&model)[64], char (&picture)[64]) {
    const char* name = GetItemModelName(item);
    if (!name) return false;
    std::snprintf(model, sizeof model, "dun/item/main_data/%s.mds", name);
    std::snprintf(picture, sizeof picture, "dun/item/main_data/%s.img", name);
    return true;
}

int DngActItemModelReadStart(Bytes buffer) {
    if (!UserStatus) return 1;
    files.Start(buffer);
    for (int i = 0; i < static_cast<int>(std::size(activeItem.item)); i++) {
        char model[64], picture[64];
        const int item = UserStatus->pack.active[i];
        if (item < kFirstItem) activeItem.item[i] = -1;
        // A skipped slot adds no files. With slots one and three filled, files 0 and 1 belong to
        // the first and 2 and 3 to the third.
        if (item < kFirstItem || !FilesOf(item, model, picture)) continue;
        files.AddPath(model);
        files.AddPath(picture);
    }
    return 0;
}

// With wait set it blocks until the files are there; otherwise it returns 0 and is to be called
// again. The active items must not change after the reading began, or the pairs would go to the
// wrong slots.
int DngActItemModelBuild(int wait) {
    while (!files.Arrived()) {
        if (!wait) return 0;
        WaitVBlank();
    }
    if (!UserStatus || !ItemModels) return 1;
    int file = 0;
    for (int i = 0; i < static_cast<int>(std::size(activeItem.item)); i++) {
        const int item = UserStatus->pack.active[i];
        if (item < kFirstItem || !GetItemModelName(item)) continue;
        // The old model is given up before its number is overwritten; -1 stands for no model.
        if (activeItem.model[i] != -1) ItemModels->DeleteModel(activeItem.model[i]);
        activeItem.model[i] = ItemModels->SetCashModel(item, files.Whole(file), files.Whole(file + 1));
        activeItem.item[i] = item;
        activeItem.value[i] = 0;
        file += 2;
    }
    return 1;
}

// --- what a weapon is fitted with

void DrawWepAttach(int x, int y, const WEAPON_HAVE* weapon, int alpha) {
    constexpr int kHole = 42;
    if (!weapon) return;
    if (WepIcon) MenuTextureReload(WepIcon->block);
    const int holes = GetWeaponHoleNum(weapon->number);
    // x moves on in the loop's header, so an empty hole leaves its gap of 42 pixels.
    for (int i = 0; i < holes; i++, x += kHole) {
        const ATTACH_LIST& attachment = weapon->attach[i];
        int u = 0, v = 0;
        const CTexture* sheet = attachment.number >= kFirstAttachment ? RetCTex(attachment.number, u, v) : nullptr;
        if (!sheet) continue;
        DrawMenu2DSprite(sheet, {x, y, kIcon, kIcon}, {u, v, kIcon, kIcon}, alpha);
        // A keepsake shows the weapon it holds, other attachments their amount.
        const int number = attachment.number == Item::Keepsake ? attachment.weapon : GetAttachVolumeForMsg(&attachment);
        DrawAttachNumberOrWeapon(x, y, 0, MenuDispRc.h, attachment.number, number, alpha, 0);
    }
}

/*
 * Shows icons in pages of 64 cells and gives the party the item under the cursor. InitDebugItemGet
 * sets the list back; then DebugItemGetKey moves the cursor, gives items and starts reading a
 * model, while DebugItemGetDraw shows the page, builds the model once its files are there and
 * draws it. Both work on the shared list. The model lies in its arena, so wherever the arena is
 * cleared the pointer has to be dropped too.
 */
#include "screens/items/item_get.h"

#include <algorithm>
#include <cstdio>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/framebuffer.h"
#include "graphics/mds_file.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "party/item_tables.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/weapons/weapon_models.h"

namespace {

// 320 cells make five pages.
constexpr int kCells = 320, kOnPage = 64, kInRow = 8, kIcon = 32;

// All icons, page by page: two of items, then weapons and attachments.
struct ItemList {
    // Counts through all pages: 106 is page 1, cell 42.
    int cursor = 106;
    bool shown = false;  // the model of the item under the cursor
    CMenuPack files;
    CDataAlloc2 arena;
    // Null while there is none or its files are still being read.
    CFrame* model = nullptr;
    float turnX = 0, turnY = 0, scale = 3;

    int Page() const { return cursor / kOnPage; }
};
constinit ItemList list;

int ItemUnderListCursor() {
    const int c = list.cursor;
    // Cells 248 to 287 stand for items 81 to 120; the others are shifted by 129, so cell 0 is item
    // 129 and cell 319 item 448.
    return c >= 248 && c < 288 ? c - 167 : c + 129;
}

}  // namespace

void InitDebugItemGet() {
    list.arena.Clear();
    list.cursor = 106;
    list.shown = false;
    list.model = nullptr;
}

// --- the model

static void LoadModel(int item) {
    // The old model goes before its successor is read, and BuildModel takes the null pointer as
    // the sign that there is something to build.
    list.arena.Clear();
    list.model = nullptr;
    // Weapons get no model here, and callers pass -1 to put the shown one away.
    const char* name = item < kFirstWeapon ? GetItemModelName(item) : nullptr;
    list.shown = name != nullptr;
    if (!name) return;
    char path[64];
    list.files.Start(MenuCharaFreeBuffer());
    // BuildModel relies on this order: file 0 is the model, file 1 its textures.
    for (const char* extension : {"mds", "img"}) {
        std::snprintf(path, sizeof path, "dun/item/main_data/%s.%s", name, extension);
        list.files.AddPath(path);
    }
}

static void BuildModel() {
    // Called in each drawn frame and builds once, when both files have arrived; an empty model
    // file leaves the page without a model.
    if (!list.shown || list.model || !list.files.Arrived() || list.files.Whole(0).empty()) return;
    EnterMenuTextures(InGameMenu.block.extra, {list.files.Whole(1)});
    // The model is built in what the files leave of their buffer, so the next read may overwrite
    // it.
    list.arena.SetStorage(list.files.Rest());
    list.model = LoadMDSFile(list.files.Whole(0), list.arena);
    list.turnX = list.turnY = 0;
    list.scale = 3;
}

static void DrawModel() {
    // Keeps an angle between -pi and pi, so it can't grow without end: 3.2 becomes about -3.08.
    // One correction is enough while a frame adds less than a full turn.
    const auto turn = [](float angle) {
        return angle > kPi ? angle - 2 * kPi : angle < -kPi ? angle + 2 * kPi : angle;
    };
    list.turnX = turn(list.turnX + GamePad.GetRYf() / 32);
    list.turnY = turn(list.turnY + GamePad.GetRXf() / 32);
    if (GamePad.On2(kPadTriangle)) list.scale = std::min(list.scale + 0.1f, 5.0f);
    if (GamePad.On2(kPadSquare)) list.scale = std::max(list.scale - 0.1f, 0.1f);
    list.model->SetRotation(list.turnX, list.turnY, 0);
    list.model->SetScale({list.scale, list.scale, list.scale, 1});
    list.model->SetPosition({4, 0, 0, 1});
    MGDraw(list.model);
}

// --- keys

int DebugItemGetKey() {
    const int before = list.cursor;
    if (GamePad.Down(kPadUp)) list.cursor -= kInRow;
    if (GamePad.Down(kPadDown)) list.cursor += kInRow;
    if (GamePad.Down(kPadRight)) list.cursor++;
    if (GamePad.Down(kPadLeft)) list.cursor--;
    if (GamePad.Down(kPadL1 | kPadL2)) list.cursor -= kOnPage;
    if (GamePad.Down(kPadR1 | kPadR2)) list.cursor += kOnPage;
    // Wraps round at both ends. Adding kCells first keeps the remainder from being negative: one
    // step left of 0 gives 319, a page back from 10 gives 266.
    list.cursor = (list.cursor + kCells) % kCells;
    if (list.cursor != before) ComMenuSePlay(kSoundCursor);

    // Switches the model on and off; triangle below replaces a shown one with that of the current
    // item.
    if (GamePad.Down(kPadSelect)) LoadModel(list.shown ? -1 : ItemUnderListCursor());
    if (GamePad.Down(kPadTriangle) && list.shown) LoadModel(ItemUnderListCursor());
    if (GamePad.Down2(kPadCircle)) LoadModel(-1);
    if (GamePad.Down(kPadCross)) {
        ComMenuSePlay(kSoundDecide);
        InGameMenu.status->GetItem(ItemUnderListCursor(), 1 + RandomBelow(3));
    } else if (GamePad.Down(kPadCircle)) {
        CommonMenuMes2.MakeMesWin(-1);
        ComMenuSePlay(kSoundCancel);
        // The texts and the model are given up before the page is left.
        list.arena.Clear();
        list.model = nullptr;
        return -1;
    }
    if (GamePad.Down2(kPadCross)) {  // all weapons that do something besides
        ComMenuSePlay(kSoundDecide);
        for (int item = kFirstWeapon; item < kWeaponEnd; item++) {
            const WEAPON_LIST* weapon = GetWeaponData(item);
            // Numbers without weapon data are passed over.
            if (weapon && weapon->options > 1) InGameMenu.status->GetItem(item, 0);
        }
    }
    return 0;
}

// --- drawing

void DebugItemGetDraw() {
    constexpr int kLeft = 70, kTop = 80, kFirstWeaponPage = 2;
    const int page = list.Page(), place = list.cursor % kOnPage;
    const CTexture* sheet = page < kFirstWeaponPage ? ItemIcon : WepIcon;
    MenuTextureReload(sheet);
    // The box counts 16 units to a pixel across and 8 down, while the sprites below take plain
    // pixels.
    MGFillBox({kLeft * 16, kTop * 8, kInRow * kIcon * 16, kInRow * kIcon * 8}, 0, 0, 0, 0x60);
    // Weapon pages count from the top of their own sheet: page 1 and page 3 both start at row 256.
    const int v = (page < kFirstWeaponPage ? page : page - kFirstWeaponPage) * kInRow * kIcon;
    // A sheet that ends within the page is drawn as far as it goes; a missing one has height 0 and
    // draws nothing.
    const int h = std::min(kInRow * kIcon, (sheet ? sheet->height : 0) - v);
    if (h > 0) DrawMenu2DSprite(sheet, {kLeft, kTop, kInRow * kIcon, h}, {0, v, kInRow * kIcon, h}, 128);

    BuildModel();
    if (list.shown && list.model) {
        MenuTextureReload(InGameMenu.block.extra);
        MenuPolygonDraw(128, DrawModel);
    }
    DrawMenuObjectVibe(kLeft - 24 + kIcon * (place % kInRow), kTop + kIcon * (place / kInRow), 1, kHandPoints);
    const int name = GetWeaponMsgNo2(ItemUnderListCursor());
    ShowMenuMes(CommonMenuMes2, name > 0 ? name + kThingExplains : -1, {-1}, 0, GetWeaponPower(ItemUnderListCursor()));
}

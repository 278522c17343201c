/*
 * Queues sprites in layers that share one pool, then writes them to the frame's list together.
 * Each layer is a chain from its head to a blank entry, its tail: AddTable fills the blank and
 * links a new one behind it, and DrawTable walks the chains without changing them. Initialize must
 * come first; ClearPointer empties all layers for the next collection.
 */
#include "graphics/sprite_table.h"

#include <algorithm>

#include "graphics/framebuffer.h"

void CSpriteTable::Initialize(std::span<SPRITE_TABLE> entries, int layerCount) {
    pool = entries;
    layers = std::clamp(layerCount, 1, kMaxLayers);
    ClearPointer();
}

void CSpriteTable::ClearPointer() {
    used = 0;
    for (int i = 0; i < layers; i++) head[i] = tail[i] = GetNext();
}

SPRITE_TABLE* CSpriteTable::GetNext() {
    if (used == pool.size()) return nullptr;
    SPRITE_TABLE* entry = &pool[used++];
    entry->next = nullptr;
    return entry;
}

void CSpriteTable::AddTable(int x, int y, const MG_SPRITE* sprite, int layer, int alignment) {
    SPRITE_TABLE*& blank = tail[std::clamp(layer, 0, layers - 1)];
    if (!blank) return;
    const RECT& rect = sprite->rect;
    if (alignment & kAlignRight) x -= rect.w;
    if (alignment & kAlignBottom) y -= rect.h;
    if (alignment & kAlignCentre) x -= rect.w / 2;
    if (alignment & kAlignMiddle) y -= rect.h / 2;
    blank->x = x;
    blank->y = y;
    blank->sprite = *sprite;
    // With the pool used up, link and tail both become null: the layer takes no more, and
    // DrawTable still stops where entry and tail are equal.
    blank = blank->next = GetNext();
}

void CSpriteTable::AddTable(int x, int y, const sceGsTex0* tex0, const RECT* rect, int layer, int alignment) {
    const MG_SPRITE sprite{*tex0, *rect, 128, 128, 128, 128};
    AddTable(x, y, &sprite, layer, alignment);
}

static void AddSprite(GsRegisterWriter& gs, const SPRITE_TABLE& entry) {
    const auto& [tex0, rect, r, g, b, a] = entry.sprite;
    gs.Add(kGsRGBAQ, GsRgbaq(r, g, b, a));
    gs.Add(kGsTEX0_1, tex0);
    // In sixteenths, with y at half scale: a sprite 32 high gives 32 * 8 - 1 = 255, just under 16
    // lines.
    AddPicture(gs, {rect.x * 16, rect.y * 16, rect.w * 16, rect.h * 16},
               {entry.x * 16, entry.y * 8, rect.w * 16 - 1, rect.h * 8 - 1});
}

void CSpriteTable::DrawTable() const {
    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsALPHA_1, mgAlpha);
    gs.Add(kGsTEX1_1, kFilterNearest);
    gs.Add(kGsPRIM, kPrimSprite | kPrimTextured | kPrimBlend | kPrimUV);
    for (int layer = layers - 1; layer >= 0; layer--) {
        for (const SPRITE_TABLE* entry = head[layer]; entry != tail[layer]; entry = entry->next) AddSprite(gs, *entry);
    }
}

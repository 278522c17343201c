// Sprites that are collected during a frame and drawn in layers.

#pragma once

#include <span>

#include "graphics/mglib.h"

struct MG_SPRITE {
    sceGsTex0 tex0;
    RECT rect;  // texels; the sprite has the same size on the screen
    uint8_t r, g, b, a;
};

// An entry of a sprite table's pool.
struct SPRITE_TABLE {
    int x, y;
    MG_SPRITE sprite;
    SPRITE_TABLE* next;
};

// Alignment of a queued sprite: what its x and y name.
enum SpriteAlignment { kAlignRight = 1, kAlignBottom = 2, kAlignCentre = 4, kAlignMiddle = 8 };

// Layer 0 covers all others. Each layer keeps one blank entry of the pool at its end, which the next sprite fills; when
// the pool is empty, further sprites are dropped.
class CSpriteTable {
public:
    // The pool stays the caller's and has at least one entry a layer. At most 16 layers.
    void Initialize(std::span<SPRITE_TABLE> entries, int layerCount);
    void ClearPointer();

    void AddTable(int x, int y, const MG_SPRITE* sprite, int layer, int alignment);
    // In neutral colour.
    void AddTable(int x, int y, const sceGsTex0* tex0, const RECT* rect, int layer, int alignment);

    // Into the frame's list. The sprites stay queued.
    void DrawTable() const;

private:
    static constexpr int kMaxLayers = 16;

    SPRITE_TABLE* GetNext();

    std::span<SPRITE_TABLE> pool;
    size_t used = 0;
    int layers = 1;
    SPRITE_TABLE* head[kMaxLayers] = {};
    SPRITE_TABLE* tail[kMaxLayers] = {};  // the blank entry
};

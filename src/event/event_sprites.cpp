// Pictures that scripts put on the screen: sixteen sprites that move and turn, and two tables of plain ones, before and
// behind the scene.

#include <algorithm>

#include "core/numbers.h"
#include "event/event_local.h"
#include "graphics/sprite.h"
#include "graphics/sprite_table.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "script/event_functions.h"

namespace {

// Script calls fill in persistent sprite records or add entries to a front or a back table, and
// the two draw functions send these to the graphics packet once their textures are loaded. A
// record is drawn when it is in use, shown, and its texture belongs to one of the event's sprite
// blocks. Its number picks the record, so settings stay from call to call until SP_INIT or
// InitEventSprites puts the defaults back. The tables need InitTables before anything is added to
// them.
struct ED_SPRITE {
    int in_use = 0;
    int shown = 0;
    int rotate = 0;
    int bilinear = 0;
    float x = 0, y = 0;
    int width = -1, height = -1;  // on the screen; negative: as in the texture
    RECT source{};
    int red = 128, green = 128, blue = 128, alpha = 128;
    int pivot_x = 0, pivot_y = 0;
    float angle = 0;
    float move_x = 0, move_y = 0;  // a frame
    CTexture texture;
};
constinit ED_SPRITE sprites[16];

ED_SPRITE* GetSprite(int sprite) { return Within(sprite, std::size(sprites)) ? &sprites[sprite] : nullptr; }

struct Table {
    CSpriteTable table;
    SPRITE_TABLE pool[32]{};
};
constinit Table front, back;

void InitTables() {
    constexpr int kLayers = 4;
    front.table.Initialize(front.pool, kLayers);
    back.table.Initialize(back.pool, kLayers);
}

// Keeps the low eight bits and doesn't clamp: 256 becomes 0, and -1 becomes 255.
uint8_t Shade(int value) { return static_cast<uint8_t>(value); }

void Draw(ED_SPRITE& sprite) {
    // The place is taken before the step below, so a sprite at x 100 with move_x 2 is drawn at 100
    // first and at 102 next time. A negative size takes that of the source rectangle; 0 stays 0.
    const RECT place{ToInt(sprite.x), ToInt(sprite.y), sprite.width < 0 ? sprite.source.w : sprite.width,
                     sprite.height < 0 ? sprite.source.h : sprite.height};
    // Steps are made here alone, so a hidden sprite stands still, and a paused event still draws
    // its sprites without moving them.
    if (!EventState.event_pause) {
        sprite.x += sprite.move_x;
        sprite.y += sprite.move_y;
    }
    setbilinear(sprite.bilinear);
    const uint8_t r = Shade(sprite.red), g = Shade(sprite.green), b = Shade(sprite.blue), a = Shade(sprite.alpha);
    if (sprite.rotate) {
        set2DSpriteRot(GetVif1Packet(), &sprite.texture, place, sprite.source, sprite.pivot_x, sprite.pivot_y,
                       sprite.angle, r, g, b, a);
    } else {
        set2DSprite(GetVif1Packet(), &sprite.texture, place, sprite.source, r, g, b, a);
    }
}

// x, y, texture, left, top, width, height
int AddToTable(CSpriteTable& table, const CScriptArgs& args) {
    const char* name = args.Text(2);
    const CTexture* texture = name ? TexManager.GetTexture(name, -1) : nullptr;
    // An unknown texture adds no entry, and the script gets 0.
    if (!texture) return 0;
    const RECT source{args.Int(3), args.Int(4), args.Int(5), args.Int(6)};
    table.AddTable(args.Int(0), args.Int(1), &texture->tex0, &source, 0, 0);
    return 1;
}

}  // namespace

void InitEventSprites() {
    std::ranges::fill(sprites, ED_SPRITE());
    InitTables();
}

void EdEventSpriteDraw() {
    // Going block by block sends each block's textures at most once, and not at all if no sprite
    // needs them. Block order therefore comes before sprite number: sprite 5 of the first block is
    // drawn before sprite 2 of the next.
    for (int block = EventBlock::kSprites; block < EventBlock::kSpritesEnd; block++) {
        bool isSent = false;
        for (ED_SPRITE& sprite : sprites) {
            if (!sprite.in_use || !sprite.shown || sprite.texture.block != block) continue;
            if (!isSent) TexManager.ReloadTexture(GetVif1Packet(), block);
            isSent = true;
            Draw(sprite);
        }
    }
    // The loop may have left another block loaded, or none, and the front table draws with this
    // one.
    TexManager.ReloadTexture(GetVif1Packet(), EventBlock::kSprites);
    front.table.DrawTable();
}

void EdEventBackSpriteDraw() {
    TexManager.ReloadTexture(GetVif1Packet(), EventBlock::kBackSprites);
    back.table.DrawTable();
}

// 503 INIT_SPRITE()
int EventFunctions::_INIT_SPRITE(const CScriptArgs&) {
    // Empties both tables but leaves the sixteen sprites as they are.
    InitTables();
    return 1;
}

// 504 DRAW_SPRITE(x, y, text texture, left, top, width, height)
int EventFunctions::_DRAW_SPRITE(const CScriptArgs& args) { return AddToTable(front.table, args); }

// 516 DRAW_BG_SPRITE(x, y, text texture, left, top, width, height)
int EventFunctions::_DRAW_BG_SPRITE(const CScriptArgs& args) { return AddToTable(back.table, args); }

// 518 SP_INIT(sprite)
int EventFunctions::_SP_INIT(const CScriptArgs& args) {
    // A negative number resets all sprites and counts as success; one past the end changes nothing
    // and gives 0.
    if (args.Int(0) < 0) std::ranges::fill(sprites, ED_SPRITE());
    ED_SPRITE* sprite = GetSprite(args.Int(0));
    if (sprite) *sprite = {};
    return sprite || args.Int(0) < 0;
}

// 519 SP_SET_TEX(sprite, text texture, left, top, width, height, smooth?)
int EventFunctions::_SP_SET_TEX(const CScriptArgs& args) {
    ED_SPRITE* sprite = GetSprite(args.Int(0));
    if (!sprite) return 0;
    sprite->in_use = 1;
    sprite->source = {args.Int(2), args.Int(3), args.Int(4), args.Int(5)};
    if (args.Has(6)) sprite->bilinear = args.Int(6);
    const char* name = args.Text(1);
    const CTexture* texture = name ? TexManager.GetTexture(name, -1) : nullptr;
    if (!texture) return 0;
    // The sprite holds its own copy, whose block number later decides in which pass it is drawn.
    sprite->texture = *texture;
    return 1;
}

// 520 SP_SET_POS(sprite, x, y, width?, height?)
int EventFunctions::_SP_SET_POS(const CScriptArgs& args) {
    ED_SPRITE* sprite = GetSprite(args.Int(0));
    if (!sprite) return 0;
    sprite->x = static_cast<float>(args.Int(1));
    sprite->y = static_cast<float>(args.Int(2));
    // Leaving out the sizes brings back those of the texture, even if an earlier call had set
    // others.
    sprite->width = args.Int(3, -1);
    sprite->height = args.Int(4, -1);
    return 1;
}

// 521 SP_SET_RGBA(sprite, red, green, blue, alpha?)
int EventFunctions::_SP_SET_RGBA(const CScriptArgs& args) {
    ED_SPRITE* sprite = GetSprite(args.Int(0));
    if (!sprite) return 0;
    sprite->red = args.Int(1);
    sprite->green = args.Int(2);
    sprite->blue = args.Int(3);
    sprite->alpha = args.Int(4, 128);
    return 1;
}

// 522 SP_SET_ROT(sprite, pivotX, pivotY, angle)
int EventFunctions::_SP_SET_ROT(const CScriptArgs& args) {
    ED_SPRITE* sprite = GetSprite(args.Int(0));
    if (!sprite) return 0;
    // Stays on until the sprite is reset; an angle of 0 still takes the rotating path.
    sprite->rotate = 1;
    sprite->pivot_x = args.Int(1);
    sprite->pivot_y = args.Int(2);
    sprite->angle = args.Float(3);
    return 1;
}

// 526 SP_SET_MOVE(sprite, x, y)
int EventFunctions::_SP_SET_MOVE(const CScriptArgs& args) {
    ED_SPRITE* sprite = GetSprite(args.Int(0));
    if (!sprite) return 0;
    sprite->move_x = args.Float(1);
    sprite->move_y = args.Float(2);
    return 1;
}

// 523 SP_DRAW(on, sprites...)
int EventFunctions::_SP_DRAW(const CScriptArgs& args) {
    for (int i = 1; i < args.Count(); i++) {
        // Numbers that name no sprite are skipped. Showing a sprite before SP_SET_TEX is allowed,
        // as it isn't drawn until it is in use.
        if (ED_SPRITE* sprite = GetSprite(args.Int(i))) sprite->shown = args.Int(0);
    }
    return 1;
}

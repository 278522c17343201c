/*
 * Fetches textures by name and draws single cells of them as sprites that face the camera.
 */
#include "battle/cell_sprite.h"

#include "actors/billboard.h"
#include "graphics/texture.h"

const CTexture* ShowTexture(const char* name, int block) {
    const CTexture* texture = TexManager.GetTexture(name, block);
    // The reload goes into the drawing packet, so call this before the sprites that need the
    // texture.
    if (texture && texture->block < kTextureBlocks) TexManager.ReloadTexture(GetVif1Packet(), texture->block);
    return texture;
}

void DrawCell(const Vector& pos, const CTexture* texture, float size, const RECT& cell, int alpha) {
    Billboard sprite;
    if (!texture || !sprite.Place(pos, size, size / 2)) return;
    // Alpha has to be within 0 to 255 already, since the cast keeps only the low eight bits.
    sprite.Draw(texture, cell, {128, 128, 128, static_cast<uint8_t>(alpha)});
}

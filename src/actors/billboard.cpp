/*
 * Projects a rectangle around a point of the scene to two screen corners and draws a sprite
 * between them, with the corners and fog choice that Place left.
 */
#include "actors/billboard.h"

#include "graphics/sprite.h"

bool Billboard::Place(const Vector& middle, float width, float height, bool withFog) {
    fog = withFog;
    return MGRotTransPers3DSprite(corner[0], corner[1], {middle.x, middle.y, middle.z, 1}, width, height, fog) == 1;
}

void Billboard::Draw(const CTexture* texture, const CRect<int>& source, const spRGBA& colour) const {
    if (fog) {
        set3DSpriteFog(GetVif1Packet(), texture, source, corner[0], corner[1], &colour);
    } else {
        set3DSprite(GetVif1Packet(), texture, source, corner[0], corner[1], &colour);
    }
}

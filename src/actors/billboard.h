// Sprites that stand in the scene and face the camera: flames, smoke, dust.
//
//     const SpriteBlending glow(kAlphaAdd);
//     Billboard sprite;
//     if (sprite.Place(position, width, height)) sprite.Draw(texture, {0, 0, 32, 32}, {128, 128, 128, 128});
//
// A null texture draws nothing; a texture must be resident (CTextureManager).

#pragma once

#include "graphics/mglib.h"
#include "graphics/render_state.h"

struct CTexture;

class Billboard {
public:
    // Around a point, in the scene's units. False: behind the eye or out of range, so that there is nothing to draw.
    bool Place(const Vector& middle, float width, float height, bool withFog = false);
    void Draw(const CTexture* texture, const CRect<int>& source, const spRGBA& colour) const;

    ScreenPoint corner[2];  // top left and bottom right

private:
    bool fog = false;
};

// How sprites mix with the scene while this lives. They hide nothing: the depth stays as it is. Then the usual state is
// back.
class SpriteBlending {
public:
    explicit SpriteBlending(const sceGsAlpha& alpha) {
        MGSetGsZBUF(&kDepthKept);
        MGSetGsALPHA(&alpha);
    }
    ~SpriteBlending() {
        MGSetGsZBUF(nullptr);
        MGSetGsALPHA(nullptr);
    }
    SpriteBlending(const SpriteBlending&) = delete;
    SpriteBlending& operator=(const SpriteBlending&) = delete;
};

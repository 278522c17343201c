// Sprites: textured or coloured rectangles.
//
// Destinations count a 640 x 448 screen, sources texels. Each call appends one element to the list and restores the
// pixel tests that it changed. A null texture draws nothing; a texture must be resident (CTextureManager). Colours and
// alpha: 128 is neutral.

#pragma once

#include "graphics/mglib.h"
#include "graphics/render_state.h"

struct CTexture;

// 1: 2D sprites are magnified smoothly. 0: texel by texel.
void setbilinear(int on);

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination, int u, int v);
void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source);
void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, uint8_t alpha);
void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, uint8_t r, uint8_t g, uint8_t b, uint8_t a);
// A colour for each corner: top-left, top-right, bottom-left, bottom-right. `diagonal` picks the one that the two
// triangles share: not 0, from top-right to bottom-left.
void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, const spRGBA* c0, const spRGBA* c1, const spRGBA* c2, const spRGBA* c3,
                 int diagonal);
// Turned about a pivot: the destination's corner is where the pivot goes, (cx, cy) where it lies in the sprite.
void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, int cx, int cy, float angle);
void set2DSpriteRot(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                    const CRect<int>& source, int cx, int cy, float angle, uint8_t r, uint8_t g, uint8_t b, uint8_t a);
void set2DSpriteC4(sceVif1Packet* packet, const CRect<int>& rectangle, const spRGBA* c0, const spRGBA* c1,
                   const spRGBA* c2, const spRGBA* c3);

// Between projected points (render_state.h), depth-tested.
void set3DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                 const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3, uint8_t alpha);
void set3DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                 const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3, const spRGBA* colour);
void set3DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                 const ScreenPoint& p1, const spRGBA* colour);
void set3DSpriteFog(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                    const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3, uint8_t alpha);
void set3DSpriteFog(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                    const ScreenPoint& p1, const spRGBA* colour);
void set3DColSprite(sceVif1Packet* packet, const ScreenPoint& p0, const ScreenPoint& p1, const ScreenPoint& p2,
                    const ScreenPoint& p3, const spRGBA* c0, const spRGBA* c1, const spRGBA* c2, const spRGBA* c3);
void setColSprite(sceVif1Packet* packet, const ScreenPoint& p0, const ScreenPoint& p1, const ScreenPoint& p2,
                  const ScreenPoint& p3, uint8_t r, uint8_t g, uint8_t b, uint8_t a);

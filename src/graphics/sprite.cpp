/*
 * Draws textured or plain rectangles and free quadrilaterals by writing Graphics Synthesizer
 * registers into a packet. The drawing functions fill a Quad with source, points and colours, or
 * pass their arguments on to one that does, and Draw sends it. Flat sprites take screen
 * coordinates and lie over everything; those in the scene take finished ScreenPoints and obey the
 * tests in force. The one state kept between calls is `linear`, which counts for flat sprites
 * alone.
 */
#include "graphics/sprite.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/numbers.h"
#include "graphics/texture.h"

static constexpr uint32_t kSprite = kPrimSprite | kPrimBlend;
static constexpr uint32_t kStrip = kPrimTriangleStrip | kPrimBlend;
static constexpr uint32_t kPicture = kPrimTextured | kPrimUV;

static int linear = 1;

void setbilinear(int on) { linear = on; }

namespace {

struct Corner {
    // The position is in sixteenths of a pixel, u and v in whole texels. Flat sprites leave depth
    // and fog at 0.
    ScreenPoint at;
    int u = 0, v = 0;
    spRGBA colour = kNeutral;
};

// What every sprite comes down to. Corners: top-left, top-right, bottom-left, bottom-right; a primitive of the kind
// "sprite" uses the first and the last.
struct Quad {
    uint32_t prim;
    const CTexture* texture = nullptr;
    bool inScene = false;  // with the tests in force; else over everything
    Corner corner[4]{};

    void SetSource(const CRect<int>& source) {
        // Bit 0 of the index means right and bit 1 means bottom, so corner 2 is the bottom-left
        // one. The other loops over corners count on the same order.
        for (int i = 0; i < 4; i++) {
            corner[i].u = source.x + (i & 1 ? source.w : 0);
            corner[i].v = source.y + (i & 2 ? source.h : 0);
        }
    }
    // The buffer has half the screen's lines. The right edge ends a sixteenth of a pixel early.
    void SetDestination(const CRect<int>& r) {
        for (int i = 0; i < 4; i++) {
            // For x = 256 and w = 128 the edges lie 4096 and 6143 sixteenths from kScreenX. A line
            // of the screen is half a line of the buffer, hence 8 for y instead of 16.
            corner[i].at.x = kScreenX + (i & 1 ? (r.x + r.w) * 16 - 1 : r.x * 16);
            corner[i].at.y = kScreenY + (i & 2 ? r.y + r.h : r.y) * 8;
        }
    }
    void SetPoints(const ScreenPoint& p0, const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3) {
        corner[0].at = p0;
        corner[1].at = p1;
        corner[2].at = p2;
        corner[3].at = p3;
    }
    void SetColours(const spRGBA& c0, const spRGBA& c1, const spRGBA& c2, const spRGBA& c3) {
        corner[0].colour = c0;
        corner[1].colour = c1;
        corner[2].colour = c2;
        corner[3].colour = c3;
    }
    void SetColour(const spRGBA& c) { SetColours(c, c, c, c); }
};

void AddQuad(GsRegisterWriter& gs, const Quad& quad) {
    if (quad.texture) {
        sceGsTex1 filter = kFilterSmooth;
        // In the scene the filter stays smooth whatever setbilinear() said.
        if (!quad.inScene) filter.MMAG = linear != 0;
        gs.Add(kGsTEX1_1, filter);
        gs.Add(kGsTEX0_1, quad.texture->tex0);
    }
    gs.Add(kGsPRIM, quad.prim);
    // A sprite primitive needs two opposite corners, 0 and 3; a strip takes all four.
    const int step = (quad.prim & 7) == kPrimSprite ? 3 : 1;
    for (int i = 0; i < 4; i += step) {
        const auto& [at, u, v, colour] = quad.corner[i];
        // Writing the position sends the vertex off with the colour and the texture coordinates
        // set last, so XYZF2 has to be the last of the three.
        gs.Add(kGsRGBAQ, GsRgbaq(colour.r, colour.g, colour.b, colour.a));
        // UV counts sixteenths of a texel.
        if (quad.texture) gs.Add(kGsUV, GsUv(u * 16, v * 16));
        // What lies outside the clip distances is as far, or as near, as things can be.
        const int depth = std::clamp(at.z, 0, 0xFFFFFF);
        gs.Add(kGsXYZF2, GsXyzf(at.x, at.y, static_cast<uint32_t>(depth), static_cast<uint8_t>(at.fog)));
    }
}

void Draw(sceVif1Packet* packet, const Quad& quad) {
    // A texture that wasn't found may be passed as null: nothing is drawn then. Plain quads lack
    // the textured bit and get past this.
    if ((quad.prim & kPrimTextured) && !quad.texture) return;
    if (quad.inScene) {
        GsRegisterWriter gs(packet);
        AddQuad(gs, quad);
        // This comes after the corners, so the quad itself is drawn with the test in force before
        // it, and what follows gets the usual one. Quads without a texture leave the test alone.
        if (quad.texture) gs.Add(kGsTEST_1, mgPixelTest);
    } else {
        GsFlatWriter gs(packet);
        AddQuad(gs, quad);
    }
}

void DrawInScene(sceVif1Packet* packet, uint32_t prim, const CTexture* texture, const CRect<int>& source,
                 const ScreenPoint& p0, const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3,
                 const spRGBA& colour) {
    Quad quad{.prim = prim | kPicture, .texture = texture, .inScene = true};
    quad.SetSource(source);
    quad.SetPoints(p0, p1, p2, p3);
    quad.SetColour(colour);
    Draw(packet, quad);
}

}  // namespace

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination, int u, int v) {
    // The source is as large as the destination, so a texel covers one pixel of the screen.
    set2DSprite(packet, texture, destination, {u, v, destination.w, destination.h});
}

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source) {
    // 128 stands for 1.0 on the Graphics Synthesizer, for alpha as for a colour that modulates a
    // texture.
    set2DSprite(packet, texture, destination, source, 128);
}

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, uint8_t alpha) {
    set2DSprite(packet, texture, destination, source, 128, 128, 128, alpha);
}

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    Quad quad{.prim = kSprite | kPicture, .texture = texture};
    quad.SetSource(source);
    quad.SetDestination(destination);
    quad.SetColour({r, g, b, a});
    Draw(packet, quad);
}

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, const spRGBA* c0, const spRGBA* c1, const spRGBA* c2, const spRGBA* c3,
                 int diagonal) {
    Quad quad{.prim = kStrip | kPicture | kPrimGouraud, .texture = texture};
    quad.SetSource(source);
    quad.SetDestination(destination);
    quad.SetColours(*c0, *c1, *c2, *c3);
    // A strip of four corners is two triangles that share the edge from corner 1 to corner 2, here
    // top-right to bottom-left. With four colours that edge can be seen. Swapping left and right,
    // with position, texel and colour together, moves it to run from top-left to bottom-right.
    if (!diagonal) {
        std::swap(quad.corner[0], quad.corner[1]);
        std::swap(quad.corner[2], quad.corner[3]);
    }
    Draw(packet, quad);
}

void set2DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                 const CRect<int>& source, int cx, int cy, float angle) {
    Quad quad{.prim = kStrip | kPicture, .texture = texture};
    quad.SetSource(source);
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    for (int i = 0; i < 4; i++) {
        // (cx, cy) is the point of the sprite that lands on destination.x and y, and the sprite
        // turns about it.
        const auto dx = static_cast<float>(i & 1 ? destination.w + 1 - cx : -cx);
        const auto dy = static_cast<float>(i & 2 ? destination.h + 1 - cy : -cy);
        // At angle 0 dx goes down the screen and dy to the right; at a quarter turn dx goes right
        // and dy up. Offsets are rounded to whole pixels before they are scaled, so a slow turn
        // moves in steps.
        quad.corner[i].at.x = kScreenX + (destination.x + ToInt(dy * c + dx * s)) * 16;
        quad.corner[i].at.y = kScreenY + (destination.y + ToInt(dx * c - dy * s)) * 8;
    }
    Draw(packet, quad);
}

void set2DSpriteRot(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& destination,
                    const CRect<int>& source, int cx, int cy, float angle, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    Quad quad{.prim = kStrip | kPicture, .texture = texture};
    quad.SetSource(source);
    quad.SetColour({r, g, b, a});
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    for (int i = 0; i < 4; i++) {
        // Unlike the version above, this turns in sixteenths of a pixel, so the corners move
        // smoothly. The far edges end one sixteenth early.
        const auto dx = static_cast<float>(i & 1 ? (destination.w - cx) * 16 - 1 : -cx * 16);
        const auto dy = static_cast<float>(i & 2 ? (destination.h - cy) * 16 - 1 : -cy * 16);
        // The x offset is subtracted: at angle 0 a sprite 32 wide with cx = 0 reaches 511
        // sixteenths to the left of destination.x.
        quad.corner[i].at.x = kScreenX + destination.x * 16 - ToInt(dx * c + dy * s);
        // Halving for the lines of the buffer comes after the turn; done before, it would distort
        // the shape.
        quad.corner[i].at.y = kScreenY + destination.y * 8 + ToInt((dy * c - dx * s) / 2);
    }
    Draw(packet, quad);
}

void set2DSpriteC4(sceVif1Packet* packet, const CRect<int>& rectangle, const spRGBA* c0, const spRGBA* c1,
                   const spRGBA* c2, const spRGBA* c3) {
    // Without kPicture, Draw accepts the missing texture. The colours blend along the fixed edge
    // from top-right to bottom-left.
    Quad quad{.prim = kStrip | kPrimGouraud};
    quad.SetDestination(rectangle);
    quad.SetColours(*c0, *c1, *c2, *c3);
    Draw(packet, quad);
}

void set3DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                 const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3, uint8_t alpha) {
    DrawInScene(packet, kStrip, texture, source, p0, p1, p2, p3, {128, 128, 128, alpha});
}

void set3DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                 const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3, const spRGBA* colour) {
    DrawInScene(packet, kStrip, texture, source, p0, p1, p2, p3, *colour);
}

void set3DSprite(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                 const ScreenPoint& p1, const spRGBA* colour) {
    // Only corners 0 and 3 of a sprite are sent, so p0 and p1 have to stand there; the two in
    // between just fill the places.
    DrawInScene(packet, kSprite, texture, source, p0, p0, p1, p1, *colour);
}

void set3DSpriteFog(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                    const ScreenPoint& p1, const ScreenPoint& p2, const ScreenPoint& p3, uint8_t alpha) {
    // The points must come with their fog value, so they have to be projected with `fog` not 0.
    // Left at 0, it would show the fog colour alone.
    DrawInScene(packet, kStrip | kPrimFog, texture, source, p0, p1, p2, p3, {128, 128, 128, alpha});
}

void set3DSpriteFog(sceVif1Packet* packet, const CTexture* texture, const CRect<int>& source, const ScreenPoint& p0,
                    const ScreenPoint& p1, const spRGBA* colour) {
    DrawInScene(packet, kSprite | kPrimFog, texture, source, p0, p0, p1, p1, *colour);
}

void set3DColSprite(sceVif1Packet* packet, const ScreenPoint& p0, const ScreenPoint& p1, const ScreenPoint& p2,
                    const ScreenPoint& p3, const spRGBA* c0, const spRGBA* c1, const spRGBA* c2, const spRGBA* c3) {
    // The texture stays null and no texture register is written, so the texture set before remains
    // in force for later primitives.
    Quad quad{.prim = kStrip | kPrimGouraud, .inScene = true};
    quad.SetPoints(p0, p1, p2, p3);
    quad.SetColours(*c0, *c1, *c2, *c3);
    Draw(packet, quad);
}

void setColSprite(sceVif1Packet* packet, const ScreenPoint& p0, const ScreenPoint& p1, const ScreenPoint& p2,
                  const ScreenPoint& p3, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    Quad quad{.prim = kStrip, .inScene = true};
    quad.SetPoints(p0, p1, p2, p3);
    quad.SetColour({r, g, b, a});
    Draw(packet, quad);
    // The flush makes the Graphics Synthesizer drop texels it has buffered, so that a texture read
    // from the memory just drawn to shows the new pixels.
    GsRegisterWriter(packet).Add(kGsTEXFLUSH, 0);
}

// The hero of the demo disc, or another character, as the player moves him: in the garden, with his own textures.

#pragma once

#include <algorithm>
#include <cmath>

#include "actors/character.h"
#include "graphics/vecmath.h"
#include "support/garden.h"

// A pack from the disc, in the read buffer.
inline Bytes ReadPack(const char* path) {
    int size = 0;
    if (!LoadFile(path, read_buffer, &size)) Stop("no %s\n", path);
    return read_buffer.first(static_cast<size_t>(size));
}

class Hero {
public:
    static constexpr int kTexAnimeSteps = 16;

    explicit Hero(CCharacter& character, const char* pack = "chara/c01d.chr", int textureBlock = 1)
        : chara(character), textureBlock(textureBlock) {
        chara.InitializeTexAnime({VisualData.Make<CTexAnimeData>(kTexAnimeSteps), kTexAnimeSteps});
        chara.LoadPackData2(ReadPack(pack), "info.cfg", VisualData, textureBlock, &MotionData, 0);
        chara.SetPosition(0, 0.5f, 0);
        chara.ClothStep(-1);
    }

    // One frame with the stick pushed so far, 0 to 1, as the town moves him.
    void Step(float stick) {
        const float heading = chara.GetRotation().y;
        Vector place = chara.GetPosition();
        place.x += 1.6f * stick * std::sin(heading);
        place.z += 1.6f * stick * std::cos(heading);
        chara.SetPosition(place);
        chara.motionNo = stick == 0 ? 0 : stick > 0.85f ? 1 : 2;
        chara.motionSpeed = chara.motionNo == 2 ? std::min(0.8f * (0.2f + stick), 0.85f) : -1;
        chara.Step();
        chara.ShadowStep();
        chara.ClothStep(0);
    }

    void Draw() const {
        TexManager.ReloadTexture(GetVif1Packet(), textureBlock);
        chara.TextureAnime(textureBlock);
        chara.Draw();
        TexManager.ReloadTexture(GetVif1Packet(), 0);
    }

    CCharacter& chara;
    int textureBlock;
};

// Placed things that move: parts of a model that turn, travel, grow or change colour by a pattern.
//
// InitObjAnime() binds an animation to its frames; ObjAnimePlay() applies its value once a frame and works out the
// next. SceneStop holds them all. The first bound frame moves, the others do as it does: the same part in a model's
// levels of detail.

#pragma once

#include <span>

#include "platform/vu0.h"

class CFrame;
struct EPARTS_FUNC_DATA;

struct OBJ_ANIME_SEQ {
    enum Kind { kNone = -1, kRotation = 0, kPosition = 1, kScale = 2, kColor = 3 };  // rotations in degrees
    enum Pattern {
        kSteady = 0,
        kLoop = 1,  // from the end back to the start
        kPingPong = 2,
        kStop = 3,
        kRandom = 4,      // anywhere between start and end
        kRandomWalk = 5,  // by up to half a step
        kRandomGrey = 6,  // the same with one value for x, y and z
        kRandomWalkGrey = 7,
    };
    static constexpr int kFrames = 10;

    void Initialize() { *this = OBJ_ANIME_SEQ(); }

    char name[32] = {};  // of the frame that moves; empty: the model itself
    int kind = kNone;
    int pattern = kSteady;
    Vector start{};
    Vector end{};
    Vector step{};
    Vector value{};
    CFrame* frames[kFrames] = {};
    int flag = 0;  // a map flag; its owner doesn't play the animation while it is set
};

// 0: there is no such frame, or nothing to animate.
int InitObjAnime(CFrame* model, OBJ_ANIME_SEQ* sequence);
// Of several models, up to ten frames that there are.
int InitObjAnime(std::span<CFrame* const> models, OBJ_ANIME_SEQ* sequence);
// As a part's function point says. 0: it is for something else.
int InitObjAnime(std::span<CFrame* const> models, const EPARTS_FUNC_DATA& point, OBJ_ANIME_SEQ* sequence);

void ObjAnimePlay(OBJ_ANIME_SEQ* sequence);

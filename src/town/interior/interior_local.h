// What the files of the interior share: interior.cpp (the mode), interior_loading.cpp, interior_walk.cpp and
// interior_draw.cpp.

#pragma once

#include "actors/character.h"
#include "actors/object_anime.h"
#include "actors/part_effects.h"
#include "actors/texture_anime.h"
#include "graphics/camera.h"
#include "graphics/texture_blocks.h"
#include "town/ground/edit_ground.h"
#include "town/map/event_points.h"
#include "town/map/map_parts.h"

inline constexpr float kInteriorFar = 65535;

enum InteriorMode {
    kInWalking = 0,
    kInDoor = 1,  // on the way out
    kInLeft = 2,
    kInTalk = 3,
    kInEvent = 4,
    kInPause = 5,
    kInMenuOpens = 6,
    kInMenu = 7,
};

// A house as its files describe it.
struct INTERIOR_HOUSE {
    static constexpr int kParts = 10;
    static constexpr int kMotionParts = 4;
    static constexpr int kAnimations = 32;
    static constexpr int kEffects = 32;
    static constexpr int kEvents = 32;

    char name[64] = {};
    float projection = 800;
    Vector ambient{};
    Matrix light_dir{};  // a light a column
    Matrix light_col{};  // a light a row
    Vector bg_col{};

    int partsCount = 0;
    int animationCount = 0;
    OBJ_ANIME_SEQ animation[kAnimations];
    EDIT_EFFECT_INFO effect[kEffects];
    ED_EVENT_POINT event[kEvents];
};

struct INTERIOR {
    std::span<CMapParts> Parts() { return std::span(parts).first(static_cast<size_t>(house.partsCount)); }

    INTERIOR_HOUSE house;
    CMapParts parts[INTERIOR_HOUSE::kParts];
    CCharacter motionParts[INTERIOR_HOUSE::kMotionParts];
    CGroundWater water;
    CTextureAnime TexAnime;
    CTexAnimeData TexAnimeData[64];

    InteriorMode mode = kInWalking;
    float time = 0;        // the town's clock stands still in here
    int loop_counter = 0;  // frames since he came in

    // --- Cameras

    CCameraFollow MainCamera{60, 20, 0, 4};
    CCamera ViewCamera{4};
    CCamera* NowCamera = &MainCamera;
    int activeCamera = -1;     // of those that the house has
    int cameraHoldFrames = 0;  // before another one may take over
    bool freeCamera = false;   // for development, in place of those
    int freeDistance = 1;

    // --- The way out

    int door_open_cnt = 0;  // frames
    Vector doorPos{};
    Vector doorRot{};
};
extern INTERIOR Interior;

// --- interior_loading.cpp

void LoadInteriorTexture();
void LoadInterior();

// --- interior_walk.cpp

// Where he comes in.
void EnterThroughDoor(CCharacter& hero);
void WalkInside();
// The house's own camera that sees the hero.
void ChooseFixedCamera();
// While an event runs: everybody stays on the floor.
void KeepOnRoomsFloor();

// --- interior_draw.cpp

void DrawInterior();
void StepInteriorWater();

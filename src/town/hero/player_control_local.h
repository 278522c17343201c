// What the files of the player control share: player_control.cpp, town_cameras.cpp and fishing_control.cpp.

#pragma once

#include "actors/character.h"
#include "actors/poly_query.h"
#include "town/hero/player_control.h"

// The walker's own keys. They are silent while somebody else has the controller, and while the hero lands.
float GetRXf();
float GetRYf();
float GetLXf();
float GetLYf();
int PadOn(int mask);
int PadDown(int mask);

void LockWalker();  // until the next frame

void RequestMotion(CCharacter& hero, int motion, int flags, float speed = -1);

// A frame of a body that walks and falls, as far as things let it. In a town it never goes where nothing carries it,
// however deep below: beside an open river bed there is nothing under the meadow.
void StepBody(CEditGround* town, Vector& at, float& fall, MoveCheckInfo& ground, const Vector& move,
              std::span<const CCPoly> polys);

struct Stick {
    float x = 0, y = 0;
    bool AtRest() const { return x == 0 && y == 0; }
};

// How the hero went in this frame.
struct WalkedWay {
    Vector from;
    Vector to;
    Stick stick;  // as it moved him
};

// --- Cameras

// R2: from the follow camera to the hero's eyes, and back.
void SwitchView(const CCameraFollow& camera, CCamera& view, const CCharacter& hero);
void EyeCamera(CCamera& view, const CCharacter& hero, int interior);
void FollowHero(const ED_MOVE_CHARA_INFO& info, const WalkedWay& way);

// --- Fishing

// The hero stands with his line out: he neither walks nor turns by the stick.
bool IsFishing();
void EndFishing();
// Once a frame at a fishing place.
void FishingControl(ED_MOVE_CHARA_INFO& info);
// What keeps him at the place.
int FishingPolys(std::span<CCPoly> out);
// After the hero's step: the line follows the rod.
void MoveFishLine(CCharacter& hero);

// Things on a fixed floor that a shot breaks.
//
// Up to twelve, each with a model of its own and a shape that bars the way. A hit plays its sound and its motion; then
// it is gone.

#pragma once

#include <span>

#include "actors/character.h"

class CSarvokMapField {
public:
    static constexpr int kFields = 12;
    enum State { kGone = 0, kBreaks = 1, kHit = 2, kStands = 3 };

    // All twelve stand, and none has a model.
    void Initialize();
    void LoadModel(Bytes pack, CDataAlloc2& arena);
    void LoadCollision(ConstBytes file, CDataAlloc2& arena);

    // A shot touched a triangle of field 1 to 12.
    void Hit(int number);
    // Appends the triangles near a box; returns how many there are then.
    int AddCollision(std::span<CCPoly> polys, int count, const CBoxVu0& box) const;
    void Step();
    void Draw();

    CCharacter model[kFields];
    CFrame* collision[kFields] = {};
    int state[kFields] = {};
    int modelCount = 0;
    int collisionCount = 0;
};
extern CSarvokMapField SarvokMapField;

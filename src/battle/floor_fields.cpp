/*
 * Runs the breakable things of a fixed floor. Model, shape and state belong together by index, so
 * models and shapes have to be loaded in the same order, after Initialize. From there the state
 * falls step by step: Hit lowers kStands to kHit, Step goes on to kBreaks and kGone, and
 * AddCollision and Draw read it.
 */
#include "battle/floor_fields.h"

#include <cstdio>

#include "core/numbers.h"
#include "graphics/mds_file.h"
#include "sound/effects.h"

constinit CSarvokMapField SarvokMapField;

void CSarvokMapField::Initialize() {
    for (CCharacter& field : model) field.Initialize();
    for (CFrame*& frame : collision) frame = nullptr;
    for (int& each : state) each = kStands;
    modelCount = 0;
    collisionCount = 0;
}

void CSarvokMapField::LoadModel(Bytes pack, CDataAlloc2& arena) {
    if (modelCount == kFields) {
        std::printf(" ************* over!!\n");
        return;
    }
    CCharacter& field = model[modelCount++];
    field.Initialize();
    field.LoadPackData(pack, "info.cfg", arena, arena);
    field.SetPosition(0, 0, 0);
    field.SetRotation(0, 0, 0);
}

void CSarvokMapField::LoadCollision(ConstBytes file, CDataAlloc2& arena) {
    if (collisionCount == kFields) {
        std::printf(" ************* over!!\n");
        return;
    }
    collision[collisionCount++] = LoadCollisionFile(file, arena);
}

void CSarvokMapField::Hit(int number) {
    // Number 1 is state[0]. A further hit on a field that was already hit changes nothing.
    if (Within(number - 1, kFields) && state[number - 1] == kStands) state[number - 1] = kHit;
}

int CSarvokMapField::AddCollision(std::span<CCPoly> polys, int count, const CBoxVu0& box) const {
    for (int i = 0; i < collisionCount; i++) {
        // The way opens as soon as Step starts the breaking, while Draw still shows the model.
        if (!collision[i] || state[i] <= kBreaks) continue;
        count += collision[i]->PickUpNearPoly(polys.subspan(static_cast<size_t>(count)), box);
    }
    return count;
}

void CSarvokMapField::Step() {
    static constexpr int kBreakingSound = 1737;
    static constexpr float kLastFrame = 59;
    for (int i = 0; i < modelCount; i++) {
        if (!model[i].model || state[i] == kGone) continue;
        // kHit ends with the first Step that sees it, so the sound plays once.
        if (state[i] == kHit) {
            SndSePlay(kBreakingSound, -1, 0);
            state[i] = kBreaks;
        }
        if (state[i] != kBreaks) continue;
        model[i].Step();
        if (model[i].GetNowTime() >= kLastFrame) state[i] = kGone;
    }
}

void CSarvokMapField::Draw() {
    for (int i = 0; i < modelCount; i++) {
        if (model[i].model && state[i] != kGone) model[i].Draw();
    }
}

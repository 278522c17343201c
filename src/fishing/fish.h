// One fish of a fishing place.
//
// It swims about, notices a bait that it likes and that is near, comes, nibbles and bites. A fish that has bitten
// either gets away or is made to fight; then it hangs on the hook, with its own model.

#pragma once

#include <span>

#include "actors/character.h"
#include "fishing/fishing.h"
#include "party/fish_table.h"

class CFish {
public:
    // What it has in mind.
    enum State {
        kIdle = -1,
        kApproaches = 6,
        kNibbles = kFishNibbles,
        kHooked = kFishBites,
        kLeaves = 9,
        kHangs = 10,
        kFights = kFishFights,
    };

    void Initialize();
    // Another kind of fish, with the common model of those that swim.
    void LoadFish(int newKind, Bytes pack, int textureBlock, CDataAlloc2& arena, int keepBlock);
    void LoadLandedModel(Bytes pack, int textureBlock, CDataAlloc2& arena);

    // The bait of this frame; -1: none.
    void SetFoodPos(int newBait, const Vector& place, float newRadius);
    void SetAngleMode();
    void SetBattleMode();
    void CalmDown();  // it swims about again
    void SetPosition(const Vector& place);
    void SetReference(CFrame* frame);
    void DeleteReference();

    void Step(std::span<const CCPoly> walls);
    void Draw();
    int GetFP() const;  // what it is worth
    // Loaded when it is landed. Until then, and without one, it looks like all others.
    bool HasOwnModel() const { return landedModel.model != nullptr; }

    int kind = -1;  // none
    State state = kIdle;
    bool landed = false;  // it shows its own model
    float size = 10;
    CCharacter swimModel, landedModel;

private:
    enum Movement { kNotStarted = -1, kRests = 0, kSwims = 1, kStruggles };

    void DecideInterest();
    void DecideMovement();
    void Steer(float* turn, float* acceleration);
    void Move(std::span<const CCPoly> walls);
    float Appetite() const;
    float FoodDistance() const;
    bool IsTempted(float reach, float eagerness) const;
    bool LosesInterest() const;

    Movement movement = kNotStarted;
    int swimTimer = 0, interestTimer = 0;  // frames until the next decision
    float landedScale = 1, swimScale = 1;
    float heading = 0, targetSpeed = 0, speed = 0;
    int bait = -1;
    float radius = -1;  // within which the bait is noticed
    Vector food{};
};

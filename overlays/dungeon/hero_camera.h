// The camera that follows the hero.
//
// The player turns it. Whoever runs round a corner is followed round it, before the corner hides him.
//
// In a fight it shows both, the hero and whom he fights: the middle of the picture lies between them, and the eye
// stands as far away as that takes. Where a wall, a post or somebody's back hides one of them it goes round to a place
// from which one sees clearly more, and stays there. For that it looks from two places a frame, round and round.

#pragma once

#include <algorithm>
#include <span>

#include "battle/dungeon_services.h"
#include "battle/monster_record.h"
#include "graphics/vecmath.h"

class HeroCamera {
public:
    // Behind him, at rest.
    void Place();
    // One frame. Without `free` it only follows.
    void Step(bool free);
    // A scene has put the eye elsewhere: it comes before the walls at once.
    void Cut() { cuts = true; }
    // How far before the eye the picture begins: behind what swings past.
    float Near() const { return std::max(kNear, between); }

    static constexpr float kNear = 10;

private:
    static constexpr float kUsual = 78;  // from him to the eye, level
    static constexpr int kPlaces = 16;   // round him
    static constexpr float kStep = 2 * kPi / kPlaces;
    static constexpr float AngleOf(int place) { return kStep * static_cast<float>(place); }

    // Whoever stands somewhere, as a post.
    struct Figure {
        Vector foot;
        float height, halfWidth;
        float weight = 0;         // how much it counts whether one sees it
        CFrame* great = nullptr;  // the model of a great one, which is more than a post

        Vector Middle() const { return {foot.x, foot.y + height / 2, foot.z, 1}; }
        float ShareBehind(const Figure& other, const Vector& eye) const;
    };
    static Figure Hero();
    Figure Monster(int slot);

    void LookAround(bool free);
    void Turn();
    void Follow();
    bool IsOnTheWay() const;
    float TurnToSee(const Vector& eyes, float toBehind) const;
    float TurnRoundCorner() const;
    void Swing(float turn);
    void LetHandFollow();
    float SightFrom(float angle) const;
    float WorthOf(int there, float angle, float best) const;
    void LookFromPlaces();
    void ChoosePlace(float angle, float sees, float best);
    void GoRound();
    void KeepBeforeWalls();
    void LookDownOnHim();
    float LookPast(float barrier) const;
    void Shake();

    // As of this frame.
    std::span<const CCPoly> walls;  // around the hero
    Figure awake[kMonsters];        // monsters near him
    int awakeCount = 0;
    int foe = -1;       // whom he fights, one of them; -1: nobody
    bool anew = false;  // it is another one than before: it looks from all places at once

    float halfWidth[kMonsters] = {};  // of the monster in each slot, as wide as it has been lately

    int foeSlot = -1;           // the same monster's slot
    Vector lead{};              // from his eyes to the middle of the picture
    float back = 0;             // how much farther away the eye is than usual
    float sight[kPlaces] = {};  // how well one sees from there, as of the last look: 1 is everything
    int place = 0;              // the one looked from last
    int goal = -1;              // the one it goes to; -1: it stays
    int badly = 0;              // frames since one saw well, or since it last chose a place
    int patience = 0;           // frames until it goes by itself, since the player has turned it

    float swing = 0;       // round a corner, in this frame
    float unfollowed = 0;  // how far it has swung since the thumb last followed

    float part = 1;             // of the way from him to the eye: how far it has gone back from a wall
    int barred = 0;             // frames since something came between them,
    float between = 0;          // and how far from the eye the picture leaves it out
    bool cuts = true;           // it needn't glide there
    Vector eye{};               // where it was left,
    Vector farEye{}, farRef{};  // and where it would be and look without walls
};

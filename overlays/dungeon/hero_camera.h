// The camera that follows the hero.
//
// The player turns it. Whoever runs round a corner is followed round it, before the corner hides him.
//
// In a fight it shows both, the hero and whom he fights: the middle of the picture lies between them, and the eye
// stands as far away as that takes. From which side it looks is chosen in fight_view.h.

#pragma once

#include <span>

#include "fight_view.h"
#include "graphics/vecmath.h"
#include "platform/vu1_layout.h"

class HeroCamera {
public:
    // Behind him, at rest.
    void Place();
    // One frame. Without `free` it only follows.
    void Step(bool free);
    // A scene has put the eye elsewhere: it comes before the walls at once.
    void Cut() { cuts = true; }
    // What the floor's picture leaves out or shows faintly, so that one sees him.
    const VuSight& Sight() const { return sight; }

private:
    static constexpr float kUsual = 78;  // from him to the eye, level

    void Turn();
    void Follow();
    bool IsOnTheWay() const;
    float TurnToSee(const Vector& eyes, float toBehind) const;
    float TurnRoundCorner() const;
    void Swing(float turn);
    void LetHandFollow();
    void KeepBeforeWalls();
    void OpenWalls(VuSight& next, bool isBarred) const;
    static void Open(VuSight& next, const CCPoly& poly, bool isBarred);
    static void FadeFrom(const VuSight& last, VuSight& next);
    void Shake();

    std::span<const CCPoly> walls;  // around the hero, as of this frame
    FightView fight;
    Vector lead{};     // from his eyes to the middle of the picture
    float back = 0;    // how much farther away the eye is than usual
    int patience = 0;  // frames until it goes by itself, since the player has turned it

    float swing = 0;       // round a corner, in this frame
    float unfollowed = 0;  // how far it has swung since the thumb last followed

    float part = 1;             // of the way from him to the eye: how far it has gone back from a wall
    VuSight sight;              // as of this frame
    bool cuts = true;           // it needn't glide there
    Vector eye{};               // where it was left,
    Vector farEye{}, farRef{};  // and where it would be and look without walls
};

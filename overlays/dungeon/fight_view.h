// Whom the hero fights, and from where one sees both.
//
// Where a wall, a post or somebody's back hides one of them the camera goes round to a place from which one sees
// clearly more, and stays there. For that it looks from two places a frame, round and round.

#pragma once

#include <span>

#include "battle/monster_record.h"
#include "graphics/vecmath.h"

class FightView {
public:
    static constexpr float kFight = 170;  // whoever is awake and as near

    // Whoever stands somewhere, as a post.
    struct Figure {
        Vector foot;
        float height, halfWidth;
        float weight = 0;         // how much it counts whether one sees it
        CFrame* great = nullptr;  // the model of a great one, which is more than a post

        Vector Middle() const { return {foot.x, foot.y + height / 2, foot.z, 1}; }
        float ShareBehind(const Figure& other, const Vector& eye) const;
    };

    // Each frame, with the walls around him. Without `free` nobody fights.
    void LookAround(std::span<const CCPoly> walls, bool free);
    const Figure* Foe() const { return foe >= 0 ? &awake[foe] : nullptr; }  // null: nobody
    // Turns the camera, while there is a foe. Whoever has just turned it himself keeps his view: it may not go yet.
    void GoRound(bool mayGo);

private:
    static constexpr int kPlaces = 16;  // round him
    static constexpr float kStep = 2 * kPi / kPlaces;
    static constexpr float AngleOf(int place) { return kStep * static_cast<float>(place); }

    static Figure Hero();
    Figure Monster(int slot);

    float SightFrom(float angle) const;
    float WorthOf(int there, float angle, float best) const;
    void LookFromPlaces();
    void ChoosePlace(float angle, float sees, float best, bool mayGo);

    // As of this frame.
    std::span<const CCPoly> walls;  // around the hero
    Figure awake[kMonsters];        // monsters near him
    int awakeCount = 0;
    int foe = -1;       // whom he fights, one of them; -1: nobody
    bool anew = false;  // it is another one than before: it looks from all places at once

    float halfWidth[kMonsters] = {};  // of the monster in each slot, as wide as it has been lately

    int foeSlot = -1;           // the same monster's slot
    float sight[kPlaces] = {};  // how well one sees from there, as of the last look: 1 is everything
    int place = 0;              // the one looked from last
    int goal = -1;              // the one it goes to; -1: it stays
    int badly = 0;              // frames since one saw well, or since it last chose a place
};

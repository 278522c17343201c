// Villagers, and the actors of events.
//
// They fade in and out, and walk from point to point by a queue of commands. One that isn't active isn't there at all.
// Loading a model starts a villager afresh: whoever places it fills in its fields afterwards.

#pragma once

#include "actors/character.h"

class CNPCharacter : public CCharacter {
public:
    constexpr CNPCharacter() { SetDefaults(); }
    void Initialize() override;

    void Step() override;
    void ShadowStep() override;
    void Draw() override;
    void DrawShadow() override;
    int PickUpPoly(const Vector& from, std::span<CCPoly> out) const override;

    // 1: there is something to see.
    int CheckDraw() const { return active && model && alpha > 0; }

    // Commands: at most seven wait in the queue. 0: it is full.
    int SetSeq(const Vector& target, float speed);
    int SetWait(int frames);
    int CheckSeq() const { return seqRead != seqWrite; }
    void ClearSeq();

    int seqOn = 1;  // 0: the queue stands still
    int active = 0;
    int shown = 0;           // fades in, else out
    int animate = 0;         // moves even while it isn't shown
    int fadeSpeed = 0;       // a frame; `alpha` is how far it has faded in, up to 128
    int fadeSpeedOnce = -1;  // above 0: for the next frame only

    // Of those who place it.
    int textureBlock = 0;
    char name[32] = {};
    int infoIndex = 0;    // villager number; -1: none
    int appears = 0;      // it is in town now: it can be shown and talked to
    int walks = 0;        // about the town
    int turnsToTalk = 0;  // to whoever comes, from any side; others are talked to from before them
    int talkTarget = 0;   // the hero can talk to it now
    int talkEvent = -1;   // noted by scripts; nothing starts it
    int guest = 0;        // lies in the memory of an event, and goes with it

private:
    struct Command {
        enum Kind { kNone, kWalk, kWait } kind = kNone;
        int frames = 0;
        Vector target{};
        float speed = 0;
    };
    static constexpr int kCommands = 8;

    constexpr void SetDefaults() {
        alpha = 0;
        bodyRadius = 7;
    }
    int Append(const Command& command);
    void NextSeq();
    void PlaySeq();
    void Walk(const Command& command);

    int seqRead = 0;
    int seqWrite = 0;
    Command seq[kCommands];
};

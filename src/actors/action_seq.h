// Action sequences: what a character does in an event.
//
// Scripts queue commands ahead of time; Play() carries them out, once a frame. There are three queues: moves and turns
// in order of time, motions, and animated textures. Triggers among the moves let the other two go on. Once played, the
// sequence decides where its character is.
//
// Commands take records from a pool that all sequences share; when it is empty they are dropped.

#pragma once

#include <span>

#include "platform/vu0.h"

class CCharacter;

// A queued command.
struct ACT_SEQ {
    int type = 0;   // 0: free
    int count = 0;  // frames
    Vector vector{};
    float speed = 0;
    int number = 0;  // of a motion or an animated texture
    int mode = 0;    // how the motion is played, or whether the texture is on
    int flags = 0;   // for the motion; not 0: the texture is off at the end
    ACT_SEQ* next = nullptr;
};

class CActionSeq {
public:
    enum MotionMode {
        kPlay = 5,  // repeats until the next trigger
        kStop = 6,  // once, then holds until the next trigger
        kNext = 7,  // once, then gives way by itself
    };

    constexpr CActionSeq() = default;
    void Initialize(std::span<ACT_SEQ> newPool);
    // Drops all commands, and lets go of the character.
    void ClearSeq();
    // Starts from where the character stands.
    void SyncChara(CCharacter* character);

    void SetPos(const Vector& target);
    void MoveSeq(const Vector& target, int frames);
    void MoveSeq(const Vector& target, float speed);  // a frame
    void MoveSeq(int frames);                         // stays
    void SetRot(const Vector& angles);
    // Turns at so many radians a frame: toward a point, into the direction of travel, to a heading.
    void RotRefSeq(const Vector& target, float speed);
    void RotMoveSeq(float speed);
    void RotAngleSeq(float heading, float speed);
    void ClearRotSeq();
    void WaitRotSeq();  // until the turn is done
    void SetDelayRot(int frames);
    void MotionTrg(int delay);
    void AnimeTrg(int delay);
    // `speed` above 0 in place of the motion's own; of the flags only kMotionRestart counts.
    void MotionSeq(int motion, int mode, float speed, int flags);
    void AnimeSeq(int group, int on, int frames, int offAtEnd);

    void Play();
    // 1: nothing is left to wait for. Motions that repeat or hold don't count.
    int CheckEnd() const;

private:
    struct Queue {
        ACT_SEQ* head = nullptr;
        ACT_SEQ* tail = nullptr;
    };
    enum Turn { kNoTurn, kTurnToPoint, kTurnToTravel, kTurnToHeading };

    void Append(Queue& queue, const ACT_SEQ& command);
    static void Free(Queue& queue);
    bool PlayMove();
    void PlayTurn();
    void EndMotion();
    void StartMotion();
    void PlayAnime();

    Queue moves, motions, animes;
    std::span<ACT_SEQ> pool;
    CCharacter* chara = nullptr;

    Vector pos{0, 0, 0, 1};
    Vector startPos{0, 0, 0, 1};  // of the current move
    Vector lastPos{0, 0, 0, 1};   // of the last command queued
    Vector rot{};
    Vector rotTarget{};  // a point, or the heading as y
    float rotSpeed = 0;
    int moveFrame = 0;
    int animeFrame = 0;
    Turn rotMode = kNoTurn;
    int rotDone = 0;
    int rotDelay = 0;
    int motionTrigger = 0;
    int motionWait = 0;
    int animeTrigger = 0;
    int animeWait = 0;
};

/*
 * Carries out queued commands for a character, from records that are taken out of a shared pool
 * and given back when done. Each frame Play runs the moves first, as they set position and turn
 * mode and hold the triggers for the other two queues. The turn comes next and uses the new
 * position, then motions and textures, and last the result is written to the character. A command
 * with a duration stays at the head of its queue until its frames are over.
 */
#include "actors/action_seq.h"

#include <algorithm>
#include <cmath>

#include "actors/character.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"

// Of a record; 0 is a free one.
enum ActionCommand {
    kSetPos = 1,
    kMove = 2,
    kTurnTo = 4,
    kTurnAlong = 5,
    kTurnHeading = 6,
    kClearTurn = 7,
    kWaitTurn = 8,
    kSetRot = 10,
    kDelayTurn = 11,
    kMotion = 12,
    kMotionTrigger = 14,
    kAnime = 15,
    kAnimeTrigger = 18,
};

// The pool is new: what the queues held isn't theirs any more.
void CActionSeq::Initialize(std::span<ACT_SEQ> newPool) {
    moves = motions = animes = {};
    // With the queues already emptied this frees nothing and only resets the state; otherwise it
    // would write into the old records.
    ClearSeq();
    pool = newPool;
}

void CActionSeq::ClearSeq() {
    for (Queue* queue : {&moves, &motions, &animes}) {
        while (queue->head) Free(*queue);
    }
    chara = nullptr;
    moveFrame = animeFrame = 0;
    rotMode = kNoTurn;
    rotDone = rotDelay = 0;
    motionTrigger = motionWait = 0;
    animeTrigger = animeWait = 0;
}

void CActionSeq::SyncChara(CCharacter* character) {
    chara = character;
    if (!chara) return;
    // Both are queued like any command, so they act at the next Play and after what was queued
    // before.
    SetPos(chara->GetPosition());
    SetRot(chara->GetRotation());
}

// Commands.

void CActionSeq::Append(Queue& queue, const ACT_SEQ& command) {
    const auto record = std::ranges::find(pool, 0, &ACT_SEQ::type);
    if (record == pool.end()) return;
    *record = command;
    (queue.head ? queue.tail->next : queue.head) = &*record;
    // Read only while there is a head, so it may be left over once the queue has run empty.
    queue.tail = &*record;
}

// The first one.
void CActionSeq::Free(Queue& queue) {
    ACT_SEQ* record = queue.head;
    // Taken before the record is wiped, which sets its type to 0 and so gives it back to the pool.
    // The queue must not be empty.
    queue.head = record->next;
    *record = {};
}

void CActionSeq::SetPos(const Vector& target) {
    Append(moves, {.type = kSetPos, .vector = target});
    lastPos = target;
}

void CActionSeq::MoveSeq(const Vector& target, int frames) {
    Append(moves, {.type = kMove, .count = frames, .vector = target});
    lastPos = target;
}

void CActionSeq::MoveSeq(const Vector& target, float speed) {
    // Measured from where the commands queued so far will end, not from where he is now. A
    // distance of 10 at speed 3 gives ceil(3.33) = 4 frames of 2.5 each; a speed of 0 gives 0
    // frames, a jump.
    const float distance = DistVector(target, lastPos);
    MoveSeq(target, speed > 0 ? ToInt(std::ceil(distance / speed)) : 0);
}

void CActionSeq::MoveSeq(int frames) { MoveSeq(lastPos, frames); }

void CActionSeq::SetRot(const Vector& angles) { Append(moves, {.type = kSetRot, .vector = angles}); }

void CActionSeq::RotRefSeq(const Vector& target, float speed) {
    Append(moves, {.type = kTurnTo, .vector = target, .speed = speed});
}

void CActionSeq::RotMoveSeq(float speed) { Append(moves, {.type = kTurnAlong, .speed = speed}); }

void CActionSeq::RotAngleSeq(float heading, float speed) {
    Append(moves, {.type = kTurnHeading, .vector = {0, heading, 0, 0}, .speed = speed});
}

void CActionSeq::ClearRotSeq() { Append(moves, {.type = kClearTurn}); }

void CActionSeq::WaitRotSeq() { Append(moves, {.type = kWaitTurn}); }

void CActionSeq::SetDelayRot(int frames) { Append(moves, {.type = kDelayTurn, .count = frames}); }

void CActionSeq::MotionTrg(int delay) { Append(moves, {.type = kMotionTrigger, .count = delay}); }

void CActionSeq::AnimeTrg(int delay) { Append(moves, {.type = kAnimeTrigger, .count = delay}); }

void CActionSeq::MotionSeq(int motion, int mode, float speed, int flags) {
    Append(motions, {.type = kMotion, .speed = speed, .number = motion, .mode = mode, .flags = flags & kMotionRestart});
}

void CActionSeq::AnimeSeq(int group, int on, int frames, int offAtEnd) {
    Append(animes, {.type = kAnime, .count = frames, .number = group, .mode = on, .flags = frames > 0 ? offAtEnd : 0});
}

int CActionSeq::CheckEnd() const {
    return !moves.head && !animes.head && (!motions.head || motions.head->mode != kNext);
}

// One frame.

void CActionSeq::Play() {
    // With nothing queued a turn under way stops as well, and the character is left alone for
    // others to move.
    if (!moves.head && !motions.head && !animes.head) return;
    // Commands without duration run together: a SetPos, a RotMoveSeq and a move over 4 frames all
    // start in one frame, which ends a quarter of the way along.
    while (moves.head && PlayMove()) {
    }
    if (rotMode != kNoTurn && rotDelay == 0) PlayTurn();
    rotDelay = std::max(rotDelay - 1, 0);
    if (chara) {
        EndMotion();
        StartMotion();
        if (animeTrigger && animeWait <= 0) PlayAnime();
    }
    motionWait = std::max(motionWait - 1, 0);
    animeWait = std::max(animeWait - 1, 0);
    if (!chara) return;
    chara->SetPosition(pos);
    chara->SetRotation(rot.x, AngleLimit(rot.y), rot.z);
}

// The first command. False: it takes up the rest of the frame.
bool CActionSeq::PlayMove() {
    const ACT_SEQ command = *moves.head;
    const auto turn = [&](Turn mode) {
        rotMode = mode;
        rotDone = 0;
        rotTarget = command.vector;
        rotSpeed = command.speed;
    };
    switch (command.type) {
        case kMove:
            moveFrame++;
            if (moveFrame < command.count) {
                // With a count of 4 the shares are 0.25, 0.5 and 0.75; the fourth frame sets the
                // target itself, free of rounding.
                const float share = static_cast<float>(moveFrame) / static_cast<float>(command.count);
                Lanes(pos) = Lanes(startPos) + (Lanes(command.vector) - Lanes(startPos)) * share;
                return false;
            }
            pos = startPos = command.vector;
            moveFrame = 0;
            Free(moves);
            return false;
        case kWaitTurn:
            // A turn that isn't there, or stands still, would be waited for without end.
            if (!rotDone && rotMode != kNoTurn && rotSpeed > 0) return false;
            rotMode = kNoTurn;
            rotDone = 0;
            Free(moves);
            return false;
        case kSetPos:
            pos = startPos = command.vector;
            moveFrame = 0;
            break;
        case kTurnTo: turn(kTurnToPoint); break;
        case kTurnAlong: turn(kTurnToTravel); break;
        case kTurnHeading: turn(kTurnToHeading); break;
        case kClearTurn: turn(kNoTurn); break;
        case kSetRot: rot = command.vector; break;
        case kDelayTurn: rotDelay = command.count; break;
        case kMotionTrigger:
            // Unless it gives way by itself, a motion once triggered stays at the head until the
            // next trigger: with A and B queued the first trigger starts A, the second drops A and
            // starts B.
            if (motionTrigger && motions.head) Free(motions);
            if (!motions.head) break;
            motionTrigger = 1;
            motionWait = command.count;
            break;
        case kAnimeTrigger:
            animeTrigger = 1;
            animeWait = command.count;
            break;
        default: break;
    }
    Free(moves);
    return true;
}

void CActionSeq::PlayTurn() {
    static constexpr float kArrived = 0.001f;
    float heading = rotTarget.y;
    if (rotMode != kTurnToHeading) {
        // Taken anew each frame, so a turn toward a point follows while he moves, and one along
        // the travel looks from the start of the move to where he is now.
        const Vector& from = rotMode == kTurnToPoint ? pos : startPos;
        const Vector& to = rotMode == kTurnToPoint ? rotTarget : pos;
        heading = DirectionHeading({to.x - from.x, 0, to.z - from.z, 0}, rot.y);
    }
    rot.y = AngleInterpolate(rot.y, heading, rotSpeed, kBySteps);
    rotDone = AngleCmp(rot.y, heading, kArrived) == 0;
}

// A motion that gives way does so with its last step.
void CActionSeq::EndMotion() {
    if (!motions.head || motions.head->mode != kNext || motions.head->number != chara->motionNo) return;
    const MOTION_INFO* clip = chara->GetMotionInfo(chara->motionNo);
    if (!clip) return;
    MOTION_STATE& state = chara->GetMotionParam(chara->motionNo)->state;
    if (state.blending) return;
    float& time = state.time;
    const float speed = std::max(clip->speed, chara->motionSpeed);
    const auto last = static_cast<float>(clip->last);
    // Only the last step counts: with a last frame of 20 and a speed of 1, a time of 19.2 passes
    // and is rounded up to 20.
    if (time <= static_cast<float>(clip->first) || time >= last || time < last - speed - 0.01f) return;
    time = std::floor(time + 0.999f);
    Free(motions);
}

void CActionSeq::StartMotion() {
    if (!motionTrigger || motionWait > 0 || !motions.head) return;
    const ACT_SEQ& motion = *motions.head;
    chara->motionFlags = motion.mode == kPlay ? 0 : kMotionHold;
    // This runs every frame while the trigger stands, so a restart is asked for only when the
    // number changes, or the motion would begin anew each time.
    if (chara->motionNo != motion.number) chara->motionFlags |= motion.flags;
    chara->motionNo = motion.number;
    chara->motionSpeed = motion.speed;
}

// Switches follow at once; one with a time takes the frame.
void CActionSeq::PlayAnime() {
    while (animes.head) {
        const ACT_SEQ command = *animes.head;
        const bool isTimed = command.count > 0;
        // From animeFrame 0, a count of 10 holds the switch for ten frames; in the next one it is
        // over, and the following command has its turn at once.
        const bool isOver = isTimed && animeFrame >= command.count;
        if (isOver) {
            if (command.flags) chara->TexAnimeOff(command.number);
        } else {
            if (command.number == -1 && !command.mode) chara->ClearTexAnime();
            command.mode ? chara->TexAnimeOn(command.number) : chara->TexAnimeOff(command.number);
            if (isTimed) break;
        }
        Free(animes);
        animeFrame = 0;
    }
    animeFrame++;
    if (!animes.head) animeTrigger = 0;
}

// What scripts can queue for characters to do, one thing after the other, and how things move by themselves.

#include "actors/character.h"
#include "event/event_local.h"
#include "graphics/vecmath.h"
#include "script/event_functions.h"

// A missing number reads as -1. The callers test the result for null and return 0, so a wrong
// number queues nothing.
static CActionSeq* Sequence(const CScriptArgs& args) { return GetActSeq(args.Int(0, -1)); }

// 600 ASQ_INIT(sequence)
int EventFunctions::_ASQ_INIT(const CScriptArgs& args) {
    // A negative or missing number means all sequences. A number that has no sequence is turned
    // down here, before anything is cleared.
    const int chosen = args.Int(0, -1);
    if (chosen >= 0 && !GetActSeq(chosen)) return 0;
    // GetActSeq ends the loop by returning null after the last sequence. With chosen 1 only the
    // second one is cleared, though the loop walks through all of them.
    for (int i = 0; CActionSeq* sequence = GetActSeq(i); i++) {
        if (chosen < 0 || chosen == i) sequence->ClearSeq();
    }
    return 1;
}

// 601 ASQ_SYNC_CHARA(sequence, who)
int EventFunctions::_ASQ_SYNC_CHARA(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    CCharacter* chara = GetChara(args.Int(1));
    if (!sequence || !chara) return 0;
    sequence->SyncChara(chara);
    return 1;
}

// 602 ASQ_SET_POS(sequence, x, y, z)
int EventFunctions::_ASQ_SET_POS(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->SetPos(GetPosition(args, 1));
    return 1;
}

// 603 ASQ_MOVE(sequence, framesOrX, y?, z?, frames?)
int EventFunctions::_ASQ_MOVE(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    // Five arguments give a place and the frames to reach it, two give frames alone. Any other
    // number queues nothing, yet the call still returns 1.
    if (args.Count() == 5) sequence->MoveSeq(GetPosition(args, 1), args.Int(4));
    if (args.Count() == 2) sequence->MoveSeq(args.Int(1));
    return 1;
}

// 604 ASQ_MOVE_STEP(sequence, x, y, z, speed)
int EventFunctions::_ASQ_MOVE_STEP(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    // The last value is a speed and is passed as a float, where _ASQ_MOVE passes a whole number of
    // frames. The type tells MoveSeq which is meant, so reading it with Int would change the kind
    // of move.
    sequence->MoveSeq(GetPosition(args, 1), args.Float(4));
    return 1;
}

// 605 ASQ_ROT_REF(sequence, x, y, z, rate)
int EventFunctions::_ASQ_ROT_REF(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->RotRefSeq(GetPosition(args, 1), args.Float(4));
    return 1;
}

// 618 ASQ_ROT_ANGLE(sequence, yaw, rate)
int EventFunctions::_ASQ_ROT_ANGLE(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    // The script's yaw is turned into the world's before it is queued. The rate goes through as it
    // is.
    sequence->RotAngleSeq(GetWorldRotY(args.Float(1)), args.Float(2));
    return 1;
}

// 606 ASQ_CLEAR_ROT(sequence)
int EventFunctions::_ASQ_CLEAR_ROT(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->ClearRotSeq();
    return 1;
}

// 607 ASQ_WAIT_ROT(sequence)
int EventFunctions::_ASQ_WAIT_ROT(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->WaitRotSeq();
    return 1;
}

// 608 ASQ_ROT_MOVE(sequence, rate)
int EventFunctions::_ASQ_ROT_MOVE(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->RotMoveSeq(args.Float(1));
    return 1;
}

// 609 ASQ_SET_ROT(sequence, yawOrX, y?, z?)
int EventFunctions::_ASQ_SET_ROT(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    Vector rot;
    // The script may give a yaw alone or three angles. If GetRotation cannot read them, the call
    // ends before the sequence is touched, so rot is used only once it has been filled.
    if (!sequence || !GetRotation(args, 1, rot)) return 0;
    sequence->SetRot(GetWorldRot(rot));
    return 1;
}

// 610 ASQ_DELAY_ROT(sequence, frames)
int EventFunctions::_ASQ_DELAY_ROT(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->SetDelayRot(args.Int(1));
    return 1;
}

// 611 ASQ_CHECK(sequence) -> int
int EventFunctions::_ASQ_CHECK(const CScriptArgs& args) {
    const CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    // Turned round: the script gets 1 while the sequence is still running and 0 when it has ended,
    // so it can wait as long as the answer is not 0.
    args.Return(1, sequence->CheckEnd() ? 0 : 1);
    return 1;
}

// 612 ASQ_MOTION_TRG(sequence, delay?)
int EventFunctions::_ASQ_MOTION_TRG(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->MotionTrg(args.Int(1));
    return 1;
}

// PLAY, STOP and NEXT take the same arguments and differ only in the mode.
static int asq_motion_play(CActionSeq::MotionMode mode, const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    // A missing rate goes on as -1. Of the flags only the kMotionRestart bit is let through, so
    // other bits that a script sets have no effect.
    sequence->MotionSeq(args.Int(1), mode, args.Float(2, -1), args.Int(3) & kMotionRestart);
    return 1;
}

// 613 ASQ_MOTION_PLAY(sequence, motion, rate?, flags?)
int EventFunctions::_ASQ_MOTION_PLAY(const CScriptArgs& args) { return asq_motion_play(CActionSeq::kPlay, args); }

// 614 ASQ_MOTION_STOP(sequence, motion, rate?, flags?)
int EventFunctions::_ASQ_MOTION_STOP(const CScriptArgs& args) { return asq_motion_play(CActionSeq::kStop, args); }

// 615 ASQ_MOTION_NEXT(sequence, motion, rate?, flags?)
int EventFunctions::_ASQ_MOTION_NEXT(const CScriptArgs& args) { return asq_motion_play(CActionSeq::kNext, args); }

// 616 ASQ_ANIME_TRG(sequence, delay?)
int EventFunctions::_ASQ_ANIME_TRG(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    sequence->AnimeTrg(args.Int(1));
    return 1;
}

// 617 ASQ_ANIME(sequence, animation, on?, frames?, offAtEnd?)
int EventFunctions::_ASQ_ANIME(const CScriptArgs& args) {
    CActionSeq* sequence = Sequence(args);
    if (!sequence) return 0;
    // The switch is 1 when left out, so naming just the sequence and the animation turns it on.
    sequence->AnimeSeq(args.Int(1), args.Int(2, 1), args.Int(3), args.Int(4));
    return 1;
}

// --- Things that move by themselves

// 650 OBJ_ANIME_INIT(animations...)
int EventFunctions::_OBJ_ANIME_INIT(const CScriptArgs& args) {
    // Each argument is a slot, or a negative number for all slots. With no arguments nothing
    // happens, unlike _ASQ_INIT, and a number without a slot is passed over while the call still
    // returns 1.
    for (int i = 0; i < args.Count(); i++) {
        const int chosen = args.Int(i);
        for (int slot = 0; OBJ_ANIME_SEQ* anime = GetObjAnime(slot); slot++) {
            // Only the kind is reset. The other values stay in the slot until _OBJ_ANIME
            // initializes it again.
            if (chosen < 0 || chosen == slot) anime->kind = OBJ_ANIME_SEQ::kNone;
        }
    }
    return 1;
}

// 651 OBJ_ANIME(animation, handle, kind, pattern, x, y, z, fromX?, fromY?, fromZ?, toX?, toY?, toZ?)
int EventFunctions::_OBJ_ANIME(const CScriptArgs& args) {
    OBJ_ANIME_SEQ* anime = GetObjAnime(args.Int(0, -1));
    const OBJ_HANDLE* handle = GetObjHandle(args.Int(1, -1));
    if (!anime || !handle) return 0;
    // Done before the slot is filled, so that a start or end the script leaves out does not come
    // from the animation that used the slot before.
    anime->Initialize();
    anime->kind = args.Int(2);
    anime->pattern = args.Int(3);
    anime->step = args.Xyz(4, 0);
    // Has asks for the last of the three, so a start counts only when x, y and z are all there. An
    // end sits behind it at 10 to 12 and therefore cannot be given without a start.
    if (args.Has(9)) anime->start = args.Xyz(7, 0);
    if (args.Has(12)) anime->end = args.Xyz(10, 0);
    if (anime->kind == OBJ_ANIME_SEQ::kRotation) {
        // Angles are changed from radians to degrees, so a step of pi / 2 becomes 90. Other kinds
        // keep the script's numbers.
        for (Vector* angles : {&anime->step, &anime->start, &anime->end}) Lanes(*angles) *= 180 / kPi;
    }
    // Comes last because it is handed the finished record, angles already changed, together with
    // the frames of the handle.
    InitObjAnime(handle->frame, anime);
    return 1;
}

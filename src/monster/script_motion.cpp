// What scripts do with places, turns, ways and motions of monsters.

#include <cmath>

#include "battle/dungeon_services.h"
#include "battle/throw_vectors.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "monster/monster_unit.h"
#include "monster/script_local.h"
#include "script/monster_functions.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

// The first model of a slot is the body; the others follow its motions, see StartMotion. Neither
// this nor Mine() checks `current`, so it must be a valid slot before any function here runs. Both
// give references: what is written through them changes the monster itself.
static CCharacter& Me() { return unit.slotModel[unit.current][0]; }
static MONSTOR_STATUS& Mine() { return unit.slot[unit.current]; }
static const Vector& Hero() { return CharaMain.GetPosition(); }

// --- directions

// From a monster to a point, turned by degrees.
static Vector DirectionTo(const CCharacter& from, const Vector& to, float degrees) {
    const Vector& pos = from.GetPosition();
    Vector direction;
    // The height counts too, so a target on a ledge gives a direction that rises. The last
    // component is 0 because this is a direction and not a place.
    sceVu0Normalize(direction, {to.x - pos.x, to.y - pos.y, to.z - pos.z, 0});
    if (degrees == 0) return direction;
    Matrix turn;
    // Turning about the y axis leaves the height of the direction as it is. 90 degrees become 90 *
    // pi / 180 = 1.57.
    sceVu0RotMatrixY(turn, kUnitMatrix, AngleLimit(degrees * kPi / 180));
    sceVu0ApplyMatrix(direction, turn, direction);
    return direction;
}

// Level and of length 1. A heading of 0 looks along z, as sin 0 = 0 and cos 0 = 1; a quarter turn
// more looks along x. `degrees` is added to where the model already looks.
static Vector Facing(const CCharacter& model, float degrees) {
    const float heading = AngleLimit(model.GetRotation().y + degrees * kPi / 180);
    return {std::sin(heading), 0, std::cos(heading), 0};
}

// 10 GET_DISTANCE(x?, y?, z?) -> float
int MonsterFunctions::_GET_DISTANCE(const CScriptArgs& args) {
    // Three coordinates and the variable for the result make four arguments. With fewer the
    // distance to the hero is meant.
    const Vector to = args.Count() >= 4 ? args.Xyz(0) : Hero();
    // The result goes into the last argument, which is number 0 in the short form and number 3 in
    // the long one.
    args.Return(args.Count() - 1, DistVector(Me().GetPosition(), to));
    return 1;
}

// 11 GET_POSITION(who, &float x, &float y, &float z)
int MonsterFunctions::_GET_POSITION(const CScriptArgs& args) {
    static constexpr int kMyself = -1, kPlayer = -2;
    const int who = args.Int(0);
    // Any other number fails and leaves the script's variables as they were.
    if (who != kMyself && who != kPlayer) return 0;
    args.Return(1, who == kMyself ? Me().GetPosition() : Hero());
    return 1;
}

// 15 CHK_USER_INNER_PRODUCT(angle, range?) -> int
int MonsterFunctions::_CHK_USER_INNER_PRODUCT(const CScriptArgs& args) {
    static constexpr float kAnywhere = 100000;
    // A straight line takes the place of the cosine: 0 gives 1, 90 gives 0 and 180 gives -1. In
    // between the angle is wider than its number says: 45 gives 0.5, which is the cosine of 60
    // degrees.
    const float threshold = 1 - static_cast<float>(args.Int(0)) / 90;
    const float range = args.Count() >= 3 ? args.Float(1) : kAnywhere;
    const Vector& pos = Me().GetPosition();
    const Vector away = LevelDirection(Hero(), pos);
    // The edge of the angle still counts as seen, the edge of the range does not.
    const bool sees = sceVu0InnerProduct(Facing(Me(), 0), away) >= threshold && DistVector(pos, Hero()) < range;
    args.Return(args.Count() - 1, sees ? 1 : 0);
    return 1;
}

// 30 GET_VECTOR(x, y, z, angle?, &float vx, &float vy, &float vz)
int MonsterFunctions::_GET_VECTOR(const CScriptArgs& args) {
    // Three coordinates and three results make six arguments; a seventh is the angle, which moves
    // the results from place 3 to place 4.
    const bool turns = args.Count() >= 7;
    args.Return(turns ? 4 : 3, DirectionTo(Me(), args.Xyz(0), turns ? args.Float(3) : 0));
    return 1;
}

// 225 GET_MONSTOR_VECTOR(slot, x, y, z, angle?, &float vx, &float vy, &float vz)
int MonsterFunctions::_GET_MONSTOR_VECTOR(const CScriptArgs& args) {
    CCharacter* monster = MonsterModel(args.Int(0));
    // An empty or impossible slot fails before anything is written, so the script's variables keep
    // their old values.
    if (!monster) return 0;
    const bool turns = args.Count() >= 8;
    args.Return(turns ? 5 : 4, DirectionTo(*monster, args.Xyz(1), turns ? args.Float(4) : 0));
    return 1;
}

// 31 GET_DIRECTION(angle?, &float x, &float y, &float z)
int MonsterFunctions::_GET_DIRECTION(const CScriptArgs& args) {
    const bool turns = args.Count() >= 4;
    args.Return(turns ? 1 : 0, Facing(Me(), turns ? args.Float(0) : 0));
    return 1;
}

// 110 STATUS_GET_USER_VECTOR(pitch, &float x, &float y, &float z)
int MonsterFunctions::_STATUS_GET_USER_VECTOR(const CScriptArgs& args) {
    // With a fifth argument the first one is a choice, and the pitch and the results each move up
    // by one place. A choice other than 0 asks for a vector of length 1; otherwise it stays as
    // long as getCharacterVector made it.
    const bool hasChoice = args.Count() >= 5;
    Vector direction;
    getCharacterVector(direction, AngleLimit(args.Float(hasChoice ? 1 : 0) * kPi / 180));
    if (hasChoice && args.Int(0)) sceVu0Normalize(direction, direction);
    args.Return(hasChoice ? 2 : 1, direction);
    return 1;
}

// 246 GET_MOVE_VEC(&float x, &float y, &float z)
int MonsterFunctions::_GET_MOVE_VEC(const CScriptArgs& args) {
    args.Return(0, BtActStatus.moveVector);
    return 1;
}

// --- turning

// 12 SET_ROTATION(x, y, z, speed)
int MonsterFunctions::_SET_ROTATION(const CScriptArgs& args) {
    MONSTOR_STATUS& monster = Mine();
    const Vector& pos = Me().GetPosition();
    monster.turnTarget = args.Xyz(0);
    monster.turnSpeed = args.Float(3);
    // A speed of 0 or more only leaves the order in the slot, to be carried out over the coming
    // steps. A negative one means at once, which is done right here.
    if (monster.turnSpeed >= 0) return 1;
    const float heading = LevelHeading(pos, monster.turnTarget);
    Me().SetRotation(Me().GetRotation().x, heading, Me().GetRotation().z);
    // Without this the negative speed would stay, and CHK_ROTATION would never report that the
    // turn is done.
    monster.turnSpeed = 0;
    return 1;
}

// 223 SET_ROTATION_X(x, y, z)
int MonsterFunctions::_SET_ROTATION_X(const CScriptArgs& args) {
    const Vector& pos = Me().GetPosition();
    const Vector to = args.Xyz(0);
    Mine().turnTarget = to;
    // The sign is turned round: a target that is 10 higher and 10 further along z gives -45
    // degrees. turnSpeed is not touched, so CHK_ROTATION answers as before.
    Me().SetRotation(-std::atan2(to.y - pos.y, to.z - pos.z), Me().GetRotation().y, Me().GetRotation().z);
    return 1;
}

// 13 CHK_ROTATION() -> int
int MonsterFunctions::_CHK_ROTATION(const CScriptArgs& args) {
    // There is no flag of its own for a turn under way; a speed of 0 is the sign that none is.
    args.Return(0, Mine().turnSpeed == 0 ? 1 : 0);
    return 1;
}

// 35 SET_ROT_CANSEL()
int MonsterFunctions::_SET_ROT_CANSEL(const CScriptArgs&) {
    Mine().turnSpeed = 0;
    return 1;
}

// 252 LOOKAT(x, y, z, axis)
int MonsterFunctions::_LOOKAT(const CScriptArgs& args) {
    const Vector to = args.Xyz(0);
    Mine().turnTarget = to;
    const int axis = args.Int(3);
    CFrame* const root = Me().model;
    // The target has been stored by now and stays so, even if there is no model to turn or the
    // axis is not 0, 1 or 2.
    if (!root || !Within(axis, 3)) return 1;
    const Vector& pos = Me().GetPosition();
    Vector ahead;
    sceVu0Normalize(ahead, {to.x - pos.x, to.y - pos.y, to.z - pos.z, 0});

    // Worked on as a copy, so that the fourth row, the place of the model, is kept. The chosen
    // axis is laid on the way to the target, and the other two are made from it and one of the old
    // axes.
    Matrix m = root->transMatrix;
    if (axis == 0) {
        const Vector up = m[1];
        m[0] = ahead;
        sceVu0OuterProduct(m[2], m[0], up);
        sceVu0OuterProduct(m[1], m[0], m[2]);
    } else if (axis == 1) {
        const Vector forward = m[2];
        m[1] = ahead;
        sceVu0OuterProduct(m[0], m[1], forward);
        sceVu0OuterProduct(m[2], m[0], m[1]);
    } else {
        const Vector up = m[1];
        m[2] = ahead;
        sceVu0OuterProduct(m[0], m[2], up);
        sceVu0OuterProduct(m[1], m[0], m[2]);
    }
    root->SetTransMatrix(m);
    return 1;
}

// --- moving

static void GoTo(int slot, const Vector& to, float speed) {
    // Worked out once, from where that monster stands now. If the target moves afterwards, the
    // script has to give the order again.
    unit.slot[slot].moveDir = DirectionTo(unit.slotModel[slot][0], to, 0);
    unit.slot[slot].moveSpeed = speed;
}

// Glue halves what a monster does by itself.
static float Slowed(float speed) { return Mine().slowTimer > 0 ? speed / 2 : speed; }

// 32 SET_MOVE(x, y, z, speed)
int MonsterFunctions::_SET_MOVE(const CScriptArgs& args) {
    // Glue is looked at when the order is given: a speed of 3 is stored as 1.5 while slowTimer
    // runs.
    GoTo(unit.current, args.Xyz(0), Slowed(args.Float(3)));
    return 1;
}

// 216 SET_MONSTOR_MOVE(slot, x, y, z, speed)
int MonsterFunctions::_SET_MONSTOR_MOVE(const CScriptArgs& args) {
    if (!MonsterModel(args.Int(0))) return 0;
    // Not slowed, as Slowed looks at the monster whose script runs and not at the one that is
    // sent.
    GoTo(args.Int(0), args.Xyz(1), args.Float(4));
    return 1;
}

// 217 SET_MONSTOR_LINK_MOVE(slot, leader)
int MonsterFunctions::_SET_MONSTOR_LINK_MOVE(const CScriptArgs& args) {
    if (!MonsterModel(args.Int(0)) || !MonsterModel(args.Int(1))) return 0;
    const MONSTOR_STATUS& leader = unit.slot[args.Int(1)];
    // Copied once. If the leader later turns or stops, this one goes on as before until the script
    // calls again.
    unit.slot[args.Int(0)].moveDir = leader.moveDir;
    unit.slot[args.Int(0)].moveSpeed = leader.moveSpeed;
    return 1;
}

// 14 CHK_MOVE() -> int
int MonsterFunctions::_CHK_MOVE(const CScriptArgs& args) {
    args.Return(0, Mine().moveSpeed == 0 ? 1 : 0);
    if (args.Count() >= 2) args.Return(1, DistVector(Me().GetPosition(), Mine().moveDir));
    return 1;
}

// 33 CHK_MOVE_INFO(x, y, z) -> int
int MonsterFunctions::_CHK_MOVE_INFO(const CScriptArgs& args) {
    static constexpr float kHeight = 5;
    const Vector& pos = Me().GetPosition();
    Vector hit;
    const Vector to = {args.Float(0), args.Float(1) + kHeight, args.Float(2), 1};
    // Both ends are lifted by 5, so that the line runs above the ground and not along it. A
    // negative answer from CheckHit means that nothing was struck. PolysAround has something to
    // offer only during the monster's own step, so the question makes sense only there.
    const bool isFree = CheckHit(hit, PolysAround(), {pos.x, pos.y + kHeight, pos.z, 1}, to, 0, 0) < 0;
    args.Return(3, isFree ? 1 : 0);
    return 1;
}

// 34 SET_MOVE_CANSEL()
int MonsterFunctions::_SET_MOVE_CANSEL(const CScriptArgs&) {
    Mine().moveSpeed = 0;
    return 1;
}

// 218 SET_MONSTOR_MOVE_CANSEL(slot)
int MonsterFunctions::_SET_MONSTOR_MOVE_CANSEL(const CScriptArgs& args) {
    if (!MonsterModel(args.Int(0))) return 0;
    unit.slot[args.Int(0)].moveSpeed = 0;
    return 1;
}

// 36 SET_POSITION(x, y, z)
int MonsterFunctions::_SET_POSITION(const CScriptArgs& args) {
    Me().SetPosition(args.Float(0), args.Float(1), args.Float(2));
    return 1;
}

// 215 SET_MONSTOR_POS(slot, x, y, z)
int MonsterFunctions::_SET_MONSTOR_POS(const CScriptArgs& args) {
    CCharacter* monster = MonsterModel(args.Int(0));
    if (monster) monster->SetPosition(args.Float(1), args.Float(2), args.Float(3));
    return monster != nullptr;
}

// 213 GET_MONSTOR_POS(slot, &float x, &float y, &float z)
int MonsterFunctions::_GET_MONSTOR_POS(const CScriptArgs& args) {
    const CCharacter* monster = MonsterModel(args.Int(0));
    if (monster) args.Return(1, monster->GetPosition());
    return monster != nullptr;
}

// 207 GET_NEAR_MONSTER(&float x, &float y, &float z, &int slot)
int MonsterFunctions::_GET_NEAR_MONSTER(const CScriptArgs& args) {
    static constexpr float kRange = 240;
    float nearest = kRange;
    int slot = -1;
    for (int i = 0; i < kMonsters; i++) {
        // Sleepers and free slots are passed over, and so is the asker, who would be nearest to
        // itself at distance 0.
        if (i == unit.current || unit.slot[i].state != MONSTOR_STATUS::kAwake) continue;
        const float distance = DistVector(Me().GetPosition(), unit.slotModel[i][0].GetPosition());
        // Not nearer is not enough: of two at the same distance the lower slot wins, and one at
        // exactly 240 is too far.
        if (distance >= nearest) continue;
        nearest = distance;
        slot = i;
    }
    // With nobody in range the script gets its own place and slot -1, so it must look at the slot
    // before it uses it.
    args.Return(0, slot < 0 ? Me().GetPosition() : unit.slotModel[slot][0].GetPosition());
    args.Return(3, slot);
    return 1;
}

// --- motions

static void StartMotion(int slot, int motion, float speed, int flags) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    // A hit by the previous motion must not be taken for one by the new motion.
    monster.hitDmgVol = -1;
    monster.motionNo = static_cast<int16_t>(motion);
    monster.motionFlag = static_cast<int16_t>(flags);
    monster.motionSpeed = speed;
    // The body and its further models must move alike: a subModelCount of 2 means that the first
    // three get the motion. The rest of the row is not in use and left alone.
    for (CCharacter& model : std::span(unit.slotModel[slot]).first(static_cast<size_t>(1 + monster.subModelCount))) {
        model.motionNo = motion;
        model.motionFlags = flags;
        model.motionSpeed = speed;
    }
}

// 200 SET_MOTION(motion, speed?, flags?)
int MonsterFunctions::_SET_MOTION(const CScriptArgs& args) {
    const int motion = args.Int(0);
    const MOTION_INFO* clip = Me().GetMotionInfo(motion);
    // An unknown motion fails, and the present one goes on.
    if (!clip) return 0;
    StartMotion(unit.current, motion, Slowed(args.Count() >= 2 ? args.Float(1) : clip->speed), args.Int(2));
    return 1;
}

// 219 SET_MONSTOR_MOTION(slot, motion, speed?, flags?)
int MonsterFunctions::_SET_MONSTOR_MOTION(const CScriptArgs& args) {
    CCharacter* monster = MonsterModel(args.Int(0));
    if (!monster || !monster->GetMotionInfo(args.Int(1))) return 0;
    // Unlike SET_MOTION, a missing speed is passed on as -1 instead of the clip's own, and glue
    // does not slow it.
    StartMotion(args.Int(0), args.Int(1), args.Float(2, -1), args.Int(3));
    return 1;
}

// 201 CHK_MOTION_FRM() -> int
int MonsterFunctions::_CHK_MOTION_FRM(const CScriptArgs& args) {
    const MOTION_INFO* clip = Me().GetMotionInfo(Me().motionNo);
    const float frame = Me().GetNowTime();
    const float last = clip ? static_cast<float>(clip->last) : 0;
    // True during the last frame only: with a last of 30 from 29 up to, but not including, 30. A
    // model without the motion counts as finished, so that a script waiting for the end does not
    // wait forever.
    args.Return(0, !clip || (last - 1 <= frame && frame < last) ? 1 : 0);
    if (args.Count() >= 2) args.Return(1, frame);
    return 1;
}

// 202 GET_MOTION_FRM() -> float
int MonsterFunctions::_GET_MOTION_FRM(const CScriptArgs& args) {
    args.Return(0, Me().GetNowTime());
    return 1;
}

// 214 GET_MONSTOR_FRM(slot) -> float
int MonsterFunctions::_GET_MONSTOR_FRM(const CScriptArgs& args) {
    CCharacter* monster = MonsterModel(args.Int(0));
    if (monster) args.Return(1, monster->GetNowTime());
    return monster != nullptr;
}

// 203 SET_MOTION_FRM(frame)
int MonsterFunctions::_SET_MOTION_FRM(const CScriptArgs& args) {
    if (MotionParam* motion = Me().GetMotionParam(Me().motionNo)) motion->state.time = args.Float(0);
    return 1;
}

// 224 SET_MOTION_CHANGE_STEP(step)
int MonsterFunctions::_SET_MOTION_CHANGE_STEP(const CScriptArgs& args) {
    // Goes over the whole row and not just the models in use, which is why each one is asked
    // whether it has the parameters.
    for (CCharacter& model : unit.slotModel[unit.current]) {
        if (MotionParam* motion = model.GetMotionParam(0)) motion->state.blendSpeed = args.Float(0);
    }
    return 1;
}

// 114 STATUS_GET_MOTION_ID() -> int
int MonsterFunctions::_STATUS_GET_MOTION_ID(const CScriptArgs& args) {
    args.Return(0, Me().motionNo);
    return 1;
}

// --- frames of models

// 222 GET_OBJ_POS(text frame, &float x, &float y, &float z)
int MonsterFunctions::_GET_OBJ_POS(const CScriptArgs& args) {
    CFrame* frame = FindPart(unit.current, args.Text(0));
    if (!frame) return 0;
    Vector place;
    frame->GetWorldPosition(place, {0, 0, 0, 1});
    args.Return(1, place);
    return 1;
}

// 250 SET_REFERENCE(slot, text itsFrame)
int MonsterFunctions::_SET_REFERENCE(const CScriptArgs& args) {
    // The slot is checked first because FindPart does not check it.
    CFrame* frame = MonsterModel(args.Int(0)) ? FindPart(args.Int(0), args.Text(1)) : nullptr;
    if (frame && Me().model) Me().model->SetReference(frame);
    return 1;
}

// 251 DEL_REFERENCE(slot)
int MonsterFunctions::_DEL_REFERENCE(const CScriptArgs& args) {
    CCharacter* monster = MonsterModel(args.Int(0));
    // The slot here is the one whose own model lets go, while SET_REFERENCE takes the slot of the
    // one to hold on to.
    if (monster && monster->model) monster->model->DeleteReference();
    return monster != nullptr;
}

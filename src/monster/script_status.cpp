// What scripts do with a monster's life, light, spheres, shots and sounds, and the numbers that they keep.

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "battle/battle_messages.h"
#include "battle/dungeon_services.h"
#include "battle/hero_control.h"
#include "battle/hit_volumes.h"
#include "core/numbers.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "monster/monster_unit.h"
#include "monster/script_local.h"
#include "script/monster_functions.h"
#include "sound/effects.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

static MONSTOR_STATUS& Mine() { return unit.slot[unit.current]; }
// Values beyond 16 bits wrap round: 70000 becomes 4464.
static constexpr int16_t Short(int value) { return static_cast<int16_t>(value); }

// --- life and death

// 100 STATUS_SET_FALL(on)
int MonsterFunctions::_STATUS_SET_FALL(const CScriptArgs& args) {
    // Kept in the slot as it is; this and the other plain setters here only leave a wish that the
    // monster's step or its drawing acts upon.
    Mine().fall = args.Int(0);
    return 1;
}

// 242 SET_GRAVITY(on)
int MonsterFunctions::_SET_GRAVITY(const CScriptArgs& args) {
    Mine().gravity = Short(args.Int(0));
    return 1;
}

// 101 STATUS_SET_MUTEKI(frames)
int MonsterFunctions::_STATUS_SET_MUTEKI(const CScriptArgs& args) {
    MONSTOR_STATUS& monster = Mine();
    // While mutekiLock is set, a living monster cannot be made invulnerable: the timer goes to 0,
    // whatever the script asks for. One that has no life left gets its frames in spite of the
    // lock.
    monster.mutekiTimer = monster.life > 0 && monster.mutekiLock ? 0 : args.Int(0);
    return 1;
}

// 104 STATUS_SET_DEAD()
// Who was killed has been counted already.
int MonsterFunctions::_STATUS_SET_DEAD(const CScriptArgs&) {
    if (Mine().life > 0) unit.liveCount--;
    // From here on the slot can be given to a new monster, and MonsterModel finds nobody in it.
    // The rest of the slot is not cleared.
    Mine().state = MONSTOR_STATUS::kFree;
    return 1;
}

// 228 STATUS_SET_LIFE(fraction)
int MonsterFunctions::_STATUS_SET_LIFE(const CScriptArgs& args) {
    // A fraction, not a percentage: 0.5 of a maxLife of 80 gives 40. STATUS_GET_LIFE_RATE, on the
    // other hand, answers in percent.
    Mine().life = ToInt(static_cast<float>(Mine().maxLife) * args.Float(0));
    return 1;
}

// 109 STATUS_GET_LIFE_RATE() -> float
int MonsterFunctions::_STATUS_GET_LIFE_RATE(const CScriptArgs& args) {
    // 30 of 120 gives 25. A maxLife of 0 is left to SafeDivide.
    args.Return(0, 100 * SafeDivide(static_cast<float>(Mine().life), static_cast<float>(Mine().maxLife)));
    return 1;
}

// 204 SET_STATUS_CHANGE(element, percent, slot)
int MonsterFunctions::_SET_STATUS_CHANGE(const CScriptArgs& args) {
    const int element = args.Int(0), slot = args.Int(2);
    // The slot must be in range, but it may be empty. An element out of range does not fail: its
    // percentage goes to element 0.
    if (Within(slot, kMonsters)) unit.slot[slot].elem[Within(element, kElements) ? element : 0] = Short(args.Int(1));
    return 1;
}

// 209 SET_BIN2(frames)
int MonsterFunctions::_SET_BIN2(const CScriptArgs& args) {
    Mine().bin2Timer = args.Int(0);
    return 1;
}

// 208 GET_STATUS_BIN2() -> int
int MonsterFunctions::_GET_STATUS_BIN2(const CScriptArgs& args) {
    args.Return(0, Mine().bin2Timer);
    return 1;
}

// 112 STATUS_GET_HEIGHT() -> float
int MonsterFunctions::_STATUS_GET_HEIGHT(const CScriptArgs& args) {
    args.Return(0, Mine().height);
    return 1;
}

// 113 STATUS_GET_HITDMG_VOL() -> int
int MonsterFunctions::_STATUS_GET_HITDMG_VOL(const CScriptArgs& args) {
    // StartMotion sets this to -1, so any other value belongs to the present motion.
    args.Return(0, Mine().hitDmgVol);
    return 1;
}

// 115 STATUS_GET_DMG_ID() -> int
int MonsterFunctions::_STATUS_GET_DMG_ID(const CScriptArgs& args) {
    args.Return(0, Mine().dmgId);
    return 1;
}

// 211 GET_COL_HIT_ID() -> int
int MonsterFunctions::_GET_COL_HIT_ID(const CScriptArgs& args) {
    args.Return(0, unit.bodyCol[unit.current].lastHitCol);
    return 1;
}

// 106 STATUS_SET_CLIPLEVEL(distance)
int MonsterFunctions::_STATUS_SET_CLIPLEVEL(const CScriptArgs& args) {
    Mine().clipLevel = args.Float(0);
    return 1;
}

// 108 STATUS_SET_COL_OFF(frames)
int MonsterFunctions::_STATUS_SET_COL_OFF(const CScriptArgs& args) {
    Mine().colOffTimer = args.Int(0);
    return 1;
}

// 206 SET_COLLISION_WIDTH(width)
int MonsterFunctions::_SET_COLLISION_WIDTH(const CScriptArgs& args) {
    Mine().colWidth = args.Float(0);
    return 1;
}

// 107 STATUS_SET_EVENT(event)
int MonsterFunctions::_STATUS_SET_EVENT(const CScriptArgs& args) {
    // There is one request for all monsters together. A second one before it has been taken
    // replaces the first, and eventSlot then names the later asker.
    unit.eventRequest = args.Int(0);
    unit.eventSlot = unit.current;
    return 1;
}

// 111 RUN_SCRIPT(event)
int MonsterFunctions::_RUN_SCRIPT(const CScriptArgs& args) {
    std::printf("run script !!\n");
    // The same request as STATUS_SET_EVENT, with a line printed for whoever watches the scripts.
    return _STATUS_SET_EVENT(args);
}

// --- what is seen

// 102 STATUS_SET_ALPHA(step, wait?)
int MonsterFunctions::_STATUS_SET_ALPHA(const CScriptArgs& args) {
    Mine().alphaStep = args.Float(0);
    Mine().alphaWait = args.Int(1);
    return 1;
}

// 103 STATUS_CHK_ALPHA(appearing?) -> int
int MonsterFunctions::_STATUS_CHK_ALPHA(const CScriptArgs& args) {
    static constexpr float kOpaque = 128;
    // The result is always the last argument, so the question whether it is appearing is there
    // only if there are two.
    const bool appears = args.Count() >= 2 && args.Int(0);
    // Asked without the flag, or with 0, this tells whether the monster has faded away entirely.
    // The comparisons are not exact because a step may overshoot 0 or 128.
    const bool isDone = appears ? Mine().alpha >= kOpaque : Mine().alpha <= 0;
    args.Return(args.Count() - 1, isDone ? 1 : 0);
    return 1;
}

// 105 STATUS_SET_PALLET(countOrRed, stepOrGreen, blue?, count?, step?)
int MonsterFunctions::_STATUS_SET_PALLET(const CScriptArgs& args) {
    // One colour for each element and one more at the end, as kNoElement is used as an index too.
    static constexpr Vector kElementColours[kElements + 1] = {{230, 90, 0, 0}, {0, 200, 255, 0},   {255, 255, 0, 0},
                                                              {0, 255, 0, 0},  {255, 200, 255, 0}, {255, 0, 0, 0}};
    MONSTOR_STATUS& monster = Mine();
    // Five arguments are red, green, blue, count and step. With fewer they are only count and
    // step, and the colour is that of the element that last hurt the monster.
    const bool hasColour = args.Count() >= 5;
    // What did the damage may have had no element, and the table must not be read outside its
    // bounds.
    const int element = Within(monster.dmgElem, kElements) ? monster.dmgElem : int{kNoElement};
    monster.flashColor = hasColour ? args.Xyz(0) : kElementColours[element];
    monster.flashCount = args.Int(hasColour ? 3 : 0);
    monster.flashStep = args.Float(hasColour ? 4 : 1);
    // Starts the new flash from its beginning, even if another one was still going on.
    monster.flashRate = 0;
    return 1;
}

// 117 STATUS_SET_SHADOW_LEN(length)
int MonsterFunctions::_STATUS_SET_SHADOW_LEN(const CScriptArgs& args) {
    Mine().shadowLen = args.Float(0);
    return 1;
}

// 253 SET_SHADOW_FLAG(on)
int MonsterFunctions::_SET_SHADOW_FLAG(const CScriptArgs& args) {
    Mine().shadowFlag = Short(args.Int(0));
    return 1;
}

// 205 SET_TEX_ANIME_SW(animation, on, slot)
int MonsterFunctions::_SET_TEX_ANIME_SW(const CScriptArgs& args) {
    CCharacter* monster = MonsterModel(args.Int(2));
    // Nobody in the slot answers 2, where most functions here answer 0.
    if (!monster) return 2;
    const int group = args.Int(0);
    std::printf(args.Int(1) ? "animOn %d\n" : "animOff %d\n", group);
    args.Int(1) ? monster->TexAnimeOn(group) : monster->TexAnimeOff(group);
    return 1;
}

// --- being kept in view

// 116 STATUS_SET_LOCKON_DIST(distance)
int MonsterFunctions::_STATUS_SET_LOCKON_DIST(const CScriptArgs& args) {
    Mine().lockonDist = args.Float(0);
    return 1;
}

// 226 SET_LOCKON_DIST(distance)
int MonsterFunctions::_SET_LOCKON_DIST(const CScriptArgs& args) { return _STATUS_SET_LOCKON_DIST(args); }

// 227 SET_LOCKON_SW(on)
int MonsterFunctions::_SET_LOCKON_SW(const CScriptArgs& args) {
    Mine().lockonSw = Short(args.Int(0));
    return 1;
}

// 118 STATUS_SET_LOCKON_TRG(text frame, a?, b?)
int MonsterFunctions::_STATUS_SET_LOCKON_TRG(const CScriptArgs& args) {
    CFrame* frame = FindPart(unit.current, args.Text(0));
    if (!frame) {
        std::printf("lock:NofFountNull %s\n", args.Text(0, ""));
        // A name that is not in the model is reported, but the script goes on and the former
        // target stays.
        return 1;
    }
    Mine().lockonFrame = frame;
    // Both scales are 1 if the script leaves them out.
    Mine().lockonScale[0] = args.Float(1, 1);
    Mine().lockonScale[1] = args.Float(2, 1);
    return 1;
}

// --- spheres

// 130 SET_BODY_COL(text frame, radius, from?, to?)
int MonsterFunctions::_SET_BODY_COL(const CScriptArgs& args) {
    MONSTOR_BODY_COL& body = unit.bodyCol[unit.current];
    CFrame* frame = FindPart(unit.current, args.Text(0));
    // A 0 marks a free sphere, and the first one is taken.
    const int* free = std::ranges::find(body.used, 0);
    // Cleared before anything can fail. Otherwise a SET_BODY_COL_PARA after a failed call would
    // change the sphere set before.
    body.lastSet = -1;
    if (!frame) std::printf("[%d]body col -> %s\n", Mine().kind, args.Text(0, ""));
    // Neither a wrong name nor a full list stops the script; the sphere is simply not there.
    if (!frame || free == std::end(body.used)) return 1;
    const int sphere = body.lastSet = static_cast<int>(free - body.used);
    body.used[sphere] = 1;
    body.frame[sphere] = frame;
    body.radius[sphere] = args.Float(1);
    body.frameFrom[sphere] = args.Float(2);
    body.frameTo[sphere] = args.Float(3);
    // 100 percent is the full effect. It must be written each time, as the place may still hold
    // the rates of an earlier sphere.
    std::ranges::fill(body.elemRate[sphere], 100);
    std::ranges::fill(body.charaRate[sphere], 100);  // scripts tell which member it minds less
    return 1;
}

// 134 SET_BODY_COL_PARA(index, percent)
int MonsterFunctions::_SET_BODY_COL_PARA(const CScriptArgs& args) {
    // One index serves for two tables: the elements count from 0, the members from 10, so 10 is
    // member 0 and 11 is member 1. An index that fits neither returns 0.
    static constexpr int kFirstMember = 10;
    MONSTOR_BODY_COL& body = unit.bodyCol[unit.current];
    const int index = args.Int(0);
    // The sphere before could not be set, so there is nothing to change, and the script is not
    // stopped for it.
    if (body.lastSet < 0) return 1;
    if (Within(index, kElements)) {
        body.elemRate[body.lastSet][index] = args.Int(1);
    } else if (Within(index - kFirstMember, kMembers)) {
        body.charaRate[body.lastSet][index - kFirstMember] = args.Int(1);
    } else {
        return 0;
    }
    return 1;
}

// 131 SET_DMG_COL(text frame, radius, from, to)
int MonsterFunctions::_SET_DMG_COL(const CScriptArgs& args) {
    MONSTOR_DMG_COL& attack = unit.dmgCol[unit.current];
    const int* free = std::ranges::find(attack.used, 0);
    if (free == std::end(attack.used)) return 1;
    CFrame* frame = FindPart(unit.current, args.Text(0));
    // If the part is missing, this stays -1, and the SET_DMG_PARA that follows does nothing.
    attack.lastSet = -1;
    if (!frame) {
        std::printf("[%d] dcol -> %s\n", Mine().kind, args.Text(0, ""));
        return 1;
    }
    // SET_DMG_PARA finds the sphere by this number, so it has to come right after the call that it
    // belongs to. Until then damage, attr, reaction and angle are whatever the place held before.
    const int sphere = attack.lastSet = static_cast<int>(free - attack.used);
    attack.used[sphere] = 1;
    attack.frame[sphere] = frame;
    attack.radius[sphere] = args.Float(1);
    attack.frameFrom[sphere] = args.Float(2);
    attack.frameTo[sphere] = args.Float(3);
    return 1;
}

// 132 SET_DMG_PARA(damage, kind, reaction, angle?)
int MonsterFunctions::_SET_DMG_PARA(const CScriptArgs& args) {
    MONSTOR_DMG_COL& attack = unit.dmgCol[unit.current];
    const int sphere = attack.lastSet;
    if (sphere < 0) return 1;
    attack.damage[sphere] = args.Int(0);
    attack.attr[sphere] = args.Int(1);
    attack.reaction[sphere] = args.Int(2);
    // Only a blow that throws down has an angle. For the others it is set to 0, so that none is
    // left over from an earlier use of the place.
    attack.angle[sphere] = args.Int(2) == kThrowsDown ? args.Float(3) : 0;
    return 1;
}

// 136 SET_MOV_COL(text frame, radius)
int MonsterFunctions::_SET_MOV_COL(const CScriptArgs& args) {
    MONSTOR_MOV_COL& bar = unit.movCol[unit.current];
    CFrame* frame = FindPart(unit.current, args.Text(0));
    if (!frame) std::printf("[%d]mov col -> %s\n", Mine().kind, args.Text(0, ""));
    // These spheres are counted and not searched for: they fill up in order, and none is given
    // back here. `count` must therefore agree with the entries marked as used.
    if (!frame || bar.count >= MONSTOR_MOV_COL::kSpheres) return 1;
    const int sphere = bar.count++;
    bar.used[sphere] = 1;
    bar.frame[sphere] = frame;
    bar.radius[sphere] = args.Float(1);
    return 1;
}

// 244 SET_GUARD_FRAME(from, to)
int MonsterFunctions::_SET_GUARD_FRAME(const CScriptArgs& args) {
    MONSTOR_GUARD& guard = unit.guard[unit.current];
    for (int i = 0; i < MONSTOR_GUARD::kWindows; i++) {
        // The first free window is taken, and the break keeps one call from filling all of them.
        // If none is free, the call changes nothing.
        if (guard.on[i]) continue;
        guard.on[i] = 1;
        guard.from[i] = static_cast<float>(args.Int(0));
        guard.to[i] = static_cast<float>(args.Int(1));
        break;
    }
    return 1;
}

// 245 GUARD_SEARCH(&int guard, &float distance, &int character)
int MonsterFunctions::_GUARD_SEARCH(const CScriptArgs& args) {
    static constexpr float kInFront = 0.35f;
    static constexpr int kGuardTime = 3600;
    const Vector& pos = unit.slotModel[unit.current][0].GetPosition();
    const Vector& hero = CharaMain.GetPosition();
    // Must come before the answers, since the first of them is this counter. If the test fails,
    // the counter is not cleared, and the script gets what is left from earlier. 0.35 is the
    // cosine of about 70 degrees.
    if (sceVu0InnerProduct(BtActStatus.facing, LevelDirection(hero, pos)) >= kInFront)
        BtActStatus.guardCounter = kGuardTime;
    args.Return(0, BtActStatus.guardCounter);
    args.Return(1, DistVector(hero, pos));
    args.Return(2, int{UserStatus->member});
    return 1;
}

// --- shots

static int ArmShot(MONSTOR_SHOT& shot, int member, const CScriptArgs& args) {
    // A monster without a shot of this kind has -1 here. Its script may ask all the same; nothing
    // happens.
    if (member == -1) return 1;
    // Set before the state is looked at, so a script that calls again while the shot is still
    // pending aims it anew.
    shot.dir = args.Xyz(1);
    // Frame and request are set only from idle, so a shot under way is not requested twice. If the
    // part is missing it stays idle, and the script can try again.
    if (shot.state == MONSTOR_SHOT::kIdle) {
        CFrame* frame = FindPart(unit.current, args.Text(0));
        if (!frame) {
            std::printf("not shot null !!\n");
            return 1;
        }
        shot.frame = frame;
        shot.state = MONSTOR_SHOT::kRequested;
    }
    // -1 says that the script gave no damage, so that a given 0 can be told from it. Like the
    // direction, it is also renewed for a shot that is already pending.
    shot.damage = args.Has(4) ? args.Int(4) : -1;
    return 1;
}

// 133 SET_SHOT(text frame, x, y, z, damage?)
int MonsterFunctions::_SET_SHOT(const CScriptArgs& args) {
    // SET_SHOT and SET_SHOT2 have a record each, so a monster can have one shot of either kind
    // pending at the same time.
    return ArmShot(unit.shot[unit.current], Mine().shotNo, args);
}

// 229 SET_SHOT2(text frame, x, y, z, damage?)
int MonsterFunctions::_SET_SHOT2(const CScriptArgs& args) {
    if (Mine().shot2No != -1) std::printf("shot !!\n");
    return ArmShot(unit.shot2[unit.current], Mine().shot2No, args);
}

// --- sound

// 140 SET_SND_FRM(from, to, effect)
int MonsterFunctions::_SET_SND_FRM(const CScriptArgs& args) {
    MONSTOR_SOUND& sound = unit.sound[unit.current];
    // -1 marks a free entry. With none free the sound is dropped and the script goes on.
    const int* free = std::ranges::find(sound.se, -1);
    if (free == std::end(sound.se)) return 1;
    const auto entry = free - sound.se;
    // A free entry may still be waiting from its last use. The request is then dropped, and no
    // other entry is tried.
    if (sound.wait[entry] != 0) return 1;
    sound.from[entry] = args.Float(0);
    sound.to[entry] = args.Float(1);
    sound.se[entry] = args.Int(2);
    return 1;
}

// 141 SET_SND_NOW(effect)
int MonsterFunctions::_SET_SND_NOW(const CScriptArgs& args) {
    SndSePlay(args.Int(0), -1, 0);
    return 1;
}

// 142 STOP_SND_NOW(effect)
int MonsterFunctions::_STOP_SND_NOW(const CScriptArgs& args) {
    SndSeStop(args.Int(0), 0);
    return 1;
}

// 230 SET_LOOP_SND(from, to, frames, effect)
int MonsterFunctions::_SET_LOOP_SND(const CScriptArgs& args) {
    // There is one loop for each monster, and a new one takes the place of the old.
    MONSTOR_SOUND& sound = unit.sound[unit.current];
    sound.loopFrom = args.Float(0);
    sound.loopTo = args.Float(1);
    sound.loopArg = args.Int(2);
    sound.loopSe = args.Int(3);
    return 1;
}

// 231 STOP_LOOP_SND()
int MonsterFunctions::_STOP_LOOP_SND(const CScriptArgs& args) {
    const int effect = unit.sound[unit.current].loopSe;
    // The number must be read and the sound stopped before DEL_LOOP_SND forgets it. DEL_LOOP_SND
    // by itself only forgets the entry and stops no sound.
    if (effect != -1) SndSeStop(effect, 2 * unit.current);
    return _DEL_LOOP_SND(args);
}

// 232 DEL_LOOP_SND()
int MonsterFunctions::_DEL_LOOP_SND(const CScriptArgs&) {
    unit.sound[unit.current].loopSe = -1;
    return 1;
}

// --- numbers

// 180 GET_RAND(n) -> int
int MonsterFunctions::_GET_RAND(const CScriptArgs& args) {
    const int n = args.Int(0);
    // The variable for the result is the second argument, unlike in the functions without an
    // input. A negative n is multiplied out here, so RandomBelow is asked only for 0 and more.
    args.Return(1, n < 0 ? ToInt(static_cast<float>(n) * rnd()) : RandomBelow(n));
    return 1;
}

// 181 GET_RANDF(n) -> float
int MonsterFunctions::_GET_RANDF(const CScriptArgs& args) {
    // A float, but a whole one: if 10 * rnd() is 3.7, the script gets 3.
    args.Return(1, std::trunc(args.Float(0) * rnd()));
    return 1;
}

// 182 SIN_DEG(degrees) -> float
int MonsterFunctions::_SIN_DEG(const CScriptArgs& args) {
    // Scripts count in degrees and the library in radians: 30 gives 0.5.
    args.Return(1, std::sin(args.Float(0) * kPi / 180));
    return 1;
}

// 183 COS_DEG(degrees) -> float
int MonsterFunctions::_COS_DEG(const CScriptArgs& args) {
    args.Return(1, std::cos(args.Float(0) * kPi / 180));
    return 1;
}

// Null: no such number.
static int* SharedInt(int index) { return Within(index, std::size(unit.shared)) ? &unit.shared[index] : nullptr; }
// Each slot has its own row of these, while SharedInt has one set for all monsters. PUSH_IGLOBAL
// and POP_IGLOBAL both come here, but it is no stack: a value is found by its index, and reading
// it leaves it in place.
static int* KeptInt(int index) {
    return Within(index, std::size(unit.kept[0])) ? &unit.kept[unit.current][index] : nullptr;
}
// Serves both kinds of numbers. An index out of range arrives as null; then nothing is written and
// the script function returns 0.
static int Store(int* place, const CScriptArgs& args) {
    if (place) *place = args.Int(1);
    return place != nullptr;
}
// For a null place the script's variable keeps its old value, and only the 0 that is returned
// tells of it.
static int Fetch(const int* place, const CScriptArgs& args) {
    if (place) args.Return(1, *place);
    return place != nullptr;
}

// 220 SET_GLOBAL_INT(index, value)
int MonsterFunctions::_SET_GLOBAL_INT(const CScriptArgs& args) { return Store(SharedInt(args.Int(0)), args); }

// 221 GET_GLOBAL_INT(index) -> int
int MonsterFunctions::_GET_GLOBAL_INT(const CScriptArgs& args) { return Fetch(SharedInt(args.Int(0)), args); }

// 247 PUSH_IGLOBAL(index, value)
int MonsterFunctions::_PUSH_IGLOBAL(const CScriptArgs& args) { return Store(KeptInt(args.Int(0)), args); }

// 248 POP_IGLOBAL(index) -> int
int MonsterFunctions::_POP_IGLOBAL(const CScriptArgs& args) { return Fetch(KeptInt(args.Int(0)), args); }

// 212 GET_SCRIPT_ID() -> int
int MonsterFunctions::_GET_SCRIPT_ID(const CScriptArgs& args) {
    // The number by which other monsters' scripts can reach this one, in the functions that take a
    // slot.
    args.Return(0, unit.current);
    return 1;
}

// --- the player and the screen

// 210 GET_CHR_ID() -> int
int MonsterFunctions::_GET_CHR_ID(const CScriptArgs& args) {
    args.Return(0, int{UserStatus->member});
    return 1;
}

// 249 GET_USER_STATUS(flag) -> int
int MonsterFunctions::_GET_USER_STATUS(const CScriptArgs& args) {
    const int member = UserStatus->member;
    // The member is checked before it is used as an index. A flag of 0 makes the answer 0, however
    // the hero fares.
    const bool ails = args.Int(0) && Within(member, kMembers) && UserStatus->statusError[member];
    // The answer is the time stored for the ailment, not just yes or no.
    args.Return(1, ails ? int{UserStatus->statusErrorTime[member]} : 0);
    return 1;
}

// 254 SHOW_NOTICE(notice)
int MonsterFunctions::_SHOW_NOTICE(const CScriptArgs& args) {
    static constexpr int kFrames = 360;  // who is in a fight reads slowly
    DngMessMan.Show(args.Int(0), kFrames);
    return 1;
}

// 240 BOSS_FADE_OUT()
int MonsterFunctions::_BOSS_FADE_OUT(const CScriptArgs&) {
    static constexpr int kFrames = 120;
    EdFadeInit();
    // Only begins the fade and comes back at once. The script has to ask CHEKC_FADE_OUT again and
    // again to learn when the screen is dark.
    EdFadeOut(kFrames, 0, 0, 0);
    SpareHero();
    return 1;
}

// 241 CHEKC_FADE_OUT() -> int
int MonsterFunctions::_CHEKC_FADE_OUT(const CScriptArgs& args) {
    // Passed on as EdFadeOutCheck gives it, for the fade that BOSS_FADE_OUT began.
    args.Return(0, EdFadeOutCheck());
    return 1;
}

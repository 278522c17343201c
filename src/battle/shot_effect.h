// Shots with a model: balls, waves and clouds that fly, hit something and burst.
//
// A CSHOT_EFFECT holds one kind of shot, loaded from dun/effect/NAME.chr, and up to eight of them in the air. Where one
// is, it puts a hit volume (hit_volumes.h) each frame. Set() launches one; the functions behind it change the shot that
// was launched last, and do nothing when none was.

#pragma once

#include "actors/dungeon_hero.h"

class CSHOT_EFFECT {
public:
    static constexpr int kShots = 8;

    void Initialize();
    // Reads the files into `pack` and makes `count` shots. 0: it holds another kind already, or there is no such file.
    int Entry(const BT_SHOT_EFFECT* kind, Bytes pack, int textureBlock, CDataAlloc2& arena, int count);
    // The same with a pack that has been read.
    int Entry2(const BT_SHOT_EFFECT* kind, Bytes pack, int textureBlock, CDataAlloc2& arena, int count);
    // Fresh shots in an arena that was emptied.
    int ReEntry(const BT_SHOT_EFFECT* kind, CDataAlloc2& arena);

    // `user`: 0 to 5 a member, 200 + 5 * slot a monster. `follow`: hangs on that frame. startPhase -1: the kind's own.
    // The shot's number; -1: none is free.
    int Set(const Vector& from, const Vector& to, int user, int user2, int tag, CFrame* follow, int startPhase);
    void SetWait(int frames);      // between two hits
    void SetLifeTime(int frames);  // in which it can hit
    void SetEnemyAttr(int race);   // hurts no other
    void SetDmg(int damage);
    void SetWepStatus(int options);
    void SetVsMonster(const int8_t* table);
    void SetUserID2(int slot);    // the monster that it spares
    void SetAttribute(int attr);  // of all shots of this kind

    void Step();
    void Draw();
    void EndEffect();          // all that fly burst
    void OffEffect(int shot);  // -1: all

    const BT_SHOT_EFFECT* kind = nullptr;  // null: nothing is loaded
    int current = -1;                      // the shot launched last

private:
    struct Shot {
        CCharacter model;
        Vector velocity{};
        int tag = 0;
        int flightLeft = 0;
        int phase = 0;
        int active = 0;
        int damage = 0;
        int wepStatus = 1;
        int user = -1;
        int userID2 = -1;
        int user2 = -1;
        const int8_t* vsMonster = nullptr;
        int lifeTime = -1;
        int enemyAttr = -1;
        int waitReload = 0;
        int waitCount = 0;
    };

    void CloneShots(CDataAlloc2& arena);
    void StartMotion(Shot& shot, int motion, int flags);
    void EnterPhase(Shot& shot, int phase, const Vector& at);
    void End(Shot& shot, const Vector& at);
    void PutVolume(Shot& shot, const Vector& at);
    void StepShot(Shot& shot);
    Shot* Current() { return current < 0 ? nullptr : &shots[current]; }

    CCharacter model;
    Shot shots[kShots];
    BT_SHOT_EFFECT tmpl;  // the kind, with what was changed since
    int count = 4;
    int texNo = 0;
};

class CSHOT_EFFECT_PACK {
public:
    static constexpr int kEffects = 5;

    void Initialize();
    // The member that holds the kind, loaded if it wasn't; -1: all five hold others.
    int Entry(const BT_SHOT_EFFECT* kind, Bytes pack, int textureBlock, CDataAlloc2& arena, int count);
    // For the member named by `current`, which the user sets.
    void SetUserID2(int slot);
    void SetDmg(int damage);
    void Step();
    void Draw();

    CSHOT_EFFECT effect[kEffects];
    int current = -1;
};
extern CSHOT_EFFECT_PACK ShotEffect;  // of the monsters
extern CSHOT_EFFECT CharaMainEffect;  // of the hero
extern CSHOT_EFFECT MasekiEffect[5];  // of thrown stones

// What something of that size touches on its way from `pos` by `vel`, and where. mode 1: heroes only, 2: monsters only.
enum TouchResult { kTouchesNothing, kTouchesFloor, kTouchesHero, kTouchesMonster };
int checkCollision(Vector& out, const Vector& pos, const Vector& vel, int mode, float radius);

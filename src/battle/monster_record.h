// The monsters of a floor, as all who deal with them know them.
//
// Up to nine kinds are loaded for a floor; up to sixteen monsters live on it, each in a slot with models, a script and
// tables of its own. monster/ fills and moves them. Battle reads where they are and where they can be hit.
//
// Times count frames, motion frames are those of a model's timeline, shares are per cent.

#pragma once

#include <cstdint>

#include "actors/character.h"
#include "party/held_item.h"
#include "script/run_script.h"

inline constexpr int kMonsters = 16;
inline constexpr int kMonsterKinds = 9;
inline constexpr int kMonsterModels = 4;  // the monster, and what hangs on it

// A kind of monster: a row of the monsters' table.
struct MONSTOR_DATA {
    enum Type { kOrdinary = 0, kBoss = 2, kSmallMimic = 3, kLargeMimic = 4 };

    char model[16] = {};                         // dun/monstor/NAME.chr
    char subModel[kMonsterModels - 1][16] = {};  // empty: none
    char script[16] = {};                        // dun/monstor/NAME.stb
    int life = 0;
    int16_t race = 0;  // Family
    int16_t elem[kElements] = {100, 100, 100, 100, 100};
    float radius = 0;
    int16_t defence = 0;
    int16_t hardness = 0;  // wears weapons
    int16_t shot = -1;     // rows of the shots' table; -1: none. Of a loaded kind: members of the shot pack
    int16_t shot2 = -1;
    int16_t absExp = 0;  // what the weapon learns
    int gold = 0;
    int goldRate = 0;
    int16_t type = kOrdinary;
    int16_t nameNo = 0;
    int16_t stealItem = -1;
    int16_t keyOk = 0;         // may carry the gate key, and drops things
    int16_t dmgRate = 100;     // of hits that come from no member
    int16_t ailmentRate = 80;  // how often an ailment takes hold
    int16_t dropItem = -1;
    int16_t charaRate[kMembers] = {100, 100, 100, 100, 100, 100};
    float knockRate = 1;

    // Of the others there is at most one on a random floor.
    bool MayRepeat() const { return type == kOrdinary || type == kSmallMimic; }
};

// Where one can be hit: spheres that follow frames of the model.
struct MONSTOR_BODY_COL {
    static constexpr int kSpheres = 16;

    Vector pos[kSpheres] = {};  // as of the last drawing
    CFrame* frame[kSpheres] = {};
    float radius[kSpheres] = {};
    float frameFrom[kSpheres] = {};  // motion frames between which it is there; 0: always
    float frameTo[kSpheres] = {};
    int used[kSpheres] = {};
    int lastSet = -1;
    int elemRate[kSpheres][kElements] = {};
    int charaRate[kSpheres][kMembers] = {};
    int lastHitCol = 0;  // the sphere that was hit last,
    int lastOption = 0;  // and the options of the weapon that did it
};

// How one hits: spheres that become hit volumes while the motion is between their frames.
struct MONSTOR_DMG_COL {
    static constexpr int kSpheres = 16;

    Vector pos[kSpheres] = {};
    CFrame* frame[kSpheres] = {};
    float radius[kSpheres] = {};
    int damage[kSpheres] = {};
    int reaction[kSpheres] = {};
    float angle[kSpheres] = {};  // degrees, of a push; 0: away from the monster
    int attr[kSpheres] = {};
    float frameFrom[kSpheres] = {};
    float frameTo[kSpheres] = {};
    int used[kSpheres] = {};
    int lastSet = 0;
};

// What bars the hero's way.
struct MONSTOR_MOV_COL {
    static constexpr int kSpheres = 12;

    Vector pos[kSpheres] = {};
    CFrame* frame[kSpheres] = {};
    float radius[kSpheres] = {};
    int used[kSpheres] = {};
    int count = 0;
};

struct MONSTOR_SOUND {
    static constexpr int kSounds = 16;

    float from[kSounds] = {};
    float to[kSounds] = {};
    int se[kSounds] = {};  // -1: none
    int wait[kSounds] = {};
    float loopFrom = 0;
    float loopTo = 0;
    int loopArg = 0;
    int loopSe = -1;
};

struct MONSTOR_SHOT {
    enum State { kIdle, kRequested, kReady };

    Vector dir{};  // the point that it flies toward
    Vector pos{};
    CFrame* frame = nullptr;
    State state = kIdle;
    int damage = -1;  // -1: the shot's own
};

struct MONSTOR_GUARD {
    static constexpr int kWindows = 3;

    int16_t on[kWindows] = {};
    float from[kWindows] = {};
    float to[kWindows] = {};
};

struct MONSTOR_STATUS {
    enum State { kFree = -1, kAsleep = 1, kAwake = 2 };
    enum Appear { kPresent = -1, kHidden = 0, kReleased = 1 };  // a mimic in its box, and let out of it

    State state = kFree;
    int killer = -1;  // a member
    int stopTimer = 0;
    int poisonTimer = 0;
    int bin2Timer = 0;  // hits twice as hard and is hurt half as much
    int slowTimer = 0;
    float viewDist = 0;  // to the hero
    int kind = 0;
    int maxLife = 0;
    int life = 0;
    int16_t race = 0;
    int16_t elem[kElements] = {};
    int gold = 0;
    int goldRate = 0;
    int fixedGold = 0;
    int16_t type = 0;
    int16_t nameNo = 0;
    float bodyRadius = 13;  // toward the hero,
    float colWidth = 13;    // and toward other monsters
    Vector moveDir{};
    Vector turnTarget{};
    float moveSpeed = 0;
    float turnSpeed = 0;  // radians a frame; 0: doesn't turn
    int fall = 1;         // has weight
    int16_t defence = 0;
    int16_t hardness = 0;
    int mutekiTimer = 0;  // can't be hurt
    int16_t keyItem = -1;
    float clipLevel = 300;  // wakes when the hero is as near as this
    int colOffTimer = 0;    // passes through things
    int16_t shotNo = -1;
    int16_t shot2No = -1;
    int absExp = 0;
    int16_t subModelCount = 0;
    float height = 0;  // above the floor
    float floorY = 0;
    int hitDmgVol = -1;
    int dmgId = -1;   // the last hit: member * 10 + attack
    int dmgElem = 5;  // and its element
    float shadowLen = 1;
    int16_t shadowOn = 1;
    int16_t shadowFlag = 1;
    Appear appear = kPresent;
    int16_t gravity = 0;
    int16_t stealItem = -1;
    int16_t keyOk = 0;
    int16_t dmgRate = 100;
    int16_t ailmentRate = 100;
    int16_t dropItem = -1;
    int mutekiLock = 0;
    int sentToSleep = 0;  // too many are awake
    int16_t motionNo = 0;
    int16_t motionFlag = 0;
    float motionSpeed = -1;
    int16_t motionRestore = 0;
    int16_t eventNo = -1;  // of the map event that placed it
    int16_t eventDone = 0;
    CFrame* lockonFrame = nullptr;  // where the hero looks who keeps it in view; null: at its feet
    Vector lockonPos{};             // where that is, as of the last drawing
    float lockonScale[2] = {1, 1};  // width and height of the mark there
    float lockonDist = 120;
    int16_t lockonSw = 1;
    float alpha = 128;
    float alphaStep = 0;
    int alphaWait = 0;
    float shown = 1;  // so much of it is drawn: less while it hides the hero
    Vector flashColor{};
    Vector ambient{};
    Vector statusColor{};
    int statusColorOn = 0;
    int flashCount = 0;
    float flashStep = 0;
    float flashRate = 0;
    Vector knockDir{0, 0, 0, 1};
    float knockSpeed = 0;
    float knockDecay = 0;
    float knockRate = 1;

    // It can be seen, hit and run into.
    bool IsThere() const { return state != kFree && appear != kHidden; }
};

class CMonstorUnit {
public:
    // All slots are free. mode 1: the floor's other side, whose monsters are strong and worth more.
    void CleanViewMonstor(int mode);
    // One slot is free, as good as new.
    void CleanSlot(int number);
    int GetMonstorNum() const;
    // The map event whose monster has fallen, once; -1: none.
    int CheckEventFlag2();
    // All of them are strong for a while.
    void AllBin2();

    // The first body sphere that a sphere touches, in order of slots; null: none.
    const Vector* TouchedBody(const Vector& centre, float radius) const;

    CDataAlloc2* scriptArena[kMonsters] = {};
    CFrame* probeFrame = nullptr;
    int bin2Mode = 0;
    int kindCount = 0;
    int liveCount = 0;
    int scriptBusy[kMonsters] = {};
    int current = 0;  // the slot that scripts work on
    int eventRequest = 0;
    int eventSlot = 0;  // who has asked for it
    int paused = 0;
    int shared[10] = {};          // numbers of all scripts,
    int kept[kMonsters][8] = {};  // and of a slot: who takes it over finds what was kept there
    CCharacter kindModel[kMonsterKinds][kMonsterModels];
    MONSTOR_DATA kindData[kMonsterKinds];
    ConstBytes kindScript[kMonsterKinds];
    MONSTOR_STATUS slot[kMonsters];
    CCharacter slotModel[kMonsters][kMonsterModels];
    CRunScript script[kMonsters];
    MONSTOR_BODY_COL bodyCol[kMonsters];
    MONSTOR_DMG_COL dmgCol[kMonsters];
    MONSTOR_MOV_COL movCol[kMonsters];
    MONSTOR_SOUND sound[kMonsters];
    MONSTOR_SHOT shot[kMonsters];
    MONSTOR_SHOT shot2[kMonsters];
    MONSTOR_GUARD guard[kMonsters];
};
extern CMonstorUnit MainMonstorUnit;

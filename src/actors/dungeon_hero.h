// The hero in the dungeon, as menus, scripts, battle and monsters know it.
//
// The dungeon's loop lies in a module, which the game holds only while it is loaded. Whatever others need of it stands
// here: the hero's models and the record of what the hero does, and functions that the module fills in. Without the
// module the functions do nothing. Each load starts the records afresh.

#pragma once

#include "actors/character.h"
#include "party/held_item.h"

// A kind of shot, as the tables have it.
struct BT_SHOT_EFFECT {
    enum Phase { kLaunch, kFlight, kHit, kVanish, kPhases };

    char name[16] = {};       // of its files
    int type = 0;             // not 0: stays where its model is
    int face = 0;             // not 0: turned the way it flies
    float speed[kPhases]{};   // a frame
    float radius[kPhases]{};  // 0: hits nothing in that phase
    int flight = -1;          // frames; -1: without end
    int damage = 0;
    int attr = 0, reaction = 0, mask = 0;  // as in HIT_VOLUME, battle/hit_volumes.h
    int16_t motion[kPhases] = {-1, -1, -1, -1};
    int16_t endAction = -1;  // 100: ends as a bomb
    float bombScale = 0;
    int bombDamage = 0;
    int sound[kPhases] = {-1, -1, -1, -1};
};

// What the hero is doing: a blow, a throw, a meal, his guard, a fall, or nothing, as it stands here. Only what controls
// him writes it (battle/hero_*.cpp, and his walk); others ask, or call StopHero() and its like in
// battle/hero_control.h.
struct HERO_ACTION {
    enum Mode { kNothing, kThrows, kEats, kSuffers, kLies, kGetsUp };

    Mode actionMode = kNothing;
    int frames = 0;  // of it
    int item = -1;   // in his hand
    bool guards = false;
    bool landing = false;  // after a fall

    int motionRequest = 0;  // the motion that he is to be shown in; 0: as he walks
    float driveSpeed = 0;   // forward, a frame
    float driveChange = 0;

    // Attacks.
    int attacking = 0;
    int attackState = 0;      // also the motion that it plays
    int16_t actionState = 0;  // 10: member 5 fires, and can't be changed
    int released = 0;         // the button has been up since the attack began; while Tesk charges, for how many frames
    float chargeTime = 0;
    int chargeLevel = 0;
    int specialMove = 0;  // nothing hurts him
    Vector leapVelocity{};
    int leaping = 0;
    int comboMark = 0;
    int comboWindow = 0;  // the running attack accepts a request for the next one
    int comboNext = 0;    // it has been asked for
    float turnAngle = 0;
    int16_t attackCooldown = 0;  // frames
    int wantsBlow = 0;           // frames for which a press still counts
};

// The same, and what lasts when he does something else.
struct BT_ACT_STATUS : HERO_ACTION {
    // The loop's.
    int active = 1;  // the player has the hero in hand; set again after events and a change of member
    float heightAboveFloor = 0;
    float attackGauge = 0;  // 0 to 100
    float inputDirX = 0;    // where the stick points in the world
    float inputDirZ = 0;
    float inputStrength = 0;
    Vector moveVector{};  // of the last frame
    Vector facing{0, 0, 1, 1};
    int lockTarget = -1;  // monster slots
    int timers[3] = {};
    int guardCounter = 0;     // frames for which monsters know that the hero has faced one
    int displayOffset = 0;    // of the status display
    int changeMarks[2] = {};  // 0 after a change of member
    int shotWait = 0;         // frames since the last of the shots that follow each other while the button is held

    // What is drawn.
    int weaponDrawn = 1;
    int modelDrawn = 1;
    int inScene = 0;  // a pick-up scene runs

    // The ground shakes.
    float impactLevel = 0;
    float impactFactor = 0;
    int impactLength = 0;

    // How he fares.
    int16_t bombStun = 0;    // frames
    int16_t unhurtable = 0;  // frames, after a blow
    int poisonWait = 0;      // frames since it hurt last
    struct {
        float left = 0, frames = 1, strength = 0;
        Vector color{};
    } pulse;  // of light on him
};

extern BT_ACT_STATUS BtActStatus;

extern CMainChara CharaMain;
// The weapon that the member started with, and the one in hand. NowWeapon: the one of them that is shown.
extern CCharacter DefaultWeapon;
extern CCharacter MainWeapon;
extern CCharacter* NowWeapon;
extern int CharaMainHandViewFlag;

// How far above the ground the middle of a member's chest is.
float MemberHeight(int member);

// The items at hand: up to three, each with its model for throwing.
struct CActiveItemPack {
    int selected = 0;  // 1 to 3; 0: none
    int item[3] = {-1, -1, -1};
    int model[3] = {-1, -1, -1};  // instance of the item's model (CMainItemModel)
    int value[3] = {};
};
extern CActiveItemPack activeItem;

// What the module does when others ask. Its object registers itself in GameInit and goes with the module.
class DungeonServices {
public:
    // The party and its models.
    virtual void LoadChara2(int member, int mode, Bytes pack, Bytes weapon0, Bytes weapon1, Bytes equipped) = 0;
    virtual void LoadWeapon2(Bytes weapon0, Bytes weapon1, Bytes equipped, int member, int mode) = 0;
    virtual void EquipWeaponFrame(CCharacter* weapon, int member, int handView) = 0;
    virtual void SetWeaponColor() = 0;
    virtual BT_SHOT_EFFECT* Get_Main_EffectPtr(int member, int element) = 0;
    virtual void MainChara_Effect(BT_SHOT_EFFECT* effect, Bytes file, int flag) = 0;
    virtual void DelActiveItem(int slot) = 0;
    virtual void SetTempTexture(int block, Bytes image) = 0;

    // The hero.
    virtual void SwordDmgCheck1(float amount, int hardness) = 0;
    virtual void setUnitAmbientAnime(float length, float strength, float r, float g, float b) = 0;
    virtual void LockOffTargte() = 0;
    virtual void ResetMovePower() = 0;
    virtual void autoCamTrial() = 0;

    // The screen.
    virtual void ResetStatusInfo() = 0;
    virtual void SetMIniMapStatus(int on) = 0;
    virtual void FloorTitleOn() = 0;

    // The floor.
    virtual void BtCleatRandomMap() = 0;
    virtual void BtCleatFreeMap() = 0;
    virtual void BtLoadMonstor(int mode) = 0;
    virtual void BtArrengeMonstor() = 0;

protected:
    ~DungeonServices() = default;
};
// Null: no dungeon runs.
extern DungeonServices* DungeonModule;

// A member's models, from packs that have been read. mode 0 for a change of member, 1 for one of the weapon.
void LoadChara2(int member, int mode, Bytes pack, Bytes weapon0, Bytes weapon1, Bytes equipped);
void LoadWeapon2(Bytes weapon0, Bytes weapon1, Bytes equipped, int member, int mode);
// Puts the member's weapon into the hero's hand again.
void EquipWeaponFrame(CCharacter* weapon, int member, int handView);
void SetWeaponColor();
// What a member's weapon shoots, by its element, 0 to 5. Never null: its name tells the file to read.
BT_SHOT_EFFECT* Get_Main_EffectPtr(int member, int element);
// Takes that file over.
void MainChara_Effect(BT_SHOT_EFFECT* effect, Bytes file, int flag);

// One item of active slot 1 to 3 is used up.
void DelActiveItem(int slot);
// An image archive becomes texture block 28 or 40.
void SetTempTexture(int block, Bytes image);

// Wears the weapon by a hit.
void SwordDmgCheck1(float amount, int hardness);
// A pulse of light on the hero.
void setUnitAmbientAnime(float length, float strength, float r, float g, float b);
// Lets go of the monster that the hero keeps in view.
void LockOffTargte();
// The hero stands still.
void ResetMovePower();
// A step of the camera that finds its own way.
void autoCamTrial();

void ResetStatusInfo();
void SetMIniMapStatus(int on);
void FloorTitleOn();

// The current floor, made anew from what is loaded: a random one, or one that stands as it was built.
void BtCleatRandomMap();
void BtCleatFreeMap();
void BtLoadMonstor(int mode);
void BtArrengeMonstor();

// Everything above as a new dungeon finds it.
void ResetDungeonHero();

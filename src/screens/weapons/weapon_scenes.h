// Scenes over the menus: a weapon gains a level, breaks into a keepsake, becomes another one, is mended; a member is
// cured.
//
// A scene reads its model and its sound, plays, and says what came of it until its owner takes it away:
//
//     MenuWepLevelUp.SetLevelUpValue(weapon, buffer, block);
//     if (MenuWepLevelUp.TakeChange()) ...   // each frame; 1 once: now the weapon is to change
//     if (MenuWepLevelUp.IsOver() && pressed) MenuWepLevelUp.Initialize();

#pragma once

#include "actors/character.h"
#include "core/dataset.h"
#include "menu/menu_files.h"
#include "party/held_item.h"

inline constexpr int kSoundMends = 24, kSoundHeals = 19;

// Scenes of a cure, by what it did.
enum CureScene {
    kSceneFed = 4,
    kSceneDrank = 5,
    kSceneMended = 6,  // a weapon
    kSceneHome = 8,    // food from home; from here on something is said
    kSceneCured = 9,
    kSceneRevived = 10,
    kSceneMoreWater = 11,
    kSceneMoreLife = 12,
    kSceneLargerBag = 13,
};

class CWeaponLevelUp {
public:
    void Initialize();  // nothing plays
    void SetLevelUpValue(const WEAPON_HAVE* weapon, Bytes buffer, int textureBlock);
    void SetStatusBreak(const WEAPON_HAVE* weapon, Bytes buffer, int textureBlock);
    void SetBuildUp(int target, Bytes buffer, int textureBlock);
    void WepRecover(const WEAPON_HAVE* weapon, Bytes buffer, int textureBlock);
    // A CureScene, at a place in the menus' world. What is said after it: a message or a member, and by how much
    // something rose.
    void CureEffect(int x, int y, Bytes buffer, int textureBlock, int kind, int message = -1, int amount = 0);

    int TakeChange();
    int IsPlaying() const { return kind >= 0; }
    int IsOver() const { return stage == kSays; }  // its motion has ended
    int WeaponAlpha() const;                       // it fades when it breaks; what is left of it comes back

    void Step();
    void Draw();

    // The music sinks while a scene runs. CheckSnd() ends that at once, when a menu closes.
    void StepSnd();
    void FadeSndBack();  // if it has sunk
    void CheckSnd();

private:
    enum Stage { kIdle, kLoads, kPlays, kSays };
    // What a level melts in, or the keepsake that a weapon leaves.
    struct Absorbed {
        int16_t item, number;
    };

    void Start(int newKind, Bytes buffer, int textureBlock);
    void Build();
    void DrawAbsorbed() const;
    void DrawKeepsake() const;
    void Say() const;
    void LowerMusic();
    void SetSnd(int full, int target);

    int kind = -1;
    Stage stage = kIdle;
    int frame = 0;
    bool changes = false;  // the weapon's change is still to come
    int changeFrame = 0;   // when it comes
    int sound = -1;
    int block = 0;
    int x = 0, y = 0;
    int name = -1, value = 0, message = -1;  // of what is said
    Absorbed absorbed[kAttachSlots] = {};
    int absorbedCount = 0;
    CMenuPack files;
    CDataAlloc2 arena;
    CCharacter model;

    struct {
        int full = -1;  // as it was before it sank; -1: it hasn't
        int now = 0, target = 0, step = 0;
    } volume;
};
extern CWeaponLevelUp MenuWepLevelUp;

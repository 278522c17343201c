// The dungeon as a mode: its loop, and what it does for others.

#pragma once

#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "game/overlays.h"
#include "graphics/debug_font.h"
#include "graphics/screen_fade.h"
#include "hero_camera.h"
#include "hero_walk.h"
#include "script/message_window.h"

// Runs the dungeon as a mode and offers services to the battle code through its second base.
// LookAround takes what the hero meets in a fixed order: things, finds, fallen monsters, the
// locked door, chalk rings, then event markers. After the first, a step starts only while phase is
// kPlays and no scene or event runs, so one encounter can't start on top of another. Encounters
// hand over by setting phase or opens, or by starting a script event.
class DungeonMode final : public DungeonOverlay, public DungeonServices {
public:
    // The mode (dungeon_module.cpp).
    void GameInit() override;
    int GameLoop() override;
    void LoaderInit() override;
    int LoaderLoop() override;

    // Members and their weapons (hero_models.cpp).
    void LoadChara2(int member, int mode, Bytes pack, Bytes weapon0, Bytes weapon1, Bytes equipped) override;
    void LoadWeapon2(Bytes weapon0, Bytes weapon1, Bytes equipped, int member, int mode) override;
    void EquipWeaponFrame(CCharacter* weapon, int member, int handView) override;
    void SetWeaponColor() override;
    BT_SHOT_EFFECT* Get_Main_EffectPtr(int member, int element) override;
    void MainChara_Effect(BT_SHOT_EFFECT* effect, Bytes file, int flag) override;
    void DelActiveItem(int slot) override;
    void SetTempTexture(int block, Bytes image) override;

    void SwordDmgCheck1(float amount, int hardness) override;
    void setUnitAmbientAnime(float length, float strength, float r, float g, float b) override;
    void LockOffTargte() override;
    void ResetMovePower() override;
    void autoCamTrial() override;

    void ResetStatusInfo() override {}
    void SetMIniMapStatus(int on) override { showsMiniMap = on != 0; }
    void FloorTitleOn() override;

    // Floors (floor_entry.cpp).
    void BtCleatRandomMap() override;
    void BtCleatFreeMap() override;
    void BtLoadMonstor(int mode) override;
    void BtArrengeMonstor() override;

private:
    // Equality takes in the element too, so the same number with another element counts as a
    // different weapon.
    struct Weapon {
        int number = -1, element = kNoElement;
        bool operator==(const Weapon&) const = default;
    };
    static Weapon WeaponHeld();
    void StepWeapon();
    void StepWind();

    enum Phase { kChoosesFloor, kPlays, kFallen, kLeavesFloor, kLeavesSide, kEscapes, kLeavesDungeon };

    void ChooseFloor();
    bool RunMenu();
    void OpenMenus();
    void OpenMenu();
    void OpenMemberChoice();
    static void KeepPicture(int block);
    void Step();
    void RunDebugPage();

    void EnterFloor(int floor);
    void Appear();
    void ChangeSide();
    void PlaceHero(int event);
    int ChangePlace();
    void Leave(Phase how);
    void LeaveFloor(int floor);
    void GoHome();
    void Escape();
    bool StepScene();

    // What the hero comes to (encounters.cpp).
    void LookAround();
    // Leaves the kind of thing found, or -1, in Session.iventInfo, which HasUseHere reads.
    void MeetThing(const Vector& hero);
    // A monster at exactly 45 units still keeps the mirror shut.
    bool MirrorAnswers() const;
    bool HasUseHere() const;
    // A trapped box leaves its index in BtEventInfo.item_box before the script starts; without
    // that script it opens at once.
    void OpenBox(MAP_EVENT& event);
    void TakePiece(MAP_EVENT& event);
    // For kinds that work on tools, success means that the equipped weapon's bytes differ
    // afterwards; with no weapon, or an unchanged one, the hint says it was only chalk.
    void SpringRing(int kind);
    void MeetEvent(const Vector& hero);
    void TurnMirror();
    // Clears the monster's request as it reads it, so one request starts one event.
    void MeetEnd();
    void FollowFallen();
    // Somebody in the party must have life left, or the search runs out and selects the index
    // partySize; FollowFallen counts them first.
    void LetNextFollow();
    // Presses during the first 59 frames are ignored; the 60th is the first that counts.
    void LieThere();

    // The dungeon's script (floor_events.cpp).
    enum FloorScript { kOnArrival = 2, kTrappedBox = 4 };
    void StartEvent(int number);
    void StartEventAt(int number, const Vector& pos, float yaw);
    void StepEvent();
    void FollowEvent();
    void ServeEvent();
    void EndEvent();
    void AskWhetherHome();
    bool RunChoice();
    void DrawEventWindows();

    // A frame's picture (dungeon_draw.cpp).
    void Draw();
    void DrawWorld();
    void DrawFloor();
    void DrawHero();
    void DrawScreen();
    void DrawTitle();
    void DrawTargetMark();
    void DrawHint();
    void DrawTargetName();

    HeroWalk walk;
    HeroCamera camera;
    Phase phase = kChoosesFloor;
    int nextFloor = 0;
    bool isDark = false;  // the screen, on the way to another place
    bool showsMiniMap = true;
    bool hasScript = false;
    int memberBefore = 0;  // an event
    int fallenFrames = 0;  // since nobody can go on
    Weapon weaponShown;    // whose models are loaded
    int weaponBlock = 0;   // their textures
    enum Menu { kNoMenu, kCampMenu, kMemberChoice } opens = kNoMenu;
    bool powderChooses = false;    // who follows the one who fell
    int fieldsDrawn = 0;           // without the status display
    // MeetEvent clears it once the hero is off the mirror's marker.
    bool comesFromMirror = false;  // and still stands before it
    int titleFrames = 0;           // left
    float hintAngle = 0;           // it bobs
    CDispCtrl fade;
    ClsMes nameTag;
    CCharacter ring;  // of chalk
    CWind wind;
    float windAngle = 0;
    int loaderDungeon = 0;
};
